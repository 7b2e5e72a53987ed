// What an element tells the server by itself: focus, selection, scrolling, tooltips, hovering, places.

#include "forms/form.h"

#include "forms/cell_host.h"
#include "forms/position_report.h"
#include "forms/table_keys.h"
#include "forms/windows/form_base.h"

#include "base/process/input_state.h"
#include "base/records/buffer.h"
#include "base/text/number_texts.h"
#include "comm/commands.h"

#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

// Sends an element's own events to the server and does the focus and scroll work around them. A
// trigger first checks that the element has this report switched on, then writes a head with form
// number, element number and code, followed by its own fields; without a buffer nothing goes out.
// The hover report waits for a thread timer, whose callback finds the element again by its number.
// On a focus change, the value of the element that was left goes out before the focus event.
constexpr UINT kHoverDelay = 333;

// In each user-interface thread, one element at a time waits for the pointer to rest.
thread_local int32_t hoverElement = -1;
// Timer and element number belong together: both are reset when the timer fires, so that the same
// element can start a new wait.
thread_local UINT_PTR hoverTimer = 0;
thread_local POINT lastPointer{-1, -1};

// A timer without a window is served by the message loop of the thread that set it, so this
// callback sees the thread-local values of that same thread.
void OnHoverTimer(HWND, UINT, UINT_PTR id, DWORD)
{
    // A Windows timer repeats until it is killed, but one rest gives one report.
    KillTimer(0, id);
    // A message of an earlier timer can still be in the queue after StartHoverTimer has killed
    // that timer. It must not end the wait of the newer one.
    if (id != hoverTimer)
        return;
    C_Client__Controller* controller = C_Client__Controller::GetCurrent();
    C_Client__Element* element = controller ? controller->FindElement(hoverElement) : nullptr;
    // Reset before the checks below, so that an early return also leaves the element free to wait
    // again.
    hoverTimer = 0;
    hoverElement = -1;
    if (!element || element != controller->GetFocusedElement() || !controller->ReportsMoves() ||
        !element->Reports(kReportsHover)) // another form may have an element with this number by now
        return;
    const PassingScope passing(controller->GetConnection().GetRules());
    // Tested before the value is sent: if the connection gives no buffer, neither the value nor
    // the rest event goes out.
    if (!controller->GetConnection().GetComBufferWhenFree())
        return;
    element->SendChangedValue(element, ValueTime::NowWithBlanks);
    C_Buffer* event = element->BeginEventWhenFree(kRestEvent);
    if (C_EventRecorder* recorder = event ? controller->GetRecorder() : nullptr)
        recorder->RecordAction(*event, *element, ShortcutAction::Rest, "%s", "");
}

} // namespace

void C_Client__Element::WriteUpdateElementRecord(C_Buffer& buffer) const
{
    WriteEventHead(buffer, COM_UpdateElement);
}

// Element 17 in form 5 gives 5, 17 and the code. The form itself gives 5, 0 and the code, because
// its own number is already in the first field.
void C_Client__Element::WriteEventHead(C_Buffer& buffer, int32_t code) const
{
    buffer.WriteInt32(mForm ? mForm->GetId() : 0);
    buffer.WriteInt32(mForm == this ? 0 : GetId());
    buffer.WriteInt16(code);
}

// A null buffer passes through unchanged, so the callers of BeginEvent and BeginEventWhenFree must
// test the result before they write.
static C_Buffer* WriteHead(const C_Client__Element& element, int32_t code, C_Buffer* buffer)
{
    if (buffer)
        element.WriteEventHead(*buffer, code);
    return buffer;
}

C_Buffer* C_Client__Element::BeginEvent(int32_t code, int32_t delay) const
{
    return WriteHead(*this, code, GetController()->GetConnection().GetComBuffer(delay));
}

C_Buffer* C_Client__Element::BeginEventWhenFree(int32_t code) const
{
    return WriteHead(*this, code, GetController()->GetConnection().GetComBufferWhenFree());
}

// The edges come from mServerRect, which the server's records fill, and not from the computed
// edges in mLayout.
void C_Client__Element::WriteElementInfo(C_Buffer& buffer)
{
    WriteEventHead(buffer, COM_UpdateDelayedData);
    buffer.WriteInt32Array(mServerRect.value, 4);
}

// --- Triggers -------------------------------------------------------------------------------------------------------

bool C_Client__Element::SendOutTrigger(C_Buffer* buffer, C_Client__Element* partner, bool ofDocument, bool changed)
{
    // These checks and the search for a partner come before the first write, so a false result
    // leaves the caller's buffer as it was.
    if (!buffer || !Reports(kReportsLeave) || !GetController()->ReportsMoves() || !IsVisible() || !IsInsideEnabled() ||
        IsInsideReadOnly())
        return false;
    // Without a given partner, the form's focus element is named, or else the one that had the
    // focus before it. If there is neither, no trigger goes out.
    if (!partner)
        partner = mForm->GetFocusElement();
    if (!partner)
        partner = mForm->GetPreviousFocusElement();
    if (!partner)
        return false;
    WriteEventHead(*buffer, COM_OutTrigger);
    buffer->WriteInt32(partner->GetId());
    buffer->WriteBoolByte(ofDocument);
    buffer->WriteBoolByte(changed);
    // The second number packs both flags: 2 for changed alone, 1 for ofDocument alone, 3 for both.
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordAction(*buffer, *this, ShortcutAction::LeaveToTarget, "%d~%d~%d", partner->GetId(),
                               changed * 2 + ofDocument, GetInputState());
    return true;
}

// The event only selects which report must be switched on; the record has the same code for each
// of them.
bool C_Client__Element::SendSelectTrigger(uint32_t event)
{
    C_Buffer* buffer = Reports(event) ? BeginEvent(COM_SelectTrigger) : nullptr;
    if (!buffer)
        return false;
    if (GetProtocol() >= since::kInputStates)
        buffer->WriteInt32(GetInputState());
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordTestEvent2(*buffer, *this, -1);
    return true;
}

bool C_Client__Element::SendTooltipTrigger(const POINT& position)
{
    const PassingScope passing(GetController()->GetConnection().GetRules());
    C_Buffer* buffer = Reports(kReportsTooltip) ? BeginEventWhenFree(COM_TooltipTrigger) : nullptr;
    if (!buffer)
        return false;
    // Unlike in the select trigger, the input state is written here for every protocol.
    buffer->WriteInt32(GetInputState());
    WriteTooltipTriggerData(*buffer, position);
    return true;
}

bool C_Client__Element::SendScrollTrigger(C_Buffer* buffer, int32_t x, int32_t y, const C_Buffer& payload)
{
    if (!buffer || !Reports(kReportsScroll))
        return false;
    WriteEventHead(*buffer, COM_ScrollTrigger);
    buffer->WriteInt32(x);
    buffer->WriteInt32(y);
    buffer->WriteBlob(payload);
    return true;
}

// Further moves over the waiting element do not restart the timer, so the delay counts from the
// first move. A move over another reporting element replaces the wait.
void C_Client__Element::StartHoverTimer()
{
    if (hoverElement == GetId() || !Reports(kReportsHover) || !GetHwnd())
        return;
    if (hoverTimer)
        KillTimer(0, hoverTimer);
    hoverElement = GetId();
    hoverTimer = SetTimer(0, 0, kHoverDelay, OnHoverTimer);
}

// Only a real move starts the timer. Otherwise the answer to one report could cause the next while the mouse rests.
void C_Client__Element::OnPointerMove()
{
    POINT pointer;
    GetCursorPos(&pointer);
    if (pointer != std::exchange(lastPointer, pointer))
        StartHoverTimer();
}

// --- Focus ----------------------------------------------------------------------------------------------------------

HWND C_Client__Element::SetFocus(bool quiet)
{
    const HWND window = GetHwnd();
    C_Client__Controller* controller = GetController();
    if (!window || !controller)
        return 0;
    // If no form is active yet, or the active one has closed, the element's form becomes active.
    if (!controller->FindForm(controller->GetActiveFormId()))
        controller->SetActiveFormId(mForm->GetTopId());
    if (mForm->GetTopId() != controller->GetActiveFormId())
        return 0;
    // Windows sends focus messages from inside the SetFocus call, so the reports are switched only
    // around it. Without quiet they keep their former state, so a call made while they are off
    // does not turn them on.
    const bool former = controller->AreFocusReportsOn();
    controller->SetFocusReports(former && !quiet);
    const HWND before = platform::SetFocus(window);
    controller->SetFocusReports(former);
    return before;
}

I_TableKeys* TableKeysOf(const C_Client__Element* element)
{
    C_Client__PanelBase* panel = element ? const_cast<C_Client__PanelBase*>(element->AsPanel()) : nullptr;
    return panel ? panel->GetTableKeys() : nullptr;
}

// A column counts as its table. Going from one column to another of the same table therefore gives
// the same owner twice, and OnFocusChange commits nothing.
C_Client__Element& OwnerOfColumn(C_Client__Element& element)
{
    return element.Is(kColumn) && element.GetParentElement() ? *element.GetParentElement() : element;
}

void C_Client__Element::OnFocusChange(C_Client__Element* previous)
{
    C_Client__Controller* controller = GetController();
    if (!controller)
        return;
    if (!mForm->TakesInput()) {
        // The form waits for a dialog, so the user is led to that dialog.
        controller->GetOpenDialogs().ActivateCurrentDialog();
        return;
    }
    if (mForm->GetTopId() != controller->GetActiveFormId())
        mForm->BecomeActive();
    controller->SetCurrentDockingForm(mForm->FindOwnerForm() ? mForm : nullptr);
    // This must be known before SetFocusElement makes this element the form's focus, or the
    // element that was left could no longer be found there.
    C_Client__Element* before = previous ? previous : controller->GetFocusedElement();
    if (!before)
        before = mForm->GetFocusElement();
    if (mbFocusable) {
        // A detached element ends here: the form's focus element stays, no table cell is activated
        // and nothing is committed.
        if (mbDetached)
            return;
        mForm->SetFocusElement(this, before, false);
    }
    if (I_MainFrame* frame = controller->GetMainFrame()) {
        frame->KeepTicking();
        frame->OnElementFocused(GetId());
    }

    // The cell of a table that hosts this element becomes its current one.
    for (C_Client__Element* child = this; child->mParent; child = child->mParent) {
        // Only the nearest table counts, and child is then its direct child. For a field in a
        // panel in a table, the panel's cell is activated.
        if (child->mParent->GetContainerKind() != ContainerKind::Table)
            continue;
        if (I_CellHost* table = child->mParent->GetCellHost())
            table->ActivateHostCell(*child);
        break;
    }
    if (!before)
        return;
    C_Client__Element& left = OwnerOfColumn(*before);
    C_Client__Element& entered = OwnerOfColumn(*this);
    if (&left != &entered)
        CommitPrevious(left);
}

void C_Client__Element::CommitPrevious(C_Client__Element& previous)
{
    if (!previous.IsVisible() || !previous.IsInsideEnabled())
        return;
    // The value goes before the focus event, so the server has it when that event arrives. The
    // focus event itself does not depend on ReportsMoves.
    if (GetController()->ReportsMoves())
        previous.SendChangedValue(this, ValueTime::WhenLeft);
    if (C_Buffer* buffer = GetController()->GetConnection().GetComBuffer())
        mForm->SendFocusChange(*buffer, COM_SetFocus);
}

// --- Places ---------------------------------------------------------------------------------------------------------

void C_Client__Element::ReportPositionSize(C_Buffer& buffer)
{
    // A hidden element leaves mReportedPlace alone, so a move made meanwhile is still noticed at
    // the first report after it is shown.
    if (IsVisibleChain())
        GetElementPosSize(*this).ReportIfChanged(mReportedPlace, buffer);
}

namespace {

// Finds the scroll position that shows the element with a margin, but never hides its near edge.
struct S_ScrollWish
{
    enum Side { None, Near, Far } side = None;
    int32_t margin = 0;
    bool stays = false;

    int32_t Target(Axis axis, const S_ElementLayout& element, const S_ElementLayout& parent, bool hasOtherBar) const
    {
        const int32_t start = element.border[NearEdge(axis)];
        // Without a side, or if the element fills the view or more, its near edge goes to the
        // start of the view.
        if (side == None || element.Size(axis) >= parent.Size(axis))
            return start;
        const int32_t space = std::max(margin, 0);
        int32_t target = start - space;
        if (side == Far) {
            // With start 500, size 30, a view of 300 and margin 10, the target is 500 + 10 + 30 -
            // 300 = 240. The far edge at 530 then has 10 left to the view's end at 540.
            target = start + space + element.Size(axis) - parent.Size(axis);
            // The bar of the other direction covers part of the view at the far side, so the
            // element must move further by its thickness.
            if (hasOtherBar)
                target += GetSystemMetrics(axis == kHorizontal ? SM_CXVSCROLL : SM_CYHSCROLL);
        }
        // The upper limit matters for wide margins: size 280 in a view of 300 with margin 50 and
        // start 500 gives 530, which would cut off the near edge, so 500 is used.
        return std::min(std::max(target, 0), start);
    }
};

// Reads to which side of the view the element comes, and which direction does not scroll.
void ReadScrollWishes(const C_StringA& options, S_ScrollWish (&wishes)[2])
{
    struct Key
    {
        const char* name;
        Axis axis;
        S_ScrollWish::Side side;
    };
    static constexpr Key kKeys[] = {
        {"TOP", kVertical, S_ScrollWish::Near},          {"BOTTOM", kVertical, S_ScrollWish::Far},
        {"LEFT", kHorizontal, S_ScrollWish::Near},       {"RIGHT", kHorizontal, S_ScrollWish::Far},
        {"HORIZONTAL", kHorizontal, S_ScrollWish::None}, {"VERTICAL", kVertical, S_ScrollWish::None},
    };
    C_StringListA entries;
    entries.SplitA(options, ";");
    for (const C_StringA& entry : entries) {
        C_StringListA parts;
        parts.SplitTokensA(entry, ":");
        // An entry such as "TOP:20" must have exactly a key and a value; others are ignored.
        if (parts.GetCount() != 2)
            continue;
        for (const Key& key : kKeys) {
            if (parts[0].CompareNoCase(key.name) != 0)
                continue;
            S_ScrollWish& wish = wishes[key.axis];
            // A later side replaces an earlier one of the same axis, so "TOP:20;BOTTOM:5" leaves
            // the far side with margin 5. A "NO" stays in force wherever it is in the list.
            if (key.side == S_ScrollWish::None)
                wish.stays |= parts[1].CompareNoCase("NO") == 0;
            else
                wish = {key.side, ParseInt(parts[1].GetView()), wish.stays};
        }
    }
}

} // namespace

void C_Client__Element::ScrollIntoView(const C_StringA& options)
{
    I_Client__PanelWndAccessor* view = mParent ? mParent->GetAccessor() : nullptr;
    // The target is computed from the edges of element and container, so both layouts must be
    // complete.
    if (!view || !mLayout.AllEdgesDone() || !mParent->mLayout.AllEdgesDone())
        return;
    S_ScrollWish wishes[2];
    ReadScrollWishes(options, wishes);
    if (wishes[kHorizontal].stays && wishes[kVertical].stays)
        return;
    const POINT position = view->GetPanelScrollPosition();
    const SIZE content = view->GetPanelContentSize();
    const S_ElementLayout& parent = mParent->mLayout;
    // Content of 900 in a panel 600 high needs a vertical bar, which takes width. That is why this
    // flag goes into the horizontal target below.
    const bool hasVerticalBar = content.cy > parent.Size(kVertical);
    const bool hasHorizontalBar = content.cx > parent.Size(kHorizontal);
    // ScrollTo takes both directions, so the one that stays gets its present position again.
    const int32_t x = wishes[kHorizontal].stays
                          ? position.x
                          : wishes[kHorizontal].Target(kHorizontal, mLayout, parent, hasVerticalBar);
    const int32_t y =
        wishes[kVertical].stays ? position.y : wishes[kVertical].Target(kVertical, mLayout, parent, hasHorizontalBar);
    mParent->ScrollTo(x, y);
}

} // namespace client
