// How the cells of a table look: the colours, lines and styles that the server has set.
#include "base/process/client_settings.h"
#include "table/tree_stamp.h"
#include "table_elements/column_element.h"
#include "table_elements/table_base.h"

namespace client {

// --- The whole table ------------------------------------------------------------------------------------------------

void C_Feme_TabelleBase::ApplyColours(bool force)
{
    SetColors(force, mColourWords);
    GetHeader().frameLineColour = mHeaderLineColour;
}

void C_Feme_TabelleBase::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__PanelBase::ApplyStyles(oldAttributes);
    const auto has = [&](uint32_t bit) { return (mAttributeWord & bit) != 0; };
    options.textMode = GetTextMode(has(kWordsWrap), HasExStyle(kLineFeedsBreak));
    if (std::exchange(options.hasMultiLineCaptions, has(kCaptionsWrap)) != has(kCaptionsWrap)) {
        for (C_TableColumnElement* column : mColumnElements)
            column->ShowCaptions(C_TableColumnElement::kCaptionGroup);
    }
    ShowLines();
    options.remembersColumn = has(kRemembersColumn);
    options.scrollsByPixels[0] = HasStyle(kScrollsColumnsByPixels);
    options.scrollsByPixels[1] = HasStyle(kScrollsRowsByPixels);
    SetRowNumbersShown(has(kRowNumbers));
    GetHeader().GetEntry(0)->cellAlignment = GetVerticalAlignment();
    GetHeader().hasSecondFrameStyle = HasExStyle(kSecondHeaderFrame);
    GetHeader().hasFrameLines = HasExStyle(kHeaderFrameLines);
    for (int32_t i = 1; i < GetColumnCount(); ++i)
        GetHeader().GetEntry(i)->movable = AreColumnsMovable();
    ShowNodeLines();
    if (m_hWnd)
        platform::EnableWindow(m_hWnd, TRUE); // a disabled table scrolls, and shows that it is disabled
    options.isInteractive = IsInsideEnabled();
    UpdateLayout();
}

// Attributes are applied only when they change, because server commands show and hide the lines, too.
void C_Feme_TabelleBase::ShowLines()
{
    const uint32_t lines = mAttributeWord & (kRowLines | kColumnLines);
    if (std::exchange(mShownLines, lines) == lines)
        return;
    options.hasRowLines = lines & kRowLines;
    options.hasColumnLines = lines & kColumnLines;
}

void C_Feme_TabelleBase::ShowNodeLines()
{
    C_Gui_TabStampTree* tree = GetTreeStamp();
    if (!tree)
        return;
    tree->hasLines = !HasStyle(kWithoutNodeLines) && !g_ClientSettings.hidesTreeLines;
    tree->hasButtons = !HasStyle(kWithoutNodeButtons);
}

void C_Feme_TabelleBase::QueueRedraw()
{
    C_Client__PanelBase::QueueRedraw();
    GetHeader().textColour = GetForeColor();
    GetHeader().faceColour = GetBackColor();
    colours.background = GetBackColor();
    C_Gui_TabStamp& numbers = GetColumn(0)->GetStamp();
    numbers.textColour = GetForeColor();
    numbers.backColour = GetBackColor();
    const COLORREF frame = C_Client__Element::GetFrameColor();
    colours.border = frame == kUnsetColour ? kDefaultColour : frame;
    if (frame != kUnsetColour) // else the lines keep the colours that commands have set
        numbers.rowLineColour = numbers.columnLineColour = frame;
    C_Gui_Table::Invalidate();
}

int32_t C_Feme_TabelleBase::GetVerticalAlignment() const
{
    return ChooseFirst<int32_t>({{HasStyle(kCellsAtTop), DT_TOP}, {HasStyle(kCellsAtBottom), DT_BOTTOM}}, DT_VCENTER);
}

uint32_t C_Feme_TabelleBase::GetMarkFlags() const
{
    if (HasStyle(kWithoutMarks))
        return 0;
    return C_Gui_TabStamp::kMarkCurrentLines |
           (mAttributeWord & kRemembersColumn ? C_Gui_TabStamp::kMarkColumn : C_Gui_TabStamp::kMarkRow);
}

// --- Rows and cells -------------------------------------------------------------------------------------------------

void C_Feme_TabelleBase::FillCell(C_Gui_TabField& cell)
{
    const C_TableColumnElement* column = GetColumnElement(cell.GetColumn());
    if (!column)
        return;
    const int32_t row = DisplayToRow(cell.GetRow());
    column->FillCell(cell, row);
    ApplyCellStyle(cell, *column, row);
}

void C_Feme_TabelleBase::MakeTypelessCell(const C_TableColumnElement& column, int32_t place)
{
    const int32_t type = column.GetCellType(DisplayToRow(place));
    C_Gui_TabColumn& cells = *column.GetGridColumn();
    const C_Gui_TabField* const former = cells.FindField(place);
    if ((former ? former->GetCellType() : 0) == type)
        return;
    if (C_Gui_TabField* cell = cells.EnsureFieldType(place, type))
        cell->SetCellType(type);
    GetRowHeights().MeasureRowAgain(place); // kinds differ in height
    InvalidateCell(cells.GetIndex(), place);
}

S_CellLook C_Feme_TabelleBase::GetCellLook(const C_TableColumnElement& column, int32_t row) const
{
    return column.GetLook(row);
}

void C_Feme_TabelleBase::ApplyCellStyle(C_Gui_TabField& cell, const C_TableColumnElement& column, int32_t row)
{
    using Styles = C_FLib__WSTI;
    using Entry = Styles::C_FLib__WSTIData;
    const int32_t key = GetProtocol() >= since::kStylesByColumnId ? column.GetId() : mColumnElements.IndexOf(&column);
    const Styles::C_FLib__WSTIRow* styles = mStyles.GetRow(GetStyleRow(row));
    const Entry* ofRow = styles ? styles->FindEntry(Styles::kWholeRow) : nullptr;
    const Entry* own = styles ? styles->FindEntry(key) : nullptr;
    constexpr int32_t kOnlyByStyle = C_Gui_TabField::kDisabled | C_Gui_TabField::kContentHidden;
    if (!ofRow && !own && !cell.GetStyle() && !cell.HasEmbeddedElements() && !cell.Has(kOnlyByStyle))
        return;
    static const Entry nothing;
    const Entry* const nearest = own ? own : ofRow;
    const Entry& entry = nearest ? *nearest : nothing;

    // What no style sets is taken from the column.
    const auto choose = [](int32_t styled, int32_t ofColumn) { return styled != -1 ? styled : ofColumn; };
    const S_CellLook look = GetCellLook(column, row);
    cell.SetColours(static_cast<COLORREF>(choose(entry.GetTextColor(ofRow), look.textColour)),
                    static_cast<COLORREF>(choose(entry.GetBackColor(ofRow), look.backColour)));
    cell.SetFontId(static_cast<uint16_t>(choose(entry.GetFontId(ofRow), look.fontId)));
    cell.SetFormatId(static_cast<uint16_t>(choose(entry.GetFormatId(ofRow), look.formatId)));
    const Styles::Borders* borders = entry.GetBorders(ofRow);
    const C_StringU tip = entry.GetText(ofRow);
    if (borders || !tip.IsEmpty() || cell.GetStyle()) {
        cell.EnsureStyle().SetBorders(borders ? borders->data() : nullptr);
        cell.EnsureStyle().text = tip;
    }
    const int32_t shown = cell.GetStateElementId();
    // Only old servers name elements for a whole row.
    const bool hasElements = own || GetProtocol() < since::kStylesByColumnId;
    cell.SetExpandedElementId(hasElements ? entry.GetElementId(0, ofRow) : -1);
    cell.SetCollapsedElementId(hasElements ? entry.GetElementId(1, ofRow) : -1);
    if (shown > 0 && cell.GetStateElementId() != shown)
        mHosted.OnHeaderCommand(cell, -1, shown);
    static constexpr struct
    {
        uint32_t defined;
        uint32_t value;
        C_Gui_TabField::Flag flag;
    } kSwitches[] = {
        {Styles::kReadOnlyDefined, Styles::kReadOnly, C_Gui_TabField::kReadOnly},
        {Styles::kDisabledDefined, Styles::kDisabled, C_Gui_TabField::kDisabled},
        {Styles::kContentHiddenDefined, Styles::kContentHidden | Styles::kWithoutContent,
         C_Gui_TabField::kContentHidden},
        {Styles::kFixedRowDefined, Styles::kFixedRow, C_Gui_TabField::kFixedRow},
    };
    for (const auto& one : kSwitches) {
        bool on = cell.Has(one.flag) && !(one.flag & kOnlyByStyle);
        for (const Entry* from : {ofRow, own}) {
            if (from && from->Has(one.defined))
                on = from->Has(one.value);
        }
        if (cell.Has(one.flag) != on)
            cell.SetFlag(one.flag, on);
    }
    mHosted.UpdateShownElement(cell);
}

void C_Feme_TabelleBase::ApplyRowStyles()
{
    const C_LongDifferenceArray& flags = mStyles.GetRowFlags();
    const bool hasStyles = flags.GetCount() > 0 || !mStyles.GetStyleRows().empty();
    // Most tables never have styles.
    const int32_t count = std::exchange(mbHadStyles, hasStyles) || hasStyles ? GetRowCount() : 0;
    for (int32_t place = 0; place < count; ++place) {
        const bool isHidden = flags.GetAt(DisplayToRow(place)) & 1;
        if (GetRow(place)->Has(C_Gui_TabRow::kExcluded) != isHidden)
            GetRow(place)->SetExcluded(isHidden);
    }
    C_Gui_TabStampTree* tree = GetTreeStamp();
    for (int32_t place = 0; place < count; ++place) { // what has lost its style gets its usual look back
        const C_FLib__WSTI::C_FLib__WSTIRow* styles = mStyles.GetRow(GetStyleRow(DisplayToRow(place)));
        if (!styles && GetRow(place)->GetFixedHeight() >= 0)
            GetRow(place)->SetFixedHeight(-1);
        const C_FLib__WSTI::C_FLib__WSTIData* ofRow = styles ? styles->FindEntry(C_FLib__WSTI::kWholeRow) : nullptr;
        C_Gui_TabFieldTableTreeNode* node = tree ? tree->GetNode(place) : nullptr;
        if (node && node->GetObjectBox() && !(ofRow && ofRow->nodeImages))
            node->SetObjectBox(0, 0, 0, 0);
    }
    for (const auto& [styleRow, styles] : mStyles.GetStyleRows()) {
        const int32_t place = FindStyledPlace(styleRow);
        C_Gui_TabRow* shown = GetRow(place);
        if (!shown)
            continue;
        if (shown->GetFixedHeight() != styles.fixedHeight)
            shown->SetFixedHeight(styles.fixedHeight);
        // Rows are measured even if none of their cells exists yet, because the places of all rows behind them depend
        // on it.
        const auto changesHeight = [this](const auto& entry) {
            const C_FLib__WSTI::C_FLib__WSTIData& style = entry.second;
            return style.elementIds[0] > 0 || style.elementIds[1] > 0 || style.Has(C_FLib__WSTI::kFixedRow) ||
                   (style.fontId >= 0 && GetRowHeights().ChangesHeight(static_cast<uint16_t>(style.fontId)));
        };
        if (!shown->Has(C_Gui_TabRow::kMeasuredAlone) && std::ranges::any_of(styles.entries, changesHeight))
            GetRowHeights().MeasureRowAlone(place);
        const C_FLib__WSTI::C_FLib__WSTIData* ofRow = styles.FindEntry(C_FLib__WSTI::kWholeRow);
        C_Gui_TabFieldTableTreeNode* node = tree ? tree->GetNode(place) : nullptr;
        if (const C_FLib__WSTI::S_TreeNodeImages* box = node && ofRow ? ofRow->nodeImages.get() : nullptr)
            node->SetObjectBox(static_cast<COLORREF>(box->frameColour), box->frameWidth,
                               static_cast<COLORREF>(box->background), box->spacing);
    }
    for (C_TableColumnElement* column : mColumnElements)
        column->FillCells();
}

void C_Feme_TabelleBase::MeasureRowsWith(int32_t elementId)
{
    for (const auto& [styleRow, styles] : mStyles.GetStyleRows()) {
        for (const auto& [column, style] : styles.entries) {
            if (style.elementIds[0] == elementId || style.elementIds[1] == elementId)
                GetRowHeights().MeasureRowAlone(FindStyledPlace(styleRow));
        }
    }
}

} // namespace client
