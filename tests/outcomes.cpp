/*
 * Compares the text that a test produces with short digits recorded in a test data file, and keeps
 * whole texts under the build folder so that a difference can be shown line by line. ExpectOutcome
 * turns the text into digits and looks for those expected: in the data file if the libraries
 * match, otherwise in the first line of the kept file. Equal digits pass and keep the text. With
 * RECORD set, new digits replace the expected ones; without it, a difference fails the test and
 * the new text goes into a second file beside the kept one.
 */
#include "tests/outcomes.h"

#include "tests/data.h"
#include "tests/packages.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>
#include <vector>

namespace {

constexpr size_t kParts = 50; // of a digest: more would not say better where an outcome differs
constexpr uint64_t kStart = 14695981039346656037u;

// Texts are as wide and lists of fonts as long on every machine.
[[maybe_unused]] const int kFontsAreChosen = setenv("FONTCONFIG_FILE", (TestFolder() + "/fonts.conf").c_str(), 1);

void Add(uint64_t& digest, const void* bytes, size_t size)
{
    for (size_t i = 0; i < size; ++i)
        digest = (digest ^ static_cast<const unsigned char*>(bytes)[i]) * 1099511628211u;
}

// Takes the digest by value, so DigitsOf can go on adding to its own after each part.
std::string ToDigits(uint64_t digest, size_t count)
{
    digest = (digest ^ digest >> 32) * 0x9E3779B97F4A7C15u; // the last bytes have not reached the first digits yet
    std::string digits;
    // The top four bits give a digit, then the next four move up: a digest that begins with a7
    // gives "a7" for a count of 2.
    for (; count > 0; --count, digest <<= 4)
        digits += "0123456789abcdef"[digest >> 60];
    return digits;
}

// A line break at the very end adds no line: "a\nb" and "a\nb\n" both give two lines, and an empty
// text gives none.
std::vector<std::string> SplitLines(const std::string& text)
{
    std::vector<std::string> lines;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);)
        lines.push_back(line);
    return lines;
}

// Each part of the digest stands for all lines up to there. So two digits are enough, and the first part that differs
// shows the place.
std::string DigitsOf(const std::vector<std::string>& lines)
{
    // Adding 1 keeps the step above zero and the parts at no more than kParts: 49 lines have a
    // step of 1 and 49 parts, 120 lines a step of 3 and 40 parts.
    const size_t step = lines.size() / kParts + 1;
    std::string digits;
    uint64_t digest = kStart;
    for (size_t i = 0; i < lines.size(); ++i) {
        // The size includes the zero at the end, so that moving a letter from one line to the next
        // changes the digest.
        Add(digest, lines[i].c_str(), lines[i].size() + 1);
        if (i % step == step - 1 || i + 1 == lines.size())
            digits += ToDigits(digest, 2);
    }
    return digits;
}

// Some libraries draw, read or answer differently in each version, though nobody has changed the client. Returns a name
// for those that matter to an outcome, or nothing if they are those of libraries.txt.
std::string OtherLibraries(const std::string& outcome)
{
    static const std::vector<std::string> lines = SplitLines(ReadTestData("libraries.txt"));
    static std::map<std::string, std::string> installed;
    std::string others;
    for (const std::string& line : lines) {
        std::istringstream words(line);
        std::string outcomes, package, version;
        words >> outcomes >> package >> version;
        // The first word is the beginning of a file and test name, so one line can cover a whole
        // file of outcomes.
        if (!outcome.starts_with(outcomes))
            continue;
        // Emplace leaves a known package as it is, so each one is looked up once per run of the
        // program.
        const auto [known, isNew] = installed.emplace(package, "");
        if (isNew)
            known->second = InstalledVersion(package);
        // A version in the list may be just a beginning: "1.2" accepts an installed "1.2.5".
        if (!known->second.starts_with(version))
            others += package + ' ' + known->second + '\n';
    }
    return others.empty() ? "" : DigestOf(others.data(), others.size());
}

// The whole outcomes, each below a line with its digits.
std::string KeptFile(const std::string& file, std::string name, const std::string& libraries)
{
    // A slash in the name would otherwise become a folder of its own.
    std::ranges::replace(name, '/', '_');
    const std::filesystem::path project = std::filesystem::path(TestFolder()).parent_path();
    return project / "build/outcomes" / libraries / file.substr(0, file.rfind('.')) / name;
}

std::string FirstLine(const std::string& path)
{
    std::string line;
    std::ifstream file(path);
    std::getline(file, line);
    return line;
}

void Keep(const std::string& path, const std::string& digits, const std::string& outcome)
{
    if (FirstLine(path) == digits)
        return;
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    std::ofstream(path, std::ios::binary) << digits << '\n' << outcome;
}

// Returns nothing if the file is missing or its lines do not give the expected digits; the caller
// then shows only the place.
std::vector<std::string> ReadKept(const std::string& path, const std::string& digits)
{
    std::ifstream file(path, std::ios::binary);
    std::string known;
    std::getline(file, known);
    std::vector<std::string> lines = SplitLines({std::istreambuf_iterator<char>(file), {}});
    return DigitsOf(lines) == digits ? lines : std::vector<std::string>(); // an older one, or not written to its end
}

// A line can have thousands of letters, of which those around the difference matter.
std::string Around(const std::string& line, size_t place)
{
    constexpr size_t kBefore = 150, kShown = 400;
    const size_t from = place > kBefore ? place - kBefore : 0;
    return (from ? "..." : "") + line.substr(from, kShown) + (line.size() > from + kShown ? "..." : "");
}

std::string ShowDifference(const std::vector<std::string>& was, const std::vector<std::string>& is)
{
    // The comparison stops at the end of the shorter list, so either side may have no line there.
    const auto at = static_cast<size_t>(std::ranges::mismatch(was, is).in1 - was.begin());
    const std::string before = at < was.size() ? was[at] : "(the end)", now = at < is.size() ? is[at] : "(the end)";
    const auto place = static_cast<size_t>(std::ranges::mismatch(before, now).in1 - before.begin());
    return " has another outcome in line " + std::to_string(at + 1) + ".\n  Expected: " + Around(before, place) +
           "\n  Now:      " + Around(now, place);
}

std::string ShowPlace(const std::vector<std::string>& lines, const std::string& was, const std::string& digits)
{
    const auto part = static_cast<size_t>(std::ranges::mismatch(digits, was).in1 - digits.begin()) / 2;
    const size_t step = lines.size() / kParts + 1;
    std::string place = " has another outcome, from line " + std::to_string(part * step + 1) + " on:";
    for (size_t i = part * step; i < std::min(lines.size(), (part + 1) * step); ++i)
        place += "\n    " + Around(lines[i], 0);
    return place + "\nIt says what was expected if this test has passed here before: try it once without your change.";
}

} // namespace

void ExpectOutcome(const std::string& file, const std::string& name, const std::string& outcome)
{
    const std::vector<std::string> lines = SplitLines(outcome);
    const std::string libraries = OtherLibraries(file + '/' + name);
    const std::string digits = DigitsOf(lines), kept = KeptFile(file, name, libraries);
    std::vector<std::string> recorded = SplitLines(ReadTestData(file));
    // The colon keeps a name from matching a longer one that begins with it.
    const std::string head = name + ": ";
    auto line = std::ranges::find_if(recorded, [&](const std::string& text) { return text.starts_with(head); });
    const bool isRecordedHere = libraries.empty();
    const std::string was = !isRecordedHere ? FirstLine(kept) : line != recorded.end() ? line->substr(head.size()) : "";
    // With other libraries nothing in the data file applies, so the first run has nothing to
    // compare with: it passes and its text becomes the expected one.
    if (was == digits || (!isRecordedHere && (was.empty() || std::getenv("RECORD")))) {
        Keep(kept, digits, outcome);
        return;
    }
    if (std::getenv("RECORD")) {
        // Inserting makes the old iterator invalid, so the one returned is used for the new line
        // at the end.
        if (line == recorded.end())
            line = recorded.insert(line, "");
        *line = head + digits;
        std::string text;
        for (const std::string& one : recorded)
            text += one + '\n';
        WriteTestData(file, text);
        Keep(kept, digits, outcome);
        return;
    }
    const std::vector<std::string> expected = ReadKept(kept, was);
    // The other name leaves the expected text in place, so that both can be compared until the new
    // one is recorded.
    Keep(kept + ".now", digits, outcome);
    ADD_FAILURE() << name
                  << (expected.empty() ? ShowPlace(lines, was, digits)
                                       : ShowDifference(expected, lines) + "\nAll of it: diff -a '" + kept + "'{,.now}")
                  << "\nIf that is meant, RECORD=1 writes it to tests/" << file << '.';
}

// Digests the bytes as a whole instead of line by line, so the eight digits tell whether something
// differs but not where.
std::string DigestOf(const void* bytes, size_t size)
{
    uint64_t digest = kStart;
    Add(digest, bytes, size);
    return ToDigits(digest, 8);
}
