// A table over the result of a query: it holds a window of the rows and asks for others as one scrolls.
#pragma once

#include "table_elements/table.h"

namespace client {

class C_Feme_DBTabelle : public C_Feme_Tabelle
{
public:
    using C_Feme_Tabelle::C_Feme_Tabelle;

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

protected:
    enum DatabaseGroup : uint32_t {
        kTotalGroup = 0x100000,
        kServerSelectionGroup = 0x400000,
        kStatementGroup = 0x800000,
        kWindowGroup = 0x4000000, // which rows of the result came
        kRowToShowGroup = 0x10000000,
    };

    int32_t mPageSize = -1;
    int32_t mTotalRecords = 0;
    int32_t mFirstLoadedRow = 0;
    int16_t mFetchMode = 0; // 1: rows that were asked for; 2: a new result
    int32_t mRowToShow = -1;
    std::vector<int32_t> mServerSelection; // rows of the whole result
    C_StringU mStatement;
};

} // namespace client
