// The frames of elements, and the mark of the one that has the keyboard.

#include "tests/client_run.h"

#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/list_box.h"
#include "sample/elements/spin_control.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Element;
using sample::Form;
using sample::MaskEdit;
using sample::Server;

namespace looks_test {

// Checks how elements are painted by reading pixels from the test screen. The tests declare a
// stage, a server with the form it shows and a client run on that server, in this order. Changes
// reach the form either directly through the run, or as commands of the server that a heartbeat
// fetches. The pixels are then compared with letters, with a colour, with an earlier picture or
// with those of another element.
constexpr int32_t kField = 201, kNext = 202, kNumber = 1, kDate = 2;
constexpr int32_t kBack = 0xFFFFFF, kFrame = 0x0000FF;

// The upper left corner of an element, with a letter for each pixel: "F" has the colour of the frame, and "." that of
// the background. Fields with the focus have another background, which is "-".
std::string CornerOf(HWND window)
{
    // Six rows of six pixels, each followed by a space, make a string of 42 characters. The
    // expected strings must keep the last space too, or no comparison succeeds.
    constexpr int kSize = 6;
    CRect place;
    GetWindowRect(window, &place);
    std::string corner;
    for (int y = 0; y < kSize; ++y) {
        for (int x = 0; x < kSize; ++x) {
            const COLORREF colour = Screen().Pixel({place.left + x, place.top + y});
            corner += colour == kFrame ? 'F' : colour == kBack ? '.' : '-';
        }
        corner += ' ';
    }
    return corner;
}

// Each case goes through three states in one window: without the focus, with it, and without it
// again. kNext is added first and holds the focus at the start, so that the first state is the
// plain frame.
TEST(Looks, ACornerMarksTheFocusedElement)
{
    const C_Date day = C_Date::FromYmd(2026, 12, 26);
    constexpr std::string_view kPlain = "FFFFFF F..... F..... F..... F..... F..... ";
    // For text and number the mark is a triangle: the rows hold 6, 5, 4, 3, 2 and 1 pixels of the
    // frame. The spin control expects kPlain even with the focus, as its own corner does not
    // change.
    const struct
    {
        const char* what;
        Element element;
        std::string_view focused;
    } cases[] = {
        {"list", sample::ListBox(kField, {}), "FFFFFF FFFFF. FF---- FF-... FF-... F.-... "},
        {"text", MaskEdit(kField), "FFFFFF FFFFF- FFFF-- FFF--- FF---- F----- "},
        {"number", sample::NumberEdit(kField, 5, kNumber), "FFFFFF FFFFF- FFFF-- FFF--- FF---- F----- "},
        {"date", sample::DateEdit(kField, C_DateTime(day), kDate), "FFFFFF FFFFF. FF.... FF.... FF.... F..... "},
        {"combo", sample::TextCombo(kField, {"Tea"}, "Tea"), "FFFFFF FFFFF. FF---- FF---- FF---- F.---- "},
        {"spin", sample::SpinControl(kField, 1, 9, 5), kPlain},
    };
    for (const auto& c : cases) {
        const TestStage stage;
        Element element = c.element;
        element.At(10, 10, 200, 150).Framed().Colours(0, kBack, kFrame);
        Server server(Commands()
                          .Formats({{kNumber, "2#(10).##"}, {kDate, "1dd.MM.yyyy"}})
                          .Show(Form(100, "Order").Add(MaskEdit(kNext).At(10, 200, 100, 20)).Add(element)));
        ClientRun run(server);
        EXPECT_EQ(CornerOf(run.WindowOf(kField)), kPlain) << c.what;
        run.Find(kField).SetFocus(false);
        Screen().Run();
        EXPECT_EQ(CornerOf(run.WindowOf(kField)), c.focused) << c.what;
        // The keyboard goes on while the mouse is down, perhaps on a button of the element.
        Screen().Move(POINT{202, 20}).Press();
        platform::SetFocus(run.WindowOf(kNext));
        Screen().Run();
        EXPECT_EQ(CornerOf(run.WindowOf(kField)), kPlain) << c.what;
        Screen().Release();
    }
}

// The first label only gets a new size, the second one also gets its caption again. Equal pixels
// mean that a new size alone lays out the text afresh, in the same way as a new caption.
TEST(Looks, ALabelShowsAsMuchOfItsTextAsFits)
{
    constexpr sample::Look<Element> kDots{0x80000};
    const auto label = [](int32_t id) {
        return Element(sample::Label(id, "A caption that is much longer than its label").With(sample::Label::kWraps))
            .With(kDots);
    };
    const TestStage stage;
    const Server server(Commands().Show(
        Form(100, "Order").Add(label(kField).At(10, 10, 80, 30)).Add(label(kNext).At(10, 100, 80, 60))));
    ClientRun run(server);
    for (const auto& [width, height] : {std::pair{80, 60}, {80, 30}, {140, 30}}) {
        run.Take(sample::Update(100).Place(kField, 10, 10, width, height));
        run.Take(sample::Update(100)
                     .Place(kNext, 10, 100, width, height)
                     .Caption(kNext, "A caption that is much longer than its label"));
        EXPECT_TRUE(Screen().Pixels(run.WindowOf(kField)) == Screen().Pixels(run.WindowOf(kNext))) << width;
    }
}

// The two labels differ only in kVerticallyCentred. Their wrapped text must be higher than 30
// pixels: centring it would push its first line above the upper edge, so the picture must equal
// that of the label without centring.
TEST(Looks, ATextThatIsTooHighBeginsAtTheTop)
{
    const auto label = [](int32_t id) {
        return sample::Label(id, "A caption that needs many lines").With(sample::Label::kWraps);
    };
    const TestStage stage;
    const Server server(
        Commands().Show(Form(100, "Order")
                            .Add(label(kField).With(sample::Label::kVerticallyCentred).At(10, 10, 60, 30))
                            .Add(label(kNext).At(10, 100, 60, 30))));
    ClientRun run(server);
    EXPECT_TRUE(Screen().Pixels(run.WindowOf(kField)) == Screen().Pixels(run.WindowOf(kNext)));
}

TEST(Looks, AFieldPlacesItsTextWhereTheServerWantsItNow)
{
    // Attributes replaces the whole set, so kUsual goes along with each look. With kMiddle alone
    // the field would be hidden and locked.
    constexpr sample::Look<Element> kMiddle{0x20000}, kUsual = Element::kVisible | Element::kEnabled;
    const TestStage stage;
    const Server server(Commands().Show(Form(100, "Order").Add(MaskEdit(kField, "Tea").At(10, 10, 80, 60))));
    ClientRun run(server);
    // The place of the text is read from the window of the field, whose client area begins further
    // down when the text stands in the middle. A smaller y is therefore a higher text.
    const auto placeText = [&](sample::Look<Element> look) {
        run.Take(sample::Update(100).Attributes(kField, look));
        return OnScreen(run.WindowOf(kField), {0, 0}).y;
    };
    const LONG middle = placeText(kUsual | kMiddle);
    EXPECT_LT(placeText(kUsual), middle);
    EXPECT_EQ(placeText(kUsual | kMiddle), middle);
}

TEST(Looks, PlaceholdersHaveTheBackgroundOfTheirField)
{
    // Written as blue, green, red: C0, FF, FF. The pixels of the screen have red first, so the
    // same yellow is counted below as 0xFFFFC0.
    constexpr int32_t kYellow = 0xC0FFFF;
    const TestStage stage;
    Server server(Commands().Show(Form(100, "Order")
                                      .Add(MaskEdit(kNext).At(10, 200, 100, 20))
                                      .Add(MaskEdit(kField).At(10, 10, 200, 20).Colours(0, kYellow))));
    ClientRun run(server);
    run.Take(sample::Update(100).Set(kField, MaskEdit::Placeholder("Anything")));
    const std::vector<uint32_t> pixels = Screen().Run().Pixels(run.WindowOf(kField));
    const auto count = [&pixels](uint32_t rgb) {
        return std::ranges::count(pixels, rgb, [](uint32_t pixel) { return pixel & 0xFFFFFF; });
    };
    // The field has 200 x 20 = 4000 pixels, so 1000 leaves room for the edges and the letters. A
    // single white pixel would betray a placeholder with a background of its own.
    EXPECT_GT(count(0xFFFFC0), 1000);
    EXPECT_EQ(count(0xFFFFFF), 0);
}

TEST(Looks, TheServerColoursWhatCannotBeChanged)
{
    // The ids must follow each other without a gap, with kFree last, as the check below counts
    // from kOff to kFree. No key belongs to kFree, so it must not take a colour.
    enum : int32_t { kOff = 300, kLocked, kButton, kBoxOff, kBoxLocked, kHint, kFree };
    const struct
    {
        const char* key;
        int32_t element;
    } cases[] = {
        {"EDITORFGCOLOR_DISABLED", kOff},         {"EDITORBGCOLOR_DISABLED", kOff},
        {"EDITORBDCOLOR_DISABLED", kOff},         {"EDITORFGCOLOR_READONLY", kLocked},
        {"EDITORBGCOLOR_READONLY", kLocked},      {"EDITORBDCOLOR_READONLY", kLocked},
        {"EDITORFGCOLOR_INFORMATION", kHint},     {"PUSHBUTTONFGCOLOR_DISABLED", kButton},
        {"PUSHBUTTONBGCOLOR_DISABLED", kButton},  {"PUSHBUTTONBDCOLOR_DISABLED", kButton},
        {"RCBUTTONFGCOLOR_DISABLED", kBoxOff},    {"RCBUTTONBGCOLOR_DISABLED", kBoxOff},
        {"RCBUTTONBDCOLOR_DISABLED", kBoxOff},    {"RCBUTTONFGCOLOR_READONLY", kBoxLocked},
        {"RCBUTTONBGCOLOR_READONLY", kBoxLocked}, {"RCBUTTONBDCOLOR_READONLY", kBoxLocked},
    };
    const TestStage stage;
    Server server(
        Commands().Show(Form(100, "Order")
                            .Add(MaskEdit(kFree, "HIHI").At(10, 10, 90, 22))
                            .Add(MaskEdit(kOff, "HIHI").At(10, 40, 90, 22).Disabled())
                            .Add(MaskEdit(kLocked, "HIHI").At(10, 70, 90, 22).ReadOnly())
                            .Add(MaskEdit(kHint).At(10, 100, 90, 22))
                            .Add(sample::PushButton(kButton, "HIHI").At(10, 130, 90, 24).Disabled())
                            .Add(sample::CheckBox(kBoxOff, "HIHI").At(10, 160, 90, 22).Framed().Disabled())
                            .Add(sample::CheckBox(kBoxLocked, "HIHI").At(10, 190, 90, 22).Framed().ReadOnly())));
    ClientRun run(server);
    run.Take(sample::Update(100).Set(kHint, MaskEdit::Placeholder("HIHI")));
    Screen().Run();
    const std::vector<uint32_t> usual = Screen().Pixels();
    // The setting waits at the server until the client asks, so a heartbeat is sent at once. The
    // screen then has to run before the pixels are read.
    const auto set = [&](const char* key, const char* colour) {
        server.Send(Commands().Setting(key, colour));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    };
    for (const auto& row : cases) {
        set(row.key, "00E010D0;"); // blue, green, red
        for (int32_t element = kOff; element <= kFree; ++element) {
            const std::vector<uint32_t> pixels = Screen().Pixels(run.WindowOf(element));
            // The setting has blue first and the pixels have red first: 00E010D0 appears as
            // 0xD010E0. One such pixel is enough, as a text or a frame covers little.
            const bool isColoured =
                std::ranges::count(pixels, 0xD010E0u, [](uint32_t pixel) { return pixel & 0xFFFFFF; }) > 0;
            EXPECT_EQ(isColoured, element == row.element) << row.key << ' ' << element;
        }
        // Each value must take back a colour that was set just before, or the check would also
        // pass when nothing was coloured. The second one differs from the valid value only in its
        // last character.
        for (const char* none : {"", "00E010D0,", "FFFFFFFF;"}) {
            set(row.key, "00E010D0;");
            set(row.key, none);
            EXPECT_EQ(Screen().Pixels(), usual) << row.key << none;
        }
    }
}

TEST(Looks, ColoursOfTheFormerServerAreForgotten)
{
    const TestStage stage;
    std::vector<uint32_t> usual;
    // The stage and the first picture outlive the rounds, the server and the client do not. The
    // second round must begin with the picture of the first one, although that round ended with a
    // coloured field.
    for (const bool isFirst : {true, false}) {
        Server server(Commands().Show(Form(100, "Order")
                                          .Add(MaskEdit(201).At(10, 10, 90, 22)) // has the focus
                                          .Add(MaskEdit(202, "Tea").At(10, 40, 90, 22).ReadOnly())));
        ClientRun run(server);
        Screen().Run();
        if (isFirst)
            usual = Screen().Pixels();
        EXPECT_EQ(Screen().Pixels(), usual);
        server.Send(Commands().Setting("EDITORBGCOLOR_READONLY", "00E010D0;"));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
        // Without this, a setting that does not arrive would let the second round pass.
        EXPECT_NE(Screen().Pixels(), usual);
    }
}

TEST(Looks, NewColoursOfAMenuBarReplaceThoseOfItsParts)
{
    const TestStage stage;
    const Server server(Commands().Show(
        Form(100, "Order").Add(sample::MenuBar(kField).At(10, 10, 200, 21).Menu({{"&File", {{1, "&Open"}}}}))));
    ClientRun run(server);
    // As a colour value it has blue first, so its pixels read 0xE010D0.
    constexpr uint32_t kPink = 0xD010E0;
    const auto isPink = [&] {
        const std::vector<uint32_t> pixels = Screen().Pixels(run.WindowOf(kField));
        return std::ranges::count(pixels, 0xE010D0u, [](uint32_t pixel) { return pixel & 0xFFFFFF; }) > 0;
    };
    const sample::S_Change parts{0x10000, [](C_Buffer& buffer) {
                                     for (int i = 0; i < 7; ++i)
                                         buffer.WriteInt32(kPink);
                                     buffer.WriteInt32(static_cast<int32_t>(kColourNotSet));
                                 }};
    run.Take(sample::Update(100).Set(kField, parts));
    Screen().Move(POINT{25, 20});
    EXPECT_TRUE(isPink()) << "the entry under the mouse";
    // The mouse still stands on the entry, so a part colour that survived the new colours of the
    // bar would be seen.
    run.Take(sample::Update(100).Colours(kField, 0, kBack));
    EXPECT_FALSE(isPink());
}

TEST(Looks, FlatMenuBarsHaveNoFrame)
{
    const TestStage stage;
    Server server(Commands().Show(Form(100, "Order")
                                      .Add(sample::MenuBar(kField)
                                               .At(10, 10, 200, 21)
                                               .Framed()
                                               .Colours(0, kBack, kFrame)
                                               .Menu({{"&File", {{1, "&Open"}}}}))));
    ClientRun run(server);
    EXPECT_EQ(CornerOf(run.WindowOf(kField)).find('F'), std::string::npos);
}

} // namespace looks_test
