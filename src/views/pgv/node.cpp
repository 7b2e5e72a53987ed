/*
 * Turns server records into a tree of boxes, derives their absolute positions and visibility, and
 * holds a dragged box within its limits. Stored coordinates are relative to the parent; Relayout
 * works down the tree to make them absolute and joins the bounds of groups on the way back.
 * Project and the limits on position read those absolute values, so Relayout must run after a
 * read, move or rescale before they are used. A node named again by a new record stays the same
 * object and keeps the picture stored in it.
 */
#include "views/pgv/node.h"

#include "base/records/buffer.h"
#include "views/pgv/node_picture.h"
#include "views/pgv/view.h"

namespace client {

// Gives a node a texture before its first data, as GetFace reads through mTexture without a check
// for null.
static const std::shared_ptr<const C_FLib__PGVTexture>& GetPlainTexture()
{
    static const auto plain = std::make_shared<const C_FLib__PGVTexture>();
    return plain;
}

C_Fe__PGVGrafikNode::C_Fe__PGVGrafikNode(C_Fe__PGVGrafikNode* parent, const C_Fe__PGVView& view)
    : mpParent(parent)
    , mView(view)
    , mTexture(GetPlainTexture())
{
}

// Defined here, where S_FaceImage is complete, because a unique_ptr cannot delete a type that is
// only declared.
C_Fe__PGVGrafikNode::~C_Fe__PGVGrafikNode() = default;

// --- Records --------------------------------------------------------------------------------------------------------

void C_Fe__PGVGrafikNode::ReadRecord(C_Buffer& reader, int depth)
{
    if (reader.ReadBoolOr(false))
        ReadData(reader);
    ReadChildren(reader, depth);
}

void C_Fe__PGVGrafikNode::ReadData(C_Buffer& reader)
{
    // Neighbouring nodes mostly look alike, so they share the texture that was read last.
    thread_local std::shared_ptr<const C_FLib__PGVTexture> last = GetPlainTexture();
    auto texture = std::make_shared<C_FLib__PGVTexture>();
    texture->ReadNested(reader);
    // An equal texture leaves the pointer as it is. The painter compares pointers to tell whether
    // the picture kept in a node is still valid, so a new pointer would make it compose the same
    // picture again.
    if (!texture->IsEqual(*mTexture)) {
        if (!texture->IsEqual(*last))
            last = std::move(texture);
        mTexture = last;
    }
    for (C_Point3D* point : {&mRelPos, &mRelMin, &mRelMax, &mSize, &mMinSize, &mMaxSize, &mGrid}) {
        C_Point3D read = UnscaleVector(*point, mView.GetScale()); // coordinates that the record lacks keep their value
        ReadPoint(reader, read);
        *point = ScaleVector(read, mView.GetScale());
        // Tests the values as read, since scaling turns -1 into another number. The texture has
        // been read by now, but not the least and greatest size.
        if (point == &mSize && read.x == -1 && read.y == -1)
            mView.TakeNaturalSize(*this, mSize);
    }
    reader.ReadBool(mbInGroup);
    reader.ReadBool(mbCollapsed);
    reader.ReadBool(mbMarked);
    reader.ReadInt8(mSelectMode);
    mbHasData = true;
}

void C_Fe__PGVGrafikNode::ReadChildren(C_Buffer& reader, int depth)
{
    constexpr int kDeepest = 1000;
    constexpr int32_t kSmallestChild = 10;
    T_D_IdList<C_Fe__PGVGrafikNode> former;
    T_D_PtrArray<C_Fe__PGVGrafikNode> twice; // holds nodes whose id the server has given more than once
    // Takes the children out so that they can return in the order of the record. It starts from
    // the end, so of children 7, 8, 7 the last 7 goes to former and the first to twice. Those that
    // no entry claims are deleted with the two lists.
    while (!mChildren.IsEmpty()) {
        C_Fe__PGVGrafikNode* child = mChildren.RemoveAt(mChildren.GetCount() - 1);
        if (!former.InsertSorted(child))
            twice.Add(child);
    }
    if (depth >= kDeepest)
        return;
    reader.ReadList(kSmallestChild, [&] {
        const int32_t id = reader.ReadInt32Or(-1);
        C_Fe__PGVGrafikNode* child = former.TakeById(id);
        if (!child) {
            child = new C_Fe__PGVGrafikNode(this, mView);
            child->SetNodeId(id);
        }
        mChildren.Add(child);
        child->ReadRecord(reader, depth + 1);
    });
}

// Writes graphics and fonts by name, as their ids differ from session to session.
static void WriteFaceExport(C_Buffer& buffer, const S_PGVTextureFace& face, C_Fe__GrafikCache& graphics,
                            const C_Client__FontCache& fonts)
{
    buffer.WriteInt16(face.flags);
    buffer.WriteInt32(face.patternOffsetX);
    buffer.WriteInt32(face.patternOffsetY);
    buffer.WriteStringA(graphics.GetGraphicName(face.image.GetId()));
    buffer.WriteStringA(graphics.GetGraphicName(face.pattern.GetId()));
    buffer.WriteBytes(face.colourAdjustments, sizeof face.colourAdjustments);
    buffer.WriteMultiString(face.text);
    buffer.WriteMultiString(fonts.GetFontText(static_cast<uint16_t>(face.textFontId)));
    buffer.WriteInt32(face.textAngle);
    buffer.WriteBytes(face.textColour, sizeof face.textColour);
    buffer.WriteBytes(face.textPosition, sizeof face.textPosition);
    buffer.WriteInt8(face.textAlignment);
    buffer.WriteInt32(face.imageAnchor);
    for (const C_Point3D* point : face.points)
        WritePoint(buffer, *point);
}

void C_Fe__PGVGrafikNode::WriteExport(C_Buffer& buffer, C_Fe__GrafikCache& graphics,
                                      const C_Client__FontCache& fonts) const
{
    for (const S_PGVTextureFace& face : mTexture->faces)
        WriteFaceExport(buffer, face, graphics, fonts);
    for (const C_Point3D* point : {&mRelPos, &mRelMin, &mRelMax, &mSize, &mMinSize, &mMaxSize})
        WritePoint(buffer, *point);
    if (mGrid != C_Point3D())
        WritePoint(buffer, mGrid);
    buffer.WriteBoolByte(mbInGroup);
    buffer.WriteBoolByte(mbCollapsed);
    buffer.WriteBoolByte(mbMarked);
    buffer.WriteInt32(mSelectMode);
}

// --- Layout ---------------------------------------------------------------------------------------------------------

void C_Fe__PGVGrafikNode::Relayout(std::vector<C_Fe__PGVGrafikNode*>& all)
{
    // The parent must already have its new position, so a node comes before its children. Only its
    // group bounds wait for them, as they are built from theirs.
    const C_Point3D origin = mpParent ? mpParent->mAbsPos : C_Point3D();
    mAbsPos = AddVector(mRelPos, origin);
    mAbsMin = AddVector(mRelMin, origin);
    mAbsMax = AddVector(mRelMax, origin);
    mbVisible = !mpParent || (mpParent->mbVisible && !mpParent->mbCollapsed);
    if (mbHasData) {
        mbCut = IsBeyondCut();
        all.push_back(this);
    }
    for (C_Fe__PGVGrafikNode* child : mChildren)
        child->Relayout(all);
    UpdateGroupBounds();
}

void C_Fe__PGVGrafikNode::Project(const S_Canvas& canvas)
{
    mScreenRect = canvas.Project(mAbsPos, mSize);
}

// The distance of the cut counts from the origin along the direction of view.
bool C_Fe__PGVGrafikNode::IsBeyondCut() const
{
    const S_AxisMap& axes = mView.GetCanvas().axes;
    const double distance = mView.GetCutDistance();
    const double from = mAbsPos[axes.depth];
    const double size = mSize[axes.depth];
    const bool isZ = axes.depth == 2;
    // A node is cut once its near side lies past the distance. Along x and y a box reaches upwards
    // from its position, but along z downwards. With a distance of 40 and high values near, a box
    // of size 20 at x = 30 has its near side at 50 and is cut; at z = 30 its near side is at 30
    // and it stays.
    if (axes.isHighNear)
        return (isZ ? from : from + size) > distance;
    return (isZ ? from - size : from) < -distance;
}

void C_Fe__PGVGrafikNode::UpdateGroupBounds()
{
    mGroupMin = mAbsPos;
    mGroupMax = AddVector(mAbsPos, mSize);
    for (C_Fe__PGVGrafikNode* child : mChildren) {
        // Leaves out the child with everything below it. The front face decides, whatever the
        // view; hidden children still count.
        if (child->GetFace(kFromFront).Has(kOutsideGroupBounds))
            continue;
        for (int axis = 0; axis < 3; ++axis) {
            mGroupMin[axis] = std::min(mGroupMin[axis], child->mGroupMin[axis]);
            mGroupMax[axis] = std::max(mGroupMax[axis], child->mGroupMax[axis]);
        }
    }
}

// Scales only the stored coordinates; the absolute ones follow with the next Relayout.
void C_Fe__PGVGrafikNode::Rescale(const C_Point3D& factors)
{
    if (mbHasData) {
        for (C_Point3D* point : {&mRelPos, &mRelMin, &mRelMax, &mSize, &mMinSize, &mMaxSize, &mGrid})
            *point = ScaleVector(*point, factors);
    }
    for (C_Fe__PGVGrafikNode* child : mChildren)
        child->Rescale(factors);
}

// --- Relations ------------------------------------------------------------------------------------------------------

bool C_Fe__PGVGrafikNode::IsInside(const C_Fe__PGVGrafikNode& ancestor) const
{
    const C_Fe__PGVGrafikNode* node = this;
    while (node && node != &ancestor)
        node = node->mpParent;
    return node;
}

C_Fe__PGVGrafikNode& C_Fe__PGVGrafikNode::FindGroupTop()
{
    for (C_Fe__PGVGrafikNode* node = this; node; node = node->mpParent) {
        // A node whose own flag is off can still move with a group: if C lies in B and B in A, and
        // only A and B have the flag, C leads to A.
        if (node->mbInGroup && !(node->mpParent && node->mpParent->mbInGroup))
            return *node;
    }
    return *this;
}

// --- Limits ---------------------------------------------------------------------------------------------------------

bool C_Fe__PGVGrafikNode::IsFixedInView() const
{
    const S_AxisMap& axes = mView.GetCanvas().axes;
    const auto isFixed = [this](int axis) { return mAbsPos[axis] == mAbsMin[axis] && mAbsPos[axis] == mAbsMax[axis]; };
    return isFixed(axes.across.axis) && isFixed(axes.down.axis);
}

bool C_Fe__PGVGrafikNode::IsSizeFixed(int axis) const
{
    return (mSize[axis] == mMinSize[axis] && mSize[axis] == mMaxSize[axis]) ||
           (mMinSize[axis] < 0 && mMinSize[axis] != kNoLower) || mMaxSize[axis] < 0 ||
           GetFace(kFromFront).Has(kSizeFromPanel);
}

double C_Fe__PGVGrafikNode::LimitSize(int axis, double size) const
{
    size = std::max(size, 0.0);
    const double least = mMinSize[axis], most = mMaxSize[axis];
    // Limits that contradict each other are ignored, as are those of a face that keeps its aspect.
    // Otherwise, with a least size of 20 and a greatest of 50, -5 and 10 become 20, and 80 becomes
    // 50.
    if (least > most || GetFace(mView.GetViewpoint()).Has(kKeepsAspect))
        return size;
    if (least >= 0)
        size = std::max(size, least);
    return most >= 0 ? std::min(size, most) : size;
}

void C_Fe__PGVGrafikNode::ConstrainMove(C_Point3D& position, C_Point3D& size) const
{
    if (IsFixedInView()) {
        position = mAbsPos;
        size = mSize;
        return;
    }
    for (int axis = 0; axis < 3; ++axis) {
        if (mRelMax[axis] < 0) {
            position[axis] = mAbsPos[axis];
            continue;
        }
        if (mAbsMin[axis] != kNoLower)
            position[axis] = std::max(position[axis], mAbsMin[axis]);
        // The upper limit holds for the far edge and has the last word: with limits of 0 and 100,
        // a box of size 30 dragged to 90 lands at 70, and one of size 120 at -20.
        if (mAbsMax[axis] != kNoUpper)
            position[axis] = std::min(position[axis], mAbsMax[axis] - size[axis]);
    }
}

void C_Fe__PGVGrafikNode::ConstrainEdges(C_Point3D& from, C_Point3D& to) const
{
    const bool isFixed = IsFixedInView();
    for (int axis = 0; axis < 3; ++axis) {
        if (isFixed || mRelMax[axis] < 0) {
            // Shifts the far edge along with the near one, so that the size stays. This must come
            // first, as it needs the old near edge.
            to[axis] += mAbsPos[axis] - from[axis];
            from[axis] = mAbsPos[axis];
            continue;
        }
        // An edge stops at the opposite one, so the box can shrink to nothing but not turn over:
        // with a lower limit of 50, edges at 20 and 40 both end at 40.
        if (mAbsMin[axis] != kNoLower)
            from[axis] = std::min(std::max(from[axis], mAbsMin[axis]), to[axis]);
        if (mAbsMax[axis] != kNoUpper)
            to[axis] = std::max(std::min(to[axis], mAbsMax[axis]), from[axis]);
    }
}

// Measures from where the parent stood at the last Relayout; mAbsPos itself stays unchanged until
// the next one.
void C_Fe__PGVGrafikNode::MoveTo(const C_Point3D& position)
{
    mRelPos = SubtractVector(position, mpParent ? mpParent->mAbsPos : C_Point3D());
}

} // namespace client
