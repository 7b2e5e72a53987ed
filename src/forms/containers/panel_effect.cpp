/*
 * Covers a panel with a child window that shows a picture of it, and later moves from that picture
 * to one of the new content. CreateByStyleName must run before the content changes, StartAll after
 * it: the first takes the old picture, the second takes the new one for covers that lack it and
 * starts their timers. A tick only notes the time passed and repaints; the positions follow from
 * that time, so late ticks make the movement coarser, not slower.
 */
#include "forms/containers/panel_effect.h"

#include "base/process/client_settings.h"
#include "graphics/drawing/frames.h"

#include "platform/system/clock.h"

#include <algorithm>

namespace client {

namespace {

using Kind = C_Client__PanelEffect::Kind;

constexpr UINT kFrameTime = 15;
constexpr int32_t kSoftStyle = 5; // short, and the picture below gives way a little
constexpr int32_t kSoftShift = 50;

// An effect keeps a reference to its entry here, so the table must outlive the effects.
constexpr C_Client__PanelEffect::S_Style kStyles[] = {
    {"SHIFT_T2B_STYLE1", Kind::Slide, kVertical, false, 1},   {"SHIFT_T2B_STYLE2", Kind::Slide, kVertical, false, 2},
    {"SHIFT_T2B_STYLE3", Kind::Slide, kVertical, false, 3},   {"SHIFT_T2B_STYLE4", Kind::Swing, kVertical, false, 4},
    {"SHIFT_B2T_STYLE1", Kind::Slide, kVertical, true, 1},    {"SHIFT_B2T_STYLE2", Kind::Slide, kVertical, true, 2},
    {"SHIFT_B2T_STYLE3", Kind::Slide, kVertical, true, 3},    {"SHIFT_B2T_STYLE4", Kind::Swing, kVertical, true, 4},
    {"SHIFT_L2R_STYLE1", Kind::Slide, kHorizontal, false, 1}, {"SHIFT_L2R_STYLE2", Kind::Slide, kHorizontal, false, 2},
    {"SHIFT_L2R_STYLE3", Kind::Slide, kHorizontal, false, 3}, {"SHIFT_L2R_STYLE4", Kind::Swing, kHorizontal, false, 4},
    {"SHIFT_L2R_STYLE5", Kind::Slide, kHorizontal, false, 5}, {"SHIFT_R2L_STYLE1", Kind::Slide, kHorizontal, true, 1},
    {"SHIFT_R2L_STYLE2", Kind::Slide, kHorizontal, true, 2},  {"SHIFT_R2L_STYLE3", Kind::Slide, kHorizontal, true, 3},
    {"SHIFT_R2L_STYLE4", Kind::Swing, kHorizontal, true, 4},  {"SHIFT_R2L_STYLE5", Kind::Slide, kHorizontal, true, 5},
    {"SWITCH_STYLE1", Kind::Switch, kHorizontal, false, 1},   {"SWITCH_STYLE2", Kind::Switch, kHorizontal, false, 2},
    {"SWITCH_STYLE3", Kind::Switch, kHorizontal, false, 3},
};

thread_local std::vector<C_Client__PanelEffect*> effects; // those that run, and those that wait for the new content

// The client area in coordinates of the panel's parent, because the cover becomes a sibling of the
// panel.
RECT PanelPlace(HWND panel)
{
    RECT place;
    platform::GetClientRect(panel, &place);
    MapWindowPoints(panel, platform::GetParent(panel), &place);
    return place;
}

} // namespace

// --- Creation and destruction ---------------------------------------------------------------------------------------

C_Client__PanelEffect::C_Client__PanelEffect(const S_Style& style, C_Client__Element& panel)
    : mStyle(style)
    , mPanel(panel.GetHwnd())
    , mBehind((panel.GetParentElement() ? *panel.GetParentElement() : panel).GetStateBackColor(kGenericColours))
    , mDuration(std::max<int32_t>(g_ClientSettings.panelEffectDelay, 1))
    , mBefore(panel.GetHwnd(), C_Gui__Snapshot::Area::Client)
{
    C_Gui__SnapshotEle::RenderTree(mPanel, mBefore);
}

void C_Client__PanelEffect::CreateByStyleName(C_Client__Element& panel, const C_StringA& name)
{
    const auto style =
        std::ranges::find_if(kStyles, [&](const S_Style& entry) { return name.CompareNoCase(entry.name) == 0; });
    const HWND window = panel.GetHwnd();
    const RECT place = window && platform::IsWindowVisible(window) ? PanelPlace(window) : RECT{};
    // One test for three cases: an unknown name, a panel without a visible window, whose place
    // stayed empty, and a panel of no size.
    if (style == std::end(kStyles) || place.right <= place.left || place.bottom <= place.top)
        return;
    auto* effect = new C_Client__PanelEffect(*style, panel);
    if (!effect->CreateEx(0, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, place.left, place.top,
                          place.right - place.left, place.bottom - place.top, platform::GetParent(window), 0))
        return; // the effect has deleted itself already
    effects.push_back(effect);
    effect->BringWindowToTop();
}

// The object is gone after this, so a method that calls DestroyWindow must return at once, as
// Start and OnTimer do.
void C_Client__PanelEffect::PostNcDestroy()
{
    std::erase(effects, this);
    delete this;
}

void C_Client__PanelEffect::StartAll()
{
    // Runs over a copy, since Start may destroy an effect and PostNcDestroy then changes the list.
    // Those with a second picture move already and do not begin again.
    for (C_Client__PanelEffect* effect : std::vector(effects)) {
        if (!effect->mAfter)
            effect->Start();
    }
}

void C_Client__PanelEffect::Start()
{
    if (!IsWindow(mPanel) || !platform::IsWindowVisible(mPanel)) {
        DestroyWindow();
        return;
    }
    const RECT place = PanelPlace(mPanel);
    SetWindowPos(HWND_TOP, place.left, place.top, place.right - place.left, place.bottom - place.top, SWP_NOACTIVATE);
    mAfter = std::make_unique<C_Gui__Snapshot>(mPanel, C_Gui__Snapshot::Area::Client);
    C_Gui__SnapshotEle::RenderTree(mPanel, *mAfter);
    mStart = GetTickCount();
    SetTimer(1, kFrameTime);
}

int32_t C_Client__PanelEffect::GetDuration() const
{
    if (mStyle.style != kSoftStyle)
        return mDuration;
    return mStyle.fromFarSide ? 200 : 150;
}

void C_Client__PanelEffect::OnTimer(UINT_PTR)
{
    // The unsigned difference stays right when the tick count wraps to 0: from 0xFFFFFFF0 to 0x10
    // it is 32 ms.
    mElapsed = static_cast<int32_t>(GetTickCount() - mStart);
    if (mElapsed >= GetDuration()) {
        DestroyWindow(); // the panel below shows the last picture
        return;
    }
    Invalidate(FALSE);
    UpdateWindow();
}

// --- Pictures -------------------------------------------------------------------------------------------------------

int32_t C_Client__PanelEffect::GetLength() const
{
    const RECT& size = mAfter->GetUsedRect();
    return mStyle.axis == kHorizontal ? size.right : size.bottom;
}

// Draws the strip of the window from `at` to `end`, with the picture from `from` on.
void C_Client__PanelEffect::Draw(HDC dc, const C_Gui__Snapshot& picture, int32_t at, int32_t end, int32_t from) const
{
    if (end <= at)
        return;
    const RECT& size = picture.GetUsedRect();
    if (mStyle.axis == kHorizontal)
        BitBlt(dc, at, 0, end - at, size.bottom, picture.m_hDC, from, 0, SRCCOPY);
    else
        BitBlt(dc, 0, at, size.right, end - at, picture.m_hDC, 0, from, SRCCOPY);
}

void C_Client__PanelEffect::OnPaint()
{
    CPaintDC dc(this);
    if (!mAfter) {
        const RECT& size = mBefore.GetUsedRect();
        BitBlt(dc.m_hDC, 0, 0, size.right, size.bottom, mBefore.m_hDC, 0, 0, SRCCOPY);
    } else if (mStyle.kind == Kind::Slide) {
        PaintSlide(dc.m_hDC);
    } else if (mStyle.kind == Kind::Swing) {
        PaintSwing(dc.m_hDC);
    } else {
        // Style 1 shows the new picture from the start, style 2 after half the time, and style 3
        // keeps the old one until the cover goes.
        const bool showsNew = mStyle.style == 1 || (mStyle.style == 2 && mElapsed > GetDuration() / 2);
        Draw(dc.m_hDC, showsNew ? *mAfter : mBefore, 0, GetLength(), 0);
    }
}

// The border between the pictures goes from one side to the other. Each picture lies still, or moves with the border.
void C_Client__PanelEffect::PaintSlide(HDC dc) const
{
    const int32_t length = GetLength();
    const double progress = static_cast<double>(mElapsed) / GetDuration();
    // In 64 bits, as the product may exceed 32. With a length of 400, after 50 of 200 ms, way is
    // 100, and the border lies at 100 or, from the far side, at 300.
    const auto way = static_cast<int32_t>(int64_t{mElapsed} * length / GetDuration());
    const int32_t border = mStyle.fromFarSide ? length - way : way;
    const C_Gui__Snapshot& nearPicture = mStyle.fromFarSide ? mBefore : *mAfter;
    const C_Gui__Snapshot& farPicture = mStyle.fromFarSide ? *mAfter : mBefore;
    const bool isSoft = mStyle.style == kSoftStyle;
    const double distance = mStyle.fromFarSide ? progress : 1 - progress;
    const int32_t shift = isSoft ? static_cast<int32_t>(distance * -kSoftShift) : 0;
    // Style 3 makes the near picture's end touch the border: with the border at 100 of 400 it
    // shows the pixels from 300 on. In the other styles the near picture is read from its own 0.
    Draw(dc, nearPicture, shift, border, mStyle.style == 3 ? length - border : 0);
    // Read from the border on, the far picture lies still and is covered or laid bare; read from
    // 0, it moves with the border.
    const bool farLiesStill = mStyle.style == 1 || (isSoft && mStyle.fromFarSide);
    Draw(dc, farPicture, border, length, farLiesStill ? border : 0);
}

// The old picture goes out at one side, and the new one comes back from there.
void C_Client__PanelEffect::PaintSwing(HDC dc) const
{
    const int32_t length = GetLength();
    // way runs to twice the length, so the gap opens in the first half and closes in the second.
    // With a length of 400 and 200 ms, it is 200 wide after 50 ms, beside the old picture, and
    // after 150 ms, beside the new one. The lower bound of 1 serves a duration of 1, whose half is
    // 0.
    const auto way = static_cast<int32_t>(int64_t{mElapsed} * length / std::max(GetDuration() / 2, 1));
    const C_Gui__Snapshot& picture = way > length ? *mAfter : mBefore;
    const int32_t gap = std::clamp(way > length ? 2 * length - way : way, 0, length);
    const RECT client = ClientRect();
    RECT empty = client;
    if (mStyle.fromFarSide) {
        (mStyle.axis == kHorizontal ? empty.left : empty.top) = length - gap;
        Draw(dc, picture, 0, length - gap, 0);
    } else {
        (mStyle.axis == kHorizontal ? empty.right : empty.bottom) = gap;
        Draw(dc, picture, gap, length, 0);
    }
    // OnEraseBkgnd leaves the background alone, so without this the gap would keep pixels of the
    // last picture.
    FillSolid(dc, empty, mBehind);
}

} // namespace client
