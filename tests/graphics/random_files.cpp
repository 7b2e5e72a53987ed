// Files of pictures with random headers, depths and pixels, also when they are cut or damaged.
#include "tests/graphics/random_pictures.h"

#include "graphics/decoders/animation.h"
#include "graphics/decoders/system_images.h"
#include "graphics/values/image_kind.h"
#include "tests/data.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace client::random_files {
namespace {

// Both ways to read a file: as records have pictures, and for showing them.
std::string ReadBoth(const S_FileBytes& file)
{
    // Each way of reading gets its own source over the same bytes, so the second does not depend
    // on how far the first one read.
    C_MemoryBitmapSource source(file), again(file);
    C_RawImage image, shown;
    const bool isRead = image.LoadAnyFormat(source);
    const bool isShown = LoadForDisplay(again, shown);
    // A picture is described only if its reading succeeded. After a failure an empty text stands
    // there, so whatever a half-read image holds stays out of the outcome.
    return ShownAll(static_cast<int>(DetectImageDataKind(file.data(), file.size())), isRead,
                    isRead ? Describe(image) : "", isShown, isShown ? Describe(shown) : "");
}

// Some files end early, most of these within their header.
void Cut(Dice& dice, S_FileBytes& file)
{
    constexpr size_t kHeader = 60;
    // UpTo(n) gives numbers below n, so this can only shorten a file. Of 100 files about 20 are
    // cut: 5 at any place and 15 within their first 60 bytes, where the readers find sizes and
    // depths.
    if (dice.OneIn(5))
        file.resize(static_cast<size_t>(dice.UpTo(dice.OneIn(4) ? file.size() : std::min(file.size(), kHeader))));
}

// Builds the head, the palette and the pixels in the order of the file, cuts the result now and
// then and reads it both ways. The dice are thrown in a fixed order: a throw that is added,
// dropped or moved gives other files from there on, and so other outcomes.
std::string ReadBmp(Dice& dice)
{
    // 40 stands twice and is thus twice as likely as each other size. 12 is the old head with
    // sizes of 16 bits, and 41 is no size of a known head.
    const uint32_t size = dice.Pick(std::initializer_list<uint32_t>{12, 40, 40, 52, 56, 64, 108, 124, 41});
    const int bits = dice.Pick(std::initializer_list<int>{1, 4, 8, 16, 24, 32, 2});
    // Between includes both ends. One width in twenty is taken from -1 to 20, which lets 0 and a
    // negative width occur; the others start at 1.
    const int width = dice.Between(dice.OneIn(20) ? -1 : 1, 20), height = dice.Between(1, 6);
    const int runs = bits == 8 ? 1 : 2;
    // Half of the larger heads name a compression. 4 and 8 bits get the runs made for their depth,
    // 16 and 32 bits get masks, and the other depths get any number from 0 to 4, which need not
    // fit them.
    const int compression = size == 12 || dice.OneIn(2) ? 0
                            : bits == 4 || bits == 8    ? runs
                            : bits == 16 || bits == 32  ? 3
                                                        : dice.UpTo(5);
    // 0 colours stands for a full palette, as 1 << bits does. The head of 12 bytes has no place
    // for this number, so its palette is full too.
    const int colours = bits > 8 || size == 12 ? 0 : dice.Pick(std::initializer_list<int>{0, 1, 2, 1 << bits});
    S_FileBytes file;
    file.AddText("BM").Add(0, 4).Add(0, 4);
    // Where the pixels start is known only after the palette and the gap are written, so the place
    // of that number is kept and filled in later.
    const size_t offsetAt = file.size();
    file.Add(0, 4).Add(size, 4);
    if (size == 12) {
        file.Add(static_cast<uint32_t>(width), 2)
            .Add(static_cast<uint32_t>(height), 2)
            .Add(1, 2)
            .Add(static_cast<uint32_t>(bits), 2);
    } else {
        // A negative height means that the rows run from top to bottom. Only the written number is
        // negated; the height itself stays positive, because the amount of pixel data is computed
        // from it below.
        const bool isTopDown = dice.OneIn(4);
        file.Add(static_cast<uint32_t>(width), 4).Add(static_cast<uint32_t>(isTopDown ? -height : height), 4);
        file.Add(dice.OneIn(20) ? 2 : 1, 2)
            .Add(static_cast<uint32_t>(bits), 2)
            .Add(static_cast<uint32_t>(compression), 4)
            .Add(0, 4);
        // The two resolutions differ, so an exchange of the axes would show in the description of
        // the picture.
        file.Add(2835, 4).Add(3000, 4).Add(static_cast<uint32_t>(colours), 4).Add(0, 4);
    }
    // Masks for red, green, blue and alpha: usual ones, and some that overlap.
    constexpr uint32_t kMasks[][4] = {{0xF800, 0x7E0, 0x1F, 0},
                                      {0xF00, 0xF0, 0xF, 0xF000},
                                      {0xFF, 0xFF00, 0xFF0000, 0xFF000000},
                                      {0x3FF00000, 0xFFC00, 0x3FF, 0xC0000000},
                                      {0xFF, 0xFF, 0, 0}};
    const auto& masks = dice.Pick(kMasks);
    // Heads above 40 bytes hold the masks themselves: 52 has room for three and 56 for all four,
    // while 108 and 124 go on with zeros. 64 gets zeros only. A head of 40 bytes has its three
    // masks behind it, and only with compression 3.
    if (size > 40)
        for (uint32_t written = 40; written < size; written += 4)
            file.Add(written < 56 && size != 64 ? masks[(written - 40) / 4] : 0, 4);
    else if (compression == 3)
        file.Add(masks[0], 4).Add(masks[1], 4).Add(masks[2], 4);
    // Colours take 3 bytes behind the head of 12 bytes and 4 behind the others. With 4 bits, a
    // head of 40 and 0 colours this writes 16 * 4 = 64 bytes.
    if (bits <= 8)
        file.AddNoise(dice, (colours ? colours : 1 << bits) * (size == 12 ? 3 : 4));
    const int gap = dice.OneIn(3) ? 4 : 0; // between the head and the pixels
    file.Add(0, gap);
    // Two bytes are enough: the largest start is 14 + 124 + 1024 + 4 = 1166, written as 0x8E and
    // 0x04.
    file[offsetAt] = static_cast<uint8_t>(file.size()), file[offsetAt + 1] = static_cast<uint8_t>(file.size() >> 8);
    if (compression == 1 || compression == 2) {
        // These are pairs of count and value. A count above 0 repeats the value; after a count of
        // 0 the value is a command: 0 ends the line, 1 ends the picture, 2 moves on by the two
        // bytes that follow, and more announces that many single pixels. The pairs are not fitted
        // to width and height, so they can end early or run over the edge.
        for (int i = dice.UpTo(20); i > 0; --i) {
            const int count = dice.UpTo(6);
            const int value = count ? dice.UpTo(256) : dice.Pick(std::initializer_list<int>{0, 0, 1, 2, 3, 4, 5, 6});
            file.Add(static_cast<uint32_t>(count), 1).Add(static_cast<uint32_t>(value), 1);
            // Single pixels are filled up to an even number of bytes. With compression 1, 5 pixels
            // take 6 bytes; with compression 2 two pixels share a byte, so 5 pixels take 3 bytes
            // and are filled up to 4.
            if (count == 0 && value == 2)
                file.Add(static_cast<uint32_t>(dice.UpTo(4)), 1).Add(static_cast<uint32_t>(dice.UpTo(2)), 1);
            else if (count == 0 && value > 2)
                file.AddNoise(dice, compression == 1 ? (value + 1) / 2 * 2 : (value + 3) / 4 * 2);
        }
        // In little-endian order this is 0 and 1, the command that ends the picture.
        file.Add(0x100, 2);
    } else {
        // Rows are filled up to a multiple of 4 bytes: 5 pixels of 24 bits are 15 bytes and take
        // (120 + 31) / 32 * 4 = 16. Widths of 0 and -1 come to no bytes at all.
        file.AddNoise(dice, (width * bits + 31) / 32 * 4 * height);
    }
    Cut(dice, file);
    return ShownAll(size, bits, width, height, compression, colours, ReadBoth(file));
}

std::string ReadPcx(Dice& dice)
{
    const int bits = dice.Pick(std::initializer_list<int>{1, 1, 2, 4, 8, 3});
    const int planes = bits == 1 ? dice.Between(1, 5) : dice.OneIn(8) ? 2 : 1;
    const int width = dice.Between(1, 20), height = dice.Between(1, 6), left = dice.UpTo(3);
    // One file in twenty has lines that are a byte too short for their pixels. For a single pixel
    // of 1 bit that leaves lines of 0 bytes.
    const int padding = dice.OneIn(20) ? -1 : dice.UpTo(2);
    const int lineBytes = (width * bits + 7) / 8 + padding;
    S_FileBytes file;
    file.Add(10, 1).Add(5, 1).Add(dice.OneIn(20) ? 0 : 1, 1).Add(static_cast<uint32_t>(bits), 1);
    // The edges belong to the picture: left 2 and width 5 give right 6. As the top is 1, the
    // bottom equals the height.
    file.Add(static_cast<uint32_t>(left), 2)
        .Add(1, 2)
        .Add(static_cast<uint32_t>(left + width - 1), 2)
        .Add(static_cast<uint32_t>(height), 2);
    file.Add(300, 2)
        .Add(72, 2)
        .AddNoise(dice, 48)
        .Add(0, 1)
        .Add(static_cast<uint32_t>(planes), 1)
        .Add(static_cast<uint32_t>(lineBytes), 2);
    // The head always takes 128 bytes. The fields above fill 68 of them, and resize adds zeros for
    // the rest.
    file.resize(128);
    // Here left counts the bytes that are still owed, no longer the margin. Runs are cut at the
    // end of the data but not at the end of a line, so a run can reach into the next line or
    // plane. One file in eight has 3 bytes too many.
    for (int left = lineBytes * planes * height + (dice.OneIn(8) ? 3 : 0); left > 0;) {
        const int run = std::min(dice.Between(1, 9), left);
        // A byte from 0xC0 on is read as the length of a run, so a byte stands alone only below
        // that. Some single bytes are written as a run of one, 0xC1 and the value, which may then
        // be anything.
        if (run > 1 || dice.OneIn(4))
            file.Add(static_cast<uint32_t>(0xC0 + run), 1).AddNoise(dice, 1);
        else
            file.Add(static_cast<uint32_t>(dice.UpTo(0xC0)), 1);
        left -= run;
    }
    // The palette of 256 colours follows the pixels behind a 12. An 11 in its place leaves the
    // palette without its mark.
    if (bits == 8)
        file.Add(dice.OneIn(8) ? 11 : 12, 1).AddNoise(dice, 768);
    Cut(dice, file);
    return ShownAll(bits, planes, width, height, lineBytes, ReadBoth(file));
}

// Writes codes of the shortest length only, with a clear code before they would become longer.
void AddGifPixels(Dice& dice, S_FileBytes& file, int codeSize, int count)
{
    S_FileBytes data;
    uint32_t bits = 0;
    int filled = 0, next = 0;
    // Codes are packed from the lowest bit up, and full bytes are moved out at once. With codeSize
    // 2 the codes 4, 1 and 2 take 3 bits each: 4 + (1 << 3) + (2 << 6) = 140 goes out as one byte
    // and one bit stays.
    const auto add = [&](int code) {
        bits |= static_cast<uint32_t>(code) << filled;
        for (filled += codeSize + 1; filled >= 8; filled -= 8, bits >>= 8)
            data.push_back(static_cast<uint8_t>(bits));
    };
    const int clear = 1 << codeSize;
    for (int done = 0; done < count; ++done) {
        // A clear code empties the table of the reader. next starts at 2, for the clear and end
        // codes, and grows with each code. With codeSize 3 six codes fit between two clear codes;
        // with codeSize 2 only two, so that size has no repeats.
        if (done == 0 || next == clear) {
            add(clear);
            next = 2;
        }
        // Codes above the end code repeat what came before.
        const bool repeats = next > 3 && dice.OneIn(3);
        // The reader adds its first entry at the second code after a clear code, so clear + next -
        // 2 is the highest one it knows. A repeat stands for at least two pixels, which is why the
        // data can hold more pixels than count.
        add(repeats ? clear + dice.Between(2, next - 2) : dice.UpTo(clear));
        ++next;
    }
    if (!dice.OneIn(4))
        add(clear + 1);
    // Holds the bits that did not fill a byte. If there are none, a zero byte is added.
    data.push_back(static_cast<uint8_t>(bits));
    file.Add(static_cast<uint32_t>(codeSize), 1);
    // The data goes out in blocks with their length in front. 255 is the most that one byte can
    // say, and a length of 0 ends the list.
    for (size_t done = 0; done < data.size();) {
        const size_t size = std::min<size_t>(data.size() - done, static_cast<size_t>(dice.Between(20, 255)));
        file.Add(static_cast<uint32_t>(size), 1);
        file.insert(file.end(), data.begin() + static_cast<ptrdiff_t>(done),
                    data.begin() + static_cast<ptrdiff_t>(done + size));
        done += size;
    }
    file.Add(0, 1);
}

std::string ReadGif(Dice& dice)
{
    S_FileBytes file;
    const int width = dice.Between(4, 12), height = dice.Between(4, 12);
    file.AddText(dice.OneIn(2) ? "GIF87a" : "GIF89a")
        .Add(static_cast<uint32_t>(width), 2)
        .Add(static_cast<uint32_t>(height), 2);
    const bool hasPalette = !dice.OneIn(4);
    // 0x80 announces a palette and the low bits give its size: 2 means 2 << 2 = 8 colours, so 24
    // bytes follow.
    file.Add(hasPalette ? 0x82 : 0, 1).Add(0, 2);
    if (hasPalette)
        file.AddNoise(dice, 24);
    for (int pictures = dice.Between(1, 4); pictures > 0; --pictures) {
        if (dice.OneIn(4))
            file.AddText("!\xFE\3abc").Add(0, 1);
        if (!dice.OneIn(4)) {
            const int disposal = dice.UpTo(4), isClear = dice.UpTo(2), delay = dice.UpTo(4);
            file.AddText("!\xF9\4")
                .Add(static_cast<uint32_t>(disposal << 2 | isClear), 1)
                .Add(static_cast<uint32_t>(delay), 2)
                .Add(static_cast<uint32_t>(dice.UpTo(8)), 1)
                .Add(0, 1);
        }
        // A picture can be as wide as the whole animation and still start at 2, so it may stick
        // out by up to two pixels on the right and below.
        const int left = dice.UpTo(3), top = dice.UpTo(3);
        const int pictureWidth = dice.Between(1, width), pictureHeight = dice.Between(1, height);
        const int codeSize = dice.Between(2, 4);
        const bool hasOwnPalette = dice.OneIn(2);
        file.AddText(",")
            .Add(static_cast<uint32_t>(left), 2)
            .Add(static_cast<uint32_t>(top), 2)
            .Add(static_cast<uint32_t>(pictureWidth), 2)
            .Add(static_cast<uint32_t>(pictureHeight), 2);
        // 0x83 announces 16 colours, 48 bytes, and 0x40 says that the rows are interlaced. With
        // codeSize 4 and only the common palette of 8 colours, pixels can name colours that it
        // lacks.
        file.Add((hasOwnPalette ? 0x83 : 0) | (dice.OneIn(2) ? 0x40 : 0), 1);
        if (hasOwnPalette)
            file.AddNoise(dice, 48);
        AddGifPixels(dice, file, codeSize, pictureWidth * pictureHeight);
    }
    if (!dice.OneIn(8))
        file.AddText(";");
    Cut(dice, file);
    std::string story = ReadBoth(file);
    C_MemoryBitmapSource source(file);
    S_AnimationFrames animation;
    const int32_t count = animation.ParseGif(source, 0x102030);
    // Frames are asked for from the last to the first. A frame may build on those before it, so
    // this shows whether Decode gets them right without their having been asked for.
    for (int32_t i = 0; i < count && !animation.frames.empty(); ++i) {
        const C_Image& frame = animation.Decode(count - 1 - i);
        story += ShownAll(" ", frame.delay, DigestOf(frame.pixels.data(), frame.pixels.size()));
    }
    return ShownAll(width, height, count, story);
}

// TIFF files are lists of numbered values. This writes one strip of pixels without compression.
std::string ReadTiff(Dice& dice)
{
    struct S_Kind
    {
        uint32_t photometric, samples, bits; // white is zero, black is zero, colours, palette
    };
    constexpr S_Kind kKinds[] = {{0, 1, 1}, {1, 1, 1}, {0, 1, 4},  {1, 1, 4}, {1, 1, 2}, {0, 1, 8},
                                 {1, 1, 8}, {2, 3, 8}, {2, 4, 8},  {2, 3, 4}, {2, 3, 1}, {3, 1, 8},
                                 {3, 1, 4}, {1, 2, 8}, {2, 3, 16}, {1, 1, 16}};
    const S_Kind kind = dice.Pick(kKinds);
    const uint32_t width = static_cast<uint32_t>(dice.Between(1, 12)),
                   height = static_cast<uint32_t>(dice.Between(1, 8));
    const bool isPlanar = kind.samples == 3 && kind.bits == 8 && dice.OneIn(3);
    // Rows are filled up to whole bytes: 5 pixels with 3 samples of 4 bits are 60 bits and take 8
    // bytes. A planar picture has one such strip for each colour.
    const uint32_t strip = (width * kind.bits * (isPlanar ? 1 : kind.samples) + 7) / 8 * height;
    const uint32_t strips = isPlanar ? 3 : 1;
    const uint32_t unit = static_cast<uint32_t>(dice.Between(1, 3)),
                   orientation = static_cast<uint32_t>(dice.Between(1, 8));
    S_FileBytes file;
    file.AddText("II").Add(dice.OneIn(20) ? 43 : 42, 2).Add(0, 4);
    // Writes a piece of the file and returns where it starts. The pieces come before the list,
    // because its entries name these places.
    const auto place = [&](auto add) {
        const uint32_t start = static_cast<uint32_t>(file.size());
        add();
        return start;
    };
    const uint32_t pixels = place([&] { file.AddNoise(dice, static_cast<int>(strip * strips)); });
    const uint32_t offsets = place([&] {
        for (uint32_t i = 0; i < strips; ++i)
            file.Add(pixels + i * strip, 4);
    });
    const uint32_t counts = place([&] {
        for (uint32_t i = 0; i < strips; ++i)
            file.Add(strip, 4);
    });
    const uint32_t depths = place([&] {
        for (uint32_t i = 0; i < kind.samples; ++i)
            file.Add(kind.bits, 2);
    });
    const uint32_t resolution = place([&] { file.Add(300, 4).Add(1, 4); });
    const uint32_t map = place([&] { file.AddNoise(dice, kind.photometric == 3 ? 6 << kind.bits : 0); });
    const uint32_t list = static_cast<uint32_t>(file.size());
    file[4] = static_cast<uint8_t>(list), file[5] = static_cast<uint8_t>(list >> 8);
    uint32_t entries = 0;
    file.Add(0, 2);
    constexpr uint32_t kShort = 3, kLong = 4, kFraction = 5;
    // An entry has 4 bytes for its value. What fits stands there directly; longer values are
    // written before, and the entry holds their place. The entries must be added with rising
    // numbers, as TIFF asks for.
    const auto entry = [&](uint32_t tag, uint32_t type, uint32_t count, uint32_t value) {
        file.Add(tag, 2).Add(type, 2).Add(count, 4).Add(value, 4);
        ++entries;
    };
    entry(256, kLong, 1, width);
    entry(257, kLong, 1, height);
    // Two depths of 16 bits still fit: 8 and 8 become 0x80008. Three or four do not, so their
    // place is given.
    entry(258, kShort, kind.samples,
          kind.samples == 1   ? kind.bits
          : kind.samples == 2 ? kind.bits << 16 | kind.bits
                              : depths);
    entry(259, kShort, 1, 1);
    entry(262, kShort, 1, kind.photometric);
    entry(273, kLong, strips, strips == 1 ? pixels : offsets);
    entry(274, kShort, 1, orientation);
    entry(277, kShort, 1, kind.samples);
    entry(278, kLong, 1, height);
    entry(279, kLong, strips, strips == 1 ? strip : counts);
    entry(282, kFraction, 1, resolution);
    entry(283, kFraction, 1, resolution);
    entry(284, kShort, 1, isPlanar ? 2 : 1);
    entry(296, kShort, 1, unit);
    if (kind.photometric == 3)
        entry(320, kShort, 3u << kind.bits, map);
    if (kind.samples == 4 || kind.samples == 2)
        entry(338, kShort, 1, static_cast<uint32_t>(dice.UpTo(3)));
    // The number of entries, 14 or 15, goes into the bytes that were kept free at the start of the
    // list.
    file[list] = static_cast<uint8_t>(entries);
    file.Add(0, 4);
    return ShownAll(kind.photometric, kind.samples, kind.bits, width, height, isPlanar, orientation, ReadBoth(file));
}

// Cameras say in a picture how it must be turned.
std::string TurnJpeg(Dice& dice)
{
    static const std::string plain = ReadTestData("graphics/data/plain.jpg");
    // The order of bytes is thrown once, so all numbers of the block agree: 0x112 is written as 01
    // 12 or as 12 01.
    const auto number = [isBigEndian = dice.OneIn(2)](uint32_t value, int size) {
        std::string bytes;
        for (int i = 0; i < size; ++i)
            bytes += static_cast<char>(value >> 8 * (isBigEndian ? size - 1 - i : i));
        return bytes;
    };
    // Exif knows 1 to 8, so 0 and 9 are orientations without a meaning.
    const uint32_t orientation = static_cast<uint32_t>(dice.UpTo(10));
    // The list has two entries, and the orientation, 0x112, is the second, so a reader has to get
    // past another one first.
    const std::string list = number(2, 2) + number(0x10F, 2) + number(3, 2) + number(1, 4) + number(7, 2) +
                             number(0, 2) + number(0x112, 2) + number(3, 2) + number(1, 4) + number(orientation, 2) +
                             number(0, 2);
    // The length is given because the zeros would otherwise end the text. The first byte of the
    // number 1 is 0 in big-endian order, which selects MM.
    const std::string marker =
        std::string("Exif\0\0", 6) + (number(1, 2)[0] ? "II" : "MM") + number(42, 2) + number(8, 4) + list;
    S_FileBytes file;
    // The plain picture must contain this marker: without it the second substr would throw.
    const size_t start = plain.find("\xFF\xDB"); // behind what names the resolution
    file.AddText(std::string_view(plain).substr(0, start))
        .AddText("\xFF\xE1")
        .Add(0, 1)
        .Add(static_cast<uint32_t>(marker.size() + 2), 1)
        .AddText(marker);
    file.AddText(std::string_view(plain).substr(start));
    file[13] = static_cast<uint8_t>(dice.UpTo(4)); // the unit of the resolution
    return ShownAll(orientation, ReadBoth(file));
}

std::string ReadDamagedFiles(Dice& dice)
{
    const std::string name = dice.Pick(std::initializer_list<const char*>{
        "plain.png", "interlaced.png", "clear.png", "half.png", "deep.png", "ink.png", "cmyk.jpg", "progressive.jpg",
        "ink.jpg", "packed.tif", "ink.tif", "half.tif", "planes.tif"});
    S_FileBytes file;
    file.AddText(ReadTestData("graphics/data/" + name));
    // Of eight files about two are cut at any place, three have one bit turned over within their
    // first 40 bytes, and three stay whole.
    if (dice.OneIn(4))
        file.resize(static_cast<size_t>(dice.UpTo(file.size())));
    else if (dice.OneIn(2))
        file[static_cast<size_t>(dice.UpTo(40))] ^= static_cast<uint8_t>(1 << dice.UpTo(8));
    return ShownAll(name, ReadBoth(file));
}

std::string KnowKinds(Dice& dice)
{
    std::string text = dice.Pick(std::initializer_list<std::string_view>{
                                     "BM", "GIF", "II", "MM", "\xFF\xD8", "\n", "\x89PNG", "<svg", "\xFF\xD7Quarn",
                                     "<?xml ", "<?xml", "BN", "1234ftypM4V ", "1234ftypisom", "1234ftypqt  ",
                                     "1234ftypMSNV", "1234ftypmp42", "1234ftypabcd"})
                           .data();
    text += Mix(dice, {"<svg", "<sv", " ", "x", "<!-- -->"}, 4);
    // Takes the place of the text so far. The mark of these files stands at byte 40, behind 4
    // bytes and 36 spaces.
    if (dice.OneIn(4))
        text = std::string("\1\0\0\0", 4) + std::string(36, ' ') + (dice.OneIn(3) ? " EMX" : " EMF");
    // This can also lengthen a text: BM resized to 10 gets eight zeros. The longer ones lose their
    // end, and with it the mark at byte 40.
    if (dice.OneIn(4))
        text.resize(static_cast<size_t>(dice.UpTo(14)));
    return ShownAll(text, static_cast<int>(DetectImageDataKind(text.data(), text.size())));
}

constexpr S_RandomRow kRows[] = {
    {"BMP files", ReadBmp},        {"PCX files", ReadPcx},      {"GIF files", ReadGif},
    {"TIFF files", ReadTiff},      {"turned photos", TurnJpeg}, {"damaged files", ReadDamagedFiles},
    {"kinds of files", KnowKinds},
};

TEST(RandomFiles, ComeOutAsBefore)
{
    ExpectRows("graphics/outcomes.txt", kRows, 400);
}

} // namespace
} // namespace client::random_files
