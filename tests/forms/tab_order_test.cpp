// The order in which the tab key goes through a form.

#include "tests/forms/bare_form.h"

#include "platform/testing/screen.h"
#include "sample/elements/configuration_box.h"

#include <gtest/gtest.h>

namespace client {
namespace {

using sample::Element;

// Radio buttons that follow each other with this look form one group; an element without it, such
// as a field, separates two groups.
constexpr sample::Look<Element> kGrouped{0x1000};

Element Field(int32_t id)
{
    return Element(id, COM_CreateMaskEdit);
}
Element Radio(int32_t id)
{
    return Element(id, COM_CreateRadioButton).With(kGrouped);
}

// Each case builds a form, walks forwards from its first expected stop and compares the ids it
// meets. Containers are entered at their own place in the order, even if their children were
// created later: in the third case 3, 4 and 5 come before 2, because panel 50 was created before
// field 2.
TEST(TabOrder, LeadsOnceThroughWhatTakesTheFocus)
{
    TestStage stage;
    RegisterAll();
    TestFrame frame;
    C_DeskFrontController controller(&frame, 0);
    controller.SetProtocolVersion(sample::kProtocol);
    const struct
    {
        const char* name;
        std::vector<Element> elements;
        std::vector<int32_t> stops; // from the first element on, until the order ends or repeats
    } cases[] = {
        {"in the order of their creation", {Field(3), Field(1), Field(2)}, {3, 1, 2}},
        {"past what cannot be used",
         {Field(1), sample::Label(2, "a"), Field(3).Disabled(), Field(4).Hidden(), Field(5).With(Element::kNotByTab),
          Field(6)},
         {1, 6}},
        {"into containers and out again",
         {Field(1), sample::Panel(50), Field(2), Field(3).In(50), sample::Panel(51).In(50), Field(4).In(51),
          Field(5).In(50)},
         {1, 3, 4, 5, 2}},
        {"past the columns of a table",
         {Field(1), sample::ConfigurationBox(50, 2, 1), sample::OptionColumn(51, "Seat", 50, {"Cloth"}).In(50),
          sample::OptionColumn(52, "Colour", 50, {"Red"}).In(50), Field(2)},
         {1, 50, 2}},
        {"past a disabled container", {Field(1), sample::Panel(50).Disabled(), Field(2).In(50), Field(3)}, {1, 3}},
        {"a group of radio buttons is one stop", {Field(1), Radio(2), Radio(3), Radio(4), Field(5)}, {1, 2, 5}},
        {"past a group to the next stop", {Field(1), Radio(2), Field(3).With(Element::kNotByTab), Field(4)}, {1, 2, 4}},
        {"to the first usable one of a group", {Field(1), Radio(2).Disabled(), Radio(3), Field(4)}, {1, 3, 4}},
        {"nowhere else to go", {Radio(1), Radio(2)}, {1}},
        {"from group to group", {Radio(1), Radio(2), Field(3).With(Element::kNotByTab), Radio(4), Radio(5)}, {1, 4}},
    };
    for (const auto& row : cases) {
        // The cases use the same ids again and look elements up through the one controller, so
        // each form is closed before the next is built.
        BareForm& form = *new BareForm(controller, 400, 300);
        for (const Element& element : row.elements)
            form.Add({element});
        // The walk begins at the first expected stop, so this test does not show how the focus
        // gets there.
        C_Client__Element* const first = controller.FindElement(row.stops.front());
        std::vector<int32_t> forwards;
        // The order may end with null or lead back to the start; both finish the walk. The id is
        // stored before the check, so a form with a single stop still gives one entry.
        for (C_Client__Element* stop = first; stop; stop = form.NextTabStop(*stop)) {
            forwards.push_back(stop->GetId());
            if (form.NextTabStop(*stop) == first)
                break;
        }
        EXPECT_EQ(forwards, row.stops) << row.name;
        // With a single stop there may be no previous one, and the result is dereferenced.
        // Otherwise going back from the first stop must lead to the last: in the first case from 3
        // to 2.
        if (row.stops.size() > 1) {
            EXPECT_EQ(form.PreviousTabStop(*first)->GetId(), row.stops.back()) << row.name << ", backwards";
        }
        form.Close();
    }
}

// The fields 9 and 8 enclose the group, and the arrows must not leave it. From 2 the next is 4,
// past the disabled 3; from 4 the search goes round past the disabled 1 to 2. With two usable
// buttons both directions lead to the same one.
TEST(TabOrder, ArrowsLeadRoundAGroupPastWhatIsDisabled)
{
    TestStage stage;
    RegisterAll();
    TestFrame frame;
    C_DeskFrontController controller(&frame, 0);
    controller.SetProtocolVersion(sample::kProtocol);
    BareForm& form = *new BareForm(controller, 400, 300);
    for (const Element& element : {Field(9), Radio(1).Disabled(), Radio(2), Radio(3).Disabled(), Radio(4), Field(8)})
        form.Add({element});
    C_Client__Element& second = *controller.FindElement(2);
    C_Client__Element& fourth = *controller.FindElement(4);
    EXPECT_EQ(C_Client__Form::NextInRadioGroup(second), &fourth);
    EXPECT_EQ(C_Client__Form::NextInRadioGroup(fourth), &second);
    EXPECT_EQ(C_Client__Form::PreviousInRadioGroup(fourth), &second);
    EXPECT_EQ(C_Client__Form::PreviousInRadioGroup(second), &fourth);
    form.Close();
}

// The order there is a circle. It leaves out the button with the focus as soon as the server locks it.
TEST(TabOrder, EndsInADropDownListWhoseButtonWasLocked)
{
    TestStage stage;
    RegisterAll();
    TestFrame frame;
    C_DeskFrontController controller(&frame, 0);
    controller.SetProtocolVersion(sample::kProtocol);
    for (const bool areAllLocked : {false, true}) {
        BareForm& form = *new BareForm(controller, 400, 300);
        // Makes the order a circle, so a search that finds no usable element has no end of the
        // form to stop at.
        form.GetPanel()->SetTabWraps(true);
        for (const Element& element : {Radio(1).Disabled(), areAllLocked ? Radio(2).Disabled() : Radio(2)})
            form.Add({element});
        C_Client__Element& first = *controller.FindElement(1);
        C_Client__Element* const second = controller.FindElement(2);
        // The search starts at an element that is itself disabled. If the other is disabled too,
        // it must give up with null instead of circling on.
        EXPECT_EQ(form.NextTabStop(first), areAllLocked ? nullptr : second);
        // Within a group the answer is a reference and cannot be null, so a button with no usable
        // neighbour gets itself back.
        EXPECT_EQ(C_Client__Form::PreviousInRadioGroup(first), areAllLocked ? &first : second);
        form.Close();
    }
}

} // namespace
} // namespace client
