/*
 * Draws one caption and turns mouse input on it into events for the server. ReadGroups takes the
 * caption, margins and hover look from the reader, ApplyStyles and the alignment commands keep the
 * drawing format in mFormat, and PaintText combines them on a device context. PaintText also notes
 * whether the caption was cut, which GetTooltipText uses later. On a graphic the parent does the
 * painting, so Redraw and OnWindowPosChanged invalidate the parent as well. Left clicks and
 * replayed presses meet in Click, which chooses between an upload, a report and a mere record.
 */
#include "widgets/label.h"

#include "widgets/graphic.h"
#include "widgets/upload.h"

#include "forms/element_commands.h"
#include "forms/layout/geometry.h"

#include "base/xml/xml_string.h"
#include "comm/commands.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "gui/bitmap_menu.h"
#include "gui/tip_reader.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

constexpr uint32_t kLabelCaption = 0x10000;
constexpr uint32_t kLabelHover = 0x20000;

enum LabelAttribute : uint32_t {
    kHasServerMenu = 0x2000,
    kLabelHasHoverLook = 0x4000,
    kLabelNoHand = 0x200000,
    // The mask has two bits and Click tests it with a plain &, so either of them is enough.
    kLabelUploads = 0xC00000, // a click uploads a file that the user chooses
};
enum LabelReport : uint32_t { kReportsLabelDoubleClick = 0x8, kReportsMouseOver = 0x8000 };

struct S_FormatBit
{
    uint32_t attribute;
    UINT format;
    uint32_t unless; // another attribute that has priority
};
// Where two bits exclude each other, the lower row yields through its third value. An attribute
// word of 0xC0 gives DT_CENTER alone, because the row of 0x80 is skipped while 0x40 is set;
// 0x60000 gives DT_VCENTER alone. Without any of these bits the format is 0, which means left and
// top.
constexpr S_FormatBit kFormatBits[] = {
    {0x40, DT_CENTER, 0},          {0x80, DT_RIGHT, 0x40},    {0x20000, DT_VCENTER, 0},
    {0x40000, DT_BOTTOM, 0x20000}, {0x8000, DT_WORDBREAK, 0}, {0x80000, DT_END_ELLIPSIS, 0},
};

UINT FormatOf(uint32_t attributes)
{
    UINT format = 0;
    for (const S_FormatBit& bit : kFormatBits) {
        if (attributes & bit.attribute && !(attributes & bit.unless))
            format |= bit.format;
    }
    return format;
}

constexpr S_WidgetCommand kLabelCommands[] = {
    Order<&C_Feme_Label::SetHorizontalAlignment>(16),
    Order<&C_Feme_Label::SetVerticalAlignment>(156),
};

} // namespace

constinit const S_WidgetCommands C_Feme_Label::kCommands{kLabelCommands};

// ApplyStyles leaves mFormat alone when the old attributes are 0, so the first format has to be
// derived here. mAttributeWord belongs to the base, which is constructed before mFormat.
C_Feme_Label::C_Feme_Label(C_Buffer& reader, C_Client__Form* form)
    : T_HoverElement(reader, form, false)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
    , mFormat(FormatOf(mAttributeWord))
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
}

void C_Feme_Label::CreateElementWindow()
{
    CreateWindowOfClass(nullptr, 0, GetId());
}

void C_Feme_Label::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // The reader is used up in order: margins, caption, hover look. A read that is moved or left
    // out would shift all that follow. The margins come only with a full set of groups.
    if (groups == kAllGroups && ReadInsets(reader, since::kLabelInsets))
        UpdateFont();
    if (groups & kLabelCaption) {
        reader.ReadMultiStringU(mCaption);
        SetWindowText(mCaption.GetText());
        // What was cut to fit belongs to the former caption and must be gone before the next
        // painting.
        mFit.Clear();
        Redraw();
    }
    // The last argument is false because no frame colour follows the two others here; reading one
    // would take bytes of whatever comes next.
    if (groups & kLabelHover && mAttributeWord & kLabelHasHoverLook && GetProtocol() >= since::kHoverLabels)
        ReadHoverLook(reader, COLOR_BTNTEXT, COLOR_BTNFACE, false);
}

// Compares the derived formats, not the attribute words. A change of 0x4000 alone thus keeps an
// alignment that a command has set, and so does adding 0x80 while 0x40 is set.
void C_Feme_Label::ApplyStyles(uint32_t oldAttributes)
{
    T_HoverElement::ApplyStyles(oldAttributes);
    // A server command may have changed the alignment, too. It holds until these attributes change.
    if (oldAttributes == 0 || FormatOf(oldAttributes) == FormatOf(mAttributeWord))
        return;
    mFormat = FormatOf(mAttributeWord);
    mFit.Clear();
    Redraw();
}

// Widths in mFit were measured with the old font, so they go first. The test of m_hWnd lets this
// run before there is a window.
bool C_Feme_Label::UpdateFont()
{
    mFit.Clear();
    if (m_hWnd)
        ApplyFont(GetFont(), nullptr);
    QueueRedraw();
    return HasContentEdge();
}

// The caption stands in for a missing tooltip only if the last painting had to cut it. Before the
// first painting mbCaptionCut is false.
C_StringU C_Feme_Label::GetTooltipText() const
{
    const C_StringU own = C_Client__Element::GetTooltipText();
    return own.IsEmpty() && mbCaptionCut ? MakeTipText(GetPlainCaption(mCaption)) : own;
}

// Takes 0 for left, 1 for centre and 2 for right; other numbers leave the format as it is. DT_LEFT
// is 0 and cannot displace anything, so both other bits are cleared before the new one is added.
void C_Feme_Label::SetHorizontalAlignment(int32_t alignment)
{
    static constexpr UINT kBits[] = {DT_LEFT, DT_CENTER, DT_RIGHT};
    if (alignment >= 0 && alignment < 3)
        mFormat = (mFormat & ~(DT_CENTER | DT_RIGHT)) | kBits[alignment];
    Redraw();
}

// Works like SetHorizontalAlignment, with 0 for top, 1 for centre and 2 for bottom. The horizontal
// bits and DT_WORDBREAK are kept.
void C_Feme_Label::SetVerticalAlignment(int32_t alignment)
{
    static constexpr UINT kBits[] = {DT_TOP, DT_VCENTER, DT_BOTTOM};
    if (alignment >= 0 && alignment < 3)
        mFormat = (mFormat & ~(DT_VCENTER | DT_BOTTOM)) | kBits[alignment];
    Redraw();
}

void C_Feme_Label::WriteXmlContent(C_XmlString& xml) const
{
    xml.WriteElementU(u"L", mCaption);
    // A look that was read once stays stored when the attribute goes away, so UsesHoverLook
    // decides whether it is written.
    const S_HoverLook* look = UsesHoverLook() ? GetHoverLook() : nullptr;
    if (!look)
        return;
    if (look->styleId != S_HoverLook::kOwnFont)
        xml.WriteElementU(u"HF", GetController()->GetFontCache().GetFontText(look->styleId).GetU());
    C_StringA colours;
    // A COLORREF has its red in the lowest byte, so pure red is written as 000000FF.
    colours.Format("%08X;%08X;", look->colours.fore, look->colours.back);
    xml.WriteElementA(u"HC", colours);
}

// --- Size by content ------------------------------------------------------------------------------------------------

bool C_Feme_Label::UsesGivenSize() const
{
    // True only if the text wraps and its height comes from the content while its width does not.
    // The number of lines then depends on the width that was given.
    const C_Client__MskAlignment* anchoring = GetAnchoring();
    return anchoring && mFormat & DT_WORDBREAK && anchoring->HasContentEdge(kVertical) &&
           !anchoring->HasContentEdge(kHorizontal);
}

// Measures the text in the width that the margins leave: with 100 given and margins of 5 and 5, it
// wraps at 90. A negative givenWidth means that no width is given. The result is 0 by 0 if the
// margins use up the width or there is no text.
bool C_Feme_Label::MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    constexpr int32_t kFree = 10000;
    const S_Rect4 none;
    const S_Rect4& insets = GetInsets() ? *GetInsets() : none;
    const int32_t limit = asked.givenWidth < 0 ? kFree : asked.givenWidth;
    width = height = 0;
    if (insets.left + insets.right >= limit)
        return true;
    // A width that comes from the content is that of the text on one line, unless it had to be limited.
    const bool singleLine = asked.horizontal && asked.givenWidth < 0;
    constexpr int32_t kOneLine = 0x7FFF; // at this width only the caption's own line ends break it
    const int32_t space = singleLine ? kOneLine : limit - insets.left - insets.right;
    const SIZE text = MeasureText(mCaption, false, space, true, mFormat & DT_WORDBREAK);
    if (text.cx < 1 || text.cy < 1)
        return true;
    const auto clamp = [&] {
        ClampContentSize(*this, kHorizontal, width, height);
        ClampContentSize(*this, kVertical, height, width);
    };
    width = text.cx;
    height = text.cy;
    clamp(); // the smallest size is that of the text: the margins come on top
    width += insets.left + insets.right;
    height += insets.top + insets.bottom;
    clamp();
    // The clamps made the line narrower than its text, so the height for one line is wrong. With a
    // text of 300, margins of 5 and 5 and a limit of 200, the second pass gets 200 as the given
    // width and wraps at 190. That pass has singleLine false, so it does not repeat itself.
    if (singleLine && width < text.cx + insets.left + insets.right && GetAnchoring())
        return MeasureContentSize({asked.horizontal, asked.vertical, width, asked.givenHeight}, width, height);
    return true;
}

// --- Painting -------------------------------------------------------------------------------------------------------

RECT C_Feme_Label::GetTextRect() const
{
    RECT rect = ClientRect();
    ApplyInsets(rect);
    return rect;
}

bool C_Feme_Label::IsOnGraphic() const
{
    // OnPaint casts the parent to C_Feme_Grafik on the strength of this test alone.
    return GetParentElement() && GetParentElement()->GetContainerKind() == ContainerKind::Graphic;
}

void C_Feme_Label::Redraw()
{
    if (!IsOnGraphic()) {
        T_HoverElement::Redraw();
        return;
    }
    // The graphic draws the text, also where it is longer than the label.
    platform::InvalidateRect(GetParentElement()->FindNearestWindow(), nullptr, FALSE);
    // The label's own window lies over that area and paints through PaintBehind, so it needs a new
    // painting, too.
    Invalidate(FALSE);
}

// On a picture the text may be longer than the label's window, so the picture is painted again when the label moves.
void C_Feme_Label::OnWindowPosChanged(WINDOWPOS* position)
{
    T_HoverElement::OnWindowPosChanged(position);
    // Showing and hiding count as changes even when position and size stay, because the text
    // appears on the picture or leaves it.
    const bool staysThere = position->flags & SWP_NOMOVE && position->flags & SWP_NOSIZE &&
                            !(position->flags & (SWP_SHOWWINDOW | SWP_HIDEWINDOW));
    if (IsOnGraphic() && !staysThere)
        platform::InvalidateRect(GetParentElement()->GetHwnd(), nullptr, FALSE);
}

void C_Feme_Label::OnPaint()
{
    // Needed on both paths: it validates the window's area, and without that Windows would send
    // WM_PAINT again and again.
    CPaintDC dc(this);
    if (IsOnGraphic()) {
        static_cast<C_Feme_Grafik*>(GetParentElement())->PaintBehind(*this, dc.m_hDC);
        return;
    }
    FillSolid(dc.m_hDC, ClientRect(), GetStateBackColor(kGenericColours));
    PaintText(dc.m_hDC);
}

// Cuts the caption to what fits and adds three dots, if the server wants that and there is room for a line.
C_StringU C_Feme_Label::CutToFit(HDC dc, const RECT& rect)
{
    // With a font height of 16, a label 14 pixels high still gets its caption cut here, while at
    // 13 the whole caption is returned.
    if (!(mFormat & DT_END_ELLIPSIS) || ClientRect().Height() < GetFontHeight(GetFont()) - 2)
        return mCaption;
    return mFit.Fit(dc, mCaption, rect, GetFont(), mFormat & ~(DT_END_ELLIPSIS | DT_VCENTER | DT_BOTTOM));
}

void C_Feme_Label::PaintText(HDC dc)
{
    const HGDIOBJ formerFont = SelectObject(dc, GetFont());
    SetBkMode(dc, TRANSPARENT);

    RECT rect = GetTextRect();
    const C_StringU shown = CutToFit(dc, rect);
    const int32_t space = rect.bottom - rect.top;
    // DrawText heeds DT_VCENTER and DT_BOTTOM only together with DT_SINGLELINE, which mFormat does
    // not contain. The text is therefore measured first and the top moved by hand: a text 16 high
    // in a space of 40 starts 12 lower when centred, 24 lower at the bottom.
    UINT format = mFormat | DT_NOCLIP;
    RECT measured{0, 0, rect.right - rect.left, 32000};
    const int height = DrawText(dc, shown.GetText(), shown.GetLength(), &measured, format | DT_CALCRECT);
    // A text that does not fit starts at the top left, so that its beginning can be read.
    if (format & DT_VCENTER && height <= space)
        rect.top += (space - height) / 2;
    else if (format & DT_BOTTOM && height <= space)
        rect.top = rect.bottom - height;
    format &= ~(DT_VCENTER | DT_BOTTOM);
    // Centred text that is too wide would stick out on both sides and hide its beginning. DT_RIGHT
    // stays, so such text runs out to the left.
    if (measured.right > rect.right - rect.left)
        format &= ~DT_CENTER;

    // A caption that CutToFit shortened has its dots already, so DrawText must not add others.
    // Otherwise DT_MODIFYSTRING makes DrawText write its own shortened text back, which is how
    // draw finds out about a cut.
    mbCaptionCut = shown.GetLength() != mCaption.GetLength();
    if (mbCaptionCut)
        format &= ~DT_END_ELLIPSIS;
    else if (format & DT_END_ELLIPSIS)
        format |= DT_MODIFYSTRING;
    const auto draw = [&](COLORREF colour, int32_t shift) {
        constexpr size_t kDots = 4; // three dots and the terminating zero
        // DrawText may write into the text and lengthen it, so each call gets its own copy with
        // room to spare.
        std::u16string text(shown.GetView());
        text.resize(text.size() + kDots);
        SetTextColor(dc, colour);
        RECT place = rect;
        OffsetRect(&place, shift, shift);
        DrawText(dc, text.data(), shown.GetLength(), &place, format);
        // Compares up to the first zero, where a shortened text ends. The |= keeps what an earlier
        // call or CutToFit has found.
        mbCaptionCut |= std::u16string_view(text.c_str()) != shown.GetView();
    };
    if (IsWindowEnabled()) {
        draw(GetStateForeColor(kGenericColours), 0);
    } else {
        // The light copy, one pixel to the right and down, comes first so that the dark text lies
        // over it and looks engraved.
        draw(GetSysColor(COLOR_BTNHIGHLIGHT), 1);
        draw(GetSysColor(COLOR_BTNSHADOW), 0);
    }
    // The device context may be the graphic's, so it gets its font back.
    SelectObject(dc, formerFont);
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

void C_Feme_Label::ReportClick()
{
    if (!Reports(kReportsSelect))
        return;
    // The focused element is fetched before OnFocusChange runs, and gets the focus back afterwards
    // if it can still take it.
    C_Client__Element* focused = GetForm()->GetFocusElement();
    OnFocusChange(nullptr);
    if (focused && focused->IsFocusable())
        GetForm()->SetFocusElement(focused, nullptr, false);
    SendSelectTrigger();
}

// Clicks without an effect are recorded, too, so that readers of the test see what the user tried.
void C_Feme_Label::RecordIdleClick()
{
    C_EventRecorder* recorder = GetController()->GetRecorder();
    if (!recorder || qTD_GetTrialDepotState() == RecorderState::E_qTDOff)
        return;
    // The recorded number is one more than the steps counted so far: with a stepCount of 4 it is
    // 5. Without a free buffer nothing is recorded.
    if (C_Buffer* buffer = GetController()->GetConnection().GetComBufferWhenFree())
        recorder->RecordAction(*buffer, *this, ShortcutAction::IdleClick, "%d", GetRecorderShare().stepCount + 1);
}

// An upload goes before a report, so a label with both attributes sends no select trigger from
// here.
void C_Feme_Label::Click()
{
    if (mAttributeWord & kLabelUploads)
        ChooseAndUpload(*this);
    else if (Reports(kReportsSelect))
        ReportClick();
    else
        RecordIdleClick();
}

void C_Feme_Label::OnLButtonDown(UINT flags, CPoint point)
{
    // The handle is copied because Click may end with this object gone, when m_hWnd can no longer
    // be read.
    const HWND self = m_hWnd;
    Click();
    if (!IsWindow(self)) // the form may have gone while the user chose a file
        return;
    T_HoverElement::OnLButtonDown(flags, point);
}

void C_Feme_Label::OnRButtonDown(UINT flags, CPoint point)
{
    // Calls ReportClick, not Click: the right button neither starts an upload nor records an idle
    // click.
    ReportClick();
    T_HoverElement::OnRButtonDown(flags, point);
}

void C_Feme_Label::SendDoubleClick(const POINT& point)
{
    if (C_Buffer* event = Reports(kReportsLabelDoubleClick) ? BeginEvent(COM_DoubleClick) : nullptr) {
        event->WriteInt32(point.x);
        event->WriteInt32(point.y);
        if (C_EventRecorder* recorder = GetController()->GetRecorder())
            recorder->RecordTestEvent3(*event, *this, point.x, point.y);
    }
}

void C_Feme_Label::OnLButtonDblClk(UINT flags, CPoint point)
{
    // Windows sends this message in place of the second press, so Click has run for the first
    // press only.
    SendDoubleClick(point);
    T_HoverElement::OnLButtonDblClk(flags, point);
}

bool C_Feme_Label::HasHoverLook() const
{
    // Decides whether the label reacts to the mouse at all, including the hand cursor. Whether
    // other colours or another font appear is up to UsesHoverLook.
    return Reports(kReportsSelect) || Reports(kReportsMouseOver);
}

bool C_Feme_Label::UsesHoverLook() const
{
    return mAttributeWord & kLabelHasHoverLook;
}

void C_Feme_Label::OnHoverChanged(bool starts)
{
    mFit.Clear(); // the hover look may have another font
    if (!Reports(kReportsMouseOver) || GetProtocol() < since::kLabelReports)
        return;
    const PassingScope passing(GetController()->GetConnection().GetRules());
    if (C_Buffer* event = BeginEvent(COM_HoverTrigger))
        event->WriteBoolByte(starts);
}

BOOL C_Feme_Label::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    if (!HasHoverLook() || mAttributeWord & kLabelNoHand || !GetController()->GetConnection().IsCursorFree())
        return T_HoverElement::OnSetCursor(window, hitTest, message);
    // Returning TRUE after this keeps Windows from setting another cursor.
    SetCursor(LoadCursor(0, IDC_HAND));
    return TRUE;
}

void C_Feme_Label::OnContextMenu(CWnd* window, CPoint point)
{
    // The base gets the message if the server has no menu for this label, or if the request could
    // not be sent.
    if (!(mAttributeWord & kHasServerMenu) || !SendMenuRequest(point))
        T_HoverElement::OnContextMenu(window, point);
}

// A replayed click leaves the focus on the label, so Tab must lead on from here.
void C_Feme_Label::OnChar(UINT character, UINT repeat, UINT flags)
{
    if (character == VK_TAB)
        GetForm()->GetFormWindow()->SendMessage(WM_CHAR, VK_TAB);
    else
        T_HoverElement::OnChar(character, repeat, flags);
}

bool C_Feme_Label::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action == ShortcutAction::DoubleClick) {
        SendDoubleClick({entry.GetNumber(0), entry.GetNumber(1)});
        return true;
    }
    if (entry.action != ShortcutAction::Press && entry.action != ShortcutAction::IdleClick)
        return false;
    // An idle click is replayed without taking the focus. Click then goes by the label's present
    // attributes, so a step recorded as idle can send a report if the label reports clicks by now.
    if (entry.action == ShortcutAction::Press)
        TakeFocusForAction(*this);
    Click();
    return true;
}

} // namespace client
