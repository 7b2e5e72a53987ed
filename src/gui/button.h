// The button that paints itself: a caption and a picture in one of five arrangements, on a background of one or two
// colours, with a frame, a focus rectangle, and looks for pressed and disabled. Push buttons of forms, the buttons of
// message boxes and those that open the list of a combo box derive from it and choose the look.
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
    static constexpr COLORREF kDisabledText = 0x808080; // drawn with a highlight, as if engraved

    COLORREF fore = 0;
    COLORREF back = 0xFFFFFF;
    COLORREF frame = 0xFFFFFFFF; // -1: light and shadow of the system
    COLORREF disabledFore = kDisabledText;
    COLORREF disabledBack = kNotSet; // kNotSet: the same as `back`
    COLORREF lower = 0x00FF00;       // of the lower half, if isTwoTone
    COLORREF around = 0x00FF00;      // outside the round corners, if isTwoTone
    HFONT font = 0;                  // 0: the window's font

    bool hasEdgeFrame = false; // two pixels deep
    bool hasFrame = false;     // one line in the frame colour
    bool isTwoTone = false;
    bool usesEllipsis = false; // a caption that is too long ends in dots
    bool hidesFocusRect = false;
    bool isDropDown = false; // the button opens a list: it is filled in the frame's colour, with a line on its left
    bool hidesDropDownLine = false;
    uint32_t frameSides = 0; // SideFlag: these sides take the colour of the background

    ImagePlace imagePlace = ImagePlace::WithCaption;
    ContentAlignment alignment = ContentAlignment::Near;
    RECT padding{};        // around the content, unless imagePlace is WithCaption
    POINT contentOffset{}; // moves caption and picture if imagePlace is WithCaption
};

class C_Gui_Button : public CButton
{
public:
    // The window becomes an owner-drawn button, whatever type `style` names.
    BOOL Create(const WCHAR* caption, DWORD style, const RECT& rect, CWnd* parent, int id);

    // Whether the last painting shortened the caption. The owner then shows the whole caption as a tooltip.
    bool IsCaptionCut() const { return mbCaptionCut; }
    // The size in which the picture is shown; 0, 0 without a picture.
    SIZE GetImageSize() const;

protected:
    // --- Answered by derived classes ---

    virtual S_ButtonLook GetLook() const = 0;
    virtual C_StringU GetCaption() const; // the window text
    // Null: no picture. An icon has 16 pixels on each side. The button draws the picture unchanged, so it must come
    // greyed when `greyed` is set.
    virtual C_GDIImage* GetButtonImage(bool /*asIcon*/, bool /*greyed*/) const { return nullptr; }

    void DrawItem(DRAWITEMSTRUCT* item) override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    UINT OnGetDlgCode() override { return DLGC_WANTALLKEYS; }

private:
    struct S_Painting;
    void PaintBackground(S_Painting& painting) const;
    void PaintCaption(const S_Painting& painting);
    void PaintImageAndCaption(const S_Painting& painting);
    static void PaintImage(const S_Painting& painting, C_GDIImage& image,
                           RECT& room); // leaves the room for the caption
    void PaintFrame(const S_Painting& painting) const;
    void PaintFocus(const S_Painting& painting) const;
    void DrawCaption(const S_Painting& painting, const C_StringU& caption, RECT rect, UINT format);

    bool mbCaptionCut = false;
};

} // namespace client
