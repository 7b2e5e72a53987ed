// The engine's part for places in the text: where the caret can stand, what a word is, and where a text is found.
#include "rich_text/engine.h"

#include "base/text/character_maps.h"

#include <algorithm>
#include <ranges>

namespace client {

// --- Caret ----------------------------------------------------------------------------------------------------------

// No caret stands behind the last cell of a row, nor between the halves of a character.
bool C_RichTextEngine::SkipsPlace(TextPlace place) const
{
    // A place counts code units, not characters, so the answer comes from the unit behind the
    // place and the one in front of it.
    const size_t index = mDocument.FindParagraph(place);
    const S_Paragraph& paragraph = mDocument.GetParagraph(index);
    if (paragraph.end == ParagraphEnd::Row)
        return true;
    const auto offset = static_cast<size_t>(place - mDocument.GetStart(index));
    // A paragraph's first and last places are allowed whatever stands there. The test also keeps
    // the two reads of the text below within its bounds.
    if (offset == 0 || offset >= paragraph.text.size())
        return false;
    const char16_t character = paragraph.text[offset];
    // Skips the second half of a surrogate pair, combining marks, a zero width joiner and what
    // follows it, and variation selectors. With the pair D83D DE00 at offsets 0 and 1, offset 1 is
    // skipped and offset 2 is not.
    return (character >= 0xDC00 && character < 0xE000) || (character >= 0x300 && character < 0x370) ||
           character == 0x200D || paragraph.text[offset - 1] == 0x200D || (character >= 0xFE00 && character < 0xFE10);
}

TextPlace C_RichTextEngine::PassObjects(TextPlace place) const
{
    while (mDocument.IsBesideText(place))
        ++place;
    return place;
}

// EraseSelected asks this to choose its way: such a selection is erased as a whole, while
// EraseLetters would keep what stands beside the text.
bool C_RichTextEngine::HasOnlyObjects() const
{
    const S_TextRange selection = GetSelection();
    return !selection.IsEmpty() && PassObjects(selection.begin) >= selection.end;
}

// The direction is used as the step itself, so it must be 1 or -1. A step of 0 would never leave a
// place that is to be skipped.
TextPlace C_RichTextEngine::NextPlace(TextPlace place, int32_t direction) const
{
    TextPlace next = place + direction;
    // Both ends of the document end the loop untested, so the caret gets a place even if a skipped
    // one lies there. A step beyond an end is brought back by the clamp.
    while (next > 0 && next < GetLastPlace() && (SkipsPlace(next) || IsUnderMergedCell(next)))
        next += direction;
    return std::clamp(next, 0, GetLastPlace());
}

namespace {

// End stands for the end of a paragraph and for places beside the text. Since it differs from the
// other kinds, runs of words, signs or blanks stop there and don't reach into the next paragraph.
enum class LetterKind { Blank, Word, Sign, End };

LetterKind KindOf(const C_TextDocument& document, TextPlace place)
{
    const size_t index = document.FindParagraph(place);
    const std::u16string& text = document.GetParagraph(index).text;
    const auto offset = static_cast<size_t>(place - document.GetStart(index));
    if (offset >= text.size() || document.IsBesideText(place))
        return LetterKind::End;
    const char16_t character = text[offset];
    // Takes in tabs and other control characters as well as the no-break space.
    if (character <= u' ' || character == 0xA0)
        return LetterKind::Blank;
    // From 0xC0 on, units count as letters without a closer look, so words in other scripts and
    // surrogate pairs hold together. The soft hyphen doesn't part a word. Setting bit 0x20 turns A
    // (0x41) into a (0x61), so one range test serves both cases.
    const bool isLetter = character >= 0xC0 || (character >= u'0' && character <= u'9') || character == u'_' ||
                          character == 0xAD || ((character | 0x20) >= u'a' && (character | 0x20) <= u'z');
    return isLetter && character != kObjectCharacter ? LetterKind::Word : LetterKind::Sign;
}

} // namespace

bool C_RichTextEngine::IsBlank(TextPlace place) const
{
    return KindOf(mDocument, place) == LetterKind::Blank;
}

// Forwards it passes the run at the caret and the blanks behind it; backwards it goes to the
// beginning of the run in front. In "one, two" the way forward from 0 is 3, 5, 8, since the comma
// is a run of its own.
TextPlace C_RichTextEngine::NextWord(TextPlace place, int32_t direction) const
{
    if (direction > 0) {
        const LetterKind kind = KindOf(mDocument, place);
        // At the end of a paragraph there is no run to pass, so a single step leads on to the next
        // allowed place.
        if (kind == LetterKind::End)
            return NextPlace(place, 1);
        while (place < GetLastPlace() && KindOf(mDocument, place) == kind)
            ++place;
        while (place < GetLastPlace() && KindOf(mDocument, place) == LetterKind::Blank)
            ++place;
        return place;
    }
    // The first step back makes a caret at the beginning of a word look at what is in front of it;
    // otherwise it would stay where it is.
    place = NextPlace(place, -1);
    while (place > 0 && KindOf(mDocument, place) == LetterKind::Blank) {
        // Blanks at the beginning of a line belong to no word, so the caret stops in front of them.
        if (KindOf(mDocument, place - 1) == LetterKind::End)
            return place;
        --place;
    }
    const LetterKind kind = KindOf(mDocument, place);
    // After stepping back onto the end of the previous paragraph, the kind is End and the caret
    // stays there instead of going on into the last word.
    while (place > 0 && kind != LetterKind::End && KindOf(mDocument, place - 1) == kind)
        --place;
    return place;
}

// Drops whatever depends on the former caret: selected cells, the mark for a full selection, the
// format for the next text, the field and the wanted column. Whoever wants to keep or set one of
// these must do so after this call, as SelectAll, SelectCells and Move do.
void C_RichTextEngine::PutCaret(TextPlace anchor, TextPlace caret)
{
    const auto Place = [this](TextPlace place) {
        place = std::clamp(place, 0, GetLastPlace());
        // A place that is not allowed gives way to the one in front of it. At 0 there is none in
        // front, so the search goes forwards.
        const int32_t direction = place > 0 ? -1 : 1;
        return SkipsPlace(place) ? NextPlace(place, direction) : place;
    };
    mAnchor = Place(anchor);
    mCaret = Place(caret);
    mSelectedCells.reset();
    mHasAllSelected = false;
    mNextFormat = nullptr;
    mField = nullptr;
    mWantedX = -1;
}

void C_RichTextEngine::Select(TextPlace anchor, TextPlace caret)
{
    // PutCaret leaves mIsTyping alone, so it is ended here.
    PutCaret(anchor, caret);
    mIsTyping = false;
    Notify();
}

void C_RichTextEngine::SelectAll()
{
    Select(0, GetLastPlace());
    // Has to follow Select, which clears the mark. GetSelectedParts uses it to add one place to
    // the range.
    mHasAllSelected = HasSelection();
}

std::u16string C_RichTextEngine::GetSelectedText() const
{
    if (!mSelectedCells)
        return GetText(GetSelection());
    // The selected cells go into a document of their own, because the plain range from anchor to
    // caret would also hold the cells between them that are not selected. The last place of that
    // document is left out.
    C_TextDocument cells;
    cells.Replace(0, 1, CopySelectedCells());
    return cells.GetText(0, cells.GetLength() - 1);
}

// The caret steps over gaps between paragraphs.
TextPlace C_RichTextEngine::MoveVertically(int32_t distance)
{
    const C_DocumentLayout::S_Caret from = mLayout.GetCaret(mCaret);
    // A negative value means that no column is remembered yet. It is kept over several moves, so
    // the caret returns to its column after passing a short line.
    if (mWantedX < 0)
        mWantedX = from.x;
    constexpr int32_t kStep = 100;
    // A distance of 1 looks at the first pixel row beyond the caret. With a caret at y 40 and a
    // height of 16, upwards starts at 39 and downwards at 56.
    int32_t y = distance < 0 ? from.y + distance : from.y + from.height + distance - 1;
    for (; y >= 0 && y < mLayout.GetHeight(); y += distance < 0 ? -kStep : kStep) {
        const TextPlace place = mLayout.FindPlace(mWantedX, y);
        const int32_t reached = mLayout.GetCaret(place).y;
        // A point in a gap can lead back to the line the caret came from. Such a place is refused,
        // and the search goes on 100 units further.
        if (distance < 0 ? reached < from.y : reached > from.y)
            return place;
    }
    // For a single line, the unchanged caret tells Move that there is no line further on. A page
    // that finds none goes to the end of the document on that side.
    if (std::abs(distance) == 1)
        return mCaret;
    return distance < 0 ? 0 : GetLastPlace();
}

void C_RichTextEngine::Move(CaretMove move, bool extends, int32_t pageHeight)
{
    TextPlace to = mCaret;
    const S_TextRange selection = GetSelection();
    // Left and Right without extending go to the edge of a selection instead of one place on from
    // the caret.
    const bool collapses = !extends && !selection.IsEmpty();
    const size_t paragraph = mDocument.FindParagraph(mCaret);
    const bool isVertical =
        move == CaretMove::Up || move == CaretMove::Down || move == CaretMove::PageUp || move == CaretMove::PageDown;
    switch (move) {
    case CaretMove::Left: to = collapses ? selection.begin : NextPlace(mCaret, -1); break;
    case CaretMove::Right: to = collapses ? selection.end : NextPlace(mCaret, 1); break;
    case CaretMove::WordLeft: to = NextWord(mCaret, -1); break;
    case CaretMove::WordRight: to = NextWord(mCaret, 1); break;
    case CaretMove::Up:
        to = MoveVertically(-1);
        // In the first line this selects up to its beginning, in the last one down to its end.
        if (extends && to == mCaret)
            to = 0;
        break;
    case CaretMove::Down:
        to = MoveVertically(1);
        if (extends && to == mCaret)
            to = GetLastPlace();
        break;
    case CaretMove::PageUp: to = MoveVertically(-pageHeight); break;
    case CaretMove::PageDown: to = MoveVertically(pageHeight); break;
    case CaretMove::LineStart: to = mLayout.GetLine(mCaret).first; break;
    case CaretMove::LineEnd: to = mLayout.GetLine(mCaret).second; break;
    case CaretMove::ParagraphUp:
        // Goes to the beginning of the caret's own paragraph first, and to the previous one if the
        // caret is already there.
        to = mDocument.GetStart(mCaret > mDocument.GetStart(paragraph) || paragraph == 0 ? paragraph : paragraph - 1);
        break;
    case CaretMove::ParagraphDown: to = std::min(mDocument.GetStart(paragraph + 1), GetLastPlace()); break;
    case CaretMove::Start: to = 0; break;
    case CaretMove::End: to = GetLastPlace(); break;
    }
    // Select resets the wanted column by way of PutCaret, so it is saved and put back for vertical
    // moves. After other moves it stays unset, and the next vertical one takes it from the new
    // caret.
    const int32_t wantedX = mWantedX;
    Select(extends ? mAnchor : to, to);
    if (isVertical)
        mWantedX = wantedX;
}

// Works for runs of blanks or signs too, not just words: in "ab  cd" place 2 gives 2 to 4. At the
// end of a paragraph the range is empty.
S_TextRange C_RichTextEngine::FindWord(TextPlace place) const
{
    const LetterKind kind = KindOf(mDocument, place);
    S_TextRange word{place, place};
    if (kind == LetterKind::End)
        return word;
    while (word.begin > 0 && KindOf(mDocument, word.begin - 1) == kind)
        --word.begin;
    while (word.end < GetLastPlace() && KindOf(mDocument, word.end) == kind)
        ++word.end;
    return word;
}

// Adds a blank where just one end of the selected text touches a word. With "bar" selected behind
// "foo" at 3 to 6, the blank goes in at 3 and the selection becomes 4 to 7.
void C_RichTextEngine::PartWords()
{
    const S_TextRange text = GetSelection();
    const auto Touches = [this](TextPlace place) {
        // The end of a word touches as well if one of these signs stands directly in front of it.
        return place > 0 && KindOf(mDocument, place) == LetterKind::Word &&
               (KindOf(mDocument, place - 1) == LetterKind::Word ||
                std::u16string_view(u".,;:!?)").find(GetText({place - 1, place})) != std::u16string_view::npos);
    };
    const bool isBehind = Touches(text.begin);
    if (isBehind == Touches(text.end)) // inside a word, the user adds something to it
        return;
    SetCaret(isBehind ? text.begin : text.end);
    Type(u" ");
    Select(text.begin + isBehind, text.end + isBehind);
}

// Adds one neighbouring blank, so that taking the word away leaves no two in a row. For the b in
// "a b c", 2 to 3 becomes 1 to 3. The first word of a paragraph takes the blank behind it.
S_TextRange C_RichTextEngine::WithBlank(S_TextRange word) const
{
    const auto Kind = [this](TextPlace place) { return place < 0 ? LetterKind::End : KindOf(mDocument, place); };
    S_TextRange whole = word;
    if (Kind(word.begin) != LetterKind::Word || Kind(word.end - 1) != LetterKind::Word)
        return word;
    if (Kind(word.begin - 1) == LetterKind::Blank && Kind(word.end) != LetterKind::Word)
        --whole.begin;
    else if (Kind(word.begin - 1) == LetterKind::End && Kind(word.end) == LetterKind::Blank)
        ++whole.end;
    // If the blank may not be changed, the word alone is returned.
    return MayChange(whole) ? whole : word;
}

S_TextRange C_RichTextEngine::GetParagraphRange(TextPlace place) const
{
    const size_t index = mDocument.FindParagraph(place);
    const TextPlace start = mDocument.GetStart(index);
    return {start, start + static_cast<TextPlace>(mDocument.GetParagraph(index).text.size())};
}

// --- Searching ------------------------------------------------------------------------------------------------------

std::optional<S_TextRange> C_RichTextEngine::Find(std::u16string_view text, uint32_t options, TextPlace from) const
{
    if (text.empty())
        return std::nullopt;
    // Folding goes unit by unit and keeps the length, so offsets in the folded text are valid in
    // the document.
    const auto Folded = [&](std::u16string_view source) {
        std::u16string folded(source);
        if (!(options & kFindCase))
            std::ranges::transform(folded, folded.begin(), ToLowerW);
        return folded;
    };
    const std::u16string wanted = Folded(text);
    const auto length = static_cast<TextPlace>(wanted.size());
    const auto IsWanted = [&](TextPlace place) {
        if (!(options & kFindWord))
            return true;
        const bool beginsWord = place == 0 || KindOf(mDocument, place - 1) != LetterKind::Word;
        return beginsWord && KindOf(mDocument, place + length) != LetterKind::Word;
    };
    const bool isBackwards = options & kFindBackwards;
    const auto count = static_cast<ptrdiff_t>(mDocument.GetParagraphs().size());
    // The search goes paragraph by paragraph, so no find reaches over a paragraph's end, and it
    // doesn't start again from the other end. The index is signed because going backwards ends at
    // -1.
    for (auto index = static_cast<ptrdiff_t>(mDocument.FindParagraph(std::clamp(from, 0, GetLastPlace())));
         index >= 0 && index < count; index += isBackwards ? -1 : 1) {
        const TextPlace start = mDocument.GetStart(static_cast<size_t>(index));
        const std::u16string source = Folded(mDocument.GetParagraph(static_cast<size_t>(index)).text);
        if (isBackwards) {
            // A find has to end at or before the starting place. One at offset 0 ends the loop,
            // since place - 1 would wrap round to a huge number.
            for (size_t place = source.rfind(wanted); place != std::u16string::npos;
                 place = place ? source.rfind(wanted, place - 1) : std::u16string::npos) {
                const TextPlace found = start + static_cast<TextPlace>(place);
                if (found + length <= from && IsWanted(found))
                    return S_TextRange{found, found + length};
            }
        } else {
            // In paragraphs behind the first one, from - start is negative, and the search begins
            // at 0.
            for (size_t place = source.find(wanted, static_cast<size_t>(std::max(from - start, 0)));
                 place != std::u16string::npos; place = source.find(wanted, place + 1)) {
                const TextPlace found = start + static_cast<TextPlace>(place);
                if (IsWanted(found))
                    return S_TextRange{found, found + length};
            }
        }
    }
    return std::nullopt;
}

int32_t C_RichTextEngine::ReplaceAll(std::u16string_view text, std::u16string_view by, uint32_t options)
{
    int32_t count = 0;
    const C_EditStep step(mEditor, mCaret);
    TextPlace caret = mCaret; // the caret stays at its place in the text
    TextPlace place = 0;
    // Goes on behind the inserted text, so replacing "a" by "aa" doesn't find its own result. The
    // flag for backwards is removed because the place moves forwards.
    while (const auto found = Find(text, options & ~kFindBackwards, place)) {
        if (!MayChange(*found)) {
            place = found->end;
            continue;
        }
        // The new text takes the format of the first letter found, but not its protection. The
        // format is copied before that letter is erased.
        S_CharacterFormat format = *mDocument.GetFormat(found->begin);
        format.style &= ~kProtectedText;
        mEditor.Erase(found->begin, found->end);
        place = mEditor.InsertText(found->begin, by, std::make_shared<const S_CharacterFormat>(std::move(format)));
        // With 4 to 7 replaced by five letters, place is 9 and a caret at 10 moves to 12. A caret
        // inside the found text goes to its beginning.
        if (found->end <= caret)
            caret += place - found->end;
        else
            caret = std::min(caret, found->begin);
        ++count;
    }
    if (count > 0)
        AfterChange(caret);
    return count;
}

} // namespace client
