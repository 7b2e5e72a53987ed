/*
 * Runs a desk, a stock of crates and a clerk as three processes with a form each. Start creates
 * the servers of the other two, shows the desk and has the stock's process started; the answer to
 * that fills the stock's panel and starts the clerk. An order is a call from the desk that
 * AnswerStock decides, and the desk learns the outcome only from the text that comes back. mLeft
 * is changed by the stock's handler and mLetters by the clerk's, while the desk's Answer touches
 * neither.
 */
#include "sample/applications/workplace/workplace.h"

#include "sample/elements/label.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/process_panel.h"
#include "sample/elements/push_button.h"

#include "comm/commands.h"

#include <thread>

namespace sample {

namespace {

enum Process : int32_t { kDesk, kStock, kClerk };

// The forms of different processes may use the same numbers.
enum Id : int32_t {
    kForm = 100,
    kAll = 102,
    kText = 201,
    kOrder = 202,
    kStockRoom = 203,
    kClerkRoom = 204,
    kCount = 205,
    kName = 206,
    kAsk = 207,
};

enum Request : int32_t { kStartStock = 10, kStartClerk, kTake, kQuestion };

// The caption of the order button names this number too, so both have to change together.
constexpr int32_t kCrates = 5; // the size of an order

std::string Crates(int32_t count)
{
    return std::to_string(count) + " crates are left";
}

std::string StartTextOf(const Server& server, const char* name)
{
    return server.GetStartText() + " -mpf_sid=" + name;
}

} // namespace

// --- The desk -------------------------------------------------------------------------------------------------------

Commands Workplace::Start()
{
    // StartStock runs right here and its form is given to the server, while the lambda is kept for
    // later events. It holds this, so the Workplace must stay in its place as long as the servers
    // exist. They are its last members and are therefore destroyed before the data their handlers
    // use.
    mStock = std::make_unique<Server>(
        StartStock(), [this](const S_Event& event, Commands& commands) { AnswerStock(event, commands); });
    mClerk = std::make_unique<Server>(
        StartClerk(), [this](const S_Event& event, Commands& commands) { AnswerClerk(event, commands); });
    const Form form =
        Form(kForm, "Workplace")
            .Size(640, 300)
            .Scrolls(kAll, 640, 300)
            .Add(PushButton(kOrder, "&Order 5 crates").At(20, 20, 130, 26))
            .Add(Label(kText, "Nothing is ordered yet").At(170, 24, 440, 18))
            .Add(ProcessPanel(kStockRoom)
                     .At(20, 70, 290, 210)
                     .Anchored({.right = Anchor::Proportional, .bottom = Anchor::MovesAlong})
                     .Framed())
            .Add(
                ProcessPanel(kClerkRoom)
                    .At(330, 70, 290, 210)
                    .Anchored({.left = Anchor::Proportional, .right = Anchor::MovesAlong, .bottom = Anchor::MovesAlong})
                    .Framed());
    Commands commands = Commands().Language(kEnglish).Fonts({"Open Sans 9"}).Show(form);
    // Only the stock is started here. The clerk has to wait for the answer in Answer, so the two
    // processes start one after the other.
    StartProcess(commands, kStartStock, kStock, StartTextOf(*mStock, "stock"));
    return commands;
}

void Workplace::Answer(const S_Event& event, Commands& commands)
{
    if (event.IsAnswerTo(kStartStock)) {
        // The answer is the number of the new process, which the panel needs to show it.
        commands.Change(Update(kForm).Set(kStockRoom, ProcessPanel::Process(event.GetAnswer())));
        StartProcess(commands, kStartClerk, kClerk, StartTextOf(*mClerk, "clerk"));
    } else if (event.IsAnswerTo(kStartClerk)) {
        commands.Change(Update(kForm).Set(kClerkRoom, ProcessPanel::Process(event.GetAnswer())));
    } else if (event.IsClick(kOrder)) {
        // AnswerStock does not look at the text of the call: each call is an order for kCrates.
        CallProcess(commands, kTake, kStock, "take");
    } else if (event.IsAnswerTo(kTake)) {
        // There are three outcomes. An answer other than 1 is shown as a busy stock, 1 with an
        // empty text means that too few crates were left, and 1 with a text brings the number that
        // remains.
        const bool isDone = event.GetAnswer() == 1;
        const std::string left = GetCallText(event);
        commands.Change(Update(kForm).Caption(kText, !isDone        ? "The stock is busy. Please try again later."
                                                     : left.empty() ? "The stock is empty."
                                                                    : "Ordered: " + left));
    } else if (event.IsCloseRequest()) {
        commands.CloseClient();
    }
}

// --- The stock ------------------------------------------------------------------------------------------------------

Commands Workplace::StartStock() const
{
    const Form form = Form(kForm, "Stock")
                          .Size(290, 200)
                          .Add(Label(kText, Crates(mLeft)).At(20, 20, 250, 18))
                          .Add(PushButton(kCount, "&Count them").At(20, 50, 110, 26));
    return Commands().Language(kEnglish).Fonts({"Open Sans 9"}).Show(form);
}

void Workplace::AnswerStock(const S_Event& event, Commands& commands)
{
    if (event.IsClick(kCount)) {
        std::this_thread::sleep_for(mCounting); // the other two processes go on meanwhile
        commands.Change(Update(kForm).Caption(kText, Crates(mLeft) + ", counted"));
    } else if (IsCall(event)) {
        // An order is filled completely or not at all. The 40 crates last for eight orders: the
        // first leaves 35, the eighth leaves 0, and the ninth changes nothing.
        const bool isEnough = mLeft >= kCrates;
        mLeft -= isEnough ? kCrates : 0;
        commands.Change(Update(kForm).Caption(kText, Crates(mLeft)));
        // An empty text is the sign of a refusal, so a filled order must send some text, even when
        // 0 crates are left.
        AnswerCall(commands, isEnough ? Crates(mLeft) : "");
    } else if (event.IsCloseRequest()) {
        commands.CloseClient();
    }
}

// --- The clerk ------------------------------------------------------------------------------------------------------

Commands Workplace::StartClerk() const
{
    const Form form = Form(kForm, "Clerk")
                          .Size(290, 200)
                          .Add(Label(kText, "A letter to").At(20, 20, 70, 22).With(Label::kVerticallyCentred))
                          .Add(MaskEdit(kName, "Anna").At(100, 20, 160, 22).With(MaskEdit::kVerticallyCentred).Framed())
                          .Add(PushButton(kAsk, "&Send it").At(20, 56, 110, 26));
    return Commands().Language(kEnglish).Fonts({"Open Sans 9"}).Show(form);
}

// The click only asks. A letter is counted when yes comes back for kQuestion, so the first one
// shows Sent: 1; another answer changes nothing.
void Workplace::AnswerClerk(const S_Event& event, Commands& commands)
{
    if (event.IsClick(kAsk))
        commands.Message(kQuestion, "Clerk", "Shall the letter go?", MessageKind::Question);
    else if (event.IsAnswer(kQuestion, kYes))
        commands.Change(Update(kForm).Caption(kText, "Sent: " + std::to_string(++mLetters)));
    else if (event.IsCloseRequest())
        commands.CloseClient();
}

} // namespace sample
