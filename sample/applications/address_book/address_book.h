// An address book: a list with a search field, and beside it the fields of the chosen person.
#pragma once

#include "sample/applications/address_book/people.h"
#include "sample/services/file_dialog.h"

namespace sample {

class AddressBook
{
public:
    AddressBook();

    Commands Start();
    void Answer(const S_Event& event, Commands& commands);

private:
    static constexpr size_t kNobody = ~size_t{0};

    void Search(const std::string& words, Update& update);
    void FindPeople();
    void ShowList(Update& update) const;
    void ShowPerson(Update& update) const;
    bool TakeValue(const S_Event& event);
    void AddPerson(Update& update);
    void DeletePerson(Update& update);
    std::string WriteShown() const;

    std::vector<S_Person> mPeople = MakePeople();
    std::vector<size_t> mShown; // the people in the list, as places in mPeople
    std::string mWords;         // the search
    size_t mCurrent = 0;
    size_t mDoomed = kNobody; // the person who is deleted when the user answers "Yes"
    int32_t mLastPicture = 3;
    FileDialog mExport;
};

} // namespace sample
