/*
 * Paints paragraphs that have been laid out: the frame, the number, and then each line, broken
 * down into stretches of one direction, pieces that look alike, and letters between tabs. Widths
 * come from the layout and not from the device, so that text stands where the layout and the
 * selection expect it; places are turned into pixels only when something is drawn. PaintParagraph
 * sets mParagraph, which PaintLine needs to find the selection. The font and the colour are state
 * of the device, so the methods that draw letters select both beforehand, and FindFont keeps the
 * fonts for later calls.
 */
#include "platform/draw/text.h"
#include "platform/system/letters.h"
#include "rich_text/painter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <span>

namespace client {

namespace {

constexpr COLORREF kMistakeColour = 0x0000FF;
constexpr COLORREF kChangeColour = 0x2020C0; // of changes that are not accepted yet

// Returns the signs in the order in which they are seen from the left. Brackets are exchanged, so that they still open
// towards their text.
std::u16string SignsFromRight(std::u16string_view signs)
{
    // Partners stand side by side at an even and an odd place, so flipping the lowest bit
    // exchanges them: "(" at 0 becomes ")" at 1, and the other way round.
    constexpr std::u16string_view kPairs = u"()[]{}<>\u00AB\u00BB";
    std::u16string seen;
    for (auto sign = signs.rbegin(); sign != signs.rend(); ++sign) {
        const size_t pair = kPairs.find(*sign);
        seen += pair == std::u16string_view::npos ? *sign : kPairs[pair ^ 1];
    }
    return seen;
}

// In text that runs to the left, the point of "1." stands at the left of the number.
std::u16string NumberFromRight(std::u16string_view number)
{
    // Signs are characters of ASCII that are neither letters nor digits.
    const auto IsSign = [](char16_t character) { return character < 0x80 && !IsLetterOrDigit(character); };
    const auto begin = std::ranges::find_if_not(number, IsSign);
    // The search from the back stops at `begin`, so that a number of nothing but signs is not
    // counted twice.
    const auto end = std::find_if_not(number.rbegin(), std::make_reverse_iterator(begin), IsSign).base();
    // The signs at both ends change sides while the middle stays: "(1." becomes ".1)".
    return SignsFromRight({end, number.end()}) + std::u16string(begin, end) + SignsFromRight({number.begin(), begin});
}

// True for underlines that the font cannot draw: double ones, those with a pattern, and those in
// another colour than the letters. DescribeFont leaves the underline out of the font on the same
// condition, so that no line is drawn twice.
bool HasOwnUnderline(const S_CharacterFormat& format)
{
    return format.style & kDoubleUnderlined ||
           (format.style & kUnderlined &&
            (format.underline != UnderlineStyle::Plain || format.underlineColour != kAutomaticColour));
}

} // namespace

void C_DocumentPainter::PaintParagraph(const S_FlowBlock& block, const S_FlowBlock* before, const S_FlowBlock* after,
                                       int32_t x, int32_t y, int32_t from, int32_t to)
{
    // PaintLine uses this to find where the paragraph starts in the document, so it must be set
    // before any line is painted.
    mParagraph = block.first;
    const S_ParagraphLayout& text = *block.text;
    const S_ParagraphFormat& format = *text.paragraph->format;
    if (mOptions.onParagraph)
        mOptions.onParagraph(*text.paragraph);
    // The frame and its background lie below the text.
    if (format.borders || format.shading.GetColour() != kAutomaticColour)
        PaintAroundParagraph(block, before, after, x, y, from);
    for (const S_TextLine& line : text.lines) {
        // Lines follow each other downwards: the first below the strip ends the loop, while those
        // above it are only passed over.
        if (y + line.top >= to)
            break;
        if (y + line.top + line.height <= from)
            continue;
        // The number stands on the baseline of the first line, and is painted only if that line
        // is.
        if (&line == &text.lines.front() && !text.number.empty())
            PaintNumber(text, x, y + line.top + line.ascent);
        PaintLine(text, line, x, y + line.top);
    }
}

// Paints background and borders. Paragraphs with the same borders stand in one frame.
void C_DocumentPainter::PaintAroundParagraph(const S_FlowBlock& block, const S_FlowBlock* before,
                                             const S_FlowBlock* after, int32_t x, int32_t y, int32_t from)
{
    const S_ParagraphLayout& text = *block.text;
    const S_ParagraphFormat& format = *text.paragraph->format;
    const bool joinsAbove = before && ShareFrame(block, *before);
    const bool joinsBelow = after && ShareFrame(block, *after);
    // The frame begins at whichever is further left, the first line or the others: with a left
    // edge of 500 and a first line at -300, that is 200.
    const int32_t left = x + std::min(format.left, format.left + format.first) - format.borders.left.distance;
    // The width is asked for at the upper edge of the strip, or at the top of the text if that
    // lies lower.
    const int32_t right = x + text.GetWidthAt(std::max(from - y, 0)) - format.right + format.borders.right.distance;
    // Where paragraphs share a frame, it covers the whole block with the space around the text, so
    // that no gap shows between them. If the text begins 100 below the top of its block and stands
    // at 1000, the frame starts at 900.
    const int32_t top = joinsAbove ? y - block.textTop : y;
    const int32_t bottom = joinsBelow ? y - block.textTop + block.height : y + text.height;
    if (const COLORREF colour = format.shading.GetColour(); colour != kAutomaticColour)
        Fill(left, top, right, bottom, colour);
    // Inside a common frame, the line between paragraphs takes the place of the upper border. Just
    // one of the two neighbours paints it.
    if (!joinsAbove)
        PaintBorder(format.borders.top, left, top, right, top + BorderWidth(format.borders.top));
    else if (format.between)
        PaintBorder(format.between, left, top, right, top + BorderWidth(format.between));
    if (!joinsBelow)
        PaintBorder(format.borders.bottom, left, bottom - BorderWidth(format.borders.bottom), right, bottom);
    // The borders at the sides lie outside the background, whereas those above and below lie on
    // it.
    PaintBorder(format.borders.left, left - BorderWidth(format.borders.left), top, left, bottom);
    PaintBorder(format.borders.right, right, top, right + BorderWidth(format.borders.right), bottom);
}

void C_DocumentPainter::PaintNumber(const S_ParagraphLayout& text, int32_t x, int32_t baseline)
{
    const S_CharacterFormat& format = *text.numberFormat;
    SelectObject(mDC, FindFont(format));
    // An automatic colour leaves the choice to the options.
    SetTextColor(mDC, format.colour == kAutomaticColour ? mOptions.textColour : format.colour);
    std::u16string number = GetShownText(text.number, format);
    if (text.paragraph->format->rightToLeft)
        number = NumberFromRight(number);
    TextOut(mDC, mX + Pixels(x + text.numberLeft), mY + Pixels(baseline), number.data(),
            static_cast<int>(number.size()));
}

// --- Lines ----------------------------------------------------------------------------------------------------------

void C_DocumentPainter::PaintLine(const S_ParagraphLayout& text, const S_TextLine& line, int32_t x, int32_t y)
{
    S_TextRange selected; // as offsets in the paragraph
    // Selections are places in the body of the document, so other texts show none.
    if (mIsBody && !mOptions.selection.empty()) {
        const TextPlace start = mDocument->GetStart(mParagraph);
        selected = FindSelected(start, start + text.paragraph->GetLength());
        // From places in the document to offsets in the paragraph: with a start of 120, 125 to 130
        // becomes 5 to 10.
        selected = {selected.begin - start, selected.end - start};
    }
    // A layout without stretches runs from left to right throughout, so the line is painted as a
    // single one.
    if (text.stretches.empty())
        PaintStretch(text, line, {line.begin, line.end, line.left}, selected, x, y);
    else
        for (const S_TextStretch& stretch : text.GetStretches(line))
            PaintStretch(text, line, stretch, selected, x, y);
    if (&line == &text.lines.back())
        PaintParagraphEnd(text, selected, x, y);
    // The marks of mistakes come last, so that no background covers them.
    if (mOptions.findMistakes && mIsBody)
        PaintMistakes(text, line, x, y + line.ascent);
}

void C_DocumentPainter::PaintStretch(const S_ParagraphLayout& text, const S_TextLine& line,
                                     const S_TextStretch& stretch, const S_TextRange& selected, int32_t x, int32_t y)
{
    int32_t left = x + stretch.left;
    if (stretch.runsLeft) {
        // The selection is cut to the stretch. If they do not meet, the beginning is not before
        // the end, which PaintLeftwards takes as nothing selected.
        PaintLeftwards(text, line, stretch, left, y, std::max(selected.begin, stretch.begin),
                       std::min(selected.end, stretch.end));
        return;
    }
    const S_Paragraph& paragraph = *text.paragraph;
    // Each piece ends at the end of a run, of the stretch, or where the selection begins or ends.
    // In one run from 0 to 20 with 5 to 10 selected, the pieces are 0 to 5, 5 to 10 and 10 to 20.
    for (int32_t begin = stretch.begin; begin < stretch.end;) {
        int32_t end = std::min(paragraph.runs[paragraph.FindRun(begin)].end, stretch.end);
        const bool isSelected = begin >= selected.begin && begin < selected.end;
        if (begin < selected.begin)
            end = std::min(end, std::max(selected.begin, begin + 1));
        else if (isSelected)
            end = std::min(end, selected.end);
        // The measured width also tells where the next piece begins, so the pieces join without
        // gaps.
        const int32_t right = left + text.GetTextWidth(begin, end);
        PaintPiece(text, line, begin, end, left, right, y, isSelected);
        left = right;
        begin = end;
    }
}

// Paints letters that look alike, or an object.
void C_DocumentPainter::PaintPiece(const S_ParagraphLayout& text, const S_TextLine& line, int32_t begin, int32_t end,
                                   int32_t left, int32_t right, int32_t y, bool isSelected)
{
    const S_CharacterFormat& format = *text.paragraph->GetFormat(begin);
    const int32_t baseline = y + line.ascent;
    // The colour of the selection replaces the background of the format.
    const COLORREF background = isSelected ? mOptions.selectionColour : BackgroundOf(format);
    if (background != kAutomaticColour)
        Fill(left, y, right, y + line.height, background);
    // Objects with a place of their own do not stand in the line and are not painted here. Hidden
    // text gets no letters either, but keeps its background.
    if (format.object && !format.object->place) {
        PaintObject(*format.object, format, left, baseline, right - left);
        if (isSelected && format.object->height > 0)
            FrameSelected(left, baseline - format.object->height, right, baseline);
    } else if (!format.object && !(format.style & kHiddenText)) {
        PaintText(text, line, begin, end, format, left, baseline, isSelected);
    }
    // Comes last, or the background would cover it.
    if (format.border)
        PaintFrame(text, line, begin, end, left, right, baseline);
}

// Shows that the end of a paragraph is selected, and the sign for it.
void C_DocumentPainter::PaintParagraphEnd(const S_ParagraphLayout& text, const S_TextRange& selected, int32_t x,
                                          int32_t y)
{
    // The end of a paragraph has no width in the layout, so this much is shown for it.
    constexpr int32_t kWidth = 80;
    const S_Paragraph& paragraph = *text.paragraph;
    const S_TextLine& line = text.lines.back();
    const bool runsLeft = !text.stretches.empty() && paragraph.format->rightToLeft;
    // The end stands behind the last letter, which is to its left where the paragraph runs to the
    // right-to-left side.
    const int32_t left = x + text.GetX(line, line.end) - (runsLeft ? kWidth : 0);
    // The end counts as selected if the selection reaches the full length of the paragraph.
    if (selected.end == paragraph.GetLength() && !selected.IsEmpty())
        Fill(left, y, left + kWidth, y + line.height, mOptions.selectionColour);
    if (!mOptions.showsMarks || !mIsBody)
        return;
    SelectObject(mDC, FindFont(*paragraph.endFormat));
    SetTextColor(mDC, 0xA08060);
    const char16_t* mark = paragraph.end == ParagraphEnd::Cell ? u"\u00A4" : u"\u00B6";
    TextOut(mDC, mX + Pixels(left), mY + Pixels(y + line.ascent), mark, 1);
}

void C_DocumentPainter::PaintMistakes(const S_ParagraphLayout& text, const S_TextLine& line, int32_t x,
                                      int32_t baseline)
{
    for (const auto& [from, to] : mOptions.findMistakes(*text.paragraph)) {
        // A mistake can reach over several lines; each line paints its own part.
        if (to <= line.begin || from >= line.end)
            continue;
        const auto first = text.GetEdges(line, std::max(from, line.begin));
        // The end is exclusive, so the last letter is the one before it.
        const auto last = text.GetEdges(line, std::min(to, line.end) - 1);
        // In text that runs to the left, the first letter is the one furthest to the right, so the
        // outer edges of both are compared.
        const int32_t begin = mX + Pixels(x + std::min(first.first, last.first));
        const int32_t end = mX + Pixels(x + std::max(first.second, last.second));
        const int32_t top = mY + Pixels(baseline) + 1;
        // The heights 2, 1, 0, 1 repeat every four pixels. They depend on the place on the device
        // and not on the beginning of the word, so the wave keeps its rhythm.
        for (int32_t pixel = begin; pixel < end; ++pixel)
            SetPixelV(mDC, pixel, top + std::abs((pixel & 3) - 2), kMistakeColour);
    }
}

COLORREF C_DocumentPainter::BackgroundOf(const S_CharacterFormat& format) const
{
    // Protected text is marked only if the options have a colour for it; that colour then goes
    // before the text's own background.
    const bool isMarked = format.style & kProtectedText && mOptions.protectedBackground != kAutomaticColour;
    return isMarked ? mOptions.protectedBackground : format.background;
}

// Joined letters keep their shape and place when only some are selected: the whole text is painted again, clipped to
// the selected part.
void C_DocumentPainter::PaintLeftwards(const S_ParagraphLayout& text, const S_TextLine& line,
                                       const S_TextStretch& stretch, int32_t x, int32_t y, int32_t selectedFrom,
                                       int32_t selectedTo)
{
    // The format of the first letter serves for the whole stretch.
    const S_CharacterFormat& format = *text.paragraph->GetFormat(stretch.begin);
    const int32_t right = x + stretch.width;
    if (const COLORREF background = BackgroundOf(format); background != kAutomaticColour)
        Fill(x, y, right, y + line.height, background);
    const std::u16string_view letters =
        std::u16string_view(text.paragraph->text)
            .substr(static_cast<size_t>(stretch.begin), static_cast<size_t>(stretch.end - stretch.begin));
    // Below 0x590 there are no letters of the scripts that run to the left, such as Hebrew and
    // Arabic, from which the device could tell the direction.
    const bool hasOnlySigns = std::ranges::none_of(letters, [](char16_t letter) { return letter >= 0x590; });
    const auto Paint = [&](bool isSelected) {
        if (format.style & kHiddenText)
            return;
        if (hasOnlySigns) // signs alone would be drawn from left to right
            PaintSignsLeftwards(text, stretch, format, x, y + line.ascent, isSelected);
        else
            PaintText(text, line, stretch.begin, stretch.end, format, x, y + line.ascent, isSelected);
    };
    // The whole stretch is first painted as if nothing were selected.
    Paint(false);
    if (selectedFrom >= selectedTo)
        return;
    // Offsets grow from the right edge to the left: with the edge at 1000 and 300 of text before
    // the offset, the place is 700.
    const auto PlaceOf = [&](int32_t offset) { return right - text.GetTextWidth(stretch.begin, offset); };
    // The end of the selection is therefore its left edge.
    const int32_t first = PlaceOf(selectedTo);
    const int32_t last = PlaceOf(selectedFrom);
    // Covers the letters painted before, which the second pass brings back in the colour of the
    // selection.
    Fill(first, y, last, y + line.height, mOptions.selectionColour);
    // The clipping has to be taken back afterwards, or all that is painted later would be cut off
    // too. The font and the colour return with it.
    SaveDC(mDC);
    IntersectClipRect(mDC, mX + Pixels(first), mY + Pixels(y), mX + Pixels(last), mY + Pixels(y + line.height));
    Paint(true);
    RestoreDC(mDC, -1);
}

void C_DocumentPainter::PaintSignsLeftwards(const S_ParagraphLayout& text, const S_TextStretch& stretch,
                                            const S_CharacterFormat& format, int32_t x, int32_t baseline,
                                            bool isSelected)
{
    // The signs are put in their visible order here, so that they can be drawn from left to right.
    const std::u16string signs = SignsFromRight(
        std::u16string_view(text.paragraph->text)
            .substr(static_cast<size_t>(stretch.begin), static_cast<size_t>(stretch.end - stretch.begin)));
    const AdvancesPtr widths = text.GetAdvances();
    std::vector<int> advances;
    int32_t reached = x;
    // Runs from the last sign to the first, so that the widths are in the same order as the
    // exchanged signs.
    for (int32_t place = stretch.end; place-- > stretch.begin;) {
        const int32_t next = reached + (*widths)[static_cast<size_t>(place)];
        // The step is the difference of two converted places and not a converted width, so that
        // errors do not add up: ten letters of 2.4 pixels would end at 20 instead of 24 if each
        // were rounded.
        advances.push_back(Pixels(next) - Pixels(reached));
        reached = next;
    }
    SelectObject(mDC, FindFont(format));
    SetTextColor(mDC, ColourOf(format, isSelected));
    // Raised text is moved up from the baseline by that distance, as everywhere below.
    ExtTextOut(mDC, mX + Pixels(x), mY + Pixels(baseline - MeasureFont(format).raised), 0, nullptr, signs.data(),
               static_cast<UINT>(signs.size()), advances.data());
}

// The text is painted in parts that end with a tab, so that each part begins exactly where the tab leads.
void C_DocumentPainter::PaintText(const S_ParagraphLayout& text, const S_TextLine& line, int32_t begin, int32_t end,
                                  const S_CharacterFormat& format, int32_t x, int32_t baseline, bool isSelected)
{
    const auto letters =
        std::u16string_view(text.paragraph->text).substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin));
    // PaintSmallCapitals calls back with formats that have lost the style for small capitals, so
    // that this branch is not taken again.
    if (std::ranges::any_of(letters, [&](char16_t letter) { return IsLowCapital(letter, format); }))
        return PaintSmallCapitals(text, line, begin, end, format, x, baseline, isSelected);
    const S_Ink ink = {format, MeasureFont(format), ColourOf(format, isSelected), baseline};
    SelectObject(mDC, FindFont(format));
    SetTextColor(mDC, ink.colour);

    // The shown text must have a character for each letter, because the widths below are found by
    // the same index.
    std::u16string shown = GetShownText(letters, format);
    // A soft hyphen, 0xAD, is shown as a real one where the line breaks at it.
    if (end == line.end && !shown.empty() && letters.back() == 0xAD)
        shown.back() = u'-';
    // This hyphen is not in the text at all, so it is painted behind the last letter.
    if (end == line.end && line.hyphenWidth > 0)
        PaintSign(u'-', x + text.GetTextWidth(begin, end), ink);
    const AdvancesPtr advances = text.GetAdvances();
    const auto widths = std::span(*advances).subspan(static_cast<size_t>(begin), letters.size());
    int32_t left = x;
    for (size_t place = 0; place < shown.size();) {
        // Tabs and these control characters are never handed to the device as letters; they only
        // move the place by their width. "ab" and "cd" with a tab between them are painted as
        // letters 0 to 2, the tab at 2, and letters 3 to 5.
        const size_t stop = std::min(shown.find_first_of(u"\t\u000B\u000C\u000E", place), shown.size());
        if (stop > place)
            left = PaintLetters(std::u16string_view(shown).substr(place, stop - place),
                                widths.subspan(place, stop - place), left, ink);
        if (stop < shown.size()) {
            // The stops of tabs are measured from the edge of the text, so the distance within
            // this piece is added to where the piece begins in its line.
            if (shown[stop] == u'\t')
                PaintTab(*text.paragraph->format, left - x + text.GetX(line, begin), left, left + widths[stop], ink);
            left += widths[stop];
        }
        place = stop + 1;
    }
}

// Returns where the letters end.
int32_t C_DocumentPainter::PaintLetters(std::u16string_view letters, std::span<const uint16_t> widths, int32_t x,
                                        const S_Ink& ink)
{
    std::vector<int> advances;
    advances.reserve(letters.size());
    int32_t reached = x;
    for (const uint16_t width : widths) {
        // As above, differences of converted places keep the letters within a pixel of the layout.
        advances.push_back(Pixels(reached + width) - Pixels(reached));
        reached += width;
    }
    // If the typeface gives a shape for these letters, the device spaces them itself, as one step
    // for each character need not fit joined forms.
    const bool isShaped = InUse(ink.font.typeface).Shape(letters) != nullptr;
    ExtTextOut(mDC, mX + Pixels(x), mY + Pixels(ink.baseline - ink.font.raised), 0, nullptr, letters.data(),
               static_cast<UINT>(letters.size()), isShaped ? nullptr : advances.data());
    if (HasOwnUnderline(ink.format)) {
        int32_t wordLeft = x;
        int32_t letterLeft = x;
        for (size_t index = 0; index < letters.size(); ++index) {
            const int32_t next = letterLeft + widths[index];
            // This style leaves blanks without a line: the part up to the blank is underlined, and
            // the next one begins behind it. All other styles get one line over the whole length.
            if (ink.format.underline == UnderlineStyle::Words && letters[index] == u' ') {
                PaintUnderline(ink.format, wordLeft, letterLeft, ink.baseline, ink.colour);
                wordLeft = next;
            }
            letterLeft = next;
        }
        // The last word has no blank behind it, so its line is painted here.
        PaintUnderline(ink.format, wordLeft, reached, ink.baseline, ink.colour);
    }
    // The end according to the layout, even if the device spaced the letters itself.
    return reached;
}

// `place` is the distance of the tab from the edge of the text, from which its stops are measured.
void C_DocumentPainter::PaintTab(const S_ParagraphFormat& paragraph, int32_t place, int32_t left, int32_t right,
                                 const S_Ink& ink)
{
    const int32_t y = mY + Pixels(ink.baseline - ink.font.raised);
    const int whole = Pixels(right) - Pixels(left);
    // Underlines of words skip tabs as they skip blanks.
    if (HasOwnUnderline(ink.format) && ink.format.underline != UnderlineStyle::Words)
        PaintUnderline(ink.format, left, right, ink.baseline, ink.colour);
    else if (StyleOf(ink.format) & (kUnderlined | kStruckOut)) // an underlined tab is a line to write on
        ExtTextOut(mDC, mX + Pixels(left), y, 0, nullptr, u" ", 1, &whole);
    // The first stop behind the tab is the one it leads to, provided that the stops are in order.
    // Bars only draw a line and do not stop a tab.
    const auto tab = std::ranges::find_if(
        paragraph.tabs, [=](const S_TabStop& stop) { return stop.place > place && stop.kind != S_TabStop::Bar; });
    if (tab != paragraph.tabs.end() && tab->leader) {
        // Widths of letters are in thousandths of the size: 250 at a size of 240 gives 60. The
        // lower bound keeps the loop from standing still.
        const int32_t step = std::max(InUse(ink.font.typeface).Width(tab->leader) * ink.font.size / 1000, 20);
        // The dots stand at multiples of the step and not at the beginning of the tab, so that
        // they are in line with those of the lines above and below. With a tab from 130 and a step
        // of 60, the first is at 180. One that would reach over the end is left out.
        for (int32_t dot = (left / step + 1) * step; dot + step <= right; dot += step)
            PaintSign(tab->leader, dot, ink);
    }
    if (mOptions.showsMarks)
        PaintSign(u'\u2192', left + (right - left) / 3, ink);
}

void C_DocumentPainter::PaintSign(char16_t sign, int32_t x, const S_Ink& ink)
{
    TextOut(mDC, mX + Pixels(x), mY + Pixels(ink.baseline - ink.font.raised), &sign, 1);
}

// The first case that applies wins: the selection, then changes, then links, then the colour of
// the format itself.
COLORREF C_DocumentPainter::ColourOf(const S_CharacterFormat& format, bool isSelected) const
{
    if (isSelected)
        return mOptions.selectedTextColour;
    if (format.inserted || format.deleted)
        return kChangeColour;
    if (format.field && !format.field->GetLinkTarget().empty() && mOptions.linkColour != kAutomaticColour)
        return mOptions.linkColour;
    return format.colour == kAutomaticColour ? mOptions.textColour : format.colour;
}

// Paints small capitals: letters of two heights above one underline.
void C_DocumentPainter::PaintSmallCapitals(const S_ParagraphLayout& text, const S_TextLine& line, int32_t begin,
                                           int32_t end, const S_CharacterFormat& format, int32_t x, int32_t baseline,
                                           bool isSelected)
{
    S_CharacterFormat high = format;
    // The underline is taken out of both formats, since it would have another height and thickness
    // below small letters than below large ones.
    high.style = (format.style & ~(kSmallCapitals | kUnderlined | kDoubleUnderlined)) | kCapitals;
    // Cleared for the copies alone; the colour that belongs to it is kept two steps below.
    high.inserted = nullptr;
    S_CharacterFormat low = high;
    low.size = format.size * kLowCapitals / 100;
    // Found from the original format, in which the mark of an insertion is still there. The
    // selection is left to PaintText.
    high.colour = low.colour = ColourOf(format, false);
    const std::u16string& characters = text.paragraph->text;
    const int32_t left = x;
    while (begin < end) {
        // Letters of the same height are painted together: "Word" becomes a high "W" and a low
        // "ORD".
        const bool isLow = IsLowCapital(characters[static_cast<size_t>(begin)], format);
        int32_t next = begin;
        while (next < end && IsLowCapital(characters[static_cast<size_t>(next)], format) == isLow)
            ++next;
        // The width comes from the layout of the real text, so that both heights stand where they
        // were measured.
        const int32_t width = text.GetTextWidth(begin, next);
        PaintText(text, line, begin, next, isLow ? low : high, x, baseline, isSelected);
        x += width;
        begin = next;
    }
    // One line of even thickness below all letters, by the original format.
    if (format.GetSeenStyle() & (kUnderlined | kDoubleUnderlined))
        PaintUnderline(format, left, x, baseline, ColourOf(format, isSelected));
}

// Double lines go first, then waves, then patterns. The numbers of the styles are used as indexes,
// so the order of UnderlineStyle and that of the tables here must change together.
void C_DocumentPainter::PaintUnderline(const S_CharacterFormat& format, int32_t left, int32_t right, int32_t baseline,
                                       COLORREF colour)
{
    // The lengths of lines and gaps, in thicknesses of the line.
    static constexpr std::array<int32_t, 6> kPatterns[] = {{},    {}, {1, 1}, {4, 2}, {4, 2, 1, 2}, {4, 2, 1, 2, 1, 2},
                                                           {8, 3}};
    constexpr int kThickOnes = static_cast<int>(UnderlineStyle::Thick);
    const int32_t size = MeasureFont(format).size;
    int style = static_cast<int>(format.underline);
    const bool isThick = style >= kThickOnes;
    // A twentieth of the size, or a tenth for thick styles: a size of 240 gives 12 or 24. It is
    // never less than 10 or than one pixel.
    const int32_t thick = std::max({size / (isThick ? 10 : 20), 10, static_cast<int32_t>(std::ceil(1 / mScale))});
    const int32_t top = baseline + size / 12;
    if (format.underlineColour != kAutomaticColour)
        colour = format.underlineColour;
    if (format.style & kDoubleUnderlined) {
        Fill(left, top, right, top + thick, colour);
        Fill(left, top + 2 * thick, right, top + 3 * thick, colour);
        return;
    }
    // After this, a thick style differs from the thin one only by the thickness already found. The
    // four thick styles must be the last ones and in this order, or the index would leave the
    // array.
    if (isThick) // the thick styles repeat the patterns of some thin ones
        style = std::array{0, 2, 3, static_cast<int>(UnderlineStyle::Wavy)}[static_cast<size_t>(style - kThickOnes)];
    if (style == static_cast<int>(UnderlineStyle::Wavy) || style == static_cast<int>(UnderlineStyle::DoubleWavy)) {
        PaintWave(left, right, top, thick, colour);
        if (style == static_cast<int>(UnderlineStyle::DoubleWavy))
            PaintWave(left, right, top + 2 * thick, thick, colour);
        return;
    }
    const std::array<int32_t, 6>& pattern = kPatterns[style];
    // Styles without a pattern are one unbroken line.
    if (pattern[0] == 0)
        return Fill(left, top, right, top + thick, colour);
    // Goes through the pairs of line and gap and starts again at a zero or at the end of the
    // array. With a thickness of 12, {4, 2, 1, 2} gives a line of 48, a gap of 24, a dot of 12 and
    // a gap of 24, again and again.
    for (size_t part = 0; left < right; part = part + 2 < pattern.size() && pattern[part + 2] ? part + 2 : 0) {
        Fill(left, top, std::min(left + pattern[part] * thick, right), top + thick, colour);
        left += (pattern[part] + pattern[part + 1]) * thick;
    }
}

void C_DocumentPainter::PaintWave(int32_t left, int32_t right, int32_t top, int32_t thick, COLORREF colour)
{
    // Rounded down here, unlike elsewhere, so that the columns do not leave gaps between them.
    const auto pixel = std::max(static_cast<int32_t>(1 / mScale), 1);
    const int32_t height = std::max(2 * thick, 2 * pixel);
    for (int32_t x = left; x < right; x += pixel) {
        // Falls and rises in a zigzag: with a height of 24, the distance from the top is 24 at x =
        // 0, 0 at 24 and 24 again at 48. It depends on x itself and not on `left`, so that the
        // waves of neighbouring pieces join.
        const int32_t y = top + std::abs(x % (2 * height) - height);
        Fill(x, y, x + pixel, y + thick, colour);
    }
}

// Paints the border around letters. Neighbours with the same border stand in one frame, even if they look different
// otherwise.
void C_DocumentPainter::PaintFrame(const S_ParagraphLayout& text, const S_TextLine& line, int32_t begin, int32_t end,
                                   int32_t left, int32_t right, int32_t baseline)
{
    const S_CharacterFormat& format = *text.paragraph->GetFormat(begin);
    const S_FontMeasures font = MeasureFont(format);
    const int32_t width = BorderWidth(format.border);
    // The frame follows the letters' own font, not the height of the line, and moves up with
    // raised text.
    const int32_t top = baseline - font.ascent - font.raised;
    const int32_t bottom = baseline + font.descent - font.raised;
    PaintBorder(format.border, left, top, right, top + width);
    PaintBorder(format.border, left, bottom - width, right, bottom);
    // Pieces inside a common frame get no line between them. The first test also keeps the search
    // for the letter before from going below the start of the paragraph.
    if (begin == line.begin || text.paragraph->GetFormat(begin - 1)->border != format.border)
        PaintBorder(format.border, left, top, left + width, bottom);
    // The format behind the piece is looked at only if the line goes on there.
    if (end == line.end || text.paragraph->GetFormat(end)->border != format.border)
        PaintBorder(format.border, right - width, top, right, bottom);
}

// --- Fonts ----------------------------------------------------------------------------------------------------------

uint32_t C_DocumentPainter::StyleOf(const S_CharacterFormat& format) const
{
    // A negative style in the options leaves links as their own formats show them.
    if (mOptions.linkStyle < 0 || !format.field || format.field->GetLinkTarget().empty())
        return format.GetSeenStyle();
    constexpr uint32_t kOfLinks = kUnderlined | kBold | kItalic | kStruckOut;
    // The options alone decide whether a link is underlined; bold, italic and struck out are added
    // to what the format has.
    return (format.style & ~uint32_t{kUnderlined}) | (static_cast<uint32_t>(mOptions.linkStyle) & kOfLinks);
}

LOGFONT C_DocumentPainter::DescribeFont(const S_CharacterFormat& format) const
{
    LOGFONT description;
    const S_FontMeasures font = MeasureFont(format);
    // A negative height means the height of the letters without the space above them. Zero would
    // make the device choose a size, hence at least one pixel.
    description.lfHeight = -std::max(Pixels(font.size), 1);
    // Without a width, the device uses the natural one of the typeface, so it is set only for
    // stretched or narrowed letters.
    if (format.scale != 100)
        description.lfWidth = std::max(Pixels(font.letterWidth * format.scale / 100), 1);
    const uint32_t style = StyleOf(format);
    description.lfWeight = style & kBold ? FW_BOLD : FW_NORMAL;
    description.lfItalic = (style & kItalic) != 0;
    // PaintUnderline draws the other kinds.
    description.lfUnderline = (style & kUnderlined) != 0 && !HasOwnUnderline(format);
    description.lfStrikeOut = (style & kStruckOut) != 0;
    // Longer names are cut off, as one place has to remain for the closing zero.
    std::copy_n(format.face.begin(), std::min(format.face.size(), std::size(description.lfFaceName) - 1),
                description.lfFaceName);
    return description;
}

HFONT C_DocumentPainter::FindFont(const S_CharacterFormat& format)
{
    // The key is an address, which a temporary format may share with an earlier one, so the formats are compared as
    // well.
    std::pair<CharacterFormatPtr, GdiObjectOwner>& font = mFonts[&format];
    // A font is made if there is none at this address yet, or if the one there was made for a
    // different format.
    if (!font.second || (font.first && !(*font.first == format))) {
        const LOGFONT description = DescribeFont(format);
        font.second = GdiObjectOwner(CreateFontIndirect(&description));
        // A copy and not the address, because a temporary format, such as those of
        // PaintSmallCapitals, is gone when the next comparison is made.
        font.first = std::make_shared<const S_CharacterFormat>(format);
    }
    // The font still belongs to mFonts, so callers must not delete it.
    return static_cast<HFONT>(font.second.Get());
}

} // namespace client
