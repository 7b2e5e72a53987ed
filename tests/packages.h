// What tests need of other programs, such as servers. Without them, a test is skipped and says which package is missing.
#pragma once

#include <string>

std::string InstalledVersion(const std::string& package); // empty if it is not installed

// Ends the test if the package is missing. What a test makes can also call it, such as the object that starts a server.
void NeedPackage(const std::string& name);
