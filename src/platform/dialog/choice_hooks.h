// Internal: the hooks that may answer a question in place of the user.
#pragma once

#include "platform/dialog/choices.h"

namespace platform {

ChoiceHooks& CurrentChoiceHooks();

// Asks the hook for an answer. When there is none, `runDialog` asks the user. Returns true for OK.
template <class Question, class Dialog>
bool AnswerQuestion(const std::function<Choice(Question&)>& hook, Question& question, Dialog runDialog)
{
    const Choice answer = hook ? hook(question) : Choice::Ask;
    return answer == Choice::Ask ? runDialog() : answer == Choice::Accept;
}

// The procedure of a dialog that belongs to an object. It passes messages on to the object, whose address is in the
// window's user data.
template <class Owner> LRESULT ForwardToOwner(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_INITDIALOG)
        SetWindowLong(window, GWL_USERDATA, lParam);
    auto* owner = reinterpret_cast<Owner*>(GetWindowLong(window, GWL_USERDATA));
    return owner ? owner->OnMessage(window, message, wParam, lParam) : 0;
}

} // namespace platform
