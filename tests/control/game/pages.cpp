// Web pages: documents with fields, which the server can also fill by scripts, and addresses with links. The program
// that shows them may be slow, stop answering, or end.

#include "tests/control/game/hand.h"
#include "tests/control/game/kinds.h"
#include "tests/control/game/lists.h"
#include "tests/control/game/page_helper.h"

#include "embedding/web/page_link.h"
#include "sample/elements/web_page.h"

namespace game {

using namespace sample;

namespace pages {

constexpr int32_t kHeight = 85;

// --- The program ----------------------------------------------------------------------------------------------------

class Pages : public I_Company, public I_Guests
{
public:
    // Registers this object for the functions that are called without it: current leads Act, Shown
    // and IsSeen to the helper. The helper is a member, so it is already complete when this body
    // runs.
    Pages()
    {
        client::C_PageLink::ForgetProgram(); // of the game before
        hand::guests = this;
        current = this;
    }
    // Both pointers are cleared, so that neither leads to this object after its game.
    ~Pages() override
    {
        hand::guests = nullptr;
        current = nullptr;
    }

    void Calm() override { helper.Calm(); }
    std::string FindFault() override { return helper.GetDisplay().FindFault(); }
    bool TakeClick(POINT point) override { return helper.TakeClick(point); }
    bool TakeKey(int key, std::u16string_view text, std::initializer_list<int> held) override
    {
        return helper.TakeKey(key, text, held);
    }

    // Null outside the lifetime of a Pages object. The functions below use it without a check, so
    // they may be called only while one exists.
    static Pages* current;
    PageHelper helper;
};
Pages* Pages::current = nullptr;

// Clicks into a field of a page, or on its link.
std::string ClickInto(Dice& dice, std::span<const HWND> windows)
{
    // Only windows in which the display finds a page can be chosen. Without one, the turn goes to
    // an ordinary action, so that it is not lost.
    std::vector<HWND> pages;
    std::ranges::copy_if(windows, std::back_inserter(pages),
                         [](HWND window) { return Pages::current->helper.GetDisplay().FindIn(window) != 0; });
    if (pages.empty())
        return ActSomehow(dice, windows);
    // Distances from the upper edge of the window, all less than kHeight. 10 is there three times,
    // so it is picked in three of five cases. In a window whose top is at 200, the clicks are at
    // 210, 240 or 270.
    constexpr int kFields[] = {10, 10, 10, 40, 70};
    RECT rect{};
    platform::GetWindowRect(dice.Pick(pages), &rect);
    const POINT point{rect.left + 10, rect.top + dice.Pick(kFields)};
    hand::Click(point);
    return "clicks into a page at " + std::to_string(point.x) + ", " + std::to_string(point.y);
}

// Does one random thing and returns the words for it, which continue a sentence about the user.
// Values 0 to 2 disturb the pages, 3 and 4 make them quick again, 5 to 7 click into one, and the
// others are left to the general actions.
std::string Act(Dice& dice, std::span<const HWND> windows)
{
    PageHelper& helper = Pages::current->helper;
    switch (dice.UpTo(12)) {
    case 0: helper.BeSilent(); return "hears nothing more of the web pages";
    case 1: helper.End(); return "sees the web pages end";
    case 2: {
        const int slowness = dice.UpTo(400);
        helper.BeSlow(slowness);
        return "has pages that take " + std::to_string(slowness) + " ms for everything";
    }
    case 3:
    case 4: helper.BeSlow(0); return "has quick pages";
    case 5:
    case 6:
    case 7: return ClickInto(dice, windows);
    default: return ActSomehow(dice, windows);
    }
}

// --- Documents ------------------------------------------------------------------------------------------------------

constexpr const char* kTexts[] = {"", "one", "12"};

// The value must have two cells, because those who split it read both at(0) and at(1).
std::string ChooseFields(Dice& dice, const std::string&)
{
    return ChooseCells(dice, "2", kTexts);
}

Element MakeDocument(int32_t id, const std::string& value)
{
    const Cells fields = Split(value);
    return WebPage(id, PageHelper::MakeDocument(fields.at(0), fields.at(1))).Framed();
}

// Only the event for external data tells new contents, as its text with index 1. For other events
// the result is empty, which is different from a page that tells an empty text.
std::optional<std::string> ToldFields(const S_Event& event, const std::string&)
{
    return event.code == COM_ExternalDataReceived ? std::optional(event.GetText(1)) : std::nullopt;
}

// Gives "" also while the page is still changing, so the result counts only when IsSeen is true.
// Fields with "one" and "" are shown as "one||", as each text is followed by a bar.
std::string Shown(const C_Client__Element& element)
{
    return Pages::current->helper.GetShown(element.GetHwnd()).value_or("");
}

bool IsSeen(const C_Client__Element& element)
{
    return Pages::current->helper.GetShown(element.GetHwnd()).has_value();
}

// --- The table ------------------------------------------------------------------------------------------------------

constexpr S_Kind kKinds[] = {
    {.name = "document with fields",
     .height = kHeight,
     .make = MakeDocument,
     .choose = ChooseFields,
     .set =
         [](const std::string& value) {
             // The server replaces the whole document here, while the next kind keeps the document
             // and changes its fields by a script.
             const Cells fields = Split(value);
             return WebPage::Content(PageHelper::MakeDocument(fields.at(0), fields.at(1)));
         },
     .shown = Shown,
     .told = ToldFields,
     .isSeen = IsSeen},
    {.name = "document that scripts fill",
     .height = kHeight,
     .make = MakeDocument,
     .choose = ChooseFields,
     .shown = Shown,
     .told = ToldFields,
     .isSeen = IsSeen,
     .command =
         [](int32_t id, const std::string& value, int32_t request, Commands& commands) {
             // This kind has no set function: a new value goes out as a call with a request
             // number, and the script writes both fields into the page that is already there.
             const Cells fields = Split(value);
             commands.Ask(COM_OOB_Call, request,
                          WebPage::Script(id, PageHelper::FillingScript(fields.at(0), fields.at(1))));
         }},
    {.name = "page with a link",
     .height = kHeight,
     .make = [](int32_t id, const std::string& value) -> Element {
         // The element has to report other pages, as the told function below learns the new
         // address from the event for a clicked link.
         return WebPage(id, value).Framed().Reports(WebPage::kOtherPages);
     },
     .choose = [](Dice& dice, const std::string&) { return "http://games/" + std::to_string(dice.UpTo(3)); },
     .set = [](const std::string& value) { return WebPage::Content(value); },
     .shown = Shown,
     .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
         return event.code == COM_HyperlinkClicked ? std::optional(event.GetText()) : std::nullopt;
     },
     .isSeen = IsSeen},
};

} // namespace pages

// The invite function makes the Pages object that the actions and the kinds of this cast reach
// through Pages::current. Its owner ends the replacement helper by destroying it.
const S_Cast kPages{.kinds = pages::kKinds,
                    .act = pages::Act,
                    .hasSearches = true,
                    .invite = []() -> std::unique_ptr<I_Company> { return std::make_unique<pages::Pages>(); }};

} // namespace game
