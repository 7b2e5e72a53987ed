/*
 * Lays out a ribbon's buttons from left to right and paints them with GDI. LayOut has to run
 * first: LayoutNext gives a button its left and right edge and its row, while the heights wait
 * until FinishColumn knows how many rows the column got. The running x, row and column start are
 * members that serve this pass alone. Painting reads the rectangles stored in the buttons, where
 * an empty one means that the button has no place. The measured widths leave room for the insets
 * used in drawing, so the two must change together.
 */
#include "gui/ribbon_renderer.h"

#include "gui/bitmap_menu.h"
#include "gui/lengths.h"
#include "gui/thread_resources.h"

#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"

#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kSmallRows = 3; // of small buttons beside a large one

// Sizes and distances inside the buttons.
constexpr WidgetLength kTop{1};
constexpr WidgetLength kGap{4};
constexpr WidgetLength kLargeImage{32};
constexpr WidgetLength kSmallImage{16};
constexpr WidgetLength kArrow{5};
constexpr WidgetLength kTwoLines{33};
constexpr WidgetLength kGroupCaptionHeight{16};

int32_t MeasureWidestWord(const C_StringU& text, HFONT font)
{
    int32_t widest = 0;
    std::u16string_view rest = text.GetView();
    while (!rest.empty()) {
        // After the last space, find returns npos and the size takes its place. "Save as" is
        // measured as "Save", then five characters go, then "as" is measured and nothing is left.
        const size_t end = std::min(rest.find(u' '), rest.size());
        widest = std::max(widest, MeasureTextWidth(C_StringU(rest.substr(0, end)), font));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return widest;
}

} // namespace

// mHeight is computed from mRowHeight, so the two must stay declared in this order. With a padding
// of 0 and no scaling a row is 23 high and a large button 69.
C_RibbonRenderer::C_RibbonRenderer(const S_Look& look)
    : mLook(look)
    , mRowHeight(ScaleWidgetSize(2 * look.padding + 23))
    , mHeight(kSmallRows * mRowHeight)
{
}

// --- Places ---------------------------------------------------------------------------------------------------------

SIZE C_RibbonRenderer::LayOut(std::span<C_RBButtonInfo> buttons)
{
    mX = mColumnX = kGap;
    mRow = 0;
    mColumnStart = 0;
    for (size_t i = 0; i < buttons.size(); ++i) {
        // Hidden buttons and row breaks keep this empty rectangle, by which FinishColumn and
        // DrawGroupCaptions pass over them.
        buttons[i].rect = {};
        if (!buttons[i].isHidden)
            LayoutNext(buttons, i);
    }
    // No later button closes the last column, and without this its small buttons would stay one
    // pixel high.
    FinishColumn(buttons, buttons.size());
    // Before scaling, the group captions begin 4 below mHeight and are 16 high, which leaves 1 of
    // the 21 added here.
    return {mX, mHeight + ScaleWidgetSize(2) + ScaleWidgetSize(18) + ScaleWidgetSize(1)};
}

void C_RibbonRenderer::LayoutNext(std::span<C_RBButtonInfo> buttons, size_t index)
{
    C_RBButtonInfo& button = buttons[index];
    // For a button that has a column to itself.
    const auto placeAlone = [&](int32_t top, int32_t width, int32_t height) {
        // Closing the open column first moves mX past its widest button. The next column then
        // starts behind this button, so FinishColumn does not touch the rectangle set here.
        FinishColumn(buttons, index);
        button.rect = {mX, top, mX + width, top + height};
        mX = mColumnX = button.rect.right;
        mColumnStart = index + 1;
    };
    const auto placeInRow = [&](int32_t width) {
        button.row = mRow;
        button.rect = {mX, 0, mX + width, 1}; // FinishColumn sets the height
    };

    const C_RBButtonInfo* former = nullptr; // the button before this one in the column
    bool hasCaptions = false;
    // Hidden buttons are passed over, so the one before them decides. A row break that stayed in
    // the column does count, and the button after it is treated as part of a row of pictures.
    for (const C_RBButtonInfo& other : buttons.subspan(mColumnStart, index - mColumnStart)) {
        former = other.isHidden ? former : &other;
        hasCaptions |= former && former->kind == C_RBButtonInfo::kWithCaption;
    }
    const bool isInPictureRow = former && former->kind != C_RBButtonInfo::kWithCaption;
    switch (button.kind) {
    case C_RBButtonInfo::kLarge: placeAlone(kTop, MeasureLarge(button), mHeight); break;
    case C_RBButtonInfo::kGroupSeparator:
        placeAlone(ScaleWidgetSize(2), 1, mHeight + ScaleWidgetSize(15));
        mX = mColumnX = mX + kGap;
        break;
    case C_RBButtonInfo::kSeparator:
        // Between pictures the line belongs to their row. After a caption, or at the start of a
        // column, it gets the full height and a place of its own.
        if (isInPictureRow) {
            placeInRow(1);
            mX += 1 + kGap;
        } else {
            placeAlone(ScaleWidgetSize(2), 1, mHeight);
            mX = mColumnX = mX + kGap;
        }
        break;
    // In a column of pictures two breaks lead to rows 1 and 2, and the third closes it, as 2 + 0 +
    // 1 reaches 3. With a caption above, the pictures stand in row 1 and their first break closes
    // the column: 1 + 1 + 1.
    case C_RBButtonInfo::kRowBreak:
        // Below captions there is one row of pictures at most.
        if (!isInPictureRow || mRow + hasCaptions + 1 >= kSmallRows) {
            FinishColumn(buttons, index + 1);
        } else {
            ++mRow;
            mX = mColumnX;
        }
        break;
    // mX stays where it is, so the next button lands below this one. FinishColumn moves mX behind
    // the widest.
    case C_RBButtonInfo::kWithCaption:
        placeInRow(MeasureWithCaption(button));
        if (++mRow == kSmallRows)
            FinishColumn(buttons, index + 1);
        break;
    case C_RBButtonInfo::kPictureOnly:
        if (former && !isInPictureRow && mRow + 1 == kSmallRows) // two buttons with captions fill a column
            FinishColumn(buttons, index);
        // Before scaling, 22 is the image of 16 with 3 on both sides. A menu adds 12 for the arrow
        // and the space around it.
        placeInRow(2 * mLook.padding + ScaleWidgetSize(button.opensMenu ? 34 : 22));
        mX = button.rect.right;
        break;
    }
}

// The rows of a column share its height.
void C_RibbonRenderer::FinishColumn(std::span<C_RBButtonInfo> buttons, size_t end)
{
    const auto column = buttons.subspan(mColumnStart, end - mColumnStart);
    int32_t rows = 1;
    for (const C_RBButtonInfo& button : column)
        rows = std::max(rows, IsRectEmpty(&button.rect) ? 0 : button.row + 1);
    for (C_RBButtonInfo& button : column) {
        if (IsRectEmpty(&button.rect))
            continue;
        // Multiplying before dividing lets neighbouring rows share an edge and the last one end at
        // the full height: 69 in two rows gives 0 to 34 and 34 to 69, each moved down by kTop.
        button.rect.top = kTop + button.row * mHeight / rows;
        button.rect.bottom = kTop + (button.row + 1) * mHeight / rows;
        // A line in a high row shrinks around its middle to about mRowHeight. For 34 against 23,
        // -11 / 2 takes 5 off both ends and leaves 24. The bound of 0 keeps it from growing.
        if (button.IsLine())
            InflateRect(&button.rect, 0, std::min((mRowHeight - button.rect.bottom + button.rect.top) / 2, 0));
        mX = std::max<int32_t>(mX, button.rect.right);
    }
    mRow = 0;
    mColumnX = mX;
    mColumnStart = end;
}

int32_t C_RibbonRenderer::MeasureLarge(const C_RBButtonInfo& button) const
{
    constexpr WidgetLength kStep{16}, kWidest{1920};
    const C_StringU text = GetPlainCaption(button.caption);
    // Starting no narrower than the widest word lets the text wrap at spaces. The width then grows
    // in steps until the caption fits into two lines or kWidest is reached.
    int32_t width = std::max(ScaleWidgetSize(82), MeasureWidestWord(text, mLook.font) + 1);
    const auto isTooHigh = [&](int32_t room) {
        return MeasureTextBlock(text, mLook.font, room, TextLines::Wrapped).cy > kTwoLines;
    };
    while (width < kWidest && isTooHigh(width))
        width += kStep;
    width = std::min<int32_t>(width, kWidest);
    // DrawButton takes kArrow from the text when the caption has two lines. If that would force a
    // third line, the button gets wider by the same amount.
    if (button.opensMenu && isTooHigh(width - kArrow)) // the arrow stands beside the second line
        width += kArrow;
    return width + 2 * mLook.padding + ScaleWidgetSize(8);
}

int32_t C_RibbonRenderer::MeasureWithCaption(const C_RBButtonInfo& button) const
{
    const int32_t text = MeasureTextWidth(GetPlainCaption(button.caption), mLook.font) + 1;
    // Captions beyond the upper bound are cut with an ellipsis by DrawCaption.
    const int32_t width = std::clamp(text, ScaleWidgetSize(42), ScaleWidgetSize(256));
    // Before scaling, the 8 is made up of 3 between image and caption and 5 for an arrow; kGap
    // stands before the image.
    return width + 4 * mLook.padding + kSmallImage + ScaleWidgetSize(8) + kGap; // the same with and without an arrow
}

int32_t C_RibbonRenderer::GetImageSize(const C_RBButtonInfo& button)
{
    return button.kind == C_RBButtonInfo::kLarge ? kLargeImage : kSmallImage;
}

int32_t C_RibbonRenderer::GetArrowStart(const C_RBButtonInfo& button) const
{
    // The arrow's part begins a little left of the arrow itself. On a picture button the arrow
    // starts 9 from the right edge before scaling, and its part starts at 14.
    return button.rect.right - (button.kind == C_RBButtonInfo::kWithCaption
                                    ? 2 * mLook.padding + kArrow + ScaleWidgetSize(1)
                                    : ScaleWidgetSize(14));
}

// --- Painting -------------------------------------------------------------------------------------------------------

void C_RibbonRenderer::DrawCaption(HDC dc, const C_StringU& text, RECT place, HFONT font, COLORREF colour,
                                   UINT format) const
{
    // The former font is put back at the end, but the text colour and the background mode stay
    // changed in the DC.
    const HGDIOBJ former = SelectObject(dc, font);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, colour);
    DrawText(dc, text.GetText(), -1, &place, format | DT_END_ELLIPSIS);
    SelectObject(dc, former);
}

void C_RibbonRenderer::DrawBackground(HDC dc, const C_RBButtonInfo& button, Light light) const
{
    RECT rect = button.rect;
    if (button.kind == C_RBButtonInfo::kPictureOnly) {
        // In a column of fewer than three rows, a picture's row is higher than mRowHeight, and the
        // background is centred in it: of 69 with a normal row of 23 it covers 23 to 46.
        rect.top += std::max<LONG>((rect.bottom - rect.top - mRowHeight) / 2, 0);
        rect.bottom = std::min<LONG>(rect.bottom, rect.top + mRowHeight);
    }
    if (button.isChecked) {
        FillSolid(dc, rect, mLook.checked);
        // The highlight drawn next stays inside a border of the checked colour.
        InflateRect(&rect, -ScaleWidgetSize(2), -ScaleWidgetSize(2));
    }
    if (light == Light::Off)
        return;
    FillSolid(dc, rect, mLook.highlight);
    // The highlight already covers everything. Putting the background back up to the arrow's part
    // leaves a lit frame of one pixel around the rest.
    if (light == Light::ArrowOnly)
        FillSolid(dc, {rect.left + 1, rect.top + 1, GetArrowStart(button), rect.bottom - 1}, mLook.background);
}

void C_RibbonRenderer::DrawButton(HDC dc, const C_RBButtonInfo& button, C_GDIImage* image, bool enabled,
                                  Light light) const
{
    const RECT& rect = button.rect;
    if (button.IsLine())
        return FillSolid(dc, rect, mLook.separator);
    DrawBackground(dc, button, light);

    const COLORREF ink = enabled ? mLook.text : GetSysColor(COLOR_GRAYTEXT);
    const int32_t box = GetImageSize(button);
    // Images of other sizes are centred in the box. Without an image the space stays empty and the
    // caption does not move.
    const auto drawImage = [&](LONG left, LONG top) {
        if (image)
            image->Draw(dc, left + (box - image->GetWidth()) / 2, top + (box - image->GetHeight()) / 2);
    };
    if (button.kind == C_RBButtonInfo::kLarge) {
        // For a row of 23 this is 36: the image box of 32 then reaches from 4 to 36 below the top,
        // and the text begins at 38.
        const int32_t captionTop = mRowHeight * 108 / 69;
        drawImage((rect.left + rect.right - box) / 2, rect.top + (captionTop - box) / 2 + ScaleWidgetSize(2));
        RECT text{rect.left + ScaleWidgetSize(3), rect.top + captionTop + ScaleWidgetSize(2),
                  rect.right - ScaleWidgetSize(3), rect.bottom};
        if (button.opensMenu) {
            // The arrow stands below a caption of one line, or beside the second line.
            const SIZE size = MeasureTextBlock(GetPlainCaption(button.caption), mLook.font, text.right - text.left,
                                               TextLines::Wrapped);
            const int32_t line = GetFontHeight(mLook.font);
            const bool isBelow = size.cy < 2 * line;
            const LONG top = text.top + line;
            const RECT arrow{isBelow ? text.left : text.right - kArrow, top, text.right, top + line};
            DrawDownArrow(dc, arrow, ink);
            // Only an arrow beside the text narrows it, and MeasureLarge has allowed for that.
            text.right -= isBelow ? 0 : kArrow;
        }
        return DrawCaption(dc, button.caption, text, mLook.font, ink, DT_CENTER | DT_WORDBREAK);
    }

    const bool hasCaption = button.kind == C_RBButtonInfo::kWithCaption;
    const LONG left = rect.left + (hasCaption ? 2 * mLook.padding + kGap : mLook.padding + ScaleWidgetSize(3));
    drawImage(left, (rect.top + rect.bottom - box) / 2);
    // The arrow ends the button, with a gap behind it where no caption needs the room.
    LONG right = rect.right - (hasCaption ? 2 * mLook.padding : kGap);
    if (button.opensMenu) {
        DrawDownArrow(dc, {right - kArrow, rect.top, right, rect.bottom}, ink);
        right -= kArrow;
    }
    if (hasCaption)
        DrawCaption(dc, button.caption, {left + box + ScaleWidgetSize(3), rect.top, right, rect.bottom}, mLook.font,
                    ink, DT_SINGLELINE | DT_VCENTER);
}

// A group's caption is the first one that its buttons bring.
void C_RibbonRenderer::DrawGroupCaptions(HDC dc, std::span<const C_RBButtonInfo> buttons) const
{
    const LONG top = mHeight + kTop + ScaleWidgetSize(3);
    const auto isEnd = [](const C_RBButtonInfo& button) { return button.kind == C_RBButtonInfo::kGroupSeparator; };
    for (auto first = buttons.begin(); first != buttons.end();) {
        const auto end = std::find_if(first, buttons.end(), isEnd);
        RECT band{0, top, 0, top + kGroupCaptionHeight};
        const C_StringU* caption = nullptr;
        for (const C_RBButtonInfo& button : std::span(first, end)) {
            if (button.isLeftOut || IsRectEmpty(&button.rect))
                continue;
            // A right edge of 0 means that the band has no button yet. Placed buttons begin at
            // kGap or later, so theirs is above 0.
            band.left = band.right ? band.left : button.rect.left;
            band.right = std::max(band.right, button.rect.right);
            if (!caption && !button.groupCaption.IsEmpty())
                caption = &button.groupCaption;
        }
        InflateRect(&band, -ScaleWidgetSize(3), 0);
        if (caption)
            DrawCaption(dc, *caption, band, mLook.smallFont, mLook.label, DT_CENTER | DT_SINGLELINE | DT_BOTTOM);
        // The next group begins behind the separator; at the end there is none to step over.
        first = end == buttons.end() ? end : end + 1;
    }
}

} // namespace client
