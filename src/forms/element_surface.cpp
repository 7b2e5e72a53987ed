// An element and its window: place, styles, background and border.

#include "diagnostics/process_end.h"
#include "forms/window_element.h"
#include "forms/windows/form_tooltip.h"

#include "base/fatal.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/gdi/snapshot_flag.h"

#include "platform/system/system_values.h"
#include "platform/window/child_clip.h"
#include "platform/window/place.h"

#include <algorithm>

namespace client {

// --- The window -----------------------------------------------------------------------------------------------------

HWND C_Client__Element::GetHwnd() const
{
    const CWnd* window = GetWindow();
    return window ? window->m_hWnd : 0;
}

// The walk starts at the element itself, so one with its own window answers itself. It ends with
// null when neither the element nor a container above it has a window.
C_Client__Element* C_Client__Element::GetNearestWithWindow()
{
    C_Client__Element* element = this;
    while (element && !element->GetHwnd())
        element = element->mParent;
    return element;
}

HWND C_Client__Element::FindNearestWindow() const
{
    // The const_cast only lets a const element use the walk, which changes nothing.
    const C_Client__Element* element = const_cast<C_Client__Element*>(this)->GetNearestWithWindow();
    return element ? element->GetHwnd() : 0;
}

void C_Client__Element::CheckCreated(BOOL created)
{
    CheckWindowCreated(created);
}

// Takes the new window into use. It is registered first, so that FindElementOfWindow knows it by
// the time the queued work and the styles touch it. With a null window the first part is skipped,
// but the queue and the styles still get their turn.
void C_Client__Element::FinishWindow(HWND window)
{
    if (window) {
        RegisterElementWindow(window, this);
        if (I_FormToolTip* tooltip = mForm ? mForm->GetToolTip() : nullptr)
            tooltip->AddTool(window);
    }
    ExecuteQueued();
    ApplyStyles(0);
}

void C_Client__Element::ForgetWindow(HWND window)
{
    // The tooltip is told only if the table still held the window, so a second call for the same
    // window does nothing more.
    if (!UnregisterElementWindow(window) || !mForm)
        return;
    if (I_FormToolTip* tooltip = mForm->GetToolTip())
        tooltip->RemoveTool(window);
}

// ForgetWindow reaches the tooltip through mForm, so it has to run before the element is detached
// from its form.
void C_Client__Element::OnWindowDestroyed(HWND window)
{
    const HWND focus = platform::GetFocus();
    if (focus == window || platform::IsChild(window, focus))
        UpdateFocusMarks(*this); // the focus goes without a message to this window
    ForgetWindow(window);
    DetachFromForm();
}

// A hidden container without a window can't hide its children, so they have to be hidden themselves.
static bool IsInHiddenContainer(const C_Client__Element& element)
{
    // The walk ends at the first container with a window, because Windows itself hides the
    // children of a hidden window. Only the windowless containers in between need asking.
    for (const C_Client__Element* parent = element.GetParentElement(); parent && !parent->GetHwnd();
         parent = parent->GetParentElement()) {
        if (!parent->IsShown())
            return true;
    }
    return false;
}

// Tables show the elements in their cells while they paint them, and hide them when their rows scroll away.
static bool IsLeftToTable(const C_Client__Element& element, DWORD style)
{
    // The style passed in is the one the window has now. A table cell's element that is hidden at
    // present stays hidden, while a visible one is still judged by the other conditions.
    const C_Client__Element* const parent = element.GetParentElement();
    return parent && parent->GetContainerKind() == ContainerKind::Table && !(style & WS_VISIBLE);
}

// Works out both style words from the element's attributes, compares them with what the window
// has, and does only the work that the difference calls for: capture, frame, layout, repainting.
// It can therefore be called again at any time without flicker when nothing has changed.
void C_Client__Element::ApplyWindowStyles()
{
    const WindowFrame frame = GetWindowFrame();
    // An element whose frame must stay untouched is treated as if it had no window, so none of its
    // styles are changed here.
    const HWND window = frame == WindowFrame::Untouched ? 0 : GetHwnd();
    if (!window)
        return;
    const uint32_t attributes = GetStyle(true);
    const bool hasFrame = attributes & kAnyFrame;
    const auto oldStyle = static_cast<DWORD>(GetWindowLong(window, GWL_STYLE));
    const auto oldExStyle = static_cast<DWORD>(GetWindowLong(window, GWL_EXSTYLE));

    // The style is built anew rather than patched, so bits not named here are lost. The scroll bar
    // bits come from the old style, or a window that is scrolling would lose its bars with each
    // change.
    DWORD style = WS_CHILD | WS_CLIPSIBLINGS | mExtraWindowStyle | (oldStyle & (WS_HSCROLL | WS_VSCROLL));
    if (ShowsWindow() && !IsInHiddenContainer(*this) && !IsLeftToTable(*this, oldStyle))
        style |= WS_VISIBLE;
    else
        style &= ~WS_VISIBLE;
    // The pages of a disabled tab control can still be used.
    if (!(attributes & kEnabled) && GetContainerKind() != ContainerKind::TabControl)
        style |= WS_DISABLED;
    if (frame == WindowFrame::Border && hasFrame)
        style |= WS_BORDER;
    DWORD exStyle = 0;
    if (frame == WindowFrame::ClientEdge && hasFrame)
        exStyle |= WS_EX_CLIENTEDGE;
    if (attributes & kTransparent)
        exStyle |= WS_EX_TRANSPARENT;
    if (style == oldStyle && exStyle == oldExStyle)
        return;
    // The capture may belong to a child window, such as the inner part of a compound control, so
    // children count as well.
    const HWND capture = platform::GetCapture();
    if ((!(style & WS_VISIBLE) || style & WS_DISABLED) && capture && (capture == window || IsChild(window, capture)))
        ReleaseCapture(); // a hidden or disabled window is not told when the mouse button is released
    SetWindowLong(window, GWL_EXSTYLE, static_cast<LONG>(exStyle));
    SetWindowLong(window, GWL_STYLE, static_cast<LONG>(style));

    // The exclusive or leaves just the bits that differ, so a border that comes and one that goes
    // both count, and a change of visibility alone does not.
    const bool frameChanged = (style ^ oldStyle) & WS_BORDER || (exStyle ^ oldExStyle) & WS_EX_CLIENTEDGE;
    if (frameChanged) {
        // Windows keeps the old frame size until SWP_FRAMECHANGED makes it work out the client
        // area again. The other flags leave place, size and order alone. As the client area has
        // changed, the layout has to be worked out again, too.
        SetWindowPos(window, 0, 0, 0, 0, 0, SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        if (mForm)
            mForm->InvalidateLayoutFrom(this);
    }
    // SetWindowLong flips WS_VISIBLE without painting anything, unlike ShowWindow, so the
    // repainting below is done by hand.
    if (!((style ^ oldStyle) & WS_VISIBLE))
        return;
    // The parent repaints what the hidden window covered.
    if (!(style & WS_VISIBLE) || exStyle & WS_EX_TRANSPARENT) {
        // RedrawWindow expects client coordinates of the parent, but GetWindowRect answers screen
        // coordinates, hence the mapping. A transparent window needs this when it appears as well,
        // since the parent's picture shows through it.
        const HWND parent = platform::GetParent(window);
        RECT rect{};
        platform::GetWindowRect(window, &rect);
        MapWindowPoints(0, parent, &rect);
        platform::RedrawWindow(parent, &rect, 0, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
    }
    // A window that is shown now may never have been painted.
    if (style & WS_VISIBLE)
        platform::RedrawWindow(window, nullptr, 0, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
}

// --- Place ----------------------------------------------------------------------------------------------------------

void C_Client__Element::SetServerRect(const S_ServerRect& rect, ReportPlace report)
{
    // The comparison must come before the assignment. mbRectChanged only gathers changes here: a
    // later call with the same rectangle does not clear it. With ReportPlace::Always an unchanged
    // rectangle is reported, too.
    const bool differs = rect != mServerRect;
    mServerRect = rect;
    mbRectChanged |= differs;
    if (report == ReportPlace::Always || (report == ReportPlace::IfChanged && differs))
        GetController()->RegisterGeometryReport(this);
}

EdgeMode C_Client__Element::GetEdgeMode(Edge edge) const
{
    // Anchoring, where there is one, takes the place of the older alignment for all edges; the two
    // are not mixed.
    return mAnchoring ? mAnchoring->GetMode(edge) : LegacyMode(mLegacyAlignment, edge);
}

// Turns a place relative to the direct parent into one relative to the nearest container with a
// window, which is what Windows expects of a child. With left 10 and right 60 in a windowless
// panel at 100, itself in a windowless one at 20, the result is 130 and 180.
S_Rect4 C_Client__Element::ToParentCoordinates(const S_Rect4& rect) const
{
    S_Rect4 moved = rect;
    for (const C_Client__Element* parent = mParent; parent && !parent->GetHwnd(); parent = parent->mParent) {
        moved.left += parent->mWindowRect.left;
        moved.right += parent->mWindowRect.left;
        moved.top += parent->mWindowRect.top;
        moved.bottom += parent->mWindowRect.top;
    }
    return moved;
}

RECT C_Client__Element::GetFirstPlace() const
{
    // An empty rectangle means that no place is known yet: the parent does not keep fixed places,
    // or the server left at least one of the values open.
    if (!mParent || !mParent->Is(kFixedPlaces) || std::ranges::count(mServerRect.value, kNoValue))
        return {};
    const int32_t left = mServerRect[kLeft];
    const int32_t top = mServerRect[kTop];
    // In the server's rectangle the entries kRight and kBottom hold width and height. The values
    // 10, 20, 100 and 30 become left 10, top 20, right 110 and bottom 50.
    const S_Rect4 place = ToParentCoordinates({left, top, left + mServerRect[kRight], top + mServerRect[kBottom]});
    return {place.left, place.top, place.right, place.bottom};
}

// The rectangle is relative to the direct parent and is kept even without a window, because
// ToParentCoordinates of the children adds it up.
void C_Client__Element::SetWindowRect(const S_Rect4& rect, RectFor use)
{
    mWindowRect = rect;
    if (use != RectFor::Window)
        mLayout.SetRect(rect);
    // Once set, the mark survives later calls with another use; nothing here takes it back.
    mLayout.isFrozen |= use == RectFor::FixedLayout;
    const HWND window = GetHwnd();
    if (!window)
        return;
    const S_Rect4 wanted = ToParentCoordinates(rect);
    // A window that already stands there is not moved, which saves the repainting and leaves the
    // parent's snap points as they are.
    if (platform::IsPlacedAt(window, {wanted.left, wanted.top, wanted.right, wanted.bottom}))
        return;
    if (mParent) {
        mParent->ForgetSnapPoints(kHorizontal);
        mParent->ForgetSnapPoints(kVertical);
    }
    platform::MoveWindow(window, wanted.left, wanted.top, wanted.right - wanted.left, wanted.bottom - wanted.top, TRUE);
}

void C_Client__Element::SetLayoutEdges(const S_Rect4& rect)
{
    // The reset works on the same mLayout that the loop fills, so it has to come first. The array
    // is indexed by Edge and must keep the order of that enumeration. An edge with kNoValue is
    // passed over and stays open for the layout.
    ResetGeometryCache(false);
    const int32_t values[] = {rect.left, rect.top, rect.right, rect.bottom};
    for (Edge edge : {kLeft, kTop, kRight, kBottom}) {
        if (values[edge] == kNoValue)
            continue;
        mLayout.SetDone(edge, values[edge]);
        mLayout.floats[edge] = false;
    }
}

void C_Client__Element::ResetGeometryCache(bool keepSize)
{
    if (C_Client__PanelBase* panel = AsPanel())
        panel->ReleaseLayoutData(keepSize);
    mLayout.Reset(keepSize);
}

void C_Client__Element::InvalidateLayout()
{
    if (mForm)
        mForm->InvalidateLayoutFrom(this);
}

// The point is in screen coordinates. PtInRect leaves out the right and bottom edges: in a window
// from 100 to 200, x = 199 is a hit and x = 200 is not.
C_Client__Element* C_Client__Element::ElementFromPoint(const POINT& point)
{
    const HWND window = GetHwnd();
    if (!window || !IsWindowVisible(window))
        return nullptr;
    RECT rect;
    platform::GetWindowRect(window, &rect);
    return PtInRect(&rect, point) ? this : nullptr;
}

void C_Client__Element::DefaultPopupPosition(POINT& point) const
{
    // Only both values at -1 mean that no position was given. A single -1 is a real coordinate,
    // for instance on a screen to the left of the main one.
    if (point.x != -1 || point.y != -1)
        return;
    RECT rect{};
    platform::GetWindowRect(FindNearestWindow(), &rect);
    // The mouse position is used if it lies in the nearest window. Otherwise the popup opens near
    // that window's corner: at 320, 210 for a window at 300, 200.
    GetCursorPos(&point);
    if (!PtInRect(&rect, point))
        point = {rect.left + 20, rect.top + 10};
}

// --- Text -----------------------------------------------------------------------------------------------------------

C_StringU C_Client__Element::GetText() const
{
    const HWND window = GetHwnd();
    return window ? C_StringU(std::u16string_view(WindowText(window))) : C_StringU();
}

SIZE C_Client__Element::MeasureText(const C_StringU& text, bool singleLine, int32_t maximumWidth, bool withFrame,
                                    bool wraps) const
{
    constexpr int32_t kUnlimited = 0x7FFF;
    constexpr int32_t kFrame = 4;
    constexpr SIZE kWithoutFont{75, 18};
    // For a single line neither maximumWidth nor wraps matters. Otherwise the frame's share is
    // taken off first: 100 leaves 96 for the text, and a width below 4 becomes 0 rather than
    // negative. This happens even if the caller does not want the frame in the result.
    int32_t width = singleLine ? kUnlimited : maximumWidth;
    if (HasFrameStyle() && width != kUnlimited)
        width = std::max(width - kFrame, 0);
    const HFONT font = GetFont();
    if (!font)
        return kWithoutFont;
    const TextLines lines = wraps ? TextLines::Wrapped : TextLines::AsWritten;
    SIZE size = MeasureTextBlock(text, font, width, singleLine ? TextLines::Single : lines);
    // An empty text keeps its empty size, without a frame around nothing.
    if (withFrame && HasFrameStyle() && size.cx > 0 && size.cy > 0) {
        size.cx += kFrame;
        size.cy += kFrame;
    }
    return size;
}

// --- Painting -------------------------------------------------------------------------------------------------------

HBRUSH C_Client__Element::PaintBackground(ColourClass colourClass, CDC& dc, UINT controlKind)
{
    // The editor colours hold for an element without the focus. For the form's focus element they
    // are replaced, depending on whether it is enabled.
    S_Colours colours = GetStateColors(kEditorColours);
    if (mForm && mForm->GetFocusElement() == this) {
        if (IsInsideEnabled()) {
            const S_Colours state = GetStateColors(colourClass);
            const auto isGiven = [](COLORREF colour) { return colour != kNoColourWord && colour != kColourNotSet; };
            // Background and text colour are chosen one by one, so an element may set only one of
            // them and take the other from its colour class.
            colours.back = isGiven(mFocusBack) ? mFocusBack : state.back;
            colours.fore = isGiven(mFocusFore) ? mFocusFore : state.fore;
        } else {
            colours = StateColoursOf(colourClass).disabled.Or(colours);
        }
    }
    SetBkColor(dc.m_hDC, colours.back);
    SetBkMode(dc.m_hDC, controlKind == CTLCOLOR_EDIT || controlKind == CTLCOLOR_STATIC ? TRANSPARENT : OPAQUE);
    SetTextColor(dc.m_hDC, colours.fore);
    return mBackgroundBrush.Get(colours.back);
}

void C_Client__Element::PaintChildrenBackground(HWND window, HDC dc, COLORREF colour) const
{
    RECT client;
    platform::GetClientRect(window, &client);
    // The children have to be cut out before the filling, or the colour would be painted over
    // them.
    ExcludeChildren(window, dc);
    FillSolid(dc, client, colour);
}

void C_Client__Element::PaintFrame(ColourClass colourClass, HWND focusWindow) const
{
    if (!HasFrameStyle())
        return;
    // The frame lies outside the client area, so it takes the DC of the whole window, which must
    // be released again.
    const HDC dc = GetWindowDC(GetHwnd());
    DrawBorder(colourClass, dc, focusWindow);
    ReleaseDC(GetHwnd(), dc);
}

void C_Client__Element::DrawBorder(ColourClass colourClass, HDC dc, HWND focusWindow) const
{
    RECT rect;
    platform::GetWindowRect(GetHwnd(), &rect);
    // The origin of a window DC is the window's own corner, not the screen's: 300, 200, 400, 260
    // becomes 0, 0, 100, 60.
    OffsetRect(&rect, -rect.left, -rect.top);
    DrawBorder(colourClass, dc, rect, focusWindow);
}

void C_Client__Element::DrawBorder(ColourClass colourClass, HDC dc, const RECT& rect, HWND focusWindow,
                                   COLORREF background) const
{
    const int32_t width = rect.right - rect.left;
    const int32_t height = rect.bottom - rect.top;
    const S_Colours colours = GetStateColors(colourClass);
    if (mAttributeWord & kColouredFrame) {
        Draw3DBorder(dc, rect.left, rect.top, width, height, colours.frame,
                     background == kColourNotSet ? colours.back : background, false, GetExStyleWord());
    } else {
        DrawEdgeRect(dc, rect.left, rect.top, width, height, false);
    }
    const HWND window = GetHwnd();
    if (t_SnapshotRendering || !window || (focusWindow != window && !IsChild(window, focusWindow)))
        return;
    // The focus mark: a small corner at the top left.
    const COLORREF mark = colours.frame == kNoColourWord ? GetSysColor(COLOR_BTNSHADOW) : colours.frame;
    // The two loops share no pixel: four go down the left side and three to the right along the
    // top, which makes seven in all.
    for (int32_t y = 1; y <= 4; ++y)
        SetPixelV(dc, rect.left + 1, rect.top + y, mark);
    for (int32_t x = 2; x <= 4; ++x)
        SetPixelV(dc, rect.left + x, rect.top + 1, mark);
}

} // namespace client
