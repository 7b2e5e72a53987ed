/*
 * Plays the server in a random game: it keeps a model of the forms and their elements and turns
 * changes of it into commands for the client. Say makes moves from a seed, while Hear takes events
 * into the model and queues what they call for, and Answer turns those queues into commands.
 * Lasting changes must be recorded in mThings or mPanelAttributes, because GetFreshStart rebuilds
 * the main form from them through Describe and Show. Removed ids wait in mGoing and then move to
 * mGone, against which Hear checks later events.
 */
#include "tests/control/game/board.h"

#include "sample/box_picture.h"
#include "sample/elements/panel.h"
#include "sample/elements/push_button.h"
#include "sample/elements/tab_page.h"

#include "platform/system/code_pages.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <utility>

namespace game {

using sample::Commands;
using sample::Element;
using sample::Form;
using sample::S_Event;
using sample::Update;

namespace {

// Forms have a panel at the right, or two pages with tabs. Its number is that of the form plus this one.
enum Part : int32_t { kPanel = 60 };

// Slot n starts at y = 10 + n * 31, so slot 3 is at 103. The last slot ends at 351, above the
// button that Describe puts at 370.
constexpr int32_t kWidth = 500, kHeight = 400, kMargin = 10, kSlot = 31, kSlots = 11, kColumnWidth = 150;
constexpr int32_t kToolWidth = 180, kToolHeight = 160;

// The text is also a value: a host is known by the name of the thing chosen in it, and Take
// compares the two. So the format must stay the same everywhere.
std::string Name(int32_t id)
{
    return std::to_string(id);
}

// The command's code and the texts in it, for the story.
std::string Spell(const sample::S_Change& order)
{
    // Runs the order's writer on a scratch buffer and skips the header. A run of unprintable bytes
    // becomes one space, so 65, 0, 0, 'a', 'b' is told as "65 ab". The order must write at least
    // one byte.
    C_Buffer buffer;
    order.fields(buffer);
    const std::span<const uint8_t> bytes = buffer.GetBytes().subspan(C_Buffer::kHeader);
    std::string text = std::to_string(bytes[0]);
    for (const uint8_t byte : bytes.subspan(1))
        if (std::isprint(byte) || !text.ends_with(' '))
            text += std::isprint(byte) ? static_cast<char>(byte) : ' ';
    return text;
}

// The code of a command that switches part of the look, such as a toolbar; 0 for commands that change the content.
int32_t FindLook(const sample::S_Change& order)
{
    constexpr int32_t kRuler = 1, kToolbar = 2, kLineNumbers = 8, kMenuBar = 26, kSpelling = 57, kView = 187;
    C_Buffer buffer;
    order.fields(buffer);
    const std::span<const uint8_t> bytes = buffer.GetBytes().subspan(C_Buffer::kHeader);
    // The code is two bytes, low byte first: 187 arrives as BB 00, while 1, 1 would be 257, which
    // is not in the list and gives 0.
    const int32_t code = bytes[0] | bytes[1] << 8;
    constexpr int32_t kLooks[] = {kRuler, kToolbar, kLineNumbers, kMenuBar, kSpelling, kView};
    return std::ranges::count(kLooks, code) ? code : 0;
}

// The empty entry leaves the thing without anchoring. The bottom edge moves along only together
// with the right one.
sample::S_Anchoring ChooseAnchoring(Dice& dice)
{
    using sample::Anchor;
    constexpr sample::S_Anchoring kChoices[] = {
        {},
        {.right = Anchor::FitsContent},
        {.bottom = Anchor::FitsContent},
        {.right = Anchor::FitsContent, .bottom = Anchor::FitsContent},
        {.right = Anchor::MovesAlong},
        {.right = Anchor::MovesAlong, .bottom = Anchor::FitsContent},
        {.right = Anchor::MovesAlong, .bottom = Anchor::MovesAlong},
    };
    return dice.Pick(kChoices);
}

std::string SpellEdges(const sample::S_Anchoring& anchoring)
{
    // Indexed by the number of the mode, with empty names for unused numbers. If the modes are
    // renumbered this table must follow, and a mode above 4 would read past its end.
    constexpr const char* kNames[] = {"", "moves along", "", "", "fits the content"};
    std::string text;
    for (const auto& [name, edge] : {std::pair("right", anchoring.right), {"bottom", anchoring.bottom}})
        if (edge.mode != sample::Anchor::Stays)
            text += std::string(", ") + name + " edge " + kNames[static_cast<int>(edge.mode)];
    return text;
}

} // namespace

// The same cast and seed give the same board, as the dice here are thrown in a fixed order. The
// main form gets two to eight attempts at adding a thing. The dialogs are made last, and their
// commands wait in mFirst until GetStart appends them.
Board::Board(const S_Cast& cast, uint32_t seed, Teller tell)
    : mCast(cast)
    , mSeed(seed)
    , mTell(std::move(tell))
{
    Dice dice(seed);
    BeginForm(dice, kMainForm);
    for (int count = 2 + dice.UpTo(7); count > 0; --count)
        AddThing(dice, kMainForm);
    for (int i = 0; (mCast.hasTools || mCast.ofWindows) && i < 2; ++i)
        ShowDialog(dice, mFirst);
}

// --- The places of the elements --------------------------------------------------------------------------------------

int32_t Board::FindSlot(int32_t form, int32_t container, int32_t height) const
{
    bool isTaken[kSlots + 4] = {};
    // A thing needs its height plus a margin, rounded up to whole slots: 20 pixels take 30 / 31 +
    // 1 = 1 slot, 21 pixels take 2, and 60 pixels take 3. Parts are left out of the search, as
    // they lie within their owner.
    const auto slotsOf = [](int32_t pixels) { return (pixels + kMargin) / kSlot + 1; };
    for (const auto& [id, thing] : mThings)
        if (thing.form == form && thing.container == container && !thing.isPart)
            std::fill_n(isTaken + thing.slot, slotsOf(thing.kind->height), true);
    for (int32_t slot = 0; slot + slotsOf(height) <= kSlots; ++slot)
        if (std::none_of(isTaken + slot, isTaken + slot + slotsOf(height), [](bool taken) { return taken; }))
            return slot;
    return -1;
}

// Enters what belongs to the form as a whole. Container -1 marks such entries, so that they are
// not moved, resized or removed as elements are. This must come before things are added, because
// PickRoom looks for the tabs here to decide whether there are pages.
void Board::BeginForm(Dice& dice, int32_t form)
{
    const int32_t id = form + kPanel;
    if (IsTool(form))
        mThings[form] = {&kTool, form, -1, 0, ""};
    else if (mCast.ofWindows && form != kMainForm)
        mThings[form] = {mCast.ofWindows, form, -1, 0, mCast.ofWindows->choose(dice, {})};
    if (dice.OneIn(3))
        mThings[id] = {&kTabs, form, -1, 0, kTabs.choose(dice, Name(id))};
}

int32_t Board::PickRoom(Dice& dice, int32_t form) const
{
    // With tabs, the usual room is page 1 or 2 and not the panel behind them: for form 200 that is
    // 261 or 262, without tabs 260. Room 0 is the form itself, which a tool does not offer as its
    // usual room because its panel fills the width.
    const int32_t page = mThings.contains(form + kPanel) ? 1 + dice.UpTo(2) : 0;
    const int32_t usual = IsTool(form) || dice.OneIn(2) ? form + kPanel + page : 0;
    std::vector<int32_t> rooms;
    for (const auto& [id, thing] : mThings)
        if (thing.form == form && thing.kind->isRoom)
            rooms.push_back(id);
    return rooms.empty() || dice.OneIn(3) ? usual : dice.Pick(rooms);
}

// Climbs from the thing through its containers, starting with the thing itself, so a thing counts
// as inside itself. The climb ends at a container without an entry, such as 0. It needs containers
// that form no ring, which MoveElement ensures by refusing to put a thing into itself or its
// contents.
bool Board::IsInside(int32_t id, int32_t container) const
{
    for (auto thing = mThings.find(id); thing != mThings.end(); thing = mThings.find(thing->second.container))
        if (thing->first == container)
            return true;
    return false;
}

bool Board::HasFixedSize(int32_t id) const
{
    const auto thing = mThings.find(id);
    return thing != mThings.end() && thing->second.kind->hasFixedSize;
}

// Returns -1 when there is no room left.
int32_t Board::AddThing(Dice& dice, int32_t form)
{
    const bool isOfCast = !mCast.kinds.empty() && dice.OneIn(2);
    const S_Kind& kind = dice.Pick(isOfCast ? mCast.kinds : dice.OneIn(5) ? GetTableKinds() : GetFieldKinds());
    const int32_t container = PickRoom(dice, form);
    const int32_t slot = FindSlot(form, container, kind.height);
    if (slot < 0)
        return -1;
    // The thing is entered after the search for a slot, so it does not stand in its own way. When
    // there is no slot, neither an id nor an entry is used up.
    const int32_t id = mNextId;
    mThings[id] = {&kind, form, container, slot, kind.choose(dice, Name(id))};
    mThings[id].arrival = mMoves;
    if (mCast.hasAnchors && !kind.hasFixedSize && !HasFixedSize(container))
        mThings[id].anchoring = ChooseAnchoring(dice);
    // Remembers the kind of the room at creation. MakeElements takes the look from it even after a
    // move, so the element is described again with the look it was made with.
    if (const auto room = mThings.find(container); room != mThings.end())
        mThings[id].madeIn = room->second.kind;
    mTell(Name(id) + " is a " + kind.name + " with \"" + mThings[id].known + '"' +
          (container ? " in " + Name(container) : "") + SpellEdges(mThings[id].anchoring));
    for (const S_Kind& part : kind.parts) {
        // The id is counted up before the test, so a part that is absent still uses its number.
        // MakeElements and SetOwnParts find parts by position: the third one is id + 3 even when
        // the second is missing.
        const int32_t partId = ++mNextId;
        if (part.isIn && !part.isIn(mThings[id].known))
            continue;
        mThings[partId] = {&part, form, id, 0, part.choose(dice, mThings[id].known), kShown, true};
        mTell("    " + Name(partId) + " in it is a " + part.name + " with \"" + mThings[partId].known + '"');
    }
    // Ids go up in tens, which leaves room for nine parts.
    mNextId = id + 10;
    return id;
}

int32_t Board::AddGuest(Dice& dice)
{
    std::vector<int32_t> hosts;
    for (const auto& [id, thing] : mThings)
        if (thing.kind->guest)
            hosts.push_back(id);
    // The caller takes -1 as a sign to add an ordinary thing instead. A guest needs a host that is
    // already there, and gets the form of that host, not the one the caller had in mind.
    if (hosts.empty() || !dice.OneIn(3))
        return -1;
    const int32_t host = dice.Pick(hosts);
    const int32_t id = std::exchange(mNextId, mNextId + 10);
    mThings[id] = {mThings.at(host).kind->guest, mThings.at(host).form, host, 0, ""};
    mTell(Name(id) + " is a " + mThings.at(id).kind->name + " in " + Name(host));
    return id;
}

// Sets the attributes as an update does. The frame's colour stays, even if there is no frame.
struct Dressed : Element
{
    Dressed(const Element& element, uint32_t attributes)
        : Element(element)
    {
        constexpr uint32_t kHasHoverLook = 0x800000; // this attribute adds fields to the record
        // The flag must agree with the fields that the element already has, so it is carried over
        // when the attributes are replaced.
        mLook.attributes = attributes | (mLook.attributes & kHasHoverLook);
    }
};

// Gives a new element the attributes and colours that updates have set.
static void Dress(const Board::S_Thing& thing, Element& element)
{
    // The attributes are joined with those of the kind just as SetAttributes sends them. The
    // assignment copies back only the Element part of the temporary, which holds the changed look.
    if (thing.hasAttributes)
        element = Dressed(element, thing.attributes | thing.kind->attributes);
    if (thing.background != sample::kNone)
        element.Colours(0, thing.background, 0x808080);
}

// Derives the size from seed, id and number of resizes instead of storing it. Adding, moving and
// describing a thing therefore agree on its size, and ResizeElement gets a new one by counting up
// resizes.
platform::SIZE Board::SizeOf(int32_t id) const
{
    const S_Thing& thing = mThings.at(id);
    if (thing.kind->hasFixedSize)
        return {kColumnWidth, thing.kind->height};
    Dice sizes(mSeed + static_cast<uint32_t>(id + thing.resizes)); // the same until the server resizes it
    const int width = Pixels(kColumnWidth, sizes);
    return {width, Pixels(thing.kind->height, sizes)};
}

std::vector<Element> Board::MakeElements(int32_t id) const
{
    const S_Thing& thing = mThings.at(id);
    Element element = thing.kind->make(id, thing.known);
    const platform::SIZE size = SizeOf(id);
    element.At(kMargin, kMargin + thing.slot * kSlot, size.cx, size.cy);
    if (thing.container)
        element.In(thing.container);
    if (thing.anchoring.GetModes() != 0)
        element.Anchored(thing.anchoring);
    if (const auto look = thing.madeIn ? thing.madeIn->lookInside : nullptr)
        element.With(look(id));
    Dress(thing, element);
    std::vector<Element> elements{element};
    for (size_t i = 1; i <= thing.kind->parts.size(); ++i) {
        const int32_t part = id + static_cast<int32_t>(i);
        // Parts without make are drawn by their owner and get their state from SetOwnParts. Parts
        // that the present value does not include have no entry and are skipped too.
        if (!thing.kind->parts[i - 1].make || !mThings.contains(part))
            continue;
        elements.push_back(mThings.at(part).kind->make(part, mThings.at(part).known));
        if (elements.back().GetContainer() == 0)
            elements.back().In(id);
        Dress(mThings.at(part), elements.back());
    }
    return elements;
}

// An element may have been moved into a younger container. So the elements of a container are added in the order in
// which they arrived there.
void Board::AddThingsIn(int32_t container, int32_t formId, Form& form) const
{
    // Pairs sort by arrival first and by id second: (0, 40) comes before (1, 20), and (1, 20)
    // before (1, 50). AddThing uses the current count of moves without raising it; the growing ids
    // then keep new things behind those moved earlier.
    std::vector<std::pair<int, int32_t>> inside;
    for (const auto& [id, thing] : mThings)
        if (thing.form == formId && !thing.isPart && thing.container == container)
            inside.emplace_back(thing.arrival, id);
    std::ranges::sort(inside);
    for (const auto& [arrival, id] : inside) {
        for (const Element& element : MakeElements(id))
            form.Add(element);
        // Part 0 is the thing itself; the others are searched because a part can be a container as
        // well. The elements are added before their contents, so a container is in the form by the
        // time something refers to it.
        for (size_t part = 0; part <= mThings.at(id).kind->parts.size(); ++part)
            AddThingsIn(id + static_cast<int32_t>(part), formId, form);
    }
}

Form Board::Describe(int32_t id, const char* caption) const
{
    const int32_t height = IsTool(id) ? kToolHeight : kHeight;
    Form form = Form(id, caption).Size(IsTool(id) ? kToolWidth : kWidth, height);
    form.Add(sample::PushButton(id + kSaveButton, id == kMainForm ? kSave : "Close").At(kMargin, height - 30, 80, 24));
    // The entry under the form's own id, if there is one, holds what belongs to the window, such
    // as its menu.
    if (const auto own = mThings.find(id); own != mThings.end() && own->second.kind->dress)
        own->second.kind->dress(form, own->second.known);
    Element right = sample::Panel(id + kPanel).Framed();
    const auto tabs = mThings.find(id + kPanel);
    // The tabs take the place of the plain panel under the same id. They are added here because
    // AddThingsIn does not meet them: their container is -1.
    if (tabs != mThings.end()) {
        right = kTabs.make(id + kPanel, tabs->second.known);
        Dress(tabs->second, right);
    } else if (id == kMainForm && mPanelAttributes) {
        right = Dressed(right, *mPanelAttributes);
    }
    const int32_t left = IsTool(id) ? 0 : kWidth / 2;
    form.Add(right.At(left, kMargin, (IsTool(id) ? kToolWidth : kWidth / 2) - kMargin, height - 50));
    for (int32_t page = 1; tabs != mThings.end() && page <= 2; ++page)
        form.Add(sample::TabPage(id + kPanel + page, "Page " + Name(page)).In(id + kPanel));
    // First come the things directly on the form, then those in the panel and on its two pages,
    // which exist by now.
    AddThingsIn(0, id, form);
    for (int32_t part = id + kPanel; part <= id + kPanel + 2; ++part)
        AddThingsIn(part, id, form);
    return form;
}

void Board::SetOwnParts(int32_t id, Update& update) const
{
    for (const S_Kind& part : mThings.at(id).kind->parts) {
        // Counts up before the tests, so the id stays in step with the list of parts when one is
        // skipped.
        const auto thing = mThings.find(++id);
        if (part.make || thing == mThings.end())
            continue;
        if (part.set)
            update.Set(id, part.set(thing->second.known));
        if (thing->second.hasAttributes)
            update.Attributes(id, {thing->second.attributes | part.attributes});
        if (thing->second.background != sample::kNone)
            update.Colours(id, 0, thing->second.background, 0x808080);
    }
}

void Board::Show(const Form& form, Commands& commands) const
{
    commands.Show(form);
    // Sends what the description of the form cannot carry: the state of parts drawn by their
    // owner, values that are set afterwards, and stored remarks. The form must be shown first, as
    // the update refers to its elements.
    Update update(form.GetId());
    for (const auto& [id, thing] : mThings)
        if (thing.form == form.GetId()) {
            SetOwnParts(id, update);
            if (thing.kind->isSetAfterwards)
                update.Set(id, thing.kind->set(thing.known));
            for (const auto& [kind, remark] : thing.remarks)
                update.Set(id, remark);
        }
    if (!update.IsEmpty())
        commands.Change(update);
}

// Describes the main form as it is now, with the changes made so far; dialogs are not included.
Commands Board::GetFreshStart() const
{
    Commands commands;
    commands.Formats({{kNumberFormat, "2.#(10).##"}, {kDateFormat, "1dd.MM.yyyy"}, {kEuroFormat, "5<F/>"}})
        .Image(kPicture, "box", sample::DrawBox(0xBFD9F2));
    Show(Describe(kMainForm, "Game"), commands);
    return commands;
}

// Adds the dialogs as they were when the board was made, so it belongs at the start of a game,
// before other changes.
Commands Board::GetStart()
{
    return GetFreshStart().Add(mFirst);
}

void Board::Forget(std::function<bool(int32_t id, const S_Thing& thing)> isGone)
{
    // Collects the ids before erasing anything. The test may climb through containers, as in Take,
    // and would lose its way if some of them had already gone.
    for (const auto& [id, thing] : mThings)
        if (isGone(id, thing))
            mGoing.insert(id);
    mIsGoneTold = false;
    for (const int32_t id : mGoing)
        mThings.erase(id);
}

// --- Events ---------------------------------------------------------------------------------------------------------

void Board::OnNothingUnderWay()
{
    // Until then, events about removed things may still be on their way and are no fault. From
    // here on Hear reports them, apart from the listed codes.
    if (mIsGoneTold)
        mGone.merge(mGoing);
}

void Board::Hear(const S_Event& event)
{
    mTell("    the server hears " + testing::PrintToString(event));
    // The client may send these events for elements that the server has just removed: typed values, and the selection
    // of a table before the value of its cell; the place of a panel that the same package has moved, or into which a
    // picture was dragged; the view of a graph; and messages of web pages, which come at any time.
    constexpr int32_t kLastWords[] = {COM_OutTrigger,
                                      COM_UpdateElement,
                                      COM_TAB_SelectionChanged,
                                      COM_TAB_UpdateCurrentCellRect,
                                      COM_TAB_ContentChanged,
                                      COM_KonfigBox_SelectionChanged,
                                      COM_UpdateDelayedData,
                                      COM_CloseTrigger,
                                      COM_Msk_UpdatePosSize,
                                      COM_ExternalDataReceived,
                                      COM_HyperlinkClicked,
                                      COM_PGV_ViewpointChanged,
                                      COM_DBTab_WHEREClauseChanged};
    if (mGone.contains(event.element) && std::ranges::count(kLastWords, event.code) == 0)
        mFault = "the server hears of " + Name(event.element) + ", which it has removed";
    if (event.IsClick(kMainForm + kSaveButton))
        ++mSaves;
    // Closing is only noted here; Answer sends the command and removes the form's things.
    if (event.form != kMainForm && (event.IsCloseRequest() || event.IsClick(event.form + kSaveButton)))
        mToClose.insert(event.form);
    // The number in the event leads back to the thing that GiveOrder asked about. The thing may
    // have gone since then, and if the text cannot be read the known value stays.
    if (const auto query = mQueries.find(static_cast<int32_t>(event.GetNumber()));
        event.code == COM_OOB_Returns_C_Buffer && query != mQueries.end()) {
        C_StringU value;
        if (event.GetAnswerRecord().ReadMultiStringU(value) && mThings.contains(query->second))
            mThings.at(query->second).known = platform::Utf8FromWide(value.GetView());
    }
    if (event.element && event.IsCloseRequest(event.element))
        mToTake.insert(static_cast<int32_t>(event.GetNumber()));
    for (auto& [id, thing] : mThings) {
        // When one of several is chosen, the one heard of becomes "1" and the others in its
        // container "0". All of them are queued, so the answer also switches the others off.
        const auto heard = mThings.find(event.element);
        if (thing.kind->isOneOfAll && heard != mThings.end() && heard->second.container == thing.container) {
            thing.known = std::to_string(id == event.element);
            mToAnswer.insert(id);
            continue;
        }
        // An event without an element concerns the form itself. Parts also get to hear the events
        // of their owner, since it may be the owner that reports a change in them.
        const bool isConcerned =
            id == (event.element ? event.element : event.form) || (thing.isPart && thing.container == event.element);
        const auto value = isConcerned ? thing.kind->told(event, thing.known) : std::nullopt;
        if (!value)
            continue;
        thing.known = *value;
        // An empty list of codes means that every event which changes the value is answered.
        const auto codes = thing.kind->answeredCodes;
        if (thing.kind->isAnswered && (codes.empty() || std::ranges::count(codes, event.code) > 0))
            mToAnswer.insert(id);
    }
}

// --- Commands -------------------------------------------------------------------------------------------------------

int32_t Board::PickThing(Dice& dice)
{
    // Entries for tools and for the windows themselves are no elements, so it steps back to the
    // one before. An ordinary entry must therefore precede them in the map, and the map must not
    // be empty.
    auto thing = mThings.begin();
    std::advance(thing, dice.UpTo(mThings.size()));
    while (thing->second.kind == &kTool || thing->second.kind->dress)
        --thing; // an element on the form
    return thing->first;
}

Commands Board::Answer()
{
    Commands commands;
    // Taking the queue out empties it, so each id is answered once with its latest value. The
    // thing may have been removed after the event and is then passed over.
    for (const int32_t id : std::exchange(mToAnswer, {})) {
        const auto thing = mThings.find(id);
        if (thing != mThings.end() && thing->second.kind->command)
            mToCommand.insert(id);
        else if (thing != mThings.end())
            commands.Change(Update(thing->second.form).Set(id, thing->second.kind->set(thing->second.known)));
    }
    for (const int32_t id : std::exchange(mToTake, {}))
        if (mThings.contains(id))
            Take(id, commands);
    for (const int32_t form : std::exchange(mToClose, {})) {
        // A form that has already closed, for instance along with its owner, is no longer in the
        // list and gets no second command.
        if (std::erase(mDialogs, form) == 0)
            continue;
        commands.CloseForm(form);
        // The tools of a form go with it: they leave the model here, although the command names
        // just the form.
        const auto goes = [&](int32_t one) { return one == form || (IsTool(one) && mOwners.at(one) == form); };
        Forget([&](int32_t, const S_Thing& thing) { return goes(thing.form); });
        std::erase_if(mDialogs, goes);
        mTell("    the server closes " + Name(form));
    }
    SetByCommands(commands);
    return commands;
}

Commands Board::Say(uint32_t seed)
{
    static constexpr std::pair<int, Move> kMoves[] = {
        {6, &Board::SetValues},     {3, &Board::SetAttributes}, {1, &Board::SetContainerAttributes},
        {2, &Board::SetColours},    {3, &Board::SetFocus},      {2, &Board::AddElement},
        {2, &Board::RemoveElement},
    };
    static constexpr Move kQuestions[] = {&Board::AskUser, &Board::ShowDialog};
    Dice dice(seed);
    Commands commands;
    int all = 0;
    for (const auto& [weight, move] : kMoves)
        all += weight;
    for (int count = 1 + dice.UpTo(3); count > 0; --count) {
        int choice = dice.UpTo(all);
        const auto* row = kMoves;
        // Takes the weights off until the rest is negative. They add up to 19; a throw of 7 leaves
        // 1 after SetValues and -2 after SetAttributes, which is therefore the move.
        while ((choice -= row->first) >= 0)
            ++row;
        (this->*row->second)(dice, commands);
    }
    if (mCast.hasMoves && dice.OneIn(3))
        MoveElement(dice, commands);
    if (TinySizes::AreOn() && dice.OneIn(2))
        ResizeElement(dice, commands);
    // Runs after the moves, so a thing set twice gets one command with its last value, and a thing
    // removed meanwhile gets none.
    SetByCommands(commands);
    GiveOrder(dice, commands);
    if (dice.OneIn(6))
        (this->*dice.Pick(kQuestions))(dice, commands); // comes last, as the client stops reading at a question
    return commands;
}

void Board::SetValues(Dice& dice, Commands& commands)
{
    int32_t first = PickThing(dice);
    // PickThing does not return the entry of a window, so it gets its chance here.
    if (const auto own = mThings.find(mThings.at(first).form);
        own != mThings.end() && own->second.kind->dress && dice.OneIn(2))
        first = own->first;
    const bool isSame = dice.OneIn(4); // sets the value that the element already has
    if (mThings.at(first).kind->alter && dice.OneIn(2))
        return AlterValue(first, dice, commands);
    Update update(mThings.at(first).form);
    // The owner comes before its parts. They choose from its new value, and those that the new
    // value drops have already been forgotten when their turn comes.
    for (size_t i = 0; i <= mThings.at(first).kind->parts.size(); ++i) {
        const int32_t id = first + static_cast<int32_t>(i);
        if (!mThings.contains(id))
            continue;
        S_Thing& thing = mThings.at(id);
        if (!thing.kind->set)
            continue;
        if (!isSame)
            thing.known = ChooseValue(dice, id);
        if (thing.kind->command)
            mToCommand.insert(id);
        else
            update.Set(id, thing.kind->set(thing.known));
        mTell("    the server sets " + Name(id) + " to \"" + thing.known + '"');
        ForgetPartsWithout(id);
    }
    commands.Change(update);
}

// A kind that takes guests has the name of one thing inside it as its value, so there must be
// something in it to pick. Parts choose from the value of their owner, other things from their own
// name.
std::string Board::ChooseValue(Dice& dice, int32_t id) const
{
    const S_Thing& thing = mThings.at(id);
    if (!thing.kind->guest)
        return thing.kind->choose(dice, thing.isPart ? mThings.at(thing.container).known : Name(id));
    std::vector<int32_t> inside;
    for (const auto& [one, other] : mThings)
        if (other.container == id)
            inside.push_back(one);
    return Name(dice.Pick(inside));
}

void Board::SetByCommands(Commands& commands)
{
    for (const int32_t id : std::exchange(mToCommand, {}))
        if (const auto thing = mThings.find(id); thing != mThings.end())
            thing->second.kind->command(id, thing->second.known, mNextQuestion++, commands);
}

void Board::GiveOrder(Dice& dice, Commands& commands)
{
    std::vector<int32_t> able;
    for (const auto& [id, thing] : mThings)
        if (thing.kind->query)
            able.push_back(id);
    if (able.empty() || dice.OneIn(2))
        return;
    const int32_t id = dice.Pick(able);
    const S_Thing& thing = mThings.at(id);
    if (thing.kind->order && !dice.OneIn(4)) {
        const sample::S_Change order = thing.kind->order(dice);
        commands.Change(Update(thing.form).Set(id, order));
        // Only changes of the look are stored, one for each group and code, so a later one
        // replaces the earlier. Changes of the content come back with the answer to the question
        // below.
        if (const int32_t look = FindLook(order))
            mThings.at(id).remarks.insert_or_assign({order.groups, look}, order);
        mTell("    the server orders " + Name(id) + ": " + Spell(order));
    }
    mTell("    the server asks what is in " + Name(id));
    // The number is noted before Ask uses it up, so that Hear can match the answer. The closure
    // copies id and query and so does not depend on the entry.
    mQueries[mNextQuestion] = id;
    commands.Ask(COM_OOB_WidgetGet, mNextQuestion++, [id, query = thing.kind->query](C_Buffer& buffer) {
        sample::WriteInt32s(buffer, {id, query});
        buffer.WriteBlob(C_Buffer());
    });
}

void Board::AlterValue(int32_t id, Dice& dice, Commands& commands)
{
    S_Thing& thing = mThings.at(id);
    sample::S_Change change;
    // The client gets just the change, while the model keeps the complete new value for later
    // descriptions.
    thing.known = thing.kind->alter(dice, thing.known, change);
    commands.Change(Update(thing.form).Set(id, change));
    mTell("    the server changes " + Name(id) + " to \"" + thing.known + '"');
    ForgetPartsWithout(id);
}

void Board::ForgetPartsWithout(int32_t owner)
{
    const std::string& value = mThings.at(owner).known;
    const auto isGone = [&](int32_t, const S_Thing& thing) {
        return thing.container == owner && thing.kind->isIn && !thing.kind->isIn(value);
    };
    // Forget resets mIsGoneTold even when nothing matches, so it is called only if a part really
    // goes.
    if (std::ranges::any_of(mThings, [&](const auto& entry) { return isGone(entry.first, entry.second); }))
        Forget(isGone);
}

void Board::SetAttributes(Dice& dice, Commands& commands)
{
    constexpr uint32_t kVisible = Element::kVisible.attributes, kEnabled = Element::kEnabled.attributes;
    // kShown is there twice, so that hidden or disabled things come back more often.
    constexpr uint32_t kChoices[] = {kShown, kShown, kVisible, kEnabled, kShown | Element::kReadOnly.attributes};
    const int32_t id = PickThing(dice);
    S_Thing& thing = mThings.at(id);
    if (thing.isPart && !thing.kind->isRoom && !thing.kind->canBeHidden)
        return;
    thing.attributes = dice.Pick(kChoices);
    thing.hasAttributes = true;
    // The order is sent once and not stored, so a later description does not repeat it.
    const uint32_t order = thing.kind->orders.empty() ? 0 : dice.Pick(thing.kind->orders);
    commands.Change(Update(thing.form).Attributes(id, {thing.attributes | thing.kind->attributes | order}));
    mTell("    the server gives " + Name(id) + " the attributes " +
          Name(static_cast<int32_t>(thing.attributes | order)));
}

void Board::SetContainerAttributes(Dice& dice, Commands& commands)
{
    constexpr uint32_t kChoices[] = {kShown, kShown, Element::kVisible.attributes, Element::kEnabled.attributes,
                                     kShown | Element::kReadOnly.attributes};
    const uint32_t attributes = dice.Pick(kChoices);
    // With tabs the panel has an entry of its own, and SetAttributes can deal with it. The plain
    // panel has none, so mPanelAttributes keeps the sent value for Describe.
    if (mThings.contains(kMainForm + kPanel))
        return;
    mPanelAttributes = attributes | Element::kColouredFrame.attributes;
    commands.Change(Update(kMainForm).Attributes(kMainForm + kPanel, {*mPanelAttributes}));
    mTell("    the server gives the panel the attributes " + Name(static_cast<int32_t>(attributes)));
}

void Board::SetColours(Dice& dice, Commands& commands)
{
    const int32_t id = PickThing(dice);
    Update update(mThings.at(id).form);
    S_Thing& thing = mThings.at(id);
    thing.background = dice.OneIn(2) ? 0xFFFFFF : 0xC0FFFF;
    // Dress and SetOwnParts use the same text and frame colours; they must agree, or the element
    // would change its look when it is described again.
    update.Colours(id, 0, thing.background, 0x808080);
    if (const auto remark = thing.kind->remark) {
        const sample::S_Change change = remark(dice, id, thing.known);
        update.Set(id, change);
        // Tables hide rows and explain cells in the same group; only the latter names a column.
        thing.remarks.insert_or_assign({change.groups, change.shared.named.empty() ? 0 : 1}, change);
    }
    commands.Change(update);
    mTell("    the server colours " + Name(id));
}

void Board::SetFocus(Dice& dice, Commands& commands)
{
    const int32_t id = PickThing(dice);
    commands.Change(Update(mThings.at(id).form).Focus(id));
    mTell("    the server sets the focus to " + Name(id));
}

void Board::AddElement(Dice& dice, Commands& commands)
{
    const int32_t form = mDialogs.empty() || dice.OneIn(2) ? kMainForm : mDialogs.back();
    mTell("    the server adds something:");
    const int32_t guest = AddGuest(dice);
    const int32_t id = guest < 0 ? AddThing(dice, form) : guest;
    if (id < 0)
        return;
    Update update(mThings.at(id).form);
    for (const Element& element : MakeElements(id))
        update.Add(element);
    SetOwnParts(id, update);
    commands.Change(update);
}

void Board::RemoveElement(Dice& dice, Commands& commands)
{
    const int32_t id = PickThing(dice);
    const auto isWhole = [](const auto& entry) { return !entry.second.isPart && entry.second.container >= 0; };
    const auto stays = [&](const auto& entry) { // these must remain when the dialogs have closed
        return isWhole(entry) && !IsInside(entry.first, id) && entry.second.form == kMainForm;
    };
    // Something whole must be left on the main form outside the removed thing, so that PickThing
    // can still find an element.
    if (!isWhole(*mThings.find(id)) || std::ranges::none_of(mThings, stays))
        return;
    Take(id, commands);
}

void Board::Take(int32_t id, Commands& commands)
{
    Update update(mThings.at(id).form);
    update.Remove(id);
    mTell("    the server removes " + Name(id));
    // Read before Forget, which erases the entry.
    const int32_t container = mThings.at(id).container;
    Forget([this, id](int32_t one, const S_Thing&) { return IsInside(one, id); });
    // If the host showed the removed thing, it gets the first remaining one as its value, in the
    // same update as the removal. This relies on something else still being in it.
    if (const auto host = mThings.find(container); host != mThings.end() && host->second.known == Name(id)) {
        const auto isInIt = [container](const auto& entry) { return entry.second.container == container; };
        host->second.known = Name(std::ranges::find_if(mThings, isInIt)->first);
        update.Set(container, host->second.kind->set(host->second.known));
        mTell("    and sets " + Name(container) + " to \"" + host->second.known + '"');
    }
    commands.Change(update);
}

void Board::MoveElement(Dice& dice, Commands& commands)
{
    const int32_t id = PickThing(dice);
    S_Thing& thing = mThings.at(id);
    const int32_t room = PickRoom(dice, thing.form);
    // The thing's present slots count as taken, so within the same room it gets a different place,
    // or none if the room is full.
    const int32_t slot = FindSlot(thing.form, room, thing.kind->height);
    if (HasFixedSize(room) && thing.anchoring.GetModes() != 0)
        return;
    if (thing.isPart || thing.container < 0 || thing.kind->height == 0 || slot < 0 || IsInside(room, id))
        return;
    if (std::exchange(thing.container, room) != room)
        thing.arrival = ++mMoves; // otherwise it keeps its place among the others
    thing.slot = slot;
    const platform::SIZE size = SizeOf(id);
    // Room 0 is the form itself, which the move names by the form's id plus one.
    commands.Change(Update(thing.form)
                        .MoveInto(id, room ? room : thing.form + 1)
                        .Place(id, kMargin, kMargin + slot * kSlot, size.cx, size.cy));
    mTell("    the server moves " + Name(id) + " into " + Name(room));
}

void Board::ResizeElement(Dice& dice, Commands& commands)
{
    const int32_t id = PickThing(dice);
    S_Thing& thing = mThings.at(id);
    if (thing.isPart || thing.container < 0 || thing.kind->height == 0)
        return;
    // Must come before SizeOf, as the count is part of the seed for the size.
    ++thing.resizes;
    const platform::SIZE size = SizeOf(id);
    commands.Change(Update(thing.form).Place(id, kMargin, kMargin + thing.slot * kSlot, size.cx, size.cy));
    mTell("    the server makes " + Name(id) + " " + Name(size.cx) + " x " + Name(size.cy));
}

void Board::AskUser(Dice& dice, Commands& commands)
{
    using sample::MessageKind;
    constexpr MessageKind kKinds[] = {MessageKind::YesNo, MessageKind::Information, MessageKind::YesNoCancel};
    mTell("    the server asks " + Name(mNextQuestion));
    if (dice.OneIn(3))
        commands.Popup(mNextQuestion++, {{1, "&Apples"}, {"&More", {{2, "&Beer"}, {3, "&Tea"}}}});
    else
        commands.Message(mNextQuestion++, "Game", "Shall it go on?", dice.Pick(kKinds));
}

void Board::ShowDialog(Dice& dice, Commands& commands)
{
    const int32_t form = mNextForm;
    // Steps of 100 leave room for the ids derived from a form, such as its panel at 60 and the
    // pages at 61 and 62.
    mNextForm += 100;
    std::vector<int32_t> windows;
    std::ranges::copy_if(mDialogs, std::back_inserter(windows), [this](int32_t one) { return !IsTool(one); });
    // The owner is entered before BeginForm and Describe run, because they treat a tool
    // differently. A tool needs an open dialog that is not itself a tool.
    if (mCast.hasTools && !windows.empty() && !dice.OneIn(4))
        mOwners[form] = dice.Pick(windows);
    mTell(std::string("    the server shows the ") + (IsTool(form) ? "tool " : "dialog ") + Name(form) + ':');
    BeginForm(dice, form);
    for (int count = 1 + dice.UpTo(3); count > 0; --count)
        AddThing(dice, form);
    mDialogs.push_back(form);
    Form described = Describe(form, IsTool(form) ? "Tool" : "Dialog");
    // The edge is 0 in one case of three, otherwise a single bit: 1, 2, 4 or 8.
    if (IsTool(form))
        described.Docks(mOwners.at(form), static_cast<Form::Edge>(dice.OneIn(3) ? 0 : 1 << dice.UpTo(4)));
    else if (!mCast.hasWindows)
        described.Modal();
    Show(described, commands);
}

} // namespace game
