#pragma once

namespace client {

void RegisterTableElements(); // tables, trees and their columns

} // namespace client
