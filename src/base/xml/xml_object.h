// Objects that stand for one XML element each. While a document is read, the objects of the open elements lie on a
// stack and the topmost one gets the tags; an object also writes itself.
#pragma once

#include "base/records/containers.h"
#include "base/xml/xml_string.h"

namespace client {

class C_XmlStack;

class C_XmlObject
{
public:
    virtual ~C_XmlObject() = default;

    virtual C_StringU GetName() const { return {}; }

    // The attribute "name" is written when there is a value.
    virtual void WriteXml(C_XmlString& builder, const C_StringU& attributeValue = {}) const;
    virtual void WriteContent(C_XmlString&) const {}

    virtual bool PushOnStack(C_XmlStack& stack);

    // The element for which a document is read has begun.
    virtual bool OnStartRoot(const C_StringPairList& /*attributes*/, C_XmlStack& stack) { return PushOnStack(stack); }

    // True keeps the characters out of the text that the end of the element brings.
    virtual bool OnCharacters(std::u16string_view) { return false; }

    // True: handled. The end of the own element takes the object off the stack, which may delete it.
    virtual bool OnStartElement(const C_StringU& /*name*/, const C_StringPairList& /*attributes*/, C_XmlStack&)
    {
        return false;
    }
    virtual bool OnEndElement(const C_StringU& name, const C_StringU& attributeValue, C_XmlStack& stack);
    virtual bool OnOtherEndElement(const C_StringU& /*name*/, const C_StringU& /*attributeValue*/, C_XmlStack&)
    {
        return false;
    }

    virtual bool DeleteWhenPopped() const { return false; }
};

// The top is at the end.
class C_XmlStack : public T_PtrArray<C_XmlObject>
{
public:
    C_XmlStack() = default;
    C_XmlStack(const C_XmlStack&) = delete;
    C_XmlStack& operator=(const C_XmlStack&) = delete;
    ~C_XmlStack() { PopAll(); }

    // Null when the stack is empty or the object wanted to be deleted.
    C_XmlObject* Pop();
    void PopAll();
};

} // namespace client
