/*
 * Shows a form element's picture as a still image, an animation or a metafile. SetGraphic picks
 * one of the three from the loaded data; for a still image PrepareImage then builds mDisplayed at
 * its final size, with the scale and offset that go with it. The size flags come from the
 * attributes or from SetPlacement, and a change to them takes effect only once the image is
 * prepared or the metafile placed again. Render draws the picture, the labels, the focus frame and
 * the user's shape in that order, both for OnPaint and for labels that need their background.
 */
#include "widgets/graphic.h"

#include "widgets/label.h"

#include "base/xml/xml_string.h"
#include "forms/element_commands.h"
#include "forms/form.h"
#include "forms/layout/geometry.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/decoders/bitmap_source.h"
#include "graphics/drawing/frames.h"
#include "graphics/drawing/offscreen.h"
#include "graphics/gdi/snapshot_flag.h"
#include "graphics/values/image_kind.h"
#include "gui/lengths.h"

#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

// Bits of mAttributeWord. FollowSizeAttributes turns the size bits into flags, among which kTile
// overrules the others.
enum GraphicAttribute : uint32_t {
    kStretch = 0x1000,
    kKeepAspect = 0x2000,
    kTile = 0x4000,
    kZoomButtons = 0x20000,
    kNoFocusFrame = 0x40000,
    kMovable = 0x80000,
    kReportsEndOfMove = 0x400000,
    kFitWithAspect = 0x4000000,
};

enum GraphicGroup : uint32_t {
    kPictureGroup = 0x10000,
    kFocusGraphicGroup = 0x20000,
    kMoveLimitGroup = 0x40000,
    kHoverGraphicGroup = 0x80000,
};

constexpr uint32_t kAlwaysHovers = 0x8000; // a bit of the event mask
constexpr WidgetLength kSmallIcon{25};
constexpr COLORREF kHoverFill = 0xD6BEB5;
constexpr COLORREF kHoverFrame = 0x6B2408;

// Multiplies in 64 bits before dividing, so large sides do not overflow, and drops the fraction:
// InProportion(300, 50, 200) gives 75. `whole` must not be zero.
constexpr int32_t InProportion(int64_t side, int32_t other, int32_t whole)
{
    return static_cast<int32_t>(side * other / whole);
}

// The frame consists of black dots on grey.
void DrawFocusFrame(HDC dc, SIZE size)
{
    // Created once and kept for all later calls, so it must not be deleted here. Dotted pens need
    // a width of 1.
    static const HPEN dots = CreatePen(PS_DOT, 1, 0);
    DrawRectFrame(dc, 0, 0, size.cx, size.cy, 0x808080);
    // With the null brush, Rectangle draws only its outline and leaves the picture inside
    // untouched.
    const HGDIOBJ brush = SelectObject(dc, GetStockObject(NULL_BRUSH));
    const HGDIOBJ pen = SelectObject(dc, dots);
    Rectangle(dc, 0, 0, size.cx, size.cy);
    SelectObject(dc, pen);
    SelectObject(dc, brush);
}

constexpr S_WidgetCommand kGraphicCommands[] = {
    Order<&C_Feme_Grafik::SetPlacement>(17),
    Order<&C_Feme_Grafik::ShowPartOfMetafile, -1>(126),
    Order<&C_Feme_Grafik::LetDrawShape>(151),
    Order<&C_Feme_Grafik::SetDragText>(208),
};

} // namespace

// constinit makes the table ready before any dynamic initialization, so other static objects may
// use it.
constinit const S_WidgetCommands C_Feme_Grafik::kCommands{kGraphicCommands};

C_Feme_Grafik::C_Feme_Grafik(C_Buffer& reader, C_Client__Form* form)
    : T_WindowContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
    , C_Fe_DelayedRenderDrag(static_cast<C_Client__Element&>(*this))
    , C_Fe_DelayedRenderDrop(static_cast<C_Client__Element&>(*this))
{
    // Reads mAttributeWord, so it can only run after the base class has been constructed from the
    // buffer.
    FollowSizeAttributes();
    mMover.isMovable = mAttributeWord & kMovable;
    mMover.reportsEndOnly = mAttributeWord & kReportsEndOfMove;
}

C_Feme_Grafik::~C_Feme_Grafik() = default;

// Tiling switches the other modes off, and kFitWithAspect implies both stretching and keeping the
// aspect. kFitWithAspect alone sets mbFitWithAspect, mbStretch and mbKeepAspect; together with
// kTile it sets only mbTile.
void C_Feme_Grafik::FollowSizeAttributes()
{
    mbTile = mAttributeWord & kTile;
    mbFitWithAspect = !mbTile && mAttributeWord & kFitWithAspect;
    mbStretch = !mbTile && mAttributeWord & (kStretch | kFitWithAspect);
    mbKeepAspect = !mbTile && mAttributeWord & (kKeepAspect | kFitWithAspect);
}

void C_Feme_Grafik::Complete(C_Buffer& reader)
{
    if (GetProtocol() >= since::kGraphicsWithChildren) {
        ReadChildAttributes(reader);
        ReadPanelExtras(255, reader);
    }
    // The window must exist before the groups are read: SetGraphic registers its handle for
    // animations, and placing or invalidating the picture works on it.
    CreateElementWindow();
    ReadGroups(reader, kAllGroups);
    CreateZoomButtons();
    FinishWindow(m_hWnd);
}

void C_Feme_Grafik::CreateElementWindow()
{
    CreateWindowOfClass(nullptr, 0, GetId());
    SetDropWindow(this);
}

void C_Feme_Grafik::CreateZoomButtons()
{
    if (!(mAttributeWord & kZoomButtons))
        return;
    static constexpr const char16_t* kCaptions[] = {u"+", u"-", u"Reset"};
    // The buttons get the command ids 1 to 3 in the order of the captions.
    for (int i = 0; i < 3; ++i) {
        mZoomButtons[i] = std::make_unique<CButton>();
        CheckCreated(
            mZoomButtons[i]->Create(kCaptions[i], WS_CHILD | WS_VISIBLE | WS_TABSTOP, {0, 0, 0, 0}, this, i + 1));
        // A new button draws with the system font until it is given another one.
        mZoomButtons[i]->SendMessage(WM_SETFONT, GetDefaultFont(), FALSE);
    }
}

void C_Feme_Grafik::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    // The id is the first value in the buffer but is applied last. Without the picture group
    // nothing is read for it.
    const int32_t graphicId = groups & kPictureGroup ? reader.ReadInt32Or(-1) : mGraphicId;
    if (protocol >= since::kFocusGraphics && groups & kFocusGraphicGroup)
        mFocusGraphicId = reader.ReadInt32Or(-1);
    // The limits are in the buffer only for a movable picture, so this condition also keeps the
    // reading position right.
    if (protocol >= since::kFocusGraphics && mAttributeWord & kMovable && groups & kMoveLimitGroup)
        mMover.ReadLimits(reader);
    if (protocol >= since::kHoverGraphics && groups & kHoverGraphicGroup)
        mHoverGraphicId = reader.ReadInt32Or(-1);

    // The graphic comes last, because it may show the picture for the focus or for the mouse instead.
    if (groups & kPictureGroup) {
        SetGraphic(graphicId);
    } else if (groups & (kFocusGraphicGroup | kHoverGraphicGroup)) {
        // The picture itself stays, but the image on display may be the one whose id has just
        // changed.
        PrepareImage();
        Invalidate(FALSE);
    }
}

uint32_t C_Feme_Grafik::ApplyServerUpdate(C_Buffer& reader)
{
    // A copy, taken before the update overwrites the rectangle.
    const S_ServerRect former = GetServerRect();
    uint32_t groups;
    if (GetProtocol() >= since::kGraphicsWithChildren) {
        groups = T_WindowContainer::ApplyServerUpdate(reader);
    } else {
        // For older protocols the element's own version is called, and the groups of the picture
        // are read here.
        groups = C_Client__Element::ApplyServerUpdate(reader);
        if (groups & kOwnGroups)
            ReadGroups(reader, groups);
    }
    // The user has moved the picture, and the server does not know it yet.
    if (groups & kServerRectGroup && mUnsentPlace.IsThere()) {
        // Left and top stay where the user put the picture, while right and bottom follow the
        // server. A former place of 40, 30 and a sent 10, 10, 110, 60 give 40, 30, 110, 60.
        // ReportPlace::Never keeps this correction from going back as a move.
        const S_ServerRect& sent = GetServerRect();
        SetServerRect({{former[kLeft], former[kTop], sent[kRight], sent[kBottom]}}, ReportPlace::Never);
    }
    return groups;
}

void C_Feme_Grafik::AddChild(C_Client__Element* child)
{
    C_Client__PanelBase::AddChild(child);
    // Only noted here; the next OnPaint moves the labels to the bottom of the window order.
    mbLabelsToBottom = true;
}

int32_t C_Feme_Grafik::RemoveChild(C_Client__Element* child)
{
    if (m_hWnd)
        Invalidate(FALSE); // texts of labels reach beyond their windows
    return C_Client__PanelBase::RemoveChild(child);
}

void C_Feme_Grafik::ApplyStyles(uint32_t oldAttributes)
{
    // A movable picture has no frame. The bits must go before the base class turns the attributes
    // into styles.
    if (mAttributeWord & kMovable)
        mAttributeWord &= ~kAnyFrame;
    C_Client__PanelBase::ApplyStyles(oldAttributes);
    // A size mode that a server command has set holds until these attributes change.
    constexpr uint32_t kSizes = kTile | kFitWithAspect | kStretch | kKeepAspect;
    // Zero stands for no former attributes, so the first call does not count as a change. From
    // 0x1000 to 0x5000 the differing bit is 0x4000, which is kTile, and the size flags are taken
    // anew.
    const bool isSizedAnew = oldAttributes != 0 && (oldAttributes ^ mAttributeWord) & kSizes;
    if (isSizedAnew) {
        FollowSizeAttributes();
        // A metafile is shown stretched whatever the attributes say, as in SetGraphic.
        mbStretch |= mMetafile.IsSet();
        PlaceMetafile();
    }
    // Greying is part of the pixels of mDisplayed, so a changed state needs a new image and not
    // just a repaint.
    if (isSizedAnew || IsGreyed() != mbDisabledLook) {
        PrepareImage();
        if (m_hWnd)
            Invalidate(FALSE);
    }
}

bool C_Feme_Grafik::AcceptsFocus() const
{
    // With this attribute the picture refuses the focus while it lies inside something read-only.
    constexpr uint32_t kOnlyWhenWritable = 0x10000;
    return Reports(kReportsSelect) && !(mAttributeWord & kOnlyWhenWritable && IsInsideReadOnly());
}

COLORREF C_Feme_Grafik::GetBackColor() const
{
    return GetParentElement() ? GetParentElement()->GetBackColor() : C_Client__PanelBase::GetBackColor();
}

void C_Feme_Grafik::WriteXmlContent(C_XmlString& xml) const
{
    if (mGraphicId != -1)
        xml.WriteElementA(u"I", GetController()->GetGraphicTable().GetGraphicName(mGraphicId));
}

// --- The picture ----------------------------------------------------------------------------------------------------

void C_Feme_Grafik::ResetGraphic()
{
    // Clears whatever belongs to the present picture, including the alignment from SetPlacement,
    // which therefore has to be set again after a new picture. Tiling, aspect and
    // mbNoNegativeOffset are left alone.
    if (std::exchange(mbHovering, false))
        KillTimer(kHoverTimer); // the mouse has not left, so the server is not told
    // Must be asked before Clear, because only a picture with frames was registered with the main
    // frame.
    if (mAnimation.frames && GetController())
        GetController()->GetMainFrame()->UnregisterWindow(m_hWnd);
    mAnimation.Clear();
    mDisplayed.reset();
    mOffset = {0, 0};
    mScale[0] = mScale[1] = 1;
    mHorizontal = mVertical = Place::Middle;
    mGraphicId = -1;
    mLastHover.reset();
}

void C_Feme_Grafik::SetGraphic(int32_t id)
{
    // Remembered here because ResetGraphic ends the hovering.
    const bool wasHovering = mbHovering;
    ResetGraphic();
    // Follows the reset, which sets the id to -1.
    mGraphicId = id;
    // A drawing shown before may have changed this value.
    mbStretch = !mbTile && mAttributeWord & (kStretch | kFitWithAspect);
    const C_StringA* bytes = GetController()->GetGraphicTable().GetLoadedData(id);
    const ImageDataKind kind =
        bytes ? DetectImageDataKind(bytes->GetDataBytes(), static_cast<size_t>(bytes->GetByteLength()))
              : ImageDataKind{};
    // If the metafile cannot be loaded, the data takes the same path as other pictures.
    if (kind == kImageEmf && mMetafile.Load(*bytes)) {
        mbStretch = true;
        PlaceMetafile();
    } else {
        SetZoomMode(false);
        mMetafile.Clear();
        // A GIF goes on to PrepareImage as a still image when LoadAnimation finds fewer than two
        // pictures.
        if (kind != kImageGif || !LoadAnimation(*bytes))
            PrepareImage();
    }
    if (wasHovering)
        StartHover(); // the mouse is still there
    if (m_hWnd)
        Invalidate(TRUE);
}

// A file with one picture is no animation.
bool C_Feme_Grafik::LoadAnimation(const C_StringA& bytes)
{
    C_MemoryBitmapSource source(bytes.GetBytes());
    // Clearing matters here: PrepareImage and DrawPicture take any remaining frames as a running
    // animation and would not show the still image.
    if (mAnimation.Load(source, GetBackColor()) < 2) {
        mAnimation.Clear();
        return false;
    }
    mAnimation.playing = true;
    // Paired with UnregisterWindow in ResetGraphic.
    GetController()->GetMainFrame()->RegisterWindow(m_hWnd);
    return true;
}

// Chooses by priority: the hover picture, then the one for the focus, then the picture itself. One
// that the table cannot supply gives way to the next.
C_ImageValue* C_Feme_Grafik::GetShownImage()
{
    C_Fe__GrafikCache& table = GetController()->GetGraphicTable();
    C_ImageValue* hover = mbHovering ? table.GetImageValue(mHoverGraphicId) : nullptr;
    if (hover)
        return hover;
    C_ImageValue* focused = m_hWnd && platform::GetFocus() == m_hWnd ? table.GetImageValue(mFocusGraphicId) : nullptr;
    return focused ? focused : table.GetImageValue(mGraphicId);
}

// Measures the first frame of an animation or else the main picture, even while a hover or focus
// picture is shown. Those are thus drawn at the main picture's size, and the element does not
// jump. Without a picture the size is 0 by 0.
SIZE C_Feme_Grafik::GetPictureSize() const
{
    if (mAnimation.frames && !mAnimation.frames->frames.empty()) {
        const C_Image& first = *mAnimation.frames->frames.front();
        return {first.width, first.height};
    }
    const C_GDIImage* image = GetController()->GetGraphicTable().GetImageRepresentation(mGraphicId);
    return image ? SIZE{image->GetWidth(), image->GetHeight()} : SIZE{0, 0};
}

bool C_Feme_Grafik::IsGreyed() const
{
    // Depending on the setting, a disabled parent greys the picture too; otherwise only its own
    // attribute counts.
    const bool withParents = GetController() && GetController()->GetSettings().greysGraphicsInDisabledPanels;
    return !(withParents ? IsInsideEnabled() : (mAttributeWord & kEnabled) != 0);
}

SIZE C_Feme_Grafik::StretchOver(SIZE area, SIZE picture) const
{
    if (!mbKeepAspect)
        return area;
    // Compares the proportions by cross multiplication, without rounding. For an area of 300 by
    // 200 and a picture of 100 by 50, 20000 exceeds 15000, so the width is filled and the result
    // is 300 by 150. In an area of 300 by 100 the height is filled, giving 200 by 100. The
    // picture's sides must be positive.
    const bool fillsWidth = int64_t{area.cy} * picture.cx > int64_t{area.cx} * picture.cy;
    if (fillsWidth)
        return {area.cx, InProportion(area.cx, picture.cy, picture.cx)};
    return {InProportion(area.cy, picture.cx, picture.cy), area.cy};
}

// Builds the still image in its final size. Animations and metafiles are drawn from their own
// data, so for them, and when there is no image, it returns with mDisplayed and the offset as they
// were.
void C_Feme_Grafik::PrepareImage()
{
    const SIZE picture = GetController() ? GetPictureSize() : SIZE{0, 0};
    const bool isStill = !mAnimation.frames && !mMetafile.IsSet();
    C_ImageValue* source = isStill && picture.cx > 0 && picture.cy > 0 ? GetShownImage() : nullptr;
    if (!source)
        return;
    const SIZE target = mbStretch ? StretchOver(GetPanelClientSize(), picture) : picture;
    // Rounding down or an empty window can make a side zero, and no image is built for that.
    if (target.cx > 0 && target.cy > 0) {
        mDisplayed =
            std::make_unique<C_GDIImage>(source->GetRepresentation(), target.cx, target.cy, GetInterpolation());
        // Pixels of the picture per pixel on the screen: 200 pixels shown on 100 give 2.
        mScale[0] = static_cast<double>(picture.cx) / target.cx;
        mScale[1] = static_cast<double>(picture.cy) / target.cy;
        // Keeps the state that the image was built with, so that ApplyStyles and OnPaint notice
        // when it is outdated.
        mbDisabledLook = IsGreyed();
        if (mbDisabledLook)
            mDisplayed->MakeDisabled();
    }
    ComputeOffset(target.cx, target.cy);
}

Interpolation C_Feme_Grafik::GetInterpolation() const
{
    constexpr uint32_t kSmooth = 0x100000;
    // Older protocols do not define the smoothing attribute, so its bit is not consulted.
    if (GetProtocol() < since::kInterpolation)
        return Interpolation::Automatic;
    return mAttributeWord & kSmooth ? Interpolation::Smooth : Interpolation::NearestPixel;
}

// Distributes the space left over in each direction. With 40 to spare, Near gives 0, Middle 20 and
// Far 40. A picture 40 too large gets 0, -20 and -40, so Middle cuts both sides equally, unless
// mbNoNegativeOffset raises the negative values to 0.
void C_Feme_Grafik::ComputeOffset(int32_t width, int32_t height)
{
    const auto offset = [this](Place place, LONG space) {
        LONG value = place == Place::Near ? 0 : space;
        if (place == Place::Middle)
            value /= 2;
        return mbNoNegativeOffset ? std::max<LONG>(value, 0) : value;
    };
    const SIZE area = GetPanelClientSize();
    mOffset = {offset(mHorizontal, area.cx - width), offset(mVertical, area.cy - height)};
}

bool C_Feme_Grafik::MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    constexpr int32_t kFrame = 4;
    const SIZE picture = GetPictureSize();
    width = picture.cx;
    height = picture.cy;
    // When just one side is asked for and the other is given, the asked side follows the
    // proportions: a picture of 400 by 200 at a given height of 100 becomes 200 wide.
    if (mbFitWithAspect && width > 0 && height > 0) {
        if (asked.horizontal && !asked.vertical && asked.givenHeight > 0)
            width = InProportion(asked.givenHeight, picture.cx, picture.cy);
        else if (asked.vertical && !asked.horizontal && asked.givenWidth > 0)
            height = InProportion(asked.givenWidth, picture.cy, picture.cx);
    }
    // Also catches a side that was rounded down to zero. The content then has no size at all, not
    // even that of a frame.
    if (width < 1 || height < 1) {
        width = height = 0;
        return true;
    }
    const int32_t frame = HasFrameStyle() ? kFrame : 0;
    width += frame;
    height += frame;
    // Comes last, so that the limits apply to the size including the frame.
    ClampContentSize(*this, width, height);
    return true;
}

// --- Commands of the server -----------------------------------------------------------------------------------------

void C_Feme_Grafik::SetPlacement(int32_t mode)
{
    // The size modes are compared with the whole value, so a mode with alignment bits is none of
    // them. For example, 0x60000 shows the picture unstretched at the bottom left. If both bits of
    // a direction are set, Near wins; if neither is, the picture is centred.
    mbStretch = mode == 1 || mode == 2;
    mbKeepAspect = mode == 2;
    mbTile = mode == 3;
    const auto placeOf = [mode](int32_t near, int32_t far) {
        if (mode & near)
            return Place::Near;
        return mode & far ? Place::Far : Place::Middle;
    };
    mVertical = placeOf(0x10000, 0x20000);
    mHorizontal = placeOf(0x40000, 0x80000);
    mbNoNegativeOffset = mode & 0x100000;
    // Each call concerns a different kind of picture, and the flags above must be set before both.
    PlaceMetafile();
    PrepareImage();
    Invalidate(FALSE);
}

void C_Feme_Grafik::ShowPartOfMetafile(int32_t left, int32_t top, int32_t right, int32_t bottom)
{
    mMetafile.SetDisplayRect({left, top, right, bottom});
    Invalidate(TRUE);
}

void C_Feme_Grafik::LetDrawShape(const C_StringA& kind)
{
    // Releasing the capture leads to OnCaptureChanged and EndDrawing, so it happens while the
    // shape still exists.
    if (mShape && mShape->isDrawing)
        ReleaseCapture();
    mShape.reset();
    // A new shape is a line by default, so only the rectangle has to set its kind. Any other text
    // leaves no shape to draw.
    if (kind == "LINE")
        mShape.emplace();
    else if (kind == "RECTANGLE")
        mShape.emplace().kind = S_GrafikShape::kRectangle;
}

// --- Painting -------------------------------------------------------------------------------------------------------

void C_Feme_Grafik::OnSize(UINT type, int cx, int cy)
{
    CWnd::OnSize(type, cx, cy);
    // Without a controller there are no picture tables or settings to work with.
    if (!GetController())
        return;
    mMetafile.LayOut(cx, cy, mbKeepAspect);
    // Only a stretched picture depends on the window's size. Otherwise the image is kept and
    // merely moved, which avoids scaling on each step of a resize.
    if (mbStretch || !mDisplayed)
        PrepareImage();
    else
        ComputeOffset(mDisplayed->GetWidth(), mDisplayed->GetHeight());
    if (m_hWnd)
        Invalidate(FALSE);
}

void C_Feme_Grafik::OnDestroy()
{
    // Runs while the window handle is still valid, since the hover timer and the registration with
    // the main frame are released through it.
    ResetGraphic();
    for (auto& button : mZoomButtons)
        button.reset();
    CWnd::OnDestroy();
}

void C_Feme_Grafik::OnPaint()
{
    // Done once after children were added. Lying at the bottom, the labels do not cover the other
    // children.
    if (std::exchange(mbLabelsToBottom, false)) {
        for (const C_Client__Element* child : GetChildren())
            if (child->Is(kLiesOnPictures))
                platform::SetWindowPos(child->GetHwnd(), HWND_BOTTOM, 0, 0, 0, 0,
                                       SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
    if (mDisplayed && IsGreyed() != mbDisabledLook)
        PrepareImage(); // the server has changed how pictures are greyed
    CPaintDC dc(this);
    const SIZE area = GetPanelClientSize();
    C_OffscreenDC& surface = GetThreadOffscreenDC(m_hWnd, GetBackColor());
    Render(surface.m_hDC);
    // Other visible children are cut out of the target, so that copying the finished surface does
    // not paint over them. Labels are not cut out, because Render has already drawn their texts
    // into the surface.
    for (const C_Client__Element* child : GetChildren()) {
        if (child->Is(kLiesOnPictures) || !child->GetHwnd() || !platform::IsWindowVisible(child->GetHwnd()))
            continue;
        RECT place;
        platform::GetWindowRect(child->GetHwnd(), &place);
        MapWindowPoints(0, m_hWnd, &place);
        ExcludeClipRect(dc.m_hDC, place.left, place.top, place.right, place.bottom);
    }
    BlitThreadSurface(dc.m_hDC, area.cx, area.cy);
}

bool C_Feme_Grafik::HasHoverLook() const
{
    if (mHoverGraphicId > 0 || GetEventMask() & kAlwaysHovers)
        return true;
    // Without a hover picture or the event bit, only small square pictures that report a selection
    // light up, in the manner of toolbar buttons.
    const SIZE area = GetPanelClientSize();
    return Reports(kReportsSelect) && !(mAttributeWord & kNoFocusFrame) && area.cx == area.cy && area.cx < kSmallIcon;
}

void C_Feme_Grafik::Render(HDC dc)
{
    const SIZE size = GetPanelClientSize();
    const RECT area{0, 0, size.cx, size.cy};
    // The coloured hover look is for pictures without a hover graphic; one that has it gets its
    // image exchanged through GetShownImage. Snapshots show neither hover nor focus.
    const bool isLit = mbHovering && !t_SnapshotRendering && mHoverGraphicId <= 0 && mDisplayed && HasHoverLook();
    if (isLit) {
        FillSolid(dc, area, kHoverFill);
        mDisplayed->Draw(dc, mOffset.x, mOffset.y);
        DrawRectFrame(dc, 0, 0, size.cx, size.cy, kHoverFrame);
    } else {
        FillSolid(dc, area, GetBackColor());
        // Drawn after the background and before the picture, which would otherwise be covered.
        if (mMover.isMovable)
            mMover.DrawBeneath(m_hWnd, dc, GetController()->GetCommandCount());
        DrawPicture(dc, area);
    }
    for (C_Client__Element* child : GetChildren()) {
        auto* label = dynamic_cast<C_Feme_Label*>(child);
        if (!label || !child->IsVisible())
            continue;
        POINT place{0, 0}; // the picture's place inside the frame
        MapWindowPoints(child->GetHwnd(), m_hWnd, &place, 1);
        POINT origin;
        GetViewportOrgEx(dc, &origin);
        // Moves the origin so that the label can paint from its own 0, 0. With an origin of 10, 10
        // and a label at 30, 5 it becomes 40, 15. It is put back afterwards, since the next label
        // adds to it again.
        SetViewportOrgEx(dc, origin.x + place.x, origin.y + place.y, nullptr);
        label->PaintText(dc);
        SetViewportOrgEx(dc, origin.x, origin.y, nullptr);
    }
    const bool isFocused =
        !isLit && !t_SnapshotRendering && GetForm()->GetFocusElement() == this && platform::GetFocus() == m_hWnd;
    if (isFocused && GetController()->GetSettings().graphicFocusFrame && Reports(kReportsSelect) &&
        !(mAttributeWord & kNoFocusFrame))
        DrawFocusFrame(dc, size);
    // Comes last, so that the shape being drawn stays visible above labels and frame.
    if (mShape && mShape->isDrawing)
        mShape->Draw(dc);
}

void C_Feme_Grafik::PaintBehind(const C_Client__Element& label, HDC dc)
{
    POINT place{0, 0};
    MapWindowPoints(label.GetHwnd(), m_hWnd, &place, 1);
    POINT origin;
    // Shifts the opposite way from Render: for a label at 30, 5 the origin moves by -30, -5, so
    // the picture's point 30, 5 falls on the label's corner.
    OffsetViewportOrgEx(dc, -place.x, -place.y, &origin); // snapshots of forms have an origin of their own
    Render(dc);
    SetViewportOrgEx(dc, origin.x, origin.y, nullptr);
}

void C_Feme_Grafik::DrawPicture(HDC dc, const RECT& area)
{
    if (mAnimation.frames) {
        // An animation is centred at its natural size; the alignment and the stretching do not
        // affect it.
        const SIZE picture = GetPictureSize();
        mAnimation.Step(dc, (area.right - picture.cx) / 2, (area.bottom - picture.cy) / 2);
    } else if (mMetafile.IsSet()) {
        mMetafile.Draw(dc);
        if (mbZoomMode && mMetafile.HasSelection())
            mMetafile.DrawSelection(dc);
    } else if (mDisplayed && mbTile) {
        // Tiles start at the top left corner and fill the area, so mOffset plays no part.
        mDisplayed->DrawTiled(dc, 0, 0, area.right, area.bottom);
    } else if (mDisplayed) {
        mDisplayed->Draw(dc, mOffset.x, mOffset.y);
    }
}

} // namespace client
