// The speed of Base64 and of the XML writer, in megabytes per second.
#include "base/text/base64.h"
#include "base/xml/xml_string.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <numeric>

namespace client {
namespace {

// Counts the bytes handled per second. Preparations before a call are not measured.
class Throughput
{
public:
    explicit Throughput(benchmark::State& state)
        : mState(state)
    {
    }
    ~Throughput()
    {
        const std::chrono::duration<double> time = std::chrono::steady_clock::now() - mStart;
        mState.counters["value"] = static_cast<double>(mBytes) / 1e6 / time.count();
        mState.SetLabel("MB/s");
    }
    void Add(int64_t bytes) { mBytes += bytes; }

private:
    benchmark::State& mState;
    int64_t mBytes = 0;
    const std::chrono::steady_clock::time_point mStart = std::chrono::steady_clock::now();
};

std::string SampleBytes()
{
    std::string bytes(1'000'000, '\0');
    std::iota(bytes.begin(), bytes.end(), '\0');
    return bytes;
}

// Each byte counts twice: once for encoding and once for decoding.
void base64(benchmark::State& state)
{
    const std::string bytes = SampleBytes();
    const auto size = static_cast<int32_t>(bytes.size());
    Throughput throughput(state);
    for (auto _ : state) {
        C_StringA text;
        C_StringA decoded;
        Base64Encode(size, bytes.data(), text);
        if (!Base64DecodeLine(text.GetView(), decoded) || decoded.GetLength() != size)
            state.SkipWithError("the bytes did not come back");
        throughput.Add(2 * size);
    }
}
BENCHMARK(base64);

void xml_write(benchmark::State& state)
{
    const C_StringU text(u"A line of text as lists and reports hold it, with one & here");
    Throughput throughput(state);
    for (auto _ : state) {
        C_XmlString xml(1000);
        for (int i = 0; i < 10'000; ++i)
            xml.WriteElementU(u"line", text);
        benchmark::DoNotOptimize(xml.GetCapacity());
        throughput.Add(10'000 * 2 * int64_t{text.GetLength() + 17});
    }
}
BENCHMARK(xml_write);

} // namespace
} // namespace client
