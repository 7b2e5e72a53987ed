// Where a tip stands and what it looks like.

#include "gui/monitors.h"
#include "gui/tooltip.h"

#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/drawing/offscreen.h"
#include "gui/lengths.h"

#include "platform/system/clock.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

// Texts from users and databases have line ends, for which the markup has tags.
std::u16string NormalizeTipText(std::u16string_view text)
{
    constexpr std::u16string_view kOwnTip = u"<AUTOMATIC_TOOLTIP_OFF>"; // the text replaces an automatic tip
    if (text.starts_with(kOwnTip))
        text.remove_prefix(kOwnTip.size());
    std::u16string result(text);
    if (result.find_first_of(u"\r\n\t") == result.npos)
        return result;
    const auto replaceAll = [&result](std::u16string_view old, std::u16string_view next) {
        for (size_t at = result.find(old); at != result.npos; at = result.find(old, at + next.size()))
            result.replace(at, old.size(), next);
    };
    for (const std::u16string_view end : {u"\r\n", u"\r", u"\n"})
        replaceAll(end, u"<br>");
    replaceAll(u"^t", u"<t>");
    return result;
}

// The hot spot of an icon is its middle, so its size is twice that.
SIZE GetIconSize(HICON icon)
{
    ICONINFO info;
    if (!icon || !GetIconInfo(icon, &info))
        return {0, 0};
    DeleteObject(info.hbmMask);
    DeleteObject(info.hbmColor);
    return {static_cast<LONG>(2 * info.xHotspot), static_cast<LONG>(2 * info.yHotspot)};
}

} // namespace

void C_Gui_ToolTip::SetBalloonLayout(bool on)
{
    mbBalloon = on;
    mLook.marginX = ScaleWidgetSize(on ? 12 : 3);
    mLook.marginY = ScaleWidgetSize(on ? 3 : 1);
}

LOGFONT C_Gui_ToolTip::GetTipLogFont() const
{
    if (mTip.font)
        return *mTip.font;
    LOGFONT font;
    if (mOwner.GetTipFont(mTip.window, font))
        return font;
    NONCLIENTMETRICS metrics;
    SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
    return metrics.lfStatusFont;
}

// Whether the parent is in the foreground, or a drop-down window, which belongs to it.
bool C_Gui_ToolTip::IsParentInFront() const
{
    const HWND front = GetForegroundWindow();
    const HWND parent = mOwner.GetTipParent();
    const HWND below = platform::GetWindow(GetAncestor(parent, GA_ROOT), GW_OWNER); // the form over which a tool floats
    return front == parent || platform::IsChild(front, parent) || (below && front == below) ||
           IsDropDownWithTips(front, parent);
}

// False: there is nothing to show, or the parent is not in front.
bool C_Gui_ToolTip::ShowTip(const POINT& place)
{
    mOwner.CompleteTip(mTip, place);
    if (mKind == Kind::Tool && mbBalloon == mTip.corner.has_value())
        SetBalloonLayout(!mTip.corner); // only on a change, as margins that a tip has set hold for those after it
    if (!mTip.text)
        mTip.text = mOwner.GetTipText(mTip.window);
    const std::u16string text = NormalizeTipText(mTip.text->GetView());
    if ((text.empty() && !mTip.icon) || !IsParentInFront())
        return false;

    mLook.top = mLook.middle = mLook.bottom = GetSysColor(COLOR_INFOBK);
    mLook.border = RGB(133, 145, 162);
    mMarkup = C_TipMarkup(std::u16string(mOwner.GetTipPrefix().GetView()) + text, GetTipLogFont(),
                          [this](int32_t id, const SIZE& size) { return mOwner.GetTipImage(id, size); });
    mTextSize = mMarkup.Measure(GetThreadScreenDC(), mLook);
    mIconSize = GetIconSize(mTip.icon);
    const int32_t between = mTip.icon && mTextSize.cx ? mLook.marginX : 0;
    const int32_t beside = mTip.icon ? mIconSize.cx : 0;
    PlaceWindow(place, {mTextSize.cx + between + beside + 2 * mLook.marginX,
                        std::max(mTextSize.cy, mIconSize.cy) + 2 * mLook.marginY});
    mShowTime = GetTickCount64();
    return true;
}

void C_Gui_ToolTip::PlaceWindow(const POINT& place, const SIZE& size)
{
    constexpr WidgetLength kBesideMouse{12}, kBelowMouse{18}, kAboveMouse{4};
    const CPoint corner =
        mTip.corner.value_or(CPoint(place) + (mbBalloon ? CSize(-kBesideMouse, kBelowMouse) : CSize()));
    CRect rect(corner, size);
    // At the lower edge of the screen it goes above the mouse: under it, it would be in the way of the next click.
    if (ClampRectToWorkArea(rect, place) & kBottomMoved && PtInRect(&rect, place)) {
        OffsetRect(&rect, 0, place.y - kAboveMouse - rect.bottom);
        ClampRectToWorkArea(rect, place);
    }
    EnsureWindow();
    SetWindowPos(HWND_TOP, rect.left, rect.top, rect.Width(), rect.Height(),
                 SWP_NOACTIVATE | SWP_SHOWWINDOW | SWP_NOCOPYBITS);
    Invalidate();
}

void C_Gui_ToolTip::OnPaint()
{
    CPaintDC dc(this);
    CRect rect = ClientRect();
    const int32_t width = rect.Width();
    const int32_t height = rect.Height();
    const int32_t upper = mLook.background == S_TipLook::kThreeColours ? height / 2 : height;
    if (mLook.background == S_TipLook::kSolid)
        FillSolid(dc, rect, mLook.top);
    else
        FillVerticalGradient(dc, 0, 0, width, upper, mLook.top, upper < height ? mLook.middle : mLook.bottom);
    if (upper < height)
        FillVerticalGradient(dc, 0, upper, width, height - upper, mLook.middle, mLook.bottom);
    DrawRectFrame(dc, 0, 0, width, height, mLook.border);

    rect.DeflateRect(mLook.marginX, mLook.marginY);
    const auto placeOf = [&rect](UINT place, LONG size) {
        return ComputeAlignedOffset(rect.top, rect.Height(), place, 0, size);
    };
    if (mTip.icon) {
        DrawIconEx(dc, rect.left, placeOf(mTip.iconPlace, mIconSize.cy), mTip.icon, mIconSize.cx, mIconSize.cy, 0, 0,
                   DI_NORMAL);
        rect.left += mIconSize.cx + mLook.marginX;
    }
    mMarkup.Draw(dc, CRect({rect.left, placeOf(mTip.textPlace, mTextSize.cy)}, mTextSize), mLook);
}

} // namespace client
