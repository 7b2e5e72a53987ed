// Forms with any options beside, above and in each other, while the server changes them and a user works in them.

#include "tests/any_elements.h"

namespace any_windows_test {

using any::S_Group;
using namespace sample;

// The groups of a form's update, in the order of the record.
constexpr S_Group kGroups[] = {
    {0x1, "yes"},    {0x200, "windowOrder"}, {0x2, "yes yes place place"}, {0x4, "text"},     {0x8, "menu"},
    {0x10, "items"}, {0x20, "text"},         {0x40, "element focusTip"},   {0x80, "picture"}, {0x100, "formLook"},
};

// Plays a server that opens, changes, asks about and closes a handful of forms at random. Start
// shows the first two, Next gives one step at a time, and Answer adds to the commands when the
// user's side wants a menu. All choices come from mChance, so the same seed gives the same steps
// only if the calls come in the same order. Form ids are 100 apart, which leaves room for a form's
// elements at id + 2 to id + 6.
class Windows
{
public:
    explicit Windows(uint32_t seed)
        : mChance(seed)
    {
    }

    Commands Start()
    {
        Commands commands;
        // The first form has to be made first: the second may dock to a form in mOpen, which is
        // empty until then.
        commands.Show(MakeForm(kFirst));
        commands.Show(MakeForm(kFirst + 100));
        return commands;
    }

    // Mostly, a form that is open changes.
    Commands Next()
    {
        constexpr int32_t kPlaceAndState = 139;
        const int32_t form = kFirst + 100 * mChance.UpTo(5);
        // A form that isn't open can only be shown, so all the steps below deal with open forms,
        // and an id never gets into mOpen twice.
        if (std::ranges::count(mOpen, form) == 0)
            return Commands().Show(MakeForm(form));
        // The first form is never closed, so mOpen always has a form to dock to.
        if (form != kFirst && mChance.OneIn(12)) {
            std::erase(mOpen, form);
            return Commands().CloseForm(form);
        }
        if (mChance.OneIn(8))
            return Ask(client::COM_Msk_OOB_FWinToTop, {form});
        if (mChance.OneIn(8))
            return Ask(client::COM_OOB_WidgetGet, {form, kPlaceAndState});
        if (mChance.OneIn(20))
            return Commands().Message(1, "Question", "Is that so?",
                                      mChance.One({MessageKind::Question, MessageKind::YesNo}));
        // An open form other than the first gets here about two times in three: 11/12 * 7/8 * 7/8
        // * 19/20.
        return Change(form, mChance.One(kGroups));
    }

    void Answer(const S_Event& event, Commands& commands)
    {
        // Other events get no answer. The menu is drawn anew for each request, so the same element
        // can show a different one next time.
        if (event.IsMenuRequest())
            commands.Change(Update(event.form).Menu(event.element, any::SomeMenu(mChance)));
    }

private:
    static constexpr int32_t kFirst = 100;

    static Commands Ask(int32_t question, std::initializer_list<int32_t> about)
    {
        C_Buffer fields;
        WriteInt32s(fields, about);
        return Commands().Ask(question, 1, fields);
    }

    Commands Change(int32_t form, const S_Group& group)
    {
        constexpr int32_t kChecked = 0x100000, kGreyed = 0x200000;
        // The label at form + 6 is left out because only some forms have it, and -1 is an id that
        // no element here has.
        const std::vector<int32_t> elements{form + 2, form + 3, form + 4, form + 5, -1};
        C_Buffer update, nested;
        // The writer gets a Chance of its own, so however many numbers the fields use up, mChance
        // moves on by one seed and the later steps stay as they were.
        any::S_Writer writer{update, Chance(mChance.NextSeed()), form, elements, elements};
        // The group's bit tells which fields follow, so just that group's fields may be written.
        // Form 200 with group 0x2 gives 200, 2, two yes fields and two places, then the menu items
        // and the three zeros.
        WriteInt32s(update, {form, static_cast<int32_t>(group.group)});
        any::WriteFields(group.fields, writer);
        if (mChance.OneIn(3))
            WriteInt32s(update, {1, 1 + mChance.UpTo(12), mChance.One({kChecked, kGreyed, 0})}); // a menu item
        else
            WriteInt32s(update, {0});
        WriteInt32s(update, {0, 0, 0}); // no effects, and no elements that go or change
        nested.WriteBlob(update);
        return Commands().Raw(client::COM_UpdateDialog, nested);
    }

    Form MakeForm(int32_t id)
    {
        Form form(id, mChance.One(any::kTexts));
        form.Size(id == kFirst ? 880 : Pixels(60 + mChance.UpTo(400)),
                  id == kFirst ? 540 : Pixels(40 + mChance.UpTo(300)));
        // Takes nine bits out of the draw, 0x8000 and the eight from 0x20000 to 0x1000000.
        constexpr uint32_t kNeverSeen = 0x8000, kRightSides = 0x1FE0000;
        form.With({any::SomeBits(mChance, ~(kNeverSeen | kRightSides), 6)});
        form.Reports({any::SomeBits(mChance, 0xFFFFFFFF, 2)});
        form.Resizable(mChance.One({Form::Sizes::FitContent, Form::Sizes::HoldContent, Form::Sizes::Any}));
        if (id != kFirst && mChance.OneIn(6))
            form.Modal();
        // The id joins mOpen only at the end of this method, so a form can't dock to itself. The
        // edge is 0 or a single bit, never two edges at once.
        if (id != kFirst && mChance.OneIn(3))
            form.Docks(mChance.One(mOpen), static_cast<Form::Edge>(mChance.One({0, 1, 2, 4, 8})));
        if (mChance.OneIn(3)) {
            form.Menu(any::SomeMenu(mChance));
            form.Toolbar({1 + mChance.UpTo(12), Form::kToolbarGap, 1 + mChance.UpTo(12), 1 + mChance.UpTo(12)});
        }
        if (mChance.OneIn(3))
            form.MenuIsDynamic();
        if (mChance.OneIn(3))
            form.ForgetsFocus();
        // Enter may be drawn here although the button below has it as well, so form and button can
        // both claim the key.
        for (const Key key : {Key::Enter, Key::Escape, Ctrl + Key::S, Alt + Key::A, Key::F1})
            if (mChance.OneIn(3))
                form.Shortcut(key);
        form.Add(MaskEdit(id + 2, "Anna").At(10, 10, 120, 21))
            .Add(PushButton(id + 3, "&Ask").At(10, 40, 80, 24).Shortcut(Key::Enter))
            .Add(Panel(id + 4).At(10, 70, 150, 80))
            .Add(MaskEdit(id + 5, "Inside").In(id + 4).At(5, 5, 100, 21));
        // This label reaches to 400 by 350, past the edges of many forms, as their sizes start
        // near 60 by 40.
        if (mChance.OneIn(2))
            form.Add(Label(id + 6, "Far away").At(200, 200, 200, 150));
        mOpen.push_back(id);
        return form;
    }

    Chance mChance;
    // Ids of the forms that the server has shown and not closed itself; nothing the user does
    // changes this list.
    std::vector<int32_t> mOpen;
};

class AnyWindows : public testing::TestWithParam<uint32_t>
{
};

TEST_P(AnyWindows, DoTheSameAsBefore)
{
    // Stands before the server and lives to the end of the test, so it is there for the whole
    // play.
    const TinySizes tiny(GetParam());
    Windows server(GetParam());
    ExpectOutcome("forms/outcomes.txt", "windows " + std::to_string(GetParam()),
                  any::Play(GetParam(), server, 24, any::User::AlsoAtEdges));
}

INSTANTIATE_TEST_SUITE_P(Visits, AnyWindows, testing::Range(1U, 41U));

} // namespace any_windows_test
