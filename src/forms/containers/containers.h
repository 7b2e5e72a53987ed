#pragma once

namespace client {

void RegisterContainers(); // panels and whatever else holds elements

} // namespace client
