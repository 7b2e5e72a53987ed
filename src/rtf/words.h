// Tells which control words describe what. The reader of documents asks for each word.
#pragma once

#include <cstdint>
#include <string_view>

namespace client {

enum class RtfWordKind : uint8_t {
    Other,
    Character,
    Paragraph,
    Row,
    Cell,
    Section,
    ParagraphSide, // begins a border; the next ones say how that border looks
    RowSide,
    CellSide,
    Border,
    Tab,
    Inline, // stands for a character or another thing within a line
};

RtfWordKind GetRtfWordKind(std::string_view name);

// Returns what an Inline word looks like in plain text; 0: nothing.
char16_t GetRtfCharacter(std::string_view name);

// Kinds of words whose number is an index of one of the document's tables.
enum class RtfReference : uint8_t { Colours, Styles, Fonts, Lists };
bool IsRtfReference(std::string_view name, RtfReference kind);

} // namespace client
