// The three looks of menus that the client draws itself: how large an entry is, and where its parts stand.

#include "gui/bitmap_menu.h"

#include "gui/lengths.h"
#include "gui/menu_windows.h"
#include "gui/thread_resources.h"

#include "base/process/client_settings.h"
#include "base/text/number_texts.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/drawing/offscreen.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

constexpr WidgetLength kAcceleratorGap{32}; // keeps the shortcuts in a column of their own
constexpr WidgetLength kArrowRoom{16};      // for the arrow of entries that open a menu
constexpr WidgetLength kLeftMargin{3};
constexpr WidgetLength kTextGap{5};
constexpr WidgetLength kAcceleratorMargin{4}; // behind the shortcut, before the room for an arrow
constexpr UINT kCaptionFormat = DT_EXPANDTABS | DT_SINGLELINE;

SIZE MeasureCaption(HFONT font, const C_StringU& text)
{
    const HDC dc = GetThreadScreenDC();
    const HGDIOBJ former = SelectObject(dc, font);
    RECT rect{};
    DrawText(dc, text.GetText(), text.GetLength(), &rect, kCaptionFormat | DT_CALCRECT);
    SelectObject(dc, former);
    return {rect.right, rect.bottom};
}

// Measures what stands beside the picture: caption, shortcut and arrow.
SIZE MeasureTexts(const C_Gui__BmpMenuItem& item, HFONT font)
{
    SIZE size = MeasureCaption(font, item.caption);
    if (!item.accelerator.IsEmpty())
        size.cx += MeasureCaption(font, item.accelerator).cx + kAcceleratorGap;
    if (item.subMenu)
        size.cx += kArrowRoom;
    return size;
}

C_GDIImage* GetOwnSizeImage(const C_Gui__BmpMenuItem& item)
{
    return item.Has(C_Gui__BmpMenuItem::kImageAtOwnSize) ? item.GetImage(false) : nullptr;
}

bool IsDisabled(const DRAWITEMSTRUCT& entry)
{
    return entry.itemState & ODS_DISABLED;
}
bool IsSelected(const DRAWITEMSTRUCT& entry)
{
    return entry.itemState & ODS_SELECTED;
}
bool IsSeparator(const DRAWITEMSTRUCT& entry)
{
    return !entry.itemID && !entry.itemData;
}

int32_t HeightOf(const RECT& rect)
{
    return rect.bottom - rect.top;
}

HFONT MakeMenuFont(bool bold)
{
    NONCLIENTMETRICS metrics;
    SystemParametersInfo(SPI_GETNONCLIENTMETRICS, 0, &metrics, 0);
    if (bold)
        metrics.lfMenuFont.lfWeight = 700;
    return CreateFontIndirect(&metrics.lfMenuFont);
}

// The setting gives a font id for each language: ";49:3;44:5;".
HFONT GetSpaciousMenuFont()
{
    C_Gui__ThreadIcons* thread = C_Gui__ThreadIcons::GetCurrent();
    if (!thread)
        return GetMenuFont();
    constexpr uint16_t kDefaultFont = 0xFFFF;
    const C_StringA setting = g_ClientSettings.contextMenuFont.Get();
    const std::string_view fonts = setting.GetView();
    const std::string key = ';' + std::to_string(thread->GetLanguage()) + ':';
    const size_t found = fonts.find(key);
    const int32_t id = found == fonts.npos ? kDefaultFont : ParseInt(fonts.substr(found + key.size()), kDefaultFont);
    return thread->GetFontById(static_cast<uint16_t>(id));
}

} // namespace

HFONT GetMenuFont(bool bold)
{
    static const HFONT fonts[] = {MakeMenuFont(false), MakeMenuFont(true)};
    return fonts[bold];
}

// --- What all looks share -------------------------------------------------------------------------------------------

void C_Gui__BmpMenuBase::DrawBackground(const DRAWITEMSTRUCT& entry, int32_t columnWidth) const
{
    const S_MenuPalette& palette = GetMenuWindows().palette;
    const RECT& rect = entry.rcItem;
    if (IsSelected(entry)) {
        FillSolid(entry.hDC, rect, palette.selectedFill);
        if (palette.selectedFrame != palette.selectedFill)
            DrawRectFrame(entry.hDC, rect.left + 1, rect.top, rect.right - rect.left - 2, HeightOf(rect),
                          palette.selectedFrame);
        return;
    }
    FillSolid(entry.hDC, rect, palette.background);
    FillSolid(entry.hDC, rect.left, rect.top, columnWidth, HeightOf(rect), palette.imageColumn);
}

void C_Gui__BmpMenuBase::DrawCheckMark(const DRAWITEMSTRUCT& entry, const RECT& mark, const RECT& box) const
{
    const S_MenuPalette& palette = GetMenuWindows().palette;
    const bool hasBox = palette.checkFill != palette.imageColumn;
    if (hasBox && !IsSelected(entry)) {
        FillSolid(entry.hDC, box, palette.checkFill);
        DrawRectFrameFromRect(entry.hDC, box, palette.checkFrame);
    }
    C_Gui__ThreadIcons* thread = C_Gui__ThreadIcons::GetCurrent();
    if (C_GDIImage* image = thread ? thread->GetCheckMark(hasBox, IsDisabled(entry)) : nullptr)
        image->DrawStretched(entry.hDC, mark.left, mark.top, mark.right - mark.left, mark.bottom - mark.top);
}

int32_t C_Gui__BmpMenuBase::GetWidestOwnSizeImage() const
{
    int32_t widest = 0;
    for (int i = 0; i < GetMenuItemCount(); ++i) {
        const C_Gui__BmpMenuItem* item = GetItemAt(i);
        const C_GDIImage* image = item ? GetOwnSizeImage(*item) : nullptr;
        widest = std::max(widest, image ? image->GetWidth() : 0);
    }
    return widest;
}

void C_Gui__BmpMenuBase::DrawTexts(const DRAWITEMSTRUCT& entry, const C_StringU& text, RECT place, UINT format) const
{
    const S_MenuPalette& palette = GetMenuWindows().palette;
    SetBkMode(entry.hDC, TRANSPARENT);
    SetTextColor(entry.hDC, IsDisabled(entry) ? palette.disabledText : palette.text);
    DrawText(entry.hDC, text.GetText(), text.GetLength(), &place, format);
}

// --- Small pictures -------------------------------------------------------------------------------------------------

constexpr WidgetLength kAbovePicture{1}, kAroundPicture{2}, kAboveCaption{2};

void C_Gui__BmpMenu::MeasureItem(MEASUREITEMSTRUCT& entry)
{
    const C_Gui__BmpMenuItem* item = mItems.FindById(static_cast<int32_t>(entry.itemData));
    if (!item)
        return;
    const SIZE text = MeasureTexts(*item, GetMenuFont());
    const int32_t icon = GetMenuIconSize();
    const C_GDIImage* image = GetOwnSizeImage(*item);
    const int32_t height = image ? image->GetHeight() + 2 * kLeftMargin : icon;
    mColumnWidth = std::max(icon, GetWidestOwnSizeImage()) + 2 * kLeftMargin;
    entry.itemWidth = static_cast<UINT>(icon + kLeftMargin + mColumnWidth + text.cx);
    entry.itemHeight = static_cast<UINT>(std::max<int32_t>(text.cy, height + kAroundPicture));
}

void C_Gui__BmpMenu::DrawItem(const DRAWITEMSTRUCT& entry)
{
    const RECT& rect = entry.rcItem;
    const int32_t column = mColumnWidth;
    DrawBackground(entry, column);
    if (IsSeparator(entry)) {
        const int32_t left = rect.left + column + kLeftMargin;
        FillSolid(entry.hDC, left, (rect.top + rect.bottom) / 2, rect.right - left, 1,
                  GetMenuWindows().palette.separator);
        return;
    }
    const C_Gui__BmpMenuItem* item = mItems.FindById(static_cast<int32_t>(entry.itemData));
    if (!item)
        return;

    const int32_t icon = GetMenuIconSize();
    const int32_t margin = kLeftMargin;
    const int32_t gap = kTextGap;
    const int32_t above = kAbovePicture;
    const bool isOwnSize = item->Has(C_Gui__BmpMenuItem::kImageAtOwnSize);
    const int32_t freeHeight = HeightOf(rect) - icon;
    if (entry.itemState & ODS_CHECKED) {
        const int32_t x = rect.left + margin + (isOwnSize ? std::max(0, (column - margin - gap - icon) / 2) : 0);
        const int32_t y = rect.top + (isOwnSize ? std::max(0, freeHeight / 2) : 0);
        DrawCheckMark(entry, {x, y + above, x + icon, y + above + icon},
                      {x - 2 * above, y, x + icon + 2 * above, y + icon + 2 * above});
    } else if (C_GDIImage* image = item->GetImage(IsDisabled(entry), isOwnSize ? 0 : icon)) {
        const int32_t x = std::max(0, (column - image->GetWidth() - gap - margin) / 2);
        const int32_t y = isOwnSize ? std::max(0, (HeightOf(rect) - image->GetHeight()) / 2) : 0;
        image->Draw(entry.hDC, rect.left + margin + x, rect.top + above + y);
    }

    RECT place{rect.left + column + gap, rect.top + kAboveCaption, rect.right, rect.bottom};
    if (isOwnSize)
        OffsetRect(&place, 0, freeHeight / 2);
    DrawTexts(entry, item->caption, place, kCaptionFormat);
    place.right -= icon + kAcceleratorMargin;
    DrawTexts(entry, item->accelerator, place, DT_SINGLELINE | DT_RIGHT);
}

// --- Large pictures -------------------------------------------------------------------------------------------------

namespace {

constexpr WidgetLength kLargeIcon{32};
constexpr WidgetLength kLargeMargin{8};
constexpr WidgetLength kLargeColumn{48};
constexpr WidgetLength kAboveDescription{4};

} // namespace

int32_t C_Gui__BmpMenuC164463::CalcCaptionWidth() const
{
    int32_t widest = 0;
    for (int i = 0; i < GetMenuItemCount(); ++i) {
        if (const C_Gui__BmpMenuItem* item = GetItemAt(i))
            widest = std::max<int32_t>(widest, MeasureCaption(GetMenuFont(true), item->caption).cx);
    }
    return widest;
}

void C_Gui__BmpMenuC164463::MeasureItem(MEASUREITEMSTRUCT& entry)
{
    constexpr WidgetLength kNarrowestDescription{260}, kLowest{48}, kAround{14}, kAroundImage{2};
    const C_Gui__BmpMenuItem* item = mItems.FindById(static_cast<int32_t>(entry.itemData));
    if (!item)
        return;
    if (item == GetItemAt(0) || !mWidestCaption)
        mWidestCaption = CalcCaptionWidth();
    mColumnWidth = std::max<int32_t>(kLargeColumn, GetWidestOwnSizeImage() + 2 * kLargeMargin);
    SIZE size = MeasureTexts(*item, GetMenuFont(true));
    if (!item->accelerator.IsEmpty())
        size.cx += kLargeIcon - kLargeMargin; // the shortcut ends further left than descriptions
    if (!item->description.IsEmpty()) {
        const int32_t width = std::max<int32_t>(kNarrowestDescription, mWidestCaption);
        const SIZE block = MeasureTextBlock(item->description, GetMenuFont(), width, TextLines::Wrapped);
        size.cx = std::max(size.cx, block.cx);
        size.cy += block.cy + 2 * kAboveDescription;
    }
    const C_GDIImage* image = GetOwnSizeImage(*item);
    const int32_t height = std::max<int32_t>(size.cy, image ? image->GetHeight() + kAroundImage : kLargeIcon);
    entry.itemWidth = static_cast<UINT>(GetMenuIconSize() + kLargeMargin + mColumnWidth + size.cx);
    entry.itemHeight = static_cast<UINT>(std::max<int32_t>(kLowest, height + kAround));
}

void C_Gui__BmpMenuC164463::DrawItem(const DRAWITEMSTRUCT& entry)
{
    DrawBackground(entry, mColumnWidth);
    RECT rect = entry.rcItem;
    if (IsSeparator(entry)) {
        constexpr WidgetLength kIndent{25};
        FillSolid(entry.hDC, rect.left + kIndent, (rect.top + rect.bottom) / 2, rect.right - rect.left - kIndent, 1,
                  GetMenuWindows().palette.separator);
        return;
    }
    const C_Gui__BmpMenuItem* item = mItems.FindById(static_cast<int32_t>(entry.itemData));
    if (!item)
        return;

    const int32_t left = rect.left;
    const int32_t gap = kTextGap;
    const bool isOwnSize = item->Has(C_Gui__BmpMenuItem::kImageAtOwnSize);
    InflateRect(&rect, -kLargeMargin, -kLargeMargin);
    const int32_t above = kAbovePicture;
    const int32_t top = rect.top + above;
    if (entry.itemState & ODS_CHECKED) {
        const RECT mark{left + kLargeMargin, top, left + kLargeMargin + kLargeIcon, top + kLargeIcon};
        DrawCheckMark(entry, mark, {mark.left - 2 * above, rect.top, mark.right + 2 * above, mark.bottom + above});
    } else if (C_GDIImage* image = item->GetImage(IsDisabled(entry), isOwnSize ? 0 : kLargeIcon)) {
        const int32_t x = std::max(0, (mColumnWidth - image->GetWidth() - gap - kLargeMargin) / 2);
        const int32_t y = isOwnSize ? std::max(0, (HeightOf(rect) - image->GetHeight()) / 2) : 0;
        image->Draw(entry.hDC, left + kLargeMargin + x, top + y);
    }

    RECT place{left + mColumnWidth + gap, rect.top - above, rect.right, rect.bottom};
    const HGDIOBJ ownFont = SelectObject(entry.hDC, GetMenuFont(true));
    DrawTexts(entry, item->caption, place, kCaptionFormat);
    SelectObject(entry.hDC, ownFont);
    DrawTexts(entry, item->accelerator,
              {place.left, place.top, place.right - kLargeIcon - kAcceleratorMargin, place.bottom},
              DT_SINGLELINE | DT_RIGHT);
    if (!item->description.IsEmpty()) {
        place.top += MeasureCaption(GetMenuFont(true), item->caption).cy + kAboveDescription;
        DrawTexts(entry, item->description, place, DT_EXPANDTABS | DT_WORDBREAK | DT_NOPREFIX);
    }
}

// --- The spacious look ----------------------------------------------------------------------------------------------

int32_t C_Gui__BmpMenuC263391::CalcColumnWidth() const
{
    constexpr WidgetLength kBesideImage{28}, kBesideImageAndCheck{64};
    bool isAnyChecked = false;
    int32_t widest = 0;
    for (int i = 0; i < GetMenuItemCount(); ++i) {
        const C_Gui__BmpMenuItem* item = GetItemAt(i);
        if (!item)
            continue;
        isAnyChecked |= item->Has(C_Gui__BmpMenuItem::kChecked);
        const C_GDIImage* image = item->GetImage(item->Has(C_Gui__BmpMenuItem::kDisabled));
        widest = std::max(widest, image ? image->GetWidth() : 0);
    }
    return widest + (isAnyChecked ? kBesideImageAndCheck : kBesideImage);
}

void C_Gui__BmpMenuC263391::MeasureItem(MEASUREITEMSTRUCT& entry)
{
    const C_Gui__BmpMenuItem* item = mItems.FindById(static_cast<int32_t>(entry.itemData));
    entry.itemWidth = entry.itemHeight = 1;
    if (!item)
        return;
    mColumnWidth = CalcColumnWidth();
    const SIZE text = MeasureTexts(*item, GetSpaciousMenuFont());
    const C_GDIImage* image = item->GetImage(item->Has(C_Gui__BmpMenuItem::kDisabled));
    constexpr WidgetLength kBesideText{76}, kAroundText{18}, kAroundImage{16};
    entry.itemWidth = static_cast<UINT>(mColumnWidth + text.cx + kBesideText);
    entry.itemHeight =
        static_cast<UINT>(std::max<int32_t>(text.cy + kAroundText, image ? image->GetHeight() + kAroundImage : 0));
}

void C_Gui__BmpMenuC263391::DrawItem(const DRAWITEMSTRUCT& entry)
{
    const RECT& rect = entry.rcItem;
    constexpr WidgetLength kBeforeText{4}, kCheckMarkLeft{14}, kBehindAccelerator{48};
    DrawBackground(entry, mColumnWidth - kBeforeText);
    if (IsSeparator(entry)) {
        FillSolid(entry.hDC, rect.left, rect.top, rect.right - rect.left, 1, GetMenuWindows().palette.separator);
        return;
    }
    const C_Gui__BmpMenuItem* item = mItems.FindById(static_cast<int32_t>(entry.itemData));
    if (!item)
        return;

    const auto centred = [&](int32_t height) { return rect.top + (HeightOf(rect) - height) / 2; };
    if (entry.itemState & ODS_CHECKED) {
        C_Gui__ThreadIcons* thread = C_Gui__ThreadIcons::GetCurrent();
        if (C_GDIImage* mark = thread ? thread->GetSpaciousCheckMark(IsDisabled(entry)) : nullptr)
            mark->Draw(entry.hDC, rect.left + kCheckMarkLeft, centred(mark->GetHeight()));
    }
    if (C_GDIImage* image = item->GetImage(IsDisabled(entry)))
        image->Draw(entry.hDC, rect.left + (mColumnWidth - image->GetWidth()) / 2, centred(image->GetHeight()));

    RECT place{rect.left + mColumnWidth, rect.top, rect.right, rect.bottom};
    const HGDIOBJ ownFont = SelectObject(entry.hDC, GetSpaciousMenuFont());
    DrawTexts(entry, item->caption, place, kCaptionFormat | DT_VCENTER);
    SelectObject(entry.hDC, ownFont);
    place.right -= kBehindAccelerator;
    DrawTexts(entry, item->accelerator, place, DT_SINGLELINE | DT_VCENTER | DT_RIGHT);
}

} // namespace client
