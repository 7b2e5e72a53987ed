// The cost of logging: it must be negligible while it is switched off, and small for each line when it is on.
#include "base/process/registry_access.h"
#include "diagnostics/trace.h"

#include "platform/system/paths.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

namespace client {
namespace {

void trace_off(benchmark::State& state)
{
    for (auto _ : state) {
        S_TraceScope scope("C_Communicator::Send");
        benchmark::DoNotOptimize(scope.exitCode);
    }
}
BENCHMARK(trace_off);

void log_line(benchmark::State& state)
{
    char folder[] = "/tmp/bench-XXXXXX";
    if (!mkdtemp(folder))
        std::abort();
    SetInstallationDirectory(C_StringU(UnmapPath(folder)));
    C_QuarnDebugfile log;
    log.Open("Bench");
    log.SetLevel(kLogDebug);
    for (auto _ : state)
        log.Log("COM_UpdateElement for element 4711 with 120 bytes", 1, kLogInformation);
    std::filesystem::remove_all(folder);
}
BENCHMARK(log_line);

} // namespace
} // namespace client
