/*
 * Builds paragraphs, cells and rows from the flat sequence of words, texts and groups in an RTF
 * group. ParseLevel walks the elements: words change the current context or carry out an action,
 * and text becomes runs with the context's look. Finished pieces wait for what encloses them, runs
 * for a paragraph, blocks for a cell and cells for a row, until they reach mOutput. Inner groups
 * work on a copy of the context but share these waiting lists, so a paragraph or row can span
 * groups. TakeResult comes after ParseGroup and places whatever is still waiting.
 */
#include "rtf/group_parser.h"

#include "rtf/fields.h"
#include "rtf/sections.h"

#include <algorithm>
#include <unordered_map>

namespace client {

namespace {

constexpr size_t kMostCells = 1000; // of a row; each cell is compared with the others
constexpr size_t kMostCopiedCells = 64;
constexpr int32_t kUsualCellWidth = 1440;

// Returns how many tables are around a block.
int32_t LevelOf(const C_RtfElemBase& block)
{
    if (const auto* paragraph = RtfCast<C_RtfParagraph>(&block))
        return paragraph->nestingLevel;
    const auto* row = RtfCast<C_RtfNestRow>(&block);
    // A nested row states the level of its own cells but stands one level further out: a row of
    // level 3 belongs in a cell of level 2. Other blocks count as level 1.
    return row ? row->nestingLevel - 1 : 1;
}

// Returns the next brace of the text, which is written as \{ or as \'7b.
std::string_view FindBrace(std::string_view raw, size_t from, bool isOpening)
{
    for (size_t place = raw.find('\\', from); place < raw.size(); place = raw.find('\\', place)) {
        const char sign = place + 1 < raw.size() ? raw[place + 1] : '\0';
        if (sign == (isOpening ? '{' : '}'))
            return raw.substr(place, 2);
        const std::string_view hex = sign == '\'' ? raw.substr(std::min(place + 2, raw.size()), 2) : "";
        if (hex == (isOpening ? "7b" : "7d") || hex == (isOpening ? "7B" : "7D"))
            return raw.substr(place, 4);
        // Steps over the escaped sign as well, so that the second half of an escaped backslash
        // isn't taken for the start of another escape.
        place += 2;
    }
    return {};
}

// Placeholders stand in braces. Each gets a run of its own, so that it can be found and replaced.
std::vector<std::string_view> SplitPlaceholders(std::string_view raw)
{
    // For a\{b\}c the opening brace is at 1 and the closing one ends at 6, which gives the pieces
    // a, \{b\} and c. The pieces are views into raw and together cover all of it. Without a full
    // pair, the rest stays in one piece.
    std::vector<std::string_view> pieces;
    while (!raw.empty()) {
        const std::string_view opening = FindBrace(raw, 0, true);
        const size_t begin = opening.empty() ? raw.size() : static_cast<size_t>(opening.data() - raw.data());
        const std::string_view closing = FindBrace(raw, begin, false);
        if (closing.empty()) {
            pieces.push_back(raw);
            break;
        }
        const size_t end = static_cast<size_t>(closing.data() - raw.data()) + closing.size();
        if (begin > 0)
            pieces.push_back(raw.substr(0, begin));
        pieces.push_back(raw.substr(begin, end - begin));
        raw.remove_prefix(end);
    }
    return pieces;
}

// True for groups that are small enough to be copied into every paragraph.
bool IsSmall(const C_RtfGroup& group)
{
    constexpr int64_t kLargest = 1000;
    C_RtfSink counter(false);
    group.WriteRtf(counter);
    return counter.GetLength() <= kLargest;
}

} // namespace

// --- Groups within each other ---------------------------------------------------------------------------------------

bool C_RtfGroupParser::S_Level::HasRowAhead()
{
    if (!lastRow) {
        // Searches from the end, and only once per level. The distance to rend is one more than
        // the word's index: with the last row word at index 3 it is 4, so a row is ahead while
        // next is at most 3. Without such a word it is 0, and the answer is false.
        const auto last = std::find_if(elements.rbegin(), elements.rend(), [](const RtfElementPtr& element) {
            const auto* word = RtfCast<C_RtfControl>(element);
            return word && word->NameIs("row");
        });
        lastRow = static_cast<size_t>(elements.rend() - last);
    }
    return *lastRow > next;
}

std::shared_ptr<const C_RtfElemBase> C_RtfGroupParser::S_Level::TakeNoNestTables()
{
    // Moving next past the group keeps it from ReadGroup, which would drop it. The cell or row
    // that asks for it becomes its owner.
    auto* group = next < elements.size() ? RtfCast<C_RtfGroup>(elements[next]) : nullptr;
    return group && group->IsDestination("nonesttables") ? std::move(elements[next++]) : nullptr;
}

void C_RtfGroupParser::ParseGroup(C_RtfGroup& group)
{
    S_Level level{group.DetachAll()};
    ParseLevel(level);
}

void C_RtfGroupParser::ParseLevel(S_Level& level)
{
    while (level.next < level.elements.size()) {
        // The index moves on before the element is handled, since ReadBookmark, HasRowAhead and
        // TakeNoNestTables look at what follows.
        RtfElementPtr element = std::move(level.elements[level.next++]);
        if (const auto* word = RtfCast<C_RtfControl>(element)) {
            ReadControl(level, *word);
            continue;
        }
        mBorderOwner.reset();
        if (const auto* text = RtfCast<C_RtfText>(element))
            ReadText(*text);
        else
            ReadGroup(level, std::move(element));
    }
}

// A group can be a thing of its own, such as a field. Otherwise it only limits how far its words hold, and what is in
// it belongs to the text around it.
void C_RtfGroupParser::ReadGroup(S_Level& level, RtfElementPtr element)
{
    auto& group = static_cast<C_RtfGroup&>(*element);
    const std::string_view name = group.DestinationName();
    if (name == "nonesttables")
        return; // says the same as the nested table itself, for programs that have none
    if (name == "shp") {
        mPendingRuns.push_back(std::make_unique<C_RtfShape>(group, *mContext));
        return;
    }
    if (name == "pn" && IsSmall(group)) {
        mContext->paragraph.numbering.emplace(group);
        return;
    }
    if (name == "field") {
        auto field = std::make_unique<C_RtfField>(group, *mContext);
        if (!field->GetChildAs<C_RtfParagraph>(0)) {
            AddRunWith(std::move(field));
            return;
        }
        // A field that begins with a paragraph is a block. Text that came before it has to be
        // placed first, or it would end up behind the field.
        PlacePendingRuns();
        PlaceBlock(std::move(field));
        return;
    }
    if (name == "nesttableprops") {
        group.DeleteLeading(1);
    } else if (name == "bkmkstart" || name == "bkmkend") {
        ReadBookmark(level, std::move(element));
        return;
    } else if (group.IsKeptDestination()) {
        mPendingRuns.push_back(std::move(element));
        return;
    }
    // Character, paragraph and row settings end with the group because its words change this copy.
    // The section is shared through its pointer, and mNestingLevel and the waiting lists are not
    // copied, so changes to them outlast the group.
    S_RtfContext inner = *mContext;
    S_RtfContext* const outer = std::exchange(mContext, &inner);
    const size_t firstOwnCell = std::exchange(mFirstOwnCell, mPendingCells.size());
    S_Level innerLevel{group.DetachAll(), &level};
    ParseLevel(innerLevel);
    // A row that ended inside the group may have used up cells from outside, so the old index is
    // limited to the cells that are left.
    mFirstOwnCell = std::min(firstOwnCell, mPendingCells.size());
    mContext = outer;
}

void C_RtfGroupParser::ReadBookmark(const S_Level& level, RtfElementPtr group)
{
    const auto* next = level.next < level.elements.size() ? RtfCast<C_RtfControl>(level.elements[level.next]) : nullptr;
    const bool isStart = static_cast<C_RtfGroup&>(*group).IsDestination("bkmkstart");
    // A start stands between paragraphs if pard follows at once, an end if no runs are waiting. It
    // then joins the blocks and goes out ahead of the next one.
    const bool isBetweenParagraphs = isStart ? next && next->NameIs("pard") : mPendingRuns.empty();
    (isBetweenParagraphs ? mPendingBlocks : mPendingRuns).push_back(std::move(group));
}

// --- Words and text -------------------------------------------------------------------------------------------------

C_RtfGroupParser::Action C_RtfGroupParser::FindAction(std::string_view name)
{
    using P = C_RtfGroupParser;
    static const std::unordered_map<std::string_view, Action> kActions = {
        {"par", &P::EndParagraph},
        {"\n", &P::EndParagraph}, // a backslash at the end of a line ends the paragraph
        {"\r", &P::EndParagraph},
        {"pard", &P::ResetParagraph},
        {"plain", &P::ResetCharacters},
        {"itap", &P::SetNestingLevel},
        {"trowd", &P::BeginRow},
        {"cellx", &P::DescribeCell},
        {"row", &P::EndRow},
        {"nestrow", &P::EndNestedRow},
        {"cell", &P::EndTableCell},
        {"nestcell", &P::BuildNestedCell},
        {"tx", &P::AddTabStop},
        {"tb", &P::AddTabStop},
        {"page", &P::EndPage},
        {"sectd", &P::ResetSection},
    };
    const auto found = kActions.find(name);
    return found == kActions.end() ? nullptr : found->second;
}

void C_RtfGroupParser::ReadControl(S_Level& level, const C_RtfControl& word)
{
    const RtfWordKind kind = word.GetKind();
    if (word.NameIs("bin")) // its bytes mean nothing here
        return;
    // Border words don't say whose border they mean. A cell's side word sets mBorderOwner, and the
    // border words right behind it then go to the same cell. Without an owner they are dropped.
    if (kind == RtfWordKind::Border) {
        if (mBorderOwner)
            ReadProperty(*mBorderOwner, word);
        return;
    }
    mBorderOwner.reset();
    if (const Action action = FindAction(word.GetName())) {
        (this->*action)(level, word);
        return;
    }
    switch (kind) {
    case RtfWordKind::Paragraph: ReadProperty(Property::Paragraph, word); break;
    case RtfWordKind::Character: ReadProperty(Property::Character, word); break;
    case RtfWordKind::Row: ReadProperty(Property::Row, word); break;
    case RtfWordKind::Cell: ReadProperty(Property::Cell, word); break;
    case RtfWordKind::Section: ReadProperty(Property::Section, word); break;
    case RtfWordKind::ParagraphSide: ReadProperty(*(mBorderOwner = Property::Paragraph), word); break;
    case RtfWordKind::RowSide: ReadProperty(*(mBorderOwner = Property::Row), word); break;
    case RtfWordKind::CellSide: ReadProperty(*(mBorderOwner = Property::Cell), word); break;
    case RtfWordKind::Tab:
        mTabWords.push_back(word);
        mLastProperty = Property::Paragraph;
        break;
    case RtfWordKind::Inline: AddRunWith(word.Clone()); break;
    default: ReadProperty(mLastProperty, word);
    }
}

void C_RtfGroupParser::ReadProperty(Property property, const C_RtfControl& word)
{
    mLastProperty = property;
    switch (property) {
    case Property::Paragraph: mContext->paragraph.ReadControl(word); break;
    case Property::Character: mContext->run.ReadControl(word); break;
    case Property::Row: mContext->row.ReadControl(word); break;
    // Cell words come before the cellx that completes the description, so they are collected until
    // DescribeCell knows which cell they are for.
    case Property::Cell: mCellWords.push_back(word); break;
    case Property::Section:
        if (mContext->section)
            mContext->section->ReadControl(word);
    }
}

std::unique_ptr<C_RtfRun> C_RtfGroupParser::MakeRun() const
{
    std::unique_ptr<C_RtfRun> run = mContext->run.CloneWithoutText();
    run->look.CommitDirection();
    return run;
}

void C_RtfGroupParser::AddRunWith(RtfElementPtr child)
{
    std::unique_ptr<C_RtfRun> run = MakeRun();
    run->AppendChild(std::move(child));
    mPendingRuns.push_back(std::move(run));
}

void C_RtfGroupParser::ReadText(const C_RtfText& text)
{
    if (!mContext->run.look.main.isProtected) {
        AddRunWith(text.Clone());
        return;
    }
    for (const std::string_view piece : SplitPlaceholders(text.GetText()))
        AddRunWith(std::make_unique<C_RtfText>(piece));
}

void C_RtfGroupParser::ResetCharacters(S_Level&, const C_RtfControl&)
{
    mContext->run = C_RtfRun();
    mLastProperty = Property::Character;
}

// --- Paragraphs -----------------------------------------------------------------------------------------------------

std::unique_ptr<C_RtfParagraph> C_RtfGroupParser::BuildParagraph(bool endsWithMark)
{
    // The context keeps its paragraph, so the next one starts with the same settings until pard
    // resets them. A run for the mark is added last even where endsWithMark is false.
    auto paragraph = std::make_unique<C_RtfParagraph>(mContext->paragraph);
    paragraph->endsWithMark = endsWithMark;
    paragraph->AppendChildren(std::exchange(mPendingRuns, {}));
    std::unique_ptr<C_RtfRun> mark = MakeRun();
    if (paragraph->format.list >= 0)
        paragraph->markLook = mark->look;
    paragraph->AppendChild(std::move(mark));
    return paragraph;
}

// Blocks within a table wait for the end of their cell.
void C_RtfGroupParser::PlaceBlock(RtfElementPtr block)
{
    mPendingBlocks.push_back(std::move(block));
    if (mContext->paragraph.isInTable)
        return;
    // Blocks and bookmarks that were waiting go out ahead of this one, in the order they were
    // read. Moving them leaves null pointers behind, so the list is cleared.
    std::ranges::move(mPendingBlocks, std::back_inserter(mOutput));
    mPendingBlocks.clear();
}

void C_RtfGroupParser::PlacePendingRuns()
{
    if (!mPendingRuns.empty())
        PlaceBlock(BuildParagraph(false));
}

void C_RtfGroupParser::EndParagraph(S_Level&, const C_RtfControl&)
{
    PlaceBlock(BuildParagraph(true));
}

void C_RtfGroupParser::ResetParagraph(S_Level&, const C_RtfControl&)
{
    mContext->paragraph = C_RtfParagraph(true);
    mContext->paragraph.format.widowControl = mContext->widowControl;
    mTabWords.clear();
    mNestingLevel = 1;
    mLastProperty = Property::Paragraph;
}

void C_RtfGroupParser::SetNestingLevel(S_Level&, const C_RtfControl& word)
{
    mNestingLevel = word.GetParameter();
    ReadProperty(Property::Paragraph, word);
}

void C_RtfGroupParser::AddTabStop(S_Level&, const C_RtfControl& word)
{
    // The tab words before this one describe the same stop. They are used up here, so the next
    // stop starts afresh.
    mTabWords.push_back(word);
    mContext->paragraph.AddTab(C_RtfTab::BuildTabStop(mTabWords));
    mTabWords.clear();
}

void C_RtfGroupParser::EndPage(S_Level&, const C_RtfControl& word)
{
    if (mContext->paragraph.isInTable) {
        AddRunWith(word.Clone());
        return;
    }
    // The text so far becomes a paragraph without a mark, so that the break follows it as a block
    // of its own. Within a table the break stays a run among the cell's text.
    PlacePendingRuns();
    PlaceBlock(word.Clone());
}

void C_RtfGroupParser::ResetSection(S_Level&, const C_RtfControl&)
{
    if (mContext->section)
        mContext->section->ResetLayout();
}

// --- Tables ---------------------------------------------------------------------------------------------------------

// Returns null when the row has too many cells.
C_RtfCell* C_RtfGroupParser::AddCell(std::unique_ptr<C_RtfCell> cell)
{
    if (mPendingCells.size() >= kMostCells)
        return nullptr;
    mPendingCells.push_back(std::move(cell));
    return mPendingCells.back().get();
}

// A row is described before its cells, behind them, or both. The last description holds.
void C_RtfGroupParser::BeginRow(S_Level& level, const C_RtfControl&)
{
    mContext->row = C_RtfRow();
    mCellWords.clear();
    mLastProperty = Property::Row;
    // If the row ends further on in this level, the description is for all waiting cells,
    // otherwise only for those begun in this group. Empty cells come from an earlier description
    // and are removed. Filled ones keep their text and lose only their properties, which
    // DescribeCell then sets anew.
    const auto first = level.HasRowAhead() ? mPendingCells.begin()
                                           : mPendingCells.begin() + static_cast<std::ptrdiff_t>(mFirstOwnCell);
    mPendingCells.erase(std::remove_if(first, mPendingCells.end(), [](const auto& cell) { return cell->IsEmpty(); }),
                        mPendingCells.end());
    // Cells in front of this index may have been removed, and it has to stay within the list
    // because iterators are computed from it.
    mFirstOwnCell = std::min(mFirstOwnCell, mPendingCells.size());
    for (size_t index = level.HasRowAhead() ? 0 : mFirstOwnCell; index < mPendingCells.size(); ++index)
        mPendingCells[index]->ResetProperties();
}

void C_RtfGroupParser::DescribeCell(S_Level&, const C_RtfControl& word)
{
    // When a row is described again behind its cells, each cellx finds the next cell that has no
    // properties yet. If none is left on this nesting level, a new empty cell is added to wait for
    // its text.
    const auto found = std::ranges::find_if(mPendingCells, [this](const auto& cell) {
        return !cell->HasProperties() && cell->GetNestingLevel() == std::max(mNestingLevel, 1);
    });
    C_RtfCell* cell = found == mPendingCells.end() ? AddCell(std::make_unique<C_RtfCell>()) : found->get();
    if (cell) {
        for (const C_RtfControl& property : mCellWords)
            cell->ReadControl(property);
        cell->ReadControl(word);
    }
    mCellWords.clear();
}

void C_RtfGroupParser::EndTableCell(S_Level&, const C_RtfControl&)
{
    if (mPendingCells.empty() && mLastRow) { // the row has the same cells as the one before it
        for (size_t index = 0; index < std::min(mLastRow->GetChildren().size(), kMostCopiedCells); ++index) {
            auto cell = std::make_unique<C_RtfCell>();
            cell->TakeProperties(*mLastRow->GetChildAs<C_RtfCell>(static_cast<int32_t>(index)));
            AddCell(std::move(cell));
        }
    }
    // The description may have made the cells already, so the text goes to the first one still
    // empty. The paragraph added at the end fills the cell, so the next cell word moves on to the
    // one after it.
    const auto found = std::ranges::find_if(mPendingCells, [](const auto& cell) { return cell->IsEmpty(); });
    C_RtfCell* cell = found == mPendingCells.end() ? AddCell(std::make_unique<C_RtfCell>()) : found->get();
    if (!cell)
        return;
    cell->AppendChildren(std::exchange(mPendingBlocks, {}));
    std::unique_ptr<C_RtfParagraph> last = BuildParagraph(true);
    last->isInTable = true; // some files state this only for the text before
    cell->AppendChild(std::move(last));
}

void C_RtfGroupParser::EndRow(S_Level&, const C_RtfControl&)
{
    if (mPendingCells.empty())
        return;
    auto row = std::make_unique<C_RtfRow>(mContext->row);
    int32_t boundary = 0;
    for (std::unique_ptr<C_RtfCell>& cell : mPendingCells) {
        if (!cell->HasProperties())
            cell->rightBoundary = boundary + kUsualCellWidth;
        // A cell without a description gets the usual width: behind a cell that ends at 2000, it
        // ends at 3440. The limit leaves room for one more width, so that sum can't overflow.
        boundary = std::min(cell->rightBoundary, std::numeric_limits<int32_t>::max() - kUsualCellWidth);
        row->AppendChild(std::move(cell));
    }
    mPendingCells.clear();
    mFirstOwnCell = 0;
    mLastRow = row.get();
    mOutput.push_back(std::move(row));
}

void C_RtfGroupParser::BuildNestedCell(S_Level& level, const C_RtfControl&)
{
    auto made = std::make_unique<C_RtfNestCell>();
    C_RtfNestCell& cell = *made;
    cell.following = level.TakeNoNestTables();
    // The cell joins the list before it takes any blocks, so at the limit they stay where they
    // are. The reference remains valid because the list holds the cell by pointer.
    if (!AddCell(std::move(made)))
        return;
    // The cell's blocks came last. Others that belong to the cell around it may stand between them.
    size_t first = mPendingBlocks.size();
    // At level 2 this goes back over paragraphs of level 2 and nested rows of level 3, which count
    // as 2, and stops at a paragraph of level 1.
    while (first > 0 && (LevelOf(*mPendingBlocks[first - 1]) >= mNestingLevel ||
                         !RtfCast<C_RtfComplexStruct>(mPendingBlocks[first - 1])))
        --first;
    bool hasParagraph = false;
    for (size_t index = first; index < mPendingBlocks.size(); ++index) {
        if (LevelOf(*mPendingBlocks[index]) != mNestingLevel)
            continue;
        hasParagraph |= RtfCast<C_RtfParagraph>(mPendingBlocks[index]) != nullptr;
        cell.AppendChild(std::move(mPendingBlocks[index]));
    }
    const auto tail = mPendingBlocks.begin() + static_cast<std::ptrdiff_t>(first);
    mPendingBlocks.erase(std::remove(tail, mPendingBlocks.end(), nullptr), mPendingBlocks.end());
    // If the text already ended with a paragraph of its own, no empty one is added, and the flag
    // records that. Waiting runs, or a cell without a paragraph, still need one.
    if (hasParagraph && mPendingRuns.empty())
        cell.hasClosingParagraph = false;
    else
        cell.AppendChild(BuildParagraph(true));
}

void C_RtfGroupParser::EndNestedRow(S_Level& level, const C_RtfControl&)
{
    auto row = std::make_unique<C_RtfNestRow>(mContext->row, mNestingLevel);
    if (level.outer) // the row's measures stand in a group inside of the one with its cells
        row->following = level.outer->TakeNoNestTables();
    // Cells of other levels belong to a row around this one and stay. The taken ones leave null
    // pointers, which must go before the list is searched again.
    for (std::unique_ptr<C_RtfCell>& cell : mPendingCells)
        if (RtfCast<C_RtfNestCell>(cell.get()) && cell->GetNestingLevel() == mNestingLevel)
            row->AppendChild(std::move(cell));
    std::erase(mPendingCells, nullptr);
    mFirstOwnCell = std::min(mFirstOwnCell, mPendingCells.size());
    mNestingLevel = std::max(mContext->paragraph.nestingLevel, 1); // the next row may not state its level
    // A nested row is content of the cell around it, so it waits with the blocks, while EndRow
    // puts its row straight into the output.
    if (!row->GetChildren().empty())
        mPendingBlocks.push_back(std::move(row));
}

// --- The end --------------------------------------------------------------------------------------------------------

// Puts cells without a row, and blocks without a cell, behind everything else.
void C_RtfGroupParser::PlaceLeftovers(RtfRest rest)
{
    RtfElements blocks;
    for (const std::unique_ptr<C_RtfCell>& cell : mPendingCells)
        std::ranges::move(cell->DetachAll(), std::back_inserter(blocks));
    mPendingCells.clear();
    std::ranges::move(std::exchange(mPendingBlocks, {}), std::back_inserter(blocks));
    for (RtfElementPtr& block : blocks) {
        auto* paragraph = RtfCast<C_RtfParagraph>(block);
        if (paragraph && rest == RtfRest::AsParagraph) { // otherwise it is in the cell that holds the field
            paragraph->isInTable = false;
            paragraph->nestingLevel = 0;
        }
        mOutput.push_back(std::move(block));
    }
}

RtfElements C_RtfGroupParser::TakeResult(RtfRest rest)
{
    PlaceLeftovers(rest);
    const auto IsParagraph = [](const RtfElementPtr& block) { return RtfCast<C_RtfParagraph>(block) != nullptr; };
    // Leftovers are placed before this check, since they may hold a paragraph. Runs stay bare only
    // with AsRuns and no paragraph in the output. Otherwise they become a paragraph without a
    // mark, and if none are waiting, nothing is added.
    if (rest == RtfRest::AsRuns && std::ranges::none_of(mOutput, IsParagraph))
        std::ranges::move(mPendingRuns, std::back_inserter(mOutput));
    else if (!mPendingRuns.empty())
        mOutput.push_back(BuildParagraph(false));
    mPendingRuns.clear();
    return std::move(mOutput);
}

} // namespace client
