/*
 * Handles a drag over an element in one of three ways: the element deals with it alone, the server
 * hears of the drop afterwards, or the server is asked at each step. OnDragEnter makes the choice
 * and keeps it in mbIsLocal and mbIsSimple, which the move, leave and drop handlers then follow.
 * When the server decides, the drag-and-drop controller holds the shared state: mDragAnswerId,
 * mDragDropState and the ids of the source and target elements. Questions travel as records
 * through RequestServerClipboardData, while mAsked and mEffect keep the last question and its
 * resulting effect.
 */
#include "services/element_drop.h"

#include "services/data_conversions.h"
#include "services/data_formats.h"
#include "services/drag_blocks.h"
#include "services/drag_exchange.h"
#include "services/element_drag.h"

#include "comm/commands.h"
#include "forms/form.h"
#include "graphics/cache/graphic_cache.h"

#include <algorithm>

namespace client {

namespace {

C_DragDropController& DragOf(const C_Client__Element& element)
{
    return element.GetController()->GetDragDropController();
}

// The handlers that involve the server must check this before they send a record: -1 means that
// there is no open exchange to which a record could belong.
bool IsServerWaiting(const C_Client__Element& element)
{
    return DragOf(element).mDragAnswerId != -1;
}

C_ServerClipboardData Ask(const C_Client__Element& element, const C_Buffer& record)
{
    return DragOf(element).RequestServerClipboardData(record);
}

} // namespace

C_Fe_DelayedRenderDrop* C_Fe_DelayedRenderDrop::Of(C_Client__Element* element)
{
    // A compound element answers for its inner part, even when that answer is null; its own type
    // is not tried then. A null element gives null, since dynamic_cast passes null through.
    auto* const part = dynamic_cast<I_DragDropPart*>(element);
    return part ? part->GetDropPart() : dynamic_cast<C_Fe_DelayedRenderDrop*>(element);
}

C_Fe_DelayedRenderDrop::~C_Fe_DelayedRenderDrop()
{
    // An element that is deleted in the middle of a drag would otherwise leave its picture beside
    // the mouse.
    if (IsDraggedOver())
        SetDragFeedbackImage({});
}

// --- What the element decides ---------------------------------------------------------------------------------------

bool C_Fe_DelayedRenderDrop::IsSimpleDrop() const
{
    // This also holds with kReportsDrop alone, when IsLocalDrop is true as well. OnDragEnter tests
    // IsLocalDrop first, so such a drop counts as local.
    return !mElement.Reports(kServerTakesDrops);
}

bool C_Fe_DelayedRenderDrop::IsLocalDrop() const
{
    // kServerTakesDrops outweighs kReportsDrop: with both bits set (0x80400), this and
    // IsSimpleDrop are false and the server is asked at each step.
    return mElement.Reports(kReportsDrop) && !mElement.Reports(kServerTakesDrops);
}

DROPEFFECT C_Fe_DelayedRenderDrop::OnLocalDragOver(const std::vector<UINT>&, DROPEFFECT, const POINT&)
{
    return DROPEFFECT_COPY | DROPEFFECT_MOVE;
}

// The base version leaves the place at (-1, -1), which OnDragOver takes as "unknown" and then
// looks up no feedback area. An override that wants the areas to work has to fill it in.
void C_Fe_DelayedRenderDrop::WriteDropTarget(C_Buffer& buffer, const POINT& point, S_Place&)
{
    mElement.WriteTooltipTriggerData(buffer, point);
}

void C_Fe_DelayedRenderDrop::ReadFeedbackAreas(C_Buffer& buffer)
{
    mFeedbackAreas.clear();
    // The list has no count in front of it: it ends when no further x can be read, so nothing else
    // may follow it in the buffer.
    for (S_FeedbackArea area; buffer.ReadDouble(area.x);) {
        buffer.ReadDouble(area.y);
        buffer.ReadDouble(area.width);
        buffer.ReadDouble(area.height);
        buffer.ReadInt32(area.image);
        mFeedbackAreas.push_back(area);
    }
}

// --- The picture beside the mouse -----------------------------------------------------------------------------------

void C_Fe_DelayedRenderDrop::ShowFeedbackImage(int32_t image)
{
    mFeedbackImage = image;
    SetDragFeedbackImage(mElement.GetController()->GetGraphicTable().GetGraphicName(image));
}

void C_Fe_DelayedRenderDrop::ResetFeedbackImage()
{
    // Any default below -1 is raised to -1, the value that stands for "no image" in this class.
    ShowFeedbackImage(std::max(DragOf(mElement).mDefaultDropImage, -1));
}

// --- A drag comes ---------------------------------------------------------------------------------------------------

DROPEFFECT C_Fe_DelayedRenderDrop::OnDragEnter(const std::vector<UINT>& formats, DROPEFFECT effect, const POINT& point)
{
    OnDropFeedback();
    // Forgetting the last question makes the first move of this drag ask again, even if it matches
    // the last move of an earlier drag.
    mAsked = {};
    ScrollUnderDrag(point, true);
    // The way is chosen once for each drag, so a change of the event mask under way does not
    // switch it. mbIsSimple stays as it was for a local drag, which is why later handlers test
    // mbIsLocal first.
    mbIsLocal = IsLocalDrop();
    if (mbIsLocal)
        return OnLocalDragOver(formats, effect, point);
    mbIsSimple = IsSimpleDrop();
    if (mbIsSimple)
        return OnSimpleDragOver(formats, effect, point);

    C_DragDropController& drag = DragOf(mElement);
    if (!IsServerWaiting(mElement)) {
        constexpr int32_t kDragEnter = 259;
        // The target is registered only once the event has begun; otherwise the drag is refused
        // and the controller stays unchanged.
        if (!mElement.BeginEventWhenFree(kDragEnter))
            return DROPEFFECT_NONE;
        drag.SetDropElement(mElement.GetId());
        // Replaces a kDragLeft that an earlier OnDragLeave may have set, as it would wrongly mark
        // the new drag as over.
        drag.mDragDropState = C_DragDropController::kNoDrag;
        return mEffect;
    }
    drag.SetDropElement(mElement.GetId());
    C_Buffer record;
    record.WriteInt16(COM_DAD_DropEnterSubsequently);
    record.WriteInt32(mElement.GetForm()->GetId());
    record.WriteInt32(mElement.GetId());
    Ask(mElement, record);
    return mEffect;
}

DROPEFFECT C_Fe_DelayedRenderDrop::OnDragOver(const std::vector<UINT>& formats, const C_StringA& blobNames,
                                              DROPEFFECT effect, const POINT& point)
{
    OnDropFeedback();
    if (mbIsLocal) {
        ScrollUnderDrag(point, false);
        return OnLocalDragOver(formats, effect, point);
    }
    if (mbIsSimple) {
        ResetFeedbackImage();
        return OnSimpleDragOver(formats, effect, point);
    }
    // Until the server has answered the event from OnDragEnter, mEffect is still that of an
    // earlier question, or copy and move if there was none.
    if (!IsServerWaiting(mElement))
        return mEffect;

    ScrollUnderDrag(point, false);
    C_Buffer record;
    record.WriteInt16(COM_DAD_F2S_DropPossible);
    WriteDragProcess(record, mElement, GetDragSourceProcess());
    S_Place place;
    WriteDropTarget(record, point, place);
    C_QuarnKelvaneProviderData offer;
    offer.offeredData = GetOfferedData(formats);
    offer.names.SplitLinesA(blobNames);
    offer.WriteNested(record);
    // While the drag rests, the same question is not sent again.
    const std::span<const uint8_t> bytes = record.GetBytes();
    C_StringA question(reinterpret_cast<const char*>(bytes.data()), static_cast<int32_t>(bytes.size()));
    // The record does not contain the effect. The added letter makes a change between copy and
    // move count as a new question, even when the mouse rests.
    question += effect & DROPEFFECT_COPY ? "c" : "m";
    // std::exchange stores the new question and returns the old one, so mAsked is already up to
    // date when the request goes out.
    if (std::exchange(mAsked, question) == question)
        return mEffect;
    const C_ServerClipboardData answer = Ask(mElement, record);
    mEffect = static_cast<DROPEFFECT>(answer.dropEffect);

    int32_t image = answer.feedbackImage;
    const auto isInside = [&](const S_FeedbackArea& area) {
        // All four edges belong to the area: with x = 10 and width = 5, places from 10 to 15 are
        // inside. Where areas overlap, the first in the list wins.
        return place.x >= area.x && place.x <= area.x + area.width && place.y >= area.y &&
               place.y <= area.y + area.height;
    };
    // An image in the answer takes precedence. The areas are searched only when the answer has
    // none and WriteDropTarget has supplied a place.
    if (const auto area = std::ranges::find_if(mFeedbackAreas, isInside);
        image == -1 && !(place == S_Place()) && area != mFeedbackAreas.end())
        image = area->image;
    if (image == -1)
        ResetFeedbackImage();
    else if (image != mFeedbackImage)
        ShowFeedbackImage(image);
    return mEffect;
}

void C_Fe_DelayedRenderDrop::OnDragLeave()
{
    ResetFeedbackImage();
    OnDropFeedback();
    if (mbIsLocal || mbIsSimple)
        return;
    C_DragDropController& drag = DragOf(mElement);
    // mbIsLocal and mbIsSimple are both false from here on, so the server has a part in this drag.
    if (!IsServerWaiting(mElement)) {
        // The server has not answered yet whether it takes part. It will be told then that the drag is over.
        drag.mDragDropState = C_DragDropController::kDragLeft;
        drag.SetDropElement(-1);
        return;
    }
    drag.mDragDropState = C_DragDropController::kNoDrag;
    C_Buffer record;
    record.WriteInt16(COM_DAD_F2S_DragLeave);
    // Tells the server whether the drag began at an element of this client; -1 stands for a drag
    // from elsewhere.
    record.WriteBoolByte(drag.GetDragElement() != -1);
    drag.RequestServerClipboardData(record);
    drag.SetDropElement(-1);
    // For a drag from another program, only this client can tell the server that it is over.
    if (drag.GetDragElement() == -1 && drag.mDragAnswerId != -1)
        drag.FinishDragExchange();
}

// --- A drop ---------------------------------------------------------------------------------------------------------

// Reports to the server what was dropped where; the server then moves the data.
void C_Fe_DelayedRenderDrop::DropLocally(DROPEFFECT effect, const POINT& point)
{
    C_Buffer* const event = mElement.BeginEvent(COM_DAD_F2S_SimpleDrop);
    if (!event)
        return;
    // The order is process, effect, target, source. The source comes last because it varies: it
    // may be a description by the element, just its id, or nothing.
    event->WriteInt32(GetDragSourceProcess());
    event->WriteInt32(static_cast<int32_t>(effect));
    S_Place place;
    WriteDropTarget(*event, point, place);
    const int32_t source = DragOf(mElement).GetDragElement();
    const auto* const drag = C_Fe_DelayedRenderDrag::Of(mElement.GetController()->FindElement(source));
    if (drag && !drag->WriteLocalDragSource(*event)) // another program has no element to name
        event->WriteInt32(source);
}

bool C_Fe_DelayedRenderDrop::OnDrop(const COleDataObject& data, DROPEFFECT effect, const POINT& point)
{
    ResetFeedbackImage();
    OnDropFeedback();
    if (mbIsLocal) {
        DropLocally(effect, point);
        return true;
    }
    C_DragDropController& drag = DragOf(mElement);
    if (mbIsSimple) {
        // Whoever drags a text goes on where it was dropped, and Ctrl+Z takes it back there. Whoever drags rows stays
        // in their table.
        const C_Client__Element* const source = mElement.GetController()->FindElement(drag.GetDragElement());
        // A drag without a source element in this client, such as one from another program, moves
        // the focus just like a text.
        if (!source || source->Is(kTakesText))
            platform::SetFocus(GetDropWindow());
        return OnSimpleDrop(data, effect, point);
    }

    drag.mDragDropState = C_DragDropController::kDropping;
    // Without an open exchange the server can't fetch the data, so the drop is refused and the
    // target forgotten.
    if (!IsServerWaiting(mElement)) {
        drag.SetDropElement(-1);
        return false;
    }
    C_Buffer record;
    record.WriteInt16(COM_DAD_F2S_Drop);
    WriteDragProcess(record, mElement, GetDragSourceProcess());
    record.WriteInt32(static_cast<int32_t>(effect));
    S_Place place;
    WriteDropTarget(record, point, place);
    // Has to be cleared before the request: if it is set afterwards, it belongs to this drop,
    // which then counts as done even if the answer names no effect.
    drag.mbDropTaken = false;
    return Ask(mElement, record).dropEffect != 0 || drag.mbDropTaken;
}

// --- What the server asks for during a drop -------------------------------------------------------------------------

static void AnswerBytes(const C_Client__Element& element, int32_t code, const C_StringA& bytes)
{
    // After an abort, no data is sent any more.
    if (DragOf(element).mDragDropState == C_DragDropController::kDragAborted)
        return;
    C_Buffer record;
    record.WriteInt16(code);
    record.WriteBlobA(bytes);
    Ask(element, record);
}

void C_Fe_DelayedRenderDrop::RenderEmfToServer()
{
    C_StringA bytes;
    // Without dropped data the bytes stay empty but are still sent, so that the server gets a
    // reply to its request.
    if (const COleDataObject* data = GetDroppedData())
        GetDataObjectEmf(*data, bytes);
    AnswerBytes(mElement, COM_DAD_F2S_ReturningEMF, bytes);
}

void C_Fe_DelayedRenderDrop::RenderBlobToServer(int32_t index)
{
    C_StringA block;
    // As with the metafile, a missing object leads to an empty block and not to silence.
    if (const COleDataObject* data = GetDroppedData())
        GetDataObjectBlobBlock(*data, index, block);
    AnswerBytes(mElement, COM_DAD_F2S_ReturningBlob, block);
}

} // namespace client
