// The records by which client and server exchange clipboard and drag data: a description of the data, or the data
// themselves.
#pragma once

#include "graphics/values/bitmap_value.h"

#include "base/records/archive.h"
#include "base/records/graphic_id.h"

#include <optional>

namespace client {

// Describes which data there are.
class C_QuarnKelvaneProviderData : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;
    virtual void Clear();

    virtual uint32_t GetFormatFlags() const { return offeredData; }
    virtual C_StringA GetDescriptionText() const { return names.JoinA("\n"); } // the names of the blobs, one per line

    int32_t contentMarker = 0; // 0: the record holds only this description
    C_StringListA names;       // of the blobs
    uint8_t offeredData = 0;   // bits of OfferedData
};

// The data. Each kind may be missing.
struct C_DataExchange
{
    struct S_Blob
    {
        C_StringA name;
        C_StringA data;
    };

    std::optional<C_StringA> text;
    std::optional<C_StringU> wideText;
    std::optional<C_StringA> richText;
    C_FLib__GrafikID graphic = C_FLib__GrafikID::GetDefault(); // the default id stands for "no graphic"
    C_FLib__GrafikID metafileGraphic = C_FLib__GrafikID::GetDefault();
    std::optional<C_BitmapValue> bitmap;
    std::optional<C_StringA> bytes;
    std::optional<C_StringA> metafile;
    std::optional<std::vector<S_Blob>> blobs;
};

class C_QuarnKelvaneClipboardData : public C_QuarnKelvaneProviderData
{
public:
    C_QuarnKelvaneClipboardData() { contentMarker = 1; }

    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;
    void Clear() override;

    uint32_t GetFormatFlags() const override;
    C_StringA GetDescriptionText() const override;

    C_DataExchange content;
};

// What the server last read from the clipboard.
struct S_ClipboardReadCache
{
    void ForgetTexts() { text = {}, wideText = {}, richText = {}; }

    C_StringA text;
    C_StringU wideText;
    C_StringA richText;
    C_StringA blobNames;
};

} // namespace client
