#include "tests/outcomes.h"

#include "tests/data.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <fstream>
#include <sstream>

namespace {

constexpr size_t kParts = 50; // of a digest: more would not say better where an outcome differs
constexpr uint64_t kStart = 14695981039346656037u;

void Add(uint64_t& digest, const void* bytes, size_t size)
{
    for (size_t i = 0; i < size; ++i)
        digest = (digest ^ static_cast<const unsigned char*>(bytes)[i]) * 1099511628211u;
}

std::string ToDigits(uint64_t digest, size_t count)
{
    digest = (digest ^ digest >> 32) * 0x9E3779B97F4A7C15u; // the last bytes have not reached the first digits yet
    std::string digits;
    for (; count > 0; --count, digest <<= 4)
        digits += "0123456789abcdef"[digest >> 60];
    return digits;
}

std::vector<std::string> SplitLines(const std::string& text)
{
    std::vector<std::string> lines;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);)
        lines.push_back(line);
    return lines;
}

} // namespace

// Each part of the digest stands for all lines up to there. So two digits are enough, and the first part that differs
// shows the place.
void ExpectOutcome(const std::string& file, const std::string& name, const std::string& outcome)
{
    if (const char* const folder = std::getenv("OUTCOMES"))
        std::ofstream(folder + ('/' + name) + ".txt", std::ios::binary) << outcome;
    const std::vector<std::string> lines = SplitLines(outcome);
    const size_t step = lines.size() / kParts + 1;
    std::string digits;
    uint64_t digest = kStart;
    for (size_t i = 0; i < lines.size(); ++i) {
        Add(digest, lines[i].c_str(), lines[i].size() + 1);
        if (i % step == step - 1 || i + 1 == lines.size())
            digits += ToDigits(digest, 2);
    }

    std::vector<std::string> recorded = SplitLines(ReadTestData(file));
    const std::string head = name + ": ";
    auto line = std::ranges::find_if(recorded, [&](const std::string& text) { return text.starts_with(head); });
    if (line != recorded.end() && line->substr(head.size()) == digits)
        return;
    if (std::getenv("RECORD")) {
        if (line == recorded.end())
            line = recorded.insert(line, "");
        *line = head + digits;
        std::string text;
        for (const std::string& one : recorded)
            text += one + '\n';
        WriteTestData(file, text);
        return;
    }
    const std::string was = line == recorded.end() ? "" : line->substr(head.size());
    const auto part = static_cast<size_t>(std::ranges::mismatch(digits, was).in1 - digits.begin()) / 2;
    std::string place;
    for (size_t i = part * step; i < std::min(lines.size(), (part + 1) * step); ++i)
        place += "\n    " + lines[i];
    ADD_FAILURE() << name << " has another outcome, from line " << part * step + 1 << " on:" << place
                  << "\nIf that is meant, RECORD=1 writes it to tests/" << file << '.';
}

std::string DigestOf(const void* bytes, size_t size)
{
    uint64_t digest = kStart;
    Add(digest, bytes, size);
    return ToDigits(digest, 8);
}
