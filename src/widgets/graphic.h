// The picture element: a still image, an animation or a drawing, in several display modes. Labels may lie on it. It
// reports clicks in the coordinates of the picture.
#pragma once

#include "forms/context_menu.h"
#include "forms/unsent_choice.h"
#include "forms/window_element.h"
#include "services/element_drag.h"
#include "services/element_drop.h"
#include "widgets/graphic_mover.h"
#include "widgets/metafile_view.h"

#include "graphics/decoders/animation.h"
#include "graphics/gdi/gdi_image.h"
#include "graphics/values/image_value.h"
#include "platform/framework/controls.h"

#include <optional>

namespace client {

// A line or a rectangle that the user draws over the picture.
struct S_GrafikShape
{
    enum Kind : int32_t { kLine = 0, kRectangle = 1 } kind = kLine;
    bool isDrawing = false;
    POINT start{0, 0};
    POINT end{0, 0};

    // `constrained`, while Shift is held: the end lies on the diagonal.
    void SetEnd(POINT point, bool constrained);
    void Draw(HDC dc) const;
};

class C_Feme_Grafik : public T_WindowContainer<CWnd>,
                      public C_Client__ContextMenu,
                      public C_Fe_DelayedRenderDrag,
                      public C_Fe_DelayedRenderDrop
{
public:
    C_Feme_Grafik(C_Buffer& reader, C_Client__Form* form);
    ~C_Feme_Grafik() override;
    static const S_WidgetCommands kCommands;
    void Complete(C_Buffer& reader) override;

    bool AcceptsFocus() const override;
    COLORREF GetBackColor() const override; // returns the colour of the parent
    void CreateElementWindow() override;
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void AddChild(C_Client__Element* child) override;
    int32_t RemoveChild(C_Client__Element* child) override;
    void WriteXmlContent(C_XmlString& xml) const override;
    // Draws the part of the picture that the label covers, with everything that lies on it.
    void PaintBehind(const C_Client__Element& label, HDC dc);

    bool UsesGivenSize() const override { return mbStretch && mbKeepAspect; }
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;

    void SetPlacement(int32_t mode); // how the picture is sized and aligned
    void ShowPartOfMetafile(int32_t left, int32_t top, int32_t right, int32_t bottom);
    void LetDrawShape(const C_StringA& kind); // the shape that the user may draw: "LINE", "RECTANGLE"; others: none
    void SetDragText(const C_MultiString& text) { mDragText = text.GetU(); }

    DROPEFFECT GetLocalDragFormats(std::vector<UINT>& formats) const override;
    bool GetDragImage(HGLOBAL& packedBitmap) const override;
    bool GetDragMetafile(C_StringA& bytes) const override;
    void WriteDropTarget(C_Buffer& buffer, const POINT& point, S_Place& place) override;

protected:
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    void ApplyStyles(uint32_t oldAttributes) override;

    void OnPaint() override;
    void OnNcPaint() override { PaintFrame(kGenericColours); }
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnSize(UINT type, int cx, int cy) override;
    void OnDestroy() override;
    void OnTimer(UINT_PTR id) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnRButtonDown(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnCaptureChanged(CWnd*) override { EndDrawing(); }
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point) override;
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnSetFocus(CWnd* former) override;
    void OnKillFocus(CWnd* next) override;
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    enum class Place : uint8_t { Near = 1, Middle = 2, Far = 3 };
    enum class Zoom { In, Out, Reset };

    void CreateZoomButtons();

    // The picture
    void ResetGraphic();
    void SetGraphic(int32_t id);
    void PlaceMetafile();
    bool LoadAnimation(const C_StringA& bytes);
    C_ImageValue* GetShownImage();
    void FollowSizeAttributes();
    SIZE StretchOver(SIZE area, SIZE picture) const;
    void PrepareImage();
    Interpolation GetInterpolation() const;
    bool IsGreyed() const;
    void ComputeOffset(int32_t width, int32_t height);
    SIZE GetPictureSize() const;

    // Painting
    void Render(HDC dc);
    void DrawPicture(HDC dc, const RECT& area);
    bool HasHoverLook() const;
    static constexpr UINT_PTR kHoverTimer = 10;
    void StartHover();
    void EndHover();

    // What the user does
    POINT ClientToPicture(POINT client) const;
    void SendClick(POINT picture, bool mayBecomeDouble = true);
    void SendDoubleClick(POINT picture);
    void SendHoverPosition(POINT picture);
    void Press(POINT point);
    void UpdateWebPages() const; // tells web pages which text they get when the picture is dropped there
    bool EndDrawing();           // false: no shape was being drawn
    void FinishShape(POINT point);
    void ChangeZoom(Zoom change);
    void SetZoomMode(bool on);

    // Moving; places in the content of the panel
    void StartMove(POINT point);
    void StepMove(bool isLast);
    void MoveTo(POINT wanted, SIZE size, bool isLast);
    void PutAt(POINT place, SIZE size, bool tellsServer);
    void EndMove();
    void GiveUpMove(); // the picture goes back
    void LetGo();
    POINT GetPlace() const;
    POINT GetParentScroll() const;

    int32_t mGraphicId = -1;
    int32_t mFocusGraphicId = -1;
    int32_t mHoverGraphicId = -1;
    bool mbStretch = false;
    bool mbKeepAspect = false;
    bool mbTile = false;
    bool mbFitWithAspect = false;
    bool mbNoNegativeOffset = false;
    Place mHorizontal = Place::Middle;
    Place mVertical = Place::Middle;

    std::unique_ptr<C_GDIImage> mDisplayed; // the picture at the size at which it is drawn
    S_AnimationHolder mAnimation;
    C_MetafileView mMetafile;
    POINT mOffset{0, 0};
    double mScale[2] = {1, 1}; // pixels of the picture for a pixel on the screen
    bool mbDisabledLook = false;
    bool mbLabelsToBottom = false;

    bool mbHovering = false;
    std::optional<POINT> mLastHover; // the last hover position that was sent
    C_StringU mDragText;             // for web pages, onto which the picture may be dragged
    std::optional<S_GrafikShape> mShape;
    S_GrafikMover mMover;
    C_UnsentChoice mUnsentPlace{*this};
    std::unique_ptr<CButton> mZoomButtons[3];
    bool mbZoomMode = false;
    int32_t mWheelSum = 0;
};

} // namespace client
