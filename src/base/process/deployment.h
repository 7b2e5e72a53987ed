// What a deployment decides and the source must not know: keys shared with the servers, addresses, pass phrases.
//
// A setting is the text value of that name under "Software\Quarn\Deployment" in the registry store, the user's before
// the machine's. The variable DESKFRONT_<NAME> goes before both.
#pragma once

#include "base/text/strings.h"

namespace client {

C_StringA GetDeploymentSetting(const char* name); // null while unset

inline constexpr char kChannelKey[] = "CHANNEL_KEY";           // unwraps session keys and keys early packages
inline constexpr char kChatPassPhrase[] = "CHAT_PASS_PHRASE";  // registers with the chat server
inline constexpr char kErrorMailRecipient[] = "ERROR_MAIL_TO"; // crash reports; nothing is mailed while it is empty
inline constexpr char kFatalEndSetting[] =
    "FATAL_END_KEY"; // the client setting with which a server provokes the fatal end

} // namespace client
