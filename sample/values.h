// Values that are exchanged with components and databases: numbers, texts, bytes, objects, and lists of them.
#pragma once

#include "sample/record.h"

#include <concepts>
#include <variant>

namespace sample {

// The content of a picture or another file, which is no text: Value(Bytes{photo}).
struct Bytes
{
    std::string content;
};

// The kinds of values that servers need most. Dates and amounts are numbers, fonts are texts.
struct Value
{
    struct Object
    {
        int32_t id = 0;
    };
    std::variant<std::monostate, double, int64_t, std::string, Bytes, Object, std::vector<Value>> content;

    Value() = default;
    Value(double number)
        : content(number)
    {
    }
    template <std::integral Whole>
    Value(Whole number)
        : content(static_cast<int64_t>(number))
    {
    }
    Value(std::string text); // what is no text in UTF-8 counts as bytes
    Value(const char* text)
        : Value(std::string(text))
    {
    }
    Value(Bytes bytes)
        : content(std::move(bytes))
    {
    }
    Value(Object object)
        : content(object)
    {
    }

    double Number() const;    // 0 for values of other kinds
    std::string Text() const; // also converts numbers
    int32_t ObjectId() const { return std::holds_alternative<Object>(content) ? std::get<Object>(content).id : 0; }
};

void WriteValue(C_Buffer& buffer, const Value& value);
Value ReadValue(C_Buffer& reader);

} // namespace sample
