// The menus of the editors for rich text, in the language of the thread.
#pragma once

#include "platform/menu/menu.h"

#include <span>

namespace client {

using platform::HMENU;

// Commands of the editors beside those of RteCommand. Some have numbers that are common to many programs.
enum RteMenuCommand : uint32_t {
    kEditorContents = 309, // deletes the selected text
    kEditorBack = 310,     // goes back to the former page
    kEditorPasteContents = 631,
    kEditorFind = 633,
    kEditorReplace = 636,
    kEditorPrint = 643,
    kEditorGoTo = 646,
    kEditorRuler = 680,
    kEditorToolbar = 681,
    kEditorBorders = 691,
    kEditorInsertObject = 693, // inserts a document of another program
    kEditorInsertTable = 694,
    kEditorSplitCell = 696,
    kEditorMergeCells = 697,
    kEditorPreview = 717,
    kEditorStyles = 730,
    kEditorTabs = 734,
    kEditorSpelling = 741,
    kEditorDate = 770,
    kEditorPicture = 800,
    kEditorPageNumber = 801,
    kEditorPageCount = 802,
    kEditorHeaders = 803,
    kEditorPageSetup = 900,
    kEditorRowBelow = 901,
    kEditorColumnRight = 902,
    kEditorParagraph = 903,
    kEditorBullets = 904,
    kEditorInsertFile = 906,
    kEditorFileLink = 909,
    kEditorDeleteCells = 910,
    kEditorDeleteRows = 911,
    kEditorDeleteColumns = 912,
    kEditorTextBox = 913,
    kEditorLine = 914,
    kEditorRectangle = 915,
    kEditorObject = 916, // changes the look of a picture, a text box or a shape
    kEditorRemovePageBreak = 917,
    kEditorMenuBar = 918,
    kEditorDeleteTable = 919,
    kEditorLanguage = 920,
    kEditorColumns = 921,
    kEditorTableProperties = 922,
    kEditorNormalView = 923,
    kEditorSelectTable = 924,
    kEditorSelectColumn = 925,
    kEditorSelectRow = 926,
    kEditorSectionPages = 927,
    kEditorTextBoxDown = 928, // a text box whose text runs from top to bottom
    kEditorTextBoxUp = 929,
    kEditorDeleteStyle = 930,
    kEditorEditingView = 12104, // shows a page of the web for editing
    kEditorBrowserView = 12105,
    kEditorSaveAs = 57603,
};

// Returns the editor's own number for a command. Servers and forms may send the usual numbers of programs, or others
// that mean the same.
uint32_t ToEditorCommand(uint32_t command);
int32_t GetEditorGraphic(uint32_t command); // the client's own picture for a command; 0: none

// Builds the menu of the menu bar. A view for finished documents offers less.
HMENU BuildEditorMenu(bool isResult);
// Builds the menu for the right mouse button. `hasFreePages`: the text is read-only, but page breaks can be set.
HMENU BuildEditorContextMenu(bool isResult, bool isInTable, bool hasFreePages);

// Adds entries to a menu, with submenus for those that have entries themselves. Entries for which `isLeftOut` is true
// are not added.
template <class Entry, class IsLeftOut>
HMENU BuildEditorMenu(HMENU menu, std::span<const Entry> entries, const IsLeftOut& isLeftOut)
{
    for (const Entry& entry : entries) {
        if (isLeftOut(entry))
            continue;
        if (!entry.entries.empty())
            platform::AppendMenu(
                menu, platform::MF_POPUP | platform::MF_STRING,
                BuildEditorMenu(platform::CreatePopupMenu(), std::span<const Entry>(entry.entries), isLeftOut),
                entry.text.ForThread());
        else if (entry.command == 0)
            platform::AppendMenu(menu, platform::MF_SEPARATOR, 0, nullptr);
        else
            platform::AppendMenu(menu, platform::MF_STRING, entry.command,
                                 platform::MenuCaption(entry.text, entry.key).c_str());
    }
    return menu;
}

} // namespace client
