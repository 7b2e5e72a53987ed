#include "control/popup_menu.h"

#include "forms/recorded_step.h"

#include "platform/window/input.h"

#include <utility>

namespace client {

void C_Fe__PopupContextMenu::Show(C_Buffer& record, int32_t protocol, HWND frame, Answer answer)
{
    ReadItems(record, protocol);
    mFrame = frame;
    mAnswer = std::move(answer);
    Open();
}

void C_Fe__PopupContextMenu::ShowTracked()
{
    POINT cursor;
    GetCursorPos(&cursor);
    UINT command = 0;
    if (TrackPopup(mFrame, cursor, &command))
        EndWith(command ? static_cast<int32_t>(command) - kFirstMenuCommand : kNoChoice);
}

void C_Fe__PopupContextMenu::EndWith(int32_t item)
{
    if (const Answer answer = std::exchange(mAnswer, nullptr))
        answer(item);
}

bool C_Fe__PopupContextMenu::Choose(const C_StringA& path)
{
    const C_Client__MenuItemV700* chosen = nullptr;
    const C_Client__MenuItemV700::List* items = &GetMenuItems();
    C_StringListA captions;
    captions.SplitA(path, "|");
    for (const C_StringA& caption : captions) {
        const C_StringU text = DecodeBase64TextU(caption);
        const auto found = std::ranges::find_if(*items, [&](const auto& item) { return item->caption == text; });
        if (found == items->end())
            return false;
        chosen = found->get();
        items = &chosen->subItems;
    }
    const int32_t item = chosen ? chosen->GetId() - kFirstMenuCommand : kNoChoice;
    EndWith(item);
    platform::EndMenu();
    return true;
}

} // namespace client
