/*
 * Asks dpkg for a package's version, and turns a missing package into a skipped test. NeedPackage
 * takes the empty text of InstalledVersion as its sign, and SkipTest leaves by an exception, so
 * callers need not check anything.
 */
#include "tests/packages.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <memory>

std::string InstalledVersion(const std::string& package)
{
    const std::string command = "dpkg-query -W -f='${db:Status-Status} ${Version}' " + package + " 2>/dev/null";
    const std::unique_ptr<FILE, int (*)(FILE*)> output(popen(command.c_str(), "r"), pclose);
    // The longest version read, 99 characters, leaves room for the final zero. A removed package
    // whose settings remain has another status than "installed", so nothing matches and the text
    // stays empty.
    char version[100] = "";
    return output && std::fscanf(output.get(), "installed %99s", version) == 1 ? version : "";
}

void SkipTest(const std::string& reason)
{
    // GTEST_SKIP returns from the function around it. The lambda confines that return, so that the
    // throw is still reached.
    [&] { GTEST_SKIP() << reason; }();
    // gtest takes this for the end of a test that has told its result.
    throw testing::AssertionException({testing::TestPartResult::kSkip, nullptr, 0, reason.c_str()});
}

void NeedPackage(const std::string& name)
{
    if (InstalledVersion(name).empty())
        SkipTest("The package " + name + " is missing.");
}
