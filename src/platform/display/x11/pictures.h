// Brings the pixels of windows to the server, through shared memory or over the connection. Most pictures are copied by
// the threads that draw them, because the pixels are still in the cache of their processor. The display's thread would
// have to fetch them from another processor, which takes longer than drawing them.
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
        unsigned moves; // number of moves of the window's picture before it was copied
    };

    explicit Pictures(Server& server);

    // Called on the thread that draws. Returns nothing when the display's thread must draw the picture later: there is
    // no free memory now, or the window is not on the screen yet.
    std::vector<Copy> Take(HWND window, const Region& area, DisplayListener& listener);

    // --- On the thread that uses the connection ---

    void Show(TopWindow* window, std::span<const Copy> copies); // null: the window no longer exists
    // Draws the damaged parts of the window.
    void Show(TopWindow& window, DisplayListener& listener);
    void Forget(HWND window);
    // Returns when the server has read all pictures.
    void Wait() { mShared.Wait(); }
    // Returns true when the event was only about pictures.
    bool Handle(const XEvent& event) { return mShared.Handle(event); }

private:
    bool Put(TopWindow& window, DisplayListener& listener, const RECT& area, bool hasAlpha);
    void Send(TopWindow& window, const RECT& area, std::byte* pixels);
    void ShapeByAlpha(TopWindow& window, DisplayListener& listener);

    Server& mServer;
    SharedMemory mShared;
    std::vector<std::byte> mOwn; // used when no memory is shared

    std::mutex mLock;
    std::set<HWND> mShown; // windows whose pixels can be copied without changes
};

} // namespace platform::x11
