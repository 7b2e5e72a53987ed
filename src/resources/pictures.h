// The numbers of the client's own pictures that have one fixed meaning. tools/draw-pictures.py draws every picture from
// the tables in pictures/, which list all numbers.
#pragma once

#include "base/client.h"

namespace client {

enum PictureId : UINT {
    kProgramIcon = 111,
    kQuestionIcon = 144,
    kExclamationIcon = 145,
    kInformationIcon = 146,
    kStopIcon = 147,
    kTrayIcon = 173,
    kErrorReportIcon = 216,
    kRecordedArrow = 10092,
    kSpyIcon = 10100,
    kReplayCursor = 30001,
    kProfilingArrow = 30002,
    kDebuggerArrow = 30003,
};

void RegisterPictures();
// Small pictures are also drawn for screens with more dots per inch. Returns the number of the copy with this width, or
// 0 when there is none.
UINT FindPictureAtWidth(UINT picture, int32_t width);
// Sets the icon for the caption, the taskbar and other places where the desktop shows the window.
void ShowWindowIcon(HWND window, PictureId icon);

} // namespace client
