// The engine's part for the looks of characters, paragraphs, lists and pages.
#include "rich_text/engine.h"

#include <algorithm>
#include <utility>

namespace client {

// A format held in mNextFormat wins, as it is the look chosen for text still to be typed.
// Otherwise the look is read from the document at the selection.
const S_CharacterFormat& C_RichTextEngine::GetCharacterFormat() const
{
    if (mNextFormat)
        return *mNextFormat;
    const S_TextRange selection = GetSelection();
    const size_t paragraph = mDocument.FindParagraph(selection.begin);
    // With a bare caret the character before it sets the look, unless the caret stands at the
    // start of its paragraph, where that character belongs to the paragraph above. With the caret
    // at 5 in a paragraph that starts at 0, place 4 is read; at 0, place 0 is.
    const bool looksBack = selection.IsEmpty() && selection.begin > mDocument.GetStart(paragraph);
    return *mDocument.GetFormat(looksBack ? selection.begin - 1 : selection.begin);
}

// With a selection the text itself changes. With a bare caret there is no text to change, so the
// new look waits in mNextFormat, where GetCharacterFormat finds it.
void C_RichTextEngine::ChangeCharacterFormat(const std::function<void(S_CharacterFormat&)>& change)
{
    if (HasSelection()) {
        {
            // The inner braces end the step before Notify runs, so keep the step inside them.
            const C_EditStep step(mEditor, mCaret);
            for (const S_TextRange& part : GetSelectedParts())
                mEditor.ChangeCharacters(part.begin, part.end, change);
        }
        Notify();
        return;
    }
    // The change is made to a copy, as formats are held by shared pointers to const and other text
    // may use the same one.
    S_CharacterFormat format = *FormatOfNewText();
    change(format);
    mNextFormat = std::make_shared<const S_CharacterFormat>(std::move(format));
    const size_t index = mDocument.FindParagraph(mCaret);
    if (mDocument.GetParagraph(index).text.empty()) // an empty paragraph keeps the look in its end
        mEditor.ChangeCharacters(mCaret, mCaret + 1, change);
    Notify();
}

// Works on the given range and leaves both the selection and mNextFormat alone.
void C_RichTextEngine::ChangeCharacterFormat(S_TextRange range, const std::function<void(S_CharacterFormat&)>& change)
{
    mEditor.ChangeCharacters(range.begin, range.end, change);
    Notify();
}

// The paragraph where the selection begins speaks for the whole selection. GetParagraphFormats
// gives those of the others.
const S_ParagraphFormat& C_RichTextEngine::GetParagraphFormat() const
{
    return *mDocument.GetParagraph(mDocument.FindParagraph(GetSelection().begin)).format;
}

std::vector<ParagraphFormatPtr> C_RichTextEngine::GetParagraphFormats() const
{
    std::vector<ParagraphFormatPtr> formats;
    for (const S_TextRange& part : GetSelectedParts()) {
        // The end of a part is exclusive, so its last place is end - 1. The maximum covers an
        // empty part: for 7..7 it yields 7, where 6 could lie in the paragraph above.
        const size_t last = mDocument.FindParagraph(std::max(part.begin, part.end - 1));
        for (size_t index = mDocument.FindParagraph(part.begin); index <= last; ++index) {
            // Paragraphs that end a table row are left out, except when nothing has been collected
            // yet, so a selection of just such a paragraph still yields a format.
            if (mDocument.GetParagraph(index).end != ParagraphEnd::Row || formats.empty())
                formats.push_back(mDocument.GetParagraph(index).format);
        }
    }
    return formats;
}

void C_RichTextEngine::ChangeParagraphFormat(const std::function<void(S_ParagraphFormat&)>& change)
{
    {
        const C_EditStep step(mEditor, mCaret);
        for (const S_TextRange& part : GetSelectedParts())
            mEditor.ChangeParagraphs(part.begin, part.end, change);
    }
    Notify();
}

// The new default is stored in any case. A document that is still empty and unmodified is also
// loaded again as empty text, so that it starts out from this default; one with text or changes is
// not reloaded.
void C_RichTextEngine::SetDefaultFormat(const S_CharacterFormat& format)
{
    mDocument.defaultFormat = std::make_shared<const S_CharacterFormat>(format);
    if (GetLastPlace() > 0 || mIsModified)
        return;
    LoadText({});
}

void C_RichTextEngine::SetDefaultTab(int32_t width)
{
    if (width <= 0 || width == mDocument.defaultTab)
        return;
    // This writes to the document directly and not through mEditor, so the modified flag and the
    // layout have to be updated here by hand.
    mDocument.defaultTab = width;
    mIsModified = true;
    mLayout.ChangedAll();
    Notify();
}

// --- Styles ---------------------------------------------------------------------------------------------------------

int32_t C_RichTextEngine::FindStyle(std::u16string_view name) const
{
    // Names must match exactly. If several styles share a name, the one with the lowest number is
    // found. The result for an unknown name is -1 and not 0, because 0 is a valid style number.
    for (const auto& [number, style] : mDocument.styles) {
        if (style.name == name)
            return number;
    }
    return -1;
}

// A style of the same name is overwritten and keeps its number, so text that refers to it stays
// valid. Text already formatted is not touched here; ChangeStyle does that.
int32_t C_RichTextEngine::DefineStyle(const S_TextStyle& style)
{
    int32_t number = FindStyle(style.name);
    // A new style goes one above the highest number, and not below 1: with styles 0 and 3 it gets
    // 4, with just 0 it gets 1. Number 0 is thus not handed out by accident.
    if (number < 0)
        number = mDocument.styles.empty() ? 1 : std::max(mDocument.styles.rbegin()->first + 1, 1);
    mDocument.styles[number] = style;
    return number;
}

std::span<const std::u16string_view> C_RichTextEngine::GetUsualStyles()
{
    // The order matters: FindOrMakeStyle takes the heading level from the position in this array.
    static constexpr std::u16string_view kNames[] = {u"Normal", u"Heading 1", u"Heading 2", u"Heading 3"};
    return kNames;
}

// A style that exists is returned as it is, even if its look differs from the one built here.
// Names outside GetUsualStyles are not made and give -1.
int32_t C_RichTextEngine::FindOrMakeStyle(std::u16string_view name)
{
    if (const int32_t known = FindStyle(name); known >= 0)
        return known;
    const std::span<const std::u16string_view> names = GetUsualStyles();
    const auto found = std::ranges::find(names, name);
    if (found == names.end())
        return -1;
    S_TextStyle style;
    style.name = name;
    style.character = *mDocument.GetUsualFormat();
    // The first name gives -1, the plain style; "Heading 1" gives 0 and "Heading 3" gives 2, which
    // serves both as index into kSizes and as outline level.
    const auto level = static_cast<int16_t>(found - names.begin() - 1);
    // If number 0 is already taken by a style of another name, the plain style gets an ordinary
    // number from DefineStyle.
    if (level < 0) {
        if (!mDocument.styles.contains(0)) { // style 0 is that of paragraphs that name none
            mDocument.styles[0] = style;
            return 0;
        }
        return DefineStyle(style);
    }
    constexpr int32_t kSizes[] = {320, 280, 240};
    // The recursion is one call deep, since the first name takes the branch above or is already
    // known. It must come before DefineStyle: in a document without styles the plain style becomes
    // 0, and the heading then gets 1.
    style.next = FindOrMakeStyle(names[0]);
    style.basedOn = style.next;
    style.character.size = kSizes[level];
    style.character.style |= kBold;
    style.paragraph.before = 240;
    style.paragraph.after = 60;
    style.paragraph.keepWithNext = true;
    style.paragraph.outlineLevel = level;
    return DefineStyle(style);
}

namespace {

// Moves a format from the old look of a style to its new one, member by member. A member that
// differs from the old style was set by hand and stays: if the style goes from size 240 to 280,
// text of 240 becomes 280 but text of 320 remains.
template <class Format, class... Members>
void FollowStyle(Format& format, const Format& before, const Format& after, Members... members)
{
    const auto Follow = [&](auto member) {
        if (format.*member == before.*member)
            format.*member = after.*member;
    };
    (Follow(members), ...);
}

} // namespace

// Stores the new style and carries its differences into the paragraphs that use it, while keeping
// what was set by hand. An unknown number is ignored.
void C_RichTextEngine::ChangeStyle(int32_t number, const S_TextStyle& style)
{
    const auto found = mDocument.styles.find(number);
    if (found == mDocument.styles.end())
        return;
    // A copy is needed, because SetStyle replaces the entry and the old look is still compared
    // below.
    const S_TextStyle before = found->second;
    const C_EditStep step(mEditor, mCaret);
    mEditor.SetStyle(number, style);
    for (size_t index = 0; index < mDocument.GetParagraphs().size(); ++index) {
        if (mDocument.GetParagraph(index).format->styleNumber != number)
            continue;
        // The empty range from start to start is enough to name this one paragraph.
        const TextPlace start = mDocument.GetStart(index);
        mEditor.ChangeParagraphs(start, start, [&](S_ParagraphFormat& format) {
            using P = S_ParagraphFormat;
            FollowStyle(format, before.paragraph, style.paragraph, &P::alignment, &P::keepLines, &P::keepWithNext,
                        &P::widowControl, &P::pageBreakBefore, &P::left, &P::right, &P::first, &P::before, &P::after,
                        &P::lineHeight, &P::lineMultiple, &P::borders, &P::shading, &P::tabs);
        });
        // The range runs up to the start of the next paragraph and so takes in the paragraph's end
        // as well. For the last paragraph, GetStart is asked for the index one past it.
        mEditor.ChangeCharacters(start, mDocument.GetStart(index + 1), [&](S_CharacterFormat& format) {
            using C = S_CharacterFormat;
            // The flags that differ between old and new style are flipped together, and only if
            // the text has all of them as the old style had. From 01 to 10 both bits differ: text
            // with 01 becomes 10, while text with 11 was altered by hand and stays.
            const uint32_t changed = before.character.style ^ style.character.style;
            if ((format.style & changed) == (before.character.style & changed))
                format.style ^= changed;
            FollowStyle(format, before.character, style.character, &C::face, &C::size, &C::colour, &C::background);
        });
    }
    Notify();
}

// A style of characters only changes what it states. What the former one stated becomes as in the rest of the
// paragraph.
void C_RichTextEngine::ApplyCharacterStyle(int32_t number, const S_TextStyle& style)
{
    using Format = S_CharacterFormat;
    // The paragraph where the selection begins supplies the usual look for the whole selection.
    // The default format stands in if its style number is not in the table.
    const auto ofParagraph = mDocument.styles.find(GetParagraphFormat().styleNumber);
    const Format usual =
        ofParagraph == mDocument.styles.end() ? *mDocument.defaultFormat : ofParagraph->second.character;
    // Decides what a style states: face and size have flags of their own, colours count if they
    // are not automatic, and raised and spacing count if they are not zero.
    const auto ForEachStated = [](const S_TextStyle& said, const auto& change) {
        if (said.saysFace)
            change(&Format::face);
        if (said.saysSize)
            change(&Format::size);
        for (const auto colour : {&Format::colour, &Format::background}) {
            if (said.character.*colour != kAutomaticColour)
                change(colour);
        }
        for (const auto measure : {&Format::raised, &Format::spacing}) {
            if (said.character.*measure != 0)
                change(measure);
        }
    };
    // The former style has to be undone before the new one is applied. In the other order, a
    // colour that both state would look like a leftover of the former and be reset to the usual
    // one.
    ChangeCharacterFormat([&](Format& format) {
        const auto former = mDocument.styles.find(format.styleNumber);
        if (format.styleNumber != 0 && former != mDocument.styles.end()) {
            const Format& look = former->second.character;
            ForEachStated(former->second, [&](auto member) {
                // A member that no longer equals the former style was changed by hand since, and
                // is kept.
                if (format.*member == look.*member)
                    format.*member = usual.*member;
            });
            // Clears the flags that the former style set, except those the paragraph's style has
            // too and the protection. If the former was bold and italic and the usual look is
            // bold, just italic goes.
            format.style &= ~look.style | usual.style | kProtectedText;
        }
        ForEachStated(style, [&](auto member) { format.*member = style.character.*member; });
        format.style |= style.character.style;
        // The kind of underline is copied only along with the flag, so a style without underlining
        // leaves the present kind alone.
        if (style.character.style & kUnderlined)
            format.underline = style.character.underline;
        format.styleNumber = static_cast<int16_t>(number);
    });
}

// A character style goes to ApplyCharacterStyle, which notifies by itself. A paragraph style
// replaces the format of the paragraphs touched and the look of all their text. Other kinds and
// unknown numbers do nothing.
void C_RichTextEngine::ApplyStyle(int32_t number)
{
    const auto found = mDocument.styles.find(number);
    if (found == mDocument.styles.end())
        return;
    const S_TextStyle style = found->second;
    if (style.kind == S_TextStyle::Character)
        ApplyCharacterStyle(number, style);
    if (style.kind != S_TextStyle::Paragraph)
        return;
    const auto Look = [&](S_CharacterFormat& format) { // what the text is stays, and only its look changes
        S_CharacterFormat look = style.character;
        // Field, object, language and protection belong to the text and not to its look, so they
        // are carried over before the format is replaced. Without this, applying a style would cut
        // the text off from its field or object.
        look.field = format.field;
        look.object = format.object;
        look.language = format.language;
        look.style |= format.style & kProtectedText;
        look.styleNumber = 0;
        format = std::move(look);
    };
    const C_EditStep step(mEditor, mCaret);
    for (const S_TextRange& part : GetSelectedParts()) {
        mEditor.ChangeParagraphs(part.begin, part.end, [&](S_ParagraphFormat& format) {
            // Saved before the assignment overwrites them. An item of list 4 on level 2 stays
            // there if the style has no list; a style with a list of its own puts the paragraph
            // into that one.
            const int16_t list = format.list;
            const int16_t level = format.listLevel;
            format = style.paragraph;
            format.styleNumber = static_cast<int16_t>(number);
            if (format.list == 0) {
                format.list = list;
                format.listLevel = level;
            }
        });
        // The look goes to whole paragraphs, even if the selection covers a single word. The
        // maximum keeps an empty part in its own paragraph, and the + 1 takes in the paragraph's
        // end, which has a look too.
        const TextPlace begin = GetParagraphRange(part.begin).begin;
        const TextPlace end = GetParagraphRange(std::max(part.end - 1, part.begin)).end + 1;
        mEditor.ChangeCharacters(begin, end, Look);
    }
    Notify();
}

// Text keeps its present look and just loses the reference to the style. Number 0 cannot be
// deleted, as it is what the references fall back to.
void C_RichTextEngine::DeleteStyle(int32_t number)
{
    if (number == 0 || !mDocument.styles.contains(number))
        return;
    const C_EditStep step(mEditor, mCaret);
    mEditor.SetStyle(number, std::nullopt);
    // Generic, because it tests both the format of a paragraph and those of its runs.
    const auto HasIt = [number](const auto& format) { return format->styleNumber == number; };
    for (size_t index = 0; index < mDocument.GetParagraphs().size(); ++index) {
        const TextPlace start = mDocument.GetStart(index);
        if (HasIt(mDocument.GetParagraph(index).format))
            mEditor.ChangeParagraphs(start, start, [](S_ParagraphFormat& format) { format.styleNumber = 0; });
        if (std::ranges::any_of(mDocument.GetParagraph(index).runs, HasIt, &S_TextRun::format))
            mEditor.ChangeCharacters(start, mDocument.GetStart(index + 1), [number](S_CharacterFormat& format) {
                // The range covers the whole paragraph, so runs with another style must keep their
                // number.
                format.styleNumber = format.styleNumber == number ? int16_t{0} : format.styleNumber;
            });
    }
    Notify();
}

// --- Lists ----------------------------------------------------------------------------------------------------------

const S_ListLevel* C_RichTextEngine::GetList() const
{
    // The result points into the list table or to a static level, so the caller does not own it.
    // It is null if the paragraph is no list item.
    const S_ParagraphFormat& format = GetParagraphFormat();
    const auto list = mDocument.lists.find(format.list);
    // List number 0 means no list. The level is clamped because it indexes an array whose last
    // valid index is 8.
    if (format.list != 0 && list != mDocument.lists.end())
        return &list->second.levels[static_cast<size_t>(std::clamp<int>(format.listLevel, 0, 8))];
    static const S_ListLevel kStated; // of items whose number the document states as text
    return format.listText.empty() ? nullptr : &kStated;
}

// Gives the left edge the paragraph would have without its list. With a left edge of 1080 on a
// level indented by 720 this is 360. If the number is stated as text, the whole indentation counts
// as the item's own and the edge is 0.
int32_t C_RichTextEngine::EdgeAroundList(const S_ParagraphFormat& format) const
{
    const auto list = mDocument.lists.find(format.list);
    if (format.list == 0 || list == mDocument.lists.end())
        return format.listText.empty() ? format.left : 0;
    const size_t level = static_cast<size_t>(std::clamp<int>(format.listLevel, 0, 8));
    return std::max(format.left - list->second.levels[level].left, 0);
}

// Puts the selected paragraphs into a list that looks like `level`, or takes them out of theirs if
// it is empty. The list is chosen first: the present one, that of the paragraph above, or a fresh
// one. `isNew` rules out the first two.
void C_RichTextEngine::SetList(std::optional<S_ListLevel> level, bool isNew)
{
    constexpr int32_t kIndent = 360;
    int16_t number = 0;
    int16_t depth = 0;
    const S_ListLevel* const former = GetList(); // null, too, if the file names a list that it does not have
    if (const S_ParagraphFormat& own = GetParagraphFormat();
        own.list && level && former && *former == *level && !isNew) {
        number = own.list;
        depth = own.listLevel;
    } else if (level) {
        // A level without any indentation gets 720 with a first line of -360, which leaves room
        // for the number to hang before the text.
        if (level->left == 0 && level->first == 0) {
            level->left = 2 * kIndent;
            level->first = -kIndent;
        }
        const size_t paragraph = mDocument.FindParagraph(GetSelection().begin);
        if (paragraph > 0 && !isNew) {
            const auto above = mDocument.lists.find(mDocument.GetParagraph(paragraph - 1).format->list);
            // Takes its argument by value, since it overwrites the look of the numbers before
            // comparing; the list in the document must not change.
            const auto GoesOn = [&](S_ListLevel other) { // whatever look its numbers have
                other.style = level->style;
                other.size = level->size;
                other.colour = level->colour;
                other.alignment = level->alignment;
                return other == *level;
            };
            if (above != mDocument.lists.end() && GoesOn(above->second.levels[0]))
                number = static_cast<int16_t>(above->first);
        }
        if (number == 0)
            number = AddList(mDocument, *level);
    }
    ChangeParagraphFormat([&](S_ParagraphFormat& format) {
        // When a list is taken off, selected paragraphs that were in none keep their indentation.
        if (!level && format.list == 0 && format.listText.empty())
            return;
        // This must come before list, level and text are overwritten, because EdgeAroundList reads
        // them. An item at 1080 whose level is indented by 720 has the edge 360: without a list it
        // moves to 360, in a new list indented by 720 it stays at 1080.
        format.left = EdgeAroundList(format) + (level ? level->left : 0);
        format.first = level ? level->first : 0;
        format.list = number;
        format.listLevel = depth;
        format.listText.clear();
    });
}

// Negative steps move items outwards. Levels stop at 0 and 8, and paragraphs without a known list
// are skipped.
void C_RichTextEngine::ChangeListLevel(int32_t steps)
{
    ChangeParagraphFormat([&](S_ParagraphFormat& format) {
        const auto list = mDocument.lists.find(format.list);
        if (format.list == 0 || list == mDocument.lists.end())
            return;
        // Taken while the old level is still set. With an item at 720 on a level indented by 720
        // the edge is 0, so a next level indented by 1440 puts it at 1440.
        const int32_t edge = EdgeAroundList(format);
        format.listLevel = static_cast<int16_t>(std::clamp(format.listLevel + steps, 0, 8));
        const S_ListLevel& level = list->second.levels[static_cast<size_t>(format.listLevel)];
        format.left = edge + level.left;
        format.first = level.first;
    });
}

// --- Texts of other documents ---------------------------------------------------------------------------------------

namespace {

using Numbers = std::map<int32_t, int32_t>; // of styles or lists: in the other document, and here

template <class Number> Number Renumbered(Number number, const Numbers& numbers)
{
    // A number that is not in the table stays as it is, so the tables need to hold just the
    // numbers that change.
    const auto found = numbers.find(number);
    return found == numbers.end() ? number : static_cast<Number>(found->second);
}

CharacterFormatPtr Renumbered(const CharacterFormatPtr& format, const Numbers& styles)
{
    // The same pointer is returned when nothing changes, which keeps the format shared. Otherwise
    // a copy is changed, as the other document still uses the original.
    if (!format || !styles.contains(format->styleNumber))
        return format;
    auto changed = std::make_shared<S_CharacterFormat>(*format);
    changed->styleNumber = Renumbered(changed->styleNumber, styles);
    return changed;
}

int32_t GetFreeNumber(const auto& table)
{
    // Relies on the table being sorted, so that its last key is the highest. The result is at
    // least 1, which leaves 0 to mean none.
    return table.empty() ? 1 : std::max(table.rbegin()->first + 1, 1);
}

// Removes the elements of a page from its text, since they mean nothing in another page.
TextStory WithoutElements(TextStory story)
{
    // Formats are shared and const, so each is copied to drop its element. The pointer must not be
    // null.
    const auto Forget = [](const auto& format) {
        auto copy = *format;
        copy.element = nullptr;
        return std::make_shared<const decltype(copy)>(std::move(copy));
    };
    for (ParagraphPtr& paragraph : story) {
        auto copy = std::make_shared<S_Paragraph>(*paragraph);
        copy->origin = {};
        copy->endFormat = Forget(copy->endFormat);
        copy->text.clear();
        copy->runs.clear();
        int32_t begin = 0;
        // A run stores just its end, so its begin is the end of the one before: runs that end at 3
        // and 8 cover 0..3 and 3..8. The text is read from the old paragraph, since that of the
        // copy has been cleared.
        for (const S_TextRun& run : paragraph->runs) {
            copy->AppendText(std::u16string_view(paragraph->text)
                                 .substr(static_cast<size_t>(begin), static_cast<size_t>(run.end - begin)),
                             Forget(run.format));
            begin = run.end;
        }
        for (S_TextMark& mark : copy->marks)
            mark.element = nullptr;
        if (copy->row) {
            S_RowFormat row = *copy->row;
            row.element = nullptr;
            for (S_CellFormat& cell : row.cells)
                cell.element = nullptr;
            copy->row = std::make_shared<const S_RowFormat>(std::move(row));
        }
        // Replaces the pointer in this story, which was passed by value; the document it came from
        // keeps its own paragraphs.
        paragraph = std::move(copy);
    }
    return story;
}

// Further paragraphs of an item stand at the edge of its text. Their list is that of the items above (-1) or below (1),
// but not in a table that stands beside them.
int32_t FindList(const TextStory& story, size_t index, int step, int16_t depth = 0)
{
    // The story must not be empty, as its first access is unchecked. A step of -1 from index 0
    // wraps to a huge value, which the size check then catches before anything is read.
    while (story[index]->format->list == 0) {
        const size_t next = index + static_cast<size_t>(step);
        // Going on needs an ordinary paragraph end between the two, which belongs to the upper
        // one, hence the smaller index. It also needs the same left edge.
        if (next >= story.size() || story[std::min(index, next)]->end != ParagraphEnd::Paragraph ||
            story[next]->format->left != story[index]->format->left)
            break;
        index = next;
    }
    return story[index]->depth == depth ? story[index]->format->list : 0;
}

// Compares only the levels on which a list has items.
bool HasSameLevels(const TextStory& story, int32_t number, const S_TextList& list, const S_TextList& other)
{
    return std::ranges::all_of(story, [&](const ParagraphPtr& paragraph) {
        const auto level = static_cast<size_t>(std::clamp<int>(paragraph->format->listLevel, 0, 8));
        // Paragraphs of other lists pass, so a list without items here counts as equal.
        return paragraph->format->list != number || list.levels[level] == other.levels[level];
    });
}

} // namespace

// Returns the text of `part` and adds the styles and lists that it uses. A style whose name is known here looks as
// here.
TextStory C_RichTextEngine::TakeLooks(const C_TextDocument& part)
{
    mDocument.otherFaces.insert(part.otherFaces.begin(), part.otherFaces.end());
    Numbers lists;
    const TextStory& pasted = part.GetParagraphs();
    const TextStory& own = mDocument.GetParagraphs();
    // Inside a paragraph both indices are the same. At its start, `above` is the paragraph before,
    // and the check of its end keeps a neighbouring table cell from counting as one.
    const size_t below = mDocument.FindParagraph(mCaret);
    const size_t above = mDocument.FindParagraph(std::max(mCaret - 1, 0));
    const bool hasAbove = mCaret > 0 && (above == below || own[above]->end == ParagraphEnd::Paragraph); // no other cell
    // In a page each list counts for itself. It only goes on with one that it comes to stand beside.
    const std::pair<int32_t, int32_t> neighbours[] = {
        {FindList(pasted, 0, 1), hasAbove ? FindList(own, above, -1, own[below]->depth) : 0},
        {FindList(pasted, pasted.size() - 1, -1), FindList(own, below, 1, own[below]->depth)}};
    for (const auto& [number, list] : part.lists) {
        // Without a source, a list is joined to one here with the same levels. With a source, it
        // must also be a neighbour: if the pasted text begins in list 2 and the item above is in
        // list 5, the pair (2, 5) lets 2 become 5, provided the levels in use agree.
        const auto known = std::ranges::find_if(mDocument.lists, [&, number = number, &list = list](const auto& entry) {
            if (!part.source)
                return entry.second.levels == list.levels;
            const std::pair<int32_t, int32_t> both(number, entry.first);
            return std::ranges::find(neighbours, both) != std::end(neighbours) &&
                   HasSameLevels(pasted, number, list, entry.second);
        });
        if (known != mDocument.lists.end()) {
            lists[number] = known->first;
            continue;
        }
        // The added list gets an id above those here, so that the two are not taken for one. An id
        // of 3 against 3 and 7 rises to 4 and then to 8.
        S_TextList added = list;
        for (const auto& entry : mDocument.lists)
            added.id = std::max(added.id, entry.second.id + 1);
        const int32_t fresh = GetFreeNumber(mDocument.lists);
        mDocument.lists[fresh] = std::move(added);
        lists[number] = fresh;
    }
    Numbers styles;
    std::vector<int32_t> added;
    for (const auto& [number, style] : part.styles) {
        const auto known = std::ranges::find_if(mDocument.styles, [&style = style](const auto& entry) {
            return entry.second.name == style.name && entry.second.kind == style.kind;
        });
        // A style known by name and kind takes the number it has here. An unknown one keeps its
        // number if that is free and otherwise gets a new one.
        int32_t own = number;
        if (number != 0 && known != mDocument.styles.end()) // 0: the number of texts without a style
            own = known->first;
        else if (number != 0 && mDocument.styles.contains(number))
            own = GetFreeNumber(mDocument.styles);
        // An existing entry is left untouched, which is how the look of this document wins. Only
        // styles really inserted are noted for the next loop.
        if (mDocument.styles.try_emplace(own, style).second)
            added.push_back(own);
        if (own != number)
            styles[number] = own;
    }
    // A second pass, because a style may refer to one that comes later in the table and has no new
    // number until the first loop is done. Known styles are left out, as their references already
    // hold numbers of this document.
    for (const int32_t number : added) {
        S_TextStyle& style = mDocument.styles[number];
        style.basedOn = Renumbered(style.basedOn, styles);
        style.next = Renumbered(style.next, styles);
    }
    // Lists that keep their number need no renumbering. Dropping them lets the return below skip
    // the copying.
    std::erase_if(lists, [](const auto& entry) { return entry.first == entry.second; });
    TextStory story = part.source ? WithoutElements(part.GetParagraphs()) : part.GetParagraphs();
    if (lists.empty() && styles.empty())
        return story;
    for (ParagraphPtr& paragraph : story) {
        // Paragraphs and formats are copied before they change, since the story still shares them
        // with `part`.
        auto copy = std::make_shared<S_Paragraph>(*paragraph);
        auto format = std::make_shared<S_ParagraphFormat>(*paragraph->format);
        format->list = Renumbered(format->list, lists);
        format->styleNumber = Renumbered(format->styleNumber, styles);
        copy->format = std::move(format);
        copy->endFormat = Renumbered(copy->endFormat, styles);
        for (S_TextRun& run : copy->runs)
            run.format = Renumbered(run.format, styles);
        paragraph = std::move(copy);
    }
    return story;
}

// --- Pages ----------------------------------------------------------------------------------------------------------

const S_SectionFormat& C_RichTextEngine::GetSection() const
{
    return *mDocument.GetSection(mDocument.FindParagraph(mCaret));
}

void C_RichTextEngine::SetSection(const S_SectionFormat& format)
{
    // The section is the one that holds the caret's paragraph; the selection plays no part.
    mEditor.SetSection(mDocument.FindParagraph(mCaret), format);
    mLayout.ChangedAll();
    Notify();
}

void C_RichTextEngine::InsertPageBreak()
{
    // With a bare caret, fields are left first, so that the break is not inserted inside one.
    if (!HasSelection())
        LeaveFields();
    InsertText(std::u16string(1, kPageBreak));
}

std::optional<TextPlace> C_RichTextEngine::FindPageBreak() const
{
    // The place after the caret is tried before the one in front of it. The check for 0 covers a
    // caret at the very start, where mCaret - 1 is -1.
    for (const TextPlace place : {mCaret, mCaret - 1})
        if (place >= 0 && mDocument.GetText(place, place + 1) == std::u16string_view(&kPageBreak, 1))
            return place;
    return std::nullopt;
}

bool C_RichTextEngine::RemovePageBreak()
{
    const std::optional<TextPlace> place = FindPageBreak();
    // Returns false and changes nothing if there is no break beside the caret or if the text there
    // may not be changed.
    if (!place || !MayChange({*place, *place + 1}))
        return false;
    const C_EditStep step(mEditor, mCaret);
    Erase({*place, *place + 1});
    return true;
}

} // namespace client
