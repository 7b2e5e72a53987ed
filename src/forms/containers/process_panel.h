// Shows the window of a parallel process inside a form of this one. The process runs on a thread of its own; the panel
// only says where its window stands.
#pragma once

#include "forms/panel.h"

namespace client {

class C_Feme_MPFPanel : public C_Feme_Panel
{
public:
    using C_Feme_Panel::C_Feme_Panel;
    void Complete(C_Buffer& reader) override;

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    bool AcceptsFocus() const override { return platform::GetWindow(m_hWnd, GW_CHILD); }

protected:
    void OnSize(UINT type, int width, int height) override;
    void OnSetFocus(CWnd* former) override;
    void OnDestroy() override;

private:
    void ReadMPFAttributes(C_Buffer& reader, uint32_t groups);

    int32_t mProcessId = 0; // 0: none
};

} // namespace client
