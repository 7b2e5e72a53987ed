/*
 * Turns a document, its layout and its painted picture into plain text, so that two states can be
 * compared as strings and a difference can be found by its line. The content goes through the RTF
 * and HTML writers, the layout is asked for places and points in each view, and the picture is
 * painted into a bitmap and reduced to digests. The functions that take an engine change the view
 * of its layout and do not set it back, so a caller who needs a certain view must set it again.
 */
#include "tests/rich_text/describe.h"

#include "tests/dice.h"
#include "tests/outcomes.h"

#include "graphics/gdi/owned.h"
#include "platform/draw/bitmap.h"
#include "platform/system/code_pages.h"
#include "rich_text/html_writer.h"
#include "rich_text/painter.h"
#include "rich_text/rtf_writer.h"

#include <cstdlib>
#include <sstream>

namespace client {

// Shortens each unbroken run of more than 300 characters from kDigits to its first 20 and "...". A
// run of 300 stays whole, one of 301 becomes 23 characters. Data that differs only behind the
// first 20 then looks the same.
std::string WithoutMadePictures(const std::string& text)
{
    constexpr size_t kLongest = 300;
    // Covers hexadecimal digits and the Base64 alphabet, the forms in which RTF and HTML carry
    // picture data.
    constexpr std::string_view kDigits = "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ+/=";
    std::string rest;
    for (size_t place = 0; place < text.size();) {
        size_t end = text.find_first_not_of(kDigits, place);
        end = end == std::string::npos ? text.size() : end;
        if (end - place > kLongest)
            rest += text.substr(place, 20) + "...";
        else
            rest += text.substr(place, end - place);
        if (end < text.size())
            rest += text[end];
        // Steps over the character that ended the run, which was copied above. After the last run
        // this is one more than the size, which ends the loop.
        place = end + 1;
    }
    return rest;
}

// Only the output of the two writers is shortened. The plain text is added afterwards, so long
// words in it stay complete.
std::string DescribeContent(const C_TextDocument& document)
{
    return WithoutMadePictures(WriteRtf(document) + '\n' + WriteHtml(document) + '\n') +
           Utf8FromWide(document.GetText(0, document.GetLength())) + '\n';
}

std::string DescribePlaces(C_RichTextEngine& engine)
{
    using View = C_DocumentLayout::View;
    C_DocumentLayout& layout = engine.GetLayout();
    std::ostringstream text;
    for (const View view : {View::Pages, View::Continuous, View::Window}) {
        layout.SetView(view, 4000, true);
        text << "view " << static_cast<int>(view) << ": " << layout.GetWidth() << ' ' << layout.GetHeight() << ' '
             << layout.GetTableEdge() << ' ' << layout.InWindow(3000).GetHeight() << '\n';
        // The last place is included, because the caret can stand behind the last letter.
        for (TextPlace place = 0; place <= engine.GetLastPlace(); ++place) {
            const C_DocumentLayout::S_Caret caret = layout.GetCaret(place);
            text << caret.x << ' ' << caret.y << ' ' << caret.height << ' ' << caret.width;
            if (place % 8 == 0) { // these differ less from letter to letter
                const auto [left, right] = layout.GetColumn(place);
                const auto [begin, end] = layout.GetLine(place);
                text << " column " << left << ' ' << right << " line " << begin << ' ' << end << " page "
                     << (view == View::Pages ? layout.FindPage(place) : 0);
            }
            if (engine.GetObject(place)) {
                const C_DocumentLayout::S_Caret box = layout.GetObjectBox(place);
                text << " object " << box.x << ' ' << box.y << ' ' << box.width << ' ' << box.height;
            }
            text << '\n';
        }
        // The points begin outside the document and run past its right and lower edges, so places
        // beyond the text are described too. The limits of 20,000 and 12,000 keep the output of
        // large documents short. -1 stands for no object.
        for (int32_t y = -100; y < std::min(layout.GetHeight(), 20'000) + 200; y += 311) {
            for (int32_t x = -100; x < std::min(layout.GetWidth(), 12'000) + 200; x += 733)
                text << layout.FindPlace(x, y) << ' ' << layout.FindPlacedObject(x, y).value_or(-1) << ' ';
            text << '\n';
        }
        for (const int32_t line : {0, 1, 2, 5, 100})
            text << "line " << line << ": " << layout.FindLine(line) << '\n';
    }
    return text.str();
}

std::string DescribePicture(C_RichTextEngine& engine, uint32_t seed)
{
    using View = C_DocumentLayout::View;
    // Every option comes from this seed, in the order of the calls. A call that is added, removed
    // or moved changes the choices after it, and with them the text for the same seed.
    Dice dice(seed);
    C_DocumentLayout& layout = engine.GetLayout();
    S_PaintOptions options;
    options.SetLinkLook(dice.Chance(30));
    options.selectionColour = 0xD07030;
    if (dice.Chance(50)) {
        const TextPlace begin = dice.UpTo(engine.GetLastPlace() + 1);
        options.selection.push_back({begin, begin + dice.UpTo(31)});
        if (dice.Chance(50))
            options.selection.push_back({begin + 40, begin + 50});
    }
    options.showsMarks = dice.Chance(40);
    options.showsGrid = dice.Chance(70);
    if (dice.Chance(30))
        options.protectedBackground = 0xC0FFFF;
    if (dice.Chance(30))
        options.paperBorder = 0x800000;
    if (dice.Chance(30))
        options.findMistakes = [](const S_Paragraph& paragraph) {
            // Marks the second quarter of each paragraph: 8 letters give the range 2 to 4. With
            // fewer than two letters the range is empty.
            const auto length = static_cast<int32_t>(paragraph.text.size());
            return std::vector<std::pair<int32_t, int32_t>>{{length / 4, length / 2}};
        };
    size_t painted = 0;
    // The extra one counts the end of the paragraph, so empty paragraphs are noticed too.
    options.onParagraph = [&](const S_Paragraph& paragraph) { painted += paragraph.text.size() + 1; };
    const auto view = static_cast<View>(dice.UpTo(3));
    layout.ShowHeaders(dice.Chance(50));
    layout.SetDecimalSeparator(dice.Chance(50) ? u'.' : u',');
    layout.SetView(view, dice.Between(2000, 6000), dice.Chance(50));
    const int dots = dice.Between(40, 96);
    // Layout units are 1440 to the inch. A width of 5760 at 96 dots gives 384 + 10 = 394 pixels.
    // The limits of 700 and 900 bound the work for long documents.
    const RECT all{0, 0, std::min(layout.GetWidth() * dots / 1440 + 10, 700),
                   std::min(layout.GetHeight() * dots / 1440 + 10, 900)};
    const PixelBitmap picture(all.right, all.bottom);
    std::fill_n(picture.pixels, all.right * all.bottom, 0xFFFFFF);
    {
        // The inner block ends the drawing context before the pixels are saved and read.
        const BitmapDC dc(picture.Get());
        const int32_t up = dice.Chance(30) ? dice.UpTo(201) : 0; // the document is scrolled
        C_DocumentPainter(dc.Get(), dots, options).Paint(layout, 3, 3 - up, all);
    }
    if (const char* const folder = std::getenv("PICTURES"))
        SavePng(picture.Get(), folder + ("/" + std::to_string(seed)) + ".png");
    // A line for each strip of the picture, so that a failure says where it differs.
    constexpr int32_t kStrip = 50;
    std::string text = std::to_string(painted) + " letters in view\n";
    for (int32_t y = 0; y < all.bottom; y += kStrip) {
        // The last strip may be lower: a picture 130 high has strips at 0, 50 and 100, the last
        // with 30 rows. Without the limit the digest would read past the pixels.
        const auto rows = static_cast<size_t>(std::min(kStrip, all.bottom - y));
        text += std::to_string(y) + ": " +
                DigestOf(picture.pixels + y * all.right, rows * static_cast<size_t>(all.right) * 4) + '\n';
    }
    return text;
}

} // namespace client
