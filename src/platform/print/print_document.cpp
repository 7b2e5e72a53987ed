#include "platform/print/print_document.h"

#include "platform/system/errors.h"
#include "platform/system/paths.h"
#include "platform/system/text.h"

#include <cairo-pdf.h>
#include <cerrno>
#include <cstdio>
#include <pango/pangocairo.h>
#include <unistd.h>
#include <utility>

namespace platform {

namespace {

constexpr double kTwipsPerPoint = 20, kPointsPerInch = 72;

template <class Object> struct Unref
{
    void operator()(Object* object) const { g_object_unref(object); }
};

cairo_status_t WriteTo(void* file, const unsigned char* bytes, unsigned length)
{
    return fwrite(bytes, 1, length, static_cast<std::FILE*>(file)) == length ? CAIRO_STATUS_SUCCESS
                                                                             : CAIRO_STATUS_WRITE_ERROR;
}

} // namespace

struct PrintDocument::Drawing
{
    Drawing(std::FILE* target, std::string targetPath, SIZE paper)
        : file(target)
        , path(std::move(targetPath))
        , surface(
              cairo_pdf_surface_create_for_stream(WriteTo, file, paper.cx / kTwipsPerPoint, paper.cy / kTwipsPerPoint))
        , canvas(cairo_create(surface))
        , layout(pango_cairo_create_layout(canvas))
    {
        PangoContext* const context = pango_layout_get_context(layout.get());
        pango_cairo_context_set_resolution(context, kPointsPerInch);
        // Widths are those of the paper, not of a screen.
        cairo_font_options_t* const options = cairo_font_options_create();
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
        pango_cairo_context_set_font_options(context, options);
        cairo_font_options_destroy(options);
        pango_layout_context_changed(layout.get());
    }
    ~Drawing()
    {
        Finish();
        if (!isKept)
            unlink(path.c_str());
    }

    bool Finish()
    {
        if (!file)
            return true;
        layout.reset();
        cairo_destroy(canvas);
        cairo_surface_finish(surface);
        const bool isDrawn = cairo_surface_status(surface) == CAIRO_STATUS_SUCCESS;
        cairo_surface_destroy(surface);
        return fclose(std::exchange(file, nullptr)) == 0 && isDrawn;
    }

    int Measure(std::u16string_view text, bool height) const
    {
        const std::string utf8 = Utf8FromWide(text);
        pango_layout_set_text(layout.get(), utf8.data(), static_cast<int>(utf8.size()));
        PangoRectangle extents;
        pango_layout_get_extents(layout.get(), nullptr, &extents);
        return static_cast<int>((height ? extents.height : extents.width) * kTwipsPerPoint / PANGO_SCALE + 0.5);
    }

    std::FILE* file;
    const std::string path;
    cairo_surface_t* surface;
    cairo_t* canvas;
    std::unique_ptr<PangoLayout, Unref<PangoLayout>> layout;
    bool isKept = false;
};

PrintDocument::PrintDocument(const Printer& printer, std::u16string_view file)
    : mPrinter(printer)
    , mFile(file)
{
}

PrintDocument::~PrintDocument() = default;

SIZE PrintDocument::PaperSize() const
{
    constexpr int kTwips = 1440, kPerInch = 2540;
    return {static_cast<LONG>(int64_t{mPrinter.paper.cx} * kTwips / kPerInch),
            static_cast<LONG>(int64_t{mPrinter.paper.cy} * kTwips / kPerInch)};
}

bool PrintDocument::Start(std::u16string_view title)
{
    mTitle = title;
    std::string path = MapPath(mFile);
    std::FILE* file = nullptr;
    if (mFile.empty()) {
        const char* const folder = getenv("TMPDIR");
        path = std::string(folder && *folder ? folder : "/tmp") + "/print-XXXXXX";
        const int descriptor = mkstemp(path.data());
        file = descriptor < 0 ? nullptr : fdopen(descriptor, "w");
    } else {
        file = fopen(path.c_str(), "we");
    }
    if (!file)
        return FailFromErrno();
    mDrawing = std::make_unique<Drawing>(file, path, PaperSize());
    cairo_pdf_surface_set_metadata(mDrawing->surface, CAIRO_PDF_METADATA_TITLE, Utf8FromWide(title).c_str());
    return true;
}

void PrintDocument::SetPaperSource(int source)
{
    mSource = source;
}

bool PrintDocument::EndPage()
{
    mSources.push_back(mSource);
    cairo_show_page(mDrawing->canvas);
    return cairo_status(mDrawing->canvas) == CAIRO_STATUS_SUCCESS || Fail(ERROR_DISK_FULL);
}

bool PrintDocument::End()
{
    if (!mDrawing->Finish())
        return Fail(ERROR_DISK_FULL);
    if (!mFile.empty()) {
        mDrawing->isKept = true;
        return true;
    }
    // Pages from one source go together.
    for (size_t first = 0; first < mSources.size();) {
        size_t next = first + 1;
        while (next < mSources.size() && mSources[next] == mSources[first])
            ++next;
        if (!SendToPrinter({mPrinter.name, mTitle, mDrawing->path, static_cast<int>(first) + 1, static_cast<int>(next),
                            mSources[first]}))
            return false;
        first = next;
    }
    return true;
}

void PrintDocument::SetFont(const char* family, int height)
{
    PangoFontDescription* const font = pango_font_description_new();
    pango_font_description_set_family(font, family);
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
    return mDrawing->Measure(u"A", true);
}

void PrintDocument::TextOut(int x, int y, std::u16string_view text)
{
    mDrawing->Measure(text, false);
    cairo_move_to(mDrawing->canvas, x / kTwipsPerPoint, y / kTwipsPerPoint);
    pango_cairo_show_layout(mDrawing->canvas, mDrawing->layout.get());
}

cairo_t* PrintDocument::Canvas() const
{
    return mDrawing->canvas;
}

} // namespace platform
