// The record buffer and the values in it, compared byte by byte.
#include "base/records/archived_values.h"
#include "base/values/country_entry.h"
#include "base/values/date.h"
#include "base/values/font_description.h"

#include "tests/base/hex.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(Buffer, WritesRecordsToTheByte)
{
    C_Buffer buffer;
    EXPECT_EQ(buffer.GetDataLength(), 0);
    buffer.WriteInt32(5);
    // A record starts with its length and its level, four bytes each and low byte first. The
    // length counts the head too: 8 + 4 = 12, or 0C.
    EXPECT_EQ(Hex(buffer), "0C000000 00000000 05000000");
    buffer.EndRecord();
    // Empty values still take room: one byte for the narrow terminator, two for the wide one and
    // four for the size of the blob. With the head that makes 15, or 0F.
    buffer.WriteStringA(C_StringA());
    buffer.WriteStringU(C_StringU());
    buffer.WriteBlobA(C_StringA());
    EXPECT_EQ(Hex(buffer), "0C000000 00000000 05000000 0F000000 00000000 00000000 000000");

    C_Buffer empty;
    // Ending a record before anything was written still leaves a head of 8 bytes, and the next
    // value opens a second record of 9.
    empty.EndRecord();
    empty.WriteInt8(1);
    EXPECT_EQ(Hex(empty), "08000000 00000000 09000000 00000000 01");

    C_Buffer texts;
    // The kind goes in front as a two-byte word. The first text fits code page 1252, so it travels
    // with kind 0 and one byte per character, the euro sign as 80. Omega has no place there and
    // goes as UTF-16 with kind 1.
    texts.WriteStringAutoU(u"Gr\u00F6\u00DFe \u20AC", true);
    texts.WriteStringAutoU(u"\u03A9", true);
    EXPECT_EQ(Hex(texts), "18000000 00000000 00004772 F6DF6520 80000100 A9030000");
}

TEST(Buffer, ReadsOnlyWhatIsThere)
{
    C_Buffer buffer;
    buffer.WriteInt16(7);
    buffer.WriteInt16(8);
    buffer.WriteInt8('a');
    C_Buffer reader = buffer;
    int32_t wide = -1;
    int8_t byte = 0;
    int16_t value = 0;
    C_StringA text("old");
    EXPECT_TRUE(reader.ReadInt16(value));
    // Three bytes are left and four are needed. The failed read changes neither the variable nor
    // the position, which is why the 8 can still be read below.
    EXPECT_FALSE(reader.ReadInt32(wide));
    EXPECT_EQ(wide, -1);
    EXPECT_TRUE(reader.ReadBytes(nullptr, 0)) << "a value without bytes";
    EXPECT_TRUE(reader.ReadInt16(value));
    EXPECT_EQ(value, 8);
    EXPECT_FALSE(reader.ReadStringA(text)) << "no terminator before the end";
    EXPECT_EQ(text, "old");
    EXPECT_TRUE(reader.ReadInt8(byte));
    EXPECT_EQ(byte, 'a');
    EXPECT_FALSE(reader.ReadInt8(byte));

    // Sizes larger than the data must not allocate memory, and give no value.
    C_Buffer liar;
    // Read as a size, this promises 2147483647 bytes where only two follow. Each reader below
    // starts from a fresh copy, because a failed read can use up the record.
    liar.WriteInt32(0x7FFFFFFF);
    liar.WriteInt16(1);
    C_Buffer blob = liar;
    EXPECT_FALSE(blob.ReadBlobA(text));
    // A failed blob read clears its target, unlike the failed string read above, which keeps the
    // old text.
    EXPECT_TRUE(text.IsNull());
    C_Buffer sub;
    blob = liar;
    EXPECT_FALSE(blob.ReadSubBuffer(sub));
    EXPECT_EQ(sub.GetDataLength(), 0);
    EXPECT_TRUE(blob.IsRecordUsedUp()) << "what follows could be anything";
    C_StringListA list;
    blob = liar;
    EXPECT_FALSE(blob.ReadStringArrayA(list));
    blob = liar;
    // The count that was read cannot fit into the two bytes left, so the caller gets 0 and a loop
    // over it does nothing.
    EXPECT_EQ(blob.ReadCount(4), 0);
}

TEST(Buffer, TakesAnyNumberButZeroForTrue)
{
    C_Buffer buffer;
    for (const int16_t word : {0, 1, -1})
        buffer.WriteInt16(word);
    C_Buffer reader = buffer;
    // Starting with true shows that the first read really stores false.
    bool value = true;
    for (const bool expected : {false, true, true}) {
        EXPECT_TRUE(reader.ReadBool(value));
        EXPECT_EQ(value, expected);
    }
}

TEST(Buffer, ReadsTextsOfBothKinds)
{
    C_Buffer buffer;
    // FFFE is a byte order mark read the wrong way round, so 4100 stands for 0041, the letter A.
    buffer.WriteStringAutoU(u"\uFFFE\u4100", false);
    // The UTF-8 mark EF BB BF makes the reader decode C3 A4 as one character, U+00E4, and the mark
    // itself is dropped.
    buffer.WriteStringKindA("\xEF\xBB\xBF\xC3\xA4");
    buffer.WriteStringAutoU(u"\u20AC", false);
    buffer.WriteStringKindA("skipped");
    buffer.WriteInt8(5);

    C_StringU text;
    C_StringA narrow;
    C_Buffer reader = buffer;
    EXPECT_TRUE(reader.ReadMultiStringU(text, true));
    EXPECT_EQ(text, u"A") << "the mark says that the bytes are swapped";
    EXPECT_TRUE(reader.ReadMultiStringU(text, true));
    EXPECT_EQ(text, u"\u00E4");
    EXPECT_TRUE(reader.ReadMultiStringA(narrow));
    // A narrow target gets the euro sign as its byte in code page 1252.
    EXPECT_EQ(narrow, "\x80");
    EXPECT_TRUE(reader.SkipMultiString());
    // The 5 is found only if skipping ended exactly behind the terminator of the skipped text.
    EXPECT_EQ(reader.ReadInt8Or(0), 5);
}

TEST(Buffer, ReadsListsAsFarAsTheyGo)
{
    C_Buffer buffer;
    // The list announces three entries, but only two are written.
    buffer.WriteInt32(3);
    for (int day = 1; day <= 2; ++day)
        C_Date(2024, day).WriteNested(buffer);
    C_Buffer reader = buffer;
    int32_t days = 0;
    const int32_t count = reader.ReadList(4, [&] {
        C_Date date = C_Date::Empty();
        date.ReadNested(reader);
        // Each call appends a digit, so 12 proves the order of the entries and that the callback
        // did not run for the missing one.
        days = days * 10 + date.GetDayOfYear();
    });
    EXPECT_EQ(count, 2) << "one entry is missing";
    EXPECT_EQ(days, 12);
}

TEST(Buffer, KeepsWhatAnotherReaderHolds)
{
    C_Buffer first;
    first.WriteInt32(1);
    C_Buffer second = first;
    EXPECT_TRUE(second.SharesBytesWith(first));
    // The first write to a copy replaces what it held: the record stays 12 bytes long, with 2
    // where 1 was. The bytes are shared until then, so the copy has to part from them first, or
    // the other holder would see the 2.
    second.WriteInt32(2);
    EXPECT_EQ(Hex(first), "0C000000 00000000 01000000");
    EXPECT_EQ(Hex(second), "0C000000 00000000 02000000");
}

TEST(Buffer, ACopyOfAReaderGoesOnWhereItStands)
{
    C_Buffer written;
    for (const int32_t value : {1, 2, 3})
        written.WriteInt32(value);
    const std::span<const uint8_t> bytes = written.GetBytes();
    // The same steps run on a copy of the written buffer and on one made from its raw bytes, heads
    // included. A copy takes over the reading position, but from then on the two move apart:
    // reading 2 and 3 through the copy leaves the reader in front of 2.
    for (C_Buffer reader : {written, C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size()))}) {
        EXPECT_EQ(reader.ReadInt32Or(0), 1);
        C_Buffer ahead = reader;
        EXPECT_EQ(ahead.ReadInt32Or(0), 2);
        EXPECT_EQ(ahead.ReadInt32Or(0), 3);
        EXPECT_EQ(C_Buffer(ahead).ReadInt32Or(0), 0) << "nothing is left";
        EXPECT_EQ(reader.ReadInt32Or(0), 2);
    }
}

TEST(Buffer, GivesAwayLargePartsThatLastAndCanBeWritten)
{
    constexpr int32_t kNumbers = 20000;
    C_Buffer large;
    // Every number equals its index, which lets the loop at the end check content and order with a
    // single counter.
    for (int32_t i = 0; i < kNumbers; ++i)
        large.WriteInt32(i);
    C_Buffer package;
    package.WriteBlob(large);
    package.WriteInt32(-1);
    C_Buffer reader = package;
    C_Buffer part;
    ASSERT_TRUE(reader.ReadSubBuffer(part));
    EXPECT_EQ(reader.ReadInt32Or(0), -1);
    // This copy shares the part's bytes while the package and its reader are emptied and the part
    // is written. If the 7 reached it, the first number would no longer be 0 and the count would
    // stop at once.
    const C_Buffer untouched = part;
    package = reader = C_Buffer();
    part.WriteInt32(7);
    EXPECT_EQ(C_Buffer(part).ReadInt32Or(0), 7);
    C_Buffer numbers = untouched;
    int32_t count = 0;
    // The default -1 ends the loop when nothing is left, since count is never negative.
    while (numbers.ReadInt32Or(-1) == count)
        ++count;
    EXPECT_EQ(count, kNumbers) << "the part ends where it did in the package";
}

TEST(Buffer, WalksRecordsByLevel)
{
    C_Buffer buffer;
    // The records are called A, B, C and D below. Each takes 9 bytes, a head of 8 and one byte
    // that repeats its level, so a read tells on which level the reader stands.
    for (const int level : {0, 1, 1, 0}) {
        buffer.WriteInt8(level);
        buffer.SetLevel(level);
        buffer.EndRecord();
    }
    const auto readAt = [](C_Buffer& reader) { return reader.ReadInt8Or(-1); };

    C_Buffer reader = buffer; // stands on A
    EXPECT_TRUE(reader.NextRecord());
    // B starts at offset 9, right behind A.
    C_Buffer atB = C_Buffer::FromBytes(buffer.GetData() + 9, buffer.GetDataLength() - 9);
    C_Buffer deep = atB;
    // The level of the reader decides how far a step goes. At level 1 the first two calls pass B
    // and C, and the third stays in front of D, so the next read gives D's 0. The same bytes at
    // level 0 treat B and C as deeper and skip them together with D.
    deep.SetLevel(1);
    EXPECT_TRUE(deep.NextRecord());
    EXPECT_TRUE(deep.NextRecord());
    EXPECT_FALSE(deep.NextRecord()) << "D is nearer to the root";
    EXPECT_EQ(readAt(deep), 0);
    EXPECT_FALSE(atB.NextRecord()) << "over B and C, past D, which is the last";

    // A length of 4 is smaller than the head of 8 that contains it, so it cannot lead to a next
    // record.
    const uint8_t standing[] = {4, 0, 0, 0, 0, 0, 0, 0, 9, 9};
    C_Buffer broken = C_Buffer::FromBytes(standing, sizeof standing);
    EXPECT_FALSE(broken.NextRecord());
    const int32_t before = broken.GetDataLength();
    broken.WriteInt32(7); // an answer that is written behind a broken record begins a new one
    // The new record has a head of 8 bytes and a value of 4.
    EXPECT_EQ(broken.GetDataLength(), before + 12);
    // Here the head claims 20 bytes where only 10 exist. After the failed step the two bytes
    // behind the head are given up as well, so the read falls back to its default.
    const uint8_t tooLong[] = {20, 0, 0, 0, 0, 0, 0, 0, 9, 9};
    C_Buffer cut = C_Buffer::FromBytes(tooLong, sizeof tooLong);
    EXPECT_FALSE(cut.NextRecord());
    EXPECT_EQ(readAt(cut), -1) << "what was to be skipped is not read";
    EXPECT_EQ(C_Buffer().GetDataLength(), 0) << "short contents stay out of other buffers";
}

TEST(ArchivedValues, NestOneLevelDeeper)
{
    C_Buffer buffer;
    buffer.WriteInt32(1);
    C_Date date = C_Date::FromYmd(2024, 2, 1);
    date.WriteNested(buffer);
    buffer.WriteInt32(2);
    // The nested date joins the open record and raises its level to 1; the 2 that follows starts a
    // new record at level 0. In the date, E807 is the year 2024 and 2000 is day 32, as February 1
    // comes after the 31 days of January.
    EXPECT_EQ(Hex(buffer), "10000000 01000000 01000000 E8072000 0C000000 00000000 02000000");

    C_Date read = C_Date::Empty();
    C_Buffer reader = buffer;
    EXPECT_EQ(reader.ReadInt32Or(0), 1);
    // The nested read has to leave the reader where the next record can be taken up, or the 2
    // below would be lost.
    read.ReadNested(reader);
    EXPECT_EQ(read, date);
    EXPECT_EQ(reader.ReadInt32Or(0), 2);

    C_Buffer couple;
    T_CoupleAO<int, int>(3, 4).Write(couple);
    EXPECT_EQ(Hex(couple), "10000000 00000000 03000000 04000000");
}

TEST(DifferenceArrays, SendOnlyWhatChanged)
{
    C_IntDifferenceArray array;
    for (int i = 0; i < 3; ++i)
        array.SetAt(i, i + 1);
    C_Buffer first;
    array.Write(first);
    // A write also notes that the values were sent. The second one therefore has nothing to tell
    // and shrinks to a head and two zero bytes.
    C_Buffer unchanged;
    array.Write(unchanged);
    EXPECT_EQ(Hex(unchanged), "0A000000 00000000 0000");

    array.SetAt(1, 9);
    array.SetAt(2, 3); // the value that is there already
    C_Buffer second;
    array.Write(second);
    // Of three entries only the 9 travels: after the head come 14 bytes, among them the count 3
    // and this single value.
    EXPECT_EQ(Hex(second), "16000000 00000000 01000300 00000000 00400900 0000");

    C_IntDifferenceArray copy;
    C_Buffer reader = first;
    copy.Read(reader);
    // A difference makes sense only on top of the state before it, so the records must be read in
    // the order of writing: 1, 2, 3 first, then the 9 for the middle one, which gives 193.
    reader = C_Buffer(second);
    copy.Read(reader);
    EXPECT_EQ(copy.GetCount(), 3);
    EXPECT_EQ(copy[0] * 100 + copy[1] * 10 + copy[2], 193);
    C_Buffer after;
    copy.Write(after);
    // Values that were read count as known to the other side and are not sent back.
    EXPECT_EQ(Hex(after), Hex(unchanged));

    C_IntDifferenceArray sparse;
    sparse.SetAt(5, 0);
    EXPECT_EQ(sparse.GetCount(), 0) << "the default value is no change";
    sparse.SetAt(5, 1);
    EXPECT_EQ(sparse.GetCount(), 6);

    C_Buffer liar;
    // The record promises 2147483632 entries and contains no value. The array, which held three
    // entries, ends up empty.
    liar.WriteBoolByte(true);
    liar.WriteInt32(0x7FFFFFF0);
    liar.WriteInt32(-1);
    C_Buffer start = liar;
    copy.Read(start);
    EXPECT_EQ(copy.GetCount(), 0);
}

// New columns are sent as one long run. If the record ends too early, the values up to its end are taken.
TEST(DifferenceArrays, TakeLongRunsAsFarAsTheyGo)
{
    constexpr int32_t kCount = 100, kThere = 70;
    C_IntDifferenceArray array;
    C_Buffer whole, broken;
    for (int32_t i = 0; i < kCount; ++i)
        array.SetAt(i, i + 1);
    array.Write(whole);
    const std::span<const uint8_t> bytes = whole.GetBytes().subspan(8); // without the head of the buffer
    // WriteBytes gives the bytes a new head, so the old one was cut off. Leaving out 30 values of
    // 4 bytes drops the last 120 bytes.
    broken.WriteBytes(bytes.data(), static_cast<int32_t>(bytes.size() - (kCount - kThere) * sizeof(int32_t)));
    for (const auto& [record, there] : {std::pair{&whole, kCount}, std::pair{&broken, kThere}}) {
        C_Buffer reader = *record;
        C_IntDifferenceArray copy;
        copy.Read(reader);
        // The count comes from the record, not from the values found: entries 70 to 99 exist and
        // hold 0.
        ASSERT_EQ(copy.GetCount(), kCount);
        for (int32_t i = 0; i < kCount; ++i)
            EXPECT_EQ(copy[i], i < there ? i + 1 : 0) << there;
    }
}

TEST(DifferenceArrays, CarryTextsInABufferOfTheirOwn)
{
    C_DifferenceMultiStringArray texts;
    C_Buffer unchanged;
    texts.Write(unchanged);
    // The last 10 bytes are a complete buffer with its own head, the same bytes as an unchanged
    // C_IntDifferenceArray, and the 0A before them is its size.
    EXPECT_EQ(Hex(unchanged), "1A000000 00000000 00000000 0A000000 0A000000 00000000 0000");

    texts.SetAt(0, "a");
    // Index 1 is skipped on purpose and must arrive as an empty text between a narrow and a wide
    // one.
    texts.SetAt(2, u"\u0100");
    C_Buffer buffer;
    texts.Write(buffer);
    C_DifferenceMultiStringArray copy;
    C_Buffer reader = buffer;
    copy.Read(reader);
    ASSERT_EQ(copy.GetCount(), 3);
    EXPECT_EQ(copy[0].GetA(), "a");
    EXPECT_TRUE(copy[1].IsEmpty());
    EXPECT_EQ(copy[2].GetU(), u"\u0100");
}

TEST(ArchivedValues, TravelThereAndBack)
{
    C_FLib__StyleSheet sheet;
    C_Buffer buffer;
    sheet.Write(buffer);
    EXPECT_EQ(Hex(buffer), "12000000 00000000 00000000 0000FFFF FFFF");
    // Writing copies value into sent, which is how a later write can tell what the other side
    // already has.
    sheet.valueA.value = sheet.valueB.value = 5;
    sheet.Write(buffer);
    EXPECT_TRUE(sheet.valueA.sent == 5 && sheet.valueB.sent == 5) << "both sides have them now";

    C_LaenderCache_Eintrag country = C_LaenderCache_Eintrag::GetBuiltin();
    C_Buffer countryBuffer;
    country.WriteNested(countryBuffer);
    countryBuffer.WriteInt32(77);
    C_LaenderCache_Eintrag copy;
    // Reading starts from a copy, so the buffer just written is replaced by a copy of itself. It
    // must stay the same object, because the 77 behind the country is read from it afterwards.
    copy.ReadNested(countryBuffer = C_Buffer(countryBuffer));
    EXPECT_EQ(copy.GetId(), 4711);
    // Months count from 0 for January, and weekdays from 0 for Sunday.
    EXPECT_EQ(copy.shortMonths[9].GetU(), u"Oct");
    EXPECT_EQ(copy.longWeekdays[1].GetU(), u"Monday");
    EXPECT_EQ(copy.negativeSign.text, "-");
    EXPECT_EQ(countryBuffer.ReadInt32Or(0), 77);

    struct Signature : C_FLib__GrafikSignature
    {
        std::unique_ptr<C_ArchivObject> CreateRepresentation() const override { return std::make_unique<C_Rect>(); }
    } signature;
    C_Buffer graphic;
    // The values have to be written in the order in which Read takes them. The blob comes last and
    // lands in rawData.
    graphic.WriteInt32(8);
    graphic.WriteStringA("logo");
    graphic.WriteInt32(3);
    graphic.WriteBoolByte(true);
    graphic.WriteBlobA("GIF");
    graphic = C_Buffer(graphic);
    signature.Read(graphic);
    EXPECT_EQ(signature.dataKind, C_FLib__GrafikSignature::kRawBytes);
    EXPECT_EQ(signature.rawData, "GIF");

    EXPECT_EQ(FormatKeyName(kKeyShift | kKeyCtrl | 112, 0), u"<SHIFT><CTRL>[F1]");
    EXPECT_EQ(FormatKeyName(kKeyCtrl | kKeyAny, 0), u"[ANYKEY]");
    EXPECT_EQ(FormatKeyName(65, u'A'), u"[A]");
    // Function keys run from 112 to 135, with the number being the code less 111: 135 gives F24.
    // The codes 111 and 136 lie just outside and show that an unknown key yields empty brackets.
    const std::pair<uint32_t, const char16_t*> keys[] = {
        {kKeyAlt | 13, u"<ALT>[RETURN]"}, {135, u"[F24]"}, {136, u"[]"}, {111, u"[]"}, {kKeyAnyCharacter, u"[ANYCHAR]"},
        {kKeyMenuDelete, u"[MENUDELETE]"}};
    for (const auto& [key, name] : keys)
        EXPECT_EQ(FormatKeyName(key, 0), name);

    C_FLib__FormSize size;
    size.contentRect.Set({1, 2, 3, 4});
    size.positionIsContent = true;
    C_Buffer sizes;
    size.Write(sizes);
    C_FLib__FormSize received;
    received.Read(sizes = C_Buffer(sizes));
    EXPECT_TRUE(received.positionIsContent && received.sizeIsContent);
    // Reading stores the value without marking it as changed, so it is not taken for news to send
    // back.
    EXPECT_TRUE(received.contentRect.value == size.contentRect.value && !received.contentRect.changed);
    EXPECT_TRUE(received.windowRect.sent == size.windowRect.value);
    EXPECT_EQ(C_FLib__GrafikID(0).GetId(), C_FLib__GrafikID::GetDefault().GetId());
}

} // namespace
} // namespace client
