// Random values for all that can be chosen for letters, paragraphs, cells, styles and objects.
#pragma once

#include "tests/dice.h"

#include "rich_text/document.h"

namespace client {

// Each of these changes one property.
void ChangeLook(S_CharacterFormat& format, Dice& dice);
void ChangeLook(S_ParagraphFormat& format, Dice& dice);
void ChangeLook(S_CellFormat& cell, Dice& dice);

S_TextStyle MakeStyle(Dice& dice);
S_TextObject MakeObject(Dice& dice);

constexpr const char16_t* kRandomNames[] = {u"City", u"Name", u"mark", u"other"}; // of styles, fields and bookmarks

} // namespace client
