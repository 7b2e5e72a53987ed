// Parts of addresses, for the helper program.
#pragma once

#include <string>

namespace pages {

bool StartsWith(const std::string& text, const char* start); // ignores upper and lower case

bool IsOnWeb(const std::string& address);
// Addresses that mean something only to pages. Other programs must not get them, least of all local files.
bool IsOnlyForPages(const std::string& address);

std::string TakeUser(std::string& address);       // removes "name:password" from the address and returns it
std::string WithoutUser(const char* address);     // for addresses that are passed on
std::string ServerOf(const std::string& address); // "http://server:81"; empty for pages from no server

} // namespace pages
