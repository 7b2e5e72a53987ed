// All kinds of elements on one page. Whoever writes a server looks here first.
#pragma once

#include "sample/commands.h"

#include <atomic>

namespace sample {

class Kinds
{
public:
    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);
    bool IsPageShown() const { return mbPageShown; } // the one of the web, which takes its time

private:
    std::atomic<bool> mbPageShown{false};
};

} // namespace sample
