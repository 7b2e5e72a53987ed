// A display in memory that has room for other programs: they show something inside of the client's windows, and what a
// person does there does not reach the client.
#pragma once

#include "platform/display/display.h"

#include <map>

namespace game {

using namespace platform;

class SharedDisplay : public DisplayBackEnd
{
public:
    struct S_Guest
    {
        HWND window = 0;
        HWND top = 0;
        RECT rect{}; // in its top-level window
        Region seen{};
        bool takesMouse = false;
    };

    // By the number of the place that it has got; 0 for the client itself. A point on the screen becomes one in the
    // guest.
    unsigned long FindUnder(POINT& point) const;
    unsigned long FindWithKeys() const;
    unsigned long FindIn(HWND window) const;
    std::string FindFault() const; // the display was told something else than is true

    // --- DisplayBackEnd ---

    void SetListener(DisplayListener* listener) override { mListener = listener; }
    void Create(HWND, DisplayWindowKind, HWND, const RECT&) override {}
    void Destroy(HWND) override {}
    void Place(HWND, const RECT&) override {}
    void Restack(HWND, HWND) override {}
    void Show(HWND, bool) override {}
    void Activate(HWND) override {}
    void SetTitle(HWND, std::u16string_view) override {}
    void SetIcon(HWND, HICON) override {}
    void SetShape(HWND, const Region*) override {}
    void Present(HWND, const Region&) override {}
    void SetCursor(HCURSOR) override {}
    void SetPointer(POINT) override {}
    void Beep(int, int) override {}
    void Capture(HWND window) override { mCapture = window; }

    std::string GuestDisplay() override { return "memory"; }
    void WelcomeGuest(HWND guest, std::function<void(unsigned long place)> onReady) override;
    void PlaceGuest(HWND guest, HWND top, const RECT& rect, const Region& seen, bool takesMouse) override;
    void FocusGuest(HWND guest) override { mFocused = guest; }
    void DismissGuest(HWND guest) override;

private:
    DisplayListener* mListener = nullptr;
    std::map<unsigned long, S_Guest> mGuests;
    unsigned long mLastPlace = 0;
    HWND mFocused = 0;
    HWND mCapture = 0;
};

} // namespace game
