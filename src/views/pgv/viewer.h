// The graph viewer: a tree of boxes in space, seen from one of six sides.
#pragma once

#include "forms/stand_in.h"
#include "views/pgv/node.h"

namespace client {

class C_Feme_PGV : public C_StandInContainer
{
public:
    C_Feme_PGV(C_Buffer& reader, C_Client__Form* form);

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    void ReadViewpoint(C_Buffer& reader);

    C_Fe__PGVGrafikNode mRoot{nullptr};
    int32_t mViewpoint = 0; // front, right, back, left, top, bottom
    double mViewpointParam = kNoUpper;
    C_Point3D mScale{1, 1, 1};
    bool mbAxisDir[3] = {true, false, true}; // the axis runs as the canvas does
    C_Point3D mGrid;
    C_Point3D mLineSize{-1, -1, -1};
    uint8_t mViewerFlags = 0;
    int32_t mBackgroundGraphic = -1;
    int32_t mDropState = 0;
    int32_t mDragImageGraphic = -1;
};

} // namespace client
