// UTF-16 text.
#pragma once

#include "base/text/string_base.h"

namespace client {

class C_StringA;

class C_StringU : public T_StringBase<C_StringU, char16_t>
{
public:
    C_StringU() = default;
    C_StringU(const char16_t* text) { AssignText(text); } // null gives an empty text with a body, not a null handle
    explicit C_StringU(std::u16string_view text) { AssignView(text); }
    // Stops at a zero character.
    C_StringU(const char16_t* characters, int32_t count);

    // --- Comparing and searching ---

    bool EqualsTextA(const char* text) const { return CompareAW(text, GetText()) == 0; }
    int32_t FindSemicolonFrom(int32_t start) const { return FindFrom(u";", start); }
    bool HasPrefix(const C_StringU& other) const { return GetView().starts_with(other.GetView()); } // respects case
    bool IsCp1252() const; // true when every character exists in Windows-1252

    // --- Changing ---

    using T_StringBase::Concat;
    C_StringU ConcatA(const C_StringA& other) const;
    C_StringU ConcatChar(char16_t character) const;
    void AppendA(const C_StringA& other);
    void MakeUpper();
    void RemoveTrailingBackslashes();
    C_StringU LeftOfChar(char16_t character) const; // returns the whole text when the character does not occur
    bool ExpandEnvironmentStrings();

    // --- Other encodings ---

    static void ToStringA(const C_StringU& source, C_StringA& target);
    C_StringA ToStringA() const;
    static void ToUtf8(const C_StringU& source, C_StringA& target);
    static void FromUtf8(const void* bytes, int32_t n, C_StringU& target);
    static void FromAnsi(std::string_view text, C_StringU& target);

    // --- Line ends, marks and escapes ---

    int32_t DecodeUtf16Bom(); // returns 3 for the own byte order, 2 for the swapped one, 0 without a mark
    void ExpandLineBreaks();
    C_StringU LfToCrLf() const;
    bool EscapeXmlChars(); // removes or escapes what XML forbids; false when there was nothing
    C_StringU CaretEscape() const;
    C_StringU CaretUnescape() const;
};

} // namespace client
