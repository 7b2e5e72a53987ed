// One connection with everything that it owns: forms, elements, fonts, formats, graphics, and the loop that carries out
// what the server sends. It lives on the user-interface thread that connected.
#pragma once

#include "control/popup_menu.h"
#include "control/processes/process_calls.h"
#include "control/traffic_report.h"

#include "comm/communicator.h"
#include "embedding/activex_controller.h"
#include "forms/controller.h"
#include "forms/country_cache.h"
#include "forms/format_cache.h"
#include "forms/server_command.h"
#include "forms/user_tools.h"

#include "graphics/cache/graphic_cache.h"
#include "services/drag_exchange.h"
#include "services/drag_source.h"
#include "services/open_files.h"
#include "widgets/message_box.h"

namespace client {

// What the server last read from the clipboard.
struct S_ClipboardReadCache
{
    void ForgetTexts() { text = {}, wideText = {}, richText = {}; }

    C_StringA text;
    C_StringU wideText;
    C_StringA richText;
    C_StringA blobNames;
};

class C_Fe__ErrorDlg;
struct S_ServerError;

class C_DeskFrontController : public C_Client__Communicator,
                              public C_Client__Controller,
                              public C_ActivexController,
                              public I_DragExchange,
                              public I_UserTools,
                              private I_GrafikCacheOwner
{
public:
    C_DeskFrontController(I_MainFrame* frame, HWND parentWindow);
    ~C_DeskFrontController() override;

    // The window of the control, which the first form fills; 0 for a parallel process.
    HWND GetControlWindow() const { return mControlWindow; }
    void SetControlWindow(HWND window) { mControlWindow = window; }

    // --- The loop ---

    bool WaitForAndHandleServerCommand(bool waitForNotOOB, bool& uiChanged, bool& recordStep,
                                       bool showWaitStatus) override;
    void WaitWithMessagePump(bool uiChanged, bool recordStep) override;
    // Called again and again while the client waits for a package. False ends the wait.
    bool ContinueWaiting(long eventKind, uint32_t elapsedMilliseconds) override;
    // Called again and again while the client itself works for the server. When the work takes long, the user sees
    // `text`. False when the result is not wanted any more.
    bool ContinueWorking(const C_StringU& text);
    bool Reconnect(bool& giveUp) override;
    bool IsReplaying() const override { return IsRecorderReplaying(); }
    bool IsRecorderBusy() const override;
    bool RecordStartFailure(const C_StringU& text) override;
    void ReportStartFailures() override;
    // The user wants to close the window of a form. If the server does not answer, he is asked whether to end the
    // program.
    void OnCloseWish(HWND form);
    // Closes all forms, message boxes and error dialogs of the connection.
    void CloseWindows();

    // --- Dialogs ---

    // These return null for a record without content.
    C_Client__Form* CreateDialog(C_Buffer& reader);
    C_Client__Form* CreateDockableFrame(C_Buffer& reader);
    // A form whose content is shown in an element of another process.
    C_Client__Form* CreateMPFSubFormDialog(C_Buffer& reader);
    void UpdateDialog(C_Buffer& reader);
    void ReadElementList(C_Buffer& reader, C_Client__Form* form);
    int32_t GetCurrentDialogId() const override;
    int32_t ActivateCurrentDialog() override;
    void AddModalForm(int32_t formId) override;
    void RemoveModalForm(int32_t formId) override;
    void UpdateModalFadeOverlays() override;
    void ShowBusyBars() override
    {
        ShowCaptionStrips(true);
        mProcessCalls.OnWaitBegins();
    }
    void SetOnBreakpoint(bool onBreakpoint) override;
    void UpdateArrow(); // shows by the mouse pointer that a debugger, a recording or a profiler is active
    void UnregisterForm(C_Client__Form* form) override;
    void DisableFormInputExcept(int32_t formId);
    void ActivateFormWindow();
    void RestoreFormZOrder() override;
    void LayoutMarkedForms();

    // --- Questions to the user, answered later ---

    // False when the box cannot be shown; `answer` is never called then.
    bool ShowMessageBox(const C_Fe__MessageBox::S_Request& request, C_Fe__MessageBox::Answer answer);
    void AnswerMessageBox(int32_t value, int32_t answerId);
    bool ShowErrorDialog(const S_ServerError& error, const C_StringU& application, int32_t answerId);
    void AnswerErrorDialog(int32_t value, int32_t answerId);
    void ShowPopupMenu(C_Buffer& record, int32_t answerId);
    void AnswerPopupMenu(int32_t item, int32_t answerId);
    HWND GetSpecialDialog() const;         // the newest message box of the server, or its error dialog; 0 without one
    bool EndSpecialDialog(int32_t result); // as if the user had answered; false when nothing is open
    // Describes all forms and dialogs as XML, for test tools and for servers that ask for it.
    C_StringU BuildSessionXml(bool full, bool withInformation = false);
    bool IsPopupMenuOpen() const { return mPopupMenu.IsPopupMenuOpen(); }
    bool IsSpecialDialogShown() const override;
    bool IsDragDropPending() const override { return GetDragElement() != -1 || GetDropElement() != -1; }
    void BringSpecialDialogToTop();

    // --- Clipboard and drags ---

    S_ClipboardReadCache& GetClipboardReadCache() { return mClipboardReadCache; }

    C_Client__Communicator& GetCommunicator() override { return *this; }
    C_ServerClipboardData RequestServerClipboardData(const C_Buffer& record) override;
    void FinishDragExchange() override;
    void CompleteDragExchange(int32_t code); // called by way of the frame's message queue
    void StartDelayedDrag() override { C_DelayedRenderDrag::StartPendingDrag(); }
    // Carries out one request of the server. False: nothing more comes before the next step of the drag. Data that the
    // server hands over go into `answer`, unless it is null.
    bool HandleClipboardDragRequest(uint16_t code, C_Buffer& reader, int32_t answerId, C_ServerClipboardData* answer);

    // --- Parallel processes ---

    C_ProcessCalls& GetProcessCalls() { return mProcessCalls; }
    bool PollMPFProcessState() override { return mProcessCalls.PollMPFProcessState(); }
    void OnFrameTick() override;
    bool NeedsFrameTick() const override { return mWaitTipForm != -1 || mProcessCalls.NeedsFrameTick(); }
    // Another process looks for an element in which it may show a form of its own.
    void AnswerElementSearch(const S_MPFNotification& search);
    void OnElementFound(const S_MPFNotification& found);
    // The user went to a form of another process: sends the server what he typed into this element.
    void CommitElement(int32_t elementId);

    // --- Embedded objects, which use the same connection ---

    int32_t GetMPFID() const override { return GetMPFId(); }
    int32_t GetProtocolVersion() const override { return C_ProtokollVersion::GetProtocolVersion(); }
    C_Buffer* GetComBuffer(bool secondBuffer, int32_t delay) override
    {
        return C_Client__Communicator::GetComBuffer(secondBuffer, delay);
    }
    bool SendOOBReturnInt(int32_t value, int32_t answerId) override
    {
        return C_Client__Communicator::SendOOBReturnInt(value, answerId);
    }
    bool SendOOBReturnLong(int32_t value, int32_t answerId) override
    {
        return C_Client__Communicator::SendOOBReturnLong(value, answerId);
    }
    bool SendOOBReturnBuffer(const C_Buffer& value, int32_t answerId) override
    {
        return C_Client__Communicator::SendOOBReturnBuffer(value, answerId);
    }

    // --- Events ---

    void OnServerTimer(int32_t id, const C_StringU& name, int32_t firstStart, int32_t retries, bool flag) override;
    bool SendTimerEvent(int32_t id, const C_StringU& name, int32_t data); // false: cannot be sent now
    void WriteFPCCacheData(C_Buffer& buffer) override;
    // Writes the place of an element. The server keeps it, and is told when it changes.
    void WriteCachedPlace(int32_t elementId, C_Buffer& buffer);
    void WriteGeometryReports(C_Buffer& buffer) override { WriteGeometryReportsOf(buffer); }
    void OnHousekeepingTick(bool full) override;
    void RedrawAllForms() override;

    // --- Shared ---

    using C_Connection::GetMainFrame;
    uint16_t GetLanguage() override;
    void SetLanguage(int16_t country) override;
    void ImportDictionaries() override;
    void ToggleUISpyWindow() override;
    void ShowScene(const C_Client__Element& element, const C_StringU& title) override;
    C_Client__FormatCache& GetFormatCache() override { return mFormatCache; }
    C_Fe__GrafikCache& GetGraphicTable() override { return mGraphicTable; }
    const C_LaenderCache_Eintrag& GetCountryEntry(uint16_t formatId) override
    {
        return mCountryCache.Get(formatId, GetLanguage());
    }
    C_LaenderCache& GetCountryCache() { return mCountryCache; }
    C_OpenFiles& GetOpenFiles() { return mOpenFiles; }

    // What the server set for this connection only.
    struct S_Settings
    {
        C_StringU userName;
        C_StringU errorSubject;
        bool graphicFocusFrame = true;
        bool greysGraphicsInDisabledPanels = false;
        int32_t debuggerBlinkDelay = 0;
    };
    S_Settings& GetSettings() { return mSettings; }
    bool GreysGraphicsInDisabledPanels() const override { return mSettings.greysGraphicsInDisabledPanels; }
    bool HasGraphicFocusFrame() const override { return mSettings.graphicFocusFrame; }

    void SetEnsureVisible(C_Buffer record) { mEnsureVisible = std::make_unique<C_Buffer>(std::move(record)); }
    // Lengths of panes that the server has kept from an earlier session. They are applied at the end of the exchange,
    // because their splitters may not exist before.
    void AddSplitPositions(C_Buffer pairs) { mSplitPositions.push_back(std::move(pairs)); }
    void AddSplitterTreeLayout(const C_StringA& text) { mSplitterTreeLayouts.Add(text); }
    void ApplyPendingSplitters();
    bool SetCurrencyMode(bool on) { return mFormatCache.UseCurrencyCodes(on); }
    void SetTimerDelay(int32_t milliseconds) { mTimerDelay = milliseconds; }
    void SetLastKeyTime(uint32_t time) { mLastKeyTime = time; }
    // Scrolls the elements of `SetEnsureVisible` into view. They are kept until the exchange ends.
    void ApplyEnsureVisible();
    void HideWaitTip(); // hides the tip that says what the user is waiting for

private:
    void ShowCaptionStrips(bool shown); // of forms without a frame
    void ReadDialogContent(C_Buffer& reader, C_Client__Form* form);
    void RemoveElement(int32_t id);
    void ReturnFromSpecialDialog();
    bool IsTransportOpen() const { return IsConnected(); }
    struct S_LoopState;
    bool ReceiveNext(S_LoopState& state, bool* isAbandoned);
    void ShowWaitTip();
    void PumpBusyInput();
    void OfferToEnd(HWND form);
    void ReadAnswerRecords(C_ServerClipboardData& answer);
    void SendDragDropAnswer(int32_t code);
    bool HandleDropRequest(uint16_t code, C_Buffer& reader);
    void BeginServerDrag(C_Buffer& reader);
    int32_t ReceiveForLoop(S_LoopState& state);
    void RunRecords(S_LoopState& state);
    void RunCommand(S_LoopState& state, uint16_t code);
    // Makes sure that the server gets an answer.
    void RunQuestion(const S_CommandEntry& entry, C_ServerCommand& command);
    void DeleteOutdatedGraphics();
    void ForgetIdleGraphics();
    std::unique_ptr<C_Buffer> mEnsureVisible; // ids of elements, each with options
    std::vector<C_Buffer> mSplitPositions;
    C_StringListA mSplitterTreeLayouts;

    // I_GrafikCacheOwner
    void LockNewItems() override { RedrawAllForms(); }
    void AddMessageLine(const C_StringU&) override {}

    HWND mControlWindow = 0;
    std::vector<C_Fe__MessageBox*> mMessageBoxes; // the newest last; they delete themselves
    C_Fe__ErrorDlg* mErrorDialog = nullptr;       // deletes itself, too
    C_Fe__PopupContextMenu mPopupMenu;
    HWND mPreferredWindow = 0; // was active before the last box came up
    S_Settings mSettings;
    C_Client__FormatCache mFormatCache;
    C_LaenderCache mCountryCache;
    C_Fe__GrafikCache mGraphicTable;
    S_ClipboardReadCache mClipboardReadCache;
    C_OpenFiles mOpenFiles;
    C_IntList mModalForms;     // the last one is the current dialog
    int32_t mWaitTipForm = -1; // shows the tip that says what the user is waiting for
    C_StringU mWaitTipText;
    C_StringU mWork;           // what the client itself is doing, when the user does not wait for the server
    HWND mUnansweredClose = 0; // a form that the user closed; the server has not heard or not answered yet
    int32_t mTimerDelay = 0;
    int32_t mDragDepth = 0;         // nested requests for data
    bool mbServerBeganDrag = false; // the command loop waits for its end
    uint32_t mLastKeyTime;
    uint32_t mLastGraphicCheck = 0;
    uint32_t mLastGraphicSweep;
    C_TrafficReport mTrafficReport;
    int32_t mLastKeyStateHash = -1;
    bool mbActivating = false;
    C_ProcessCalls mProcessCalls{*this}; // destroyed first
};

// Handlers of commands get only the interface that elements use; this is the whole connection.
inline C_DeskFrontController& ControllerOf(C_ServerCommand& command)
{
    return static_cast<C_DeskFrontController&>(command.controller);
}

// Registers the commands and elements of all folders; called before the first connection.
void RegisterAll();

} // namespace client
