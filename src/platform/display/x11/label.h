// A small window with a line of text, which the window manager does not see.
#pragma once

#include "platform/display/x11/server.h"
#include "platform/draw/scaled.h"

#include <string_view>

namespace platform::x11 {

struct LabelLook
{
    int back; // numbers of system colours
    int text;
    bool isCaption = false; // has the font of title bars
};

// Shows the pixels as the window's background, so that the server redraws them. Rows are `stride` bytes apart.
void SetBackground(Server& server, Window window, const PixelFormat& format, const uint32_t* pixels, int width,
                   int height, int stride);

class Label
{
public:
    // The text is cut if it does not fit. Width 0: as wide as the text. The label is moved into the screen.
    Label(Server& server, std::u16string_view text, const LabelLook& look, POINT corner, int width);
    ~Label();
    Label(const Label&) = delete;
    Label& operator=(const Label&) = delete;

    static constexpr ScreenLength kHeight{26};
    Window Id() const { return mId; }

private:
    Server& mServer;
    Window mId;
};

} // namespace platform::x11
