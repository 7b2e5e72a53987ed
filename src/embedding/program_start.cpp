#include "embedding/program_start.h"

#include "platform/system/errors.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

namespace client {

namespace {

struct S_Wish
{
    std::u16string command;
    bool waits = true;
    WORD show = SW_SHOW;
};

S_Wish ReadMarks(const C_StringU& command)
{
    S_Wish wish{std::u16string(command.GetView())};
    for (; !wish.command.empty(); wish.command.pop_back()) {
        const char16_t last = wish.command.back();
        if (last == u'$') {
            wish.show = SW_HIDE;
        } else if (last == u'&') {
            wish.waits = false;
            if (wish.show == SW_SHOW)
                wish.show = SW_MINIMIZE;
        } else if (last != u' ') {
            break;
        }
    }
    return wish;
}

// Fills in variables such as %HOME%, word by word: a folder with a blank in its name stays in one argument. The path
// behind it is the real one, since the program knows no other names of the user's folders.
std::u16string FillInVariables(const std::u16string& command)
{
    std::u16string line;
    for (const std::u16string& word : CommandLineArguments(command)) {
        const std::u16string full = ExpandEnvironmentStrings(word);
        const bool isPath = full != word && full.starts_with(u'/');
        line += QuoteArgument(isPath ? WideFromUtf8(MapPath(full)) : full) + u' ';
    }
    return line;
}

// False when the thread has to end. The quit message is posted again for the thread's own message loop.
bool HandleMessages()
{
    MSG message;
    while (PeekMessage(&message, 0, 0, 0, PM_REMOVE)) {
        if (message.message == WM_QUIT) {
            PostQuitMessage(static_cast<int>(message.wParam));
            return false;
        }
        TranslateMessage(&message);
        DispatchMessage(&message);
    }
    return true;
}

} // namespace

ProgramResult StartProcessAndWait(const C_StringU& command, C_StringU& error, DWORD* processId)
{
    constexpr DWORD kSlice = 16; // in ms
    const S_Wish wish = ReadMarks(command);
    const STARTUPINFO startup{.dwFlags = STARTF_USESHOWWINDOW, .wShowWindow = wish.show};
    PROCESS_INFORMATION process;
    if (!CreateProcess(nullptr, FillInVariables(wish.command).c_str(), nullptr, nullptr, FALSE, 0, nullptr, nullptr,
                       &startup, &process)) {
        error.Format(u"WinExec failed: %ld", GetLastError());
        return kNotStarted;
    }
    ProgramResult result = kStarted;
    if (!wish.waits && processId)
        *processId = process.dwProcessId;
    while (wish.waits && WaitForSingleObject(process.hProcess, kSlice) == WAIT_TIMEOUT) {
        if (!HandleMessages()) {
            result = kClientEnds;
            break;
        }
    }
    CloseHandle(process.hProcess);
    return result;
}

} // namespace client
