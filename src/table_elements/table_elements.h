#pragma once

namespace client {

void RegisterTableElements(); // registers tables, trees and their columns

} // namespace client
