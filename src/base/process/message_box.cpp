#include "base/process/message_box.h"

#include "platform/dialog/message_box.h"
#include "platform/system/threads.h"
#include "platform/window/input.h"
#include "platform/window/window.h"

#include <cstdio>
#include <mutex>

namespace client {

namespace {

std::mutex lock;
MessageHandler current;

// Returns the button that the Return key would press.
int32_t DefaultAnswer(UINT kind)
{
    switch (kind & MB_TYPEMASK) {
    case MB_ABORTRETRYIGNORE: return IDABORT;
    case MB_YESNOCANCEL:
    case MB_YESNO: return IDYES;
    case MB_RETRYCANCEL: return IDCANCEL; // otherwise the caller might retry for ever
    default: return IDOK;
    }
}

} // namespace

int32_t ShowMessage(HWND owner, const C_StringU& text, const C_StringU& caption, UINT kind)
{
    MessageHandler handler;
    {
        const std::scoped_lock guard(lock);
        handler = current;
    }
    if (handler)
        return handler(owner, text, caption, kind);
    C_StringA line;
    C_StringU::ToUtf8(caption.Concat(u": ").Concat(text), line);
    std::fprintf(stderr, "%s\n", line.GetText());
    return DefaultAnswer(kind);
}

int32_t ShowMessageBox(HWND owner, const C_StringU& text, const C_StringU& caption, UINT kind)
{
    // The box needs an owner: without one, a click on the window behind would hide it. Only a window of this thread can
    // be the owner; windows of other threads stay usable.
    const HWND active = GetActiveWindow();
    if (!owner && GetWindowThreadProcessId(active, nullptr) == GetCurrentThreadId())
        owner = active;
    // The user knows the application by the title of its window, and not the program that shows it.
    const std::u16string application = WindowText(GetAncestor(owner, GA_ROOT));
    const bool namesClient = caption.IsEmpty() || caption == u"Quarn.DeskFront";
    return MessageBox(owner, text.GetText(),
                      namesClient && !application.empty() ? application.c_str() : caption.GetText(), kind);
}

MessageHandler SetMessageHandler(MessageHandler handler)
{
    const std::scoped_lock guard(lock);
    return std::exchange(current, std::move(handler));
}

} // namespace client
