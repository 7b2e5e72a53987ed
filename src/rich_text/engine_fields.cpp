// The engine's part for fields, bookmarks, pictures, and texts that are found by their look.
#include "rich_text/engine.h"
#include "rich_text/links.h"
#include "rich_text/pictures.h"

#include "platform/system/text.h"

#include <algorithm>

namespace client {

// --- Fields ---------------------------------------------------------------------------------------------------------

std::optional<S_FoundField> C_RichTextEngine::FindField(TextPlace place) const
{
    // A place on a paragraph's end yields no field here, even inside a field of several lines.
    // Only a letter can start the search, though the range found from it may run across such ends.
    if (place < 0 || place > GetLastPlace())
        return std::nullopt;
    size_t index = mDocument.FindParagraph(place);
    const S_Paragraph& paragraph = mDocument.GetParagraph(index);
    const int32_t offset = place - mDocument.GetStart(index);
    if (offset >= static_cast<int32_t>(paragraph.text.size()) || !paragraph.GetFormat(offset)->field)
        return std::nullopt;
    // The range starts as the one character and grows both ways while the neighbours carry the
    // same field object. Objects are compared, not instructions, so two fields of the same name
    // side by side stay apart. With the field on places 5 to 7, a search from 6 gives 5 to 8, the
    // end being exclusive.
    S_FoundField found{{place, place + 1}, paragraph.GetFormat(offset)->field};
    const auto IsIn = [&](TextPlace at) { // a field may have several lines, but it ends with its cell
        const size_t other = mDocument.FindParagraph(at);
        const S_Paragraph& text = mDocument.GetParagraph(other);
        const int32_t letter = at - mDocument.GetStart(other);
        return (letter < static_cast<int32_t>(text.text.size()) || text.end == ParagraphEnd::Paragraph) &&
               text.GetFormat(letter)->field == found.field;
    };
    while (found.range.begin > 0 && IsIn(found.range.begin - 1))
        --found.range.begin;
    // Stopping at the last place keeps the end of the document out of every range, so erasing a
    // field can't take it along.
    while (found.range.end < GetLastPlace() && IsIn(found.range.end))
        ++found.range.end;
    return found;
}

std::optional<S_FoundField> C_RichTextEngine::FindNextField(TextPlace place) const
{
    place = std::max(place, 0);
    for (size_t index = mDocument.FindParagraph(place); index < mDocument.GetParagraphs().size(); ++index) {
        const TextPlace start = mDocument.GetStart(index);
        int32_t begin = 0;
        for (const S_TextRun& run : mDocument.GetParagraph(index).runs) {
            // Ends of runs count from the start of their paragraph. In a paragraph that starts at
            // 100 with a field run from 5 to 9, place 103 leads to 105, and 107 finds the same
            // field as a whole, so the result may begin before the place. From 109 on the run is
            // passed.
            if (run.format->field && start + run.end > place)
                return FindField(std::max(start + begin, place));
            begin = run.end;
        }
    }
    return std::nullopt;
}

std::optional<S_FoundField> C_RichTextEngine::FindField(const FieldPtr& field) const
{
    // Looks for this very object, so a pointer kept from before RenameField finds nothing, as
    // renaming makes a new one. Each search goes on at the end of the field before, which lets the
    // loop advance.
    auto found = FindNextField(0);
    while (found && found->field != field)
        found = FindNextField(found->range.end);
    return found;
}

void C_RichTextEngine::InsertField(std::u16string_view name, std::u16string_view text)
{
    auto field = std::make_shared<S_TextField>();
    field->instruction = name;
    field->isNamed = true;
    // Taken before EraseSelected, because the format depends on what is selected.
    S_CharacterFormat format = *FormatOfNewText();
    format.field = std::move(field);
    // The step covers the erasing and the inserting, so that they are undone together.
    const C_EditStep step(mEditor, mCaret);
    InsertText(EraseSelected(), text, format);
}

std::u16string MakeLinkInstruction(std::u16string_view target)
{
    // Quotation marks and backslashes get a backslash before them, otherwise a quotation mark in
    // the target would end it too early. The target a\b is written as a\\b.
    std::u16string instruction = u"HYPERLINK \"";
    for (const char16_t character : target) {
        if (character == u'"' || character == u'\\')
            instruction += u'\\';
        instruction += character;
    }
    return instruction + u'"';
}

void C_RichTextEngine::MakeLink(std::u16string_view target)
{
    // Made once outside the lambda, so that all pieces of a selection with mixed formats share one
    // object and FindField sees a single link.
    const auto field = std::make_shared<S_TextField>();
    field->instruction = MakeLinkInstruction(target);
    ChangeCharacterFormat([&field](S_CharacterFormat& format) {
        format.field = field;
        // A picture takes the link but keeps its look; underline and colour are for letters.
        if (format.object)
            return;
        format.style |= kUnderlined;
        format.colour = 0xFF0000; // blue
    });
}

std::u16string C_RichTextEngine::GetFieldText(const S_FoundField& field) const
{
    // The placeholder of an empty field is removed, so such a field reads as empty. Line breaks
    // and ends of paragraphs both come out as \n and can't be told apart afterwards.
    std::u16string text = GetText(field.range);
    std::erase(text, kNoTextYet);
    std::ranges::replace(text, kLineBreak, u'\n');
    return text;
}

TextPlace C_RichTextEngine::SetFieldText(const S_FoundField& field, std::u16string_view text)
{
    // The whole new text looks like the field's first character. This format also carries the
    // field itself, which is how the new text comes to belong to it. The range must still hold, so
    // nothing may change the text between finding the field and this call.
    S_CharacterFormat format = *mDocument.GetFormat(field.range.begin);
    format.object = nullptr; // a picture may have stood in the field
    // A field exists only as a format of characters, so it needs at least one; GetFieldText leaves
    // this one out.
    if (text.empty())        // the empty field stays, so that it can get another text later
        text = {&kNoTextYet, 1};
    const C_EditStep step(mEditor, mCaret);
    const TextPlace end =
        mEditor.InsertText(field.range.begin, text, std::make_shared<const S_CharacterFormat>(std::move(format)));
    // The old text now stands behind the new one, moved by its length. For a field from 10 to 14
    // and six new letters, `end` is 16 and 16 to 20 is erased.
    mEditor.Erase(end, field.range.end + (end - field.range.begin));
    AfterChange(end);
    return end;
}

void C_RichTextEngine::RenameField(const S_FoundField& field, std::u16string_view name)
{
    auto renamed = std::make_shared<S_TextField>(*field.field);
    renamed->instruction = name;
    // Only characters of this field change; those of another field within the range keep theirs.
    ChangeCharacterFormat(field.range, [&](S_CharacterFormat& format) {
        if (format.field == field.field)
            format.field = renamed;
    });
}

void C_RichTextEngine::LeaveFields()
{
    if (mSelectedCells)
        return;
    const auto FindAround = [this](TextPlace edge) {
        const auto field = FindField(edge);
        // Only an edge strictly inside a field counts. At its first character the caret is already
        // in front of it.
        return field && field->range.begin < edge ? field->range : S_TextRange{edge, edge};
    };
    const S_TextRange selection = GetSelection();
    const TextPlace end = FindAround(selection.end).end;
    // With a field from 10 to 16, a caret at 13 goes to 16, while a selection from 13 to 20
    // becomes 10 to 20.
    const TextPlace begin = selection.IsEmpty() ? end : FindAround(selection.begin).begin;
    // `mField` is asked as well because a caret at the field's end, which FindAround takes as
    // outside, may still write into the field.
    if (mField || S_TextRange{begin, end} != selection) // otherwise the look chosen for the next text holds on
        PutCaret(begin, end);
}

void C_RichTextEngine::FreeCutTexts(S_TextRange changed)
{
    for (const TextPlace edge : {changed.begin, changed.end}) {
        const auto field = FindField(edge);
        // A field that lies wholly within the change is not cut and stays a field. The paragraph
        // must reach to the field's end: with a paragraph end at 40, a field from 10 to 16 cut at
        // 12 becomes text, but one from 10 to 90 doesn't.
        if (field && field->range.begin < edge && field->field->IsComputed() &&
            GetParagraphRange(edge).end >= field->range.end) // a table of contents has many lines and stays
            ConvertFieldToText(*field);
    }
}

void C_RichTextEngine::ConvertFieldToText(const S_FoundField& field)
{
    // Without its field the placeholder would be left behind as a stray character, so an empty
    // field is erased instead.
    if (GetFieldText(field).empty()) {
        Erase(field.range);
        return;
    }
    ChangeCharacterFormat(field.range, [&](S_CharacterFormat& format) {
        // Text of a field within another one falls back to the outer field rather than leaving
        // both.
        if (format.field == field.field)
            format.field = field.field->outer;
        format.style &= ~kProtectedText;
    });
}

// --- Bookmarks ------------------------------------------------------------------------------------------------------

void C_RichTextEngine::SetBookmark(std::u16string_view name)
{
    const C_EditStep step(mEditor, mCaret);
    // A name can only mark one place, so the former one is removed.
    for (size_t index = 0; index < mDocument.GetParagraphs().size(); ++index) {
        const S_Paragraph& paragraph = mDocument.GetParagraph(index);
        if (std::ranges::none_of(paragraph.marks, [&](const S_TextMark& mark) {
                return mark.kind != S_TextMark::Kept && mark.name == name;
            }))
            continue;
        // Paragraphs are changed as copies that go through the editor, which makes the change a
        // part of the undo step. Marks of the kind `Kept` stay, even with the same name.
        auto copy = std::make_shared<S_Paragraph>(paragraph);
        std::erase_if(copy->marks,
                      [&](const S_TextMark& mark) { return mark.kind != S_TextMark::Kept && mark.name == name; });
        mEditor.Replace(index, 1, {std::move(copy)});
    }
    const S_TextRange range = GetSelection();
    const auto Mark = [&](TextPlace place, S_TextMark::Kind kind) {
        const size_t index = mDocument.FindParagraph(place);
        auto copy = std::make_shared<S_Paragraph>(mDocument.GetParagraph(index));
        const int32_t offset = place - mDocument.GetStart(index);
        // Marks are sorted by place, and a new one goes behind those at the same place: with marks
        // at 2, 5, 5 and 9, one for 5 is put before the 9.
        const auto behind = std::ranges::upper_bound(copy->marks, offset, {}, &S_TextMark::place);
        copy->marks.insert(behind, {offset, kind, std::u16string(name)});
        mEditor.Replace(index, 1, {std::move(copy)});
    };
    // The start has to be set first. Without a selection both marks have the same place, and their
    // order in the list is the order of these calls.
    Mark(range.begin, S_TextMark::BookmarkStart);
    Mark(range.end, S_TextMark::BookmarkEnd);
    Notify();
}

std::optional<TextPlace> C_RichTextEngine::FindBookmark(std::u16string_view name) const
{
    for (size_t index = 0; index < mDocument.GetParagraphs().size(); ++index) {
        for (const S_TextMark& mark : mDocument.GetParagraph(index).marks) {
            if (mark.kind == S_TextMark::BookmarkStart && mark.name == name)
                return mDocument.GetStart(index) + mark.place;
        }
    }
    return std::nullopt;
}

// --- Objects --------------------------------------------------------------------------------------------------------

void C_RichTextEngine::InsertObject(const S_TextObject& object)
{
    S_CharacterFormat format = *FormatOfNewText();
    format.object = std::make_shared<const S_TextObject>(object);
    const C_EditStep step(mEditor, mCaret);
    InsertText(EraseSelected(), std::u16string(1, kObjectCharacter), format);
}

void C_RichTextEngine::InsertPicture(std::string_view file, int32_t width, int32_t height)
{
    S_TextObject picture = MakePicture(file);
    // Returning before InsertObject leaves the selection as it was when the file gives no picture.
    if (picture.data.empty())
        return;
    // A size counts only if both values are given; a single one is ignored.
    if (width > 0 && height > 0) {
        picture.width = width;
        picture.height = height;
    }
    const int32_t room = mLayout.GetFlow().GetWidth();
    if (picture.width > room) {
        // The height comes first, as it needs the old width. With room for 9000, a picture of
        // 12000 by 6000 becomes 9000 by 4500. This also limits a size given by the caller.
        picture.height = MulDiv(picture.height, room, picture.width);
        picture.width = room;
    }
    InsertObject(picture);
}

const S_TextObject* C_RichTextEngine::GetObject(TextPlace place) const
{
    place = std::clamp(place, 0, GetLastPlace());
    const size_t index = mDocument.FindParagraph(place);
    const S_Paragraph& paragraph = mDocument.GetParagraph(index);
    const int32_t offset = place - mDocument.GetStart(index);
    // The document keeps ownership of the object, so the pointer must not be kept across changes.
    return offset < static_cast<int32_t>(paragraph.text.size()) ? paragraph.GetFormat(offset)->object.get() : nullptr;
}

std::optional<TextPlace> C_RichTextEngine::FindObject(const std::shared_ptr<const S_TextObject>& object) const
{
    for (size_t index = 0; index < mDocument.GetParagraphs().size(); ++index) {
        int32_t place = 0;
        for (const S_TextRun& run : mDocument.GetParagraph(index).runs) {
            // Compares the object itself, not its content. After ReplaceObject or ResizeObject a
            // former pointer no longer matches, since both put a new object in place.
            if (run.format->object == object)
                return mDocument.GetStart(index) + place;
            place = run.end;
        }
    }
    return std::nullopt;
}

void C_RichTextEngine::ResizeObject(TextPlace place, int32_t width, int32_t height)
{
    const S_TextObject* object = GetObject(place);
    if (!object)
        return;
    S_TextObject resized = *object;
    resized.width = std::max(width, 1);
    resized.height = std::max(height, 1);
    ReplaceObject(place, resized);
}

void C_RichTextEngine::ReplaceObject(TextPlace place, const S_TextObject& object)
{
    ChangeCharacterFormat({place, place + 1}, [&](S_CharacterFormat& format) {
        // A letter at this place stays a letter; only an existing object is exchanged.
        if (format.object)
            format.object = std::make_shared<const S_TextObject>(object);
    });
}

// --- By look --------------------------------------------------------------------------------------------------------

std::optional<S_TextRange> C_RichTextEngine::FindStyledRun(uint32_t style, TextPlace from) const
{
    from = std::max(from, 0);
    for (size_t index = mDocument.FindParagraph(from); index < mDocument.GetParagraphs().size(); ++index) {
        const TextPlace start = mDocument.GetStart(index);
        std::optional<S_TextRange> found;
        TextPlace begin = start;
        for (const S_TextRun& run : mDocument.GetParagraph(index).runs) {
            const TextPlace end = start + run.end;
            // All the wanted styles must be set, further ones don't matter, and runs that end at
            // or before `from` are passed.
            const bool isWanted = (run.format->style & style) == style && end > from;
            // Neighbouring runs that differ in other respects are joined. With bold from 0 to 4,
            // bold italic from 4 to 9 and plain text behind, a search for bold from 2 gives 2 to
            // 9.
            if (isWanted && !found)
                found = S_TextRange{std::max(begin, from), end};
            else if (isWanted)
                found->end = end;
            else if (found)
                return found;
            begin = end;
        }
        // A run that reaches the end of the paragraph is returned here, so the result never goes
        // on into the next one.
        if (found)
            return found;
    }
    return std::nullopt;
}

} // namespace client
