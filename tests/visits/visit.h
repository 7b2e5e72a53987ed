// Random visits to a server, whose outcomes are compared with those of an earlier run:
//
//     const bool kToTheOffice = AddVisits<Office>("control", "Office", 20);
//
// The outcomes are in control/visits.txt.
//
// An application whose constructor takes a number can differ from visit to visit. Then a server that shows all that
// some folder can do, and changes it at random, tests that folder well: mixture.h is one.
//
// A failure names the step after which the server heard or the screen showed something else. If the server is known to
// tools/visits/visited.cpp, tools/before-and-now can show them beside those of an earlier state.
#pragma once

#include "tests/dice.h"
#include "tests/outcomes.h"

#include "platform/testing/stage.h"

#include "sample/server.h"

#include <gtest/gtest.h>

#include <string>

namespace visits {

// Returns the steps of a random user on a test's stage, each with a digest of the screen and what the server heard.
std::string Play(uint32_t seed, const sample::Commands& start, const sample::Server::Answer& answer);

// A test for each visit, so that they can run beside each other.
template <class Application> bool AddVisits(const char* folder, const char* name, uint32_t count)
{
    struct VisitTest : testing::Test
    {
        VisitTest(const char* folder, const char* name, uint32_t seed)
            : folder(folder)
            , name(name)
            , seed(seed)
        {
        }
        void TestBody() override
        {
            // Its letters are the same on all systems, and its date is that of each run: applications ask for it, too.
            const platform::TestStage stage(true);
            const TinySizes tiny(seed);
            Application application = [this] {
                if constexpr (std::is_constructible_v<Application, uint32_t>)
                    return Application(seed);
                else
                    return Application();
            }();
            const auto answer = [&](const sample::S_Event& event, sample::Commands& commands) {
                application.Answer(event, commands);
            };
            ExpectOutcome(folder + std::string("/visits.txt"), name + (' ' + std::to_string(seed)),
                          Play(seed, application.Start(), answer));
        }
        const char* const folder;
        const char* const name;
        const uint32_t seed;
    };
    for (uint32_t seed = 1; seed <= count; ++seed)
        testing::RegisterTest((std::string("VisitsTo") + name).c_str(), std::to_string(seed).c_str(), nullptr, nullptr,
                              __FILE__, __LINE__,
                              [folder, name, seed]() -> testing::Test* { return new VisitTest(folder, name, seed); });
    return true;
}

} // namespace visits
