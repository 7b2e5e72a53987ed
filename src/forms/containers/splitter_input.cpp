// The bar of a splitter: how it looks, how the user drags it, and how the server is told.

#include "forms/containers/splitter.h"

#include "forms/form.h"
#include "forms/shortcuts.h"

#include "base/text/number_texts.h"

#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/frames.h"
#include "graphics/drawing/offscreen.h"
#include "gui/lengths.h"

#include "platform/draw/scaled.h"
#include "platform/system/system_values.h"
#include "platform/window/input.h"
#include "platform/window/key_use.h"

namespace client {

namespace {

thread_local int32_t expandedSplitter = -1; // the one whose first pane is longer for the mouse

// Makes dark colours lighter and light ones darker.
COLORREF Contrast(COLORREF colour, int32_t amount)
{
    constexpr int32_t kMiddle = 385;
    const int32_t sum = GetRValue(colour) + GetGValue(colour) + GetBValue(colour);
    const auto shift = [&](int32_t value) {
        return static_cast<BYTE>(std::clamp(value + (sum < kMiddle ? amount : -amount), 0, 255));
    };
    return RGB(shift(GetRValue(colour)), shift(GetGValue(colour)), shift(GetBValue(colour)));
}

} // namespace

C_Feme_Splitter::~C_Feme_Splitter()
{
    if (expandedSplitter == GetId())
        expandedSplitter = -1;
}

// --- The bar --------------------------------------------------------------------------------------------------------

C_GDIImage* C_Feme_Splitter::GetBarImage() const
{
    return mBarImageId > 0 ? GetController()->GetGraphicTable().GetImageRepresentation(mBarImageId) : nullptr;
}

int32_t C_Feme_Splitter::GetBarWidth() const
{
    constexpr ScreenLength kUsual{5}, kWithFrame{7};
    const C_GDIImage* image = GetBarImage();
    if (!image)
        return mAttributeWord & kPlainFrame ? kWithFrame : kUsual;
    int32_t frame = 2;
    if (mAttributeWord & kPlainFrame)
        frame = 6;
    else if (mAttributeWord & kColouredFrame)
        frame = 4;
    return frame + (GetAxis() == kHorizontal ? image->GetWidth() : image->GetHeight());
}

int32_t C_Feme_Splitter::GetEdge() const
{
    return mAttributeWord & kPlainFrame ? 2 : 0;
}

int32_t C_Feme_Splitter::GetRoom() const
{
    return std::max(GetLength() - 2 * GetEdge() - GetBarWidth(), 0);
}

// Empty unless there are two panes.
RECT C_Feme_Splitter::GetBar() const
{
    if (!HasPanes() || !mPanes[kLeading]->IsShown() || !mPanes[kTrailing]->IsShown())
        return {};
    const SIZE size = GetPanelClientSize();
    const int32_t start = GetEdge() + GetLength(kLeading);
    return GetAxis() == kHorizontal ? RECT{start, 0, start + GetBarWidth(), size.cy}
                                    : RECT{0, start, size.cx, start + GetBarWidth()};
}

void C_Feme_Splitter::OnPaint()
{
    CPaintDC dc(this);
    const SIZE size = GetPanelClientSize();
    const C_OffscreenDC& surface = GetThreadOffscreenDC(m_hWnd, GetStateBackColor(kGenericColours));
    const RECT bar = GetBar();
    if (!IsRectEmpty(&bar))
        PaintBar(surface.m_hDC, bar);
    BlitThreadSurface(dc.m_hDC, size.cx, size.cy);
}

void C_Feme_Splitter::PaintBar(HDC dc, const RECT& bar) const
{
    const COLORREF frame = GetFrameColor() == kNoColourWord ? GetParentElement()->GetBackColor() : GetFrameColor();
    const bool isLit = expandedSplitter == GetId();
    FillSolid(dc, bar, GetBarColour(frame, isLit));
    if (C_GDIImage* image = GetBarImage())
        image->Draw(dc, bar.left + (bar.right - bar.left - image->GetWidth()) / 2,
                    bar.top + (bar.bottom - bar.top - image->GetHeight()) / 2);
    PaintBarEdges(dc, bar, frame, isLit);
}

COLORREF C_Feme_Splitter::GetBarColour(COLORREF frame, bool isLit) const
{
    const bool hasEdges = mAttributeWord & kPlainFrame;
    COLORREF colour = frame;
    if (GetBarImage())
        colour = GetForeColor();
    else if (hasEdges)
        colour = GetSysColor(COLOR_INACTIVEBORDER);
    else if (GetFrameColor() != kNoColourWord && HasFrameStyle())
        colour = GetBackColor();
    if (!isLit)
        return colour;
    return hasEdges ? Contrast(frame, 50) : Contrast(colour, 75);
}

void C_Feme_Splitter::PaintBarEdges(HDC dc, const RECT& bar, COLORREF frame, bool isLit) const
{
    const int32_t width = bar.right - bar.left;
    const int32_t height = bar.bottom - bar.top;
    if (mAttributeWord & kPlainFrame) {
        for (const C_Fe__SplitterPanel* pane : mPanes) {
            const S_Rect4& rect = pane->C_Client__Element::GetWindowRect();
            DrawEdgeRect(dc, rect.left - GetEdge(), rect.top - GetEdge(), rect.right - rect.left + 2 * GetEdge(),
                         rect.bottom - rect.top + 2 * GetEdge(), false);
        }
    } else if (HasFrameStyle() && GetFrameColor() == kNoColourWord) {
        Draw3DBorder(dc, bar.left, bar.top, width, height, kSystemEdge, isLit ? Contrast(frame, 75) : frame, true, 0);
    } else if (HasFrameStyle()) {
        const bool isRow = GetAxis() == kHorizontal;
        FillSolid(dc, bar.left, bar.top, isRow ? 1 : width, isRow ? height : 1, frame);
        FillSolid(dc, isRow ? bar.right - 1 : bar.left, isRow ? bar.top : bar.bottom - 1, isRow ? 1 : width,
                  isRow ? height : 1, frame);
    }
}

// --- Dragging -------------------------------------------------------------------------------------------------------

BOOL C_Feme_Splitter::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    if (window != this || hitTest != HTCLIENT)
        return T_WindowContainer::OnSetCursor(window, hitTest, message);
    SetCursor(LoadCursor(0, GetAxis() == kHorizontal ? IDC_SIZEWE : IDC_SIZENS));
    return TRUE;
}

void C_Feme_Splitter::OnLButtonDown(UINT, CPoint point)
{
    const RECT bar = GetBar();
    if (mDrag || !PtInRect(&bar, point))
        return;
    BeginDrag();
    mDrag->offset = GetAxis() == kHorizontal ? point.x - bar.left : point.y - bar.top;
    SetCapture();
}

void C_Feme_Splitter::BeginDrag()
{
    S_Drag drag{};
    drag.leading = GetLength(kLeading);
    for (int i = 0; i < 2; ++i) {
        const S_Rect4& rect = mPanes[i]->C_Client__Element::GetWindowRect();
        drag.sizes[2 * i] = rect.right - rect.left;
        drag.sizes[2 * i + 1] = rect.bottom - rect.top;
    }
    // The splitter takes the focus for Enter and Escape, and gives it back afterwards.
    const bool reports = GetController()->SetFocusReports(false);
    drag.focus = platform::SetFocus(m_hWnd);
    GetController()->SetFocusReports(reports);
    mDrag = drag;
    Invalidate(FALSE);
}

void C_Feme_Splitter::DragTo(int32_t wanted)
{
    const int32_t length = std::clamp(wanted, 0, GetRoom());
    if (length == GetLength(kLeading))
        return;
    mWish.reset();
    SetLeadingLength(length);
    LayOut();
    RedrawWindow(nullptr, 0, RDW_UPDATENOW | RDW_ALLCHILDREN);
}

void C_Feme_Splitter::OnMouseMove(UINT flags, CPoint point)
{
    if (mDrag)
        DragTo((GetAxis() == kHorizontal ? point.x : point.y) - mDrag->offset - GetEdge());
    else
        T_WindowContainer::OnMouseMove(flags, point);
}

void C_Feme_Splitter::OnLButtonUp(UINT, CPoint)
{
    EndDrag(true);
}

void C_Feme_Splitter::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (!mDrag || (key != VK_RETURN && key != VK_ESCAPE))
        return T_WindowContainer::OnKeyDown(key, repeat, flags);
    platform::KeepKey();
    EndDrag(key == VK_RETURN);
}

void C_Feme_Splitter::OnKillFocus(CWnd* next)
{
    EndDrag(true);
    T_WindowContainer::OnKillFocus(next);
}

void C_Feme_Splitter::OnCaptureChanged(CWnd*)
{
    EndDrag(true);
}

void C_Feme_Splitter::EndDrag(bool accept)
{
    if (!mDrag)
        return;
    const S_Drag drag = *std::exchange(mDrag, std::nullopt);
    if (platform::GetCapture() == m_hWnd)
        ReleaseCapture();
    const bool reports = GetController()->SetFocusReports(false);
    // When the splitter itself had the focus before, or a page around it, what the user types now is not for the field
    // that had it still earlier.
    if (platform::GetFocus() == m_hWnd && platform::IsChild(drag.focus, m_hWnd))
        platform::SetFocus(drag.focus);
    if (drag.focus != m_hWnd)
        platform::GiveFocusBack(m_hWnd);
    GetController()->SetFocusReports(reports);
    Invalidate(FALSE);
    if (!accept) {
        SetLeadingLength(drag.leading);
        LayOut();
        return;
    }
    if (expandedSplitter == GetId())
        mHoverLength = GetLength(kLeading);
    mDrag = drag; // its sizes go with the report
    ReportMove();
    mDrag.reset();
}

void C_Feme_Splitter::ReportMove()
{
    NotePaneRects();
    const bool isWanted = Reports(kReportsMove) || GetController()->GetRecorder();
    C_Buffer* buffer = HasPanes() && GetProtocol() >= since::kSplitterReports && isWanted
                           ? GetController()->GetConnection().GetComBuffer()
                           : nullptr;
    if (!buffer)
        return;
    for (C_Fe__SplitterPanel* pane : mPanes)
        pane->WriteElementInfo(*buffer);
    WriteUpdateElementRecord(*buffer);
    for (int i = 0; i < 4; ++i)
        buffer->WriteInt32(mDrag ? mDrag->sizes[i] : -1);
    if (mDrag)
        mUnsentDrag.Note();
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordAction(*buffer, *this, ShortcutAction::MoveBar, "%d", GetLength(kLeading));
}

bool C_Feme_Splitter::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action != ShortcutAction::MoveBar)
        return false;
    platform::SetActiveWindow(platform::GetAncestor(m_hWnd, GA_ROOT));
    if (GetLength(kLeading) == entry.GetNumber(0)) {
        ReportMove(); // the bar is there already
        return true;
    }
    BeginDrag();
    DragTo(entry.GetNumber(0));
    EndDrag(true);
    return true;
}

// --- More room under the mouse ---------------------------------------------------------------------------------------

void C_Feme_Splitter::SetHoverExpanded(bool expanded)
{
    expandedSplitter = expanded ? GetId() : -1;
    if (expanded)
        mRestoreLength = GetLength(kLeading);
    SetPaneLength(kLeading, expanded ? std::max(mRestoreLength, mHoverLength) : mRestoreLength);
}

void C_Feme_Splitter::TrackSplitterHover(const POINT& cursor)
{
    const C_Client__Controller* controller = C_Client__Controller::GetCurrent();
    if (!controller || platform::GetCapture())
        return;
    auto* expanded = dynamic_cast<C_Feme_Splitter*>(controller->FindElement(expandedSplitter));
    const C_Client__Element* below = nullptr;
    for (HWND window = WindowFromPoint(cursor); window; window = platform::GetParent(window)) {
        C_Client__Element* element = FindElementOfWindow(window);
        auto* splitter = dynamic_cast<C_Feme_Splitter*>(element);
        if (!splitter || splitter->mHoverLength == -1 || !splitter->HasPanes()) {
            below = element ? element : below;
            continue;
        }
        if (below == splitter->mPanes[kLeading] && splitter != expanded) {
            if (expanded)
                expanded->SetHoverExpanded(false);
            splitter->SetHoverExpanded(true);
        } else if (below == splitter->mPanes[kTrailing] && splitter == expanded) {
            splitter->SetHoverExpanded(false);
        }
        return;
    }
    if (expanded)
        expanded->SetHoverExpanded(false);
}

// "L:800x200x595;": which pane keeps its length, then the lengths of the whole and of both panes.
C_StringA C_Feme_Splitter::DescribeLengths() const
{
    constexpr uint32_t kTrailingCounts = 0x8000;
    const bool isTrailing = mAttributeWord & kTrailingCounts;
    constexpr char kSides[][2] = {{'L', 'R'}, {'T', 'B'}};
    const char side = kSides[GetAxis()][isTrailing];
    const bool isSeen = IsVisibleChain();
    char text[64];
    std::snprintf(text, sizeof text, "%c:%dx%dx%d;", side, isSeen ? GetLength() : -1, isSeen ? GetLength(kLeading) : -1,
                  isSeen ? GetLength(kTrailing) : -1);
    return C_StringA(text);
}

C_StringA GetSplitterTreeLayout(const C_Client__PanelBase& panel)
{
    std::string text;
    if (const auto* splitter = dynamic_cast<const C_Feme_Splitter*>(&panel))
        text += splitter->DescribeLengths().GetText();
    for (const C_Client__Element* child : panel.GetChildren()) {
        if (child->AsPanel())
            text += GetSplitterTreeLayout(*child->AsPanel()).GetText();
    }
    return C_StringA(text.c_str());
}

// --- Restored by the server -----------------------------------------------------------------------------------------

void SetSplitPositions(C_Client__Controller& controller, C_Buffer pairs)
{
    int32_t id;
    int32_t length;
    while (pairs.ReadInt32(id) && pairs.ReadInt32(length)) {
        auto* pane = dynamic_cast<C_Fe__SplitterPanel*>(controller.FindElement(id));
        if (pane && length != -1)
            pane->SetLeadingPaneLength(length);
    }
}

// Each splitter takes one entry, "L:800x200x595": a letter, then the lengths of the whole and of both panes. Those
// without a place on the screen have -1 for it.
static void ApplyTreeLayout(C_Client__PanelBase& panel, const C_StringListA& entries, int32_t& next)
{
    if (next >= entries.GetCount())
        return;
    if (auto* splitter = dynamic_cast<C_Feme_Splitter*>(&panel)) {
        const C_StringA& entry = entries[next++];
        int32_t whole = -1;
        int32_t leading = 0;
        int32_t trailing = 0;
        char side = 0;
        if (std::sscanf(entry.GetText(), "%c:%dx%dx%d", &side, &whole, &leading, &trailing) == 4 && whole != -1)
            splitter->SetPaneLengths(leading, trailing);
    }
    for (C_Client__Element* child : panel.GetChildren()) {
        if (child->AsPanel())
            ApplyTreeLayout(*child->AsPanel(), entries, next);
    }
}

void SetSplitterTreeLayout(C_Client__Controller& controller, const C_StringA& text)
{
    const std::string_view view = text.GetView();
    const size_t mark = view.find('=');
    const int32_t id = ParseInt(view);
    const C_Client__Form* form = controller.FindForm(id);
    C_Client__Element* element = form ? form->GetRootPanel() : controller.FindElement(id);
    if (!id || mark == view.npos || !element || !element->AsPanel())
        return;
    C_StringListA entries;
    entries.SplitTokensA(C_StringA(view.substr(mark + 1)), ";");
    int32_t next = 0;
    ApplyTreeLayout(*element->AsPanel(), entries, next);
}

} // namespace client
