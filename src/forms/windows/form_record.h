// The parts of a dialog record that all kinds of forms read alike.
#pragma once

#include "base/records/archived_values.h"

namespace client {

// What a window does with sizes and focus.
enum FormBehaviour : uint8_t {
    kAtLeastContentSize = 0x1,
    kFreeSize = 0x2,
    kRestoresFocus = 0x8,
    kClickedIntoInput = 0x10, // set while the window is activated by a click on an element
};

enum FormFlag : uint32_t {
    kLargeToolbar = 0x1000,
    kStandardFrame = 0x2000,
    kWorkForm = 0x8000, // never shown
    kToolWindow = 0x2000000,
    kStartsMaximised = 0x8000000,
    kCentred = 0x10000000,
    kOpensAtCursor = 0x20000000,
    kPopupToolWindow = 0x40000000,
    kFrameless = 0x80000000,
};

// What an update says about the form itself.
enum FormUpdate : uint32_t {
    kModalUpdate = 0x1,
    kPlacementUpdate = 0x2,
    kCaptionUpdate = 0x4,
    kMenuUpdate = 0x8,
    kToolbarUpdate = 0x10,
    kDroppedTextUpdate = 0x20,
    kFocusUpdate = 0x40,
    kIconUpdate = 0x80,
    kFlagUpdate = 0x100,
    kWindowOperationUpdate = 0x200,
};

} // namespace client
