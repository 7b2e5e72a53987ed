// Facts about this machine and its user, for servers and logs.
#pragma once

#include "base/text/string_list.h"

namespace client {

C_StringU GetOperatingSystemXml();

C_StringU GetCurrentUserName();
C_StringU GetAccountName();      // "HOST\user"
C_StringA GetLocalHostName();    // with the domain, in lower case
C_StringA GetLocalIPAddresses(); // "10.0.0.5;192.168.1.7"

C_StringList FindInstalledBrowsers(); // name and path alternately

C_StringU GetTimeZoneText();   // "CET    (UTC +60 minutes)"
C_StringU FormatUtcTimeText(); // "Tue Mar 05 15:10:00 2024"
C_StringA MakeGuidText();      // 32 hexadecimal digits

} // namespace client
