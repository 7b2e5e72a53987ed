#include "widgets/push_button.h"

#include "base/character_maps.h"
#include "base/input_state.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr uint32_t kCaptionGroup = 0x10000;
constexpr uint32_t kGraphicGroup = 0x20000;
constexpr uint32_t kOwnGroups = 0xFFFF0007;

// The letter behind the last single ampersand.
char16_t HotkeyOf(const C_StringU& caption)
{
    const size_t mark = caption.GetView().find(u'&');
    const std::u16string_view rest = mark == std::u16string_view::npos ? std::u16string_view() : caption.GetView().substr(mark);
    const size_t letter = rest.find_first_not_of(u'&');
    return letter == rest.npos ? 0 : ToUpperW(rest[letter]);
}

} // namespace

C_Feme_PushButton::C_Feme_PushButton(C_Buffer& reader, C_Client__Form* form) : T_WindowElement(reader, form, true)
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
}

void C_Feme_PushButton::CreateElementWindow()
{
    CreateWindowOfClass(u"BUTTON", BS_PUSHBUTTON);
}

void C_Feme_PushButton::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    if (groups == kAllGroups) {
        ReadInsets(reader, 906);
        reader.ReadInt32(mExplicitHotkey);
    }
    if (groups & kCaptionGroup) {
        reader.ReadMultiStringU(mCaption);
        mHotkey = mExplicitHotkey ? static_cast<char16_t>(mExplicitHotkey) : HotkeyOf(mCaption);
        SetWindowText(mCaption.GetText());
        if (HasContentEdge())
            InvalidateLayout();
    }
    if (groups & kGraphicGroup)
        reader.ReadInt32(mGraphicId);
}

uint32_t C_Feme_PushButton::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
    if (groups & kOwnGroups)
        ReadGroups(reader, groups);
    return groups;
}

void C_Feme_PushButton::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__Element::ApplyStyles(oldAttributes);
    ApplyWindowStyles(FrameStyle::None);
}

bool C_Feme_PushButton::UpdateFont()
{
    if (m_hWnd)
        ApplyFont(C_Client__Element::GetFont(), nullptr);
    QueueRedraw();
    return HasContentEdge();
}

void C_Feme_PushButton::OnLButtonUp(UINT flags, CPoint point)
{
    RememberClick(GetController()->GetSkippedSends());
    T_WindowElement::OnLButtonUp(flags, point);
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
    if (IsAltDown() && !fromHotkey)
        return;
    C_Client__Controller& controller = *GetController();
    C_Buffer* buffer = controller.GetComBuffer(false, -1);
    if (!buffer)
        return;
    GetForm()->CommitFocusedValue(false);
    WriteEventHead(*buffer, COM_PB_Clicked);
    if (GetProtocol() >= 515)
        buffer->WriteInt32(GetInputState(controller.GetSkippedSends()));
}

} // namespace client
