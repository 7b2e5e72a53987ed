// Buttons beside and below each other, as toolbars and ribbons have them. They are pressed with the mouse. What does
// not fit is in a menu that opens at the end of the band.
//
// Derived classes place the buttons, draw them and act when one is pressed.
#pragma once

#include "base/client.h"

#include "platform/framework/wnd.h"

namespace client {

struct S_BandButton
{
    RECT rect{0, 0, 0, 0};  // empty: the button is not shown at all
    DWORD litSince = 0;     // when the mouse came to it; 0: it is not lit
    bool isLeftOut = false; // there is no room for it
};

// A small triangle that points down, in the middle of the rectangle.
void DrawDownArrow(HDC dc, const RECT& rect, COLORREF colour);

class C_Gui_ButtonBand : public CWnd
{
public:
    static constexpr int32_t kNoButton = -1;
    static constexpr int32_t kMoreButton = -2; // opens the menu of what does not fit

    int32_t HitTest(POINT point) const;
    RECT GetButtonScreenRect(int32_t index) const; // empty when it is not seen

protected:
    // --- Answered by derived classes ---

    virtual int32_t GetButtonCount() const = 0;
    virtual S_BandButton& GetButton(int32_t index) = 0;
    virtual bool IsUsable(int32_t index) const = 0; // neither a separator nor disabled
    virtual bool OpensMenu(int32_t index) const = 0;
    // The button that lights up together with this one.
    virtual int32_t GetPartner(int32_t /*index*/) const { return kNoButton; }
    virtual int32_t GetButtonId(int32_t index) const { return index; } // stays the same when other buttons come or go

    virtual void PlaceButtons(SIZE client) = 0;
    virtual void PaintBand(HDC dc) = 0;
    virtual void PaintMoreButton(HDC dc, const RECT& rect) = 0;

    virtual void OnButtonPressed(int32_t index) = 0;
    virtual void OnMenuWanted(int32_t index) = 0; // kMoreButton: the menu of all that does not fit

    // --- For derived classes ---

    void LayOut(); // after buttons, texts or sizes changed
    bool IsLit(int32_t index) const;
    bool IsPressed(int32_t index) const { return mPressed == index; }
    bool IsInSight(int32_t index) const;
    bool IsLeftOut(int32_t index) const { return At(index).isLeftOut; }
    void ShowAsPressed(int32_t index) { mLastPressed = index; } // in the next picture of the form
    // Drops a waiting mouse press in this area: the press that closed a menu must not open it again.
    void DropPressOn(const RECT& onScreen);

    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnSize(UINT type, int cx, int cy) override;
    void OnTimer(UINT_PTR id) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnMouseLeave() override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override { OnLButtonDown(flags, point); }
    void OnLButtonUp(UINT flags, CPoint point) override;

private:
    const S_BandButton& At(int32_t index) const;
    S_BandButton& At(int32_t index) { return index == kMoreButton ? mMore : GetButton(index); }
    bool CanPress(int32_t index) const { return index == kMoreButton || (index >= 0 && IsUsable(index)); }
    void LeaveOut(SIZE client);
    void Light(int32_t index);
    void FadeLights();
    void ForgetPress();
    bool IsUnderMouse(int32_t index) const;

    S_BandButton mMore;
    int32_t mPressed = kNoButton;
    int32_t mPressedId = 0;
    int32_t mLastPressed = kNoButton; // until the next picture of the form
};

} // namespace client
