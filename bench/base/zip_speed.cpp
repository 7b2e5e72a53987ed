// Packing and unpacking archives, compared in the same run with zlib doing the same work with its own checksum.
#include "base/packing/zip_reader.h"
#include "base/packing/zip_writer.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <random>
#include <vector>

#include <zlib.h>

namespace client {
namespace {

// Times the archive classes against zlib on identical generated data and reports own time divided
// by zlib's, so a value below 1 means that the own code was faster. Records makes the input,
// LibraryPack and LibraryUnpack do zlib's side, and Compare runs both sides in each iteration.
// Input that a side needs is built before Compare and stays out of the times.
constexpr int kGzip = 16;

// The data looks like a server's records: texts, numbers and many repetitions.
std::vector<uint8_t> Records()
{
    // The fixed seed gives both benchmarks the same bytes.
    std::mt19937 random(1);
    std::vector<uint8_t> bytes;
    while (bytes.size() < 8'000'000) {
        const std::string line = "<Row id=\"" + std::to_string(random() % 100000) + "\"><Name>Article " +
                                 std::to_string(random() % 1000) + "</Name><Price>" + std::to_string(random() % 10000) +
                                 "</Price></Row>";
        bytes.insert(bytes.end(), line.begin(), line.end());
        // Six random bytes that hardly compress, then six zeros that compress well.
        for (uint32_t i = 0; i < 12; ++i)
            bytes.push_back(static_cast<uint8_t>(i < 6 ? random() : 0));
    }
    return bytes;
}

std::vector<uint8_t> LibraryPack(const std::vector<uint8_t>& data)
{
    z_stream stream{};
    // MAX_WBITS + kGzip asks zlib for a gzip wrapper with a CRC-32; LibraryUnpack has to pass the
    // same sum to accept it.
    deflateInit2(&stream, 3, Z_DEFLATED, MAX_WBITS + kGzip, 8, Z_DEFAULT_STRATEGY);
    // deflateBound needs the initialized stream. With that much room a single deflate call with
    // Z_FINISH ends the stream, and total_out then gives the real size.
    std::vector<uint8_t> packed(deflateBound(&stream, data.size()));
    stream.next_in = const_cast<Bytef*>(data.data());
    stream.avail_in = static_cast<uInt>(data.size());
    stream.next_out = packed.data();
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

// The caller sizes data to the unpacked length beforehand: inflate gets one call, and anything but
// a complete stream aborts the program.
void LibraryUnpack(const std::vector<uint8_t>& packed, std::vector<uint8_t>& data)
{
    z_stream stream{};
    inflateInit2(&stream, MAX_WBITS + kGzip);
    stream.next_in = const_cast<Bytef*>(packed.data());
    stream.avail_in = static_cast<uInt>(packed.size());
    stream.next_out = data.data();
    stream.avail_out = static_cast<uInt>(data.size());
    if (inflate(&stream, Z_FINISH) != Z_STREAM_END)
        std::abort();
    inflateEnd(&stream);
}

// The two are measured alternately, so that a busy machine slows down both. The result is the median of the ratios.
template <class Ours, class Theirs> void Compare(benchmark::State& state, Ours ours, Theirs theirs)
{
    const auto time = [](auto& work) {
        const auto start = std::chrono::steady_clock::now();
        work();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    std::vector<double> ratios;
    for (auto _ : state)
        ratios.push_back(time(ours) / time(theirs));
    // Puts just the middle element in its place. With an even count it is the upper of the two: of
    // 4 ratios, index 2, the third smallest.
    std::ranges::nth_element(ratios, ratios.begin() + static_cast<std::ptrdiff_t>(ratios.size() / 2));
    state.counters["value"] = ratios[ratios.size() / 2];
    state.SetLabel("ratio");
}

void inflate_vs_zlib(benchmark::State& state)
{
    const auto data = Records();
    const auto packed = LibraryPack(data);
    C_StringA archive;
    CreateZipFromBuffer(archive, "0", data.data(), static_cast<int32_t>(data.size()));
    Compare(
        state,
        [&] {
            C_ZipReader reader;
            if (!reader.Open(archive.GetBytes()))
                std::abort();
        },
        [&] {
            // A new zeroed target in each run, so its allocation counts towards zlib's time.
            std::vector<uint8_t> target(data.size());
            LibraryUnpack(packed, target);
        });
}
BENCHMARK(inflate_vs_zlib)->Unit(benchmark::kMillisecond);

void deflate_vs_zlib(benchmark::State& state)
{
    const auto data = Records();
    Compare(
        state,
        [&] {
            C_StringA archive;
            CreateZipFromBuffer(archive, "0", data.data(), static_cast<int32_t>(data.size()));
        },
        [&] { benchmark::DoNotOptimize(LibraryPack(data)); });
}
BENCHMARK(deflate_vs_zlib)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace client
