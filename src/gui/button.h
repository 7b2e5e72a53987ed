// The button that paints itself: a caption and a picture in one of five arrangements, on a plain or a two-tone ground,
// with a frame, a focus rectangle, and looks for pressed and disabled. What it looks like is its owner's business: push
// buttons of forms, the buttons of message boxes, and those that open the list of a combo box.
#pragma once

#include "base/text/string_u.h"

#include "platform/draw/gdi.h"
#include "platform/framework/controls.h"

namespace client {

class C_GDIImage;

// Where the picture stands. Beside the caption it is an icon of 16 pixels; alone it stands in the middle at its own
// size.
enum class ImagePlace : uint8_t { WithCaption, Above, Right, Below, Left };
enum class ContentAlignment : uint8_t { Near, Middle, Far };

struct S_ButtonLook
{
    static constexpr COLORREF kNotSet = 0xFC000000;
    static constexpr COLORREF kDisabledText = 0x808080; // drawn as if pressed into the ground

    COLORREF fore = 0;
    COLORREF back = 0xFFFFFF;
    COLORREF frame = 0xFFFFFFFF; // -1: light and shadow of the system
    COLORREF disabledFore = kDisabledText;
    COLORREF disabledBack = kNotSet; // the button's own
    COLORREF lower = 0x00FF00;       // of the lower half, with two tones
    COLORREF around = 0x00FF00;      // outside the round corners of a button with two tones
    HFONT font = 0;                  // 0: that of the window

    bool hasEdgeFrame = false; // two pixels deep
    bool hasFrame = false;     // one line in the frame colour
    bool isTwoTone = false;
    bool usesEllipsis = false; // a caption that is too long ends in dots
    bool hidesFocusRect = false;
    bool isDropDown = false; // opens a list: in the frame's colour, with a line on its left
    bool hidesDropDownLine = false;
    uint32_t frameSides = 0; // SideFlag: these take the ground's colour

    ImagePlace imagePlace = ImagePlace::WithCaption;
    ContentAlignment alignment = ContentAlignment::Near;
    RECT padding{};        // with a picture on one side
    POINT contentOffset{}; // moves caption and picture otherwise
};

class C_Gui_Button : public CButton
{
public:
    // As an owner-drawn button, whatever else the style says.
    BOOL Create(const WCHAR* caption, DWORD style, const RECT& rect, CWnd* parent, int id);

    // Since the last painting: the owner shows the whole caption as a tooltip.
    bool IsCaptionCut() const { return mbCaptionCut; }
    // As far as the arrangement shows it; nothing without a picture.
    SIZE GetImageSize() const;

protected:
    // --- The owner's answers ---

    virtual S_ButtonLook GetLook() const = 0;
    virtual C_StringU GetCaption() const; // the window text
    // Null for none. An icon has 16 pixels on each side. The picture is drawn as it is: greyed, when it is to be.
    virtual C_GDIImage* GetButtonImage(bool /*asIcon*/, bool /*greyed*/) const { return nullptr; }

    void DrawItem(DRAWITEMSTRUCT* item) override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    UINT OnGetDlgCode() override { return DLGC_WANTALLKEYS; }

private:
    struct S_Painting;
    void PaintBackground(S_Painting& painting) const;
    void PaintCaption(const S_Painting& painting);
    void PaintImageAndCaption(const S_Painting& painting);
    void PaintFrame(const S_Painting& painting) const;
    void PaintFocus(const S_Painting& painting) const;
    void DrawCaption(const S_Painting& painting, const C_StringU& caption, RECT rect, UINT format);

    bool mbCaptionCut = false;
};

} // namespace client
