// The kinds of elements that take part in a game, with one row for each: how the server creates and changes it, which
// value the user sees, and which value an event contains. Values are texts, so that they can be compared and printed.
#pragma once

#include "sample/commands.h"
#include "tests/dice.h"

#include "forms/element.h"

#include <memory>
#include <optional>

namespace game {

using namespace client;
using ::Dice;

// A kind leaves out the functions that it does not need.
struct S_Kind
{
    const char* name;
    int32_t height = 0;
    sample::Element (*make)(int32_t id, const std::string& value);
    // Chooses a value that a server may set. Parts get the value of their owner, and others their own number.
    std::string (*choose)(Dice& dice, const std::string& owner) = [](Dice&, const std::string&) {
        return std::string();
    };
    // Sets the value. Empty for values that only the user can change.
    sample::S_Change (*set)(const std::string& value) = [](const std::string&) -> sample::S_Change {
        return {0, [](C_Buffer&) {}};
    };
    std::string (*shown)(const C_Client__Element& element) = [](const C_Client__Element&) { return std::string(); };
    // Returns the value in an event, or nothing when the event is about something else.
    std::optional<std::string> (*told)(const sample::S_Event& event, const std::string& known) =
        [](const sample::S_Event&, const std::string&) { return std::optional<std::string>(); };
    bool holdsTyping = false; // the server gets a typed value when the focus leaves
    uint32_t attributes = sample::Element::kColouredFrame.attributes; // attributes that it always has
    // Elements in it with values of their own. Their numbers follow that of the element, and they also get its events.
    std::span<const S_Kind> parts{};
    // Something that the server can send without changing the value.
    sample::S_Change (*remark)(Dice& dice, int32_t id, const std::string& known) = nullptr;
    // True: the server answers an event by sending the value back.
    bool isAnswered = false;
    std::span<const int32_t> answeredCodes{}; // only these events are answered; empty: all
    // For values that can be written in different ways: returns the same text for equal values.
    std::string (*textOf)(const std::string& value) = nullptr;
    // For values of which the server need not know everything.
    bool (*agree)(const std::string& shown, const std::string& known) = nullptr;
    // For a part: when it becomes "1", the other parts become "0".
    bool isOneOfAll = false;
    bool isRoom = false;                                        // true: any other elements can be put into it
    sample::Look<> (*lookInside)(int32_t id) = nullptr;         // attributes that the elements in it need
    bool (*isSeen)(const C_Client__Element& element) = nullptr; // whether the value is visible; null: always
    std::span<const uint32_t> orders{};                         // commands whose effect does not last
    // The screen points at which it can be dragged.
    std::vector<POINT> (*handles)(const C_Client__Element& element) = nullptr;
    // For a part: it can be hidden or locked without its owner.
    bool canBeHidden = false;
    // The query with which the server asks for the value, which is a text.
    int32_t query = 0;
    // A command whose result only the client knows, so that the server must ask for it.
    sample::S_Change (*order)(Dice& dice) = nullptr;
    // Sets the value by commands, where updates can't set it.
    void (*command)(int32_t id, const std::string& value, int32_t request, sample::Commands& commands) = nullptr;
    // Changes a part of the value. The rest is not in the update, so what the user has changed there stays.
    std::string (*alter)(Dice& dice, const std::string& known, sample::S_Change& change) = nullptr;
    // For a part: it is removed when it is missing in the owner's value.
    bool (*isIn)(const std::string& owner) = nullptr;
    // The server adds elements of this kind to it and removes them, also when the user asks for it. The value of such
    // an element is the number of an element in it.
    const S_Kind* guest = nullptr;
    // For forms: sets their own properties, in place of `make`.
    void (*dress)(sample::Form& form, const std::string& value) = nullptr;
    // True when the element shows something that is not in its value, so that a new one looks different: the last
    // selected node, the layout of a page before it was edited, or the depth of a node that was moved.
    bool (*hasHistory)(const std::string& value, bool isRemarked) = nullptr;
    // True: its value depends on its size, so its edges follow nothing, nor do those of the elements in it.
    bool hasFixedSize = false;
    bool isSetAfterwards = false; // true: `make` can't set the whole value of a new element, so an update follows
};

inline constexpr int32_t kNumberFormat = 1, kDateFormat = 2, kEuroFormat = 3; // ids in Commands::Formats
inline constexpr int32_t kPicture = 100;

std::span<const S_Kind> GetFieldKinds();
std::span<const S_Kind> GetTableKinds();
std::span<const S_Kind> GetComboKinds(); // for amounts and dates

// Other participants in a game, such as other programs.
class I_Company
{
public:
    virtual ~I_Company() = default;
    virtual void Bring(sample::Commands& /*start*/) {}
    virtual void Calm() = 0; // called at the end of the game: from now on, nothing may delay the client
    virtual std::string FindFault() = 0;
};

// The kinds for the games of one test. Half of the elements are of these kinds, the others are the usual ones.
struct S_Cast
{
    std::span<const S_Kind> kinds{};
    bool hasWindows = false; // further forms are windows side by side, and not dialogs
    bool hasTools = false;   // there are forms that dock to these windows
    // What the user does with these kinds more often than elsewhere. Returns a description for the story.
    std::string (*act)(Dice& dice, std::span<const HWND> windows) = nullptr;
    bool hasSearches = false; // there are search dialogs, which stay open while the user works in the form
    bool hasMoves = false;    // elements are moved from one container to another
    bool hasAnchors = false;  // elements follow their content and the window, whose size the user changes
    bool holdsButton = false; // the user drags slowly, so that other things happen before the button is released
    std::unique_ptr<I_Company> (*invite)() = nullptr;
    const S_Kind* ofWindows = nullptr; // the kind of all forms except the first one, for their own properties
};
extern const S_Cast kUsualCast, kWindows, kTrees, kTableTrees, kBoxes, kBars, kEditors, kContainers, kTools, kCells,
    kDatabases, kDocuments, kEmbedded, kViews, kGraphs, kLabels, kPages, kProcessPanels;

extern const S_Kind kTabs; // with two pages, whose numbers follow
extern const S_Kind kTool; // a docking form; its value is the place while it floats
extern const S_Kind kRibbon;
extern const S_Kind kMonth, kPlanner;
extern const S_Kind kGroundOfPicture, kDrawing;

} // namespace game
