/*
 * Cuts and joins paragraphs, reads keywords and link targets from fields, mixes shading colours,
 * divides a section into columns and finds text by its place. Copies of paragraphs are new objects
 * that share their formats with the old ones. After construction, the list of paragraphs changes
 * only in Replace, which also cuts back the part of mStarts that still holds. GetStart fills that
 * table again on demand, and the methods that take a place rely on it through FindParagraph.
 */
#include "rich_text/document.h"

#include <algorithm>

namespace client {

COLORREF S_Shading::GetColour() const
{
    const COLORREF under = fill == kAutomaticColour ? 0xFFFFFF : fill;
    // Without a pattern, an automatic fill is returned as automatic and not as white.
    if (percent <= 0)
        return fill;
    const COLORREF over = pattern == kAutomaticColour ? 0 : pattern;
    COLORREF mixed = 0;
    for (int shift = 0; shift < 24; shift += 8) {
        const int from = (under >> shift) & 0xFF;
        const int to = (over >> shift) & 0xFF;
        // `percent` counts hundredths of a percent. A black pattern of 2500 on white gives 255 -
        // 255 * 2500 / 10000 = 192 in each channel, as the division drops the fraction.
        mixed |= static_cast<COLORREF>(from + (to - from) * std::min<int>(percent, 10000) / 10000) << shift;
    }
    return mixed;
}

// Columns of different widths share the width of the text, whatever paper they were made for. If one became too narrow
// for words, all are equally wide instead.
std::vector<S_TextColumn> S_SectionFormat::GetColumns() const
{
    constexpr int32_t kMost = 20;
    constexpr int64_t kNarrowest = 500;
    const auto count = static_cast<size_t>(std::clamp(columns, 1, kMost));
    std::vector<std::pair<int32_t, int32_t>> shares = columnShares;
    // Adds up widths and gaps. It also clears the last gap in `shares`, since no column follows
    // it. The sum is at least 1, because it becomes a divisor and 0 stands for shares that do not
    // match the count.
    const auto FindWhole = [&shares] {
        shares.back().second = 0;
        int64_t whole = 0;
        for (const auto& [width, gap] : shares)
            whole += width + gap;
        return std::max<int64_t>(whole, 1);
    };
    int64_t whole = shares.size() == count ? FindWhole() : 0;
    const auto IsNarrow = [&](const std::pair<int32_t, int32_t>& share) {
        return share.first * int64_t{GetTextWidth()} < kNarrowest * whole;
    };
    if (whole == 0 || std::ranges::any_of(shares, IsNarrow)) {
        const auto parts = static_cast<int32_t>(count);
        // There is one gap less than columns, so one is added before the division. A text width of
        // 9000 with three columns and gaps of 720 gives 9720 / 3 - 720 = 2520.
        shares.assign(count, {std::max((GetTextWidth() + columnGap) / parts - columnGap, 1), columnGap});
        whole = FindWhole();
    }
    std::vector<S_TextColumn> result;
    int64_t left = 0;
    for (const auto& [width, gap] : shares) {
        const auto At = [&](int64_t place) { return static_cast<int32_t>(place * GetTextWidth() / whole); };
        // Both edges are scaled from the beginning and the width is their difference, so that
        // rounding errors do not add up from column to column.
        result.push_back({At(left), At(left + width) - At(left)});
        left += width + gap;
    }
    return result;
}

size_t S_Paragraph::FindRun(int32_t offset) const
{
    // Finds the first run that ends behind the offset. With ends at 3 and 8, offset 2 is in run 0
    // and 3 in run 1, while 8 gives 2, the number of runs, for which GetFormat takes the look of
    // the paragraph's end.
    const auto run = std::ranges::upper_bound(runs, offset, {}, &S_TextRun::end);
    return static_cast<size_t>(run - runs.begin());
}

int32_t S_Paragraph::CountFirstBreaks() const
{
    // The 0 ends the set of characters, which is passed as a plain pointer. A text of nothing but
    // breaks finds no other character, and its size is returned.
    constexpr char16_t kBreaks[] = {kPageBreak, kColumnBreak, 0};
    return static_cast<int32_t>(std::min(text.find_first_not_of(kBreaks), text.size()));
}

const CharacterFormatPtr& S_Paragraph::GetFormat(int32_t offset) const
{
    const size_t run = FindRun(offset);
    return run < runs.size() ? runs[run].format : endFormat;
}

std::shared_ptr<S_Paragraph> S_Paragraph::Copy(int32_t from, int32_t to) const
{
    auto part = std::make_shared<S_Paragraph>();
    part->endFormat = to < static_cast<int32_t>(text.size()) ? GetFormat(to) : endFormat;
    const auto& field = part->endFormat->field;
    // True if a field begins exactly at the cut. The end of this part must not carry it, or text
    // added there would seem to belong to the field.
    const bool isOfNext =
        to < static_cast<int32_t>(text.size()) && field && (to == 0 || GetFormat(to - 1)->field != field);
    if (part->endFormat->object || isOfNext) {
        auto look = std::make_shared<S_CharacterFormat>(*part->endFormat);
        look->object = nullptr;
        look->field = nullptr;
        part->endFormat = std::move(look);
    }
    part->format = format;
    part->origin = origin;
    part->end = end;
    part->depth = depth;
    part->row = row;
    part->section = section;
    part->text = text.substr(static_cast<size_t>(from), static_cast<size_t>(to - from));
    // Takes the runs that begin before `to`. With ends at 3, 8 and 10, copying from 2 to 8 gives
    // runs that end at 1 and 6. An empty part gets none.
    for (size_t run = FindRun(from); run < runs.size() && (run == 0 || runs[run - 1].end < to) && from < to; ++run)
        part->runs.push_back({std::min(runs[run].end, to) - from, runs[run].format});
    for (const S_TextMark& mark : marks) {
        // A mark at the cut goes with the part behind it. Only at the end of the text is it kept
        // here, as no later character could carry it.
        if (mark.place >= from && (mark.place < to || to == static_cast<int32_t>(text.size())))
            part->marks.push_back({mark.place - from, mark.kind, mark.name, mark.element});
    }
    return part;
}

std::shared_ptr<S_Paragraph> S_Paragraph::CopyBefore(int32_t place) const
{
    std::shared_ptr<S_Paragraph> part = Copy(0, place);
    // For a cut at the end of the text, Copy keeps the marks there in both parts. They are removed
    // from the first one, so that none appears twice.
    std::erase_if(part->marks, [place](const S_TextMark& mark) { return mark.place >= place; });
    return part;
}

void S_Paragraph::AppendText(std::u16string_view added, const CharacterFormatPtr& look)
{
    if (added.empty())
        return;
    text += added;
    const auto newEnd = static_cast<int32_t>(text.size());
    // Equal looks join into one run even if they are different objects; comparing the pointers
    // first often saves comparing the contents.
    if (!runs.empty() && (runs.back().format == look || *runs.back().format == *look))
        runs.back().end = newEnd;
    else
        runs.push_back({newEnd, look});
}

void S_Paragraph::FreeSpareRoom()
{
    text.shrink_to_fit();
    runs.shrink_to_fit();
}

void S_Paragraph::Append(const S_Paragraph& other)
{
    // Taken before the text grows, as the added marks move by the old length.
    const auto moved = static_cast<int32_t>(text.size());
    int32_t begin = 0;
    for (const S_TextRun& run : other.runs) {
        AppendText(
            std::u16string_view(other.text).substr(static_cast<size_t>(begin), static_cast<size_t>(run.end - begin)),
            run.format);
        begin = run.end;
    }
    for (const S_TextMark& mark : other.marks)
        marks.push_back({mark.place + moved, mark.kind, mark.name, mark.element});
    endFormat = other.endFormat;
    format = other.format;
    origin = other.origin;
    end = other.end;
    depth = other.depth;
    row = other.row;
    section = other.section;
}

namespace {

bool IsBlank(char16_t character)
{
    return character <= u' ';
}

// Takes the next word off an instruction. What stands in double quotes is one word.
std::u16string TakeWord(std::u16string_view& rest)
{
    while (!rest.empty() && IsBlank(rest.front()))
        rest.remove_prefix(1);
    std::u16string word;
    if (!rest.empty() && rest.front() == u'"') {
        rest.remove_prefix(1);
        while (!rest.empty() && rest.front() != u'"') {
            // In quotes a backslash makes the next character a plain one, so \" does not end the
            // word. A missing closing quote lets the word run to the end.
            if (rest.front() == u'\\' && rest.size() > 1)
                rest.remove_prefix(1);
            word += rest.front();
            rest.remove_prefix(1);
        }
        if (!rest.empty())
            rest.remove_prefix(1);
        return word;
    }
    while (!rest.empty() && !IsBlank(rest.front())) {
        word += rest.front();
        rest.remove_prefix(1);
    }
    return word;
}

} // namespace

std::u16string S_TextField::GetKeyword() const
{
    std::u16string_view rest = instruction;
    std::u16string word = TakeWord(rest);
    for (char16_t& character : word) {
        if (character >= u'a' && character <= u'z')
            character -= 0x20;
    }
    return word;
}

std::u16string S_TextField::GetLinkTarget() const
{
    if (isNamed || GetKeyword() != u"HYPERLINK")
        return {};
    std::u16string_view rest = instruction;
    TakeWord(rest);
    std::u16string target;
    while (!rest.empty()) {
        const auto start = std::ranges::find_if_not(rest, IsBlank);
        const bool isOption = start != rest.end() && *start == u'\\'; // a target like "\\server\offers" has quotes
        const std::u16string word = TakeWord(rest);
        // HYPERLINK "page.htm" \l "part" gives page.htm#part. If the place comes first, the target
        // is no longer empty and a later plain word is passed over.
        if (isOption && word == u"\\l") // a place in the document follows
            target += u'#' + TakeWord(rest);
        else if (isOption && (word == u"\\o" || word == u"\\t")) // a tip or a frame follows
            TakeWord(rest);
        else if (!isOption && target.empty())
            target = word;
    }
    return target;
}

C_TextDocument::C_TextDocument()
    : lastSection(std::make_shared<S_SectionFormat>())
    , defaultFormat(std::make_shared<S_CharacterFormat>())
{
    auto empty = std::make_shared<S_Paragraph>();
    empty->endFormat = defaultFormat;
    empty->format = std::make_shared<S_ParagraphFormat>();
    mParagraphs.push_back(std::move(empty));
}

TextStory C_TextDocument::Replace(size_t first, size_t count, TextStory others)
{
    const auto begin = mParagraphs.begin() + static_cast<ptrdiff_t>(first);
    const auto end = begin + static_cast<ptrdiff_t>(count);
    // Moving leaves null pointers in the range, which the steps below overwrite or erase. The
    // range must lie within the document.
    TextStory removed(std::make_move_iterator(begin), std::make_move_iterator(end));
    const size_t common = std::min(count, others.size());
    std::move(others.begin(), others.begin() + static_cast<ptrdiff_t>(common), begin);
    if (others.size() > count) {
        mParagraphs.insert(end, std::make_move_iterator(others.begin() + static_cast<ptrdiff_t>(common)),
                           std::make_move_iterator(others.end()));
    } else {
        mParagraphs.erase(begin + static_cast<ptrdiff_t>(common), end);
    }
    if (mParagraphs.empty())
        mParagraphs = C_TextDocument().mParagraphs;
    // The beginning of paragraph `first` depends only on those before it, so it still holds; later
    // ones are computed anew.
    mStartsKnown = std::min(mStartsKnown, first + 1);
    return removed;
}

CharacterFormatPtr C_TextDocument::GetUsualFormat() const
{
    std::map<std::pair<std::u16string_view, int32_t>, int32_t> lengths;
    for (const ParagraphPtr& paragraph : mParagraphs) {
        // Since each paragraph's end counts as one, even an empty document has an entry to choose
        // from.
        ++lengths[{paragraph->endFormat->face, paragraph->endFormat->size}]; // all that an empty letter has
        int32_t begin = 0;
        for (const S_TextRun& run : paragraph->runs)
            lengths[{run.format->face, run.format->size}] += run.end - std::exchange(begin, run.end);
    }
    const auto& [face, size] =
        std::ranges::max_element(lengths, {}, [](const auto& entry) { return entry.second; })->first;
    return std::make_shared<const S_CharacterFormat>(S_CharacterFormat{.face = std::u16string(face), .size = size});
}

TextPlace C_TextDocument::GetStart(size_t paragraph) const
{
    // The table has one entry more than there are paragraphs. Those of length 3, 1 and 2 begin at
    // 0, 3 and 4, and the last entry, 6, is the length of the document.
    if (paragraph >= mStartsKnown) {
        mStarts.resize(mParagraphs.size() + 1);
        if (mStartsKnown == 0)
            mStarts[mStartsKnown++] = 0;
        for (; mStartsKnown <= mParagraphs.size(); ++mStartsKnown)
            mStarts[mStartsKnown] = mStarts[mStartsKnown - 1] + mParagraphs[mStartsKnown - 1]->GetLength();
    }
    return mStarts[paragraph];
}

size_t C_TextDocument::FindParagraph(TextPlace place) const
{
    GetStart(mParagraphs.size());
    // The search leaves out the entry with the length, so a place at or behind the end belongs to
    // the last paragraph. mStarts may also hold outdated entries behind that one after paragraphs
    // were removed.
    const auto next =
        std::upper_bound(mStarts.begin(), mStarts.begin() + static_cast<ptrdiff_t>(mParagraphs.size()), place);
    return next == mStarts.begin() ? 0 : static_cast<size_t>(next - mStarts.begin()) - 1;
}

std::u16string C_TextDocument::GetText(TextPlace from, TextPlace to) const
{
    std::u16string text;
    from = std::max(from, 0);
    to = std::min(to, GetLength());
    for (size_t index = FindParagraph(from); index < mParagraphs.size() && from < to; ++index) {
        const S_Paragraph& paragraph = *mParagraphs[index];
        const TextPlace start = GetStart(index);
        const TextPlace end = start + paragraph.GetLength() - 1;
        if (from < end)
            text += std::u16string_view(paragraph.text)
                        .substr(static_cast<size_t>(from - start), static_cast<size_t>(std::min(to, end) - from));
        // True for a cell that another one follows. A row with the cells "a" and "b" becomes
        // "a\tb\n", where the line end comes from the empty paragraph that ends the row.
        const bool endsInRow = paragraph.end == ParagraphEnd::Cell && index + 1 < mParagraphs.size() &&
                               mParagraphs[index + 1]->end != ParagraphEnd::Row;
        // The last cell of a row ends with the row.
        if (to > end && !(paragraph.end == ParagraphEnd::Cell && !endsInRow))
            text += endsInRow ? u'\t' : u'\n';
        from = end + 1;
    }
    return text;
}

const CharacterFormatPtr& C_TextDocument::GetFormat(TextPlace place) const
{
    const size_t paragraph = FindParagraph(place);
    return mParagraphs[paragraph]->GetFormat(place - GetStart(paragraph));
}

bool C_TextDocument::IsBesideText(TextPlace place) const
{
    const size_t index = FindParagraph(place);
    const S_Paragraph& paragraph = *mParagraphs[index];
    const int32_t offset = place - GetStart(index);
    // The paragraph's end is no character that could carry an object.
    if (offset < 0 || offset + 1 >= paragraph.GetLength())
        return false;
    const S_TextObject* const object = paragraph.GetFormat(offset)->object.get();
    return object && object->place;
}

const SectionFormatPtr& C_TextDocument::GetSection(size_t paragraph) const
{
    // A section is kept by the paragraph that ends it, so the search goes forward.
    for (; paragraph < mParagraphs.size(); ++paragraph) {
        if (mParagraphs[paragraph]->section)
            return mParagraphs[paragraph]->section;
    }
    return lastSection;
}

} // namespace client
