// An editor that underlines misspelt words and offers better ones.
#pragma once

#include "syntax/syntax_editor.h"

namespace client {

class C_SpellEditor : public C_SyntaxEditor
{
public:
    // By the user: tells him when there is no dictionary.
    void SetSpellChecking(bool on, bool byUser);
    bool IsSpellChecking() const { return mIsSpellChecking; }
    void CheckSpelling(); // all anew, as it comes into view

protected:
    virtual bool OffersSpelling() const { return false; }
    virtual void OnSpellCheckingChanged(bool /*on*/, bool /*byUser*/) {}

    // For a misspelt word under the point of the screen. False: there is none.
    bool ShowSpellMenu(POINT point);

    void OnTextModified(const S_EditorNotice& notice) override;
    void OnViewUpdate() override;
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;

private:
    void CheckRange(S_EditorRange range); // whole lines
    void CheckVisibleLines();

    bool mIsSpellChecking = false;
    S_EditorRange mChecked;                  // lines that are done
    std::optional<S_EditorRange> mUnchecked; // what has changed among them
};

} // namespace client
