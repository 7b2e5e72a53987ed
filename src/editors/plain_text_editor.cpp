/*
 * Edits plain text in a form element: reads text and limits from the server, measures the text for
 * the layout, checks spelling and lets the user drag text in and out. Changes to the text post a
 * message to the element itself, whose handler measures again with the last given width and asks
 * for a new layout if the size differs. Mouse messages pass through HandleDragMouse first, which
 * holds back a press on selected text until it proves to be a drag or a click. The wish for spell
 * checking is shared by all these editors and kept in the registry.
 */
#include "editors/plain_text_editor.h"

#include "editors/find_dialogs.h"

#include "base/process/registry_access.h"
#include "forms/element_commands.h"
#include "forms/form.h"
#include "forms/format_cache.h"
#include "forms/layout/geometry.h"
#include "forms/shortcuts.h"
#include "gui/edit_menu.h"
#include "gui/lengths.h"
#include "resources/texts/script_editor.h"

#include <algorithm>
#include <charconv>

namespace client {

namespace {

constexpr int32_t kPlainTabWidth = 6;
constexpr UINT kSpellCheck = 32921;
constexpr UINT kFitToText = WM_USER + 62;
constexpr char16_t kSpellingSetting[] = u"Dictionaries\\SpellCheckingIsEnabled_ASCII";

// The user's last choice also holds for editors that are made later.
bool& IsSpellingWanted()
{
    // The registry is read once, at the first call. The result is a reference, through which
    // OnSpellCheckingChanged stores the user's new choice.
    static bool isWanted = RegReadDwordValue(kMachineSettings, kSpellingSetting) != 0;
    return isWanted;
}

constexpr MenuItem kPlainTextMenu[] = {
    {texts::kSelectAll, ID_EDIT_SELECT_ALL, u"Ctrl+A"},  {}, {texts::kSearch, kTextEditorFind, u"Ctrl+F"},
    {texts::kReplaceInText, ID_EDIT_REPLACE, u"Ctrl+H"}, {}, {texts::kCheckSpelling, kSpellCheck, u"F7"},
};

constexpr S_WidgetCommand kPlainTextCommands[] = {
    Order<&C_Feme_AsciiEditor::CheckSpelling>(57),
};

} // namespace

constinit const S_WidgetCommands C_Feme_AsciiEditor::kCommands{kPlainTextCommands, &C_TextEditorElement::kCommands};

C_Feme_AsciiEditor::C_Feme_AsciiEditor(C_Buffer& reader, C_Client__Form* form)
    : C_TextEditorElement(reader, form)
    , C_Fe_DelayedRenderDrag(static_cast<C_Client__Element&>(*this))
    , C_Fe_DelayedRenderDrop(static_cast<C_Client__Element&>(*this))
{
}

void C_Feme_AsciiEditor::CreateElementWindow()
{
    C_TextEditorElement::CreateElementWindow();
    SetDropWindow(this);
}

void C_Feme_AsciiEditor::ApplyStyles(uint32_t oldAttributes)
{
    C_TextEditorElement::ApplyStyles(oldAttributes);
    // Zero means that there are no former attributes to compare with. Otherwise the XOR leaves the
    // bits that changed, and scrolling is set anew only if one of the two is among them.
    if (oldAttributes != 0 && (oldAttributes ^ mAttributeWord) & (kScrollsAcross | kScrollsDown))
        SetScrolling(mAttributeWord & kScrollsAcross, mAttributeWord & kScrollsDown);
}

void C_Feme_AsciiEditor::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kTextGroup = 0x10000;
    constexpr uint32_t kMaxLengthGroup = 0x20000;
    // The blocks must be read in this order, setup, text, maximum length, since each read moves
    // the reader on.
    if (groups == kAllGroups)
        ReadSetup(reader, {}, kPlainTabWidth);
    if (groups & kTextGroup) {
        C_MultiString text;
        reader.ReadMultiString(text);
        ShowText(text);
        if (HasContentEdge())
            InvalidateLayout();
    }
    if (groups & kMaxLengthGroup && GetProtocol() >= since::kLongestTexts)
        ApplyMaxLengthFormat(reader.ReadInt32Or(-1));
    // Only a complete read applies the user's wish, and only while the server has not chosen for
    // this editor.
    if (groups == kAllGroups && IsSpellingWanted() && !mbServerChoseSpelling)
        SetSpellChecking(true, false);
}

// --- Spelling -------------------------------------------------------------------------------------------------------

void C_Feme_AsciiEditor::CheckSpelling(bool on)
{
    // From now on the server's choice stands for this editor. The false below marks it as not made
    // by the user, so it is not stored as the wish for other editors.
    mbServerChoseSpelling = true;
    SetSpellChecking(on, false);
}

void C_Feme_AsciiEditor::OnSpellCheckingChanged(bool on, bool byUser)
{
    if (!byUser)
        return;
    IsSpellingWanted() = on;
    RegWriteDwordValue(kSpellingSetting, kMachineSettings, on);
}

void C_Feme_AsciiEditor::UpdateMenu(CMenu& menu) const
{
    C_TextEditorElement::UpdateMenu(menu);
    menu.CheckMenuItem(kSpellCheck, IsSpellChecking() ? MF_CHECKED : MF_UNCHECKED);
}

BOOL C_Feme_AsciiEditor::OnExecuteCommand(UINT id)
{
    if (id != kSpellCheck)
        return C_TextEditorElement::OnExecuteCommand(id);
    SetSpellChecking(!IsSpellChecking(), true);
    return TRUE;
}

// --- Texts from elsewhere -------------------------------------------------------------------------------------------

// A format such as X(20) limits the length of the text.
void C_Feme_AsciiEditor::ApplyMaxLengthFormat(int32_t formatId)
{
    const C_StringA mask = GetController()->GetFormatCache().GetFormatText(formatId).ToStringA();
    const std::string_view text = mask.GetView();
    int32_t maximum = -1;
    // "X(20)" gives 20, and a small x will do, as | 0x20 turns X into x. The number must fill the
    // brackets: "X(2a)", "X()" and numbers too large for int32_t leave maximum at -1.
    if (text.size() > 3 && (text[0] | 0x20) == 'x' && text[1] == '(' && text.back() == ')') {
        int32_t number = 0;
        const char* end = text.data() + text.size() - 1;
        const auto [last, error] = std::from_chars(text.data() + 2, end, number);
        if (error == std::errc() && last == end && number >= 0)
            maximum = number;
    }
    SetMaximumLength(maximum);
}

void C_Feme_AsciiEditor::OnTextModified(const S_EditorNotice& notice)
{
    C_TextEditorElement::OnTextModified(notice);
    if (HasContentEdge())
        PostMessage(kFitToText); // posted, since the component is still changing the text
}

BOOL C_Feme_AsciiEditor::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (HandleDragMouse(message, wParam, lParam))
        return TRUE;
    if (message != kFitToText)
        return C_TextEditorElement::OnWndMsg(message, wParam, lParam, result);
    SIZE wanted;
    // Copied first, because MeasureContentSize overwrites mContentSize with the new result.
    const SIZE former = mContentSize;
    // Measures under the terms of the last layout: with the width given then, or with a free width
    // if there was none.
    MeasureContentSize({.horizontal = mGivenWidth <= 0, .givenWidth = mGivenWidth}, wanted.cx, wanted.cy);
    if (wanted.cx != former.cx || wanted.cy != former.cy) {
        InvalidateLayout();
        GetForm()->SetPendingGeometry(true);
    }
    return TRUE;
}

bool C_Feme_AsciiEditor::MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    constexpr WidgetLength kAround{4}, kBesideText{2};
    constexpr int32_t kFrame = 4, kWidest = 0x7FFF;
    const S_Rect4 insets = GetInsets() ? *GetInsets() : S_Rect4();
    const int32_t frame = HasFrameStyle() ? kFrame : 0;
    const int32_t around = insets.left + insets.right + kAround + frame;
    // The width left for the text. With kAround at 4, kBesideText at 2, a frame and no insets, a
    // given width of 200 makes around 8 and room 192 + 4 - 2 = 194.
    const int32_t room =
        asked.givenWidth > 0 ? std::max(asked.givenWidth - around, 1) + kAround - kBesideText : kWidest;
    // Lines wrap only at a given width and without sideways scrolling; otherwise MeasureLines gets
    // 0. Unwrapped lines wider than room add the size of a scroll bar to the height.
    const bool wraps = asked.givenWidth > 0 && !(mAttributeWord & kScrollsAcross);
    const SIZE size = MeasureLines(wraps ? room : 0);
    const int32_t bar = !wraps && size.cx > room ? GetSystemMetrics(SM_CXVSCROLL) : 0;
    width = size.cx + around;
    height = size.cy + insets.top + insets.bottom + frame + bar;
    const int32_t wanted = width;
    ClampContentSize(*this, width, height);
    // The second call has horizontal unset, so it can't come back here a third time. It measures
    // the height at the clamped width and stores the result itself.
    if (asked.horizontal && width < wanted) // the text wraps at the limit, so it is higher
        return MeasureContentSize({.givenWidth = width}, width, height);
    mGivenWidth = asked.givenWidth;
    mContentSize = {width, height};
    return true;
}

std::span<const MenuItem> C_Feme_AsciiEditor::GetMenuItems() const
{
    return kPlainTextMenu;
}

bool C_Feme_AsciiEditor::AsksServerForMenu() const
{
    constexpr uint32_t kServerMenu = 0x80000;
    return mAttributeWord & kServerMenu;
}

// --- Dragged texts --------------------------------------------------------------------------------------------------

bool C_Feme_AsciiEditor::HandleDragMouse(UINT message, WPARAM wParam, LPARAM lParam)
{
    const auto bits = static_cast<uint64_t>(lParam);
    // The coordinates are signed: while the mouse is captured it may be left of or above the
    // window, and without the cast -5 would arrive as 65531.
    const POINT point = {static_cast<SHORT>(LOWORD(bits)), static_cast<SHORT>(HIWORD(bits))};
    switch (message) {
    case WM_LBUTTONDOWN: {
        if (wParam & MK_SHIFT)
            return false;
        const S_EditorRange selection = GetSelection();
        const intptr_t place = Call(SCI_CHARPOSITIONFROMPOINT, static_cast<uintptr_t>(point.x), point.y);
        // The selection does not include its end: with 3 to 7 selected, a press on character 6 may
        // start a drag, one on 7 may not. An empty selection never passes.
        if (place < selection.begin || place >= selection.end)
            return false;
        if (!PrepareDrag(point)) { // the press selects anew
            C_SyntaxEditor::SetSelection({place, place});
            return false;
        }
        // Captured so that the moves and the release arrive even outside the window. Returning
        // true keeps the press from the editor, which would drop the selection that is to be
        // dragged.
        SetCapture();
        return true;
    }
    case WM_MOUSEMOVE: return TrackDrag(static_cast<UINT>(wParam), point);
    case WM_LBUTTONUP:
        if (IsDragPrepared()) { // the mouse has not moved, so this is a click
            ReleaseCapture();
            ForgetDrag();
            LRESULT result = 0;
            // The press held back earlier is now handed over, and the release follows through the
            // false below, so the editor sees a complete click. It goes straight to C_SpellEditor,
            // since this class's own OnWndMsg would prepare a drag again.
            C_SpellEditor::OnWndMsg(WM_LBUTTONDOWN, MK_LBUTTON, lParam, &result);
        }
        ForgetDrag();
        return false;
    case WM_KILLFOCUS: ForgetDrag(); return false;
    default: return false;
    }
}

bool C_Feme_AsciiEditor::GetDragText(C_StringU& text) const
{
    text = GetSelectedTextU();
    return !text.IsEmpty();
}

DROPEFFECT C_Feme_AsciiEditor::OnSimpleDragOver(const std::vector<UINT>& formats, DROPEFFECT effect, const POINT&)
{
    const auto isText = [](UINT format) { return format == CF_TEXT || format == CF_UNICODETEXT; };
    return MayWrite() && std::ranges::any_of(formats, isText) ? effect : DROPEFFECT_NONE; // files are no text
}

bool C_Feme_AsciiEditor::OnSimpleDrop(const COleDataObject& data, DROPEFFECT, const POINT& point)
{
    const C_StringU text = TextOf(data);
    if (text.IsEmpty() || !MayWrite())
        return false;
    const intptr_t position = Call(SCI_POSITIONFROMPOINT, static_cast<uintptr_t>(point.x), point.y);
    // An empty selection at the drop point makes ReplaceSelectionU insert there instead of
    // replacing what was selected.
    C_SyntaxEditor::SetSelection({position, position});
    ReplaceSelectionU(text);
    // Sent at once as if the user had left the element, since a drop can come without the keyboard
    // being here.
    SendChangedValue(nullptr, ValueTime::WhenLeft);
    return true;
}

} // namespace client
