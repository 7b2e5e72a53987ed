// A short visit to the order desk, without a screen: somebody orders, and pictures of it are written into a folder.

#include "control/control_module.h"
#include "resources/pictures.h"
#include "sample/applications/order_desk/order_desk.h"
#include "sample/server.h"

#include "platform/framework/control_host.h"
#include "platform/system/system_values.h"
#include "platform/testing/screen.h"

#include <cstdio>

using namespace client;

namespace {

class Visit
{
public:
    Visit(const char* folder, uint16_t port)
        : mFolder(folder)
    {
        constexpr RECT kDesk{0, 0, 700, 520};
        SetMonitors({{kDesk, kDesk}});
        mApplication.InitInstance();
        mWindow.CreateEx(0, nullptr, u"Order desk", WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN | WS_VISIBLE, 0, 0,
                         kDesk.right, kDesk.bottom, 0, 0);
        RegisterPictures();
        ShowProgramIcon(mWindow.m_hWnd);
        RECT area;
        mWindow.GetClientRect(&area);
        const std::string start = "-host=127.0.0.1 -port=" + std::to_string(port);
        mHost.SetProperty(u"CMDLN", {start.begin(), start.end()});
        mHost.Show(kControlProgId, mWindow.m_hWnd, area);
        Screen().Run();
    }
    ~Visit()
    {
        mHost.Close();
        mApplication.ExitInstance();
    }

    void Picture(const char* name)
    {
        const std::string file = mFolder + "/" + std::to_string(++mCount) + "-" + name + ".png";
        std::printf("%s\n", Screen().Picture(file) ? file.c_str() : "a picture could not be written");
    }

    // A menu has a loop of its own: what happens in it is ordered before.
    void PictureOfMenu(const char* name, TestScreen::Place place, int button)
    {
        Screen().Later([this, name] {
            Picture(name);
            Screen().Key(VK_ESCAPE).Key(VK_ESCAPE);
        });
        Screen().Click(place, button);
    }

private:
    const std::string mFolder;
    int mCount = 0;
    CQuarnDeskFrontApp mApplication;
    CWnd mWindow;
    ControlHost mHost;
};

} // namespace

int main(int count, char** arguments)
{
    if (count != 2) {
        std::fputs("usage: visit FOLDER\n", stderr);
        return 2;
    }
    const TestStage stage;
    sample::OrderDesk desk;
    const sample::Server server(desk.Start(), [&desk](const sample::S_Event& event, sample::Commands& commands) {
        desk.Answer(event, commands);
    });

    Visit visit(arguments[1], server.GetPort());
    visit.Picture("welcome");
    Screen().Click(POINT{200, 70}).Type(u"Anna Müller");
    Screen().Click("Add").Click("Coffee   3.40").Click("Add");
    visit.Picture("two-lines");
    visit.PictureOfMenu("context-menu", "Right-click here for more", VK_RBUTTON);
    visit.PictureOfMenu("menu", POINT{32, 41}, VK_LBUTTON);
    Screen().Move("Add").Wait(1000);
    visit.Picture("tooltip");
    Screen().Click("Send");
    visit.Picture("question");
    Screen().Key('Y');
    visit.Picture("sent");
}
