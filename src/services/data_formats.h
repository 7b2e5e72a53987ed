// The formats in which this program and others exchange data, besides those of the platform. Two clients know each
// other's by name.
#pragma once

#include "base/client.h"

#include "platform/exchange/clipboard.h"

#include <span>

namespace client {

struct S_DataFormats
{
    UINT richText;
    UINT blobDescription; // names of the blobs, one a line
    UINT blobData;        // all of them in one block
    UINT newFiles;        // that do not lie on the disk: their names
    UINT newFileContents; // the first one's bytes
};
const S_DataFormats& GetDataFormats();

// What an offer holds, in the bits by which the server knows it.
enum OfferedData : uint8_t {
    kOffersTextA = 0x01, // also files, which travel as their paths
    kOffersTextU = 0x02,
    kOffersRichText = 0x04,
    kOffersGraphic = 0x08,
    kOffersMetafile = 0x10,
    kOffersBlobs = 0x20,
};
uint8_t GetOfferedData(std::span<const UINT> formats);
bool OffersText(std::span<const UINT> formats);
std::vector<UINT> GetFormatsOf(uint32_t offeredData);

} // namespace client
