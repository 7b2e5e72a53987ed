// What the clipboard and drags hold, in the values of this program, and the way back.
#pragma once

#include "graphics/values/bitmap_value.h"
#include "services/clipboard_data.h"

#include "platform/framework/data_exchange.h"

namespace client {

// --- Reading; false: there is nothing of the kind ---

// The text; files come as "HDROP:<" path ">", one after the other. Files that do not lie on the disk, as attachments of
// mails, come as "FDROP:" and lie on the clipboard as blobs afterwards.
bool BuildDropFileListU(const COleDataObject& data, C_StringU& text);
bool BuildDropFileListA(const COleDataObject& data, C_StringA& text);
// The same for fields, which have no use for attachments.
bool GetDataObjectText(const COleDataObject& data, C_StringU& text);
bool GetDataObjectRtf(const COleDataObject& data, C_StringA& text);
bool GetDataObjectBitmap(const COleDataObject& data, C_BitmapValue& bitmap);
bool GetDataObjectEmf(const COleDataObject& data, C_StringA& bytes);
bool GetDataObjectBlobDescription(const COleDataObject& data, C_StringA& names);
// Blobs count from 1. Whoever makes them on request may put only the one into the block that is asked for.
bool GetDataObjectBlob(const COleDataObject& data, int32_t index, C_StringA& bytes);
bool GetDataObjectBlobBlock(const COleDataObject& data, int32_t index, C_StringA& block);

// --- Offering ---

// A text with the marks of rich text is offered as such, and as what a reader sees of it.
void PutTextOnDataSourceU(COleDataSource& source, const C_StringU& text);
void PutTextOnDataSourceA(COleDataSource& source, const C_StringA& text);
void PutRtfOnDataSource(COleDataSource& source, const C_StringA& text);
void PutBlobsOnDataSource(COleDataSource& source, const std::vector<C_DataExchange::S_Blob>& blobs);
void PutBlobDescriptionOnDataSource(COleDataSource& source, const C_StringA& names);

// The block in which several blobs travel.
C_StringA BuildBlobBlock(const std::vector<C_DataExchange::S_Blob>& blobs);

// --- The whole clipboard ---

void PutDataOnClipboard(const C_StringU& text);

HGLOBAL GlobalFromTextA(const C_StringA& text); // with a terminator
HGLOBAL GlobalFromStringBytes(const C_StringA& bytes);

} // namespace client
