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

    // Reads this node and its children. Children that the record does not name are deleted.
    void ReadRecord(C_Buffer& reader) { ReadRecord(reader, 0); }
    // Writes the node without its children for test recorders.
    void WriteExport(C_Buffer& buffer, C_Fe__GrafikCache& graphics, const C_Client__FontCache& fonts) const;
    void SetNodeId(int32_t id) { SetLibId(id); }
    C_Fe__PGVGrafikNode* GetParent() const { return mpParent; }
    const Children& GetChildren() const { return mChildren; }

    // --- Position ---

    const C_Point3D& GetPosition() const { return mAbsPos; }
    const C_Point3D& GetSize() const { return mSize; }
    const RECT& GetScreenRect() const { return mScreenRect; }
    // The bounds of the node together with those below it that count as its group.
    const C_Point3D& GetGroupMin() const { return mGroupMin; }
    const C_Point3D& GetGroupMax() const { return mGroupMax; }

    // Computes everything that depends on positions, sizes and the view, for this node and those below it, and appends
    // them all to the list.
    void Relayout(std::vector<C_Fe__PGVGrafikNode*>& all);
    void Project(const S_Canvas& canvas);
    void Rescale(const C_Point3D& factors);

    // --- Limits ---

    bool IsFixedInView() const;
    bool IsLocked(int axis) const { return IsFixedInView() || mRelMax[axis] < 0; }
    bool IsSizeFixed(int axis) const;
    // Moves a box of the given size into the limits.
    void ConstrainMove(C_Point3D& position, C_Point3D& size) const;
    void ConstrainEdges(C_Point3D& from, C_Point3D& to) const; // the same while the user drags an edge
    // Applies the least and the greatest size when the user resizes the node.
    double LimitSize(int axis, double size) const;
    const C_Point3D& GetGrid() const { return mGrid; }
    void MoveTo(const C_Point3D& position);
    void SetSize(const C_Point3D& size) { mSize = size; }
    C_Point3D GetRelativePosition() const { return mRelPos; }

    // --- Visibility and selection ---

    bool IsShown() const { return mbVisible && !mbCut; } // false inside a collapsed group and beyond the cut
    // A collapsed group can be selected itself, but not the nodes in it.
    bool IsSelectable() const { return mSelectMode > 0 && mbVisible; }
    // Selecting the node brings those below it to the front as well.
    bool ComesWithItsTree() const { return mSelectMode == 2; }
    bool IsMarked() const { return mbMarked; }
    void SetMarked(bool marked) { mbMarked = marked; }
    bool IsInside(const C_Fe__PGVGrafikNode& ancestor) const; // also true for the node itself
    // Returns the topmost node of the group that moves with this one, or the node itself if it is in no group.
    C_Fe__PGVGrafikNode& FindGroupTop();
    bool HasPanel() const { return mbHasPanel; }
    void SetHasPanel(bool hasPanel) { mbHasPanel = hasPanel; }

    // --- Looks ---

    const S_PGVTextureFace& GetFace(int32_t viewpoint) const { return mTexture->faces[static_cast<size_t>(viewpoint)]; }
    const std::shared_ptr<const C_FLib__PGVTexture>& GetTexture() const { return mTexture; }
    // The image as last drawn, kept for the next painting.
    std::unique_ptr<S_FaceImage>& GetFaceImage() const { return mFaceImage; }

private:
    void ReadRecord(C_Buffer& reader, int depth);
    void ReadData(C_Buffer& reader);
    void ReadChildren(C_Buffer& reader, int depth);
    bool IsBeyondCut() const;
    void UpdateGroupBounds();

    Children mChildren;
    C_Fe__PGVGrafikNode* const mpParent;
    const C_Fe__PGVView& mView;
    std::shared_ptr<const C_FLib__PGVTexture> mTexture; // shared, as many nodes look the same
    mutable std::unique_ptr<S_FaceImage> mFaceImage;

    // All coordinates are scaled. A maximum below 0 locks its axis.
    C_Point3D mRelPos; // relative to the parent
    C_Point3D mRelMin{-1, -1, -1};
    C_Point3D mRelMax{-1, -1, -1};
    C_Point3D mSize;
    C_Point3D mMinSize{kNoLower, kNoLower, kNoLower};
    C_Point3D mMaxSize{kNoUpper, kNoUpper, kNoUpper};
    C_Point3D mGrid; // the node's own grid, used instead of the viewer's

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
