// The editor inside the elements for rich text: it asks its element what the user may do, and tells it what happened.
#pragma once

#include "editors/engine/rte_control.h"

#include "base/process/client_settings.h"

namespace client {

class C_Client__Element;

// The editor's view of its owner. Functions without a body must be answered by each owner; those
// with a body default to a rich text owner that has no pages to browse or go back to.
class I_Fe__RteEdit
{
public:
    virtual ~I_Fe__RteEdit() = default;

    // GetCountryEntry and OnChar use the result without a check, so it must not be null while the
    // editor handles input.
    virtual C_Client__Element* GetElement() = 0;
    virtual void OnLinkClicked(const std::u16string& target) = 0;
    virtual void OnEditorFocus() = 0;
    virtual void OnEditorContextMenu(CPoint point) = 0; // `point` is a place on the screen
    // Asked afresh for each Tab, once for the dialog code and once for the character, so both
    // answers should agree.
    virtual bool TabLeavesEditor() const = 0;
    // True stops left, double and right clicks, and also the context menu, even when that is
    // opened with the keyboard.
    virtual bool IgnoresMouse() const = 0;
    virtual void OnEditorClick() = 0;
    virtual void OnEditorChanged() = 0;
    virtual void OnCopiesPrinted(int32_t copies) = 0;
    virtual void OnPreviewChanged() = 0;
    virtual bool MayClosePreview() const = 0;
    virtual void OnEditorScrolled() = 0;
    virtual bool HasToolbar() const = 0;
    virtual void ShowToolbar(bool show) = 0;
    virtual bool HasRuler() const = 0;
    virtual void ShowRuler(bool show) = 0;
    virtual bool IsHtml() const { return false; } // false: rich text
    virtual bool CanGoBack() const { return false; }
    virtual void GoBack() {}
    virtual bool IsBrowsing() const { return false; }
    virtual bool MayEditPage() const { return false; }
    virtual void Browse(bool /*on*/) {}
    virtual bool HasMenuBar() const = 0;
    virtual void ShowMenuBar(bool show) = 0;
};

// Answers the control's questions by asking the owner each time and keeps no copy of the answers,
// so a change in the owner counts from the next call on.
class C_Fe__RteEdit : public C_BaseRteEditCtrl
{
public:
    explicit C_Fe__RteEdit(I_Fe__RteEdit& owner)
        : mOwner(owner)
    {
    }

    const C_LaenderCache_Eintrag* GetCountryEntry() const override;
    bool IsMenuBarShown() const override { return mOwner.HasMenuBar(); }
    void ShowMenuBar(bool show) override { mOwner.ShowMenuBar(show); }
    // Focus in a bar counts as focus in the editor, so the owner gets the same call as from
    // OnSetFocus.
    void OnBarFocus() override { mOwner.OnEditorFocus(); }
    void OnPreviewChanged() override { mOwner.OnPreviewChanged(); }
    bool MayClosePreview() const override { return mOwner.MayClosePreview(); }
    bool IsToolbarShown() const override { return mOwner.HasToolbar(); }
    void ShowToolbar(bool show) override { mOwner.ShowToolbar(show); }
    bool IsRulerShown() const override { return mOwner.HasRuler(); }
    void ShowRuler(bool show) override { mOwner.ShowRuler(show); }
    bool IsHtml() const override { return mOwner.IsHtml(); }
    bool CanGoBack() const override { return mOwner.CanGoBack(); }
    void GoBack() override { mOwner.GoBack(); }
    bool IsBrowsing() const override { return mOwner.IsBrowsing(); }
    bool MayEditPage() const override { return mOwner.MayEditPage(); }
    void Browse(bool on) override { mOwner.Browse(on); }
    void OnPrinted(int32_t copies) override { mOwner.OnCopiesPrinted(copies); }

protected:
    void OnLinkClicked(const std::u16string& target) override { mOwner.OnLinkClicked(target); }
    // The owner's notice of a change hangs on this hook of the control, not on the single edits.
    void OnShownAnew() override { mOwner.OnEditorChanged(); }
    void OnScrolled() override { mOwner.OnEditorScrolled(); }
    void OnSetFocus(CWnd* former) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnRButtonDown(UINT flags, CPoint point) override;
    void OnContextMenu(CWnd* window, CPoint point) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    UINT OnGetDlgCode() override;
    // Rich text takes pictures whatever the settings say; HTML does so only while the client
    // setting is not 0.
    bool TakesPictures() const override { return !IsHtml() || g_ClientSettings.htmlEmbedsPictures != 0; }

private:
    // Not owned: the owner must outlive the editor, since nearly every override calls it without a
    // check.
    I_Fe__RteEdit& mOwner;
};

} // namespace client
