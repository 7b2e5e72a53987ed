// Properties that paragraphs and styles state with the same words.
#pragma once

#include "rtf/elements.h"

#include <limits>

namespace client {

// Lengths are in twips.
struct S_RtfParagraphFormat
{
    static constexpr int32_t kUnset = std::numeric_limits<int32_t>::min(); // for lengths that may be negative
    static constexpr int32_t kAutomaticSpacing = 1000;
    enum Alignment : int8_t { kLeft = 1, kCentred, kRight, kJustified };

    int32_t style = -1;
    int32_t list = -1; // the number of its override
    int32_t listLevel = -1;
    int32_t firstIndent = kUnset;
    int32_t leftIndent = kUnset;
    int32_t rightIndent = kUnset;
    int32_t spaceBefore = -1;
    int32_t spaceAfter = -1;
    int32_t lineSpacing = kAutomaticSpacing;
    Alignment alignment = kLeft;
    bool isMultipleSpacing = false; // the spacing counts lines, not twips
    bool keepWithNext = false;
    bool keepTogether = false;
    bool widowControl = false;
    bool pageBreakBefore = false;

    bool ReadControl(const C_RtfControl& word); // false if the word is about something else
    void WriteIndents(C_RtfSink& sink) const;
    void WriteFlags(C_RtfSink& sink) const;
    void WriteSpacing(C_RtfSink& sink, int32_t leastSpace) const;
    std::string_view GetAlignmentWord() const;
    bool operator==(const S_RtfParagraphFormat&) const = default;
};

} // namespace client
