/*
 * Keeps the borders, background and unrecognised words of an element and writes them back. Words
 * arrive one at a time in ReadControl: a side word opens a border and makes its side current, the
 * border words behind it go to that border, and the rest go to the subclass through ReadProperty.
 * The order of words therefore matters, in reading as in writing. Gathering and remapping numbers
 * both run on VisitReferences, which subclasses extend with numbers of their own.
 */
#include "rtf/properties.h"

#include <algorithm>

namespace client {

namespace {

// Paragraph, row and cell words share one set of sides. ReadControl uses the found entry directly,
// so a word of one of the three side kinds must have an entry here.
constexpr struct
{
    std::string_view word;
    RtfSide side;
} kSides[] = {
    {"brdrl", kLeftSide},     {"brdrt", kTopSide},          {"brdrr", kRightSide},
    {"brdrb", kBottomSide},   {"box", kFirstInnerSide},     {"brdrbtw", kSecondInnerSide},
    {"trbrdrl", kLeftSide},   {"trbrdrt", kTopSide},        {"trbrdrr", kRightSide},
    {"trbrdrb", kBottomSide}, {"trbrdrh", kFirstInnerSide}, {"trbrdrv", kSecondInnerSide},
    {"clbrdrl", kLeftSide},   {"clbrdrt", kTopSide},        {"clbrdrr", kRightSide},
    {"clbrdrb", kBottomSide}, {"cldglu", kFirstInnerSide},  {"cldgll", kSecondInnerSide},
};

// In the order of the styles from kSingle on.
constexpr std::string_view kStyles[] = {"brdrs", "brdrdash", "brdrdot", "brdrdb"};

} // namespace

// --- Kept words -----------------------------------------------------------------------------------------------------

void C_RtfKeptControls::Add(const C_RtfControl& control)
{
    // Every run and paragraph has a copy of all these words, so a hostile file could use up all memory.
    constexpr size_t kMost = 100;
    constexpr size_t kLongest = 64;
    std::vector<C_RtfControl>& controls = mControls.Change();
    // A repeated word moves to the end with its new parameter. Since the old one goes first, this
    // works with a full list too: 100 words drop to 99, and the new one fits.
    std::erase_if(controls, [&](const C_RtfControl& kept) { return kept.NameIs(control.GetName()); });
    if (controls.size() < kMost && control.GetLength() <= kLongest)
        controls.push_back(control);
}

void C_RtfKeptControls::RemoveIf(bool (*test)(const C_RtfControl&))
{
    // Change() is called only if something will go, so a list without a match stays untouched.
    if (std::ranges::any_of(mControls, test))
        std::erase_if(mControls.Change(), test);
}

void C_RtfKeptControls::Write(C_RtfSink& sink) const
{
    for (const C_RtfControl& control : mControls)
        control.WriteRtf(sink);
}

// --- Borders --------------------------------------------------------------------------------------------------------

void C_RtfBorder::ReadControl(const C_RtfControl& word)
{
    const auto style = std::ranges::find(kStyles, word.GetName());
    // The place in the table is added to kSingle: "brdrdot" is at place 2, and 2 + 2 is kDotted.
    // The table and the enumeration must keep the same order.
    if (style != std::end(kStyles))
        mStyle = static_cast<Style>(kSingle + (style - std::begin(kStyles)));
    else if (word.NameIs("brdrw"))
        mWidth = word.GetParameter();
    else if (word.NameIs("brdrcf"))
        colour = word.GetParameter();
    else
        mKept.Add(word);
}

void C_RtfBorder::Write(C_RtfSink& sink) const
{
    // The side comes first, since it decides on reading which border the words behind it belong
    // to.
    sink.EmitWord(mSideWord);
    if (mStyle != kUnknown)
        sink.EmitWord(kStyles[mStyle - kSingle]);
    sink.EmitWord("brdrw", mWidth);
    sink.EmitIndex("brdrcf", colour);
    mKept.Write(sink);
}

// --- Elements with properties ---------------------------------------------------------------------------------------

void C_RtfComplexStruct::ReadControl(const C_RtfControl& word)
{
    mHasProperties = true;
    // The side is looked up when the test runs, so the test also sees a side that is set further
    // down.
    const auto IsAtSide = [this](const C_RtfBorder& border) { return border.GetSide() == mCurrentSide; };
    switch (word.GetKind()) {
    case RtfWordKind::ParagraphSide:
    case RtfWordKind::RowSide:
    case RtfWordKind::CellSide: {
        mCurrentSide = std::ranges::find(kSides, word.GetName(), [](const auto& entry) { return entry.word; })->side;
        std::vector<C_RtfBorder>& borders = mBorders.Change();
        // A side that is stated again starts afresh, without the former style, width and colour.
        std::erase_if(borders, IsAtSide);
        // The new border goes before the first one with a higher side, so right (2) lands between
        // left (0) and bottom (3). HasSameFrame compares the lists place by place and relies on
        // this order.
        const auto behind = std::ranges::find_if(
            borders, [this](const C_RtfBorder& border) { return border.GetSide() > mCurrentSide; });
        borders.emplace(behind, mCurrentSide, word.GetName());
        break;
    }
    case RtfWordKind::Border: {
        std::vector<C_RtfBorder>& borders = mBorders.Change();
        // Without a border at the current side the word is dropped, as with a "brdrw" before the
        // first side word.
        const auto border = std::ranges::find_if(borders, IsAtSide);
        if (border != borders.end())
            border->ReadControl(word);
        break;
    }
    default: ReadProperty(word);
    }
}

void C_RtfComplexStruct::SetIndentMm(bool left, double millimetres)
{
    for (const RtfElementPtr& child : GetChildren())
        if (auto* element = RtfCast<C_RtfComplexStruct>(child))
            element->SetIndentMm(left, millimetres);
}

void C_RtfComplexStruct::WriteBorders(C_RtfSink& sink) const
{
    for (const C_RtfBorder& border : mBorders)
        border.Write(sink);
}

void C_RtfComplexStruct::CopyFrame(const C_RtfComplexStruct& other)
{
    mKept = other.mKept;
    mShading = other.mShading;
    mHasProperties = other.mHasProperties;
    mBorders = other.mBorders;
}

// --- Numbers of the document's tables -------------------------------------------------------------------------------

void C_RtfComplexStruct::VisitReferences(RtfReference kind, const IndexVisitor& visit)
{
    if (kind != RtfReference::Colours)
        return;
    visit(mShading);
    // Gathering numbers comes through here too, so the test spares elements without borders a
    // needless Change().
    if (!mBorders.empty())
        for (C_RtfBorder& border : mBorders.Change())
            visit(border.colour);
}

void C_RtfComplexStruct::GatherControls(RtfReference kind, T_PtrArray<C_RtfControl>& controls,
                                        T_PtrArray<C_RtfGroup>& elements)
{
    C_RtfGroup::GatherControls(kind, controls, elements);
    if (Uses(kind))
        elements.Add(this);
}

bool C_RtfComplexStruct::Uses(RtfReference kind) const
{
    // Numbers below 0 are not gathered, so an element whose references are all -1 does not count
    // as using the kind.
    C_IntList numbers;
    Gather(kind, numbers);
    return numbers.GetCount() > 0;
}

void C_RtfComplexStruct::Gather(RtfReference kind, C_IntList& numbers) const
{
    // Only the visitor could change something, and this one does not.
    const_cast<C_RtfComplexStruct*>(this)->VisitReferences(kind, [&](const int32_t& index) {
        // The list is not cleared first, so several elements can add to the same one. Numbers
        // stand in the order in which they were first met.
        if (index >= 0 && !numbers.Contains(index))
            numbers.AppendInt32(index);
    });
}

void C_RtfComplexStruct::Remap(RtfReference kind, const C_IntList& old, const C_IntList& next)
{
    VisitReferences(kind, [&](int32_t& index) {
        // Numbers that are not in the old list stay as they are. Looking up both lists by place
        // lets numbers swap: with {1, 2} and {2, 1}, 1 becomes 2 and 2 becomes 1. The new list
        // must be at least as long as the old one.
        const int32_t place = index < 0 ? -1 : old.IndexOf(index);
        if (place >= 0)
            index = next[place];
    });
}

} // namespace client
