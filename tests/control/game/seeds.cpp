#include "tests/control/game/seeds.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <fcntl.h>
#include <iostream>
#include <numeric>
#include <poll.h>
#include <random>
#include <sstream>
#include <sys/wait.h>
#include <unistd.h>

namespace game {

namespace {

using Chosen = std::vector<size_t>; // the places of the steps that are played; empty: all
using Play = std::function<std::string(const Chosen& chosen, const Teller& tell)>;

struct S_Match
{
    std::string fault; // empty: there was none
    std::string story;
};
constexpr char kFaultMark = '!'; // the first character of the line with the fault

Steps MakeSteps(uint32_t seed, size_t count, const Chosen& chosen)
{
    std::mt19937 random(seed);
    Steps all(count), some;
    for (uint32_t& step : all)
        step = static_cast<uint32_t>(random());
    for (const size_t place : chosen)
        some.push_back(all.at(place));
    return chosen.empty() ? all : some;
}

void BeQuiet()
{
    const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
    dup2(nowhere, STDOUT_FILENO);
    dup2(nowhere, STDERR_FILENO);
}

[[noreturn]] void PlayInto(int pipe, const Play& play, const Chosen& chosen, bool isQuiet)
{
    if (isQuiet)
        BeQuiet();
    const auto tell = [pipe](const std::string& text) {
        const std::string line = text + '\n';
        [[maybe_unused]] const ssize_t written = write(pipe, line.data(), line.size());
    };
    const std::string fault = play(chosen, tell);
    tell(kFaultMark + (fault.empty() && testing::Test::HasFailure() ? "a check of the stage failed" : fault));
    std::fflush(stdout);
    _exit(0);
}

// Reads until the other side closes the pipe, or sends nothing for too long.
std::string ReadAll(int pipe)
{
    constexpr int kPatience = 40'000;
    std::string text;
    char part[4096];
    pollfd waiting{pipe, POLLIN, 0};
    while (poll(&waiting, 1, kPatience) > 0) {
        const ssize_t count = read(pipe, part, sizeof part);
        if (count <= 0)
            break;
        text.append(part, static_cast<size_t>(count));
    }
    return text;
}

S_Match PlayApart(const Play& play, const Chosen& chosen = {}, bool isQuiet = false)
{
    int ends[2];
    if (pipe(ends) != 0)
        return {"there are no pipes", {}};
    const pid_t player = fork();
    if (player == 0) {
        close(ends[0]);
        PlayInto(ends[1], play, chosen, isQuiet);
    }
    close(ends[1]);
    S_Match match{"the client ends or stands still", '\n' + ReadAll(ends[0])};
    close(ends[0]);
    kill(player, SIGKILL);
    waitpid(player, nullptr, 0);
    const size_t end = match.story.rfind(std::string("\n") + kFaultMark);
    if (end != std::string::npos) {
        match.fault = match.story.substr(end + 2, match.story.size() - end - 3);
        match.story.resize(end + 1);
    }
    return match;
}

// Plays the games one after the other in one process, since a new one takes longer than most games. Returns the first
// that goes wrong, or the one after the last.
uint32_t FindSuspect(const std::function<Play(uint32_t seed)>& playSeed, uint32_t first, uint32_t last)
{
    constexpr char kPlayed = '.';
    int ends[2];
    if (pipe(ends) != 0)
        return first;
    const pid_t player = fork();
    if (player == 0) {
        close(ends[0]);
        BeQuiet();
        for (uint32_t seed = first; seed <= last; ++seed) {
            const auto tell = [&](const std::string&) { return write(ends[1], " ", 1); }; // it doesn't stand still
            if (!playSeed(seed)({}, tell).empty() || testing::Test::HasFailure() || write(ends[1], &kPlayed, 1) != 1)
                break;
        }
        _exit(0);
    }
    close(ends[1]);
    const auto played = std::ranges::count(ReadAll(ends[0]), kPlayed);
    close(ends[0]);
    kill(player, SIGKILL);
    waitpid(player, nullptr, 0);
    return first + static_cast<uint32_t>(played);
}

// Two faults are of the same kind when they only differ in numbers and values.
std::string KindOf(const std::string& fault)
{
    std::string kind;
    bool isValue = false;
    for (const char letter : fault) {
        isValue ^= letter == '"';
        if (!isValue && !std::isdigit(letter))
            kind += letter;
    }
    return kind;
}

// Finds the shortest story with the same fault. Returns it, and which steps it has.
std::string Shorten(const Play& play, S_Match match, size_t steps)
{
    Chosen chosen(steps);
    std::iota(chosen.begin(), chosen.end(), 0);
    const std::string kind = KindOf(match.fault);
    for (size_t size = chosen.size() / 2; size > 0; size /= 2) {
        for (size_t first = 0; first < chosen.size() && chosen.size() > size;) {
            Chosen fewer = chosen;
            const auto begin = fewer.begin() + static_cast<std::ptrdiff_t>(first);
            fewer.erase(begin, begin + static_cast<std::ptrdiff_t>(std::min(size, fewer.size() - first)));
            S_Match shorter = PlayApart(play, fewer, true);
            if (KindOf(shorter.fault) == kind) {
                match = std::move(shorter);
                chosen = std::move(fewer);
            } else {
                first += size;
            }
        }
    }
    std::ostringstream text;
    for (char separator = ':'; const size_t step : chosen)
        text << std::exchange(separator, ',') << step;
    text << '\n' << match.fault << match.story;
    return text.str();
}

} // namespace

void PlaySeeds(const char* variable, const char* usual, size_t steps,
               const std::function<std::string(uint32_t seed, const Steps& steps, const Teller& tell)>& play)
{
    const char* const wanted = std::getenv(variable);
    std::istringstream text(wanted ? wanted : usual);
    uint32_t first = 1, last = 0;
    char separator = 0;
    text >> first >> separator;
    const auto playSeed = [&](uint32_t seed) -> Play {
        return [&play, steps, seed](const Chosen& chosen, const Teller& tell) {
            return play(seed, MakeSteps(seed, steps, chosen), tell);
        };
    };
    if (separator != '-') {
        Chosen chosen;
        for (size_t step = 0; text >> step; text >> separator)
            chosen.push_back(step);
        EXPECT_EQ(playSeed(first)(chosen, [](const std::string& line) { std::cout << line << std::endl; }), "");
        return;
    }
    text >> last;
    // Reported at the end, since a failure here would be inherited by the processes of the next games.
    int faulty = 0;
    for (uint32_t seed = first; (seed = FindSuspect(playSeed, seed, last)) <= last; ++seed) {
        if (const S_Match match = PlayApart(playSeed(seed)); !match.fault.empty()) {
            std::cout << variable << '=' << seed << Shorten(playSeed(seed), match, steps) << std::endl;
            ++faulty;
        } else {
            std::cout << variable << '=' << seed << " only goes wrong after the games before it" << std::endl;
        }
    }
    EXPECT_EQ(faulty, 0) << "of " << last - first + 1 << " games";
}

} // namespace game
