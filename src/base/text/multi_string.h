// The text value of the server protocol: held narrow or as UTF-16, with the other form made on demand.
#pragma once

#include "base/text/strings.h"

namespace client {

class C_MultiString
{
public:
    enum Kind : int32_t { kNarrow = 0, kWide = 1 };

    C_MultiString() = default;
    C_MultiString(const C_StringA& text)
        : mNarrow(text)
        , mbConverted(false)
    {
    }
    C_MultiString(const char* text)
        : mNarrow(text)
        , mbConverted(false)
    {
    }
    C_MultiString(const char16_t* text)
        : mWide(text)
        , mKind(kWide)
        , mbConverted(false)
    {
    }
    // An empty UTF-16 text counts as narrow here, but not when it comes through SetU.
    C_MultiString(const C_StringU& text)
        : mWide(text)
        , mKind(text.IsEmpty() ? kNarrow : kWide)
        , mbConverted(false)
    {
    }

    Kind GetKind() const { return mKind; }
    int32_t GetLength() const { return mKind == kNarrow ? mNarrow.GetLength() : mWide.GetLength(); }
    bool IsEmpty() const { return GetLength() == 0; }
    void Clear();

    const C_StringA& GetA() const;
    const C_StringU& GetU() const;
    void SetA(const C_StringA& text);
    void SetU(const C_StringU& text);

    void MakeUnicode() const;
    void MakeNarrow() const;

    void Append(const C_MultiString& other);
    void AppendChar(char16_t character);
    bool Equals(const C_MultiString& other) const;
    bool StartsWith(const C_MultiString& other) const; // ignores case

    void ToUtf8(C_StringA& target) const;
    // Narrow when every character fits Windows-1252.
    static void FromUtf8(const void* bytes, int32_t n, C_MultiString& target);

    friend bool operator==(const C_MultiString& first, const C_MultiString& second) { return first.Equals(second); }

private:
    bool HasWide() const { return mKind == kWide || mbConverted; }
    // The one form becomes the value, the other one is dropped.
    void BecomeWide();
    void BecomeNarrow();

    // The part named by the kind is the value; the other one is valid only when converted.
    mutable C_StringA mNarrow;
    mutable C_StringU mWide;
    Kind mKind = kNarrow;
    mutable bool mbConverted = true;
};

// Do the bytes say something else as UTF-8 than as Windows-1252? False for plain ASCII.
bool DiffersAsUtf8(const void* bytes, int32_t n);

} // namespace client
