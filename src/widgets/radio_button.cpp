/*
 * Keeps a radio button or check box in step with the server and reports the user's choices back.
 * Bits of the attribute word decide kind, look and wrapping, while ReadGroups brings in caption,
 * value and pictures. UpdateFont turns these into mLineHeight, which MeasureContentSize gives as
 * the height of a button with one line. The space key, a shortcut and the base class's
 * OnValueChanged end in OnClick, which writes the value into an event and notes it in
 * mUnsentChoice. As long as that note stands, a value from the server is read but not taken over.
 */
#include "widgets/radio_button.h"

#include "forms/element_kinds.h"
#include "forms/layout/geometry.h"

#include "base/packing/digests.h"
#include "base/process/input_state.h"
#include "base/text/number_texts.h"
#include "base/xml/xml_string.h"
#include "comm/commands.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/fonts.h"
#include "gui/lengths.h"
#include "gui/tip_reader.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

#include <algorithm>

namespace client {

namespace {

constexpr uint32_t kRadioCaption = 0x10000;
constexpr uint32_t kValueGroup = 0x20000;
constexpr uint32_t kImageGroup = 0x40000;

enum RadioAttribute : uint32_t {
    kFlatIndicator = 0x10,
    kFramedIndicator = 0x800,
    kIsRadio = 0x1000,
    kThreeStates = 0x2000,
    kMultiLine = 0x8000,
    kThemeImages = 0x10000,
    kOwnImages = 0x40000,
    kRadioCutsCaption = 0x80000,
    kAlignCentre = 0x100000,
    kAlignBottom = 0x200000,
    kHidesFocus = 0x400000,
};

} // namespace

C_Feme_RadioButton::C_Feme_RadioButton(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(reader, form, true)
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_BTNFACE);
    mbCheckBox = !(mAttributeWord & kIsRadio);
    // Three states are kept for check boxes: an attribute word of 0x3000 has both kIsRadio and
    // kThreeStates, and gives a radio button with mbThreeStates false.
    mbThreeStates = mbCheckBox && mAttributeWord & kThreeStates;
    FollowCaptionAttributes();
}

// True: the caption will look different.
bool C_Feme_RadioButton::FollowCaptionAttributes()
{
    const bool wraps = mAttributeWord & kMultiLine, isCut = mAttributeWord & kRadioCutsCaption;
    // This has to be compared before the two assignments below, because afterwards flags and bits
    // are equal and no change would be seen.
    const bool changed = mbMultiLine != wraps || mbEllipsis != isCut;
    mbMultiLine = wraps;
    mbEllipsis = isCut;
    return changed;
}

void C_Feme_RadioButton::Complete(C_Buffer& reader)
{
    // The type is changed before the base class completes the element, so that its work there
    // already sees a switch box.
    if (GetTypeCode() == COM_CreateRadioButton && !(mAttributeWord & kIsRadio))
        SetType(FindElementType(COM_TD_CreateSwitchBox)); // a switch box belongs to no group
    T_WindowElement::Complete(reader);
}

void C_Feme_RadioButton::CreateElementWindow()
{
    CreateWindowOfClass(nullptr, WS_GROUP, GetId());
}

void C_Feme_RadioButton::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // The groups lie one after the other in the reader: insets, caption, value, pictures. The
    // order of these blocks is therefore part of the protocol. Insets are looked for in a complete
    // read, not in a partial update.
    if (groups == kAllGroups && ReadInsets(reader, since::kRadioInsets))
        UpdateFont();
    if (groups & kRadioCaption) {
        reader.ReadMultiStringU(mCaption);
        SetWindowText(mCaption.GetText());
        ForgetFit();
    }
    if (groups & kValueGroup) {
        // The value is taken from the reader even if it is then dropped, as the pictures behind it
        // would otherwise be read from the wrong place. A choice of the user that is still unsent
        // wins over the server's value.
        const int32_t value = reader.ReadInt32Or(-1);
        if (!mUnsentChoice.IsThere())
            SetValue(value);
    }
    if (groups & kImageGroup && GetProtocol() >= since::kRadioPictures)
        ReadImages(reader);
    // This comes after both reads, because the height of the line may depend on the new value as
    // well as on the new pictures.
    if (mAttributeWord & kOwnImages && groups & (kValueGroup | kImageGroup))
        UpdateFont(); // each value has a picture of its own
    Invalidate(FALSE);
}

void C_Feme_RadioButton::ReadImages(C_Buffer& reader)
{
    if (!mImages)
        mImages = std::make_unique<C_FLib__StyleSheet>(); // lists come as changes of the ones before
    mImages->ReadNested(reader);
    // When both lists end up empty the sheet is dropped, so GetOwnImage returns null and the usual
    // indicator is measured.
    if (!mImages->graphicsA.GetCount() && !mImages->graphicsB.GetCount())
        mImages.reset();
}

// Pictures stand in the order checked, unchecked, neither.
C_ImageValueRepresentation* FindStateImage(const C_FLib__StyleSheet& sheet, int32_t value, bool normalLook,
                                           C_Fe__GrafikCache& graphics)
{
    // Value 1 takes the picture at place 0, value 0 the one at place 1, and value 2 the one at
    // place 2. With a list of two pictures, value 2 finds place 2 outside the list and gets null.
    static constexpr int32_t kPlaces[] = {1, 0, 2};
    const C_GrafikIDDifferenceArray& images = normalLook ? sheet.graphicsA : sheet.graphicsB;
    if (value < 0 || value > 2 || kPlaces[value] >= images.GetCount())
        return nullptr;
    return graphics.GetImageRepresentation(images[kPlaces[value]].GetId());
}

C_GDIImage* C_Feme_RadioButton::GetOwnImage(bool normalLook) const
{
    if (!mImages || !(mAttributeWord & kOwnImages))
        return nullptr;
    return FindStateImage(*mImages, GetValue(), normalLook, GetController()->GetGraphicTable());
}

void C_Feme_RadioButton::WriteXmlContent(C_XmlString& xml) const
{
    xml.WriteElementU(u"L", mCaption);
    C_Buffer content;
    content.WriteStringU(mCaption);
    content.WriteInt32(GetValue());
    // The value is not written by itself, but it goes into the digest together with the caption,
    // so a change of state shows here too.
    xml.WriteElementA(u"D", ComputeContentDigest(content));
}

void C_Feme_RadioButton::ApplyStyles(uint32_t oldAttributes)
{
    // The bit is forced on before the base class and GetLook see the attribute word. It is set
    // again with each call, since new attributes may come without it.
    if (GetProtocol() < since::kOwnRadioButtons)
        mAttributeWord |= kFlatIndicator;
    C_Client__Element::ApplyStyles(oldAttributes);
    // UpdateFont runs only if wrapping or cutting has changed, and a new layout is asked for only
    // if that gave another line height.
    if (FollowCaptionAttributes() && UpdateFont())
        InvalidateLayout();
    // If the button becomes read-only during a press, it gives up the mouse. Windows then sends
    // WM_CAPTURECHANGED, with which WindowProc ends the delayed sending.
    if (m_hWnd && platform::GetCapture() == m_hWnd && IsInsideReadOnly())
        ReleaseCapture();
}

bool C_Feme_RadioButton::UpdateFont()
{
    constexpr WidgetLength kLowest{13};
    ForgetFit();
    QueueRedraw();
    const int32_t former = mLineHeight;
    // With several lines the height comes from the server's rectangle. With one line it is the
    // font height plus 1, but at least kLowest, and a higher picture raises it: font height 15
    // gives 16, and a picture of 20 makes it 20.
    mLineHeight = mbMultiLine ? GetServerRect().Size(kVertical)
                              : std::max<int32_t>(GetFontHeight(C_Client__Element::GetFont()) + 1, kLowest);
    if (const C_GDIImage* image = mbMultiLine ? nullptr : GetOwnImage(IsInsideEnabled()))
        mLineHeight = std::max(mLineHeight, image->GetHeight());
    // A button with one line and a fixed height is as high as its font.
    if (!mbMultiLine && GetAnchoring() && GetAnchoring()->GetMode(kBottom) == kModeFix) {
        S_ServerRect rect = GetServerRect();
        rect[kBottom] = mLineHeight;
        SetServerRect(rect, ReportPlace::Never);
    }
    return former != mLineHeight;
}

S_RadioButtonLook C_Feme_RadioButton::GetLook() const
{
    const S_Colours colours = GetStateColors(kRadioButtonColours);
    S_RadioButtonLook look;
    // If both bits are set, flat wins over framed.
    look.indicator = mAttributeWord & kFlatIndicator     ? IndicatorLook::Flat
                     : mAttributeWord & kFramedIndicator ? IndicatorLook::Framed
                                                         : IndicatorLook::Plain;
    look.fore = colours.fore;
    look.back = colours.back;
    look.frame = colours.frame;
    look.font = C_Client__Element::GetFont();
    if (const S_Rect4* insets = GetInsets())
        look.padding = {insets->left, insets->top, insets->right, insets->bottom};
    // Only the bottom bit alone means bottom, and only the centre bit alone keeps the preset of
    // the look. With neither or both of them (0x300000) the caption goes to the top, provided the
    // protocol is new enough; otherwise the preset stays.
    const uint32_t place = mAttributeWord & (kAlignCentre | kAlignBottom);
    if (place == kAlignBottom)
        look.verticalAlignment = DT_BOTTOM;
    else if (place != kAlignCentre && GetProtocol() >= since::kRadioButtonsAtTop)
        look.verticalAlignment = DT_TOP;
    look.hidesFocusRect = mAttributeWord & kHidesFocus;
    look.usesThemeImages = mAttributeWord & kThemeImages;
    if (const COLORREF disabled = StateColoursOf(kRadioButtonColours).disabled.fore; disabled != kColourNotSet)
        look.disabledFore = disabled;
    return look;
}

C_StringU C_Feme_RadioButton::GetText() const
{
    // The text of this element is its value, such as "1" when checked, and not its caption.
    C_StringU text;
    text.Format(u"%d", GetValue());
    return text;
}

C_StringU C_Feme_RadioButton::GetTooltipText() const
{
    const C_StringU own = C_Client__Element::GetTooltipText();
    return own.IsEmpty() && IsCaptionCut() ? MakeTipText(mCaption) : own;
}

bool C_Feme_RadioButton::MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    constexpr int32_t kUnlimited = 0x7FFF;
    const S_Rect4 none;
    // `none` stands in when there are no insets, so that the sums below need no special case.
    const S_Rect4& insets = GetInsets() ? *GetInsets() : none;
    const C_GDIImage* image = GetOwnImage(IsInsideEnabled());
    const int32_t indicator =
        image ? std::max(image->GetWidth() + kOwnImageGap, GetIndicatorIndent()) : GetIndicatorIndent();
    const int32_t usualHeight = ScaleWidgetSize(mbCheckBox ? 13 : 14);
    const int32_t indicatorHeight = image ? std::max(image->GetHeight(), usualHeight) : GetIndicatorIndent();
    // What is left for the caption: a given width of 200 with insets of 4 on both sides and an
    // indicator of 20 leaves 172. It can fall below zero, so the measuring below gets at least 1.
    const int32_t space = (asked.horizontal || asked.givenWidth < 0 ? kUnlimited : asked.givenWidth) - insets.left -
                          insets.right - indicator;
    // An empty caption is measured as one letter to get the height of a line; its width is not
    // counted below.
    const C_StringU& measured = mCaption.IsEmpty() ? C_StringU(u"X") : mCaption;
    const SIZE text = MeasureTextBlock(measured, C_Client__Element::GetFont(), std::max(space, 1),
                                       mbMultiLine ? TextLines::Wrapped : TextLines::Single);
    width = indicator + (space > 0 && !mCaption.IsEmpty() ? text.cx + ScaleWidgetSize(2) : 0);
    height = mbMultiLine ? std::max<int32_t>(text.cy + 1, indicatorHeight) : mLineHeight;
    width += insets.left + insets.right;
    height += insets.top + insets.bottom;
    // Kept from before the clamping, to notice that the width was cut. The second pass then gets
    // the clamped width, which includes insets and indicator just as the sum for `space` expects.
    const int32_t wanted = width;
    ClampContentSize(*this, width, height);
    // If the width is limited, the caption may need more lines.
    if (mbMultiLine && asked.horizontal && width < wanted && GetAnchoring())
        return MeasureContentSize({.vertical = asked.vertical, .givenWidth = width, .givenHeight = asked.givenHeight},
                                  width, height);
    return true;
}

// --- The user -------------------------------------------------------------------------------------------------------

void C_Feme_RadioButton::OnClick()
{
    if (IsInsideReadOnly())
        return;
    // The value has already changed here, and the picture for it may have another size.
    if (mAttributeWord & kOwnImages && (UpdateFont() || HasContentEdge()))
        InvalidateLayout();
    C_Buffer* event = BeginEvent(COM_RB_Clicked);
    if (!event)
        return;
    if (GetProtocol() >= since::kInputStates)
        event->WriteInt32(GetInputState());
    event->WriteInt32(GetValue());
    // Noted only once the value is in an event. If BeginEvent gives none, the server's next value
    // is taken over as usual.
    mUnsentChoice.Note();
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordTestEvent2(*event, *this, GetValue());
    Invalidate(FALSE);
}

void C_Feme_RadioButton::OnValueChanged()
{
    OnClick();
}

// The delay begins with the press and ends with the release, the loss of the mouse or the end of
// the window. The end does not ask for read-only, since that may have changed during the press.
LRESULT C_Feme_RadioButton::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // The value of the field that loses the focus is sent together with the click.
    if (message == WM_LBUTTONDOWN && !IsInsideReadOnly())
        GetController()->GetConnection().DelaySending();
    else if (message == WM_LBUTTONUP || message == WM_CAPTURECHANGED || // the server may lock or remove it meanwhile
             (message == WM_DESTROY && GetCapture() == this))
        GetController()->GetConnection().OnDelayedSendTick();
    return T_WindowElement::WindowProc(message, wParam, lParam);
}

void C_Feme_RadioButton::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    constexpr UINT kIsRepeated = 0x4000; // the key is held
    CWnd* frame = GetForm()->GetFormWindow();
    switch (key) {
    case VK_SPACE:
        // Without the test for repeats, a held space bar would go on switching a check box.
        if (!IsInsideReadOnly() && !(flags & kIsRepeated)) {
            platform::UseKey();
            // A check box moves on to its next value, while a radio button can only be switched on
            // by the key.
            SetValue(mbCheckBox ? NextValue() : 1);
            OnClick();
        }
        break;
    case VK_LEFT:
    // Arrow keys go to the form's window, with left counted as up and right as down. The value is
    // not touched here.
    case VK_UP: frame->SendMessage(WM_KEYDOWN, VK_UP); break;
    case VK_RIGHT:
    case VK_DOWN: frame->SendMessage(WM_KEYDOWN, VK_DOWN); break;
    default: T_WindowElement::OnKeyDown(key, repeat, flags);
    }
}

void C_Feme_RadioButton::OnChar(UINT character, UINT, UINT)
{
    // VK_TAB has the same number as the tab character, 9. Other characters end here and do not
    // reach the base class.
    if (character == VK_TAB)
        GetForm()->GetFormWindow()->SendMessage(WM_CHAR, VK_TAB);
}

bool C_Feme_RadioButton::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action != ShortcutAction::Press)
        return false;
    TakeFocusForAction(*this);
    // A text in the entry goes before its number: "2" sets the value 2, and only an empty text
    // lets GetNumber(0) decide.
    SetValue(entry.text.IsEmpty() ? entry.GetNumber(0) : ParseInt(entry.text.GetView()));
    OnClick();
    return true;
}

} // namespace client
