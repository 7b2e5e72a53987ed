// The window of the rich-text editor. It paints and scrolls the document, and passes keys, clicks and the clipboard to
// the engine. Menus send it numbered commands.
#pragma once

#include "editors/engine/mouse_grips.h"
#include "editors/engine/shown_blocks.h"
#include "platform/framework/data_exchange.h"
#include "platform/framework/wnd.h"
#include "rich_text/engine.h"
#include "rich_text/painter.h"

namespace client {

// The commands of which the editors' menus consist.
enum RteCommand : uint32_t {
    kRteDelete = 606,
    kRteTabCharacter = 614,
    kRteSelectAll = 625,
    kRteClearDocument = 626,
    kRteCut = 628,
    kRteCopy = 629,
    kRtePaste = 630,
    kRteUndo = 638,
    kRteFont = 655,
    kRtePageBreak = 670,
    kRteRefresh = 671,
    kRteShowMarks = 692,
    kRteRowAbove = 695,
    kRteShowGrid = 699,
    kRteColumnLeft = 704,
    kRteWebLayout = 739,
    kRtePageLayout = 744,
    kRteRedo = 747,
    kRteSpelling = 776,
};

class CRte : public CWnd
{
public:
    CRte();

    using CWnd::Create;
    // Without a style the window gets that of a document with a frame.
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, int id);

    C_RichTextEngine& GetEngine() { return mEngine; }
    const C_RichTextEngine& GetEngine() const { return mEngine; }
    S_PaintOptions& GetPaintOptions() { return mOptions; }

    bool IsCommandAvailable(uint32_t command) const;
    bool IsCommandChecked(uint32_t command) const;
    void RunCommand(uint32_t command); // does nothing if the command is not available

    void SetZoom(int32_t percent);
    int32_t GetZoom() const { return mZoom; }
    void SetView(C_DocumentLayout::View view);
    C_DocumentLayout::View GetView() const { return mEngine.GetLayout().GetView(); }
    void SetScrollBars(DWORD bars); // WS_VSCROLL and WS_HSCROLL; they are shown when there is something to scroll
    COLORREF GetBackground() const { return mBackground; }
    void SetBackground(COLORREF colour);

    double GetDpi() const; // includes the zoom
    int32_t ToPixels(int32_t twips) const;
    int32_t ToTwips(int32_t pixels) const;
    int32_t GetWindowX(int32_t twips); // converts a place in the document
    // The width of the text with its margins, where the window may have this one.
    int32_t MeasureWidth(int32_t windowWidth);
    // The height that the whole text needs with its margins, in a window of this width without a scroll bar.
    int32_t MeasureHeight(int32_t windowWidth);

    void ScrollBy(int32_t dx, int32_t dy); // in pixels
    void ScrollToCaret();
    void ScrollToStart();
    void ScrollTo(TextPlace place); // scrolls this place to the top of the window
    TextPlace FindPlaceAt(CPoint point);
    std::optional<TextPlace> FindObjectAt(CPoint point); // returns a picture or shape
    RECT GetPlaceRect(TextPlace place);                  // where a caret would stand there

    // Calls `take` with a document and the part of it that is selected.
    void TakeSelection(const std::function<void(const C_RichTextEngine&, S_TextRange)>& take) const;
    void Copy();
    void Cut();
    // What other programs copy comes in several forms. `Best` takes the best one that is there.
    enum class PasteForm : uint8_t { Best, RichText, PlainText, Picture };
    bool CanPaste(PasteForm form) const;
    void Paste(PasteForm form = PasteForm::Best);

    virtual void OnBarFocus() {}                       // a field of the bars beside the text has got the focus
    virtual bool WritesPages() const { return false; } // true if the documents are pages of the web

protected:
    virtual void OnLinkClicked(const std::u16string& /*target*/) {}
    // False if the user may not type, whatever the document protects.
    virtual bool MayType() { return true; }
    virtual bool TakesPictures() const { return true; }  // true if pictures may be pasted
    virtual void OnObjectOpened(TextPlace /*object*/) {} // called for a double click on an object
    virtual void OnPaperOpened(bool /*isFooter*/) {}     // the header or footer, with a double click
    virtual void OnScrolled() {}
    virtual void OnShownAnew() {} // called after every change of the text, its looks or the caret

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnSetFocus(CWnd* former) override;
    void OnKillFocus(CWnd* next) override;
    UINT OnGetDlgCode() override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnMButtonDown(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override;
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
    void OnVScroll(UINT code, UINT position, CWnd* bar) override;
    void OnHScroll(UINT code, UINT position, CWnd* bar) override;
    void OnTimer(UINT_PTR id) override;

    int32_t GetScrollY() const { return mScrollY; }
    SIZE GetInnerSize() const; // of the window inside its frame, as if it had no scroll bars

private:
    void BeepWhenProtected();
    struct S_Command;
    static const S_Command* FindCommand(uint32_t command);

    void TextChanged();
    void Changed(); // called when the way in which the text is shown has changed, too
    void InvalidateChange();
    int32_t GetLeftMargin();
    void SelectCellsBetween(TextPlace anchor, TextPlace place);
    int32_t GetTopMargin() const; // also below the text
    C_DocumentLayout LayOutIn(int32_t windowWidth, int32_t enough = C_FlowLayout::kWhole) const;
    int32_t GetWholeHeight(C_DocumentLayout& layout) const; // of the text, with its margins
    int32_t GetWholeWidth(C_DocumentLayout& layout) const;
    bool NeedsBarBeside();
    void UpdateScrollBars();
    void PlaceCaret();
    void DragSelection(CPoint point);
    void OfferSelection();
    bool MoveByKey(UINT key, bool isControl, bool isShift); // these two return false if the key means something else
    bool RunCommandOfKey(UINT key, bool isControl, bool isShift);
    TextPlace FindLetterAt(CPoint point);
    std::u16string FindLink(CPoint point);
    C_MouseGrip::S_Point ToDocument(CPoint point);
    std::unique_ptr<C_MouseGrip> FindGrip(CPoint point);
    std::optional<bool> FindPaperAround(CPoint point);

    C_RichTextEngine mEngine;
    C_ShownBlocks mShown;
    S_PaintOptions mOptions;
    COLORREF mBackground = 0xFFFFFF;
    int32_t mZoom = 100;
    DWORD mScrollBars = 0; // those that the window may have; they are hidden when they are not needed
    int32_t mScrollX = 0;  // in pixels
    int32_t mScrollY = 0;
    TextPlace mLastCaret = -1;
    bool mIsSelecting = false;
    bool mSelectsWords = false;
    std::unique_ptr<C_MouseGrip> mGrip; // what the mouse is dragging
    S_TextRange mFirstWord;             // the first word of a selection by words
    DWORD mLastDoubleClick = 0;
};

} // namespace client
