// Pictures that every client has. They need not be sent, and fit wherever a picture has a number: buttons, menus, tabs,
// nodes, cells. Whoever sends one with such a number puts it in their place.
//
//     PushButton(kSave, "Save", picture::kSave)
#pragma once

#include <cstdint>

namespace sample::picture {

enum : int32_t {
    kNew = 1,
    kOpen,
    kSave,
    kFolder,
    kRefresh,
    kHome,
    kBack,
    kForward,
    kUp,
    kPerson,
    kPeople,
    kMail,
    kTelephone,
    kCalendar,
    kDocument,
    kList,
    kTable,
    kChart,
    kCut,
    kCopy,
    kPaste,
    kDelete,
    kFind,
    kUndo,
    kRedo,
    kFont,
    kParagraph,
    kPrint,
    kPrintPreview,
    kGrid,
    kSplitCell,
    kMergeCells,
    kBullets,
    kAscending,
    kDescending,
    kFilter,
    kHelp,
    kFirst,
    kPrevious,
    kNext,
    kLast,
    kYes,
    kNo,
    kLocked,
    kSettings,
};

} // namespace sample::picture
