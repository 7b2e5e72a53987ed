#include "services/clipboard_data.h"

#include "base/records/buffer.h"

namespace client {

namespace {

enum ContentFlag : uint32_t {
    kHasText = 0x001,
    kHasWideText = 0x002,
    kHasGraphic = 0x004,
    kHasBitmap = 0x008,
    kHasBytes = 0x010,
    kHasMetafileGraphic = 0x020,
    kHasMetafile = 0x040,
    kHasBlobs = 0x080,
    kHasRichText = 0x100,
};

constexpr uint8_t kFlagsFollow = 0xFF; // the real flags follow as an int32; older writers have only this byte

bool IsThere(const C_FLib__GrafikID& graphic)
{
    return !(graphic == C_FLib__GrafikID::GetDefault());
}

void ReadGraphic(C_Buffer& buffer, C_FLib__GrafikID& graphic)
{
    if (int32_t id; buffer.ReadInt32(id))
        graphic.SetId(id);
}

} // namespace

// --- Description ----------------------------------------------------------------------------------------------------

bool C_QuarnKelvaneProviderData::Write(C_Buffer& buffer)
{
    buffer.WriteInt32(contentMarker);
    buffer.WriteInt8(offeredData);
    return buffer.WriteStringArrayA(names);
}

bool C_QuarnKelvaneProviderData::Read(C_Buffer& buffer)
{
    buffer.ReadInt32(contentMarker);
    buffer.ReadUInt8(offeredData);
    const bool isComplete = buffer.ReadStringArrayA(names);
    // Some servers end the record after the description, others continue in it.
    if (contentMarker == 0 && buffer.IsRecordUsedUp())
        buffer.NextRecord();
    return isComplete;
}

void C_QuarnKelvaneProviderData::Clear()
{
    offeredData = 0;
    names.RemoveAll();
}

// --- Content --------------------------------------------------------------------------------------------------------

void C_QuarnKelvaneClipboardData::Clear()
{
    C_QuarnKelvaneProviderData::Clear();
    content = {};
}

uint32_t C_QuarnKelvaneClipboardData::GetFormatFlags() const
{
    if (contentMarker == 0)
        return offeredData;
    const struct
    {
        bool isThere;
        ContentFlag flag;
    } members[] = {
        {content.text.has_value(), kHasText},         {content.wideText.has_value(), kHasWideText},
        {IsThere(content.graphic), kHasGraphic},      {content.bitmap.has_value(), kHasBitmap},
        {content.bytes.has_value(), kHasBytes},       {IsThere(content.metafileGraphic), kHasMetafileGraphic},
        {content.metafile.has_value(), kHasMetafile}, {content.blobs.has_value(), kHasBlobs},
        {content.richText.has_value(), kHasRichText},
    };
    uint32_t flags = 0;
    for (const auto& member : members)
        flags |= member.isThere ? uint32_t{member.flag} : 0;
    return flags;
}

C_StringA C_QuarnKelvaneClipboardData::GetDescriptionText() const
{
    if (contentMarker == 0)
        return C_QuarnKelvaneProviderData::GetDescriptionText();
    C_StringListA blobNames;
    if (content.blobs)
        for (const C_DataExchange::S_Blob& blob : *content.blobs)
            blobNames.Add(blob.name);
    return blobNames.JoinA("\n");
}

bool C_QuarnKelvaneClipboardData::Write(C_Buffer& buffer)
{
    C_QuarnKelvaneProviderData::Write(buffer);
    if (contentMarker == 0)
        return true;
    buffer.WriteInt8(kFlagsFollow);
    buffer.WriteInt32(static_cast<int32_t>(GetFormatFlags()));
    if (content.text)
        buffer.WriteStringA(*content.text);
    if (content.wideText)
        buffer.WriteStringU(*content.wideText);
    if (IsThere(content.graphic))
        buffer.WriteInt32(content.graphic.GetId());
    if (content.bitmap)
        content.bitmap->WriteNested(buffer);
    if (content.bytes)
        buffer.WriteBlobA(*content.bytes);
    if (IsThere(content.metafileGraphic))
        buffer.WriteInt32(content.metafileGraphic.GetId());
    if (content.metafile)
        buffer.WriteBlobA(*content.metafile);
    if (content.blobs) {
        buffer.WriteInt32(static_cast<int32_t>(content.blobs->size()));
        for (const C_DataExchange::S_Blob& blob : *content.blobs) {
            buffer.WriteStringA(blob.name);
            buffer.WriteBlobA(blob.data);
        }
    }
    if (content.richText)
        buffer.WriteStringA(*content.richText);
    return true;
}

bool C_QuarnKelvaneClipboardData::Read(C_Buffer& buffer)
{
    const bool isComplete = C_QuarnKelvaneProviderData::Read(buffer);
    if (contentMarker == 0)
        return isComplete;
    content = {};
    uint8_t oldFlags = 0;
    buffer.ReadUInt8(oldFlags);
    const uint32_t flags = oldFlags == kFlagsFollow ? static_cast<uint32_t>(buffer.ReadInt32Or(0)) : oldFlags;
    if (flags & kHasText)
        buffer.ReadStringA(content.text.emplace());
    if (flags & kHasWideText)
        buffer.ReadStringU(content.wideText.emplace());
    if (flags & kHasGraphic)
        ReadGraphic(buffer, content.graphic);
    if (flags & kHasBitmap)
        content.bitmap.emplace().ReadNested(buffer);
    if (flags & kHasBytes)
        buffer.ReadBlobA(content.bytes.emplace());
    if (flags & kHasMetafileGraphic)
        ReadGraphic(buffer, content.metafileGraphic);
    if (flags & kHasMetafile)
        buffer.ReadBlobA(content.metafile.emplace());
    if (flags & kHasBlobs) {
        constexpr int32_t kSmallestBlob = 5; // an empty name and the length
        buffer.ReadList(kSmallestBlob, [&, &blobs = content.blobs.emplace()] {
            C_DataExchange::S_Blob& blob = blobs.emplace_back();
            buffer.ReadStringA(blob.name);
            buffer.ReadBlobA(blob.data);
        });
    }
    if (flags & kHasRichText)
        buffer.ReadStringA(content.richText.emplace());
    if (buffer.IsRecordUsedUp())
        buffer.NextRecord();
    return isComplete;
}

} // namespace client
