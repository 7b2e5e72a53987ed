#pragma once

#include "sample/element.h"
#include "sample/lists.h"

namespace sample {

// A list of texts, of which the user selects one or several.
class ListBox : public ElementOf<ListBox>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_LB_SelectionChanged, "entry:L", Happening::Selection},
                                                {client::COM_LB_DblClick, "entry:i", Happening::DoubleClick}};
    static constexpr Look<ListBox> kSeveral{0x1000};

    ListBox(int32_t id, std::vector<std::string> entries, std::vector<int32_t> selected = {})
        : ElementOf(id, client::COM_CreateListBox)
        , mEntries(std::move(entries))
        , mSelected(std::move(selected))
    {
        Framed();
    }

    static S_Change Selected(std::vector<int32_t> entries)
    {
        return {0x20000000, [entries](C_Buffer& buffer) { WriteNumbers(buffer, entries); }, {.selection = entries}};
    }

    static S_Change Entries(std::vector<std::string> entries)
    {
        return {0x10000000, [entries](C_Buffer& buffer) { WriteTexts(buffer, entries); }, {entries}};
    }

    S_Shared GetShared() const { return {mEntries, mSelected}; }
    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteNumbers(buffer, mSelected);
        WriteTexts(buffer, mEntries);
    }

private:
    std::vector<std::string> mEntries;
    std::vector<int32_t> mSelected;
};

} // namespace sample
