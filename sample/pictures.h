// Pictures that every client has. They need not be sent, and can be used wherever a picture has a number: for buttons,
// menus, tabs and nodes; in cells as a Graphic, which Table::CellElements shows there. A picture that the server sends
// with one of these numbers replaces the client's. Only the nodes of trees show something else for four of them: an
// empty and a checked box for kDocument and kList, an empty and a chosen ring for kTable and kChart.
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
