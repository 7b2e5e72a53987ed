/*
 * Reads an RTF document into a header with tables and sections, and writes it back as RTF. Until
 * the first section exists, the header collects tables, layout numbers and the remaining words and
 * groups. Words that may already belong to the text are held on trial; once text is certain, the
 * input goes back to them and a section reads them instead. mHasTable parts the collected elements
 * into those before and those behind the first table, and writing keeps them on their sides.
 */
#include "rtf/document.h"

#include "rtf/paragraphs.h"

#include <algorithm>

namespace client {

namespace {

using L = S_RtfPageLayout;

// Serves both directions: ReadLayout stores numbers through the member pointers, and Write emits
// them from there.
constexpr struct
{
    std::string_view word;
    int32_t L::*number;
    bool isKept; // the word says more than sections hold, so it is kept as well
} kLayoutWords[] = {
    {"margl", &L::left, false},
    {"margr", &L::right, false},
    {"margt", &L::top, false},
    {"margb", &L::bottom, false},
    {"headery", &L::headerDistance, false},
    {"footery", &L::footerDistance, false},
    {"paperw", &L::width, true},
    {"paperh", &L::height, true},
};

// Reads a table whose entries stand in braces, one behind the other.
template <class Entry, class Add>
bool ReadEntries(C_RtfInput& input, std::string_view entryWord, const char16_t* complaint, Add add)
{
    while (!input.IsAtEnd()) {
        if (input.Skip(" ") || input.Skip("\r") || input.Skip("\n"))
            continue;
        // Entries consume their own closing brace, so a brace met here ends the table.
        if (input.Skip("}"))
            return true;
        if (!input.Skip("{") || !input.Skip(entryWord))
            return input.Fail(complaint);
        auto entry = std::make_unique<Entry>();
        // A broken entry is still added, so what was read of it stays in the table; reading stops
        // behind it.
        const bool isWhole = entry->Parse(input);
        add(std::move(entry));
        if (!isWhole)
            return false;
    }
    return input.FailAtEnd();
}

// Called at a group behind the tables. Returns whether the document's text begins in it.
bool HoldsText(C_RtfInput input)
{
    // The input is a copy, so looking ahead leaves the caller's place alone. Nested openings are
    // passed over: the innermost first word decides.
    while (input.Skip("{") || input.Skip("\r") || input.Skip("\n"))
        ;
    if (input.Peek() != '\\')
        return input.Peek() != '}';
    // Behind \* only the listed words count as text, so {\*\bkmkstart begins it while
    // {\*\generator stays in the header.
    const bool isOptional = input.Skip("\\*");
    const std::unique_ptr<C_RtfControl> word = C_RtfControl::Parse(input);
    if (!word)
        return false;
    static constexpr std::string_view kOfText[] = {"bkmkstart", "bkmkend", "shppict", "pict",   "shp",     "field",
                                                   "footnote",  "object",  "do",      "pntext", "listtext"};
    return std::ranges::count(kOfText, word->GetName()) > 0 ||
           (!isOptional && (C_RtfSect::IsHeaderOrFooter(word->GetName()) || IsRtfWordOfText(*word)));
}

// True if the text of the document begins here, behind the tables of the header.
bool BeginsText(C_RtfInput& input)
{
    if (input.Peek() == '{')
        return HoldsText(input);
    return input.Peek() != '\\' || (input.GetRest().size() > 2 && IsTextEscape(input));
}

} // namespace

// --- Reading --------------------------------------------------------------------------------------------------------

bool C_RtfDocHeader::Parse(C_RtfInput& input)
{
    std::optional<S_TextBegin> textBegin;
    // Steps over the opening brace, which C_RtfDocument::Parse has checked.
    ++input.place;
    while (!input.IsAtEnd()) {
        if (input.Skip("}"))
            return true;
        if (input.Skip(" ") || input.Skip("\r") || input.Skip("\n"))
            continue;
        // Taken before reading, because ReadWord and ReadGroup move the input.
        const char next = input.Peek();
        if (sections.empty() && !BeginsText(input)) {
            if (next == '\\' ? !ReadWord(input, textBegin) : !ReadGroup(input))
                return false;
            // A later return must not cross this group, or a table already stored would be read
            // again by the section. Words before the group therefore stay in the header.
            if (next == '{')
                textBegin.reset();
            continue;
        }
        // Plain text or a text group shows that the words on trial belong to the section. They are
        // dropped from the lists, and the section reads them anew.
        if (textBegin) {
            input.place = textBegin->place;
            mLeading.resize(textBegin->leading);
            mTrailing.resize(textBegin->trailing);
            textBegin.reset();
        }
        if (!ReadSection(input))
            return false;
    }
    return input.FailAtEnd();
}

bool C_RtfDocHeader::ReadWord(C_RtfInput& input, std::optional<S_TextBegin>& textBegin)
{
    // Has to be taken before the word is parsed and stored, since it records the place and the
    // list sizes to return to.
    const S_TextBegin here = GetPlace(input);
    std::unique_ptr<C_RtfControl> word = C_RtfControl::Parse(input);
    if (!word)
        return false;
    // The section reads \sectd itself, so the input returns to it. Words on trial are confirmed as
    // the header's: forgetting the mark leaves them in the lists.
    if (word->NameIs("sectd")) {
        input.place = here.place;
        textBegin.reset();
        return ReadSection(input);
    }
    // Borders are those of pages, unless they belong to a paragraph or row that has begun.
    if (!IsRtfWordOfText(*word) && !(textBegin && word->GetKind() == RtfWordKind::Border)) {
        textBegin.reset();
        if (!ReadLayout(*word))
            (mHasTable ? mTrailing : mLeading).push_back(std::move(word));
        return true;
    }
    // Only the first word on trial sets the mark; later ones must not move it, or the earlier ones
    // would be lost to the section.
    if (!textBegin)
        textBegin = here;
    // These words settle that text has begun. If mLeading had 2 elements at the mark and 2 words
    // came on trial, it shrinks from 4 back to 2, and the section starts at the first of those
    // words.
    if (word->NameIs("pard") || word->NameIs("par") || word->GetKind() == RtfWordKind::Inline) {
        input.place = textBegin->place;
        mLeading.resize(textBegin->leading);
        mTrailing.resize(textBegin->trailing);
        textBegin.reset();
        return ReadSection(input);
    }
    (mHasTable ? mTrailing : mLeading).push_back(std::move(word));
    return true;
}

// Returns whether the word is used up. \margl1440 sets layout.left to 1440 and is not stored as an
// element; \paperw11906 sets the width, but the false result makes ReadWord keep the word too.
bool C_RtfDocHeader::ReadLayout(const C_RtfControl& word)
{
    if (word.NameIs("deftab")) {
        defaultTabWidth = word.GetParameter();
        return true;
    }
    const auto found = std::ranges::find_if(kLayoutWords, [&](const auto& entry) { return word.NameIs(entry.word); });
    if (found == std::end(kLayoutWords))
        return false;
    layout.*found->number = word.GetParameter();
    return !found->isKept;
}

bool C_RtfDocHeader::ReadGroup(C_RtfInput& input)
{
    bool isTable = false;
    const bool isWhole = ReadTable(input, isTable);
    // Set even if the table is broken. From the first table on, elements go to mTrailing.
    mHasTable |= isTable;
    if (isTable)
        return isWhole;
    // ReadTable has matched nothing, so the input still stands at the opening brace.
    ++input.place;
    auto group = std::make_unique<C_RtfGroup>();
    bool hasSectionBreak = false;
    const bool isWholeGroup = group->ReadRaw(input, hasSectionBreak);
    (mHasTable ? mTrailing : mLeading).push_back(std::move(group));
    return isWholeGroup;
}

// A table that stands there twice replaces the former one.
bool C_RtfDocHeader::ReadTable(C_RtfInput& input, bool& isTable)
{
    // The result tells whether the table was read whole and means something only while isTable is
    // true.
    isTable = true;
    if (input.Skip("{\\colortbl"))
        return (colours = std::make_unique<C_RtfColorTable>())->Parse(input);
    if (input.Skip("{\\fonttbl")) {
        fonts = std::make_unique<C_RtfFontTable>();
        return ReadEntries<C_RtfFont>(input, "", u"Invalid character inside font table",
                                      [this](auto font) { fonts->Add(std::move(font)); });
    }
    if (input.Skip("{\\stylesheet")) {
        styles = std::make_unique<C_RtfStyleSheet>();
        return ReadEntries<C_RtfServerStyle>(input, "", u"Invalid character inside style sheet",
                                             [this](auto style) { styles->Add(std::move(style)); });
    }
    if (input.Skip("{\\*\\listtable"))
        return (lists = std::make_unique<C_RtfListTable>())->Parse(input);
    if (input.Skip("{\\*\\listoverridetable")) {
        listOverrides = std::make_unique<C_RtfListOverrideTable>();
        return ReadEntries<C_RtfListOverride>(
            input, "\\listoverride", u"Invalid character inside list override table",
            [this](auto entry) { listOverrides->overrides.push_back(std::move(entry)); });
    }
    // An assignment, not a comparison: it tells ReadGroup to read the group as an ordinary one.
    return isTable = false;
}

bool C_RtfDocHeader::ReadSection(C_RtfInput& input)
{
    auto section = std::make_unique<C_RtfSect>(*this);
    if (!sections.empty()) // until the section states another layout
        section->layout = sections.back()->layout;
    // Stored before it is parsed, so a section that breaks off keeps what it has read. From here
    // on sections is not empty, which makes Parse stop collecting for the header.
    sections.push_back(std::move(section));
    return sections.back()->Parse(input);
}

// Looks at the header's own elements only, not inside groups. Layout words that ReadLayout used
// up, such as \margl, are not found; \paperw is.
bool C_RtfDocHeader::HasWord(std::string_view name) const
{
    const auto IsIt = [name](const RtfElementPtr& element) {
        const auto* word = RtfCast<C_RtfControl>(element);
        return word && word->NameIs(name);
    };
    return std::ranges::any_of(mLeading, IsIt) || std::ranges::any_of(mTrailing, IsIt);
}

// --- Writing --------------------------------------------------------------------------------------------------------

void C_RtfDocHeader::Write(C_RtfSink& sink) const
{
    sink.EmitRtfString("{");
    // The tables follow in a fixed order, whatever their order was when read.
    WriteElements(mLeading, sink);
    if (fonts) {
        sink.EmitRtfString("\n{\\fonttbl");
        for (const auto& font : fonts->GetFonts()) {
            sink.EmitRtfString("\n");
            font->Write(sink);
        }
        sink.EmitRtfString("}");
    }
    if (colours)
        colours->Write(sink);
    if (styles) {
        sink.EmitRtfString("\n{\\stylesheet");
        for (const auto& style : styles->GetStyles()) {
            sink.EmitRtfString("\n");
            style->Write(sink);
        }
        sink.EmitRtfString("}");
    }
    if (lists)
        lists->Write(sink);
    if (listOverrides)
        listOverrides->Write(sink);
    sink.EmitRtfString("\n");
    // Kept words already stand among the elements, so emitting them here would write them twice.
    for (const auto& entry : kLayoutWords)
        if (!entry.isKept)
            sink.EmitWord(entry.word, layout.*entry.number);
    sink.EmitWord("deftab", defaultTabWidth);
    for (const RtfElementPtr& element : mTrailing) {
        if (RtfCast<C_RtfGroup>(element))
            sink.EmitRtfString("\n");
        element->WriteRtf(sink);
    }
    for (const auto& section : sections) {
        sink.EmitRtfString("\n");
        section->WriteRtf(sink);
        const auto* paragraph = section->GetChildAs<C_RtfParagraph>(-1);
        const bool isOpen = paragraph && !paragraph->endsWithMark; // the section's end also ends this paragraph
        // Only a section with a successor gets \sect. Without an open paragraph, \pard first sets
        // paragraph properties back to their defaults, so those of the last paragraph do not carry
        // over.
        if (section != sections.back())
            sink.EmitRtfString(isOpen || section->endsWithItsText ? "\\sect" : "\\pard\\sect");
        else if (!section->GetChildren().empty() && !paragraph) // a document must not end with a table
            sink.EmitRtfString("\\pard\\par\n");
    }
    sink.EmitRtfString("}");
}

// --- Documents ------------------------------------------------------------------------------------------------------

bool C_RtfDocument::Parse(const C_StringA& text, C_MultiString& message)
{
    // The old header goes before the text it was read from is replaced. The new input views
    // mSource, not the argument, so views into it do not depend on the caller's string.
    mHeader.reset();
    mSource = text;
    message.Clear();
    if (text.IsEmpty())
        return false;
    C_RtfInput input(mSource.GetView());
    if (input.Peek() != '{') {
        message = u"Invalid RTF string: The first character has to be '{'";
        return false;
    }
    mHeader = std::make_unique<C_RtfDocHeader>();
    // The result is not needed: a document that breaks off keeps its readable part, and Parse
    // still returns true. Callers have to look at the message as well.
    mHeader->Parse(input);
    message = input.message;
    return true;
}

C_StringA C_RtfDocument::Write(bool compact) const
{
    if (!mHeader)
        return {};
    // The first pass only counts, the second fills a buffer of exactly that length. Both must emit
    // the same characters, so writing must not change the document.
    C_RtfSink counter(compact);
    mHeader->Write(counter);
    C_StringA text;
    C_RtfSink writer(compact, text.GetFillBuffer(CheckSizeFitsInt(counter.GetLength())));
    mHeader->Write(writer);
    return text;
}

C_StringA NormaliseRtf(const C_StringA& text)
{
    C_RtfDocument document;
    C_MultiString message;
    // Empty, unreadable or partly read text comes back unchanged, because writing a partial
    // document would lose the rest.
    return document.Parse(text, message) && message.IsEmpty() ? document.Write() : text;
}

} // namespace client
