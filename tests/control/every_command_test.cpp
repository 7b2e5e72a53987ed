// Whatever a server may send is known: a question without an answer would stop it for ever, and an order that is not
// read to its end takes the rest of the package with it.

#include "tests/client_run.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::S_Event;

namespace {

using Codes = std::vector<std::pair<int, int>>; // ranges

const Codes kQuestions{{24, 28},   {117, 118}, {120, 125}, {133, 133}, {135, 136}, {139, 139}, {163, 163}, {175, 175},
                       {177, 188}, {190, 191}, {199, 200}, {203, 211}, {245, 246}, {250, 251}, {258, 258}, {262, 262},
                       {266, 266}, {270, 270}, {274, 274}, {279, 279}, {283, 283}, {293, 294}, {297, 300}, {303, 304},
                       {307, 307}, {309, 309}, {311, 311}, {313, 321}, {332, 333}, {337, 337}, {339, 361}, {364, 368},
                       {371, 371}, {374, 374}, {376, 377}, {380, 380}, {386, 386}, {391, 391}, {393, 394}, {402, 402},
                       {407, 408}, {410, 410}, {412, 412}, {414, 418}, {452, 452}, {460, 460}, {467, 467}, {500, 501},
                       {503, 504}, {511, 511}, {552, 554}, {562, 563}, {603, 603}, {630, 630}, {660, 660}, {664, 664},
                       {670, 672}, {685, 685}};
const Codes kOrders{{0, 3},     {6, 7},     {9, 10},    {14, 14},   {33, 42},   {44, 45},   {50, 50},   {52, 52},
                    {56, 56},   {60, 60},   {88, 89},   {95, 95},   {97, 97},   {109, 109}, {116, 116}, {119, 119},
                    {132, 132}, {134, 134}, {137, 138}, {142, 142}, {149, 150}, {152, 152}, {160, 160}, {165, 165},
                    {170, 170}, {172, 172}, {189, 189}, {195, 195}, {197, 197}, {201, 201}, {244, 244}, {247, 248},
                    {301, 301}, {306, 306}, {322, 322}, {331, 331}, {336, 336}, {338, 338}, {369, 369}, {373, 373},
                    {379, 379}, {384, 384}, {388, 389}, {392, 392}, {400, 400}, {464, 464}, {466, 466}, {502, 502},
                    {510, 510}, {559, 559}, {643, 643}, {655, 655}, {680, 680}};

bool Has(const Codes& codes, int code)
{
    return std::ranges::any_of(codes,
                               [code](const auto& range) { return code >= range.first && code <= range.second; });
}

TEST(EveryCommand, IsCarriedOutSkippedOrAnswered)
{
    RegisterAll();
    for (int code = 0; code <= 702; ++code) {
        const S_CommandEntry* entry = FindCommand(static_cast<uint16_t>(code));
        const std::string name = GetComCommandName(code).GetText();
        EXPECT_EQ(entry && entry->kind == S_CommandEntry::kRequest, Has(kQuestions, code)) << code << ' ' << name;
        EXPECT_EQ(entry && entry->kind != S_CommandEntry::kRequest, Has(kOrders, code)) << code << ' ' << name;
    }
}

// Each question but those that close or wait for somebody, with no more than its number.
TEST(EveryCommand, QuestionsWithoutFieldsAreAnsweredOnce)
{
    constexpr int kWaiting[] = {25, 26, 298, 452};
    constexpr int kHandshake = 133;
    TestStage stage;
    sample::Server server;
    ClientRun run(server);
    for (int code = 0; code <= 702; ++code) {
        if (!Has(kQuestions, code) || code == kHandshake || std::ranges::count(kWaiting, code))
            continue;
        const int32_t number = 1000 + code;
        server.Send(Commands().Ask(code, number));
        run.Controller().SendHeartbeat(true);
        const S_Event answer = server.NextEvent(1000);
        EXPECT_TRUE(answer.code >= COM_OOB_Returns_int && answer.code <= COM_OOB_Returns_C_Buffer)
            << code << ": " << answer;
        EXPECT_EQ(answer.numbers.empty() ? 0 : answer.numbers[0], number) << code;
        EXPECT_EQ(server.NextEvent().code, -1) << code;
    }
}

// What follows an order is carried out too.
TEST(EveryCommand, OrdersForWhatIsNotThereLeaveTheNextOneAlone)
{
    const auto nested = [](C_Buffer& buffer) {
        C_Buffer content;
        content.WriteInt32(1);
        buffer.WriteBlob(content);
    };
    const struct
    {
        int32_t code;
        std::function<void(C_Buffer&)> fields;
    } cases[] = {
        {COM_SetSplitPosAbsolute, nested},
        {COM_CreateMPFSubFormDialog, nested},
        {COM_TD_DataShotData, [](C_Buffer& buffer) { buffer.WriteBlobA("zip"); }},
        {COM_InputIdle, {}},
        {COM_UpdateDefaultComboboxIcon, [](C_Buffer& buffer) { buffer.WriteInt32(5); }},
        {COM_SetSplitterTreeLayout,
         [](C_Buffer& buffer) {
             C_StringListA list;
             list.Add("100=T:1x2x3");
             buffer.WriteStringArrayA(list);
         }},
        {COM_AXServer_RequestValue,
         [](C_Buffer& buffer) {
             buffer.WriteInt32(1);
             buffer.WriteInt32(7);
             buffer.WriteInt32(8);
             buffer.WriteStringU(u"nine");
         }},
    };
    TestStage stage;
    sample::Server server;
    ClientRun run(server);
    int32_t delay = 100;
    for (const auto& [code, fields] : cases) {
        C_Buffer record, after;
        if (fields)
            fields(record);
        after.WriteInt32(++delay);
        server.Send(Commands().Raw(code, record).Raw(COM_UpdateDefaultFormIcon, after));
        run.Controller().SendHeartbeat(true);
        EXPECT_EQ(run.Controller().GetDefaultFormIcon(), delay) << code;
    }
}

// A server that is newer than its client goes on.
TEST(EveryCommand, WhatNobodyCarriesOutStopsNoServer)
{
    constexpr int kNewOrder = 998, kNewQuestion = COM_OOB_SetAbsolutPos, kForgotten = COM_CreateLamp;
    static constexpr S_CommandEntry kSilent{COM_CreateLamp, COM_CreateLamp, S_CommandEntry::kRequest,
                                            S_CommandEntry::kNone, [](C_ServerCommand&) {}};
    TestStage stage;
    int32_t clicks = 0;
    sample::Server server(
        Commands().Show(sample::Form(100, "Order").Add(sample::PushButton(201, "Save").At(10, 10, 80, 24))),
        [&](const S_Event& event, Commands& commands) {
            if (event.IsClick(201) && ++clicks)
                commands.Raw(kNewOrder);
        });
    ClientRun run(server);
    Screen().Click("Save").Click("Save");
    EXPECT_EQ(clicks, 2);

    RegisterCommands({&kSilent, 1});
    for (const int code : {kNewQuestion, kForgotten}) {
        server.Send(Commands().Ask(code, 7));
        run.Controller().SendHeartbeat(true);
        S_Event answer;
        while (answer.code != COM_OOB_Returns_C_Buffer && (answer = server.NextEvent(1000)).code != -1) {
        }
        EXPECT_EQ(answer.GetNumber(), 7) << code;
    }
}

} // namespace
