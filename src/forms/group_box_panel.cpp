/*
 * Implements group boxes in two ways. C_Feme_GroupboxPanel is a panel with a group frame among its
 * children and only adds that frame to its measured size. C_Feme_GroupboxV12 paints the frame
 * itself, outside its client area, while a child element, C_Feme_GroupboxV12Border, holds caption,
 * font and colours. The child registers with its panel when constructed and passes changes on to
 * it. Either may be destroyed first, so each clears the other's pointer.
 */
#include "forms/group_box_panel.h"

#include "forms/form.h"

#include "base/records/buffer.h"
#include "base/xml/xml_string.h"
#include "graphics/drawing/frames.h"
#include "gui/lengths.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

// Bit in the mask of field groups for what the class itself adds to a record: a number for the
// panels, the caption for the border element.
constexpr uint32_t kOwnGroup = 0x10000;
constexpr int32_t kBoxFrame = 2;

// Behind the fields of a panel, the record has a number that the client does not need.
uint32_t SkipOwnNumber(C_Buffer& reader, uint32_t groups)
{
    // The value is dropped, but it has to be read, or whatever follows in the buffer would be read
    // from the wrong place.
    if (groups & kOwnGroup)
        reader.ReadInt32Or(0);
    return groups;
}

} // namespace

// --- A panel with a group box in it ---------------------------------------------------------------------------------

void C_Feme_GroupboxPanel::Complete(C_Buffer& reader)
{
    C_Feme_Panel::Complete(reader);
    // A full record brings no mask, so all groups count as present.
    SkipOwnNumber(reader, kAllGroups);
}

uint32_t C_Feme_GroupboxPanel::ApplyServerUpdate(C_Buffer& reader)
{
    // The base class reads its fields first, as they come first in the record, and its result
    // tells whether the number follows.
    return SkipOwnNumber(reader, C_Feme_Panel::ApplyServerUpdate(reader));
}

bool C_Feme_GroupboxPanel::IsBare() const
{
    return GetProtocol() >= since::kOwnGroupFrames;
}

WindowFrame C_Feme_GroupboxPanel::GetWindowFrame() const
{
    return IsBare() ? WindowFrame::None : WindowFrame::ClientEdge;
}

void C_Feme_GroupboxPanel::ApplyStyles(uint32_t oldAttributes)
{
    C_Feme_Panel::ApplyStyles(oldAttributes);
    // Without a window frame there is no edge to drag, so the panel leaves the form's list of
    // resizable panels.
    if (IsBare())
        GetForm()->SetResizablePanel(*this, false);
}

bool C_Feme_GroupboxPanel::MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    if (!C_Feme_Panel::MeasureContent(asked, width, height))
        return false;
    const auto isFrame = [](const C_Client__Element* child) { return child->Is(kGroupFrame); };
    if (std::none_of(GetChildren().begin(), GetChildren().end(), isFrame))
        return true;
    // The size kept in the layout has to grow with the returned one, but only on axes where it is
    // known. A content of 100 x 50 with only its width known returns 102 x 52 and keeps 102 for
    // the width.
    for (Axis axis : {kHorizontal, kVertical})
        GetLayout().contentSize[axis] += GetLayout().isSizeKnown[axis] ? kBoxFrame : 0;
    width += kBoxFrame;
    height += kBoxFrame;
    return true;
}

// --- A panel that paints its frame ----------------------------------------------------------------------------------

C_Feme_GroupboxV12::~C_Feme_GroupboxV12()
{
    // Makes the border element drop its pointer, or its destructor would later call into a panel
    // that is gone.
    SetBorder(nullptr);
}

void C_Feme_GroupboxV12::Complete(C_Buffer& reader)
{
    C_Feme_Panel::Complete(reader);
    SkipOwnNumber(reader, kAllGroups);
}

uint32_t C_Feme_GroupboxV12::ApplyServerUpdate(C_Buffer& reader)
{
    return SkipOwnNumber(reader, C_Feme_Panel::ApplyServerUpdate(reader));
}

void C_Feme_GroupboxV12::SetBorder(C_Feme_GroupboxV12Border* border)
{
    // Only a border that is being replaced is told; the one being set needs its pointer to this
    // panel.
    if (mBorder && mBorder != border)
        mBorder->ForgetPanel();
    mBorder = border;
}

bool C_Feme_GroupboxV12::HasFrameStyle() const
{
    return mBorder && mBorder->HasFrameStyle();
}

// Returns false and leaves `margins` untouched when no frame is drawn. Measuring and OnNcCalcSize
// both use this, so the space asked for matches the space taken. With a caption height of 15 the
// margins are 2, 15, 2, 2, and MeasureContent adds 13 to the height.
bool C_Feme_GroupboxV12::GetFrameMargins(S_Rect4& margins) const
{
    if (!HasFrameStyle())
        return false;
    margins = {kBoxFrame, mBorder->GetCaptionText().IsEmpty() ? kBoxFrame : mCaptionHeight, kBoxFrame, kBoxFrame};
    return true;
}

bool C_Feme_GroupboxV12::MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    if (!C_Feme_Panel::MeasureContent(asked, width, height))
        return false;
    S_Rect4 margins;
    if (GetFrameMargins(margins)) {
        const int32_t caption = margins.top - kBoxFrame; // the frame alone is counted already
        height += caption;
        GetLayout().contentSize[kVertical] += GetLayout().isSizeKnown[kVertical] ? caption : 0;
    }
    return true;
}

void C_Feme_GroupboxV12::WriteXmlContent(C_XmlString& xml) const
{
    xml.WriteElementU(u"L", GetText());
}

void C_Feme_GroupboxV12::SetCaptionFont(HFONT font, int32_t captionHeight)
{
    mCaptionFont = font;
    ApplyFont(font, nullptr);
    // The margins depend on the height alone, so a font of equal height needs no new frame.
    if (std::exchange(mCaptionHeight, captionHeight) != captionHeight)
        RecalcFrame();
}

void C_Feme_GroupboxV12::RecalcFrame()
{
    if (!m_hWnd)
        return;
    // SWP_FRAMECHANGED makes Windows ask for the client area again through OnNcCalcSize, though
    // neither place nor size changes. The layout follows, because the room for the children may be
    // different now.
    SetWindowPos(0, 0, 0, 0, 0, SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    InvalidateLayout();
}

void C_Feme_GroupboxV12::ApplyStyles(uint32_t oldAttributes)
{
    C_Feme_Panel::ApplyStyles(oldAttributes);
    RecalcFrame();
}

void C_Feme_GroupboxV12::OnNcCalcSize(BOOL whole, NCCALCSIZE_PARAMS* sizes)
{
    S_Rect4 margins;
    if (GetFrameMargins(margins)) {
        // On entry this is the window's rectangle, on return the client area. The margins go off
        // first, and the base class then works on what remains.
        RECT& client = sizes->rgrc[0];
        client = {client.left + margins.left, client.top + margins.top, client.right - margins.right,
                  client.bottom - margins.bottom};
    }
    C_Feme_Panel::OnNcCalcSize(whole, sizes);
}

void C_Feme_GroupboxV12::OnNcPaint()
{
    // Comes first, so that the standard painting does not cover the frame.
    Default();
    CWindowDC dc(this);
    DrawGroupFrame(dc.m_hDC);
}

void C_Feme_GroupboxV12::DrawEtchedFrame(HDC dc, int32_t top, int32_t width, int32_t height) const
{
    const COLORREF light = GetSysColor(COLOR_BTNHIGHLIGHT);
    // The light frame lies one pixel right of and below the dark one, which is drawn over it;
    // together they look engraved.
    DrawRectFrame(dc, 1, top + 1, width - 1, height - top - 1, light);
    DrawRectFrame(dc, 0, top, width - 1, height - top - 1, GetSysColor(COLOR_BTNSHADOW));
    // The two corners that neither frame reaches.
    SetPixelV(dc, 0, height - 1, light);
    SetPixelV(dc, width - 1, top, light);
}

void C_Feme_GroupboxV12::DrawGroupFrame(HDC dc) const
{
    if (!HasFrameStyle())
        return;
    constexpr WidgetLength kCaptionLeft{4};
    const CRect window = WindowRect();
    const int32_t width = window.Width();
    const int32_t height = window.Height();
    const C_StringU& caption = mBorder->GetCaptionText();
    const int32_t captionHeight = caption.IsEmpty() ? 0 : mCaptionHeight;
    const COLORREF background = GetFillColour();
    FillSolid(dc, {0, 0, width, captionHeight}, background);
    // Either frame starts at half the caption's height, so its upper line runs behind the middle
    // of the text: at 7 for a height of 15, at 0 without a caption.
    if (mBorder->GetStyle(false) & kPlainFrame) {
        DrawEtchedFrame(dc, captionHeight / 2, width, height);
    } else {
        Draw3DBorder(dc, 0, captionHeight / 2, width, height - captionHeight / 2, mBorder->GetFrameColor(), background,
                     false, GetExStyleWord());
    }
    if (!captionHeight)
        return;
    const HGDIOBJ former = SelectObject(dc, mCaptionFont);
    SetTextColor(dc, mBorder->GetForeColor());
    SetBkColor(dc, background);
    // The text's background has to cover the frame's upper line; the blanks that ReadCaption puts
    // around the caption widen this gap.
    SetBkMode(dc, OPAQUE);
    RECT place{kCaptionLeft, 0, width, captionHeight};
    // The text is clipped to `place`, as further lines would lie over the content.
    DrawText(dc, caption.GetText(), caption.GetLength(), &place, 0);
    SelectObject(dc, former);
}

// --- The element with the caption and the colours --------------------------------------------------------------------

C_Feme_GroupboxV12Border::C_Feme_GroupboxV12Border(C_Buffer& reader, C_Client__Form* form)
    : C_Client__Element(reader, form, false)
    , mPanel(dynamic_cast<C_Feme_GroupboxV12*>(GetParentElement()))
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
    if (mPanel)
        mPanel->SetBorder(this);
}

C_Feme_GroupboxV12Border::~C_Feme_GroupboxV12Border()
{
    // The pointer is cleared first, and the panel drops its border before the new calculation,
    // which then finds no frame style and gives the margins back to the content.
    if (C_Feme_GroupboxV12* panel = std::exchange(mPanel, nullptr)) {
        panel->SetBorder(nullptr);
        panel->RecalcFrame();
    }
}

void C_Feme_GroupboxV12Border::Complete(C_Buffer& reader)
{
    // The font comes before the caption, so that the caption's height is right when ReadCaption
    // makes the panel calculate its frame.
    UpdateFont();
    ReadCaption(reader);
    ExecuteQueued();
    ApplyStyles(0);
}

void C_Feme_GroupboxV12Border::ReadCaption(C_Buffer& reader)
{
    const bool wasEmpty = mCaption.IsEmpty();
    reader.ReadMultiStringU(mCaption);
    // The panel's window text is the caption as it was sent; just the copy for painting is changed
    // below.
    if (mPanel)
        mPanel->SetWindowText(mCaption.GetText());
    if (!mCaption.IsEmpty()) {
        std::u16string_view text = mCaption.GetView();
        // Outer blanks are replaced by exactly one on each side. A caption made only of blanks
        // ends up as two blanks, so it is not empty and still gets its strip.
        text.remove_prefix(std::min(text.find_first_not_of(u' '), text.size()));
        text = text.substr(0, text.find_last_not_of(u' ') + 1);
        mCaption = C_StringU(u" ").Concat(C_StringU(text)).ConcatText(u" ");
    }
    if (!mPanel)
        return;
    // Only a change between empty and not empty alters the upper margin; for other texts painting
    // again is enough.
    if (mCaption.IsEmpty() == wasEmpty)
        QueueRedraw();
    else
        mPanel->RecalcFrame();
}

uint32_t C_Feme_GroupboxV12Border::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kOwnGroup)
        ReadCaption(reader);
    return groups;
}

bool C_Feme_GroupboxV12Border::UpdateFont()
{
    // The caption strip is one pixel higher than a line of this element's font.
    if (mPanel)
        mPanel->SetCaptionFont(GetFont(), GetController()->GetFontCache().GetLineHeight(GetStyleId()) + 1);
    return false;
}

// The panel paints for this element.
void C_Feme_GroupboxV12Border::QueueRedraw()
{
    if (mPanel)
        static_cast<C_Client__ScreenUpdate*>(GetController())->QueueRedraw(mPanel->GetId());
}

void C_Feme_GroupboxV12Border::ApplyStyles(uint32_t)
{
    // This element's style decides whether the panel has a frame at all, so the panel's margins
    // must be taken anew.
    if (mPanel)
        mPanel->RecalcFrame();
}

} // namespace client
