// Addresses as the helper needs them: who is meant, and where.
#pragma once

#include <string>

namespace pages {

bool StartsWith(const std::string& text, const char* start); // letter case does not count

std::string TakeUser(std::string& address);       // "name:password", which the address loses
std::string WithoutUser(const char* address);     // passwords that came with an address go no further
std::string ServerOf(const std::string& address); // "http://server:81"; empty for pages that come from no server

} // namespace pages
