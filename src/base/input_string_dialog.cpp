/*
 * Passes the question to a replaceable window function and keeps its answer only on success.
 */
#include "base/input_string_dialog.h"

#include <utility>

namespace client {

namespace {

InputStringWindow& Window()
{
    // Created at first use, so start-up order does not matter.
    static InputStringWindow window;
    return window;
}

} // namespace

InputStringWindow SetInputStringWindow(InputStringWindow window)
{
    return std::exchange(Window(), std::move(window));
}

int32_t C_InputStringDlg::DoModal(HWND owner)
{
    C_StringU answer = mText;
    if (!Window() || !Window()(owner, *this, answer))
        return kCancel;
    mText = answer;
    return kOk;
}

} // namespace client
