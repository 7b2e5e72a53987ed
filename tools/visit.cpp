// Uses the sample applications without a display, and writes pictures of them into a folder. The resolution of the
// screen can be chosen. For a server of your own, add a function like VisitHello, and its row to kVisits.

#include "control/control_module.h"
#include "embedding/web/page_link.h"
#include "resources/pictures.h"
#include "sample/applications/address_book/address_book.h"
#include "sample/applications/boiler/boiler.h"
#include "sample/applications/branches/branches.h"
#include "sample/applications/kinds/kinds.h"
#include "sample/applications/letter/letter.h"
#include "sample/applications/office/office.h"
#include "sample/applications/order_desk/order_desk.h"
#include "sample/applications/planner/planner.h"
#include "sample/applications/showroom/showroom.h"
#include "sample/applications/stock/stock.h"
#include "sample/applications/workplace/workplace.h"
#include "sample/applications/workshop/workshop.h"
#include "sample/scale.h"
#include "sample/server.h"

#include "platform/draw/scaled.h"
#include "platform/framework/control_host.h"
#include "platform/system/helper_program.h"
#include "platform/system/system_values.h"
#include "platform/testing/screen.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <thread>

using namespace client;

namespace {

constexpr int kDesignDpi = 96;
// Set once by main, before the first visit; each visit then gives it to the screen.
int gDpi = kDesignDpi;
bool gHasFailed = false;

// Reports a problem but does not stop, so that the remaining pictures are still made. The failure
// is kept in gHasFailed, which later successes do not clear and main returns.
bool Expect(bool isThere, const std::string& problem)
{
    if (!isThere)
        std::fprintf(stderr, "%s\n", problem.c_str());
    gHasFailed |= !isThere;
    return isThere;
}

// The visits give their positions for 96 dots an inch; this turns them into those of the chosen
// resolution.
POINT At(int x, int y)
{
    return {Scaled(x), Scaled(y)};
}

// One sample in a window of its own, from start to end. A visit declares the stage first, then the
// application and its server, and this last: destruction runs the other way round, so the control
// is closed while its server still exists.
class Visit
{
public:
    Visit(const char* folder, const char* name, const std::string& start, SIZE size = {700, 520})
        : mPrefix(std::string(folder) + "/" + name + "-")
    {
        // Comes first, because the calls of Scaled below and in At depend on the resolution.
        SetScreenDpi({gDpi, gDpi});
        size = {Scaled(size.cx), Scaled(size.cy)};
        const RECT desk{0, 0, size.cx, size.cy};
        // The only monitor is just as large as the window, so that the pictures show the window
        // and nothing around it.
        SetMonitors({{desk, desk}});
        mApplication.InitInstance();
        mWindow.CreateEx(0, nullptr, u"Demonstration", WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN | WS_VISIBLE, 0, 0,
                         size.cx, size.cy, 0, 0);
        mApplication.m_pMainWnd = &mWindow; // the window has the name of the form
        RegisterPictures();
        ShowWindowIcon(mWindow.m_hWnd, kProgramIcon);
        RECT area;
        mWindow.GetClientRect(&area);
        // The control gets the server's start text through this property, so it must be set before
        // the control is shown.
        mHost.SetProperty(u"CMDLN", {start.begin(), start.end()});
        mHost.Show(kControlProgId, mWindow.m_hWnd, area);
        // Handles the messages that are waiting, so that the first picture can already show the
        // form.
        Screen().Run();
    }
    ~Visit()
    {
        // The control goes before the application module that serves it, and the resolution
        // returns to its usual value last.
        mHost.Close();
        mApplication.ExitInstance();
        SetScreenDpi({kDesignDpi, kDesignDpi});
    }

    void Picture(const char* name)
    {
        // The number keeps the pictures of a visit in order: the first one of the order desk is
        // order-1-welcome.png. It goes up even if the file cannot be written.
        const std::string file = mPrefix + std::to_string(++mCount) + "-" + name + ".png";
        if (Expect(Screen().Picture(file), file + " could not be written."))
            std::printf("%s\n", file.c_str());
    }

    // An open menu has a message loop of its own, so its picture is ordered before it opens.
    void PictureOfMenu(const char* name, TestScreen::Place place, int button)
    {
        // This runs inside the menu's loop. The Escape keys close the menu, so that the click
        // below can return.
        Screen().Later([this, name] {
            Picture(name);
            Screen().Key(VK_ESCAPE).Key(VK_ESCAPE);
        });
        Screen().Click(place, button);
    }

private:
    const std::string mPrefix;
    int mCount = 0;
    CQuarnDeskFrontApp mApplication;
    CWnd mWindow;
    ControlHost mHost;
};

// Connects a sample application to a server: Start gives the first commands, Answer gets each
// event. It keeps only a reference, so the application must be declared before the server and
// outlive it.
template <class Desk> class DeskServer : public sample::Server
{
public:
    explicit DeskServer(Desk& desk)
        : Server(desk.Start().Setting("CONTEXTMENU_COLORS", sample::kMenuColours),
                 [&desk](const sample::S_Event& event, sample::Commands& commands) { desk.Answer(event, commands); })
    {
    }
};

void VisitOrderDesk(const char* folder)
{
    const TestStage stage;
    sample::OrderDesk desk;
    const DeskServer server(desk);
    Visit visit(folder, "order", server.GetStartText());
    visit.Picture("welcome");
    Screen().Click(At(200, 70)).Type(u"Anna Müller");
    Screen().Click("Add").Click("Coffee").Click("Add");
    visit.Picture("two-lines");
    visit.PictureOfMenu("context-menu", "Right-click here for more", VK_RBUTTON);
    visit.PictureOfMenu("menu", At(32, 41), VK_LBUTTON);
    // Both steps are ordered before the click on the menu below. The first presses P in the open
    // menu; the second runs while the print dialog is open, takes its picture and closes it.
    Screen().Later([] { Screen().Key('P'); }).Later([&visit] {
        visit.Picture("print");
        Screen().Key(VK_ESCAPE);
    });
    Screen().Wait(1000).Click(At(32, 41));
    // A tooltip appears only after the mouse has rested for a while, hence the waiting.
    Screen().Move("Add").Wait(1000);
    visit.Picture("tooltip");
    Screen().Click("Send");
    visit.Picture("question");
    Screen().Key('Y');
    visit.Picture("sent");
}

void VisitOffice(const char* folder)
{
    const TestStage stage;
    sample::Office office;
    const DeskServer server(office);
    Visit visit(folder, "office", server.GetStartText());
    visit.Picture("letters");
    // The positions fit what the steps before them have left on the screen. A step put in between
    // can make later clicks hit something else.
    Screen().Click(At(200, 184)).Click(At(270, 141));
    visit.Picture("people");
    visit.PictureOfMenu("ribbon", At(300, 60), VK_LBUTTON);
    Screen().Drag(At(160, 200), At(300, 200));
    visit.Picture("dragged");
    Screen().Click(At(679, 140));
    visit.Picture("more-tabs");
    Screen().Move("Help").Wait(1000);
    visit.Picture("help");
    Screen().Click(At(145, 43)).Click("Thank you for your letter.").Click("Kind regards, your office");
    visit.Picture("docked-tool");
    Screen().Drag(At(440, 102), At(320, 400));
    visit.Picture("floating-tool");
}

void VisitLetter(const char* folder)
{
    const TestStage stage;
    sample::Letter letter;
    const DeskServer server(letter);
    Visit visit(folder, "letter", server.GetStartText());
    // The click alone would leave the caret in the middle of the text; End moves it, so that the
    // words are added behind.
    Screen().Click(At(160, 343)).Key(VK_END).Type(u" Enjoy your tea.");
    visit.Picture("written");
    Screen().Click("Finish");
    visit.Picture("finished");
}

void VisitShowroom(const char* folder)
{
    const TestStage stage;
    sample::Showroom showroom;
    const DeskServer server(showroom);
    Visit visit(folder, "showroom", server.GetStartText());
    visit.Picture("car");
    Screen().Click(At(100, 195));
    visit.Picture("colours");
    Screen().Click(At(100, 258)).Click("What is it?").Click(At(38, 281));
    Screen().Click(At(400, 100)).Key(VK_END);
    visit.Picture("chosen");
}

void VisitWorkshop(const char* folder)
{
    const TestStage stage;
    sample::Workshop workshop;
    const DeskServer server(workshop);
    Visit visit(folder, "workshop", server.GetStartText());
    Screen().Click(At(100, 80)).Key(VK_F9).Key(VK_END).Type(u" # all of them");
    visit.Picture("script");
    // Ordered before the right click, which does not return until what it opens is closed again.
    // The Escape key does that after the picture.
    Screen().Later([&visit] {
        visit.Picture("notes");
        Screen().Key(VK_ESCAPE);
    });
    Screen().Click(At(500, 150), VK_RBUTTON);
}

void VisitStock(const char* folder)
{
    const TestStage stage;
    sample::Stock stock;
    const DeskServer server(stock);
    Visit visit(folder, "stock", server.GetStartText());
    Screen().Wait(1000);
    visit.Picture("found");
    // Checked after the picture, so that a failure leaves a picture of what was shown instead.
    Expect(Screen().Find(u"5 rows found"), "The stock's database does not answer.");
}

void VisitPlanner(const char* folder)
{
    const TestStage stage;
    // A fixed date, so that the pictures do not depend on the day on which they are made.
    sample::Planner planner(C_Date(2024, 72));
    const DeskServer server(planner);
    Visit visit(folder, "planner", server.GetStartText(), {1010, 600});
    visit.Picture("week");
    Screen().Click(At(150, 50));
    visit.Picture("month");
    Screen().Click(At(25, 50)).Click(At(750, 200));
    visit.Picture("day");
}

// Web pages come from a helper program, which runs in real time.
template <class Condition> void WaitFor(const Condition& isEnough, std::chrono::milliseconds patience)
{
    // Ends when the condition holds, the page link names an obstacle or the time is over,
    // whichever comes first. It does not tell which, so a caller who needs to know must ask the
    // condition again, as WaitForPage does.
    const auto end = std::chrono::steady_clock::now() + patience;
    while (!isEnough() && C_PageLink::GetObstacle().empty() && std::chrono::steady_clock::now() < end) {
        std::this_thread::sleep_for(std::chrono::milliseconds(25));
        // Between the short sleeps the messages must be handled here, or what the helper program
        // sends would never reach the control.
        Screen().Run();
    }
}
template <class Condition> void WaitForPage(const Condition& isShown)
{
    WaitFor(isShown, std::chrono::seconds(100));
    Expect(isShown(), "The web page does not come. " + C_PageLink::GetObstacle());
}
void WaitAMoment()
{
    // The condition never holds, so this lasts the full half second unless there is an obstacle.
    // It gives a page time to draw after the application has learned that it is shown.
    WaitFor([] { return false; }, std::chrono::milliseconds(500));
}

void VisitBranches(const char* folder)
{
    const TestStage stage;
    sample::Branches branches;
    const DeskServer server(branches);
    Visit visit(folder, "branches", server.GetStartText());
    WaitForPage([&] { return branches.IsMapShown(); });
    WaitAMoment();
    visit.Picture("map");
    Screen().Click(At(180, 223));
    WaitAMoment();
    visit.Picture("town");
}

// The whole page, for the picture in the sample's README.
void VisitKinds(const char* folder)
{
    const TestStage stage;
    sample::Kinds kinds;
    const DeskServer server(kinds);
    Visit visit(folder, "kinds", server.GetStartText(), {1000, 1440});
    WaitForPage([&] { return kinds.IsPageShown(); });
    WaitAMoment();
    visit.Picture("all");
}

void VisitAddressBook(const char* folder)
{
    const TestStage stage;
    sample::AddressBook book;
    const DeskServer server(book);
    Visit visit(folder, "people", server.GetStartText(), {880, 560});
    visit.Picture("all");
    // The list follows the typed text only after a pause, so the picture has to wait for it.
    Screen().Click(At(100, 80)).Type(u"zofia").Wait(1000);
    visit.Picture("found");
    Screen().Click(At(577, 83));
    visit.Picture("address");
    // The key is ordered first, because the click opens a menu, which waits for it in its own
    // loop.
    Screen().Later([] { Screen().Key('E'); }).Click(At(26, 40));
    visit.Picture("export");
}

void VisitBoiler(const char* folder)
{
    const TestStage stage;
    sample::Boiler boiler;
    const DeskServer server(boiler);
    Visit visit(folder, "boiler", server.GetStartText());
    visit.Picture("quiet");
    Screen().Click(At(220, 150)).Wait(100);
    visit.Picture("hot");
}

// The server runs as a program of its own.
void VisitHello(const char* folder)
{
    const TestStage stage;
    // The quotes allow for a path with spaces. The program's first line of output is the start
    // text that other visits get from GetStartText.
    std::FILE* const program = popen(("'" + PathBesideProgram("hello") + "'").c_str(), "r");
    char start[200] = "";
    Expect(program && std::fgets(start, sizeof start, program), "The program \"hello\" does not start.");
    {
        // The block closes the form before pclose, which waits until the program has ended.
        Visit visit(folder, "hello", start, {400, 200});
        Screen().Click("Press");
        visit.Picture("pressed");
    }
    pclose(program);
}

void VisitWorkplace(const char* folder)
{
    const TestStage stage;
    sample::Workplace workplace;
    const DeskServer server(workplace);
    Visit visit(folder, "workplace", server.GetStartText());
    Screen().Wait(1000);
    visit.Picture("processes");
}

} // namespace

// For the sanitizers: the font library keeps what it has loaded until the process ends.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libfontconfig\n";
}

int main(int count, char** arguments)
{
    // The order here is the order of the visits and of the names in the usage text. The names are
    // literals, so their data ends with a zero and can be printed with %s.
    static constexpr struct
    {
        std::string_view sample;
        void (*visit)(const char* folder);
    } kVisits[] = {{"kinds", VisitKinds},          {"address_book", VisitAddressBook},
                   {"order_desk", VisitOrderDesk}, {"office", VisitOffice},
                   {"letter", VisitLetter},        {"showroom", VisitShowroom},
                   {"workshop", VisitWorkshop},    {"stock", VisitStock},
                   {"planner", VisitPlanner},      {"branches", VisitBranches},
                   {"boiler", VisitBoiler},        {"hello", VisitHello},
                   {"workplace", VisitWorkplace}};
    const std::string_view wanted = count > 3 ? arguments[3] : "";
    const auto isWanted = [wanted](const auto& entry) { return wanted.empty() || entry.sample == wanted; };
    // An unknown sample is refused here, before anything is drawn. The result 2 tells wrong
    // arguments from a failed visit, which gives 1.
    if (count < 2 || count > 4 || std::ranges::none_of(kVisits, isWanted)) {
        std::fputs("usage: visit FOLDER [DOTS-AN-INCH [SAMPLE]]\nsamples:", stderr);
        for (const auto& entry : kVisits)
            std::fprintf(stderr, " %s", entry.sample.data());
        std::fputs("\n", stderr);
        return 2;
    }
    // Values below 96 are raised to it, and so is text that is no number, for which atoi gives 0.
    if (count > 2)
        gDpi = std::max(std::atoi(arguments[2]), kDesignDpi);
    // These settings must come before the loop, since each visit builds its server inside its own
    // function.
    sample::SetClientDpi(gDpi);
    sample::S_ServerOptions::callsByDefault = false; // the clock stands still
    setenv("PAGES_WITHOUT_SANDBOX", "1", 1);         // these pages are safe without a sandbox
    for (const auto& entry : kVisits) {
        if (isWanted(entry))
            entry.visit(arguments[1]);
    }
    return gHasFailed;
}
