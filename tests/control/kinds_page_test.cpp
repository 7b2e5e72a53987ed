// The sample page with all kinds of elements, which is the overview for authors of servers.

#include "tests/client_run.h"

#include "sample/applications/kinds/cards.h"
#include "sample/applications/kinds/kinds.h"
#include "widgets/radio_button.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <set>
#include <sstream>

using namespace client;

namespace kinds_page_test {

// The sources are beside the build folder.
const std::filesystem::path kLibrary =
    std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../../../sample";

// A file that can't be opened gives an empty text and no error. The test then notices it only by
// the names that are missing.
std::string ReadSource(const std::string& name)
{
    std::ifstream file(kLibrary / name);
    return {std::istreambuf_iterator<char>(file), {}};
}

// All names in the source text.
std::set<std::string> GetNames(std::string source)
{
    // Whatever can't be part of a name becomes a space, so "kClicks{0x4};" gives "kClicks" and
    // "0x4". The letter is taken as unsigned char because std::isalnum is undefined for negative
    // values.
    std::ranges::replace_if(
        source, [](unsigned char letter) { return !std::isalnum(letter) && letter != '_'; }, ' ');
    std::istringstream words(source);
    return {std::istream_iterator<std::string>(words), {}};
}

// Compares the cards with the headers of the library in both directions: an option must occur in a
// header of its card, and the set of headers named by the cards must equal the set in the elements
// folder. A new header without a card fails here, as does a card for a removed one.
TEST(KindsPage, HasEveryKindWithOptionsThatThereAre)
{
    std::set<std::string> onPage, there;
    for (const sample::S_Card& card : sample::GetCards()) {
        // These three are searched for every card, so an option that comes from a shared base is
        // found too.
        std::string source = ReadSource("element.h") + ReadSource("elements/field.h") + ReadSource("elements/table.h");
        for (const std::string& file : GetNames(card.files)) {
            onPage.insert(file);
            source += ReadSource("elements/" + file + ".h");
        }
        const std::string options = card.options;
        const std::set<std::string> names = GetNames(source);
        // Only the part before the first semicolon is checked. Without one, find returns npos and
        // substr keeps the whole text.
        for (const std::string& option : GetNames(options.substr(0, options.find(';'))))
            EXPECT_TRUE(names.contains(option)) << card.name << ": " << option;
    }
    for (const auto& entry : std::filesystem::directory_iterator(kLibrary / "elements"))
        // field.h is the common base of several kinds.
        if (const std::string name = entry.path().stem(); name != "field")
            there.insert(name);
    EXPECT_EQ(onPage, there);
}

TEST(KindsPage, ShowsThemAll)
{
    const TestStage stage;
    // The server's callback refers to this object, so it must be declared before the server and
    // outlive it.
    sample::Kinds kinds;
    const sample::Server server(kinds.Start(),
                                [&kinds](const auto& event, auto& commands) { kinds.Answer(event, commands); });
    ClientRun run(server, 1000, 700);
    ASSERT_TRUE(run.HasStarted());
    // The ids follow from the order of the cards: each card takes the next kIds ids, and its
    // element is kOffset behind the start. The loop must go through GetCards in that order.
    int32_t panel = sample::S_Spot::kFirstPanel;
    for (const sample::S_Card& card : sample::GetCards()) {
        const C_Client__Element* element = run.Controller().FindElement(panel + sample::S_Spot::kOffset);
        ASSERT_TRUE(element) << card.name;
        EXPECT_TRUE(element->GetHwnd()) << card.name;
        panel += sample::S_Spot::kIds;
    }
    // One click shows both that the page reacts and that the two buttons exclude each other.
    Screen().Click("Tea");
    EXPECT_TRUE(run.Find<C_Feme_RadioButton>(sample::kTea).IsChecked());
    EXPECT_FALSE(run.Find<C_Feme_RadioButton>(sample::kCoffee).IsChecked());
}

} // namespace kinds_page_test
