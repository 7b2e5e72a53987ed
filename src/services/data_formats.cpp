/*
 * Translates between lists of clipboard formats and the bits in which the server describes an
 * offer. One table, built on first use, serves both directions: reading an offer looks at every
 * row, while making one takes just the rows marked for it. The table asks for the registered
 * formats while it is built, so no order of calls is needed.
 */
#include "services/data_formats.h"

#include <algorithm>

namespace client {

const S_DataFormats& GetDataFormats()
{
    static const S_DataFormats formats{
        RegisterClipboardFormat(u"Rich Text Format"), RegisterClipboardFormat(u"QUARN_BLOB_DESCRIPTION"),
        RegisterClipboardFormat(u"QUARN_BLOB_DATA"), RegisterClipboardFormat(u"FileGroupDescriptor"),
        RegisterClipboardFormat(u"FileContents")};
    return formats;
}

namespace {

struct S_Kind
{
    UINT format;
    uint8_t bit;
    bool isOffered; // also by drags that the server starts
};

// Sorted as drags offer them.
std::span<const S_Kind> Kinds()
{
    static const S_Kind kinds[] = {
        {CF_TEXT, kOffersTextA, true},
        {CF_HDROP, kOffersTextA, false},
        {CF_OEMTEXT, kOffersTextA, false},
        {GetDataFormats().richText, kOffersRichText, true},
        {CF_UNICODETEXT, kOffersTextU, true},
        {CF_DIB, kOffersGraphic, true},
        {CF_BITMAP, kOffersGraphic, false},
        {CF_METAFILEPICT, kOffersGraphic, false},
        {CF_TIFF, kOffersGraphic, false},
        {CF_ENHMETAFILE, kOffersMetafile, true},
        {GetDataFormats().blobDescription, kOffersBlobs, true},
        {GetDataFormats().blobData, kOffersBlobs, true},
    };
    return kinds;
}

} // namespace

uint8_t GetOfferedData(std::span<const UINT> formats)
{
    uint8_t bits = 0;
    // Several rows share a bit, so CF_DIB and CF_BITMAP together still give just 0x08. Formats
    // without a row add nothing.
    for (const S_Kind& kind : Kinds())
        if (std::ranges::find(formats, kind.format) != formats.end())
            bits |= kind.bit;
    return bits;
}

bool OffersText(std::span<const UINT> formats)
{
    return GetOfferedData(formats) & (kOffersTextA | kOffersTextU);
}

// Keeps the order of the table: 0x28 gives CF_DIB, blobDescription and blobData, without the other
// graphic formats.
std::vector<UINT> GetFormatsOf(uint32_t offeredData)
{
    std::vector<UINT> formats;
    for (const S_Kind& kind : Kinds())
        if (kind.isOffered && offeredData & kind.bit)
            formats.push_back(kind.format);
    return formats;
}

} // namespace client
