// Digits and separators as people type them from paper. "." and "," both lead to the decimals, since number pads have
// only one of them; but where "," is the decimal character, "1.234,5" parts thousands with the other one.
#pragma once

#include "gui/number_text.h"

#include <optional>
#include <string>

namespace client {

// For C_Gui_NumberText and C_Gui_CurrencyText.
template <class Text> class T_NumberKeys
{
public:
    static bool IsKey(char16_t character, char16_t decimalCharacter)
    {
        return character == decimalCharacter ||
               std::u16string_view(u"0123456789.,+-").find(character) != std::u16string_view::npos;
    }

    // The keyboard leaves, or leads elsewhere in the number: what comes then does not go on with what was typed.
    void Forget() { *this = {}; }
    static bool IsStep(UINT key) { return key == VK_BACK || (key >= VK_PRIOR && key <= VK_DELETE); }

    // False: there are no decimals.
    bool Type(Text& text, char16_t key, char16_t decimalCharacter)
    {
        if (key == u'-')
            text.TypeMinus();
        else if (key == u'+')
            text.TypePlus();
        else if (key < u'0' || key > u'9')
            return TypePoint(text, key, decimalCharacter);
        else
            TypeDigit(text, key);
        return true;
    }

private:
    static constexpr size_t kGroup = 3;

    void TypeDigit(Text& text, char16_t digit)
    {
        const bool isBehindMark = (mBefore || mbSkipsDecimals) && IsUnchanged(text);
        mbInGroups = false;
        if (isBehindMark) {
            mDigits += digit;
            const bool isGroup = mBefore && mbIsForeign && mDigits.size() == kGroup;
            if (isGroup && text.GetMaxDecimals() < static_cast<int>(kGroup))
                return TakeAsGroup(text);
            if (mbSkipsDecimals)
                return;
        } else {
            mBefore.reset();
            mbSkipsDecimals = false;
        }
        text.TypeDigit(digit);
        Remember(text);
    }

    bool TypePoint(Text& text, char16_t character, char16_t decimalCharacter)
    {
        if (!IsUnchanged(text))
            mbInGroups = false;
        else if (mBefore && mDigits.size() == kGroup && (mbIsForeign || character != decimalCharacter))
            TakeAsGroup(text);
        constexpr double kThousand = 1000;
        const bool mayPartThousands =
            text.GetSelection().IsEmpty() && (mbInGroups || std::fabs(text.GetValue()) < kThousand);
        mbIsForeign = character != decimalCharacter;
        mBefore = mayPartThousands ? std::optional(text) : std::nullopt;
        mDigits.clear();
        const bool begins =
            std::isnan(text.GetValue()) || (!text.GetSelection().IsEmpty() && text.GetSelection().start == 0);
        const bool hasDecimals = text.TypeDecimalSeparator();
        if (!hasDecimals && begins)
            text.TypeDigit(u'0'); // ",5" is no 5
        mbSkipsDecimals = !hasDecimals && text.GetSelection().IsEmpty() && !std::isnan(text.GetValue());
        Remember(text);
        return hasDecimals;
    }

    void TakeAsGroup(Text& text)
    {
        text = *mBefore;
        for (const char16_t digit : mDigits)
            text.TypeDigit(digit);
        mBefore.reset();
        mbSkipsDecimals = false;
        mbInGroups = true;
        Remember(text);
    }

    void Remember(const Text& text)
    {
        mShown = text.GetText();
        mCaret = text.GetSelection().end;
    }
    bool IsUnchanged(const Text& text) const
    {
        return mShown == text.GetText() && mCaret == text.GetSelection().end && text.GetSelection().IsEmpty();
    }

    std::optional<Text> mBefore;  // the last separator, which may part thousands
    std::u16string mDigits;       // behind it
    bool mbIsForeign = false;     // that separator is not the decimal character
    bool mbInGroups = false;      // it did, and nothing was typed since
    bool mbSkipsDecimals = false; // whole numbers have none: "12,25" is 12, and ",25" is 0
    C_StringU mShown;             // after the last key
    int mCaret = 0;
};

} // namespace client
