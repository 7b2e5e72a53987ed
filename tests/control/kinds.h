// Every kind of element as a server describes it, for tests that go through all of them. Each folder of kinds has its
// table in kinds/.
#pragma once

#include "tests/control/old_records.h"

#include <span>

struct S_KindRecord
{
    uint16_t type;
    uint16_t container; // the kind that it stands in; 0: the form
    // What follows the record that all elements begin with, for the protocol of the writer.
    void (*writeOwnFields)(Writer& record);
    bool hasWindow = true;
};

// Lists as they travel.
inline client::C_IntDifferenceArray Chosen(int32_t value)
{
    client::C_IntDifferenceArray list;
    list.SetAt(0, value);
    return list;
}
inline client::C_DoubleDifferenceArray Numbers(std::initializer_list<double> values)
{
    client::C_DoubleDifferenceArray list;
    for (const double value : values)
        list.SetAt(list.GetCount(), value);
    return list;
}
inline client::C_DifferenceMultiStringArray Texts(std::initializer_list<const char*> texts)
{
    client::C_DifferenceMultiStringArray list;
    for (const char* text : texts)
        list.SetAt(list.GetCount(), text);
    return list;
}

std::span<const S_KindRecord> GetContainerKinds();
std::span<const S_KindRecord> GetWidgetKinds();
std::span<const S_KindRecord> GetInputKinds();
std::span<const S_KindRecord> GetTableKinds();
std::span<const S_KindRecord> GetViewKinds();
std::span<const S_KindRecord> GetEditorKinds();
std::span<const S_KindRecord> GetEmbeddingKinds();
