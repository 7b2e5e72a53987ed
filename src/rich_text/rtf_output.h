// The words, texts and bytes of which a file of rich text consists.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>

namespace client {

class C_RtfOutput
{
public:
    // Writes words, braces and everything else that is no text of the document.
    C_RtfOutput& operator<<(std::string_view text);

    void Word(std::string_view word, int64_t value);
    void WordUnless(std::string_view word, int64_t value, int64_t usual)
    {
        if (value != usual)
            Word(word, value);
    }
    void WordIf(std::string_view word, bool isSet)
    {
        if (isSet)
            *this << "\\" << word;
    }

    void Text(std::u16string_view text);
    void Byte(size_t value);
    void Hex(std::string_view bytes); // of pictures

    std::string Take() { return std::exchange(*this, {}).mText; } // begins anew

private:
    void Character(char16_t character);

    std::string mText;
    bool mIsAfterWord = false;
};

} // namespace client
