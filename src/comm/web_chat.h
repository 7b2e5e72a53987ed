// Receives messages from web chat servers. Each registration has a thread that sends a request to the chat server,
// which answers as soon as there is a message, perhaps after hours. The owner passes the messages on to its runtime
// server.
#pragma once

#include "base/text/string_list.h"

#include "platform/window/queue.h"

namespace client {

inline constexpr UINT kChatMessage = WM_USER + 90;

struct S_ChatRegistration
{
    C_StringA baseUrl;
    C_StringA sessionId;
    C_StringA passPhrase;
    C_StringA userName; // in Base64
};

// Starts one chat for each server and session of an owner. `window` gets kChatMessage when a message has arrived.
void StartWebChat(const S_ChatRegistration& registration, const void* owner, HWND window);
bool HasMessages(const void* owner);
C_StringListA TakeMessages(const void* owner); // in the order of their arrival
// Ends all chats of this owner at once.
void EndWebChats(const void* owner);

} // namespace client
