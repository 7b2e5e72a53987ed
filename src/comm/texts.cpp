/*
 * Puts the connection's message texts into the program's string table under the ids of
 * ConnectionText, as language-neutral entries.
 */
#include "comm/texts.h"

#include "platform/system/resources.h"

namespace client {

void RegisterConnectionTexts()
{
    // The placeholders bind the code that formats these texts: a changed text must keep their
    // number, order and types. kCannotConnect, for example, takes a host text, a port number, an
    // error number and a closing text, and kBytesReceived a number before a text.
    static constexpr StringResource kTexts[] = {
        {kBadAddress, u"The specified address %s is not a valid URL!\nQuarn.DeskFront will be closed now."},
        {kProxyLoginFailed, u"Sie konnten sich beim Proxy-Server nicht authentifizieren!\n"
                            u"Quarn.DeskFront will be closed now."},
        {kHttpFailed, u"While sending HTTP data the following error occured\n\n%s\n"
                      u"Quarn.DeskFront will be closed now."},
        {kBadProxy, u"*** The specified proxy %s is invalid ***"},
        {kBytesSent, u"%i Bytes sent"},
        {kKilobytesSent, u"%i kB sent"},
        {kCannotConnect, u"Error connecting to host \"%s\" (port %i) \n\nerrocode: %i\n\n%s"},
        {kFirewallHint, u"\n\nPlease make sure the server is not protected by a firewall."},
        {kUnknownError, u"An unknown error occured."},
        {kBytesReceived, u"%d Bytes received  (in %s seconds)"},
        {kBytesPrepared, u"%d Bytes prepared to send"},
        {kKilobytesPrepared, u"%d kB prepared to send"},
        {kInSeconds, u"  (in %s seconds)"},
        {kBytesExchanged, u"%d Bytes exchanged in %s seconds"},
        {kKilobytesExchanged, u"%d kB exchanged in %s seconds"},
    };
    RegisterStrings(LANG_NEUTRAL, kTexts);
}

} // namespace client
