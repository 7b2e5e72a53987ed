/*
 * Carries out the commands a server sends to the rich text element and answers its questions. A
 * table pairs command numbers with member functions, which mostly turn their arguments into wide
 * text and pass the work to the engine of mEdit. Methods for fields share two walkers:
 * MarkFieldTexts looks for listed texts in the document, ForEachField goes through fields that
 * exist already. Both bundle their edits with ChangeTogether and use the engine's change count to
 * decide whether the selection must be set again. That count also ties QueryDocument to the
 * sending code of the element, through mKnownChanges.
 */
#include "editors/rich_text_editor.h"

#include "base/process/client_settings.h"
#include "base/text/text_sniffing.h"
#include "base/values/country_entry.h"
#include "editors/document_orders.h"
#include "editors/engine/placeholders.h"
#include "editors/style_list.h"
#include "forms/element_commands.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/values/bitmap_value.h"
#include "gui/thread_resources.h"
#include "platform/exchange/global_memory.h"
#include "platform/system/code_pages.h"
#include "rich_text/html_reader.h"
#include "rich_text/hyphenation.h"
#include "rich_text/rtf_reader.h"

#include <algorithm>

namespace client {

namespace {

std::u16string ToWide(const C_MultiString& text)
{
    return std::u16string(text.GetU().GetView());
}

// A number is unique only within its kind: 1 is both a switch and a query for the ruler, and 215
// both sets and asks for the zoom. Entries under Change edit the document or its formats, while
// those under Order move the caret or alter view and settings.
constexpr S_WidgetCommand kRichTextCommands[] = {
    Change<&C_Feme_RTFEdit::InsertText>(15),
    Change<&C_Feme_RTFEdit::SetFieldTexts>(38),
    Change<&C_Feme_RTFEdit::InsertNamedPlace>(43),
    Change<&C_Feme_RTFEdit::InsertField>(51),
    Change<&C_Feme_RTFEdit::SetFieldText, true>(53),
    Change<&C_Feme_RTFEdit::TurnFieldIntoText, true>(54),
    Change<&C_Feme_RTFEdit::RenameField, true>(55),
    Order<&C_Feme_RTFEdit::OfferLanguages>(57),
    Change<&C_Feme_RTFEdit::InsertGraphic, -1>(59),
    Order<&C_Feme_RTFEdit::GoToBookmark>(133),
    Change<&C_Feme_RTFEdit::SetTextColours, -1>(143),
    Change<&C_Feme_RTFEdit::ReadStyles>(152),
    Order<&C_Feme_RTFEdit::SetEditorOption>(158),
    Change<&C_Feme_RTFEdit::SetBookmark>(164),
    Order<&C_Feme_RTFEdit::SetViewByName>(187),
    Order<&C_Feme_RTFEdit::SetZoom>(215),
    Switch<&C_Feme_RTFEdit::ShowRuler>(1),
    Switch<&C_Feme_RTFEdit::ShowToolbar>(2),
    Switch<&C_Feme_RTFEdit::ShowMenuBar>(26),
    Query<&C_Feme_RTFEdit::QueryRuler>(1),
    Query<&C_Feme_RTFEdit::QueryDocument>(29),
    Query<&C_Feme_RTFEdit::QuerySelectedText>(35),
    Query<&C_Feme_RTFEdit::QueryFields>(56),
    Query<&C_Feme_RTFEdit::QueryZoom>(215),
};

} // namespace

// With constinit the build fails if the table needs code at start-up, so it is complete before
// constructors of other static objects run.
constinit const S_WidgetCommands C_Feme_RTFEdit::kCommands{kRichTextCommands};

void C_Feme_RTFEdit::InsertText(const C_MultiString& text)
{
    const std::u16string wide = ToWide(text);
    C_RichTextEngine& engine = mEdit.GetEngine();
    engine.SetCaret(engine.GetCaret()); // what is selected is not replaced
    // RTF is recognised in the narrow form, so the text is converted before the test. HTML and
    // plain text go on from the wide form instead, which keeps characters that the ANSI code page
    // lacks.
    if (const std::string narrow = AnsiFromWide(wide); IsRtf(narrow)) {
        engine.InsertRtf(narrow);
    } else if (LooksLikeHtmlW(wide.c_str())) {
        C_TextDocument html;
        // The default format must be set before reading, so that the reader works on a document
        // that already has the target's font.
        html.defaultFormat = engine.GetDocument().defaultFormat;
        ReadHtmlPart(Utf8FromWide(wide), html);
        engine.InsertDocument(html);
    } else {
        engine.InsertText(wide);
    }
}

void C_Feme_RTFEdit::InsertNamedPlace(const C_MultiString& name)
{
    // One character that fails HasAnsi drops the whole command. An empty name passes, because
    // all_of is true for an empty range.
    if (const std::u16string text = ToWide(name); std::ranges::all_of(text, HasAnsi))
        InsertPlaceholder(mEdit.GetEngine(), text);
}

void C_Feme_RTFEdit::InsertGraphic(int32_t graphicId)
{
    if (const std::string file = GetGraphicFile(graphicId); !file.empty())
        mEdit.GetEngine().InsertPicture(file);
}

// Looks for a drawing first and for an image second, and returns the bytes of a picture file. An
// empty string means that neither could be had, and InsertGraphic then leaves the document alone.
std::string C_Feme_RTFEdit::GetGraphicFile(int32_t id) const
{
    if (const C_StringA* drawing = GetController()->GetGraphicTable().GetEmfData(id)) // drawings stay sharp at any size
        return std::string(drawing->GetView());
    C_ImageValueRepresentation* image = GetController()->GetGraphicTable().GetImageRepresentation(id);
    // Without a colour in the settings, white stands in for the transparent parts.
    const COLORREF transparent = g_ClientSettings.rtfTransparentColour != S_ClientSettings::kNoColour
                                     ? static_cast<COLORREF>(g_ClientSettings.rtfTransparentColour)
                                     : 0xFFFFFF;
    const HGLOBAL block = image ? image->CreatePackedDib(transparent) : 0;
    if (!block)
        return {};
    // The pointer holds only while the block is locked, so the bytes are copied before
    // GlobalUnlock. The block belongs to this method and must be freed here. GlobalSize may exceed
    // what was asked for at allocation, so the copy can have spare bytes at its end.
    const auto* bytes = static_cast<const uint8_t*>(GlobalLock(block));
    const std::vector<uint8_t> file = PackedDIBToBmpFileImage(std::vector<uint8_t>(bytes, bytes + GlobalSize(block)));
    GlobalUnlock(block);
    GlobalFree(block);
    return {file.begin(), file.end()};
}

void C_Feme_RTFEdit::GoToBookmark(const C_StringA& name)
{
    // An unknown name moves nothing. A bookmark at place 0 still counts as found, since the test
    // is for a result and not for the number.
    if (const auto place = mEdit.GetEngine().FindBookmark(WideFromAnsi(name.GetView()))) {
        mEdit.GetEngine().SetCaret(*place);
        mEdit.ScrollTo(*place);
    }
}

void C_Feme_RTFEdit::SetBookmark(const C_StringA& name)
{
    mEdit.GetEngine().SetBookmark(WideFromAnsi(name.GetView()));
}

bool C_Feme_RTFEdit::FindText(const C_SyntaxEditor::S_Search& search, int32_t)
{
    const uint32_t options =
        (search.matchesCase ? uint32_t{kFindCase} : 0) | (search.isWholeWord ? uint32_t{kFindWord} : 0);
    return mEdit.Find(search.text.GetView(), options);
}

// --- Fields ---------------------------------------------------------------------------------------------------------

// Longer texts are marked first, so that a short one does not split them.
void C_Feme_RTFEdit::SetFieldTexts(const C_MultiStringList& texts)
{
    std::vector<C_MultiString> sorted(texts.begin(), texts.end());
    // "New York" (8 letters) comes before "York" (4), so it becomes a field as a whole, and the
    // later search for "York" skips the hit inside it. The sort is stable, so texts of equal
    // length keep the order in which they were sent.
    std::ranges::stable_sort(sorted, std::greater(), [](const C_MultiString& text) { return text.GetU().GetLength(); });
    // The former list is handed on because its fields have to be turned back into text before the
    // new ones are marked.
    const C_MultiStringList former = std::exchange(mFieldTexts, {});
    for (const C_MultiString& text : sorted)
        mFieldTexts.Add(text);
    MarkFieldTexts(former);
}

// Frees the fields of the former list, then marks the texts in mFieldTexts. ShowReadDocument
// passes an empty list, as a document just loaded needs only the marking.
void C_Feme_RTFEdit::MarkFieldTexts(const C_MultiStringList& former)
{
    C_RichTextEngine& engine = mEdit.GetEngine();
    const S_TextRange selection = engine.GetSelection();
    const auto ForEach = [&](const C_MultiString& text, const auto& change) {
        const std::u16string wanted = ToWide(text);
        TextPlace place = 0;
        // The search ignores capitals, as kFindCase is not given. Going on from the end of each
        // hit keeps the loop from finding the same place again.
        while (const auto found = engine.Find(wanted, kFindWord, place)) {
            change(*found, wanted);
            place = found->end;
        }
    };
    const auto Free = [&](const C_MultiString& text) {
        ForEach(text, [&](const S_TextRange& range, const std::u16string& name) {
            // Only a named field whose instruction is exactly this text is dissolved. Other fields
            // that merely show the same words stay.
            const auto field = engine.FindField(range.begin);
            if (field && field->field->isNamed && field->field->instruction == name)
                engine.ConvertFieldToText(*field);
        });
    };
    const auto Mark = [&](const C_MultiString& text) {
        ForEach(text, [&](const S_TextRange& range, const std::u16string& name) {
            // Text that already lies in a field is passed over, so marking the same document twice
            // does not nest fields.
            if (!engine.FindField(range.begin)) {
                engine.Select(range.begin, range.end);
                engine.InsertField(name, engine.GetText(range)); // the text in the document may have other capitals
            }
        });
    };
    engine.ChangeTogether([&] {
        const uint32_t changes = engine.CountChanges();
        std::ranges::for_each(former, Free);
        std::ranges::for_each(mFieldTexts, Mark);
        if (engine.CountChanges() != changes) // selecting anew would end a selection of cells
            engine.Select(selection.begin, selection.end);
    });
}

// Changes the field at the caret, or all fields of that name. `change` returns where to go on.
bool C_Feme_RTFEdit::ForEachField(const C_StringA& name, bool all,
                                  const std::function<TextPlace(const S_FoundField&)>& change)
{
    C_RichTextEngine& engine = mEdit.GetEngine();
    const std::u16string wanted = WideFromAnsi(name.GetView());
    // Names are compared with their capitals, and fields without a name never match.
    const auto IsWanted = [&](const std::optional<S_FoundField>& field) {
        return field && field->field->isNamed && field->field->instruction == wanted;
    };
    S_TextRange selection = engine.GetSelection();
    if (!all) {
        auto field = engine.FindField(selection.begin);
        // With the caret right behind a field, the place itself may no longer belong to it, so the
        // place before is tried too. At 0 there is none.
        if (!IsWanted(field) && selection.begin > 0)
            field = engine.FindField(selection.begin - 1);
        if (!IsWanted(field))
            return false;
        // The returned place matters only for the walk through all fields, so it is dropped here.
        change(*field);
        return true;
    }
    bool isAny = false;
    engine.ChangeTogether([&] {
        const uint32_t changes = engine.CountChanges();
        for (auto field = engine.FindNextField(0); field;) {
            const TextPlace end = field->range.end;
            const TextPlace next = IsWanted(field) ? change(*field) : end;
            // Say a field at 10 to 15 grows to end at 18. An edge at 20 moves to 20 + 18 - 15 =
            // 23, and one at 12 stays. If the field shrinks to end at 11 instead, an edge at 14 is
            // pulled back to 11.
            for (TextPlace* edge : {&selection.begin, &selection.end}) // the selection stays at its letters
                *edge = *edge >= end ? *edge + next - end : std::min(*edge, next);
            isAny = isAny || IsWanted(field);
            // The lower bound of begin + 1 makes each round advance, even when the change has left
            // nothing of the field.
            field = engine.FindNextField(std::max(next, field->range.begin + 1));
        }
        if (engine.CountChanges() != changes) // selecting anew would end a selection of cells
            engine.Select(selection.begin, selection.end);
    });
    return isAny;
}

// Makes a field from the selection, or from the word around the caret. If there is neither, it
// inserts the given text as a new field at the caret.
void C_Feme_RTFEdit::InsertField(const C_MultiString& text, const C_StringA& name)
{
    C_RichTextEngine& engine = mEdit.GetEngine();
    S_TextRange shown = engine.GetSelection();
    if (shown.IsEmpty())
        shown = GetWordAtCaret(engine);
    std::u16string display = engine.GetText(shown);
    // For a word at 4 to 9 and the caret at 6, the word becomes the field. With the caret at 9 the
    // word stays as it is, and the sent text goes in behind it.
    if (!engine.HasSelection() && shown.end <= engine.GetCaret()) { // there is no word, or it ends at the caret
        shown = engine.GetSelection();
        display = ToWide(text);
    }
    if (display.empty())
        return;
    engine.Select(shown.begin, shown.end);
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    engine.InsertField(WideFromAnsi(name.GetView()), display);
    // The caret is expected right behind the inserted text, so its range is counted backwards:
    // caret 20 and 5 letters give 15 to 20. Adding the bit with |= keeps the other styles of the
    // text.
    const TextPlace end = engine.GetCaret();
    engine.ChangeCharacterFormat({end - static_cast<TextPlace>(display.size()), end},
                                 [](S_CharacterFormat& format) { format.style |= kProtectedText; });
}

void C_Feme_RTFEdit::SetFieldText(const C_MultiString& text, const C_StringA& name, bool all)
{
    const std::u16string wide = ToWide(text);
    C_RichTextEngine& engine = mEdit.GetEngine();
    ForEachField(name, all, [&](const S_FoundField& field) {
        // A field that already shows the text is not touched. The change count then stays the
        // same, and ForEachField leaves the selection alone.
        return engine.GetFieldText(field) == wide ? field.range.end : engine.SetFieldText(field, wide);
    });
}

void C_Feme_RTFEdit::TurnFieldIntoText(const C_StringA& name, bool all)
{
    ForEachField(name, all, [&](const S_FoundField& field) {
        // The new end follows from the change in length of the document. If the last place goes
        // from 100 to 98, a field that ended at 15 now ends at 13.
        const TextPlace length = mEdit.GetEngine().GetLastPlace();
        mEdit.GetEngine().ConvertFieldToText(field);
        return field.range.end + mEdit.GetEngine().GetLastPlace() - length; // a field without text is gone
    });
}

void C_Feme_RTFEdit::RenameField(const C_StringA& name, const C_StringA& newName, bool all)
{
    if (name.GetView() == newName.GetView())
        return;
    ForEachField(name, all, [&](const S_FoundField& field) {
        // Renaming is taken to leave the text where it is, so field.range still serves for the
        // format and as the place to go on.
        mEdit.GetEngine().RenameField(field, WideFromAnsi(newName.GetView()));
        mEdit.GetEngine().ChangeCharacterFormat(field.range,
                                                [](S_CharacterFormat& format) { format.style |= kProtectedText; });
        return field.range.end;
    });
}

// Writes text and name of every field, one pair after the other.
void C_Feme_RTFEdit::QueryFields(C_Buffer& answer)
{
    const C_RichTextEngine& engine = mEdit.GetEngine();
    // No count precedes the pairs, and fields without a name are left out.
    for (auto field = engine.FindNextField(0); field; field = engine.FindNextField(field->range.end)) {
        if (!field->field->isNamed)
            continue;
        answer.WriteStringA(C_StringA(AnsiFromWide(engine.GetFieldText(*field))));
        answer.WriteStringA(C_StringA(AnsiFromWide(field->field->instruction)));
    }
}

// --- Looks ----------------------------------------------------------------------------------------------------------

void C_Feme_RTFEdit::SetTextColours(int32_t foreground, int32_t background)
{
    if (!mEdit.GetEngine().HasSelection())
        return;
    // Any negative number means automatic. Zero is a real colour, black.
    const auto Colour = [](int32_t colour) { return colour < 0 ? kAutomaticColour : static_cast<COLORREF>(colour); };
    mEdit.GetEngine().ChangeCharacterFormat([&](S_CharacterFormat& format) {
        format.colour = Colour(foreground);
        format.background = Colour(background);
    });
}

void C_Feme_RTFEdit::ReadStyles(C_Buffer& styles)
{
    // Reading the list alone does not reach the engine; SetLanguage applies it.
    GetRtfStyleList().ReadNested(styles);
    SetLanguage();
}

void C_Feme_RTFEdit::OfferLanguages(bool on)
{
    if (!mEdit.GetEngine().IsReadOnly())
        mEdit.OfferLanguages(on);
}

// Styles and hyphenation follow the element's language.
void C_Feme_RTFEdit::SetLanguage()
{
    // The cast keeps the low 16 bits, so 0xFFFF reads as -1 too. In that case the language of the
    // user interface is taken.
    auto language = static_cast<int16_t>(GetFormatId());
    if (language == -1)
        language = static_cast<int16_t>(C_Gui__ThreadIcons::GetCurrent()->GetLanguage());
    GetRtfStyleList().ApplyStyleList(mEdit.GetEngine(), language);
    // Without a country entry the layout keeps the separator it has.
    if (const C_LaenderCache_Eintrag* country = mEdit.GetCountryEntry())
        mEdit.GetEngine().GetLayout().SetDecimalSeparator(static_cast<char16_t>(country->decimalSeparator));
    mEdit.GetEngine().GetLayout().SetHyphenator(C_Hyphenator::FindForCountry(language));
    // The toolbar comes last, so that it is updated with the new styles in place.
    mToolbar.Update();
}

// Servers number the switches of an editor by groups. Groups that are missing here are about things that this editor
// does not have.
void C_Feme_RTFEdit::SetEditorOption(int32_t group, bool on, int32_t mask)
{
    using Set = void (*)(C_Fe__RteEdit&, bool);
    static constexpr struct
    {
        int32_t group;
        uint32_t bit;
        Set set;
    } kSwitches[] = {
        {1, 0x80000000,
         [](C_Fe__RteEdit& edit, bool on) { edit.GetEngine().GetLayout().SetDecimalSeparator(on ? u',' : u'.'); }},
        {2, 0x40000,
         [](C_Fe__RteEdit& edit, bool on) {
             // This switch works the other way round: on hides the headers. Setting the present
             // view once more follows the change.
             edit.GetEngine().GetLayout().ShowHeaders(!on);
             edit.SetView(edit.GetView());
         }},
        {4, 0x100, [](C_Fe__RteEdit& edit, bool on) { edit.OfferLanguages(on); }},
        {4, 0x40000, [](C_Fe__RteEdit& edit, bool on) { edit.GetEngine().SaveBitmapsAsPng(on); }},
    };
    // The loop does not stop at a hit, so one mask can set several switches: 0x40100 in group 4
    // sets both 0x100 and 0x40000. The bits are unsigned because 0x80000000 does not fit into
    // int32_t. An unknown group changes nothing.
    for (const auto& entry : kSwitches) {
        if (entry.group == group && static_cast<uint32_t>(mask) & entry.bit)
            entry.set(mEdit, on);
    }
}

void C_Feme_RTFEdit::SetViewByName(const C_StringA& name)
{
    static constexpr struct
    {
        const char* name;
        C_DocumentLayout::View view;
    } kViews[] = {
        {"NORMAL", C_DocumentLayout::View::Continuous},
        {"WEB-LAYOUT", C_DocumentLayout::View::Window},
        {"PRINT-LAYOUT", C_DocumentLayout::View::Pages},
    };
    // Capitals do not matter, and an unknown name leaves the view as it is.
    for (const auto& entry : kViews) {
        if (name.CompareNoCase(entry.name) == 0)
            mEdit.ChooseView(entry.view);
    }
}

void C_Feme_RTFEdit::SetZoom(int32_t percent)
{
    // The preview has a zoom of its own, so an order given while it is shown leaves the editor's
    // zoom alone.
    if (mEdit.IsPreviewShown())
        mEdit.SetPreviewZoom(percent);
    else
        mEdit.SetZoom(percent);
}

// --- Questions ------------------------------------------------------------------------------------------------------

void C_Feme_RTFEdit::QueryZoom(C_Buffer& answer)
{
    answer.WriteInt32(mEdit.GetZoom());
}

// Answers with the whole document and notes its change count, so that IsUserWriting does not count
// what the server has just been told as news.
void C_Feme_RTFEdit::QueryDocument(C_Buffer& answer)
{
    const std::string text = ExportDocument();
    answer.WriteStringKindA(C_StringA(text));
    mKnownChanges = mEdit.GetEngine().CountChanges();
    const DocumentBytes& written = *mContent.GetText();
    // The bytes in mContent end with a zero that the export lacks, hence the + 1: 100 characters
    // match 101 bytes. Sizes are compared first, so std::equal cannot run past the end.
    const bool isWritten =
        text.size() + 1 == written.size() && std::equal(text.begin(), text.end(), written.begin(),
                                                        [](char a, uint8_t b) { return a == static_cast<char>(b); });
    if (!mUnsentDocument.IsThere() || isWritten)
        return;
    // An older document is still on its way to the server, so the present one is sent after it.
    if (C_Buffer* buffer = GetController()->GetConnection().GetComBuffer())
        WriteDocument(*buffer);
}

void C_Feme_RTFEdit::QuerySelectedText(C_Buffer& answer)
{
    const C_RichTextEngine& engine = mEdit.GetEngine();
    std::u16string text = engine.HasSelection() ? engine.GetSelectedText() : engine.GetText(GetWordAtCaret(engine));
    // The engine's kNoTextYet characters are stripped, so they do not turn up in the answer.
    std::erase(text, kNoTextYet);
    answer.WriteStringAutoU(C_StringU(text), true);
}

} // namespace client
