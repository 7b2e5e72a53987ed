// Two panels with a bar between them that the user drags.
#pragma once

#include "forms/panel.h"
#include "forms/window_element.h"

namespace client {

class C_Feme_Splitter;

// One of the two. The server fills it like any panel.
class C_Fe__SplitterPanel : public C_Feme_Panel
{
public:
    C_Fe__SplitterPanel(C_Feme_Splitter& splitter, int32_t id, uint32_t attributes);
    void CreatePane(C_Buffer& reader); // makes the window and reads the keys that concern the pane
};

class C_Feme_Splitter : public T_WindowContainer<CWnd>
{
public:
    C_Feme_Splitter(C_Buffer& reader, C_Client__Form* form);
    static C_Client__Element* Create(C_Buffer& reader, C_Client__Form* form);

    void CreateElementWindow() override { CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId()); }
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void RecalcLayout(bool adjustScrollSizes, bool includeHidden) override;

protected:
    void ApplyStyles(uint32_t oldAttributes) override;

private:
    void CreatePanes(C_Buffer& reader);
    void ReadBar(C_Buffer& reader, uint32_t groups);

    C_Fe__SplitterPanel* mPanes[2] = {}; // the left or upper one first
    int32_t mHoverLength = -1;           // of the first pane while the mouse is over it
    int32_t mBarImageId = -1;
};

} // namespace client
