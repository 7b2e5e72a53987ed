// Messages of web chat servers. For each registration a thread of its own asks the chat server and waits, for hours
// when need be, until there is a message; then it asks again. The owner hands the messages on to its runtime server.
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
    C_StringA userName; // as Base64
};

// Once for each server and session of an owner. The window gets kChatMessage when there is something to take.
void StartWebChat(const S_ChatRegistration& registration, const void* owner, HWND window);
bool HasMessages(const void* owner);
C_StringListA TakeMessages(const void* owner); // in the order in which they came
// Whatever waits for this owner ends at once.
void EndWebChats(const void* owner);

} // namespace client
