// What happened in a test whose outcome is recorded: words and values, one line for each step.
//
//     story << "copy" << BitBlt(...) << rect << '\n';
#pragma once

#include "platform/system/text.h"
#include "platform/system/types.h"

#include <algorithm>
#include <sstream>
#include <string>
#include <string_view>
#include <type_traits>

namespace platform {

// Collects words and values in one text stream, with a space behind each value and nothing behind
// a plain char, so that '\n' ends a step. The overloads for points, sizes, rectangles and wide
// text take their argument apart and feed the parts back through the template, which alone sets
// the spaces. Text returns a copy of what has come so far.
class Story
{
public:
    template <class Value> Story& operator<<(const Value& value)
    {
        // To a stream a BYTE is a character: 65 would appear as the letter A.
        if constexpr (std::is_same_v<Value, BYTE>)
            mText << int{value} << ' ';
        else
            mText << value << ' ';
        return *this;
    }
    Story& operator<<(char end)
    {
        mText << end;
        return *this;
    }
    Story& operator<<(char16_t unit) { return *this << int{unit}; }
    Story& operator<<(const std::u16string& text)
    {
        // A line break would split the step's line: "a\r\nb" becomes "a//b".
        std::string words = Utf8FromWide(text);
        std::replace_if(
            words.begin(), words.end(), [](char letter) { return letter == '\r' || letter == '\n'; }, '/');
        return *this << '"' + words + '"';
    }
    Story& operator<<(const char16_t* text) { return *this << std::u16string(text); }
    Story& operator<<(POINT point) { return *this << point.x << point.y; }
    Story& operator<<(SIZE size) { return *this << size.cx << size.cy; }
    Story& operator<<(const RECT& rect) { return *this << rect.left << rect.top << rect.right << rect.bottom; }

    std::string Text() const { return mText.str(); }

private:
    std::ostringstream mText;
};

} // namespace platform
