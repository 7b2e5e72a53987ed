// The one place where the client waits for the server and carries out what it sends.
//
// The server speaks only when it is asked. Every exchange ends here: the package that answers an event is read command
// by command; questions among them are answered at once, and the server goes on with another package. A handler may
// show a window and pump messages; whoever wants to talk to the server meanwhile is turned away by the guard.

#include "control/command_tables.h"
#include "control/control_module.h"
#include "control/controller.h"
#include "control/impatience.h"

#include "base/process/post_message.h"
#include "base/process/voice.h"
#include "comm/commands.h"
#include "comm/message_slice.h"
#include "diagnostics/log_tail.h"
#include "diagnostics/trace.h"
#include "forms/form.h"
#include "forms/table_keys.h"
#include "forms/windows/form_tooltip.h"
#include "resources/texts/connection.h"

#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"

namespace client {

struct C_DeskFrontController::S_LoopState
{
    const bool waitsForOrder;
    bool& uiChanged;
    bool& recordStep;
    bool showsTransfers; // in the status line

    void ReportTransfer(C_DeskFrontController& controller);

    C_Buffer package = {};
    int32_t received = 0;
    uint16_t lastCode = COM_NOTHING__;
    bool hadOrder = false;
    bool nothingReceived = false;
    bool isOutermost = false;
    bool sendsAgain = false;
    bool leaves = false; // a window stands that will answer later
    bool isAbandoned = false;
    C_Client__Form* newForm = nullptr;
};

// Nobody waited for what a heartbeat brings; where that is more than an empty answer, it is told all the same.
void C_DeskFrontController::S_LoopState::ReportTransfer(C_DeskFrontController& controller)
{
    constexpr uint32_t kVerySlow = 10'000;
    constexpr int32_t kEmptyAnswer = 10;
    const bool wasSlow = controller.GetLastReplyTime() > kVerySlow;
    const UiText* const cause = wasSlow                                      ? &texts::kVerySlowReply
                                : !showsTransfers && received > kEmptyAnswer ? &texts::kByHeartbeat
                                                                             : nullptr;
    if (cause)
        controller.GetMainFrame()->SetStatusText(cause->ForThread());
    showsTransfers |= cause != nullptr;
    if (showsTransfers)
        controller.ReportTransferTime(received);
}

// Where nothing usable comes, both sides have lost each other.
bool C_DeskFrontController::ReceiveNext(S_LoopState& state, bool* isAbandoned)
{
    state.package = C_Buffer();
    state.received = ReceivePackage(state.package, isAbandoned);
    HideSilence();
    if (AreBuffersEmpty())
        mUnansweredClose = 0; // else the wish still waits to be sent
    if (state.received == 0)
        SetFeState(kBroken);
    return state.received != 0;
}

// Answers 0, or why the wait is over: the code with which the loop's trace ends.
int32_t C_DeskFrontController::ReceiveForLoop(S_LoopState& state)
{
    if (!ReceiveNext(state, &state.isAbandoned))
        return 500;
    ++mCommandCount;
    state.ReportTransfer(*this);
    return GetFeState() == kBroken ? 600 : GetMainFrame()->IsClosing() ? 700 : 0;
}

bool C_DeskFrontController::WaitForAndHandleServerCommand(bool waitForNotOOB, bool& uiChanged, bool& recordStep,
                                                          bool showWaitStatus)
{
    S_TraceScope trace("C_DeskFrontController::WaitForAndHandleServerCommand");
    uiChanged = false;
    S_SendRules& rules = GetRules();
    const I_MainFrame* frame = GetMainFrame();
    trace.exitCode = !IsTransportOpen()                                    ? 100
                     : GetFeState() == kBroken                             ? 200
                     : rules.mbInWaitForAndHandleServerCommand             ? 300
                     : !frame || !frame->HasWindow() || frame->IsClosing() ? 400
                                                                           : 0;
    if (trace.exitCode)
        return false;
    rules.mbInWaitForAndHandleServerCommand = true;
    if (showWaitStatus && IsWindowVisible(frame->GetWindow()))
        GetMainFrame()->SetStatusText(texts::kWaitingForData.ForThread());
    S_LoopState state{waitForNotOOB, uiChanged, recordStep, showWaitStatus};
    state.isOutermost = !std::exchange(rules.mbDoNotSendComBuffer, true);

    do {
        trace.exitCode = ReceiveForLoop(state);
        if (trace.exitCode) {
            rules.mbInWaitForAndHandleServerCommand = false;
            return false;
        }
        if (state.isAbandoned)
            break;
        {
            const platform::SurpriseScope surprise;
            if (!mTyping.isLedElsewhere)
                NoteTypedPlace(); // the person may have gone to another window meanwhile
            mPressedRows.Note();
            RunRecords(state);
            mTyping.isLedElsewhere = mTyping.place != GetTypedPlace();
        }
        if (state.leaves) {
            rules.mbDoNotSendComBuffer = rules.mbInWaitForAndHandleServerCommand = false;
            return false;
        }
    } while (state.received != 0 && waitForNotOOB && !state.hadOrder);

    if (!state.nothingReceived && state.hadOrder)
        ArmCommTimes();
    if (state.isOutermost)
        rules.mbDoNotSendComBuffer = false;
    rules.mbInWaitForAndHandleServerCommand = false;
    if (state.received == 0 && !state.sendsAgain)
        mProcessCalls.OnServerSilent(state.lastCode);
    else if (!state.sendsAgain && !rules.IsBlocked())
        mProcessCalls.OnExchangeEnds();
    return state.sendsAgain;
}

// Until the package is used up, those that follow answers included.
void C_DeskFrontController::RunRecords(S_LoopState& state)
{
    uint16_t code;
    while (state.received != 0 && !state.leaves && state.package.ReadUInt16(code))
        RunCommand(state, code);
    // Only the last new form still has to be laid out; the others were covered by it.
    if (state.newForm && FindForm(state.newForm->GetId()) == state.newForm)
        state.newForm->InvalidateLayoutFrom(nullptr);
    state.newForm = nullptr;
}

const S_CommandEntry* FindCommandOrExcuse(uint16_t code)
{
    using E = S_CommandEntry;
    if (const E* entry = FindCommand(code))
        return entry;
    static constexpr E kQuestion{COM_NOTHING__, COM_NOTHING__, E::kRequest, E::kNone,
                                 [](C_ServerCommand& command) { command.Answer(C_Buffer()); }};
    // It ends the exchange: the server may have nothing more to say, and a client that waited would wait for ever.
    static constexpr E kOrder{COM_NOTHING__, COM_NOTHING__, E::kOrder, E::kNone,
                              [](C_ServerCommand& command) { command.reader.NextRecord(); }};
    const std::string name = GetComCommandName(code).GetText();
    LogProtocolFault("Nobody carries out command " + std::to_string(code) + " (" + name + ").");
    return name.starts_with("COM_OOB_") ? &kQuestion : &kOrder;
}

void C_DeskFrontController::RunQuestion(const S_CommandEntry& entry, C_ServerCommand& command)
{
    const int32_t open = GetRules().mOpenQuestions;
    entry.handle(command);
    if (command.IsLater() || GetRules().mOpenQuestions < open)
        return;
    LogProtocolFault("Command " + std::to_string(command.code) + " was left without an answer");
    command.Answer(C_Buffer());
}

void C_DeskFrontController::RunCommand(S_LoopState& state, uint16_t code)
{
    NoteCommand(code);
    state.lastCode = code;
    if (code != COM_NOTHING__ && g_MessageFlowLog.IsOn())
        if (const auto log = g_MessageFlowLog.Get())
            log->DumpVariable("command", "const char *", GetComCommandName(code).GetText());
    ++mCommandCount;
    const S_CommandEntry* const entry = FindCommandOrExcuse(code);
    const bool isRequest = entry->kind == S_CommandEntry::kRequest;
    const int32_t answerId = isRequest ? state.package.ReadInt32Or(-1) : -1;
    if (isRequest) {
        MarkCommTime();
        ++GetRules().mOpenQuestions;
    }
    C_ServerCommand command(*this, state.package, code, answerId);
    if (isRequest)
        RunQuestion(*entry, command);
    else
        entry->handle(command);

    state.uiChanged |= command.HasUiChanged() || entry->flags & S_CommandEntry::kChangesUi;
    state.recordStep |= (entry->flags & S_CommandEntry::kCompletesStep) != 0;
    state.sendsAgain |= command.mbSendsAgain;
    state.nothingReceived |= command.mbNothingReceived;
    if (command.mNewForm)
        state.newForm = command.mNewForm;
    if (entry->kind == S_CommandEntry::kOrder) {
        state.hadOrder = true;
        state.isOutermost |= !(entry->flags & S_CommandEntry::kNested);
    }
    if (!isRequest)
        return;
    if (command.IsLater()) {
        state.leaves = true;
        if (!mProcessCalls.IsOccupied())
            mProcessCalls.OnPersonAsked();
        return;
    }
    // The server goes on where it asked.
    if (ReceiveNext(state, nullptr) && state.showsTransfers)
        ReportTransferTime(state.received);
}

// --- While the server thinks ----------------------------------------------------------------------------------------

namespace {

constexpr uint32_t kSilence = 5000;

void Dispatch(MSG& message)
{
    TranslateMessage(&message);
    DispatchMessage(&message);
}

bool IsOnCaption(const MSG& message)
{
    const LRESULT hit = platform::SendMessage(message.hwnd, WM_NCHITTEST, 0, MAKELPARAM(message.pt.x, message.pt.y));
    return hit == HTCAPTION || hit == HTMINBUTTON || hit == HTCLOSE;
}

// Windows may be moved, put aside and closed, whatever happens. What is pressed elsewhere on a frame waits, as on a
// scroll bar, and so do the releases.
void PumpCaptions()
{
    const DWORD start = GetTickCount();
    for (const auto& [first, last] :
         {std::pair{WM_NCMOUSEMOVE, WM_NCLBUTTONDOWN}, {WM_NCLBUTTONDBLCLK, WM_NCLBUTTONDBLCLK}}) {
        MSG message;
        while (GetTickCount() - start <= DWORD{kMessageSlice} && PeekMessage(&message, 0, first, last, PM_NOREMOVE)) {
            const bool isOnCaption = IsOnCaption(message);
            if (!isOnCaption && message.message != WM_NCMOUSEMOVE)
                break;
            if (PeekMessage(&message, 0, first, last, PM_REMOVE) && isOnCaption)
                Dispatch(message);
        }
    }
}

} // namespace

// Who has no answer for so long wants to know whether it is his machine. The text may change while it stands there.
void C_DeskFrontController::TellOfSilence()
{
    constexpr int32_t kMargin = 20;
    C_Client__Form* form = GetCurrentForm();
    const C_StringU text = mWork.IsEmpty() ? texts::kNoAnswerYet.ForThread() : mWork;
    if ((mFormOfSilence != -1 && text == mTextOfSilence) || GetMainFrame()->GetBreakdownDialog() || !form ||
        !form->GetFormWindow() || !form->GetToolTip())
        return;
    mFormOfSilence = form->GetId();
    mTextOfSilence = text;
    RECT place;
    platform::GetWindowRect(form->GetFormWindow()->m_hWnd, &place);
    form->GetToolTip()->ShowTipAt(text, {place.left + kMargin, place.top + kMargin}, true);
}

void C_DeskFrontController::HideSilence()
{
    if (C_Client__Form* form = FindForm(std::exchange(mFormOfSilence, -1)))
        form->GetToolTip()->Hide();
}

void C_DeskFrontController::OnCloseWish(HWND form)
{
    if (GetMainFrame()->IsOffline())
        OfferToEnd(form);
    else
        mUnansweredClose = form;
}

void C_DeskFrontController::OfferToEnd(HWND form)
{
    if (ShowMessage(form, texts::kEndWithoutServer.ForThread(), texts::kProgramName.ForThread(),
                    MB_YESNO | MB_CLOSEMEANSNO | MB_ICONQUESTION) == IDYES)
        PostMessageIfWindow(CQuarnDeskFrontApp::IsGuest() ? mControlWindow : GetAncestor(mControlWindow, GA_ROOT),
                            WM_CLOSE);
}

bool C_DeskFrontController::ContinueWaiting(long, uint32_t)
{
    OnWaitTick(false);
    mProcessCalls.ProcessMPFEvents();
    if (mProcessCalls.IsCloseOverdue())
        return false;
    DeliverLetThroughClicks();
    platform::FreePointer();
    if (!IsCursorFree())
        platform::SetBusy(true);
    if (GetWaitElapsed() < kPatience || mDragDepth > 0) {
        // What the user does now waits for the answer. A drag must see where he lets go.
        GetMainFrame()->RepaintRegisteredWindows();
        PumpPaint();
        PumpCaptions();
        return !GetMainFrame()->IsClosing();
    }
    constexpr int32_t kImprecise = 50; // the clock goes on between two looks
    const uint32_t start = GetTickCount() - GetWaitElapsed();
    if (std::abs(static_cast<int32_t>(start - mLongWait.start)) > kImprecise) {
        mLongWait.start = start;
        mLongWait.isCaused = GetRules().mbIsAwaited && !IsCursorFree(); // that of a heartbeat does not even show
    }
    ShowWait();
    if (GetWaitElapsed() >= kSilence) {
        TellOfSilence();
        if (const HWND form = std::exchange(mUnansweredClose, HWND{0}))
            OfferToEnd(form);
    }
    if (mLongWait.isCaused)
        DropImpatientInput();
    PumpCaptions();
    PumpSlice(0, 0, WM_NCMOUSEMOVE - 1, Dispatch);
    PumpSlice(0, WM_NCXBUTTONDBLCLK + 1, WM_KEYFIRST - 1, Dispatch);
    PumpSlice(0, WM_KEYLAST + 1, WM_MOUSEFIRST - 1, [](MSG& message) {
        // What goes on while a button is held stands still: the release may have come already.
        if (message.message != WM_TIMER || !message.hwnd || message.hwnd != platform::GetCapture())
            Dispatch(message);
    });
    PumpSlice(0, WM_MOUSELAST + 1, UINT_MAX, Dispatch);
    return !GetMainFrame()->IsClosing(); // the user may have closed the window
}

void C_DeskFrontController::DropImpatientInput()
{
    C_Impatience impatience;
    platform::LoseAhead(mLongWait.start + kPatience, [&](const platform::DeedAhead& deed) {
        return !IsLetThroughWindow(deed.pressed) && impatience.IsInVain(deed);
    });
}

// --- What was typed meanwhile ---------------------------------------------------------------------------------------

// Whoever commands something goes on where it leads. Others go on from one field to the next.
void C_DeskFrontController::NoteDeed(const MSG& message)
{
    const bool isKey = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    const WPARAM key = isKey ? message.wParam : 0;
    if (key == VK_SHIFT || key == VK_CONTROL || key == VK_MENU)
        return;
    const bool isCommandKey = key == VK_RETURN || key == VK_ESCAPE || (key >= VK_F1 && key <= VK_F24) ||
                              message.message == WM_SYSKEYDOWN || platform::GetKeyState(VK_CONTROL) < 0;
    const C_Client__Element* const element = isKey ? nullptr : FindElementAround(message.hwnd);
    if (element && element->Is(kTakesText) && !element->IsInsideEnabled())
        platform::LoseUntilNoticed(); // it was for this field, which was locked meanwhile, and would go to another one
    mTyping.isCommanding = key != VK_TAB && (isCommandKey || !TakesTyping(message.hwnd));
}

C_DeskFrontController::S_TypedPlace C_DeskFrontController::GetTypedPlace() const
{
    const C_Client__Element* element = FindElementAround(platform::GetFocus());
    return {platform::GetActiveWindow(), element ? element->GetForm()->GetId() : -1, element ? element->GetId() : -1,
            platform::CountMovesOfPerson()};
}

void C_DeskFrontController::NoteTypedPlace()
{
    mTyping.place = GetTypedPlace();
    mTyping.way.Note(mTyping.place.element);
    const auto* table = dynamic_cast<const I_TableKeys*>(FindElement(mTyping.place.element));
    mTyping.keys = table ? platform::GetTypedAhead() : std::vector<platform::TypedKey>();
    mTyping.cells = table ? table->FindTypedCells(mTyping.keys) : std::vector<int64_t>();
}

// The server may have sorted rows, or locked cells on the way: the first key that leads elsewhere now is lost, with all
// that was typed after it.
void C_DeskFrontController::SettleTypingInTable()
{
    const auto* table = dynamic_cast<const I_TableKeys*>(FindElement(mTyping.place.element));
    if (!table || mTyping.keys.empty())
        return;
    const std::vector<int64_t> cells = table->FindTypedCells(mTyping.keys);
    const auto place = static_cast<size_t>(std::ranges::mismatch(mTyping.cells, cells).in1 - mTyping.cells.begin());
    const bool isLed = place == 0 && mTyping.isCommanding; // by what he has commanded
    if (place < mTyping.cells.size() && !isLed)
        platform::LoseFrom(mTyping.keys[place == 0 ? 0 : place - 1]);
}

// The answer may have led the keyboard elsewhere, or locked a field on its way. What was typed for another place is
// lost then, or it would do what nobody meant.
void C_DeskFrontController::SettleTyping()
{
    mPressedRows.Settle();
    const S_TypedPlace former = mTyping.place;
    mTyping.way.Settle();
    platform::LoseAhead(GetTickCount(), [](const platform::DeedAhead& deed) {
        const C_Client__Element* const clicked = FindElementAround(deed.pressed);
        return clicked && !clicked->GetForm()->TakesInput(); // it waits for another one now
    });
    SettleTypingInTable();
    NoteTypedPlace();
    mTyping.isLedElsewhere = false;
    const bool isCommanding = std::exchange(mTyping.isCommanding, false);
    GetRules().mbIsAwaited = false;
    const bool isByPerson = !former.window || former.moves != mTyping.place.moves;
    // He is in the field again that he had left last in that window.
    const C_Client__Element* const formerElement = FindElement(former.element);
    const bool isBack =
        former.window == mTyping.place.window &&
        (former.element == -1 || (formerElement && platform::IsChild(formerElement->GetHwnd(), platform::GetFocus())));
    if (former == mTyping.place || isByPerson || isBack)
        return;
    const bool isSameForm = former.window == mTyping.place.window && former.form == mTyping.place.form;
    // A field that was locked leaves the keyboard where Tab goes on from it.
    const bool isLocked = isSameForm && formerElement && !formerElement->IsInsideEnabled();
    const bool takesTyping = TakesTyping(platform::GetFocus());
    if (isCommanding && (isSameForm || takesTyping))
        platform::GiveTypedAhead();
    else if (isCommanding || takesTyping)
        platform::LoseTypedAhead();
    else if (!isLocked)
        platform::LoseUntilNoticed(); // a letter may say yes to what nobody has read
}

bool C_DeskFrontController::ContinueWorking(const C_StringU& text)
{
    mWork = text;
    const bool isWanted = ContinueWaiting(FD_READ, 0) && !HasServerLeft();
    mWork.Clear();
    return isWanted;
}

} // namespace client
