// Recordings that were damaged, or changed by hand, are replayed under the sanitizers.

#include "tests/testlink/random_visit.h"

#include "base/packing/zip_writer.h"
#include "sample/applications/order_desk/order_desk.h"
#include "sample/applications/planner/planner.h"

#include <gtest/gtest.h>

using namespace client;
using namespace sample;
using namespace random_visit;

namespace damage_test {

// Cuts the text, or changes one of its numbers or names, between `from` and `to`.
void Spoil(std::string& text, size_t from, size_t to, game::Dice& dice)
{
    constexpr const char* kSeparators = ";~#/,^|*\"<> \r\n";
    constexpr const char* kWrong[] = {"", "-1", "0", "1", "7", "2147483647", "-2147483648", "99999999999", "x"};
    if (from >= to)
        return;
    // From a random place the search goes back to the separator before it and on to the next one.
    // In "ab;cd;ef" a place on the "d" gives start 3 and length 2. Without a separator before it,
    // npos + 1 wraps to 0, the start of the text. The item can begin before `from`.
    const auto findItem = [&](size_t& start) {
        start = text.find_last_of(kSeparators, from + static_cast<size_t>(dice.UpTo(to - from))) + 1;
        return std::min(text.find_first_of(kSeparators, start), text.size()) - start;
    };
    size_t item = 0, other = 0;
    const size_t length = findItem(item), otherLength = findItem(other);
    // Of the five equally named outcomes, 3 and 4 both put in a wrong value. The start is at most
    // the size of the text, so none of the calls throws, and erase stops at the end if no
    // separator follows.
    switch (dice.UpTo(5)) {
    case 0: text.resize(item); break;
    case 1: text.erase(item, length + 1); break;
    case 2: text.replace(item, length, text.substr(other, otherLength)); break;
    default: text.replace(item, length, dice.Pick(kWrong)); break;
    }
}

C_StringU SpoilPackage(const C_StringU& package, game::Dice& dice)
{
    // Names that are listed more than once are picked more often. The empty one stands for the
    // whole text.
    constexpr const char* kParts[] = {"EVTID", "EVTID", "EVTID", "SBCCONTENT", "CONTENT", "QTDGUID", "QTDPRIVDATA", ""};
    int32_t version;
    std::string text(DecodeStepPackageText(package.ToStringA(), version).ToStringA().GetView());
    const char* const part = dice.Pick(kParts);
    const size_t name = text.find(std::string("\"") + part);
    // The content of a part begins after the empty line that ends its headers, hence the 4 for two
    // line ends. A start of 0 means that no part was chosen or found, and then the damage can be
    // anywhere instead of in one line.
    const size_t start = *part && name != text.npos ? text.find("\r\n\r\n", name) + 4 : 0;
    Spoil(text, start, start ? text.find("\r\n", start) : text.size(), dice);
    // Whatever version the package had, it is packed again with the head of version 2, so that the
    // damage lies in the content and not in the wrapping.
    C_StringA spoilt = "Version 2\r\n1\r\n0\r\n\r\n\r\n";
    Base64Encode(static_cast<int32_t>(text.size()), text.data(), spoilt);
    return spoilt.ToStringU();
}

C_StringU SpoilSession(const C_StringU& session, game::Dice& dice)
{
    constexpr const char* kAttributes[] = {" H=\"", " U=\"", " SO=\"", " T=\"", "PVersion=\"", "<"};
    std::string text = Unpack(session);
    // The search starts at a random place, or only the first of several equal attributes would
    // ever be hit. If none follows, the session is packed again without damage.
    const size_t start = text.find(dice.Pick(kAttributes), static_cast<size_t>(dice.UpTo(text.size())));
    if (start != text.npos)
        Spoil(text, start + 2, text.find('\n', start), dice);
    C_StringA archive, packed;
    const std::u16string wide = platform::WideFromUtf8(text);
    // The text is packed as UTF-16, so its size in bytes is twice the number of units.
    CreateZipFromBuffer(archive, "a.utx", wide.data(), static_cast<int32_t>(wide.size() * 2));
    Base64Encode(archive.GetByteLength(), archive.GetDataBytes(), packed);
    return packed.ToStringU();
}

// A damaged recording may end its replay, with a reason, but not the client.
template <class Application> void ReplayDamaged(uint32_t seed)
{
    const S_Visit recorded =
        Run<Application>({u"QTD2IEP_ACTION", u"RECORD", {}}, [seed] { return Visitor(seed).Visit(); });
    // Without a recorded step there is nothing to damage, and no step could be picked below.
    if (!recorded.told || recorded.told->lists[2].IsEmpty())
        return;
    game::Dice dice(seed);
    for (int damage = 0; damage < 5; ++damage) {
        // Each round starts from a fresh copy, so damages do not add up and a failure belongs to
        // the one step that the trace names.
        StepLists steps = recorded.told->lists;
        const int32_t step = dice.UpTo(steps[2].GetCount());
        // One time in four the session of the step is damaged, otherwise its package. The same
        // index is used for both lists.
        if (dice.OneIn(4))
            steps[0][step] = SpoilSession(steps[0][step], dice);
        else
            steps[2][step] = SpoilPackage(steps[2][step], dice);
        SCOPED_TRACE("VISITS=" + std::to_string(seed) + ", step " + std::to_string(step) + '\n' +
                     ListEvents(steps[2][step]));
        const S_Visit replayed = Run<Application>({u"QTD2IEP_REPLAY", u"", WithStart(steps, u"-start=visit")});
        ASSERT_TRUE(replayed.told);
        // Both outcomes are fine, but they have to agree: a failed replay must give a reason, and
        // a successful one must not.
        EXPECT_EQ(replayed.told->value == u"IEP2QTD_ReplayStepFailed", !replayed.told->lists[1].IsEmpty());
    }
}

TEST(DamagedRecordings, DoNotCrashTheClient)
{
    ForEachSeed("1", [](uint32_t seed) {
        ReplayDamaged<OrderDesk>(seed);
        ReplayDamaged<Planner>(seed);
    });
}

} // namespace damage_test
