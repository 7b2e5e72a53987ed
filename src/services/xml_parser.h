// Reads XML texts into objects that stand for their elements (base/xml/xml_object.h). Nothing outside the text is
// loaded, and the expansion of entities is limited.
#pragma once

#include "base/xml/xml_object.h"

#include <memory>
#include <vector>

namespace client {

class C_XmlSaxParser
{
public:
    // `root` gets the first element with its name, or the root element when it has no name. The caller owns it, unless
    // its DeleteWhenPopped is true.
    explicit C_XmlSaxParser(C_XmlObject* root);
    ~C_XmlSaxParser();
    C_XmlSaxParser(const C_XmlSaxParser&) = delete;
    C_XmlSaxParser& operator=(const C_XmlSaxParser&) = delete;

    // The encoding is found from the bytes. After an error the objects keep what was read before it.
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
