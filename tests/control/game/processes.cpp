// Panels with forms of parallel processes, which have threads and servers of their own. The server of the outer form
// moves a process from one panel to another, hides the panels, and removes them.

#include "tests/control/game/hand.h"
#include "tests/control/game/kinds.h"

#include "sample/elements/mask_edit.h"
#include "sample/elements/process_panel.h"
#include "sample/elements/push_button.h"
#include "sample/processes.h"
#include "sample/server.h"

#include "control/processes/registry.h"

#include "platform/system/code_pages.h"
#include "platform/testing/screen.h"

namespace game {

using namespace sample;

namespace processes {

// Gives a random game panels whose contents are processes with servers of their own. A panel's
// value is the number of a process as text. The company starts both processes, and one action in
// four lets such a server change its own field while the outer form stays as it is. In the end the
// text on the screen is compared with what the server of that process was told. The events of a
// process arrive on their own schedule, so the text a server knows is kept under a lock and the
// comparison is repeated.
constexpr int32_t kHeight = 115, kProcesses = 2, kFirstForm = 50'000;

// A server whose form has one field; it knows the text in it.
class Process
{
public:
    // The order of the fields matters: Describe() needs mForm, and Answer() needs mLock and
    // mKnown, so all three must be declared before mServer. Process 1 gets the form 50100 and the
    // field 50105, process 2 the form 50200 and the field 50205.
    explicit Process(int32_t number)
        : mForm(kFirstForm + 100 * number)
        , mServer(Describe(), [this](const S_Event& event, Commands& commands) { Answer(event, commands); })
    {
    }

    const Server& GetServer() const { return mServer; }

    // The coloured frame is added to whatever the caller passes, so a change of visibility never
    // takes the frame away.
    void SetAttributes(uint32_t attributes)
    {
        mServer.Send(
            Commands().Change(Update(mForm).Attributes(Field(), {attributes | Element::kColouredFrame.attributes})));
    }

    std::string FindFault(HWND frame)
    {
        // An empty result also means that nothing can be judged now. The field reports only when
        // the user leaves it, so while it has the focus its text may be newer than mKnown.
        const HWND field = FindField(frame);
        // While a question is open, the field has not sent its text yet.
        if (!field || field == platform::GetFocus() ||
            platform::GetAncestor(field, platform::GA_ROOT) != platform::GetActiveWindow())
            return {};
        const std::string shown = platform::Utf8FromWide(platform::WindowText(field));
        const std::scoped_lock guard(mLock);
        return shown == mKnown
                   ? ""
                   : "the field of a process shows \"" + shown + "\", but its server knows \"" + mKnown + '"';
    }

private:
    int32_t Field() const { return mForm + 5; }

    Commands Describe() const
    {
        return Commands().Show(Form(mForm, "Process")
                                   .Size(150, kHeight)
                                   .Add(MaskEdit(Field(), "").At(5, 5, 100, 21).Reports(Element::kLeaving))
                                   .Add(PushButton(mForm + 6, "Press").At(5, 30, 60, 24))
                                   .Add(MaskEdit(mForm + 7, "").At(5, 60, 100, 21)));
    }

    void Answer(const S_Event& event, Commands& commands)
    {
        // FindFault() reads mKnown from the thread of the test, so both sides take the lock.
        const std::scoped_lock guard(mLock);
        if (event.IsValueOf(Field()))
            mKnown = event.GetText();
        if (event.IsCloseRequest())
            commands.CloseClient();
    }

    // Searches the child windows depth first, as the field may lie several levels below the frame.
    // Returns 0 when there is none.
    HWND FindField(HWND window) const
    {
        for (HWND part = platform::GetWindow(window, platform::GW_CHILD); part;
             part = platform::GetWindow(part, platform::GW_HWNDNEXT)) {
            if (platform::GetDlgCtrlID(part) == Field())
                return part;
            if (const HWND inside = FindField(part))
                return inside;
        }
        return 0;
    }

    const int32_t mForm;
    std::mutex mLock;
    std::string mKnown;
    Server mServer;
};

class Processes : public I_Company
{
public:
    Processes()
    {
        for (int32_t number = 1; number <= kProcesses; ++number)
            mProcesses.push_back(std::make_unique<Process>(number));
        // Act() is a plain function without an object, and finds the processes through this
        // pointer. Therefore only one company may exist at a time.
        current = this;
    }
    ~Processes() override { current = nullptr; }

    void Bring(Commands& start) override
    {
        for (int32_t number = 1; number <= kProcesses; ++number)
            StartProcess(start, 0, number, Get(number).GetServer().GetStartText());
    }
    void Calm() override {}

    // The processes send their events later, so the check is repeated for a while.
    std::string FindFault() override
    {
        constexpr int kPatience = 20;
        // The first check comes before any waiting, so a right state costs no time. A fault counts
        // only if it outlasts 20 more checks.
        std::string fault = FindFaultNow();
        for (int i = 0; i < kPatience && !fault.empty(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            platform::Screen().Wait(100);
            fault = FindFaultNow();
        }
        return fault;
    }

    // Numbers start at 1, the vector at 0. For 0 or 3, at() throws.
    Process& Get(int32_t number) { return *mProcesses.at(static_cast<size_t>(number - 1)); }

    static Processes* current;

private:
    std::string FindFaultNow()
    {
        // A process that has no thread at the moment is passed over.
        for (int32_t number = 1; number <= kProcesses; ++number)
            if (const auto thread = FindMPFProcess(number))
                if (const std::string fault = Get(number).FindFault(thread->GetWindow()); !fault.empty())
                    return fault;
        return {};
    }

    std::vector<std::unique_ptr<Process>> mProcesses;
};
Processes* Processes::current = nullptr;

std::string Act(Dice& dice, std::span<const HWND> windows)
{
    if (!dice.OneIn(4))
        return ActSomehow(dice, windows);
    constexpr uint32_t kVisible = Element::kVisible.attributes, kEnabled = Element::kEnabled.attributes;
    // The full set stands here twice, so that the field stays usable in half of the cases.
    constexpr uint32_t kChoices[] = {kVisible | kEnabled, kVisible | kEnabled, kVisible, kEnabled};
    const int32_t number = 1 + dice.UpTo(kProcesses);
    const uint32_t attributes = dice.Pick(kChoices);
    Processes::current->Get(number).SetAttributes(attributes);
    return "waits while process " + std::to_string(number) + " gives its field the attributes " +
           std::to_string(attributes);
}

constexpr S_Kind kKinds[] = {
    {.name = "panel with a process",
     .height = kHeight,
     .make = [](int32_t id, const std::string& value) -> Element {
         return ProcessPanel(id, std::stoi(value)).Framed();
     },
     .choose = [](Dice& dice, const std::string&) { return std::to_string(dice.UpTo(kProcesses + 1)); },
     .set = [](const std::string& value) { return ProcessPanel::Process(std::stoi(value)); },
     .textOf = [](const std::string&) { return std::string(); }},
};

} // namespace processes

// The company must be invited before the first action, because its constructor sets the pointer
// that Act() uses.
const S_Cast kProcessPanels{
    .kinds = processes::kKinds, .act = processes::Act, .invite = []() -> std::unique_ptr<I_Company> {
        return std::make_unique<processes::Processes>();
    }};

} // namespace game
