// The client's interface to the helper program that shows web pages. Tests replace it.
#pragma once

#include "embedding/web/page_message.h"

#include <chrono>
#include <functional>
#include <memory>

namespace client {

class I_PageProgram
{
public:
    struct S_Listener // called on any thread
    {
        std::function<void(pages::Message message)> onMessage;
        std::function<void()> onEnd; // called once, even when the program could not be started
    };

    virtual ~I_PageProgram() = default; // ends the program; no callbacks come afterwards
    virtual void Send(const pages::Message& message) = 0;
    // Waits until `hasCome` returns true; false when that takes longer than `patience`.
    virtual bool WaitUntil(const std::function<bool()>& hasCome, std::chrono::milliseconds patience) = 0;
};

// Starts the program on that display. Without a display it only draws pictures.
using PageProgramStarter =
    std::function<std::unique_ptr<I_PageProgram>(const std::string& display, I_PageProgram::S_Listener listener)>;
std::unique_ptr<I_PageProgram> StartPageProgram(const std::string& display, I_PageProgram::S_Listener listener);
void SetPageProgramStarter(PageProgramStarter starter); // null: the real program

std::string GetPageProgramPath();

} // namespace client
