// The three words of bits that every element carries. The same bit means something different in each.
#pragma once

#include <cstdint>

namespace client {

enum Attribute : uint32_t {
    kVisibilityBits = 0x3, // 1: visible; every other value hides the element, and layouts treat it as absent
    kVisible = 0x1,
    kEnabled = 0x4,
    kReadOnly = 0x8,
    kPlainFrame = 0x10,
    kTransparent = 0x20,
    kColouredFrame = 0x800, // in the colours of the element's state
    kAnyFrame = kPlainFrame | kColouredFrame,
    kVerticalLayout = 0x1000, // containers; radio buttons: member of an automatic group
    kRadioGroup = 0x1000,
};

constexpr bool IsVisibleWord(uint32_t attributeWord)
{
    return (attributeWord & kVisibilityBits) == kVisible;
}

enum Style : uint32_t {
    kNoTabStop = 0x2,
    kOwnReadOnly = 0x4, // does not take read-only from its containers
    kRemembersFocus = 0x20,
    kDragTop = 0x40, // the user may drag this edge of a panel
    kDragLeft = 0x80,
    kDragRight = 0x100,
    kDragBottom = 0x200,
    kDragEdges = kDragTop | kDragLeft | kDragRight | kDragBottom,
    kHostsWindow = 0x1000, // one foreign child window fills the panel
    kRedWhileDragged = 0x2000,
    kTableCellHost = 0x4000,
    kGripsOnlyInDrag = 0x40000, // shows no grips while the mouse is only near an edge
};

enum ExStyle : uint32_t {
    kMenuVariant = 0x4,
    kWindowless = 0x8,
    kReportsPosition = 0x100,
    kShownExpanded = 0x200, // inside a hover sub-form
    kShownCollapsed = 0x400,
    kRelativeMinimumWidth = 0x10000000, // limits in 1/10000 of the container
    kRelativeMaximumWidth = 0x20000000,
    kRelativeMinimumHeight = 0x40000000,
    kRelativeMaximumHeight = 0x80000000,
};

class C_Client__StylesEx
{
public:
    uint32_t GetStyleWord() const { return mStyleWord; }
    uint32_t GetExStyleWord() const { return mExStyleWord; }
    bool HasStyle(uint32_t bits) const { return mStyleWord & bits; }
    bool HasExStyle(uint32_t bits) const { return mExStyleWord & bits; }

protected:
    uint32_t mStyleWord = 0;
    uint32_t mExStyleWord = 0;
};

} // namespace client
