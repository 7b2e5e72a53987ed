// Converts between the formats of the clipboard or a drag and the values of this program.
#pragma once

#include "graphics/values/bitmap_value.h"
#include "services/clipboard_data.h"

#include "platform/framework/data_exchange.h"

namespace client {

// --- Reading; false: there are no such data ---

// Reads the text. Files come as "HDROP:<" path ">", one after the other. Files that are not on the disk, such as
// attachments of mails, come as "FDROP:"; their contents are then put on the clipboard as blobs.
bool BuildDropFileListU(const COleDataObject& data, C_StringU& text);
bool BuildDropFileListA(const COleDataObject& data, C_StringA& text);
// Does the same for text fields, which take no attachments.
bool GetDataObjectText(const COleDataObject& data, C_StringU& text);
bool GetDataObjectRtf(const COleDataObject& data, C_StringA& text);
bool GetDataObjectBitmap(const COleDataObject& data, C_BitmapValue& bitmap);
bool GetDataObjectEmf(const COleDataObject& data, C_StringA& bytes);
bool GetDataObjectBlobDescription(const COleDataObject& data, C_StringA& names);
// Blobs are counted from 1. A source that makes them on request may put only the requested one into the block.
bool GetDataObjectBlob(const COleDataObject& data, int32_t index, C_StringA& bytes);
bool GetDataObjectBlobBlock(const COleDataObject& data, int32_t index, C_StringA& block);

// --- Offering ---

// Rich text is offered both as rich text and as the plain text in it.
void PutTextOnDataSourceU(COleDataSource& source, const C_StringU& text);
void PutTextOnDataSourceA(COleDataSource& source, const C_StringA& text);
void PutRtfOnDataSource(COleDataSource& source, const C_StringA& text);
void PutBlobsOnDataSource(COleDataSource& source, const std::vector<C_DataExchange::S_Blob>& blobs);
void PutBlobDescriptionOnDataSource(COleDataSource& source, const C_StringA& names);

// Packs several blobs into the one block in which they are exchanged.
C_StringA BuildBlobBlock(const std::vector<C_DataExchange::S_Blob>& blobs);

// --- The whole clipboard ---

void PutDataOnClipboard(const C_StringU& text);

HGLOBAL GlobalFromTextA(const C_StringA& text); // ends with a zero byte
HGLOBAL GlobalFromStringBytes(const C_StringA& bytes);

} // namespace client
