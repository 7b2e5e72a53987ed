/*
 * Turns a mouse press and the moves after it into a drag and creates the dragged data when a
 * target asks for them. PrepareDrag notes the press, and CheckDragStart waits for a move that is
 * long enough, then calls BeginDrag at once or leaves it to StartPendingDrag. StartDrag blocks
 * until the drop is over, and meanwhile the data source calls Render. The preparation is shared by
 * all objects of a thread. Since the object may be deleted during its own drag, the data source
 * holds a pointer to it that the destructor clears.
 */
#include "services/drag_source.h"

#include "services/data_conversions.h"
#include "services/data_formats.h"
#include "services/drag_blocks.h"

#include "graphics/values/image_kind.h"
#include "gui/lengths.h"

#include "platform/draw/icons.h"
#include "platform/window/input.h"

#include <cstdlib>
#include <utility>

namespace client {

namespace {

constexpr int32_t kNothing = -1; // stands for a missing value in the result of a drag

// Each thread has its own forms, whose drags run on it.
thread_local C_DelayedRenderDrag* candidate = nullptr; // got the last press
thread_local C_DelayedRenderDrag* pending = nullptr;   // waits until earlier events are sent
// Stays set until the next successful PrepareDrag.
thread_local bool isSuppressed = false;
thread_local POINT pressedAt; // in screen coordinates

constexpr WidgetLength kDistance{7}; // in pixels; smaller moves start no drag

POINT GetPointOfPress()
{
    POINT point;
    GetCursorPos(&point);
    const MSG* const press = CWnd::GetCurrentMessage(); // the mouse may have moved since the press
    if (!press || press->message != WM_LBUTTONDOWN)
        return point;
    // The message holds client coordinates of the window that received it, so they are converted
    // with that window's handle. If no press is being handled, the current mouse position has to
    // do.
    point = {GET_X_LPARAM(press->lParam), GET_Y_LPARAM(press->lParam)};
    ClientToScreen(press->hwnd, &point);
    return point;
}

enum CursorId : UINT { kCopyCursor = 638, kMoveCursor = 639, kNowhereCursor = 159 };

} // namespace

// Supplies the data as long as the owner exists. The owner may be deleted during the drag.
class C_DelayedRenderDrag::C_DelayedRenderDataSource : public COleDataSource
{
public:
    explicit C_DelayedRenderDataSource(C_DelayedRenderDrag* owner)
        : mOwner(owner)
    {
    }

    void ForgetOwner() { mOwner = nullptr; }
    C_DelayedRenderDrag* GetOwner() const { return mOwner; }

protected:
    // Once the owner is gone, a target that asks late gets a failure instead of a call into a
    // deleted object.
    BOOL OnRenderGlobalData(UINT format, HGLOBAL* block) override
    {
        *block = mOwner ? mOwner->Render(format) : 0;
        return *block != 0;
    }

private:
    C_DelayedRenderDrag* mOwner;
};

class C_DelayedRenderDrag::C_DelayedRenderDropSource : public COleDropSource
{
public:
    C_DelayedRenderDropSource(const C_DelayedRenderDataSource& data, DROPEFFECT allowed)
        : mData(data)
        , mAllowed(allowed)
    {
    }

    HRESULT GiveFeedback(DROPEFFECT effect) override
    {
        C_DelayedRenderDrag* const owner = mData.GetOwner();
        if (!owner)
            return DRAGDROP_S_USEDEFAULTCURSORS;
        owner->mLastDropTarget = GetDropTargetProcess();
        // Only effects that both the target and the source permit count, and copy wins over move.
        // With effect 3 (copy and move) and mAllowed 2 (move), 2 remains and the move cursor
        // appears; with mAllowed 3 it is the copy cursor.
        const DROPEFFECT possible = effect & (DROPEFFECT_COPY | DROPEFFECT_MOVE) & mAllowed;
        const CursorId id = possible & DROPEFFECT_COPY   ? kCopyCursor
                            : possible & DROPEFFECT_MOVE ? kMoveCursor
                                                         : kNowhereCursor;
        const HCURSOR cursor = LoadCursor(0, id);
        SetCursor(owner->ChooseCursor(possible, cursor));
        return cursor ? S_OK : DRAGDROP_S_USEDEFAULTCURSORS;
    }

private:
    const C_DelayedRenderDataSource& mData;
    const DROPEFFECT mAllowed;
};

// StartDrag may still be running with its own reference to the data source. Clearing the owner is
// how it learns that this object is gone.
C_DelayedRenderDrag::~C_DelayedRenderDrag()
{
    if (mData)
        mData->ForgetOwner();
    ForgetDrag();
}

// --- The beginning --------------------------------------------------------------------------------------------------

bool C_DelayedRenderDrag::PrepareDrag(const POINT& point)
{
    const CWnd* window = GetDragWindow();
    if (!mbDragsWithoutFocus && (!window || platform::GetFocus() != window->m_hWnd))
        return false;
    candidate = this;
    isSuppressed = false;
    // Later moves are compared with mPressed, in the caller's coordinates. StartDrag needs the
    // screen position for its start area.
    mPressed = point;
    pressedAt = GetPointOfPress();
    return true;
}

bool C_DelayedRenderDrag::IsDragPrepared() const
{
    return candidate == this && mPressed.x != -1;
}

bool C_DelayedRenderDrag::CheckDragStart(UINT keys, const POINT& point, bool startNow, bool& isDeferred)
{
    isDeferred = false;
    // Moves that reach another object than the pressed one end the preparation for the whole
    // thread.
    if (candidate != this) {
        candidate = nullptr;
        return false;
    }
    if (isSuppressed || mPressed.x == -1 || !(keys & MK_LBUTTON) || keys & MK_RBUTTON)
        return false;
    // Still within the tolerance in both directions: the move belongs to a possible drag and is
    // taken, but nothing starts.
    if (std::abs(point.x - mPressed.x) <= kDistance && std::abs(point.y - mPressed.y) <= kDistance)
        return true;
    // Cleared before the drag begins, so that moves arriving in the meantime fail the test for -1
    // above and can't start it twice.
    mPressed = {-1, -1};
    CWnd* const window = GetDragWindow();
    if (window && !window->IsWindowVisible())
        return false; // it was hidden under the pressed mouse
    if (window && platform::GetFocus() != window->m_hWnd)
        window->SetFocus();
    candidate = this; // setting the focus may have cleared it
    if (startNow)
        return BeginDrag();
    DeferDrag();
    isDeferred = true;
    return true;
}

void C_DelayedRenderDrag::DeferDrag()
{
    pending = this;
}

// Shared pointers are cleared only if they refer to this object, so that the end of one element
// doesn't cancel the drag of another. The destructor relies on this to leave no dangling pointer.
void C_DelayedRenderDrag::ForgetDrag()
{
    mPressed = {-1, -1};
    if (candidate == this)
        candidate = nullptr;
    if (pending == this)
        pending = nullptr;
}

void C_DelayedRenderDrag::SuppressDrags()
{
    isSuppressed = true;
}

void C_DelayedRenderDrag::StartPendingDrag()
{
    // Taken out first, so that calls made while BeginDrag runs find nothing pending.
    C_DelayedRenderDrag* const drag = std::exchange(pending, nullptr);
    if (drag && GetKeyState(VK_LBUTTON) < 0) // otherwise the user has released the button meanwhile
        drag->BeginDrag();
}

// --- The drag -------------------------------------------------------------------------------------------------------

bool C_DelayedRenderDrag::StartDrag(DROPEFFECT allowed, const std::vector<UINT>& formats, const C_StringA& blobNames)
{
    const int32_t still = ScaleWidgetSize(5) + kDistance;
    // This local reference keeps the data source alive when the object is deleted during the drag.
    // After DoDragDrop no member may be touched until GetOwner has confirmed that the object still
    // exists.
    const auto data = std::make_shared<C_DelayedRenderDataSource>(this);
    // This only announces the formats; Render creates the data when a target asks for one of them.
    for (const UINT format : formats)
        data->DelayRenderData(format);
    PutBlobDescriptionOnDataSource(*data, blobNames);
    mData = data;
    mDataKind = "";
    mLastDropTarget = -1;

    const C_CutDrag cutDrag;
    // The area lies around the press, not around the mouse: the mouse may already have reached the target when the drag
    // begins.
    const RECT start{pressedAt.x - still, pressedAt.y - still, pressedAt.x + still, pressedAt.y + still};
    C_DelayedRenderDropSource feedback(*data, allowed);
    const DROPEFFECT effect = data->DoDragDrop(allowed, &start, &feedback);
    SetDragFeedbackImage({});
    if (!data->GetOwner())
        return false;

    std::optional<C_Buffer> result = cutDrag.GetResult();
    // Without a result from the target one is made up from the effect. A moved text gives 1,
    // "STRING", -1, -1, -1; a copy or a cancelled drag gives just -1, -1.
    if (!result) {
        result.emplace();
        if (effect == DROPEFFECT_MOVE) {
            result->WriteInt32(1);
            result->WriteStringA(mDataKind);
            result->WriteInt32(kNothing);
        }
        result->WriteInt32(kNothing);
        result->WriteInt32(kNothing);
    }
    OnDragFinished(*result);
    // OnDragFinished may exchange records with the server, which can delete the element, so the
    // owner is tested again.
    if (!data->GetOwner())
        return false;
    mData.reset();
    return true;
}

// Target and kind are noted before the data are created, so they describe the last request even if
// it fails. A result of 0 means that there is nothing in this format.
HGLOBAL C_DelayedRenderDrag::Render(UINT format)
{
    mLastDropTarget = GetDropTargetProcess();
    const S_DataFormats& formats = GetDataFormats();
    C_StringA narrow;
    if (format == CF_TEXT) {
        mDataKind = "STRING";
        return RenderStringA(narrow) ? GlobalFromTextA(narrow) : 0;
    }
    if (format == CF_UNICODETEXT) {
        mDataKind = "STRING";
        C_StringU wide;
        return RenderStringU(wide) ? GlobalFromText(wide.GetView()) : 0;
    }
    if (format == formats.richText) {
        mDataKind = "RTF";
        return RenderRtf(narrow) ? GlobalFromTextA(narrow) : 0;
    }
    if (format == CF_DIB) {
        mDataKind = "GRAPHIC";
        HGLOBAL bitmap = 0;
        return RenderGraphic(bitmap) ? bitmap : 0;
    }
    if (format == CF_ENHMETAFILE) {
        mDataKind = "EMF";
        // RenderEmf can also deliver the bytes of an ordinary graphic, so their content is tested
        // before they go out as a metafile.
        const bool isMetafile =
            RenderEmf(narrow) &&
            DetectImageDataKind(narrow.GetDataBytes(), static_cast<size_t>(narrow.GetByteLength())) == kImageEmf;
        return isMetafile ? GlobalFromStringBytes(narrow) : 0;
    }
    if (format == formats.blobData) {
        mDataKind = "OBJECT";
        // The format says only that some blob is wanted; C_WantedBlob tells which one.
        return RenderBlob(C_WantedBlob::Get(), narrow) ? GlobalFromStringBytes(narrow) : 0;
    }
    return 0;
}

} // namespace client
