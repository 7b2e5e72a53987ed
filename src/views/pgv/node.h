// A box in the graph viewer, with the boxes that belong to it.
#pragma once

#include "views/pgv/texture.h"

namespace client {

class C_Fe__PGVGrafikNode : public C_LibID
{
public:
    using Children = T_D_PtrArray<C_Fe__PGVGrafikNode>;

    explicit C_Fe__PGVGrafikNode(C_Fe__PGVGrafikNode* parent);
    ~C_Fe__PGVGrafikNode() override;

    // With its children. Those that the record does not name any more are gone.
    void ReadRecord(C_Buffer& reader) { ReadRecord(reader, 0); }
    void SetNodeId(int32_t id) { SetLibId(id); }
    C_Fe__PGVGrafikNode* FindById(int32_t id);
    const Children& GetChildren() const { return mChildren; }

private:
    void ReadRecord(C_Buffer& reader, int depth);
    void ReadData(C_Buffer& reader);
    void ReadChildren(C_Buffer& reader, int depth);

    Children mChildren;
    C_Fe__PGVGrafikNode* mpParent;
    C_FLib__PGVTexture mTexture;
    C_Point3D mRelPos; // in the parent
    C_Point3D mRelMin{-1, -1, -1};
    C_Point3D mRelMax{-1, -1, -1}; // below 0: cannot be moved along that axis
    C_Point3D mSize;
    C_Point3D mMinSize{kNoLower, kNoLower, kNoLower};
    C_Point3D mMaxSize{kNoUpper, kNoUpper, kNoUpper};
    C_Point3D mGrid;
    bool mbInGroup = false;   // moves with its group
    bool mbCollapsed = false; // its children are hidden
    bool mbMarked = false;
    int8_t mSelectMode = 1;
};

} // namespace client
