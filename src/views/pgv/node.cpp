#include "views/pgv/node.h"

namespace client {

C_Fe__PGVGrafikNode::C_Fe__PGVGrafikNode(C_Fe__PGVGrafikNode* parent)
    : mpParent(parent)
{
}

C_Fe__PGVGrafikNode::~C_Fe__PGVGrafikNode() = default;

C_Fe__PGVGrafikNode* C_Fe__PGVGrafikNode::FindById(int32_t id)
{
    if (GetId() == id)
        return this;
    for (C_Fe__PGVGrafikNode* child : mChildren) {
        if (C_Fe__PGVGrafikNode* found = child->FindById(id))
            return found;
    }
    return nullptr;
}

void C_Fe__PGVGrafikNode::ReadRecord(C_Buffer& reader, int depth)
{
    if (reader.ReadBoolOr(false))
        ReadData(reader);
    ReadChildren(reader, depth);
}

void C_Fe__PGVGrafikNode::ReadData(C_Buffer& reader)
{
    mTexture.ReadNested(reader);
    for (C_Point3D* point : {&mRelPos, &mRelMin, &mRelMax, &mSize, &mMinSize, &mMaxSize, &mGrid})
        ReadPoint(reader, *point);
    reader.ReadBool(mbInGroup);
    reader.ReadBool(mbCollapsed);
    reader.ReadBool(mbMarked);
    reader.ReadInt8(mSelectMode);
}

void C_Fe__PGVGrafikNode::ReadChildren(C_Buffer& reader, int depth)
{
    constexpr int kDeepest = 1000;
    constexpr int32_t kSmallestChild = 10;
    T_PtrArray<C_Fe__PGVGrafikNode> former;
    while (!mChildren.IsEmpty())
        former.Add(mChildren.RemoveAt(0));
    if (depth < kDeepest) {
        reader.ReadList(kSmallestChild, [&] {
            const int32_t id = reader.ReadInt32Or(-1);
            int32_t place = 0;
            while (place < former.GetCount() && former[place]->GetId() != id)
                ++place;
            C_Fe__PGVGrafikNode* child = former.RemoveAt(place);
            if (!child) {
                child = new C_Fe__PGVGrafikNode(this);
                child->SetNodeId(id);
            }
            mChildren.Add(child);
            child->ReadRecord(reader, depth + 1);
        });
    }
    for (C_Fe__PGVGrafikNode* dropped : former)
        delete dropped;
}

} // namespace client
