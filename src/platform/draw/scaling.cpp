#include "platform/draw/scaling.h"

#include <algorithm>
#include <cmath>

namespace platform {

namespace {

constexpr int kWeightBits = 14;

// Which source pixels make one target pixel, and how much each counts. The weights add up to 1 << kWeightBits.
struct Mix
{
    int first = 0;
    std::vector<int> weights;
};

// The weight of a source pixel falls evenly with its distance from the target pixel, down to 0 at the distance of one
// pixel of the coarser picture.
std::vector<Mix> MixesFor(int source, int target, int from, int to)
{
    const double scale = static_cast<double>(source) / target;
    const double reach = std::max(scale, 1.0);
    std::vector<Mix> mixes;
    std::vector<double> exact;
    for (int i = from; i < to; ++i) {
        const double centre = (i + 0.5) * scale - 0.5;
        const int first = static_cast<int>(std::floor(centre - reach)) + 1;
        const int last = static_cast<int>(std::ceil(centre + reach)) - 1;
        Mix mix;
        mix.first = std::clamp(first, 0, source - 1);
        exact.assign(std::clamp(last, 0, source - 1) - mix.first + 1, 0.0);
        double sum = 0;
        for (int j = first; j <= last; ++j) {
            const double weight = 1 - std::abs(j - centre) / reach;
            exact[std::clamp(j, 0, source - 1) - mix.first] += weight;
            sum += weight;
        }
        // Rounding errors go to the heaviest pixel, so that even areas stay exactly even.
        int rest = 1 << kWeightBits;
        for (const double weight : exact) {
            mix.weights.push_back(static_cast<int>(std::lround(weight / sum * (1 << kWeightBits))));
            rest -= mix.weights.back();
        }
        *std::max_element(mix.weights.begin(), mix.weights.end()) += rest;
        mixes.push_back(std::move(mix));
    }
    return mixes;
}

// `step` is the distance from one source pixel to the next. Two channels share a number, 32 bits apart.
uint32_t Mixed(const Mix& mix, const uint32_t* pixel, ptrdiff_t step)
{
    constexpr uint64_t kHalf = (uint64_t{1} << (kWeightBits - 1)) * 0x0000000100000001;
    uint64_t redBlue = kHalf;
    uint64_t alphaGreen = kHalf;
    for (const int weight : mix.weights) {
        const uint64_t value = *pixel;
        redBlue += static_cast<uint64_t>(weight) * ((value & 0xFF) | ((value & 0xFF0000) << 16));
        alphaGreen += static_cast<uint64_t>(weight) * (((value >> 8) & 0xFF) | ((value & 0xFF000000) << 8));
        pixel += step;
    }
    const auto channels = [](uint64_t sums) {
        const uint64_t means = sums >> kWeightBits;
        return static_cast<uint32_t>((means & 0xFF) | ((means >> 16) & 0xFF0000));
    };
    return channels(redBlue) | (channels(alphaGreen) << 8);
}

} // namespace

std::vector<uint32_t> ScaleToNearest(const PixelView& source, int width, int height, const RECT& part)
{
    const auto sourceIndex = [](int index, int from, int to) {
        return static_cast<int>((2 * static_cast<int64_t>(index) + 1) * from / (2 * static_cast<int64_t>(to)));
    };
    std::vector<int> columns;
    for (int x = part.left; x < part.right; ++x)
        columns.push_back(sourceIndex(x, source.width, width));
    std::vector<uint32_t> scaled;
    scaled.reserve(columns.size() * (part.bottom - part.top));
    for (int y = part.top; y < part.bottom; ++y) {
        const uint32_t* row = source.Row(sourceIndex(y, source.height, height));
        for (const int column : columns)
            scaled.push_back(row[column]);
    }
    return scaled;
}

std::vector<uint32_t> ScaleSmoothly(const PixelView& source, int width, int height, const RECT& part)
{
    const std::vector<Mix> columns = MixesFor(source.width, width, part.left, part.right);
    const std::vector<Mix> rows = MixesFor(source.height, height, part.top, part.bottom);
    if (columns.empty() || rows.empty())
        return {};
    // The picture is scaled horizontally first, for the source rows that are needed, then vertically.
    const int firstRow = rows.front().first;
    const int endRow = rows.back().first + static_cast<int>(rows.back().weights.size());
    std::vector<uint32_t> across;
    across.reserve(columns.size() * (endRow - firstRow));
    for (int y = firstRow; y < endRow; ++y)
        for (const Mix& column : columns)
            across.push_back(Mixed(column, source.Row(y) + column.first, 1));

    std::vector<uint32_t> scaled;
    scaled.reserve(columns.size() * rows.size());
    const ptrdiff_t stride = static_cast<ptrdiff_t>(columns.size());
    for (const Mix& row : rows)
        for (ptrdiff_t x = 0; x < stride; ++x)
            scaled.push_back(Mixed(row, across.data() + (row.first - firstRow) * stride + x, stride));
    return scaled;
}

} // namespace platform
