#include "control/controller.h"

#include "control/test_recording.h"

#include "control/chat_messages.h"
#include "control/client_work.h"
#include "control/error_dialog.h"

#include "comm/web_chat.h"
#include "forms/containers/hover_form.h"
#include "forms/containers/panel_effect.h"
#include "forms/containers/splitter.h"
#include "forms/context_menu.h"
#include "forms/form.h"
#include "forms/position_report.h"
#include "forms/windows/form_record.h"
#include "forms/windows/frame_form.h"

#include "base/process/input_state.h"
#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "base/records/client_event_records.h"
#include "comm/commands.h"
#include "comm/start_parameters.h"
#include "graphics/gdi/gdi_image.h"
#include "resources/pictures.h"
#include "resources/texts/connection.h"

#include "platform/draw/bitmap.h"
#include "platform/print/printers.h"
#include "platform/system/clock.h"
#include "platform/system/machine.h"
#include "platform/window/arrow.h"

namespace client {

C_DeskFrontController::C_DeskFrontController(I_MainFrame* frame, HWND parentWindow)
    : C_Client__Communicator(frame)
    , C_Client__Controller(static_cast<C_Connection&>(*this))
    , mLastKeyTime(GetTickCount())
{
    SetLibId(std::max(frame->GetMpfProcess(), 0));
    SetParentWindow(parentWindow);
    SetLastInputTime(GetTickCount());
    if (GetMPFId() == 0)
        SetDefaultStateColours();
    SetClientMenuPalette();
    SetPrintWait([this] {
        return [work = std::make_shared<C_ClientWork>(*this)](DWORD) {
            return work->Continue(texts::kNoPrinterAnswerYet.ForThread());
        };
    });
}

C_DeskFrontController::~C_DeskFrontController()
{
    SetPrintWait({});
    EndWebChats(this);
    if (GetMPFId() == 0) {
        platform::ReplaceArrow(0);
        GetGraphicTable().LimitCacheSize();
    }
    CloseWindows();
    // Elements are left when their windows stood in one of another thread that has just ended. They need their forms.
    while (!GetElements().IsEmpty()) {
        C_Client__Element* element = GetElements().GetLast();
        delete element;
        if (GetElements().GetLast() == element)
            break;
    }
    DeleteAllLeftForms();
}

bool C_DeskFrontController::IsRecorderBusy() const
{
    const C_QTDRecorder* recorder = C_TestRecording::Of(*this);
    return recorder && recorder->IsCompleting();
}

bool C_DeskFrontController::RecordStartFailure(const C_StringU& text)
{
    C_QTDRecorder* recorder = C_TestRecording::Of(*this);
    return recorder && recorder->NoteStartFailure(text);
}

void C_DeskFrontController::ReportStartFailures()
{
    if (C_QTDRecorder* recorder = C_TestRecording::Of(*this))
        recorder->ReportConnectFailed();
}

void C_DeskFrontController::CloseWindows()
{
    GetOpenDialogs().CloseSpecialDialogs();
    while (!GetForms().IsEmpty()) {
        C_Client__Form* form = GetForms().GetLast();
        form->DestroyFormWindow();
        if (GetForms().GetLast() == form)
            C_Client__ElementFactory::UnregisterForm(form); // it had no window
    }
}

void C_DeskFrontController::OnHousekeepingTick(bool full)
{
    // A handler of a form may be waiting for the server further up the call stack, and need what is deleted here.
    if (full && !IsWaiting() && GetRules().mPhase != SendPhase::Handling) {
        DeleteLeftForms();
        GetGraphicTable().OnHousekeepingTick();
        ReturnFreedMemory();
        for (C_Client__Form* form : GetForms())
            form->ExecuteDelayedContentMove(); // the element that shows its content may exist by now
    }
    mTrafficReport.ReportWhenDue(*GetMainFrame(), {.received = GetBytesReceived(), .sent = GetBytesSent()});
    mObjects.SendQueuedNotifications();
    C_Feme_SubmaskeHoverSubmaske::TrackHoverSubForms(); // the mouse may have left the window
    C_GDIImageFactory::Get().ParkIdleImages();
    mDragDrop.SetDragElement(-1);
    DeliverChatMessages(*this);
}

bool C_DeskFrontController::Reconnect(bool& giveUp)
{
    const bool stands = C_Client__Communicator::Reconnect(giveUp);
    // The exchange that broke off may have left forms in the middle of an update.
    FlushUpdates();
    NotifyAll(true);
    return stands;
}

void C_DeskFrontController::ShowCaptionStrips(bool shown)
{
    for (C_Client__Form* form : GetForms()) {
        auto* frame = form->GetFormFlags() & kFrameless ? dynamic_cast<C_Fe_Maske*>(form) : nullptr;
        if (frame)
            frame->ShowCaptionStrip(shown);
    }
}

void C_DeskFrontController::ShowBusyBars()
{
    ShowCaptionStrips(true);
    mProcessCalls.OnWaitBegins();
}

void C_DeskFrontController::UpdateArrow()
{
    const bool isRecorded = C_TestRecording::Of(*this) && GetRecorderShare().mode == RecorderMode::Record;
    UINT arrow = 0;
    if (GetRules().mbIsOnBreakpoint)
        arrow = kDebuggerArrow;
    else if (isRecorded) // so that the user knows of the recording
        arrow = kRecordedArrow;
    else if (GetStartParameters().profile)
        arrow = kProfilingArrow;
    platform::ReplaceArrow(arrow ? LoadCursor(0, arrow) : 0);
}

void C_DeskFrontController::SetOnBreakpoint(bool onBreakpoint)
{
    C_Client__Communicator::SetOnBreakpoint(onBreakpoint);
    UpdateArrow();
    for (C_Client__Form* form : GetForms()) {
        if (auto* frame = dynamic_cast<C_Fe_Maske*>(form))
            frame->SetBreakpointOverlay(onBreakpoint, GetSettings().debuggerBlinkDelay);
    }
}

void C_DeskFrontController::RedrawAllForms()
{
    for (C_Client__Form* form : GetForms())
        form->RedrawFrame(true);
}

// --- The end of an exchange -----------------------------------------------------------------------------------------

void C_DeskFrontController::WaitWithMessagePump(bool uiChanged, bool recordStep)
{
    ShowCaptionStrips(false);
    const bool laysOut = uiChanged || HasWindowOperations();
    RunPendingElementWork(uiChanged);
    C_Client__ContextMenu::SkipUnanswered();
    LayoutMarkedForms(); // what the user typed may need more room, too
    if (laysOut) {
        mPendingView.Apply(*this);
        FlushUpdates();
    }
    C_Client__PanelEffect::StartAll();
    NotifyAll(false);
    if (uiChanged)
        EditWanted();
    MoveWithField(GetCurrentForm());
    RevealWanted();
    GetRules().mbIsAwaited = false;
    if (C_QTDRecorder* recorder = C_TestRecording::Of(*this)) {
        recorder->FlushDeferredEvents();
        if (recordStep && recorder->AwaitsStepEnd())
            recorder->CompleteRecordedStep();
    }
    mPendingView = {};
    mProcessCalls.OnWaitEnds();
}

void C_DeskFrontController::LayoutMarkedForms()
{
    for (int32_t i = 0; i < GetForms().GetCount(); ++i) {
        if (GetForms()[i]->IsLayoutPending())
            GetForms()[i]->SetPendingGeometry();
    }
}

// --- Events ---------------------------------------------------------------------------------------------------------

void C_DeskFrontController::OnServerTimer(int32_t id, const C_StringU& name, const S_TimerMemory& memory)
{
    if (IsReplaying())
        return; // the recorder replays the expiry that was recorded
    constexpr int32_t kRetry = 100;
    C_StringU timerName = name;
    const auto later = [&](int32_t period, const char16_t* reason, auto... values) {
        C_StringU text;
        text.Format(reason, values...);
        GetMainFrame()->SetServerTimer(std::max(period, kRetry), id, timerName,
                                       {.reason = text,
                                        .firstStart = memory.firstStart,
                                        .retries = memory.retries + 1,
                                        .repeats = memory.repeats});
    };
    if (!AreBuffersEmpty())
        return later(kRetry, u"!GetIsComBufferEmpty ()");
    if (GetFeState() != kConnected)
        return later(kRetry, u"CCC_GetFeState () != eOK, CCC_GetFeState () = %d", int{GetFeState()});
    if (IsDragDropPending() && GetInputState() & kLeftButtonDown && !(GetInputState() & kRightButtonDown))
        return later(kRetry, u"(GetDragElement () != -1) || (GetDropElement () != -1) %i, %i",
                     mDragDrop.GetDragElement(), mDragDrop.GetDropElement());
    mDragDrop.SetDragElement(-1);
    mDragDrop.SetDropElement(-1);
    // A user who is typing is not interrupted by timers.
    const int32_t delay = GetSettings().timerDelay;
    const auto sinceKey = static_cast<int32_t>(GetTickCount() - mLastKeyTime);
    if (delay && sinceKey < delay && GetFocusedElement() && GetFocusedElement()->Is(kTakesText)) {
        constexpr char16_t kDelayed[] = u"  (Delayed in order to SystemSet (\"TimerDelay\"))";
        if (timerName.GetView().find(kDelayed) == std::u16string_view::npos)
            timerName += kDelayed;
        return later(delay - sinceKey + kRetry, u"Editor-Delay: only %d [of %d] mSec after modification", sinceKey,
                     delay);
    }
    const S_SendRules& rules = GetRules();
    if (!SendTimerEvent(id, name, memory.repeats))
        later(kRetry, u"Could not acquire ComBuffer: reason DNS=%i, OOB=%i, BP=%i, CBL=%i, WFAHSC=%i",
              int{rules.mPhase >= SendPhase::Held}, int{rules.MustSendOOBAnswer()}, int{rules.mbIsOnBreakpoint}, 0,
              int{rules.mPhase == SendPhase::Handling});
}

bool C_DeskFrontController::SendTimerEvent(int32_t id, const C_StringU& name, int32_t data)
{
    const PassingScope passing(GetRules());
    C_Buffer* buffer = GetComBufferWhenFree();
    if (!buffer)
        return false;
    WriteFocusChanges(*buffer, COM_SetFocus_FromTimer);
    buffer->WriteInt32(0);
    buffer->WriteInt32(0);
    buffer->WriteInt16(COM_TimerExpired);
    buffer->WriteInt32(id);
    if (C_EventRecorder* recorder = GetRecorder())
        recorder->RecordTimer(id, data, name);
    return true;
}

void C_DeskFrontController::WriteFPCCacheData(C_Buffer& buffer)
{
    constexpr int32_t kEnd = -1;
    C_Buffer entries;
    S_PCE_FEKeystate(GetInputState(GetSkippedSends())).ReportIfChanged(mLastKeyStateHash, entries);
    EndClick();
    for (C_Client__Element* element : GetCachedValueHolders())
        element->ReportPositionSize(entries);
    if (entries.GetDataLength() == 0)
        return;
    buffer.WriteInt32(0);
    buffer.WriteInt32(0);
    buffer.WriteInt16(COM_UpdateFPCCacheData);
    buffer.WriteBytes(entries.GetData() + C_Buffer::kHeader, entries.GetDataLength() - int32_t{C_Buffer::kHeader});
    buffer.WriteInt32(kEnd);
}

} // namespace client
