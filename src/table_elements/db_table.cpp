#include "table_elements/db_table.h"

namespace client {

void C_Feme_DBTabelle::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    C_Feme_Tabelle::ReadGroups(reader, groups);
    if (groups == kAllGroups)
        reader.ReadInt32(mPageSize);
    if (groups & kTotalGroup)
        mTotalRecords = std::max(reader.ReadInt32Or(0), 0);
    if (groups & kSortGroup) {
        // Marks only: the server sorts.
        reader.ReadInt32(mSortRequest.column);
        reader.ReadInt32(mSortRequest.direction);
        if (protocol >= 217)
            reader.ReadInt32(mSortRequest.secondColumn);
        if (protocol >= 231)
            reader.ReadInt32(mSortRequest.secondDirection);
    }
    if (groups & kServerSelectionGroup) {
        mServerSelection.clear();
        reader.ReadList(4, [&] { mServerSelection.push_back(reader.ReadInt32Or(-1)); });
        reader.ReadInt32(mRowToShow);
    }
    if (groups & kStatementGroup)
        reader.ReadMultiStringU(mStatement);
    if (protocol < 215 || groups & kWindowGroup) {
        reader.ReadInt32(mFirstLoadedRow);
        reader.ReadInt32Or(0); // used by nobody
        reader.ReadInt16(mFetchMode);
    }
    if (groups & kRowToShowGroup && protocol >= 516)
        reader.ReadInt32(mRowToShow);
}

} // namespace client
