// Questions of tests that drive the client from outside: which elements there are, and where to click.
#pragma once

#include "base/text/strings.h"
#include "platform/system/types.h"

#include <vector>

namespace client {

class C_Client__Element;

enum class ElementProperty : int32_t {
    Name = 1,
    AlternateName = 2,
    Tag = 3,
    Id = 4,
    TypeName = 5,
    Position = 6, // among the children of its container
    MenuItem = 13,
};

// `text` is the value that the property must have, or says which item of the menu is meant.
struct S_ElementQuery
{
    ElementProperty property;
    C_StringU text;
};

struct S_ElementFilter
{
    std::vector<S_ElementQuery> criteria; // the first five properties; all must hold
    bool findsAll = false;                // otherwise the first one is enough
    std::vector<HWND> found;              // the windows on which the elements stand
};

C_StringU QueryProperty(const C_Client__Element& element, const S_ElementQuery& query);
// Looks at the element and those in it, down to `depth` levels. False: none has the wanted properties.
bool MatchesFilter(C_Client__Element& element, S_ElementFilter& filter, int32_t depth);

// "[MENUITEM]File/Save//Print" means "Save/Print" in the menu "File"; other texts are the caption of an item.
std::vector<C_StringU> ParseMenuPath(const C_StringU& request);

// Left and top on the screen, width and height; empty for an empty rectangle.
C_StringU FormatSizeText(const RECT& rect);

} // namespace client
