// Makes paragraphs, tables, fields and shapes of a group whose words, texts and groups were read one after the other.
// Words hold until their group ends, as everywhere in RTF.
#pragma once

#include "rtf/tables.h"

namespace client {

class C_RtfSect;
class C_RtfStyleSheet;

// What the words up to here say about the text that comes next.
struct S_RtfContext
{
    const C_RtfStyleSheet* styles = nullptr;
    C_RtfSect* section = nullptr; // gets the words about pages
    bool widowControl = false;    // used where paragraphs state nothing else
    C_RtfParagraph paragraph{true};
    C_RtfRun run;
    C_RtfRow row;
};

// What becomes of text behind the last paragraph's end.
enum class RtfRest : uint8_t {
    AsParagraph, // as a paragraph, since the text stands for itself
    AsRuns,      // or, behind other paragraphs, as a paragraph without a mark
};

class C_RtfGroupParser
{
public:
    explicit C_RtfGroupParser(const S_RtfContext& context)
        : mOuterContext(context)
    {
    }
    C_RtfGroupParser(const C_RtfGroupParser&) = delete;

    void ParseGroup(C_RtfGroup& group); // takes the group's children
    RtfElements TakeResult(RtfRest rest);

private:
    // The elements of a group, and which one is next.
    struct S_Level
    {
        RtfElements elements;
        S_Level* outer = nullptr;
        size_t next = 0;
        std::optional<size_t> lastRow = {}; // behind the last "row" word; only known after HasRowAhead

        bool HasRowAhead();
        // Takes the group for readers without nested tables, if it is next.
        std::shared_ptr<const C_RtfElemBase> TakeNoNestTables();
    };
    enum class Property : uint8_t { Paragraph, Character, Row, Cell, Section };
    using Action = void (C_RtfGroupParser::*)(S_Level& level, const C_RtfControl& word);

    static Action FindAction(std::string_view name);
    void ParseLevel(S_Level& level);
    void ReadControl(S_Level& level, const C_RtfControl& word);
    void ReadProperty(Property property, const C_RtfControl& word);
    void ReadText(const C_RtfText& text);
    void ReadGroup(S_Level& level, RtfElementPtr element);
    void ReadBookmark(const S_Level& level, RtfElementPtr group);

    // Each of these carries out a control word.
    void EndParagraph(S_Level&, const C_RtfControl&);
    void ResetParagraph(S_Level&, const C_RtfControl&);
    void ResetCharacters(S_Level&, const C_RtfControl&);
    void SetNestingLevel(S_Level&, const C_RtfControl& word);
    void BeginRow(S_Level& level, const C_RtfControl&);
    void DescribeCell(S_Level&, const C_RtfControl& word);
    void EndRow(S_Level&, const C_RtfControl&);
    void EndNestedRow(S_Level& level, const C_RtfControl&);
    void EndTableCell(S_Level&, const C_RtfControl&);
    void BuildNestedCell(S_Level& level, const C_RtfControl&);
    void EndPage(S_Level&, const C_RtfControl& word);
    void ResetSection(S_Level&, const C_RtfControl&);
    void AddTabStop(S_Level&, const C_RtfControl& word);

    std::unique_ptr<C_RtfRun> MakeRun() const;
    void AddRunWith(RtfElementPtr child);
    std::unique_ptr<C_RtfParagraph> BuildParagraph(bool endsWithMark);
    void PlaceBlock(RtfElementPtr block);
    void PlacePendingRuns();
    void PlaceLeftovers(RtfRest rest);
    C_RtfCell* AddCell(std::unique_ptr<C_RtfCell> cell);

    S_RtfContext mOuterContext;
    S_RtfContext* mContext = &mOuterContext; // the context of the group that is being read
    int32_t mNestingLevel = 0;
    Property mLastProperty = Property::Character; // unknown words belong to the same property
    std::optional<Property> mBorderOwner;         // set while words about borders follow each other
    std::vector<C_RtfControl> mCellWords;         // the words since the last cell was described
    std::vector<C_RtfControl> mTabWords;
    RtfElements mPendingRuns;                              // runs that wait for the end of their paragraph
    RtfElements mPendingBlocks;                            // blocks that wait for the end of their cell
    std::vector<std::unique_ptr<C_RtfCell>> mPendingCells; // cells that wait for the end of their row
    size_t mFirstOwnCell = 0;                              // cells before this one are from outside of the group
    const C_RtfRow* mLastRow = nullptr;
    RtfElements mOutput;
};

} // namespace client
