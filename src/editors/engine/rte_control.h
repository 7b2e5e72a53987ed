// The editor with everything that its menus offer: files, printing, searching, looks and tables.
#pragma once

#include "editors/engine/rte.h"
#include "editors/engine/rte_menus.h"

#include "platform/dialog/find_replace.h"

#include <memory>
#include <optional>

namespace client {

class C_LaenderCache_Eintrag;

class C_BaseRteEditCtrl : public CRte
{
public:
    ~C_BaseRteEditCtrl() override;

    bool IsEditorCommandEnabled(uint32_t command);
    bool IsEditorCommandChecked(uint32_t command);
    void ExecuteCommand(uint32_t command);
    void UpdateMenu(HMENU menu); // and all menus in it

    // The pages as they are printed; nobody writes on them.
    void ShowPreview(bool show);
    bool IsPreviewShown() const { return mFormerView.has_value(); }
    void SetPrintingAllowed(bool allowed) { mbPrintingAllowed = allowed; }
    bool Find(std::u16string_view text, uint32_t options); // F3 then goes on

    virtual const C_LaenderCache_Eintrag* GetCountryEntry() const { return nullptr; } // whose numbers dialogs show
    virtual bool IsMenuBarShown() const { return false; }
    virtual void ShowMenuBar(bool /*show*/) {}
    virtual void OnPrinted(int32_t /*copies*/) {}
    virtual void OnPreviewChanged() {}
    virtual bool IsHtml() const { return false; }    // files are pages of the web
    virtual bool CanGoBack() const { return false; } // to the page from which a link led here
    virtual void GoBack() {}

protected:
    bool MayType() override { return !IsPreviewShown(); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;

private:
    struct S_Command;
    template <auto Dialog> static void Show(C_BaseRteEditCtrl& editor);
    static const S_Command* FindControlCommand(uint32_t command);

    void SelectWholePlaceholders();
    void SaveAs();
    void Print();
    void InsertFile();
    void InsertFileLink();
    void ChoosePicture();
    void ChooseTextFont();
    void OpenSearch(bool replaces);
    void Search(const FINDREPLACE& wish);
    void ShowSearchFinished();

    std::unique_ptr<FINDREPLACE> mSearch; // while its dialog is open
    HWND mSearchDialog = 0;
    std::optional<C_DocumentLayout::View> mFormerView; // while the preview shows
    std::u16string mFoundText;
    uint32_t mFoundOptions = 0;
    bool mbPrintingAllowed = true;
};

} // namespace client
