// The loop in which the client waits for the server and carries out what it sends.
//
// The server sends something only when it has received an event. The client reads the package that answers the event
// command by command. It answers the questions among them at once, and the server continues with another package. A
// handler may show a window and process messages; no other event can be sent to the server meanwhile.

#include "control/command_tables.h"
#include "control/control_module.h"
#include "control/controller.h"

#include "base/process/message_box.h"
#include "base/process/post_message.h"
#include "comm/commands.h"
#include "comm/message_slice.h"
#include "diagnostics/log_tail.h"
#include "diagnostics/trace.h"
#include "forms/form.h"
#include "resources/texts/connection.h"

#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"
#include "platform/window/presses.h"
#include "platform/window/typed_ahead.h"

namespace client {

namespace {

// Why the loop ended early. The numbers are seen in the message-flow log, behind the loop's name.
enum EarlyEnd : int32_t {
    kNotConnected = 100,
    kWasBroken = 200,
    kAlreadyRuns = 300,
    kNoFrame = 400,
    kNothingCame = 500,
    kBrokeMeanwhile = 600,
    kFrameCloses = 700,
};

} // namespace

struct C_DeskFrontController::S_LoopState
{
    bool& uiChanged;
    bool& recordStep;
    bool showsTransfers; // in the status line

    void ReportTransfer(C_DeskFrontController& controller);

    C_Buffer package = {};
    int32_t received = 0;
    uint16_t lastCode = COM_NOTHING__;
    bool hadOrder = false;
    bool nothingReceived = false;
    bool endsExchange = false;
    bool sendsAgain = false;
    bool leaves = false; // a window is open that will answer the server later
    bool isAbandoned = false;
    C_Client__Form* newForm = nullptr;
};

// The answer to a heartbeat is not shown, since the user did not wait for it, unless it is more than an empty answer. A
// very slow reply is always shown.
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

// When nothing usable arrives, the connection is broken.
bool C_DeskFrontController::ReceiveNext(S_LoopState& state, bool* isAbandoned)
{
    state.received = ReceivePackage(state.package, isAbandoned);
    mUnansweredClose = 0;
    if (state.received == 0)
        SetFeState(kBroken);
    return state.received != 0;
}

// Returns why the loop ends early; 0: it goes on.
int32_t C_DeskFrontController::ReceiveForLoop(S_LoopState& state)
{
    if (!ReceiveNext(state, &state.isAbandoned))
        return kNothingCame;
    ++mCommandCount;
    state.ReportTransfer(*this);
    if (GetFeState() == kBroken)
        return kBrokeMeanwhile;
    return GetMainFrame()->IsClosing() ? kFrameCloses : 0;
}

bool C_DeskFrontController::WaitForAndHandleServerCommand(bool waitForNotOOB, bool& uiChanged, bool& recordStep,
                                                          bool showWaitStatus)
{
    S_TraceScope trace("C_DeskFrontController::WaitForAndHandleServerCommand");
    uiChanged = false;
    S_SendRules& rules = GetRules();
    const I_MainFrame* frame = GetMainFrame();
    // After the server has closed the session, it answers nothing more, not even what the user chose in an open menu.
    trace.exitCode = !IsConnected() || mbCOMCloseReceived                  ? kNotConnected
                     : GetFeState() == kBroken                             ? kWasBroken
                     : rules.mPhase == SendPhase::Handling                 ? kAlreadyRuns
                     : !frame || !frame->HasWindow() || frame->IsClosing() ? kNoFrame
                                                                           : 0;
    if (trace.exitCode)
        return false;
    // This loop may run inside an exchange that is not over yet. Then what is around it goes on as before.
    const SendPhase around = std::exchange(rules.mPhase, SendPhase::Handling);
    if (showWaitStatus && IsWindowVisible(frame->GetWindow()))
        GetMainFrame()->SetStatusText(texts::kWaitingForData.ForThread());
    S_LoopState state{uiChanged, recordStep, showWaitStatus};
    state.endsExchange = around != SendPhase::Held;

    do {
        trace.exitCode = ReceiveForLoop(state);
        if (trace.exitCode || state.isAbandoned)
            break;
        RunRecords(state);
    } while (state.received != 0 && !state.leaves && waitForNotOOB && !state.hadOrder);

    rules.mPhase = state.endsExchange || state.leaves ? SendPhase::Free : around;
    if (trace.exitCode || state.leaves)
        return false;
    if (!state.nothingReceived && state.hadOrder)
        ArmCommTimes();
    if (state.received == 0 && !state.sendsAgain)
        mProcessCalls.OnServerSilent(state.lastCode);
    else if (!state.sendsAgain && rules.MayWrite())
        mProcessCalls.OnExchangeEnds();
    return state.sendsAgain;
}

// Carries out the commands of the package, and of those packages that follow the answers to questions.
void C_DeskFrontController::RunRecords(S_LoopState& state)
{
    uint16_t code;
    while (state.received != 0 && !state.leaves && state.package.ReadUInt16(code))
        RunCommand(state, code);
    // Only the last new form still needs a layout; the others are covered by it.
    if (state.newForm && FindForm(state.newForm->GetId()) == state.newForm)
        state.newForm->InvalidateLayoutFrom(nullptr);
    state.newForm = nullptr;
}

void C_DeskFrontController::RunCommand(S_LoopState& state, uint16_t code)
{
    NoteCommand(code);
    state.lastCode = code;
    if (code != COM_NOTHING__ && g_MessageFlowLog.IsOn())
        if (const auto log = g_MessageFlowLog.Get())
            log->DumpVariable("command", "const char *", GetComCommandName(code).GetText());
    ++mCommandCount;
    const S_CommandEntry& entry = FindCommandOrSubstitute(code);
    const bool isRequest = entry.kind == S_CommandEntry::kRequest;
    const int32_t answerId = isRequest ? state.package.ReadInt32Or(-1) : -1;
    if (isRequest) {
        MarkCommTime();
        ++GetRules().mOpenQuestions;
    }
    C_ServerCommand command(*this, state.package, code, answerId);
    if (isRequest)
        RunQuestion(entry, command);
    else
        entry.handle(command);

    state.uiChanged |= (entry.flags & S_CommandEntry::kChangesUi) != 0;
    state.recordStep |= (entry.flags & S_CommandEntry::kCompletesStep) != 0;
    state.sendsAgain |= command.mbSendsAgain;
    state.nothingReceived |= command.mbNothingReceived;
    if (command.mNewForm) {
        state.newForm = command.mNewForm;
        const CWnd* window = state.newForm->GetFormWindow();
        if (window && !GetRules().mbIsAwaited) // what the user types is for another form
            platform::NoteQuestion(window->m_hWnd);
    }
    if (entry.kind == S_CommandEntry::kOrder) {
        state.hadOrder = true;
        state.endsExchange |= !(entry.flags & S_CommandEntry::kNested);
    }
    if (!isRequest)
        return;
    if (command.IsLater()) {
        state.leaves = true;
        if (!mProcessCalls.IsOccupied())
            mProcessCalls.OnUserAsked();
        return;
    }
    if (entry.flags & S_CommandEntry::kChangesUi)
        OnAnswerShown(); // the user sees what the command has changed
    // The server has got its answer and continues with another package.
    if (ReceiveNext(state, nullptr) && state.showsTransfers)
        ReportTransferTime(state.received);
}

// --- While the server thinks ----------------------------------------------------------------------------------------

namespace {

constexpr uint32_t kNoticedWait = 5000;

void Dispatch(const MSG& message)
{
    TranslateMessage(&message);
    DispatchMessage(&message);
}

bool IsIn(UINT message, UINT first, UINT last)
{
    return message >= first && message <= last;
}

bool IsOnFrame(const MSG& message, int part)
{
    return platform::SendMessage(message.hwnd, WM_NCHITTEST, 0, MAKELPARAM(message.pt.x, message.pt.y)) == part;
}

// Lets the user move windows during any wait. All other input stays in the queue.
void PumpCaptions()
{
    const auto peek = [](MSG& message, UINT remove) {
        return PeekMessage(&message, 0, WM_NCMOUSEMOVE, WM_NCXBUTTONDBLCLK, remove);
    };
    MSG message;
    while (peek(message, PM_NOREMOVE) && IsOnFrame(message, HTCAPTION) && peek(message, PM_REMOVE))
        Dispatch(message);
}

} // namespace

void C_DeskFrontController::OnFrameTick()
{
    if (!IsWaiting() && !platform::IsDroppingInput())
        mWaitTip.Hide();
    mProcessCalls.OnFrameTick();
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
    // While the server is only slow, the user wanted to close one form, and would lose the others.
    const UINT care = GetMainFrame()->IsOffline() ? 0 : MB_DEFBUTTON2 | MB_UNASKED;
    if (ShowMessage(form, texts::kEndWithoutServer.ForThread(), texts::kProgramName.ForThread(),
                    MB_YESNO | MB_CLOSEMEANSNO | MB_ICONQUESTION | care) == IDYES)
        PostMessageIfWindow(
            CQuarnDeskFrontApp::IsGuest() ? GetControlWindow() : GetAncestor(GetControlWindow(), GA_ROOT), WM_CLOSE);
}

bool C_DeskFrontController::ContinueWaiting(long, uint32_t)
{
    OnWaitTick(false);
    mProcessCalls.ProcessMPFEvents();
    if (mProcessCalls.IsCloseOverdue())
        return false;
    PumpCaptions();
    const uint32_t elapsed = GetWaitElapsed();
    if (elapsed < platform::kInputPatience) {
        DeliverLetThroughClicks();
        GetMainFrame()->RepaintRegisteredWindows();
        PumpPaint();
    } else {
        ShowWait();
        const bool isLost = PumpInLongWait();
        if (elapsed >= kNoticedWait || isLost || mWaitTip.IsShown())
            mWaitTip.Show(mWork.IsEmpty() ? texts::kNoAnswerYet.ForThread() : mWork);
    }
    if (elapsed >= kNoticedWait && mUnansweredClose)
        OfferToEnd(std::exchange(mUnansweredClose, 0));
    return !GetMainFrame()->IsClosing(); // the user may have closed the window
}

// Drops keys and clicks, because no new work may start before the server has answered. The user can still move windows,
// use buttons that work while the client is busy, and release a mouse button that he held down before. Returns whether
// anything was dropped.
bool C_DeskFrontController::PumpInLongWait()
{
    using platform::Fate;
    bool isLost = false;
    const auto judge = [&](const MSG& message) {
        if (message.message == WM_CLOSE) {
            if (GetWaitElapsed() < kNoticedWait)
                return Fate::Waits;
            mUnansweredClose = message.hwnd;
            return Fate::Dropped;
        }
        if (mDragDrop.IsRequesting()) // the drag needs the release of the button
            return Fate::Waits;
        const bool counts =
            IsIn(message.message, WM_NCMOUSEMOVE, WM_NCXBUTTONDBLCLK)
                ? IsOnFrame(message, HTCAPTION)
                : IsIn(message.message, WM_MOUSEFIRST, WM_MOUSELAST) && IsLetThroughWindow(message.hwnd);
        if (!counts && !GetRules().mbIsAwaited) // the user did not cause this wait, so his input is kept
            return Fate::Waits;
        isLost |= !counts && (message.message == WM_KEYDOWN || platform::IsPress(message.message));
        return counts ? Fate::Counts : Fate::Dropped;
    };
    PumpSlice([&](MSG& message) { return platform::TakeInWait(message, judge); }, Dispatch);
    return isLost;
}

bool C_DeskFrontController::ContinueWorking(const C_StringU& text)
{
    mWork = text;
    const bool isWanted = ContinueWaiting(FD_READ, 0) && !HasServerLeft();
    mWork.Clear();
    return isWanted;
}

} // namespace client
