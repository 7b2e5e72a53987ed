// How a field shows its value: as free text, as a number with separators, or through an input mask. The server names a
// format by a short text such as ".#(10).##" or "###-##".
#pragma once

#include "base/records/archive.h"

#include "platform/system/code_pages.h"

#include <string>

namespace client {

class C_LaenderCache_Eintrag;

// Closes a record of its own.
class C_Format : public C_ArchivObject
{
public:
    enum Kind : int32_t { kNone = 0, kFreeText = 1, kNumber = 2, kMask = 3 };

    // The codes in a compiled mask. Every other character is a literal.
    enum MaskCode : char16_t { kDigit = 1, kLetter = 2, kAny = 3, kDigitZ = 4, kZero = 6 };
    static constexpr int32_t kLongestMask = 4095;

    void Clear() { *this = C_Format(); }
    // Returns true when the name was understood. Without a country only masks can be.
    bool Set(const C_StringU& name, const C_MultiString& suffix, const C_LaenderCache_Eintrag* country);
    bool ParseNumberFormat(const C_StringU& name, const C_LaenderCache_Eintrag* country);
    bool ParseMaskFormat();
    bool BuildNumberMask(); // changes number formats only

    bool operator==(const C_Format& other) const; // all values look alike in both
    Kind GetKind() const { return mKind; }
    const C_StringU& GetName() const { return mName; }
    const C_MultiString& GetMask() const { return mMask; }
    const C_MultiString& GetSuffix() const { return mSuffix; }
    int32_t GetDecimals() const { return mDecimals; }
    int32_t GetIntegerDigits() const { return mIntegerDigits; }
    char16_t GetDecimalCharacter() const { return WideFromAnsi(static_cast<char>(mDecimalCharacter)); }
    char16_t GetGroupCharacter() const { return WideFromAnsi(static_cast<char>(mGroupCharacter)); } // 0: no groups
    bool HasPlusSign() const { return mbPlusSign; }
    bool HasLeadingZeros() const { return mbLeadingZeros; }

    void FormatValue(double value, C_MultiString& text) const;
    double ParseNumberText(const C_StringU& text) const;
    bool IsValidText(const C_MultiString& text) const;

    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

private:
    std::u16string FormatDigits(double value) const;
    void InsertSeparators(std::u16string& number) const;
    void DropSuppressedZeros(std::u16string& number) const;

    C_StringU mName;
    C_MultiString mMask;
    C_MultiString mSuffix;
    Kind mKind = kNone;
    bool mbPlusSign = false;
    bool mbZeroSign = false;
    bool mbLeadingZeros = false;
    uint8_t mDecimalCharacter = 0; // Windows-1252, as in the country entry
    uint8_t mGroupCharacter = 0;
    int32_t mDecimals = 0;       // -1: as many as the value has
    int32_t mIntegerDigits = 12; // -1: as many as the value has
    int32_t mFirstSuppressedDecimal = 0;
};

} // namespace client
