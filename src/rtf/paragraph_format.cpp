#include "rtf/paragraph_format.h"

#include <algorithm>

namespace client {

namespace {

using F = S_RtfParagraphFormat;

constexpr struct
{
    std::string_view word;
    int32_t F::*number;
} kParagraphNumbers[] = {
    {"s", &F::style},        {"ls", &F::list},       {"ilvl", &F::listLevel},
    {"fi", &F::firstIndent}, {"li", &F::leftIndent}, {"ri", &F::rightIndent},
    {"sb", &F::spaceBefore}, {"sa", &F::spaceAfter}, {"sl", &F::lineSpacing},
};

constexpr struct
{
    std::string_view word;
    bool F::*flag;
} kParagraphFlags[] = {
    {"slmult", &F::isMultipleSpacing}, {"keepn", &F::keepWithNext},     {"keep", &F::keepTogether},
    {"widctlpar", &F::widowControl},   {"pagebb", &F::pageBreakBefore},
};

constexpr std::string_view kAlignments[] = {"ql", "qc", "qr", "qj"};

} // namespace

bool S_RtfParagraphFormat::ReadControl(const C_RtfControl& word)
{
    const auto IsIt = [&](const auto& entry) { return word.NameIs(entry.word); };
    if (const auto number = std::ranges::find_if(kParagraphNumbers, IsIt); number != std::end(kParagraphNumbers))
        this->*number->number = word.GetParameter();
    else if (const auto flag = std::ranges::find_if(kParagraphFlags, IsIt); flag != std::end(kParagraphFlags))
        this->*flag->flag = word.IsOn();
    else if (const auto place = std::ranges::find(kAlignments, word.GetName()); place != std::end(kAlignments))
        alignment = static_cast<Alignment>(kLeft + (place - std::begin(kAlignments)));
    else if (word.NameIs("nowidctlpar"))
        widowControl = false;
    else
        return false;
    return true;
}

std::string_view S_RtfParagraphFormat::GetAlignmentWord() const
{
    return kAlignments[alignment - kLeft];
}

void S_RtfParagraphFormat::WriteIndents(C_RtfSink& sink) const
{
    sink.EmitUnless(kUnset, "fi", firstIndent);
    sink.EmitUnless(kUnset, "li", leftIndent);
    sink.EmitUnless(kUnset, "ri", rightIndent);
}

void S_RtfParagraphFormat::WriteFlags(C_RtfSink& sink) const
{
    sink.EmitWordIf(keepWithNext, "keepn");
    sink.EmitWordIf(keepTogether, "keep");
    sink.EmitWord(widowControl ? "widctlpar" : "nowidctlpar");
    sink.EmitWordIf(pageBreakBefore, "pagebb");
}

void S_RtfParagraphFormat::WriteSpacing(C_RtfSink& sink, int32_t leastSpace) const
{
    if (spaceBefore >= leastSpace)
        sink.EmitWord("sb", spaceBefore);
    if (spaceAfter >= leastSpace)
        sink.EmitWord("sa", spaceAfter);
    if (lineSpacing == kAutomaticSpacing)
        return;
    sink.EmitWord("sl", lineSpacing);
    sink.EmitWord("slmult", isMultipleSpacing);
}

} // namespace client
