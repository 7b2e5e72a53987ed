/*
 * Provides the default way in which an element writes itself and leaves the reading stack. A start
 * puts the object on the stack, and the end tag of the same name takes it off; other end tags go
 * to OnOtherEndElement.
 */
#include "base/xml/xml_object.h"

#include "base/text/character_maps.h"

namespace client {

void C_XmlObject::WriteXml(C_XmlString& builder, const C_StringU& attributeValue) const
{
    const C_StringU name = GetName();
    builder.WriteStartTagWithName(name.GetView(), attributeValue);
    WriteContent(builder);
    builder.WriteEndTag(name.GetView(), true);
}

bool C_XmlObject::PushOnStack(C_XmlStack& stack)
{
    stack.Add(this);
    return true;
}

bool C_XmlObject::OnEndElement(const C_StringU& name, const C_StringU& attributeValue, C_XmlStack& stack)
{
    const C_StringU own = GetName();
    if (own.IsEmpty() || own.CompareNoCase(name) != 0)
        return OnOtherEndElement(name, attributeValue, stack);
    // Pop may delete this very object, so no member may be touched afterwards.
    stack.Pop();
    return true;
}

C_XmlObject* C_XmlStack::Pop()
{
    C_XmlObject* top = RemoveAt(GetCount() - 1);
    if (!top || !top->DeleteWhenPopped())
        return top;
    delete top;
    return nullptr;
}

void C_XmlStack::PopAll()
{
    while (!IsEmpty())
        Pop();
}

} // namespace client
