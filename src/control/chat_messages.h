#pragma once

namespace client {

class C_DeskFrontController;

// Hands on what chat servers had for this connection, as soon as its server listens.
void DeliverChatMessages(C_DeskFrontController& controller);

} // namespace client
