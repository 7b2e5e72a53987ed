#pragma once

namespace client {

void RegisterEmbedding(); // hosted components and web pages

} // namespace client
