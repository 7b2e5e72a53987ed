/*
 * Keeps whole files inside a rich text document and lets the user work on them in the desktop's
 * own programs. Insert packs a file into a field and lays that field over a drawn picture; Open
 * unpacks the field into a file and remembers both in mOpen. Look has to be called repeatedly: it
 * asks each open file for news, has saved contents written back and forgets closed files. The
 * field pointer in mOpen finds the document again after the text around it has moved.
 */
#include "editors/engine/embedded_documents.h"

#include "embedding/documents/compound_file.h"
#include "embedding/documents/document_file.h"
#include "graphics/gdi/owned.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/text.h"
#include "platform/system/code_pages.h"
#include "rich_text/embedded_object.h"
#include "rich_text/pictures.h"
#include "services/file_helpers.h"

#include <algorithm>
#include <cstring>

namespace client {

namespace {

constexpr char kPackage[] = "Package"; // the class of files of any kind

std::u16string_view EndingOf(std::u16string_view name)
{
    // Without a dot, rfind gives npos and the cut falls at the end, so "README" has an empty
    // ending; "a.tar.gz" gives ".gz".
    return name.substr(std::min(name.rfind(u'.'), name.size()));
}

// Returns the file ending for an object. Objects of office programs are files of these programs.
std::u16string FindEnding(const S_EmbeddedObject& object, const C_StringA& bytes)
{
    if (object.className == kPackage)
        return std::u16string(EndingOf(WideFromAnsi(object.name)));
    static constexpr struct
    {
        std::string_view maker;
        const char16_t* old;
        const char16_t* current; // the ending of newer files, which are zip archives
    } kMakers[] = {{"Word.", u".doc", u".docx"},
                   {"Excel.", u".xls", u".xlsx"},
                   {"PowerPoint.", u".ppt", u".pptx"},
                   {"opendocument.", u"", u".odt"}};
    // Zip archives begin with the letters PK. So "Word.Document.12" with such bytes gives .docx,
    // and with others .doc; a class that no row matches gives an empty ending, which
    // IsDocumentName refuses.
    const bool isArchive =
        std::string_view(bytes.GetDataBytes(), static_cast<size_t>(bytes.GetByteLength())).starts_with("PK");
    for (const auto& maker : kMakers) {
        if (object.className.starts_with(maker.maker))
            return isArchive ? maker.current : maker.old;
    }
    return {};
}

// The size of the sheet that stands for a document: with a folded corner, the kind of file on it and the name below. It
// is twice as fine as the screen, for printing.
constexpr int32_t kSheetWidth = 220;
constexpr int32_t kSheetHeight = 130;

std::string DrawSheet(const std::u16string& name)
{
    BITMAPINFO info;
    info.bmiHeader.biWidth = kSheetWidth;
    info.bmiHeader.biHeight = kSheetHeight;
    info.bmiHeader.biBitCount = 24;
    void* bits = nullptr;
    const GdiObjectOwner bitmap(CreateDIBSection(0, &info, DIB_RGB_COLORS, &bits, 0, 0));
    if (!bits)
        return {};
    {
        // The canvas lives only in this block, so drawing has ended before the pixels are read
        // from bits.
        const BitmapDC canvas(static_cast<HBITMAP>(bitmap.Get()));
        const HDC dc = canvas.Get();
        const RECT all = {0, 0, kSheetWidth, kSheetHeight};
        FillRect(dc, &all, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
        constexpr LONG kLeft = 78, kRight = 142, kTop = 4, kBottom = 88, kFold = 20;
        const GdiObjectOwner pen(CreatePen(PS_SOLID, 2, 0x808080));
        const GdiObjectOwner paper(CreateSolidBrush(0xFBF7F2));
        const HGDIOBJ formerPen = SelectObject(dc, pen.Get());
        const HGDIOBJ formerBrush = SelectObject(dc, paper.Get());
        const POINT sheet[] = {
            {kLeft, kTop}, {kRight - kFold, kTop}, {kRight, kTop + kFold}, {kRight, kBottom}, {kLeft, kBottom}};
        Polygon(dc, sheet, static_cast<int>(std::size(sheet)));
        const POINT fold[] = {{kRight - kFold, kTop}, {kRight - kFold, kTop + kFold}, {kRight, kTop + kFold}};
        Polyline(dc, fold, static_cast<int>(std::size(fold)));
        SetBkMode(dc, TRANSPARENT);
        const auto Write = [dc](std::u16string_view text, LONG height, LONG weight, RECT place) {
            LOGFONT look;
            look.lfHeight = -height;
            look.lfWeight = weight;
            std::u16string(u"Arial").copy(look.lfFaceName, 5);
            const GdiObjectOwner font(CreateFontIndirect(&look));
            const HGDIOBJ former = SelectObject(dc, font.Get());
            DrawText(dc, text.data(), static_cast<int>(text.size()), &place,
                     DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
            SelectObject(dc, former);
        };
        // Drops the dot, so "plan.pdf" is labelled PDF. A name without an ending has to start at
        // 0, because substr(1) on an empty view would throw.
        std::u16string kind(EndingOf(name).substr(EndingOf(name).empty() ? 0 : 1));
        std::ranges::transform(kind, kind.begin(),
                               [](char16_t letter) { return letter >= u'a' && letter <= u'z' ? letter - 32 : letter; });
        Write(kind, 18, FW_BOLD, {kLeft, kTop + kFold, kRight, kBottom});
        Write(name, 22, FW_NORMAL, {0, kBottom + 4, kSheetWidth, kSheetHeight});
        // Pen and brush are declared after the canvas and so destroyed before it; GDI objects must
        // not be deleted while a device context still has them selected.
        SelectObject(dc, formerPen);
        SelectObject(dc, formerBrush);
    }
    // Rows of a bitmap are padded to a multiple of four bytes: 220 * 3 = 660 needs no padding, but
    // another width may.
    constexpr size_t kRow = (kSheetWidth * 3 + 3) / 4 * 4;
    std::string packed(reinterpret_cast<const char*>(&info.bmiHeader), sizeof info.bmiHeader);
    packed.append(static_cast<const char*>(bits), kRow * kSheetHeight);
    return MakePngOfBitmap(packed);
}

} // namespace

// Also takes a bare ending, as Open passes it, since a dot at place 0 makes the whole name the
// ending. Case doesn't matter, and a name without a dot is never a document.
bool IsDocumentName(std::u16string_view name)
{
    static constexpr std::u16string_view kEndings[] = {
        u".htm", u".html", u".txt",  u".pdf", u".rtf", u".doc", u".docx", u".odt", u".xls", u".xlsx", u".ods",
        u".csv", u".ppt",  u".pptx", u".odp", u".png", u".jpg", u".jpeg", u".gif", u".bmp", u".tif",  u".tiff"};
    return std::ranges::any_of(kEndings, [&](std::u16string_view ending) {
        return C_StringU(EndingOf(name)).CompareNoCase(C_StringU(ending)) == 0;
    });
}

C_EmbeddedDocuments::C_EmbeddedDocuments(C_RichTextEngine& engine)
    : mEngine(engine)
{
}

C_EmbeddedDocuments::~C_EmbeddedDocuments() = default;

bool C_EmbeddedDocuments::Insert(const std::u16string& path)
{
    constexpr int32_t kLargest = 50'000'000;
    bool isWhole = false;
    const C_StringA bytes = ReadWholeFile(C_StringU(std::u16string_view(path)), &isWhole);
    if (!isWhole || bytes.GetByteLength() > kLargest)
        return false;
    const std::u16string name = path.substr(path.find_last_of(u"\\/") + 1);
    // The whole-number division gives 7, so the sheet of 220 by 130 pixels becomes 1540 by 910
    // twips.
    constexpr int32_t kTwipsOfPixel = 1440 / 192;
    constexpr int32_t kWidth = kSheetWidth * kTwipsOfPixel, kHeight = kSheetHeight * kTwipsOfPixel;
    auto field = std::make_shared<S_TextField>();
    field->object = WriteEmbeddedObject({kPackage, AnsiFromWide(name), std::string(bytes.GetView())}, kWidth, kHeight);
    const C_EditStep step(mEngine.GetEditor(), mEngine.GetCaret());
    // Noted before the picture goes in, because inserting may move the selection. The picture
    // takes one place in the text, so the field covers place to place + 1.
    const TextPlace place = mEngine.GetSelection().begin;
    mEngine.InsertPicture(DrawSheet(name), kWidth, kHeight);
    mEngine.ChangeCharacterFormat({place, place + 1}, [&](S_CharacterFormat& format) { format.field = field; });
    return true;
}

bool C_EmbeddedDocuments::Open(TextPlace place)
{
    const auto found = mEngine.FindField(place);
    const auto object = found ? ReadEmbeddedObject(found->field->object) : std::nullopt;
    if (!object)
        return false;
    C_StringA bytes = C_StringA::FromBytes(object->data.data(), static_cast<int32_t>(object->data.size()));
    // Objects of other classes wrap their document, so it is unwrapped before FindEnding judges
    // its first bytes.
    if (object->className != kPackage && !UnwrapDocument(bytes))
        return false;
    const std::u16string ending = FindEnding(*object, bytes);
    if (!IsDocumentName(ending))
        return false;
    auto file = std::make_unique<C_DocumentFile>();
    if (file->Write(bytes, C_StringU(std::u16string_view(ending))) != 0 || !file->OpenInItsProgram())
        return false;
    mOpen.push_back({found->field, std::move(file)});
    return true;
}

bool C_EmbeddedDocuments::Look()
{
    // Takes the contents back before it drops the entry, so a last save just before closing isn't
    // lost. While the engine is read-only, saved changes stay out of the document.
    std::erase_if(mOpen, [this](S_Open& open) {
        const C_DocumentFile::S_News news = open.file->Look();
        if (news.isSaved && !mEngine.IsReadOnly())
            TakeBack(open);
        return news.isClosed;
    });
    return !mOpen.empty();
}

void C_EmbeddedDocuments::TakeBack(S_Open& open)
{
    C_StringA bytes;
    auto object = ReadEmbeddedObject(open.field->object);
    if (!object || open.file->Read(bytes) != 0)
        return;
    // A file that is no compound file, such as .docx, can't be stored as an object of its program, so it becomes a
    // package.
    if (object->className != kPackage && !IsCompoundFile(bytes)) {
        // The ending has to be found while the class is still the old one, since for a package
        // FindEnding would look at the name. A Word object saved as a zip archive becomes
        // "Document.docx".
        object->name = "Document" + AnsiFromWide(FindEnding(*object, bytes));
        object->className = kPackage;
    }
    object->data = bytes.GetView();
    // The text may have changed meanwhile, so the range is looked up anew; if the field is gone,
    // the saved contents are dropped.
    const auto found = mEngine.FindField(open.field);
    if (!found)
        return;
    const S_TextObject* picture = mEngine.GetObject(found->range.begin);
    // The field is shared and constant, so a changed copy replaces it. The entry must then hold
    // the copy, or the next save wouldn't find its field in the text.
    auto changed = std::make_shared<S_TextField>(*open.field);
    changed->object = WriteEmbeddedObject(*object, picture ? picture->width : 0, picture ? picture->height : 0);
    mEngine.ChangeCharacterFormat(found->range, [&](S_CharacterFormat& format) { format.field = changed; });
    open.field = std::move(changed);
}

} // namespace client
