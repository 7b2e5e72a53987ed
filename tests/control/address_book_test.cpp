// The user works with the address book.

#include "tests/client_run.h"

#include "sample/applications/address_book/address_book.h"

#include "table_elements/table.h"

#include "platform/testing/answers.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

using namespace client;

namespace address_book_test {

// Drives the address book through a client on a test screen and checks what a user sees, exports
// and deletes. The server passes the user's events to mBook, which answers with commands for the
// client. Members are built in the order of their declaration, before the constructor body points
// HOME to a fresh folder: the former HOME is read in time, and mBook exists before mServer calls
// it. They go in reverse order, so the client ends first and mBook outlives the server.
class AddressBookTest : public ::testing::Test
{
protected:
    AddressBookTest()
    {
        // mkdtemp writes the final name over the X's, so this must be an array that can be
        // changed.
        char name[] = "/tmp/people-XXXXXX";
        mHome = mkdtemp(name);
        std::filesystem::create_directory(mHome / "Documents");
        setenv("HOME", mHome.c_str(), 1);
    }
    ~AddressBookTest() override
    {
        setenv("HOME", mFormerHome.c_str(), 1);
        std::filesystem::remove_all(mHome);
    }
    std::string ReadFile(const char* name)
    {
        // A missing file gives an empty text, on which substr(3) in the export test throws.
        std::ifstream file(mHome / "Documents" / name);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    const std::string mFormerHome = std::getenv("HOME");
    std::filesystem::path mHome;
    TestStage mStage;
    sample::AddressBook mBook;
    sample::Server mServer{mBook.Start(), [this](const auto& event, auto& commands) { mBook.Answer(event, commands); }};
    ClientRun mRun{mServer, 880, 560};
};

TEST_F(AddressBookTest, FindsChangesAndExportsPeople)
{
    ASSERT_TRUE(Screen().Find(u"5000 people"));
    // "mul" has to find Müller and "krak" Kraków, so beginnings of words count, without regard to
    // case or accents.
    Screen().Click(POINT{100, 48}).Type(u"mul krak").Wait(1000);
    EXPECT_TRUE(Screen().Find(u"34 people")) << "Müller in Kraków";
    // All words must match the same person: with "paul" nobody is left, without it one person.
    Screen().Key('A', {VK_CONTROL}).Type(u"berlin 100037 jonas paul").Wait(1000);
    EXPECT_TRUE(Screen().Find(u"0 people"));
    Screen().Click(POINT{100, 48}).Key('A', {VK_CONTROL}).Type(u"berlin 100037 jonas").Wait(1000);
    ASSERT_TRUE(Screen().Find(u"1 person"));

    // A value is taken over when the user leaves the field.
    Screen().Click(POINT{700, 185}).Key('A', {VK_CONTROL}).Type(u"Weber; \"Jo\"").Key(VK_TAB);
    // An entry of a list is taken over in the same way.
    Screen().Click(POINT{640, 324}).Key('F').Key(VK_RETURN);
    // The first round finds no file and reports the export; the second meets the file of the first
    // and gets the question instead.
    for (const char16_t* const expected :
         {u"The file has 1 person.", u"people.csv already exists.\nDo you want to replace it?"}) {
        // The key is arranged before the click, because it has to arrive while the menu is open.
        Screen().Later([] { Screen().Key('E'); }).Click(POINT{20, 10}); // the menu "File"
        Screen().Click("Save");
        EXPECT_TRUE(Screen().Find(expected));
        Screen().Key(VK_RETURN);
    }
    // Three bytes precede the header and are skipped. The name Weber; "Jo" contains the separator
    // and quotes, so it is put in quotes and its own quotes are doubled. Empty notes leave two
    // semicolons in a row.
    EXPECT_EQ(ReadFile("people.csv").substr(3),
              "Last name;First name;Phone;E-mail;Street;Postcode;City;Country;Kind;Notes;Date of birth\r\n"
              "\"Weber; \"\"Jo\"\"\";Jonas;+49 761 100037;person1@example.org;Lindenstraße 2;79001;Berlin;Germany;"
              "Family;;1941-01-08\r\n");
}

TEST(AddressBook, ExportsNoDayForPeopleWithoutOne)
{
    const sample::S_Person nobody;
    EXPECT_TRUE(sample::WriteCsv({&nobody}).ends_with(";Private;;\r\n"));
}

// The second press of a double click must not hit the entries of the new folder.
TEST_F(AddressBookTest, FoldersOpenWithADoubleClick)
{
    // The outer folder comes first, since create_directory makes one level. "Older" gives a stray
    // second press an entry to hit.
    for (const char* const folder : {"Documents/Old", "Documents/Old/Older"})
        std::filesystem::create_directory(mHome / folder);
    Screen().Later([] { Screen().Key('E'); }).Click(POINT{20, 10}); // the menu "File"
    RECT list;
    GetWindowRect(Screen().Find(u"Up"), &list);
    // The position is derived from the button "Up": a point below and left of it lies on the first
    // entry of the list.
    Screen().DoubleClick(POINT{list.left - 100, list.bottom + 18});
    EXPECT_TRUE(Screen().Find(u"~/Documents/Old"));
    Screen().Click("Save").Key(VK_RETURN);
    EXPECT_TRUE(std::filesystem::exists(mHome / "Documents/Old/people.csv"));
}

// The fields must always show the person who is selected in the list.
TEST_F(AddressBookTest, TheMarkedPersonIsTheOneThatChanges)
{
    constexpr int32_t kList = 110, kLastName = 140;
    const auto details = [this] { return mRun.Find(kLastName).GetWindow()->GetWindowText(); };
    // Gives the last name in the marked row, or a text that equals no name, so that a wrong number
    // of marked rows fails the comparison.
    const auto marked = [this] {
        const auto& list = mRun.Find<C_Feme_Tabelle>(kList);
        const std::vector<int32_t> rows = list.GetSelection().GetRows();
        return rows.size() == 1 ? std::u16string(list.GetCellText(1, rows[0]).GetView()) : u"nobody, or several";
    };
    Screen().Click(POINT{60, 225}).Wait(1000);
    const std::u16string chosen = details();
    EXPECT_EQ(marked(), chosen);

    // Letters from the chosen person's own name make sure that the search has at least one hit.
    const std::u16string letters = chosen.substr(0, 2);
    Screen().Click(POINT{100, 48}).Type(letters).Wait(1000);
    EXPECT_FALSE(Screen().Find(u"5000 people"));
    EXPECT_EQ(marked(), details());
    EXPECT_EQ(mRun.Find<C_Feme_Tabelle>(kList).GetSelection().GetRows()[0], 0) << "the list begins with the first hit";

    Screen().Type(u"x").Wait(1000); // nobody matches this search
    Screen().Key('A', {VK_CONTROL}).Key(VK_DELETE).Wait(1000);
    EXPECT_TRUE(Screen().Find(u"5000 people")) << "an emptied search ends";
    EXPECT_EQ(marked(), details());
    // Pasting changes the field without a key for each letter, so the search must follow the text
    // and not the typing.
    SetClipboardText(u"berlin");
    Screen().Key('V', {VK_CONTROL}).Wait(1000);
    EXPECT_FALSE(Screen().Find(u"5000 people")) << "a pasted word counts";
}

TEST_F(AddressBookTest, DeletesAPersonWhenOneIsChosen)
{
    const auto remove = [] {
        Answers().Menu("Delete");
        Screen().Click(POINT{70, 10}).Wait(1000).Key(VK_RETURN).Wait(1000);
    };
    Screen().Click(POINT{100, 150}).Wait(1000);
    remove();
    EXPECT_TRUE(Screen().Find(u"4999 people"));
    // The first deletion leaves nobody chosen, so the same steps must now change nothing.
    remove();
    EXPECT_TRUE(Screen().Find(u"4999 people")) << "nobody was chosen";
    Screen().Drag(POINT{100, 100}, POINT{100, 48}).Wait(1000); // drops a row of the list into the search field
    EXPECT_TRUE(Screen().Find(u"1 person"));
}

} // namespace address_book_test
