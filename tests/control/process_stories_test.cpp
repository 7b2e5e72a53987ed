// Three processes of one application go through random events: they call each other, close each other, and lose their
// connections, while the user clicks. In all cases, each question of a server that still exists must get one answer,
// and all threads must end.

#include "tests/client_run.h"

#include "control/processes/registry.h"

#include "sample/elements/process_panel.h"
#include "sample/processes.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

using namespace client;
using sample::Commands;
using sample::Fault;
using sample::Form;
using sample::ProcessPanel;
using sample::PushButton;
using sample::S_Event;
using sample::Server;
using sample::Update;

namespace process_stories_test {

#ifdef __SANITIZE_THREAD__
constexpr int kStories = 200;
#else
constexpr int kStories = 30; // few, since the build with the thread sanitizer runs all of them
#endif
constexpr int kLength = 12;
// More processes need more than a new number here: the first form has just the panels 110 and 111
// for the others, and the search for a button builds its caption from a single digit.
constexpr int kProcesses = 3; // including the first one
constexpr char kCall[] = "story";
constexpr int kLongestAnswer = 30; // in seconds

// One random story, told by a seed. The seed fixes which steps are taken, but not how the threads
// interleave. The servers call back into this object through a captured this, so it must stay
// where it is.
class Story
{
public:
    explicit Story(unsigned seed)
        : mChance(seed)
    {
        // The index in mServers is the number of the process. The servers must be there before the
        // client starts, since it connects to the first one at once.
        for (int32_t process = 0; process < kProcesses; ++process)
            mServers.push_back(
                std::make_unique<Server>(Start(process), [this, process](const S_Event& event, Commands& commands) {
                    Answer(process, event, commands);
                }));
        mRun.emplace(*mServers[0]);
        for (int32_t process = 1; process < kProcesses; ++process)
            StartProcess(process);
    }

    void Play()
    {
        for (int step = 0; step < kLength; ++step)
            TakeStep();
        // After a broken connection, the reconnect takes some seconds, and the next heartbeats bring the missing
        // answers.
        for (int second = 0; second < kLongestAnswer && !IsAllAnswered(); ++second)
            Screen().Wait(1000);
        // Stands after the steps, because the trace takes the text as it is now. A failure below
        // then shows the whole story.
        SCOPED_TRACE(mTold);
        EXPECT_TRUE(IsAllAnswered()) << Describe();
        // The check above asks for missing answers, this one for surplus ones. It also covers
        // processes that have ended. After a fault, a second answer to the same question is
        // accepted.
        for (const auto& [process, questions] : mQuestions)
            for (const int32_t question : questions)
                EXPECT_LE(mAnswers[question], mHadFault.contains(process) ? 2 : 1) << "question " << question;
        // The client has to end before its threads and the owner of the lock can be checked.
        mRun.reset();
        EXPECT_EQ(CountLiveMPFThreads(), 0);
        EXPECT_EQ(GetMPFLockOwner(), -1);
    }

private:
    // Matches the forms of Start: process 2 has form 300 with button 305.
    static int32_t ButtonOf(int32_t process) { return 100 * process + 105; }

    static Commands Start(int32_t process)
    {
        const int32_t id = 100 * (process + 1);
        const std::string caption = "Button " + std::to_string(process);
        Form form(id, "Form");
        form.Size(400, 300).Add(PushButton(ButtonOf(process), caption).At(10, 10, 80, 24));
        if (process == 0)
            form.Add(ProcessPanel(110).At(10, 50, 180, 200)).Add(ProcessPanel(111).At(200, 50, 180, 200));
        return Commands().Show(form);
    }

    void Answer(int32_t process, const S_Event& event, Commands& commands)
    {
        if (event.IsCloseRequest()) {
            commands.CloseClient();
            return;
        }
        Commands answer;
        // A call reaches a server in two ways: as an event of its own, or as the answer to a wait.
        // The second kind is told by its odd number and its text, since a wait can also end
        // without a call.
        if (sample::IsCall(event))
            sample::AnswerCall(answer, sample::GetCallText(event));
        else if (IsAnswerToWait(event) && sample::GetCallText(event) == kCall)
            sample::AnswerCallInWait(answer, kCall);
        if (commands.IsEmpty())
            commands = std::move(answer);
        else if (!answer.IsEmpty())
            mServers[static_cast<size_t>(process)]->Send(std::move(answer)); // another question must be answered first
    }

    // The requests of waits have odd numbers.
    static bool IsAnswerToWait(const S_Event& event)
    {
        return event.code == COM_OOB_Returns_C_Buffer && event.GetNumber() % 2 == 1;
    }

    int Choose(int count) { return std::uniform_int_distribution<int>(0, count - 1)(mChance); }

    // Notes the question before it is sent, so that a lost one shows up as missing. The counter
    // stays even: the first question gets 1002, or 1003 if it is a wait, and the next one 1004 or
    // 1005.
    int32_t Ask(int32_t process, bool toWait = false)
    {
        mLastQuestion += 2;
        mQuestions[process].push_back(mLastQuestion + toWait);
        return mLastQuestion + toWait;
    }

    void Send(int32_t process, Commands commands)
    {
        // The controller of the run belongs to process 0. The other processes fetch their commands
        // with heartbeats of their own.
        mServers[static_cast<size_t>(process)]->Send(std::move(commands));
        if (process == 0)
            mRun->Controller().SendHeartbeat(true);
    }

    void StartProcess(int32_t process)
    {
        Commands start;
        // The start is a question of process 0 too, so its answer is counted like the others.
        sample::StartProcess(start, Ask(0), process, mServers[static_cast<size_t>(process)]->GetStartText());
        Send(0, std::move(start));
        Screen().Run();
        Send(0, Commands().Change(Update(100).Set(109 + process, ProcessPanel::Process(process))));
        Screen().Run();
    }

    void TakeStep()
    {
        const int32_t process = Choose(kProcesses);
        // Picks a process other than the acting one. For process 1, the choices 0 and 1 lead to (1
        // + 1 + 0) % 3 = 2 and (1 + 1 + 1) % 3 = 0.
        const int32_t other = (process + 1 + Choose(kProcesses - 1)) % kProcesses;
        Commands commands;
        const int what = Choose(8);
        // Must keep the order of the cases below. Calls have three of the eight places, so they
        // come up most often.
        constexpr const char* kSteps[] = {"calls",  "calls",  "calls",      "waits",
                                          "closes", "breaks", "is clicked", "rests"};
        mTold += std::to_string(process) + ' ' + kSteps[what] + ' ' + std::to_string(other) + ", ";
        switch (what) {
        case 0:
        case 1:
        case 2: sample::CallProcess(commands, Ask(process), other, kCall); break;
        case 3: sample::WaitForCalls(commands, Ask(process, true), 200); break;
        case 4:
            // Process 0 is the client itself and is not closed. The commands then stay empty, and
            // no question is noted.
            if (other != 0)
                sample::CloseProcess(commands, Ask(process), other, Choose(2));
            break;
        case 5:
            // If the connection broke again too early, the client would ask the user what to do.
            if (mHadFault.insert(process).second)
                mServers[static_cast<size_t>(process)]->Next(Choose(2) ? Fault::Repeat : Fault::HangUpAfter);
            // Nothing is sent here: the fault is kept for a later exchange with this server.
            return;
        case 6:
            // The button is missing when its process has ended, and the step then does nothing.
            if (const HWND button =
                    Screen().Find(u"Button " + std::u16string(1, static_cast<char16_t>(u'0' + process))))
                Screen().Click(button);
            return;
        default: Screen().Wait(static_cast<DWORD>(Choose(1500))); return;
        }
        if (!commands.IsEmpty())
            Send(process, std::move(commands));
        // In about half of the cases the next step comes before the messages of this one are
        // handled, so that events overlap.
        if (Choose(2))
            Screen().Run();
    }

    // Only counts servers that can still get an answer. After a broken connection, a server may have forgotten its
    // questions.
    bool IsAllAnswered()
    {
        CountAnswers();
        return std::ranges::all_of(mQuestions, [this](const auto& entry) {
            const auto connection = FindConnection(entry.first);
            // Here a missing answer is excused after a fault, or when the process has gone or
            // can't be called. The test for a missing connection must come before its use.
            return mHadFault.contains(entry.first) || !connection || !connection->CanBeCalled() ||
                   std::ranges::all_of(entry.second, [this](int32_t question) { return mAnswers[question] == 1; });
        });
    }

    std::string Describe()
    {
        std::string text = "locked by " + std::to_string(GetMPFLockOwner());
        for (const auto& [process, questions] : mQuestions) {
            const auto connection = FindConnection(process);
            text += "\n" + std::to_string(process) + ' ' +
                    (connection ? C_MPFEventController::GetStateName(connection->GetState(true)) : "gone") + " misses";
            for (const int32_t question : questions)
                if (mAnswers[question] == 0)
                    text += ' ' + std::to_string(question);
        }
        return text;
    }

    void CountAnswers()
    {
        for (const auto& server : mServers) {
            // Takes the events out of the queue, so the counts must be kept from one round to the
            // next. They need no process, since question numbers are unique across the servers.
            for (S_Event event = server->NextEvent(); event.code != -1; event = server->NextEvent()) {
                const bool isAnswer = event.code == COM_OOB_Returns_int || event.code == COM_OOB_Returns_C_Buffer;
                if (isAnswer && event.GetNumber() > 0)
                    ++mAnswers[static_cast<int32_t>(event.GetNumber())];
            }
        }
    }

    std::mt19937 mChance;
    // Declared before mRun, so that the servers are destroyed after the client that talks to them.
    std::vector<std::unique_ptr<Server>> mServers;
    std::optional<ClientRun> mRun;
    std::map<int32_t, std::vector<int32_t>> mQuestions; // the request numbers of each process
    // Maps a question to the number of its answers. Reading with [] adds a zero for a question
    // without one.
    std::map<int32_t, int> mAnswers;
    std::set<int32_t> mHadFault;
    int32_t mLastQuestion = 1000;
    std::string mTold;
};

TEST(ProcessStories, RandomStoriesEndWithoutErrors)
{
    for (int seed = 0; seed < kStories; ++seed) {
        SCOPED_TRACE("story " + std::to_string(seed));
        // Each story gets a fresh stage, which is made before the story and so outlives it.
        TestStage stage;
        Story(static_cast<unsigned>(seed)).Play();
        if (HasFailure())
            return;
    }
}

} // namespace process_stories_test
