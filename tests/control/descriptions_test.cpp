// Descriptions of elements in words, with which errors in forms can be found.

#include "tests/control/asking.h"

#include "forms/element_description.h"
#include "sample/elements/toolbar.h"

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Server;

namespace descriptions_test {

std::string Text(const C_StringA& text)
{
    return text.GetText();
}

// Checks the descriptions of one label in several notations, and then the search through the form
// that contains it.
TEST(Descriptions, NameElementsWithPlaceAndPath)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Order")
                                      .Size(300, 200)
                                      .Add(sample::Label(204, "Then"))
                                      .Add(sample::Label(205, "Say \"yes\"").At(10, 20, 80, 24))));
    ClientRun run(server);
    // This label keeps its element but loses its window. It has no name and no tag either, yet the
    // searches below don't count it.
    run.Find(204).GetWindow()->DestroyWindow();
    const C_Client__Element& label = run.Find(205);
    // The path leads from the label through panel 101 up to form 100. Double quotes in the text
    // become single ones, since double quotes enclose it.
    EXPECT_EQ(Text(GetRecorderPath(label)), "205:/-1,205,1,\"Say 'yes'\"/-11,101,-1/-10,100,-1");
    EXPECT_EQ(Text(GetNamePath(label)), "?\\?\\");

    int32_t counter = 0;
    const std::string dump = Text(DumpElement(label, {.isIndented = false}, counter));
    for (const char* line :
         {"Element  205: ''     [COM_CreateLabel]     [Parent  101: '']\n", "      qtdindex    : 0\n",
          "         Left     :     10  ", "         Left (valid)       :     10 ", "Level in element tree : 2\n",
          "Form layout time      : "})
        EXPECT_NE(dump.find(line), std::string::npos) << line << "\n" << dump;

    C_Client__Form& form = *run.Controller().FindForm(100);
    T_PtrArray<C_Client__Element> found;
    form.CollectByName("", found);
    EXPECT_EQ(found.GetCount(), 2) << "the panel and the label";
    // Adds to the list without emptying it: two elements from the search by name and one more make
    // three.
    form.CollectByTag(-1, found);
    EXPECT_EQ(found.GetCount(), 3) << "again the label, which has no tag";

    C_XmlString xml;
    WriteElementXml(form, xml, true);
    const std::string text = Text(xml.GetString().ToStringA());
    EXPECT_NE(text.find("<P>10;20;80;24</P>"), std::string::npos) << text;
}

TEST(Descriptions, FocusColoursAreListedOnlyIfSet)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Order")
                                      .Size(300, 200)
                                      .Add(sample::MaskEdit(205, "Tea")
                                               .At(10, 20, 80, 24)
                                               // That frame would set colours, too.
                                               .Without(sample::MaskEdit::kColouredFrame))));
    ClientRun run(server);
    // Cuts out the colours from the opening tag up to the closing one, which is left off. Without
    // the tag the result is empty, which differs from a tag without colours.
    const auto colours = [&run] {
        C_XmlString xml;
        WriteElementXml(run.Find(205), xml, true);
        const std::string text = Text(xml.GetString().ToStringA());
        const size_t begin = text.find("<C>");
        return begin == text.npos ? "" : text.substr(begin, text.find("</C>") - begin);
    };
    EXPECT_EQ(colours(), "");
    // Sets the first focus colour and leaves the second at -1. In the text, one place is therefore
    // filled and the one after it stays empty.
    server.Send(Commands().Change(sample::Update(100).Set(205, sample::MaskEdit::FocusColours(0x0000FF, -1))));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    EXPECT_EQ(colours(), "<C>;;;000000FF;");
}

// Uses the server, the client and AskFor() of Asking. ShowOrder() brings up a form with button 205
// and waits until the client has nothing more to say about it, so that old events don't get in the
// way of an answer.
class Insights : public Asking
{
protected:
    void ShowOrder()
    {
        mServer.Send(
            Commands().Show(Form(100, "Order").Size(300, 200).Add(sample::PushButton(205, "Save").At(10, 20, 80, 24))));
        // The form reaches the client with this heartbeat, and Run() builds it before the events
        // are read.
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        while (mServer.NextEvent(100).code != -1)
            ; // skips the events that belong to the new form
    }
};

TEST_F(Insights, ThePageOfElementsHasABoxForEach)
{
    ShowOrder();
    const std::string page = AskFor(COM_OOB_SystemGetString, "X3DTREE:205");
    EXPECT_NE(page.find("id=\"e205\""), std::string::npos);
    EXPECT_NE(page.find("qrnchildid=\"e205;\""), std::string::npos);
    // The box is placed by its centre: 10 + 80 / 2 is 50 and 20 + 24 / 2 is 32. The second number
    // is negative because y points upwards in X3D, but downwards on the screen.
    EXPECT_NE(page.find("<!--205: ''--><Transform translation=\"50.00 -32.00 "), std::string::npos) << page;
    EXPECT_NE(page.find("\"https://www.x3dom.org/release/"), std::string::npos);
    // An element that doesn't exist gets an empty answer instead of none, so the server doesn't
    // wait in vain.
    EXPECT_EQ(AskFor(COM_OOB_SystemGetString, "X3DTREE:999"), Shown(Record("")));
}

TEST_F(Insights, AToolbarReportsThePlacesOfItsButtons)
{
    constexpr int32_t kBar = 210, kOpen = 1;
    mServer.Send(Commands().Show(
        Form(100, "Order").Add(sample::Toolbar(kBar, {kOpen}).At(0, 0, 100, 22).Menu({{kOpen, "Open"}}))));
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    // Reads the events of the new form until none is left, before the questions begin.
    while (mServer.NextEvent(100).code != -1)
        ;
    const std::string answer = AskFor(COM_OOB_SystemGetStringU, u"FORMELEMENT_LAYOUT:210");
    // The answer has two bytes per character, so a zero byte follows each of these letters.
    EXPECT_NE(answer.find("E<00>l<00>e<00>m<00>e<00>n<00>t<00>I<00>D"), std::string::npos) << answer;
    // Number 100 is a form and no toolbar. The answer is then an empty text, of which just the two
    // zero bytes at its end remain.
    EXPECT_EQ(AskFor(COM_OOB_SystemGetStringU, u"FORMELEMENT_LAYOUT:100"), "<00><00>");
}

TEST_F(Insights, AnotherClientCanStartWithTheSameServer)
{
    const std::string port = std::to_string(mRun.Controller().GetStartParameters().port);
    // A short name instead of the real host makes the expected text predictable. The port is the
    // one that the client really uses.
    mRun.Controller().GetStartParameters().host = u"h";
    std::string expected;
    // Spells the parameters as AskFor() shows text of two bytes per character: the letter and then
    // its zero byte.
    for (const char letter : "?host=h&port=" + port)
        expected += std::string(1, letter) + "<00>";
    EXPECT_NE(AskFor(COM_OOB_SystemGetStringU, u"{CDBFF7EB-D11B-4205-B05B-D7D1F7B988D1}").find(expected),
              std::string::npos);
}

TEST_F(Insights, TheServerMovesAnElement)
{
    ShowOrder();
    // A duration of zero or less must lead to the same place as a real movement. The x differs in
    // each round, 150, 100 and 93, so that a move that doesn't happen is noticed.
    for (const int32_t duration : {50, 0, -7}) {
        const int32_t x = 100 + duration;
        // INT32_MIN leaves a coordinate as it is, so y stays 20.
        EXPECT_EQ(AskFor(COM_OOB_FlyWindow, 205, x, INT32_MIN, duration, 0, 0), Shown(Record(1)));
        const S_ServerRect& place = mRun.Find(205).GetServerRect();
        EXPECT_EQ(place, (S_ServerRect{{x, 20, 80, 24}}));
    }
    // The answer 0 says that there is no such element, where 1 confirmed the moves above.
    EXPECT_EQ(AskFor(COM_OOB_FlyWindow, 999, 1, 1, 0, 0, 0), Shown(Record(0)));
}

} // namespace descriptions_test
