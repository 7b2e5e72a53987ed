// The clipboard formats of this program besides those of the platform. Two clients recognise each other's data by these
// names.
#pragma once

#include "base/client.h"

#include "platform/exchange/clipboard.h"

#include <span>

namespace client {

struct S_DataFormats
{
    UINT richText;
    UINT blobDescription; // names of the blobs, one per line
    UINT blobData;        // all of them in one block
    UINT newFiles;        // names of files that are not on the disk
    UINT newFileContents; // bytes of the first such file
};
const S_DataFormats& GetDataFormats();

// The kinds of data in an offer, in the bits that the server uses.
enum OfferedData : uint8_t {
    kOffersTextA = 0x01, // also files, as their paths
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
