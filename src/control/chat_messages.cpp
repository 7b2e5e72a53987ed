#include "control/chat_messages.h"

#include "control/controller.h"

#include "comm/commands.h"
#include "comm/web_chat.h"

namespace client {

void DeliverChatMessages(C_DeskFrontController& controller)
{
    if (!HasMessages(&controller))
        return;
    if (controller.GetProtocolVersion() < since::kChat) {
        TakeMessages(&controller);
        return;
    }
    const PassingScope passing(controller.GetConnection().GetRules()); // the user does not wait for what they bring
    C_Buffer* const buffer = controller.GetComBufferWhenFree();
    if (!buffer)
        return;
    for (const C_StringA& message : TakeMessages(&controller)) {
        buffer->WriteInt32(0);
        buffer->WriteInt32(0);
        buffer->WriteInt16(COM_WebChatMessageReceived);
        buffer->WriteStringA(message);
    }
}

} // namespace client
