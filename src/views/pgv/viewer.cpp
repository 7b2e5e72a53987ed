#include "views/pgv/viewer.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

enum ViewerGroup : uint32_t {
    kNodeGroup = 0x10000,
    kCursorGroup = 0x20000,
    kViewpointGroup = 0x40000,
    kAxisGroup = 0x80000,
    kFlagGroup = 0x100000,
    kGridGroup = 0x200000,
    kLineSizeGroup = 0x400000,
    kBackgroundGroup = 0x800000,
    kDropGroup = 0x1000000,
};

} // namespace

C_Feme_PGV::C_Feme_PGV(C_Buffer& reader, C_Client__Form* form)
    : C_StandInContainer(reader, form, COLOR_WINDOWTEXT, COLOR_WINDOW, true)
{
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
}

void C_Feme_PGV::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    if (groups & kGridGroup)
        ReadPoint(reader, mGrid);
    if (groups & kLineSizeGroup && protocol >= 101)
        ReadPoint(reader, mLineSize);
    if (groups & kFlagGroup)
        reader.ReadUInt8(mViewerFlags);
    if (groups & kCursorGroup)
        reader.ReadInt32Or(-1);
    if (groups & kViewpointGroup)
        ReadViewpoint(reader);
    if (groups & kAxisGroup) {
        for (bool& runsAlong : mbAxisDir)
            reader.ReadBool(runsAlong);
    }
    if (groups & kBackgroundGroup && (protocol >= 109 || groups != kAllGroups))
        reader.ReadInt32(mBackgroundGraphic);
    if (groups & kDropGroup && protocol >= 615) {
        reader.ReadInt32(mDropState);
        reader.ReadInt32(mDragImageGraphic);
    }
    if (groups & kNodeGroup) {
        reader.ReadInt32Or(0);
        mRoot.SetNodeId(reader.ReadInt32Or(mRoot.GetId()));
        mRoot.ReadRecord(reader);
    }
}

void C_Feme_PGV::ReadViewpoint(C_Buffer& reader)
{
    const int32_t viewpoint = reader.ReadInt32Or(-1);
    if (viewpoint >= 0 && viewpoint < 6)
        mViewpoint = viewpoint;
    mViewpointParam = reader.ReadInt32Or(-1);
    double common = 1;
    reader.ReadDouble(common);
    if (!(common > 0))
        common = 1;
    mScale = {common, common, common};
    if (GetProtocol() <= 600)
        return;
    ReadPoint(reader, mScale);
    for (int axis = 0; axis < 3; ++axis) {
        if (!(mScale[axis] > 0))
            mScale[axis] = common;
    }
}

} // namespace client
