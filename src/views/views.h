#pragma once

namespace client {

void RegisterViews(); // registers the calendar of appointments and the graph viewer

} // namespace client
