// What the user of a visit does, as a line of text: "click 30 40", "type Anna", "key 13", "drag 10 10 50 10". The
// visitor of tools/before-and-now is built in old states of the client, too, so this uses little of it.
#pragma once

#include "platform/testing/screen.h"

#include <sstream>
#include <string>

namespace platform {

inline void Act(const std::string& line)
{
    std::istringstream words(line);
    std::string what, text;
    words >> what;
    const auto next = [&words] {
        int number = 0;
        words >> number;
        return number;
    };
    const auto point = [&next] {
        const LONG x = next();
        return POINT{x, next()};
    };
    if (what == "move")
        Screen().Move(point());
    else if (what == "click")
        Screen().Click(point());
    else if (what == "right-click")
        Screen().Click(point(), VK_RBUTTON);
    else if (what == "double-click")
        Screen().DoubleClick(point());
    else if (what == "drag") {
        const POINT from = point();
        Screen().Drag(from, point());
    } else if (what == "wheel")
        Screen().Wheel(next());
    else if (what == "wait")
        Screen().Wait(static_cast<DWORD>(next()));
    else if (what == "key") {
        const int key = next(), held = next();
        held ? Screen().Key(key, {held}) : Screen().Key(key);
    } else if (what == "type") {
        std::getline(words >> std::ws, text);
        Screen().Type(std::u16string(text.begin(), text.end()));
    } else if (what == "picture") {
        words >> text;
        Screen().Picture(text);
    }
}

} // namespace platform
