#include "embedding/event_data.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(HostedEvents, AreSentWithTheirArguments)
{
    struct Argument : C_AXValueBin
    {
        Argument(std::string& target, char letter)
            : gone(target)
            , mark(letter)
        {
        }
        ~Argument() override { gone += mark; }
        std::string& gone;
        char mark;
    };
    std::string gone;
    auto event = std::make_unique<S_DispEventData>();
    for (const char mark : {'a', 'b', 'c'})
        event->arguments.Add(new Argument(gone, mark));
    std::unique_ptr<S_EventData>(std::move(event)).reset();
    EXPECT_EQ(gone, "cba");
}

} // namespace
} // namespace client
