#include "widgets/toolbar.h"

#include "base/records/buffer.h"
#include "base/xml/xml_string.h"
#include "forms/element_queries.h"
#include "forms/panel_base.h"
#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "gui/lengths.h"

#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

// Bits of the attribute word.
constexpr uint32_t kRounded = 0x1000;
constexpr uint32_t kPicturesOnly = 0x4000;

constexpr int32_t kUnlimited = 0x7FFF;
constexpr int32_t kCaptionPoints = 9;

// Sizes of the flat look.
constexpr WidgetLength kRowHeight{22};
constexpr WidgetLength kIcon{16};
constexpr WidgetLength kButtonWidth{22}; // without a caption
constexpr WidgetLength kArrowWidth{9};

} // namespace

C_Feme_ToolbarWidget::C_Feme_ToolbarWidget(C_Buffer& reader, C_Client__Form* form)
    : C_MenuBand(reader, form)
{
}

void C_Feme_ToolbarWidget::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kItemGroup = 0x10000;
    constexpr uint32_t kSkinGroup = 0x20000;
    if (groups & kItemGroup)
        ReadItems(reader);
    if (groups & kSkinGroup && GetProtocol() >= since::kSkinColours)
        reader.ReadUInt32(mSkinColour);
}

void C_Feme_ToolbarWidget::ReadItems(C_Buffer& reader)
{
    constexpr uint32_t kSeparatorBit = 0x40000000;
    constexpr uint32_t kDropDownBit = 0x80000000;
    mItemValues.Read(reader);
    mItems.clear();
    for (int32_t i = 0; i < mItemValues.GetCount(); ++i) {
        const uint32_t command = static_cast<uint32_t>(mItemValues[i]) + kFirstMenuCommand;
        C_TBButtonInfo& button = mItems.emplace_back();
        button.command = static_cast<int32_t>(command & ~kDropDownBit);
        button.kind = command & kSeparatorBit  ? C_TBButtonInfo::kSeparator
                      : command & kDropDownBit ? C_TBButtonInfo::kDropDown
                                               : C_TBButtonInfo::kButton;
    }
}

void C_Feme_ToolbarWidget::ApplyStyles(uint32_t oldAttributes)
{
    if (IsRounded())
        mAttributeWord &= ~kAnyFrame;
    C_MenuBand::ApplyStyles(oldAttributes);
    LayOut();
}

bool C_Feme_ToolbarWidget::IsRounded() const
{
    return mAttributeWord & kRounded;
}

// --- Items ----------------------------------------------------------------------------------------------------------

const C_Client__MenuItemV700* C_Feme_ToolbarWidget::GetItem(int32_t index) const
{
    return At(index).Is(C_TBButtonInfo::kSeparator) ? nullptr : FindItem(At(index).command);
}

// The arrow beside a button belongs to it.
int32_t C_Feme_ToolbarWidget::GetPartner(int32_t index) const
{
    const auto is = [this](int32_t other, C_TBButtonInfo::Kind kind) {
        return other >= 0 && other < GetButtonCount() && At(other).Is(kind);
    };
    if (is(index, C_TBButtonInfo::kButton))
        return is(index + 1, C_TBButtonInfo::kDropDown) ? index + 1 : kNoButton;
    return is(index, C_TBButtonInfo::kDropDown) && is(index - 1, C_TBButtonInfo::kButton) ? index - 1 : kNoButton;
}

bool C_Feme_ToolbarWidget::IsUsable(int32_t index) const
{
    if (!C_MenuBand::IsUsable(index))
        return false;
    const int32_t partner = GetPartner(index);
    const C_Client__MenuItemV700* other = partner == kNoButton ? nullptr : GetItem(partner);
    return !other || !other->Has(C_Client__MenuItemV700::kDisabled);
}

void C_Feme_ToolbarWidget::AddMenuItems(int32_t index, std::vector<const C_Client__MenuItemV700*>& items) const
{
    for (const auto& item : GetItem(index)->subItems)
        items.push_back(item.get());
}

C_StringU C_Feme_ToolbarWidget::GetWidgetLayoutInfo() const
{
    C_XmlString xml;
    C_StringU id;
    id.Format(u"%d", GetId());
    C_StringList attributes;
    attributes.Add(u"ElementID");
    attributes.Add(id);
    xml.WriteStartTagWithAttributes(u"Toolbar", attributes);
    WriteButtonsXml(xml);
    xml.WriteEndTag(u"Toolbar");
    return xml.GetString();
}

// The answer is the place of a button inside the toolbar, but the place of a menu item on the screen. Test tools expect
// both.
C_StringU C_Feme_ToolbarWidget::FindContextMenuItem(std::span<const C_StringU> path) const
{
    for (int32_t i = 0; i < GetButtonCount() && path.size() == 1; ++i) {
        const C_Client__MenuItemV700* item = GetItem(i);
        if (item && HasCaption(*item, path.front()))
            return IsInSight(i) ? FormatSizeText(At(i).rect) : C_StringU();
    }
    const C_Gui__BmpMenuItem* open = path.size() > 1 ? FindBuiltItem(path.subspan(1)) : nullptr;
    return open ? FormatSizeText(open->GetScreenRect()) : C_MenuBand::FindContextMenuItem(path);
}

// --- Places ---------------------------------------------------------------------------------------------------------

bool C_Feme_ToolbarWidget::MeasureContentSize(const S_AskedSize&, int32_t& width, int32_t& height)
{
    constexpr int32_t kFrame = 4;
    const int32_t frame = HasFrameStyle() ? kFrame : 0;
    width = IsRounded() ? PlaceRounded(kUnlimited) : PlaceFlat(kUnlimited);
    height = 0;
    if (width > 0) {
        width += frame;
        height = frame + (IsRounded() ? C_TBSkinImages::GetBarHeight() : kRowHeight);
    }
    ToContentSize(width, height);
    LayOut();
    return true;
}

void C_Feme_ToolbarWidget::PlaceButtons(SIZE client)
{
    const int32_t width = HasContentEdge() ? kUnlimited : client.cx; // as long as its content means one row
    mPieces.clear();
    if (IsRounded())
        PlaceRounded(width);
    else
        PlaceFlat(width);
}

bool C_Feme_ToolbarWidget::ShowsCaption(int32_t index) const
{
    return !IsRounded() && !(mAttributeWord & kPicturesOnly) && At(index).Is(C_TBButtonInfo::kButton) &&
           GetItem(index)->Has(C_Client__MenuItemV700::kOptionB);
}

int32_t C_Feme_ToolbarWidget::PlaceFlat(int32_t width)
{
    const int32_t height = kRowHeight;
    int32_t x = 0;
    int32_t y = 0;
    const auto place = [&](C_TBButtonInfo& button, int32_t length, int32_t neededBehind) {
        if (x > 0 && x + length + neededBehind > width) {
            x = 0;
            y += height;
        }
        button.rect = {x, y, x + length, y + height};
        x += length;
    };
    for (int32_t i = 0; i < GetButtonCount(); ++i) {
        C_TBButtonInfo& button = mItems[static_cast<size_t>(i)];
        const C_Client__MenuItemV700* item = GetItem(i);
        button.rect = {};
        if (button.Is(C_TBButtonInfo::kSeparator)) {
            place(button, ScaleWidgetSize(4), 0);
            x -= ScaleWidgetSize(1); // the next button has room of its own at its edge
        } else if (item && button.Is(C_TBButtonInfo::kDropDown)) {
            place(button, kArrowWidth, 0);
        } else if (item) {
            const int32_t behind = GetPartner(i) == kNoButton ? 0 : kArrowWidth;
            int32_t length = kButtonWidth;
            button.captionWidth = 0;
            if (ShowsCaption(i)) {
                const int32_t room = width - behind - length - ScaleWidgetSize(4);
                button.captionWidth =
                    MeasureTextWidth(GetPlainCaption(GetButtonCaption(*item)), GetBandFont(kCaptionPoints)) + 1;
                button.captionWidth = std::max(std::min(button.captionWidth, room), 0);
                length += button.captionWidth + ScaleWidgetSize(4);
            }
            place(button, length, behind);
        }
    }
    return x;
}

int32_t C_Feme_ToolbarWidget::PlaceRounded(int32_t width)
{
    C_RoundedBars bars(width);
    for (int32_t i = 0; i < GetButtonCount(); ++i) {
        C_TBButtonInfo& button = mItems[static_cast<size_t>(i)];
        const C_Client__MenuItemV700* const item = GetItem(i);
        C_RoundedBars::S_Place place{};
        if (button.Is(C_TBButtonInfo::kSeparator))
            bars.AddSeparator();
        else if (item && button.Is(C_TBButtonInfo::kDropDown))
            place = bars.AddArrow(i);
        else if (item && GetItemImage(*item, true, {kIcon, kIcon})) // this look shows no buttons without a picture
            place = bars.AddButton(i, item->Has(C_Client__MenuItemV700::kChecked),
                                   GetPartner(i) == kNoButton ? 0 : ScaleWidgetSize(14));
        button.rect = place.rect;
        button.face = place.face;
    }
    bars.Close();
    mPieces = bars.TakePieces();
    return bars.GetEnd();
}

// --- Painting -------------------------------------------------------------------------------------------------------

COLORREF C_Feme_ToolbarWidget::GetLineColour() const
{
    const COLORREF frame = GetFrameColor();
    return frame == kNoColourWord || frame == kColourNotSet ? RGB(128, 128, 128) : frame;
}

C_Feme_ToolbarWidget::S_FlatColours C_Feme_ToolbarWidget::GetFlatColours() const
{
    S_FlatColours colours{RGB(181, 190, 214), RGB(133, 146, 181), RGB(8, 36, 107), RGB(0, 0, 0)};
    const COLORREF fore = ResolveColorWord(GetForeColor(), kNoColourWord, true);
    const bool hasFore = GetForeColor() != kNoColourWord;
    const bool hasSkinColour = GetProtocol() >= since::kSkinColours;
    if (hasSkinColour && hasFore)
        colours.caption = fore;
    if (hasSkinColour ? mSkinColour == kNoColourWord : !hasFore)
        return colours;
    colours.hot = hasSkinColour ? ResolveColorWord(mSkinColour, kNoColourWord, true) : fore;
    colours.pressed = ShadeColor(colours.hot, -10);
    colours.frame = hasSkinColour ? colours.hot : ShadeColor(colours.hot, -60);
    return colours;
}

C_TBSkinImages& C_Feme_ToolbarWidget::GetSkin()
{
    const COLORREF base = GetProtocol() >= since::kSkinColours ? mSkinColour : GetForeColor();
    const C_TBSkinImages::S_Colours colours{base == kNoColourWord ? C_TBSkinImages::kDefaultBase
                                                                  : ResolveColorWord(base, kNoColourWord, true),
                                            GetBackColor(), GetLineColour(), GetParentElement()->GetBackColor()};
    if (!mSkin || !mSkin->IsFor(colours))
        mSkin = std::make_unique<C_TBSkinImages>(colours);
    return *mSkin;
}

void C_Feme_ToolbarWidget::OnNcPaint()
{
    if (!HasFrameStyle())
        return;
    CWindowDC dc(this);
    DrawBorder(kGenericColours, dc.m_hDC);
}

void C_Feme_ToolbarWidget::PaintBand(HDC dc)
{
    const RECT client = ClientRect();
    if (IsRounded()) {
        FillSolid(dc, client, GetParentElement()->GetBackColor());
        for (const C_RoundedBars::S_Piece& piece : mPieces) {
            if (!IsLeftOut(piece.button))
                GetSkin().Draw(dc, piece.kind, piece.x, piece.y, piece.width);
        }
    } else {
        FillSolid(dc, client, GetStateBackColor(kGenericColours));
    }
    const S_FlatColours colours = GetFlatColours();
    for (int32_t i = 0; i < GetButtonCount(); ++i) {
        if (!IsInSight(i))
            continue;
        if (IsRounded())
            PaintRoundedButton(dc, i);
        else
            PaintFlatButton(dc, i, colours);
    }
}

void C_Feme_ToolbarWidget::PaintImage(HDC dc, int32_t index, int32_t x, int32_t y) const
{
    const int32_t size = kIcon;
    if (C_GDIImage* image = GetItemImage(*GetItem(index), IsUsable(index), {size, size}))
        image->Draw(dc, x, y);
}

void C_Feme_ToolbarWidget::PaintFlatButton(HDC dc, int32_t index, const S_FlatColours& colours) const
{
    const C_TBButtonInfo& button = At(index);
    const RECT& rect = button.rect;
    if (button.Is(C_TBButtonInfo::kSeparator))
        return FillSolid(dc, rect.left + ScaleWidgetSize(1), rect.top + 1, 1, rect.bottom - rect.top - 2,
                         GetLineColour());

    const C_Client__MenuItemV700& item = *GetItem(index);
    const bool isLit = IsLit(index) && IsUsable(index);
    if (isLit || (item.Has(C_Client__MenuItemV700::kChecked) && !button.Is(C_TBButtonInfo::kDropDown))) {
        FillSolid(dc, rect, isLit && IsPressed(index) ? colours.pressed : colours.hot);
        DrawRectFrameFromRect(dc, rect, colours.frame);
    }
    const COLORREF ink = IsUsable(index) ? colours.caption : GetSysColor(COLOR_GRAYTEXT);
    if (button.Is(C_TBButtonInfo::kDropDown)) {
        if (isLit && GetPartner(index) != kNoButton) // a button and its arrow share one frame
            FillSolid(dc, rect.left - 1, rect.top + 1, 1, rect.bottom - rect.top - 2, colours.hot);
        return DrawDownArrow(dc, rect, ink);
    }
    // The icon of a lit button is drawn one pixel higher.
    const int32_t edge = (rect.bottom - rect.top - kIcon) / 2 - isLit;
    PaintImage(dc, index, rect.left + edge, rect.top + edge);
    if (button.captionWidth < 1)
        return;
    RECT text{rect.left + kButtonWidth, rect.top, rect.left + kButtonWidth + button.captionWidth, rect.bottom};
    const HGDIOBJ font = SelectObject(dc, GetBandFont(kCaptionPoints));
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, ink);
    DrawText(dc, GetButtonCaption(item).GetText(), -1, &text, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS);
    SelectObject(dc, font);
}

void C_Feme_ToolbarWidget::PaintRoundedButton(HDC dc, int32_t index)
{
    const C_TBButtonInfo& button = At(index);
    const RECT& face = button.face;
    if (IsLit(index) && IsUsable(index))
        GetSkin().Draw(dc, C_TBSkinImages::kHotFace, face.left, face.top, face.right - face.left);
    if (button.Is(C_TBButtonInfo::kDropDown)) {
        const bool isUsable = IsUsable(index);
        return DrawDownArrow(dc, face, isUsable ? RGB(0, 0, 0) : GetSysColor(COLOR_GRAYTEXT));
    }
    const int32_t size = kIcon;
    PaintImage(dc, index, (face.left + face.right - size) / 2, (face.top + face.bottom - size) / 2);
}

void C_Feme_ToolbarWidget::PaintMoreButton(HDC dc, const RECT& rect)
{
    if (IsLit(kMoreButton)) {
        const S_FlatColours colours = GetFlatColours();
        FillSolid(dc, rect, colours.hot);
        DrawRectFrameFromRect(dc, rect, colours.frame);
    }
    DrawDownArrow(dc, rect, RGB(0, 0, 0));
}

} // namespace client
