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
    void UpdateButtonImage(int32_t graphicId); // below 1: the server's default icon for combo boxes, else the arrow
    void KeepArrow() { mbKeepsArrow = true; }  // for fields without a list
    int32_t LayOut(const CRect& client);       // at the right end of the field; answers its left edge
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
