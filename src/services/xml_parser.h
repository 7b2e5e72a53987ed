// Reads XML texts for objects that stand for their elements (base/xml/xml_object.h). Nothing outside the text is ever
// fetched, and entities cannot make it grow without end.
#pragma once

#include "base/xml/xml_object.h"

#include <memory>
#include <vector>

namespace client {

class C_XmlSaxParser
{
public:
    // The object gets the first element of its name, or the document's own when it has none. It belongs to the caller
    // unless it wants to be deleted.
    explicit C_XmlSaxParser(C_XmlObject* root);
    ~C_XmlSaxParser();
    C_XmlSaxParser(const C_XmlSaxParser&) = delete;
    C_XmlSaxParser& operator=(const C_XmlSaxParser&) = delete;

    // The bytes say themselves how they are encoded. At a fault the objects keep what they have got so far.
    void ParseMemory(const void* bytes, size_t length);
    void Parse(const C_StringU& text) { ParseMemory(text.GetText(), static_cast<size_t>(text.GetLength()) * 2); }

    struct S_Error
    {
        enum E_Severity { Warning = 1, Error, Fatal } severity;
        C_StringU message;
        int32_t line;
        int32_t column;
    };
    const std::vector<S_Error>& GetErrors() const;

private:
    class C_Handler;
    std::unique_ptr<C_Handler> mHandler;
};

} // namespace client
