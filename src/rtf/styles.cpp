/*
 * Reads, searches and writes the colours and styles that the rest of a document refers to by
 * number. A colour's number is its place in the table, while a paragraph style carries its number
 * in format.style. A style sorts each word it reads into its format, its look or its shading and
 * keeps the rest in mKept, which also tells what sort of style it is. C_RtfStyleSheet::Add settles
 * missing numbers, so a style has to be complete before it is added.
 */
#include "rtf/styles.h"

#include "rtf/document.h"
#include "rtf/entries.h"

#include <algorithm>

namespace client {

// --- Colours --------------------------------------------------------------------------------------------------------

bool C_RtfColorTable::Parse(C_RtfInput& input)
{
    static constexpr struct
    {
        std::string_view word;
        int32_t S_ColorDef::*part;
    } kParts[] = {{"red", &S_ColorDef::red}, {"green", &S_ColorDef::green}, {"blue", &S_ColorDef::blue}};

    S_ColorDef colour;
    input.isOk = true;
    while (!input.IsAtEnd()) {
        switch (input.Peek()) {
        case ' ':
        case '\r':
        case '\n': ++input.place; break;
        case ';':
            ++input.place;
            // The semicolon ends a colour, and the exchange leaves all parts unset for the next
            // one. In ";\red255\green0\blue0;" the first semicolon stores an automatic colour at
            // index 0, the second stores red at index 1.
            colours.push_back(std::exchange(colour, {}));
            break;
        case '\\': { // there are further words, about themes
            ++input.place;
            const S_RtfWord word = ReadRtfWord(input.text, input.place);
            for (const auto& entry : kParts)
                if (word.name == entry.word)
                    colour.*entry.part = word.number.value_or(-1);
            break;
        }
        case '}': ++input.place; return true;
        default: return input.Fail(u"Invalid character inside color table");
        }
    }
    return input.FailAtEnd();
}

void C_RtfColorTable::Write(C_RtfSink& sink) const
{
    sink.EmitRtfString("\n{\\colortbl");
    for (const S_ColorDef& colour : colours) {
        // The words are written only if all three parts are set; otherwise the semicolon alone
        // stands for the automatic colour and still holds its index.
        if (std::min({colour.red, colour.green, colour.blue}) >= 0) {
            sink.EmitWord("red", colour.red);
            sink.EmitWord("green", colour.green);
            sink.EmitWord("blue", colour.blue);
        }
        sink.EmitRtfString(";");
    }
    sink.EmitRtfString("}");
}

int32_t C_RtfColorTable::FindOrAdd(const S_ColorDef& colour)
{
    const auto found = std::ranges::find(colours, colour);
    // The index is taken before push_back, which may invalidate the iterator. With three colours
    // and no match it is 3, the place of the new one.
    const auto index = static_cast<int32_t>(found - colours.begin());
    if (found == colours.end())
        colours.push_back(colour);
    return index;
}

// --- One style ------------------------------------------------------------------------------------------------------

C_RtfServerStyle::C_RtfServerStyle()
{
    format.widowControl = true;
}

// mKept is cloned so that the two styles own separate elements. A new field must be added to this
// list too, or copies will lack it.
C_RtfServerStyle::C_RtfServerStyle(const C_RtfServerStyle& other)
    : name(other.name)
    , format(other.format)
    , look(other.look)
    , shading(other.shading)
    , mKept(CloneElements(other.mKept))
{
}

bool C_RtfServerStyle::ReadControl(const C_RtfControl& word)
{
    // IsOfCharacters looks for cs, ds and ts in mKept, so nothing called here may accept these
    // words.
    if (!word.NameIs("cbpat"))
        return format.ReadControl(word) || look.ReadControl(word);
    shading = word.GetParameter();
    return true;
}

bool C_RtfServerStyle::Parse(C_RtfInput& input)
{
    S_RtfEntryParts parts;
    parts.takeWord = [this](const C_RtfControl& word) { return ReadControl(word); };
    parts.takeText = [this](std::string_view raw) { AppendRtfName(name, raw); };
    parts.unexpectedEnd = u"Invalid RTF string inside style: Expected '}'";
    return ReadRtfEntry(input, mKept, parts);
}

bool C_RtfServerStyle::IsOfCharacters() const
{
    static constexpr std::string_view kNumbers[] = {"cs", "ds", "ts"};
    return std::ranges::any_of(mKept, [](const RtfElementPtr& element) {
        const auto* word = RtfCast<C_RtfControl>(element);
        return word && std::ranges::count(kNumbers, word->GetName()) > 0;
    });
}

void C_RtfServerStyle::Write(C_RtfSink& sink) const
{
    sink.EmitRtfString("{");
    if (IsOfCharacters()) { // the kept words say what the style is for, so they come first
        WriteElements(mKept, sink);
        look.Write(sink, false);
        EmitRtfName(sink, name);
        return;
    }
    // The paragraph's number, flags, indents and spacing are written only on this path.
    sink.EmitIndex("s", format.style);
    look.Write(sink, false);
    format.WriteFlags(sink);
    WriteElements(mKept, sink);
    sink.EmitIndex("cbpat", shading);
    format.WriteIndents(sink);
    format.WriteSpacing(sink, 1);
    sink.EmitWord(format.GetAlignmentWord());
    sink.EmitIndex("ls", format.list);
    sink.EmitIndex("ilvl", format.listLevel);
    EmitRtfName(sink, name);
}

// --- All styles -----------------------------------------------------------------------------------------------------

C_RtfServerStyle* C_RtfStyleSheet::FindByNumber(int32_t number) const
{
    const auto found = std::ranges::find_if(mStyles, [=](const auto& style) { return style->format.style == number; });
    // Styles without a number hold a negative one, so a search for -1 would otherwise return the
    // first of them.
    return number < 0 || found == mStyles.end() ? nullptr : found->get();
}

std::unique_ptr<C_RtfDefTable> C_RtfStyleSheet::Clone() const
{
    auto copy = std::make_unique<C_RtfStyleSheet>();
    for (const auto& style : mStyles)
        copy->Add(std::make_unique<C_RtfServerStyle>(*style));
    return copy;
}

void C_RtfStyleSheet::Add(std::unique_ptr<C_RtfServerStyle> style)
{
    // The index is the size before the style is appended: the third style gets 2 if it has no
    // number. Styles of characters, tables and sections stay without one.
    if (style->format.style < 0 && !style->IsOfCharacters())
        style->format.style = static_cast<int32_t>(mStyles.size());
    mStyles.push_back(std::move(style));
}

int32_t C_RtfStyleSheet::AddCopy(const C_RtfDef& entry)
{
    auto copy = std::make_unique<C_RtfServerStyle>(dynamic_cast<const C_RtfServerStyle&>(entry));
    const auto index = static_cast<int32_t>(mStyles.size());
    // The number from the other table is replaced by the index the copy will have here. Setting it
    // first keeps Add from choosing one.
    copy->format.style = index;
    Add(std::move(copy));
    return index;
}

int32_t C_RtfStyleSheet::FindByName(const C_RtfDef& entry) const
{
    const C_StringU& name = dynamic_cast<const C_RtfServerStyle&>(entry).name;
    const auto found = std::ranges::find_if(mStyles, [&](const auto& style) { return style->name == name; });
    if (found == mStyles.end())
        return -1;
    const int32_t number = (*found)->format.style;
    // A style without a number is reported by its place instead: the third style gives 2, but one
    // numbered 15 gives 15. If names repeat, the first style wins.
    return number < 0 ? static_cast<int32_t>(found - mStyles.begin()) : number;
}

C_RtfDefTable* C_RtfStyleSheet::GetTableOf(const C_RtfDocHeader& header) const
{
    return header.styles.get();
}

} // namespace client
