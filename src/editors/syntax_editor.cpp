/*
 * Links a script editor with the server. Orders come in through `kScriptCommands`; marks that have
 * to wait lie in `mPendingMarks` and `mPendingLine` until `OnCreated` sets them. `mKnownMarks`
 * holds the lines that the server knows of, and `WriteElementInfo` compares the markers and the
 * selection with what was last reported, so that it writes nothing when all is the same. A change
 * of the markers posts a message, on which `SendMarkerEvent` sends the text first and then the
 * event.
 */
#include "editors/syntax_editor.h"

#include "editors/find_dialogs.h"

#include "base/process/registry_access.h"
#include "base/text/number_texts.h"
#include "comm/commands.h"
#include "comm/communicator.h"
#include "forms/element_commands.h"
#include "forms/form.h"
#include "graphics/cache/graphic_cache.h"
#include "gui/edit_menu.h"
#include "gui/lengths.h"
#include "resources/texts/script_editor.h"

namespace client {

namespace {

constexpr int32_t kScriptTabWidth = 2;
constexpr UINT kMarksChanged = WM_USER + 61; // posted, so that the click has been handled when the server answers
constexpr UINT kBreakpointHere = 32860;
constexpr UINT kBookmarkHere = 32863;
constexpr UINT kNextBookmark = 32885;
constexpr UINT kPreviousBookmark = 32886;
constexpr UINT kHighlightBraces = 32887;

constexpr MenuItem kScriptMenu[] = {
    {texts::kNextBookmark, kNextBookmark},
    {texts::kPreviousBookmark, kPreviousBookmark},
    {},
    {texts::kHighlightBraces, kHighlightBraces},
    {},
    {texts::kSelectAll, ID_EDIT_SELECT_ALL, u"Ctrl+A"},
    {},
    {texts::kSearchCommand, kTextEditorFind, u"Ctrl+F"},
    {texts::kReplaceInScript, ID_EDIT_REPLACE, u"Ctrl+H"},
};

// The number in brackets is the one by which the server names the command, so it must not change.
// Commands 6 and 174 to 176 run the same template for `kBreakpoint` and the three markers after
// it, which therefore must keep their values in a row.
constexpr S_WidgetCommand kScriptCommands[] = {
    Order<&C_Feme_SyntaxEditor::SetCurrentLine>(5),
    Order<&C_Feme_SyntaxEditor::SetMarks<C_Feme_SyntaxEditor::kBreakpoint>>(6),
    Order<&C_Feme_SyntaxEditor::SetBookmarks>(7),
    Order<&C_Feme_SyntaxEditor::OfferWordsOfServer>(138),
    Order<&C_Feme_SyntaxEditor::SetMeasured<C_Feme_SyntaxEditor::kHits>>(145),
    Order<&C_Feme_SyntaxEditor::SetMeasured<C_Feme_SyntaxEditor::kLocalTime>>(146),
    Order<&C_Feme_SyntaxEditor::SetMeasured<C_Feme_SyntaxEditor::kTotalTime>>(147),
    Order<&C_Feme_SyntaxEditor::SetMarks<C_Feme_SyntaxEditor::kBreakpoint + 1>>(174),
    Order<&C_Feme_SyntaxEditor::SetMarks<C_Feme_SyntaxEditor::kBreakpoint + 2>>(175),
    Order<&C_Feme_SyntaxEditor::SetMarks<C_Feme_SyntaxEditor::kBreakpoint + 3>>(176),
    Order<&C_Feme_SyntaxEditor::SetMarks<C_Feme_SyntaxEditor::kStatement>>(180),
    Switch<&C_Feme_SyntaxEditor::ShowLineNumbers>(8),
    Switch<&C_Feme_SyntaxEditor::CommentLines>(9),
    Switch<&C_Feme_SyntaxEditor::CompleteWordAtCaret>(10),
    Switch<&C_Feme_SyntaxEditor::OfferWords>(11),
    Switch<&C_Feme_SyntaxEditor::GoToMatchingBrace>(12),
};

} // namespace

// The table of the parent class is linked in for the commands that are not listed here.
// `constinit` has both ready before any code runs.
constinit const S_WidgetCommands C_Feme_SyntaxEditor::kCommands{kScriptCommands, &C_TextEditorElement::kCommands};

C_Feme_SyntaxEditor::C_Feme_SyntaxEditor(C_Buffer& reader, C_Client__Form* form)
    : C_TextEditorElement(reader, form)
{
    // This asks for the first report; `WriteElementInfo` then registers again for each further
    // one.
    GetController()->RegisterGeometryReport(this);
}

void C_Feme_SyntaxEditor::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kTextGroup = 0x10000;
    constexpr uint32_t kMarginGroup = 0x20000;
    // The keywords come just once, when the element is filled for the first time, and stand before
    // all else. The order of reading here is the order in the buffer.
    if (groups == kAllGroups) {
        C_StringA keywords;
        reader.ReadStringA(keywords);
        ReadSetup(reader, keywords, kScriptTabWidth);
        SetFontDescription(RegReadStringValue(kUserSettings, u"FeSyntaxFont").ToStringA());
    }
    // Older servers send no margin texts; reading them anyway would eat up the text that follows.
    const bool hasElements = groups & kMarginGroup && GetProtocol() >= since::kScriptMargins;
    if (hasElements)
        mMarginTexts.ReadNested(reader);
    C_MultiString text;
    if (groups & kTextGroup)
        reader.ReadMultiString(text);
    if (hasElements && groups != kAllGroups) {
        // New margin texts make the text be set again, even if it is the editor's own. That one is
        // kept if no text came or `NoteKnownText` answers false. So if the user has typed and only
        // margin texts arrive, the typed text goes back in and still counts as unsent.
        // `IsModified` has to be asked before `ReplaceText`.
        const bool isOwn = !(groups & kTextGroup) || !NoteKnownText(text);
        const bool isUnsent = isOwn && IsModified();
        if (isOwn)
            text = C_MultiString(GetTextU());
        ReplaceText(text, isUnsent);
    } else if (groups & kTextGroup) {
        ShowText(text);
    }
}

std::vector<C_MultiString> C_Feme_SyntaxEditor::GetTextElements() const
{
    std::vector<C_MultiString> elements;
    for (int32_t index = 0; index < mMarginTexts.GetCount(); ++index)
        elements.push_back(mMarginTexts[index]);
    return elements;
}

// --- Marks ----------------------------------------------------------------------------------------------------------

void C_Feme_SyntaxEditor::SetCurrentLine(int32_t line)
{
    if (!m_hWnd)
        return;
    SetExecutionLine(line);
    mPendingLine = line; // a new text may still come in this exchange
    GetController()->RegisterNewElement(this);
}

void C_Feme_SyntaxEditor::PostponeMarks(int marker, const C_IntList& values)
{
    // A later list for the same marker replaces one that still waits.
    mPendingMarks[static_cast<size_t>(marker)] = values;
    GetController()->RegisterNewElement(this);
}

void C_Feme_SyntaxEditor::OnCreated(bool)
{
    if (!m_hWnd)
        return;
    // The exchange empties the waiting value, so that a further call does not set an old line
    // again.
    if (const auto line = std::exchange(mPendingLine, {}))
        SetExecutionLine(*line);
    for (int marker = kBreakpoint; marker <= kStatement; ++marker) {
        const auto values = std::exchange(mPendingMarks[static_cast<size_t>(marker)], {});
        // An empty list is not the same as none: it did come, and is set like any other.
        if (!values)
            continue;
        if (marker == kStatement) {
            SetCurrentStatement(*values);
        } else {
            SetMarkerLines(marker, *values);
            // Noted as known, or the next report would send the server its own marks back as a
            // change.
            mKnownMarks[static_cast<size_t>(marker)] = *values;
        }
    }
}

void C_Feme_SyntaxEditor::SetBookmarks(const C_IntList& lines)
{
    if (!m_hWnd)
        return;
    SetMarkerLines(kBookmark, lines);
    mKnownMarks[kBookmark] = lines;
}

void C_Feme_SyntaxEditor::OnMarkerChanged()
{
    PostMessage(kMarksChanged);
}

// Names in the lines look different afterwards, and the server checks the script anew.
void C_Feme_SyntaxEditor::CommentLines()
{
    ChangeForServer([this] { ToggleLineComment(); });
    SendMarkerEvent();
}

void C_Feme_SyntaxEditor::CompleteWordAtCaret()
{
    ChangeForServer([this] { CompleteWord(); });
}

void C_Feme_SyntaxEditor::SendMarkerEvent()
{
    // The text goes ahead of the event, so that the server has the script to which the marks
    // belong.
    SendChangedValue(nullptr, ValueTime::Now);
    C_Buffer* event = BeginEvent(COM_SyntaxeditorEvent);
    // Recorded as `TellMarks`, which `RunShortcutAction` turns into the same call again when the
    // step is played. Without an event, nothing is recorded.
    if (C_EventRecorder* recorder = event ? GetController()->GetRecorder() : nullptr)
        recorder->RecordAction(*event, *this, ShortcutAction::TellMarks, "%s", "");
}

bool C_Feme_SyntaxEditor::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action != ShortcutAction::TellMarks)
        return C_TextEditorElement::RunShortcutAction(entry);
    SendMarkerEvent();
    return true;
}

void C_Feme_SyntaxEditor::WriteElementInfo(C_Buffer& buffer)
{
    // Registered before the early returns, so that an element without a window or without changes
    // is asked again next time.
    GetController()->RegisterGeometryReport(this); // for the report after the next exchange
    if (!m_hWnd)
        return;
    const S_EditorRange selection = GetSelection();
    // Both count characters from 1, while positions in the editor count bytes from 0. If the
    // characters with the indexes 4 to 6 are selected, the selection ends before index 7, and 5
    // and 7 are reported as the first and last. An end of 0 says that nothing is selected.
    const int32_t start = CharIndexFromPosition(selection.begin) + 1;
    const int32_t end = selection.IsEmpty() ? 0 : CharIndexFromPosition(selection.end);
    std::array<C_IntList, kLastScriptMark + 1> marks;
    bool isChanged = start != mReportedStart || end != mReportedEnd;
    // All markers are fetched even after a change was found, because the writing below needs each
    // list.
    for (int marker = kBookmark; marker <= kLastScriptMark; ++marker) {
        const auto index = static_cast<size_t>(marker);
        marks[index] = GetMarkerLines(marker);
        isChanged = isChanged || !marks[index].EqualsInt32(mKnownMarks[index]);
    }
    if (!isChanged)
        return;
    mReportedStart = start;
    mReportedEnd = end;
    C_TextEditorElement::WriteElementInfo(buffer);
    buffer.WriteInt32(start);
    buffer.WriteInt32(end);
    int last = 5; // older servers do not know all markers
    if (GetProtocol() < since::kScriptMarks)
        last = GetProtocol() >= since::kBookmarkKinds ? 3 : 2;
    for (int marker = kBookmark; marker <= kLastScriptMark; ++marker) {
        const auto index = static_cast<size_t>(marker);
        if (marker > last) {
            // Marks that the server does not know are noted all the same. Otherwise they would
            // differ in each later report, and it would be sent without need.
            mKnownMarks[index] = marks[index];
            continue;
        }
        if (marks[index].EqualsInt32(mKnownMarks[index])) {
            // -1 stands for an unchanged marker, whereas a count of 0 says that it has no lines
            // any more.
            buffer.WriteInt32(-1);
            continue;
        }
        buffer.WriteInt32(marks[index].GetCount());
        for (const int32_t value : marks[index])
            buffer.WriteInt32(value);
        mKnownMarks[index] = marks[index];
    }
}

// --- Tips -----------------------------------------------------------------------------------------------------------

// Asks the server for a tip about a line (over the margin) or a character. Where there is no text, it is not asked.
void C_Feme_SyntaxEditor::AskForTooltip(const POINT& position)
{
    POINT point = position;
    ScreenToClient(&point);
    // Scintilla returns the nearest position, also for a point beside the text, so the result
    // alone does not show that a character is there.
    const intptr_t place = Call(SCI_POSITIONFROMPOINT, static_cast<uintptr_t>(point.x), point.y);
    if (!Reports(kReportsTooltip) || place < 0 || place >= Call(SCI_GETLENGTH))
        return;
    const auto line = static_cast<uintptr_t>(Call(SCI_LINEFROMPOSITION, static_cast<uintptr_t>(place)));
    intptr_t margins = 0;
    // Margins that are not shown have the width 0 and add nothing.
    for (uintptr_t margin = 0; margin < 5; ++margin)
        margins += Call(SCI_GETMARGINWIDTHN, margin);
    const bool knowsMargin = GetProtocol() >= since::kScriptMargins;
    const bool isOnMargin = knowsMargin && point.x < margins;
    if (!isOnMargin && place == Call(knowsMargin ? SCI_POSITIONFROMLINE : SCI_GETLINEENDPOSITION, line))
        return;
    const PassingScope passing(GetController()->GetConnection().GetRules());
    if (C_Buffer* buffer = BeginEventWhenFree(COM_TooltipTrigger))
        buffer->WriteInt32(isOnMargin ? ~static_cast<int32_t>(line) : CharIndexFromPosition(place));
}

// Shows a tip as soon as the server has answered.
uint32_t C_Feme_SyntaxEditor::ApplyServerUpdate(C_Buffer& reader)
{
    // The parent class has to read first, as it takes in the text of the tip that is shown below.
    const uint32_t groups = C_TextEditorElement::ApplyServerUpdate(reader);
    const C_StringU text = groups & kTooltipGroup ? GetTooltipText() : C_StringU();
    if (!text.IsEmpty())
        ShowTipAtMouse(*GetForm()->GetToolTip(), text);
    return groups;
}

bool C_Feme_SyntaxEditor::TakeKeyboard()
{
    // A word list that the server opens must not draw the keyboard to an element that is hidden or
    // cannot be written in.
    if (!MayWrite() || !GetForm()->TakesInput() || !IsWindowVisible())
        return false;
    if (platform::GetFocus() != m_hWnd)
        C_Client__Element::SetFocus(false);
    // Asked again, because the focus may not have moved; the callers open no list then.
    return platform::GetFocus() == m_hWnd;
}

void C_Feme_SyntaxEditor::OfferWords()
{
    if (TakeKeyboard())
        OpenCompletionList();
}

// Offers words with pictures, which the server names by numbers.
void C_Feme_SyntaxEditor::OfferWordsOfServer(const C_StringListA& pictures, const C_StringListA& words)
{
    std::vector<S_Completion> offered;
    for (int32_t index = 0; index < words.GetCount(); ++index) {
        // The words decide the number of entries. With three words and the one picture "12", the
        // pictures are 12, -1 and -1.
        const int32_t picture = index < pictures.GetCount() ? ParseInt(pictures[index].GetView(), -1) : -1;
        offered.push_back({words[index].ToStringU(), picture});
    }
    // The empty list is ruled out first, so that it does not move the focus either.
    if (!offered.empty() && TakeKeyboard())
        OpenCompletionList(std::move(offered));
}

C_GDIImage* C_Feme_SyntaxEditor::FindPicture(int32_t id)
{
    constexpr WidgetLength kSize{16};
    return GetController()->GetGraphicTable().GetGDIImage(id, kSize, kSize);
}

// --- Window and menu ------------------------------------------------------------------------------------------------

BOOL C_Feme_SyntaxEditor::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message == kMarksChanged) {
        SendMarkerEvent();
        return TRUE;
    }
    return C_TextEditorElement::OnWndMsg(message, wParam, lParam, result);
}

std::span<const MenuItem> C_Feme_SyntaxEditor::GetMenuItems() const
{
    return kScriptMenu;
}

void C_Feme_SyntaxEditor::UpdateMenu(CMenu& menu) const
{
    constexpr uint32_t kHasNoBookmarks = 0x2000;
    constexpr UINT kFirstOfBookmarks = 8;
    C_TextEditorElement::UpdateMenu(menu);
    menu.CheckMenuItem(kHighlightBraces, HasBraceHighlight() ? MF_CHECKED : MF_UNCHECKED);
    // Each deletion moves the later entries up, so the same position is deleted three times: for
    // the two entries of bookmarks and the separator behind them. Entries put in front of them
    // would shift this position. The check mark above is set by id and does not depend on it.
    for (int entry = 0; mAttributeWord & kHasNoBookmarks && entry < 3; ++entry)
        menu.DeleteMenu(kFirstOfBookmarks, MF_BYPOSITION);
}

BOOL C_Feme_SyntaxEditor::OnExecuteCommand(UINT id)
{
    switch (id) {
    case kBreakpointHere: ToggleBreakpoint(); return TRUE;
    case kBookmarkHere: ToggleBookmark(); return TRUE;
    // The argument of `GoToBookmark` is true for the way back.
    case kNextBookmark: GoToBookmark(false); return TRUE;
    case kPreviousBookmark: GoToBookmark(true); return TRUE;
    case kHighlightBraces: SetBraceHighlight(!HasBraceHighlight()); return TRUE;
    default: return C_TextEditorElement::OnExecuteCommand(id);
    }
}

} // namespace client
