// The speed of writing and reading records with int32 fields and short texts, like those of elements.
#include "base/records/buffer.h"

#include <benchmark/benchmark.h>

#include <chrono>

namespace client {

namespace {

constexpr int kRecords = 1000; // together a package of 85 kB
constexpr int kNumbers = 12;

const C_StringA kTexts[] = {"Save", "Order number", "Customer"};

void WriteRecords(C_Buffer& buffer)
{
    for (int record = 0; record < kRecords; ++record) {
        buffer.WriteInt16(33);
        for (int i = 0; i < kNumbers; ++i)
            buffer.WriteInt32(record + i);
        for (const C_StringA& text : kTexts)
            buffer.WriteStringA(text);
        buffer.EndRecord();
    }
}

void ReportSpeed(benchmark::State& state, int64_t bytes, std::chrono::steady_clock::time_point start)
{
    const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - start;
    state.counters["value"] = static_cast<double>(bytes) / seconds.count() / 1e6;
    state.SetLabel("MB/s");
}

void record_write(benchmark::State& state)
{
    int64_t bytes = 0;
    const auto start = std::chrono::steady_clock::now();
    C_Buffer buffer;
    for (auto _ : state) {
        buffer.ResetWithStartByte(); // the connection does this for every package
        WriteRecords(buffer);
        bytes += buffer.GetDataLength();
    }
    ReportSpeed(state, bytes, start);
}

void record_read(benchmark::State& state)
{
    C_Buffer content;
    WriteRecords(content);
    int64_t bytes = 0;
    int64_t sum = 0;
    const auto start = std::chrono::steady_clock::now();
    for (auto _ : state) {
        C_Buffer reader = content;
        do {
            sum += reader.ReadInt16Or(0);
            for (int i = 0; i < kNumbers; ++i)
                sum += reader.ReadInt32Or(0);
            C_StringA texts[std::size(kTexts)]; // new for each record, since each element keeps its own texts
            for (C_StringA& text : texts) {
                reader.ReadStringA(text);
                sum += text.GetLength();
            }
        } while (reader.NextRecord());
        bytes += content.GetDataLength();
    }
    benchmark::DoNotOptimize(sum);
    ReportSpeed(state, bytes, start);
}

} // namespace

BENCHMARK(record_write);
BENCHMARK(record_read);

} // namespace client
