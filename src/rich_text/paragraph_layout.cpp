// Breaks paragraphs into lines.
#include "rich_text/hyphenation.h"
#include "rich_text/layout.h"
#include "rich_text/measures.h"

#include "platform/draw/shaped_text.h"
#include "platform/system/letters.h"

#include <algorithm>
#include <numeric>
#include <tuple>

namespace client {

namespace {

// Breaks one paragraph at a given width into lines, and answers questions about places in them.
// C_LineBreaker measures one advance per UTF-16 unit and then, line by line, finds the end,
// aligns, takes the height and orders stretches of mixed direction, changing the advances of tabs,
// objects and justified blanks as it goes. The finished advances go to a bounded store shared by
// the layouts; GetX, FindOffset and their like read them there, and GetAdvances rebuilds those
// that were dropped. CountLists and CountNotes must fill the context before LayOutParagraph, which
// takes its numbers from it.
constexpr int32_t kNarrowestLine = 200; // the width of a line between large indents

// Lines may break before and behind these characters without a blank. The upper ends are
// exclusive, and the first range stops short of the surrogates.
bool IsIdeograph(char16_t character)
{
    return (character >= 0x2E80 && character < 0xD7A4) || (character >= 0xF900 && character < 0xFB00) ||
           (character >= 0xFF00 && character < 0xFFE0);
}

// True for signs that stay with the character before them.
bool ClosesText(char16_t character)
{
    return std::u16string_view(
               u"!%),.:;?]}\u2019\u201D\u3001\u3002\u300D\u300F\uFF01\uFF09\uFF0C\uFF0E\uFF1A\uFF1B\uFF1F")
               .find(character) != std::u16string_view::npos;
}

// These end a line wherever they stand. The sign belongs to the line it ends, because FindEnd
// returns the place behind it.
bool BreaksLine(char16_t character)
{
    return character == kLineBreak || character == kPageBreak || character == kColumnBreak;
}

// True for Hebrew, Arabic and their neighbours.
bool RunsLeft(char16_t character)
{
    // This only decides whether lines are handed to OrderStretches at all; the direction of each
    // letter comes from the shaped text there.
    return character >= 0x590 && (character < 0x900 || (character >= 0xFB1D && character < 0xFE00) ||
                                  (character >= 0xFE70 && character < 0xFEFF));
}

// Measures the letters. The layout says how wide objects are.
std::vector<int32_t> MeasureLetters(const S_Paragraph& paragraph)
{
    // One entry for each UTF-16 unit, zero at first. Objects keep their zero here, so the caller
    // has to fill in their widths afterwards.
    std::vector<int32_t> advances(paragraph.text.size());
    int32_t begin = 0;
    for (const S_TextRun& run : paragraph.runs) {
        if (!run.format->object)
            MeasureAdvances(std::u16string_view(paragraph.text)
                                .substr(static_cast<size_t>(begin), static_cast<size_t>(run.end - begin)),
                            *run.format, MeasureFont(*run.format), advances.data() + begin);
        // A run states only its end, so its beginning is the end of the one before. The runs must
        // therefore be in order and without holes.
        begin = run.end;
    }
    return advances;
}

// Returns the end of the last letter of a line that is seen, without the blanks behind it.
int32_t FindSeenEnd(const std::u16string& text, const S_TextLine& line)
{
    // Everything up to the blank counts as unseen, line breaks included, but a tab keeps its place
    // because its width positions text. A line of nothing but blanks gives its own beginning.
    int32_t last = line.end;
    while (last > line.begin && text[static_cast<size_t>(last) - 1] <= u' ' &&
           text[static_cast<size_t>(last) - 1] != u'\t')
        --last;
    return last;
}

// Shares the room among the blanks behind the last tab. Returns what is left when there are none.
int32_t WidenBlanks(const std::u16string& text, std::vector<int32_t>& advances, int32_t begin, int32_t end,
                    int32_t room)
{
    // Blanks before a tab stay as they are: widening them would push the tab away from the stop
    // for which its width was worked out.
    int32_t from = end;
    while (from > begin && text[static_cast<size_t>(from) - 1] != u'\t')
        --from;
    auto gaps = static_cast<int32_t>(std::count(text.begin() + from, text.begin() + end, u' '));
    for (int32_t place = from; place < end && gaps > 0; ++place) {
        if (text[static_cast<size_t>(place)] != u' ')
            continue;
        // Dividing what is left by the blanks that are left loses nothing to rounding. Room of 10
        // for three blanks gives 3, then 7 / 2 = 3, then 4, and the function returns 0.
        const int32_t share = room / gaps--;
        advances[static_cast<size_t>(place)] += share;
        room -= share;
    }
    return room;
}

// Advances are kept in 16 bits to save memory. Values outside the range are clamped and do not
// wrap, so 70000 becomes 65535.
AdvancesPtr Shorten(const std::vector<int32_t>& advances)
{
    Advances result(advances.size());
    std::ranges::transform(advances, result.begin(),
                           [](int32_t advance) { return static_cast<uint16_t>(std::clamp(advance, 0, 65535)); });
    return std::make_shared<const Advances>(std::move(result));
}

// Serves for one Run over one paragraph and keeps references to the context and the layout, which
// must outlive it. Horizontal places count from the side where lines begin, so the same code
// serves both directions; Run and PlaceNumber mirror the results for paragraphs that run from
// right to left.
class C_LineBreaker
{
public:
    // The layout must already hold its paragraph, width and gaps. Members are initialised in the
    // order of their declaration, and mFormat, mText and mAdvances all read mParagraph, so it has
    // to stay declared before them.
    C_LineBreaker(const S_LayoutContext& context, S_ParagraphLayout& layout)
        : mContext(context)
        , mLayout(layout)
        , mParagraph(*layout.paragraph)
        , mFormat(*mParagraph.format)
        , mText(mParagraph.text)
        , mAdvances(MeasureLetters(mParagraph))
        , mGaps(layout.gaps)
    {
        if (!mFormat.rightToLeft)
            return;
        // Left and right change places so that left stays the smaller one: at a width of 9000, a
        // gap from 1000 to 3000 becomes 6000 to 8000. The layout's own gaps stay unmirrored, as
        // GetWidthAt and the comparison in LayOutParagraph need them.
        for (S_Gap& gap : mGaps)
            gap = {mLayout.width - gap.right, gap.top, mLayout.width - gap.left, gap.bottom, gap.endsColumn};
    }

    void Run(const std::u16string& number, const S_ListLevel* level)
    {
        // Has to come before the first FindEnd, which would otherwise see objects without any
        // width.
        MeasureObjects();
        const int32_t firstLeft = PlaceNumber(number, level);
        int32_t top = mFormat.borders.top.GetRoom();
        int32_t place = 0;
        const bool runsLeft = std::ranges::any_of(mText, RunsLeft);
        // Runs at least once, so an empty paragraph has a line as well. Text that ends with a
        // break gets an empty line behind it: with one letter and a break, the first line is 0 to
        // 2, then comes 2 to 2, and as that one does not begin before 2, the loop ends.
        do {
            S_TextLine line;
            line.begin = place;
            line.left = place == 0 ? firstLeft : mFormat.left;
            // Indents that together exceed the width would leave no room or a negative one, so the
            // line keeps a least width and may reach beyond the right indent.
            int32_t right = std::max(mLayout.width - mFormat.right, line.left + kNarrowestLine);
            if (!mGaps.empty())
                StepAside(place, top, line.left, right);
            place = FindEnd(line, right);
            line.end = place;
            // Taken after StepAside, which has already moved the number by its own shift. The
            // difference measured below is therefore that of the alignment alone.
            const int32_t begin = line.left;
            Align(line, right);
            if (line.begin == 0) // the number moves with its text
                mLayout.numberLeft += mFormat.rightToLeft ? begin - line.left : line.left - begin;
            if (mFormat.rightToLeft) // so far it counted from the right, where the line begins
                line.left = mLayout.width - line.left - line.width;
            FindHeight(line);
            if (runsLeft)
                OrderStretches(line);
            line.top = top;
            top += line.height;
            // The space before the paragraph stands below its leading breaks, between them and the
            // first text. The first test keeps an empty line from matching a count of zero.
            if (line.end > line.begin && line.end == mParagraph.CountFirstBreaks())
                top += mFormat.before;
            mLayout.lines.push_back(line);
        } while (place < Length() ||
                 (place > 0 && place == Length() && BreaksLine(mText[static_cast<size_t>(place) - 1]) &&
                  mLayout.lines.back().begin < place));
        mLayout.height = top + mFormat.borders.bottom.GetRoom();
        mLayout.lines.shrink_to_fit();
        // Tab widths depend on where the tab stood in its line, so GetAdvances can't get them from
        // the font. They are final only now that all lines are done.
        for (size_t tab = mText.find(u'\t'); tab != std::u16string::npos; tab = mText.find(u'\t', tab + 1))
            mLayout.ownWidths.emplace_back(static_cast<int32_t>(tab), mAdvances[tab]);
        mLayout.advancesNumber = mLayout.lastAdvances->Keep(Shorten(mAdvances));
    }

private:
    int32_t Length() const { return static_cast<int32_t>(mText.size()); }

    // Moves a line to the wider side of an object that stands there, or below it.
    void StepAside(int32_t place, int32_t& top, int32_t& left, int32_t& right)
    {
        constexpr int32_t kWorthwhile = 1000;
        // The line's real height is unknown until its end is found, so the letters at its
        // beginning stand in for it when gaps are compared.
        const S_FontMeasures font = MeasureFont(*mParagraph.GetFormat(place));
        const int32_t height = font.ascent + font.descent;
        const std::pair usual(left, right);
        // A list's number needs room, too, and the lines behind it stay below each other.
        const int32_t numberRoom = mLayout.number.empty() ? 0 : std::max(left - mNumberBegin, 0);
        for (size_t index = 0; index < mGaps.size(); ++index) {
            const S_Gap& gap = mGaps[index];
            // The places are mirrored here, so the edge of the column lies on the side where lines
            // begin and moves the left limit instead of the right one.
            if (gap.endsColumn && mFormat.rightToLeft) {
                if (gap.top <= top && top < gap.bottom)
                    left = std::max(left, gap.right + mFormat.left);
                continue;
            }
            if (gap.endsColumn) {
                if (gap.top <= top && top < gap.bottom)
                    right = std::max(std::min(right, gap.left - mFormat.right), left + kNarrowestLine);
                continue;
            }
            // Skips gaps that the line does not touch in height or in width. The number stands in
            // front of `left`, so the room it takes is compared as well.
            if (gap.top >= top + height || gap.bottom <= top || gap.left >= right || gap.right <= left - numberRoom)
                continue;
            // With edges at 0 and 9000 and a gap from 3000 to 5000, there is room for 3000 before
            // it and 4000 behind it, so the line begins at 5000. When both are equal, the line
            // stays before the gap.
            const int32_t before = gap.left - left;
            const int32_t behind = right - gap.right - numberRoom;
            if (std::max(before, behind) < kWorthwhile) {
                top = gap.bottom;
                std::tie(left, right) = usual;
                // The increment of the loop wraps this to 0. It can't go on forever: a gap that
                // ends at or above `top` is skipped, so each restart moves the line further down,
                // past at least one gap.
                index = static_cast<size_t>(-1); // the line has moved, so all gaps are compared again
            } else if (before >= behind) {
                right = gap.left;
            } else {
                left = gap.right + numberRoom;
            }
        }
        // The first line takes its number along. In a paragraph from right to left, numberLeft is
        // already a real place on the left-based scale, so the same shift counts with the opposite
        // sign.
        if (place == 0)
            mLayout.numberLeft += mFormat.rightToLeft ? usual.first - left : left - usual.first;
    }

    void MeasureObjects()
    {
        int32_t begin = 0;
        for (const S_TextRun& run : mParagraph.runs) {
            // Objects with a place of their own keep an advance of zero, so the text flows as if
            // they were not in it.
            if (run.format->object && run.format->object->place) {
                mLayout.hasPlacedObjects = true;
            } else if (run.format->object) {
                // Remembered because LayOutParagraph must not reuse such a layout when the notes
                // are counted anew.
                mLayout.hasNotes |= run.format->object->kind == S_TextObject::Footnote;
                const std::u16string shown = mContext.GetObjectText(*run.format->object);
                std::vector<int32_t> widths(shown.size());
                MeasureAdvances(shown, *run.format, MeasureFont(*run.format), widths.data());
                // Objects shown as text, such as page numbers, are as wide as that text in the
                // run's format; an empty text means a picture or shape with a width of its own.
                // Both are cut to the layout's width, so that one always fits into a line of its
                // own when there are no indents.
                const int32_t wanted =
                    shown.empty() ? run.format->object->width : std::accumulate(widths.begin(), widths.end(), 0);
                const int32_t width = std::min(wanted, std::max(mLayout.width, kNarrowestLine));
                for (int32_t place = begin; place < run.end; ++place) {
                    mAdvances[static_cast<size_t>(place)] = width;
                    mLayout.ownWidths.emplace_back(place, width);
                }
            }
            begin = run.end;
        }
    }

    // Places a list's number. Returns where the text behind it begins.
    int32_t PlaceNumber(const std::u16string& number, const S_ListLevel* level)
    {
        const int32_t begin = mFormat.left + mFormat.first;
        if (number.empty())
            return begin;
        // The number looks like the first character of the paragraph, but must not count as an
        // object, field or tracked change, nor take over its underlines. What the level states
        // then replaces face, size and colour, while its style bits are added.
        S_CharacterFormat look = *mParagraph.GetFormat(0);
        look.object = nullptr;
        look.field = nullptr;
        look.inserted = look.deleted = nullptr;
        look.style &= ~(kUnderlined | kDoubleUnderlined | kStruckOut | kProtectedText);
        if (level) {
            look.face = level->face.empty() ? look.face : level->face;
            look.size = level->size ? level->size : look.size;
            look.colour = level->colour == kAutomaticColour ? look.colour : level->colour;
            look.style |= level->style;
        }
        std::vector<int32_t> widths(number.size());
        MeasureAdvances(number, look, MeasureFont(look), widths.data());
        mLayout.number = number;
        mLayout.numberFormat = std::make_shared<const S_CharacterFormat>(look);
        const int32_t width = std::accumulate(widths.begin(), widths.end(), 0);
        // Alignment 0, 1 or 2 puts none, half or all of the number in front of its place: 0, 150
        // or 300 for a width of 300.
        const int32_t inFront = level ? width * level->alignment / 2 : 0; // half of a centred number, or all of it
        // Keeps the number from sticking out beyond the edge, unless the indent itself does. A
        // beginning at 100 with 300 in front gives 0 and not -200; a beginning at -50 stays at
        // -50.
        mLayout.numberLeft = std::max(begin - inFront, std::min(begin, 0));
        // StepAside needs the place as counted from the side where lines begin, so it is kept
        // before the mirroring below.
        mNumberBegin = mLayout.numberLeft;
        const int32_t end = mLayout.numberLeft + width;
        if (mFormat.rightToLeft)
            mLayout.numberLeft = mLayout.width - end;
        if (level && level->follow == S_ListLevel::Nothing)
            return end;
        if (level && level->follow == S_ListLevel::Space)
            return end + look.size / 4;
        return NextTab(end).place;
    }

    // Returns the first stop strictly beyond x, in the order of the format's list. In a hanging
    // paragraph, stops behind the left indent wait until x has reached it: with the indent at 720,
    // x at 500 and a stop at 1440, the result is 720.
    S_TabStop NextTab(int32_t x) const
    {
        for (const S_TabStop& tab : mFormat.tabs) {
            if (tab.place > x && tab.kind != S_TabStop::Bar &&
                (mFormat.first >= 0 || mFormat.left <= x || tab.place <= mFormat.left))
                return tab;
        }
        if (mFormat.first < 0 && mFormat.left > x) // the edge of the hanging lines is a stop as well
            return {mFormat.left};
        const int32_t step = mContext.document->defaultTab;
        // Default stops are multiples of the step, which must not be zero. With a step of 720, x
        // at 1000 gives 1440, and so does x at 720, as a tab always moves on; a negative x counts
        // as 0.
        return {(std::max(x, 0) / step + 1) * step};
    }

    // Returns the advance of the tab at `place` when it begins at x. For stops other than left
    // ones it looks ahead at the text behind the tab, whose objects must have their widths by
    // then.
    int32_t TabWidth(int32_t place, int32_t x, int32_t right) const
    {
        const S_TabStop tab = NextTab(x);
        if (tab.kind == S_TabStop::Left || tab.kind == S_TabStop::Bar) {
            // A stop beyond the edge ends the line, as the dots in a list of prices do.
            const bool isOwn = std::ranges::find(mFormat.tabs, tab.place, &S_TabStop::place) != mFormat.tabs.end();
            // With x at 8700 and the edge at 9000, an own stop at 9500 gives 300, and the tab
            // still fits. A default stop at 9360 gives 660, which is too much, so FindEnd moves
            // the tab to the next line.
            return (isOwn ? std::min(tab.place, std::max(x, right)) : tab.place) - x;
        }
        int32_t width = 0;
        for (int32_t next = place + 1; next < Length() && mText[static_cast<size_t>(next)] != u'\t' &&
                                       !BreaksLine(mText[static_cast<size_t>(next)]);
             ++next) {
            const char16_t character = mText[static_cast<size_t>(next)];
            // Only the digits before the separator count, which puts the separator itself at the
            // stop.
            if (tab.kind == S_TabStop::Decimal && character == mContext.decimalSeparator)
                break;
            width += mAdvances[static_cast<size_t>(next)];
        }
        const int32_t begin = tab.kind == S_TabStop::Centre ? tab.place - width / 2 : tab.place - width;
        // The text behind the tab may neither overlap what is before it nor be pushed over the
        // edge. For a right stop at 5000, x at 2000 and text 1200 wide, the text begins at 3800
        // and the tab takes 1800. The inner maximum keeps the upper limit from falling below the
        // lower one, which std::clamp requires.
        return std::clamp(begin, x, std::max(x, right - width)) - x;
    }

    // Returns the place behind the line's last character, blanks and break included. On the way it
    // sets the advances of tabs, and through DivideWord the line's hyphenWidth, so it has to run
    // before Align.
    int32_t FindEnd(S_TextLine& line, int32_t right)
    {
        int32_t x = line.left;
        int32_t lastBreak = -1;
        for (int32_t place = line.begin; place < Length(); ++place) {
            const char16_t character = mText[static_cast<size_t>(place)];
            int32_t& advance = mAdvances[static_cast<size_t>(place)];
            if (BreaksLine(character)) {
                mLayout.hasBreaks |= character != kLineBreak;
                return place + 1;
            }
            if (character == u'\t')
                advance = TabWidth(place, x, right);
            if (character == u' ') { // blanks may stand beyond the line's end
                x += advance;
                lastBreak = place + 1;
                continue;
            }
            const bool isWide = IsIdeograph(character) || character == kObjectCharacter;
            if (isWide && place > line.begin && !ClosesText(character))
                lastBreak = place;
            // A line takes its first character even if that is too wide; otherwise Run would never
            // get on. Characters without width, such as accents, don't start an overflow and stay
            // with their letter.
            if (x + advance > right && advance > 0 && place > line.begin) {
                // A hyphen is tried first, as it fills the line better than the last break. The
                // search starts at that break, so only the word that overflows is divided.
                if (const int32_t division = DivideWord(line, std::max(lastBreak, line.begin), place, x, right))
                    return division;
                // The tab begins the next line, where its width is worked out again from the new
                // place.
                if (character == u'\t')
                    return place;
                return lastBreak > line.begin ? lastBreak : WholeCharacter(place, line.begin);
            }
            x += advance;
            // A closing sign must not begin a line, so there is no break between an ideograph or
            // object and such a sign.
            const bool mayEndLine =
                isWide && (place + 1 == Length() || !ClosesText(mText[static_cast<size_t>(place) + 1]));
            if (character == u'\t' || character == u'-' || character == 0x2010 || character == 0x2013 ||
                character == 0x200B || character == 0xAD || mayEndLine)
                lastBreak = place + 1;
        }
        return Length();
    }

    // Returns the place behind which a hyphen still fits; 0 when there is none. The text from `from` to `place` ends at
    // `x`.
    int32_t DivideWord(S_TextLine& line, int32_t from, int32_t place, int32_t x, int32_t right) const
    {
        if (!mContext.hyphenator || !mParagraph.format->dividesWords)
            return 0;
        const auto IsLetterAt = [this](int32_t at) { return IsLetter(mText[static_cast<size_t>(at)]); };
        // The hyphenator gets the whole word, including the part beyond the edge, because its
        // divisions are offsets in that word.
        int32_t begin = place;
        while (begin > from && IsLetterAt(begin - 1))
            --begin;
        int32_t end = place;
        while (end < Length() && IsLetterAt(end))
            ++end;
        const std::vector<int32_t> divisions = mContext.hyphenator->Divide(
            std::u16string_view(mText).substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin)));
        // Goes from the last division to the first, so the first one that fits leaves the most
        // text on the line. Divisions behind `place` lie in text that has already overflowed.
        for (auto division = divisions.rbegin(); division != divisions.rend(); ++division) {
            const int32_t behind = begin + *division;
            if (behind > place)
                continue;
            const S_CharacterFormat& format = *mParagraph.GetFormat(behind - 1);
            int32_t hyphen = 0;
            MeasureAdvances(u"-", format, MeasureFont(format), &hyphen);
            // Taking off the letters between the division and `place` gives the line's end at the
            // division. With x at 8900, a tail of 300 and a hyphen of 100, the line ends at 8700
            // and fits an edge of 9000.
            const int32_t tail = std::accumulate(mAdvances.begin() + behind, mAdvances.begin() + place, 0);
            if (x - tail + hyphen > right)
                continue;
            line.hyphenWidth = hyphen;
            return behind;
        }
        return 0;
    }

    // Moves a break so that it stands neither between the halves of a character nor before its accents.
    int32_t WholeCharacter(int32_t place, int32_t begin) const
    {
        int32_t whole = place;
        while (whole > begin + 1 && mAdvances[static_cast<size_t>(whole)] == 0)
            --whole;
        return whole;
    }

    void Align(S_TextLine& line, int32_t right)
    {
        const int32_t last = FindSeenEnd(mText, line);
        const auto begin = mAdvances.begin() + line.begin;
        // The sum starts with the hyphen, which has no character in the text. Blanks at the end
        // are left out, so that they don't disturb centred or right-aligned lines.
        line.width = std::accumulate(begin, mAdvances.begin() + last, line.hyphenWidth);
        const int32_t room = right - line.left - line.width;
        // The last line, and one that ends with a break, are not stretched. In an empty paragraph
        // the first test is true, so the text is not read before its beginning.
        const bool isLast = line.end == Length() || BreaksLine(mText[static_cast<size_t>(line.end) - 1]);
        // Places count from where lines begin, so the alignment to that side needs no shift, and
        // the opposite one takes all the room. A line that is too wide has negative room and is
        // not moved.
        const TextAlignment usual = mFormat.rightToLeft ? TextAlignment::Right : TextAlignment::Left;
        switch (mFormat.alignment) {
        case TextAlignment::Left:
        case TextAlignment::Right: line.left += mFormat.alignment == usual ? 0 : std::max(room, 0); break;
        case TextAlignment::Centre: line.left += std::max(room, 0) / 2; break;
        case TextAlignment::Justified:
            // WidenBlanks returns what it could not share: 0 brings the line up to the edge, and
            // the whole room, when there are no blanks, leaves its width as it was.
            if (!isLast && room > 0)
                line.width += room - WidenBlanks(mText, mAdvances, line.begin, last, room);
            break;
        }
    }

    // The typeface knows in which order letters of several scripts are seen.
    void OrderStretches(S_TextLine& line)
    {
        constexpr char16_t kRunsRight = 0x200E, kRunsLeft = 0x200F;
        int32_t last = line.end; // blanks at the end of the line are not ordered
        while (last > line.begin && mText[static_cast<size_t>(last) - 1] <= u' ')
            --last;
        // The direction mark in front makes the paragraph's direction govern the line even when
        // its first letter runs the other way. It also shifts all places in the shaped text by
        // one, which PlaceOf allows for.
        const std::u16string text =
            (mFormat.rightToLeft ? kRunsLeft : kRunsRight) +
            mText.substr(static_cast<size_t>(line.begin), static_cast<size_t>(last - line.begin));
        // The whole line is shaped with the typeface of its first character. That suffices because
        // only order and direction are taken from the result, not widths.
        const auto shaped = InUse(MeasureFont(*mParagraph.GetFormat(line.begin)).typeface).Shape(text);
        if (!shaped || last == line.begin)
            return;
        const auto PlaceOf = [&](int32_t place) {
            return shaped->Places()[static_cast<size_t>(place - line.begin) + 1];
        };
        const auto IsAlone = [&](int32_t place) {
            const char16_t character = mText[static_cast<size_t>(place)];
            return character == u'\t' || character == kObjectCharacter;
        };
        std::vector<std::pair<int32_t, S_TextStretch>> found; // with the places where they are seen
        for (int32_t place = line.begin; place < last; ++place) {
            const auto seen = PlaceOf(place);
            const bool runsLeft = seen.runsLeft && !IsAlone(place);
            // A stretch has one direction and one format, and a tab or object is a stretch by
            // itself. The test for an empty list comes first, so the places before the line are
            // never read.
            const bool isNew = found.empty() || runsLeft != found.back().second.runsLeft || IsAlone(place) ||
                               IsAlone(place - 1) || mParagraph.GetFormat(place) != mParagraph.GetFormat(place - 1);
            if (isNew)
                found.push_back({seen.left, {place, place, 0, 0, runsLeft}});
            found.back().first = std::min(found.back().first, seen.left);
            found.back().second.end = place + 1;
            found.back().second.width += mAdvances[static_cast<size_t>(place)];
        }
        // Sorts by where stretches are seen. From here they are set side by side with the measured
        // advances, since the shaped places don't know tabs, objects or widened blanks.
        std::ranges::stable_sort(found, {}, [](const auto& entry) { return entry.first; });
        int32_t left = line.left;
        for (auto& [seen, stretch] : found) {
            stretch.left = left;
            left += stretch.width;
            mLayout.stretches.push_back(stretch);
        }
        // The blanks at the end get their own stretch outside the line's width, behind it in the
        // paragraph's direction, so the caret has a place there too.
        if (last < line.end) {
            const int32_t width = std::accumulate(mAdvances.begin() + last, mAdvances.begin() + line.end, 0);
            mLayout.stretches.push_back(
                {last, line.end, mFormat.rightToLeft ? line.left - width : left, width, mFormat.rightToLeft});
        }
    }

    void FindHeight(S_TextLine& line)
    {
        int32_t descent = 0;
        int32_t letterAscent = 0; // without pictures
        int32_t letterDescent = 0;
        const auto Include = [&](const S_CharacterFormat& format) {
            const S_FontMeasures font = MeasureFont(format);
            const bool isTextObject = format.object && !mContext.GetObjectText(*format.object).empty();
            letterAscent = std::max(letterAscent, font.ascent + font.raised);
            letterDescent = std::max(letterDescent, font.descent - font.raised);
            // A picture or shape reaches below the baseline by its depth and takes the rest of its
            // height above. Placed objects and those shown as text count like letters.
            if (format.object && !isTextObject && !format.object->place) {
                const int32_t depth = format.object->GetDepth(font.ascent) - font.raised;
                line.ascent = std::max(line.ascent, format.object->height - depth);
                descent = std::max(descent, depth);
                return;
            }
            line.ascent = std::max(line.ascent, font.ascent + font.raised);
            descent = std::max(descent, font.descent - font.raised);
        };
        const CharacterFormatPtr* last = nullptr;
        for (size_t run = mParagraph.FindRun(line.begin); run < mParagraph.runs.size(); ++run) {
            if (run > 0 && mParagraph.runs[run - 1].end >= line.end)
                break;
            if (!last || *last != mParagraph.runs[run].format)
                Include(*mParagraph.runs[run].format);
            last = &mParagraph.runs[run].format;
        }
        // A line without characters still needs a height, which the format of the paragraph's end
        // gives.
        if (!last || line.begin == line.end)
            Include(*mParagraph.endFormat);
        if (line.begin == 0 && mLayout.numberFormat && mLayout.numberFormat->size > mParagraph.GetFormat(0)->size)
            Include(*mLayout.numberFormat);
        line.height = line.ascent + descent;
        int32_t wanted = line.height;
        // The multiple counts in 240ths and applies to the letters alone. With letters 300 high
        // and a multiple of 360, a line made 2000 high by a picture grows by 150 to 2150.
        // Otherwise a positive lineHeight is a minimum, and a negative one is the exact height,
        // even if the letters are taller.
        if (const int64_t letters = letterAscent + letterDescent; mFormat.lineMultiple > 0)
            wanted += static_cast<int32_t>(letters * mFormat.lineMultiple / 240 - letters);
        else if (mFormat.lineHeight > 0)
            wanted = std::max(line.height, mFormat.lineHeight);
        else if (mFormat.lineHeight < 0)
            wanted = -mFormat.lineHeight;
        line.ascent += wanted - line.height; // extra room stands above the text
        line.height = wanted;
    }

    const S_LayoutContext& mContext;
    S_ParagraphLayout& mLayout;
    const S_Paragraph& mParagraph;
    const S_ParagraphFormat& mFormat;
    const std::u16string& mText;
    // Holds the fonts' widths at first; MeasureObjects, FindEnd and WidenBlanks overwrite or widen
    // entries, so the order of these steps matters.
    std::vector<int32_t> mAdvances;
    std::vector<S_Gap> mGaps; // measured from the side where lines begin
    int32_t mNumberBegin = 0; // measured from there, too
};

} // namespace

AdvancesPtr C_LastAdvances::Find(uint64_t number) const
{
    // For a number that was already dropped, the unsigned subtraction wraps to a huge index, which
    // fails the test below. The caller then gets null and has to measure again.
    const uint64_t index = number - mFirst;
    return index < mKept.size() ? mKept[static_cast<size_t>(index)] : nullptr;
}

uint64_t C_LastAdvances::Keep(AdvancesPtr advances)
{
    constexpr size_t kMost = 50'000; // in characters, which is the text of some pages
    constexpr size_t kOfEach = 50;   // added for each paragraph, as even an empty one takes room
    const auto SizeOf = [](const AdvancesPtr& kept) { return kept->size() + kOfEach; };
    // The size is taken before the pointer is moved away.
    mSize += SizeOf(advances);
    mKept.push_back(std::move(advances));
    // The newest entry stays even when it alone exceeds the limit, so the number returned is valid
    // at first. A paragraph of 1000 characters counts as 1050, which lets 47 of them stay.
    while (mSize > kMost && mKept.size() > 1) {
        mSize -= SizeOf(mKept.front());
        mKept.pop_front();
        ++mFirst;
    }
    return mFirst + mKept.size() - 1;
}

// Measures the letters again as in the lines. Where a justified line is wider than its letters, the rest stands between
// words.
AdvancesPtr S_ParagraphLayout::GetAdvances() const
{
    if (AdvancesPtr known = lastAdvances->Find(advancesNumber))
        return known;
    std::vector<int32_t> widths = MeasureLetters(*paragraph);
    // Tabs and objects come first, because the sums for justified lines below include them.
    for (const auto& [place, own] : ownWidths)
        widths[static_cast<size_t>(place)] = own;
    if (paragraph->format->alignment == TextAlignment::Justified) {
        for (const S_TextLine& line : lines) {
            const int32_t end = FindSeenEnd(paragraph->text, line);
            const int32_t letters =
                std::accumulate(widths.begin() + line.begin, widths.begin() + end, line.hyphenWidth);
            // The line's stored width less its letters is the room that Align shared out, and
            // WidenBlanks shares it in the same way again. For lines that were not widened the
            // room is 0.
            WidenBlanks(paragraph->text, widths, line.begin, end, line.width - letters);
        }
    }
    AdvancesPtr advances = Shorten(widths);
    advancesNumber = lastAdvances->Keep(advances);
    return advances;
}

int32_t S_ParagraphLayout::GetTextWidth(int32_t begin, int32_t end) const
{
    const AdvancesPtr advances = GetAdvances();
    return std::accumulate(advances->begin() + begin, advances->begin() + end, 0);
}

size_t S_ParagraphLayout::FindLine(int32_t offset) const
{
    // An offset where one line ends and the next begins belongs to the later one: with lines from
    // 0, 40 and 80, offset 40 is in the second.
    const auto next = std::ranges::upper_bound(lines, offset, {}, &S_TextLine::begin);
    return next == lines.begin() ? 0 : static_cast<size_t>(next - lines.begin()) - 1;
}

std::span<const S_TextStretch> S_ParagraphLayout::GetStretches(const S_TextLine& line) const
{
    // Within a line the stretches are in the order in which they are seen, not that of the text.
    // The search still works, because it asks for the limits of lines, and all stretches of
    // earlier lines begin before those.
    const auto FindFirst = [this](int32_t offset) {
        return std::ranges::partition_point(stretches,
                                            [offset](const S_TextStretch& stretch) { return stretch.begin < offset; });
    };
    return {FindFirst(line.begin), FindFirst(line.end)};
}

int32_t S_ParagraphLayout::GetWidthAt(int32_t y) const
{
    const auto edge =
        std::ranges::find_if(gaps, [=](const S_Gap& gap) { return gap.endsColumn && gap.top <= y && y < gap.bottom; });
    return edge == gaps.end() ? width : edge->left;
}

// A letter that runs to the left begins at its right edge.
int32_t S_ParagraphLayout::GetX(const S_TextLine& line, int32_t offset) const
{
    if (const auto parts = GetStretches(line); !parts.empty()) {
        const auto Holds = [offset](const S_TextStretch& stretch) {
            return stretch.begin <= offset && offset < stretch.end;
        };
        // The offset at the line's end is held by no stretch, so the one that ends there gives the
        // place.
        const auto Ends = [&](const S_TextStretch& stretch) { return stretch.end == std::min(offset, line.end); };
        auto stretch = std::ranges::find_if(parts, Holds);
        if (stretch == parts.end())
            stretch = std::ranges::find_if(parts, Ends);
        if (stretch == parts.end())
            return line.left;
        const int32_t inside = GetTextWidth(stretch->begin, std::min(offset, stretch->end));
        // For a stretch at 1000 that is 600 wide, 200 into the text means 1200, or 1400 if it runs
        // to the left.
        return stretch->runsLeft ? stretch->left + stretch->width - inside : stretch->left + inside;
    }
    return line.left + GetTextWidth(line.begin, std::clamp(offset, line.begin, line.end));
}

std::pair<int32_t, int32_t> S_ParagraphLayout::GetEdges(const S_TextLine& line, int32_t offset) const
{
    const int32_t begin = GetX(line, offset);
    // Reads the advance of the character at `offset`, which must therefore lie before the end of
    // the text.
    const int32_t width = GetTextWidth(offset, offset + 1);
    const bool runsLeft = std::ranges::any_of(stretches, [offset](const S_TextStretch& stretch) {
        return stretch.runsLeft && stretch.begin <= offset && offset < stretch.end;
    });
    return {begin - (runsLeft ? width : 0), begin + (runsLeft ? 0 : width)};
}

int32_t S_ParagraphLayout::FindOffset(const S_TextLine& line, int32_t x) const
{
    const AdvancesPtr advances = GetAdvances();
    int32_t left = line.left;
    int32_t end = line.end;
    // Compares addresses, so the line must be the element of `lines` itself and not a copy.
    const bool isLast = &line == &lines.back();
    // Unless the text ends here, the caret stands before the blank or break at which the line ends.
    if (!isLast && end > line.begin)
        --end;
    if (const auto parts = GetStretches(line); !parts.empty()) {
        const auto DistanceTo = [x](const S_TextStretch& stretch) {
            return std::max({stretch.left - x, x - stretch.left - stretch.width, 0});
        };
        const S_TextStretch& nearest = *std::ranges::min_element(parts, {}, DistanceTo);
        // Measured from the side where the stretch begins to be read, so one loop serves both
        // directions.
        int32_t along = nearest.runsLeft ? nearest.left + nearest.width - x : x - nearest.left;
        for (int32_t offset = nearest.begin; offset < nearest.end; ++offset) {
            const int32_t advance = (*advances)[static_cast<size_t>(offset)];
            // The caret goes before a letter when x is in its first half. With two letters of 100
            // and x at 140, 40 remain after the first, which is less than 50, so the result is the
            // second letter's offset. Characters without width are passed over, so the caret does
            // not stop before them.
            if (advance > 0 && along < advance / 2)
                return std::min(offset, end);
            along -= advance;
        }
        return std::min(nearest.end, end);
    }
    for (int32_t offset = line.begin; offset < end; ++offset) {
        const int32_t advance = (*advances)[static_cast<size_t>(offset)];
        if (advance > 0 && x < left + advance / 2)
            return offset;
        left += advance;
    }
    return end;
}

std::shared_ptr<const S_ParagraphLayout> LayOutParagraph(const S_LayoutContext& context, const ParagraphPtr& paragraph,
                                                         int32_t width, size_t index, const std::vector<S_Gap>& gaps)
{
    static const std::u16string kNone;
    const std::u16string& number = index < context.numbers.size() ? context.numbers[index] : kNone;
    const auto known = context.known.find(paragraph.get());
    // A known layout serves again if everything compared here is equal; the lookup is by the
    // address of the paragraph.
    if (known != context.known.end() && known->second->width == width && known->second->number == number &&
        known->second->gaps == gaps && !known->second->hasNotes) // whose numbers may be wider now
        return known->second;
    auto layout = std::make_shared<S_ParagraphLayout>();
    layout->paragraph = paragraph;
    layout->width = width;
    layout->gaps = gaps;
    layout->lastAdvances = context.lastAdvances;
    // The layout's fields must be set by now, because the constructor reads them and Run stores
    // the advances through lastAdvances.
    C_LineBreaker(context, *layout).Run(number, index < context.levels.size() ? context.levels[index] : nullptr);
    return layout;
}

// --- Context --------------------------------------------------------------------------------------------------------

void S_LayoutContext::CountLists(const TextStory& story)
{
    C_ListCounter counter(*document);
    numbers.clear();
    levels.clear();
    for (size_t index = 0; index < story.size(); ++index) {
        const S_ParagraphFormat& format = *story[index]->format;
        if ((format.list == 0 && format.listText.empty()) || story[index]->end == ParagraphEnd::Row)
            continue;
        // Grows on the first list paragraph and changes nothing later. A story without lists
        // leaves both vectors empty, which LayOutParagraph takes as no number.
        numbers.resize(story.size());
        levels.resize(story.size());
        numbers[index] = counter.Next(format, &levels[index]);
    }
}

void S_LayoutContext::CountNotes(const TextStory& story)
{
    // Notes are kept in the order of the text, as pointers to objects that the formats own. They
    // must not be used after those formats are gone.
    notes.clear();
    for (const ParagraphPtr& paragraph : story) {
        for (const S_TextRun& run : paragraph->runs) {
            if (run.format->object && run.format->object->kind == S_TextObject::Footnote)
                notes.push_back(run.format->object.get());
        }
    }
}

int32_t S_LayoutContext::GetWidth(size_t paragraph, int32_t usual) const
{
    // Each entry holds for paragraphs up to and including its end, so the entries must be in
    // ascending order. With ends at 4 and 9, paragraph 5 takes the second width and paragraph 10
    // the usual one.
    for (const auto& [end, width] : widths) {
        if (paragraph <= end)
            return width;
    }
    return usual;
}

int32_t S_LayoutContext::GetNoteNumber(const S_TextObject& note) const
{
    // Notes with a sign of their own use up no number: in a plain note, one with a sign and
    // another plain one, counted from 1, the last gets 2. The note is found by its address, not by
    // its content.
    const auto end = std::ranges::find(notes, &note);
    const auto before =
        std::count_if(notes.begin(), end, [](const S_TextObject* former) { return former->sign.empty(); });
    return (document ? document->firstNote : 1) + static_cast<int32_t>(before);
}

std::u16string S_LayoutContext::GetObjectText(const S_TextObject& object) const
{
    // A number that is not known yet shows as 1, so the object still takes up some width.
    const auto Number = [](int32_t number) { return number > 0 ? NumberText(number, 0) : std::u16string(u"1"); };
    switch (object.kind) {
    case S_TextObject::PageNumber: return page > 0 && paper ? NumberText(page, paper->pageNumberKind) : Number(page);
    case S_TextObject::PageCount: return Number(pageCount);
    case S_TextObject::SectionPages: return Number(sectionPages);
    case S_TextObject::Footnote: return object.sign.empty() ? Number(GetNoteNumber(object)) : object.sign;
    case S_TextObject::NoteNumber: return Number(note);
    case S_TextObject::Date:
    case S_TextObject::Time: return object.instruction;
    case S_TextObject::Picture:
    // An empty text tells MeasureObjects and FindHeight to use the object's own size.
    case S_TextObject::Shape: return {};
    }
    return {};
}

} // namespace client
