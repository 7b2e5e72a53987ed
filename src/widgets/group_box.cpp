/*
 * Shows a frame with a caption, painted either by the system's group box or by this code,
 * depending on the protocol. Complete creates the window before it sets the font and reads the
 * caption, since both go to that window. OnPaint fills the background, then draws the frame and
 * last the caption over its upper line.
 */
#include "widgets/group_box.h"

#include "base/records/buffer.h"
#include "base/xml/xml_string.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "gui/lengths.h"
#include "platform/controls/button.h"
#include "platform/controls/controls.h"
#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr uint32_t kBoxCaption = 0x10000;
constexpr WidgetLength kCaptionLeft{7};

} // namespace

C_Feme_Groupbox::C_Feme_Groupbox(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, false)
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
}

void C_Feme_Groupbox::Complete(C_Buffer& reader)
{
    CreateElementWindow();
    UpdateFont();
    ReadGroups(reader, kAllGroups);
    ExecuteQueued();
    ApplyStyles(0);
}

void C_Feme_Groupbox::CreateElementWindow()
{
    CreateWindowOfClass(WC_BUTTON, BS_GROUPBOX, GetId());
}

void C_Feme_Groupbox::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // Without this bit the reader holds no caption and must stay where it is.
    if (!(groups & kBoxCaption))
        return;
    reader.ReadMultiStringU(mCaption);
    // The window text serves the system's own painting; mCaption serves PaintCaption and the XML.
    SetWindowText(mCaption.GetText());
    Invalidate(FALSE);
}

void C_Feme_Groupbox::WriteXmlContent(C_XmlString& xml) const
{
    xml.WriteElementU(u"L", mCaption);
}

bool C_Feme_Groupbox::UpdateFont()
{
    // FALSE leaves out the immediate repaint, as one is queued next.
    SetFont(C_Client__Element::GetFont(), FALSE);
    QueueRedraw();
    return false;
}

void C_Feme_Groupbox::OnPaint()
{
    PutBehindElements(m_hWnd); // elements may have been added since the last layout
    CPaintDC dc(this);
    // OnEraseBkgnd erases nothing, so the whole area has to be filled here.
    FillSolid(dc.m_hDC, ClientRect(), GetStateBackColor(kGenericColours));
    if (HasOldLook()) {
        // The button control paints into the device context passed with the message, over the fill
        // above.
        DefWindowProc(WM_PAINT, dc.m_hDC, 0);
        return;
    }
    // Without a frame the caption is left out too.
    if (!HasFrameStyle())
        return;
    // The upper line runs through the middle of the caption: a font height of 16 puts it at 8.
    // Without a caption it lies at the top edge.
    PaintFrame(dc.m_hDC, mCaption.IsEmpty() ? 0 : GetFontHeight(C_Client__Element::GetFont()) / 2);
    if (!mCaption.IsEmpty())
        PaintCaption(dc.m_hDC);
}

HBRUSH C_Feme_Groupbox::OnReflectedCtlColor(CDC* dc, UINT kind)
{
    return PaintBackground(kGenericColours, *dc, kind);
}

void C_Feme_Groupbox::PaintFrame(HDC dc, int32_t top) const
{
    const CRect client = ClientRect();
    const int32_t width = client.Width();
    const int32_t height = client.Height() - top;
    const C_Client__Element* above = GetParentElement() ? GetParentElement()->GetParentElement() : nullptr;
    // Applies when no frame colour is set and the element two levels up is a column.
    if (mAttributeWord & kColouredFrame && GetFrameColor() == kNoColourWord && above && above->Is(kColumn)) {
        // A frame above the captions of a table has the same raised edge as the captions.
        Draw3DEdgeLines(dc, 0, top, width, height, kColourNotSet, GetBackColor(), 0);
        return;
    }
    if (mAttributeWord & kColouredFrame) {
        Draw3DBorder(dc, 0, top, width, height, GetFrameColor(), GetBackColor(), false, GetExStyleWord());
        return;
    }
    DrawRectFrame(dc, 1, top + 1, width - 1, height - 1, GetSysColor(COLOR_BTNHIGHLIGHT));
    // Drawn second, so the shadow covers the highlight where both frames meet, and the highlight
    // shows one pixel further in.
    DrawRectFrame(dc, 0, top, width - 1, height - 1, GetSysColor(COLOR_BTNSHADOW));
}

void C_Feme_Groupbox::PaintCaption(HDC dc) const
{
    constexpr COLORREF kDisabledText = 0x808080;
    constexpr UINT kFormat = DT_SINGLELINE | DT_VCENTER | DT_NOCLIP;
    const HFONT font = C_Client__Element::GetFont();
    // The blanks are painted with an opaque background and so leave a gap in the frame line on
    // both sides of the text.
    const C_StringU text = C_StringU(u" ").Concat(mCaption).ConcatText(u" ");
    const HGDIOBJ former = SelectObject(dc, font);
    const auto draw = [&](COLORREF colour, int32_t shift) {
        SetTextColor(dc, colour);
        // The rectangle has no width; DT_NOCLIP lets the text run past it, so nothing needs
        // measuring.
        RECT rect{kCaptionLeft + shift, shift, kCaptionLeft + shift, GetFontHeight(font) + shift};
        DrawText(dc, text.GetText(), text.GetLength(), &rect, kFormat);
    };
    SetBkMode(dc, OPAQUE);
    SetBkColor(dc, GetBackColor());
    if (IsWindowEnabled()) {
        draw(GetForeColor(), 0);
    } else {
        // A disabled caption looks engraved: a light copy one pixel to the lower right, then the
        // grey text. The second must be transparent, or its background would wipe out the first.
        draw(GetSysColor(COLOR_BTNHIGHLIGHT), 1);
        SetBkMode(dc, TRANSPARENT);
        draw(kDisabledText, 0);
    }
    SelectObject(dc, former);
}

} // namespace client
