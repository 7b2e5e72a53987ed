/*
 * Shows the element's own menu as a menu bar inside a form and sends the chosen commands to the
 * server. TakeMenu hands the menu to the bar when the window is created and whenever the items
 * change. If the menu must first be completed, RequestWholeMenu starts an exchange, and the
 * notices that follow it end in OpenCompleted. Colours from the server are kept in mColours, and
 * QueueRedraw combines them with those of the element. The form knows its menu bar by id, which
 * ApplyStyles sets or clears and the destructor clears.
 */
#include "widgets/menu_bar.h"

#include "forms/element_queries.h"
#include "forms/in_sight.h"
#include "forms/windows/form_base.h"
#include "forms/windows/form_tooltip.h"

#include "base/records/buffer.h"
#include "comm/commands.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr uint32_t kColoursGroup = 0x10000;

// Bits of the attribute word.
constexpr uint32_t kFlatScheme = 0x1000;
constexpr uint32_t kMenuBarOfForm = 0x2000; // the Alt key leads to this menu bar
constexpr uint32_t kLightScheme = 0x4000;

} // namespace

C_Feme_MenubarWidget::C_Feme_MenubarWidget(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, false)
{
    SetListener(this);
    // The array has no initial values of its own, so it must be filled before QueueRedraw first
    // reads it.
    mColours.fill(kNoColourWord);
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
    if (GetProtocol() < since::kElementMenus)
        ReadMenu(true, reader, GetProtocol(), false); // later servers send it with what all elements have
}

C_Feme_MenubarWidget::~C_Feme_MenubarWidget()
{
    RegisterWithForm(false);
}

void C_Feme_MenubarWidget::CreateElementWindow()
{
    CreateWindowOfClass(nullptr, 0, GetId());
    // OnMenuChanged ignores menus while there is no window, so one that came earlier is taken
    // here.
    TakeMenu();
}

void C_Feme_MenubarWidget::EnterKeyboardMode()
{
    Reveal(*this);
    T_WindowElement::EnterKeyboardMode();
}

void C_Feme_MenubarWidget::OnKillFocus(CWnd* next)
{
    T_WindowElement::OnKillFocus(next);
    RevealAfterBar(next ? next->m_hWnd : 0);
}

uint32_t C_Feme_MenubarWidget::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = T_WindowElement::ApplyServerUpdate(reader);
    // ReadGroups is called for its reset: without kColoursGroup it reads nothing from the reader.
    if (groups & kColourGroup && !(groups & kOwnGroups))
        ReadGroups(reader, groups); // new colours of the element replace those of its parts
    return groups;
}

void C_Feme_MenubarWidget::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    if (groups & (kColourGroup | kColoursGroup))
        mColours.fill(kNoColourWord);
    if (groups & kColoursGroup) {
        // The first six colours are always sent. The list ends with the first colour that is not set; those after the
        // seventh are skipped.
        constexpr size_t kAlwaysThere = 6;
        COLORREF colour = kNoColourWord;
        // Colours beyond the seventh are still read, so that the reader ends up behind the list.
        // If the sixth is not set, reading stops after six and the seventh keeps kNoColourWord.
        // With eight set colours, nine are read and seven kept.
        for (size_t i = 0; (i < kAlwaysThere || colour != kColourNotSet) && reader.ReadUInt32(colour); ++i) {
            if (i < mColours.size())
                mColours[i] = colour;
        }
    }
    if (mAttributeWord & (kFlatScheme | kLightScheme))
        QueueRedraw();
}

// --- Look -----------------------------------------------------------------------------------------------------------

void C_Feme_MenubarWidget::QueueRedraw()
{
    C_Client__Element::QueueRedraw();
    // Without a scheme, empty colours undo those that an earlier attribute word had brought.
    if (!(mAttributeWord & (kFlatScheme | kLightScheme))) {
        SetColours({});
        return;
    }
    // If both bits are set, the light colours are used, but the scheme still becomes kFlat below.
    const auto make = mAttributeWord & kLightScheme ? S_MenuBarColours::Light : S_MenuBarColours::Flat;
    S_MenuBarColours colours = make(GetForeColor(), GetBackColor());
    colours.Change(mColours);
    if (mAttributeWord & kFlatScheme)
        colours.scheme = S_MenuBarColours::kFlat; // whatever the colours are
    SetColours(colours);
}

void C_Feme_MenubarWidget::ApplyStyles(uint32_t oldAttributes)
{
    // The frame bits must go before the base class turns the attributes into window styles.
    if (mAttributeWord & (kFlatScheme | kLightScheme))
        mAttributeWord &= ~kAnyFrame;
    C_Client__Element::ApplyStyles(oldAttributes);
    RegisterWithForm(mAttributeWord & kMenuBarOfForm);
}

void C_Feme_MenubarWidget::RegisterWithForm(bool registers)
{
    auto* form = static_cast<C_Fe_FormBase*>(GetForm());
    if (!form)
        return;
    // The last bar to register wins. On leaving, the id is cleared only if it is still this bar's,
    // so another bar's registration survives.
    if (registers)
        form->SetMenuBarId(GetId());
    else if (form->GetMenuBarId() == GetId())
        form->SetMenuBarId(-1);
}

// --- The menu -------------------------------------------------------------------------------------------------------

void C_Feme_MenubarWidget::TakeMenu()
{
    // Without a popup the bar gets a null menu and so stands empty. The flag tells the bar whether
    // it may open menus without asking the server.
    const C_Gui__BmpMenuBase* popup = CreatePopup();
    SetMenu(popup ? popup->GetSafeHmenu() : 0, HasMenuFlag());
}

C_StringU C_Feme_MenubarWidget::FindContextMenuItem(std::span<const C_StringU> path) const
{
    // The first part of the path names an entry of the bar, the others lead into its menu. An
    // empty path or an unknown entry gives an empty text.
    const int32_t entry = path.empty() ? -1 : FindEntry(path.front());
    if (entry >= 0 && path.size() == 1)
        return FormatSizeText(GetEntryScreenRect(entry));
    const C_Gui__BmpMenuItem* item = entry >= 0 ? FindBuiltItem(path) : nullptr;
    return item ? FormatSizeText(item->GetScreenRect()) : C_StringU();
}

void C_Feme_MenubarWidget::OnMenuChanged()
{
    if (!m_hWnd)
        return;
    TakeMenu();
    OpenCompleted();
}

void C_Feme_MenubarWidget::OnMenuFlagChanged()
{
    SetOpensLocally(HasMenuFlag());
    OpenCompleted();
}

void C_Feme_MenubarWidget::OnMenuCommand(int32_t command)
{
    // A command that can't be sent for this element is tried with the form.
    if (!SendMenuCommand(command, *this))
        GetForm()->SendMenuCommand(command, *GetForm());
}

bool C_Feme_MenubarWidget::RequestWholeMenu()
{
    return BeginEvent(COM_FullEvaluateFormMenu) != nullptr;
}

void C_Feme_MenubarWidget::ShowMenuTip(const C_StringU& text)
{
    if (I_FormToolTip* tooltip = GetForm()->GetToolTip())
        tooltip->ShowMenuTip(text);
}

} // namespace client
