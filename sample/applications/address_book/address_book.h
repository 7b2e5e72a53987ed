// An address book: a list to search in, and beside it all about one person, which can be changed.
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
    std::vector<size_t> mShown; // who is in the list
    std::string mWords;         // that they have in common
    size_t mCurrent = 0;
    size_t mDoomed = kNobody; // if the answer is yes
    int32_t mLastPicture = 3;
    FileDialog mExport;
};

} // namespace sample
