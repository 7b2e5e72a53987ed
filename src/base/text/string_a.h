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

    // --- Comparing ---

    int32_t ComparePdfNoCase() const { return CompareNoCase("PDF"); }
    bool StartsWithExact(const C_StringA& other) const { return GetView().starts_with(other.GetView()); }

    // --- Changing ---

    int32_t RemoveNoCase(const char* text); // returns the number removed, or -1 for an empty search text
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
