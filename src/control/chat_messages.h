#pragma once

namespace client {

class C_DeskFrontController;

// Passes messages of chat servers on to this connection's server, as soon as that can take them.
void DeliverChatMessages(C_DeskFrontController& controller);

} // namespace client
