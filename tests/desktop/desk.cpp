// The server of all cases, and of the clerk. Each of its forms has a field, a button "Go" and a label at the same
// places; the desk also has a text and a panel for the form of a parallel process. It prints what the user does, one
// line each. Lines of the standard input say what "Go" does next: "FORM MILLISECONDS ACTION", as in "Desk 3000
// question". "News MILLISECONDS ACTION" does it unasked, "Question 0 ACTION" when the next question is answered by Yes.
#include "sample/elements/label.h"
#include "sample/elements/long_text.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/menu_bar.h"
#include "sample/elements/process_panel.h"
#include "sample/elements/push_button.h"
#include "sample/processes.h"
#include "sample/server.h"

#include <algorithm>
#include <iostream>
#include <map>
#include <sstream>

using namespace sample;

namespace {

// The forms lie 100 apart and their elements add 10 to 15, so each element has a number of its
// own: "Go" is 111 on the desk and 211 on the branch. A new offset must stay below 100.
constexpr int32_t kDesk = 100, kBranch = 200, kLetter = 300, kSearch = 400, kTool = 500; // forms
constexpr int32_t kNote = 600, kMemo = 700;
constexpr int32_t kField = 10, kGo = 11, kState = 12, kText = 13, kPanel = 14, kMenu = 15; // added to the form's number
constexpr int32_t kQuestion = 1, kMessage = 2, kStarted = 3;                               // requests

const std::map<int32_t, std::string> kNames = {{kDesk, "Desk"},     {kBranch, "Branch"}, {kLetter, "Letter"},
                                               {kSearch, "Search"}, {kTool, "Tool"},     {kNote, "Note"},
                                               {kMemo, "Memo"}};

// The default plan has no delay and an empty action, which matches nothing in Act, so "Go" without
// a plan just prints its two lines.
struct S_Plan
{
    int milliseconds = 0;
    std::string action;
};
// Guards the plans and also std::cout, which several threads share. It is not recursive: code that
// holds it must not call Say, so ReadPlans prints "planned" itself.
std::mutex lock;
std::map<std::string, S_Plan> plans;

void Say(std::string line)
{
    std::ranges::replace(line, '\n', '|'); // each thing is one line
    const std::lock_guard guard(lock);
    std::cout << line << std::endl;
}

Form MakeForm(int32_t id, int32_t width, int32_t height)
{
    return Form(id, kNames.at(id))
        .Size(width, height)
        .Add(MaskEdit(id + kField).At(10, 10, 200, 22).Framed().Reports(MaskEdit::kLeaving))
        .Add(PushButton(id + kGo, "&Go").At(10, 40, 80, 26))
        .Add(Label(id + kState, "").At(100, 44, 110, 18));
}

class Desk
{
public:
    Desk()
        : mBranch(Start().Show(MakeForm(kBranch, 400, 80)), AnswerFunction())
        , mServer(Start().Show(MakeDesk()), AnswerFunction())
    {
        Say(mServer.GetStartText());
    }

    void ReadPlans()
    {
        for (std::string line, form; std::getline(std::cin, line);) {
            S_Plan plan;
            std::istringstream(line) >> form >> plan.milliseconds >> plan.action;
            // The wait has its own thread so that further lines are read meanwhile. That thread
            // copies the plan, which ends with this pass of the loop, but refers to the desk,
            // which main leaves without destroying.
            if (form == "News")
                std::thread([this, plan] {
                    std::this_thread::sleep_for(std::chrono::milliseconds(plan.milliseconds));
                    Commands news;
                    Act(kDesk, plan.action, news);
                    mServer.Send(std::move(news));
                }).detach();
            // The plan is stored before "planned" is printed and flushed, so whoever waits for
            // that line can press "Go" and find it. A second line for the same form replaces the
            // first.
            const std::lock_guard guard(lock);
            plans[form] = plan;
            std::cout << "planned" << std::endl;
        }
    }

    void WaitForEnd() { mServer.WaitForEnd(); }

private:
    static Form MakeDesk()
    {
        return MakeForm(kDesk, 440, 280)
            .Add(MenuBar(kDesk + kMenu).At(230, 10, 100, 22).Menu({{"&File", {{1, "&Open"}}}}))
            .Add(LongText(kDesk + kText, "").At(10, 80, 420, 90).Reports(LongText::kTyping))
            .Add(ProcessPanel(kDesk + kPanel).At(10, 180, 420, 90).Framed());
    }
    static Commands Start() { return Commands().Language(kEnglish).Fonts({"Arial 9"}); }

    std::function<void(const S_Event&, Commands&)> AnswerFunction()
    {
        return [this](const S_Event& event, Commands& commands) { Answer(event, commands); };
    }

    // Adds to the commands of the caller, which passes them on: Answer through its parameter, the
    // thread for news through Send. An unknown or empty action adds nothing.
    void Act(int32_t form, const std::string& action, Commands& commands)
    {
        if (action == "clear")
            commands.Change(Update(form).Set(form + kField, MaskEdit::Value("")).Caption(form + kState, "Next one"));
        if (action == "letter")
            Open(MakeForm(kLetter, 300, 150), commands);
        if (action == "note")
            Open(MakeForm(kNote, 300, 150), commands);
        if (action == "memo")
            Open(MakeForm(kMemo, 300, 150), commands);
        if (action == "tool")
            Open(MakeForm(kTool, 220, 80).Docks(kLetter), commands);
        if (action == "search")
            Open(MakeForm(kSearch, 220, 80).Modal().Shortcut(Key::Escape), commands);
        if (action == "question")
            commands.Message(kQuestion, "Question", "Do you want this?", MessageKind::Question);
        if (action == "message")
            commands.Message(kMessage, "Message", "The order is there.", MessageKind::Information);
        if (action == "close")
            commands.CloseForm(kLetter);
        // Closing comes first, as the new form has the number of the old one. Without Open, no
        // line about an empty field is printed.
        if (action == "renew") // as for another language
            commands.CloseForm(kDesk).Show(MakeDesk());
        if (action == "focus")
            commands.Change(Update(kDesk).Focus(kDesk + kText));
        if (action == "branch")
            StartProcess(commands, kStarted, 1, mBranch.GetStartText() + " -mpf_sid=branch");
    }

    static void Open(const Form& form, Commands& commands)
    {
        Say(kNames.at(form.GetId()) + " field "); // a new form has an empty one
        commands.Show(form);
    }

    // Both servers get this function, so events of the branch form arrive here too. The numbers of
    // elements differ between forms, so an event of one element matches at most one pass of the
    // loop.
    void Answer(const S_Event& event, Commands& commands)
    {
        for (const auto& [form, name] : kNames) {
            if (event.IsValueOf(form + kField))
                Say(name + " field " + event.GetText());
            if (event.IsValueOf(form + kText))
                Say(name + " text " + event.GetText());
            if (event.IsClick(form + kGo)) {
                Say(name + " go");
                // Taken before the sleep, so that the lock is free meanwhile and a plan for the
                // next click can arrive. The sleep holds back the answer to this click.
                const S_Plan plan = TakePlan(name);
                std::this_thread::sleep_for(std::chrono::milliseconds(plan.milliseconds));
                Act(form, plan.action, commands);
                Say(name + " answers");
            }
        }
        if (event.IsAnswerTo(kStarted)) {
            Say("Branch is there");
            commands.Change(Update(kDesk).Set(kDesk + kPanel, ProcessPanel::Process(event.GetAnswer())));
        }
        if (event.IsAnswerTo(kQuestion)) {
            const bool isYes = event.GetAnswer() == kYes;
            Say(isYes ? "Question yes" : "Question no");
            // A No leaves the plan for a later question. The milliseconds of this plan are not
            // used.
            if (isYes)
                Act(kDesk, TakePlan("Question").action, commands);
        }
        if (event.IsAnswerTo(kMessage))
            Say("Message read");
        if (event.IsShortcut(Key::Escape) || (event.IsCloseRequest() && event.form != kDesk)) {
            Say(kNames.at(event.form) + " closes");
            commands.CloseForm(event.form);
        } else if (event.IsCloseRequest())
            commands.CloseClient();
    }

    // Removes the plan, so it serves one click: after "Desk 3000 question" the first "Go" waits
    // three seconds and asks, the next just prints. A name without a plan gives the empty one.
    static S_Plan TakePlan(const std::string& name)
    {
        const std::lock_guard guard(lock);
        return std::exchange(plans[name], {});
    }

    Server mBranch, mServer;
};

} // namespace

int main()
{
    Desk desk;
    std::thread([&] { desk.ReadPlans(); }).detach();
    desk.WaitForEnd();
    // No destructors run, so the detached threads cannot find the desk, the lock or the plans
    // destroyed under them. What was printed is already flushed.
    std::_Exit(0); // the thread still waits for plans
}
