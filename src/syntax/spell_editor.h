// An editor that underlines misspelt words and offers better ones.
#pragma once

#include "syntax/syntax_editor.h"

namespace client {

class C_SpellEditor : public C_SyntaxEditor
{
public:
    // `byUser`: the user has chosen it, and gets a message if there is no dictionary.
    void SetSpellChecking(bool on, bool byUser);
    bool IsSpellChecking() const { return mIsSpellChecking; }
    void CheckSpelling(); // checks all lines anew as they come into view

protected:
    virtual bool OffersSpelling() const { return false; }
    virtual void OnSpellCheckingChanged(bool /*on*/, bool /*byUser*/) {}

    // Shows the menu for a misspelt word under this point of the screen. False if there is none.
    bool ShowSpellMenu(POINT point);

    void OnTextModified(const S_EditorNotice& notice) override;
    void OnViewUpdate() override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

private:
    void CheckRange(S_EditorRange range); // the range consists of whole lines
    void CheckVisibleLines();

    bool mIsSpellChecking = false;
    S_EditorRange mChecked;                  // lines that have been checked
    std::optional<S_EditorRange> mUnchecked; // the part of them that has changed since
};

} // namespace client
