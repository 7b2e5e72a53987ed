#pragma once

namespace client {

void RegisterViews(); // appointments and node graphs

} // namespace client
