/*
 * Keeps what belongs to a form as a whole: its focus, tab order, shortcuts, pending layout and the
 * search for elements by place, name or tag. Focus moves and layout changes are noted first and
 * handled later: SetFocusElement marks a change that SendFocusChange reports, and
 * InvalidateLayoutFrom marks one that SetPendingGeometry works off. A form docked at another acts
 * under the id of its owner, which decides whether its focus is also that of the controller. The
 * form holds plain pointers to elements, so ForgetElement has to run before an element goes away.
 */
#include "forms/form.h"

#include "forms/cell_host.h"
#include "forms/element_commands.h"
#include "forms/text_focus.h"

#include "base/process/input_state.h"
#include "base/records/buffer.h"
#include "base/text/character_maps.h"
#include "forms/layout/changes.h"
#include "gui/lengths.h"
#include "gui/monitors.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr int32_t kFirstControlId = 0x3000;
constexpr int32_t kLastControlId = 0x3FFF;
constexpr WidgetLength kDragBorder{6};
constexpr WidgetLength kDragHandle{14}; // a square that touches the top left corner from outside

// True just while SetPendingGeometry lays out the whole form with this wish. It belongs to the
// thread, not to a form, so that code deep in the layout can ask without being handed the form.
thread_local bool isTablePositionKept = false;
// Shared by the forms of a thread, so their stamps can be compared: the higher one was visited
// later.
thread_local uint32_t activations = 0;

constexpr S_WidgetCommand kFormCommands[] = {
    Query<&C_Client__Form::QueryFormInfo>(139),
};

} // namespace

constinit const S_WidgetCommands C_Client__Form::kCommands{kFormCommands};

C_Client__Form::C_Client__Form(C_Client__Controller& controller)
    : C_Client__Element(nullptr)
    , mController(controller)
{
    // The base was constructed with null, so the form enters itself here as the form it belongs
    // to.
    mForm = this;
    SetId(-1);
    mAttributeWord = kVisible | kEnabled;
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
}

C_Client__Form::~C_Client__Form()
{
    ForgetLayoutChanges(*this);
    mController.ForgetFocusOf(this);
    mForm = nullptr; // the destructor of the base must not use this form any more
}

// --- Focus ----------------------------------------------------------------------------------------------------------

C_Client__Form* C_Client__Form::FindOwnerForm() const
{
    return mController.FindForm(mOwnerFormId);
}

int32_t C_Client__Form::GetTopId() const
{
    // The owner is looked up each time, since it may be gone: a form 7 docked at form 3 answers 3,
    // and 7 once form 3 can't be found.
    return FindOwnerForm() ? mOwnerFormId : GetId();
}

// For the server and for dialogs, the form below a docked one is the active one.
void C_Client__Form::BecomeActive()
{
    mController.SetActiveFormId(GetTopId());
    NoteVisit();
}

void C_Client__Form::NoteVisit()
{
    C_Client__Form* const owner = FindOwnerForm();
    (owner ? owner : this)->mActivationStamp = ++activations;
}

int32_t C_Client__Form::SetFocusElement(C_Client__Element* element, C_Client__Element* previous, bool force)
{
    // Remembers the focus from before the first unreported move. If it goes from A to B to C
    // before a report, this stays A, because the flag is set from the first move on.
    if (!mbFocusChanged)
        mToldFocusElement = mFocusElement;
    mbFocusChanged |= force || element != mFocusElement;
    // When both are the same, the earlier previous element is kept. One from another form is
    // stored as null.
    if (previous != element) // a click reports the same cell twice
        mPreviousFocusElement = previous && previous->GetForm() == this ? previous : nullptr;
    C_Client__Element* const former = std::exchange(mFocusElement, element);
    const bool staysInWindow = former && element && former->GetHwnd() == element->GetHwnd(); // as from cell to cell
    for (C_Client__Element* changed : {former, element}) // also if another form has the focus
        if (changed && !staysInWindow)
            changed->Redraw();
    const int32_t topId = GetTopId();
    // A docked form passes this test while its owner is active, since both have the same top id.
    // Other forms just remember their focus.
    if (topId == mController.GetActiveFormId())
        mController.SetFocusedElement(element);
    // Comparing with the previous element keeps a second click in the same field from calling the
    // hook again.
    const bool takesText = element && element != previous && element->GetType().traits & kTakesText &&
                           element->IsInsideEnabled() && !element->IsInsideReadOnly();
    if (takesText && g_OnTextFocus)
        g_OnTextFocus();
    return topId;
}

void C_Client__Form::ForgetFocusOf(const C_Client__Element* element)
{
    // These pointers don't own their elements, and one left behind would dangle. mbFocusChanged
    // stays as it is, so a pending report is still sent, with -1 in place of the forgotten
    // element.
    if (mPreviousFocusElement == element)
        mPreviousFocusElement = nullptr;
    if (mToldFocusElement == element)
        mToldFocusElement = nullptr;
    if (mUntoldFocusElement == element)
        mUntoldFocusElement = nullptr;
    if (mFocusElement == element)
        mFocusElement = nullptr;
}

void C_Client__Form::ForgetElement(C_Client__Element& element)
{
    ForgetFocusOf(&element);
    // Shortcuts refer to the element by its id, the list of resizable panels by its address, so
    // both have to be cleared while the element still exists.
    RemoveElementFromShortcuts(element);
    SetResizablePanel(element, false);
}

bool C_Client__Form::SendFocusChange(C_Buffer& buffer, int32_t cause)
{
    // In a replay, forms that the server opens or that come to the front wait for the recorded event.
    const bool isRepeated = g_ReplayInputState != -1;
    const bool mustWait = !isRepeated && !mController.ReportsMoves();
    if (mbFocusChanged)
        mUntoldFocusElement = mustWait ? mFocusElement : nullptr;
    // The order matters: while the report must wait, the exchange is not reached and the flag
    // stays set, so that a later call can send the change. Otherwise it is cleared, and the same
    // change is not sent twice.
    if (mustWait || !std::exchange(mbFocusChanged, false))
        return false;
    const auto idOf = [](const C_Client__Element* element) { return element ? element->GetId() : -1; };
    WriteEventHead(buffer, cause);
    // The server gets the new element first and then the previous one, each as -1 if there is
    // none.
    buffer.WriteInt32(idOf(mFocusElement));
    buffer.WriteInt32(idOf(mPreviousFocusElement));
    // The recorder needs an element to attach the event to, so a focus that went nowhere is sent
    // but not recorded.
    if (C_EventRecorder* recorder = mFocusElement ? mController.GetRecorder() : nullptr)
        recorder->RecordTextChange(buffer, *mFocusElement, 0, idOf(mPreviousFocusElement), cause);
    return true;
}

// The element in which the user may have typed: in this form, or in a tool beside it.
static C_Client__Element* FindTypedElement(const C_Client__Form& form)
{
    const C_Client__Controller& controller = form.GetOwnerController();
    C_Client__Element* element = controller.GetFocusedElement();
    // A tool docked at the form has the same top id, so the controller's focused element may be in
    // that tool. While another form is active, the element that this form remembers is taken.
    return element && form.GetTopId() == controller.GetActiveFormId() ? element : form.GetFocusElement();
}

void C_Client__Form::CommitFocusedValue(ValueTime time)
{
    if (C_Client__Element* element = FindTypedElement(*this))
        element->SendChangedValue(element, time);
}

void C_Client__Form::CommitFocusedValueBeforeClose()
{
    C_Client__Element* element = FindTypedElement(*this);
    if (!element)
        return;
    // For a column, the element around it sends the value, and the test below then applies to that
    // element.
    if (element->Is(kColumn) && element->GetParentElement())
        element = element->GetParentElement();
    if (element->IsShown() && element->IsInsideEnabled())
        element->SendChangedValue(this, ValueTime::WhenLeft);
}

// --- Tab order ------------------------------------------------------------------------------------------------------

namespace {

bool IsGrouped(const C_Client__Element* element)
{
    // Null counts as not grouped, which ends the walks below at either end of the tab order.
    return element && element->Is(kRadioButton) && element->GetStyle(false) & kRadioGroup;
}

bool IsUsable(const C_Client__Element& element)
{
    return element.IsShown() && element.IsInsideEnabled();
}

} // namespace

// Walks back until something else than a grouped radio button comes. With a text field followed by
// R1, R2 and R3, starting at R3 gives R1. Hidden and disabled buttons count too, so the result may
// not be usable.
C_Client__Element* C_Client__Form::FirstOfRadioGroup(C_Client__Element& radio)
{
    C_Client__Element* first = &radio;
    C_Client__Element* before = first;
    do {
        first = before;
        before = C_Client__PanelBase::FindPrevious(*before, TabFilter::All);
    } while (IsGrouped(before) && before != &radio); // the order in a drop-down list is a circle
    return first;
}

C_Client__Element* C_Client__Form::NextInRadioGroup(C_Client__Element& radio)
{
    C_Client__Element* next = C_Client__PanelBase::FindNext(radio, TabFilter::Usable);
    if (IsGrouped(next))
        return next;
    // Behind the last button the group starts again. If R1 is disabled in R1, R2, R3, going on
    // from R3 finds R1 first and then R2.
    C_Client__Element* first = FirstOfRadioGroup(radio);
    return IsUsable(*first) ? first : C_Client__PanelBase::FindNext(*first, TabFilter::Usable);
}

C_Client__Element* C_Client__Form::PreviousInRadioGroup(C_Client__Element& radio)
{
    // Stepping over all elements lets a hidden or disabled element of another kind still end the
    // group, while radio buttons that can't be used are passed over.
    C_Client__Element* const before = C_Client__PanelBase::FindBySteps(
        radio, [](C_Client__Element& from) { return C_Client__PanelBase::FindPrevious(from, TabFilter::All); },
        [](const C_Client__Element& element) { return !IsGrouped(&element) || IsUsable(element); });
    if (IsGrouped(before))
        return before;
    // Nothing usable lies before it in the group, so the walk goes forward to the far end: from R1
    // in R1, R2, R3 it gives R3. The walk is made for the value it leaves in `last`; its own
    // result isn't needed. Coming back to the start ends it in a circle.
    C_Client__Element* last = &radio;
    C_Client__PanelBase::FindBySteps(
        radio, [](C_Client__Element& from) { return C_Client__PanelBase::FindNext(from, TabFilter::Usable); },
        [&](C_Client__Element& element) {
            const bool isBehind = !IsGrouped(&element) || &element == &radio;
            last = isBehind ? last : &element;
            return isBehind;
        });
    return last;
}

C_Client__Element* C_Client__Form::StepTabStop(C_Client__Element& element, bool forward)
{
    // Finds the next or previous stop of the Tab key and starts again at the other end of the
    // form. Returns null if there is no other stop.
    if (!mRootPanel)
        return nullptr;
    const auto step = [forward](C_Client__Element& from, TabFilter filter) {
        return forward ? C_Client__PanelBase::FindNext(from, filter) : C_Client__PanelBase::FindPrevious(from, filter);
    };
    const auto start = [this, forward](TabFilter filter) {
        return forward ? C_Client__PanelBase::FindFirst(*mRootPanel, filter)
                       : C_Client__PanelBase::FindLast(*mRootPanel, filter);
    };

    C_Client__Element* candidate;
    if (IsGrouped(&element)) {
        // The whole group is one stop.
        candidate = C_Client__PanelBase::FindBySteps(
            element, [&](C_Client__Element& from) { return step(from, TabFilter::Usable); },
            [](const C_Client__Element& next) { return !IsGrouped(&next); });
        // Nothing but radio buttons lies ahead. If the order starts again in the same group, there
        // is no other stop to go to.
        if (!candidate) {
            C_Client__Element* edge = start(TabFilter::Usable);
            if (IsGrouped(edge) && FirstOfRadioGroup(*edge) == FirstOfRadioGroup(element))
                return nullptr;
            candidate = start(TabFilter::TabStops);
        }
    } else {
        candidate = step(element, TabFilter::TabStops);
        if (!candidate)
            candidate = start(TabFilter::TabStops);
    }
    // One round at most, as the order in a drop-down list is a circle of its own.
    int32_t tries = mController.GetElements().GetCount();
    while (candidate && (!IsFocusCandidate(*candidate) || candidate->HasStyle(kNoTabStop))) {
        candidate = step(*candidate, TabFilter::TabStops);
        if (!candidate)
            candidate = start(TabFilter::TabStops);
        // With 3 elements, the third unsuccessful step gives up. Without the count, a form in
        // which no element can take the focus would keep this loop running.
        if (--tries <= 0)
            return nullptr;
    }
    if (!IsGrouped(candidate))
        return candidate;
    // A group is entered at its checked button, from either side: if R2 is checked in R1, R2, R3,
    // both Tab reaching R1 and Shift+Tab reaching R3 end at R2. If that one can't take the focus,
    // the button that was reached does.
    C_Client__Element* checked = FindCheckedRadio(*FirstOfRadioGroup(*candidate));
    return IsFocusCandidate(*checked) ? checked : candidate;
}

C_Client__Element* C_Client__Form::NextTabStop(C_Client__Element& element)
{
    return StepTabStop(element, true);
}
C_Client__Element* C_Client__Form::PreviousTabStop(C_Client__Element& element)
{
    return StepTabStop(element, false);
}

// --- Shortcuts ------------------------------------------------------------------------------------------------------

void C_Client__Form::AddShortcut(int32_t keyCode, int32_t elementId)
{
    // There is one list for each key code, so several elements can share a key.
    C__ShortcutList* list = FindShortcutList(keyCode);
    if (!list)
        list = mShortcuts.InsertSorted(new C__ShortcutList(keyCode));
    list->Add(elementId);
}

void C_Client__Form::RemoveElementFromShortcuts(const C_Client__Element& element)
{
    for (C__ShortcutList* list : mShortcuts)
        list->Remove(element.GetId());
}

bool C_Client__Form::IsShortcut(char16_t typed) const
{
    // Letters are looked up in upper case, so a typed "a" finds the shortcut "A". A list for any
    // character or any key matches whatever was typed.
    return FindShortcutList(ToUpperW(typed)) || FindShortcutList(kAnyCharacter) || FindShortcutList(kAnyKey);
}

// --- Layout ---------------------------------------------------------------------------------------------------------

void C_Client__Form::InvalidateLayoutFrom(C_Client__Element* element)
{
    mbLayoutPending = true;
    // A change in a single element is noted by itself, which lets SetPendingGeometry try to lay
    // out just the changes. Without an element, or for the form itself, the whole layout is due.
    if (element && element != this)
        NoteLayoutChange(*this, *element);
    else
        BeginWholeLayout(*this);
    // `below` is the id of the element the walk has just come from, by which a table knows the
    // cell to measure again. It is -1 in the first round, as the changed element is not its own
    // cell. The `continue` below still updates it.
    for (int32_t below = -1; element; below = element->GetId(), element = element->GetParentElement()) {
        C_Client__PanelBase* const panel = element->AsPanel();
        if (!panel)
            continue;
        panel->OnLayoutInvalidated();
        if (I_CellHost* table = below >= 0 ? panel->GetCellHost() : nullptr)
            table->RemeasureHostCell(below);
    }
}

bool C_Client__Form::IsTablePositionKept()
{
    return isTablePositionKept;
}

void C_Client__Form::SetPendingGeometry(bool keepTablePosition)
{
    // Cleared before the layout begins, so that a change reported during the layout sets it again
    // and isn't lost.
    const bool isPending = std::exchange(mbLayoutPending, false);
    // The short way, taken for noted changes if they can be laid out by themselves. A call without
    // pending changes, or one that keeps the table position, lays out the whole form.
    if (isPending && !keepTablePosition && LayOutChanges(*this))
        return;
    isTablePositionKept = keepTablePosition;
    BeginWholeLayout(*this);
    if (mRootPanel) {
        constexpr int kMostPasses = 3;
        TakeNewContentSize();
        // The first pass is unconditional; the second and third run only if the pass before has
        // led to a new content size. The limit ends a layout whose size would change back and
        // forth. The call before the loop takes what was already waiting, so that it doesn't count
        // as a result of the first pass.
        for (int pass = 0; pass == 0 || (pass < kMostPasses && TakeNewContentSize()); ++pass)
            mRootPanel->RecalcFormGeometry();
        EndWholeLayout(*this);
    }
    // Reset at once, or later layouts of other forms in this thread would keep their table
    // positions too.
    isTablePositionKept = false;
}

bool C_Client__Form::RootHasContentEdge(Axis axis) const
{
    return mRootPanel && mRootPanel->GetAnchoring() && mRootPanel->GetAnchoring()->HasContentEdge(axis);
}

uint16_t C_Client__Form::TakeControlId()
{
    // After 0x3FFF comes 0x3000 again, so a number repeats after 4096 calls.
    mLastControlId = mLastControlId >= kLastControlId ? kFirstControlId : mLastControlId + 1;
    return static_cast<uint16_t>(mLastControlId);
}

// --- Places ---------------------------------------------------------------------------------------------------------

void C_Client__Form::SetResizablePanel(C_Client__Element& panel, bool resizable)
{
    // Removed first in either case, so that a panel set twice is in the list just once.
    mResizablePanels.Remove(&panel);
    if (resizable)
        mResizablePanels.Add(&panel);
}

C_Client__Element* C_Client__Form::FindElementAtBorder(const POINT& point) const
{
    const HWND under = WindowFromPoint(point);
    C_Client__Element* first = nullptr;
    for (C_Client__Element* panel : mResizablePanels) {
        if (!IsWindowVisible(panel->GetHwnd()))
            continue;
        RECT rect;
        platform::GetWindowRect(panel->GetHwnd(), &rect);
        // The handle lies outside the panel: with lengths of 14 and a panel whose corner is at
        // (100, 200), it covers 86 to 99 across and 186 to 199 down.
        const RECT handle{rect.left - kDragHandle, rect.top - kDragHandle, rect.left, rect.top};
        RECT inside = rect;
        InflateRect(&inside, -kDragBorder, -kDragBorder);
        // A hit is either in the handle or in the frame between the panel's edge and the rectangle
        // shrunk by kDragBorder.
        if (!PtInRect(&handle, point) && (!PtInRect(&rect, point) || PtInRect(&inside, point)))
            continue;
        // Where panels overlap or touch, the one whose window is really under the mouse wins. Over
        // a handle that is usually another window, so the first panel hit is kept as the answer
        // for that case.
        if (under == panel->GetHwnd() || IsChild(panel->GetHwnd(), under))
            return panel;
        if (!first)
            first = panel;
    }
    return first;
}

C_Client__Element* C_Client__Form::ElementFromPoint(const POINT& point)
{
    return mRootPanel ? mRootPanel->ElementFromPoint(point) : nullptr;
}

// Adds an element before its children, and looks into panels that don't match themselves, so the
// list is in the order of the tree.
template <class Matches>
static void CollectElements(C_Client__Element* top, const Matches& matches, T_PtrArray<C_Client__Element>& list)
{
    if (!top)
        return;
    if (matches(*top))
        list.Add(top);
    if (const C_Client__PanelBase* panel = top->AsPanel()) {
        for (C_Client__Element* child : panel->GetChildren())
            CollectElements(child, matches, list);
    }
}

void C_Client__Form::CollectByName(const C_StringA& name, T_PtrArray<C_Client__Element>& list) const
{
    const auto matches = [&name](const C_Client__Element& element) { return element.GetNameA() == name; };
    CollectElements(mRootPanel, matches, list);
}

void C_Client__Form::CollectByTag(int32_t tag, T_PtrArray<C_Client__Element>& list) const
{
    constexpr int32_t kHiddenTag = -704; // never found by its tag
    const auto matches = [tag](const C_Client__Element& element) {
        // A search for -1 finds other elements with that tag, but not the panels around them.
        const bool isContainerWithoutTag = tag == -1 && element.AsPanel();
        return element.GetTag() == tag && tag != kHiddenTag && !isContainerWithoutTag;
    };
    CollectElements(mRootPanel, matches, list);
}

void C_Client__Form::QueryFormInfo(C_Buffer& answer) const
{
    const CWnd* window = GetFormWindow();
    // Without a window the handle is null, and the answer begins with "INVALID".
    WriteFormInfo(window ? window->m_hWnd : 0, answer);
}

// Writes the state as text, the window's rectangle, the number of monitors and then a rectangle
// for each. The reader relies on this order.
void C_Client__Form::WriteFormInfo(HWND window, C_Buffer& answer)
{
    const auto writeRect = [&answer](const RECT& rect) {
        // The order is top, left, bottom, right, which differs from that of the members of RECT.
        for (const LONG value : {rect.top, rect.left, rect.bottom, rect.right})
            answer.WriteInt32(value);
    };
    constexpr RECT kNone{-1, -1, -1, -1};
    RECT rect = kNone;
    if (!IsWindow(window)) {
        answer.WriteStringA("INVALID");
    } else if (IsIconic(window)) {
        // The rectangle stays at -1 in all four values, as a minimized window has no useful place
        // on the screen.
        answer.WriteStringA("ICONIC");
    } else if (platform::GetWindowRect(window, &rect); IsZoomed(window)) {
        answer.WriteStringA("MAXIMIZED");
        // A maximized window reaches a little beyond its monitor. Its centre picks the monitor,
        // whose work area is sent instead: (-8, -8) to (1928, 1048) has its centre at (960, 520).
        rect = GetMonitorWorkAreaAt({(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2});
    } else {
        answer.WriteStringA("NORMAL");
    }
    writeRect(rect);
    const int32_t monitors = GetMonitorCount();
    answer.WriteInt32(monitors);
    for (int32_t i = 0; i < monitors; ++i)
        writeRect(GetMonitorRect(i));
}

} // namespace client
