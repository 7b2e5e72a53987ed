// Commands by which the server reads and fills the user's clipboard.

#include "control/command_tables.h"
#include "control/controller.h"

#include "comm/commands.h"
#include "graphics/values/image_kind.h"
#include "services/data_conversions.h"

namespace client {

namespace {

// --- Filling --------------------------------------------------------------------------------------------------------

// Puts a picture as pixels, or a metafile as its bytes. False for an unknown graphic.
bool PutGraphicOnDataSource(C_Fe__GrafikCache& graphics, int32_t id, COleDataSource& source)
{
    C_ImageValueRepresentation* const image = graphics.GetImageRepresentation(id);
    if (const HGLOBAL bitmap = image && image->GetWidth() > 0 ? image->CreatePackedDib(RGB(255, 255, 255)) : 0) {
        source.CacheGlobalData(CF_DIB, bitmap);
        return true;
    }
    const C_StringA* const bytes = graphics.GetLoadedData(id);
    if (bytes && DetectImageDataKind(bytes->GetDataBytes(), static_cast<size_t>(bytes->GetByteLength())) == kImageEmf)
        source.CacheGlobalData(CF_ENHMETAFILE, GlobalFromStringBytes(*bytes));
    return bytes;
}

// Puts a single kind of data.
void ClipboardUpdateFromServer(C_ServerCommand& command)
{
    enum Kind : int8_t { kText = 1, kWideText = 2, kGraphic = 4 };
    const int8_t kind = command.reader.ReadInt8Or(0);
    const auto source = std::make_shared<COleDataSource>();
    bool isKnown = true;
    if (kind & kText) {
        C_StringA text;
        command.reader.ReadStringA(text);
        PutTextOnDataSourceA(*source, text);
    } else if (kind & kWideText) {
        C_StringU text;
        command.reader.ReadStringU(text);
        PutTextOnDataSourceU(*source, text);
    } else {
        isKnown = kind & kGraphic &&
                  PutGraphicOnDataSource(command.controller.GetGraphicTable(), command.reader.ReadInt32Or(-1), *source);
    }
    if (isKnown)
        source->SetClipboard();
    command.Answer(isKnown);
}

// Puts several kinds of data at once.
void ClipboardFlushServerData(C_ServerCommand& command)
{
    command.reader.ReadInt8Or(0);
    C_QuarnKelvaneClipboardData data;
    data.ReadNested(command.reader);
    C_Fe__GrafikCache& graphics = command.controller.GetGraphicTable();
    const C_DataExchange& content = data.content;
    const auto source = std::make_shared<COleDataSource>();
    bool hasContent = content.text || content.wideText || content.blobs || content.richText;
    if (content.text)
        PutTextOnDataSourceA(*source, *content.text);
    if (content.wideText)
        PutTextOnDataSourceU(*source, *content.wideText);
    for (const C_FLib__GrafikID& graphic : {content.graphic, content.metafileGraphic}) {
        if (graphic == C_FLib__GrafikID::GetDefault())
            continue;
        PutGraphicOnDataSource(graphics, graphic.GetId(), *source);
        hasContent = true; // even for an unknown graphic, so that the former content can't be pasted in its place
    }
    if (content.blobs)
        PutBlobsOnDataSource(*source, *content.blobs);
    if (content.richText)
        PutRtfOnDataSource(*source, *content.richText);
    if (hasContent)
        source->SetClipboard();
    command.Answer(1);
}

// --- Reading --------------------------------------------------------------------------------------------------------

enum Status : int8_t {
    kNothing = 0,
    kValue = 1,
    kAsBefore = 2, // the same text as at the last request
    kNarrowInstead = 5,
    kWideInstead = 6,
};

void Write(C_Buffer& answer, const C_StringA& text)
{
    answer.WriteStringA(text);
}
void Write(C_Buffer& answer, const C_StringU& text)
{
    answer.WriteStringU(text);
}

// The server asks repeatedly and gets a text only when it has changed. It remembers one text, and the names of the
// blobs.
template <class Text> void AnswerIfNew(C_Buffer& answer, Text& former, const Text& text, S_ClipboardReadCache& cache)
{
    if (text == former) {
        answer.WriteInt8(kAsBefore);
        return;
    }
    answer.WriteInt8(kValue);
    Write(answer, text);
    cache.ForgetTexts();
    former = text;
}

void ClipboardReadStringA(C_Buffer& answer, S_ClipboardReadCache& cache)
{
    const COleDataObject clipboard;
    C_StringA text;
    C_StringU wide;
    if (BuildDropFileListA(clipboard, text)) {
        AnswerIfNew(answer, cache.text, text, cache);
    } else if (BuildDropFileListU(clipboard, wide)) {
        answer.WriteInt8(kWideInstead);
        answer.WriteStringU(wide);
        cache.ForgetTexts();
        cache.wideText = wide;
    } else {
        answer.WriteInt8(kNothing);
    }
}

void ClipboardReadStringU(C_Buffer& answer, S_ClipboardReadCache& cache)
{
    const COleDataObject clipboard;
    C_StringU text;
    C_StringA narrow;
    if (BuildDropFileListU(clipboard, text)) {
        AnswerIfNew(answer, cache.wideText, text, cache);
    } else if (BuildDropFileListA(clipboard, narrow)) {
        answer.WriteInt8(kNarrowInstead);
        answer.WriteStringA(narrow);
        cache.ForgetTexts();
        cache.text = narrow;
    } else {
        answer.WriteInt8(kNothing);
    }
}

void ClipboardReadRtf(C_Buffer& answer, S_ClipboardReadCache& cache)
{
    C_StringA text;
    if (GetDataObjectRtf({}, text))
        AnswerIfNew(answer, cache.richText, text, cache);
    else
        answer.WriteInt8(kNothing);
}

void ClipboardReadBlobDesc(C_Buffer& answer, S_ClipboardReadCache& cache)
{
    C_StringA names;
    if (GetDataObjectBlobDescription({}, names))
        AnswerIfNew(answer, cache.blobNames, names, cache);
    else
        answer.WriteInt8(kNothing);
}

void AnswerBytes(C_Buffer& answer, bool isThere, const C_StringA& bytes)
{
    answer.WriteInt8(isThere ? kValue : kNothing);
    if (isThere)
        answer.WriteBlobA(bytes);
}

void ClipboardReadEmf(C_Buffer& answer)
{
    C_StringA bytes;
    const bool isThere = GetDataObjectEmf({}, bytes);
    AnswerBytes(answer, isThere, bytes);
}

void ClipboardReadGraphic(C_Buffer& answer)
{
    C_BitmapValue bitmap;
    const bool isThere = GetDataObjectBitmap({}, bitmap);
    answer.WriteInt8(isThere ? kValue : kNothing);
    if (isThere)
        bitmap.WriteNested(answer);
}

void ClipboardReadBlobData(C_Buffer& answer, int32_t index)
{
    C_StringA bytes;
    const bool isThere = GetDataObjectBlob({}, index, bytes);
    AnswerBytes(answer, isThere, bytes);
}

void ReadClipboard(C_ServerCommand& command)
{
    S_ClipboardReadCache& cache = ControllerOf(command).GetClipboardReadCache();
    command.reader.ReadInt8Or(0);
    C_Buffer answer;
    switch (command.code) {
    case COM_OOB_QKC_ReadGraphic: ClipboardReadGraphic(answer); break;
    case COM_OOB_QKC_ReadEMF: ClipboardReadEmf(answer); break;
    case COM_OOB_QKC_XCV_ReadStringA: ClipboardReadStringA(answer, cache); break;
    case COM_OOB_QKC_XCV_ReadStringU: ClipboardReadStringU(answer, cache); break;
    case COM_OOB_QKC_ReadRTF: ClipboardReadRtf(answer, cache); break;
    case COM_OOB_QKC_ReadBlobDesc: ClipboardReadBlobDesc(answer, cache); break;
    case COM_OOB_QKC_ReadBlobData: ClipboardReadBlobData(answer, command.reader.ReadInt32Or(-1)); break;
    default: break;
    }
    command.Answer(answer);
}

using E = S_CommandEntry;
constexpr E kClipboardCommands[] = {
    {COM_OOB_UpdateClipboard, E::kRequest, ClipboardUpdateFromServer},
    {COM_OOB_QKC_FlushClipboard, E::kRequest, ClipboardFlushServerData},
    {COM_OOB_QKC_ReadGraphic, COM_OOB_QKC_ReadBlobData, E::kRequest, ReadClipboard},
};

} // namespace

std::span<const S_CommandEntry> GetClipboardCommands()
{
    return kClipboardCommands;
}

} // namespace client
