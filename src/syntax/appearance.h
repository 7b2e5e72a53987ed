// Colours and font styles for the words of a language. The user's own ones are a text in the registry:
// NAME:FG=#RRGGBB,BG=#RRGGBB,FS=BIU;...
#pragma once

#include "platform/system/types.h"

#include "base/client.h"

#include <span>
#include <string_view>
#include <vector>

namespace client {

struct S_SyntaxAppearance
{
    static constexpr COLORREF kNone = 0xFFFFFFFF;

    bool isSet = false;
    COLORREF foreground = kNone;
    COLORREF background = kNone;
    bool isBold = false;
    bool isItalic = false;
    bool isUnderlined = false;

    bool IsVisible() const
    {
        return isSet && (foreground != kNone || background != kNone || isBold || isItalic || isUnderlined);
    }
};

// Returns the looks by style number. Languages have the numbers of the component's lexers: 3 XML, 5 scripts, 7
// JavaScript, 9 CSS; others have no looks.
std::vector<S_SyntaxAppearance> ParseStyleTable(int language, std::string_view userStyles);

} // namespace client
