/*
 * Plays a game in a forked child and collects what it tells through a pipe, so that the parent
 * outlives a crash or a hang. The child runs PlayInto and ends its story with a line that starts
 * with kFaultMark; PlayApart cuts that line off and makes it the fault. Shorten calls PlayApart
 * again and again with fewer steps and keeps those for which KindOf finds the same fault. PlayHere
 * plays without a child.
 */
#include "tests/control/game/match.h"

#include "tests/control/game/game.h"

#include <fcntl.h>
#include <iostream>
#include <numeric>
#include <poll.h>
#include <sstream>
#include <sys/wait.h>
#include <unistd.h>

namespace game {

namespace {

constexpr size_t kSteps = 60;
constexpr char kFaultMark = '!'; // the first character of the line with the fault

std::vector<uint32_t> MakeSteps(uint32_t seed, const std::vector<size_t>& chosen)
{
    // The numbers are drawn for all steps even when few are chosen, so a step keeps its number
    // when others are left out: {3, 7} gives all[3] and all[7].
    std::mt19937 random(seed);
    std::vector<uint32_t> all(kSteps);
    for (uint32_t& step : all)
        step = static_cast<uint32_t>(random());
    std::vector<uint32_t> steps;
    for (const size_t index : chosen)
        steps.push_back(all.at(index));
    return chosen.empty() ? all : steps;
}

[[noreturn]] void PlayInto(int pipe, const S_Cast& cast, uint32_t seed, const std::vector<size_t>& steps, bool quiet)
{
    if (quiet) {
        const int nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
        dup2(nowhere, STDOUT_FILENO);
        dup2(nowhere, STDERR_FILENO);
    }
    const auto tell = [pipe](const std::string& text) {
        const std::string line = text + '\n';
        [[maybe_unused]] const ssize_t written = write(pipe, line.data(), line.size());
    };
    std::string fault;
    {
        Game game(cast, seed, tell);
        fault = game.Play(MakeSteps(seed, steps));
    }
    tell(kFaultMark + fault);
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

// Two faults are of the same kind when they only differ in numbers and values.
std::string KindOf(const std::string& fault)
{
    // An opening quote is dropped and a closing one kept: the "abc" is at 12 becomes the " is at,
    // without the number.
    std::string kind;
    bool isValue = false;
    for (const char letter : fault) {
        isValue ^= letter == '"';
        if (!isValue && !std::isdigit(letter))
            kind += letter;
    }
    return kind;
}

} // namespace

S_Match PlayApart(const S_Cast& cast, uint32_t seed, const std::vector<size_t>& steps, bool quiet)
{
    int ends[2];
    if (pipe(ends) != 0)
        return {&cast, seed, steps, "there are no pipes", {}};
    const pid_t player = fork();
    if (player == 0) {
        close(ends[0]);
        PlayInto(ends[1], cast, seed, steps, quiet);
    }
    // Otherwise the parent would hold the pipe open itself, and ReadAll would wait for its whole
    // patience after the child has ended.
    close(ends[1]);
    S_Match match{&cast, seed, steps, "the client ends or stands still", ReadAll(ends[0])};
    close(ends[0]);
    kill(player, SIGKILL);
    waitpid(player, nullptr, 0);
    if (match.steps.empty()) {
        match.steps.resize(kSteps);
        std::iota(match.steps.begin(), match.steps.end(), 0);
    }
    const size_t end = match.story.rfind(std::string("\n") + kFaultMark);
    if (end != std::string::npos) {
        // For "a\n!b\n", end is 1: the fault is the one character at 3, "b", and the story keeps
        // "a\n".
        match.fault = match.story.substr(end + 2, match.story.size() - end - 3);
        match.story.resize(end + 1);
    }
    return match;
}

std::string PlayHere(const S_Cast& cast, uint32_t seed, const std::vector<size_t>& steps)
{
    Game game(cast, seed, [](const std::string& line) { std::cout << line << std::endl; });
    return game.Play(MakeSteps(seed, steps));
}

std::string Shorten(S_Match match)
{
    const std::string kind = KindOf(match.fault);
    // Leaves out blocks of half the steps, then ever smaller ones down to 1; from 60 steps: 30,
    // 15, 7, 3, 1. After a success the same position is tried again, since other steps have moved
    // there.
    for (size_t size = match.steps.size() / 2; size > 0; size /= 2) {
        for (size_t first = 0; first < match.steps.size() && match.steps.size() > 1;) {
            std::vector<size_t> fewer = match.steps;
            const auto begin = fewer.begin() + static_cast<std::ptrdiff_t>(first);
            fewer.erase(begin, begin + static_cast<std::ptrdiff_t>(std::min(size, fewer.size() - first)));
            // No steps would mean all of them to PlayApart, so an empty list is not played and
            // counts as a game without a fault.
            S_Match shorter = fewer.empty() ? S_Match() : PlayApart(*match.cast, match.seed, fewer, true);
            if (KindOf(shorter.fault) == kind)
                match = std::move(shorter);
            else
                first += size;
        }
    }
    std::ostringstream text;
    text << match.fault << "\nGAMES=" << match.seed;
    for (char separator = ':'; const size_t step : match.steps)
        text << std::exchange(separator, ',') << step;
    text << '\n' << match.story;
    return text.str();
}

} // namespace game
