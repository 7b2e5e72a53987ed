#include "widgets/vrml_tree.h"

#include "base/records/buffer.h"
#include "graphics/drawing/frames.h"

#include "platform/system/system_values.h"

namespace client {

void C_Fe__VRMLTreeNode::Read(C_Buffer& reader, int32_t depth)
{
    constexpr int32_t kDeepest = 256;
    if (reader.ReadBoolOr(false)) {
        reader.ReadInt32Or(0);
        C_StringA unused;
        reader.ReadStringA(unused);
        reader.ReadStringA(unused);
        constexpr int kNumbers = 6 * 3; // six vectors of three numbers each
        double number;
        for (int i = 0; i < kNumbers; ++i)
            reader.ReadDouble(number);
        reader.ReadInt16Or(0);
    }
    constexpr int32_t kSmallestNode = 6;
    const auto count = static_cast<size_t>(reader.ReadCount(kSmallestNode));
    mChildren.resize(depth < kDeepest ? count : 0);
    for (C_Fe__VRMLTreeNode& child : mChildren)
        child.Read(reader, depth + 1);
}

C_Feme_VRMLTree::C_Feme_VRMLTree(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, true)
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_WINDOW);
}

// Every update holds the scene, whatever groups it names.
uint32_t C_Feme_VRMLTree::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    ReadGroups(reader, groups);
    return groups;
}

void C_Feme_VRMLTree::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    for (int i = 0; i < 3; ++i)
        reader.ReadInt32Or(0);
    mRoot.Read(reader, 0);
    reader.ReadInt32Or(0);
    // The scene ends its record. The elements behind it, if there are any, stand in the next one.
    if (groups == kAllGroups || reader.IsRecordUsedUp())
        reader.NextRecord();
}

void C_Feme_VRMLTree::OnPaint()
{
    CPaintDC dc(this);
    FillSolid(dc.m_hDC, ClientRect(), GetStateBackColor(kGenericColours));
}

} // namespace client
