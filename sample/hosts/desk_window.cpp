// A program with a window of its own that contains a desk: it loads the client's control as a library, shows the forms
// of a server in it, and closes it.
//
//     desk-window path/to/deskfront-control.so -host=127.0.0.1 -port=4711

#include "platform/com/classes.h"
#include "platform/com/libraries.h"
#include "platform/controls/controls.h"
#include "platform/display/x11.h"
#include "platform/framework/control_host.h"
#include "platform/framework/frame.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/text.h"

#include <cstdio>

using namespace platform;

namespace {

// The COM name of the control's class. It can be found only once main has registered the library.
constexpr WCHAR kControl[] = u"QUARNDESKFRONT.QuarnDeskFrontCt04.1";

// Keeps a bar at the top for itself and gives the rest of its client area to the control. Place is
// the one source of that division, for the first Show as well as for each change of size.
class DeskWindow : public CFrameWnd
{
public:
    bool Open(const std::u16string& startParameters)
    {
        constexpr int kBar = 40; // the height of this program's own bar above the desk
        if (!Create(nullptr, u"My accounts, and the desk", WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN, {80, 80, 980, 760}))
            return false;
        ShowWindow(SW_SHOW);
        // Place reads mTop, so it must be set before Show; with 0 the control would cover the bar.
        mTop = kBar;
        mControl.SetProperty(u"CMDLN", startParameters);
        mControl.OnEvent([](DISPID, std::span<VARIANT>) { std::puts("The server has told something."); });
        return SUCCEEDED(mControl.Show(kControl, m_hWnd, Place()));
    }

protected:
    void OnPaint() override
    {
        CPaintDC dc(this);
        CRect bar = ClientRect();
        bar.bottom = mTop;
        dc.FillSolidRect(&bar, RGB(60, 74, 92));
        dc.SetBkMode(TRANSPARENT);
        dc.SetTextColor(RGB(255, 255, 255));
        // The text is indented only after the fill, so that the colour still reaches the left
        // edge.
        bar.left += 12;
        dc.DrawText(u"This bar belongs to the program around the desk.", &bar, DT_SINGLELINE | DT_VCENTER);
    }
    void OnSize(UINT type, int width, int height) override
    {
        CFrameWnd::OnSize(type, width, height);
        // The window can get its size before the control has a window, as Create comes before
        // Show; then there is nothing to move.
        if (mControl.Window())
            mControl.Move(Place());
    }
    void OnClose() override
    {
        // The control is closed while its parent window still exists, since the base class goes on
        // to destroy that window.
        mControl.Close();
        CFrameWnd::OnClose();
    }
    void OnDestroy() override
    {
        CFrameWnd::OnDestroy();
        PostQuitMessage(0);
    }

private:
    CRect Place() const
    {
        CRect place = ClientRect();
        place.top = mTop;
        return place;
    }

    ControlHost mControl;
    int mTop = 0;
};

} // namespace

int main(int count, char** arguments)
{
    if (count < 3) {
        std::fputs("desk-window path/to/deskfront-control.so -host=127.0.0.1 -port=4711\n", stderr);
        return 1;
    }
    if (!UseX11Display()) {
        std::fputs("desk-window: no display\n", stderr);
        return 1;
    }
    RegisterControls();
    if (FAILED(RegisterLibrary(UnmapPath(arguments[1]).c_str()))) {
        std::fprintf(stderr, "desk-window: cannot load %s\n", arguments[1]);
        return 1;
    }
    std::u16string startParameters;
    // Each argument is quoted by itself, so one that contains spaces stays one parameter in the
    // joined line.
    for (int i = 2; i < count; ++i)
        startParameters += (i > 2 ? u" " : u"") + QuoteArgument(WideFromUtf8(arguments[i]));
    auto* window = new DeskWindow; // deletes itself with its window
    return window->Open(startParameters) ? ControlHost::Run() : 1;
}
