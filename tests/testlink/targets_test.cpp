// How a replay finds the elements of a recording: by their path up to the form, whatever numbers they have now.

#include "tests/client_run.h"

#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "testlink/targets.h"

#include <gtest/gtest.h>

using namespace client;
using namespace sample;

namespace targets_test {

// Each path goes from the element outwards to its form. A part holds a kind, a number, the place
// among the elements of the same container counted from 0, and often a name. The order of the Add
// calls below therefore fixes the places: the panel has 3, kPlain 4, the tabs 6.
TEST(Targets, AreFoundByNameAndPlace)
{
    enum : int32_t {
        kForm = 100,
        kRoot,
        kFirst = 201,
        kSecond,
        kTotal,
        kPanel,
        kThird,
        kPlain,
        kOther,
        kTabs,
        kPage,
        kInPage
    };
    const TestStage stage;
    const Server server(Commands().Show(Form(kForm, "Order")
                                            .Add(Label(kFirst, "{*}Line"))
                                            .Add(Label(kSecond, "{*}Line"))
                                            .Add(Label(kTotal, "Say \"yes\"; now"))
                                            .Add(sample::Panel(kPanel))
                                            .Add(Label(kThird, "{*}Line").In(kPanel))
                                            .Add(Label(kPlain, ""))
                                            .Add(Label(kOther, "Line"))
                                            .Add(TabControl(kTabs))
                                            .Add(TabPage(kPage, "Drinks").In(kTabs))
                                            .Add(Label(kInPage, "Tea").In(kPage))));
    ClientRun run(server);
    // The end shared by most paths: the container 101 and the form 100, both with -1 as their
    // place.
    const std::string inForm = "/-11,101,-1/-10,100,-1";
    // Rows for found elements leave out the error, which is then 0. A few rules to see in them:
    // "{*}Line:2" is the second label of that name in its container, so "{*}Line:3" fails although
    // a third one is in the panel. Without a count the place decides. Quotes and semicolons of a
    // caption are written as ' and a comma.
    const struct
    {
        std::string path;
        int32_t found; // -1: none
        int32_t error = 0;
    } cases[] = {
        {"9:/-1,9,0,\"{*}Line:1\"" + inForm, kFirst},
        {"9:/-1,9,1,\"{*}Line:2\"" + inForm, kSecond},
        {"9:/-1,9,0,\"{*}Line:1\"/-1,204,3" + inForm, kThird},
        {"9:/-1,9,1,\"{*}Line\"" + inForm, kSecond},
        {"9:/-1,9,2,\"Say 'yes', now\"" + inForm, kTotal},
        {"203:/-1,203,2,\"Say 'yes', now\"" + inForm, kTotal},
        {"203:/-1,203,1,\"{*}Line\"" + inForm, kSecond}, // the number belongs to another one now
        {"100:/-10,100,-1", kForm},
        {"206:/-1,206,4" + inForm, kPlain},
        {"9:/-1,9,4/-11,555,-1/-10,100,-1", kPlain}, // the container has another number, too

        {"9:/-1,9,0,\"Tea\"/-1,209,0,\"Drinks\"/-1,208,6" + inForm, kInPage},
        {"210:/-1,210,0,\"Tea\"/-1,209,0,\"Cups\"/-1,208,6" + inForm, -1, 6},
        {"9:/-1,9,4" + inForm, -1, 7}, // without a name, another number is another element
        {"9:/-1,9,2,\"{*}Line:3\"" + inForm, -1, 6},
        {"9:/-1,9,5,\"Line:1\"" + inForm, -1, 6},
        {"9:/-704,9,0,\"{*}Line\"" + inForm, -1, 6},
        {"9:/-1,9,3,\"{*}Line\"" + inForm, -1, 7},
        {"9:/-1,9,3,\"Line\"" + inForm, -1, 3},
        {"203:/-1,203,2,\"Say 'yes', now\"/-10,100,-1", -1, 2},
        {"203:/-1,203,2,\"Say 'yes', now\"/-11,101,-1/-10,7,-1/-10,100,-1", -1, 4},
        {"203:/-1,203,2,\"Say 'yes', now\"/-11,101,-1/-1,7,-1/-10,100,-1", -1, 5},
        {"203:/-1,203,2,\"Say 'yes', now\"/-11,101,-1", -1, 5},
        {"9:/-1,9,2,\"{*}Line\"/-11,101,-1/-10,555,-1", -1, 5},
    };
    const C_QTDTargets targets(run.Controller());
    for (const auto& row : cases) {
        // New for each path, so that a code from the row before cannot be taken for this one's.
        S_TargetError error;
        const C_Client__Element* found = targets.Find(ParseUidPath(row.path.c_str()), error);
        EXPECT_EQ(found ? found->GetId() : -1, row.found) << row.path;
        EXPECT_EQ(error.code, row.error) << row.path;
    }
}

// The session says which title form 100 had when it was recorded. If a form with that title is
// open now, its number counts, so "Letter" leads from 100 to 400. With an unknown or empty title
// the number stays 100.
TEST(Targets, AFormMayHaveTheNumberOfAnotherByNow)
{
    const TestStage stage;
    const Server server(Commands().Show(Form(100, "Order")).Show(Form(400, "Letter")));
    ClientRun run(server);
    const struct
    {
        const char16_t* title;
        int32_t current; // of the form that had the number 100
    } cases[] = {{u"Order", 100}, {u"Letter", 400}, {u"Bill", 100}, {u"", 100}};
    for (const auto& [title, current] : cases) {
        // New for each title, so that no session read earlier has a part in the answer.
        C_QTDTargets targets(run.Controller());
        targets.ReadSession(C_StringU(u"<?xml version=\"1.0\"?><Session><FE T=\"Form\" H=\"100\" L=\"")
                                .Concat(title)
                                .Concat(u"\"></FE></Session>"));
        EXPECT_EQ(targets.GetCurrentId(100), current) << current;
    }
}

} // namespace targets_test
