// The text of a field with an input mask: one code for each position, and what was entered there. It knows no window.
#pragma once

#include "base/client.h"

#include <string>
#include <string_view>

namespace client {

class C_Gui_MaskText
{
public:
    // Stands where nothing was entered yet. Shown as a blank, or not at all behind the last entered character.
    static constexpr char16_t kEmpty = 0x19;
    static constexpr bool IsInputCode(char16_t code) { return code < 0x20 && code != kEmpty; }

    // --- Positions; without a mask every position is as good as any other ---

    void SetMask(std::u16string_view mask); // `mask` is one of C_Format; nothing is entered afterwards
    bool HasMask() const { return !mMask.empty(); }
    std::u16string_view GetMask() const { return mMask; }
    int GetLength() const { return static_cast<int>(mMask.size()); }
    char16_t GetCode(int position) const
    {
        return position >= 0 && position < GetLength() ? mMask[static_cast<size_t>(position)] : 0;
    }
    bool IsInputPosition(int position) const
    {
        return position >= 0 && position < GetLength() && IsInputCode(GetCode(position));
    }
    int NextInputPosition(int position) const; // behind this one; -1 for none
    int PrevInputPosition(int position) const;
    int FindValueEnd(int position) const;       // just behind what was entered before this position
    bool IsInsideCharacter(int position) const; // some take several positions

    // --- Text ---

    void ResetWorkingText();                        // nothing entered
    void SyncWorkingText(std::u16string_view text); // as a window shows it
    std::u16string GetShownText() const;
    bool IsUntouched() const; // nothing but literals and blanks
    // Takes the characters that fit; returns their number.
    int Enter(std::u16string_view value);

    // --- Typing ---

    // With `insert`, the characters from there on must have room to move on.
    bool IsCharAcceptedAt(int position, char16_t character, bool insert) const;
    void InsertShifting(int position, char16_t character);
    void Overwrite(int position, char16_t character);
    // Closes the gap, as far as the characters behind it fit into their new places.
    void DeleteRange(int start, int end);
    void ClearRange(int start, int end); // leaves the gap

private:
    char16_t At(int position) const
    {
        return position < static_cast<int>(mText.size()) ? mText[static_cast<size_t>(position)] : kEmpty;
    }
    bool IsEmptyAt(int position) const;

    std::u16string mMask;
    std::u16string mText; // as long as the mask
};

} // namespace client
