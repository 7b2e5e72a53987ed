// The text type of the server protocol. It is either narrow or UTF-16, and makes the other form on demand.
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
    // Here an empty UTF-16 text becomes narrow; SetU keeps it UTF-16.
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
    // The result is narrow when every character exists in Windows-1252.
    static void FromUtf8(const void* bytes, int32_t n, C_MultiString& target);

    friend bool operator==(const C_MultiString& first, const C_MultiString& second) { return first.Equals(second); }

private:
    bool HasWide() const { return mKind == kWide || mbConverted; }
    // These convert the value to the other form and drop the old one.
    void BecomeWide();
    void BecomeNarrow();

    // The member that mKind names holds the value. The other one is only valid while mbConverted is set.
    mutable C_StringA mNarrow;
    mutable C_StringU mWide;
    Kind mKind = kNarrow;
    mutable bool mbConverted = true;
};

// True when the bytes are a different text as UTF-8 than as Windows-1252. False for plain ASCII.
bool DiffersAsUtf8(const void* bytes, int32_t n);

} // namespace client
