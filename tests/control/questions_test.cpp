// The server asks the client for settings, places and pictures, and changes settings.

#include "tests/client_run.h"

#include "sample/elements/table.h"

#include "base/process/client_settings.h"
#include "base/values/country_entry.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/values/bitmap_value.h"

#include "platform/dialog/tray_icon.h"
#include "platform/system/machine.h"
#include "platform/system/process.h"
#include "platform/system/system_values.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;

namespace questions_test {

class Questions : public ::testing::Test
{
protected:
    Questions()
        : mForm(Form(100, "Order")
                    .Add(sample::Label(201, "Customer").At(10, 20, 100, 30))
                    .Add(sample::Panel(202).At(30, 60, 100, 100).With(sample::Panel::kWithoutWindow))
                    .Add(sample::Label(203, "Number").In(202).At(5, 6, 50, 20)))
        , mServer(Commands().Show(mForm).Show(Form(400, "Second").Size(200, 100)))
        , mRun(mServer)
    {
    }

    // Sends a question and returns the client's answer as the server reads it. If a form is given, it is shown by the
    // same package.
    C_Buffer Ask(int32_t code, const C_Buffer& fields, const Form* before = nullptr)
    {
        constexpr int32_t kRequest = 77;
        Commands commands;
        if (before)
            commands.Show(*before);
        mServer.Send(commands.Ask(code, kRequest, fields));
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        S_Event event;
        do
            event = mServer.NextEvent(1000);
        while (event.code != -1 && (event.numbers.empty() || event.numbers[0] != kRequest));
        C_Buffer answer;
        if (event.code == COM_OOB_Returns_C_Buffer)
            answer = C_Buffer::FromBytes(event.texts[0].data(), static_cast<int64_t>(event.texts[0].size()));
        else if (event.numbers.size() > 1)
            answer.WriteInt32(static_cast<int32_t>(event.numbers[1]));
        const C_Buffer first = answer;
        return first;
    }
    static C_Buffer Key(const char* key)
    {
        C_Buffer fields;
        fields.WriteStringA(key);
        return fields;
    }
    int32_t Set(const char* key, const char* value)
    {
        C_Buffer fields = Key(key);
        fields.WriteStringKindA(value);
        return Ask(COM_OOB_SystemSetString, fields).ReadInt32Or(-99);
    }

    TestStage mStage;
    const Form mForm;
    sample::Server mServer;
    ClientRun mRun;
};

TEST_F(Questions, MessageBoxesShowTheButtonTextsOfTheServer)
{
    C_LaenderCache_Eintrag country(sample::kEnglish);
    country.buttons[0] = u"With the greatest pleasure";
    C_Buffer countries;
    countries.WriteInt32(1);
    country.WriteNested(countries);
    Ask(COM_OOB_UpdateLaenderCache, countries);
    mServer.Send(Commands().Message(1, "Shop", "Go on?", sample::MessageKind::YesNo));
    mRun.Controller().SendHeartbeat(true);
    const HWND button = Screen().Run().Find(u"No");
    ASSERT_TRUE(button);
    RECT area;
    GetClientRect(button, &area);
    EXPECT_GT(area.right, 110) << "all are as wide as the widest";
    Screen().Click("With the greatest pleasure");
    EXPECT_FALSE(Screen().Find(u"No"));
}

TEST_F(Questions, SettingsAreConvertedLimitedOrRefused)
{
    const struct
    {
        const char* key;
        const char* value;
        int32_t answer;
        S_ClientSettings::Number& stored;
        int32_t number;
    } cases[] = {
        {"smtp_timeout", "500", 1, g_ClientSettings.smtpTimeout, 1000},
        {"RTF_SHOW_TABLE_GRID", "", 1, g_ClientSettings.rtfShowTableGrid, 0},
        {"RTF_TOOLBAR_BG_COLOR", "255,0,0", 1, g_ClientSettings.rtfToolbarBackColour, 255},
        {"RTF_INDENT_TABLES", " +2", 1, g_ClientSettings.rtfIndentTables, 2},
        {"RTF_INDENT_TABLES", "3", 0, g_ClientSettings.rtfIndentTables, 2},
        {"PDF_FORMAT", "pdf/a-1b", 1, g_ClientSettings.pdfA1b, 1},
        {"PDF_FORMAT", "TIFF", 0, g_ClientSettings.pdfA1b, 1},
        {"NO_SUCH_KEY", "1", 0, g_ClientSettings.pdfA1b, 1},
        {"ruvarized_systemdatetime", "", 0, g_ClientSettings.pdfA1b, 1},
        {"editorfgcolor_disabled", "00808080;", 1, g_ClientSettings.pdfA1b, 1},
    };
    std::vector<std::pair<S_ClientSettings::Number*, int32_t>> former;
    for (const auto& setting : cases)
        former.emplace_back(&setting.stored, setting.stored);
    for (const auto& [key, value, answer, stored, number] : cases) {
        EXPECT_EQ(Set(key, value), answer) << key;
        EXPECT_EQ(stored, number) << key;
    }
    for (const auto& [setting, number] : former) // other tests need the usual settings
        *setting = number;
}

TEST_F(Questions, AnElementGetsItsInnerMargins)
{
    constexpr char kMargins[] = "{6FA7CC54-74E6-4214-9777-C239D0A6DF6E}";
    const struct
    {
        const char* value; // element, left, top, right, bottom; a negative one stays
        S_Rect4 margins;
    } cases[] = {{"201#1#2#3#4", {1, 2, 3, 4}}, {"201#-1#0#-1#7", {1, 0, 3, 7}}, {"201#0#0#0#0", {0, 0, 0, 0}}};
    for (const auto& [value, margins] : cases) {
        EXPECT_EQ(Set(kMargins, value), 1);
        ASSERT_TRUE(mRun.Find(201).GetInsets());
        EXPECT_EQ(*mRun.Find(201).GetInsets(), margins) << value;
    }
    EXPECT_EQ(Set(kMargins, "201#1#2#3"), 0);
    EXPECT_EQ(Set(kMargins, "999#1#2#3#4"), 0);
}

TEST_F(Questions, ValuesPlacesAndPictures)
{
    double number = 0;
    for (const char* key : {"screenwidth", "SYSTEMMETRICS:sm_cxscreen"}) {
        EXPECT_TRUE(Ask(COM_OOB_SystemGetDouble, Key(key)).ReadDouble(number));
        EXPECT_EQ(number, GetSystemMetrics(SM_CXSCREEN)) << key;
    }
    constexpr const char* kTexts[][2] = {
        {"NONRANDOMTEXT:4", "ABCD"},
        {"architecture", "x86"},
        {"RTF_LOAD_FILE:/none.rtf", "/none.rtf"},
        {"%%", ""},
        {"%NO_SUCH_VARIABLE%", ""},
        {"FORMELEMENT_LASTRECT:201", "10;20;100;30"},
    };
    for (const auto& [key, answer] : kTexts) {
        C_StringA text = "?";
        Ask(COM_OOB_SystemGetString, Key(key)).ReadStringA(text);
        EXPECT_EQ(text, answer) << key;
    }
    const std::string folder(mRun.Controller().GetGraphicTable().GetFolder().GetDirectory().ToStringA().GetView());
    const std::pair<const char*, std::string> wideTexts[] = {
        {"{56CC9936-CF3D-4c38-8BC6-C231E6ED7EE3}Anna", "Anna"}, // comes back
        {"fecachedir", folder},
        {"LogonUserName", "[!DESKFRONT!]" + Utf8FromWide(AccountName())},
    };
    for (const auto& [key, answer] : wideTexts) {
        C_Buffer fields;
        fields.WriteStringKindA(key);
        C_StringU text = u"?";
        Ask(COM_OOB_SystemGetStringU, fields).ReadStringU(text);
        EXPECT_EQ(Utf8FromWide(text.GetView()), answer) << key;
    }
    C_Buffer time = Ask(COM_OOB_SystemGetMemory, Key("CLIENTTIME:MARS"));
    EXPECT_EQ(time.ReadInt32Or(0), -1);
    EXPECT_EQ(time.ReadInt32Or(0), -1);

    C_Buffer id;
    id.WriteInt32(201);
    SetWindowPos(mRun.Host(), 0, 70, 50, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    C_Buffer place = Ask(COM_OOB_GetPosSizeV14, id);
    std::vector<int32_t> values;
    for (int32_t value = 0; place.ReadInt32(value);)
        values.push_back(value);
    EXPECT_EQ(values, (std::vector<int32_t>{201, 10, 20, 10, 20, 100, 30})) << "wherever the window is";

    C_Buffer inner;
    inner.WriteInt32(203);
    place = Ask(COM_OOB_GetAbsolutPos, inner);
    EXPECT_EQ(place.ReadInt32Or(0), 5) << "in its container, which has no window";
    EXPECT_EQ(place.ReadInt32Or(0), 6);

    C_Buffer picture = Ask(COM_OOB_FormBmpSnapshot, id);
    EXPECT_EQ(picture.ReadInt32Or(0), 1);
    C_BitmapValue bitmap;
    EXPECT_TRUE(bitmap.ReadNested(picture));
    EXPECT_EQ(bitmap.GetWidth(), 100);

    C_Buffer names;
    names.WriteInt32(1);
    names.WriteStringA("unknown");
    EXPECT_EQ(Ask(COM_GC2_OOB_CheckPresence, names).ReadInt16Or(-1), 0) << "the client has no such picture";
}

TEST_F(Questions, AnElementWhosePlaceWasAskedForTellsWhereItMoves)
{
    const auto told = [&] { // since the last time
        C_Buffer written;
        mRun.Controller().WriteFPCCacheData(written);
        C_Buffer record = written; // a copy that is read from its beginning
        record.ReadInt32Or(0);
        record.ReadInt32Or(0);
        record.ReadInt16Or(0);
        std::vector<int32_t> values;
        for (int32_t value = 0; record.ReadInt32(value);)
            values.push_back(value);
        return values;
    };
    C_Buffer id;
    id.WriteInt32(201);
    for (int i = 0; i < 2; ++i)
        Ask(COM_OOB_GetPosSizeV14, id);
    told(); // which keys are held
    C_Client__Element& label = mRun.Find(201);
    label.SetServerRect({{15, 40, 90, 20}}, ReportPlace::Never);
    label.InvalidateLayout();
    label.GetForm()->SetPendingGeometry();
    EXPECT_EQ(told(), (std::vector<int32_t>{0, 201, 15, 40, 15, 40, 90, 20, -1}));
    EXPECT_EQ(told(), std::vector<int32_t>());
}

TEST_F(Questions, AnElementPlacedRegardlessOfItsAnchoringTellsItsNewPlace)
{
    constexpr uint32_t kOtherPlaceGroup = 0x80;
    const auto write = [](C_Buffer& buffer) { sample::WriteInt32s(buffer, {15, 40, 90, 20}); };
    C_Buffer earlier, written;
    mRun.Controller().WriteGeometryReports(earlier);
    mRun.Take(sample::Update(100).Set(201, {kOtherPlaceGroup, write}));
    mRun.Controller().WriteGeometryReports(written);
    C_Buffer told = written; // a copy that is read from its beginning
    EXPECT_EQ(told.ReadInt32Or(0), 100);
    EXPECT_EQ(told.ReadInt32Or(0), 201);
    EXPECT_EQ(told.ReadInt16Or(0), COM_UpdateDelayedData);
    for (const int32_t value : {15, 40, 90, 20})
        EXPECT_EQ(told.ReadInt32Or(0), value);
}

// The server goes on at once, and gets the pictures later.
TEST_F(Questions, PicturesOfElementsComeWithAPackageOfTheirOwn)
{
    C_Buffer fields;
    fields.WriteBoolByte(false);
    fields.WriteInt32(2);
    fields.WriteInt32(999); // is not there
    fields.WriteInt32(201);
    mServer.Send(Commands().Raw(COM_ElementSnapshot, fields));
    mRun.Controller().SendHeartbeat(true);
    Screen().Wait(2000);
    int32_t missing = -1;
    C_StringA marker; // names the picture that the client keeps
    for (sample::Server::S_Package& package : mServer.GetPackages()) {
        C_Buffer& body = package.body;
        body.ReadInt8Or(0);
        body.ReadInt32Or(0);
        body.ReadInt32Or(0);
        if (body.ReadInt16Or(0) != COM_ElementSnapshot)
            continue;
        C_Buffer pictures;
        body.ReadSubBuffer(pictures);
        pictures.ReadInt32(missing);
        pictures.ReadBlobA(marker);
    }
    EXPECT_EQ(missing, 0);
    const auto name = S_CacheMarker::ReadName(marker.GetBytes());
    ASSERT_TRUE(name);
    C_Buffer answer = Ask(COM_GC2_OOB_LoadFromQuarnID, Key(name->GetText()));
    C_BitmapValue picture;
    EXPECT_TRUE(picture.ReadNested(answer));
    EXPECT_EQ(picture.GetWidth(), 100);
}

// Columns have no windows. Their places are those in the table.
TEST_F(Questions, ColumnsReportTheirPlaceInTheTable)
{
    const Form form = Form(500, "Stock")
                          .Size(400, 300)
                          .Add(sample::Table(510, 2).At(10, 20, 300, 200))
                          .Add(sample::TextColumn(511, "Article", 80, {"Tea", "Cocoa"}).In(510).KeepsWidth())
                          .Add(sample::NumberColumn(512, "Pieces", 60, {3, 5}).In(510).KeepsWidth());
    C_Buffer id;
    id.WriteInt32(512);
    Ask(COM_OOB_GetAbsolutSize, id, &form); // the form is laid out at the end of this package
    C_Buffer size = Ask(COM_OOB_GetAbsolutSize, id);
    EXPECT_EQ(size.ReadInt32Or(0), 60);
    const int32_t height = size.ReadInt32Or(0);
    EXPECT_GT(height, 10);
    EXPECT_LT(height, 30);
    C_Buffer place = Ask(COM_OOB_GetAbsolutPos, id);
    const int32_t left = place.ReadInt32Or(0);
    EXPECT_GE(left, 80);
    EXPECT_EQ(place.ReadInt32Or(-1), 0);
    place = Ask(COM_OOB_GetPosSizeV14, id);
    for (const int32_t expected : {512, left, 0, 0, 0, 60, height})
        EXPECT_EQ(place.ReadInt32Or(-1), expected);
}

TEST_F(Questions, PicturesShowTheLayoutOfFormsInTheSamePackage)
{
    const Form form =
        Form(500, "Third")
            .Add(sample::Label(510, "i").At(10, 20, 100, 30).Anchored({.right = sample::Anchor::FitsContent}));
    C_Buffer id;
    id.WriteInt32(510);
    C_Buffer picture = Ask(COM_OOB_FormBmpSnapshot, id, &form);
    picture.ReadInt32Or(0);
    C_BitmapValue bitmap;
    EXPECT_TRUE(bitmap.ReadNested(picture));
    EXPECT_LT(bitmap.GetWidth(), 20);
}

TEST_F(Questions, AFormShowsABalloonAtItsTrayIcon)
{
    const struct
    {
        std::string title, text;
        std::string shownTitle, shownText;
    } cases[] = {
        {"Mail", "Three letters", "Mail", "Three letters"},
        {"Mail", "", "Mail", " "},
        {std::string(48, 't'), std::string(200, 'x'), std::string(48, 't'), std::string(200, 'x')},
        {std::string(49, 't'), std::string(201, 'x'), std::string(45, 't') + "...", std::string(197, 'x') + "..."},
    };
    for (const auto& row : cases) {
        C_Buffer arguments;
        arguments.WriteInt32(400);
        arguments.WriteStringKindA(row.title.c_str());
        arguments.WriteStringKindA(row.text.c_str());
        C_Buffer fields = Key("TRAYTOOLTIPPOPUP");
        fields.WriteBlob(arguments);
        EXPECT_EQ(Ask(COM_OOB_SystemGetMemory, fields).ReadInt32Or(0), 1);
        ASSERT_EQ(TrayIcons().size(), 1u);
        EXPECT_EQ(Utf8FromWide(TrayIcons()[0].szInfoTitle), row.shownTitle);
        EXPECT_EQ(Utf8FromWide(TrayIcons()[0].szInfo), row.shownText);
        EXPECT_TRUE(TrayIcons()[0].uFlags & NIF_ICON);
        EXPECT_EQ(TrayIcons()[0].uTimeout, 10'000u) << "so long the user can read it";
    }
    constexpr UINT kTrayMessage = WM_USER + 67;
    SendMessage(Screen().Find(u"Second"), kTrayMessage, 400, NIN_BALLOONHIDE);
    EXPECT_TRUE(TrayIcons().empty()) << "the icon came with the balloon";
}

TEST_F(Questions, AFormTellsItsState)
{
    const RECT screen{0, 0, 800, 600}, work{0, 30, 800, 600};
    SetMonitors({{screen, work}});
    const HWND window = Screen().Find(u"Second");
    const struct
    {
        int32_t form;
        int command;
        const char* state;
    } cases[] = {{400, SW_SHOWMAXIMIZED, "MAXIMIZED"},
                 {400, SW_SHOWNORMAL, "NORMAL"},
                 {400, SW_SHOWMINIMIZED, "ICONIC"},
                 {999, SW_SHOWNORMAL, "INVALID"}};
    for (const auto& row : cases) {
        ShowWindow(window, row.command);
        RECT rect{-1, -1, -1, -1};
        if (row.command == SW_SHOWMAXIMIZED)
            rect = work;
        else if (row.state == std::string_view("NORMAL"))
            GetWindowRect(window, &rect);
        C_Buffer query;
        query.WriteInt32(row.form);
        query.WriteInt32(139);
        C_Buffer answer = Ask(COM_OOB_WidgetGet, query);
        C_StringA state;
        answer.ReadStringA(state);
        EXPECT_EQ(state, row.state);
        for (const LONG value : {rect.top, rect.left, rect.bottom, rect.right, LONG{1}, screen.top, screen.left,
                                 screen.bottom, screen.right})
            EXPECT_EQ(answer.ReadInt32Or(-99), value) << row.state;
    }
}

TEST_F(Questions, RichTextFilesAreReadByEitherReader)
{
    const std::string path = std::filesystem::temp_directory_path() / "asked.rtf";
    std::ofstream(path) << "{\\rtf1\\viewkind4\\pard asked}";
    for (const bool throughModel : {false, true}) {
        throughModel ? setenv("RTF_MODEL", "1", 1) : unsetenv("RTF_MODEL");
        C_StringA text;
        Ask(COM_OOB_SystemGetString, Key(("RTF_LOAD_FILE:" + path).c_str())).ReadStringA(text);
        EXPECT_GE(text.Find(" asked"), 0) << text.GetText();
        // The editor's own engine drops unknown RTF words.
        EXPECT_EQ(text.Find("\\viewkind4") >= 0, throughModel) << text.GetText();
    }
    unsetenv("RTF_MODEL");
    for (const std::string& plain : {std::string("asked"), std::string("\0ed", 3)}) {
        std::ofstream(path) << plain;
        C_StringA text;
        Ask(COM_OOB_SystemGetString, Key(("RTF_LOAD_FILE:" + path).c_str())).ReadStringA(text);
        EXPECT_EQ(text.Find(" asked\\par") >= 0, plain == "asked") << text.GetText();
        EXPECT_EQ(text == path.c_str(), plain != "asked") << "no text at all";
    }
    std::filesystem::remove(path);
}

} // namespace questions_test
