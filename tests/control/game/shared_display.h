// A display in memory in which other programs can show content in the client's windows. Input for that content does not
// reach the client.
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
        RECT rect{}; // the place in its top-level window
        Region seen{};
        bool takesMouse = false;
    };

    // Returns the number of the other program's window at the point, or 0 for the client itself. The point is converted
    // to that window.
    unsigned long FindUnder(POINT& point) const;
    unsigned long FindWithKeys() const;
    unsigned long FindIn(HWND window) const;
    std::string FindFault() const; // reports when the display was told a wrong place or visibility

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
    void Beep(int, int) override {}
    void Capture(HWND window) override { mCapture = window; }

    std::string GuestDisplay() override { return "memory"; }
    void AddGuest(HWND guest, std::function<void(unsigned long place)> onReady) override;
    void PlaceGuest(HWND guest, HWND top, const RECT& rect, const Region& seen, bool takesMouse) override;
    void FocusGuest(HWND guest) override { mFocused = guest; }
    void RemoveGuest(HWND guest) override;

private:
    DisplayListener* mListener = nullptr;
    std::map<unsigned long, S_Guest> mGuests;
    unsigned long mLastPlace = 0;
    HWND mFocused = 0;
    HWND mCapture = 0;
};

} // namespace game
