/*
 * Runs an office window with folders, a list of letters, a reading part and a ribbon, and keeps
 * the letters in memory. The constructor builds the form once; Start sends it together with the
 * pictures and an update that fills it. mLetters holds the letters of all folders in order of
 * arrival, while mFolder and mbNewestFirst decide which of them are listed and how. mChosen is an
 * index into mLetters, not a position in the list. Answer offers each event to the letter window
 * first and gathers its own changes in one Update.
 */
#include "sample/applications/office/office.h"

#include "sample/applications/office/pictures.h"
#include "sample/cup_picture.h"
#include "sample/elements/graphic.h"
#include "sample/elements/grid_panel.h"
#include "sample/elements/hover_form.h"
#include "sample/elements/label.h"
#include "sample/elements/list_box.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/panel.h"
#include "sample/elements/push_button.h"
#include "sample/elements/ribbon.h"
#include "sample/elements/splitter.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/toolbar.h"
#include "sample/pictures.h"

namespace sample {

namespace {

// Further numbers are derived from these: kNotes + 50 is 183, kArchive + 50 is 184, the folder
// buttons take 200 to 205 and the cards start at 400. A new number must keep clear of them.
enum Id : int32_t {
    kForm = 100,
    kAll = 102,
    kDesk = 110,
    kFolderSide = 111,
    kWorkSide = 112,
    kWork = 120,
    kPagesSide = 121,
    kLetterSide = 122,
    kPages = 130,
    kLetters = 131,
    kPeople = 132,
    kNotes = 133,
    kArchive = 134,
    kFolders = 140,
    kHelp = 150,
    kCards = 160,
    kSubject = 170,
    kLetter = 171,
    kRibbon = 180,
    kLetterBar = 181,
    kFirstFolder = 200,
    kList = 300,
    kFirstCard = 400,
};

enum Item : int32_t {
    kNewLetter = 1,
    kAnswer,
    kSendOn,
    kThrowAway,
    kFind,
    kFindPeople,
    kFindInvoices,
    kNewestFirst,
    kOldestFirst,
    kPrint,
};
// Moving to kInvoices is item 100 + 4 = 104, and Treat subtracts 100 again. The values of Item
// must therefore stay below 100.
constexpr int32_t kMoveTo = 100; // plus the number of the folder
constexpr int32_t kPrinted = 1;  // the id of a request

// The values are indexes into kFolderNames and offsets from kFirstFolder, so both lists need the
// same order.
enum Folder : int32_t { kInbox, kDrafts, kSent, kKept, kInvoices, kHolidays };
constexpr const char* kFolderNames[] = {"Inbox", "Drafts", "Sent", "Archive", "Invoices", "Holidays"};
constexpr const char* kPeopleThere[] = {"Anna Müller", "Jonas Weber", "Clara Schmidt", "Emil Fischer",
                                        "Lena Wagner", "Paul Becker", "Mia Hoffmann"};

// The three cups take 101 to 103, directly below kLetterPicture; a fourth would collide with it.
constexpr int32_t kFirstCup = 101, kLetterPicture = 104, kGlassPicture = 105;

// Without a letter, the buttons that need one are grey.
MenuLook ForLetter(bool isThere, MenuLook look)
{
    return isThere ? look : look | MenuLook::Greyed;
}

// Builds the whole ribbon from the two flags, so each change of state sends it anew. Items that
// need a letter are greyed without one, and exactly one of the two sort orders is checked.
std::vector<S_MenuItem> MakeRibbon(bool isNewestFirst, bool hasLetter)
{
    using enum MenuLook;
    constexpr MenuLook kSmall = WithCaption;
    const MenuLook small = ForLetter(hasLetter, kSmall), plain = ForLetter(hasLetter, Plain);
    // Made apart from the list below, because its graphicId is set after construction.
    S_MenuItem find("&Find",
                    {{kFindPeople, "A &person", Plain, picture::kPerson},
                     {kFindInvoices, "An &invoice", Plain, picture::kDocument}},
                    kFind, LargeButton);
    find.graphicId = kGlassPicture;
    return {
        {"Letters",
         {{kNewLetter, "&New letter", LargeButton, kLetterPicture},
          {kAnswer, "&Answer^Ctrl+R", small, picture::kBack},
          {kSendOn, "&Send on", small, picture::kForward},
          {kThrowAway, "&Delete", small, picture::kDelete}}},
        {"Move",
         {{kMoveTo + kInbox, "Inbox", plain, picture::kMail},
          {kMoveTo + kKept, "Archive", plain, picture::kFolder},
          {0, "", NewRow},
          {kMoveTo + kInvoices, "Invoices", plain, picture::kDocument},
          {kMoveTo + kHolidays, "Holidays", plain, picture::kCalendar}}},
        {"Show",
         {find,
          {kNewestFirst, "Ne&west first", isNewestFirst ? kSmall | Checked : kSmall, picture::kDescending},
          {kOldestFirst, "&Oldest first", isNewestFirst ? kSmall : kSmall | Checked, picture::kAscending}}},
        {"Paper", {{kPrint, "&Print", small, picture::kPrint}}},
    };
}

// The items carry the same numbers as those in the ribbon, so Answer treats a click in either
// place alike.
std::vector<S_MenuItem> MakeLetterBar(bool hasLetter)
{
    const MenuLook named = ForLetter(hasLetter, MenuLook::WithCaption), plain = ForLetter(hasLetter, MenuLook::Plain);
    return {{kAnswer, "&Answer", named, picture::kBack},
            {kSendOn, "&Send on", named, picture::kForward},
            {kPrint, "Print", plain, picture::kPrint},
            {kThrowAway, "Delete", plain, picture::kDelete}};
}

constexpr int32_t kWidth = 680, kRibbonHeight = 91, kHeight = 460 - kRibbonHeight;
constexpr int32_t kFolderWidth = 150, kPagesHeight = 214;
constexpr int32_t kWorkWidth = kWidth - kFolderWidth - Splitter::kBar;
constexpr int32_t kWhite = 0xFFFFFF, kBlack = 0, kPaper = 0xF7FBFF, kHelpColour = 0xD8F0FF, kOpenFolder = 0xFAE8D2;

constexpr S_Anchoring kWithWindow{.right = Anchor::MovesAlong}; // the element becomes wider with the window

} // namespace

Office::Office()
    : mForm(kForm, "Office")
    , mLetters{{kInbox, "Clara Schmidt", "New cups", "The blue ones broke on the way. Please send six more."},
               {kInbox, "Jonas Weber", "Invoice 1007", "It is paid. Thank you for the quick delivery!"},
               {kInbox, "Anna Müller", "Coffee for Friday", "Could we have the strong one this time?"}}
{
    // The menus are built here as if a letter were chosen; the update from Start replaces them
    // with ones that fit the actual state.
    mForm.Size(kWidth, kRibbonHeight + kHeight)
        .Scrolls(kAll, 560, kRibbonHeight + kHeight)
        .Add(
            Ribbon(kRibbon).At(0, 0, kWidth, kRibbonHeight).Anchored(kWithWindow).Menu(MakeRibbon(mbNewestFirst, true)))
        .Add(Splitter(kDesk, kFolderSide, kWorkSide)
                 .At(0, kRibbonHeight, kWidth, kHeight)
                 .Grows()
                 .With(Splitter::kSideBySide)
                 .First(kFolderWidth));

    // Folders below each other, and a panel that shows more while the mouse is over it.
    mForm.Add(
        GridPanel(kFolders, 4, 8).In(kFolderSide).At(0, 0, kFolderWidth, 250).With(GridPanel::kInColumns).Grows());
    // The buttons all name the place 0, 0 and leave their arrangement to the grid panel. Answer
    // gets the folder back as the element's number minus kFirstFolder.
    for (int32_t i = 0; i < std::ssize(kFolderNames); ++i)
        mForm.Add(PushButton(kFirstFolder + i, kFolderNames[i]).In(kFolders).At(0, 0, 130, 26));
    mForm
        .Add(HoverForm(kHelp, kHelpColour)
                 .In(kFolderSide)
                 .At(8, 262, 130, 98)
                 .MovesDown()
                 .Framed()
                 .Colours(kBlack, kWhite))
        .Add(Label(kHelp + 1, "Help").In(kHelp).At(8, 8, 110, 16).With(HoverForm::kShownElse).Colours(kBlack, kWhite))
        .Add(Label(kHelp + 2, "Drag the bars between the parts of this window.")
                 .In(kHelp)
                 .At(8, 8, 116, 82)
                 .With(HoverForm::kShownUnderMouse)
                 .With(Label::kWraps)
                 .Colours(kBlack, kHelpColour));

    // The upper part has the pages, the lower one the letter.
    mForm
        .Add(Splitter(kWork, kPagesSide, kLetterSide)
                 .In(kWorkSide)
                 .At(0, 0, kWorkWidth, kHeight)
                 .Grows()
                 .First(kPagesHeight))
        .Add(TabControl(kPages, kLetters).In(kPagesSide).At(4, 6, kWorkWidth - 8, kPagesHeight - 8).Grows())
        .Add(TabPage(kLetters, "Letters").In(kPages).Colours(kBlack, kWhite))
        .Add(TabPage(kPeople, "People", 11).In(kPages).Colours(kBlack, kPaper))
        .Add(TabPage(kNotes, "Notes").In(kPages).Colours(kBlack, kWhite))
        .Add(TabPage(kArchive, "Everything that was ever written to this office", kFirstCup)
                 .In(kPages)
                 .With(TabPage::kClosable)
                 .Colours(kBlack, kWhite));
    mForm.Add(ListBox(kList, {}).In(kLetters).At(8, 8, kWorkWidth - 32, kPagesHeight - 54).Grows());
    mForm.Add(GridPanel(kCards, 8, 8)
                  .In(kPeople)
                  .At(0, 0, kWorkWidth - 16, kPagesHeight - 38)
                  .Grows()
                  .Colours(kBlack, kPaper));
    for (int32_t i = 0; i < std::ssize(kPeopleThere); ++i) {
        // Steps of 10 leave room for the parts of a card: the third person has panel 420, picture
        // 421 and name 422. The pictures repeat after three, so the fourth person gets the first
        // cup again.
        const int32_t card = kFirstCard + 10 * i;
        mForm.Add(Panel(card).In(kCards).At(0, 0, 160, 76).Framed().Colours(kBlack, kWhite))
            .Add(Graphic(card + 1, kFirstCup + i % 3)
                     .In(card)
                     .At(6, 6, 60, 60)
                     .With(Graphic::kStretched)
                     .Colours(kBlack, kWhite))
            .Add(Label(card + 2, kPeopleThere[i])
                     .In(card)
                     .At(72, 28, 84, 32)
                     .Colours(kBlack, kWhite)
                     .With(Label::kWraps));
    }
    mForm.Add(MaskEdit(kNotes + 50, "Buy more cups").In(kNotes).At(12, 12, 300, 21).Framed());
    mForm.Add(Label(kArchive + 50, "Nothing that anybody would miss")
                  .In(kArchive)
                  .At(12, 12, 300, 18)
                  .Colours(kBlack, kWhite));
    mForm
        .Add(Toolbar(kLetterBar, {kAnswer, kSendOn, Toolbar::kGap, kPrint, Toolbar::kGap, kThrowAway})
                 .In(kLetterSide)
                 .At(8, 4, 400, 22)
                 .Anchored(kWithWindow)
                 .Lit(0xF7E7CE)
                 .Menu(MakeLetterBar(true)))
        .Add(Label(kSubject, "").In(kLetterSide).At(12, 36, 400, 18).Anchored(kWithWindow).Font(2))
        .Add(Label(kLetter, "").In(kLetterSide).At(12, 58, 400, 60).Anchored(kWithWindow).With(Label::kWraps));
}

// The form itself holds an empty list and empty captions. The update fills them and is sent after
// Show, since it addresses elements of that form.
Commands Office::Start() const
{
    Commands commands;
    commands.Language(kEnglish).Fonts({"Open Sans 9", "Open Sans 10 bold"});
    constexpr uint32_t kDrinks[] = {0xC8742A, 0x4A2A18, 0x8A5A3C};
    for (int32_t i = 0; i < 3; ++i)
        commands.Image(kFirstCup + i, "cup " + std::to_string(i), DrawCup(kDrinks[i]));
    commands.Image(kLetterPicture, "letter", DrawOfficePicture(OfficePicture::Letter));
    commands.Image(kGlassPicture, "glass", DrawOfficePicture(OfficePicture::Glass));
    Update update(kForm);
    ShowLetters(update);
    return commands.Show(mForm).Change(update);
}

// Returns indexes into mLetters, so that a position in the list can be traced back to its letter.
// New letters are appended, which makes ascending indexes oldest first; the three initial letters
// come out as 2, 1, 0 when the newest stand first.
std::vector<size_t> Office::GetShown() const
{
    std::vector<size_t> shown;
    for (size_t i = 0; i < mLetters.size(); ++i)
        if (mLetters[i].folder == mFolder)
            shown.push_back(i);
    if (mbNewestFirst)
        std::ranges::reverse(shown);
    return shown;
}

// Refreshes the list, the folder buttons and, through ShowLetter, the letter below. The chosen
// index is turned into a position: with 2, 1, 0 shown and mChosen 2, entry 0 is selected. If the
// chosen letter is not in the open folder, nothing is selected.
void Office::ShowLetters(Update& update) const
{
    const std::vector<size_t> shown = GetShown();
    const auto chosen = std::ranges::find(shown, mChosen);
    std::vector<std::string> entries;
    for (const size_t letter : shown)
        entries.push_back(mLetters[letter].person + ":  " + mLetters[letter].subject);
    std::vector<int32_t> selected;
    if (chosen != shown.end())
        selected.push_back(static_cast<int32_t>(chosen - shown.begin()));
    update.Set(kList, ListBox::Entries(entries)).Set(kList, ListBox::Selected(selected));
    for (int32_t i = 0; i < std::ssize(kFolderNames); ++i)
        update.Colours(kFirstFolder + i, kBlack, i == mFolder ? kOpenFolder : kButtonBack, kButtonLine);
    ShowLetter(update);
}

void Office::ShowLetter(Update& update) const
{
    // This bound is the only test for a chosen letter, so kNoLetter must not be less than the
    // number of letters. The texts below are read only when it holds.
    const bool isThere = mChosen < mLetters.size();
    const std::string place = std::string("No letter is chosen in \"") + kFolderNames[mFolder] + "\"";
    update.Caption(kSubject, isThere ? mLetters[mChosen].subject : place)
        .Caption(kLetter, isThere ? mLetters[mChosen].text : "")
        .Menu(kRibbon, MakeRibbon(mbNewestFirst, isThere))
        .Menu(kLetterBar, MakeLetterBar(isThere));
}

// mFolder has to change before GetShown, which filters by it. The first letter shown becomes the
// chosen one, or none in an empty folder. The page with the letters comes to the front, as the
// search for invoices can start from another page.
void Office::OpenFolder(int32_t folder, Update& update)
{
    mFolder = folder;
    const std::vector<size_t> shown = GetShown();
    mChosen = shown.empty() ? kNoLetter : shown.front();
    update.Set(kPages, TabControl::Page(kLetters));
    ShowLetters(update);
}

void Office::Keep(int32_t folder, const S_Writing& letter)
{
    // The first line becomes the subject: "We send new cups today.\nKind regards, your office"
    // gives "We send new cups today." Without a line break, find returns npos and the whole text
    // is the subject. Appending leaves the existing indexes, and so mChosen, valid.
    mLetters.push_back({folder, letter.receiver, letter.text.substr(0, letter.text.find('\n')), letter.text});
}

// Carries out a menu item for the selected letter.
void Office::Treat(int32_t item, Commands& commands, Update& update)
{
    // Answer calls this only after checking that mChosen is a valid index.
    const S_Letter letter = mLetters[mChosen];
    if (item == kPrint)
        commands.Print(kPrinted, letter.person + "\n" + letter.subject + "\n\n" + letter.text);
    // A draft is taken up again with its own text; an answer to any other letter starts empty.
    if (item == kAnswer)
        mLetterWindow.Open({letter.person, letter.folder == kDrafts ? letter.text : ""}, commands);
    // The empty receiver makes the letter window put the focus into that field.
    if (item == kSendOn)
        mLetterWindow.Open({"", letter.text}, commands);
    if (item >= kMoveTo)
        mLetters[mChosen].folder = item - kMoveTo;
    if (item == kThrowAway)
        mLetters.erase(mLetters.begin() + static_cast<ptrdiff_t>(mChosen));
    // Printing, answering and sending on leave the list as it is. kFind, which has no case above,
    // ends here as well.
    if (item < kMoveTo && item != kThrowAway)
        return;
    // After a move the letter has usually left the open folder, and after an erase the old index
    // would point to the letter that followed, or past the end. So no letter stays chosen.
    mChosen = kNoLetter;
    ShowLetters(update);
}

void Office::Answer(const S_Event& event, Commands& commands)
{
    Update update(kForm);
    const int32_t item = event.GetItem(), folder = event.element - kFirstFolder;
    // Events of the letter window and the answer to its question end in this branch. Whatever was
    // sent or kept is fetched at once and filed; an ordinary keystroke there changes nothing in
    // the list.
    if (mLetterWindow.Answer(event, commands)) {
        const auto sent = mLetterWindow.TakeSent(), draft = mLetterWindow.TakeDraft();
        if (sent)
            Keep(kSent, *sent);
        if (draft)
            Keep(kDrafts, *draft);
        if (sent || draft)
            ShowLetters(update);
    } else if (event.IsSelectionOf(kList)) {
        const std::vector<size_t> shown = GetShown();
        // A negative entry becomes a huge number in the cast, fails the comparison and chooses no
        // letter. ShowLetter is enough here, because the contents of the list stay the same.
        const auto entry = static_cast<size_t>(event.GetEntry());
        mChosen = entry < shown.size() ? shown[entry] : kNoLetter;
        ShowLetter(update);
    } else if (folder >= 0 && folder < std::ssize(kFolderNames) && event.IsClick(event.element)) {
        OpenFolder(folder, update);
    } else if (event.IsMenuItem(kNewLetter)) {
        mLetterWindow.Open({}, commands);
    } else if (event.IsMenuItem(kFindPeople)) {
        update.Set(kPages, TabControl::Page(kPeople));
    } else if (event.IsMenuItem(kFindInvoices)) {
        OpenFolder(kInvoices, update);
    } else if (event.IsMenuItem(kNewestFirst) || event.IsMenuItem(kOldestFirst)) {
        // mChosen still means the same letter after the change of order; only its position moves,
        // for example from entry 0 to entry 2 of three.
        mbNewestFirst = item == kNewestFirst;
        ShowLetters(update);
    } else if (item > 0 && mChosen < mLetters.size()) {
        // Takes the items that need a letter. The items with cases of their own stand before it,
        // since they would pass this test too.
        Treat(item, commands, update);
    } else if (event.IsCloseRequest(kPages)) {
        // Closing a page removes just that page, so this case comes before the request that ends
        // the client.
        update.Remove(event.GetPage());
    } else if (event.IsCloseRequest()) {
        commands.CloseClient();
    }
    // Events that changed nothing in this form send no update; commands from the letter window are
    // already in the list.
    if (!update.IsEmpty())
        commands.Change(update);
}

} // namespace sample
