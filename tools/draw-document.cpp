// Draws the pages of an RTF or HTML file, each into a PNG file, so that they can be viewed without a display.
#include "graphics/decoders/system_images.h"
#include "platform/draw/bitmap.h"
#include "platform/window/painting.h"
#include "rich_text/html_reader.h"
#include "rich_text/html_writer.h"
#include "rich_text/painter.h"
#include "rich_text/rtf_reader.h"
#include "rich_text/rtf_writer.h"

#include <chrono>
#include <cstdio>
#include <fstream>
#include <iterator>

using namespace client;

// Reads the file, lays it out, writes it again and only then draws, so a file without pages still
// gives the written copy and the times.
int main(int count, char** arguments)
{
    if (count < 3) {
        std::puts("draw-document FILE PICTURES [pages] [dots an inch] [anew]: writes PICTURES-1.png and so on, and the "
                  "file again as PICTURES-written; anew: a page of the web as if all of it had been changed");
        return 1;
    }
    RegisterImageDecoders();
    std::ifstream file(arguments[1], std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    const auto Now = [] {
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
    };

    const double begin = Now();
    C_TextDocument document;
    std::string message;
    // Whatever is not RTF is read as HTML. If reading RTF fails, its message is printed and the
    // work goes on with what the document holds.
    const bool isPage = !IsRtf(bytes);
    if (isPage)
        ReadHtml(bytes, document);
    else if (!ReadRtf(bytes, document, &message))
        std::printf("%s\n", message.c_str());
    const double read = Now();
    C_DocumentLayout layout(document);
    layout.SetView(C_DocumentLayout::View::Pages, 0);
    // The result is not needed here: the call makes the layout happen before the clock is read, so
    // that its time is not counted as that of the pages.
    layout.GetFlow();
    const double laidOut = Now();
    const size_t pages = layout.GetPages().size();
    const double paginated = Now();
    // Any fifth argument does this, whatever its text. It has to come before the writing, which
    // would otherwise still find the source.
    if (count > 5)
        document.source = nullptr;
    // The stream is a temporary, so the file is closed at the end of this statement and the time
    // for writing includes that.
    std::ofstream(std::string(arguments[2]) + "-written", std::ios::binary)
        << (isPage ? WriteHtml(document) : WriteRtf(document));
    std::printf(
        "%zu paragraphs, %zu pages; read in %.1f ms, laid out in %.1f, cut into pages in %.1f, written in %.1f\n",
        document.GetParagraphs().size(), pages, read - begin, laidOut - read, paginated - laidOut, Now() - paginated);

    const size_t wanted = count > 3 ? std::strtoul(arguments[3], nullptr, 10) : 3;
    const double dpi = count > 4 ? std::strtod(arguments[4], nullptr) : 96;
    for (size_t page = 0; page < std::min(pages, wanted); ++page) {
        const S_SectionFormat& section = *layout.GetPages()[page].section;
        // Page sizes are in twips, 1440 to an inch: a width of 12240 at 96 dots an inch gives 816
        // pixels. Fractions are cut off.
        const auto width = static_cast<int>(section.pageWidth * dpi / 1440);
        const auto height = static_cast<int>(section.pageHeight * dpi / 1440);
        // The bitmap takes its colour format from the screen; one made for a new memory DC would
        // be monochrome.
        const HDC screen = GetDC(0);
        const HBITMAP bitmap = CreateCompatibleBitmap(screen, width, height);
        ReleaseDC(0, screen);
        BitmapDC dc(bitmap);
        const RECT all = {0, 0, width, height};
        FillRect(dc.Get(), &all, static_cast<HBRUSH>(GetStockObject(WHITE_BRUSH)));
        {
            // The block ends the painter before the picture is saved.
            S_PaintOptions options;
            C_DocumentPainter painter(dc.Get(), dpi, options);
            painter.PaintPage(layout, page, 0, 0);
        }
        SavePng(bitmap, std::string(arguments[2]) + "-" + std::to_string(page + 1) + ".png");
    }
    return 0;
}
