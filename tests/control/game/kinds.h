// The kinds of elements that take part in a game, one row each: how the server makes and changes one, what a person
// sees of its value, and what the events tell of it. Values are texts, so that a model and a printed game can hold
// them.
#pragma once

#include "sample/commands.h"

#include "forms/element.h"

#include <memory>
#include <optional>
#include <random>

namespace game {

using namespace client;

// Random choices of one step. They depend on nothing but the step's own seed.
class Dice
{
public:
    explicit Dice(uint32_t seed)
        : mRandom(seed)
    {
    }
    int UpTo(auto limit) { return static_cast<int>(mRandom() % static_cast<uint32_t>(limit)); }
    bool OneIn(int count) { return UpTo(count) == 0; }
    const auto& Pick(const auto& choices) { return *(std::begin(choices) + UpTo(std::size(choices))); }
    uint32_t NextSeed() { return static_cast<uint32_t>(mRandom()); }

private:
    std::mt19937 mRandom;
};

// What leaves something out has no value.
struct S_Kind
{
    const char* name;
    int32_t height = 0;
    sample::Element (*make)(int32_t id, const std::string& value);
    // A value that a server may set. Parts follow the value of what they are in; others hear their number.
    std::string (*choose)(Dice& dice, const std::string& owner) = [](Dice&, const std::string&) {
        return std::string();
    };
    // Nothing where only people choose.
    sample::S_Change (*set)(const std::string& value) = [](const std::string&) -> sample::S_Change {
        return {0, [](C_Buffer&) {}};
    };
    std::string (*shown)(const C_Client__Element& element) = [](const C_Client__Element&) { return std::string(); };
    // The value of which an event tells; nothing when it is about something else.
    std::optional<std::string> (*told)(const sample::S_Event& event, const std::string& known) =
        [](const sample::S_Event&, const std::string&) { return std::optional<std::string>(); };
    bool holdsTyping = false; // the server hears of what was typed when the keyboard leaves
    uint32_t attributes = sample::Element::kColouredFrame.attributes; // that it always has
    // Elements in it that have values of their own. Their numbers follow, and they hear of its events, too.
    std::span<const S_Kind> parts{};
    // What a server may say without a change of values.
    sample::S_Change (*remark)(Dice& dice, int32_t id) = nullptr;
    bool isAnswered = false;                                   // the server sends what it has heard
    std::span<const int32_t> answeredCodes{};                  // only after these events; none: after each
    std::string (*textOf)(const std::string& value) = nullptr; // where equal values may be written in different ways
    bool (*agree)(const std::string& shown, const std::string& known) = nullptr; // where the server need not know all
    bool isOneOfAll = false;                                    // a part: when it becomes "1", the others become "0"
    bool isRoom = false;                                        // other things stand in it, whatever they are
    sample::Look<> (*lookInside)(int32_t id) = nullptr;         // that those need
    bool (*isSeen)(const C_Client__Element& element) = nullptr; // its value; nothing for always
    std::span<const uint32_t> orders{};                         // attributes that do not stay
    std::vector<POINT> (*handles)(const C_Client__Element& element) = nullptr; // on the screen, to drag it by
    bool canBeHidden = false;                                                  // a part: also alone, or locked
    int32_t query = 0;                               // with which the server asks for the value, which is a text
    sample::S_Change (*order)(Dice& dice) = nullptr; // changes it as only the client knows: then the server asks
    // Sets the value where updates do not bring it.
    void (*command)(int32_t id, const std::string& value, int32_t request, sample::Commands& commands) = nullptr;
    // Changes only some of what the value holds, and says nothing of the rest: what the person does there stays.
    std::string (*alter)(Dice& dice, const std::string& known, sample::S_Change& change) = nullptr;
    bool (*isIn)(const std::string& owner) = nullptr; // a part that goes when its owner's value lacks it
    // The server adds such things to it and takes them away, also when a person asks for that. Its value is the number
    // of something in it.
    const S_Kind* guest = nullptr;
    void (*dress)(sample::Form& form, const std::string& value) = nullptr; // what a form has itself, in place of `make`
    // Whether it shows what the model does not have: which node was chosen last, how pages were laid out before
    // somebody wrote in them, how deep a node lies that was moved after a remark.
    bool (*hasHistory)(const std::string& value, bool isRemarked) = nullptr;
    bool isSetAfterwards = false; // when it is made anew: `make` cannot say all of its value
};

inline constexpr int32_t kNumberFormat = 1, kDateFormat = 2, kEuroFormat = 3; // in Commands::Formats
inline constexpr int32_t kPicture = 100;

std::span<const S_Kind> GetFieldKinds();
std::span<const S_Kind> GetTableKinds();
std::span<const S_Kind> GetComboKinds(); // of amounts and dates

// Who else takes part: other programs, say.
class I_Company
{
public:
    virtual ~I_Company() = default;
    virtual void Bring(sample::Commands& /*start*/) {}
    virtual void Calm() = 0; // the game ends, and nobody keeps others waiting any more
    virtual std::string FindFault() = 0;
};

// Kinds that take every other place in the games that are about them; the usual ones have the rest.
struct S_Cast
{
    std::span<const S_Kind> kinds{};
    bool hasWindows = false; // forms that stand beside each other, where others are dialogs
    bool hasTools = false;   // forms that dock to these
    // What people do with these kinds more often than anywhere else. Answers it in words.
    std::string (*act)(Dice& dice, std::span<const HWND> windows) = nullptr;
    bool hasSearches = false; // that stand in front of the forms, where people work on
    bool hasMoves = false;    // of things from one room into another
    bool holdsButton = false; // people drag slowly: other things happen before they let go
    std::unique_ptr<I_Company> (*invite)() = nullptr;
    const S_Kind* ofWindows = nullptr; // what all forms but the first have themselves
};
extern const S_Cast kUsualCast, kWindows, kTrees, kTableTrees, kBoxes, kBars, kEditors, kContainers, kTools, kCells,
    kDatabases, kDocuments, kEmbedded, kViews, kGraphs, kLabels, kPages, kProcessPanels;

extern const S_Kind kTabs; // with two pages, whose numbers follow
extern const S_Kind kTool; // a form that docks: its place, while it floats
extern const S_Kind kRibbon;
extern const S_Kind kMonth, kPlanner;
extern const S_Kind kGroundOfPicture, kDrawing;

} // namespace game
