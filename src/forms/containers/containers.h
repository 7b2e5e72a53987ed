#pragma once

namespace client {

void RegisterContainers(); // panels and all other elements that hold elements

} // namespace client
