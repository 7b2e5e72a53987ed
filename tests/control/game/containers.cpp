// Containers, which can contain all other elements and also containers. The server moves, hides and removes them with
// their content.

#include "tests/control/game/hand.h"

#include "sample/elements/grid_panel.h"
#include "sample/elements/group_box.h"
#include "sample/elements/hover_form.h"
#include "sample/elements/panel.h"
#include "sample/elements/process_panel.h"
#include "sample/elements/splitter.h"
#include "sample/elements/sub_form_combo.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"

#include "forms/containers/tab_control.h"
#include "forms/containers/tab_page.h"
#include "forms/window_owners.h"

#include <algorithm>
#include <array>
#include <sstream>

namespace game {

using namespace sample;

namespace {

// Nearly all kinds in the table below use this height, not only the tab controls, and the form
// that drops down also takes it as an argument, so a change here reaches far beyond the tabs.
constexpr int32_t kTabsHeight = 115;

// --- Tab controls ---------------------------------------------------------------------------------------------------

Element MakeTabs(int32_t id, const std::string& value)
{
    // The value of a tab control is the id of a page, written as a decimal number. std::stoi
    // throws if the text does not start with one.
    return TabControl(id, std::stoi(value));
}

std::string ChoosePage(Dice& dice, const std::string& id)
{
    // The result is an id and not an index: for a control with the id 40, a throw of 1 gives 40 +
    // 1 + 1, which is "42". The pages must therefore be numbered right after their control.
    return std::to_string(std::stoi(id) + 1 + dice.UpTo(2));
}

S_Change SetPage(const std::string& value)
{
    return TabControl::Page(std::stoi(value));
}

// Reads the page from the client's own control, in the form that ChoosePage writes, so that both
// can be compared as texts. Without a current page the result is a word that can't equal an id.
std::string ShownPage(const C_Client__Element& element)
{
    const C_Feme_Registerseite* const page = dynamic_cast<const C_Feme_Register&>(element).GetCurrentPage();
    return page ? std::to_string(page->GetId()) : "nothing";
}

std::optional<std::string> ToldPage(const S_Event& event, const std::string&)
{
    // Any other event says nothing about the page, which the empty optional expresses; an id, even
    // 0, would be taken for a value.
    return event.code == COM_Reg_TabSelect ? std::optional(std::to_string(event.GetNumber())) : std::nullopt;
}

constexpr S_Kind kPage{
    .name = "page",
    .make = [](int32_t id, const std::string&) -> Element { return TabPage(id, "Page " + std::to_string(id)); },
    .attributes = 0,
    .isRoom = true,
};
// This page is never hidden, so that there is always a visible one.
constexpr S_Kind kLastPage{.name = "page that stays", .make = kPage.make, .attributes = 0};
// All three kinds of tab controls below share these parts. ChoosePage counts from the id of the
// control, so the number of entries and its throw have to fit together.
constexpr S_Kind kTabPages[] = {kPage, kPage, kLastPage};
constexpr S_Kind kComingPage{
    .name = "page that comes and goes",
    .make = [](int32_t id, const std::string&) -> Element {
        // The option set here and the attributes of the kind both name kClosable; whoever changes
        // one has to change the other.
        return TabPage(id, "New " + std::to_string(id)).With(TabPage::kClosable);
    },
    .attributes = TabPage::kClosable.attributes,
    .remark = [](Dice& dice, int32_t id, const std::string&) -> S_Change {
        // The mask announces two groups, and the writer has to fill in exactly these, first the
        // caption and then the place. The buffer holds only the bare fields, so another order
        // would shift all that follows.
        constexpr uint32_t kCaption = 0x10000, kPlace = 0x20000;
        // The lambda outlives this call, so it owns its text and its place. The dice are thrown
        // here and not in the writer, which therefore writes the same change however often it
        // runs. For the id 45 and a throw of 3, it writes "P45" and the place 2.
        return {kCaption | kPlace, [text = "P" + std::to_string(id), place = dice.UpTo(5) - 1](C_Buffer& buffer) {
                    WriteText(buffer, text);
                    buffer.WriteInt32(place);
                }};
    },
    .isRoom = true,
};

// Clicks into the tabs, which are small, and have a button that closes their page.
std::string ActOnTabs(Dice& dice, std::span<const HWND> windows)
{
    // Collects the tabs of all windows in screen coordinates first, so that each reachable tab has
    // its own entry in the draw, however the tabs are spread over the windows.
    std::vector<RECT> tabs;
    for (const HWND window : windows) {
        // The cast gives null for elements that are not tab controls, and the loop tests that
        // before it asks for the children.
        const auto* control = dynamic_cast<const C_Feme_Register*>(FindElementOfWindow(window));
        for (int i = 0; control && i < control->GetChildren().GetCount(); ++i) {
            RECT tab = control->GetTabRect(dynamic_cast<const C_Feme_Registerseite&>(*control->GetChildren()[i]));
            // GetTabRect counts from the window, but the hit test and the click need screen
            // coordinates.
            platform::MapWindowPoints(window, 0, &tab);
            // Drops tabs without any width and those whose upper left corner is covered by another
            // window or scrolled out of sight, as a click there would reach something else.
            if (tab.right > tab.left && platform::WindowFromPoint({tab.left + 4, tab.top + 4}) == window)
                tabs.push_back(tab);
        }
    }
    // The whole cast uses this function, also for kinds without tabs, so there must be something
    // else to do when no tab can be reached.
    if (tabs.empty())
        return ActSomehow(dice, windows);
    const RECT& tab = dice.Pick(tabs);
    // Aims either near the right end, where the closing button is, or at the middle. A tab from
    // 100 to 160 is clicked at 152 or at 130.
    const POINT point{dice.OneIn(3) ? tab.right - 8 : (tab.left + tab.right) / 2, (tab.top + tab.bottom) / 2};
    hand::Click(point);
    return "clicks on the tab at " + std::to_string(point.x) + ", " + std::to_string(point.y);
}

// --- Splitters ------------------------------------------------------------------------------------------------------

// A panel that is shown alone has all the room, and one that is not visible has not been laid out yet.
bool IsBesideAnother(const C_Client__Element& panel)
{
    // The parent must have at least two children, as the splitters here do. Both panels are asked,
    // whichever of them was passed. IsWindowVisible also covers hidden parents, which IsShown of
    // the two panels need not tell.
    const auto& panels = panel.GetParentElement()->GetChildren();
    return panels[0]->IsShown() && panels[1]->IsShown() && platform::IsWindowVisible(panel.GetHwnd());
}

std::string ChooseLength(Dice& dice, const std::string&)
{
    // The texts go through std::stoi later, so they have to stay plain numbers. The 0 tries a
    // panel without any length.
    constexpr const char* kLengths[] = {"0", "30", "60", "100"};
    return dice.Pick(kLengths);
}

S_Change SetFirstLength(const std::string& value)
{
    constexpr uint32_t kPlaceGroup = 0x200;
    // The four fields are x, y, width and height. The length is written as both width and height,
    // so that one function serves splitters in both directions: "60" becomes 0, 0, 60, 60. The
    // text is converted before the lambda is stored, so a bad one throws here and not while the
    // buffer is being written.
    return {kPlaceGroup, [length = std::stoi(value)](C_Buffer& buffer) {
                WriteInt32s(buffer, {0, 0, length, length});
            }};
}

S_Change SetSecondLength(const std::string& value)
{
    constexpr uint32_t kOtherPlaceGroup = 0x80;
    // Takes over only the writer of SetFirstLength and leaves its mask behind: the second panel
    // has the same four fields, but in a group of its own.
    return {kOtherPlaceGroup, SetFirstLength(value).fields};
}

// Only one of the two panels has the length as its value; the other one gets the rest.
template <bool kIsRow>
constexpr S_Kind kLengthPanel{.name = "panel of a splitter with a length",
                              .make = nullptr,
                              .choose = ChooseLength,
                              .set = SetFirstLength,
                              .shown =
                                  [](const C_Client__Element& element) {
                                      // Only the side that the bar moves is the value: the width
                                      // if the panels are side by side, the height if one is above
                                      // the other. kIsRow has to match the style of the splitter,
                                      // otherwise the wrong side would be compared.
                                      const S_Rect4& rect = element.GetWindowRect();
                                      return std::to_string(kIsRow ? rect.right - rect.left : rect.bottom - rect.top);
                                  },
                              .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
                                  // The positions are those of the four fields that SetFirstLength
                                  // writes, so what the client tells and what the server sets mean
                                  // the same.
                                  constexpr size_t kWidth = 2, kHeight = 3;
                                  return event.code == COM_UpdateDelayedData
                                             ? std::optional(std::to_string(event.GetNumber(kIsRow ? kWidth : kHeight)))
                                             : std::nullopt;
                              },
                              .attributes = 0,
                              .isRoom = true,
                              .isSeen = IsBesideAnother,
                              .hasFixedSize = true};
// The panels have no function to make them, because the splitters below name them as id + 1 and id
// + 2 when they are made. This one has no value either, so its size is not compared.
constexpr S_Kind kOtherPanel{
    .name = "other panel of a splitter", .make = nullptr, .attributes = 0, .isRoom = true, .hasFixedSize = true};

// Changes its own copy, so kLengthPanel itself still sets the first length. It is constexpr
// because the tables of parts are built from it at compile time.
constexpr S_Kind WithSecondLength(S_Kind kind)
{
    kind.set = SetSecondLength;
    return kind;
}

constexpr S_Kind kNoneCounts[] = {kOtherPanel, kOtherPanel};
// The position in the array decides which panel is meant: the first entry belongs to id + 1, the
// second to id + 2. The panel with the length therefore stands first here and second in
// kSecondCounts.
template <bool kIsRow> constexpr S_Kind kFirstCounts[] = {kLengthPanel<kIsRow>, kOtherPanel};
template <bool kIsRow> constexpr S_Kind kSecondCounts[] = {kOtherPanel, WithSecondLength(kLengthPanel<kIsRow>)};

std::vector<POINT> FindBar(const C_Client__Element& element)
{
    const C_Client__Element& second = *element.AsPanel()->GetChildren()[1];
    RECT rect{};
    platform::GetWindowRect(second.GetHwnd(), &rect);
    // The function doesn't know the direction of the splitter, so it gives a point for each: 3
    // pixels to the left of the second panel and 3 above it. For a panel at 200, 50 these are 197,
    // 60 and 210, 47, of which one fits the direction.
    return {{rect.left - 3, rect.top + 10}, {rect.left + 10, rect.top - 3}};
}

// --- Panels whose edges can be dragged -------------------------------------------------------------------------------

// The user moves and resizes the panel, and the server accepts it as long as there is room.
struct S_Place
{
    explicit S_Place(const std::string& value)
    {
        std::istringstream text(value);
        // Text that is too short or unreadable leaves zeros behind, and nothing is clamped here.
        // The limits hold because the texts come from Write of a place that the other constructor
        // has clamped.
        for (int64_t& number : numbers)
            text >> number;
    }
    // These limits are the room that the server grants, and every place that is chosen, shown or
    // told passes through them, which makes the texts comparable. For example, 70, -5, 10, 95
    // becomes 60, 0, 20, 90.
    S_Place(int64_t x, int64_t y, int64_t width, int64_t height)
        : numbers{std::clamp<int64_t>(x, 0, 60), std::clamp<int64_t>(y, 0, 40), std::clamp<int64_t>(width, 20, 120),
                  std::clamp<int64_t>(height, 20, 90)}
    {
    }
    // Narrowing loses nothing once the numbers have been clamped, as none of the limits exceeds
    // 120.
    int32_t operator[](size_t i) const { return static_cast<int32_t>(numbers[i]); }
    std::string Write() const
    {
        std::ostringstream text;
        for (const int64_t number : numbers)
            text << number << ' ';
        // A space follows each number, also the last one. Places are compared as texts, so all of
        // them have to be written by this function.
        return text.str();
    }

    // The order is x, y, width, height, as in the messages. The zeros matter when the text ends
    // early.
    std::array<int64_t, 4> numbers{};
};

std::string ShownPlace(const C_Client__Element& element)
{
    const HWND outer = platform::GetParent(element.GetHwnd());
    RECT rect{};
    platform::GetWindowRect(element.GetHwnd(), &rect);
    // Turns the screen coordinates into those of the parent window, because the place of a panel
    // counts from its parent.
    platform::MapWindowPoints(0, outer, &rect);
    // Scrolling moves the window but not the place that the server knows. A panel that appears at
    // 10 after scrolling by 20 is still at 30.
    const POINT scrolled = element.GetParentElement()->GetAccessor()->GetPanelScrollPosition();
    return S_Place(rect.left + scrolled.x, rect.top + scrolled.y, rect.right - rect.left, rect.bottom - rect.top)
        .Write();
}

// The kind depends on the edges only in the style given to the panel; value, limits and events are
// the same for both uses. It is an array with one entry because parts are given as arrays.
template <uint32_t kEdges>
constexpr S_Kind kDraggedPanel[] = {
    {.name = "panel whose edges can be dragged",
     .make = [](int32_t id, const std::string& value) -> Element {
         const S_Place place(value);
         return Panel(id).Framed().With(Look<Panel>{.style = kEdges}).At(place[0], place[1], place[2], place[3]);
     },
     .choose =
         [](Dice& dice, const std::string&) {
             // Even if each throw reached its argument, the place would stay within the limits: 50
             // + 10 * 7 is 120 and 40 + 10 * 5 is 90. So the chosen place is not changed by the
             // clamping.
             return S_Place(10 * dice.UpTo(4), 10 * dice.UpTo(3), 50 + 10 * dice.UpTo(7), 40 + 10 * dice.UpTo(5))
                 .Write();
         },
     .set = [](const std::string& value) -> S_Change {
         // The same group and order of fields as in SetFirstLength, but with four separate
         // numbers.
         return {0x200, [place = S_Place(value)](C_Buffer& buffer) {
                     WriteInt32s(buffer, {place[0], place[1], place[2], place[3]});
                 }};
     },
     .shown = ShownPlace,
     .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
         if (event.code != COM_Msk_UpdatePosSize)
             return {};
         // The user may drag the panel further than the limits allow. The clamped place becomes
         // the new value, so a width of 200 is answered with 120.
         return S_Place(event.GetNumber(0), event.GetNumber(1), event.GetNumber(2), event.GetNumber(3)).Write();
     },
     .isAnswered = true,
     .isRoom = true,
     .isSeen = [](const C_Client__Element& element) -> bool { return platform::IsWindowVisible(element.GetHwnd()); },
     .handles = [](const C_Client__Element& element) -> std::vector<POINT> {
         RECT rect{};
         platform::GetWindowRect(element.GetHwnd(), &rect);
         // The first two points lie just inside the lower right corner and the right edge, as the
         // right and bottom of a window rectangle are already outside. The third lies 6 pixels
         // beyond the upper left corner.
         return {{rect.right - 2, rect.bottom - 2}, {rect.right - 2, rect.top + 20}, {rect.left - 6, rect.top - 6}};
     }},
};
// A template argument has to be a plain number here, so only the style bits are taken from the
// combined look.
constexpr uint32_t kFarEdges = (Panel::kDragRight | Panel::kDragBottom | Panel::kRedWhileDragged).style;
constexpr uint32_t kAllEdges = (Panel::kDragLeft | Panel::kDragTop | Panel::kDragRight | Panel::kDragBottom).style;

// --- Forms that drop down -------------------------------------------------------------------------------------------

constexpr S_Kind kPanelKind{
    .name = "panel",
    .make = [](int32_t id, const std::string&) -> Element { return Panel(id); },
    .attributes = 0,
    .isRoom = true,
};
// The order counts: ShownOpen looks at the second panel to find out whether the form is open.
constexpr S_Kind kPanelsOfCombo[] = {kPanelKind, kPanelKind};
// The 0 sets neither bit, so that there are also changes that neither open nor close the form.
constexpr uint32_t kCloses = 0x8000, kOpens = 0x10000, kOpeningOrders[] = {0, kCloses, kOpens};

std::string ShownOpen(const C_Client__Element& element)
{
    // The second panel belongs to the element while the form is closed and has another parent
    // window once it has dropped down. The comparison gives "1" for open and "0" for closed, the
    // same texts as in ToldOpen.
    const HWND dropped = element.AsPanel()->GetChildren()[1]->GetHwnd();
    return std::to_string(platform::GetParent(dropped) != element.GetHwnd());
}

std::optional<std::string> ToldOpen(const S_Event& event, const std::string&)
{
    // Both codes have to be checked before the comparison below, which would otherwise report any
    // other event as closed.
    if (event.code != COM_OpenTrigger && event.code != COM_CloseTrigger)
        return {};
    return std::to_string(event.code == COM_OpenTrigger);
}

// --- Group boxes ----------------------------------------------------------------------------------------------------

template <uint16_t kType> Element MakeGroup(int32_t id, const std::string&)
{
    // Both kinds of groups have the same fields and differ only in their type: those of a
    // container, followed by one number. The server writes them in this order, without names or
    // lengths that could repair a mistake.
    return Element(id, kType).Own([](C_Buffer& buffer) {
        WriteContainerFields(buffer);
        buffer.WriteInt32(0);
    });
}

constexpr S_Kind kFrameOfGroup[] = {
    {.name = "frame", .make = [](int32_t id, const std::string&) -> Element { return GroupBox(id, "Group"); }},
};
constexpr S_Kind kBorderOfGroup[] = {
    {.name = "border",
     .make = [](int32_t id, const std::string&) -> Element {
         // Built from the bare type, with the caption as its only own field, whereas the frame
         // above uses the ready-made GroupBox.
         return Element(id, COM_CreateGroupboxV12Border)
             .Own([](C_Buffer& buffer) { WriteText(buffer, "Group"); })
             .Framed();
     }},
};

// --- The table ------------------------------------------------------------------------------------------------------

Look<> WhenShown(int32_t id)
{
    constexpr Look<> kLooks[] = {HoverForm::kShownAlways, HoverForm::kShownUnderMouse, HoverForm::kShownElse};
    // The id alone decides, so the same element gets the same look each time: 120 gives 12 % 3 = 0
    // and is shown always, 130 is shown under the mouse, and 140 otherwise. Ids within the same
    // ten share a look. The id must not be negative, as it becomes an index.
    return kLooks[id / 10 % 3];
}

template <Panel::Bars kBars> S_Change SetDesignSize(Dice& dice, int32_t, const std::string&)
{
    // kNone stands in both lists, so a panel may be designed for a width, a height, both or
    // neither. The change also carries the kind of bars, so kBars has to be the one that the panel
    // was made with.
    constexpr int32_t kWidths[] = {kNone, 100, 200}, kHeights[] = {kNone, 60, 150};
    return Panel::DesignedFor(dice.Pick(kWidths), dice.Pick(kHeights), kBars);
}

// One entry describes one kind, with its parts. The members have to be named in the order of their
// declaration in S_Kind, as C++ demands for such initializers. The text field copies the functions
// of the first field kind while this table is initialized.
const S_Kind kContainerKinds[] = {
    {.name = "panel",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element { return Panel(id).Framed(); },
     .remark = SetDesignSize<Panel::Bars::WhenNeeded>,
     .isRoom = true},
    {.name = "panel with its own bars",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element { return Panel(id, Panel::Bars::Own).Framed(); },
     .remark = SetDesignSize<Panel::Bars::Own>,
     .isRoom = true},
    {.name = "panel with bars under the mouse",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element { return Panel(id, Panel::Bars::UnderMouse).Framed(); },
     .isRoom = true},
    {.name = "tab control",
     .height = kTabsHeight,
     .make = MakeTabs,
     .choose = ChoosePage,
     .set = SetPage,
     .shown = ShownPage,
     .told = ToldPage,
     .parts = kTabPages,
     .guest = &kComingPage},
    {.name = "tabs made of pictures",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string& value) -> Element {
         // An explicit value for the attributes replaces the default of the member as a whole, so
         // the coloured frame is named there along with the two options that are set here.
         return TabControl(id, std::stoi(value)).With(TabControl::kStrip | TabControl::kWithMenu);
     },
     .choose = ChoosePage,
     .set = SetPage,
     .shown = ShownPage,
     .told = ToldPage,
     .attributes = (TabControl::kColouredFrame | TabControl::kStrip | TabControl::kWithMenu).attributes,
     .parts = kTabPages,
     .guest = &kComingPage},
    {.name = "rows of tabs at the bottom",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string& value) -> Element {
         return TabControl(id, std::stoi(value)).With(TabControl::kAtBottom | TabControl::kSeveralRows);
     },
     .choose = ChoosePage,
     .set = SetPage,
     .shown = ShownPage,
     .told = ToldPage,
     .attributes = (TabControl::kColouredFrame | TabControl::kAtBottom | TabControl::kSeveralRows).attributes,
     .parts = kTabPages,
     .guest = &kComingPage},
    {.name = "splitter",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element {
         // The two panels get the ids right after the splitter, in the order of the parts. As
         // kSideBySide makes a row, the parts are those that compare widths.
         return Splitter(id, id + 1, id + 2).With(Splitter::kSideBySide).Reports(Splitter::kMoves);
     },
     .attributes = Splitter::kSideBySide.attributes,
     .parts = kFirstCounts<true>,
     .handles = FindBar,
     .hasFixedSize = true},
    {.name = "splitter with panels one above the other",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element {
         // Without kSideBySide the panels lie one above the other, so kFirstCounts<false> compares
         // heights.
         return Splitter(id, id + 1, id + 2).Reports(Splitter::kMoves);
     },
     .attributes = 0,
     .parts = kFirstCounts<false>,
     .handles = FindBar,
     .hasFixedSize = true},
    {.name = "splitter that keeps its second panel",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element {
         // Here the second panel keeps its length when the splitter changes its size, so the parts
         // are those that set and compare the second one.
         return Splitter(id, id + 1, id + 2)
             .With(Splitter::kSideBySide | Splitter::kKeepsSecond)
             .Reports(Splitter::kMoves);
     },
     .attributes = (Splitter::kSideBySide | Splitter::kKeepsSecond).attributes,
     .parts = kSecondCounts<true>,
     .handles = FindBar,
     .hasFixedSize = true},
    {.name = "splitter with a frame that keeps the parts of its panels",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element {
         return Splitter(id, id + 1, id + 2).With(Splitter::kFramed | Splitter::kKeepsParts).Reports(Splitter::kMoves);
     },
     .attributes = (Splitter::kFramed | Splitter::kKeepsParts).attributes,
     .parts = kSecondCounts<false>,
     .handles = FindBar,
     .hasFixedSize = true},
    {.name = "splitter that makes room for the mouse",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element {
         return Splitter(id, id + 1, id + 2).With(Splitter::kSideBySide).Reports(Splitter::kMoves);
     },
     .attributes = Splitter::kSideBySide.attributes,
     .parts = kNoneCounts,
     .remark = [](Dice& dice, int32_t, const std::string&) -> S_Change {
         constexpr uint32_t kLengthUnderMouse = 0x10000;
         // A throw of 1 gives 50, and a throw of 2 gives 0, which is replaced by kNone below and
         // so never gets into the buffer. The panels themselves have no value in this kind, so
         // this length is not compared.
         return {kLengthUnderMouse, [length = 100 - 50 * dice.UpTo(3)](C_Buffer& buffer) {
                     buffer.WriteInt32(length == 0 ? kNone : length);
                 }};
     },
     .handles = FindBar,
     .hasFixedSize = true},
    {.name = "text field that is not always locked with its panel",
     .height = 20,
     .make = GetFieldKinds()[0].make,
     .choose = GetFieldKinds()[0].choose,
     .set = GetFieldKinds()[0].set,
     .shown = GetFieldKinds()[0].shown,
     .told = GetFieldKinds()[0].told,
     .holdsTyping = true,
     .remark = [](Dice& dice, int32_t, const std::string&) -> S_Change {
         constexpr uint32_t kStyles = 0x20;
         constexpr int32_t kOwnReadOnly = 0x4;
         // Both numbers are written even if the style is not chosen, because only a written 0 can
         // take away the bit that an earlier change has set.
         return {kStyles, [styles = dice.OneIn(2) ? kOwnReadOnly : 0](C_Buffer& buffer) {
                     WriteInt32s(buffer, {styles, 0});
                 }};
     }},
    {.name = "panel around one with edges to drag",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element { return Panel(id).Framed(); },
     .parts = kDraggedPanel<kFarEdges>},
    {.name = "panel around one that can be moved",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element { return Panel(id).Framed(); },
     .parts = kDraggedPanel<kAllEdges>},
    {.name = "grid in rows",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element {
         return GridPanel(id, 5, 3).Framed().Reports(GridPanel::kScrolling);
     },
     .isRoom = true},
    {.name = "grid in columns",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element {
         return GridPanel(id, 5).Framed().With(GridPanel::kInColumns | GridPanel::kColumnsRight);
     },
     .attributes = (Element::kColouredFrame | GridPanel::kInColumns | GridPanel::kColumnsRight).attributes,
     .isRoom = true},
    {.name = "form that drops down",
     .height = 21,
     .make = [](int32_t id, const std::string&) -> Element {
         // The row needs only 21 pixels for the closed field; 200 and kTabsHeight go to the combo
         // itself. The value starts as "0", closed, and has no function to set it: orders and
         // clicks open and close the form. Both reports are needed, since ToldOpen learns of each
         // direction from its own event.
         return SubFormCombo(id, 200, kTabsHeight).Reports(SubFormCombo::kOpening | SubFormCombo::kClosing);
     },
     .choose = [](Dice&, const std::string&) { return std::string("0"); },
     .set = nullptr,
     .shown = ShownOpen,
     .told = ToldOpen,
     .parts = kPanelsOfCombo,
     .orders = kOpeningOrders,
     .hasFixedSize = true},
    {.name = "panel for a process that is not there yet",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string& value) -> Element {
         // Making and setting read the same number. The function for the text ignores it, so a
         // change of the process does not change any text that is expected.
         return ProcessPanel(id, std::stoi(value)).Framed();
     },
     .choose = [](Dice& dice, const std::string&) { return std::to_string(dice.UpTo(3)); },
     .set = [](const std::string& value) { return ProcessPanel::Process(std::stoi(value)); },
     .textOf = [](const std::string&) { return std::string(); }},
    {.name = "form with two faces",
     .height = kTabsHeight,
     .make = [](int32_t id, const std::string&) -> Element { return HoverForm(id, 0xF0FFFF).Framed(); },
     .isRoom = true,
     .lookInside = WhenShown},
    {.name = "panel with a group box",
     .height = kTabsHeight,
     .make = MakeGroup<COM_CreateGroupboxPanel>,
     .attributes = 0,
     .parts = kFrameOfGroup,
     .isRoom = true},
    {.name = "group",
     .height = kTabsHeight,
     .make = MakeGroup<COM_CreateGroupboxV12>,
     .attributes = 0,
     .parts = kBorderOfGroup,
     .isRoom = true},
};

} // namespace

// ActOnTabs serves all kinds here, because it does something general whenever it finds no tab.
const S_Cast kContainers{
    .kinds = kContainerKinds, .act = ActOnTabs, .hasMoves = true, .hasAnchors = true, .holdsButton = true};

// Has the same functions as the tab control in the table, but neither parts nor a guest. Whoever
// uses it has to supply pages with ids right after that of the control, as ChoosePage expects them
// there.
const S_Kind kTabs = {
    .name = "tab control",
    .make = MakeTabs,
    .choose = ChoosePage,
    .set = SetPage,
    .shown = ShownPage,
    .told = ToldPage,
    .attributes = 0,
};

} // namespace game
