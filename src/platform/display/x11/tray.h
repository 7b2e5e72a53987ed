// The program's icons in the notification area of the desktop, which takes them as small windows into its own. When the
// area appears later, or again, the icons move in by themselves.
#pragma once

#include "platform/display/display.h"
#include "platform/display/x11/label.h"
#include "platform/display/x11/managed_value.h"
#include "platform/draw/icons.h"

#include <map>
#include <memory>
#include <optional>

namespace platform::x11 {

class Tray
{
public:
    explicit Tray(Server& server);

    using Place = std::pair<HWND, UINT>;
    void Show(Place place, const TrayIcon& icon);
    void Remove(Place place);
    void RemoveAll(HWND window);

    // Returns true when the event was only for the icons.
    bool Handle(const XEvent& event);
    // Shows the tip of the icon under the pointer when it is time. Returns when to call this again.
    std::optional<RealTime> ShowTip(RealTime now);

private:
    class Shown
    {
    public:
        explicit Shown(Server& server)
            : mServer(server)
        {
        }
        ~Shown() { Leave(); }
        Shown(const Shown&) = delete;
        Shown& operator=(const Shown&) = delete;

        void Enter(Window area);
        void Leave();
        void Draw();
        void AskForSquare();

        TrayIcon icon;
        std::shared_ptr<const Icon> picture;
        Window window = None;
        SIZE size{22, 22}; // the area gives it another one

    private:
        Server& mServer;
        const PixelFormat* mFormat = nullptr;
    };

    void FindArea();
    void HideTip();
    void HideTipOf(Place place); // it has gone from under the pointer, which does not leave it then

    Server& mServer;
    const Atom mSelection; // belongs to the notification area
    Window mArea = None;
    std::map<Place, Shown> mIcons;
    Place mUnderPointer;
    std::optional<RealTime> mTipDue;
    std::unique_ptr<Label> mTip;
};

} // namespace platform::x11
