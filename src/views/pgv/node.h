// A box in the graph viewer, with the boxes that belong to it.
#pragma once

#include "views/pgv/texture.h"

namespace client {

class C_Client__FontCache;
class C_Fe__GrafikCache;
class C_Fe__PGVView;
struct S_FaceImage;

class C_Fe__PGVGrafikNode : public C_LibID
{
public:
    using Children = T_D_PtrArray<C_Fe__PGVGrafikNode>;

    C_Fe__PGVGrafikNode(C_Fe__PGVGrafikNode* parent, const C_Fe__PGVView& view);
    ~C_Fe__PGVGrafikNode() override;

    // With its children. Those that the record does not name any more are gone.
    void ReadRecord(C_Buffer& reader) { ReadRecord(reader, 0); }
    // For test recorders; without children.
    void WriteExport(C_Buffer& buffer, C_Fe__GrafikCache& graphics, const C_Client__FontCache& fonts) const;
    void SetNodeId(int32_t id) { SetLibId(id); }
    C_Fe__PGVGrafikNode* GetParent() const { return mpParent; }
    const Children& GetChildren() const { return mChildren; }

    // --- Where it is ---

    const C_Point3D& GetPosition() const { return mAbsPos; }
    const C_Point3D& GetSize() const { return mSize; }
    const RECT& GetScreenRect() const { return mScreenRect; }
    // With all that belongs to it.
    const C_Point3D& GetGroupMin() const { return mGroupMin; }
    const C_Point3D& GetGroupMax() const { return mGroupMax; }

    // Everything that follows from positions, sizes and the view: of this node and those below it, which are appended.
    void Relayout(std::vector<C_Fe__PGVGrafikNode*>& all);
    void Project(const S_Canvas& canvas);
    void Rescale(const C_Point3D& factors);

    // --- How far it may go ---

    bool IsFixedInView() const;
    bool IsLocked(int axis) const { return IsFixedInView() || mRelMax[axis] < 0; }
    bool IsSizeFixed(int axis) const;
    // Moves a box of that size into the limits.
    void ConstrainMove(C_Point3D& position, C_Point3D& size) const;
    void ConstrainEdges(C_Point3D& from, C_Point3D& to) const; // while its size changes
    double LimitSize(int axis, double size) const;             // as people change it
    const C_Point3D& GetGrid() const { return mGrid; }
    void MoveTo(const C_Point3D& position);
    void SetSize(const C_Point3D& size) { mSize = size; }
    C_Point3D GetRelativePosition() const { return mRelPos; }

    // --- What it is to the user ---

    bool IsShown() const { return mbVisible && !mbCut; } // not in a collapsed group nor beyond the cut
    // Of a collapsed group the node itself, but nothing in it.
    bool IsSelectable() const { return mSelectMode > 0 && mbVisible; }
    bool ComesWithItsTree() const { return mSelectMode == 2; } // to the front, when it is selected
    bool IsMarked() const { return mbMarked; }
    void SetMarked(bool marked) { mbMarked = marked; }
    bool IsInside(const C_Fe__PGVGrafikNode& ancestor) const; // or the same
    // The topmost of the group with which it moves; itself without one.
    C_Fe__PGVGrafikNode& FindGroupTop();
    bool HasPanel() const { return mbHasPanel; }
    void SetHasPanel(bool hasPanel) { mbHasPanel = hasPanel; }

    // --- Looks ---

    const S_PGVTextureFace& GetFace(int32_t viewpoint) const { return mTexture->faces[static_cast<size_t>(viewpoint)]; }
    const std::shared_ptr<const C_FLib__PGVTexture>& GetTexture() const { return mTexture; }
    std::unique_ptr<S_FaceImage>& GetFaceImage() const { return mFaceImage; } // as it was drawn last

private:
    void ReadRecord(C_Buffer& reader, int depth);
    void ReadData(C_Buffer& reader);
    void ReadChildren(C_Buffer& reader, int depth);
    bool IsBeyondCut() const;
    void UpdateGroupBounds();

    Children mChildren;
    C_Fe__PGVGrafikNode* const mpParent;
    const C_Fe__PGVView& mView;
    std::shared_ptr<const C_FLib__PGVTexture> mTexture; // many nodes look the same
    mutable std::unique_ptr<S_FaceImage> mFaceImage;

    // All scaled. Limits below 0 lock an axis.
    C_Point3D mRelPos; // in the parent
    C_Point3D mRelMin{-1, -1, -1};
    C_Point3D mRelMax{-1, -1, -1};
    C_Point3D mSize;
    C_Point3D mMinSize{kNoLower, kNoLower, kNoLower};
    C_Point3D mMaxSize{kNoUpper, kNoUpper, kNoUpper};
    C_Point3D mGrid; // of its own

    C_Point3D mAbsPos;
    C_Point3D mAbsMin;
    C_Point3D mAbsMax;
    C_Point3D mGroupMin;
    C_Point3D mGroupMax;
    RECT mScreenRect{};

    bool mbInGroup = false;
    bool mbCollapsed = false;
    bool mbMarked = false;
    bool mbVisible = true;
    bool mbCut = false;
    bool mbHasPanel = false;
    bool mbHasData = false;
    int8_t mSelectMode = 1;
};

} // namespace client
