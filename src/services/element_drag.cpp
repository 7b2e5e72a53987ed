/*
 * Ties the drags of a form element to the server. BeginDrag starts the drag at once if the element
 * has the data itself; otherwise it sends an event, and the drag starts in OnServerBeginDrag once
 * the server has described its offer. While a target waits, the Render functions use the element's
 * own data or fetch them through RequestData. Both ways of starting set mbIsLocal, which decides
 * between these sources for the whole drag. At the end OnDragFinished reports the result to the
 * server.
 */
#include "services/element_drag.h"

#include "services/data_formats.h"
#include "services/drag_blocks.h"
#include "services/drag_cursor.h"
#include "services/drag_exchange.h"
#include "services/element_drop.h"

#include "comm/commands.h"
#include "forms/form.h"
#include "graphics/cache/graphic_cache.h"

namespace client {

// --- Exchange -------------------------------------------------------------------------------------------------------

void WriteDragProcess(C_Buffer& record, const C_Client__Element& element, int32_t process)
{
    // Older servers don't read this field, and it would shift the ones after it, such as the blob
    // index in RequestData.
    if (element.GetProtocol() >= since::kDraggingProcess)
        record.WriteInt32(process);
}

namespace {

// The pixels of one of the server's graphics, with white in place of transparent ones.
HGLOBAL PackGraphic(const C_Client__Element& element, const C_FLib__GrafikID& graphic)
{
    C_ImageValueRepresentation* const image =
        element.GetController()->GetGraphicTable().GetImageRepresentation(graphic.GetId());
    // A graphic that is missing or has no width gives 0, which RenderGraphic reports as no data.
    return image && image->GetWidth() > 0 ? image->CreatePackedDib(RGB(255, 255, 255)) : 0;
}

// Asks the server for the data while the target program waits for them. Nothing when the server takes no part in the
// drag.
std::optional<C_DataExchange> RequestData(const C_Client__Element& element, int32_t code, int32_t blobIndex = 0)
{
    C_DragDropController& drag = element.GetController()->GetDragDropController();
    // A record can only go out as the answer to an open request, so without one there is no way to
    // ask.
    if (drag.mDragAnswerId == -1)
        return {};
    C_Buffer record;
    record.WriteInt16(code);
    WriteDragProcess(record, element, GetDropTargetProcess());
    if (code == COM_DAD_F2S_RequestBlob)
        record.WriteInt32(blobIndex);
    // Blocks until the server has answered. Requests that it makes in between are carried out in
    // the same call.
    return drag.RequestServerClipboardData(record).content;
}

} // namespace

// The drag may be a separate part of the element or the element itself. An element that names its
// parts is asked first, and a null element gives null.
C_Fe_DelayedRenderDrag* C_Fe_DelayedRenderDrag::Of(C_Client__Element* element)
{
    auto* const part = dynamic_cast<I_DragDropPart*>(element);
    return part ? part->GetDragPart() : dynamic_cast<C_Fe_DelayedRenderDrag*>(element);
}

// --- The mouse ------------------------------------------------------------------------------------------------------

CWnd* C_Fe_DelayedRenderDrag::GetDragWindow() const
{
    return mElement.GetWindow();
}

bool C_Fe_DelayedRenderDrag::TrackDrag(UINT keys, const POINT& point)
{
    // Fetched before CheckDragStart, which may run the whole drag and delete the element. After
    // that call only local variables are used.
    C_Connection& connection = mElement.GetController()->GetConnection();
    bool isDeferred = false;
    // The drag may start at once only if no events wait in the buffers; otherwise they go to the
    // server first.
    const bool isTaken = CheckDragStart(keys, point, connection.AreBuffersEmpty(), isDeferred);
    if (isDeferred)
        connection.GetComBufferWhenFree(); // has the waiting events sent at once
    return isTaken;
}

// --- What the element supplies --------------------------------------------------------------------------------------

bool C_Fe_DelayedRenderDrag::HasLocalDragData() const
{
    return !mElement.Reports(kReportsDrag);
}

bool C_Fe_DelayedRenderDrag::CanDragFromServer() const
{
    return mElement.Reports(kReportsDrag);
}

DROPEFFECT C_Fe_DelayedRenderDrag::GetLocalDragFormats(std::vector<UINT>& formats) const
{
    // Without text `formats` stays as it was passed in, while the effect is still copy. Callers
    // therefore test the formats, not the effect.
    C_StringU text;
    if (GetDragText(text) && !text.IsEmpty())
        formats = {CF_TEXT, CF_UNICODETEXT};
    return DROPEFFECT_COPY;
}

// --- The drag -------------------------------------------------------------------------------------------------------

bool C_Fe_DelayedRenderDrag::BeginDrag()
{
    C_DragDropController& drag = mElement.GetController()->GetDragDropController();
    mbIsLocal = HasLocalDragData();
    if (!mbIsLocal) {
        if (!CanDragFromServer())
            return false;
        mElement.GetController()->GetConnection().CancelSendDelay();
        // If the event can't begin, neither state nor element id has been set, so there is nothing
        // to undo.
        if (!mElement.BeginEventWhenFree(COM_DAD_BeginDrag))
            return false;
        // Only the event is on its way now. BeginServerDrag later finds the element by the id
        // stored here and starts the drag, or gives up if it no longer exists.
        drag.mDragDropState = C_DragDropController::kDragRequested;
        drag.SetDragElement(mElement.GetId());
        return true;
    }
    std::vector<UINT> formats;
    const DROPEFFECT allowed = GetLocalDragFormats(formats);
    if (formats.empty())
        return false;
    mElement.GetController()->GetConnection().CancelSendDelay();
    drag.SetDragElement(mElement.GetId()); // also stops heartbeats during the drag
    StartDrag(allowed, formats, {});       // the server may delete the element meanwhile
    // An id is open here if the server's last request of this drag is still unanswered. The call
    // must come before the drag element is cleared, because FinishDragExchange checks for a
    // pending drag. `drag` belongs to the controller and can be used even if this element is gone.
    if (drag.mDragAnswerId != -1)
        drag.FinishDragExchange();
    drag.SetDragElement(-1);
    return true;
}

void C_Fe_DelayedRenderDrag::OnServerBeginDrag(C_Buffer& reader)
{
    enum Kind : int8_t { kCopy = 1, kMove = 2, kCopyOrMove = 3, kLocalCopy = 4 };
    C_DragDropController& drag = mElement.GetController()->GetDragDropController();
    // Kinds 1 to 3 equal the OLE values for copy, move and both, so they are cast directly. Kind 4
    // lets the element supply its own data, as a copy only. Other values, or a missing one, allow
    // no effect and offer no formats.
    const int8_t kind = reader.ReadInt8Or(0);
    mbIsLocal = kind == kLocalCopy;
    const DROPEFFECT allowed = mbIsLocal                              ? DROPEFFECT_COPY
                               : kind >= kCopy && kind <= kCopyOrMove ? static_cast<DROPEFFECT>(kind)
                                                                      : DROPEFFECT_NONE;
    std::vector<UINT> formats;
    C_StringA blobNames;
    if (mbIsLocal) {
        GetLocalDragFormats(formats);
    } else if (allowed) {
        // The offer carries just the formats and blob names. It is present only for kinds 1 to 3
        // and must be read before the image id that follows.
        C_QuarnKelvaneClipboardData offer;
        offer.ReadNested(reader);
        formats = GetFormatsOf(offer.GetFormatFlags());
        blobNames = offer.GetDescriptionText();
    }
    drag.mDefaultDropImage = reader.ReadInt32Or(-1);
    mElement.GetForm()->ResumeRedraw(false, true);
    StartDrag(allowed, formats, blobNames);
    drag.mDragDropState = C_DragDropController::kNoDrag;
    drag.mDefaultDropImage = -1;
}

void C_Fe_DelayedRenderDrag::OnDragFinished(C_Buffer& result)
{
    C_DragDropController& drag = mElement.GetController()->GetDragDropController();
    // There is nothing to report when the data were local, when no request is open that the record
    // could answer, or when the drag was aborted.
    if (mbIsLocal || drag.mDragAnswerId == -1 || drag.mDragDropState == C_DragDropController::kDragAborted)
        return;
    C_Buffer record;
    record.WriteInt16(COM_DAD_F2S_CutDrag);
    WriteDragProcess(record, mElement, GetLastDropTarget());
    record.WriteBlob(result);
    drag.RequestServerClipboardData(record);
}

HCURSOR C_Fe_DelayedRenderDrag::ChooseCursor(DROPEFFECT, HCURSOR cursor)
{
    C_Fe__GrafikCache& graphics = mElement.GetController()->GetGraphicTable();
    // The image named by the element under the mouse comes first, then the default that the server
    // sent with the drag. The effect is ignored because `cursor` already reflects it.
    C_StringA image = GetDragFeedbackImageName();
    if (image.IsEmpty()) // the element under the mouse names no image
        image = graphics.GetGraphicName(mElement.GetController()->GetDragDropController().mDefaultDropImage);
    return BuildDragCursor(cursor, graphics, image);
}

// --- The data -------------------------------------------------------------------------------------------------------

bool C_Fe_DelayedRenderDrag::RenderStringA(C_StringA& text)
{
    if (mbIsLocal) {
        C_StringU wide;
        const bool hasText = GetDragText(wide);
        text = wide.ToStringA();
        return hasText;
    }
    const auto data = RequestData(mElement, COM_DAD_F2S_RequestStringA);
    // If the server answers without text, the target gets an empty string and the call still
    // succeeds. It fails only if the server could not be asked. RenderStringU and RenderRtf do the
    // same.
    text = data && data->text ? *data->text : C_StringA();
    return data.has_value();
}

bool C_Fe_DelayedRenderDrag::RenderStringU(C_StringU& text)
{
    if (mbIsLocal)
        return GetDragText(text);
    const auto data = RequestData(mElement, COM_DAD_F2S_RequestStringU);
    text = data && data->wideText ? *data->wideText : C_StringU();
    return data.has_value();
}

bool C_Fe_DelayedRenderDrag::RenderRtf(C_StringA& text)
{
    if (mbIsLocal)
        return false;
    const auto data = RequestData(mElement, COM_DAD_F2S_RequestRTF);
    // RTF arrives in the same field as narrow plain text; the request code alone tells them apart.
    text = data && data->text ? *data->text : C_StringA();
    return data.has_value();
}

bool C_Fe_DelayedRenderDrag::RenderGraphic(HGLOBAL& packedBitmap)
{
    if (mbIsLocal)
        return GetDragImage(packedBitmap);
    const auto data = RequestData(mElement, COM_DAD_F2S_RequestGraphic);
    // The server names a graphic by its id, and the pixels come from the client's own table.
    // Unlike missing text, a missing graphic counts as a failure.
    packedBitmap = data ? PackGraphic(mElement, data->graphic) : 0;
    return packedBitmap != 0;
}

bool C_Fe_DelayedRenderDrag::RenderEmf(C_StringA& bytes)
{
    if (mbIsLocal)
        return GetDragMetafile(bytes);
    const auto data = RequestData(mElement, COM_DAD_F2S_RequestEMF);
    if (!data)
        return false;
    const C_StringA* const graphic =
        mElement.GetController()->GetGraphicTable().GetLoadedData(data->metafileGraphic.GetId());
    // Metafile bytes in the answer take precedence over the loaded data of the graphic that it
    // names. With neither, the result is empty but still a success, and Render then tests the
    // bytes.
    bytes = data->metafile.value_or(graphic ? *graphic : C_StringA());
    return true;
}

bool C_Fe_DelayedRenderDrag::RenderBlob(int32_t index, C_StringA& bytes)
{
    if (mbIsLocal)
        return false;
    const auto data = RequestData(mElement, COM_DAD_F2S_RequestBlob, index);
    // The index was used by the server to choose the blob, so the first entry of the answer is the
    // one wanted. An empty list is a failure.
    const bool hasBlob = data && data->blobs && !data->blobs->empty();
    bytes = hasBlob ? data->blobs->front().data : C_StringA();
    return hasBlob;
}

} // namespace client
