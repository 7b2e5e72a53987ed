#pragma once

#include "sample/element.h"
#include "sample/lists.h"

namespace sample {

// A list of texts, of which one or several are chosen.
class ListBox : public ElementOf<ListBox>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_LB_SelectionChanged, "biii"}, // the last one is the entry
                                                {client::COM_LB_DblClick, "i"}};
    static constexpr Look<ListBox> kSeveral{0x1000};

    ListBox(int32_t id, std::vector<std::string> entries, std::vector<int32_t> chosen = {})
        : ElementOf(id, client::COM_CreateListBox)
        , mEntries(std::move(entries))
        , mChosen(std::move(chosen))
    {
    }

    static S_Change Chosen(std::vector<int32_t> entries)
    {
        return {0x20000000, [entries](C_Buffer& buffer) { WriteNumbers(buffer, entries); }};
    }

    static S_Change Entries(std::vector<std::string> entries)
    {
        return {0x10000000, [entries](C_Buffer& buffer) { WriteTexts(buffer, entries); }};
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteNumbers(buffer, mChosen);
        WriteTexts(buffer, mEntries);
    }

private:
    std::vector<std::string> mEntries;
    std::vector<int32_t> mChosen;
};

} // namespace sample
