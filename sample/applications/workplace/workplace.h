// Three processes of one application side by side: a desk that takes orders, a stock that counts slowly, and a clerk
// who asks a question now and then. The desk shows the other two in its own form, and calls the stock for what it has.
#pragma once

#include "sample/processes.h"
#include "sample/server.h"

#include <chrono>

namespace sample {

class Workplace
{
public:
    // Counting takes the stock that long.
    explicit Workplace(std::chrono::milliseconds counting = std::chrono::seconds(5))
        : mCounting(counting)
    {
    }

    Commands Start();
    void Answer(const S_Event& event, Commands& commands);

private:
    Commands StartStock() const;
    void AnswerStock(const S_Event& event, Commands& commands);
    Commands StartClerk() const;
    void AnswerClerk(const S_Event& event, Commands& commands);

    const std::chrono::milliseconds mCounting;
    int mLeft = 40; // crates in the stock; only the stock's server reads it
    int mLetters = 0;
    std::unique_ptr<Server> mStock;
    std::unique_ptr<Server> mClerk;
};

} // namespace sample
