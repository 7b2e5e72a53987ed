// The interface between the client and its XML module. The module depends on a large library, so the client loads it
// only when it reads its first XML text.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>
#include <utility>
#include <vector>

namespace client {

// Gets the contents of a text in their order. The views are valid only during the call.
class I_XmlEvents
{
public:
    using Attributes = std::vector<std::pair<std::u16string_view, std::u16string_view>>; // names and values
    struct S_Fault
    {
        int severity; // 1: warning; 2: error; 3: reading has stopped
        std::u16string_view message;
        int32_t line;
        int32_t column;
    };

    virtual void OnStart(std::u16string_view name, const Attributes& attributes) = 0;
    virtual void OnCharacters(std::u16string_view text) = 0;
    virtual void OnEnd(std::u16string_view name) = 0;
    virtual void OnFault(const S_Fault& fault) = 0;

protected:
    ~I_XmlEvents() = default;
};

// The type of the module's only function, "ReadXml".
using ReadXmlFunction = void(const void* bytes, size_t length, I_XmlEvents& events);

} // namespace client
