// What the menus of the editor for pages of the web offer beside those for all documents: looks by the names that pages
// know, links, and the menus themselves.
#pragma once

#include "editors/dialogs/dialogs.h"

#include "platform/menu/menu.h"

namespace client {

struct S_HtmlCommand
{
    uint32_t id;
    void (*run)(HWND owner, C_RichTextEngine& engine, DialogCountry country);
    bool (*isChecked)(const C_RichTextEngine& engine); // null: never
    bool (*isEnabled)(const C_RichTextEngine& engine); // null: always
};
const S_HtmlCommand* FindHtmlCommand(uint32_t id); // null: not a command of this table

// Builds the menu in the language of the thread. A view for finished pages offers less.
HMENU BuildHtmlMenu(bool isResult);

} // namespace client
