// The commands that the editor for pages of the web offers beside those for all documents, and its menus. Some give
// texts the looks for which pages have names, others are about links.
#pragma once

#include "editors/dialogs/dialogs.h"

#include "platform/menu/menu.h"

namespace client {

struct S_HtmlCommand
{
    uint32_t id;
    void (*run)(HWND owner, C_RichTextEngine& engine, DialogCountry country);
    bool (*isChecked)(const C_RichTextEngine& engine); // null: is never checked
    bool (*isEnabled)(const C_RichTextEngine& engine); // null: is always enabled
};
const S_HtmlCommand* FindHtmlCommand(uint32_t id); // null: not a command of this table

// Builds the menu in the language of the thread. A view for finished pages offers less.
HMENU BuildHtmlMenu(bool isResult);

} // namespace client
