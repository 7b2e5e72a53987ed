// A web page in a form, or a text that the server wants shown as one.
#pragma once

#include "forms/stand_in.h"

namespace client {

class C_Feme_WebBrowser : public C_StandInElement
{
public:
    C_Feme_WebBrowser(C_Buffer& reader, C_Client__Form* form);

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    C_StringU mContent; // a URL, or the text itself
    bool mbUseCredentials = false;
    C_StringU mUserName;
    C_StringU mPassword;
};

} // namespace client
