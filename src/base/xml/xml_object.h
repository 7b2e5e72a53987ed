// Objects that each stand for one XML element. While a document is read, the objects of the open elements are on a
// stack, and the topmost one receives the tags. An object can also write itself.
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

    // The attribute "name" is only written when it has a value.
    virtual void WriteXml(C_XmlString& builder, const C_StringU& attributeValue = {}) const;
    virtual void WriteContent(C_XmlString&) const {}

    virtual bool PushOnStack(C_XmlStack& stack);

    // Called when the element begins for which the document is read.
    virtual bool OnStartRoot(const C_StringPairList& /*attributes*/, C_XmlStack& stack) { return PushOnStack(stack); }

    // When it returns true, the characters do not appear in the text that the end tag delivers.
    virtual bool OnCharacters(std::u16string_view) { return false; }

    // These return true when they have handled the tag. The end tag of the object's own element removes it from the
    // stack, which may delete it.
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

// The last entry is the top.
class C_XmlStack : public T_PtrArray<C_XmlObject>
{
public:
    C_XmlStack() = default;
    C_XmlStack(const C_XmlStack&) = delete;
    C_XmlStack& operator=(const C_XmlStack&) = delete;
    ~C_XmlStack() { PopAll(); }

    // Returns null when the stack is empty or when the object was deleted at its own wish.
    C_XmlObject* Pop();
    void PopAll();
};

} // namespace client
