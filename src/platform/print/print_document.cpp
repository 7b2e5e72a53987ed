/*
 * Draws pages into a temporary PDF through cairo and Pango, then copies it to the wanted file or
 * sends it to the printer. Start opens the Drawing, which owns the temporary file and the cairo
 * objects; pages are then filled by TextOut or Paint, and each is closed by EndPage, which also
 * notes its tray and paper. End finishes the PDF first and only then archives, copies or prints
 * it. Measures at the interface are twips, cairo works in points, and printer papers are in
 * hundredths of a millimetre.
 */
#include "platform/print/print_document.h"

#include "platform/draw/font_files.h"
#include "platform/draw/gdi.h"
#include "platform/draw/paper.h"
#include "platform/draw/surface.h"
#include "platform/print/photo.h"
#include "platform/system/errors.h"
#include "platform/system/paths.h"
#include "platform/system/text.h"
#include "platform/system/whole_file.h"

#include <algorithm>
#include <cairo-pdf.h>
#include <cerrno>
#include <cstdio>
#include <pango/pangocairo.h>
#include <unistd.h>
#include <utility>

namespace platform {

namespace {

constexpr double kTwipsPerPoint = 20, kPointsPerInch = 72;
constexpr int kTwipsPerInch = 1440, kHundredthsPerInch = 2540; // of a millimetre

// Lets a unique_ptr give back its reference to a GObject, which must not be deleted.
template <class Object> struct UnrefObject
{
    void operator()(Object* object) const { g_object_unref(object); }
};

cairo_status_t WriteTo(void* file, const unsigned char* bytes, unsigned length)
{
    // A short write puts the cairo surface into an error state, which Finish reads at the end.
    return fwrite(bytes, 1, length, static_cast<std::FILE*>(file)) == length ? CAIRO_STATUS_SUCCESS
                                                                             : CAIRO_STATUS_WRITE_ERROR;
}

// Draws the parts of a page that are not white, each as a picture of its own.
void DrawPictures(cairo_t* canvas, const Surface& surface)
{
    constexpr uint32_t kWhite = 0xFFFFFF;
    constexpr int kGap = 24; // white rows between two pictures
    const auto isBlank = [&surface](int y) {
        const uint32_t* const row = surface.Pixels(y);
        // Only the three colour bytes count; the top byte of a pixel may hold anything.
        return std::all_of(row, row + surface.Width(), [](uint32_t pixel) { return (pixel & kWhite) == kWhite; });
    };
    const auto draw = [&](int top, int bottom) {
        // The picture uses the memory of the surface itself, starting at row top; the stride lets
        // it skip from row to row.
        cairo_surface_t* const picture =
            cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(surface.Row(top)), CAIRO_FORMAT_RGB24,
                                                surface.Width(), bottom - top, surface.Stride());
        // Cairo can put an attached JPEG into the PDF as it is instead of packing the pixels
        // again. The string lives on the heap because cairo holds on to its bytes after this
        // function has returned; the callback deletes it.
        if (auto photo = std::make_unique<std::string>(PackPhoto(surface, top, bottom)); !photo->empty()) {
            const auto* const bytes = reinterpret_cast<const unsigned char*>(photo->data());
            const size_t size = photo->size();
            cairo_surface_set_mime_data(
                picture, CAIRO_MIME_TYPE_JPEG, bytes, size,
                [](void* owner) { delete static_cast<std::string*>(owner); }, photo.release());
        }
        cairo_set_source_surface(canvas, picture, 0, top);
        cairo_paint(canvas);
        // Takes the picture out of the canvas, which would otherwise keep a reference to it as its
        // source.
        cairo_set_source_rgb(canvas, 0, 0, 0);
        cairo_surface_destroy(picture);
    };
    int top = -1, last = -1;
    for (int y = 0; y < surface.Height(); ++y) {
        if (isBlank(y))
            continue;
        // With ink in rows 10 to 50 and again from 80, the distance is 30, so rows 10 to 50 are
        // drawn and a new picture starts at 80. If it went on at row 70, both would be one
        // picture.
        if (top >= 0 && y - last > kGap)
            draw(std::exchange(top, y), last + 1);
        top = top < 0 ? y : top;
        last = y;
    }
    // The last picture has no gap after it that would have drawn it. A white page has none, and
    // top is still -1.
    if (top >= 0)
        draw(top, last + 1);
}

// Both ways of drawing text share this limit, so a text does not change its weight when the first
// way fails.
constexpr LONG kBoldFrom = 551;

// Draws each letter where it stood on the page. Returns false when the font does not have them all.
bool DrawLetters(cairo_t* canvas, const PaperText& text, const std::string& utf8)
{
    cairo_select_font_face(canvas, FamilyName(FamilyOf(text.font.lfFaceName)),
                           text.font.lfItalic ? CAIRO_FONT_SLANT_ITALIC : CAIRO_FONT_SLANT_NORMAL,
                           text.font.lfWeight >= kBoldFrom ? CAIRO_FONT_WEIGHT_BOLD : CAIRO_FONT_WEIGHT_NORMAL);
    cairo_matrix_t sizes;
    // Width and height are scaled apart, so letters can be narrower or wider than the font has
    // them.
    cairo_matrix_init_scale(&sizes, text.across, text.size);
    cairo_set_font_matrix(canvas, &sizes);
    cairo_glyph_t* glyphs = nullptr;
    cairo_text_cluster_t* clusters = nullptr;
    cairo_text_cluster_flags_t flags{};
    int count = 0, clusterCount = 0;
    cairo_scaled_font_text_to_glyphs(cairo_get_scaled_font(canvas), text.x, text.y, utf8.data(),
                                     static_cast<int>(utf8.size()), &glyphs, &count, &clusters, &clusterCount, &flags);
    // Each advance belongs to one glyph, so the numbers must agree before they can be paired.
    // Glyph 0 is the font's sign for a missing letter.
    const bool hasAll =
        static_cast<size_t>(count) == text.advances.size() &&
        std::all_of(glyphs, glyphs + count, [](const cairo_glyph_t& glyph) { return glyph.index != 0; });
    if (hasAll) {
        int x = text.x;
        for (int i = 0; i < count; ++i) {
            // Replaces cairo's own spacing: from x 100 with advances 12 and 10, the letters stand
            // at 100, 112 and 122.
            glyphs[i].x = x;
            x += text.advances[static_cast<size_t>(i)];
        }
        // Passing the text and its clusters along with the glyphs keeps the words in the PDF
        // searchable.
        cairo_show_text_glyphs(canvas, utf8.data(), static_cast<int>(utf8.size()), glyphs, count, clusters,
                               clusterCount, flags);
    }
    cairo_glyph_free(glyphs);
    cairo_text_cluster_free(clusters);
    return hasAll;
}

void DrawPaperText(cairo_t* canvas, PangoLayout* layout, const PaperText& text)
{
    constexpr double kFull = 255;
    cairo_set_source_rgb(canvas, GetRValue(text.colour) / kFull, GetGValue(text.colour) / kFull,
                         GetBValue(text.colour) / kFull);
    const std::string utf8 = Utf8FromWide(text.text);
    // Without advances, or when the font lacks a letter, Pango draws the text below and can take
    // missing letters from other fonts.
    if (!text.advances.empty() && DrawLetters(canvas, text, utf8))
        return;
    PangoFontDescription* const font = pango_font_description_new();
    pango_font_description_set_family(font, FamilyName(FamilyOf(text.font.lfFaceName)));
    // An absolute size is in units of the canvas, here the dots of Paint, and is not converted by
    // the resolution set in Drawing.
    pango_font_description_set_absolute_size(font, text.size * PANGO_SCALE);
    pango_font_description_set_weight(font, text.font.lfWeight >= kBoldFrom ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL);
    pango_font_description_set_style(font, text.font.lfItalic ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL);
    // This is the layout that TextOut uses too, so a font from SetFont no longer holds after this.
    pango_layout_set_font_description(layout, font);
    pango_font_description_free(font);
    pango_layout_set_text(layout, utf8.data(), static_cast<int>(utf8.size()));
    // The y of the text is its baseline, but a layout is placed by its upper edge, so the
    // baseline's distance is taken off.
    cairo_move_to(canvas, text.x, text.y - static_cast<double>(pango_layout_get_baseline(layout)) / PANGO_SCALE);
    pango_cairo_show_layout(canvas, layout);
}

} // namespace

// Everything that exists while a document is being made. The members are initialised in the order
// of their declaration, and each of surface, canvas and layout needs the one before it. The
// temporary file lives as long as this object, so it has to be copied or sent before.
struct PrintDocument::Drawing
{
    static constexpr char kAllParts[] = "Document";

    Drawing(std::FILE* target, std::string targetPath, SIZE paper)
        : file(target)
        , path(std::move(targetPath))
        , surface(
              cairo_pdf_surface_create_for_stream(WriteTo, file, paper.cx / kTwipsPerPoint, paper.cy / kTwipsPerPoint))
        , canvas(cairo_create(surface))
        , layout(pango_cairo_create_layout(canvas))
    {
        PangoContext* const context = pango_layout_get_context(layout.get());
        // At 72 dots per inch, one point of font size is one unit of the PDF canvas.
        pango_cairo_context_set_resolution(context, kPointsPerInch);
        // Texts are measured for paper, without rounding to the pixels of a screen.
        cairo_font_options_t* const options = cairo_font_options_create();
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
        pango_cairo_context_set_font_options(context, options);
        cairo_font_options_destroy(options);
        // The layout was made before these settings and has to be told that its context is
        // different now.
        pango_layout_context_changed(layout.get());
    }
    ~Drawing()
    {
        Finish();
        unlink(path.c_str());
    }

    bool Finish()
    {
        // Makes a second call harmless, as from the destructor after End. It reports true then, so
        // only the first result tells whether the file is good.
        if (!file)
            return true;
        // The tag around all parts stays open from page to page and has to be closed while the
        // canvas still exists.
        if (hasParts)
            cairo_tag_end(canvas, kAllParts);
        layout.reset();
        cairo_destroy(canvas);
        cairo_surface_finish(surface);
        // Finishing the surface writes the remaining bytes, so errors can be judged only after it.
        const bool isDrawn = cairo_surface_status(surface) == CAIRO_STATUS_SUCCESS && !ferror(file);
        cairo_surface_destroy(surface);
        // fclose stands first, so the file is closed even when drawing failed; it also reports
        // errors of the last buffered bytes.
        return fclose(std::exchange(file, nullptr)) == 0 && isDrawn;
    }

    int Measure(std::u16string_view text, bool height) const
    {
        const std::string utf8 = Utf8FromWide(text);
        // The text stays in the layout afterwards, and TextOut draws it from there.
        pango_layout_set_text(layout.get(), utf8.data(), static_cast<int>(utf8.size()));
        PangoRectangle extents;
        pango_layout_get_extents(layout.get(), nullptr, &extents);
        // Pango counts 1024 units to a point: 10240 units are 10 points, or 200 twips.
        return static_cast<int>((height ? extents.height : extents.width) * kTwipsPerPoint / PANGO_SCALE + 0.5);
    }

    // Null once Finish has run.
    std::FILE* file;
    const std::string path;
    cairo_surface_t* surface;
    cairo_t* canvas;
    std::unique_ptr<PangoLayout, UnrefObject<PangoLayout>> layout;
    bool hasParts = false;      // Document encloses all parts, because readers would not look for them otherwise
    std::vector<int> bookmarks; // the last one of each level
};

PrintDocument::PrintDocument(const Printer& printer, std::u16string_view file)
    : mPrinter(printer)
    , mFile(file)
{
}

// Defined here because Drawing is a complete type only in this file, and its deletion needs that.
PrintDocument::~PrintDocument() = default;

SIZE PrintDocument::PaperSize() const
{
    // A4 is 21000 wide, which gives 11905 twips with the fraction cut off. The product is made in
    // 64 bits so that large papers do not overflow.
    return {static_cast<LONG>(int64_t{mPrinter.paper.cx} * kTwipsPerInch / kHundredthsPerInch),
            static_cast<LONG>(int64_t{mPrinter.paper.cy} * kTwipsPerInch / kHundredthsPerInch)};
}

bool PrintDocument::Start(std::u16string_view title)
{
    mTitle = title;
    const char* const folder = getenv("TMPDIR");
    std::string path = std::string(folder && *folder ? folder : "/tmp") + "/print-XXXXXX";
    // Creates a new file and writes its real name over the X signs in path.
    const int descriptor = mkstemp(path.data());
    std::FILE* const file = descriptor < 0 ? nullptr : fdopen(descriptor, "w");
    if (!file)
        return FailFromErrno();
    mDrawing = std::make_unique<Drawing>(file, path, PaperSize());
    // From version 1.5 on the table of all objects is compressed, and nothing can be added to it.
    if (mArchive.part != 0)
        cairo_pdf_surface_restrict_to_version(mDrawing->surface, CAIRO_PDF_VERSION_1_4);
    cairo_pdf_surface_set_metadata(mDrawing->surface, CAIRO_PDF_METADATA_TITLE, Utf8FromWide(title).c_str());
    return true;
}

void PrintDocument::SetPaperSource(int source)
{
    mSource = source;
}

void PrintDocument::SetCopies(int copies, bool collates)
{
    mCopies = std::max(copies, 1);
    mCollates = collates;
}

bool PrintDocument::EndPage()
{
    // Takes the tray and paper that are set now, so both must be chosen before the page ends. The
    // number of sheets is also the number of finished pages, which AddBookmark relies on.
    mSheets.push_back({mSource, FindPaper()});
    cairo_show_page(mDrawing->canvas);
    return cairo_status(mDrawing->canvas) == CAIRO_STATUS_SUCCESS || Fail(ERROR_DISK_FULL);
}

// The printer's own paper that fits the current page, upright or turned.
SIZE PrintDocument::FindPaper() const
{
    // One millimetre, which absorbs what rounding to twips and back has lost.
    constexpr int kClose = 100;
    // Sorting the sides lets a turned page match an upright paper.
    const auto [width, height] = std::minmax(mPage.cx, mPage.cy);
    const auto IsClose = [](int64_t twips, int64_t length) {
        // A4's 11905 twips come back as 20999, which is 1 away from 21000 and so fits.
        return std::abs(twips * kHundredthsPerInch / kTwipsPerInch - length) <= kClose;
    };
    for (const PrinterPaper& paper : mPrinter.papers) {
        const auto [narrow, high] = std::minmax(paper.size.cx, paper.size.cy);
        // The width is 0 as long as SetPaperSize has not been called; the result is then the empty
        // size, as for a page that fits no paper.
        if (width > 0 && IsClose(width, narrow) && IsClose(height, high))
            return paper.size;
    }
    return {};
}

bool PrintDocument::End()
{
    if (!mDrawing->Finish())
        return Fail(ERROR_DISK_FULL);
    if (!mFile.empty()) {
        // A file that exists stays until all pages are there.
        std::string pages;
        // Archive changes the temporary file first; the target is written only after that has
        // worked and all bytes have been read back.
        return (mArchive.part == 0 || Archive()) &&
               ((ReadRealFile(mDrawing->path, pages) && WriteRealFile(MapPath(mFile), pages)) || FailFromErrno());
    }
    // Pages with the same paper and tray go into one job. With several jobs, each collated copy has to be sent by
    // itself.
    const bool isOneJob = std::ranges::all_of(mSheets, [&](const Sheet& sheet) { return sheet == mSheets[0]; });
    // Three collated copies of a document with two A4 pages and one A3 page run this loop three
    // times, each sending pages 1 to 2 and then page 3 as single copies. In the other cases one
    // round is enough, and the job itself carries the number of copies.
    const bool repeats = mCollates && !isOneJob;
    for (int copy = 0; copy < (repeats ? mCopies : 1); ++copy) {
        for (size_t first = 0; first < mSheets.size();) {
            size_t next = first + 1;
            // Collects neighbours only: sheets of the same kind with another kind between them go
            // into separate jobs, so the page order is kept.
            while (next < mSheets.size() && mSheets[next] == mSheets[first])
                ++next;
            const auto tray = std::ranges::find(mPrinter.trays, mSheets[first].source, &PrinterTray::number);
            // Page numbers start at 1 and include the last page, so the index next, which lies one
            // past the run, is already right as its end.
            if (!SendToPrinter({mPrinter.name, mTitle, mDrawing->path, static_cast<int>(first) + 1,
                                static_cast<int>(next), mSheets[first].source, repeats ? 1 : mCopies, mCollates,
                                mSheets[first].paper, tray == mPrinter.trays.end() ? "" : tray->keyword},
                               mRefusal))
                return false;
            first = next;
        }
    }
    return true;
}

bool PrintDocument::Archive() const
{
    // "r+" opens the file for reading and writing without emptying it. Finish must have closed the
    // first stream before, or its last bytes would be missing.
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(fopen(mDrawing->path.c_str(), "r+be"), fclose);
    if (!file || fseek(file.get(), 0, SEEK_END) != 0)
        return FailFromErrno();
    std::string bytes(static_cast<size_t>(std::max(ftell(file.get()), 0L)), '\0');
    rewind(file.get());
    if (fread(bytes.data(), 1, bytes.size(), file.get()) != bytes.size() || !MakeArchivePdf(bytes, mArchive))
        return Fail(ERROR_INVALID_PARAMETER);
    // Going back to the start is also what stdio demands between reading and writing. The new
    // content is longer than the old, so no old bytes remain behind it.
    rewind(file.get());
    return fwrite(bytes.data(), 1, bytes.size(), file.get()) == bytes.size() || Fail(ERROR_DISK_FULL);
}

void PrintDocument::SetFont(const char* family, int height)
{
    PangoFontDescription* const font = pango_font_description_new();
    pango_font_description_set_family(font, family);
    // The height is in twips: 240 are 12 points, or 12288 Pango units.
    pango_font_description_set_size(font, static_cast<int>(height / kTwipsPerPoint * PANGO_SCALE));
    pango_layout_set_font_description(mDrawing->layout.get(), font);
    pango_font_description_free(font);
}

int PrintDocument::TextWidth(std::u16string_view text) const
{
    return mDrawing->Measure(text, false);
}

int PrintDocument::LineHeight() const
{
    // The logical height belongs to the font rather than to the letter, so one "A" stands for a
    // line of text.
    return mDrawing->Measure(u"A", true);
}

void PrintDocument::TextOut(int x, int y, std::u16string_view text)
{
    // Called for what it leaves behind, the text in the layout; the width is not needed.
    mDrawing->Measure(text, false);
    cairo_move_to(mDrawing->canvas, x / kTwipsPerPoint, y / kTwipsPerPoint);
    pango_cairo_show_layout(mDrawing->canvas, mDrawing->layout.get());
}

void PrintDocument::AddBookmark(std::u16string_view title, int level, int y)
{
    std::vector<int>& parents = mDrawing->bookmarks;
    // Cuts the list down to the parents of the new entry. After entries of levels 0 and 1, another
    // one of level 1 leaves only the first as parent. A level that is too deep, such as 5 after a
    // single 0, goes directly below the last entry, and a negative one counts as 0.
    parents.resize(std::min(parents.size(), static_cast<size_t>(std::max(level, 0))));
    // The current page has not ended yet, so its number is one more than the finished pages.
    const std::string place = "page=" + std::to_string(mSheets.size() + 1) + " pos=[0 " +
                              std::to_string(static_cast<int>(y / kTwipsPerPoint)) + "]";
    parents.push_back(
        cairo_pdf_surface_add_outline(mDrawing->surface, parents.empty() ? CAIRO_PDF_OUTLINE_ROOT : parents.back(),
                                      Utf8FromWide(title).c_str(), place.c_str(), CAIRO_PDF_OUTLINE_FLAG_OPEN));
}

void PrintDocument::AddLink(const RECT& place, std::u16string_view target)
{
    std::string uri;
    for (const char character : Utf8FromWide(target)) {
        switch (character) {
        // The address stands between single quotes in the attributes, so a quote of its own needs
        // a backslash for cairo's parser.
        case '\'': uri += "\\'"; break;
        // Cairo copies the address into the file as it is, where these signs would change or end it.
        case '\\': uri += "%5C"; break;
        case '(': uri += "%28"; break;
        case ')': uri += "%29"; break;
        default: uri += character;
        }
    }
    // Whole points, each followed by a blank that separates it from the next number.
    const auto Points = [](int twips) { return std::to_string(static_cast<int>(twips / kTwipsPerPoint)) + " "; };
    const std::string attributes = "rect=[" + Points(place.left) + Points(place.top) +
                                   Points(place.right - place.left) + Points(place.bottom - place.top) + "] uri='" +
                                   uri + "'";
    // The rectangle gives the place of the link, so nothing has to be drawn between the two tags.
    cairo_tag_begin(mDrawing->canvas, CAIRO_TAG_LINK, attributes.c_str());
    cairo_tag_end(mDrawing->canvas, CAIRO_TAG_LINK);
}

void PrintDocument::SetPaperSize(SIZE size)
{
    // Cairo wants the size before anything is drawn on the page. It also holds for the pages that
    // follow.
    cairo_pdf_surface_set_size(mDrawing->surface, size.cx / kTwipsPerPoint, size.cy / kTwipsPerPoint);
    mPage = size;
}

// --- Pages that are painted -----------------------------------------------------------------------------------------

void PrintDocument::BeginPart(std::string_view kind)
{
    // Works only while Paint runs its callback and does nothing at other times. The part begins
    // with the next text that is drawn.
    if (mTexts)
        mParts.emplace_back(mTexts->texts.size(), kind);
}

void PrintDocument::Paint(const std::function<void(HDC dc, double dotsPerInch)>& paint)
{
    constexpr int kDots = 300;
    const SIZE page = mPage.cx ? mPage : PaperSize();
    // At 300 dots per inch, the 11905 twips of A4 give 2480 dots of width.
    const auto surface = std::make_shared<Surface>(page.cx * kDots / kTwipsPerInch, page.cy * kDots / kTwipsPerInch);
    const PaperTexts paper(*surface);
    const HDC dc = CreateSurfaceDC(surface, {}, Region(surface->Rect()));
    const RECT all = surface->Rect();
    // DrawPictures leaves white rows out, so whatever paint does not touch adds nothing to the
    // PDF.
    FillRect(dc, &all, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
    mParts.clear();
    mTexts = &paper;
    paint(dc, kDots);
    mTexts = nullptr;
    ReleaseSurfaceDC(dc);

    cairo_t* const canvas = mDrawing->canvas;
    cairo_save(canvas);
    // One unit is now one dot of the surface, 0.24 points, so pictures and texts can use their own
    // coordinates.
    cairo_scale(canvas, kPointsPerInch / kDots, kPointsPerInch / kDots);
    if (mDrawing->hasParts)
        cairo_tag_end(canvas, Drawing::kAllParts);
    DrawPictures(canvas, *surface); // inside the parts, pictures would make all others lose their kinds
    // Once a page has had parts, the tag is opened again on later pages too, and Finish closes the
    // last one.
    mDrawing->hasParts = mDrawing->hasParts || !mParts.empty();
    if (mDrawing->hasParts)
        cairo_tag_begin(canvas, Drawing::kAllParts, nullptr);
    for (size_t index = 0, part = 0; index < paper.texts.size();) {
        // With parts starting at texts 0 and 2 and five texts in all, the first round draws texts
        // 0 and 1 in the first part, the second round 2 to 4 in the other. Of several parts with
        // the same start, only the last gets the texts. Because starts up to index are passed
        // over, end lies beyond index and the loop moves on.
        while (part < mParts.size() && mParts[part].first <= index)
            ++part;
        const size_t end = part < mParts.size() ? mParts[part].first : paper.texts.size();
        // Texts before the first part have no kind and are drawn without a tag of their own.
        const char* const kind = part ? mParts[part - 1].second.c_str() : nullptr;
        if (kind)
            cairo_tag_begin(canvas, kind, nullptr);
        for (; index < end; ++index)
            DrawPaperText(canvas, mDrawing->layout.get(), paper.texts[index]);
        if (kind)
            cairo_tag_end(canvas, kind);
    }
    cairo_restore(canvas);
}

} // namespace platform
