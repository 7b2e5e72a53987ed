#include "table_elements/tree_nodes.h"

#include "base/records/since.h"

#include <unordered_map>

namespace client {

namespace {

constexpr int32_t kDeepest = 1000;

enum NodeField : uint32_t {
    kText = 0x1,
    kImage = 0x2,
    kMark = 0x4,
    kState = 0x8,
    kCells = 0x10,
    kLook = 0x40,
    kLookupId = 0x80,
};

} // namespace

void S_NodeLook::Read(C_Buffer& reader, int32_t protocol)
{
    const auto take = [](int32_t& target, int32_t value) { target = value == kUnchanged ? target : value; };
    take(fontId, reader.ReadInt16Or(kUnchanged));
    if (protocol >= since::kNodeFormats)
        take(formatId, reader.ReadInt16Or(kUnchanged));
    take(textColour, reader.ReadInt32Or(kUnchanged));
    take(backColour, reader.ReadInt32Or(kUnchanged));
}

void S_NodeCell::Read(C_Buffer& reader, int32_t protocol)
{
    constexpr uint8_t kHasLook = 0x80, kHasTag = 0x40, kKindBits = 0x3F;
    const auto flags = static_cast<uint8_t>(reader.ReadInt8Or(0));
    if (flags == 0)
        return;
    if (flags & kHasLook)
        look.Read(reader, protocol);
    isReadOnly = reader.ReadInt32Or(0) & 1;
    reader.ReadInt32(extraValue);
    if (flags & kHasTag && protocol >= since::kNodeTags)
        reader.ReadInt32(tag);
    kind = flags & kKindBits;
    switch (kind) {
    case kText: reader.ReadMultiStringU(text); break;
    case kInteger:
    case kInteger2: value = reader.ReadInt32Or(0); break;
    case kImage:
        value = reader.ReadInt32Or(0);
        reader.ReadInt32(imageId);
        break;
    case kDate:
        if (protocol < since::kDatesWithTime)
            value = reader.ReadInt32Or(-1);
        else
            reader.ReadDouble(value);
        break;
    case kNumber:
    case kCurrency: reader.ReadDouble(value); break;
    case kShownNumber:
        reader.ReadDouble(value);
        reader.ReadMultiStringU(text);
        break;
    default: break;
    }
}

const C_Fe__TreeNode::S_Extras& C_Fe__TreeNode::GetExtras() const
{
    static const S_Extras kNone;
    return mExtras ? *mExtras : kNone;
}

C_Fe__TreeNode::S_Extras& C_Fe__TreeNode::EnsureExtras()
{
    if (!mExtras)
        mExtras = std::make_unique<S_Extras>();
    return *mExtras;
}

C_Fe__TreeNode* C_Fe__TreeNode::FindBelow(int32_t key) const
{
    for (const auto& child : mChildren.Get()) {
        C_Fe__TreeNode* const found = child->GetId() == key ? child.get() : child->FindBelow(key);
        if (found)
            return found;
    }
    return nullptr;
}

bool C_Fe__TreeNode::ReadFromServer(S_Reading& reading)
{
    uint32_t flags;
    if (reading.depth >= kDeepest || !reading.reader.ReadUInt32(flags))
        return false;
    number = ++reading.lastNumber;
    ++reading.depth;
    const bool isWhole = flags ? ReadOwnFields(reading, flags) && ReadChildren(reading) : ReadNamedChildren(reading);
    --reading.depth;
    return isWhole;
}

bool C_Fe__TreeNode::ReadOwnFields(S_Reading& reading, uint32_t flags)
{
    C_Buffer& reader = reading.reader;
    if (flags & kLookupId && reading.protocol >= since::kNodeLookups)
        reader.ReadInt32(lookupId);
    if (flags & kText)
        reader.ReadMultiStringU(text);
    if (flags & kMark)
        reader.ReadInt32(images[1]);
    if (flags & kImage)
        reader.ReadInt32(images[0]);
    if (flags & kState)
        reader.ReadUInt32(state);
    if (flags & kLook)
        EnsureExtras().look.Read(reader, reading.protocol);
    if (!(flags & kCells))
        return true;
    std::vector<S_NodeCell>& cells = EnsureExtras().cells;
    for (int32_t i = 0; i < reading.cellCount; ++i) {
        if (reader.IsRecordUsedUp())
            return false;
        if (static_cast<size_t>(i) == cells.size())
            cells.emplace_back();
        cells[static_cast<size_t>(i)].Read(reader, reading.protocol);
    }
    return true;
}

// Reads all children in their order. A child that is not named again is deleted.
bool C_Fe__TreeNode::ReadChildren(S_Reading& reading)
{
    std::unordered_map<int32_t, std::unique_ptr<C_Fe__TreeNode>> former;
    for (auto& child : mChildren.Take())
        former[child->GetId()] = std::move(child);
    const int32_t count = reading.reader.ReadInt32Or(0);
    if (count <= 0)
        return true;
    constexpr int64_t kLeastBytes = 8; // the least size of a child in the record
    std::vector<std::unique_ptr<C_Fe__TreeNode>>& children = mChildren.Change();
    children.reserve(static_cast<size_t>(std::min<int64_t>(count, reading.reader.GetBytesLeft() / kLeastBytes)));
    for (int32_t i = 0; i < count; ++i) {
        int32_t key;
        if (!reading.reader.ReadInt32(key))
            return false;
        const auto known = former.find(key);
        children.push_back(known != former.end() && known->second ? std::move(known->second)
                                                                  : std::make_unique<C_Fe__TreeNode>(key, this));
        if (!children.back()->ReadFromServer(reading))
            return false;
    }
    return true;
}

// This node has not changed, only some of the nodes below it.
bool C_Fe__TreeNode::ReadNamedChildren(S_Reading& reading)
{
    const int32_t count = reading.reader.ReadInt32Or(0);
    std::unordered_map<int32_t, C_Fe__TreeNode*> children;
    if (count > 0) {
        for (const auto& child : mChildren.Get())
            children[child->GetId()] = child.get();
    }
    for (int32_t i = 0; i < count; ++i) {
        int32_t key;
        if (!reading.reader.ReadInt32(key))
            return false;
        C_Fe__TreeNode nobody(key);
        const auto child = children.find(key);
        if (!(child == children.end() ? &nobody : child->second)->ReadFromServer(reading))
            return false;
    }
    return true;
}

} // namespace client
