// Values that each deployment sets and that must not be in the source: keys shared with the servers, addresses, pass
// phrases. A setting is the text value of that name under "Software\Quarn\Deployment" in the registry. The user's value
// goes before the machine's, and the environment variable DESKFRONT_<NAME> goes before both.
#pragma once

#include "base/text/strings.h"

namespace client {

C_StringA GetDeploymentSetting(const char* name); // null when it is not set

inline constexpr char kChannelKey[] = "CHANNEL_KEY";           // unwraps session keys, and is the key of early packages
inline constexpr char kChatPassPhrase[] = "CHAT_PASS_PHRASE";  // used to register with the chat server
inline constexpr char kErrorMailRecipient[] = "ERROR_MAIL_TO"; // receives crash reports; empty: none are mailed
// The client setting with which a server provokes the fatal end.
inline constexpr char kFatalEndSetting[] = "FATAL_END_KEY";

} // namespace client
