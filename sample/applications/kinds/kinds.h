// All kinds of elements on one page, as an overview for authors of servers.
#pragma once

#include "sample/applications/kinds/cards.h"
#include "sample/commands.h"
#include "sample/elements/choices.h"

#include <atomic>

namespace sample {

class Kinds
{
public:
    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);
    bool IsPageShown() const { return mbPageShown; } // true when the web page on its card has loaded

private:
    RadioGroup mDrinks{kCoffee, kTea};
    std::atomic<bool> mbPageShown{false};
};

} // namespace sample
