// Brings the pixels of windows to the server: through memory that both share, or over the connection.
//
// Most pictures are copied by the threads that draw them. Their processor has the pixels at hand. For the display's
// thread they have to come from one processor to another, and back for the next drawing: that takes longer than drawing
// them.
#pragma once

#include "platform/display/x11/shared_memory.h"

#include <set>
#include <span>
#include <vector>

namespace platform::x11 {

class Pictures
{
public:
    struct Copy
    {
        RECT area;
        std::byte* pixels;
        unsigned moves; // of the window's picture until then
    };

    explicit Pictures(Server& server);

    // On the thread that draws. Answers nothing when the picture has to wait for the display's thread: there is no room
    // now, or the window is not on the screen yet.
    std::vector<Copy> Take(HWND window, const Region& area, DisplayListener& listener);

    // --- On the display's thread ---

    void Show(TopWindow* window, std::span<const Copy> copies); // null: the window is gone
    // Draws what of the window is damaged.
    void Show(TopWindow& window, DisplayListener& listener);
    void Forget(HWND window);
    bool Handle(const XEvent& event) { return mShared.Handle(event); } // true when it was about pictures alone

private:
    bool Put(TopWindow& window, DisplayListener& listener, const RECT& area, bool hasAlpha);
    void Send(TopWindow& window, const RECT& area, std::byte* pixels);
    void ShapeByAlpha(TopWindow& window, DisplayListener& listener);

    Server& mServer;
    SharedMemory mShared;
    std::vector<std::byte> mOwn; // when nothing is shared

    std::mutex mLock;
    std::set<HWND> mShown; // their pixels may be copied as they are
};

} // namespace platform::x11
