/*
 * Runs an owner-drawn button whose caption, picture, colours and key come from the server.
 * ReadGroups takes in the data, MeasureContentSize derives the size from it, and GetLook gathers
 * what the painting needs. Mouse, keyboard and shortcuts all end in OnClick, which starts an
 * upload, sends an event or, during a wait, only notes the press. That note is mPress: the mouse
 * handlers and OnClick set it, GetLook darkens the button by it, and the two commands at the end
 * let the server switch this behaviour and ask for the outcome.
 */
#include "widgets/push_button.h"

#include "widgets/upload.h"

#include "forms/element_description.h"
#include "forms/layout/geometry.h"

#include "base/process/input_state.h"
#include "base/records/buffer.h"
#include "base/text/character_maps.h"
#include "base/xml/xml_string.h"
#include "comm/commands.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/colour_words.h"
#include "gui/bitmap_menu.h"
#include "gui/lengths.h"
#include "gui/tip_reader.h"

#include "platform/controls/button.h"
#include "platform/system/letters.h"
#include "platform/system/system_values.h"
#include "platform/window/underlined.h"

#include <algorithm>

namespace client {

namespace {

// These bits belong to the groups argument of ReadGroups, not to the attribute word. The values
// overlap: 0x10000 is the caption here, but the place above the caption in kImagePlaces.
constexpr uint32_t kButtonCaption = 0x10000;
constexpr uint32_t kButtonGraphic = 0x20000;
constexpr uint32_t kButtonHover = 0x40000;

enum ButtonAttribute : uint32_t {
    kTwoTone = 0x1000,
    kButtonCutsCaption = 0x100000,
    kButtonHasHoverLook = 0x800000,
    kHidesFocusRect = 0x1000000,
    kButtonUploads = 0x6000000, // a click uploads a file that the user chooses
};

struct S_PlaceBit
{
    uint32_t attribute;
    ImagePlace place;
};
// The order matters when several bits are set, as the first match wins: 0x14000 holds the bits for
// Above and Left and gives Above.
constexpr S_PlaceBit kImagePlaces[] = {{0x10000, ImagePlace::Above},
                                       {0x8000, ImagePlace::Right},
                                       {0x20000, ImagePlace::Below},
                                       {0x4000, ImagePlace::Left}};
constexpr WidgetLength kButtonIcon{16};
// Each mask holds two bits, and either of them is enough. GetLook tests the middle first, so it
// wins over the far side.
constexpr uint32_t kAlignsMiddle = 0x200040;
constexpr uint32_t kAlignsFar = 0x400080;

// Without any of the bits the picture stays where it was.
ImagePlace FindImagePlace(uint32_t attributes, ImagePlace former)
{
    for (const S_PlaceBit& bit : kImagePlaces)
        if (attributes & bit.attribute)
            return bit.place;
    return former;
}

// The underlined letter, or else the one right behind "&&", which servers take for a key, too. 0: the caption has none.
char16_t HotkeyOf(const C_StringU& caption)
{
    const std::u16string_view text = caption.GetView();
    const char16_t underlined = platform::UnderlinedLetter(text);
    const size_t pair = text.find(u"&&");
    // An underlined letter wins. The test of the size comes before the access, so a caption that
    // ends in "&&" is not read past its end. Without an underlined letter, "A&&b" has its pair at
    // 1 and gives the letter at 3, as "B".
    if (underlined || pair == text.npos || pair + 2 == text.size() || !IsLetterOrDigit(text[pair + 2]))
        return underlined;
    return ToUpperW(text[pair + 2]);
}

} // namespace

C_Feme_PushButton::C_Feme_PushButton(C_Buffer& reader, C_Client__Form* form)
    : T_HoverElement(reader, form, true)
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
}

void C_Feme_PushButton::CreateElementWindow()
{
    // With BS_OWNERDRAW Windows leaves the painting to the program, so neither caption nor frame
    // appears by itself.
    CreateWindowOfClass(u"BUTTON", BS_OWNERDRAW);
}

void C_Feme_PushButton::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    // The comparison is for equality: insets and explicit key come only with the full set, and a
    // partial update keeps the former ones. The reads follow the order of the data, so none may be
    // moved or left out.
    if (groups == kAllGroups) {
        ReadInsets(reader, since::kButtonInsets);
        reader.ReadInt32(mExplicitHotkey);
        mHotkey = static_cast<char16_t>(mExplicitHotkey);
    }
    if (groups & kButtonCaption) {
        reader.ReadMultiStringU(mCaption);
        // A key named by the server outranks the caption. Only when it is 0 does a new caption
        // also bring a new key.
        mHotkey = mExplicitHotkey ? static_cast<char16_t>(mExplicitHotkey) : HotkeyOf(mCaption);
        SetWindowText(mCaption.GetText());
    }
    if (groups & kButtonGraphic)
        reader.ReadInt32(mGraphicId);
    if (groups & (kButtonCaption | kButtonGraphic))
        Invalidate(FALSE);
    // All three conditions must hold before anything is read. The attribute word has to be up to
    // date by then, since it tells whether a hover look follows.
    if (groups & kButtonHover && mAttributeWord & kButtonHasHoverLook && GetProtocol() >= since::kHoverButtons)
        ReadHoverLook(reader, kNoColourWord, kNoColourWord, true);
}

void C_Feme_PushButton::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__Element::ApplyStyles(oldAttributes);
    mImagePlace = FindImagePlace(mAttributeWord, mImagePlace);
}

bool C_Feme_PushButton::UpdateFont()
{
    QueueRedraw();
    return HasContentEdge();
}

C_StringU C_Feme_PushButton::GetTooltipText() const
{
    const C_StringU own = C_Client__Element::GetTooltipText();
    // The element's own tip comes first. Without one, a caption that does not fit is shown in
    // full.
    return own.IsEmpty() && IsCaptionCut() ? MakeTipText(GetPlainCaption(mCaption)) : own;
}

void C_Feme_PushButton::WriteXmlContent(C_XmlString& xml) const
{
    WriteCaptionXml(*this, xml, mCaption, mGraphicId);
}

// --- Look -----------------------------------------------------------------------------------------------------------

bool C_Feme_PushButton::HasHoverLook() const
{
    return mAttributeWord & kButtonHasHoverLook;
}

POINT C_Feme_PushButton::GetContentOffset() const
{
    const S_Rect4* insets = GetInsets();
    const C_Client__MskAlignment* anchoring = GetAnchoring();
    if (!insets || !anchoring)
        return {0, 0};
    // The result is half the difference of the two insets, the way from the middle of the button
    // to the middle of the area inside them. Left 10 and right 4 give 10 - 7 = 3; equal insets
    // give 0. An axis without a content edge is not shifted.
    return {anchoring->HasContentEdge(kHorizontal) ? insets->left - (insets->left + insets->right) / 2 : 0,
            anchoring->HasContentEdge(kVertical) ? insets->top - (insets->top + insets->bottom) / 2 : 0};
}

// A click during a wait stays visible: the button is darker until the server hears of it.
S_ButtonLook C_Feme_PushButton::GetLook() const
{
    struct S_Shade
    {
        int32_t back;
        int32_t lower;
    };
    // The value of Press is the index, so the rows must keep the order of that enumeration, and a
    // new value needs a row of its own.
    static constexpr S_Shade kShades[] = {{0, 0}, {-50, -50}, {-25, -15}};
    constexpr int32_t kLowerShade = -6;

    const S_Colours colours = GetStateColors(kPushButtonColours);
    const S_Colours& disabled = StateColoursOf(kPushButtonColours).disabled;
    S_ButtonLook look;
    look.fore = colours.fore;
    look.back = IsInsideEnabled() ? colours.back : GetBackColor();
    look.frame = colours.frame == kColourNotSet ? kNoColourWord : colours.frame;
    // Without a colour from the server, the default of S_ButtonLook stays in place.
    if (disabled.fore != kColourNotSet)
        look.disabledFore = disabled.fore;
    look.disabledBack = disabled.back;
    look.isTwoTone = mAttributeWord & kTwoTone;
    if (look.isTwoTone) {
        // Derived from the background before the shade of a press is applied. Each tone is then
        // darkened by its own amount.
        look.lower = ShadeColor(look.back, kLowerShade);
        if (GetParentElement())
            look.around = GetParentElement()->GetBackColor();
    }
    if (mPress != Press::None) {
        const S_Shade& shade = kShades[static_cast<size_t>(mPress)];
        look.back = ShadeColor(look.back, shade.back);
        look.lower = ShadeColor(look.lower, shade.lower);
    }
    look.font = GetFont();
    look.hasEdgeFrame = mAttributeWord & kPlainFrame;
    look.hasFrame = mAttributeWord & kColouredFrame;
    look.frameSides = GetExStyleWord();
    look.usesEllipsis = mAttributeWord & kButtonCutsCaption;
    look.hidesFocusRect = mAttributeWord & kHidesFocusRect;
    look.imagePlace = mImagePlace;
    look.alignment = mAttributeWord & kAlignsMiddle ? ContentAlignment::Middle
                     : mAttributeWord & kAlignsFar  ? ContentAlignment::Far
                                                    : ContentAlignment::Near;
    if (const S_Rect4* insets = GetInsets())
        look.padding = {insets->left, insets->top, insets->right, insets->bottom};
    look.contentOffset = GetContentOffset();
    return look;
}

C_GDIImage* C_Feme_PushButton::GetButtonImage(bool asIcon, bool greyed) const
{
    // Callers must expect null: without a graphic or a controller there is no picture, and the
    // table may have no image for the number.
    if (mGraphicId == -1 || !GetController())
        return nullptr;
    C_Fe__GrafikCache& graphics = GetController()->GetGraphicTable();
    if (asIcon)
        return greyed ? graphics.GetDisabledGDIImage(mGraphicId, kButtonIcon, kButtonIcon)
                      : graphics.GetGDIImage(mGraphicId, kButtonIcon, kButtonIcon);
    C_ImageValue* image = greyed ? graphics.GetDisabledImageValue(mGraphicId) : graphics.GetImageValue(mGraphicId);
    return image ? &image->GetRepresentation() : nullptr;
}

// The picture is an icon on the line of the caption.
void C_Feme_PushButton::AddIcon(int32_t& width, int32_t& height) const
{
    constexpr int32_t kFrame = 4;
    constexpr WidgetLength kIconGap{10}, kFocusRoom{6};
    const bool hasCaption = !mCaption.IsEmpty();
    // A width of 0 means that there is no picture to make room for. With lengths taken one to one,
    // a caption of 50 by 13 and an icon make 76 by 16; a frame makes that 80 by 20, and the focus
    // rectangle 86 by 20.
    if (GetImageSize().cx) {
        width += kButtonIcon + (hasCaption ? kIconGap : 0);
        height = std::max<int32_t>(height, kButtonIcon);
    }
    // A button without content stays at zero and gets no room for a frame either.
    if (width <= 0 || height <= 0)
        return;
    width += HasFrameStyle() ? kFrame : 0;
    height += HasFrameStyle() ? kFrame : 0;
    width += hasCaption && !(mAttributeWord & kHidesFocusRect) ? kFocusRoom : 0;
}

// The picture has its own size, and stands on one side of the caption.
void C_Feme_PushButton::AddImage(int32_t& width, int32_t& height) const
{
    constexpr WidgetLength kImageGap{6}, kBesideCaption{10}, kAroundContent{4};
    const bool hasCaption = !mCaption.IsEmpty();
    const SIZE image = GetImageSize();
    if (!hasCaption && !image.cx)
        return;
    const int32_t gap = hasCaption ? kImageGap : 0;
    const bool isStacked = mImagePlace == ImagePlace::Above || mImagePlace == ImagePlace::Below;
    if (mGraphicId != -1 && isStacked) {
        // Stacked, the wider part decides the width and the heights add up. With lengths taken one
        // to one, a caption of 50 by 13 and a picture of 32 by 32 give 60 by 51, and a framed
        // border of 8 makes it 68 by 59.
        width = std::max<int32_t>(width + kBesideCaption, image.cx);
        height += image.cy ? image.cy + gap : 0;
    } else if (mGraphicId != -1) {
        width += image.cx ? image.cx + gap : 0;
        height = std::max<int32_t>(height, image.cy);
    }
    const int32_t border = HasFrameStyle() ? 2 * kAroundContent : kAroundContent;
    width += border;
    height += border;
}

bool C_Feme_PushButton::MeasureContentSize(const S_AskedSize&, int32_t& width, int32_t& height)
{
    const bool hasIcon = mImagePlace == ImagePlace::WithCaption;
    const SIZE text = mCaption.IsEmpty() ? SIZE{0, 0} : MeasureText(mCaption, true, 0, hasIcon);
    const bool isText = text.cx > 0 && text.cy > 0;
    width = isText ? text.cx : 0;
    height = isText ? text.cy : 0;
    if (hasIcon)
        AddIcon(width, height);
    else
        AddImage(width, height);
    // Insets surround content only, so an empty button does not grow by them.
    if (const S_Rect4* insets = width > 0 ? GetInsets() : nullptr) {
        width += insets->left + insets->right;
        height += insets->top + insets->bottom;
    }
    ClampContentSize(*this, kHorizontal, width, height);
    // The length along the axis in question goes first, hence the swapped arguments. Both calls
    // come last, so that they see the size with its insets.
    ClampContentSize(*this, kVertical, height, width);
    return true;
}

// --- Clicks ---------------------------------------------------------------------------------------------------------

// The value of the field that loses the focus is sent together with the click. Sent alone, its answer could change the
// form under the mouse.
void C_Feme_PushButton::OnLButtonDown(UINT flags, CPoint point)
{
    // This has to come before the base call, which can move the focus and so cause the event that
    // is to be held back.
    GetController()->GetConnection().DelaySending();
    if (FiresNow())
        SetPress(Press::Held);
    T_HoverElement::OnLButtonDown(flags, point);
}

void C_Feme_PushButton::OnLButtonDblClk(UINT flags, CPoint point)
{
    // Windows reports the second press of a double click with this message instead of a
    // button-down, so the delay has to start here as well.
    GetController()->GetConnection().DelaySending();
    T_HoverElement::OnLButtonDblClk(flags, point);
}

void C_Feme_PushButton::OnLButtonUp(UINT flags, CPoint point)
{
    C_Client__Controller& controller = *GetController();
    if (mPress == Press::Held) // if the wait is over, this is a click as any other
        SetPress(FiresNow() ? Press::Fired : Press::None);
    controller.GetConnection().OnDelayedSendTick(); // delayed events go out before the click
    RememberClick(controller.GetConnection().GetSkippedSends());
    // The base call lets Windows report BN_CLICKED, which leads through OnReflectedCommand to
    // OnClick. Whatever must precede the click has to be done by now.
    T_HoverElement::OnLButtonUp(flags, point);
}

// The server may hide or lock the button while it is held down. Then the delayed events go out, too.
void C_Feme_PushButton::OnCaptureChanged(CWnd* next)
{
    T_HoverElement::OnCaptureChanged(next);
    GetController()->GetConnection().OnDelayedSendTick();
}

void C_Feme_PushButton::OnChar(UINT character, UINT repeat, UINT flags)
{
    // Return presses the button, Tab is passed to the form's window, and a shortcut of the form is
    // left out here. Only what remains reaches the base class.
    if (character == VK_RETURN)
        OnClick(false);
    else if (character == VK_TAB)
        GetForm()->GetFormWindow()->SendMessage(WM_CHAR, VK_TAB);
    else if (!GetForm()->IsShortcut(static_cast<char16_t>(character)))
        T_HoverElement::OnChar(character, repeat, flags);
}

BOOL C_Feme_PushButton::OnReflectedCommand(UINT code)
{
    if (code != BN_CLICKED)
        return FALSE;
    OnClick(false);
    return TRUE;
}

void C_Feme_PushButton::OnClick(bool fromHotkey)
{
    // The focus is a precondition: whoever calls this for a key must first give the button the
    // focus, as RunShortcutAction does.
    if (platform::GetFocus() != m_hWnd || !IsVisible() || !IsInsideEnabled())
        return;
    if (mAttributeWord & kButtonUploads) {
        ChooseAndUpload(*this);
        return;
    }
    static_cast<C_Fe_FormBase*>(GetForm())->ForgetPendingShortcut();
    // During a wait no event is sent. The press is only remembered, and the server learns of it by
    // COM_OOB_PB_GetFiredWhenBusy.
    if (FiresNow()) {
        SetPress(Press::Fired);
        return;
    }
    // Until the server has sent another command, a second click means the same form, so it is dropped.
    C_Client__Controller& controller = *GetController();
    // If the count is 7 at the first click, a second one at 7 is dropped, and one at 8 is sent. A
    // click with Alt held down counts only when it comes from the hotkey.
    if ((IsAltDown() && !fromHotkey) || mLastClick == controller.GetCommandCount())
        return;
    C_Buffer* event = BeginEvent(COM_PB_Clicked);
    // Leaving here keeps mLastClick as it was, so the next click is not taken for a repetition.
    if (!event)
        return;
    if (GetProtocol() >= since::kInputStates)
        event->WriteInt32(GetInputState());
    if (C_EventRecorder* recorder = GetController()->GetRecorder())
        recorder->RecordTestEvent2(*event, *this, -1);
    mLastClick = controller.GetCommandCount();
}

bool C_Feme_PushButton::RunShortcutAction(const S_ShortcutEntry& entry)
{
    if (entry.action != ShortcutAction::Press)
        return false;
    // OnClick ignores a button without the focus, so this must come first. The result is true even
    // if OnClick then drops the click, because the action was meant for this button.
    TakeFocusForAction(*this);
    OnClick(false);
    return true;
}

// --- During waits ---------------------------------------------------------------------------------------------------

bool C_Feme_PushButton::FiresNow() const
{
    const C_Client__Controller& controller = *GetController();
    // Both are needed: a wait must be on, and SetFireWhenBusy must have let this window through.
    // Otherwise a click takes the normal way in OnClick.
    return controller.GetConnection().IsWaiting() && controller.GetConnection().IsLetThroughWindow(m_hWnd);
}

void C_Feme_PushButton::SetPress(Press press)
{
    mPress = press;
    Invalidate();
    // Paints at once instead of leaving it to the next paint message, so that the new shade shows
    // even if the wait goes on.
    UpdateWindow();
}

void C_Feme_PushButton::SetFireWhenBusy(bool fires)
{
    C_Client__Controller& controller = *GetController();
    // Taking the window off the list first means that switching on twice does not enter it twice.
    // The press is reset as well, so an earlier one does not count for the new setting.
    controller.GetConnection().StopWindow(m_hWnd);
    if (fires)
        controller.GetConnection().LetWindowThrough(m_hWnd);
    SetPress(Press::None);
}

namespace {

C_Feme_PushButton* ReadButton(C_ServerCommand& command)
{
    // Moves the reader past the number of the element, so it must run before other fields are
    // read. An unknown number or an element of another kind gives null.
    return dynamic_cast<C_Feme_PushButton*>(command.controller.FindElement(command.reader.ReadInt32Or(-1)));
}

void OnFireWhenBusy(C_ServerCommand& command)
{
    C_Feme_PushButton* button = ReadButton(command);
    int8_t fires = 0; // some servers send one byte, others two
    command.reader.ReadInt8(fires);
    if (button)
        button->SetFireWhenBusy(fires != 0);
    // The answer goes out in either case and tells the server whether the button was found.
    command.Answer(button != nullptr);
}

void OnGetFiredWhenBusy(C_ServerCommand& command)
{
    const C_Feme_PushButton* button = ReadButton(command);
    // An unknown button is answered like one that was not pressed.
    command.Answer(button && button->HasFiredWhenBusy());
}

using E = S_CommandEntry;
constexpr E kCommands[] = {
    {COM_OOB_PB_FireWhenBusy, E::kRequest, OnFireWhenBusy},
    {COM_OOB_PB_GetFiredWhenBusy, E::kRequest, OnGetFiredWhenBusy},
};

} // namespace

std::span<const S_CommandEntry> GetPushButtonCommands()
{
    // The table lives as long as the program, so the span stays valid for its callers.
    return kCommands;
}

} // namespace client
