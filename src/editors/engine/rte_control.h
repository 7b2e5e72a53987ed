// The editor with everything that its menus offer: files, printing, searching, looks and tables.
#pragma once

#include "editors/engine/embedded_documents.h"
#include "editors/engine/rte.h"
#include "editors/engine/rte_menus.h"

#include "base/text/string_u.h"

#include "platform/dialog/find_replace.h"
#include "platform/framework/dialog.h"
#include "platform/print/printers.h"

#include <memory>
#include <optional>

namespace client {

class C_LaenderCache_Eintrag;

class C_BaseRteEditCtrl : public CRte
{
public:
    ~C_BaseRteEditCtrl() override;

    bool IsCommandEnabled(uint32_t command) const;
    bool IsCommandChecked(uint32_t command) const;
    void ExecuteCommand(uint32_t command);
    void UpdateMenuItem(HMENU menu, int position) const;
    void UpdateMenuPopup(HMENU menu) const; // also updates the menus inside of it

    // Marks words that the dictionary does not know. Shows a message if there is none.
    void SetSpellChecking(bool on);
    bool IsSpellChecking() const { return mIsSpellChecking; }
    void OfferLanguages(bool offer) { mbOffersLanguages = offer; } // in the menu, for the spelling
    bool ShowSpellMenu(POINT point); // at a point of the screen; false: no misspelt word is there

    // Shows the pages as they are printed. The user can't write there.
    void ShowPreview(bool show);
    bool IsPreviewShown() const { return mFormerView.has_value(); }
    enum : int32_t { kWholePage = 0, kPageWidth = -1 }; // other values are percentages
    int32_t GetPreviewZoom() const { return mPreviewZoom; }
    void SetPreviewZoom(int32_t zoom);
    void ChooseView(C_DocumentLayout::View view); // this view is shown when the preview has closed
    std::pair<int32_t, int32_t> GetShownPage();   // the page's number, and how many pages there are
    void TurnPage(int32_t steps);
    void SetFreePages(bool areFree) { mbHasFreePages = areFree; } // breaks may be set in read-only documents, too
    void SetPrintingAllowed(bool allowed) { mbPrintingAllowed = allowed; }
    bool Find(std::u16string_view text, uint32_t options); // F3 then finds the next place
    void CloseSearch();

    // Dialogs write numbers as in this country.
    virtual const C_LaenderCache_Eintrag* GetCountryEntry() const { return nullptr; }
    virtual bool IsMenuBarShown() const { return false; }
    virtual void ShowMenuBar(bool /*show*/) {}
    virtual bool IsToolbarShown() const { return false; }
    virtual void ShowToolbar(bool /*show*/) {}
    virtual bool IsRulerShown() const { return false; }
    virtual void ShowRuler(bool /*show*/) {}
    virtual void OnPrinted(int32_t /*copies*/) {}
    virtual void OnPreviewChanged() {}
    virtual bool MayClosePreview() const { return true; } // with the Escape key
    virtual bool IsHtml() const { return false; }         // true if documents are pages of the web
    virtual bool CanGoBack() const { return false; }      // back to the page from which a link led here
    virtual void GoBack() {}
    // True while the page is shown as in a browser: a click follows a link, and the user can't write.
    virtual bool IsBrowsing() const { return false; }
    virtual bool MayEditPage() const { return false; }
    virtual void Browse(bool /*on*/) {}

protected:
    bool MayType() override { return !IsPreviewShown(); }
    bool WritesPages() const override { return IsHtml(); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnObjectOpened(TextPlace object) override;
    void OnPaperOpened(bool isFooter) override;
    void OnPaint() override;
    void OnTimer(UINT_PTR id) override;
    void OnSize(UINT type, int cx, int cy) override;

private:
    struct S_Command;
    template <auto Dialog> static void Show(C_BaseRteEditCtrl& editor);
    template <S_TextObject::Kind Kind> static void Insert(C_BaseRteEditCtrl& editor);
    static const S_Command* FindControlCommand(uint32_t command);

    void OnPreviewKey(UINT key);
    void MoveSearchAside();
    template <class Change> void ChangePages(const Change& change)
    {
        const bool isReadOnly = GetEngine().IsReadOnly();
        GetEngine().SetReadOnly(false);
        change();
        GetEngine().SetReadOnly(isReadOnly);
    }
    void InsertPageBreak();
    void SaveAs();
    void Print();
    void InsertFile();
    void InsertFileLink();
    void ChoosePicture();
    void InsertDocumentFile();
    void PasteContents();
    void InsertShape(S_TextObject::ShapeKind shape, S_TextObject::TextDirection direction = S_TextObject::Across);
    using MisspeltWords = std::vector<std::pair<int32_t, int32_t>>;
    const MisspeltWords& FindMistakes(const S_Paragraph& paragraph);
    void ShowFindReplace(bool replaces);
    void OnFindReplace(const FINDREPLACE& wish);
    void ShowSearchFinished();

    static constexpr UINT_PTR kDocumentTimer = 2; // runs while documents inside this one are open
    C_EmbeddedDocuments mDocuments{GetEngine()};
    std::unique_ptr<FINDREPLACE> mSearch; // exists while its dialog is open
    HWND mSearchDialog = 0;
    CDialog mSearchKeys; // handles Tab, Return and Escape for the search dialog, which has no message loop of its own
    std::optional<C_DocumentLayout::View> mFormerView; // the view before the preview was opened
    int32_t mFormerZoom = 100;
    std::pair<bool, bool> mFormerOptions; // whether grid and marks were shown before the preview
    int32_t mPreviewZoom = kWholePage;
    std::u16string mFoundText;
    uint32_t mFoundOptions = 0;
    bool mbPrintingAllowed = true;
    bool mbHasFreePages = false;
    C_StringU mLastPrinter;
    int32_t mLastTray = kAutomaticSource;
    bool mIsSpellChecking = false;
    bool mbOffersLanguages = false;
    const S_Paragraph* mCheckedParagraph = nullptr; // the mistakes are kept, since a paragraph is painted line by line
    MisspeltWords mMisspeltWords;                   // the mistakes in mCheckedParagraph
};

} // namespace client
