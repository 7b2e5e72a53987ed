/*
 * Turns the items of a menu into a band of buttons, then places, paints and explains them to the
 * server. mButtons and mItems run in parallel: the same index means the same button, and a line
 * between groups has null in mItems. RebuildButtons fills both, and the other methods work by
 * index. A renderer is made from the current colours and fonts for each layout or painting. A menu
 * wanted by the click that brings the window to the front is opened by a timer instead.
 */
#include "widgets/ribbon.h"

#include "base/records/buffer.h"
#include "base/text/number_texts.h"
#include "base/xml/xml_string.h"
#include "forms/element_queries.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/frames.h"
#include "gui/lengths.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr uint32_t kPadded = 0x1000; // a bit of the attribute word
constexpr UINT_PTR kLateMenuTimer = 10;

} // namespace

void C_Feme_RibbonWidget::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kColoursGroup = 0x10000;
    if (groups & kColoursGroup)
        ReadColours(reader);
    if (groups == kAllGroups)
        RebuildButtons(); // the menu came before there was a window
}

void C_Feme_RibbonWidget::ReadColours(C_Buffer& reader)
{
    constexpr COLORREF kSystemColour = 0xFD000000;
    constexpr COLORREF kRgb = 0xFFFFFF;
    struct S_Colour
    {
        COLORREF& colour;
        COLORREF preset;
    };
    // The colours come from the reader in exactly this order, one word each, so the list must not
    // be rearranged.
    for (const S_Colour& entry : {S_Colour{mCheckedColour, RGB(181, 215, 247)},
                                  {mHighlightColour, RGB(206, 231, 247)},
                                  {mLabelColour, RGB(99, 101, 99)},
                                  {mSeparatorColour, RGB(231, 227, 231)}}) {
        COLORREF word = kNoColourWord;
        reader.ReadUInt32(word);
        if (word == kNoColourWord || word == kColourNotSet)
            entry.colour = entry.preset;
        else if ((word & ~kRgb) == kSystemColour)
            entry.colour = GetSysColor(static_cast<int>(word & kRgb));
        else
            entry.colour = word & kRgb;
    }
    reader.ReadInt32Or(0); // a fifth value that is not used
}

void C_Feme_RibbonWidget::ApplyStyles(uint32_t oldAttributes)
{
    // The frame bits are removed before the base class sees them, so it applies no frame.
    mAttributeWord &= ~kAnyFrame;
    C_MenuBand::ApplyStyles(oldAttributes);
    // The bit for padding may have changed, and with it the place of the buttons.
    LayOut();
}

// --- Buttons --------------------------------------------------------------------------------------------------------

void C_Feme_RibbonWidget::RebuildButtons()
{
    // Both lists are emptied and filled together. The pointers in mItems lead into the menu, so
    // this has to run again whenever the items change.
    mButtons.clear();
    mItems.clear();
    for (const auto& item : GetMenuItems()) {
        // An item that opens no submenu becomes a button of its own, without a group caption.
        if (!item->Has(C_Client__MenuItemV700::kOpensSubMenu)) {
            AddButton(*item, {});
            continue;
        }
        // A hidden or empty group leaves no trace, not even a line.
        if (item->subItems.empty() || item->Has(C_Client__MenuItemV700::kHidden))
            continue;
        // A line is put neither at the start nor right after another one. Group A with two
        // buttons, a hidden group B and group C with one button give: button, button, line,
        // button.
        if (!mButtons.empty() && !mButtons.back().IsLine()) {
            mButtons.emplace_back().kind = C_RBButtonInfo::kGroupSeparator;
            // Keeps the two lists at the same length; without it, each later button would get the
            // item of its neighbour.
            mItems.push_back(nullptr);
        }
        for (const auto& button : item->subItems)
            AddButton(*button, GetButtonCaption(*item));
    }
}

void C_Feme_RibbonWidget::AddButton(const C_Client__MenuItemV700& item, const C_StringU& groupCaption)
{
    constexpr uint32_t kRowBreak = 0x20000000;
    using Item = C_Client__MenuItemV700;
    C_RBButtonInfo& button = mButtons.emplace_back();
    // The first match counts: an item marked as separator stays one even with kOptionA, and
    // kOptionA wins over kOptionB.
    button.kind = item.Has(Item::kSeparator) ? C_RBButtonInfo::kSeparator
                  : item.Has(kRowBreak)      ? C_RBButtonInfo::kRowBreak
                  : item.Has(Item::kOptionA) ? C_RBButtonInfo::kLarge
                  : item.Has(Item::kOptionB) ? C_RBButtonInfo::kWithCaption
                                             : C_RBButtonInfo::kPictureOnly;
    button.isHidden = item.Has(Item::kHidden);
    button.isChecked = item.Has(Item::kChecked);
    button.opensMenu = !item.subItems.empty();
    button.caption = GetButtonCaption(item);
    button.groupCaption = groupCaption;
    // Only the address is kept, so the item must live as long as this entry.
    mItems.push_back(&item);
}

bool C_Feme_RibbonWidget::IsUsable(int32_t index) const
{
    // Lines and row breaks are sorted out first, so the base class is asked about real buttons
    // only.
    return !At(index).IsLine() && At(index).kind != C_RBButtonInfo::kRowBreak && C_MenuBand::IsUsable(index);
}

void C_Feme_RibbonWidget::AddMenuItems(int32_t index, std::vector<const C_Client__MenuItemV700*>& items) const
{
    // The index must belong to a button with an item, since a line between groups has none.
    for (const auto& item : GetItem(index)->subItems)
        items.push_back(item.get());
}

C_StringU C_Feme_RibbonWidget::GetWidgetLayoutInfo() const
{
    C_XmlString xml;
    C_StringList attributes;
    // The list holds names and values in turn, so each name must be followed at once by its value.
    const auto add = [&attributes](const char16_t* name, int32_t value) {
        C_StringU number;
        number.Format(u"%d", value);
        attributes.Add(name);
        attributes.Add(number);
    };
    add(u"ElementID", GetId());
    attributes.Add(u"Type");
    attributes.Add(u"RibbonWidget");
    add(u"Width", mSize.cx);
    add(u"Height", mSize.cy);
    xml.WriteStartTagWithAttributes(u"FormElement", attributes);
    WriteButtonsXml(xml);
    xml.WriteEndTag(u"FormElement");
    return xml.GetString();
}

void C_Feme_RibbonWidget::WriteXmlContent(C_XmlString& xml) const
{
    if (!IsMenuOfButtonOpen())
        // A ribbon never opens its menu as a whole, so it is built here.
        const_cast<C_Feme_RibbonWidget*>(this)->CreatePopup();
    WriteMenuXml(xml);
}

// `path` names the group, the button, and the items below it.
C_StringU C_Feme_RibbonWidget::FindContextMenuItem(std::span<const C_StringU> path) const
{
    for (int32_t i = 0; i < GetButtonCount() && path.size() >= 2; ++i) {
        const C_StringU& group = At(i).groupCaption;
        // The group fits if its caption is the same, or if its plain form is the same apart from
        // upper and lower case. Lines are passed over before their null item could be used.
        if ((group != path[0] && GetPlainCaption(group).CompareNoCase(path[0]) != 0) || !GetItem(i) ||
            !HasCaption(*GetItem(i), path[1]))
            continue;
        if (path.size() == 2)
            return FormatSizeText(GetButtonScreenRect(i));
        // The first button that fits decides. If the rest of the path is not found in its built
        // menu, the answer is empty and the base class is not asked.
        const C_Gui__BmpMenuItem* open = FindBuiltItem(path.subspan(2));
        return open ? FormatSizeText(open->GetScreenRect()) : C_StringU();
    }
    return C_MenuBand::FindContextMenuItem(path);
}

int C_Feme_RibbonWidget::OnMouseActivate(CWnd* topLevel, UINT hitTest, UINT message)
{
    // Must be asked now, while the window that was in front before the click is still there.
    mbComesToFront = GetForegroundWindow() != platform::GetAncestor(m_hWnd, GA_ROOT);
    return C_MenuBand::OnMouseActivate(topLevel, hitTest, message);
}

// A menu that opens while its window is still coming to the front would close again at once, so it opens a moment
// later.
void C_Feme_RibbonWidget::OnMenuWanted(int32_t index)
{
    constexpr UINT kMoment = 100;
    // The flag is cleared in any case, so it delays one menu at most and the next click opens its
    // menu at once.
    if (std::exchange(mbComesToFront, false) && HasMenuFlag()) {
        mLateButton = index;
        SetTimer(kLateMenuTimer, kMoment);
    } else {
        C_MenuBand::OnMenuWanted(index);
    }
}

void C_Feme_RibbonWidget::OnTimer(UINT_PTR id)
{
    if (id != kLateMenuTimer)
        return C_MenuBand::OnTimer(id);
    // A Windows timer goes on ticking until it is killed, and would ask for the menu again and
    // again.
    KillTimer(kLateMenuTimer);
    // Calls the base class directly, past the delay in OnMenuWanted.
    C_MenuBand::OnMenuWanted(std::exchange(mLateButton, kNoButton));
}

// --- Places and painting --------------------------------------------------------------------------------------------

C_RibbonRenderer C_Feme_RibbonWidget::MakeRenderer() const
{
    C_RibbonRenderer::S_Look look;
    look.text = GetForeColor() == kNoColourWord ? GetSysColor(COLOR_BTNTEXT)
                                                : ResolveColorWord(GetForeColor(), kNoColourWord, true);
    look.background = GetBackColor();
    look.separator = mSeparatorColour;
    look.highlight = mHighlightColour;
    look.label = mLabelColour;
    look.checked = mCheckedColour;
    look.font = GetBandFont(9);
    look.smallFont = GetBandFont(8);
    look.padding = mAttributeWord & kPadded ? 4 : 0;
    return C_RibbonRenderer(look);
}

void C_Feme_RibbonWidget::PlaceButtons(SIZE)
{
    // The client size plays no part: the band is as large as its buttons make it. mSize is what
    // the measuring and the layout report use.
    mSize = MakeRenderer().LayOut(mButtons);
}

bool C_Feme_RibbonWidget::MeasureContentSize(const S_AskedSize&, int32_t& width, int32_t& height)
{
    width = mButtons.empty() ? 0 : mSize.cx;
    height = mSize.cy;
    ToContentSize(width, height);
    return true;
}

C_GDIImage* C_Feme_RibbonWidget::FindImage(int32_t index) const
{
    // Only for buttons with an item; PaintBand tests this before it calls.
    const C_Client__MenuItemV700& item = *GetItem(index);
    C_GDIImage* picture = GetController()->GetGraphicTable().GetImageRepresentation(item.graphicId);
    const int32_t box = C_RibbonRenderer::GetImageSize(At(index));
    SIZE size{box, box};
    // Small pictures stay small on large buttons. The client's own ones, which are named by their numbers, come at the
    // size for this screen.
    if (At(index).kind == C_RBButtonInfo::kLarge && picture) {
        const C_StringA name = GetController()->GetGraphicTable().GetGraphicName(item.graphicId);
        const bool isOwn = ParseInt(name.GetView()) == item.graphicId;
        // In a box of 48 with a scale of 1.5, a picture 16 wide gets 24, one of the client's own
        // stays at 16, and one 64 wide is limited to 48.
        const auto getSide = [&](int32_t side) { return std::min(isOwn ? side : ScaleWidgetSize(side), box); };
        size = {getSide(picture->GetWidth()), getSide(picture->GetHeight())};
    }
    return GetItemImage(item, IsUsable(index), size);
}

void C_Feme_RibbonWidget::PaintBand(HDC dc)
{
    FillSolid(dc, ClientRect(), GetBackColor());
    const C_RibbonRenderer renderer = MakeRenderer();
    for (int32_t i = 0; i < GetButtonCount(); ++i) {
        if (!IsInSight(i))
            continue;
        using Light = C_RibbonRenderer::Light;
        // A button that cannot be used is never lit, even under the mouse.
        const Light light = !IsLit(i) || !IsUsable(i) ? Light::Off
                            : mOverArrowOf == i       ? Light::ArrowOnly
                                                      : Light::Whole;
        renderer.DrawButton(dc, At(i), GetItem(i) ? FindImage(i) : nullptr, IsUsable(i), light);
    }
    // Group captions come last and from the whole list, as one caption can belong to several
    // buttons.
    renderer.DrawGroupCaptions(dc, mButtons);
}

void C_Feme_RibbonWidget::PaintMoreButton(HDC dc, const RECT& rect)
{
    if (IsLit(kMoreButton))
        FillSolid(dc, rect, mHighlightColour);
    DrawDownArrow(dc, rect, MakeRenderer().GetLook().text);
}

void C_Feme_RibbonWidget::OnMouseMove(UINT flags, CPoint point)
{
    const int32_t hit = HitTest(point);
    // The test for `hit` comes first, because a negative index must not reach At. On a large
    // button the arrow is not lit separately.
    const bool isOverArrow = hit >= 0 && At(hit).opensMenu && At(hit).kind != C_RBButtonInfo::kLarge &&
                             point.x >= MakeRenderer().GetArrowStart(At(hit));
    const int32_t overArrowOf = isOverArrow ? hit : kNoButton;
    // Painted again only when the mouse enters or leaves an arrow, not with each move.
    if (std::exchange(mOverArrowOf, overArrowOf) != overArrowOf)
        Invalidate(FALSE);
    C_MenuBand::OnMouseMove(flags, point);
}

} // namespace client
