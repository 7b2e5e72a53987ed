#include "services/data_conversions.h"

#include "services/data_formats.h"
#include "services/drag_blocks.h"

#include "rich_text/rtf_reader.h"

#include "platform/draw/bitmap.h"
#include "platform/system/code_pages.h"

#include <algorithm>
#include <cstring>

namespace client {

namespace {

// The memory block of one format. The reader has to free it.
class Block
{
public:
    Block(const COleDataObject& data, UINT format)
        : mHandle(data.IsDataAvailable(format) ? data.GetGlobalData(format) : 0)
    {
    }
    ~Block()
    {
        if (mHandle)
            GlobalFree(mHandle);
    }
    Block(const Block&) = delete;
    Block& operator=(const Block&) = delete;

    explicit operator bool() const { return mHandle != 0; }
    HGLOBAL Get() const { return mHandle; }
    std::string_view Bytes() const { return {static_cast<const char*>(GlobalLock(mHandle)), GlobalSize(mHandle)}; }
    std::string_view TextA() const { return Bytes().substr(0, Bytes().find('\0')); }
    std::u16string_view TextU() const
    {
        const std::u16string_view text(static_cast<const char16_t*>(GlobalLock(mHandle)),
                                       GlobalSize(mHandle) / sizeof(char16_t));
        return text.substr(0, text.find(u'\0'));
    }
    C_StringA All() const { return C_StringA::FromBytes(Bytes().data(), static_cast<int32_t>(Bytes().size())); }

private:
    const HGLOBAL mHandle;
};

bool BuildFileList(const COleDataObject& data, C_StringU& text)
{
    const Block files(data, CF_HDROP);
    if (!files)
        return false;
    for (const std::u16string& file : FilesFromGlobal(files.Get()))
        text.AppendFormat(u"HDROP:<%s>", file.c_str());
    return true;
}

int32_t LittleEndian(std::string_view bytes, size_t at)
{
    int32_t value;
    std::memcpy(&value, bytes.data() + at, sizeof value);
    return value;
}

// Takes files that another program creates only now, such as an attachment dragged out of a mail. They are put on the
// clipboard as blobs, from where the server fetches them.
void TakeNewFiles(const COleDataObject& data)
{
    constexpr size_t kDescription = 332, kName = 72, kLongestName = 260;
    const Block descriptions(data, GetDataFormats().newFiles);
    const std::string_view all = descriptions ? descriptions.Bytes() : std::string_view();
    std::vector<C_DataExchange::S_Blob> blobs;
    if (all.size() >= sizeof(int32_t) + kDescription && LittleEndian(all, 0) > 0) {
        const std::string_view name = all.substr(sizeof(int32_t) + kName, kLongestName);
        if (const Block contents(data, GetDataFormats().newFileContents); contents)
            blobs.push_back({C_StringA(name.substr(0, name.find('\0'))), contents.All()});
    }
    const auto source = std::make_shared<COleDataSource>();
    PutBlobsOnDataSource(*source, blobs);
    source->SetClipboard();
}

bool IsRichText(const C_StringU& text)
{
    return text.GetView().starts_with(u"{\\rtf");
}

} // namespace

// --- Reading --------------------------------------------------------------------------------------------------------

bool BuildDropFileListU(const COleDataObject& data, C_StringU& text)
{
    const std::vector<UINT> formats = data.Formats(); // as offered, without formats that could be made by conversion
    if (std::ranges::find(formats, GetDataFormats().newFiles) != formats.end()) {
        text = u"FDROP:";
        TakeNewFiles(data);
        return true;
    }
    // Files are read first, because file managers also offer the names as a text.
    if (BuildFileList(data, text))
        return true;
    if (std::ranges::find(formats, CF_UNICODETEXT) == formats.end())
        return false;
    const Block block(data, CF_UNICODETEXT);
    if (block)
        text = C_StringU(block.TextU());
    return static_cast<bool>(block);
}

bool BuildDropFileListA(const COleDataObject& data, C_StringA& text)
{
    const std::vector<UINT> formats = data.Formats();
    if (std::ranges::find(formats, GetDataFormats().newFiles) != formats.end()) {
        text = "FDROP:";
        TakeNewFiles(data);
        return true;
    }
    if (C_StringU files; BuildFileList(data, files)) {
        text = files.ToStringA();
        return true;
    }
    if (std::ranges::find(formats, CF_TEXT) == formats.end())
        return false;
    const Block block(data, CF_TEXT);
    if (block)
        text = C_StringA(block.TextA());
    return static_cast<bool>(block);
}

bool GetDataObjectText(const COleDataObject& data, C_StringU& text)
{
    if (const Block wide(data, CF_UNICODETEXT); wide)
        text = C_StringU(wide.TextU());
    else if (const Block narrow(data, CF_TEXT); narrow)
        text = C_StringA(narrow.TextA()).ToStringU();
    else
        return BuildFileList(data, text);
    return true;
}

bool GetDataObjectRtf(const COleDataObject& data, C_StringA& text)
{
    if (const Block block(data, GetDataFormats().richText); block) {
        text = C_StringA(block.TextA());
        return true;
    }
    if (C_StringA narrow; BuildDropFileListA(data, narrow) && IsRtf(narrow.GetView())) {
        text = narrow;
        return true;
    }
    C_StringU wide;
    if (!BuildDropFileListU(data, wide) || !IsRichText(wide))
        return false;
    text = wide.ToStringA();
    return true;
}

bool GetDataObjectBitmap(const COleDataObject& data, C_BitmapValue& bitmap)
{
    const Block block(data, CF_DIB);
    if (!block)
        return false;
    const std::string_view packed = block.Bytes();
    const std::vector<uint8_t> file = PackedDIBToBmpFileImage({packed.begin(), packed.end()});
    if (file.empty() || !bitmap.Load(file.data(), file.size()))
        return false;
    bitmap.MakeUnique();
    return true;
}

bool GetDataObjectEmf(const COleDataObject& data, C_StringA& bytes)
{
    const Block block(data, CF_ENHMETAFILE);
    if (!block || block.Bytes().empty())
        return false;
    bytes = block.All();
    return true;
}

bool GetDataObjectBlobDescription(const COleDataObject& data, C_StringA& names)
{
    const Block block(data, GetDataFormats().blobDescription);
    if (block)
        names = C_StringA(block.TextA());
    return static_cast<bool>(block);
}

bool GetDataObjectBlobBlock(const COleDataObject& data, int32_t index, C_StringA& bytes)
{
    const C_WantedBlob wanted(index);
    const Block block(data, GetDataFormats().blobData);
    if (block)
        bytes = block.All();
    return static_cast<bool>(block);
}

// --- Blobs: a block holds their number, the offset and length of each, and their bytes ------------------------------

namespace {

constexpr size_t kEntry = 8;

} // namespace

bool GetDataObjectBlob(const COleDataObject& data, int32_t index, C_StringA& bytes)
{
    C_StringA block;
    if (index < 1 || !GetDataObjectBlobBlock(data, index, block))
        return false;
    const std::string_view all(block.GetDataBytes(), static_cast<size_t>(block.GetByteLength()));
    const size_t place = kEntry * static_cast<size_t>(index) - sizeof(int32_t);
    if (all.size() < place + kEntry || LittleEndian(all, 0) < index)
        return false;
    const int64_t offset = LittleEndian(all, place);
    const int64_t length = LittleEndian(all, place + sizeof(int32_t));
    if (offset < 0 || length < 0 || offset + length > static_cast<int64_t>(all.size()))
        return false;
    bytes = C_StringA::FromBytes(all.data() + offset, static_cast<int32_t>(length));
    return true;
}

C_StringA BuildBlobBlock(const std::vector<C_DataExchange::S_Blob>& blobs)
{
    std::string block;
    const auto append = [&](size_t value) {
        const auto number = static_cast<int32_t>(value);
        block.append(reinterpret_cast<const char*>(&number), sizeof number);
    };
    append(blobs.size());
    size_t offset = sizeof(int32_t) + kEntry * blobs.size();
    for (const C_DataExchange::S_Blob& blob : blobs) {
        append(offset);
        append(static_cast<size_t>(blob.data.GetByteLength()));
        offset += static_cast<size_t>(blob.data.GetByteLength());
    }
    for (const C_DataExchange::S_Blob& blob : blobs)
        block.append(blob.data.GetDataBytes(), static_cast<size_t>(blob.data.GetByteLength()));
    return C_StringA::FromBytes(block.data(), static_cast<int32_t>(block.size()));
}

// --- Offering -------------------------------------------------------------------------------------------------------

HGLOBAL GlobalFromTextA(const C_StringA& text)
{
    return GlobalFromBytes(std::as_bytes(std::span(text.GetText(), static_cast<size_t>(text.GetLength()) + 1)));
}

HGLOBAL GlobalFromStringBytes(const C_StringA& bytes)
{
    return GlobalFromBytes(std::as_bytes(bytes.GetBytes()));
}

// Returns whether the text was rich text.
static bool PutRichText(COleDataSource& source, const C_StringA& text)
{
    C_TextDocument document;
    if (!IsRtf(text.GetView()) || !ReadRtf(text.GetView(), document))
        return false;
    std::u16string words = document.GetText(0, document.GetLength() - 1);
    std::erase(words, kObjectCharacter);
    std::ranges::replace_if(
        words, [](char16_t character) { return character >= kLineBreak && character <= kColumnBreak; }, u'\n');
    const C_StringU plain = C_StringU(std::u16string_view(words)).LfToCrLf();
    PutRtfOnDataSource(source, text);
    source.CacheGlobalData(CF_UNICODETEXT, GlobalFromText(plain.GetView()));
    source.CacheGlobalData(CF_TEXT, GlobalFromTextA(plain.ToStringA())); // some programs read no other format
    return true;
}

void PutTextOnDataSourceU(COleDataSource& source, const C_StringU& text)
{
    if (!IsRichText(text) || !PutRichText(source, text.ToStringA()))
        source.CacheGlobalData(CF_UNICODETEXT, GlobalFromText(text.LfToCrLf().GetView()));
}

void PutTextOnDataSourceA(COleDataSource& source, const C_StringA& text)
{
    if (!PutRichText(source, text))
        source.CacheGlobalData(CF_TEXT, GlobalFromTextA(text.LfToCrLf()));
}

void PutRtfOnDataSource(COleDataSource& source, const C_StringA& text)
{
    source.CacheGlobalData(GetDataFormats().richText, GlobalFromTextA(text));
}

void PutBlobDescriptionOnDataSource(COleDataSource& source, const C_StringA& names)
{
    if (!names.IsEmpty())
        source.CacheGlobalData(GetDataFormats().blobDescription, GlobalFromTextA(names));
}

void PutBlobsOnDataSource(COleDataSource& source, const std::vector<C_DataExchange::S_Blob>& blobs)
{
    C_StringListA names;
    for (const C_DataExchange::S_Blob& blob : blobs)
        names.Add(blob.name);
    PutBlobDescriptionOnDataSource(source, names.JoinA("\n"));
    source.CacheGlobalData(GetDataFormats().blobData, GlobalFromStringBytes(BuildBlobBlock(blobs)));
}

void PutDataOnClipboard(const C_StringU& text)
{
    const auto source = std::make_shared<COleDataSource>();
    PutTextOnDataSourceU(*source, text);
    source->SetClipboard();
}

} // namespace client
