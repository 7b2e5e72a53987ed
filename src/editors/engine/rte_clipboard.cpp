// How a text is copied, cut and pasted.

#include "editors/engine/rte.h"

#include "base/text/text_sniffing.h"
#include "editors/engine/html_clipboard.h"
#include "editors/engine/placeholders.h"
#include "graphics/values/bitmap_value.h"
#include "platform/draw/metafile.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/code_pages.h"
#include "platform/system/text.h"
#include "rich_text/pictures.h"

namespace client {

namespace {

// Moves text and pictures between the engine and the clipboard. Copy gets its range from
// TakeSelection and offers it in several formats at once; Cut is a Copy followed by a deletion.
// Paste goes the other way: it settles on one form, copies the bytes it needs while the clipboard
// is open, closes it, and only then changes the document. CanPaste decides both whether a paste is
// possible and which form counts as the best.
UINT RtfFormat()
{
    static const UINT kFormat = RegisterClipboardFormat(u"Rich Text Format");
    return kFormat;
}

// Copies the block, because the handle belongs to the clipboard. A null handle or a failed lock
// gives an empty string. GlobalSize may exceed the length of the text, so bytes can follow its
// closing zero.
std::string BytesOf(HANDLE data)
{
    const auto* bytes = static_cast<const char*>(data ? GlobalLock(data) : nullptr);
    if (!bytes)
        return {};
    std::string text(bytes, GlobalSize(data));
    GlobalUnlock(data);
    return text;
}

} // namespace

// Hands over the selection. Selected cells are a table of their own, and names in braces stay whole.
void CRte::TakeSelection(const std::function<void(const C_RichTextEngine&, S_TextRange)>& take) const
{
    if (!mEngine.HasSelectedCells()) {
        take(mEngine, ExtendOverPlaceholders(mEngine, mEngine.GetSelection()));
        return;
    }
    // This engine lives only until `take` returns, so `take` must not keep a reference to it.
    C_RichTextEngine cells;
    cells.LoadStory(mEngine.GetDocument(), mEngine.CopySelectedCells());
    take(cells, {0, cells.GetLastPlace()});
}

void CRte::Copy()
{
    if (!mEngine.HasSelection())
        return;
    TakeSelection([](const C_RichTextEngine& engine, S_TextRange range) {
        const std::string rtf = engine.GetRtfText(range);
        const std::string html = MakeHtmlClipping(engine, range);
        std::vector<ClipboardEntry> entries = {
            {RtfFormat(), GlobalFromBytes(std::as_bytes(std::span(rtf.c_str(), rtf.size() + 1))), {}},
            {HtmlClipboardFormat(), GlobalFromBytes(std::as_bytes(std::span(html.c_str(), html.size() + 1))), {}},
            {CF_UNICODETEXT, GlobalFromText(engine.GetPlainText(range)), {}}};
        // An object fills one place, so only a range such as 7 to 8 can be a single picture. It is
        // then offered as a bitmap too.
        const S_TextObject* const object = range.end == range.begin + 1 ? engine.GetObject(range.begin) : nullptr;
        if (object && object->kind == S_TextObject::Picture) {
            if (const std::string bitmap = MakeBitmapOfPicture(*object); !bitmap.empty())
                entries.push_back({CF_DIB, GlobalFromBytes(std::as_bytes(std::span(bitmap))), {}});
        }
        SetClipboard(std::move(entries));
    });
}

void CRte::Cut()
{
    // Checked before the copy, so that a refused cut leaves the clipboard as it was.
    if (!mEngine.MayChange(mEngine.GetSelection())) {
        BeepWhenProtected();
        return;
    }
    Copy();
    if (mEngine.HasSelectedCells())
        mEngine.DeleteSelection();
    else if (mEngine.HasSelection()) // the copy also has what stands beside the text
        mEngine.Erase(mEngine.GetSelection());
}

// Asks only which formats are there, so the clipboard need not be open. HTML counts as RichText.
bool CRte::CanPaste(PasteForm form) const
{
    const bool isAny = form == PasteForm::Best;
    return ((isAny || form == PasteForm::RichText) &&
            (IsClipboardFormatAvailable(RtfFormat()) || IsClipboardFormatAvailable(HtmlClipboardFormat()))) ||
           ((isAny || form == PasteForm::PlainText) && IsClipboardFormatAvailable(CF_UNICODETEXT)) ||
           ((isAny || form == PasteForm::Picture) && TakesPictures() &&
            (IsClipboardFormatAvailable(CF_DIB) || IsClipboardFormatAvailable(CF_ENHMETAFILE)));
}

namespace {

// The clipboard must be open. Drawings come first, since they stay sharp at any size.
std::string PictureInClipboard()
{
    if (const auto drawing = static_cast<HENHMETAFILE>(GetClipboardData(CF_ENHMETAFILE))) {
        // The first call returns the size, the second fills the buffer.
        std::string file(GetEnhMetaFileBits(drawing, 0, nullptr), '\0');
        GetEnhMetaFileBits(drawing, static_cast<UINT>(file.size()), reinterpret_cast<BYTE*>(file.data()));
        if (!file.empty())
            return file;
    }
    // A DIB on the clipboard has no file header, so it is turned into the image of a BMP file.
    const std::string bitmap = BytesOf(GetClipboardData(CF_DIB));
    const std::vector<uint8_t> file = PackedDIBToBmpFileImage({bitmap.begin(), bitmap.end()});
    return {file.begin(), file.end()};
}

} // namespace

void CRte::Paste(PasteForm form)
{
    if (!mEngine.MayChange(mEngine.GetSelection()) || !CanPaste(form))
        return;
    // Kept because the loop overwrites `form`.
    const bool isBest = form == PasteForm::Best;
    // The first form available wins, as `form` is then no longer Best. With text and a picture but
    // no formatted text, PlainText is taken.
    for (const PasteForm better : {PasteForm::RichText, PasteForm::PlainText, PasteForm::Picture}) {
        if (form == PasteForm::Best && CanPaste(better))
            form = better;
    }
    if (form == PasteForm::PlainText) {
        std::u16string text;
        if (GetClipboardText(text)) {
            // In editors for pages, copied HTML source is inserted as the page that it describes.
            if (!isBest || !WritesPages() || !LooksLikeHtmlW(text.c_str()) || !mEngine.PasteHtml(Utf8FromWide(text)))
                mEngine.Type(text);
        }
        return;
    }
    if (!OpenClipboard(m_hWnd))
        return;
    // The handles are valid only while the clipboard is open, so everything is copied before it is
    // closed.
    const std::string picture = form == PasteForm::Picture ? PictureInClipboard() : std::string();
    const std::string rtf = BytesOf(GetClipboardData(RtfFormat()));
    const std::string clipping = BytesOf(GetClipboardData(HtmlClipboardFormat()));
    CloseClipboard();
    if (form == PasteForm::Picture) {
        if (!picture.empty())
            mEngine.InsertPicture(picture);
        return;
    }
    const std::string_view page = TakeHtmlClipping(clipping); // browsers offer no other kind of formatted text
    // RTF wins if both are there, except in editors for pages.
    const bool isPage = !page.empty() && (rtf.empty() || WritesPages());
    // If the engine takes neither, the plain text is pasted. That call returns in its own branch,
    // so the recursion goes one level deep.
    if (!(isPage ? mEngine.PasteHtml(page) : mEngine.PasteRtf(std::string_view(rtf.c_str()))) &&
        CanPaste(PasteForm::PlainText))
        Paste(PasteForm::PlainText);
}

} // namespace client
