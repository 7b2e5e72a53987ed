#include "rtf/paragraphs.h"

#include "rtf/fields.h"
#include "rtf/styles.h"

#include <algorithm>
#include <cmath>

namespace client {

int32_t RtfTwipsOfMm(double millimetres)
{
    constexpr double kTwipsInMm = 56.693;
    return static_cast<int32_t>(std::clamp(std::floor(millimetres * kTwipsInMm + 0.5), -1e9, 1e9));
}

// --- Tab stops ------------------------------------------------------------------------------------------------------

C_RtfTab C_RtfTab::BuildTabStop(std::span<const C_RtfControl> words)
{
    C_RtfTab tab;
    for (const C_RtfControl& word : words) {
        const std::string_view name = word.GetName();
        if (name == "tx" || name == "tb") {
            tab.position = word.GetParameter();
            tab.isBar = name == "tb";
        } else {
            (name.starts_with("tq") ? tab.alignmentWord : tab.leaderWord) = name;
        }
    }
    return tab;
}

void C_RtfTab::Write(C_RtfSink& sink) const
{
    sink.EmitWordIf(!alignmentWord.empty(), alignmentWord);
    sink.EmitWordIf(!leaderWord.empty(), leaderWord);
    sink.EmitWord(isBar ? "tb" : "tx", position);
}

// --- Old numbering --------------------------------------------------------------------------------------------------

C_RtfPN::C_RtfPN(C_RtfGroup& group)
{
    group.DeleteLeading(1); // removes the group's name
    for (RtfElementPtr& element : group.DetachAll()) {
        if (const auto* word = RtfCast<C_RtfControl>(element))
            ReadControl(*word);
        else
            AppendChild(std::move(element));
    }
}

void C_RtfPN::ReadProperty(const C_RtfControl& word)
{
    if (word.NameIs("pnf"))
        mFont = word.GetParameter();
    else
        mKept.Add(word);
}

void C_RtfPN::VisitReferences(RtfReference kind, const IndexVisitor& visit)
{
    if (kind == RtfReference::Fonts)
        visit(mFont);
}

void C_RtfPN::WriteProperties(C_RtfSink& sink) const
{
    mKept.Write(sink);
    sink.EmitIndex("pnf", mFont);
}

void C_RtfPN::WriteRtf(C_RtfSink& sink) const
{
    sink.EmitRtfString("{\\*\\pn");
    WriteProperties(sink);
    WriteContent(sink);
    sink.EmitRtfString("}");
}

// --- Properties -----------------------------------------------------------------------------------------------------

C_RtfParagraph::C_RtfParagraph(bool withMark, const C_RtfStyleSheet* styles)
    : endsWithMark(withMark)
{
    if (const C_RtfServerStyle* style = styles ? styles->FindByNumber(0) : nullptr)
        ApplyStyle(*style);
}

void C_RtfParagraph::ReadProperty(const C_RtfControl& word)
{
    if (word.NameIs("itap"))
        nestingLevel = word.GetParameter();
    else if (word.NameIs("intbl"))
        isInTable = word.IsOn();
    else if (word.NameIs("cbpat"))
        mShading = word.GetParameter();
    else if (!format.ReadControl(word))
        mKept.Add(word);
}

void C_RtfParagraph::AddTab(const C_RtfTab& tab)
{
    constexpr size_t kMost = 100; // later paragraphs take over the tabs of the former one, so their number is limited
    if (mTabs.size() < kMost)
        mTabs.Change().push_back(tab);
}

bool C_RtfParagraph::HasSameProperties(const C_RtfParagraph& other) const
{
    return format == other.format && isInTable == other.isInTable && nestingLevel == other.nestingLevel &&
           mTabs == other.mTabs && HasSameFrame(other) && numbering == other.numbering;
}

void C_RtfParagraph::VisitReferences(RtfReference kind, const IndexVisitor& visit)
{
    C_RtfComplexStruct::VisitReferences(kind, visit);
    if (markLook)
        markLook->VisitReferences(kind, visit);
    if (kind == RtfReference::Styles)
        visit(format.style);
    else if (kind == RtfReference::Lists)
        visit(format.list);
}

void C_RtfParagraph::SetIndentMm(bool left, double millimetres)
{
    (left ? format.leftIndent : format.rightIndent) = RtfTwipsOfMm(millimetres);
}

void C_RtfParagraph::GatherControls(RtfReference kind, T_PtrArray<C_RtfControl>& controls,
                                    T_PtrArray<C_RtfGroup>& elements)
{
    C_RtfComplexStruct::GatherControls(kind, controls, elements);
    if (numbering)
        numbering->GatherControls(kind, controls, elements);
}

void C_RtfParagraph::CollectListIds(C_IntList& ids) const
{
    if (!ids.Contains(format.list))
        ids.AppendInt32(format.list);
}

void C_RtfParagraph::CollectParagraphs(T_PtrArray<C_RtfParagraph>& paragraphs)
{
    paragraphs.Add(this);
    C_RtfGroup::CollectParagraphs(paragraphs);
}

void C_RtfParagraph::ChangeFont(C_RtfFontTable& fonts, const S_RtfFontChange& change)
{
    C_RtfGroup::ChangeFont(fonts, change);
    if (markLook)
        markLook->ChangeFont(fonts, change);
}

void C_RtfParagraph::ApplyStyle(const C_RtfServerStyle& style)
{
    const C_RtfARunPr& next = style.look.main;
    ReplaceFont(look.main.font, next.font);
    ReplaceFontSize(look.main.size, next.size);
    SetBold(next.bold);
    SetItalic(next.italic);
    SetStrike(next.strike);
    SetUnderline(next.underline);
    SetDoubleUnderline(next.doubleUnderline);
    ReplaceColor(look.main.colour, next.colour);
    look = style.look;

    const S_RtfParagraphFormat former = format;
    format = style.format;
    format.list = former.list;
    format.listLevel = former.listLevel;
    format.keepWithNext = former.keepWithNext;
    format.keepTogether = former.keepTogether;
    format.widowControl = former.widowControl;
    format.pageBreakBefore = former.pageBreakBefore;
}

// --- Writing --------------------------------------------------------------------------------------------------------

void C_RtfParagraph::WriteRtf(C_RtfSink& sink) const
{
    WriteProperties(sink);
    WriteBody(sink, endsWithMark);
}

void C_RtfParagraph::WriteProperties(C_RtfSink& sink) const
{
    sink.EmitWord("pard");
    sink.EmitWordIf(isInTable, "intbl");
    if (nestingLevel > 1)
        sink.EmitWord("itap", nestingLevel);
    for (const C_RtfTab& tab : mTabs)
        tab.Write(sink);
    sink.EmitIndex("ls", format.list);
    sink.EmitIndex("ilvl", format.listLevel);
    sink.EmitIndex("s", format.style);
    format.WriteIndents(sink);
    sink.EmitIndex("cbpat", mShading);
    sink.EmitWordIf(format.alignment != S_RtfParagraphFormat::kLeft, format.GetAlignmentWord());
    format.WriteFlags(sink);
    format.WriteSpacing(sink, 0);
    WriteBorders(sink);
    mKept.Write(sink);
    if (numbering)
        numbering->WriteRtf(sink);
}

void C_RtfParagraph::WriteBody(C_RtfSink& sink, bool withMark) const
{
    const C_RtfRun* last = GetLastRun();
    if (!last)
        sink.EmitWord("plain");
    WriteContent(sink);
    if (format.list >= 0 && markLook && !(last && last->look.IsEqual(*markLook)))
        markLook->Write(sink, true);
    if (withMark)
        sink.EmitRtfString("\\par\n");
}

void C_RtfParagraph::WriteContent(C_RtfSink& sink) const
{
    const auto* paragraphBefore = sink.isCompact ? RtfCast<const C_RtfParagraph>(GetPrevious()) : nullptr;
    const C_RtfRun* before = paragraphBefore ? paragraphBefore->GetLastRun() : nullptr;
    const C_RtfRun* last = GetLastRun();
    for (const RtfElementPtr& child : GetChildren()) {
        const auto* run = RtfCast<C_RtfRun>(child);
        if (!run) {
            child->WriteRtf(sink);
            continue;
        }
        const bool isEmpty = run->GetChildren().empty() && run != last; // an empty run shows nothing
        if (sink.isCompact && before && before->LooksLike(*run))
            run->WriteContent(sink);
        else if (!isEmpty)
            run->WriteRtf(sink);
        if (!isEmpty)
            before = run;
    }
}

// --- Text -----------------------------------------------------------------------------------------------------------

C_RtfRun* C_RtfParagraph::GetLastRun() const
{
    for (auto child = GetChildren().rbegin(); child != GetChildren().rend(); ++child)
        if (auto* run = RtfCast<C_RtfRun>(*child))
            return run;
    return nullptr;
}

void C_RtfParagraph::AppendPlainText(C_StringU& text) const
{
    for (const RtfElementPtr& child : GetChildren()) {
        if (const auto* control = RtfCast<C_RtfControl>(child))
            text.AppendChar(GetRtfCharacter(control->GetName()));
        else if (RtfCast<C_RtfRun>(child) || RtfCast<C_RtfField>(child))
            RtfCast<C_RtfGroup>(child)->AppendPlainText(text);
    }
    if (endsWithMark)
        text.AppendChar(u'\n');
}

C_RtfRun& C_RtfParagraph::AddRun()
{
    auto run = std::make_unique<C_RtfRun>();
    if (format.style >= 0) {
        run->look = look;
        run->SetShading(look.main.background);
    }
    C_RtfRun& added = *run;
    AppendChild(std::move(run));
    return added;
}

// Returns the last run with text. If other things stand behind it, a new run like it goes to the end.
C_RtfRun& C_RtfParagraph::FindRunForText()
{
    C_RtfRun* last = GetLastRun();
    while (last && last->GetChildren().empty()) {
        const int32_t place = IndexOf(last);
        const RtfElementPtr empty = DetachAt(place);
        if (C_RtfRun* before = GetLastRun()) {
            last = before;
            continue;
        }
        auto kept = static_cast<C_RtfRun&>(*empty).CloneWithoutText(); // the paragraph's only run
        last = kept.get();
        InsertChild(place, std::move(kept));
        break;
    }
    if (!last)
        return AddRun();
    if (last == GetChild(-1))
        return *last;
    auto next = last->CloneWithoutText();
    last = next.get();
    AppendChild(std::move(next));
    return *last;
}

void C_RtfParagraph::AppendText(const C_StringU& text)
{
    C_RtfRun& run = FindRunForText();
    RtfElements behind = SplitTextIntoRuns(run, text);
    InsertChildren(IndexOf(&run) + 1, std::move(behind));
}

void C_RtfParagraph::ClearText()
{
    const C_RtfRun* last = GetLastRun();
    std::unique_ptr<C_RtfRun> kept = last ? last->CloneWithoutText() : nullptr;
    DetachAll();
    if (!kept) {
        AddRun();
        return;
    }
    kept->GetTextElement();
    AppendChild(std::move(kept));
}

void C_RtfParagraph::InsertHyperlink(const S_RtfHyperlink& link, C_RtfColorTable* colours)
{
    const std::u16string_view pattern = link.searchText.GetView();
    if (pattern.empty()) // an empty text would be found again and again
        return;
    for (int32_t index = 0; C_RtfElemBase* child = GetChild(index); ++index) {
        auto* run = RtfCast<C_RtfRun>(child);
        if (!run || std::ranges::any_of(run->GetChildren(), [](const RtfElementPtr& part) {
                return RtfCast<C_RtfGroup>(part) != nullptr; // the group would be lost
            }))
            continue;
        C_StringU text;
        run->GetText(text);
        const int32_t found =
            link.matchCase ? text.Find(link.searchText.GetText()) : text.FindNoCase(link.searchText.GetText());
        if (found < 0)
            continue;

        auto result = run->CloneWithoutText();
        if (link.instruction.GetView().starts_with(u"HYPERLINK ")) {
            result->SetUnderline(true);
            if (colours)
                result->SetColor(colours->FindOrAdd({0, 0, 255}));
        }
        auto field = std::make_unique<C_RtfField>(link.instruction, std::move(result));
        field->SetResultText(link.displayText);

        const C_StringU behind = text.Mid(found + link.searchText.GetLength());
        auto rest = behind.IsEmpty() ? nullptr : run->CloneWithoutText();
        if (rest)
            rest->SetText(behind);
        if (found > 0)
            run->SetText(text.Left(found));
        else
            DetachAt(index--);
        InsertChild(++index, std::move(field));
        InsertChild(index + 1, std::move(rest)); // the rest of the text is searched next
    }
}

} // namespace client
