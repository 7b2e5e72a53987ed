#include "embedding/web_browser.h"

#include "platform/system/system_values.h"

namespace client {

C_Feme_WebBrowser::C_Feme_WebBrowser(C_Buffer& reader, C_Client__Form* form)
    : C_StandInElement(reader, form, true)
{
    SetDefaultColours(COLOR_BTNTEXT, COLOR_BTNFACE);
}

void C_Feme_WebBrowser::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kContentGroup = 0x10000;
    constexpr uint32_t kUseCredentialsGroup = 0x20000;
    constexpr uint32_t kCredentialsGroup = 0x40000;
    constexpr uint32_t kUnusedGroup = 0x80000;
    const int32_t protocol = GetProtocol();
    if (groups & kContentGroup)
        reader.ReadMultiStringU(mContent);
    if (protocol >= 801 && groups & kUseCredentialsGroup)
        reader.ReadBool(mbUseCredentials);
    if (protocol >= 801 && groups & kCredentialsGroup) {
        for (C_StringU* text : {&mUserName, &mPassword}) {
            C_StringA narrow;
            reader.ReadStringA(narrow);
            *text = narrow.ToStringU();
        }
    }
    if (protocol >= 1011 && groups & kUnusedGroup)
        reader.ReadInt32Or(0);
}

} // namespace client
