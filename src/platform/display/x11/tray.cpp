/*
 * Docks the program's icons in the system tray of an X11 desktop, each as a small window that the
 * tray takes over. Show stores an icon and enters it at once if a tray is known; otherwise it
 * waits in mIcons until Handle sees a tray announce itself. When the tray's window ends, the icons
 * lose their windows but stay in the map, ready for the next tray. Handle also records which icon
 * the pointer entered and when its tip is due. ShowTip reads both later, so it has to be called
 * again at the time it returns.
 */
#include "platform/display/x11/tray.h"

#include "platform/system/system_values.h"

#include <X11/Xatom.h>
#include <X11/extensions/shape.h>

#include <algorithm>
#include <string>

namespace platform::x11 {

namespace {

constexpr std::chrono::milliseconds kTipDelay{500};

// The visible part of a picture on a background that is not known.
Region OpaquePart(const std::vector<uint32_t>& pixels, int width)
{
    std::vector<RECT> runs;
    // A shape can only show or hide a pixel, so alpha from 0x80 upwards counts as seen.
    const auto isSeen = [&](size_t i) { return pixels[i] >> 24 >= 0x80; };
    for (size_t i = 0; i < pixels.size(); ++i) {
        const int x = static_cast<int>(i) % width;
        const int y = static_cast<int>(i) / width;
        if (!isSeen(i))
            continue;
        // Runs are one row high, and x > 0 keeps a run from going on into the next row. With a
        // width of 4 and pixels 1, 2 and 4 seen, the runs are {1, 0, 3, 1} and {0, 1, 1, 2}.
        if (x > 0 && isSeen(i - 1))
            ++runs.back().right;
        else
            runs.push_back({x, y, x + 1, y + 1});
    }
    return Region(std::span<const RECT>(runs));
}

} // namespace

Tray::Tray(Server& server)
    : mServer(server)
    , mSelection(server.Name(("_NET_SYSTEM_TRAY_S" + std::to_string(server.screen)).c_str()))
{
}

void Tray::FindArea()
{
    if (mArea != None)
        return;
    // The tray owns this selection, one for each screen, and its owner window is the area. None
    // means that no tray runs yet.
    mArea = XGetSelectionOwner(mServer.display, mSelection);
    if (mArea != None)
        XSelectInput(mServer.display, mArea, StructureNotifyMask); // to see its end
}

void Tray::Show(Place place, const TrayIcon& icon)
{
    FindArea();
    // An icon that is already there keeps its entry and its window, so showing it again only
    // replaces the picture and redraws. Shown cannot be copied, hence it is built inside the map.
    Shown& shown = mIcons.try_emplace(place, mServer).first->second;
    shown.icon = icon;
    shown.picture = FindIcon(icon.icon);
    if (shown.window != None)
        shown.Draw();
    else if (mArea != None)
        shown.Enter(mArea);
}

void Tray::Remove(Place place)
{
    // Once the entry is erased, Handle no longer finds the window's events, so nothing else would
    // take the tip away. Erasing destroys the window through the destructor of Shown.
    HideTipOf(place);
    mIcons.erase(place);
}

void Tray::RemoveAll(HWND window)
{
    if (mUnderPointer.first == window)
        HideTip();
    std::erase_if(mIcons, [=](const auto& one) { return one.first.first == window; });
}

void Tray::Shown::Enter(Window area)
{
    const std::vector<unsigned long> visual = mServer.ReadNumbers(area, "_NET_SYSTEM_TRAY_VISUAL");
    // Alpha is used only if the tray names exactly the visual that the server has for it.
    // Otherwise Draw has to cut the window to shape.
    const bool hasAlpha =
        mServer.withAlpha.visual && !visual.empty() && visual[0] == XVisualIDFromVisual(mServer.withAlpha.visual);
    mFormat = hasAlpha ? &mServer.withAlpha : &mServer.plain;
    XSetWindowAttributes attributes{};
    // X refuses a window whose visual or depth differs from its parent's unless it brings its own
    // colormap and border pixel.
    attributes.colormap = mFormat->colours;
    attributes.event_mask =
        ButtonPressMask | ButtonReleaseMask | EnterWindowMask | LeaveWindowMask | StructureNotifyMask;
    window = XCreateWindow(mServer.display, mServer.root, -100, -100, static_cast<unsigned>(size.cx),
                           static_cast<unsigned>(size.cy), 0, mFormat->depth, InputOutput, mFormat->visual,
                           CWBackPixel | CWBorderPixel | CWEventMask | CWColormap, &attributes);
    constexpr unsigned long kVersion = 0, kWantsToBeShown = 1;
    // This is written before the request to dock, so that the tray finds it when it takes the
    // window. The window is not mapped here; the flag asks the tray to do that.
    mServer.WriteNumbers(window, "_XEMBED_INFO", mServer.Name("_XEMBED_INFO"), {kVersion, kWantsToBeShown});
    AskForSquare();
    Draw();
    constexpr long kDock = 0;
    mServer.SendClientMessage(area, "_NET_SYSTEM_TRAY_OPCODE", {CurrentTime, kDock, static_cast<long>(window), 0, 0});
}

void Tray::Shown::Leave()
{
    if (window != None)
        XDestroyWindow(mServer.display, window);
    // None marks an icon that waits for a tray, and keeps the destructor from destroying the
    // window twice.
    window = None;
}

// The area sets one side, and some areas take the least possible width for the other one.
void Tray::Shown::AskForSquare()
{
    XSizeHints hints{};
    hints.flags = PMinSize;
    // In a tray that is 24 high and made the window 1 wide, both minimums become 24.
    hints.min_width = hints.min_height = std::max(size.cx, size.cy);
    XSetWMNormalHints(mServer.display, window, &hints);
}

void Tray::Shown::Draw()
{
    // The picture becomes the largest square that fits, centred: in 30 by 22 the side is 22, left
    // is 4 and top is 0. The pixels around it stay 0 and thus transparent.
    const int side = std::min(size.cx, size.cy);
    if (!picture || side <= 0)
        return;
    const std::vector<uint32_t> scaled = ScaledPicture(picture->picture, side, side);
    std::vector<uint32_t> pixels(static_cast<size_t>(size.cx) * static_cast<size_t>(size.cy));
    const int left = (size.cx - side) / 2;
    const int top = (size.cy - side) / 2;
    for (int y = 0; y < side; ++y)
        std::copy_n(scaled.begin() + ptrdiff_t{y} * side, side, pixels.begin() + ptrdiff_t{top + y} * size.cx + left);
    if (!mFormat->hasAlpha) {
        const Region seen = OpaquePart(pixels, size.cx);
        mServer.SetShape(window, ShapeBounding, &seen);
    }
    SetBackground(mServer, window, *mFormat, pixels.data(), size.cx, size.cy, size.cx * 4);
}

bool Tray::Handle(const XEvent& event)
{
    // A new tray announces itself with this message to the root window; its second number is the
    // selection it has taken.
    if (event.type == ClientMessage && event.xclient.window == mServer.root &&
        event.xclient.message_type == mServer.Name("MANAGER") &&
        static_cast<Atom>(event.xclient.data.l[1]) == mSelection) {
        FindArea();
        for (auto& [place, shown] : mIcons)
            if (shown.window == None && mArea != None)
                shown.Enter(mArea);
        return true;
    }
    if (event.type == DestroyNotify && event.xdestroywindow.window == mArea && mArea != None) {
        mArea = None;
        HideTip();
        for (auto& [place, shown] : mIcons)
            shown.Leave();
        return true;
    }
    // Icons without a window are skipped, so that an event for window 0 cannot match them.
    const auto found = std::ranges::find_if(
        mIcons, [&](const auto& one) { return one.second.window != None && one.second.window == event.xany.window; });
    if (found == mIcons.end())
        return false;
    Shown& shown = found->second;
    switch (event.type) {
    case ConfigureNotify:
        // This event also comes when the window only moves, which needs no new picture.
        if (const SIZE size = {event.xconfigure.width, event.xconfigure.height};
            size.cx != shown.size.cx || size.cy != shown.size.cy) {
            shown.size = size;
            shown.AskForSquare();
            shown.Draw();
        }
        break;
    case DestroyNotify:
        HideTipOf(found->first);
        // The window is gone already, so Leave must not destroy it again. The icon can enter the
        // next tray that announces itself.
        shown.window = None;
        break;
    case EnterNotify:
        mUnderPointer = found->first;
        mTipDue = std::chrono::steady_clock::now() + kTipDelay;
        break;
    case LeaveNotify: HideTip(); break;
    case ButtonPress:
    case ButtonRelease:
        HideTip();
        // X numbers the buttons from 1, so button 3 takes index 2, the right one. Higher numbers,
        // such as those of the wheel, are not passed on.
        if (event.xbutton.button <= 3 && shown.icon.onButton) {
            static constexpr MouseButton kButtons[] = {MouseButton::Left, MouseButton::Middle, MouseButton::Right};
            shown.icon.onButton(kButtons[event.xbutton.button - 1], event.type == ButtonPress);
        }
        break;
    default: break;
    }
    return true;
}

void Tray::HideTip()
{
    mTip.reset();
    mTipDue.reset();
}

void Tray::HideTipOf(Place place)
{
    if (mUnderPointer == place)
        HideTip();
}

std::optional<RealTime> Tray::ShowTip(RealTime now)
{
    // The answer is empty when no tip is planned, otherwise the time that is still to come.
    if (!mTipDue || now < *mTipDue)
        return mTipDue;
    mTipDue.reset();
    const auto shown = mIcons.find(mUnderPointer);
    if (shown == mIcons.end() || shown->second.icon.tip.empty())
        return {};
    constexpr int kAbove = 8, kBelow = 24; // the distance to the pointer, which must not enter the tip
    const POINT pointer = mServer.ReadPointer().point;
    const bool isLow = pointer.y > DisplayHeight(mServer.display, mServer.screen) / 2;
    // On a screen 1080 high, a pointer at 10 puts the top of the tip at 34. At 1060, in the lower
    // half, the tip goes above the pointer, since below it would leave the screen.
    const POINT corner = {pointer.x, isLow ? pointer.y - kAbove - Label::kHeight : pointer.y + kBelow};
    mTip = std::make_unique<Label>(mServer, shown->second.icon.tip, LabelLook{COLOR_INFOBK, COLOR_INFOTEXT}, corner, 0);
    return {};
}

} // namespace platform::x11
