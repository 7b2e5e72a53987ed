// The clipboard: putting data there, reading it, and data that is only made on request.
#include "platform/exchange/clipboard.h"
#include "platform/exchange/other_programs.h"
#include "platform/testing/screen.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <gtest/gtest.h>

#include <cstring>
#include <thread>

namespace platform {
namespace {

using Formats = std::vector<UINT>;

std::string Narrow(HANDLE data)
{
    return data ? std::string(static_cast<const char*>(GlobalLock(data))) : "nothing";
}

TEST(Clipboard, ListsWhatWasPutAndConvertsTexts)
{
    TestStage stage;
    EXPECT_EQ(RegisterClipboardFormat(u"Rich Text"), RegisterClipboardFormat(u"RICH text"));
    const HWND owner = CreateWindow(nullptr, u"", WS_POPUP, 0, 0, 1, 1, 0, 0, 0, nullptr);
    const HWND other = CreateWindow(nullptr, u"", WS_POPUP, 0, 0, 1, 1, 0, 0, 0, nullptr);
    ASSERT_TRUE(OpenClipboard(owner));
    EXPECT_FALSE(OpenClipboard(other));
    CloseClipboard();
    const UINT rich = RegisterClipboardFormat(u"Rich Text");
    SetClipboard({{rich, GlobalAlloc(0, 3), {}}, {CF_UNICODETEXT, GlobalFromText(u"5 \u20AC"), {}}});

    EXPECT_EQ(ClipboardFormats(), (Formats{rich, CF_UNICODETEXT}));
    EXPECT_TRUE(IsClipboardFormatAvailable(CF_TEXT));
    EXPECT_EQ(Narrow(GetClipboardData(CF_TEXT)), "5 \x80");
    EXPECT_EQ(GetClipboardData(CF_BITMAP), 0u);
    // Formats that are converted on request are not listed.
    EXPECT_EQ(ClipboardFormats(), (Formats{rich, CF_UNICODETEXT}));

    // Empty data empties the clipboard.
    SetClipboard({});
    EXPECT_FALSE(IsClipboardFormatAvailable(CF_TEXT));
}

TEST(Clipboard, OffersNarrowTextsToOtherProgramsToo)
{
    const UINT formats[] = {CF_TEXT};
    EXPECT_EQ(TypesForOthers(formats).size(), 1u);
}

TEST(Clipboard, CreatesDataOnceAndOnRequest)
{
    TestStage stage;
    int asked = 0;
    SetClipboard({{CF_UNICODETEXT, 0, [&] {
                       ++asked;
                       return GlobalFromText(u"now");
                   }}});
    EXPECT_EQ(asked, 0);
    EXPECT_EQ(Narrow(GetClipboardData(CF_TEXT)), "now");
    std::u16string text;
    EXPECT_TRUE(GetClipboardText(text));
    EXPECT_EQ(text, u"now");
    EXPECT_EQ(asked, 1);

    // Another thread asks for the data. It is made on this thread while the other one waits.
    const std::thread::id here = std::this_thread::get_id();
    std::thread::id madeOn;
    SetClipboard({{CF_UNICODETEXT, 0, [&] {
                       madeOn = std::this_thread::get_id();
                       return GlobalFromText(u"here");
                   }}});
    std::thread reader([&] { GetClipboardText(text); });
    while (madeOn != here)
        Screen().Run();
    reader.join();
    EXPECT_EQ(text, u"here");

    // The clipboard changes while the data is made, which must then be dropped.
    SetClipboard({{CF_UNICODETEXT, 0, [] {
                       SetClipboardText(u"newer");
                       return GlobalFromText(u"stale");
                   }}});
    GetClipboardData(CF_UNICODETEXT);
    EXPECT_TRUE(GetClipboardText(text));
    EXPECT_EQ(text, u"newer");
}

} // namespace
} // namespace platform
