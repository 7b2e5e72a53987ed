/*
 * Finds the bounds of placeholders by their protected characters and keeps edits from cutting
 * them. The searches walk from a place over protected characters until they meet the brace, and
 * the functions for ranges, the caret and insertion build on their answers.
 */
#include "editors/engine/placeholders.h"

#include <algorithm>

namespace client {

namespace {

// Returns the protected character at a place; 0 if it is not protected, or outside of the text.
char16_t ProtectedCharacterAt(const C_RichTextEngine& engine, TextPlace place)
{
    if (place < 0 || place >= engine.GetLastPlace())
        return 0;
    const C_TextDocument& document = engine.GetDocument();
    const size_t index = document.FindParagraph(place);
    const S_Paragraph& paragraph = document.GetParagraph(index);
    const int32_t offset = place - document.GetStart(index);
    // A paragraph's end has no character in text and gives 0, so a search never leaves the
    // paragraph.
    if (offset >= static_cast<int32_t>(paragraph.text.size()) || !(paragraph.GetFormat(offset)->style & kProtectedText))
        return 0;
    return paragraph.text[static_cast<size_t>(offset)];
}

// The first unprotected character ends the search. In {Name} at 10 to 15, a search from 12 finds
// 10 backwards and 15 forwards.
std::optional<TextPlace> FindBrace(const C_RichTextEngine& engine, TextPlace place, char16_t brace, TextPlace step)
{
    for (char16_t character; (character = ProtectedCharacterAt(engine, place)) != 0; place += step) {
        if (character == brace)
            return place;
    }
    return std::nullopt;
}

} // namespace

std::optional<TextPlace> FindFieldStart(const C_RichTextEngine& engine, TextPlace place)
{
    return FindBrace(engine, place, u'{', -1);
}

std::optional<TextPlace> FindFieldEnd(const C_RichTextEngine& engine, TextPlace place)
{
    return FindBrace(engine, place, u'}', 1);
}

S_TextRange ExtendOverPlaceholders(const C_RichTextEngine& engine, S_TextRange range)
{
    if (range.IsEmpty())
        return range;
    range.begin = FindFieldStart(engine, range.begin).value_or(range.begin);
    // The end of a range lies behind its last character, so the search starts one before it. With
    // a placeholder at 10 to 15, the range 12 to 14 becomes 10 to 16.
    if (const auto end = FindFieldEnd(engine, range.end - 1))
        range.end = *end + 1;
    return range;
}

void SelectWholePlaceholders(C_RichTextEngine& engine)
{
    const S_TextRange selection = engine.GetSelection();
    if (const S_TextRange whole = ExtendOverPlaceholders(engine, selection); whole != selection)
        engine.Select(whole.begin, whole.end);
}

void LeavePlaceholder(C_RichTextEngine& engine)
{
    if (engine.HasSelection()) {
        SelectWholePlaceholders(engine);
        return;
    }
    const auto begin = FindFieldStart(engine, engine.GetCaret());
    const auto end = FindFieldEnd(engine, engine.GetCaret());
    // A caret right before the opening brace is not inside, so it stays.
    if (begin && end && *begin < engine.GetCaret())
        engine.SetCaret(*end + 1);
}

void InsertPlaceholder(C_RichTextEngine& engine, const std::u16string& name)
{
    LeavePlaceholder(engine);
    // The step begins before the first change, so erasing and inserting are undone together.
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    if (engine.HasSelection())
        engine.Erase(engine.GetSelection());
    S_CharacterFormat format = *engine.FormatOfNewText();
    format.field = nullptr;
    // The searches above know a placeholder only by this style.
    format.style |= kProtectedText;
    engine.InsertText(engine.GetCaret(), u"{" + name + u"}", format);
}

S_TextRange GetWordAtCaret(const C_RichTextEngine& engine)
{
    const C_TextDocument& document = engine.GetDocument();
    const size_t index = document.FindParagraph(engine.GetCaret());
    const TextPlace start = document.GetStart(index);
    const std::u16string& text = document.GetParagraph(index).text;
    const auto IsBlank = [&](size_t place) { return place >= text.size() || text[place] <= u' '; };
    auto begin = static_cast<size_t>(engine.GetCaret() - start);
    // With "red fox" and one blank behind it, a caret at 8 steps back to the blank at 7, and the
    // loop goes on to 4, so the word is 4 to 7. After two blanks the result is empty.
    if (begin > 0 && IsBlank(begin))
        --begin;
    while (begin > 0 && !IsBlank(begin - 1))
        --begin;
    size_t end = begin;
    while (!IsBlank(end))
        ++end;
    return {start + static_cast<TextPlace>(begin), start + static_cast<TextPlace>(end)};
}

} // namespace client
