#include "forms/containers/process_panel.h"

#include "base/records/buffer.h"
#include "forms/controller.h"
#include "forms/form.h"
#include "forms/process_frames.h"

namespace client {

void C_Feme_MPFPanel::Complete(C_Buffer& reader)
{
    C_Feme_Panel::Complete(reader);
    ReadMPFAttributes(reader, kAllGroups);
}

uint32_t C_Feme_MPFPanel::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Feme_Panel::ApplyServerUpdate(reader);
    ReadMPFAttributes(reader, groups);
    return groups;
}

void C_Feme_MPFPanel::ReadMPFAttributes(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kProcessGroup = 0x10000;
    if (!(groups & kProcessGroup))
        return;
    I_ProcessFrames* frame = GetProcessFrames(GetForm()->GetOwnerController().GetMainFrame());
    // The former process is taken out only if no other panel has it by now.
    if (frame)
        frame->DetachMPFProcess(mProcessId, GetId());
    mProcessId = 0;
    reader.ReadInt32(mProcessId);
    if (mProcessId && GetId() != -1 && frame)
        frame->ShowMPFProcess(mProcessId, m_hWnd, GetId(), GetFillColour());
}

void C_Feme_MPFPanel::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    NoteResize();
    if (const HWND hosted = platform::GetWindow(m_hWnd, GW_CHILD))
        platform::MoveWindow(hosted, 0, 0, width, height, TRUE);
}

// The focus goes on to the form inside. What the user typed elsewhere is sent first.
void C_Feme_MPFPanel::OnSetFocus(CWnd* former)
{
    C_Feme_Panel::OnSetFocus(former);
    OnFocusChange(nullptr);
    const HWND hosted = platform::GetWindow(m_hWnd, GW_CHILD);
    if (hosted && GetForm()->TakesInput()) // otherwise a dialog has the focus
        platform::SetFocus(hosted);
}

// The process lives on without a panel.
void C_Feme_MPFPanel::OnDestroy()
{
    if (I_ProcessFrames* frame = GetProcessFrames(GetForm()->GetOwnerController().GetMainFrame()); frame)
        frame->DetachMPFProcess(mProcessId, GetId());
    C_Feme_Panel::OnDestroy();
}

} // namespace client
