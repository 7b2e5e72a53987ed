#include "editors/text_editor_element.h"

#include "editors/find_dialogs.h"

#include "base/packing/digests.h"
#include "base/xml/xml_string.h"
#include "comm/communicator.h"
#include "forms/element_commands.h"
#include "forms/form.h"
#include "forms/shortcuts.h"
#include "gui/bitmap_menu.h"
#include "gui/edit_menu.h"
#include "inputs/edit_element.h"
#include "platform/system/system_values.h"
#include "platform/window/typed_ahead.h"
#include "resources/texts/common.h"

#include <mutex>

namespace client {

static constexpr S_WidgetCommand kTextEditorCommands[] = {
    Order<&C_TextEditorElement::SelectCharacters>(4),     Order<&C_TextEditorElement::ReplaceSelectedText>(15),
    Order<&C_TextEditorElement::RestoreEditorState>(206), Query<&C_TextEditorElement::QueryWholeText>(29),
    Query<&C_TextEditorElement::QuerySelectedText>(35),   Query<&C_TextEditorElement::QueryEditorState>(206),
};

static constexpr MenuItem kTextEditorMenu[] = {
    {texts::kUndo, ID_EDIT_UNDO, u"Ctrl+Z"},
    {texts::kRedo, ID_EDIT_REDO, u"Ctrl+Y"},
    {},
    {texts::kCut, ID_EDIT_CUT, u"Ctrl+X"},
    {texts::kCopy, ID_EDIT_COPY, u"Ctrl+C"},
    {texts::kPaste, ID_EDIT_PASTE, u"Ctrl+V"},
    {texts::kDelete, kEditDelete, u"Del"},
    {},
};

constinit const S_WidgetCommands C_TextEditorElement::kCommands{kTextEditorCommands};

// What the user searched for last, in any editor. Those of parallel processes live on other threads.
static std::mutex lastSearchLock;
static std::u16string lastSearchText;

C_TextEditorElement::C_TextEditorElement(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, true)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_WINDOW);
}

C_TextEditorElement::~C_TextEditorElement()
{
    CloseFindDialogsOf(*this);
}

void C_TextEditorElement::CreateElementWindow()
{
    CreateWindowOfClass(nullptr, 0, GetId()); // the component shows scroll bars when there is something to scroll
}

void C_TextEditorElement::ReadSetup(C_Buffer& reader, const C_StringA& keywords, int32_t tabWidth)
{
    if (ReadInsets(reader, since::kTextInsets))
        SetWindowPos(0, 0, 0, 0, 0, SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    SetupLanguage(keywords, tabWidth, mAttributeWord & kScrollsAcross, mAttributeWord & kScrollsDown);
}

// --- Value ----------------------------------------------------------------------------------------------------------

void C_TextEditorElement::ShowText(const C_MultiString& text)
{
    if (NoteKnownText(text) && mKnownText != GetTextU())
        ReplaceText(text, false);
}

bool C_TextEditorElement::NoteKnownText(const C_MultiString& text)
{
    if (mUnsentText.IsThere())
        return false;
    std::u16string sent(text.GetU().GetView());
    std::erase(sent, u'\r'); // the client's texts have none
    const bool isTyping = mIsTyped && IsModified() && MayWrite();
    const C_StringU known = std::exchange(mKnownText, C_StringU(sent));
    if (!isTyping)
        return true;
    if (mKnownText == known)
        return false;
    if (mKnownText != GetTextU())
        platform::NoteQuestion(m_hWnd); // what he types on is not meant for another record, either
    return true;
}

void C_TextEditorElement::ReplaceText(const C_MultiString& text, bool isUnsent)
{
    const bool wasTyped = mIsTyped;
    if (platform::GetCapture() == GetHwnd()) // the pressed mouse selects nothing in a text that has come under it
        ReleaseCapture();
    C_SyntaxEditor::SetText(text, GetTextElements());
    SetModified(isUnsent);
    mIsTyped = wasTyped && isUnsent;
}

void C_TextEditorElement::OnTextModified(const S_EditorNotice& notice)
{
    C_SpellEditor::OnTextModified(notice);
    mIsTyped = true;
}

bool C_TextEditorElement::SendChangedValue(C_Client__Element* cause, ValueTime time)
{
    return m_hWnd && SendFieldValue(*this, cause, time, [this](C_Buffer& buffer) {
               if (!IsModified())
                   return false;
               const C_StringU text = GetTextU();
               WriteUpdateElementRecord(buffer);
               buffer.WriteStringAutoU(text, true);
               SetModified(false);
               mIsTyped = false;
               mUnsentText.Note();
               mKnownText = text;
               GetController()->RecordValue(buffer, *this, text);
               return true;
           });
}

bool C_TextEditorElement::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action != ShortcutAction::SetValue)
        return false;
    TakeFocusForAction(*this);
    C_SyntaxEditor::SetText(entry.text, GetTextElements());
    SetModified(true);
    SendChangedValue(this, ValueTime::Now);
    return true;
}

void C_TextEditorElement::WriteXmlContent(C_XmlString& xml) const
{
    C_StringA text;
    C_StringU::ToUtf8(IsModified() ? mKnownText : GetTextU(), text);
    C_Buffer content;
    content.WriteStringA(text);
    xml.WriteElementA(u"D", ComputeContentDigest(content));
}

// --- The server -----------------------------------------------------------------------------------------------------

void C_TextEditorElement::SelectCharacters(int32_t first, int32_t last)
{
    const intptr_t begin = PositionFromCharIndex(first - 1);
    const intptr_t end = last < first ? begin : PositionFromCharIndex(last);
    C_SyntaxEditor::SetSelection({end, begin}); // the caret comes to stand at the beginning
    Call(SCI_SCROLLCARET);
}

void C_TextEditorElement::ReplaceSelectedText(const C_MultiString& text)
{
    ChangeForServer([&] { ReplaceSelectionU(text.GetU()); });
}

void C_TextEditorElement::ChangeForServer(const std::function<void()>& change)
{
    const bool wasTyped = mIsTyped;
    change();
    mIsTyped = wasTyped;
    if (!wasTyped)
        mKnownText = GetTextU();
}

void C_TextEditorElement::RestoreEditorState(C_Buffer& state)
{
    ReadState(state, GetTextElements());
    mIsTyped = false;
    mKnownText = GetTextU();
}

void C_TextEditorElement::QueryWholeText(C_Buffer& answer)
{
    answer.WriteStringAutoU(GetTextU(), true);
    if (mUnsentText.IsThere()) // an older text is still on its way to the server, so the present one is sent after it
        SendChangedValue(nullptr, ValueTime::Now);
}

void C_TextEditorElement::QuerySelectedText(C_Buffer& answer)
{
    answer.WriteStringAutoU(GetSearchWord(), true);
}

void C_TextEditorElement::QueryEditorState(C_Buffer& answer)
{
    WriteState(answer);
}

// --- Searching ------------------------------------------------------------------------------------------------------

bool C_TextEditorElement::FindText(const S_Search& search, int32_t start)
{
    if (start != -1) {
        const intptr_t position = PositionFromCharIndex(start);
        C_SyntaxEditor::SetSelection({position, position});
    }
    if (!FindNext(search))
        return false;
    ShowSearchInDialogs(*this, search.text);
    return true;
}

void C_TextEditorElement::OnFindRequest()
{
    if (IsInsideEnabled())
        C_SearchDlg::OpenFindDialog(*this, GetSearchWord());
}

void C_TextEditorElement::OnReplaceRequest()
{
    if (MayWrite())
        C_ReplaceDlg::Open(*this, GetSearchWord());
}

void C_TextEditorElement::OnFindAgain(bool backwards)
{
    S_Search search = GetLastSearch();
    if (search.text.IsEmpty() && ContinuesSearchOfOthers()) {
        const std::lock_guard guard(lastSearchLock);
        search.text = C_StringU(lastSearchText);
    }
    if (!search.text.IsEmpty())
        backwards ? FindPrevious(search) : FindNext(search);
}

void C_TextEditorElement::OnSearched(const S_Search& search)
{
    const std::lock_guard guard(lastSearchLock);
    lastSearchText = search.text.GetView();
}

// --- Window ---------------------------------------------------------------------------------------------------------

bool C_TextEditorElement::IsOwnWindow(HWND window) const
{
    return window && (window == m_hWnd || platform::IsChild(m_hWnd, window));
}

bool C_TextEditorElement::UpdateFont()
{
    const C_Client__FontCache& fonts = GetController()->GetFontCache();
    if (!fonts.HasFont(GetStyleId()))
        return false;
    SendMessage(WM_SETFONT, C_Client__Element::GetFont(), TRUE);
    SetFontDescription(fonts.GetFontText(GetStyleId()).GetA());
    return HasContentEdge();
}

void C_TextEditorElement::QueueRedraw()
{
    T_WindowElement::QueueRedraw();
    SetTextColour(GetStateForeColor(kEditorColours));
    SetBackground(GetStateBackColor(kEditorColours));
}

void C_TextEditorElement::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__Element::ApplyStyles(oldAttributes);
    if (!m_hWnd)
        return;
    SetReadOnly(!MayWrite());
    SetTextColour(GetStateForeColor(kEditorColours));
    SetBackground(GetStateBackColor(kEditorColours));
}

BOOL C_TextEditorElement::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    const bool isTab = message == WM_KEYDOWN && wParam == VK_TAB;
    if (isTab && (mAttributeWord & kTabLeaves || IsInsideReadOnly() || GetKeyState(VK_CONTROL) < 0)) {
        if (const CWnd* form = GetForm()->GetFormWindow())
            form->SendMessage(WM_CHAR, VK_TAB);
        return TRUE;
    }
    return C_SpellEditor::OnWndMsg(message, wParam, lParam, result);
}

void C_TextEditorElement::OnSetFocus(CWnd* former)
{
    C_SyntaxEditor::OnSetFocus(former);
    AttachFindDialogs(*this);
}

void C_TextEditorElement::OnNcCalcSize(BOOL whole, NCCALCSIZE_PARAMS* sizes)
{
    if (const S_Rect4* insets = GetInsets()) {
        RECT& client = sizes->rgrc[0];
        client = {client.left + insets->left, client.top + insets->top, client.right - insets->right,
                  client.bottom - insets->bottom};
    }
    C_SyntaxEditor::OnNcCalcSize(whole, sizes);
}

void C_TextEditorElement::OnNcPaint()
{
    C_SyntaxEditor::OnNcPaint();
    CWindowDC dc(this);
    RECT frame = WindowRect();
    OffsetRect(&frame, -frame.left, -frame.top);
    const COLORREF background = GetStateBackColor(kEditorColours);
    if (const S_Rect4* insets = GetInsets()) {
        const LONG edge = GetExStyle() & WS_EX_CLIENTEDGE ? 2 : 0;
        const RECT inner = {edge, edge, frame.right - edge, frame.bottom - edge};
        const RECT stripes[] = {{inner.left, inner.top, inner.right, inner.top + insets->top},
                                {inner.left, inner.bottom - insets->bottom, inner.right, inner.bottom},
                                {inner.left, inner.top, inner.left + insets->left, inner.bottom},
                                {inner.right - insets->right, inner.top, inner.right, inner.bottom}};
        for (const RECT& stripe : stripes)
            dc.FillSolidRect(&stripe, background);
    }
    if (HasFrameStyle())
        DrawBorder(kEditorColours, dc.m_hDC, frame, 0, background);
}

// --- Menu -----------------------------------------------------------------------------------------------------------

void C_TextEditorElement::OnContextMenu(CWnd*, CPoint point)
{
    if (point == CPoint(-1, -1)) { // opened with the keyboard, the menu is about the selection, wherever the mouse is
        Call(SCI_SCROLLCARET);
        point = GetCaretPoint();
        point.y += static_cast<LONG>(Call(SCI_TEXTHEIGHT)) / 2;
        ClientToScreen(&point);
    } else {
        CPoint inside = point;
        ScreenToClient(&inside);
        const intptr_t position = Call(SCI_POSITIONFROMPOINT, static_cast<uintptr_t>(inside.x), inside.y);
        const S_EditorRange selection = GetSelection();
        if (selection.IsEmpty() || position < selection.begin || position > selection.end)
            Call(SCI_GOTOPOS, static_cast<uintptr_t>(position));
    }
    C_Client__Element::SetFocus(false); // a corrected word is sent when the focus leaves
    if (ShowSpellMenu(point))
        return;
    ScrollIntoView({});
    if (AsksServerForMenu()) {
        SendChangedValue(nullptr, ValueTime::Now);
        if (SendMenuRequest(point))
            return;
    }
    ShowOwnMenu(point);
}

void C_TextEditorElement::UpdateMenu(CMenu& menu) const
{
    const bool isEnabled = IsInsideEnabled();
    const bool isWritable = MayWrite();
    const struct
    {
        UINT id;
        bool isOn;
    } states[] = {
        {ID_EDIT_COPY, isEnabled},
        {ID_EDIT_SELECT_ALL, isEnabled},
        {kTextEditorFind, isEnabled},
        {ID_EDIT_CUT, isWritable},
        {kEditDelete, isWritable},
        {ID_EDIT_REPLACE, isWritable},
        {ID_EDIT_PASTE, isWritable && Call(SCI_CANPASTE)},
        {ID_EDIT_UNDO, isWritable && Call(SCI_CANUNDO)},
        {ID_EDIT_REDO, isWritable && Call(SCI_CANREDO)},
    };
    for (const auto& state : states)
        menu.EnableMenuItem(state.id, state.isOn ? MF_ENABLED : MF_GRAYED);
}

void C_TextEditorElement::AppendOwnMenu(C_Gui__BmpMenuBase& menu) const
{
    static constexpr struct
    {
        UINT id;
        int32_t graphic;
    } kGraphics[] = {{ID_EDIT_UNDO, 24},  {ID_EDIT_REDO, 25}, {ID_EDIT_CUT, 19},    {ID_EDIT_COPY, 20},
                     {ID_EDIT_PASTE, 21}, {kEditDelete, 22},  {kTextEditorFind, 23}};
    CMenu source;
    std::vector<MenuItem> items(std::begin(kTextEditorMenu), std::end(kTextEditorMenu));
    items.insert(items.end(), GetMenuItems().begin(), GetMenuItems().end());
    source.Attach(platform::BuildMenu(items));
    UpdateMenu(source);
    const auto GraphicOf = [](UINT id) {
        const auto found = std::ranges::find(kGraphics, id, [](const auto& entry) { return entry.id; });
        return found == std::end(kGraphics) ? 0 : found->graphic;
    };
    ConvertToBitmapMenu(nullptr, GraphicOf, source, menu);
}

BOOL C_TextEditorElement::OnExecuteCommand(UINT id)
{
    switch (id) {
    case kTextEditorFind: OnFindRequest(); return TRUE;
    case ID_EDIT_REPLACE: OnReplaceRequest(); return TRUE;
    case ID_EDIT_UNDO:
    case ID_EDIT_REDO:
    case ID_EDIT_CUT:
    case ID_EDIT_COPY:
    case ID_EDIT_PASTE:
    case ID_EDIT_SELECT_ALL:
    case kEditDelete:
        // After choosing a command the user goes on writing here, wherever the server has put the focus meanwhile.
        if (!IsOwnWindow(platform::GetFocus()) && IsWindowVisible() && IsInsideEnabled())
            C_Client__Element::SetFocus(false);
        OnEditorCommand(id);
        return TRUE;
    default: return C_SyntaxEditor::OnExecuteCommand(id);
    }
}

} // namespace client
