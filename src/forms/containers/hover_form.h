// A panel that shows more while the mouse is over it, or while the user types in an element that it shows only then.
// Each child says in which of the two states it is shown.
#pragma once

#include "forms/panel.h"

#include <optional>

namespace client {

class C_Feme_SubmaskeHoverSubmaske : public C_Feme_Panel
{
public:
    C_Feme_SubmaskeHoverSubmaske(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_SubmaskeHoverSubmaske() override;
    void Complete(C_Buffer& reader) override;

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void UpdateChildren(bool all) override;
    void RelayoutTwice(bool includeHidden) override;
    bool IsExpanded() const { return mbExpanded; }
    void SetExpanded(bool expanded);
    // Expands the hover forms in which the mouse or the focus is, and collapses the others.
    static void TrackHoverSubForms();
    // For replays, which have no mouse: this window counts as the one under the mouse, 0 for none. Without a value, the
    // real mouse counts again.
    static void PointAt(std::optional<HWND> window);

protected:
    void UpdateFocusMark() override { RedrawWindow(nullptr, 0, RDW_INVALIDATE | RDW_FRAME); }
    void OnNcPaint() override;

private:
    void ReadColour(C_Buffer& reader, uint32_t groups);
    void SwapColours();
    void ShowChildrenOfState();

    COLORREF mHoverColour = 0; // the background of the other state
    bool mbExpanded = false;
};

} // namespace client
