/*
 * Turns the anchoring in a creation or update record into modes, targets and limits for the edges
 * of an element. A full record replaces the whole anchoring, while a partial one changes the parts
 * that its mask names. In both cases the modes come first, since they decide which edges are
 * fixed, and limits are checked against that at the end.
 */
#include "forms/layout/anchoring.h"

#include "base/records/buffer.h"
#include "base/records/since.h"

namespace client {

namespace {

constexpr uint32_t kAllParts = 0xFFFFFFFF;

// The parts of an update, in the order of the record.
constexpr uint32_t kModes = 0x1;
// Targets are read in this order, which is not tied to the order of their bits in the mask.
constexpr Edge kTargetOrder[] = {kLeft, kRight, kTop, kBottom};
constexpr uint32_t TargetPart(Edge edge)
{
    return 0x2u << edge;
}
constexpr uint32_t kMinimumPart[] = {0x20, 0x80};
constexpr uint32_t kMaximumPart[] = {0x40, 0x100};

struct S_Fixing
{
    EdgeMode from;
    EdgeMode to;
};
constexpr S_Fixing kFixings[] = {
    {kModeTargetTopLeftFIX, kModeTargetTopLeft},
    {kModeTargetBottomRightFIX, kModeTargetBottomRight},
    {kModeProportionalFIX, kModeProportional},
    {kModePercentalFIX, kModePercental},
};

} // namespace

// The names stand in the order of the mode values, so a new mode needs its name at the same index.
// 255 lies outside the table and is handled first.
const char* GetEdgeModeName(int32_t mode)
{
    static constexpr const char* kNames[] = {
        "TopLeft                     ", "BottomRight                 ", "Proportional                ",
        "Fix                         ", "Content                     ", "TargetElementTopLeft        ",
        "TargetElementBottomRight    ", "TargetElementTopLeftFIX     ", "TargetElementBottomRightFIX ",
        "ProportionalFIX             ", "Percental                   ", "PercentalFIX                ",
    };
    if (mode == kModeContextRelated)
        return "ContextRelated or Invalid   ";
    return mode >= 0 && mode < static_cast<int32_t>(std::size(kNames)) ? kNames[mode] : "   U N K N O W N            ";
}

// A mode named FIX is stored as the mode without FIX, and the edge is marked as fixed.
void C_Client__MskAlignment::SetModes(uint32_t modes)
{
    mModes = modes;
    for (Edge edge : {kLeft, kTop, kRight, kBottom}) {
        mFix[edge] = false;
        for (const S_Fixing& fixing : kFixings) {
            if (GetMode(edge) != fixing.from)
                continue;
            // One byte for each edge, that of kBottom lowest. If that byte is 7, it becomes 5 and
            // mFix[kBottom] is set.
            const int shift = 8 * (kBottom - edge);
            mModes = (mModes & ~(0xFFu << shift)) | static_cast<uint32_t>(fixing.to) << shift;
            mFix[edge] = true;
            break;
        }
    }
}

void C_Client__MskAlignment::ReadParts(C_Buffer& reader, uint32_t mask)
{
    if (mask & kModes) {
        uint32_t modes;
        if (reader.ReadUInt32(modes))
            SetModes(modes);
    }
    for (Edge edge : kTargetOrder) {
        if (mask & TargetPart(edge))
            reader.ReadInt32(mTargets[edge]);
    }
    // Minimum and maximum of one axis stand side by side in the record, before those of the next
    // axis.
    for (Axis axis : {kHorizontal, kVertical}) {
        if (mask & kMinimumPart[axis])
            reader.ReadInt16(mMinimum[axis]);
        if (mask & kMaximumPart[axis])
            reader.ReadInt16(mMaximum[axis]);
    }
    DropUselessLimits();
}

// Limits need one edge that stays and one that moves.
void C_Client__MskAlignment::DropUselessLimits()
{
    for (Axis axis : {kHorizontal, kVertical}) {
        // If both edges are fixed or neither is, no single edge could give way.
        if (mFix[NearEdge(axis)] == mFix[FarEdge(axis)])
            mMinimum[axis] = mMaximum[axis] = -1;
        // A minimum of 0 without a maximum limits nothing, so it counts as none.
        if (mMinimum[axis] == 0 && mMaximum[axis] == -1)
            mMinimum[axis] = -1;
    }
}

bool C_Client__MskAlignment::Read(C_Buffer& reader, int32_t protocol, bool isCreation,
                                  std::unique_ptr<C_Client__MskAlignment>& anchoring)
{
    if (protocol < since::kAnchoring)
        return false;
    // Servers that send no mask give the full record at creation and nothing in updates.
    uint32_t mask = isCreation ? kAllParts : 0;
    if (protocol >= since::kAnchoringParts)
        reader.ReadUInt32(mask);
    if (mask == 0)
        return false;
    if (mask != kAllParts) {
        // An element without an anchoring has nothing that parts could change; they are read all the same.
        C_Client__MskAlignment unused;
        (anchoring ? *anchoring : unused).ReadParts(reader, mask);
        return true;
    }
    anchoring.reset();
    // Modes of 0 end the full record: no targets or limits are read, and the element is left
    // without an anchoring. The result is still true.
    if (uint32_t modes = 0; reader.ReadUInt32(modes) && modes != 0) {
        anchoring = std::make_unique<C_Client__MskAlignment>();
        anchoring->SetModes(modes);
        anchoring->ReadParts(reader, kAllParts & ~kModes);
    }
    return true;
}

} // namespace client
