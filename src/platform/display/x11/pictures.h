// Brings the pixels of windows to the server: through memory that both share, or over the connection.
#pragma once

#include "platform/display/x11/top_window.h"

#include <X11/extensions/XShm.h>

namespace platform::x11 {

class Pictures
{
public:
    explicit Pictures(Server& server);
    ~Pictures();
    Pictures(const Pictures&) = delete;
    Pictures& operator=(const Pictures&) = delete;

    // Draws what of the window is damaged.
    void Show(TopWindow& window, DisplayListener& listener);

private:
    bool ShareMemory();
    std::byte* Reserve(size_t size);
    void Put(TopWindow& window, DisplayListener& listener, const RECT& area, bool hasAlpha);
    void ShapeByAlpha(TopWindow& window, DisplayListener& listener);

    Server& mServer;
    XImage* mImage = nullptr;
    XShmSegmentInfo mShared{};
    bool mIsShared = false;
    std::vector<std::byte> mOwn; // when nothing is shared
    size_t mUsed = 0;
    unsigned long mLastPut = 0; // number of the last request that reads the shared memory
};

} // namespace platform::x11
