// Documents that have a little of everything are read, changed by a program and written as they were before.
#include "tests/outcomes.h"
#include "tests/random_rtf.h"

#include "base/process/client_settings.h"
#include "rtf/document.h"
#include "rtf/fields.h"
#include "rtf/paragraphs.h"
#include "rtf/tables.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Each parameter stands for 25 names of ten seeds, so the four parameters together cover the 100
// names from 0 to 99 and the seeds from 0 to 999. Another number of parameters or parts also
// changes which names are looked up among the outcomes.
class RandomTrees : public testing::TestWithParam<int> // a quarter of them
{
};
// The end of the range is excluded, so the parameters are 0, 1, 2 and 3.
INSTANTIATE_TEST_SUITE_P(All, RandomTrees, testing::Range(0, 4));

using Section = C_RtfSect;
using Header = C_RtfDocHeader;

// Adds 1 to all numbers of one of the document's tables.
template <class Numbers, class Remap> void Renumber(Section& section, RtfReference kind, Numbers numbers, Remap remap)
{
    // GatherControls fills both arrays, but the numbers are changed through the elements, so the
    // words stay unused here.
    T_PtrArray<C_RtfControl> words;
    T_PtrArray<C_RtfGroup> elements;
    section.GatherControls(kind, words, elements);
    for (C_RtfGroup* group : elements) {
        // The cast is to a reference, so a group of another class throws std::bad_cast and fails
        // the test instead of being skipped.
        auto& element = dynamic_cast<C_RtfComplexStruct&>(*group);
        // The two lists run in parallel: the number at an index of next replaces the one at the
        // same index of old. Old numbers 0 and 2, for example, give 1 and 3.
        C_IntList old, next;
        (element.*numbers)(old);
        for (const int32_t number : old)
            next.AppendInt32(number + 1);
        (element.*remap)(old, next);
    }
}

// Returns null when the section has no paragraphs, and then draws nothing from the dice. Callers
// have to test for it, as earlier changes can leave a section without paragraphs. The paragraph
// still belongs to the section.
C_RtfParagraph* AnyParagraph(Section& section, Dice& dice)
{
    T_PtrArray<C_RtfParagraph> paragraphs;
    section.CollectParagraphs(paragraphs);
    std::vector<C_RtfParagraph*> all(paragraphs.begin(), paragraphs.end());
    return all.empty() ? nullptr : dice.Pick(all);
}

// What programs do with documents.
constexpr void (*kChanges[])(Header&, Section&, Dice&) = {
    [](Header&, Section& section, Dice& dice) { section.SetColor(dice.UpTo(5)); },
    [](Header&, Section& section, Dice& dice) { section.SetFont(dice.UpTo(5)); },
    [](Header&, Section& section, Dice& dice) { section.SetBold(dice.Chance(50)); },
    [](Header&, Section& section, Dice& dice) { section.SetItalic(dice.Chance(50)); },
    [](Header&, Section& section, Dice& dice) { section.SetStrike(dice.Chance(50)); },
    [](Header&, Section& section, Dice& dice) { section.SetUnderline(dice.Chance(50)); },
    [](Header&, Section& section, Dice& dice) { section.SetDoubleUnderline(dice.Chance(50)); },
    [](Header&, Section& section, Dice& dice) { section.ReplaceFontSize(dice.Between(8, 72), 99); },
    [](Header&, Section& section, Dice& dice) { section.ReplaceColor(dice.UpTo(5), 5); },
    [](Header&, Section& section, Dice& dice) { section.ReplaceFont(dice.UpTo(5), 5); },
    [](Header& header, Section& section, Dice& dice) {
        // One word in two cases, a single letter that can also stand inside other words, and a
        // text with a space, so that the search meets whole, partial and longer matches.
        static constexpr const char16_t* kWords[] = {u"word", u"WORD", u"e", u"more words"};
        section.InsertHyperlink(
            {dice.Pick(kWords), dice.Chance(50) ? u"site" : u"", u"HYPERLINK \"y\"", dice.Chance(50)},
            dice.Chance(60) ? header.colours.get() : nullptr);
    },
    [](Header& header, Section& section, Dice& dice) {
        // Each field has a draw of its own, so a change can combine any old values with any new
        // ones, or have none at all.
        S_RtfFontChange change;
        if (dice.Chance(60))
            change.oldName = dice.Chance(50) ? u"ARIAL" : u"times new roman";
        if (dice.Chance(30))
            change.oldFlags = dice.UpTo(8);
        if (dice.Chance(60))
            change.newName = u"Verdana";
        if (dice.Chance(40))
            change.newSize = 33;
        if (dice.Chance(40))
            change.newFlags = dice.UpTo(8);
        // The table is tested after the draws, so a document without fonts uses up the same dice
        // as one with fonts.
        if (header.fonts)
            section.ChangeFont(*header.fonts, change);
    },
    [](Header&, Section& section, Dice&) {
        // The kind and the two methods have to belong together: numbers gathered as colours must
        // go back as colours.
        Renumber(section, RtfReference::Colours, &C_RtfComplexStruct::GatherColors, &C_RtfComplexStruct::RemapColors);
    },
    [](Header&, Section& section, Dice&) {
        Renumber(section, RtfReference::Fonts, &C_RtfComplexStruct::GatherFonts, &C_RtfComplexStruct::RemapFonts);
    },
    [](Header&, Section& section, Dice&) {
        Renumber(section, RtfReference::Styles, &C_RtfComplexStruct::GatherStyles, &C_RtfComplexStruct::RemapStyles);
    },
    [](Header&, Section& section, Dice& dice) {
        g_ClientSettings.rtfIndentTables = dice.UpTo(3); // the server chooses what moves with a table
        // The pointer is null when there is no suitable child at that index, and then the change
        // does nothing.
        if (auto* element = section.GetChildAs<C_RtfComplexStruct>(dice.UpTo(5)))
            element->SetIndentMm(dice.Chance(50), dice.UpTo(41));
        // The setting is global, so it has to go back to 0, or it would also act on the later
        // changes and documents.
        g_ClientSettings.rtfIndentTables = 0;
    },
    [](Header&, Section& section, Dice& dice) {
        T_PtrArray<C_RtfHeaderOrFooter> stories;
        section.GetHeadersAndFooters(stories);
        for (C_RtfHeaderOrFooter* story : stories)
            story->SetColor(dice.UpTo(5));
    },
    [](Header&, Section& section, Dice& dice) {
        // The paragraph is const, but its children are held by pointers, so their fields can still
        // be changed. The new result has a line break, which the writer has to express inside a
        // field.
        if (const C_RtfParagraph* paragraph = AnyParagraph(section, dice))
            for (const RtfElementPtr& child : paragraph->GetChildren())
                if (auto* field = RtfCast<C_RtfField>(child))
                    field->SetResultText(u"new\nresult");
    },
    [](Header& header, Section&, Dice&) {
        // The clone is finished before reset deletes the old table. From here on the document is
        // written from the copy, so anything that Clone loses shows up in the outcome.
        if (header.fonts)
            header.fonts.reset(dynamic_cast<C_RtfFontTable*>(header.fonts->Clone().release()));
        if (header.styles)
            header.styles.reset(dynamic_cast<C_RtfStyleSheet*>(header.styles->Clone().release()));
    },
    [](Header&, Section& section, Dice& dice) {
        if (auto* element = section.GetChildAs<C_RtfComplexStruct>(dice.UpTo(5)))
            element->SetShading(dice.UpTo(5));
    },
    [](Header&, Section& section, Dice& dice) {
        if (C_RtfParagraph* paragraph = AnyParagraph(section, dice))
            paragraph->AppendText(u" three\nfo\u00FCr");
    },
    [](Header&, Section& section, Dice& dice) {
        if (C_RtfParagraph* paragraph = AnyParagraph(section, dice))
            paragraph->ClearText();
    },
    [](Header& header, Section& section, Dice& dice) {
        C_RtfParagraph* const paragraph = AnyParagraph(section, dice);
        // A missing style sheet and an unknown number both end as null, so one test below covers
        // the two.
        const C_RtfServerStyle* const style = header.styles ? header.styles->FindByNumber(dice.UpTo(5)) : nullptr;
        if (paragraph && style)
            paragraph->ApplyStyle(*style);
    },
    [](Header& header, Section&, Dice& dice) {
        if (header.fonts)
            header.fonts->AddFont(dice.Chance(50) ? u"Verdana" : u"Arial");
    },
    [](Header& header, Section&, Dice& dice) {
        // The factor 255 leaves no shades between: red is either absent or full. Repeated changes
        // therefore ask for the same few colours again, which lets FindOrAdd find as well as add.
        if (header.colours)
            header.colours->FindOrAdd({dice.UpTo(2) * 255, 0, 0});
    },
    [](Header& header, Section&, Dice& dice) {
        if (C_RtfDef* const style = header.styles ? header.styles->FindByNumber(dice.UpTo(5)) : nullptr)
            header.styles->AddCopy(*style);
    },
    [](Header&, Section& section, Dice&) { section.DeleteHeadersAndFooters(); },
    [](Header&, Section& section, Dice& dice) {
        // The position is drawn without regard to the number of children, so -1 and places behind
        // the last child are passed too. A clone is inserted, and the original stays where it is.
        const int32_t index = dice.UpTo(5);
        if (const C_RtfElemBase* const element = section.GetChild(index))
            section.InsertChild(dice.Between(-1, 4), element->Clone());
    },
    [](Header&, Section& section, Dice& dice) {
        // A section with a single child is left alone, so this change cannot empty it.
        if (section.GetChildren().size() > 1)
            section.DetachAt(dice.UpTo(section.GetChildren().size()));
    },
};

// Gives the plain text, then a line with the list numbers: lists 1 and 2 end as "lists 1 2". The
// word is there without any lists too, so an outcome always shows where the text ends.
std::string TextOf(const Section& section)
{
    C_StringU text;
    section.AppendPlainText(text);
    C_IntList lists;
    section.CollectListIds(lists);
    std::string lines = std::string(text.ToStringA().GetView()) + "\nlists";
    for (const int32_t list : lists)
        lines += ' ' + std::to_string(list);
    return lines + '\n';
}

TEST_P(RandomTrees, AreReadChangedAndWritten)
{
    for (int part = 0; part < 25; ++part) {
        std::string outcome;
        // Parameter 2 and part 3, for example, give the name 53 and the seeds 530 to 539.
        const int name = GetParam() * 25 + part;
        for (int seed = name * 10; seed < name * 10 + 10; ++seed) {
            C_RtfDocument document;
            C_MultiString message;
            document.Parse(C_StringA(std::string_view(RandomRtf(static_cast<uint32_t>(seed), true).Document())),
                           message);
            // The message and both written forms are recorded before anything is changed, so
            // documents without a header or sections still count in the outcome.
            outcome += message.GetU().ToStringA().GetView();
            outcome += document.Write().GetView();
            outcome += document.Write(true).GetView();
            Header* const header = document.GetHeader();
            if (!header || header->sections.empty())
                continue;
            // The dice start from the seed that made the document, so the seed alone is enough to
            // repeat a failure.
            Dice dice(static_cast<uint32_t>(seed));
            // The changes build on each other, and text and document are recorded after each one.
            // The first difference in an outcome therefore shows which change went wrong.
            for (int change = 0; change < 6; ++change) {
                Section& section = *dice.Pick(header->sections);
                // The seed decides which entry is picked, so adding, removing or moving entries of
                // kChanges gives the same seeds other changes and so other outcomes.
                dice.Pick(kChanges)(*header, section, dice);
                outcome += TextOf(section);
                outcome += document.Write().GetView();
            }
        }
        ExpectOutcome("rtf/outcomes.txt", "document " + std::to_string(name), outcome);
    }
}

} // namespace
} // namespace client
