// What tests need of other programs, such as servers. Without them, a test is skipped and says which package is
// missing.
#pragma once

#include <string>

std::string InstalledVersion(const std::string& package); // empty if it is not installed

// These end the test. What a test makes can also call them, such as the object that starts a server.
[[noreturn]] void SkipTest(const std::string& reason);
void NeedPackage(const std::string& name); // unless the package is installed
