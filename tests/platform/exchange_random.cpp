// Random copying and pasting: within the program, and from and to other programs in each of their types. What arrives
// is the same as in an earlier run.
#include "chance.h"

#include "platform/draw/bitmap.h"
#include "platform/exchange/other_programs.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"
#include "platform/window/queue.h"
#include "tests/outcomes.h"

#include <gtest/gtest.h>

#include <cstring>
#include <sstream>

namespace platform {
namespace {

// Throws seeded dice to make offers from other programs, pictures and clipboard steps, writes what
// comes back into a text, and hands that to ExpectOutcome under a key such as "types" or "copying
// 5". One test turns foreign types into clipboard formats and back, one sends bitmaps through PNG,
// and one lets Copying work the clipboard. The throws of a seed form one sequence, so adding,
// dropping or moving a single one changes what is recorded after it. Numbers that differ from run
// to run, such as those of registered formats, must stay out of the text.
constexpr const char* kExchangeOutcomes = "platform/exchange_outcomes.txt";

// Takes the length from GlobalSize and not from a terminating zero, so zeros inside the data and
// at its end are recorded too. A missing block reads "nothing", which differs from an empty one.
std::string BlockBytes(HGLOBAL block)
{
    return block ? std::string(static_cast<const char*>(GlobalLock(block)), GlobalSize(block)) : "nothing";
}

// --- Other programs -------------------------------------------------------------------------------------------------

// What other programs write in these types, and what they get wrong.
constexpr const char* kPieces[] = {"a",
                                   "\xC3\x9C",
                                   "\r",
                                   "\n",
                                   "\r\n",
                                   "%41%",
                                   "%2",
                                   "StartHTML:0000",
                                   "12\r\n",
                                   "EndHTML:20",
                                   "<b>x</b>",
                                   "{\\rtf1 x}",
                                   "file:///home/a%20b\n",
                                   "file://localhost/c%c3%9c",
                                   "file://elsewhere.example/d\n",
                                   "http://x/\r\n"};

std::string MakeForeignBytes(Chance& dice)
{
    std::string bytes;
    // A zero byte needs a string of length one, since the literal "\0" would be appended as an
    // empty text.
    for (int i = dice.UpTo(8); i > 0; --i)
        bytes += dice.OneIn(8) ? std::string(1, '\0') : dice.Pick(kPieces);
    return bytes;
}

TEST(RandomExchange, ConvertsWhatOtherProgramsOffer)
{
    const TestStage stage;
    const char* const types[] = {"text/uri-list",
                                 "text/rtf",
                                 "application/rtf",
                                 "text/html",
                                 "image/emf",
                                 "image/png",
                                 kPlainText,
                                 kNewFile,
                                 "video/x",
                                 "",
                                 "application/x-registered-format;name=Sample"};
    Chance dice(1);
    std::ostringstream story;
    for (int i = 0; i < 600; ++i) {
        DataOffer offer;
        for (int count = dice.Between(1, 3); count > 0; --count)
            offer.types.push_back(dice.Pick(types));
        const std::string bytes = MakeForeignBytes(dice);
        // Only text/rtf gets a prefix, so the record shows which of the two RTF types was read
        // when both are offered.
        offer.read = [&](const std::string& type) { return type == "text/rtf" ? "{rtf}" + bytes : bytes; };
        for (const UINT format : FormatsOf(offer)) {
            const HGLOBAL block = ReadFromOthers(offer, format);
            // Registered formats have numbers from 0xC000 up that are given out at run time, so 0
            // stands for them and the name tells them apart.
            story << Utf8FromWide(ClipboardFormatName(format)) << (format < 0xC000 ? format : 0) << ' '
                  << BlockBytes(block);
            if (format == CF_HDROP && block)
                for (const std::u16string& file : FilesFromGlobal(block))
                    story << '|' << Utf8FromWide(file);
            // The way back, as far as there is one.
            for (const std::string& type : TypesForOthers({&format, 1}))
                story << '|' << type << '=' << WriteForOthers(type, [&](UINT) { return block; });
            // The block also answers the requests of WriteForOthers above, so it can go only after
            // the last of them.
            GlobalFree(block);
            story << '\n';
        }
    }
    ExpectOutcome(kExchangeOutcomes, "types", story.str());
}

// The bytes of a PNG file depend on the version of a library, so the picture is read again.
TEST(RandomExchange, SendsPicturesOfAllDepths)
{
    const TestStage stage;
    Chance dice(2);
    std::ostringstream story;
    // A bitmap cannot have 7 bits a pixel, and height 0 leaves no rows. A negative height means
    // that the rows run from top to bottom.
    for (const WORD depth : {1, 4, 8, 16, 24, 32, 7})
        for (const int height : {3, -2, 0}) {
            const size_t colours = depth <= 8 ? size_t{1} << depth : 0;
            // 60 bytes hold the pixels of the largest picture: 5 pixels of 4 bytes make 20 a row,
            // and there are at most 3 rows.
            std::string dib(sizeof(BITMAPINFOHEADER) + colours * 4 + 60, '\0');
            for (char& byte : dib)
                byte = static_cast<char>(dice.UpTo(256));
            BITMAPINFOHEADER header{};
            header.biSize = sizeof header;
            header.biWidth = 5;
            header.biHeight = height;
            header.biPlanes = 1;
            header.biBitCount = depth;
            std::memcpy(dib.data(), &header, sizeof header);
            const HGLOBAL block = GlobalFromBytes(std::as_bytes(std::span(dib)));
            const std::string png = WriteForOthers("image/png", [&](UINT) { return block; });
            const HGLOBAL again = ReadFromOthers({{"image/png"}, [&](const std::string&) { return png; }}, CF_DIB);
            const std::string pixels = BlockBytes(again);
            story << depth << ' ' << height << ' ' << pixels.size() << ' ' << DigestOf(pixels.data(), pixels.size())
                  << '\n';
            GlobalFree(again);
            GlobalFree(block);
        }
    ExpectOutcome(kExchangeOutcomes, "pictures", story.str());
}

// --- The clipboard --------------------------------------------------------------------------------------------------

class Copying
{
public:
    explicit Copying(uint32_t seed)
        : mDice(seed)
    {
        for (HWND& window : mWindows)
            window = CreateWindow(nullptr, u"", WS_POPUP, 0, 0, 1, 1, 0, 0, 0, nullptr);
    }

    std::string Run()
    {
        static constexpr void (Copying::*kSteps[])() = {&Copying::Open, &Copying::Close, &Copying::Put, &Copying::Put,
                                                        &Copying::Get,  &Copying::Get,   &Copying::Text};
        for (int i = 0; i < 60; ++i) {
            // Only the difference is recorded, because the number itself depends on what changed
            // the clipboard before this run.
            const DWORD before = GetClipboardSequenceNumber();
            (this->*mDice.Pick(kSteps))();
            mStory << ' ' << GetClipboardSequenceNumber() - before << '\n';
        }
        CloseClipboard();
        return mStory.str();
    }

private:
    UINT Format()
    {
        static const UINT sample = RegisterClipboardFormat(u"Sample");
        const UINT format = mDice.Pick({CF_TEXT, CF_UNICODETEXT, CF_HDROP, CF_BITMAP, sample});
        mStory << ' ' << (format == sample ? 0 : format);
        return format;
    }
    void Open()
    {
        const HWND owner = mDice.OneIn(4) ? 0 : mDice.Pick(mWindows);
        mStory << "open " << OpenClipboard(owner);
        // The handle stays in mWindows, so later steps may open the clipboard for a window that is
        // gone. Without an owner the dice are not thrown here.
        if (owner && mDice.OneIn(6))
            DestroyWindow(owner);
    }
    void Close() { mStory << "close " << CloseClipboard(); }
    // The text is picked before the format is looked at, so each format uses up the same throws.
    // CF_HDROP gets narrow text like the remaining formats, which is no list of files. The
    // terminating zero counts as data: "some text" becomes 10 bytes.
    HANDLE MakeData(UINT format)
    {
        const std::u16string text = mDice.Pick({u"", u"Ä€", u"some text"});
        if (format == CF_BITMAP)
            return 0;
        if (format == CF_UNICODETEXT)
            return GlobalFromText(text);
        const std::string bytes = AnsiFromWide(text);
        return GlobalFromBytes(std::as_bytes(std::span(bytes.c_str(), bytes.size() + 1)));
    }
    // Some data is made only when somebody asks for it.
    void Put()
    {
        mStory << "put";
        std::vector<ClipboardEntry> entries;
        for (int i = mDice.UpTo(4); i > 0; --i) {
            const UINT format = Format();
            const HANDLE data = MakeData(format);
            // A promised entry has 0 as its data and a function that hands out the block made
            // above, so no dice are thrown when somebody asks.
            const bool isPromised = mDice.OneIn(3);
            entries.push_back({format, isPromised ? 0 : data, {}});
            if (isPromised)
                entries.back().render = [this, data] {
                    // Lands in the story at the moment of asking, so the record shows when a
                    // promise was kept.
                    mStory << " (made)";
                    return data;
                };
        }
        SetClipboard(std::move(entries));
        for (const UINT format : ClipboardFormats())
            mStory << " has " << (format < 0xC000 ? format : 0);
    }
    void Get()
    {
        mStory << "get";
        const UINT format = Format();
        mStory << ' ' << IsClipboardFormatAvailable(format) << ' ';
        const HANDLE data = GetClipboardData(format);
        mStory << BlockBytes(data);
        const HGLOBAL copy = CopyToBlock(format, data);
        mStory << ' ' << GlobalSize(copy) << (copy == data);
        GlobalFree(copy);
    }
    void Text()
    {
        // Shows in the record whether a failed read leaves the text alone.
        std::u16string text = u"before";
        if (mDice.OneIn(3))
            SetClipboardText(mDice.Pick({u"", u"x\r\ny"}));
        mStory << "text " << GetClipboardText(text) << Utf8FromWide(text);
    }

    // Must stay the first member: the stage then stands before the constructor makes windows, and
    // goes after the other members.
    const TestStage mStage;
    Chance mDice;
    HWND mWindows[3] = {};
    std::ostringstream mStory;
};

TEST(RandomExchange, PastesWhatWasCopied)
{
    for (uint32_t seed = 0; seed < 30; ++seed)
        ExpectOutcome(kExchangeOutcomes, "copying " + std::to_string(seed), Copying(seed).Run());
}

} // namespace
} // namespace platform
