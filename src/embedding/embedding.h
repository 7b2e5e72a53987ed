#pragma once

namespace client {

void RegisterEmbedding(); // registers the elements for hosted components and web pages

} // namespace client
