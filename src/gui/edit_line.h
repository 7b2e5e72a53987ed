// What the edit controls of one line share: where their text stands in the window, what is selected when the focus
// comes, the thin caret of low fields, the clipboard's keys, messages and menu commands.
#pragma once

#include "gui/selection.h"
#include "gui/way_back.h"

#include "base/text/strings.h"

#include "platform/controls/edit.h"
#include "platform/framework/controls.h"
#include "platform/framework/data_exchange.h"

#include <optional>

namespace client {

class C_Gui_EditLineBase : public CEdit, public C_Gui_TypedField
{
public:
    // --- Set by the owner ---

    enum VerticalPlacement : int32_t { kTop = 0, kCentre = 4, kBottom = 8 };
    void SetVerticalPlacement(int32_t placement) { mVerticalPlacement = placement; }
    void SetHorizontalPlacement(DWORD style);                          // ES_LEFT, ES_CENTER or ES_RIGHT
    bool IsPlacedByFont() const { return mVerticalPlacement != kTop; } // another font changes the place of the text
    void ForgetFocus() // the next focus does not bring back the former selection
    {
        mWayBack.Forget();
        mSavedSelection = {-1, -1};
    }
    void SetOwnCaret(bool on) { mbOwnCaret = on; } // one pixel wide in low fields
    // Selects now, and keeps that selection when the focus comes within the next 100 ms.
    void SelectForFocus(int start, int end);

    // --- Asked of the owner ---

    virtual bool IsSelectAllOnFocus() const { return true; }
    virtual std::optional<RECT> GetNonClientInsets() const { return {}; } // around the text, inside the frame
    virtual bool CanCut() const { return true; }
    virtual bool CanCopy() const { return true; }
    virtual bool CanPaste() const { return true; }
    virtual bool CanDelete() const { return true; }
    virtual bool OffersUndo() const { return false; } // in its menu

    // --- What the clipboard's keys, messages and menu commands do ---

    virtual void Cut() = 0;
    virtual void Copy();
    virtual void Paste();
    virtual void Clear() = 0; // the menu's "Delete"

    bool IsPassword() const { return SendMessage(EM_GETPASSWORDCHAR) != 0; }
    bool IsLocked() const { return GetStyle() & (ES_READONLY | WS_DISABLED); }
    S_Selection GetSelection() const;
    C_StringU GetSelectedText() const;                     // as the window shows it; empty for a password
    virtual void InsertText(std::u16string_view text) = 0; // in place of the selection, unless the line is locked

    void PlaceCaretOnFocus();
    // False when the window has no size yet.
    virtual bool SelectAll();
    // Where the user is typing. The owner returns there after it has shown another text.
    struct S_Place
    {
        S_Selection selection{-1, -1}; // -1: the user does not type here
        bool isAll = false;            // everything is selected, as after getting the focus: the next key replaces it
        bool isBehind = false;
        double number = 0;
    };
    S_Place GetPlace() const;
    void GoTo(const S_Place& place);
    // Paints the parts around the text that the insets take. Owners call it when they paint the frame.
    void PaintInsets(HDC dc, COLORREF colour) const;
    bool GetTextInsets(RECT& insets) const; // false: none

    // Owners forward keys and clicks to these.
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;

protected:
    virtual int GetSelectableLength() const { return GetWindowTextLength(); }
    virtual double GetNumber() const { return 0; } // that the text stands for, if it can be no other text
    virtual void PlaceCaretBehindText() { PlaceCaret(GetSelectableLength()); }
    virtual void AfterClick() {}                                           // the caret stands where the mouse put it
    virtual bool TakesCharacter(char16_t /*typed*/) const { return true; } // else the form may have it as a shortcut
    void ShowBeginning();                                                  // unless the user types here
    // Carries out Ctrl with a letter, for lines that handle all characters themselves. False: it means nothing here.
    bool HandleControlCharacter(UINT character);

    void PlaceCaret(int position) { SetSel(position, position); }
    int CharacterAt(CPoint point) const { return CharFromPos(point) < 0 ? -1 : CharFromPos(point) & 0xFFFF; }

    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    BOOL OnExecuteCommand(UINT id) override;
    BOOL OnUpdateCommand(CCmdUI* item) override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    UINT OnGetDlgCode() override { return DLGC_WANTALLKEYS; }
    void OnSetFocus(CWnd* former) override;
    void OnKillFocus(CWnd* next) override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnShowWindow(BOOL show, UINT status) override;
    void OnNcCalcSize(BOOL whole, NCCALCSIZE_PARAMS* sizes) override;
    LRESULT OnNcHitTest(CPoint point) override;

private:
    bool HandleClipboardKey(UINT message, WPARAM key);
    void CreateSmallCaret();

    int32_t mVerticalPlacement = kTop;
    int32_t mTopInset = 0; // between window and client area
    int32_t mLeftInset = 0;
    DWORD mSelectionDeadline = 0;
    S_Selection mSavedSelection{-1, -1};
    bool mbOwnCaret = false;
    bool mbSelectAllPending = false; // until the window has a size
};

// The text of the clipboard or of something dropped; empty when there is none.
C_StringU TextOf(const COleDataObject& data);

} // namespace client
