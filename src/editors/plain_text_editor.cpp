#include "editors/plain_text_editor.h"

#include "platform/system/system_values.h"

namespace client {

C_Feme_AsciiEditor::C_Feme_AsciiEditor(C_Buffer& reader, C_Client__Form* form)
    : C_StandInElement(reader, form, true)
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_WINDOW);
}

void C_Feme_AsciiEditor::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kTextGroup = 0x10000;
    constexpr uint32_t kMaxLengthGroup = 0x20000;
    if (groups == kAllGroups)
        ReadInsets(reader, 810);
    if (groups & kTextGroup)
        reader.ReadMultiString(mText);
    if (groups & kMaxLengthGroup && GetProtocol() >= 155)
        reader.ReadInt32(mMaxLengthFormat);
}

} // namespace client
