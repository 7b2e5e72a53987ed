// Values that are exchanged with components: numbers, texts, objects, and lists of them.
#pragma once

#include "sample/record.h"

#include <variant>

namespace sample {

// The kinds of values that servers need most. Dates and amounts are numbers, fonts and bytes are texts.
struct Value
{
    struct Object
    {
        int32_t id = 0;
    };
    std::variant<std::monostate, double, std::string, Object, std::vector<Value>> content;

    Value() = default;
    Value(double number)
        : content(number)
    {
    }
    Value(int number)
        : content(double{static_cast<double>(number)})
    {
    }
    Value(std::string text)
        : content(std::move(text))
    {
    }
    Value(const char* text)
        : Value(std::string(text))
    {
    }
    Value(Object object)
        : content(object)
    {
    }

    double Number() const { return std::holds_alternative<double>(content) ? std::get<double>(content) : 0; }
    std::string Text() const; // also converts numbers
    int32_t ObjectId() const { return std::holds_alternative<Object>(content) ? std::get<Object>(content).id : 0; }
};

void WriteValue(C_Buffer& buffer, const Value& value);
Value ReadValue(C_Buffer& reader);

} // namespace sample
