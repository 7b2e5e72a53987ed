#include "editors/syntax_editor.h"

#include "platform/system/system_values.h"

namespace client {

C_Feme_SyntaxEditor::C_Feme_SyntaxEditor(C_Buffer& reader, C_Client__Form* form)
    : C_StandInElement(reader, form, true)
{
    SetDefaultColours(COLOR_WINDOWTEXT, COLOR_WINDOW);
}

void C_Feme_SyntaxEditor::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kTextGroup = 0x10000;
    constexpr uint32_t kMarginGroup = 0x20000;
    if (groups == kAllGroups) {
        reader.ReadStringA(mKeywords);
        ReadInsets(reader, 810);
    }
    if (groups & kMarginGroup && GetProtocol() >= 225)
        mMarginTexts.ReadNested(reader);
    if (groups & kTextGroup)
        reader.ReadMultiString(mText);
}

} // namespace client
