// The button at the right end of a field. It opens the list, or whatever drops
// down.
#pragma once

#include "forms/element.h"
#include "gui/button.h"

namespace client {

class C_Fe__ComboboxButton : public C_Gui_Button
{
public:
    explicit C_Fe__ComboboxButton(C_Client__Element& owner)
        : mOwner(owner)
    {
    }

    bool CreateFor(CWnd& parent);
    // An id below 1 stands for the server's default icon for combo boxes, or else for the arrow.
    void UpdateButtonImage(int32_t graphicId);
    void KeepArrow() { mbKeepsArrow = true; } // for fields without a list, which always show the arrow
    // Places the button at the right end of the field and returns its left edge.
    int32_t LayOut(const CRect& client);
    // Draws light lines where the button touches the field's frame. `dc` is that of the field's window.
    void PaintSurround(HDC dc) const;

    static constexpr int kId = 101;

protected:
    S_ButtonLook GetLook() const override;
    C_GDIImage* GetButtonImage(bool asIcon, bool greyed) const override;
    void OnSetFocus(CWnd* former) override;
    void OnKillFocus(CWnd* next) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnCaptureChanged(CWnd* next) override;

private:
    C_Client__Element& mOwner;
    int32_t mImageId = -1;
    bool mbKeepsArrow = false;
};

} // namespace client
