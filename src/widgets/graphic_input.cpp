// What the user does with a picture, and what the server hears of it.

#include "widgets/graphic.h"
#include "widgets/upload.h"

#include "base/process/input_state.h"
#include "comm/commands.h"
#include "forms/form.h"
#include "forms/shortcuts.h"
#include "forms/web_page.h"
#include "graphics/drawing/frames.h"

#include "platform/draw/bitmap.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

#include <algorithm>
#include <cstdlib>

namespace client {

namespace {

// Turns mouse, wheel, key and focus input on a picture into server events and into local changes
// such as a drawn shape, a move, a drag or a zoom. A left press takes the first path that applies:
// upload, shape drawing, or a reported press that leads on to a move or a drag. Mouse moves and
// the release test the shape and the move first and fall back to the window class. Clicks, double
// clicks and hover reports carry picture coordinates from ClientToPicture. An event buffer can be
// null, and then nothing is written or recorded.
constexpr UINT_PTR kZoomTimer = 11;
constexpr UINT kHoverPeriod = 100;
// Milliseconds. Mouse moves over a drawing with a selection restart this timer, and a tick ends
// zoom mode if the cursor is then outside the window.
constexpr UINT kZoomPatience = 3000;

constexpr uint32_t kReportsDoubleClick = 0x8;
constexpr uint32_t kReportsHoverPosition = 0x8000;
constexpr uint32_t kNoHandCursor = 0x800000; // a bit of the attribute word
constexpr uint32_t kUploads = 0x3000000;     // bits of the attribute word: a click uploads a file that the user chooses
// Three notches of an ordinary wheel, which sends 120 for each notch.
constexpr int32_t kWheelStep = 360;

} // namespace

// --- Shapes ---------------------------------------------------------------------------------------------------------

void S_GrafikShape::SetEnd(POINT point, bool constrained)
{
    // Both sides take the shorter distance and keep their own direction. From start (10,10) and
    // point (50,-20), dx is 40 and dy is -30, so the end becomes (40,-20). If one distance is 0,
    // the shape shrinks to its start.
    if (constrained) {
        const LONG dx = point.x - start.x;
        const LONG dy = point.y - start.y;
        const LONG side = std::min(std::abs(dx), std::abs(dy));
        point = {start.x + (dx < 0 ? -side : side), start.y + (dy < 0 ? -side : side)};
    }
    end = point;
}

void S_GrafikShape::Draw(HDC dc) const
{
    // The user may drag in any direction, so the corner is the smaller of both ends and the size
    // is an absolute value.
    if (kind == kRectangle) {
        DrawTwoPenFrame(dc, std::min(start.x, end.x), std::min(start.y, end.y), std::abs(end.x - start.x),
                        std::abs(end.y - start.y));
        return;
    }
    // Created once and kept for the life of the process. The light pen goes first, so that the
    // dots lie on top of it.
    static const HPEN dots = CreatePen(PS_DOT, 1, 0x606060);
    for (const HPEN pen : {C_Pen_::GetPen(0xD0D0D0), dots}) {
        const HGDIOBJ former = SelectObject(dc, pen);
        MoveToEx(dc, start.x, start.y, nullptr);
        LineTo(dc, end.x, end.y);
        SelectObject(dc, former);
    }
}

bool C_Feme_Grafik::EndDrawing()
{
    // The flag is cleared before the capture is released, so a handler that runs during the
    // release already finds no drawing. The result tells the caller whether one was under way; the
    // shape itself stays.
    if (!mShape || !std::exchange(mShape->isDrawing, false))
        return false;
    ReleaseCapture();
    Invalidate(FALSE);
    return true;
}

void C_Feme_Grafik::FinishShape(POINT point)
{
    // Needs mShape, which a true result of EndDrawing guarantees. Shift counts as it is held at
    // the release.
    mShape->SetEnd(point, IsShiftDown());
    if (!Reports(kReportsSelect))
        return;
    POINT first = mShape->start;
    POINT last = mShape->end;
    // A rectangle is reported from its upper left to its lower right corner, however it was drawn.
    // A line keeps its direction.
    if (mShape->kind == S_GrafikShape::kRectangle) {
        first = {std::min(mShape->start.x, mShape->end.x), std::min(mShape->start.y, mShape->end.y)};
        last = {std::max(mShape->start.x, mShape->end.x), std::max(mShape->start.y, mShape->end.y)};
    }
    first = ClientToPicture(first);
    last = ClientToPicture(last);
    // Packs two coordinates into one number: 10 and 200 give 10 * 65536 + 200 = 655560. The mask
    // keeps the sign bits of a negative second value out of the upper half. Coordinates that need
    // more than 16 bits lose their upper part.
    const auto both = [](LONG from, LONG to) {
        return static_cast<LONG>(static_cast<uint32_t>(from) << 16 | (static_cast<uint32_t>(to) & 0xFFFF));
    };
    // The shape travels as an ordinary click whose x holds both x values and whose y holds both y
    // values, so the rules of SendClick, such as silence while Alt is down, hold here too.
    SendClick({both(first.x, last.x), both(first.y, last.y)});
}

// --- Events ---------------------------------------------------------------------------------------------------------

POINT C_Feme_Grafik::ClientToPicture(POINT client) const
{
    // A drawing does its own conversion, since zoom and centring change how it lies in the window.
    // For other pictures the offset is taken off before scaling, and the cast drops the fraction:
    // client 35 with offset 10 and scale 0.5 gives 12.
    if (mMetafile.IsSet())
        return mMetafile.ToDrawing(client);
    return {static_cast<LONG>((client.x - mOffset.x) * mScale[0]),
            static_cast<LONG>((client.y - mOffset.y) * mScale[1])};
}

void C_Feme_Grafik::SendClick(POINT picture, bool mayBecomeDouble)
{
    if (IsAltDown())
        return;
    // The delay is the system's double-click time only if the caller allows it and double clicks
    // are reported too; otherwise it is -1.
    const int32_t delay =
        mayBecomeDouble && Reports(kReportsDoubleClick) ? static_cast<int32_t>(GetDoubleClickTime()) : -1;
    C_Buffer* event = BeginEvent(COM_SelectTrigger, delay);
    if (!event)
        return;
    // The order of these writes is the format of the event. The input state stands before the
    // coordinates, and older protocols do not get it at all.
    if (GetProtocol() >= since::kInputStates)
        event->WriteInt32(GetInputState());
    event->WriteInt32(picture.x);
    event->WriteInt32(picture.y);
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordAction(*event, *this, ShortcutAction::Click, "%d~%d~%d", int{picture.x}, int{picture.y},
                               GetInputState());
}

void C_Feme_Grafik::SendDoubleClick(POINT picture)
{
    // Without the report bit no event is begun. Unlike SendClick, this does not look at the Alt
    // key.
    C_Buffer* event = Reports(kReportsDoubleClick) ? BeginEvent(COM_DoubleClick) : nullptr;
    if (!event)
        return;
    event->WriteInt32(picture.x);
    event->WriteInt32(picture.y);
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordTestEvent3(*event, *this, picture.x, picture.y);
}

void C_Feme_Grafik::SendHoverPosition(POINT picture)
{
    const bool hasLeft = picture.x == C_MetafileView::kNoPoint; // must not be skipped: no later report corrects it
    // Moves are dropped while the connection waits, but leaving is still sent. mLastHover changes
    // only once there is an event, so a dropped position can be sent when the mouse next moves
    // there.
    if (picture == mLastHover || !Reports(kReportsHoverPosition) ||
        (!hasLeft && GetController()->GetConnection().IsWaiting()))
        return;
    const PassingScope passing(GetController()->GetConnection().GetRules());
    C_Buffer* event = hasLeft ? BeginEvent(COM_HoverTrigger) : BeginEventWhenFree(COM_HoverTrigger);
    if (!event)
        return;
    mLastHover = picture;
    event->WriteInt32(picture.x);
    event->WriteInt32(picture.y);
}

bool C_Feme_Grafik::RunShortcutAction(const S_ShortcutEntry& entry)
{
    // A picture that is not movable falls through to the tests below and returns false. The size
    // is kept as it is, and passing true as the last argument reports the place even if it has not
    // changed.
    if (entry.action == ShortcutAction::MoveAndSize && mMover.isMovable) {
        MoveTo({entry.GetNumber(0), entry.GetNumber(1)}, WindowRect().Size(), true);
        InvalidateLayout();
        return true;
    }
    const bool isDouble = entry.action == ShortcutAction::DoubleClick;
    if (!isDouble && entry.action != ShortcutAction::Click)
        return false;
    platform::SetFocus(m_hWnd);
    // These numbers are already picture coordinates, as SendClick records them, so they must not
    // go through ClientToPicture again.
    const POINT picture{entry.GetNumber(0), entry.GetNumber(1)};
    isDouble ? SendDoubleClick(picture) : SendClick(picture);
    return true;
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

void C_Feme_Grafik::Press(POINT point)
{
    // Select comes before the centring below, which then uses the point just pressed.
    if (mMetafile.IsSet())
        mMetafile.Select(point);
    if (Reports(kReportsSelect)) {
        platform::SetFocus(m_hWnd);
        SendClick(ClientToPicture(point));
    }
    if (!mMetafile.IsSet())
        return;
    if (IsShiftDown()) {
        const SIZE area = GetPanelClientSize();
        mMetafile.CentreOnSelection(area.cx, area.cy);
    }
    Invalidate(FALSE);
}

void C_Feme_Grafik::OnLButtonDown(UINT flags, CPoint point)
{
    // Either of the two bits is enough. An upload picture sends no click and starts no drag.
    if (mAttributeWord & kUploads) {
        ChooseAndUpload(*this);
        return;
    }
    // The capture lets the release arrive even if the mouse has left the window. Start and end
    // begin at the same point, so a press without a move gives an empty shape.
    if (mShape) {
        SetCapture();
        mShape->isDrawing = true;
        mShape->start = mShape->end = point;
        Invalidate(FALSE);
        return;
    }
    // The server may delete this element during each of the two calls.
    const HWND self = m_hWnd;
    Press(point);
    // The test uses the copied handle, because m_hWnd belongs to an object that may be gone by
    // now.
    if (!IsWindow(self))
        return;
    UpdateWebPages();
    if (!IsWindow(self))
        return;
    // A movable picture stops here, so it neither enters zoom mode nor prepares a drag.
    if (mMover.isMovable)
        return StartMove(point);
    if (mMetafile.IsSet() && mZoomButtons[0]) {
        platform::SetFocus(m_hWnd);
        SetZoomMode(true);
    }
    CWnd::OnLButtonDown(flags, point);
    PrepareDrag(point);
}

// Web viewers learn the dragged text from this script call, not from the drop.
void C_Feme_Grafik::UpdateWebPages() const
{
    if (mDragText.IsEmpty())
        return;
    const C_StringU script = C_StringU(u"NKRSetDragStartData(").Concat(QuoteForScript(mDragText)).Concat(u");");
    C_Client__Controller& controller = *GetController();
    // A script may change the list of elements, so the ids are collected first and each one is
    // looked up again before its script runs. An element that has gone gives null, and the cast
    // passes that on.
    std::vector<int32_t> pages;
    for (const C_Client__Element* element : controller.GetElements())
        if (const auto* const page = dynamic_cast<const I_FLibBS_WebBrowser*>(element); page && page->IsViewer())
            pages.push_back(element->GetId());
    for (const int32_t id : pages)
        if (auto* const page = dynamic_cast<I_FLibBS_WebBrowser*>(controller.FindElement(id)))
            page->RunScript(script);
}

void C_Feme_Grafik::OnLButtonUp(UINT flags, CPoint point)
{
    // Any prepared drag ends with the button. EndDrawing both tests and ends the drawing, so
    // FinishShape runs once for each shape.
    ForgetDrag();
    if (EndDrawing())
        FinishShape(point);
    else if (mMover.IsMoving())
        EndMove();
    else
        CWnd::OnLButtonUp(flags, point);
}

void C_Feme_Grafik::OnRButtonDown(UINT flags, CPoint point)
{
    // A right press during a drawing cancels it: FinishShape is not called, so the server hears
    // nothing.
    if (EndDrawing())
        return;
    const HWND self = m_hWnd;
    if (mMetafile.IsSet())
        platform::SetFocus(self);
    Press(point);
    if (!IsWindow(self))
        return;
    // ClientToScreen changes its argument, and the base class still needs the client coordinates.
    POINT onScreen = point;
    ClientToScreen(&onScreen);
    SendMenuRequest(onScreen);
    CWnd::OnRButtonDown(flags, point);
}

void C_Feme_Grafik::OnLButtonDblClk(UINT flags, CPoint point)
{
    if (mMetafile.IsSet())
        platform::SetFocus(m_hWnd);
    // Windows sends the second press of a double click as this message instead of another
    // button-down, so OnLButtonDown has seen the first press alone.
    SendDoubleClick(ClientToPicture(point));
    CWnd::OnLButtonDblClk(flags, point);
}

void C_Feme_Grafik::OnMouseMove(UINT flags, CPoint point)
{
    // Drawing and moving take the mouse for themselves: no hover starts and no position is
    // reported meanwhile.
    if (mShape && mShape->isDrawing) {
        mShape->SetEnd(point, IsShiftDown());
        Invalidate(FALSE);
        return;
    }
    if (mMover.IsMoving())
        return StepMove(false);
    StartHover();
    // Setting a timer again under the same id restarts its wait.
    if (mMetafile.HasSelection())
        SetTimer(kZoomTimer, kZoomPatience);
    CWnd::OnMouseMove(flags, point);
    // Positions are reported only while the mouse is not busy with a drag.
    if (!TrackDrag(flags, point))
        SendHoverPosition(ClientToPicture(point));
}

void C_Feme_Grafik::StartHover()
{
    // The timer is needed because a window gets no mouse moves once the cursor has left it;
    // OnTimer looks for the cursor instead.
    if (mbHovering || !HasHoverLook())
        return;
    mbHovering = true;
    SetTimer(kHoverTimer, kHoverPeriod);
    PrepareImage();
    Invalidate(FALSE);
}

void C_Feme_Grafik::EndHover()
{
    // Clearing the flag first makes a second call harmless. The pair of kNoPoint values tells
    // SendHoverPosition that the mouse has left. Redrawing is left to the caller.
    if (!std::exchange(mbHovering, false))
        return;
    KillTimer(kHoverTimer);
    SendHoverPosition({C_MetafileView::kNoPoint, C_MetafileView::kNoPoint});
}

void C_Feme_Grafik::OnTimer(UINT_PTR id)
{
    POINT cursor;
    GetCursorPos(&cursor);
    RECT rect;
    platform::GetWindowRect(m_hWnd, &rect);
    // Both sides are in screen coordinates. While the cursor is inside, the timers keep running
    // and their ticks go to the base class, so leaving is noticed at the next tick.
    const bool isInside = PtInRect(&rect, cursor);
    if (id == kHoverTimer && !isInside) {
        EndHover();
        PrepareImage();
        Invalidate(FALSE);
    } else if (id == kZoomTimer && !isInside) {
        KillTimer(kZoomTimer);
        SetZoomMode(false);
    } else {
        CWnd::OnTimer(id);
    }
}

BOOL C_Feme_Grafik::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    // The hand appears only where a click is reported, the attribute word allows it and the
    // connection leaves the cursor free.
    if (!Reports(kReportsSelect) || mAttributeWord & kNoHandCursor || !GetController()->GetConnection().IsCursorFree())
        return CWnd::OnSetCursor(window, hitTest, message);
    SetCursor(LoadCursor(0, IDC_HAND));
    return TRUE;
}

// --- Keyboard and focus ---------------------------------------------------------------------------------------------

void C_Feme_Grafik::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    // A move goes back to its start and a drawing ends unreported. Both calls can stand together
    // because each does nothing if its action is not under way.
    if (key == VK_ESCAPE && GetCapture() == this) {
        GiveUpMove();
        EndDrawing();
        return;
    }
    // The four arrow keys have consecutive codes in the order left, up, right, down, so one range
    // test covers them.
    if (mbZoomMode && mMetafile.HasSelection() && key >= VK_LEFT && key <= VK_DOWN) {
        platform::UseKey();
        const int32_t step = IsCtrlDown() ? 10 : 1;
        // Ctrl with the up key gives -10 and isLevel false, so the selection moves by (0,-10).
        const int32_t way = key == VK_LEFT || key == VK_UP ? -step : step;
        const bool isLevel = key == VK_LEFT || key == VK_RIGHT;
        mMetafile.MoveSelection(isLevel ? way : 0, isLevel ? 0 : way);
        const SIZE area = GetPanelClientSize();
        if (IsShiftDown())
            mMetafile.CentreOnSelection(area.cx, area.cy);
        Invalidate(FALSE);
    }
    CWnd::OnKeyDown(key, repeat, flags);
}

void C_Feme_Grafik::OnChar(UINT character, UINT repeat, UINT flags)
{
    const bool isZoom = mbZoomMode && (character == u'+' || character == u'-');
    if (isZoom || character == VK_SPACE)
        platform::UseKey();
    // Plus and minus zoom only in zoom mode and are ordinary characters otherwise. Tab is passed
    // on to the form's window. Space clicks at the selected point, or at (0,0) without one, and is
    // never held back for a double click.
    if (isZoom)
        ChangeZoom(character == u'+' ? Zoom::In : Zoom::Out);
    else if (character == VK_TAB)
        GetForm()->GetFormWindow()->SendMessage(WM_CHAR, VK_TAB, 0);
    else if (character == VK_SPACE)
        SendClick(mMetafile.HasSelection() ? mMetafile.GetSelection() : POINT{0, 0}, false);
    else
        CWnd::OnChar(character, repeat, flags);
}

void C_Feme_Grafik::OnSetFocus(CWnd* former)
{
    CWnd::OnSetFocus(former);
    if (mFocusGraphicId > 0)
        PrepareImage();
    Invalidate(FALSE);
}

void C_Feme_Grafik::OnKillFocus(CWnd* next)
{
    CWnd::OnKillFocus(next);
    ForgetDrag();
    // Losing the focus ends a move where the cursor is and reports it; it does not put the picture
    // back.
    EndMove();
    if (mFocusGraphicId > 0 && GetController())
        PrepareImage();
    Invalidate(FALSE);
}

// --- Drags ----------------------------------------------------------------------------------------------------------

DROPEFFECT C_Feme_Grafik::GetLocalDragFormats(std::vector<UINT>& formats) const
{
    // A drawing is offered as a metafile even if an image is displayed too. With neither, the list
    // stays as the caller passed it.
    if (mMetafile.IsSet())
        formats = {CF_ENHMETAFILE};
    else if (mDisplayed)
        formats = {CF_DIB};
    return DROPEFFECT_COPY;
}

bool C_Feme_Grafik::GetDragImage(HGLOBAL& packedBitmap) const
{
    packedBitmap = mDisplayed ? mDisplayed->CreatePackedDib(RGB(0, 0, 0)) : 0;
    return packedBitmap != 0;
}

bool C_Feme_Grafik::GetDragMetafile(C_StringA& bytes) const
{
    // The first call, without a buffer, returns the size needed; the second fills the bytes. A
    // size of 0 means failure and skips the second call.
    const UINT size = GetEnhMetaFileBits(mMetafile.GetFile(), 0, nullptr);
    bytes = C_StringA::Sized(static_cast<int32_t>(size));
    return size && GetEnhMetaFileBits(mMetafile.GetFile(), size, reinterpret_cast<BYTE*>(bytes.GetBytesForWrite()));
}

void C_Feme_Grafik::WriteDropTarget(C_Buffer& buffer, const POINT& point, S_Place&)
{
    // Outside drawings the server gets plain client coordinates here, without the offset and scale
    // that clicks go through.
    const POINT place = mMetafile.IsSet() ? ClientToPicture(point) : point;
    buffer.WriteInt32(place.x);
    buffer.WriteInt32(place.y);
}

// --- Zoom -----------------------------------------------------------------------------------------------------------

// Lays the drawing out with the user's zoom, around the selected point.
void C_Feme_Grafik::PlaceMetafile()
{
    const SIZE area = GetPanelClientSize();
    mMetafile.LayOut(area.cx, area.cy, mbKeepAspect);
    mMetafile.CentreOnSelection(area.cx, area.cy);
}

void C_Feme_Grafik::ChangeZoom(Zoom change)
{
    switch (change) {
    case Zoom::In: mMetafile.ZoomIn(); break;
    case Zoom::Out: mMetafile.ZoomOut(); break;
    case Zoom::Reset: mMetafile.ResetZoom(); break;
    }
    // A new zoom needs a new layout, and centring afterwards brings the selected point back into
    // view.
    PlaceMetafile();
    Invalidate(FALSE);
    platform::SetFocus(m_hWnd);
}

void C_Feme_Grafik::SetZoomMode(bool on)
{
    // Zoom mode needs a drawing, but it can be switched off without one. Leaving it does not reset
    // the zoom itself.
    if (on == mbZoomMode || (on && !mMetafile.IsSet()))
        return;
    mbZoomMode = on;
    // Places from the left edge, with gaps of 5: the first button ends at 30 and the second starts
    // at 35. Off means a size of 0, so the buttons continue to exist.
    static constexpr struct
    {
        int x;
        int width;
    } kPlaces[] = {{10, 20}, {35, 20}, {60, 60}};
    const int top = GetPanelClientSize().cy - 30;
    for (int i = 0; i < 3; ++i)
        if (mZoomButtons[i])
            mZoomButtons[i]->MoveWindow(kPlaces[i].x, top, on ? kPlaces[i].width : 0, on ? 20 : 0);
    Invalidate(FALSE);
}

BOOL C_Feme_Grafik::OnMouseWheel(UINT flags, short delta, CPoint point)
{
    if (!mbZoomMode)
        return CWnd::OnMouseWheel(flags, delta, point);
    // What is left over stays for the next message: a sum of 480 zooms in once and keeps 120.
    // Devices that send small amounts therefore reach a step as well.
    mWheelSum += delta;
    while (std::abs(mWheelSum) >= kWheelStep) {
        ChangeZoom(mWheelSum > 0 ? Zoom::In : Zoom::Out);
        mWheelSum -= mWheelSum > 0 ? kWheelStep : -kWheelStep;
    }
    return TRUE;
}

BOOL C_Feme_Grafik::OnCommand(WPARAM wParam, LPARAM lParam)
{
    const UINT id = LOWORD(wParam);
    // The ids 1 to 3 become the Zoom values 0 to 2, so the order of that enumeration must match
    // the ids of the buttons.
    if (id < 1 || id > 3 || !mZoomButtons[0])
        return CWnd::OnCommand(wParam, lParam);
    ChangeZoom(static_cast<Zoom>(id - 1));
    return TRUE;
}

} // namespace client
