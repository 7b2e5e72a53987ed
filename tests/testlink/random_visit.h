// A random visit to an application, recorded or replayed. VISITS in the environment chooses other seeds: VISITS=17,
// VISITS="5 100-200". With DELAY=1500 the server of the replay needs that many milliseconds for each answer, and with
// BOTH=1 also the server of the recording. ACTS=30 sets the number of actions in each visit.
#pragma once

#include "tests/client_run.h"
#include "tests/control/game/hand.h"
#include "tests/testlink/test_tool.h"

#include "forms/window_owners.h"
#include "graphics/cache/cache_folder.h"

#include "platform/testing/answers.h"
#include "platform/window/tree.h"

#include <functional>
#include <regex>
#include <thread>

namespace random_visit {

using namespace client;
using namespace sample;

struct S_Visit
{
    std::optional<S_RecorderAction> told; // the result that the test tool got
    std::vector<std::string> heard;       // the events that the server got
    std::string story;
    std::map<std::string, std::string> pictures; // pictures of the forms, by the names in the steps
};

// All windows of elements that the user can reach, on all forms.
inline std::vector<HWND> FindElementWindows()
{
    std::vector<HWND> found, open = platform::TopLevelHandles();
    while (!open.empty()) {
        const HWND window = open.back();
        open.pop_back();
        if (!platform::IsWindowVisible(window))
            continue;
        if (FindElementAround(window))
            found.push_back(window);
        for (HWND part = platform::GetWindow(window, platform::GW_CHILD); part;
             part = platform::GetWindow(part, platform::GW_HWNDNEXT))
            open.push_back(part);
    }
    std::ranges::reverse(found);
    return found;
}

// Input for web pages and for windows of components is not recorded, so the random user leaves them alone.
class Others final : public game::I_Guests
{
public:
    Others() { game::hand::guests = this; }
    ~Others() { game::hand::guests = nullptr; }
    bool TakeClick(POINT point) override { return IsTheirs(platform::WindowFromPoint(point)); }
    bool TakeKey(int, std::u16string_view, std::initializer_list<int>) override
    {
        return IsTheirs(platform::GetFocus());
    }

private:
    static bool IsTheirs(HWND window)
    {
        const C_Client__Element* element = FindElementAround(window);
        return element &&
               (element->GetTypeCode() == COM_CreateWebBrowser || element->GetTypeCode() == COM_CreateAX_Control);
    }
};

class Visitor
{
public:
    explicit Visitor(uint32_t seed)
        : mDice(seed)
    {
        if (const char* const acts = std::getenv("ACTS"))
            mLeft = std::atoi(acts);
    }
    std::string Visit()
    {
        GoOnInLoops();
        while (mLeft > 0) {
            Act();
            Screen().Run().Wait(1000); // so that the next click is no double click
        }
        Screen().DropSteps();
        // Events that an open question holds back would never reach the server.
        while (C_Client__Controller::GetCurrent()->GetConnection().IsSpecialDialogShown()) {
            game::hand::Press(VK_RETURN);
            Screen().Run().Wait(1000);
        }
        return mStory;
    }

private:
    void Act()
    {
        --mLeft;
        const std::vector<HWND> windows = FindElementWindows();
        if (!windows.empty())
            mStory += game::ActSomehow(mDice, windows) + '\n';
    }
    // Menus and questions have message loops of their own, in which the random user must continue.
    void GoOnInLoops()
    {
        Screen().Later([this] {
            GoOnInLoops();
            if (mLeft > 0)
                Act();
            else
                game::hand::Press(mLeft-- % 4 ? VK_ESCAPE : VK_RETURN); // menu bars need Escape twice
        });
    }

    const Others mOthers;
    game::Dice mDice;
    int mLeft = 8;
    std::string mStory;
};

// Collects the events that the user has caused. Left out are: the event that ends each step of a replay, requests for
// menus, messages of pages and documents that have loaded, answers to questions, places (which are often sent beside
// the events), immediate repetitions, and focus changes on the way to the last one.
inline void Hear(S_Event event, std::vector<std::string>& heard)
{
    constexpr int32_t kOfNobody[] = {0,
                                     COM_TD_SetEventElement,
                                     COM_TAB_UpdateCurrentCellRect,
                                     COM_ExternalDataReceived,
                                     COM_AX_OLE_ShowWindowN,
                                     COM_OOB_Returns_C_Buffer,
                                     COM_OOB_Returns_int,
                                     COM_OOB_Returns_long};
    const bool isPlaceOfForm = event.code == COM_Msk_UpdatePosSize && event.element == 0;
    if (std::ranges::count(kOfNobody, event.code) || event.IsMenuRequest() || isPlaceOfForm)
        return;
    if (event.code == COM_SetFocus) {
        event.numbers.resize(1);
        if (!heard.empty() && heard.back().starts_with("COM_SetFocus"))
            heard.pop_back();
    }
    for (std::string& value : event.texts) {
        if (value == "-nan") // both signs of NaN are the same
            value = "nan";
    }
    std::ostringstream text;
    text << event;
    constexpr int32_t kOnce[] = {COM_OutTrigger, COM_Form_Activated, COM_UpdateElement};
    if (heard.empty() || heard.back() != text.str() || std::ranges::count(kOnce, event.code))
        heard.push_back(text.str());
}

// Returns the text between the next `name` and the tag after it, and moves `at` there.
inline std::string FindElement(const std::string& xml, std::string_view name, size_t& at)
{
    at = xml.find(name, at);
    const size_t start = at == xml.npos ? at : at + name.size();
    at = xml.find('<', start);
    return at == xml.npos ? std::string() : xml.substr(start, at - start);
}

inline void KeepPictures(S_Visit& visit)
{
    if (!std::getenv("PICTURES") || !visit.told)
        return;
    for (const C_StringList& list : visit.told->lists) {
        for (const C_StringU& session : list) {
            const std::string xml = Unpack(session);
            for (size_t at = 0; at != xml.npos;) {
                const std::string name = FindElement(xml, "<SSS>", at);
                if (const auto png = C_GrafikCacheFolder::GetProcessFolder().ReadFile(C_StringA(name)))
                    visit.pictures[name] = std::string(png->GetView());
            }
        }
    }
}

using Steps = std::function<std::string()>; // returns a description of the actions

template <class Application> S_Visit Run(S_RecorderAction word, const Steps& steps = {})
{
    const TestStage stage;
    SetPasswordKey();
    platform::Answers().LetBoxesAppear();
    const auto nothing = [](auto&) { return platform::Choice::Cancel; };
    platform::SetChoiceHooks({nothing, nothing, nothing, nothing});
    const char* const delay = std::getenv("DELAY");
    S_Visit visit;
    Tool tool;
    tool.Begin(std::move(word));
    {
        Application application;
        const Server server(application.Start(), [&](const S_Event& event, Commands& commands) {
            Hear(event, visit.heard);
            if (delay && (!steps || std::getenv("BOTH")))
                std::this_thread::sleep_for(std::chrono::milliseconds(std::atoi(delay)));
            application.Answer(event, commands);
        });
        const ClientRun run(C_StringA(server.GetStartText() + tool.GetStartText()).ToStringU(), 700, 480);
        if (steps)
            visit.story = steps();
    }
    // When the client closes, its forms close, and the last change of the focus may not have been sent.
    while (!visit.heard.empty() &&
           (visit.heard.back().starts_with("COM_RequestClose") || visit.heard.back().starts_with("COM_SetFocus")))
        visit.heard.pop_back();
    visit.told = tool.GetResult();
    KeepPictures(visit);
    return visit;
}

// Lists one event in each line, with its value and path; of focus changes only the target. Clicks outside of all
// elements are numbered.
inline std::string ListEvents(const C_StringU& package)
{
    int32_t version;
    const std::string text(DecodeStepPackageText(package.ToStringA(), version).ToStringA().GetView());
    const std::regex fromWhere("(~1010~0~|~3003~)-?[0-9]+");
    std::vector<std::string> lines;
    for (const char* part : {"EVTID", "SBCCONTENT", "CONTENT", "QTDGUID"}) {
        const std::string head = std::string("name=\"") + part + "\"\r\n\r\n";
        const size_t start = text.find(head);
        if (start == text.npos)
            continue;
        std::istringstream values(
            text.substr(start + head.size(), text.find("\r\n", start + head.size()) - start - head.size()));
        size_t i = 0;
        for (std::string value; std::getline(values, value, ';'); ++i) {
            lines.resize(std::max(lines.size(), i + 1));
            lines[i] += std::regex_replace(value, fromWhere, "$1") + "  ";
        }
    }
    std::string all;
    for (const std::string& line : lines)
        all += line + '\n';
    return all;
}

// Calls the function with each seed that VISITS names, or with the usual ones.
inline void ForEachSeed(const char* usual, const std::function<void(uint32_t)>& play)
{
    const char* const wanted = std::getenv("VISITS");
    std::istringstream text(wanted ? wanted : usual);
    for (uint32_t seed = 0, last = 0; text >> seed;) {
        last = seed;
        if (text.peek() == '-')
            text.ignore() >> last;
        for (; seed <= last; ++seed)
            play(seed);
    }
}

} // namespace random_visit
