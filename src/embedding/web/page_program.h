// The program that shows web pages, as the client speaks with it. Tests put one of their own in its place.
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
        std::function<void()> onEnd; // once, also when it could not be started
    };

    virtual ~I_PageProgram() = default; // ends it; then nobody is called any more
    virtual void Send(const pages::Message& message) = 0;
    // False when that takes too long.
    virtual bool WaitUntil(const std::function<bool()>& hasCome, std::chrono::milliseconds patience) = 0;
};

// On that display; without one, it only takes pictures.
using PageProgramStarter =
    std::function<std::unique_ptr<I_PageProgram>(const std::string& display, I_PageProgram::S_Listener listener)>;
std::unique_ptr<I_PageProgram> StartPageProgram(const std::string& display, I_PageProgram::S_Listener listener);
void SetPageProgramStarter(PageProgramStarter starter); // none: the usual one

std::string GetPageProgramPath();

} // namespace client
