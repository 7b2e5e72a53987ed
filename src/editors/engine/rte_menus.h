// The menus of the editors for rich text, in the language of the thread.
#pragma once

#include "platform/menu/menu.h"

namespace client {

using platform::HMENU;

// Commands of the editors beside those of RteCommand. Some have the numbers that every program gives them.
enum RteMenuCommand : uint32_t {
    kEditorContents = 309, // delete
    kEditorBack = 310,     // to the page before
    kEditorFind = 633,
    kEditorReplace = 636,
    kEditorPrint = 643,
    kEditorGoTo = 646,
    kEditorBorders = 691,
    kEditorInsertTable = 694,
    kEditorPreview = 717,
    kEditorTabs = 734,
    kEditorNormalView = 923,
    kEditorDate = 770,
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
    kEditorPicture = 916,
    kEditorMenuBar = 918,
    kEditorDeleteTable = 919,
    kEditorColumns = 921,
    kEditorTableProperties = 922,
    kEditorSelectTable = 924,
    kEditorSelectColumn = 925,
    kEditorSelectRow = 926,
    kEditorDeleteStyle = 930,
    kEditorMergeCells = 931,
    kEditorSplitCell = 932,
    kEditorSaveAs = 57603,
};

// A view for finished documents offers less.
HMENU BuildEditorMenu(bool isResult);
// What opens with the right mouse button.
HMENU BuildEditorContextMenu(bool isResult, bool isInTable);

} // namespace client
