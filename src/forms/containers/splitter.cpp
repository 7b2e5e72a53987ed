#include "forms/containers/splitter.h"

#include "forms/element_types.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr uint32_t kHoverLengthGroup = 0x10000;
constexpr uint32_t kBarImageGroup = 0x20000;
constexpr uint32_t kSideBySide = 0x4000; // attribute

} // namespace

// --- A pane ---------------------------------------------------------------------------------------------------------

C_Fe__SplitterPanel::C_Fe__SplitterPanel(C_Feme_Splitter& splitter, int32_t id, uint32_t attributes)
{
    SetType(FindElementType(COM_CreateSplitterPane));
    mForm = splitter.GetForm();
    mParent = &splitter;
    mAttributeWord = attributes;
    SetId(id);
    GetController()->RegisterElement(this);
    splitter.AddChild(this);
}

void C_Fe__SplitterPanel::CreatePane(C_Buffer& reader)
{
    CreateBareWindow();
    ReadShortcuts(reader);
    FinishWindow(m_hWnd);
}

// --- The record -----------------------------------------------------------------------------------------------------

C_Feme_Splitter::C_Feme_Splitter(C_Buffer& reader, C_Client__Form* form)
    : T_WindowContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, false)
{
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
}

C_Client__Element* C_Feme_Splitter::Create(C_Buffer& reader, C_Client__Form* form)
{
    auto* splitter = new C_Feme_Splitter(reader, form);
    splitter->CreateElementWindow();
    splitter->CreatePanes(reader);
    splitter->ReadBar(reader, kAllGroups);
    splitter->FinishWindow(splitter->m_hWnd);
    return splitter;
}

void C_Feme_Splitter::CreatePanes(C_Buffer& reader)
{
    int32_t ids[2];
    for (int32_t& id : ids)
        id = reader.ReadInt32Or(-1);
    for (int i = 0; i < 2; ++i)
        mPanes[i] = new C_Fe__SplitterPanel(*this, ids[i], static_cast<uint32_t>(reader.ReadInt32Or(0)));
    for (C_Fe__SplitterPanel* pane : mPanes)
        pane->CreatePane(reader);
}

void C_Feme_Splitter::ReadBar(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    if (groups & kHoverLengthGroup && protocol >= 161)
        reader.ReadInt32(mHoverLength);
    if (groups & kBarImageGroup && protocol >= 241)
        reader.ReadInt32(mBarImageId);
}

void C_Feme_Splitter::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    if (groups != kAllGroups)
        return ReadBar(reader, groups);
    for ([[maybe_unused]] const C_Fe__SplitterPanel* pane : mPanes)
        reader.ReadInt32Or(0); // their ids stay
}

void C_Feme_Splitter::ApplyStyles(uint32_t oldAttributes)
{
    T_WindowContainer::ApplyStyles(oldAttributes);
    ApplyWindowStyles(FrameStyle::None);
}

// --- Layout ---------------------------------------------------------------------------------------------------------

void C_Feme_Splitter::RecalcLayout(bool, bool includeHidden)
{
    const SIZE size = GetPanelClientSize();
    const S_Rect4 first = mAttributeWord & kSideBySide ? S_Rect4{0, 0, size.cx / 2, size.cy}
                                                       : S_Rect4{0, 0, size.cx, size.cy / 2};
    const S_Rect4 second = mAttributeWord & kSideBySide ? S_Rect4{size.cx / 2, 0, size.cx, size.cy}
                                                        : S_Rect4{0, size.cy / 2, size.cx, size.cy};
    mPanes[0]->SetWindowRect(first, true);
    mPanes[1]->SetWindowRect(second, true);
    UpdateChildren(includeHidden);
}

} // namespace client
