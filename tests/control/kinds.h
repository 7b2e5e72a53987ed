// A record for every kind of element, as a server would write it, for tests that go through all kinds. Each folder with
// element kinds has its table in kinds/.
#pragma once

#include "tests/control/old_records.h"

#include <span>

struct S_KindRecord
{
    uint16_t type;
    uint16_t container; // the kind of its container; 0: the form
    // Writes the kind's own fields after the common record, for the protocol of the writer.
    void (*writeOwnFields)(Writer& record);
    bool hasWindow = true;
};

// A list in the form in which it is sent.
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

inline void WritePanelFields(Writer& record)
{
    record.Int32({-1, -1, -1, 0}).Int16({0, 0}, 851);
}

std::span<const S_KindRecord> GetContainerKinds();
std::span<const S_KindRecord> GetWidgetKinds();
std::span<const S_KindRecord> GetInputKinds();
std::span<const S_KindRecord> GetTableKinds();
std::span<const S_KindRecord> GetViewKinds();
std::span<const S_KindRecord> GetEditorKinds();
std::span<const S_KindRecord> GetEmbeddingKinds();
