// A form with one field and another element after it, to which the Tab key leads, for tests of what the user enters.
// The server has sent a format of each kind, and `Next` is the next value or event of the field that it hears.
#pragma once

#include "tests/client_run.h"

#include "platform/controls/list_box.h"

#include <gtest/gtest.h>

namespace value_input_test {

using namespace client;
using namespace sample;

// `kNext` is put into the form by `Show` itself, so a form that a test builds must leave this id
// free.
enum Id : int32_t { kField = 201, kNext = 209, kClosedView = 210, kSubForm = 211, kInner = 212, kAround = 213 };
enum FormatId : int32_t {
    kNumber = 1,
    kDate,
    kTime,
    kEuro,
    kLongDate,
    kMoment,
    kShortDate,
    kShortMoment,
    kIsoDate,
    kDayAndName,
    kMask
};

// Passes over events that tell nothing of a value, a selection or an opened list. Code -1 must end
// the loop, too: it is what tests get from `Next` when the field has sent nothing, and without it
// the loop would not come to an end.
inline S_Event NextValue(Server& server)
{
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != COM_UpdateElement && event.code != COM_SelectTrigger && event.code != COM_OutTrigger &&
           event.code != COM_LB_SelectionChanged && event.code != COM_OpenTrigger && event.code != COM_CloseTrigger &&
           event.code != -1);
    return event;
}

// An expected event of `kField` in form 100. Number, amount and date-combo fields send their
// number as text with a point, such as "-12.5", while spin controls and date fields send whole
// numbers.
inline S_Event Event(int32_t code, std::vector<int64_t> numbers, std::vector<std::string> texts = {})
{
    return {100, kField, static_cast<uint16_t>(code), std::move(numbers), std::move(texts)};
}

class ValueInput : public testing::Test
{
protected:
    void Show(const Element& field) { Show(Form(100, "Order").Add(field)); }
    void Show(Form form)
    {
        // Added last, so that Tab leads here from the tested field, which then gives up its value.
        form.Add(MaskEdit(kNext).At(10, 200, 100, 20));
        Commands commands;
        // The formats travel with the form, so a field finds its format when it is first shown. A
        // test of a late format needs an id outside this list.
        commands.Formats({{kNumber, "2#(10).##"},
                          {kDate, "1dd.MM.yyyy"},
                          {kTime, "1HH:mm"},
                          {kEuro, "5<F/>"},
                          {kLongDate, "1dddd, d. MMMM yyyy"},
                          {kMoment, "1dd.MM.yyyy HH:mm"},
                          {kShortDate, "1TT.MM.JJ"},
                          {kShortMoment, "1dd.MM.yy HH:mm"},
                          {kIsoDate, "1yyyy-MM-dd"},
                          {kDayAndName, "1DDDDD"},
                          {kMask, "1##-#"}});
        mServer.emplace(commands.Show(form));
        mRun.emplace(*mServer);
    }
    void Change(uint32_t group, const sample::Fields& fields) { Apply(Update(100).Set(kField, {group, fields})); }
    // Hands the update straight to the controller, not through `mServer`, and lets the messages
    // run, so that a test can look at the result right afterwards.
    void Apply(const Update& changes)
    {
        const C_Buffer update = changes.Write();
        C_Buffer reader = update;
        UpdateDialog(mRun->Controller(), reader);
        mRun->Controller().WaitWithMessagePump(true, false);
        Screen().Run();
    }
    HWND Window(int32_t id = kField) { return mRun->WindowOf(id); }
    // The text in the field.
    std::u16string Shown() { return mRun->Find(kField).GetText().GetText(); }
    S_Event Next() { return NextValue(*mServer); }
    LONG LineHeight() { return static_cast<LONG>(SendMessage(Window(), LB_GETITEMHEIGHT, 0, 0)); } // of a list
    // A point in screen coordinates, 8 pixels inside the right edge and halfway down, where a spin
    // control has its arrows.
    POINT RightEnd()
    {
        RECT rect;
        GetWindowRect(Window(), &rect);
        return {rect.right - 8, (rect.top + rect.bottom) / 2};
    }

    // The order matters: members are destroyed from the last to the first, so the run goes before
    // the server it was made from, and the stage goes last.
    TestStage mStage;
    std::optional<Server> mServer;
    std::optional<ClientRun> mRun;
};

} // namespace value_input_test
