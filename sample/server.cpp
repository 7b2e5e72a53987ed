/*
 * Runs the session of one client on a thread of its own: it accepts a connection, reads a package,
 * answers it, and reads the next. The first two packages are the handshake; after them,
 * AnswerPackage turns events into commands through the application's callback. Other threads leave
 * commands and faults in queues under mLock and fetch events from there, woken through mArrived.
 * The phase, the cipher, the counters and the open questions are touched only by the server's
 * thread. They outlive a connection, so that a client can continue after a break.
 */
#include "sample/server.h"

#include "sample/look.h"
#include "sample/packing.h"
#include "sample/scale.h"
#include "sample/services/answers.h"

#include "base/packing/zip_writer.h"
#include "comm/package_decoder.h"

#include <algorithm>
#include <cstring>
#include <iostream>
#include <optional>
#include <sstream>
#include <utility>

namespace sample {

using namespace client;

namespace {

bool IsAnswer(const S_Event& event)
{
    // Takes the whole range of codes between these two as answers. GoOn and ShakeHands use this to
    // tell an answer from what the user did.
    return event.code >= COM_OOB_Returns_int && event.code <= COM_OOB_Returns_C_Buffer;
}

// The one that is being handled. An application may throw any value.
std::string DescribeException()
{
    try {
        // Throws the current exception again to learn its type. This works only while a catch
        // block is running: without an exception to throw again, the program would be terminated.
        throw;
    } catch (const std::exception& error) {
        return error.what();
    } catch (...) {
        return "an exception without a text";
    }
}

// The client tells it in the handshake.
int32_t ReadResolution(const std::vector<S_Event>& answer)
{
    if (answer.empty())
        return 96;
    // The fields have no names and are read in order, so those before the resolution must be read
    // too, even though their values are dropped.
    C_Buffer reader = answer.front().GetAnswerRecord();
    reader.ReadInt32Or(0);
    ReadText(reader); // the names of the client's machine
    ReadText(reader);
    for (int i = 0; i < 4; ++i)
        reader.ReadBoolOr(false);
    ReadBytes(reader);
    C_StringA note;
    for (int32_t notes = reader.ReadInt32Or(0); notes > 0; --notes)
        reader.ReadStringA(note);
    reader.ReadInt32Or(0); // dots per inch from left to right
    // The lower limit keeps a client that reports 0 from shrinking the forms to nothing.
    return std::max(reader.ReadInt32Or(96), 48);
}

} // namespace

// Each client gets a copy of the same commands. As they were made before any client came, false
// keeps MakeStart from setting the resolution or adding fonts and colours.
Server::Server(Commands start, Answer answer, S_ServerOptions options)
    : Server([start = std::move(start)] { return start; }, false, std::move(answer), std::move(options))
{
}

Server::Server(std::function<Commands()> start, bool isScaled, Answer answer, S_ServerOptions options)
    : mAnswer(std::move(answer))
    , mOptions(std::move(options))
    , mStart(std::move(start))
    , mbScaled(isScaled)
    , mWire(MakeWire(mOptions.transport, {mOptions.port, mOptions.isPublic}, {mOptions.login, mOptions.largestBody}))
{
    // Started in the body, when all members exist, because Run uses the wire, the lock and the
    // phase at once.
    mThread = std::thread([this] { Run(); });
}

Server::~Server()
{
    // Run returns only when Accept fails, so the wire is closed before the join.
    mWire->Close();
    mThread.join();
}

uint16_t Server::GetPort() const
{
    const std::string text = GetStartText();
    // Reads the number behind the last "=" or ":", so "-port=4711" gives 4711. With shared memory
    // the start text is a name, and std::stoi throws if it finds no number there.
    return static_cast<uint16_t>(std::stoi(text.substr(text.find_last_of("=:") + 1)));
}

void Server::Send(Commands commands)
{
    {
        const std::scoped_lock guard(mLock);
        mPending.push_back(std::move(commands));
    }
    if (mOptions.callsClient)
        mWire->CallClient();
}

void Server::Next(Fault fault, size_t bytes)
{
    const std::scoped_lock guard(mLock);
    mFirstBytes = bytes;
    mFaults.push_back(fault);
}

void Server::ShareThread(const std::shared_ptr<const IsUnderWay>& client) const
{
    const std::scoped_lock guard(mLock);
    // Only a weak pointer is kept: once the caller has dropped the function, NextEvent waits for
    // its full time again.
    mClientHere = client;
    mClientThread = std::this_thread::get_id();
}

S_Event Server::NextEvent(int milliseconds)
{
    std::unique_lock guard(mLock);
    const std::shared_ptr<const IsUnderWay> client = mClientHere.lock();
    // The wait would block the very thread that runs the client. With 0 milliseconds, an event
    // that is already in the queue is still returned, as wait_for checks its condition first.
    if (client && mClientThread == std::this_thread::get_id() && !(*client)())
        milliseconds = 0;
    mArrived.wait_for(guard, std::chrono::milliseconds(milliseconds), [this] { return !mEvents.empty(); });
    if (mEvents.empty())
        return {0, 0, -1, {}, {}};
    S_Event event = std::move(mEvents.front());
    mEvents.pop_front();
    return event;
}

void Server::WaitForEnd(std::chrono::milliseconds patience)
{
    std::unique_lock guard(mLock);
    const auto isGone = [this] { return mClientState == ClientState::Gone; };
    // Each round covers one disconnection. The first wait has no limit and lasts while the client
    // is expected or connected; the second lasts for the given patience. With one minute, a client
    // that is back after 50 seconds starts another round, and one that stays away for 70 ends the
    // wait.
    while (!isGone()) {
        mArrived.wait(guard, [this] { return mClientState == ClientState::Away || mClientState == ClientState::Gone; });
        const auto isBack = [this] { return mClientState != ClientState::Away; };
        if (!mArrived.wait_for(guard, patience, isBack))
            return;
    }
}

void Server::SetClientState(ClientState state)
{
    const std::scoped_lock guard(mLock);
    mClientState = state;
    // NextEvent and WaitForEnd wait on the same condition variable, so all waiters are woken and
    // each checks its own condition.
    mArrived.notify_all();
}

std::vector<Server::S_Package> Server::GetPackages()
{
    const std::scoped_lock guard(mLock);
    return {mRecent.begin(), mRecent.end()};
}

// --- Packages -------------------------------------------------------------------------------------------------------

bool Server::Take(S_Incoming& incoming, S_Package& package)
{
    constexpr size_t kKept = 64;
    constexpr size_t kLarge = 1 << 18; // larger packages are not kept: the blocks of large files would fill the memory
    ++mPackages;
    std::span<uint8_t> bytes = incoming.bytes;
    // The client's counter is inside the encrypted part, so decrypting comes first. In the other
    // direction SendPackage puts the counter in front of the encrypted bytes.
    mCipher.Apply(bytes);
    package.prefix = std::move(incoming.prefix);
    package.counter = -2;
    // Packages without a counter keep -2, which AnswerPackage always takes as new.
    if (mPhase == kServes && mOptions.protocol >= 190 && mOptions.transport != Transport::Memory) {
        if (bytes.size() < 4)
            return false;
        std::memcpy(&package.counter, bytes.data(), 4);
        bytes = bytes.subspan(4);
    }
    package.body = C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size()));
    const std::scoped_lock guard(mLock);
    // A large package can be seen only while it is the latest: one of 300,000 bytes is above the
    // limit of 262,144 and goes when the next arrives.
    if (!mRecent.empty() && mRecent.back().body.GetBytes().size() > kLarge)
        mRecent.pop_back();
    mRecent.push_back(package);
    if (mRecent.size() > kKept)
        mRecent.pop_front();
    return true;
}

// Packing makes larger packages much smaller, which helps over a slow connection. On one machine it would only take
// time.
uint8_t Server::ChoosePacking(size_t size) const
{
    constexpr size_t kLarge = 1000;
    // A fixed choice holds for every size. With kAsNeeded, a public server sends 999 bytes plain
    // and 1000 as an archive.
    if (mOptions.packing != S_ServerOptions::kAsNeeded)
        return mOptions.packing;
    return mOptions.isPublic && size >= kLarge ? S_PackageFlag::kZip : S_PackageFlag::kPlain;
}

bool Server::SendPackage(Commands commands, size_t limit)
{
    const auto words = mReader.Learn(commands.GetNews());
    mbClosesClient = commands.ClosesClient();
    // Keeps what has to wait for the client's answer: the listener and the commands behind the
    // question. GoOn finds them again by the request number.
    if (auto rest = commands.TakeRest(); rest || commands.GetListener())
        mQuestions.push_back({commands.GetRequest(), commands.GetListener(), rest ? std::move(*rest) : Commands()});
    // A package without any bytes would end the session, so empty commands are sent as
    // COM_NOTHING__.
    const Commands silence = Commands().Raw(COM_NOTHING__);
    const std::span<const uint8_t> said = (commands.IsEmpty() ? silence : commands).GetBuffer().GetBytes();
    std::vector<uint8_t> content(said.begin(), said.end());
    // Fills in the words that depend on what the reader knows of the client. This must happen
    // before packing, after which the offsets no longer fit.
    for (const auto& [place, word] : words)
        std::memcpy(content.data() + place, &word, sizeof word);
    const bool isPlain = mPhase != kServes || mOptions.transport == Transport::Memory;
    S_Outgoing package;
    package.flag = isPlain ? uint8_t{S_PackageFlag::kPlain} : ChoosePacking(content.size());
    package.unpackedSize = static_cast<int32_t>(content.size());
    // Reserves room for the counter as well, which is inserted at the front further down.
    if (package.flag == S_PackageFlag::kPlain) {
        package.bytes.reserve(content.size() + sizeof mCounter);
        package.bytes.assign(content.begin(), content.end());
    } else
        package.bytes = package.flag == S_PackageFlag::kZip ? PackZip(content) : PackLz(content);
    // Over HTTP, packages of this kind are not encrypted.
    if (mCipher.IsKeyed() && !(mOptions.transport == Transport::Http && package.flag == S_PackageFlag::kLz)) {
        package.flag |= S_PackageFlag::kEncrypted;
        // Encrypts after packing, as encrypted bytes hardly get smaller, and before the counter is
        // added, which stays readable.
        mCipher.Apply(package.bytes);
    }
    if (!isPlain && mOptions.protocol >= 190) {
        const auto* const counter = reinterpret_cast<const uint8_t*>(&mCounter);
        package.bytes.insert(package.bytes.begin(), counter, counter + 4);
        ++mCounter;
    }
    // Keeps the finished package with its counter, so that AnswerPackage can send the same bytes
    // again when an answer was lost.
    mLast = std::move(package);
    return mWire->Write(mLast, limit);
}

// --- The handshake --------------------------------------------------------------------------------------------------

Commands Server::Greeting() const
{
    // The client reads these fields in order, so each must be there for exactly the protocols that
    // have it; one too many would shift all that follow. Protocol 500, for example, gets the
    // token, the name and the session key, but neither the number from 761 on nor the two fields
    // from 545 on.
    const int32_t protocol = mOptions.protocol;
    C_Buffer fields;
    fields.WriteStringKindA("Sample server");
    fields.WriteInt32(protocol);
    fields.WriteBoolByte(false);
    if (protocol >= 761)
        fields.WriteInt32(0);
    if (protocol >= 190) {
        fields.WriteStringA("token");
        fields.WriteStringA(mWire->GetName().c_str());
    }
    // Protocols 250 to 262 lack this field, although 242 to 249 have it. Without a session key the
    // field is still written, but empty.
    if (protocol >= 263 || (protocol >= 242 && protocol <= 249))
        fields.WriteStringA(mOptions.sessionKey.empty() ? C_StringA() : WrapSessionKey(mOptions.sessionKey).c_str());
    if (protocol >= 545) {
        fields.WriteInt32(0);
        fields.WriteStringA({});
    }
    return Commands().Ask(COM_OOB_SetProtokollVersion, 1, fields);
}

bool Server::ShakeHands(const S_Package& package)
{
    if (mPhase == kRefuses) {
        // The client also asks for news while the user reads the reason.
        const bool hasRead = std::ranges::any_of(mReader.Read(package.body), IsAnswer);
        return SendPackage(hasRead ? Commands().CloseClient() : Commands());
    }
    // Comes before the greeting, so a server with a refusal never reaches the phases behind it.
    if (!mOptions.refusal.IsEmpty()) {
        mPhase = kRefuses;
        return SendPackage(mOptions.refusal);
    }
    if (mPhase == kWaitsForHello) {
        constexpr std::string_view kTestTool = "TrialDepot";
        const std::span<const uint8_t> said = package.body.GetBytes();
        mbTested = std::search(said.begin(), said.end(), kTestTool.begin(), kTestTool.end()) != said.end();
        int16_t language = 0; // the last two bytes of the package
        // A shorter hello leaves the language at 0, and then the reader's own setting stays.
        if (said.size() > sizeof language)
            std::memcpy(&language, said.data() + said.size() - sizeof language, sizeof language);
        if (language)
            mReader.SetLanguage(language);
        const bool sent = SendPackage(Greeting());
        mPhase = kWaitsForIdentity;
        return sent;
    }
    // The phase must change before the start commands are sent: SendPackage then already packs
    // them as chosen and gives them the first counter, 0.
    mPhase = kServes;
    mCounter = 0;
    // Lies below every real counter, so that the client's first package counts as new even with 0.
    mClientCounter = -1;
    // The identity package has been read by now, and the start commands are the first that this
    // key encrypts.
    if (!mOptions.sessionKey.empty())
        mCipher.SetSessionKey(WrapSessionKey(mOptions.sessionKey).c_str());
    mbConnected = true;
    Commands start = MakeStart(package);
    AddDataShot({}, start);
    return SendPackage(std::move(start));
}

Commands Server::MakeStart(const S_Package& identity)
{
    // Must come before mStart, which makes the forms and needs the resolution for their sizes. A
    // reader of its own keeps the handshake out of the state in mReader.
    if (mbScaled)
        SetClientDpi(ReadResolution(EventReader().Read(identity.body)));
    Commands start = mStart();
    if (mbScaled) {
        // What has to come first is made as new commands, to which the application's are added.
        if (!start.HasFonts())
            start = Commands().Fonts({"Open Sans 9"}).Add(std::move(start));
        // The default colours make all entries look disabled. The application's own settings come later.
        start = Commands().Setting("CONTEXTMENU_COLORS", kMenuColours).Add(std::move(start));
    }
    // The client keeps a second connection open, on which it waits for a call. When it gets one, it sends a package.
    const std::string address = mWire->GetCallAddress();
    if (mOptions.callsClient && !mbTested && !address.empty())
        start.Setting("WCS_REGISTER", address + "\n" + mWire->GetName() + "\n-");
    return start;
}

// A test tool gets the server's state after each step, and compares it with the recording.
void Server::AddDataShot(std::span<const S_Event> events, Commands& commands)
{
    constexpr int32_t kStepEnds = 0;
    const auto endsStep = [](const S_Event& event) {
        return event.code == COM_TD_SetEventElement || event.code == kStepEnds;
    };
    // A package without events also counts as the end of a step, as at the start. What is owed
    // stays owed over several packages until it can be sent.
    mbOwesDataShot |= events.empty() || std::ranges::any_of(events, endsStep);
    // Commands behind a question would have to wait for its answer, so the state waits for a
    // package that doesn't end with one.
    if (!mbTested || !mbOwesDataShot || commands.EndsWithQuestion())
        return;
    mbOwesDataShot = false;
    std::ostringstream xml;
    xml << "<?xml version=\"1.0\" ?><TrialDepot>";
    for (const S_Event& event : events)
        xml << "<Event code=\"" << event.code << "\" element=\"" << event.element << "\"/>";
    xml << "</TrialDepot>";
    const C_StringU text = C_StringA(xml.str()).ToStringU();
    C_StringA archive;
    // The archive wants a size in bytes, and each unit of the text has two: 60 units make 120
    // bytes.
    CreateZipFromBuffer(archive, "a.utx", text.GetText(), text.GetLength() * 2);
    C_Buffer fields;
    fields.WriteBlobA(archive);
    commands.Raw(COM_InputIdle).Raw(COM_TD_DataShotData, fields);
}

// --- Service --------------------------------------------------------------------------------------------------------

void Server::Run()
{
    // Each round is one connection, not one client: a client whose connection broke comes back in
    // a later round and finds its session as it was.
    while (mWire->Accept()) {
        SetClientState(ClientState::Here);
        try {
            Serve();
        } catch (...) {
            std::cerr << "The session of a user has ended: " << DescribeException() << '\n';
            mPhase = kWaitsForHello; // the user can only begin again
            // Makes the state Gone and not Away, so that WaitForEnd returns without waiting for
            // the client to come back.
            mbClosesClient = true;
            mWire->Write({});
        }
        mWire->HangUp();
        mbConnected = false;
        SetClientState(mbClosesClient ? ClientState::Gone : ClientState::Away);
    }
}

void Server::Serve()
{
    S_Incoming incoming;
    S_Package package;
    while (mWire->Read(incoming)) {
        // The client wants to continue a session that this server doesn't have. The empty package
        // ends it.
        if (incoming.prefix.starts_with("RCNT") && mPhase != kServes) {
            mWire->Write({});
            return;
        }
        // A client that continues keeps the phase, the cipher and the questions. One that begins
        // without this prefix on a new connection, while an old session is still there, has all of
        // them reset and starts with the hello.
        if (incoming.prefix.starts_with("RCNT"))
            mbConnected = true;
        else if (!mbConnected && mPhase == kServes)
            // Another client has connected.
            mPhase = kWaitsForHello, mCipher = {}, mUnanswered.clear(), mQuestions.clear(), mReader = {};
        // Must follow the reset above, since it decrypts with the cipher and looks at the phase.
        if (!Take(incoming, package))
            return;
        if (!(mPhase == kServes ? AnswerPackage(package) : ShakeHands(package)))
            return;
        if (mbClosesClient && !mWire->HearsTheEnd())
            return;
    }
}

// After a broken connection the client sends the unanswered package again, inside another one.
static Server::S_Package Unwrap(const Server::S_Package& package)
{
    Server::S_Package inner;
    C_Buffer reader = package.body;
    uint8_t marker;
    // The marker and three numbers come before the size. The inner package starts with a counter
    // of its own, by which AnswerPackage sees whether it was read before.
    reader.ReadUInt8(marker);
    reader.ReadInt32Or(0);
    reader.ReadInt32Or(0);
    reader.ReadInt16Or(0);
    const int32_t size = reader.ReadInt32Or(0);
    // A size that can't hold the counter, or is larger than what is left, gives an empty package
    // with the counter -2.
    if (size < 4 || size > reader.GetBytesLeft())
        return inner;
    std::vector<uint8_t> bytes(static_cast<size_t>(size));
    reader.ReadBytes(bytes.data(), size);
    std::memcpy(&inner.counter, bytes.data(), 4);
    inner.body = C_Buffer::FromBytes(bytes.data() + 4, size - 4);
    return inner;
}

// Continues after the answer to a question. Returns false when there was none, or when nothing waits for it.
bool Server::GoOn(std::vector<S_Event>& events, Commands& commands)
{
    const auto answer = std::ranges::find_if(events, IsAnswer);
    if (answer == events.end())
        return false;
    const auto isMeant = [&](const S_Question& question) { return question.request == answer->GetNumber(); };
    // The latest question first.
    const auto place = std::ranges::find_if(mQuestions.rbegin(), mQuestions.rend(), isMeant);
    if (place == mQuestions.rend())
        return false;
    S_Question question = std::move(*place);
    // The base of a reverse iterator points one element further on, so the next iterator's base is
    // the element that was found.
    mQuestions.erase(std::next(place).base());
    Commands next;
    if (question.listen)
        question.listen(*answer, next);
    if (next.EndsWithQuestion()) // the application gets the answer to the next question instead
        events.erase(answer);
    // The listener's commands go first, then those that the application had written behind the
    // question.
    commands.Add(std::move(next.Add(std::move(question.rest))));
    return true;
}

// A replay may choose an item of a menu that was never requested in this run. The application is asked for its menus to
// find the item.
S_Event Server::FindRecordedChoice(S_Event event) const
{
    if (event.code != COM_MenuItemSelected || event.texts.empty())
        return event;
    const std::string captions = std::exchange(event.texts, {}).front();
    for (const int32_t request : {COM_RequestContextMenu, COM_FullEvaluateFormMenu}) {
        Commands unsent;
        // These commands are thrown away. The call is made only so that FindMenuItem can find the
        // items of the menu that the application writes.
        mAnswer({event.form, event.element, request, {}, {}}, unsent);
        const int32_t item = FindMenuItem(captions);
        if (item == kNone)
            continue;
        // From here on the event looks like a choice by the user, with the item's number in place
        // of its captions.
        event.numbers = {item};
        event.named = {{"item", item}};
        break;
    }
    return event;
}

bool Server::AnswerPackage(const S_Package& package)
{
    // If the client sends a package again, the server has read it, but the answer was lost.
    const S_Package said = package.counter == -1 ? Unwrap(package) : package;
    // After a package with counter 7, another 7 is known and 8 is new.
    const bool isKnown = said.counter >= 0 && said.counter <= mClientCounter;
    // A known package whose events still wait in mUnanswered was never answered, so it gets a real
    // answer below. Otherwise the last package is sent once more.
    if (isKnown && mUnanswered.empty())
        return mWire->Write(mLast);
    // A package without a counter must not lower the mark: 7 and -2 give 7.
    mClientCounter = std::max(mClientCounter, said.counter);
    Commands commands;
    std::vector<S_Event> events;
    std::optional<Fault> fault;
    bool isAskedAgain = false, hasMoreNews = false;
    {
        const std::scoped_lock guard(mLock);
        // The events of a known package have been read already, and reading them again would
        // report them twice.
        if (!isKnown)
            events = mReader.Read(said.body);
        std::erase_if(events, [](const S_Event& event) {
            return event.code == COM_WebChatMessageReceived && event.GetText(0).empty();
        });
        // A client that only asks for news doesn't use up a fault; it waits for events or for a
        // package that is sent again.
        if ((!events.empty() || package.counter == -1) && !mFaults.empty()) {
            fault = mFaults.front();
            mFaults.pop_front();
        }
        // If the last package ended with a question, repeating it brings a second answer. The
        // first one is therefore not passed to GoOn, and the question stays open for the second.
        isAskedAgain = fault == Fault::Repeat && !events.empty() && IsAnswer(events.front());
        if (fault != Fault::HangUp && !isAskedAgain) {
            // What follows a question would have to wait for its answer, so questions get packages of their own.
            bool hasRoom = !GoOn(events, commands);
            for (; hasRoom && !mPending.empty(); mPending.pop_front()) {
                commands.Add(std::move(mPending.front()));
                // The loop removes the front entry only after this line, so the next one is still
                // at index 1.
                hasRoom = !commands.EndsWithQuestion() && mPending.size() > 1 && mPending[1].CanFollowOthers();
            }
        }
        hasMoreNews = !mPending.empty();
        mEvents.insert(mEvents.end(), events.begin(), events.end());
        constexpr size_t kKept = 1000; // most applications never ask for them with NextEvent
        while (mEvents.size() > kKept)
            mEvents.pop_front();
    }
    // Comes before the answer is made, so another thread can get an event from NextEvent before
    // the application has handled it.
    mArrived.notify_all();
    // Send has already called for these commands, and a package has come since. Without another
    // call they would wait until the client asks by itself.
    if (hasMoreNews && mOptions.callsClient)
        mWire->CallClient();
    if (fault == Fault::HangUp) {
        // The package now counts as known and won't be read again, so its events must be kept
        // until the client has come back.
        mUnanswered.insert(mUnanswered.end(), events.begin(), events.end());
        return false;
    }
    // The lost events happened first and go before the new ones. An answer among them is handled
    // only now, as the round that hung up left out GoOn.
    GoOn(mUnanswered, commands);
    events.insert(events.begin(), mUnanswered.begin(), mUnanswered.end());
    mUnanswered.clear();
    if (fault == Fault::EndSession)
        return mWire->Write({});
    // The last package goes out again ahead of the answer. If it was a question, nothing follows
    // it, and the session goes on with the client's second answer.
    if (fault == Fault::Repeat && (!mWire->Write(mLast) || isAskedAgain))
        return isAskedAgain;
    for (const auto& [form, element, change] : mReader.TakeChoices())
        commands.Change(Update(form).Set(element, change));
    for (const S_Event& event : events) {
        if (mAnswer)
            mAnswer(FindRecordedChoice(event), commands);
        if (event.IsMenuRequest() && std::ranges::none_of(commands.GetNews(), &S_ElementNews::hasMenu))
            // Without an answer the client would not open a menu.
            commands.Change(Update(event.form).Menu(event.element, {}));
    }
    AddDataShot(events, commands);
    // Must be fetched before the commands are moved from in the next line.
    const std::shared_ptr<const Commands> afterDrag = commands.GetNext();
    // Only the connection gets the shortened answer; mLast has all of it, for when the client asks
    // again.
    bool sent = SendPackage(std::move(commands), fault == Fault::HangUpInAnswer ? mFirstBytes : SIZE_MAX);
    for (const Commands* next = afterDrag.get(); sent && next; next = next->GetNext().get())
        sent = SendPackage(*next);
    // False ends Serve, and Run then hangs up. That is how these two faults break the connection
    // after the answer has been written.
    return sent && fault != Fault::HangUpInAnswer && fault != Fault::HangUpAfter;
}

} // namespace sample
