#include "editors/rich_text_editor.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr uint32_t kContentGroup = 0x10000;
constexpr uint32_t kPreviewGroup = 0x20000;

// Some servers put a text for older clients in front of the document, and the document into a buffer of its own.
constexpr bool SendsTextForOldClients(int32_t protocol)
{
    return (protocol >= 556 && protocol < 600) || protocol >= 705;
}

} // namespace

C_Feme_RTFEdit::C_Feme_RTFEdit(C_Buffer& reader, C_Client__Form* form)
    : C_StandInContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
{
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
}

void C_Feme_RTFEdit::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    if (groups & kContentGroup) {
        if (SendsTextForOldClients(GetProtocol())) {
            C_StringA textForOldClients;
            reader.ReadStringA(textForOldClients);
            C_Buffer document;
            if (reader.ReadSubBuffer(document))
                mContent.ReadContent(document);
        } else {
            mContent.ReadContent(reader);
        }
    }
    if (groups & kPreviewGroup && GetProtocol() >= 160)
        reader.ReadUInt8(mPreviewFlags);
}

} // namespace client
