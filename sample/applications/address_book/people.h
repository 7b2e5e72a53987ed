// The people of the address book.
#pragma once

#include "base/values/date.h"

#include <string>
#include <vector>

namespace sample {

struct S_Person
{
    std::string last, first, phone, mail, kind = "Private";
    std::string street, postcode, city, country;
    std::string notes;
    client::C_DateTime birthday = client::C_DateTime::Zero();
    int32_t pictureId = 1;

    bool Matches(const std::string& words) const; // true when all words occur; upper and lower case are the same
};

std::vector<S_Person> MakePeople();

// Writes a table that spreadsheet programs can open.
std::string WriteCsv(const std::vector<const S_Person*>& people);

} // namespace sample
