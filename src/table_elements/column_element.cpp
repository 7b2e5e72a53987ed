/*
 * Keeps what the server sends for one column of a table and turns it into cells of a grid column.
 * Complete reads the first fields and inserts the column into its table; ApplyServerUpdate reads
 * later groups, and both pass the group bits to ApplyGroups, which decides what is filled again.
 * Entered values go the other way: SendCellValue writes an event, and KeepValue stores the value
 * in the column. Two row numberings meet here: rows are the server's and index the stored values,
 * places are positions in the display, and the table converts between them. The column has no
 * window of its own, so focus, drawing and layout go through the table.
 */
#include "table_elements/column_element.h"

#include "forms/element_commands.h"
#include "forms/form.h"
#include "gui/number_text.h"
#include "table/button_stamps.h"
#include "table/inspection.h"
#include "table/tree_stamp.h"
#include "table_elements/table.h"
#include "table_elements/tree_levels.h"
#include "table_elements/tree_nodes.h"

#include "base/text/number_texts.h"
#include "comm/commands.h"

#include "platform/controls/edit.h"
#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr COLORREF kUsualLine = 0xA0A0A0;
constexpr uint8_t kLocked = 0x1, kAtTheTop = 0x2; // bits in the flags of a cell

// The two special words are compared with all 32 bits before anything is masked. An unset colour
// passes through, so that callers can leave their line as it is. In other words a top byte of 0xFD
// means a system colour: 0xFD000005 gives GetSysColor(5). Any other top byte is cut off, so
// 0x01123456 becomes 0x123456.
COLORREF ResolveLineColour(int32_t word)
{
    const auto colour = static_cast<COLORREF>(word);
    if (colour == kDefaultColour)
        return kUsualLine;
    if (colour == kUnsetColour)
        return colour;
    return colour >> 24 == 0xFD ? GetSysColor(colour & 0xFFFFFF) : colour & 0xFFFFFF;
}

} // namespace

// The member pointer names the line to colour, so one function serves both row and column lines.
// The default colour is no reason to return early: it puts the usual grey back.
void ColourLines(C_Gui_TabStamp& stamp, COLORREF S_StampSettings::*lines, int32_t colour)
{
    if (static_cast<COLORREF>(colour) == kUnsetColour)
        return;
    stamp.*lines = ResolveLineColour(colour);
    stamp.SyncInnerStamps();
    stamp.GetTable().Invalidate();
}

// --- Commands of the server -----------------------------------------------------------------------------------------

namespace {

void SelectInEditor(C_TableColumnElement& column, int32_t start, int32_t end)
{
    // Without a table or an open editor the command has no effect. EM_SETSEL takes 0 and -1 as the
    // whole text, and a start of -1 removes the selection, so negative values may pass through
    // unchanged.
    if (CWnd* editor = column.GetTable() ? column.GetTable()->GetEdit().GetWindow() : nullptr)
        editor->SendMessage(EM_SETSEL, static_cast<WPARAM>(start), end);
}

// The line is a template argument, not a parameter, so each kind of line gets a function of its
// own that fits into the command table.
template <COLORREF S_StampSettings::*lines> void SetLineColour(C_TableColumnElement& column, int32_t colour)
{
    if (C_Gui_TabColumn* shown = column.GetGridColumn())
        ColourLines(shown->GetStamp(), lines, colour);
}

void SetHorizontalAlignment(C_TableColumnElement& column, int32_t format)
{
    if (!column.GetGridColumn())
        return;
    column.GetGridColumn()->GetEntry().cellAlignment = format;
    column.GetTable()->Invalidate();
}

constexpr S_WidgetCommand kColumnCommands[] = {
    Order<&SelectInEditor>(4),
    Order<&SetLineColour<&C_Gui_TabStamp::rowLineColour>, -1>(13),
    Order<&SetLineColour<&C_Gui_TabStamp::columnLineColour>, -1>(14),
    Order<&SetHorizontalAlignment>(16),
    Switch<&C_TableColumnElement::FitWidth>(166),
};

} // namespace

// constinit demands initialisation at compile time, so the table is complete before any dynamic
// initialiser runs.
constinit const S_WidgetCommands C_TableColumnElement::kCommands{kColumnCommands};

// --- Creation and destruction ---------------------------------------------------------------------------------------

C_TableColumnElement::C_TableColumnElement(C_Buffer& reader, C_Client__Form* form)
    : C_Client__PanelBase(nullptr, reader, form, COLOR_BTNTEXT, COLOR_WINDOW, true)
{
    GetController()->RegisterFormatElement(this);
    // Older protocols do not carry these fields. The child attributes must be read before the
    // panel extras, as in ApplyServerUpdate, because the reader moves on with each call.
    if (GetProtocol() >= since::kColumnPanels) {
        ReadChildAttributes(reader);
        ReadPanelExtras(kAllGroups, reader);
    }
}

C_TableColumnElement::~C_TableColumnElement()
{
    // Without a table Complete has inserted nothing, so there is nothing to take back.
    if (!mTable)
        return;
    mTable->ForgetColumn(*this);
    // The index is asked for only now, because it is the column's present place in the grid and
    // not the position it was created with.
    if (mColumn)
        mTable->RemoveColumn(mColumn->GetIndex());
}

void C_TableColumnElement::Complete(C_Buffer& reader)
{
    // All fields are read before the parent is checked, so the reader has moved past them even if
    // the column finds no table.
    const S_CreationFields fields = ReadCreationFields(reader, GetProtocol(), GetServerRect()[kBottom]);
    ReadColumnGroups(reader, fields.groups, GetProtocol());
    // A parent of another type gives null here. The element then lives on without table and grid
    // column, which is why so many methods test mTable or mColumn first.
    mTable = dynamic_cast<C_Feme_Tabelle*>(GetParentElement());
    if (!mTable)
        return;
    // The order matters: ApplyGroups uses mColumn without a test, and queued commands such as the
    // line colours do nothing while there is no grid column.
    InsertIntoTable(fields);
    ApplyGroups(fields.groups);
    ExecuteQueued();
    ApplyStyles(mAttributeWord);
}

uint32_t C_TableColumnElement::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    // The reads below must follow the order of the data in the buffer: the element's own groups,
    // child attributes, panel extras, then the groups of the column.
    if (GetProtocol() >= since::kColumnPanels) {
        if (groups & kPanelGroup)
            ReadChildAttributes(reader);
        ReadPanelExtras(groups, reader);
    }
    if (groups & kOwnGroups && mColumn)
        mTable->GetPlace().Note();
    // Taken before the new groups are read and applied, because ApplyGroups fills the cells again
    // and would replace what the user has entered.
    const std::map<int32_t, C_StringU> entered = GetUnsentValues();
    if (groups & kOwnGroups)
        ReadColumnGroups(reader, groups, GetProtocol());
    // The groups have been read and stored by now; without a grid column there is only nothing to
    // show them in.
    if (!mColumn)
        return groups;
    if (groups & kServerRectGroup) {
        // The server's new width is now the one it knows, so ReportWidth must compare with the
        // rectangle again and not with an older report.
        mReportedWidth.reset();
        mColumn->SetRequestedWidth(GetServerRect()[kRight]);
    }
    if (groups & kAlternateRectGroup && GetAlternateRect()) {
        mColumn->GetEntry().widthOverride = (*GetAlternateRect())[kRight];
        mTable->UpdateLayout();
    }
    if (groups & kOwnGroups)
        ApplyGroups(groups);
    // What the user has entered is newer than what the server knew when it sent its values.
    for (const auto& [row, value] : entered)
        EnterAgain(row, value);
    return groups;
}

// --- The column of the grid -----------------------------------------------------------------------------------------

std::unique_ptr<C_Gui_TabStamp> C_TableColumnElement::MakeStamp(C_Gui_Table& table) const
{
    return mKind->makeStamp(table, mAttributeWord);
}

// Runs once, from Complete, and needs mTable. It sets mColumn, on which the two set-up methods at
// its end rely.
void C_TableColumnElement::InsertIntoTable(const S_CreationFields& fields)
{
    // Places in the grid run one ahead of the server's positions: position 0 becomes 1, position 3
    // becomes 4, and any negative position becomes -1. AddColumn below gets the position without
    // this shift.
    const int32_t place = fields.position < 0 ? -1 : fields.position + 1;
    // In a table with node cells every column but the tree column itself leaves its cells to the
    // table, whatever its own attribute says.
    const bool isVirtual = mAttributeWord & kVirtualCells || (mTable->HasNodeCells() && !HasNodes());
    std::unique_ptr<C_Gui_TabStamp> stamp = MakeStamp(*mTable);
    // The tree is set up while the stamp is still held here; InsertColumn takes it over, and
    // afterwards it is reached through mColumn->GetStamp().
    if (C_Gui_TabStampTree* tree = stamp->AsTreeStamp())
        SetUpTree(*tree);
    mColumn = mTable->InsertColumn({}, std::move(stamp), GetServerRect()[kRight], false, place, !isVirtual, GetId());
    mTable->AddColumn(*this, fields.position);
    if (mTable->HasFocus())
        mTable->GetSelection().EnsureCurrent();
    // The header comes first, because SetUpStamp looks at the join mode and at whether the border
    // can be dragged, and both are set there.
    SetUpHeader(fields);
    SetUpStamp(fields);
}

void C_TableColumnElement::SetUpTree(C_Gui_TabStampTree& tree) const
{
    constexpr uint32_t kTopLevelLinesOfTable = 0x2000000;
    // A negative indent means that the table has none to give, and the stamp keeps its own.
    if (mTable->GetTreeIndent() >= 0)
        tree.indent = mTable->GetTreeIndent();
    // Newer servers set this for each column, older ones in the style of the table. The qualified
    // call goes straight to the base class and skips any override of GetStyle.
    tree.indentsTopLevel = GetProtocol() >= since::kTreeLooks
                               ? mAttributeWord & kTopLevelLines
                               : mTable->C_Client__Element::GetStyle(false) & kTopLevelLinesOfTable;
    tree.hasFixedImageSlots = !(mStyleWord & kFreeImageSizes);
}

void C_TableColumnElement::SetUpHeader(const S_CreationFields& fields)
{
    C_Gui_TabHeaderInfo& entry = mColumn->GetEntry();
    const bool fitsContent = mStyleWord & kFitsContent;
    FollowWidthAttributes();
    entry.cellAlignment = fields.textFormat | mTable->GetVerticalAlignment();
    entry.autoSize = fitsContent;
    // With kFitsContent the left edge of the rectangle carries no position but two bounds of 16
    // bits, the minimum in the upper half. 0x003200C8 means 50 to 200. A half of 0xFFFF becomes
    // -1, the value that columns without this style get.
    const int32_t bounds = GetServerRect()[kLeft];
    entry.minimumWidth = fitsContent ? static_cast<int16_t>(bounds >> 16) : -1;
    entry.maximumWidth = fitsContent ? static_cast<int16_t>(bounds & 0xFFFF) : -1;
    entry.movable = mTable->AreColumnsMovable();
    if (mStyleWord & kSpanningCaption)
        entry.joinMode = C_Gui_TabHeaderInfo::Join::WithCaption;
    mColumn->SetGroupEqualValues(mStyleWord & kGroupsValues);
    mColumn->SetJoinedToPrevious(mStyleWord & kUnderPrevious);
    if (mStyleWord & kBesidePrevious)
        mColumn->SetJoinedSized();
}

// True: the user or the layout can change the width in another way now.
bool C_TableColumnElement::FollowWidthAttributes()
{
    C_Gui_TabHeaderInfo& entry = mColumn->GetEntry();
    const bool fitsContent = mStyleWord & kFitsContent;
    // kFitsContent outranks both attributes: such a column neither shares room nor can be dragged.
    // Otherwise the two are independent: 0x201000 holds both bits and gives a column that shares
    // the room but has a fixed border.
    const bool shares = !fitsContent && mAttributeWord & kSharesWidth;
    const bool canBeDragged = !fitsContent && !(mAttributeWord & kFixedWidth);
    // Compared before the entry is overwritten. A second call with the same words returns false,
    // so ApplyStyles renews the layout only after a real change.
    const bool changed = entry.proportional != shares || entry.resizable != canBeDragged;
    entry.proportional = shares;
    entry.resizable = canBeDragged;
    return changed;
}

void C_TableColumnElement::SetUpStamp(const S_CreationFields& fields)
{
    using Look = C_Gui_TabStamp::CheckLook;
    C_Gui_TabStamp& stamp = mColumn->GetStamp();
    // An unset colour leaves the stamp's own line colour in place. The inner stamps are not
    // synchronised here; ApplyGroups does that at its end, and Complete calls it right after the
    // insertion.
    const COLORREF lines[] = {ResolveLineColour(fields.lineColours[0]), ResolveLineColour(fields.lineColours[1])};
    if (lines[0] != kUnsetColour)
        stamp.rowLineColour = lines[0];
    if (lines[1] != kUnsetColour)
        stamp.columnLineColour = lines[1];
    // If the user cannot drag the border and the cells show no line, the captions have none either.
    if (lines[1] == GetBackColor() && mAttributeWord & kFixedWidth &&
        mColumn->GetEntry().joinMode == C_Gui_TabHeaderInfo::Join::None &&
        !mTable->GetHeader().IsResizable(mColumn->GetIndex()))
        mColumn->GetEntry().joinMode = C_Gui_TabHeaderInfo::Join::WithoutLine;

    // Flat is the fallback, so kFlatChecks need not be asked for.
    stamp.checkLook = ChooseFirst({{HasStyle(kCheckPictures | kCheckPicturesToo), Look::Pictures},
                                   {HasStyle(kOwnCheckPictures), Look::OwnPictures},
                                   {HasStyle(kSunkenChecks), Look::Sunken}},
                                  Look::Flat);
    if (const COLORREF frame = ResolveLineColour(fields.lookColour); frame != kUnsetColour)
        stamp.gridColour = frame;
    if (mStyleWord & kOwnMargins)
        stamp.SetMargins(fields.margins[0], fields.margins[1], fields.margins[2], fields.margins[3]);
    stamp.markFlags = mTable->GetMarkFlags();
    // Trees of older servers take the font of the table, not that of the column.
    const bool isOldTree = HasNodes() && GetProtocol() < since::kTreeLooks;
    stamp.fontId = isOldTree ? mTable->GetStyleId() : GetStyleId();
    if (C_Gui_TabStampWithButton* button = stamp.AsButtonStamp())
        button->visibleRows = std::clamp(mOptions, 1, 100);
}

int32_t C_TableColumnElement::GetCaptionAlignment() const
{
    return ChooseFirst<int32_t>({{HasStyle(kCaptionLeft), DT_LEFT}, {HasStyle(kCaptionRight), DT_RIGHT}}, DT_CENTER);
}

// Needs a grid column; each caller makes sure of it. Every bit stands for one group of fields that
// has just arrived or has to be shown again.
void C_TableColumnElement::ApplyGroups(uint32_t groups)
{
    if (groups & kCaptionGroup)
        mColumn->SetCaption(0, mCaption, {}, false, false, GetCaptionAlignment());
    // A new caption also renews the images, because their arrangement depends on whether there is
    // text. Take the images 5, 7 and 3: without text all are passed, as 7, 5, 3; with text only
    // one of the first two has room, giving 5, -1, 3. If the first is -1, the second takes its
    // place.
    if (groups & (kCaptionGroup | kCaptionImageGroup)) {
        const int32_t* images = mCaptionImages;
        if (mCaption.IsEmpty())
            mColumn->SetCaptionImages(images[1], images[0], images[2]);
        else
            mColumn->SetCaptionImages(images[0] == -1 ? images[1] : images[0], -1, images[2]);
        mTable->AddPending(C_Feme_TabelleBase::kCaptionsChanged);
    }
    if (groups & kTwoCaptionsGroup)
        mTable->ShowFilter(*this, mUpperCaption, mLowerCaption);
    if (C_Gui_TabStampWithButton* button = mColumn->GetStamp().AsButtonStamp(); button && groups & kItemsGroup)
        button->SetEntries(mItems);
    constexpr uint32_t kCells = kValueGroups | kExtraValueGroup | kCellStyleGroup | kCellTypeGroup | kRefreshGroup;
    // FillCell sets a format reference only for rows within mExtraValues. When the list has become
    // empty it reaches none, so the texts are invalidated here.
    if (groups & kRefreshGroup || (groups & kExtraValueGroup && mExtraValues.GetCount() == 0))
        RefreshTexts();
    // New texts change only their own cells, unless the list became shorter than the table.
    const bool isOnlyTexts = (groups & kCells) == kTextGroup && !HasNodes() && mColumn->OwnsCells() && !IsTypeless() &&
                             mTexts.GetCount() >= mTable->GetRowCount();
    // Typeless columns and trees must not take this short way: a cell may need another kind, which
    // only the full pass of FillCells makes, and nodes are built as a whole.
    if (isOnlyTexts)
        FillCells(&mTexts.GetLastRead());
    else if (groups & kCells)
        RefreshCells();
    mColumn->GetStamp().SyncInnerStamps();
}

void C_TableColumnElement::RefreshCells()
{
    if (!mColumn)
        return;
    if (!HasNodes()) {
        // Heights are measured before the cells are filled, since a changed height moves the rows
        // behind it.
        MeasureSpecialRows();
        return FillCells();
    }
    BuildTree();
    mTable->AddPending(C_Feme_TabelleBase::kStylesArrived);
}

// Cells that are not made yet may change the height of their rows, and so the places of all rows behind them.
void C_TableColumnElement::MeasureSpecialRows() const
{
    const auto measure = [this](int32_t row) {
        // Only rows without a cell in this column are measured.
        if (const int32_t place = mTable->RowToDisplay(row); !mColumn->FindField(place))
            mTable->GetRowHeights().MeasureRowAlone(place);
    };
    for (int32_t row = 0; row < mFontIds.GetCount(); ++row) {
        // Font 0 means that the cell has no font of its own, as in GetLook.
        if (const uint16_t font = mFontIds[row]; font && mTable->GetRowHeights().ChangesHeight(font))
            measure(row);
    }
    for (int32_t row = 0; row < mFlagBytes.GetCount(); ++row) {
        if (mFlagBytes[row] & kAtTheTop)
            measure(row);
    }
}

// Takes one of three ways. With a set of rows it visits only those, and only cells that exist. A
// column that owns its cells goes through the existing ones. For virtual and typeless cells it
// walks over all places and asks for each cell.
void C_TableColumnElement::FillCells(const C_ChangeBits* rows)
{
    if (!mColumn)
        return;
    bool hasBorders = false; // borders reach into the neighbours
    const auto fill = [&](C_Gui_TabField& cell) {
        mTable->FillCell(cell);
        hasBorders |= cell.GetStyle() && cell.GetStyle()->borders;
    };
    if (rows) {
        // The bits count the server's rows, so each one is converted to a place before its cell is
        // looked up. Bits behind the last text end the loop.
        for (int32_t row = rows->FindFrom(0); row < mTexts.GetCount(); row = rows->FindFrom(row + 1)) {
            if (C_Gui_TabField* cell = mColumn->FindField(mTable->RowToDisplay(row)))
                fill(*cell);
        }
    } else if (mColumn->OwnsCells() && !IsTypeless()) {
        mColumn->ForEachField(fill);
    } else {
        for (int32_t place = 0; place < mTable->GetRowCount(); ++place) {
            if (IsTypeless())
                mTable->MakeTypelessCell(*this, place); // the cell may be of another kind now
            if (C_Gui_TabField* cell = mColumn->GetField(place))
                fill(*cell);
        }
    }
    // One redraw of the table after the loop covers all neighbours, however many cells have
    // borders.
    if (hasBorders)
        mTable->Invalidate();
}

// Works in three steps: it notes which nodes differ from the server's expanded flag, finds these
// rows again in the new values, then builds all nodes anew. Needs a tree stamp, so it may be
// called only if HasNodes() is true.
void C_TableColumnElement::BuildTree()
{
    using Node = C_Fe__TreeNode;
    constexpr uint32_t kLoadedByServer = 0x20000000;
    constexpr int32_t kPlaceholderImage = 14;
    C_Gui_TabStampTree& stamp = *mColumn->GetStamp().AsTreeStamp();
    // Nodes that the user has opened or closed stay so, also when their rows move.
    const auto keyOf = [](int64_t flags, const C_StringU& text) {
        // The key holds text and flags but no row number, so a node that has moved can be
        // recognised. If its text or flags changed, it counts as another node. Cutting the flags
        // to 32 bits gives the same key for the word kept in a node and the one in mLongs.
        return GetNodeKey(std::hash<std::u16string_view>()(text.GetView()) + static_cast<uint32_t>(flags));
    };
    std::map<int32_t, S_RowKey> former;
    std::vector<int32_t> turned;
    for (int32_t place = 0; place < mTable->GetRowCount(); ++place) {
        C_Gui_TabFieldTableTreeNode* const node = stamp.GetNode(place);
        if (!node)
            continue;
        former[node->dataRow] = keyOf(node->nodeFlags, node->GetText());
        // Only the difference from the server's flag is noted, not the state itself: a node sent
        // as open and closed by the user is turned, and so is one sent as closed and opened.
        if (node->isExpanded != static_cast<bool>(node->nodeFlags & Node::kExpanded))
            turned.push_back(node->dataRow);
    }
    const auto keyNow = [&](int32_t row) { return keyOf(mLongs.GetAt(row), mTexts.GetAt(row)); };
    C_MovedRows rows({mTable->GetRowCount(), [&](int32_t row) { return former[row]; }, true}, turned);
    rows.Follow({mTexts.GetCount(), keyNow, true});
    // The list held rows of the former order; the new nodes below are compared with rows of the
    // new one.
    turned = rows.FindAll(turned);
    std::vector<C_Gui_TabFieldTableTreeNode*> shown;
    // The old nodes must have been read by now, because the tree starts again from an empty root.
    C_Gui_TabFieldTableTreeNode& root = stamp.ResetRoot();
    // Parents have to come before their children, because node.parent is an index into the nodes
    // already made; a negative one means the root. A node with a negative row belongs to no row of
    // the server and gets fixed values; it is open, so that its children can be seen.
    for (const S_LevelNode& node : ArrangeByLevel(mLongs, mTexts.GetCount())) {
        auto made = std::make_unique<C_Gui_TabFieldTableTreeNode>(stamp);
        const uint32_t flags = node.row < 0 ? uint32_t{Node::kExpanded} : static_cast<uint32_t>(mLongs.GetAt(node.row));
        const int32_t image = node.row < 0 ? kPlaceholderImage : static_cast<int32_t>(mNumbers.GetAt(node.row));
        made->SetText(node.row < 0 ? C_StringU(u"Zombi") : mTexts.GetAt(node.row));
        made->dataRow = node.row;
        made->nodeFlags = static_cast<int32_t>(flags);
        const bool isTurned = std::ranges::count(turned, node.row) > 0;
        // Turns the server's flag round for nodes the user has turned. Flag open and turned gives
        // closed, flag open and not turned gives open, flag closed and turned gives open.
        made->isExpanded = isTurned != static_cast<bool>(flags & Node::kExpanded);
        made->isExpandable = flags & kLoadedByServer;
        made->isTextEditable = flags & Node::kTextEditable;
        if (image > 0)
            made->SetImage(0, image);
        // The parent takes over the node; shown keeps only a plain pointer, for the children that
        // follow.
        shown.push_back(&(node.parent < 0 ? root : *shown[static_cast<size_t>(node.parent)]).AddChild(std::move(made)));
    }
    stamp.RebuildTree();
}

// --- Cells ----------------------------------------------------------------------------------------------------------

void C_TableColumnElement::FillCell(C_Gui_TabField& cell, int32_t row) const
{
    const uint8_t flags = mFlagBytes.GetAt(row);
    FillValue(cell, row);
    cell.SetFlag(C_Gui_TabField::kReadOnly, flags & kLocked);
    if (cell.Has(C_Gui_TabField::kFixedRow) != static_cast<bool>(flags & kAtTheTop))
        cell.SetFlag(C_Gui_TabField::kFixedRow, flags & kAtTheTop);
    if (row >= 0 && row < mExtraValues.GetCount())
        cell.SetFormatRef(mExtraValues[row]);
    const S_CellLook look = GetLook(row);
    cell.SetColours(static_cast<COLORREF>(look.textColour), static_cast<COLORREF>(look.backColour));
    // GetLook gives -1 where the cell has no font or format of its own; in 16 bits this becomes
    // 0xFFFF.
    cell.SetFontId(static_cast<uint16_t>(look.fontId));
    cell.SetFormatId(static_cast<uint16_t>(look.formatId));
}

// Fonts and formats mark absence differently. Font 0 means none and becomes -1, while format 0 is
// passed on as it is, and only a row outside the list gives -1.
S_CellLook C_TableColumnElement::GetLook(int32_t row) const
{
    const uint16_t font = mFontIds.GetAt(row);
    return {mTextColours.GetAt(row), mBackColours.GetAt(row), font ? font : -1,
            row >= 0 && row < mFormatIds.GetCount() ? mFormatIds[row] : -1};
}

void C_TableColumnElement::FillValue(C_Gui_TabField& cell, int32_t row) const
{
    using Kind = C_Gui_TabField::Kind;
    constexpr uint8_t kChecked = 0x80, kNeither = 0x40;
    // In a typeless column the type of each cell decides where its value comes from; elsewhere the
    // kind of the column does.
    const CellValues values = IsTypeless() ? FindColumnKind(mCellTypes.GetAt(row)).values : mKind->values;
    const double number = mNumbers.GetAt(row);
    switch (cell.GetKind()) {
    case Kind::Plain: {
        const uint8_t state = mFlagBytes.GetAt(row);
        // The two upper bits of the flag byte hold the state, the lowest two belong to FillCell.
        // 0x81 is a checked and locked cell and gives the text 1.
        cell.SetText(ChooseFirst({{state & kChecked, u"1"}, {state & kNeither, u"2"}}, u"0"));
        break;
    }
    case Kind::Number:
        if (values == CellValues::NumbersInTexts)
            AsNumberCell(&cell)->SetValue(ParseInt(mTexts.GetAt(row).GetView()));
        else if (values == CellValues::Images || values == CellValues::ImagesWithHover)
            AsNumberCell(&cell)->SetValue(mLongs.GetAt(row));
        else if (values != CellValues::None)
            AsNumberCell(&cell)->SetValue(number);
        // A style is made only for a cell that needs a hover image. A cell that already has a
        // style is visited too, so that an old image is reset to 0. The upper limit is tested
        // because converting a larger double to int32_t is undefined.
        if (values == CellValues::ImagesWithHover && (number > 0 || cell.GetStyle()))
            cell.EnsureStyle().hoverImageId = number > 0 && number <= INT32_MAX ? static_cast<int32_t>(number) : 0;
        if (mKind->values == CellValues::NumbersByName)
            cell.SetText(mTexts.GetAt(row));
        break;
    case Kind::Currency: AsValueCell(&cell)->SetValue(number); break;
    case Kind::Date:
        // Older servers send dates as whole days.
        AsValueCell(&cell)->SetValue(GetProtocol() < since::kDatesWithTime ? mLongs.GetAt(row) : number);
        break;
    case Kind::Text:
        cell.SetText(mTexts.GetAt(row), false, mKind->values == CellValues::TextsWithMarks || IsTypeless());
        break;
    case Kind::TreeNode: break; // the tree is made as a whole
    }
}

// The value as a replay of the step enters it.
static C_StringU GetRecordedValue(C_Gui_TabField& cell)
{
    const C_Gui_TabFieldValue* value = AsValueCell(&cell);
    return value ? FormatDoubleForRecording(value->GetValue()).ToStringU() : cell.GetText();
}

// Keeps an entered value, because the server may never send it back.
void C_TableColumnElement::KeepValue(C_Gui_TabField& cell)
{
    using Kind = C_Gui_TabField::Kind;
    const int32_t row = mTable->DisplayToRow(cell.GetRow());
    // True means that the table has dealt with the value as that of a node, so nothing is stored
    // here.
    if (mTable->KeepNodeValue(*this, cell, row))
        return;
    constexpr uint8_t kStates = 0xC0, kChecked = 0x80, kNeither = 0x40;
    switch (cell.GetKind()) {
    case Kind::Plain: {
        const C_StringU text = cell.GetText();
        const int32_t state = ChooseFirst<int32_t>({{text == u"1", kChecked}, {text == u"2", kNeither}}, 0);
        // Only the two state bits are replaced; the lock and the place at the top must survive.
        // 0x41 with the text 1 becomes 0x01 | 0x80 = 0x81.
        mFlagBytes.SetAt(row, static_cast<uint8_t>((mFlagBytes.GetAt(row) & ~kStates) | state));
        break;
    }
    case Kind::Number:
    case Kind::Currency: mNumbers.SetAt(row, AsValueCell(&cell)->GetValue()); break;
    case Kind::Date: {
        const double date = AsDateCell(&cell)->GetDate();
        // Uses the same split as FillValue, so the date is found again when the cell is filled.
        // For older servers the time of day is dropped: 45000.75 is kept as 45000.
        if (GetProtocol() < since::kDatesWithTime)
            mLongs.SetAt(row, static_cast<int32_t>(date));
        else
            mNumbers.SetAt(row, date);
        break;
    }
    default: mTexts.SetAt(row, cell.GetText());
    }
}

// What the user has entered while the client was waiting, by the server's rows.
std::map<int32_t, C_StringU> C_TableColumnElement::GetUnsentValues()
{
    // Choices that are no longer there are removed first, so only values still waiting are entered
    // again.
    std::erase_if(mUnsentValues, [](const auto& entry) { return !entry.second.IsThere(); });
    std::map<int32_t, C_StringU> values;
    for (const auto& [row, choice] : mUnsentValues) {
        if (C_Gui_TabField* cell = mColumn ? mColumn->GetField(mTable->RowToDisplay(row)) : nullptr)
            values[row] = GetRecordedValue(*cell);
    }
    return values;
}

// The row is converted again, because the update may have moved it to another place. KeepValue
// then replaces the server's value in the column too; otherwise the next filling would bring that
// value back.
void C_TableColumnElement::EnterAgain(int32_t row, const C_StringU& value)
{
    if (C_Gui_TabField* const cell = mColumn->GetField(mTable->RowToDisplay(row))) {
        EnterRecordedValue(*cell, value);
        KeepValue(*cell);
    }
}

// False means that nothing was sent: no cell, no row of the server, a kind that reports no
// entries, or no event to write into. In these cases the value is not stored either.
bool C_TableColumnElement::SendCellValue(int32_t place)
{
    C_Gui_TabField* cell = mColumn ? mColumn->GetField(place) : nullptr;
    const int32_t row = mTable ? mTable->DisplayToRow(place) : -1;
    if (!cell || row < 0)
        return false;
    const S_ColumnKind& kind = IsTypeless() ? FindColumnKind(cell->GetCellType()) : *mKind;
    if (!kind.ReportsEntries())
        return false;
    const bool isCheckBox = kind.values == CellValues::Checks;
    // A check box without text has no state to send. The entry still counts as dealt with.
    if (isCheckBox && cell->GetText().IsEmpty())
        return true;
    C_Buffer* event = BeginEvent(COM_TAB_ContentChanged);
    if (!event)
        return false;
    event->WriteInt32(row);
    if (isCheckBox)
        WriteCheckBox(*event, cell->GetText());
    else
        WriteCellValue(*event, *cell);
    KeepValue(*cell);
    // The first entry in a row makes its choice, later ones find the same object and only note it
    // again.
    mUnsentValues.try_emplace(row, *this).first->second.Note();
    if (C_EventRecorder* recorder = GetController()->GetRecorder()) {
        // The text of a secret cell goes through ProtectValue before the recorder gets it; other
        // values are recorded in the form that EnterRecordedValue takes.
        const C_StringU value = cell->IsSecret() ? recorder->ProtectValue(cell->GetText()) : GetRecordedValue(*cell);
        recorder->RecordYEvent(*event, *this, GetId(), row, mTable->GetEdit().GetWindow() || mbRepeatsTyping, &value,
                               GetRowText(*mTable, place));
    }
    return true;
}

bool C_TableColumnElement::HoldsSecrets() const
{
    // mColumn is part of the loop condition, so a column that is not in a grid has no secrets.
    for (int32_t place = 0; mColumn && place < mTable->GetRowCount(); ++place)
        if (const C_Gui_TabField* cell = mColumn->GetField(place); cell && cell->IsSecret())
            return true;
    return false;
}

void C_TableColumnElement::WriteCheckBox(C_Buffer& event, const C_StringU& text) const
{
    // Any text other than 0 and 2 counts as checked. Older servers know only two states, and for
    // them the third state, 2, becomes true.
    const int32_t state = ChooseFirst({{text == u"0", 0}, {text == u"2", 2}}, 1);
    GetProtocol() >= since::kThirdStates ? event.WriteInt8(state) : event.WriteBoolByte(state != 0);
}

void C_TableColumnElement::WriteCellValue(C_Buffer& event, C_Gui_TabField& cell) const
{
    // The type written must be the one the server expects for the cell: text, whole days for dates
    // in older protocols, or a double.
    const C_Gui_TabFieldValue* value = AsValueCell(&cell);
    if (!value)
        event.WriteStringAutoU(cell.GetText(), true);
    else if (AsDateCell(&cell) && GetProtocol() < since::kDatesWithTime)
        event.WriteInt32(static_cast<int32_t>(value->GetValue()));
    else
        event.WriteDouble(value->GetValue());
}

// --- An element without a window ------------------------------------------------------------------------------------

CWnd* C_TableColumnElement::GetWindow() const
{
    return mTable;
}

bool C_TableColumnElement::IsOwnWindow(HWND window) const
{
    return mTable && static_cast<const C_Client__Element*>(mTable)->IsOwnWindow(window);
}

std::pair<int32_t, int32_t> C_TableColumnElement::GetColumnRange() const
{
    const C_Gui_TabHeaderInfo* entry = mColumn ? &mColumn->GetEntry() : nullptr;
    // A column that has not been painted has no left edge yet and starts at 0. One painted at 120
    // with a width of 80 gives 120 and 200; without a grid column both are 0.
    const int32_t left = entry ? entry->paintedX.value_or(0) : 0;
    return {left, left + (entry ? entry->GetWidth() : 0)};
}

int32_t C_TableColumnElement::GetRowHeight() const
{
    return mTable ? mTable->GetRowHeights().GetStandardHeight() : 0;
}

HWND C_TableColumnElement::SetFocus(bool edit)
{
    return mTable && mColumn ? mTable->FocusColumn(mColumn->GetIndex(), edit) : 0;
}

void C_TableColumnElement::QueueRedraw()
{
    C_Client__PanelBase::QueueRedraw();
    if (!mColumn)
        return;
    constexpr COLORREF kGrey = 0x808080;
    // Grey replaces the text colour only if the table has this option set and its inside is
    // disabled. The column's own colour is not changed, so it returns with the next call.
    const bool isGrey = mTable->GetTableOptions() & 1 && !mTable->IsInsideEnabled();
    mColumn->GetStamp().backColour = GetBackColor();
    mColumn->GetStamp().textColour = isGrey ? kGrey : GetForeColor();
    mColumn->GetStamp().SyncInnerStamps();
    mTable->Invalidate();
}

bool C_TableColumnElement::UpdateFont()
{
    if (!mColumn)
        return false;
    mColumn->GetStamp().fontId = GetStyleId();
    mTable->UpdateLayout();
    return true;
}

void C_TableColumnElement::RefreshTexts()
{
    if (!mColumn)
        return;
    // FindField passes over cells that do not exist, so only those with a text already in use are
    // invalidated.
    for (int32_t place = 0; place < mTable->GetRowCount(); ++place) {
        if (C_Gui_TabField* cell = mColumn->FindField(place))
            cell->InvalidateText();
    }
    mTable->Invalidate();
}

void C_TableColumnElement::ApplyStyles(uint32_t oldAttributes)
{
    if (mColumn) {
        C_Gui_TabStamp& stamp = mColumn->GetStamp();
        // Hiding a column changes captions and layout, so both are renewed, but only if the header
        // reports a change.
        if (mTable->GetHeader().SetColumnHidden(mColumn->GetIndex(), !IsVisible())) {
            mTable->AddPending(C_Feme_TabelleBase::kCaptionsChanged);
            mTable->UpdateLayout();
        }
        if (FollowWidthAttributes())
            mTable->UpdateLayout();
        mColumn->SetScrolling(!(mAttributeWord & kStaysLeft));
        // The two styles act separately. With neither the mode is DT_SINGLELINE, where line feeds
        // do not break the text; with kLineFeedsBreak alone it is 0; kWordsWrap adds DT_WORDBREAK.
        stamp.defaultTextMode =
            (mStyleWord & kLineFeedsBreak ? 0 : DT_SINGLELINE) | (mStyleWord & kWordsWrap ? DT_WORDBREAK : 0);
        stamp.SyncInnerStamps();
        mTable->GetEdit().Reposition(); // ends the edit if the cell cannot be changed any more
    }
    C_Client__PanelBase::ApplyStyles(oldAttributes);
}

void C_TableColumnElement::ReportWidth(bool byUser)
{
    // The server knows the width reported last or, if it has sent one since, its own. If it sent
    // 100 and the layout now asks for 120, a report is registered; once 120 is written, further
    // calls stay silent until the width changes. A change by the user is registered in any case.
    const int32_t known = mReportedWidth.value_or(GetServerRect()[kRight]);
    if (byUser || (mColumn && mColumn->GetEntry().requestedWidth != known))
        GetController()->RegisterGeometryReport(this);
}

void C_TableColumnElement::WriteElementInfo(C_Buffer& buffer)
{
    // Remembered as it is written, so that ReportWidth does not register the same width again.
    mReportedWidth = mColumn ? mColumn->GetEntry().requestedWidth : 0;
    WriteEventHead(buffer, COM_UpdateDelayedData);
    buffer.WriteRect({0, 0, *mReportedWidth, 0});
    if (GetProtocol() < since::kCellSelections)
        return;
    // Both stay -1 if no editor is open, which tells the server that there is no selection.
    int32_t start = -1, end = -1;
    if (CWnd* editor = mTable ? mTable->GetEdit().GetWindow() : nullptr) {
        editor->SendMessage(EM_GETSEL, reinterpret_cast<WPARAM>(&start), reinterpret_cast<LPARAM>(&end));
        // Registers again while the editor is open, because the selection can change without any
        // call to ReportWidth.
        GetController()->RegisterGeometryReport(this);
    }
    buffer.WriteInt32(start);
    buffer.WriteInt32(end);
}

bool C_TableColumnElement::SendChangedValue(C_Client__Element* cause, ValueTime time)
{
    return mTable && mTable->SendChangedValue(cause, time);
}

void C_TableColumnElement::FitWidth(bool visibleRowsOnly)
{
    if (mColumn)
        mTable->GetHeader().AutoSizeColumn(mColumn->GetIndex(), visibleRowsOnly);
}

} // namespace client
