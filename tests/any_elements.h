// A server that shows elements with any options, and then changes anything about them. Each kind of element is a row
// that says what its records consist of, in the words of any_fields.h:
//
//     constexpr S_Group kLabel[] = {{0x10000, "text"}, {0x20000, "font colour colour", kHasHoverLook}};
//     constexpr S_Kind kKinds[] = {{[](int32_t id, Chance&) -> Element { return Label(id, ""); }, "margins", kLabel}};
//     Elements server(7, kKinds);
//     ExpectOutcome("control/outcomes.txt", "labels 7", Play(7, server));
#pragma once

#include "tests/any_fields.h"
#include "tests/any_pictures.h"
#include "tests/any_visit.h"

#include "sample/formats.h"

#include <map>
#include <span>

namespace any {

struct S_Group
{
    uint32_t group;           // the bit that announces the fields in updates
    const char* fields;       // words of any_fields.h
    uint32_t attribute = 0;   // if set, only elements with this attribute have the fields
    bool isOnlyLater = false; // the creation record has them in another place
};

struct S_Kind
{
    sample::Element (*make)(int32_t id, Chance& chance);
    const char* first; // the fields that only the creation record has, before the others; null: those of the builder
    std::span<const S_Group> groups{};
    bool isContainer = false;
    uint16_t container = 0; // the kind of element in which it must stand; 0: any
    bool hasSizes = true;   // of containers: kContainerGroups
};

// The groups that all kinds have, in the order of the record.
inline constexpr S_Group kCommonGroups[] = {
    {0x8, "container"},       {0x1000, "colour colour colour colour"},
    {0x800, "attributes"},    {0x200, "place"},
    {0x80, "place"},          {0x400, "alignment"},
    {0x4000, "menu"},         {0x100, "text"},
    {0x2000, "font country"}, {0x8000, "order"},
    {0x40, "shortcuts"},      {0x10, "anchoring"},
    {0x20, "styles"},
};

// What containers begin with, at their creation and in updates.
inline constexpr const char* kContainer = "design design bars switch empty empty";
inline constexpr S_Group kContainerGroups[] = {
    {0x1, "design design bars switch"}, {0x2, "elements"}, {0x4, "elements"}};

// How a panel can show its changes.
inline constexpr std::string_view kEffects =
    "SHIFT_T2B_STYLE1|SHIFT_B2T_STYLE4|SHIFT_L2R_STYLE5|SHIFT_R2L_STYLE2|SWITCH_STYLE1|SWITCH_STYLE3|NONE";

// Labels and buttons, which several tests have beside other elements. Some look different under the mouse.
inline constexpr uint32_t kLabelLooksDifferent = 0x4000, kButtonLooksDifferent = 0x800000;
inline constexpr S_Group kLabel[] = {{0x10000, "text"}, {0x20000, "font colour colour", kLabelLooksDifferent}};
inline constexpr S_Group kButton[] = {
    {0x10000, "text"}, {0x20000, "picture"}, {0x40000, "font colour colour colour", kButtonLooksDifferent}};

class Elements
{
public:
    Elements(uint32_t seed, std::span<const S_Kind> kinds)
        : mChance(seed)
        , mKinds(kinds)
    {
    }

    sample::Commands Start()
    {
        using namespace sample;
        Commands commands;
        commands.Formats({{1, format::kWhole},
                          {2, format::kDate},
                          {3, format::kEuros},
                          {4, format::kPassword},
                          {5, format::kTwoDigits},
                          {6, format::kTime},
                          {7, format::kLongDate},
                          {8, "1####-##"},
                          {9, format::Letters(5)},
                          {10, format::kWholeCurrency},
                          {11, "1dd.MM.yyyy HH:mm"},
                          {12, "2-0##,###.0##"},
                          {13, "1>AAA-99"},
                          {14, format::kShortDate}});
        commands.Fonts({"Arial 9", "Arial 14 B", "Courier New 8"});
        SendPictures(commands);
        Form form(kForm, "Elements");
        form.Size(880, 540);
        for (int i = 0; i < 14; ++i)
            for (const Element& element : MakeOne(mChance.One(mKinds)))
                form.Add(element);
        return commands.Show(form);
    }

    // What the server sends after each step of the user.
    sample::Commands Next()
    {
        sample::Commands commands;
        sample::Update update(kForm);
        for (int left = 1 + mChance.UpTo(3); left > 0; --left)
            ChangeOne(update);
        commands.Change(update);
        if (mChance.OneIn(6))
            GiveOrder(commands);
        if (mChance.OneIn(4))
            AskForOne(commands);
        return commands;
    }

    void Answer(const sample::S_Event& event, sample::Commands& commands)
    {
        if (event.IsMenuRequest())
            commands.Change(sample::Update(event.form).Menu(event.element, SomeMenu(mChance)));
        else if (event.code == client::COM_TooltipTrigger)
            commands.ShowTip(event.element, "A tip of the server");
    }

private:
    static constexpr int32_t kForm = 100, kRoot = 101, kFirst = 200;
    static constexpr uint32_t kUsable = 5; // visible and enabled
    static constexpr uint32_t kAtCreation = ~0U;

    struct S_Shown
    {
        const S_Kind* kind;
        uint16_t type;
        uint32_t attributes;
    };

    // Records can be written several times. Each time, their fields must be the same.
    sample::Fields MakeFields(int32_t id, std::function<void(S_Writer& to)> write)
    {
        return [=, this, seed = mChance.NextSeed()](C_Buffer& buffer) {
            S_Writer writer{buffer, Chance(seed), id, mIds, mContainers, mShown[id].attributes};
            write(writer);
            mShown[id].attributes = writer.attributes;
        };
    }

    static void WriteGroups(std::span<const S_Group> groups, uint32_t wanted, S_Writer& to)
    {
        for (const S_Group& group : groups)
            if (group.group & wanted && (!group.attribute || to.attributes & group.attribute) &&
                !(wanted == kAtCreation && group.isOnlyLater))
                WriteFields(group.fields, to);
    }

    // Returns the element, and before it the container that its kind needs.
    std::vector<sample::Element> MakeOne(const S_Kind& kind)
    {
        std::vector<sample::Element> made;
        std::vector<int32_t> places;
        for (const int32_t id : mContainers)
            if (!kind.container || mShown[id].type == kind.container)
                places.push_back(id);
        if (places.empty()) {
            made = MakeOne(*std::ranges::find(mKinds, kind.container,
                                              [&](const S_Kind& other) { return other.make(0, mChance).GetType(); }));
            places.push_back(made.back().GetId());
        }
        const int32_t id = mLast++;
        sample::Element element = kind.make(id, mChance);
        mShown[id] = {&kind, element.GetType(), SomeAttributes(mChance) | (kind.container ? kUsable : 0)};
        element.Without({~0U, ~0U, ~0U}).With({mShown[id].attributes});
        Vary(element);
        if (const int32_t place = mChance.One(places); kind.container || (place != kRoot && mChance.OneIn(2)))
            element.In(place).At(mChance.UpTo(120), mChance.UpTo(80), Pixels(10 + mChance.UpTo(150)),
                                 Pixels(10 + mChance.UpTo(60)));

        mIds.push_back(id);
        if (kind.isContainer) {
            mContainers.push_back(id);
            std::ranges::copy(element.GetOwnPanels(), std::back_inserter(mContainers));
        }
        if (kind.first)
            element.Own(MakeFields(id, [&kind](S_Writer& to) {
                WriteFields(kind.first, to);
                WriteGroups(kind.groups, kAtCreation, to);
            }));
        made.push_back(element);
        return made;
    }

    // Options that any element can have.
    void Vary(sample::Element& element)
    {
        constexpr uint32_t kForForeignWindows = 0x5000;
        element.At(mChance.UpTo(600), mChance.UpTo(400), Pixels(10 + mChance.UpTo(300)),
                   Pixels(10 + mChance.UpTo(150)));
        if (mChance.OneIn(4))
            element.With({0, SomeBits(mChance, ~kForForeignWindows, 12), SomeBits(mChance, ~0U, 12)});
        element.Reports({SomeBits(mChance, ~0U, 3)});
        if (mChance.OneIn(2))
            element.Colours(SomeColour(), SomeColour(), SomeColour());
        element.Font(static_cast<uint16_t>(1 + mChance.UpTo(3)));
        if (mChance.OneIn(6))
            element.Anchored(SomeAnchoring(mChance, mIds.empty() ? mContainers : mIds));
        if (mChance.OneIn(3))
            element.Tip("A tip");
    }

    int32_t SomeColour() { return static_cast<int32_t>(mChance.One(kColours)); }

    void ChangeOne(sample::Update& update)
    {
        if (mIds.size() < 6 || mChance.OneIn(10)) {
            for (const sample::Element& element : MakeOne(mChance.One(mKinds)))
                update.Add(element);
            return;
        }
        const int32_t id = mChance.One(mIds);
        const S_Kind& kind = *mShown[id].kind;
        if (mChance.OneIn(12))
            update.Focus(id, mChance.OneIn(2) ? "Here" : "");
        else if (mChance.OneIn(12))
            update.Effect(mChance.One(mContainers), mChance.Word(kEffects));
        else if (mChance.OneIn(8) && !kind.isContainer && update.IsEmpty()) { // elements go before others change
            update.Remove(id);
            std::erase(mIds, id);
        } else
            update.Set(id, SomeChange(id, kind));
    }

    // One group of its own or of those that all have, and sometimes another one with it.
    sample::S_Change SomeChange(int32_t id, const S_Kind& kind)
    {
        constexpr uint32_t kMove = 0x8; // into another container
        uint32_t groups = mChance.One(kCommonGroups).group;
        if (kind.isContainer && kind.hasSizes && mChance.OneIn(3))
            groups = mChance.One(kContainerGroups).group;
        else if (!kind.groups.empty() && !mChance.OneIn(3))
            groups = mChance.One(kind.groups).group;
        if (mChance.OneIn(3))
            groups |= mChance.One(kCommonGroups).group;
        if (kind.container)
            groups &= ~kMove;
        return {groups, MakeFields(id, [&kind, groups](S_Writer& to) {
                    WriteGroups(kCommonGroups, groups, to);
                    if (kind.isContainer && kind.hasSizes)
                        WriteGroups(kContainerGroups, groups, to);
                    WriteGroups(kind.groups, groups, to);
                })};
    }

    // Orders beside an update, which the client carries out at its end.
    void GiveOrder(sample::Commands& commands)
    {
        C_Buffer fields, lengths;
        switch (mChance.UpTo(3)) {
        case 0: commands.Reveal(mChance.One(mIds)); break;
        case 1: // of the panels of splitters
            sample::WriteInt32s(lengths, {mChance.One(mContainers), mChance.UpTo(200)});
            fields.WriteBlob(lengths);
            commands.Raw(client::COM_SetSplitPosAbsolute, fields);
            break;
        default:
            client::C_StringListA layouts;
            layouts.Add(mChance.One({"L:300x100x195;", "R:300x100x195;", "T:200x50x145;L:-1x-1x-1;"}));
            fields.WriteStringArrayA(layouts);
            commands.Raw(client::COM_SetSplitterTreeLayout, fields);
        }
    }

    void AskForOne(sample::Commands& commands)
    {
        using namespace client;
        constexpr int32_t kSelectedText = 35, kScrollPosition = 113;
        const int32_t id = mChance.One(mIds);
        C_Buffer fields;
        if (mChance.OneIn(3)) {
            fields.WriteStringA(
                (mChance.Word("FORMELEMENT_LASTRECT:|SPLITTER_TREE_LAYOUT:") + std::to_string(id)).c_str());
            commands.Ask(COM_OOB_SystemGetString, 1, fields);
            return;
        }
        fields.WriteInt32(id);
        const int32_t question =
            mChance.One({COM_OOB_GetPosSizeV14, COM_OOB_GetAbsolutPos, COM_OOB_GetAbsolutSize, COM_OOB_WidgetGet});
        if (question == COM_OOB_WidgetGet)
            fields.WriteInt32(mChance.One({kSelectedText, kScrollPosition}));
        commands.Ask(question, 1, fields);
    }

    Chance mChance;
    const std::span<const S_Kind> mKinds;
    std::map<int32_t, S_Shown> mShown;
    std::vector<int32_t> mIds;
    std::vector<int32_t> mContainers{kRoot};
    int32_t mLast = kFirst;
};

} // namespace any
