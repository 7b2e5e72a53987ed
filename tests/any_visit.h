// A visit of a random user to a server that also sends something after each of his steps. The server answers on the
// client's own thread, so that a slow machine changes nothing. Visits to servers that only answer: visits/visit.h.
#pragma once

#include "tests/chance.h"
#include "tests/client_run.h"
#include "tests/outcomes.h"
#include "tests/resized_forms.h"

#include "forms/element_description.h"

#include "comm/transport.h"

#include "base/xml/xml_string.h"

#include "platform/dialog/choices.h"
#include "platform/system/system_values.h"
#include "platform/testing/acts.h"
#include "platform/testing/answers.h"
#include "platform/testing/random_user.h"

#include <algorithm>
#include <regex>
#include <sstream>

namespace any {

constexpr int32_t kMostElements = 600; // their numbers are below

// The connection to the server. What he says comes as the answer to the client's next package.
class Link : public client::I_Transport
{
public:
    using Answer = std::function<void(const sample::S_Event& event, sample::Commands& commands)>;

    Link(const sample::Commands& start, Answer answer)
        : mAnswer(std::move(answer))
    {
        mReader.Learn(start.GetNews());
    }
    // While a menu is open or something is dragged, the client takes nothing, and what was said before still waits.
    void Say(sample::Commands news) { mNews.Add(std::move(news)); }

    bool IsConnected() const override { return true; }
    bool Reopen() override { return true; }
    Sent Send(const client::S_OutgoingPackage& package) override
    {
        sample::C_Buffer body =
            sample::C_Buffer::FromBytes(package.records.data(), static_cast<int32_t>(package.records.size()));
        mEvents = mReader.Read(body);
        return Sent::Yes;
    }
    S_Received Receive(bool) override
    {
        sample::Commands commands = std::exchange(mNews, {});
        for (const sample::S_Event& event : std::exchange(mEvents, {}))
            mAnswer(event, commands);
        mNews = commands.TakeRest().value_or(sample::Commands()); // what follows a question must wait for its answer
        mReader.Learn(commands.GetNews());
        if (commands.IsEmpty())
            commands.Raw(client::COM_NOTHING__);
        const sample::C_Buffer& package = commands.GetBuffer();
        return {package, package.GetDataLength(), mCounter++, package.GetDataLength()};
    }

private:
    const Answer mAnswer;
    sample::Commands mNews;
    std::vector<sample::S_Event> mEvents;
    sample::EventReader mReader;
    int32_t mCounter = 1'000'000; // larger than those that the client had before
};

inline std::string Line(const sample::S_Event& event)
{
    std::ostringstream text;
    text << event;
    for (const std::string& bytes : event.texts) // those that are no text are shown only with their length
        text << ' ' << DigestOf(bytes.data(), bytes.size());
    std::string line = text.str() + "; ";
    std::ranges::replace(line, '\n', ' ');
    return line;
}

// What test tools see of all forms, and the paths by which they find an element again.
inline std::string Describe(const client::C_DeskFrontController& controller)
{
    using namespace client;
    std::string text;
    int32_t counter = 0;
    for (C_Client__Form* const form : controller.GetForms()) {
        C_XmlString xml;
        WriteElementXml(*form, xml, true);
        text += std::string(xml.GetString().ToStringA().GetText()) + WriteX3DPage(*form).GetText();
    }
    for (int32_t id = 0; id < kMostElements; ++id)
        if (const C_Client__Element* const element = controller.FindElement(id))
            for (const C_StringA& line : {DescribeElement(*element), GetRecorderPath(*element), GetNamePath(*element),
                                          DumpElement(*element, {}, counter)})
                text += std::string(line.GetText()) + '\n';
    // Windows and submenus have other numbers in each run.
    return std::regex_replace(text, std::regex(R"(HWND *:[^\n]*|H="\d{5,}")"), "");
}

enum class User {
    Anywhere,
    AlsoAtEdges, // of elements, which he would rarely hit: frames and bars are dragged there, and tabs are closed.
                 // Where sizes are tiny, he also makes forms so small.
    HoldsKeys    // while he drags or clicks in elements: Ctrl, Alt or Shift
};

inline std::vector<platform::RECT> PlacesOfElements(const client::C_DeskFrontController& controller)
{
    std::vector<platform::RECT> places;
    for (int32_t id = 0; id < kMostElements; ++id) {
        const client::C_Client__Element* const element = controller.FindElement(id);
        platform::RECT place;
        if (element && platform::IsWindowVisible(element->GetHwnd()) &&
            platform::GetWindowRect(element->GetHwnd(), &place))
            places.push_back(place);
    }
    return places;
}

inline std::string InWords(platform::POINT at)
{
    return ' ' + std::to_string(at.x) + ' ' + std::to_string(at.y);
}

inline std::string WorkWithKeyHeld(const client::C_DeskFrontController& controller, Chance& chance)
{
    using namespace platform;
    const std::vector<RECT> places = PlacesOfElements(controller);
    if (places.empty())
        return {};
    const RECT place = chance.One(places);
    const auto somewhere = [&] {
        const LONG x = place.left + chance.UpTo(static_cast<size_t>(place.right - place.left) + 1);
        return POINT{x, place.top + chance.UpTo(static_cast<size_t>(place.bottom - place.top) + 1)};
    };
    const int held = chance.One({VK_CONTROL, VK_MENU, VK_SHIFT});
    const POINT from = somewhere();
    const std::string act = chance.OneIn(3) ? "click" + InWords(from) : "drag" + InWords(from) + InWords(somewhere());
    Screen().HoldKey(held);
    Act(act);
    Screen().LetKeyGo(held);
    return act + " with " + std::to_string(held) + "; ";
}

inline std::string WorkAtSomeEdge(const client::C_DeskFrontController& controller, Chance& chance)
{
    using namespace platform;
    const std::vector<RECT> places = PlacesOfElements(controller);
    if (places.empty())
        return {};
    const RECT place = chance.One(places);
    const int outside = chance.One({-12, -3, -1, 0, 2, 8});
    const bool isUpright = chance.OneIn(2), isFar = chance.OneIn(2);
    POINT at{place.left + chance.UpTo(static_cast<size_t>(place.right - place.left) + 1),
             place.top + chance.UpTo(static_cast<size_t>(place.bottom - place.top) + 1)};
    (isUpright ? at.x : at.y) =
        isFar ? (isUpright ? place.right : place.bottom) - 1 + outside : (isUpright ? place.left : place.top) - outside;
    std::string act = "click" + InWords(at);
    if (!chance.OneIn(3)) {
        POINT to = at;
        to.y += chance.One({-50, -4, 0, 6, 30});
        to.x += chance.One({-60, -7, 0, 5, 40});
        act = "drag" + InWords(at) + InWords(to);
    }
    Act(act);
    return act + "; ";
}

// Returns a line for each step, with a digest of the screen and what the server has heard; then how the forms are
// described. The server has the functions Start, Next and Answer, as in any_elements.h.
template <class Shown> std::string Play(uint32_t seed, Shown& shown, int steps = 24, User user = User::Anywhere)
{
    using namespace client;
    constexpr RECT kScreen{0, 0, 900, 560};
    const TestStage stage(true); // with letters that are the same on all systems
    SetMonitors({{kScreen, kScreen}});
    platform::Answers().LetBoxesAppear();
    const auto nothing = [](auto&) { return platform::Choice::Cancel; };
    platform::SetChoiceHooks({nothing, nothing, nothing, nothing});

    const sample::Commands start = shown.Start();
    const sample::Server greeter(start);
    ClientRun run(greeter, kScreen.right, kScreen.bottom);
    // The client remembers where the mouse was, and whether it still has to rest there, also from the test before.
    for (const POINT place : {POINT{899, 559}, POINT{898, 559}})
        Screen().Move(place);

    std::string heard; // since the last step
    Link* const link = new Link(start, [&](const sample::S_Event& event, sample::Commands& commands) {
        heard += Line(event);
        shown.Answer(event, commands);
    });
    run.Controller().TakeTransport(std::unique_ptr<I_Transport>(link));
    Chance chance(seed);
    bool isSending = false; // a dialog that the news open is seen while they are sent
    const auto see = [&] {
        if (!std::exchange(isSending, true)) {
            link->Say(shown.Next());
            run.Controller().SendHeartbeat(true);
            Screen().Run();
            if (user == User::AlsoAtEdges && chance.OneIn(2))
                heard += WorkAtSomeEdge(run.Controller(), chance);
            if (user == User::HoldsKeys && chance.OneIn(2))
                heard += WorkWithKeyHeld(run.Controller(), chance);
            if (user == User::AlsoAtEdges && TinySizes::AreOn() && chance.OneIn(4))
                heard += ResizeSomeForm(run.Controller(), chance) + "; ";
            isSending = false;
        }
        const std::vector<uint32_t> pixels = Screen().Pixels();
        return DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]) + ' ' + std::exchange(heard, {});
    };
    const std::string story = platform::RandomUser(seed, see, steps).Work();
    return story + Describe(run.Controller());
}

} // namespace any
