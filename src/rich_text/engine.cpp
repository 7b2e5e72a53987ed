/*
 * Carries out what the user and the program do to one document: loading, typing, deleting,
 * pasting, undoing and reading text out. Edits go through mEditor, which records them for undo and
 * reports replaced paragraphs to the listener set in the constructor; that one informs the layout.
 * Commands that erase and then insert hold a C_EditStep, so that both are undone together, and
 * mostly finish with AfterChange, which settles the caret and the field being typed in. Loading
 * builds a fresh document and hands it to Take, which goes past the editor.
 */
#include "rich_text/engine.h"

#include "base/text/character_maps.h"
#include "platform/system/code_pages.h"
#include "rich_text/html_reader.h"
#include "rich_text/html_source.h"
#include "rich_text/rtf_reader.h"
#include "rich_text/rtf_writer.h"
#include "rich_text/tables.h"

#include <algorithm>
#include <ranges>

namespace client {

C_RichTextEngine::C_RichTextEngine()
    : mEditor(mDocument)
    , mLayout(mDocument)
{
    // Edits need no calls to the layout of their own, because each replacement is reported here.
    // Take swaps the document without the editor and has to tell the layout itself.
    mEditor.SetListener([this](size_t first, size_t removed, size_t added) {
        mLayout.Changed(first, removed, added);
        mIsModified = true;
        ++mChanges;
    });
    mEditor.SetCaretSource([this] { return mCaret; });
}

void C_RichTextEngine::Notify()
{
    if (mListener)
        mListener();
}

void C_RichTextEngine::ChangeTogether(const std::function<void()>& changes)
{
    {
        const C_EditStep step(mEditor, mCaret);
        // While the listener is taken away, notifications from within `changes` reach nobody, and
        // one follows when the step is closed. In a nested call the inner one finds no listener,
        // so only the outermost call notifies.
        std::function<void()> listener = std::exchange(mListener, nullptr);
        changes();
        mListener = std::move(listener);
    }
    Notify();
}

// --- Whole documents ------------------------------------------------------------------------------------------------

bool C_RichTextEngine::LoadBytes(std::string_view bytes, std::string* message)
{
    // Zeros at the end, such as a terminator counted in the size, would otherwise become text.
    while (!bytes.empty() && bytes.back() == '\0')
        bytes.remove_suffix(1);
    if (!IsRtf(bytes)) {
        LoadText(WideFromAnsi(bytes));
        return true;
    }
    // Read into a separate document, so that a failure leaves the present one as it was.
    C_TextDocument fresh;
    if (!ReadRtf(bytes, fresh, message))
        return false;
    Take(std::move(fresh));
    return true;
}

void C_RichTextEngine::Take(C_TextDocument document)
{
    // The recorded steps name paragraphs by their index in the old document, so they must go with
    // it. The caret is set last, when the new text is in place; its old place might lie behind the
    // new end.
    mDocument = std::move(document);
    ++mChanges;
    mEditor.ForgetSteps();
    mLayout.ChangedAll();
    SetCaret(0);
}

void C_RichTextEngine::LoadText(std::u16string_view text)
{
    C_TextDocument fresh;
    fresh.defaultFormat = mDocument.defaultFormat;
    ReadPlainText(text, fresh);
    Take(std::move(fresh));
}

void C_RichTextEngine::SetHtmlText(std::string_view text, const S_PageOrigin& origin)
{
    C_TextDocument fresh;
    fresh.defaultFormat = mDocument.defaultFormat;
    ReadHtml(text, fresh, origin);
    Take(std::move(fresh));
}

void C_RichTextEngine::LoadStory(const C_TextDocument& document, const TextStory& story)
{
    // Paragraphs refer to styles and lists by number, so the story is only readable together with
    // the tables of the document it comes from.
    C_TextDocument fresh;
    fresh.defaultFormat = document.defaultFormat;
    fresh.defaultTab = document.defaultTab;
    fresh.sharesDistances = document.sharesDistances;
    fresh.lastSection = document.lastSection;
    fresh.styles = document.styles;
    fresh.lists = document.lists;
    if (story.empty()) {
        fresh.defaultFormat = document.GetUsualFormat();
        ReadPlainText({}, fresh);
    } else {
        fresh.Replace(0, fresh.GetParagraphs().size(), story);
    }
    Take(std::move(fresh));
}

void C_RichTextEngine::TakeTables(const C_TextDocument& story)
{
    // Goes past the editor: no step is recorded, and the listener of the editor is not called.
    mDocument.styles = story.styles;
    mDocument.lists = story.lists;
}

void C_RichTextEngine::ClearDocument()
{
    LoadText({});
}

std::string C_RichTextEngine::GetRtfText() const
{
    return mBitmapsAsPng ? WriteRtf(mDocument, *mBitmapsAsPng) : WriteRtf(mDocument);
}

std::string C_RichTextEngine::GetRtfText(S_TextRange range) const
{
    // A part of what a word processor computes, such as the day and the month of a date, is only text. Links stay.
    const auto FindCutField = [&](TextPlace place) {
        // A field is cut if it reaches beyond the range on either side: one at 5 to 15 is cut by a
        // range of 8 to 20, but not by one of 5 to 20.
        const auto found = FindField(place);
        const bool isCut = found && (found->range.begin < range.begin || found->range.end > range.end);
        return isCut && found->field->GetLinkTarget().empty() ? found->field : nullptr;
    };
    const FieldPtr first = FindCutField(range.begin);
    const FieldPtr last = FindCutField(range.end - 1);
    if (!first && !last)
        return WriteClipping(mDocument, range.begin, range.end);
    // The fields are taken off in a copy with an editor of its own, so neither the document nor
    // its undo steps change. A cut field gives way to the one around it, if there is one.
    C_TextDocument part = mDocument;
    C_DocumentEditor(part).ChangeCharacters(range.begin, range.end, [&](S_CharacterFormat& format) {
        if (format.field && (format.field == first || format.field == last))
            format.field = format.field->outer;
    });
    return WriteClipping(part, range.begin, range.end);
}

std::u16string C_RichTextEngine::GetText(S_TextRange range) const
{
    return mDocument.GetText(range.begin, range.end);
}

std::u16string C_RichTextEngine::GetPlainText(S_TextRange range) const
{
    // Counting starts at the first paragraph even if the range begins much later; otherwise a list
    // that began before the range would start again at its first number.
    C_ListCounter numbers(mDocument);
    std::u16string text;
    for (size_t index = 0; index <= mDocument.FindParagraph(std::max(range.begin, range.end - 1)); ++index) {
        const S_Paragraph& paragraph = mDocument.GetParagraph(index);
        const TextPlace start = mDocument.GetStart(index);
        const std::u16string number =
            paragraph.end == ParagraphEnd::Row ? std::u16string() : numbers.Next(*paragraph.format);
        // A range that begins in the middle of an item gets no number, since the number stands
        // before the item's first letter.
        if (!number.empty() && start >= range.begin)
            text += number + u'\t';
        // For a paragraph before the range the two places are reversed, as {10, 5} for one that
        // ends at 5 when the range begins at 10; GetText must yield nothing then.
        text += GetText({std::max(start, range.begin), std::min(start + paragraph.GetLength(), range.end)});
    }
    std::erase(text, kObjectCharacter);
    std::erase(text, kNoTextYet);
    std::ranges::replace(text, kLineBreak, u'\n');
    return text;
}

// --- Typing ---------------------------------------------------------------------------------------------------------

bool C_RichTextEngine::IsProtected(TextPlace place) const
{
    // Callers ask about the places on both sides of a caret without checking them, so a place
    // outside the text counts as not protected.
    if (place < 0 || place >= GetLastPlace())
        return false;
    const size_t index = mDocument.FindParagraph(place);
    const S_Paragraph& paragraph = mDocument.GetParagraph(index);
    const int32_t offset = place - mDocument.GetStart(index);
    // The end of a paragraph is never protected, whatever format it has.
    return offset + 1 < paragraph.GetLength() && paragraph.GetFormat(offset)->style & kProtectedText;
}

// Protected text, such as a name in braces, can only be changed as a whole.
bool C_RichTextEngine::MayChange(S_TextRange range) const
{
    if (mIsReadOnly)
        return false;
    // A place is inside if the letters on both sides are protected, unless one name ends or
    // another begins there. In "{a}{b}" place 1 is inside, but place 3 is not. Only the ends of
    // the range are tested, so a whole name may be replaced.
    const auto IsInside = [this](TextPlace place) {
        return IsProtected(place - 1) && IsProtected(place) && mDocument.GetText(place - 1, place) != u"}" &&
               mDocument.GetText(place, place + 1) != u"{";
    };
    return !IsInside(range.begin) && !IsInside(range.end);
}

CharacterFormatPtr C_RichTextEngine::FormatOfNewText() const
{
    if (mNextFormat)
        return mNextFormat;
    S_TextRange range = GetSelection();
    // Objects at the start of the selection have no look that suits letters, so the first letter
    // behind them counts, if the selection has one.
    if (const TextPlace letter = PassObjects(range.begin); letter < range.end)
        range.begin = letter;
    const size_t index = mDocument.FindParagraph(range.begin);
    const S_Paragraph& paragraph = mDocument.GetParagraph(index);
    const int32_t offset = range.begin - mDocument.GetStart(index);
    const bool isReplaced = !range.IsEmpty() && offset + 1 < paragraph.GetLength();
    // Replaced text hands on the format of its first letter. Text that is only inserted continues
    // the letter before it: at offset 4 that is letter 3, and at offset 0 the first one of the
    // paragraph.
    const CharacterFormatPtr& like = paragraph.GetFormat(isReplaced ? offset : std::max(offset - 1, 0));
    const auto StaysInField = [&] {
        if (like->field->IsComputed())
            return false;
        // Between two letters of the same field the text belongs to it. At its edge this is
        // ambiguous, and mField decides, which remembers the field last typed in.
        if (!isReplaced)
            return like->field == mField || (offset > 0 && like->field == paragraph.GetFormat(offset)->field);
        // A link stays when its whole text is replaced. Other fields go, also those that a page keeps in links.
        const S_TextRange field = FindField(range.begin)->range;
        const std::u16string target = like->field->GetLinkTarget();
        const bool isLink = !target.empty() && target != kFieldLink;
        // For a selection from the start of a field at 10 to 20: a link keeps the new text up to
        // and including 20, another field does not. Of 12 to 18 both keep it.
        return isLink ? range.end <= field.end : field.begin < range.begin && range.end < field.end;
    };
    const bool isInField = !like->field || StaysInField();
    const bool isChanged = like->inserted || like->deleted;
    const bool isOfPage = like->element || paragraph.origin.element;
    // New text must not vanish in a hidden part of a page, so it takes the look of text that is
    // seen.
    if (like->style & kHiddenText && isOfPage)
        return std::make_shared<const S_CharacterFormat>(FindSeenLook(paragraph, *like));
    // If nothing has to be taken off, the same format is shared and no copy is made.
    if (!like->object && !(like->style & kProtectedText) && isInField && !isChanged)
        return like;
    // Text that leaves a field first looks for a format around it; the cleaned copy below is used
    // when there is none.
    if (const auto look = isInField ? std::nullopt : FindLookAroundLink(*like))
        return std::make_shared<const S_CharacterFormat>(*look);
    // The object, the protection and the marks of inserted or deleted text belong to the old
    // letters and must not spread to new ones.
    S_CharacterFormat format = *like;
    format.inserted = format.deleted = nullptr;
    format.object = nullptr;
    format.style &= ~kProtectedText;
    if (!isInField) {
        if (!format.field->GetLinkTarget().empty()) { // text typed behind a link is not a part of it
            format.style &= ~kUnderlined;
            format.colour = kAutomaticColour;
        }
        format.field = nullptr;
    }
    return std::make_shared<const S_CharacterFormat>(std::move(format));
}

void C_RichTextEngine::AfterChange(TextPlace caret, FieldPtr field)
{
    // A format chosen for the next text has to outlive the move of the caret by Select.
    const CharacterFormatPtr format = mNextFormat;
    Select(caret, caret);
    mNextFormat = format;
    // The field is only remembered while a letter beside the caret still has it; otherwise new
    // text would bring back a field that was erased.
    const auto isIn = [&](TextPlace place) { return place >= 0 && mDocument.GetFormat(place)->field == field; };
    mField = isIn(caret - 1) || isIn(caret) ? std::move(field) : nullptr; // else nothing is left of it
    mEditor.EndedAt(mCaret);
}

bool C_RichTextEngine::DeleteSelection()
{
    const S_TextRange range = GetSelection();
    if (range.IsEmpty() || !MayChange(range))
        return false;
    // Must be read before erasing, because afterwards another letter stands at this place.
    FieldPtr field = mDocument.GetFormat(range.begin)->field;
    AfterChange(EraseSelected(), std::move(field));
    return true;
}

bool C_RichTextEngine::Type(std::u16string_view text)
{
    const S_TextRange range = GetSelection();
    if (text.empty() || !MayChange(range))
        return false;
    // A letter behind a blank begins a new step, while a space still joins the word before it.
    // After typing "ab cd", the first undo removes "cd" and the second "ab ".
    const bool beginsWord = IsBlank(std::max(range.begin - 1, 0)) && text[0] != u' ';
    if (mIsTyping && !beginsWord && range.IsEmpty())
        mEditor.JoinNextStep();
    if (text[0] == kLineBreak || text[0] == u'\n') // a new line at the end of a field stands behind it
        mField = nullptr;
    // Has to be found before EraseSelected, since it depends on the text that is about to be
    // replaced.
    const CharacterFormatPtr format = FormatOfNewText();
    TextPlace end = range.begin;
    {
        const C_EditStep step(mEditor, mCaret);
        end = mEditor.InsertText(EraseSelected(), text, format);
    }
    PutCaret(end, end);
    mField = format->field;
    mEditor.EndedAt(mCaret);
    mIsTyping = true; // the listener then does not mark the unfinished word as a mistake
    Notify();
    return true;
}

static bool IsPreformatted(const S_Paragraph& paragraph)
{
    return paragraph.origin.element && paragraph.origin.element->name == "pre";
}

// The special cases come first and return; what is left splits the paragraph. Even then,
// formatting decides whether a new paragraph or only a new line results.
bool C_RichTextEngine::TypeParagraph()
{
    const S_TextRange range = GetSelection();
    if (!MayChange(range))
        return false;
    // Enter in an empty item ends the list.
    if (range.IsEmpty() && GetParagraphRange(mCaret).IsEmpty() && GetList()) {
        SetList({});
        return true;
    }
    // Where a text begins with a table, this is the only way to write above it.
    if (range.IsEmpty() && mCaret == 0 && GetCell()) {
        // A count of 0 removes nothing, so the empty paragraph is put in front of the first cell.
        // It takes the look of the cell's paragraph.
        auto above = std::make_shared<S_Paragraph>();
        above->endFormat = FormatOfNewText();
        above->format = mDocument.GetParagraph(0).format;
        above->origin = mDocument.GetParagraph(0).origin;
        mEditor.Replace(0, 0, {std::move(above)});
        AfterChange(0);
        return true;
    }
    // Preformatted text of a page stays one element until the user leaves it from an empty line at its end.
    if (IsPreformatted(mDocument.GetParagraph(mDocument.FindParagraph(range.begin)))) {
        // Enter behind "a" gives a line break. A second Enter finds the caret at the end, behind
        // that break, and leaves the element; everywhere else it adds another line.
        const std::u16string before = GetText({GetParagraphRange(mCaret).begin, mCaret});
        if (!range.IsEmpty() || !before.ends_with(kLineBreak) || mCaret < GetParagraphRange(mCaret).end)
            return Type({&kLineBreak, 1});
        // Selects the break that made the empty line, so that EraseSelected below removes it when
        // the new paragraph begins.
        Select(mCaret - 1, mCaret);
    }
    mField = nullptr; // a new line at the end of a field stands behind it
    const CharacterFormatPtr format = FormatOfNewText();
    if (format->field && format->field->isNamed)
        return Type({&kLineBreak, 1});
    TextPlace next = 0;
    {
        const C_EditStep step(mEditor, mCaret);
        next = mEditor.InsertText(EraseSelected(), u"\n", format);
        // Both halves have the format of the split paragraph, but only the first may keep its page
        // break, or the second would move to yet another page.
        if (mDocument.GetParagraph(mDocument.FindParagraph(next - 1)).format->pageBreakBefore)
            mEditor.ChangeParagraphs(next, next, [](S_ParagraphFormat& look) { look.pageBreakBefore = false; });
        // Only Enter at the end of a paragraph leads to the following style. A paragraph split in
        // the middle keeps its style in both halves.
        if (GetParagraphRange(next).IsEmpty())
            TakeFollowingStyle(next - 1);
    }
    AfterChange(next);
    return true;
}

void C_RichTextEngine::TakeFollowingStyle(TextPlace endOfParagraph)
{
    const size_t paragraph = mDocument.FindParagraph(endOfParagraph);
    const auto style = mDocument.styles.find(mDocument.GetParagraph(paragraph).format->styleNumber);
    if (style == mDocument.styles.end()) {
        LeaveHeading(endOfParagraph + 1);
    } else if (style->second.next >= 0 && style->second.next != style->first) {
        // ApplyStyle is given no place and works at the caret, which must therefore stand in the
        // new paragraph first.
        AfterChange(endOfParagraph + 1);
        ApplyStyle(style->second.next);
    }
}

// Pages of the web have no styles that say what follows a heading or preformatted text, so ordinary text does.
void C_RichTextEngine::LeaveHeading(TextPlace place)
{
    const size_t index = mDocument.FindParagraph(place);
    const ParagraphPtr heading = mDocument.GetParagraphs()[index];
    constexpr int16_t kText = 9;
    constexpr int32_t kGap = 120;
    // Only headings, with a level below kText, and preformatted paragraphs are left; items of a
    // list stay as they are.
    if ((heading->format->outlineLevel >= kText && !IsPreformatted(*heading)) || heading->format->list != 0)
        return;
    const S_HtmlElement* const element = heading->origin.element.get();
    // Takes the look that the page has around the element, where it is known, and otherwise plain
    // defaults.
    S_ParagraphFormat format = element && element->outerParagraph ? *element->outerParagraph : S_ParagraphFormat();
    format.before = format.after = kGap;
    auto text = std::make_shared<S_Paragraph>(*heading);
    text->format = std::make_shared<const S_ParagraphFormat>(std::move(format));
    text->endFormat = element && element->around ? element->around : mDocument.defaultFormat;
    // Without this the new paragraph would still count as a part of the heading's element.
    text->origin = {};
    mEditor.Replace(index, 1, {std::move(text)});
}

bool C_RichTextEngine::DeleteBackwards(bool word)
{
    if (HasSelection())
        return DeleteSelection();
    if (mDocument.IsBesideText(mCaret - 1) && !IsProtected(mCaret - 1)) {
        // The user shall see what the next press removes.
        Select(mCaret, mCaret - 1);
        return true;
    }
    const TextPlace from = word ? NextWord(mCaret, -1) : NextPlace(mCaret, -1);
    const size_t paragraph = mDocument.FindParagraph(mCaret);
    const bool isAtStart = mCaret == mDocument.GetStart(paragraph);
    if (isAtStart && GetList() && !mIsReadOnly) { // the first Backspace only removes the number
        SetList({});
        return true;
    }
    // Cells are not joined, nor is a table with the text around it.
    if (isAtStart && (paragraph == 0 || mDocument.GetParagraph(paragraph - 1).end != ParagraphEnd::Paragraph ||
                      mDocument.GetParagraph(paragraph - 1).depth != mDocument.GetParagraph(paragraph).depth))
        return false;
    // The first test stops Backspace right behind a protected name, where MayChange sees nothing
    // wrong. The second stops a longer deletion whose start falls into one.
    if (IsProtected(mCaret - 1) || !MayChange({from, mCaret}))
        return false;
    Erase({from, mCaret});
    return true;
}

bool C_RichTextEngine::DeleteForwards(bool word)
{
    if (HasSelection())
        return DeleteSelection();
    // Skips objects that stand beside the text, so that Delete removes the next letter and not an
    // object that happens to come before it.
    const TextPlace caret = PassObjects(mCaret);
    const size_t paragraph = mDocument.FindParagraph(caret);
    const bool isAtEnd = caret == mDocument.GetStart(paragraph + 1) - 1;
    // Only objects lie between the caret and the end of the paragraph. The first is selected, so
    // that it is seen before the next press deletes it.
    if (isAtEnd && caret > mCaret) { // no letter is left
        if (IsProtected(mCaret))
            return false;
        Select(mCaret, mCaret + 1);
        return true;
    }
    // The last paragraph has no follower to join, the end of a cell or row must stay, and a deeper
    // follower is the start of a table.
    if (isAtEnd && (paragraph + 1 == mDocument.GetParagraphs().size() ||
                    mDocument.GetParagraph(paragraph).end != ParagraphEnd::Paragraph ||
                    mDocument.GetParagraph(paragraph + 1).depth > mDocument.GetParagraph(paragraph).depth))
        return false;
    const TextPlace to = word ? NextWord(caret, 1) : NextPlace(caret, 1);
    if (IsProtected(caret) || !MayChange({caret, to}))
        return false;
    Erase({caret, to});
    return true;
}

bool C_RichTextEngine::PasteRtf(std::string_view rtf)
{
    C_TextDocument part;
    // The order matters: protection is checked before anything is read, and the document is only
    // touched once reading has succeeded.
    return MayChange(GetSelection()) && ReadRtf(rtf, part) && Paste(part);
}

bool C_RichTextEngine::PasteHtml(std::string_view page)
{
    if (!MayChange(GetSelection()))
        return false;
    C_TextDocument part;
    part.defaultFormat = mDocument.defaultFormat;
    ReadHtmlPart(page, part);
    return Paste(part);
}

bool C_RichTextEngine::Paste(const C_TextDocument& part)
{
    // Erasing and inserting become one step, so one undo brings the replaced text back.
    const C_EditStep step(mEditor, mCaret);
    const bool areCells = IsTable(part.GetParagraphs());
    // Cells pasted over selected cells are not erased here, as FillCells may fill them directly.
    if (HasSelection() && !(areCells && HasSelectedCells())) {
        // Looks for the first object of the part that stands beside the text; `place` ends at the
        // length if there is none.
        TextPlace place = 0;
        while (place < part.GetLength() && !part.IsBesideText(place))
            ++place;
        if (place < part.GetLength() && !HasSelectedCells()) // what comes beside the text replaces what stood there
            Erase(GetSelection());
        else
            AfterChange(EraseSelected());
    }
    // Inside a table, pasted cells go into the existing ones if possible. If FillCells declines,
    // the part is inserted as a whole.
    return (areCells && GetCell() && FillCells(part)) || InsertDocument(part);
}

void C_RichTextEngine::Undo()
{
    // SetCaret is used here and not AfterChange, which would call EndedAt and overwrite where
    // redoing another step puts the caret.
    if (CanUndo())
        SetCaret(mEditor.Undo());
}

void C_RichTextEngine::Redo()
{
    if (CanRedo())
        SetCaret(mEditor.Redo());
}

// --- Changes by the program -----------------------------------------------------------------------------------------

void C_RichTextEngine::InsertText(std::u16string_view text)
{
    // MayChange is not asked here, unlike in Type, so the program can also write into protected or
    // read-only text.
    const CharacterFormatPtr format = FormatOfNewText();
    TextPlace end = 0;
    {
        const C_EditStep step(mEditor, mCaret);
        end = mEditor.InsertText(EraseSelected(), text, format);
    }
    AfterChange(end, format->field);
}

void C_RichTextEngine::InsertText(TextPlace place, std::u16string_view text, const S_CharacterFormat& format)
{
    AfterChange(mEditor.InsertText(place, text, std::make_shared<const S_CharacterFormat>(format)));
}

// Inserts at the caret and does not erase the selection first, as PasteRtf does.
bool C_RichTextEngine::InsertRtf(std::string_view rtf)
{
    C_TextDocument part;
    return ReadRtf(rtf, part) && InsertDocument(part);
}

// Returns the text as a part of a field. A field of the application has one paragraph with several lines.
static TextStory PutIntoField(TextStory story, const std::shared_ptr<const S_TextField>& field)
{
    // A document of its own lets the editor change the formats of the whole story at once.
    C_TextDocument text;
    text.Replace(0, 1, std::move(story));
    C_DocumentEditor(text).ChangeCharacters(0, text.GetLength(), [&](S_CharacterFormat& format) {
        // In a named field all text gets that field, also text that had another. In other fields,
        // inner ones such as links are kept.
        if (field->isNamed || !format.field)
            format.field = field;
    });
    if (!field->isNamed)
        return text.GetParagraphs();
    auto lines = std::make_shared<S_Paragraph>(text.GetParagraph(0));
    for (const ParagraphPtr& line : std::span(text.GetParagraphs()).subspan(1)) {
        // Each former end becomes a letter: two cells "a" and "b" turn into "a", a tab and "b",
        // while paragraphs are parted by a line break.
        lines->AppendText({lines->end == ParagraphEnd::Cell ? u"\t" : &kLineBreak, 1}, lines->endFormat);
        lines->Append(*line);
    }
    // The joined paragraph may come from a cell or the end of a section, so it is detached from
    // both.
    lines->end = ParagraphEnd::Paragraph;
    lines->depth = 0;
    lines->row = nullptr;
    lines->section = nullptr;
    return {std::move(lines)};
}

// Always returns true, so that callers can chain it behind a reader that may fail.
bool C_RichTextEngine::InsertDocument(const C_TextDocument& part)
{
    const C_EditStep step(mEditor, mCaret);
    FreeCutTexts({mCaret, mCaret});
    FieldPtr field = FormatOfNewText()->field;
    TextStory story = TakeLooks(part);
    if (field) // the text of a field must not be torn apart, or the server would fill in each piece
        story = PutIntoField(story, field);
    AfterChange(mEditor.InsertStory(mCaret, story), std::move(field));
    return true;
}

void C_RichTextEngine::Erase(S_TextRange range)
{
    // The field is read while its letters still exist. Afterwards the caret goes to the start of
    // the range, because what followed has moved up to it.
    FieldPtr field = mDocument.GetFormat(range.begin)->field;
    const C_EditStep step(mEditor, mCaret);
    FreeCutTexts(range);
    mEditor.Erase(range.begin, range.end);
    AfterChange(range.begin, std::move(field));
}

} // namespace client
