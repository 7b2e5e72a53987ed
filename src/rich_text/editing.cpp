/*
 * Changes the paragraphs and styles of a document and keeps what is needed to undo it. Text, looks
 * and sections reach the document through Put, mostly by way of Replace; it swaps a range of
 * paragraphs, keeps the former ones in the open step and tells the listener. Paragraphs are shared
 * between the document, its steps and copied text, so a paragraph is copied before it is altered.
 * BeginStep and EndStep must come in pairs, and the outermost pair makes one step of all that
 * happens between them. Undo and Redo play a step backwards through Revert, which gathers the
 * opposite step on the way.
 */
#include "rich_text/editing.h"

#include "rich_text/tables.h"

#include <algorithm>
#include <utility>

namespace client {

namespace {

// When this many steps are kept, EndStep drops the oldest for each new one.
constexpr size_t kMostSteps = 1000;

std::shared_ptr<S_Paragraph> CopyOf(const ParagraphPtr& paragraph)
{
    return std::make_shared<S_Paragraph>(*paragraph);
}

// Inserts text in front of the marks at the same place.
void InsertInto(S_Paragraph& paragraph, int32_t offset, const S_Paragraph& added)
{
    const auto length = static_cast<int32_t>(paragraph.text.size());
    const std::shared_ptr<S_Paragraph> rest = paragraph.Copy(offset, length);
    std::shared_ptr<S_Paragraph> whole = paragraph.CopyBefore(offset);
    whole->Append(added);
    whole->Append(*rest);
    // All that is not text is set from the paragraph again, so the inserted text cannot bring
    // along its own paragraph format, table depth or section.
    whole->endFormat = paragraph.endFormat;
    whole->format = paragraph.format;
    whole->origin = paragraph.origin;
    whole->end = paragraph.end;
    whole->depth = paragraph.depth;
    whole->row = paragraph.row;
    whole->section = paragraph.section;
    // Comes last, because the lines above still read from the paragraph.
    paragraph = std::move(*whole);
}

} // namespace

TextStory CopyText(const C_TextDocument& document, TextPlace from, TextPlace to)
{
    TextStory story;
    bool endsLine = false;
    from = std::clamp(from, 0, document.GetLength() - 1);
    to = std::clamp(to, from, document.GetLength());
    for (size_t index = document.FindParagraph(from); index < document.GetParagraphs().size(); ++index) {
        const ParagraphPtr& paragraph = document.GetParagraphs()[index];
        const TextPlace start = document.GetStart(index);
        // The first paragraph is taken even if the range is empty, so the story has at least one.
        if (start >= to && !story.empty()) {
            // For "ab" and "cd", the range from 0 to 3 ends exactly where "cd" starts. It includes
            // the end of the first line, and this is remembered here.
            endsLine = start == to && story.back()->end == ParagraphEnd::Paragraph;
            break;
        }
        const auto length = static_cast<int32_t>(paragraph->text.size());
        // A paragraph whose text is wholly inside is shared with the document; only those cut at
        // either end are copied.
        if (from <= start && to >= start + length)
            story.push_back(paragraph);
        else
            story.push_back(paragraph->Copy(std::max(from - start, 0), std::min(to - start, length)));
    }
    if (endsLine) { // the end of the last line belongs to the copy, so an empty paragraph follows
        auto next = std::make_shared<S_Paragraph>();
        next->endFormat = story.back()->endFormat;
        next->format = story.back()->format;
        next->origin = story.back()->origin;
        next->depth = story.back()->depth;
        story.push_back(std::move(next));
    }
    // Text from inside a single cell is copied without its table.
    if (std::ranges::none_of(story,
                             [](const ParagraphPtr& paragraph) { return paragraph->end != ParagraphEnd::Paragraph; })) {
        // The shallowest paragraph moves to depth 0 and the others keep their distance from it:
        // depths 1 and 2 become 0 and 1.
        const int16_t lowest =
            std::ranges::min_element(story, {}, [](const ParagraphPtr& p) { return p->depth; })->get()->depth;
        for (ParagraphPtr& paragraph : story) {
            if (lowest > 0) {
                auto lifted = CopyOf(paragraph);
                lifted->depth = static_cast<int16_t>(lifted->depth - lowest);
                paragraph = std::move(lifted);
            }
        }
    } else if (story.size() == 1 && story[0]->end == ParagraphEnd::Cell) {
        // A single paragraph that ends a cell is treated as plain text, so pasting it does not
        // create a table.
        auto free = CopyOf(story[0]);
        free->end = ParagraphEnd::Paragraph;
        free->depth = 0;
        story[0] = std::move(free);
    }
    // The range may begin or end in the middle of a table, so what was taken need not form whole
    // rows.
    RepairTables(story);
    return story;
}

// --- Undo -----------------------------------------------------------------------------------------------------------

void C_DocumentEditor::Put(size_t first, size_t count, TextStory others, S_Step* step)
{
    // Read before the paragraphs are moved away in the call below.
    const size_t coming = others.size();
    const size_t before = mDocument.GetParagraphs().size();
    TextStory removed = mDocument.Replace(first, count, std::move(others));
    // Counts what really came: replacing 2 of 10 by 3 leaves 11, and 11 + 2 - 10 is 3. Replacing
    // all 10 by none leaves 1, so 1 came although none were handed over.
    const size_t came = mDocument.GetParagraphs().size() + count - before; // a document never becomes empty
    // If a step changes the same paragraphs again and again, only their first state is kept.
    S_Change* last = step && !step->changes.empty() ? &step->changes.back() : nullptr;
    // The paragraphs now there are those that the last change put in. The state kept before them
    // is enough for undoing, and only the count to be replaced then is brought up to date.
    if (last && last->first == first && last->count == count)
        last->count = std::max(coming, came);
    else if (step)
        step->changes.push_back({first, std::max(coming, came), std::move(removed), mDocument.lastSection});
    if (mListener)
        mListener(first, count, std::max(coming, came));
}

// Outside a step, the change becomes a step of its own; inside one, it joins the others and is
// undone together with them.
void C_DocumentEditor::Replace(size_t first, size_t count, TextStory others)
{
    if (mDepth == 0) {
        BeginStep(mCaret ? mCaret() : mDocument.GetStart(first));
        Put(first, count, std::move(others), &mOpen);
        EndStep();
        return;
    }
    Put(first, count, std::move(others), &mOpen);
}

void C_DocumentEditor::BeginStep(TextPlace caret)
{
    // Steps may be nested. Only the outermost begins a new one, and the caret of the inner ones is
    // ignored.
    if (mDepth++ == 0)
        mOpen = {{}, caret, caret, {}};
}

void C_DocumentEditor::EndStep()
{
    // Inner steps and those without changes end here. An empty one leaves the undone steps and
    // mJoinsNext as they are.
    if (--mDepth > 0 || (mOpen.changes.empty() && mOpen.styles.empty()))
        return;
    // The wish to join is used up by this step, whether it is granted or not. This must be read
    // before mUndone is cleared, since joining is refused after an undo.
    const bool joins = std::exchange(mJoinsNext, false) && !mDone.empty() && mUndone.empty() && mOpen.styles.empty();
    // The undone steps belong to a text that no longer exists in that form.
    mUndone.clear();
    if (joins) {
        S_Step& last = mDone.back();
        // Typing changes one paragraph again and again, so only its first state is kept.
        const bool isSame = last.changes.size() == 1 && mOpen.changes.size() == 1 &&
                            last.changes[0].first == mOpen.changes[0].first && last.changes[0].count == 1 &&
                            mOpen.changes[0].count == 1 && mOpen.changes[0].others.size() == 1;
        if (!isSame)
            std::ranges::move(mOpen.changes, std::back_inserter(last.changes));
        // The joined step keeps its first caret and takes over the newest last one, so undoing it
        // goes back to where the typing began.
        last.after = mOpen.after;
        return;
    }
    if (mDone.size() >= kMostSteps)
        mDone.erase(mDone.begin());
    mDone.push_back(std::exchange(mOpen, {}));
}

// Without a style, the number is removed. Returns what was there before, or nothing, which is just
// what is needed to call this again for undoing.
std::optional<S_TextStyle> C_DocumentEditor::PutStyle(int32_t number, std::optional<S_TextStyle> style)
{
    auto former = mDocument.styles.extract(number);
    if (style)
        mDocument.styles[number] = std::move(*style);
    // The zeros say that no paragraph was replaced.
    if (mListener)
        mListener(0, 0, 0);
    return former ? std::optional(std::move(former.mapped())) : std::nullopt;
}

C_DocumentEditor::S_Step C_DocumentEditor::Revert(S_Step step)
{
    S_Step back;
    // The carets change places, so that the returned step can be reverted in the same way.
    back.before = step.after;
    back.after = step.before;
    // Goes from the last change to the first, because the index and count of each fit only the
    // text as it was right after that change.
    for (auto change = step.changes.rbegin(); change != step.changes.rend(); ++change) {
        const SectionFormatPtr section = change->lastSection;
        Put(change->first, change->count, std::move(change->others), &back);
        // Put has just kept the present section for the way back, so the former one may be set
        // only now.
        mDocument.lastSection = section;
    }
    for (auto& [number, style] : step.styles)
        back.styles[number] = PutStyle(number, std::move(style));
    return back;
}

TextPlace C_DocumentEditor::Undo()
{
    // While a step is open, nothing is undone, as its changes are not yet in the list. Zero is
    // returned then, as when there is nothing to undo.
    if (mDone.empty() || mDepth > 0)
        return 0;
    S_Step step = std::move(mDone.back());
    mDone.pop_back();
    const TextPlace caret = step.before;
    mUndone.push_back(Revert(std::move(step)));
    // The caret was noted for another state of the text and is kept within the present one.
    return std::min(caret, mDocument.GetLength() - 1);
}

TextPlace C_DocumentEditor::Redo()
{
    if (mUndone.empty() || mDepth > 0)
        return 0;
    S_Step step = std::move(mUndone.back());
    mUndone.pop_back();
    // Revert has swapped the carets, so this is the place where the step had ended when it was
    // first done.
    const TextPlace caret = step.before;
    mDone.push_back(Revert(std::move(step)));
    return std::min(caret, mDocument.GetLength() - 1);
}

void C_DocumentEditor::EndedAt(TextPlace caret)
{
    // Inside a step, the caret belongs to that step. Otherwise it is added to the latest one,
    // unless something has been undone since.
    if (mDepth > 0)
        mOpen.after = caret;
    else if (!mDone.empty() && mUndone.empty())
        mDone.back().after = caret;
}

void C_DocumentEditor::ForgetSteps()
{
    mDone.clear();
    mUndone.clear();
    mOpen.changes.clear();
    // The depth is left alone, so a step that is open now must still be ended.
    mJoinsNext = false;
}

// --- Text -----------------------------------------------------------------------------------------------------------

TextPlace C_DocumentEditor::InsertText(TextPlace place, std::u16string_view text, const CharacterFormatPtr& format)
{
    std::u16string lines;
    // Text in a named field stays in one paragraph, so its line ends become line breaks.
    if (format->field && format->field->isNamed) {
        lines = text;
        std::erase(lines, u'\r');
        std::ranges::replace(lines, u'\n', kLineBreak);
        // From here on, text looks into lines, which must therefore live as long as this method.
        text = lines;
    }
    TextStory story;
    // A reference into the document, so it may be used only until the story is inserted below.
    const ParagraphPtr& target =
        mDocument.GetParagraphs()[mDocument.FindParagraph(std::clamp(place, 0, mDocument.GetLength() - 1))];
    while (true) {
        // "a\r\nb" gives the paragraphs "a" and "b"; "a\n" gives "a" and an empty one, since the
        // loop ends only after the piece behind the last line end.
        const size_t end = std::min(text.find(u'\n'), text.size());
        auto line = std::make_shared<S_Paragraph>();
        line->endFormat = format;
        line->format = target->format;
        line->origin = target->origin;
        std::u16string_view own = text.substr(0, end);
        if (own.ends_with(u'\r'))
            own.remove_suffix(1);
        line->AppendText(own, format);
        story.push_back(std::move(line));
        if (end == text.size())
            break;
        text.remove_prefix(end + 1);
    }
    if (story.size() == 1)
        return InsertStory(place, story);
    // Holds the insertion and the change of looks below together, so that one undo takes back
    // both.
    const C_EditStep step(*this, mCaret ? mCaret() : place);
    const TextPlace end = InsertStory(place, story);
    if (mDocument.GetParagraph(mDocument.FindParagraph(end)).text.empty()) // what is typed there next looks the same
        ChangeCharacters(end, end + 1, [&](S_CharacterFormat& look) {
            look = *format;
            // A field or an object belongs to the inserted text, not to the end of the paragraph
            // behind it.
            look.field = nullptr;
            look.object = nullptr;
        });
    return end;
}

namespace {

// Returns the paragraphs that come of one when several others, or a table, are inserted into it.
TextStory PutInto(const S_Paragraph& target, int32_t offset, const TextStory& story)
{
    // Inserting "x" and "y" at 2 into "abcd" gives "abx" and "ycd": the first paragraph joins the
    // text before the place, the last one the text behind it, and those between are copied as they
    // are.
    TextStory result;
    size_t next = 0;
    if (story[0]->depth == 0) {
        std::shared_ptr<S_Paragraph> first = target.CopyBefore(offset);
        first->Append(*story[0]);
        // With text in front, the paragraph goes on looking as it did; at its beginning, this
        // format is not forced on the inserted one.
        if (offset > 0) {
            first->format = target.format;
            first->origin = target.origin;
        }
        // The end of a cell and the section must stay with the last piece, so the first becomes an
        // ordinary paragraph.
        first->end = ParagraphEnd::Paragraph;
        first->depth = target.depth;
        first->section = nullptr;
        result.push_back(std::move(first));
        next = 1;
    } else if (offset > 0) { // a table begins below the text
        std::shared_ptr<S_Paragraph> before = target.CopyBefore(offset);
        before->end = ParagraphEnd::Paragraph;
        before->section = nullptr;
        result.push_back(std::move(before));
    }
    for (; next + 1 < story.size(); ++next) {
        auto copy = std::make_shared<S_Paragraph>(*story[next]);
        // A table of depth 1 that is inserted into a cell of depth 1 becomes an inner table of
        // depth 2.
        copy->depth = static_cast<int16_t>(copy->depth + target.depth);
        copy->section = nullptr; // sections stay with their document
        result.push_back(std::move(copy));
    }
    const auto length = static_cast<int32_t>(target.text.size());
    std::shared_ptr<S_Paragraph> last = std::make_shared<S_Paragraph>();
    if (next < story.size())
        last->Append(*story[next]);
    // Has to be found out before the rest of the target is appended. It is true if no text follows
    // and the last inserted paragraph has some of its own.
    const bool endsLine = offset == length && !last->text.empty();
    last->Append(*target.Copy(offset, length));
    if (endsLine) { // the new paragraph keeps its format then
        last->format = story[next]->format;
        last->origin = story[next]->origin;
    }
    result.push_back(std::move(last));
    return result;
}

// Returns which paragraphs go with their rows. A row is deleted when the range covers all of it.
std::vector<bool> FindCoveredRows(const TextStory& story, size_t first, size_t last, bool coversFirst)
{
    // One flag for each paragraph from first to last, so the index counts from first.
    std::vector<bool> goes(last - first + 1);
    // The last paragraph is left out, because the range stops before its end and so cannot cover a
    // row that ends there.
    for (size_t index = first; index < last; ++index) {
        if (story[index]->end != ParagraphEnd::Row)
            continue;
        size_t begin = index;
        // Goes back to the beginning of the row, past deeper paragraphs of inner tables, until a
        // shallower one or the end of the row before. If rows of depth 1 end at 2 and 5, the
        // second begins at 3.
        while (begin > 0 && story[begin - 1]->depth >= story[index]->depth &&
               !(story[begin - 1]->depth == story[index]->depth && story[begin - 1]->end == ParagraphEnd::Row))
            --begin;
        // A row that begins with the range is covered only if the range starts at its first
        // character; one that begins earlier is not.
        if (begin > first || (begin == first && coversFirst))
            std::fill(goes.begin() + static_cast<ptrdiff_t>(begin - first),
                      goes.begin() + static_cast<ptrdiff_t>(index - first) + 1, true);
    }
    return goes;
}

} // namespace

TextPlace C_DocumentEditor::InsertStory(TextPlace place, const TextStory& story)
{
    if (story.empty())
        return place;
    place = std::clamp(place, 0, mDocument.GetLength() - 1);
    const size_t index = mDocument.FindParagraph(place);
    // The pointer is copied, not referred to, so the paragraph stays alive when Replace takes it
    // out of the document.
    const ParagraphPtr target = mDocument.GetParagraphs()[index];
    const int32_t offset = std::min(place - mDocument.GetStart(index), static_cast<int32_t>(target->text.size()));
    // One place before the end of the row is the end of its last cell, so the text goes there.
    if (target->end == ParagraphEnd::Row) // no text can stand behind the last cell of a row
        return InsertStory(mDocument.GetStart(index) - 1, story);

    // A single piece of plain text leaves the paragraph its own format, unlike the general way
    // below.
    if (story.size() == 1 && story[0]->depth == 0) {
        auto changed = CopyOf(target);
        InsertInto(*changed, offset, *story[0]);
        Replace(index, 1, {std::move(changed)});
        return place + static_cast<int32_t>(story[0]->text.size());
    }

    TextStory result = PutInto(*target, offset, story);
    // The growth of the text is the sum of the new lengths minus the old one. "abcd" with its end
    // is 5, "abx" and "ycd" are 4 each, so 3 came in, and the place returned is right behind "y".
    int32_t inserted = -target->GetLength();
    for (const ParagraphPtr& paragraph : result)
        inserted += paragraph->GetLength();
    Replace(index, 1, std::move(result));
    return place + inserted;
}

void C_DocumentEditor::Erase(TextPlace from, TextPlace to)
{
    from = std::max(from, 0);
    // The end of the last paragraph cannot be erased, so the document keeps at least one.
    to = std::min(to, mDocument.GetLength() - 1);
    if (from >= to)
        return;
    const TextStory& story = mDocument.GetParagraphs();
    const size_t first = mDocument.FindParagraph(from);
    const size_t last = mDocument.FindParagraph(to);
    const int32_t firstOffset = from - mDocument.GetStart(first);
    const int32_t lastOffset = to - mDocument.GetStart(last);

    // If no table is touched, or only text within one cell, the first and last paragraph are
    // simply joined. The last one may end a cell, but not a row.
    const bool isPlain = std::all_of(
        story.begin() + static_cast<ptrdiff_t>(first), story.begin() + static_cast<ptrdiff_t>(last),
        [&](const ParagraphPtr& p) { return p->end == ParagraphEnd::Paragraph && p->depth == story[first]->depth; });
    if (isPlain && story[last]->depth == story[first]->depth && story[last]->end != ParagraphEnd::Row) {
        std::shared_ptr<S_Paragraph> joined = story[first]->Copy(0, firstOffset);
        joined->Append(*story[last]->Copy(lastOffset, static_cast<int32_t>(story[last]->text.size())));
        // If text is left in front of the range, the joined paragraph goes on looking like the
        // first.
        if (firstOffset > 0) {
            joined->format = story[first]->format;
            joined->origin = story[first]->origin;
        }
        Replace(first, last - first + 1, {std::move(joined)});
        return;
    }

    const std::vector<bool> goes = FindCoveredRows(story, first, last, firstOffset == 0);
    TextStory rest;
    for (size_t index = first; index <= last; ++index) {
        if (goes[index - first])
            continue;
        const S_Paragraph& paragraph = *story[index];
        const auto length = static_cast<int32_t>(paragraph.text.size());
        const int32_t begin = index == first ? firstOffset : 0;
        const int32_t end = index == last ? lastOffset : length;
        // A wholly covered ordinary paragraph disappears. One that ends a cell or a row stays,
        // without its text, so that the remaining row keeps its cells.
        if (begin == 0 && index != last && paragraph.end == ParagraphEnd::Paragraph)
            continue;
        std::shared_ptr<S_Paragraph> left = paragraph.CopyBefore(begin);
        left->Append(*paragraph.Copy(end, length));
        rest.push_back(std::move(left));
    }
    // The rest must still form whole tables, which only the whole text shows.
    TextStory whole(story.begin(), story.begin() + static_cast<ptrdiff_t>(first));
    whole.insert(whole.end(), rest.begin(), rest.end());
    whole.insert(whole.end(), story.begin() + static_cast<ptrdiff_t>(last) + 1, story.end());
    RepairTables(whole);
    ReplaceWhole(whole);
}

void C_DocumentEditor::ReplaceWhole(const TextStory& whole)
{
    const TextStory& story = mDocument.GetParagraphs();
    // Pointers are compared, not texts. Untouched paragraphs are the same objects in both stories,
    // so only the part between the equal head and tail is replaced, laid out and kept for undoing.
    const size_t head = static_cast<size_t>(std::ranges::mismatch(whole, story).in1 - whole.begin());
    size_t tail = 0;
    // Head and tail must not overlap: if two equal pointers shrink to one, the head takes it and
    // the tail stays 0, so just one paragraph is removed.
    while (tail + head < std::min(whole.size(), story.size()) &&
           whole[whole.size() - 1 - tail] == story[story.size() - 1 - tail])
        ++tail;
    Replace(head, story.size() - head - tail,
            TextStory(whole.begin() + static_cast<ptrdiff_t>(head), whole.end() - static_cast<ptrdiff_t>(tail)));
}

// --- Looks ----------------------------------------------------------------------------------------------------------

void C_DocumentEditor::ChangeCharacters(TextPlace from, TextPlace to,
                                        const std::function<void(S_CharacterFormat&)>& change)
{
    from = std::max(from, 0);
    // Unlike in Erase, the end of the last paragraph may be included, because it has a look of its
    // own.
    to = std::min(to, mDocument.GetLength());
    if (from >= to)
        return;
    const size_t first = mDocument.FindParagraph(from);
    const size_t last = mDocument.FindParagraph(to - 1);
    TextStory changed;
    CharacterFormatPtr before, after; // of the run before, since neighbours often look alike
    const auto Changed = [&](const CharacterFormatPtr& format) {
        if (format != before) {
            S_CharacterFormat look = *format;
            change(look);
            before = format;
            // If the change makes no difference, the former format is kept, so that equal runs go
            // on sharing one object.
            after = look == *format ? format : std::make_shared<const S_CharacterFormat>(std::move(look));
        }
        return after;
    };
    for (size_t index = first; index <= last; ++index) {
        const S_Paragraph& paragraph = mDocument.GetParagraph(index);
        const TextPlace start = mDocument.GetStart(index);
        const int32_t begin = std::max(from - start, 0);
        const int32_t end = std::min(to - start, paragraph.GetLength());
        auto copy = std::make_shared<S_Paragraph>(paragraph);
        // Only text and runs are built anew; the end, depth, row and section come along with the
        // copy.
        copy->text.clear();
        copy->runs.clear();
        int32_t place = 0;
        for (const S_TextRun& run : paragraph.runs) {
            // Cuts the run where the range begins and ends. A run from 0 to 10 and a range from 3
            // to 6 give the stops 3, 6 and 10, and only the part from 3 to 6 is changed. For a run
            // outside the range, some parts are empty.
            for (const int32_t stop : {std::clamp(begin, place, run.end), std::clamp(end, place, run.end), run.end}) {
                const auto part = std::u16string_view(paragraph.text)
                                      .substr(static_cast<size_t>(place), static_cast<size_t>(stop - place));
                copy->AppendText(part, place >= begin && place < end ? Changed(run.format) : run.format);
                place = std::max(place, stop);
            }
        }
        // The length includes the end of the paragraph, so its look changes only if the range
        // reaches past the text.
        if (end == paragraph.GetLength())
            copy->endFormat = Changed(paragraph.endFormat);
        changed.push_back(std::move(copy));
    }
    Replace(first, last - first + 1, std::move(changed));
}

void C_DocumentEditor::ChangeParagraphs(TextPlace from, TextPlace to,
                                        const std::function<void(S_ParagraphFormat&)>& change)
{
    const size_t first = mDocument.FindParagraph(std::clamp(from, 0, mDocument.GetLength() - 1));
    // The range stops before its end, so a paragraph that starts there is left out. With an empty
    // range, the max still selects the paragraph of the caret.
    const size_t last = mDocument.FindParagraph(std::clamp(std::max(from, to - 1), 0, mDocument.GetLength() - 1));
    TextStory changed;
    for (size_t index = first; index <= last; ++index) {
        auto copy = CopyOf(mDocument.GetParagraphs()[index]);
        auto format = std::make_shared<S_ParagraphFormat>(*copy->format);
        change(*format);
        // Neighbours that come out alike share one format.
        copy->format = !changed.empty() && *changed.back()->format == *format ? changed.back()->format
                                                                              : ParagraphFormatPtr(std::move(format));
        changed.push_back(std::move(copy));
    }
    Replace(first, last - first + 1, std::move(changed));
}

void C_DocumentEditor::SetStyle(int32_t number, std::optional<S_TextStyle> style)
{
    BeginStep(mCaret ? mCaret() : 0);
    // If a style is set twice within a step, the first former one stays, since that is what
    // undoing must bring back. The new style is put in either way, as the call comes before the
    // insertion.
    mOpen.styles.try_emplace(number, PutStyle(number, std::move(style)));
    EndStep();
}

void C_DocumentEditor::SetSection(size_t paragraph, const S_SectionFormat& format)
{
    auto changed = std::make_shared<const S_SectionFormat>(format);
    // A section is stored in the paragraph that ends it, so the search goes forward from the given
    // one. If none is found, the paragraph is in the last section, which the document itself
    // holds.
    for (; paragraph < mDocument.GetParagraphs().size(); ++paragraph) {
        if (mDocument.GetParagraph(paragraph).section) {
            auto copy = CopyOf(mDocument.GetParagraphs()[paragraph]);
            copy->section = std::move(changed);
            Replace(paragraph, 1, {std::move(copy)});
            return;
        }
    }
    const size_t last = mDocument.GetParagraphs().size() - 1;
    BeginStep(mDocument.GetStart(last));
    // The last paragraph is replaced by a copy, so that the layout is told and undoing finds the former section.
    Put(last, 1, {CopyOf(mDocument.GetParagraphs()[last])}, &mOpen);
    // Must follow Put, which keeps the former section in the step.
    mDocument.lastSection = std::move(changed);
    EndStep();
}

} // namespace client
