// What the connection tells the user, in the program's string table.
#pragma once

#include "base/client.h"

namespace client {

enum ConnectionText : UINT {
    kBadAddress = 10040,
    kProxyLoginFailed = 10041,
    kHttpFailed = 10042,
    kBadProxy = 10043,
    kBytesSent = 10045,
    kKilobytesSent = 10046,
    kCannotConnect = 10051,
    kFirewallHint = 10052,
    kUnknownError = 10053,
    kBytesReceived = 10055,
    kBytesPrepared = 10056,
    kKilobytesPrepared = 10057,
    kInSeconds = 10059,
    kBytesExchanged = 10060,
    kKilobytesExchanged = 10061,
};

void RegisterConnectionTexts();

} // namespace client
