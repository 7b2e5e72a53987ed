// Records that refer to missing elements, announce more data than they have, or never end. The client must survive
// them, and the rest of the form must work.

#include "tests/client_run.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Anchor;
using sample::Commands;
using sample::Element;
using sample::Form;
using sample::Label;
using sample::Server;
using sample::Update;

namespace hostile_forms_test {

// kNobody is never created with success, and kLast is the element whose presence the cases check.
constexpr int32_t kForm = 100, kNobody = 999, kLabel = 201, kLast = 300;

// Builds a chain of panels with the label in the innermost. Nested(3) gives 1000, 1001 in 1000,
// 1002 in 1001, and the label in 1002. At least one level is needed, or the label would name 999
// as its parent.
Update Nested(int32_t levels)
{
    Update update(kForm);
    // The first panel has no panel before it. Without the case for 0 it would name 999, which is
    // kNobody.
    for (int32_t i = 0; i < levels; ++i)
        update.Add(sample::Panel(1000 + i).In(i ? 999 + i : 0).At(1, 1, 50, 50));
    return update.Add(Label(kLast, "Inside").In(999 + levels).At(1, 1, 40, 20));
}

// The elements of an update, with a false count.
C_Buffer List(int32_t form, int32_t count, const Update& entries)
{
    // Six numbers of 4 bytes each. This must match what Update writes in front of its elements, or
    // the copy below starts in the wrong place.
    constexpr int32_t kHead = 24; // form, flags, menu states, effects, removals, count
    // The update is written correctly first. Then its head is replaced by one with the false
    // count, while the bytes of the elements stay as they are.
    const C_Buffer written = entries.Write();
    C_Buffer content;
    for (const int32_t value : {form, 0, 0, 0, 0, count})
        content.WriteInt32(value);
    // The data length includes the buffer's own header, so both heads are taken off.
    content.WriteBytes(written.GetData() + C_Buffer::kHeader + kHead,
                       written.GetDataLength() - int32_t{C_Buffer::kHeader} - kHead);
    C_Buffer command;
    command.WriteBlob(content);
    return command;
}

// A record that ends too early.
Commands UnnumberedForm()
{
    // The content has just 2 bytes, but the blob around it is complete, so the commands behind it
    // can still be found.
    C_Buffer content, command;
    content.WriteInt16(7);
    command.WriteBlob(content);
    return Commands().Raw(COM_CreateDialog, command);
}

// Sends one broken record per case to a fresh client, checks whether the last element exists, and
// then changes a label that was there before. This second step shows that the old form and the
// connection both still work.
TEST(HostileForms, LeaveOtherFormsUsable)
{
    // Used by the cases with a false count or a missing form. The element itself is correct, so
    // the outcome depends on the head alone.
    const Update label = Update(kForm).Add(Label(kLast, "Last").At(10, 60, 90, 20));
    C_Buffer stray; // an element for a missing form; if its bytes were read as commands, they would end the client
    for (int i = 0; i < 20; ++i)
        stray.WriteInt16(COM_CloseFrontend);

    // A bad parent does not cost the element its existence, so hasLast is true there. It is false
    // where the record can't be read up to the element or has no form to put it in.
    const struct
    {
        const char* name;
        Commands commands;
        bool hasLast; // the last element must exist
    } cases[] = {
        {"an unknown kind of element",
         Commands().Change(Update(kForm).Add(Element(kNobody, 43)).Add(Label(kLast, "Last"))), false},
        {"a parent that is not there", Commands().Change(Update(kForm).Add(Label(kLast, "Last").In(kNobody))), true},
        {"a parent that holds nothing", Commands().Change(Update(kForm).Add(Label(kLast, "Last").In(kLabel))), true},
        {"a parent in another form",
         Commands().Show(Form(500, "Other").Size(50, 50)).Change(Update(kForm).Add(Label(kLast, "Last").In(501))),
         true},
        {"its own parent", Commands().Change(Update(kForm).Add(sample::Panel(kLast).In(kLast))), true},
        {"parents in a ring",
         Commands().Change(
             Update(kForm).Add(sample::Panel(400)).Add(sample::Panel(kLast).In(400)).MoveInto(400, kLast)),
         true},
        {"more elements than there are", Commands().Raw(COM_UpdateDialog, List(kForm, INT32_MAX, label)), true},
        {"fewer than none", Commands().Raw(COM_UpdateDialog, List(kForm, -1, label)), false},
        {"a form that is not there", Commands().Raw(COM_UpdateDialog, List(kNobody, 1, label)), false},
        {"an element for nobody", Commands().Raw(COM_CreateLabel, stray), false},
        {"containers without end", Commands().Change(Nested(2000)), true},
        {"an element that changes and goes while a form comes",
         Commands()
             .Change(Update(kForm).Add(Label(kLast, "Last")).Add(Label(250, "Changes")))
             .Change(Update(kForm).Colours(250, 1, 2))
             .Show(Form(500, "Other").Size(50, 50))
             .Change(Update(kForm).Remove(250)),
         true},
        // A question makes the client look for the owners of all forms.
        {"a form without a number", UnnumberedForm().Message(5, "Quarn", "Shall it go?", sample::MessageKind::Question),
         false},
        {"borders beyond all numbers",
         Commands().Change(Update(kForm).Add(Label(kLast, "Last")
                                                 .At(INT32_MAX, INT32_MIN, INT32_MAX, INT32_MAX)
                                                 .Anchored({.left = {Anchor::FarEdgeOf, kLabel},
                                                            .top = {Anchor::FarEdgeOf, 101},
                                                            .right = {Anchor::FarEdgeOf, kLast},
                                                            .bottom = {Anchor::FarEdgeOf, kLabel}}))),
         true},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        // Stage, server and client are new for every row, so damage from one case can't change the
        // result of the next.
        TestStage stage;
        const Form form = Form(kForm, "Order").Add(Label(kLabel, "Customer").At(10, 10, 200, 20));
        Server server(Commands().Show(form));
        ClientRun run(server);
        // A failed ASSERT leaves the whole test, so the rows after it are not run.
        ASSERT_TRUE(run.HasStarted());
        server.Send(row.commands);
        Screen().Wait(1100); // the next heartbeat fetches it
        EXPECT_EQ(run.Controller().FindElement(kLast) != nullptr, row.hasLast);

        server.Send(Commands().Change(Update(kForm).Caption(kLabel, "Still here")));
        Screen().Wait(1100);
        // Looked up again after the update, and checked for null before its text is read.
        const C_Client__Element* left = run.Controller().FindElement(kLabel);
        ASSERT_TRUE(left);
        EXPECT_EQ(left->GetLabelText(), u"Still here");
    }
}

// A question must block the input of all forms, even after a form without a number has arrived,
// and the answer must release them all again.
TEST(HostileForms, WithoutANumberDisturbNoQuestion)
{
    TestStage stage;
    Server server(Commands().Show(Form(kForm, "Order").Add(Label(kLabel, "Customer").At(10, 10, 200, 20))));
    ClientRun run(server);
    server.Send(UnnumberedForm().Show(Form(500, "Other").Size(200, 100)));
    Screen().Wait(1100);
    // Sent in a package of its own after a wait, so the forms are already there when the question
    // opens.
    server.Send(Commands().Message(5, "Quarn", "Shall it go?", sample::MessageKind::Question));
    Screen().Wait(1100);
    for (C_Client__Form* form : run.Controller().GetForms()) {
        // Activating a window must not make its form usable while the question is still open.
        platform::SetActiveWindow(platform::GetAncestor(form->GetHwnd(), platform::GA_ROOT));
        Screen().Run();
        EXPECT_FALSE(form->TakesInput());
    }
    Screen().Click("Yes");
    for (C_Client__Form* form : run.Controller().GetForms())
        EXPECT_TRUE(form->TakesInput());
}

// What follows a record without its length could be anything, so it is not carried out, and the next package is.
TEST(HostileForms, WithoutContentAreNotShown)
{
    TestStage stage;
    Server server(Commands().Show(Form(kForm, "Order").Add(Label(kLabel, "Customer").At(10, 10, 200, 20))));
    ClientRun run(server);
    // If the client read on behind the broken record, it could come upon the command to close. The
    // check of mbCOMCloseReceived below would show that.
    C_Buffer end;
    end.WriteInt16(0);
    end.WriteInt16(COM_CloseFrontend);
    C_Buffer nothing;
    nothing.WriteBlob(C_Buffer());
    // The first package has no length at all after COM_CreateDialog, and the second has a blob
    // without content. Neither may produce a form.
    for (const Commands& commands : {Commands().Raw(COM_CreateDialog, C_Buffer()).Raw(COM_CloseFrontend, end),
                                     Commands().Raw(COM_CreateDialog, nothing)}) {
        server.Send(commands);
        Screen().Wait(1100);
        // The one form is the order form from the start.
        EXPECT_EQ(run.Controller().GetForms().GetCount(), 1);
        EXPECT_FALSE(run.Controller().mbCOMCloseReceived);
    }
    // A normal question afterwards shows that the broken packages did not stop the client from
    // carrying out later ones.
    server.Send(Commands().Message(5, "Quarn", "Shall it go?", sample::MessageKind::Question));
    Screen().Wait(1100);
    EXPECT_TRUE(Screen().Find(u"Shall it go?"));
    Screen().Click("Yes");
}

} // namespace hostile_forms_test
