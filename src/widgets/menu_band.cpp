/*
 * Makes the items of a menu work as buttons: a press sends the item's command, or opens a menu
 * under the button. OnMenuWanted opens the menu at once when the menu flag is set, and otherwise
 * starts an exchange and keeps the button in mPendingButton. The server's reply reaches
 * OpenPending, which posts a message to the band's own window, and WindowProc then calls
 * ShowMenuOf. Derived classes say which item a button stands for and which items its menu has.
 * Keys take the same ways as the mouse, through FindByLetter and Execute.
 */
#include "widgets/menu_band.h"

#include "base/text/base64.h"
#include "forms/in_sight.h"
#include "forms/layout/geometry.h"

#include "base/xml/xml_string.h"
#include "comm/commands.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/fonts.h"
#include "gui/tip_reader.h"

#include "platform/system/system_values.h"
#include "platform/window/underlined.h"

namespace client {

namespace {

// The index goes through WPARAM and is cast back to int32_t in WindowProc, so values below 0
// survive the trip.
constexpr UINT kOpenMenuMessage = WM_USER + 80; // wParam: the button

} // namespace

C_MenuBand::C_MenuBand(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, false)
{
    SetDefaultColours(kColourNotSet, COLOR_BTNFACE);
    if (GetProtocol() < since::kElementMenus)
        ReadMenu(true, reader, GetProtocol(), false); // later servers send it with what all elements have
}

uint32_t C_MenuBand::ApplyServerUpdate(C_Buffer& reader)
{
    // The base class must read the update first, because the layout depends on the items, colours
    // and attributes that it brings.
    const uint32_t groups = T_WindowElement::ApplyServerUpdate(reader);
    if (groups & (kOwnGroups | kMenuGroup | kColourGroup | kAttributeGroup))
        LayOut();
    return groups;
}

bool C_MenuBand::UpdateFont()
{
    LayOut();
    QueueRedraw();
    return HasContentEdge();
}

// Takes face and style from the font text of the element's style, but the size from the caller.
// Without a controller the text is empty. A style of -1 counts as plain, and bits outside kStyles
// are dropped.
HFONT C_MenuBand::GetBandFont(int32_t points) const
{
    constexpr int16_t kStyles = kFontUnderline | kFontBold | kFontItalic | kFontStrikeOut;
    C_FontDescription font;
    const C_Client__Controller* controller = GetController();
    const C_MultiString text =
        controller ? const_cast<C_Client__Controller*>(controller)->GetFontCache().GetFontText(GetStyleId())
                   : C_MultiString();
    if (!ParseFontDescription(font.face, text, font.size, font.style, font.rendering))
        font.face = "Segoe";
    return C_Font(font.face, points, font.style == -1 ? int16_t{0} : static_cast<int16_t>(font.style & kStyles),
                  kFontSmooth)
        .GetFont();
}

void C_MenuBand::ToContentSize(int32_t& width, int32_t& height) const
{
    // One missing dimension empties both, so 120 by 0 becomes 0 by 0 and is not clamped up to a
    // size.
    if (width < 1 || height < 1) {
        width = height = 0;
        return;
    }
    ClampContentSize(*this, width, height);
}

// --- Items ----------------------------------------------------------------------------------------------------------

C_StringU C_MenuBand::GetButtonCaption(const C_Client__MenuItemV700& item)
{
    // Cuts at the last ^: "Save^Ctrl+S" gives "Save", while "x^^2" stays whole. Without a ^ the
    // mark is npos, and substr then returns the full text.
    const std::u16string_view text = item.caption.GetView();
    const size_t mark = text.rfind(u'^');
    // ^^ stands for the character itself.
    const bool isDoubled = mark != text.npos && mark > 0 && text[mark - 1] == u'^';
    return C_StringU(isDoubled ? text : text.substr(0, mark));
}

bool C_MenuBand::HasCaption(const C_Client__MenuItemV700& item, const C_StringU& caption)
{
    return item.caption == caption || GetPlainCaption(GetButtonCaption(item)).CompareNoCase(caption) == 0;
}

C_GDIImage* C_MenuBand::GetItemImage(const C_Client__MenuItemV700& item, bool enabled, SIZE size) const
{
    C_Fe__GrafikCache& graphics = GetController()->GetGraphicTable();
    if (enabled)
        return graphics.GetGDIImage(item.graphicId, size.cx, size.cy);
    // A disabled graphic of the item's own wins; otherwise the disabled look is made from the
    // normal graphic.
    C_GDIImage* own = graphics.GetGDIImage(item.disabledGraphicId, size.cx, size.cy);
    return own ? own : graphics.GetDisabledGDIImage(item.graphicId, size.cx, size.cy);
}

bool C_MenuBand::IsUsable(int32_t index) const
{
    const C_Client__MenuItemV700* item = GetItem(index);
    return item && !item->Has(C_Client__MenuItemV700::kDisabled) && IsInsideEnabled();
}

int32_t C_MenuBand::FindByLetter(char16_t letter) const
{
    // When several captions underline the same letter, the first usable button wins. Buttons that
    // don't show their caption are passed over, since the user can't see their letter.
    for (int32_t i = 0; i < GetButtonCount(); ++i) {
        if (IsUsable(i) && ShowsCaption(i) && platform::UnderlinedLetter(GetItem(i)->caption.GetView()) == letter)
            return i;
    }
    return kNoButton;
}

int32_t C_MenuBand::GetButtonId(int32_t index) const
{
    const C_Client__MenuItemV700* item = GetItem(index);
    return item ? item->GetId() : -1;
}

C_StringU C_MenuBand::GetTooltipText() const
{
    constexpr const char16_t* kGrey = u"<ct=0x808080>";
    POINT cursor;
    GetCursorPos(&cursor);
    ScreenToClient(&cursor);
    int32_t index = HitTest(cursor);
    if (index >= 0 && OpensMenu(index) && GetPartner(index) != kNoButton)
        index = GetPartner(index); // an arrow belongs to the button before it
    const C_Client__MenuItemV700* item = index >= 0 ? GetItem(index) : nullptr;
    if (!item)
        return {};
    const C_StringU text =
        item->tooltip.IsEmpty() ? MakeTipText(GetPlainCaption(GetButtonCaption(*item))) : item->tooltip;
    // The grey mark goes only before real text, so that a button without a text still yields an
    // empty tip.
    return IsUsable(index) || text.IsEmpty() ? text : C_StringU(kGrey).Concat(text);
}

void C_MenuBand::WriteButtonsXml(C_XmlString& xml) const
{
    const auto text = [](int32_t value) {
        C_StringU number;
        number.Format(u"%d", value);
        return number;
    };
    for (int32_t i = 0; i < GetButtonCount(); ++i) {
        // GetButton is not const, hence the cast; the button is only read here.
        const RECT& rect = const_cast<C_MenuBand*>(this)->GetButton(i).rect;
        C_StringList attributes;
        attributes.Add(u"Index");
        attributes.Add(text(i));
        xml.WriteStartTagWithAttributes(u"TBItem", attributes);
        xml.WriteElementU(u"X", text(rect.left), true);
        xml.WriteElementU(u"Y", text(rect.top), true);
        xml.WriteElementU(u"Width", text(rect.right - rect.left), true);
        xml.WriteElementU(u"Height", text(rect.bottom - rect.top), true);
        // A separator has no item, so its entry has a place and size but no Text.
        if (const C_Client__MenuItemV700* item = GetItem(i))
            xml.WriteElementU(u"Text", item->caption, true);
        xml.WriteEndTag(u"TBItem");
    }
}

// --- Choosing -------------------------------------------------------------------------------------------------------

void C_MenuBand::OnButtonPressed(int32_t index)
{
    if (const C_Client__MenuItemV700* item = GetItem(index))
        SendMenuCommand(item->GetId(), *this);
}

void C_MenuBand::Execute()
{
    // TakesKey has stored the letter. The search is made again, because the buttons may have
    // changed since then.
    const int32_t index = FindByLetter(mHotkey);
    if (index == kNoButton)
        return;
    if (!OpensMenu(index))
        return OnButtonPressed(index);
    Reveal(*this, GetButton(index).rect);
    // Stays set while the server completes the menu, until ShowMenuOf takes it.
    mbSelectsFirst = true;
    OnMenuWanted(index);
}

// The base class sends the choice; here the button only looks pressed.
bool C_MenuBand::RunShortcutAction(const S_ShortcutEntry& entry)
{
    // The action is tested in the loop condition, so other actions skip the loop. It doesn't stop
    // at the first match: every button whose item has this path is shown as pressed.
    for (int32_t i = 0; entry.action == ShortcutAction::ChooseInMenu && i < GetButtonCount(); ++i) {
        const C_Client__MenuItemV700* item = GetItem(i);
        if (item && EncodeBase64ListU(GetItemPath(item->GetId())) == entry.narrowText)
            ShowAsPressed(i);
    }
    return false;
}

void C_MenuBand::OnMenuWanted(int32_t index)
{
    // If no exchange can begin, the menu opens with the items that are already known.
    if (!HasMenuFlag() && BeginEvent(COM_FullEvaluateFormMenu))
        mPendingButton = index;
    else
        ShowMenuOf(index);
}

void C_MenuBand::OnMenuChanged()
{
    if (!m_hWnd)
        return;
    // Closes an open menu before its items are replaced, since ShowMenuOf works with pointers to
    // them.
    SendMessage(WM_CANCELMODE);
    OnItemsChanged();
    LayOut();
    OpenPending();
}

// The menu opens from a posted message, when the current message has been handled.
void C_MenuBand::OpenPending()
{
    // The exchange clears the pending button, so a second notice from the server doesn't open the
    // menu again.
    if (mPendingButton != kNoButton)
        PostMessage(kOpenMenuMessage, static_cast<WPARAM>(std::exchange(mPendingButton, kNoButton)));
}

void C_MenuBand::ShowMenuOf(int32_t index)
{
    std::vector<const C_Client__MenuItemV700*> items;
    // Taken before the menu opens and used again after it has closed, when the layout may be
    // another one.
    RECT button = GetButtonScreenRect(index);
    if (index >= 0) {
        // Checked again here, because the menu may have changed while the server was asked or the
        // message was queued.
        if (index >= GetButtonCount() || !IsUsable(index))
            return;
        AddMenuItems(index, items);
    }
    for (int32_t i = 0; index == kMoreButton && i < GetButtonCount(); ++i) {
        const C_Client__MenuItemV700* item = IsLeftOut(i) ? GetItem(i) : nullptr;
        // Two buttons can stand for the same item, such as a button and its arrow; the menu lists
        // it once. Separators have no item and are skipped.
        if (item && std::ranges::find(items, item) == items.end())
            items.push_back(item);
    }
    // The window may be destroyed while the menu is open. The handle is kept in a local variable
    // so that the test after TrackItems needs no member.
    const HWND self = m_hWnd;
    if (std::exchange(mbSelectsFirst, false))
        PostMessage(WM_KEYDOWN, VK_DOWN, 1); // goes to the menu, which will be open by then
    mbMenuOpen = true;
    TrackItems(items, button, *this);
    if (!IsWindow(self))
        return;
    mbMenuOpen = false;
    DropPressOn(button);
}

LRESULT C_MenuBand::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message != kOpenMenuMessage)
        return T_WindowElement::WindowProc(message, wParam, lParam);
    ShowMenuOf(static_cast<int32_t>(wParam));
    return 1;
}

} // namespace client
