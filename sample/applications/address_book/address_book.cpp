/*
 * Shows people in a searchable list with pages for their details, and changes them as the user
 * edits. Start sends the form and its first contents; later events go to Answer, which changes the
 * people and gathers the visible effects in one Update. mShown holds the places in mPeople of
 * those who match mWords, and mCurrent the place of the chosen person, or kNobody, which must be
 * beyond the end. Because these are places, mShown must be found anew after a person is added or
 * removed, before the list is shown.
 */
#include "sample/applications/address_book/address_book.h"

#include "sample/cup_picture.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/file_button.h"
#include "sample/elements/graphic.h"
#include "sample/elements/label.h"
#include "sample/elements/long_text.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/menu_bar.h"
#include "sample/elements/push_button.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/table.h"
#include "sample/formats.h"

#include <algorithm>

namespace sample {

namespace {

// Input and caption of field i are kFirstField + i and kFirstCaption + i: 140 to 147 and 160 to
// 167 for the eight fields. More than 20 fields would run into the captions.
enum Id : int32_t {
    kForm = 100,
    kMenu = 102,
    kBook = 106,
    kSearch,
    kCount,
    kList = 110,
    kLastName,
    kFirstName,
    kCity,
    kPhone,
    kPages = 120,
    kPerson,
    kAddress,
    kNotes,
    kPicture = 130,
    kNewPicture,
    kBirthday,
    kKind,
    kNotesText,
    kBirthdayCaption,
    kKindCaption,
    kFirstField = 140,
    kFirstCaption = 160,
    kExportDialog = 200,
};
// The three sort items must keep the order of the table's columns, since Answer takes their
// distance from kByLastName as the column: kByCity gives 2.
enum Item : int32_t { kNew = 1, kDelete, kExport, kClose, kByLastName, kByFirstName, kByCity };
enum Question : int32_t { kReallyDelete = 1, kExported, kSaid };
constexpr int32_t kDate = 1; // the id of a format

// One entry serves to build an input, to show its value and to take it back; the pointer to a
// member tells which text of a person it stands for.
struct S_Field
{
    int32_t page;
    const char* caption;
    std::string S_Person::*value;
    int32_t y;
};
constexpr S_Field kFields[] = {
    {kPerson, "Last name", &S_Person::last, 110}, {kPerson, "First name", &S_Person::first, 138},
    {kPerson, "Phone", &S_Person::phone, 166},    {kPerson, "E-mail", &S_Person::mail, 194},
    {kAddress, "Street", &S_Person::street, 12},  {kAddress, "Postcode", &S_Person::postcode, 40},
    {kAddress, "City", &S_Person::city, 68},      {kAddress, "Country", &S_Person::country, 96},
};
constexpr int32_t kBirthdayPlace = 222, kKindPlace = 250;

void AddCaption(Form& form, int32_t id, int32_t page, const char* caption, int32_t y)
{
    form.Add(Label(id, caption).In(page).At(12, y, 90, 21).With(Label::kVerticallyCentred));
}

void AddPages(Form& form)
{
    form.Add(TabControl(kPages, kPerson)
                 .At(484, 38, 364, 450)
                 .Anchored({.left = Anchor::MovesAlong, .right = Anchor::MovesAlong, .bottom = Anchor::MovesAlong}))
        .Add(TabPage(kPerson, "Person").In(kPages))
        .Add(TabPage(kAddress, "Address").In(kPages))
        .Add(TabPage(kNotes, "Notes").In(kPages))
        .Add(Graphic(kPicture, 1).In(kPerson).At(12, 12, 80, 80).With(Graphic::kStretched))
        .Add(FileButton(kNewPicture).In(kPerson).At(106, 66, 90, 26));
    // The inputs are made empty, and ShowPerson fills them. What is typed into them gets into the
    // person only when the field reports it and TakeValue stores it.
    for (int32_t i = 0; i < std::ssize(kFields); ++i) {
        const S_Field& field = kFields[i];
        AddCaption(form, kFirstCaption + i, field.page, field.caption, field.y);
        form.Add(MaskEdit(kFirstField + i)
                     .In(field.page)
                     .At(106, field.y, 230, 21)
                     .Framed()
                     .With(MaskEdit::kVerticallyCentred)
                     .Reports(MaskEdit::kLeaving));
    }
    AddCaption(form, kBirthdayCaption, kPerson, "Date of birth", kBirthdayPlace);
    AddCaption(form, kKindCaption, kPerson, "Kind", kKindPlace);
    form.Add(DateEdit(kBirthday, client::C_DateTime::Zero(), kDate)
                 .In(kPerson)
                 .At(106, kBirthdayPlace, 110, 21)
                 .Framed()
                 .Reports(DateEdit::kLeaving))
        .Add(TextCombo(kKind, {"Private", "Business", "Family"})
                 .In(kPerson)
                 .At(106, kKindPlace, 110, 21)
                 .Framed()
                 .With(TextCombo::kListOnly | TextCombo::kVerticallyCentred)
                 .Reports(TextCombo::kLeaving))
        .Add(LongText(kNotesText, "")
                 .In(kNotes)
                 .At(8, 8, 340, 400)
                 .Framed()
                 .Grows()
                 .With(LongText::kScrollsDown)
                 .Reports(LongText::kLeaving));
}

std::string Count(size_t people)
{
    return std::to_string(people) + (people == 1 ? " person" : " people");
}

} // namespace

AddressBook::AddressBook()
    : mExport(kExportDialog, "Export")
{
}

Commands AddressBook::Start()
{
    Form form(kForm, "Address book");
    form.Size(860, 500)
        .Scrolls(kBook, 860, 340)
        .Shortcut(Ctrl + Key::N)
        .Shortcut(Ctrl + Key::F)
        .Add(MenuBar(kMenu)
                 .At(0, 0, 860, 22)
                 .Anchored({.right = Anchor::MovesAlong})
                 .Menu({{"&File", {{kExport, "&Export as CSV..."}, {kClose, "&Close"}}},
                        {"&Person", {{kNew, "&New^Ctrl+N"}, {kDelete, "&Delete"}}},
                        {"&Sort", {{kByLastName, "&Last name"}, {kByFirstName, "&First name"}, {kByCity, "&City"}}}}))
        .Add(MaskEdit(kSearch)
                 .At(12, 38, 240, 21)
                 .Framed()
                 .With(MaskEdit::kVerticallyCentred)
                 .Reports(MaskEdit::kTyping))
        .Add(Label(kCount, "").At(264, 38, 96, 21).With(Label::kVerticallyCentred))
        .Add(Table(kList, 0).At(12, 68, 460, 420).Framed().Grows())
        .Add(TextColumn(kLastName, "Last name", 120, {}).In(kList).With(TextColumn::kSortable))
        .Add(TextColumn(kFirstName, "First name", 110, {}).In(kList).With(TextColumn::kSortable))
        .Add(TextColumn(kCity, "City", 100, {}).In(kList).With(TextColumn::kSortable))
        .Add(TextColumn(kPhone, "Phone", 120, {}).In(kList));
    AddPages(form);
    Commands commands;
    commands.Language(kEnglish).Fonts({"Open Sans 9"}).Formats({{kDate, format::kShortDate}});
    // These get the picture numbers 1 to 3, so the numbers for pictures that users send must not
    // start below 4.
    constexpr uint32_t kColours[] = {0xC8742A, 0x4A2A18, 0x8A5A3C};
    for (int32_t i = 0; i < 3; ++i)
        commands.Image(i + 1, "portrait " + std::to_string(i), DrawCup(kColours[i]));
    Update update(kForm);
    update.Set(kSearch, MaskEdit::Placeholder("Name, city or phone"));
    // The columns were made without cells; this fills them and chooses the first person.
    Search("", update);
    // The form must be shown before the change, which refers to its elements.
    return commands.Show(form).Change(update);
}

void AddressBook::Search(const std::string& words, Update& update)
{
    // The words are kept, because DeletePerson searches with them again.
    mWords = words;
    FindPeople();
    mCurrent = mShown.empty() ? kNobody : mShown.front(); // the list begins there, too
    ShowList(update);
    ShowPerson(update);
}

void AddressBook::FindPeople()
{
    // mShown keeps the order of mPeople. mCurrent isn't touched, so the caller must see to it that
    // it still fits.
    mShown.clear();
    for (size_t i = 0; i < mPeople.size(); ++i)
        if (mPeople[i].Matches(mWords))
            mShown.push_back(i);
}

void AddressBook::ShowList(Update& update) const
{
    // All columns go through mShown in the same order, so that a row has the texts of one person.
    const auto cells = [this](std::string S_Person::*value) {
        std::vector<std::string> texts;
        for (const size_t person : mShown)
            texts.push_back(mPeople[person].*value);
        return TextColumn::Cells(texts);
    };
    update.Set(kList, Table::Rows(static_cast<int32_t>(mShown.size())))
        .Set(kLastName, cells(&S_Person::last))
        .Set(kFirstName, cells(&S_Person::first))
        .Set(kCity, cells(&S_Person::city))
        .Set(kPhone, cells(&S_Person::phone))
        .Caption(kCount, Count(mShown.size()));
    std::vector<int32_t> selected; // new rows come unselected
    // With mShown {2, 5, 9} and person 5 chosen, row 1 is selected. If the chosen person isn't
    // listed, or there is none, the selection stays empty.
    if (const auto row = std::ranges::find(mShown, mCurrent); row != mShown.end())
        selected.push_back(static_cast<int32_t>(row - mShown.begin()));
    update.Set(kList, Table::Selected(selected));
}

void AddressBook::ShowPerson(Update& update) const
{
    // Without a chosen person the fields are filled from a new, unused one, so that nothing of the
    // last person remains visible.
    const S_Person nobody, &person = mCurrent < mPeople.size() ? mPeople[mCurrent] : nobody;
    for (int32_t i = 0; i < std::ssize(kFields); ++i)
        update.Set(kFirstField + i, MaskEdit::Value(person.*kFields[i].value));
    update.Set(kPicture, Graphic::Picture(person.pictureId))
        .Set(kBirthday, DateEdit::Value(person.birthday))
        .Set(kKind, TextCombo::Value(person.kind))
        .Set(kNotesText, LongText::Value(person.notes));
    for (const int32_t page : {kPerson, kAddress, kNotes})
        update.Enabled(page, mCurrent < mPeople.size()); // input without a chosen person would be lost
}

// Takes over what the user has changed in a field. True when the list shows that value, too.
bool AddressBook::TakeValue(const S_Event& event)
{
    if (mCurrent >= mPeople.size())
        return false;
    S_Person& person = mPeople[mCurrent];
    // The comma stores the text first and then returns true, so a change in any of these eight
    // fields sends the list again. Answer doesn't search again, so the person stays listed even if
    // the words no longer match.
    for (int32_t i = 0; i < std::ssize(kFields); ++i)
        if (event.IsValueOf(kFirstField + i))
            return person.*kFields[i].value = event.GetText(), true;
    if (event.IsValueOf(kBirthday))
        person.birthday = event.GetDate();
    if (event.IsValueOf(kKind))
        person.kind = event.GetText();
    if (event.IsValueOf(kNotesText))
        person.notes = event.GetText();
    return false; // the list shows none of these
}

void AddressBook::AddPerson(Update& update)
{
    // The new person goes to the front and moves all others up by one, which makes mShown outdated
    // until Search finds it anew. Search also chooses the first match, so place 0 if the new
    // person matches.
    mPeople.insert(mPeople.begin(), S_Person());
    mCurrent = 0;
    Search("", update);
    // The search box is emptied to agree with the words that Search was given.
    update.Set(kSearch, MaskEdit::Value("")).Set(kPages, TabControl::Page(kPerson)).Focus(kFirstField);
}

// Afterwards nobody is chosen, so that a second "Delete" can't hit another person by mistake.
void AddressBook::DeletePerson(Update& update)
{
    // Later people move down by one, so the list must be found anew before it is shown: {0, 3, 5}
    // becomes {0, 4} when 3 is removed.
    mPeople.erase(mPeople.begin() + static_cast<ptrdiff_t>(mDoomed));
    mCurrent = kNobody;
    FindPeople();
    ShowList(update);
    ShowPerson(update);
}

std::string AddressBook::WriteShown() const
{
    // Only the people found by the search are exported, in their order in the book. The pointers
    // are valid because mPeople doesn't change until the text is written.
    std::vector<const S_Person*> people;
    for (const size_t person : mShown)
        people.push_back(&mPeople[person]);
    return WriteCsv(people);
}

void AddressBook::Answer(const S_Event& event, Commands& commands)
{
    // The export dialog sees events first, and what it takes goes no further.
    if (mExport.Takes(event, commands)) {
        if (mExport.IsChosen())
            commands.SaveFile(kExported, mExport.GetPath(), WriteShown());
        return;
    }
    Update update(kForm);
    if (event.IsValueOf(kSearch))
        Search(event.GetText(), update);
    else if (event.IsSelectionOf(kList)) {
        // The search may have changed the list since the client showed that row.
        const auto row = static_cast<size_t>(event.GetRow());
        // Rows count in mShown and not in mPeople. A row of -1 would become a huge number here and
        // so choose nobody, too.
        mCurrent = row < mShown.size() ? mShown[row] : kNobody;
        ShowPerson(update);
    } else if (event.IsFileOf(kNewPicture) && mCurrent < mPeople.size()) {
        // A number of its own leaves the old picture unchanged for other people who have it.
        commands.Picture(++mLastPicture, event.GetBytes());
        mPeople[mCurrent].pictureId = mLastPicture;
        ShowPerson(update);
    } else if (event.IsMenuItem(kNew) || event.IsShortcut(Ctrl + Key::N))
        AddPerson(update);
    else if (event.IsShortcut(Ctrl + Key::F))
        update.Focus(kSearch);
    else if (event.IsMenuItem(kDelete) && mCurrent < mPeople.size()) {
        // Nothing is removed yet; that waits for the answer yes, which comes as an event of its
        // own.
        mDoomed = mCurrent; // the user may choose another person before answering the question
        commands.Message(kReallyDelete, "Address book", "Delete " + mPeople[mDoomed].last + "?", MessageKind::Question);
    } else if (event.IsAnswer(kReallyDelete, kYes))
        DeletePerson(update);
    else if (event.IsMenuItem(kByLastName) || event.IsMenuItem(kByFirstName) || event.IsMenuItem(kByCity))
        update.Set(kList, Table::Sorted(event.GetItem() - kByLastName, 1)); // a click on a caption does the same
    else if (event.IsMenuItem(kExport))
        mExport.Open(commands, "%HOME%/Documents", "people.csv");
    else if (event.IsDone(kExported))
        commands.Message(kSaid, "Export", "The file has " + Count(mShown.size()) + ".", MessageKind::Information);
    else if (event.HasFailed(kExported))
        commands.Message(kSaid, "Export", event.GetText(), MessageKind::Error);
    else if (event.IsCloseRequest() || event.IsMenuItem(kClose))
        commands.CloseClient();
    else if (TakeValue(event))
        ShowList(update);
    if (!update.IsEmpty())
        commands.Change(update);
}

} // namespace sample
