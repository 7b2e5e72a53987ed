// Narrow text: Windows-1252, or UTF-8 or plain bytes where the code that uses it says so.
#pragma once

#include "base/text/string_base.h"

#include <cstdarg>
#include <span>

namespace client {

class C_StringU;
class C_MultiString;

class C_StringA : public T_StringBase<C_StringA, char>
{
public:
    C_StringA() = default;
    C_StringA(const char* text) { AssignText(text); } // null gives an empty text with a body, not a null handle
    explicit C_StringA(std::string_view text) { AssignView(text); }
    C_StringA(const char* characters, int32_t count)
    {
        AssignView({characters, static_cast<size_t>(characters && count > 0 ? count : 0)});
    }

    // Wraps the text without copying it, so the text must live as long as the program.
    static C_StringA Constant(std::string_view text);

    // --- Byte strings: the whole length counts, zero bytes may stand inside ---

    static C_StringA Sized(int32_t n); // n bytes of undefined content; null for 0
    static C_StringA FromBytes(const void* bytes, int32_t n);
    void AppendBytes(const void* bytes, int32_t n);
    char* GrowBytes(int64_t n); // adds n bytes and returns their place; the caller must write all of them
    int32_t GetByteLength() const { return GetLength(); }
    const char* GetDataBytes() const { return mBody ? Characters() : nullptr; }
    char* GetBytesForWrite();
    void MakeUniqueBytes();
    std::span<const uint8_t> GetBytes() const
    {
        return {reinterpret_cast<const uint8_t*>(GetDataBytes()), static_cast<size_t>(GetByteLength())};
    }

    // For callers that write into the buffer. The body becomes private, and the length is counted again afterwards.
    char* GetWritePointer(int32_t offset);

    // --- Comparing and searching ---

    int32_t Compare(const C_StringA& other) const;
    int32_t CompareText(const char* text) const;
    int32_t CompareNoCase(const C_StringA& other) const;
    int32_t ComparePdfNoCase() const;
    int32_t Find(const char* text) const { return FindFrom(text, 0); }
    int32_t FindFrom(const char* text, int32_t start) const;
    int32_t FindChar(char character) const;
    // These ignore case, except for StartsWithExact.
    bool StartsWithExact(const C_StringA& other) const;

    // --- Changing ---

    int32_t RemoveNoCase(const char* text); // returns the number removed, or -1 for an empty search text
    int32_t ReplaceChar(char old, char next);
    void MakeUpper();
    void MakeLower();
    C_StringA LeftOfBlank() const;

    bool IsNumberTextPointOrComma() const;

    // --- Other encodings ---

    static void ToStringU(const C_StringA& source, C_StringU& target);
    C_StringU ToStringU() const;
    static void Utf8ToMultiString(const C_StringA& source, C_MultiString& target);

    // --- Line ends and marks ---

    int32_t StripUtf8Bom();  // returns 1 when there was one
    void ExpandLineBreaks(); // bare line feeds and "^n" become CR LF
    C_StringA LfToCrLf() const;
    C_StringA CrToCrLf() const;

private:
    // Set in the length when the text has nothing that MakeUpper would change.
    static constexpr uint32_t kUpperMark = 0x80000000;
};

// Compares the bytes: -1, 0 or 1.
int32_t CompareStringHandlesA(const C_StringA& first, const C_StringA& second);

} // namespace client
