#include "tests/usual_checks.h"

#include <cstdlib>
#include <filesystem>

#include <malloc.h>

USUAL_CHECKS()

// Else each picture of the screen takes its memory from the system anew, which takes most of the time of many tests.
[[maybe_unused]] static const bool keepsMemory =
    mallopt(M_MMAP_THRESHOLD, 32 << 20) && mallopt(M_TRIM_THRESHOLD, 256 << 20);

// Each run has its own folder for temporary files, since others use the same names at the same time.
class OwnTemporaryFolder : public testing::Environment
{
    void SetUp() override
    {
        const char* former = getenv("TMPDIR");
        mFormer = former ? former : "";
        mPath = std::filesystem::temp_directory_path() / "tests-XXXXXX";
        if (!mkdtemp(mPath.data()))
            FAIL() << "no folder " << mPath;
        setenv("TMPDIR", mPath.c_str(), 1);
    }
    void TearDown() override
    {
        std::error_code ignored;
        std::filesystem::remove_all(mPath, ignored);
        mFormer.empty() ? unsetenv("TMPDIR") : setenv("TMPDIR", mFormer.c_str(), 1);
    }
    std::string mFormer, mPath;
};
[[maybe_unused]] static testing::Environment* const folder = testing::AddGlobalTestEnvironment(new OwnTemporaryFolder);

// The defaults of the sanitizers, also for who starts a test program by hand. The font and display libraries keep what
// they load until the process ends. And the sanitizer of GCC 12 guesses wrong where libraries that are loaded later
// have their thread-local variables: some programs end with "Tracer caught signal 11" while it looks for leaks.
extern "C" const char* __asan_default_options()
{
    return "intercept_tls_get_addr=0:print_suppressions=0";
}
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libfontconfig\nleak:libpango\nleak:libcairo\nleak:libglib\nleak:libX11\nleak:libodbc\n";
}
