#include "table_elements/tree.h"

namespace client {

void C_Feme_TreeColumn::ReadCreateRecord(C_Buffer& reader)
{
    C_Feme_Spalte::ReadCreateRecord(reader);
    ReadNodes(reader);
}

uint32_t C_Feme_TreeColumn::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Feme_Spalte::ApplyServerUpdate(reader);
    ReadNodes(reader);
    return groups;
}

void C_Feme_TreeColumn::ReadNodes(C_Buffer& reader)
{
    const int32_t cellCount = std::max(reader.ReadInt32Or(0), 0);
    reader.ReadInt32Or(0); // used by nobody
    C_Fe__TreeNode::S_Reading reading{reader, GetProtocol(), cellCount};
    mRoot.ReadFromServer(reading);
}

} // namespace client
