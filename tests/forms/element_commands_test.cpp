// Commands that the server sends to an element in the element's own record.

#include "forms/element_commands.h"

#include "base/records/buffer.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Writes down each order as text with a semicolon behind it, so that one string comparison checks
// which methods ran, in what order and with which arguments.
class Listener : public C_Client__Element
{
public:
    Listener();
    // Empties the record as it returns it, so a second call gives "" unless something ran in
    // between. The checks for waiting and for running once rest on this.
    std::string Take() { return std::exchange(mHeard, {}); }

    void Select(int32_t start, int32_t end) { Hear("select", {start, end}); }
    void ShowRuler(bool shown) { Hear("ruler", {shown}); }
    void EndInput() { Hear("complete", {}); }
    void TakeId(int32_t id) { Hear("id", {id}); }
    void SetColour(COLORREF colour) { Hear("colour", {static_cast<int32_t>(colour)}); }
    void SetLines(const C_IntList& lines)
    {
        // Each number makes an entry of its own, so the text also shows how many were really read:
        // a list that announces INT32_MAX but holds 8 and 9 gives two entries.
        for (const int32_t line : lines)
            Hear("line", {line});
    }
    void SetNames(const C_MultiStringList& names)
    {
        for (int32_t i = 0; i < names.GetCount(); ++i)
            mHeard += std::string("name ") + names[i].GetA().GetText() + ";";
    }
    void Replace(const C_MultiString& text, const C_StringA& name, bool all)
    {
        mHeard += std::string(name.GetText()) + "=" + text.GetA().GetText() + (all ? " everywhere;" : ";");
    }
    // Leaves mHeard alone and speaks only through the answer, so a test can tell a question from
    // an order that ran by mistake.
    void QuerySum(C_Buffer& question, C_Buffer& answer)
    {
        const int32_t first = question.ReadInt32Or(0);
        answer.WriteInt32(first + question.ReadInt32Or(0));
    }

private:
    void Hear(const char* what, std::initializer_list<int32_t> numbers)
    {
        mHeard += what;
        for (const int32_t number : numbers)
            mHeard += " " + std::to_string(number);
        mHeard += ";";
    }

    std::string mHeard;
};

// These two are reached only through kOfBase, so the cases with 4 and 1 also test the search in
// the base's table.
constexpr S_WidgetCommand kInherited[] = {
    Order<&Listener::Select>(4),
    Switch<&Listener::ShowRuler>(1),
};
constexpr S_WidgetCommands kOfBase{kInherited};
// Number 10 stands here twice, as a switch and as a query. The second template argument is what
// the method gets when the value is absent: kColourNotSet for 13, and true for the last parameter
// of 53.
constexpr S_WidgetCommand kOwn[] = {
    Order<&Listener::SetLines>(6),       Order<&Listener::SetColour, kColourNotSet>(13),
    OrderForEach<&Listener::TakeId>(41), Order<&Listener::Replace, true>(53),
    Switch<&Listener::EndInput>(10),     Query<&Listener::QuerySum>(10),
    Order<&Listener::SetNames>(38),
};
constexpr S_WidgetCommands kUnderstood{kOwn, &kOfBase};

Listener::Listener()
    : C_Client__Element(nullptr)
{
    // Static, so that the type outlives the constructor, however SetType holds it.
    static constexpr S_ElementType kListener{.commands = &kUnderstood};
    SetType(kListener);
}

// The two flags are combined with a command's number by |. kEnd has all bits set, these two
// included, so it marks the end only as a whole value.
constexpr int32_t kWithArguments = 0x20000000, kOn = 0x40000000, kEnd = -1;

TEST(WidgetCommands, WaitForTheirElementAndRunInOrder)
{
    // An argument buffer has its length, the head of its record, and the values.
    const struct
    {
        const char* name;
        // For "select 3 7" the length is 16: 8 bytes for the head, which is 16 and 0, and 4 for
        // each of the two values. The length does not count itself.
        std::vector<int32_t> queue;
        const char* heard;
    } cases[] = {
        {"nothing", {kEnd}, ""},
        {"with values", {kWithArguments | 4, 16, 16, 0, 3, 7, kEnd}, "select 3 7;"},
        {"with fewer values than it takes", {kWithArguments | 4, 12, 12, 0, 3, kEnd}, "select 3 0;"},
        {"without its value", {kWithArguments | 13, 8, 8, 0, kEnd}, "colour -67108864;"},
        {"with a colour that is none", {kWithArguments | 13, 12, 12, 0, -1, kEnd}, "colour -67108864;"},
        {"without texts", {kWithArguments | 53, 8, 8, 0, kEnd}, "= everywhere;"},
        {"on and off", {1 | kOn, 1, 10, kEnd}, "ruler 1;ruler 0;complete;"},
        {"one call for each id", {kWithArguments | 41, 20, 20, 0, 5, 9, 12, kEnd}, "id 5;id 9;id 12;"},
        {"a list that announces more than it has",
         {kWithArguments | 6, 20, 20, 0, INT32_MAX, 8, 9, kEnd},
         "line 8;line 9;"},
        {"unknown ones among others", {999, kWithArguments | 27, 12, 12, 0, 1, 1 | kOn, kEnd}, "ruler 1;"},
        {"a queue without an end", {1 | kOn, 10}, "ruler 1;complete;"},
    };
    // One listener and one queue serve all rows, so anything that a row leaves behind shows up in
    // the next one.
    Listener listener;
    C_Client__WidgetCommand waiting;
    for (const auto& row : cases) {
        C_Buffer written;
        written.WriteInt32Array(row.queue.data(), static_cast<int32_t>(row.queue.size()));
        C_Buffer record = written;
        waiting.ReadQueued(record);
        EXPECT_EQ(listener.Take(), "") << row.name << " waits";
        waiting.ExecuteQueued(listener);
        EXPECT_EQ(listener.Take(), row.heard) << row.name;
        // A second run must find the queue empty, or an order would be carried out again.
        waiting.ExecuteQueued(listener);
        EXPECT_EQ(listener.Take(), "") << row.name << " runs once";
    }
}

TEST(WidgetCommands, BringListsOfTexts)
{
    C_Buffer written;
    // The count comes before the texts. Dispatch gets the bare arguments, without the length and
    // head that a queue puts before them.
    written.WriteInt32(2);
    for (const char* name : {"Anna", "Eva"})
        written.WriteMultiString(C_MultiString(name));
    C_Buffer arguments = written;
    Listener listener;
    Dispatch(listener, 38, arguments);
    EXPECT_EQ(listener.Take(), "name Anna;name Eva;");
}

TEST(WidgetCommands, QuestionsAreCountedApart)
{
    Listener listener;
    C_Buffer question;
    question.WriteInt32(3);
    question.WriteInt32(4);
    C_Buffer written = question;
    const C_Buffer answer = AnswerQuery(listener, 10, written);
    EXPECT_EQ(C_Buffer(answer).ReadInt32Or(-1), 7);
    // 4 is known as an order only. Asked as a question it gives an answer as long as an empty
    // buffer, and the last check shows that Select did not run.
    EXPECT_EQ(AnswerQuery(listener, 4, question).GetDataLength(), C_Buffer().GetDataLength());
    EXPECT_EQ(listener.Take(), "");
}

// Each command reads only its own arguments, also when it is unknown, so that the next one can be read.
TEST(WidgetCommands, EveryOneLeavesTheNextAlone)
{
    constexpr int32_t kRuler = 1;
    constexpr int32_t kLast = 400;
    Listener listener;
    C_Client__WidgetCommand waiting;
    for (int32_t code = 0; code <= kLast; ++code) {
        // The ruler is the witness that stands behind every tested command, so it is not tested
        // itself.
        if (code == kRuler)
            continue;
        // No values, plain ones, and extreme ones. Read as the count of a list, INT32_MAX promises
        // far more than the three values behind it.
        for (const std::vector<int32_t>& values :
             {std::vector<int32_t>{}, {1, 2, 3, 4}, {INT32_MAX, -1, INT32_MIN, 0x01010101}}) {
            // Four values give 4 * 4 + 8 = 24 bytes, none give 8.
            const auto size = static_cast<int32_t>(4 * values.size() + 8);
            std::vector<int32_t> queue{kWithArguments | code, size, size, 0};
            queue.insert(queue.end(), values.begin(), values.end());
            // The same number follows without arguments, on and off, before the ruler. A command
            // that read too much or too little would spoil the ruler's entry.
            queue.insert(queue.end(), {code | kOn, code, kRuler | kOn, kEnd});
            C_Buffer written;
            written.WriteInt32Array(queue.data(), static_cast<int32_t>(queue.size()));
            C_Buffer record = written;
            waiting.ReadQueued(record);
            waiting.ExecuteQueued(listener);
            // Numbers that the listener knows are heard as well, so only the end of the text is
            // compared.
            EXPECT_TRUE(listener.Take().ends_with("ruler 1;")) << code;
        }
    }
}

} // namespace
} // namespace client
