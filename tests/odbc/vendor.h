// What the driver of the tests pretends. driver_quirks_test.cpp has the functions that take the driver manager's place.
#pragma once

#include <optional>
#include <string>

extern std::string g_Vendor;         // empty: the driver gives its real name
extern int g_CallsUntilFailure;      // after as many calls, one fails; below 0: none
extern std::optional<int> g_Ability; // the answer to each question for a number; nothing: that of the driver
