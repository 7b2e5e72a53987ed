// Keys that a form gives to the server or to its menus, or back to the window that has the focus. Those that lead to
// another element are in `focus_keys.cpp`; who gets a key before and after the form: `docs/keys.md`.

#include "forms/containers/hover_form.h"
#include "forms/containers/splitter.h"
#include "forms/table_keys.h"
#include "forms/window_owners.h"
#include "forms/windows/form_base.h"
#include "forms/windows/slider_window.h"

#include "base/process/input_state.h"
#include "base/records/archived_values.h"
#include "comm/commands.h"
#include "gui/menu_bar.h"
#include "gui/sibling_bars.h"

#include "platform/window/key_use.h"
#include "platform/window/presses.h"
#include "platform/window/trace.h"

namespace client {

namespace {

bool IsFrameMouseMessage(UINT message)
{
    return message >= WM_NCMOUSEMOVE && message <= WM_NCXBUTTONDBLCLK;
}
bool IsFrameRelease(UINT message)
{
    return message == WM_NCLBUTTONUP || message == WM_NCRBUTTONUP || message == WM_NCMBUTTONUP;
}

bool IsKey(UINT message)
{
    return message >= WM_KEYFIRST && message <= WM_KEYLAST;
}
// The frame of a panel is not in its client area, but the user can drag the panel there, so moves over frames count.
bool IsMove(UINT message)
{
    return message == WM_MOUSEMOVE || message == WM_NCMOUSEMOVE;
}
bool IsUserInput(UINT message)
{
    return IsKey(message) || IsMove(message) || (message >= WM_MOUSEFIRST && message <= WM_MOUSELAST);
}

// Tabs have the focus for the page that they show.
HWND PageOfTabs(HWND window)
{
    const C_Client__Element* tabs = FindOwnerOfWindow(window);
    if (tabs && tabs->GetContainerKind() == ContainerKind::TabControl) {
        for (const C_Client__Element* page : tabs->AsPanel()->GetChildren())
            if (page->Is(kTabPage) && IsWindowVisible(page->GetHwnd()))
                return page->GetHwnd();
    }
    return window;
}

// Keys with which the user edits. In an editor they are shortcuts only of that element.
bool IsEditingKey(const S_ShortcutKey& key)
{
    if (key.isCtrl && !key.isAlt)
        return key.key == 'C' || key.key == 'V' || key.key == 'X';
    return !key.isCtrl && !key.isAlt && (key.key == VK_BACK || key.key == VK_DELETE);
}

bool IsFunctionKey(const S_ShortcutKey& key)
{
    return key.key >= VK_F1 && key.key <= VK_F24;
}

// Some characters are typed with Ctrl and Alt.
bool IsCommand(const S_ShortcutKey& key)
{
    return IsFunctionKey(key) || ((key.isCtrl || key.isAlt) && !key.typedCharacter && !IsCtrlCursor(key));
}

bool IsEditor(const C_Client__Element* element)
{
    return element && (element->Is(kEditsLine) || element->Is(kEditsText));
}

// Keys that lead through a text are no shortcuts there, and neither is Enter where the user can begin a line.
bool StaysInText(const S_ShortcutKey& key, const C_Client__Element* focused)
{
    if (!IsEditor(focused) || key.isCtrl || key.isAlt)
        return false;
    if (key.key == VK_LEFT || key.key == VK_RIGHT)
        return true;
    const bool isEnter = key.key == VK_RETURN && focused->Is(kTakesText);
    return focused->Is(kEditsText) && (key.key == VK_UP || key.key == VK_DOWN || isEnter);
}

// Whoever holds the mouse, such as an open list, gets all keys.
bool IsMouseHeld()
{
    return platform::GetCapture() && !C_Fe__SliderWindow::IsWaiting();
}

// Whether a table or a cell that is edited does not share its keys.
bool IsKeptByTable(const S_ShortcutKey& key, HWND window)
{
    const auto keeps = [&](const C_Client__Element* element) {
        const I_TableKeys* table = TableKeysOf(element);
        return table && table->KeepsKey(key, window);
    };
    return keeps(FindOwnerOfWindow(window)) || keeps(FindOwnerOfWindow(platform::GetParent(window)));
}

} // namespace

S_ShortcutKey C_Fe_FormBase::WithoutUnknownFlags(const S_ShortcutKey& key) const
{
    S_ShortcutKey known = key;
    known.isVirtualKey = key.isVirtualKey && GetProtocol() >= since::kVirtualKeys;
    return known;
}

// Names a key like "<CTRL>[S]". Separators are left out, as they would end the name in a recording.
static C_StringA NameForRecording(int32_t keyCode, char16_t character)
{
    const bool isSeparator = character == u';' || character == u'~' || character == u'#';
    const auto key = static_cast<char16_t>(keyCode); // letters and digits have their own code
    const char16_t name = character ? character : key;
    return FormatKeyName(static_cast<uint32_t>(keyCode), isSeparator ? u'\0' : name).ToStringA();
}

void C_Fe_FormBase::WriteShortcut(C_Buffer& buffer, const S_PendingShortcut& shortcut) const
{
    const int32_t protocol = GetProtocol();
    WriteEventHead(buffer, COM_DoShortcut);
    buffer.WriteInt32(shortcut.elementId);
    buffer.WriteInt32(shortcut.matchedKey);
    if (protocol >= since::kShortcutInputStates)
        buffer.WriteInt32(shortcut.inputState);
    if (protocol >= since::kShortcutSelections) {
        buffer.WriteInt32(-1); // where the selected text begins and ends; no element tells that
        buffer.WriteInt32(-1);
    }
    if (protocol >= since::kShortcutKeys)
        buffer.WriteInt32(shortcut.keyCode);
    if (shortcut.character && protocol >= since::kShortcutCharacters) // an editing key has none
        buffer.WriteInt32(shortcut.character);
    C_EventRecorder* recorder = GetController()->GetRecorder();
    const C_Client__Element* element = recorder ? GetController()->FindElement(shortcut.elementId) : nullptr;
    if (element)
        recorder->RecordTestEventText(buffer, *element, shortcut.matchedKey,
                                      NameForRecording(shortcut.keyCode, shortcut.character), shortcut.keyCode);
}

void C_Fe_FormBase::RepeatShortcut(C_Client__Element& element, const S_ShortcutEntry& entry)
{
    S_ShortcutKey key;
    key.key = static_cast<uint16_t>(entry.parameter);
    key.isCtrl = entry.parameter & kCtrlModifier;
    key.isAlt = entry.parameter & kAltModifier;
    const bool isEditing = IsEditingKey(key) && IsEditor(&element);
    const C_StringU name = entry.parameters.GetCount() > 1 ? entry.parameters[1] : C_StringU();
    const int32_t end = name.GetLength() - 1; // "[s]" names a typed character, "[F5]" does not
    const bool isTyped = end >= 2 && name.GetView()[static_cast<size_t>(end) - 2] == u'[';
    const char16_t typed = isTyped ? name.GetView()[static_cast<size_t>(end) - 1] : static_cast<char16_t>(key.key);
    TellShortcut({element.GetId(), entry.keyCode, entry.parameter, isEditing ? u'\0' : typed, entry.inputState});
}

bool C_Fe_FormBase::HandleShortcut(const S_ShortcutKey& pressed, C_Client__Element& element)
{
    const S_ShortcutKey key = WithoutUnknownFlags(pressed);
    const int32_t keyCode = MakeShortcutKey(key);
    if (IsReservedShortcut(keyCode))
        return false;
    const C__ShortcutList* list = FindShortcutList(key.isKeyUp ? kAnyKey : keyCode);
    C_Client__Controller& controller = GetOwnerController();
    C_Buffer* buffer = list && list->Has(element.GetId()) ? controller.GetConnection().GetComBuffer() : nullptr;
    if (!buffer)
        return false;
    element.SendChangedValue(&element, ValueTime::NowWithBlanks);
    controller.WriteFocusChanges(*buffer, COM_SetFocus_FromTimer);
    WriteShortcut(*buffer, {element.GetId(), keyCode, keyCode, 0, GetInputState()});
    return true;
}

bool C_Fe_FormBase::FindShortcut(const S_ShortcutKey& pressed, const C_Client__Element& element, bool* enabled) const
{
    const int32_t keyCode = MakeShortcutKey(WithoutUnknownFlags(pressed));
    const C__ShortcutList* list = IsReservedShortcut(keyCode) ? nullptr : FindShortcutList(keyCode);
    if (!list || !list->Has(element.GetId()))
        return false;
    if (enabled)
        *enabled = !list->IsExcluded(element.GetId());
    return true;
}

void C_Fe_FormBase::SendPendingShortcut()
{
    const auto shortcut = std::move(mPendingShortcut);
    if (shortcut && platform::GetKeyUse() < (shortcut->isHeard ? KeyUse::Kept : KeyUse::Used))
        TellShortcut(*shortcut);
}

void C_Fe_FormBase::TellShortcut(const S_PendingShortcut& shortcut)
{
    C_Client__Controller& controller = GetOwnerController();
    C_Buffer* buffer = controller.FindElement(shortcut.elementId) ? controller.GetConnection().GetComBuffer() : nullptr;
    if (!buffer)
        return;
    CommitFocusedValue(ValueTime::NowWithBlanks); // also sends what the user typed just before the shortcut
    controller.WriteFocusChanges(*buffer, COM_SetFocus_FromTimer);
    WriteShortcut(*buffer, shortcut);
}

C_Fe_FormBase::S_MatchingShortcuts C_Fe_FormBase::FindShortcuts(const S_ShortcutKey& key) const
{
    const int32_t keyCode = MakeShortcutKey(key);
    if (!HasShortcuts() || IsReservedShortcut(keyCode))
        return {};
    S_MatchingShortcuts found{FindShortcutList(keyCode), key.isKeyUp ? FindShortcutList(kAnyKey) : nullptr};
    if (!found.own && key.upperCharacter)
        found.own = FindShortcutList(key.upperCharacter);
    if (!found.any && key.upperCharacter)
        found.any = FindShortcutList(kAnyCharacter);
    return found;
}

// Returns the window whose shortcuts a key is for when this window has the focus.
HWND C_Fe_FormBase::GetShortcutWindow(HWND focus) const
{
    const CWnd* frame = GetFormWindow();
    if (frame && focus == frame->m_hWnd && GetRootPanel())
        focus = GetRootPanel()->GetHwnd();
    // Menu bars have the focus only for a while, so the element that had it before counts.
    if (dynamic_cast<C_Gui__MenuBar*>(CWnd::FromHandlePermanent(focus)))
        focus = platform::GetFormerFocus(focus);
    return PageOfTabs(focus);
}

// The element, or the innermost one around it, that has one of the shortcuts.
C_Client__Element* C_Fe_FormBase::FindShortcutElement(HWND window, const S_MatchingShortcuts& shortcuts) const
{
    const C__ShortcutList* const list = shortcuts.own ? shortcuts.own : shortcuts.any;
    for (; window; window = platform::GetParent(window)) {
        C_Client__Element* element = FindOwnerOfWindow(window);
        if (element && list->Has(element->GetId()))
            return element;
    }
    return nullptr;
}

KeyAnswer C_Fe_FormBase::DispatchKey(const S_ShortcutKey& key, HWND window)
{
    const bool isCommand = (key.isCtrl || key.isAlt || IsFunctionKey(key)) && !IsEditingKey(key);
    const C_Client__Element* element = FindOwnerOfWindow(window);
    // If the key was pressed in a docked form that has no use for it, only commands come here; text that is typed there
    // stays there.
    if (element && element->GetForm() != this)
        return isCommand ? ProcessKey(key, GetFormWindow()->m_hWnd) : KeyAnswer::Unknown;
    return ProcessKey(key, window);
}

// A key does one thing. Commands, which are function keys and those with Ctrl or Alt, go to the form first, and end
// there. All others go to the window that has the focus, and the form takes what that does not use.
KeyAnswer C_Fe_FormBase::ProcessKey(const S_ShortcutKey& pressed, HWND window)
{
    const S_ShortcutKey key = WithoutUnknownFlags(pressed);
    const S_MatchingShortcuts shortcuts = FindShortcuts(key);
    if (!shortcuts.own && !shortcuts.any)
        return KeyAnswer::Unknown;

    C_Client__Element* focused = FindOwnerOfWindow(window);
    if (IsEditor(focused) && IsEditingKey(key)) {
        if (!HandleShortcut(key, *focused))
            return KeyAnswer::Unknown;
        return key.isCtrl ? KeyAnswer::Taken : KeyAnswer::Shared;
    }
    if (IsMouseHeld() || IsKeptByTable(key, window))
        platform::KeepKey();
    if (platform::GetKeyUse() == KeyUse::Kept || StaysInText(key, focused) ||
        GetOwnerController().GetConnection().IsWaiting())
        return KeyAnswer::Unknown;
    window = GetShortcutWindow(window);
    const C_Client__Element* const element = FindShortcutElement(window, shortcuts);
    if (!element)
        return KeyAnswer::Unknown;

    const bool isCommand = IsCommand(key);
    // Shortcuts of the element itself, and those for all keys, tell the server what the user does there. But Escape may
    // have given a field its former value.
    const bool isListener = !shortcuts.own || element == FindElementAround(window);
    const bool isHeard = isListener && (key.key != VK_ESCAPE || !IsEditor(focused));
    if (shortcuts.own && !isCommand)
        platform::RaiseKeyUse(KeyUse::Wanted);
    const I_TableKeys* const table = TableKeysOf(element);
    const C_Client__Element* const column = table ? table->GetCurrentColumn() : nullptr;
    mPendingShortcut = std::make_unique<S_PendingShortcut>(S_PendingShortcut{
        (column ? column : element)->GetId(), (shortcuts.own ? shortcuts.own : shortcuts.any)->GetId(),
        MakeShortcutKey(key), key.typedCharacter ? key.typedCharacter : static_cast<char16_t>(key.key), GetInputState(),
        isHeard || isCommand});
    SendSoon(key, isHeard);
    return isCommand ? KeyAnswer::Taken : KeyAnswer::Shared;
}

// A shortcut that changes no text is told at once. The others wait until the window with the focus has used the key, so
// that the server hears of the new text, too.
void C_Fe_FormBase::SendSoon(const S_ShortcutKey& key, bool isHeard)
{
    const bool isCursor = key.key >= VK_LEFT && key.key <= VK_DOWN;
    const bool isPasteOrCut = key.key == 'V' || key.key == 'X';
    const bool isAltGr = key.isAlt && key.isCtrl; // with which characters are typed
    if (isAltGr || (key.isCtrl && isPasteOrCut))
        return;
    if (isCursor && !IsCommand(key) && !isHeard)
        GetFormWindow()->PostMessage(kSendShortcutMessage); // handled when the window has got the key
    else if (isCursor || key.isCtrl || key.isAlt || IsFunctionKey(key))
        SendPendingShortcut();
}

C_Gui__MenuBar* C_Fe_FormBase::GetMenuBar() const
{
    const C_Client__Element* element = mMenuBarId == -1 ? nullptr : GetOwnerController().FindElement(mMenuBarId);
    return element ? dynamic_cast<C_Gui__MenuBar*>(element->GetWindow()) : nullptr;
}

std::vector<C_Gui__MenuBar*> C_Fe_FormBase::FindMenuBars() const
{
    std::vector<C_Gui__MenuBar*> bars;
    if (C_Gui__MenuBar* own = GetFocusElement() ? GetFocusElement()->GetOwnBar() : nullptr)
        bars.push_back(own);
    C_Gui__MenuBar* const bar = GetMenuBar();
    const C_Client__Element* const place = bar ? FindElementAround(bar->m_hWnd) : nullptr;
    if (bar && IsWindowVisible(bar->m_hWnd) && (!place || place->IsInsideEnabled()))
        bars.push_back(bar);
    return bars;
}

bool C_Fe_FormBase::HasWindowMenu() const
{
    const CWnd* frame = GetFormWindow();
    return frame && GetMenu(frame->m_hWnd);
}

// Alt and F10 lead to the first bar. If the window has a menu of its own, Alt leads to that, and so does F10 without
// bars. Pressed again, they lead back.
bool C_Fe_FormBase::HandleMenuKey(const MSG& message)
{
    if (!LeadsToMenu(message) || (message.wParam == VK_MENU && HasWindowMenu()))
        return false;
    const std::vector<C_Gui__MenuBar*> bars = FindMenuBars();
    if (bars.empty())
        return false;
    if (bars.front()->IsInKeyboardMode())
        bars.front()->LeaveKeyboardMode();
    else
        bars.front()->EnterKeyboardMode();
    return true;
}

// After Shift+F1, a click presses no button, but works like F1 for the element under the mouse.
bool C_Fe_FormBase::HandleContextHelp(const MSG& message)
{
    const bool isKeyDown = message.message == WM_KEYDOWN;
    if (isKeyDown && message.wParam == VK_F1 && IsShiftDown() && !IsAltDown() && !IsCtrlDown())
        mbHelpMode = true;
    if (!mbHelpMode)
        return false;
    mbHelpMode = message.message != WM_LBUTTONDOWN && !(isKeyDown && message.wParam == VK_ESCAPE);
    SetCursor(LoadCursor(0, mbHelpMode ? IDC_HELP : IDC_ARROW));
    C_Client__Element* element = message.message == WM_LBUTTONDOWN ? ElementFromPoint(message.pt) : nullptr;
    if (!element)
        return true;
    if (IsFocusCandidate(*element))
        element->SetFocus(false);
    S_ShortcutKey key;
    key.key = VK_F1;
    key.isVirtualKey = true;
    ProcessKey(key, element->FindNearestWindow());
    return true;
}

// While the form waits for a dialog, its input is dropped, and a click leads to that dialog.
bool C_Fe_FormBase::IsDroppedForDialog(const MSG& message)
{
    if (TakesInput())
        return false;
    const bool isOnFrame = IsFrameMouseMessage(message.message);
    const bool isPress = IsPress(message.message);
    if (isPress)
        platform::TraceDropped(message.hwnd, "a dialog is open");
    if (isOnFrame ? IsFrameRelease(message.message) : isPress)
        GetOwnerController().GetOpenDialogs().ActivateCurrentDialog();
    return isOnFrame || (IsUserInput(message.message) && message.message != WM_LBUTTONUP);
}

// What appears or lights up under the mouse.
void C_Fe_FormBase::FollowMouse(const MSG& message)
{
    if (message.message == WM_MOUSEMOVE)
        C_Feme_Splitter::TrackSplitterHover(message.pt);
    if (message.message == WM_MOUSEMOVE || message.message == WM_KEYUP)
        C_Feme_SubmaskeHoverSubmaske::TrackHoverSubForms();
    if (!IsMove(message.message))
        return;
    if (C_Client__Element* panel = FindElementAtBorder(message.pt))
        C_Fe__SliderWindow::StartSliding(*panel, panel->GetStyleWord() & kDragEdges, message.pt);
}

// docs/keys.md says who gets a key in which order.
bool C_Fe_FormBase::FilterInput(const MSG& message)
{
    mToolTip.GetWindow().RelayEvent(message);
    if (message.message == WM_MOUSEMOVE || message.message == WM_MOUSELEAVE || message.message == WM_LBUTTONUP)
        C_Gui_SiblingBars::FollowMouse();
    if (IsDroppedForDialog(message))
        return true;
    if (!IsUserInput(message.message))
        return false;
    C_Client__Controller& controller = GetOwnerController();
    if (controller.GetConnection().GetRules().mbIsOnBreakpoint || HandleContextHelp(message))
        return true;
    FollowMouse(message);
    if (IsPress(message.message) || message.message == WM_KEYDOWN)
        controller.SetLastInputTime(message.time);
    if (message.wParam == VK_TAB && (message.message == WM_KEYDOWN || message.message == WM_KEYUP))
        return HandleTabKey(message.hwnd, message.message == WM_KEYDOWN);
    return IsKey(message.message) && (HandleMenuKey(message) || PreTranslateKey(message) || HandleHotkey(message));
}

} // namespace client
