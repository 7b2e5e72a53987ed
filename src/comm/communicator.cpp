// The connection itself: how it begins, and how it is taken up again after a break.

#include "comm/communicator.h"

#include "comm/commands.h"
#include "comm/http_transport.h"
#include "comm/message_slice.h"
#include "comm/package_marks.h"
#include "comm/socket_transport.h"

#include "base/process/message_box.h"
#include "base/process/post_message.h"
#include "base/records/archived_values.h"
#include "diagnostics/process_end.h"
#include "resources/texts/connection.h"

#include "platform/dialog/message_box.h"
#include "platform/system/machine.h"
#include "platform/system/resources.h"
#include "platform/system/system_values.h"

#include <algorithm>

#include <sys/utsname.h>

namespace client {

namespace {

C_StringU UserName()
{
    // If the call writes nothing, the zeroed array gives an empty name.
    WCHAR name[256] = {};
    DWORD size = std::size(name);
    GetUserName(name, &size);
    return name;
}

int32_t LanguageCode()
{
    // The low ten bits of a language identifier hold the primary language, so German of any
    // country gives 49. English alone looks at the full value: 0x0409 gives 1, while British
    // 0x0809 gives 44.
    constexpr LANGID kLanguagePart = 0x3FF;
    constexpr LANGID kAmericanEnglish = 0x0409;
    const LANGID language = GetThreadUILanguage();
    switch (language & kLanguagePart) {
    case LANG_GERMAN: return 49;
    case LANG_ENGLISH: return language == kAmericanEnglish ? 1 : 44;
    case LANG_FRENCH: return 33;
    default: return 0;
    }
}

// Writes the client's version, user and system. Servers adapt to the kind of client that these texts name.
void WriteIdentity(C_Buffer& package, const S_StartParameters& start)
{
    const C_StringU version(kClientVersionText);
    // The order of the rows is their precedence: when several flags are set, the first row that
    // applies is written and the others are ignored. The real user name and system are not sent
    // then.
    const struct
    {
        bool applies;
        C_StringU version;
        const char* user;
        const char* system;
        bool isHtml5 = false;
    } disguises[] = {
        {start.identifyAsJava, C_StringU(u"QuarnJE ").Concat(version), "qDF/Java", "Java"},
        {start.identifyAsHtml, version.Concat(u" Quarn.HTMLClient"), "qDF/HTML", "Html"},
        {start.identifyAsHtml5, version.Concat(u" Quarn.HTML5Client"), ".", "Quarn.HTML5Client", true},
        {start.identifyAsIos, version.Concat(u" Quarn.iClient"), "qDF/iOS", "iOS"},
    };
    for (const auto& disguise : disguises) {
        if (!disguise.applies)
            continue;
        package.WriteStringKindA(disguise.version.ToStringA());
        package.WriteStringKindA(disguise.user);
        package.WriteStringKindA(disguise.system);
        // This outlasts the package: the flag is global, and nothing here clears it again.
        if (disguise.isHtml5)
            g_Html5Emulation = true;
        return;
    }
    package.WriteStringAutoU(version, true);
    package.WriteStringAutoU(UserName(), true);
    package.WriteStringAutoU(SystemVersionName(), true);
}

} // namespace

// Joins the kernel's name and release with a blank, for example "Linux" and "6.1.0" to "Linux
// 6.1.0".
C_StringU SystemVersionName()
{
    utsname name{};
    uname(&name);
    return C_StringA(name.sysname).ToStringU().Concat(u" ").Concat(C_StringA(name.release).ToStringU());
}

C_Client__Communicator::C_Client__Communicator(I_MainFrame* frame)
    : C_Connection(frame)
    , mStartParameters(std::make_unique<S_StartParameters>())
    , mHeartbeatDelay(S_StartParameters::kDefaultHeartbeat)
    , mTransfer(frame)
{
    EmptyBuffers();
}

C_Client__Communicator::~C_Client__Communicator() = default;

// --- Connecting -----------------------------------------------------------------------------------------------------

bool C_Client__Communicator::Connect(std::unique_ptr<I_Transport> transport)
{
    constexpr int32_t kLocalHeartbeat = 50;
    constexpr int32_t kHttpHeartbeat = 60037;
    // The delay from the start parameters is applied last, so it replaces the one that belongs to
    // the kind of connection. The default value counts as no wish and leaves that one in place.
    const int32_t wanted = mStartParameters->heartbeatDelay;
    if (transport) {
        mTransport = std::move(transport);
        mHeartbeatDelay = kLocalHeartbeat;
    } else if (!IsConnected()) {
        // IsClosing is asked after the socket attempt, because a failed attempt reports itself and
        // calls Terminate on the frame before it returns. HTTP follows only while the frame is not
        // closing.
        if ((mStartParameters->forceHttp || !ConnectBySocket()) && !GetMainFrame()->IsClosing() && ConnectByHttp())
            mHeartbeatDelay = kHttpHeartbeat;
    }
    if (!IsConnected())
        return false;
    if (wanted != S_StartParameters::kDefaultHeartbeat)
        SetHeartbeatDelay(wanted);
    // A connection that already stood, such as one given to TakeTransport, skips the attempts
    // above but still gets its first package here.
    SendFirstPackage();
    return true;
}

bool C_Client__Communicator::ConnectBySocket()
{
    auto transport = std::make_unique<C_SocketTransport>(*this, *this, *mStartParameters);
    if (!transport->Open()) {
        ReportSocketFailure(transport->GetError());
        return false;
    }
    // The identity has to precede the first package, so it goes out before mTransport takes over
    // the new transport.
    transport->SendIdentity(mServer.rpcName.IsEmpty());
    mTransport = std::move(transport);
    return true;
}

bool C_Client__Communicator::ConnectByHttp()
{
    auto transport = std::make_unique<C_HttpTransport>(*this);
    if (!transport->Open())
        return false;
    mTransport = std::move(transport);
    return true;
}

void C_Client__Communicator::ReportSocketFailure(uint32_t error)
{
    // The error is kept even when the frame is closing and nothing is shown.
    miLastError = static_cast<int32_t>(error);
    if (GetMainFrame()->IsClosing())
        return; // the user closed the client before the connection stood
    C_StringU text;
    text.Format(texts::kCannotConnect.ForThread(), mStartParameters->host.GetText(), mStartParameters->port,
                SystemErrorText(error).c_str(), static_cast<int>(error));
    if (error == 0)
        text += texts::kUnknownError.ForThread();
    if (error == WSAETIMEDOUT)
        text += texts::kFirewallHint.ForThread();
    PostMessageIfWindow(GetMainFrame()->GetWindow(), kConnectionFailedMessage);
    // Only the message box depends on this. The frame is terminated in either case.
    if (!RecordStartFailure(text)) {
        C_StringU caption;
        // Process 0 gets no prefix; for process 2 the title begins with "MPF-Process 2:".
        if (GetMPFId() != 0)
            caption.Format(u"MPF-Process %d:  ", GetMPFId());
        caption.AppendFormat(texts::kCannotConnectTitle.ForThread(), mStartParameters->host.GetText(),
                             static_cast<int>(error));
        ShowMessage(0, text, caption, MB_ICONSTOP);
    }
    GetMainFrame()->Terminate(kExitConnection, false);
}

void C_Client__Communicator::SendFirstPackage()
{
    C_Buffer package;
    package.ResetWithStartByte();
    // The fields that follow carry no names, so their order and widths are part of the protocol.
    WriteHead(package, COM_FrontendStarted);
    package.WriteStringAutoU(mStartParameters->tokenText, true);
    // Writes three texts whether or not the client poses as another kind, so the numbers after
    // them keep their place.
    WriteIdentity(package, *mStartParameters);
    package.WriteInt32(kHighestProtocolVersion);
    package.WriteInt32(100); // servers expect these two numbers, and don't use them any more
    package.WriteInt32(GetSystemMetrics(SM_CXDLGFRAME) + GetSystemMetrics(SM_CXBORDER));
    package.WriteInt32(GetSystemMetrics(SM_CYMENU));
    package.WriteInt32(GetSystemMetrics(SM_CYSMCAPTION));
    package.WriteInt32(24);
    package.WriteInt32(GetMPFId());
    package.WriteInt16(LanguageCode());
    package.SetStartByte(kRecords);
    C_StringA prefix;
    // With the session name "s1" and the RPC name "r7" the prefix is "RPC0s1", a line break, "r7"
    // and another line break. Otherwise it stays empty.
    if (!mServer.rpcName.IsEmpty())
        prefix.Format("RPC0%s\n%s\n", mServer.sessionName.GetText(), mServer.rpcName.GetText());
    SendPackage(package, false, prefix);
}

// --- After a break --------------------------------------------------------------------------------------------------

void C_Client__Communicator::OnClose(uint32_t error)
{
    // Once the server's close message has come, the error of the closing transport does not
    // overwrite miLastError.
    if (!mbCOMCloseReceived)
        miLastError = static_cast<int32_t>(error);
    SetFeState(kBroken);
}

bool C_Client__Communicator::FailReconnect()
{
    // Always gives false, so that callers can count a failure and return in one statement. A
    // session that is taken up again sets the count back to 0.
    ++miReconnectFailures;
    return false;
}

bool C_Client__Communicator::Reconnect(bool& giveUp)
{
    constexpr uint32_t kLongestBreak = 3600000;
    // After an hour without a round trip (3600000 ms) the session is given up even if the
    // transport could be opened again. These cases do not count as failed attempts.
    giveUp = mStartParameters->noRestart || GetTickCount() - GetLastRoundTrip() > kLongestBreak || !mTransport ||
             !mTransport->CanReopen();
    if (giveUp)
        return false;
    // The package for reconnecting names the unanswered package by its counter, so a session of an
    // older protocol cannot be taken up again. Unlike the cases above, this one counts as a
    // failure.
    if (mActiveVersion < kFirstCountedVersion) {
        giveUp = true;
        return FailReconnect();
    }
    // The user's windows keep painting, however long the server takes.
    BeginWait();
    // TakeUpSession has several early returns. As a method of its own it lets EndWait follow each
    // of them.
    const bool stands = TakeUpSession(giveUp);
    EndWait();
    if (stands)
        PumpFramePaint();
    return stands;
}

bool C_Client__Communicator::TakeUpSession(bool& giveUp)
{
    GetMainFrame()->StopHeartbeatTimer();
    mbReconnecting = true;
    // Nothing is sent when the transport does not open.
    const bool sent = mTransport->Reopen() && SendReconnect();
    mbReconnecting = false;
    if (!sent) {
        // SendReconnect sets the state to connected before it sends, so a failed send has to take
        // that back.
        SetFeState(kBroken);
        return FailReconnect();
    }
    const bool goesOn = WaitForOrder();
    // SendReconnect cleared this flag just before sending, so a set flag comes from this attempt.
    // The server has then ended the session, and trying again is of no use.
    giveUp = mbServerEnded;
    if (giveUp)
        return false;
    // A proxy may accept connections while the server itself is away.
    if (!IsConnected() || GetFeState() == kBroken)
        return FailReconnect();
    miReconnectFailures = 0;
    // Held answers go out first. The order that follows the last of them decides whether further
    // rounds are due.
    RunAnswerRounds(SendHeldAnswers(goesOn));
    // The exchange that is finished after a break is not recorded as a step; its uiChanged stays
    // as it is.
    mExchange.recordStep = false;
    FinishExchange();
    return true;
}

// Asks for the session again and sends along the package that got no answer.
bool C_Client__Communicator::SendReconnect()
{
    SetFeState(kConnected);
    C_Buffer package;
    package.ResetWithStartByte();
    WriteHead(package, COM_FrontendReConnected);
    // The length includes the counter's 4 bytes: a package of 100 bytes is written as 104, the
    // counter and the 100 bytes. A lone 0 says that nothing is repeated.
    if (HasUnansweredPackage()) {
        package.WriteInt32(mUnanswered.package.GetDataLength() + 4);
        package.WriteInt32(mUnanswered.counter);
        package.WriteBytes(mUnanswered.package.GetData(), mUnanswered.package.GetDataLength());
    } else {
        package.WriteInt32(0);
    }
    package.SetStartByte(kRecords);
    C_StringA prefix;
    prefix.Format("RCNT%s\n%s\n", mServer.sessionName.GetText(), mServer.reconnectToken.GetText());
    mbServerEnded = false;
    return SendPackage(package, false, prefix);
}

bool C_Client__Communicator::SendHeldAnswers(bool goesOn)
{
    // A new break ends the loop, and the answers still in the queue wait for the next reconnect.
    // With an empty queue the given goesOn is returned unchanged.
    while (!mHeldAnswers.empty() && GetFeState() == kConnected) {
        // A server that has not got it repeats what it has sent last, which need not be the question.
        mLastOOBAnswer = std::move(mHeldAnswers.front());
        mLastOOBCounter = mServerCounter;
        mHeldAnswers.pop_front();
        GetMainFrame()->StopHeartbeatTimer();
        SendPackage(mLastOOBAnswer, false);
        // Each answer waits for the server's reaction before the next one goes out, so two are
        // never under way together.
        goesOn = WaitForOrder();
    }
    return goesOn;
}

void C_Client__Communicator::PumpFramePaint()
{
    RedrawAllForms();
    PumpPaint();
}

} // namespace client
