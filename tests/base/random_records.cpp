// Records with values of all types are written and read again, also when bytes are missing or wrong.
#include "tests/base/hex.h"
#include "tests/base/random_texts.h"

#include "base/records/archived_values.h"
#include "base/records/client_event_records.h"
#include "base/records/received_texts.h"
#include "base/records/write_buffer.h"
#include "base/values/country_entry.h"
#include "base/values/date.h"
#include "base/values/font_description.h"

#include <gtest/gtest.h>

#include <memory>
#include <vector>

namespace client::random_records {
namespace {

// --- Plain values ---

struct S_Type
{
    // Draws a value and appends it to the buffer. The lambdas in kTypes capture nothing, which
    // lets them become plain function pointers.
    void (*write)(Dice& dice, C_Buffer& buffer);
    // Reads a value of the same kind and returns it as text. It must cope with bytes that were not
    // written for it, since a damaged record brings the reading out of step.
    std::string (*read)(C_Buffer& buffer);
};

// The target keeps its old value when nothing can be read.
template <class Value> std::string Read(C_Buffer& buffer, bool (C_Buffer::*read)(Value&), Value value = Value(9))
{
    // The value starts as 9 or as the text given by the caller, so the story shows whether a
    // failed read has touched it.
    const bool isRead = (buffer.*read)(value);
    return ShownAll(isRead, value);
}

// The list has up to three texts and may be empty.
C_StringListA ListA(Dice& dice)
{
    C_StringListA list;
    for (int count = dice.UpTo(4); count > 0; --count)
        list.Add(AnyTextA(dice, 2));
    return list;
}

C_StringList ListU(Dice& dice)
{
    C_StringList list;
    for (int count = dice.UpTo(4); count > 0; --count)
        list.Add(AnyTextU(dice, 2));
    return list;
}

// Each entry pairs a way of writing with a way of reading. Several write alike but read through
// another method, for instance as signed and as unsigned. Some numbers are larger than the field:
// WriteInt16 gets up to 69999. TransferRecords picks entries by their index, so a new or moved
// entry changes the outcomes.
constexpr S_Type kTypes[] = {
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteInt8(dice.UpTo(256)); },
     [](C_Buffer& buffer) { return std::to_string(buffer.ReadInt8Or(3)); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteInt8(dice.UpTo(256)); },
     [](C_Buffer& buffer) { return Read<uint8_t>(buffer, &C_Buffer::ReadUInt8); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteInt16(dice.UpTo(70000)); },
     [](C_Buffer& buffer) { return std::to_string(buffer.ReadInt16Or(3)); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteInt16(dice.UpTo(70000)); },
     [](C_Buffer& buffer) { return std::to_string(buffer.ReadUInt16Or(4)); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteBoolByte(dice.OneIn(2)); },
     [](C_Buffer& buffer) { return std::to_string(buffer.ReadBoolOr(true)); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteInt32(static_cast<int32_t>(dice.NextSeed())); },
     [](C_Buffer& buffer) { return std::to_string(buffer.ReadInt32Or(5)); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteInt32(static_cast<int32_t>(dice.NextSeed())); },
     [](C_Buffer& buffer) { return Read<intptr_t>(buffer, &C_Buffer::ReadPointer); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteInt64(int64_t{dice.UpTo(999)} << 35); },
     [](C_Buffer& buffer) { return Read<int64_t>(buffer, &C_Buffer::ReadInt64); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteDouble(dice.UpTo(999) / 8.0); },
     [](C_Buffer& buffer) { return Read<double>(buffer, &C_Buffer::ReadDouble); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteStringA(AnyTextA(dice, 3)); },
     [](C_Buffer& buffer) { return Read<C_StringA>(buffer, &C_Buffer::ReadStringA, "old"); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteStringU(AnyTextU(dice, 3)); },
     [](C_Buffer& buffer) { return Read<C_StringU>(buffer, &C_Buffer::ReadStringU_NoCache, u"old"); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteStringArrayA(ListA(dice)); },
     [](C_Buffer& buffer) {
         C_StringListA list;
         // The old entry shows whether reading replaces the list, adds to it or leaves it alone.
         list.Add("old");
         const bool isRead = buffer.ReadStringArrayA(list);
         return ShownAll(isRead, list.GetCount(), list.JoinA("|"));
     }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteStringArrayU(ListU(dice)); },
     [](C_Buffer& buffer) {
         C_StringList list;
         list.Add(u"old");
         const bool isRead = buffer.ReadStringArrayU(list);
         return ShownAll(isRead, list.GetCount(), list.JoinU(u"|"));
     }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteBlobA(AnyTextA(dice, 4)); },
     [](C_Buffer& buffer) { return Read<C_StringA>(buffer, &C_Buffer::ReadBlobA, "old"); }},
    {[](Dice& dice, C_Buffer& buffer) {
         C_Buffer inner;
         for (int count = dice.UpTo(3); count > 0; --count)
             inner.WriteInt32(count);
         buffer.WriteBlob(inner);
     },
     [](C_Buffer& buffer) {
         C_Buffer inner;
         const bool isRead = buffer.ReadSubBuffer(inner);
         return ShownAll(isRead, Hex(inner));
     }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteMultiString(AnyText(dice, 3)); },
     [](C_Buffer& buffer) { return Read<C_MultiString>(buffer, &C_Buffer::ReadMultiString, "old"); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteMultiString(AnyText(dice, 3)); },
     [](C_Buffer& buffer) { return Read<C_StringA>(buffer, &C_Buffer::ReadMultiStringA, "old"); }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteStringAutoU(AnyTextU(dice, 3), true); },
     [](C_Buffer& buffer) {
         C_StringU text(u"old");
         const bool isRead = buffer.ReadMultiStringU(text);
         return ShownAll(isRead, text);
     }},
    {[](Dice& dice, C_Buffer& buffer) {
         // Both texts begin with a byte order mark: EF BB BF is that of UTF-8, and U+FFFE is the
         // mark with its two bytes swapped. An umlaut and U+0100 show how the characters behind it
         // are understood.
         const C_StringA marked("\xEF\xBB\xBF\xC3\xA4");
         dice.OneIn(2) ? buffer.WriteStringKindA(marked) : buffer.WriteStringAutoU(u"\uFFFEa\u0100", false);
     },
     [](C_Buffer& buffer) {
         C_StringU text(u"old");
         const bool isRead = buffer.ReadMultiStringU(text, true);
         return ShownAll(isRead, text);
     }},
    {[](Dice& dice, C_Buffer& buffer) { buffer.WriteMultiString(AnyText(dice, 3)); },
     [](C_Buffer& buffer) { return std::to_string(buffer.SkipMultiString()); }},
    {[](Dice& dice, C_Buffer& buffer) {
         buffer.WriteRect({1, dice.UpTo(9), 3, 4});
     },
     [](C_Buffer& buffer) {
         S_Rect4 rect{7, 7, 7, 7};
         const bool isRead = buffer.ReadRect(rect);
         return ShownAll(isRead, rect.left, rect.top, rect.right, rect.bottom);
     }},
    {[](Dice& dice, C_Buffer& buffer) {
         const int count = dice.UpTo(4);
         // One time in four the count is 1000 too high. ReadList then has to deal with a list that
         // promises more entries than there are bytes.
         buffer.WriteInt32(count + (dice.OneIn(4) ? 1000 : 0));
         for (int i = 0; i < count; ++i)
             buffer.WriteInt16(i);
     },
     [](C_Buffer& buffer) {
         std::string read;
         // An entry that cannot be read appears as -1, so the story shows how often the function
         // was called and where the bytes ended.
         const int32_t count = buffer.ReadList(2, [&] { read += std::to_string(buffer.ReadInt16Or(-1)) + ','; });
         return ShownAll(count, read);
     }},
};

// What a server sends may be cut, or have a wrong byte.
C_Buffer Spoil(Dice& dice, const C_Buffer& written)
{
    // The bytes are copied first, so the written buffer stays whole and can be shown beside the
    // damaged one.
    std::string bytes(reinterpret_cast<const char*>(written.GetData()), written.GetBytes().size());
    // The place may be the end itself; cutting there removes nothing, and the test below keeps a
    // write from going behind the last byte.
    const int place = dice.UpTo(bytes.size() + 1);
    // About a third of the records are cut, up to a third get one other byte, and the rest arrive
    // as they were written. Zero is drawn more often than other bytes.
    if (dice.OneIn(3))
        bytes.resize(static_cast<size_t>(place));
    else if (dice.OneIn(2) && static_cast<size_t>(place) < bytes.size())
        bytes[static_cast<size_t>(place)] = static_cast<char>(dice.OneIn(2) ? 0 : dice.UpTo(256));
    return C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size()));
}

// Writes a row of values and record ends, damages the bytes and reads them in the same order.
// Reading goes on after a failure, to show how the buffer behaves when it is asked for more.
std::string TransferRecords(Dice& dice)
{
    C_Buffer written;
    // The list remembers what was written, since the bytes alone do not tell which method has to
    // read them.
    std::vector<int> types; // -1: the record ends
    for (int count = dice.UpTo(12); count > 0; --count) {
        types.push_back(dice.OneIn(4) ? -1 : dice.UpTo(std::size(kTypes)));
        if (types.back() >= 0) {
            kTypes[types.back()].write(dice, written);
            continue;
        }
        written.SetLevel(dice.UpTo(3));
        written.EndRecord();
    }
    C_Buffer received = Spoil(dice, written);
    // Spoil hands over bare bytes, so the level of the writing side does not come along. It is
    // drawn anew here and may differ from the one written.
    received.SetLevel(dice.UpTo(2));
    std::string story = Hex(written);
    for (const int type : types) {
        story += type < 0 ? " next " + std::to_string(received.NextRecord()) : " " + kTypes[type].read(received);
        // Position and remaining bytes are told after each step, so a read that takes too much or
        // too little shows up at once and not only in the next value.
        story += ShownAll("", received.IsRecordUsedUp(), received.GetPosition(), received.GetBytesLeft());
    }
    return story;
}

// Copies share their bytes until one of them changes.
std::string ChangeCopies(Dice& dice)
{
    C_Buffer first;
    if (dice.OneIn(2))
        first.ResetWithStartByte();
    for (int count = dice.UpTo(5); count > 0; --count)
        first.WriteInt32(count);
    C_Buffer second = first;
    // Sharing is asked before and after the change. Only the pair of answers shows whether the
    // change has parted the two buffers.
    const bool wasShared = second.SharesBytesWith(first);
    // Original and copy are each changed in turn, because neither may alter the bytes that the
    // other one sees.
    C_Buffer& changed = dice.OneIn(2) ? first : second;
    switch (dice.UpTo(5)) {
    case 0: changed.WriteInt16(7); break;
    case 1: changed.SetStartByte(9); break;
    case 2: changed.EndRecord(); break;
    case 3: changed.Reset(); break;
    // Reading writes no bytes and only moves on in the buffer. It is among the changes to show
    // whether sharing outlasts it and whether the position belongs to one buffer alone.
    default: changed.ReadInt32Or(0); break;
    }
    // This copy is made after the change, so its position tells what a copy takes over from a
    // buffer that is already in use.
    const C_Buffer third = changed;
    return ShownAll(wasShared, second.SharesBytesWith(first), Hex(first), Hex(second), Hex(third), first.GetPosition(),
                    second.GetPosition(), third.GetPosition());
}

std::string UseWriter(Dice& dice)
{
    C_Buffer buffer;
    // The writer puts its output into the buffer given here, which is therefore the one shown at
    // the end.
    C_WriteBuffer writer(buffer);
    C_IntList values;
    C_MultiStringList texts;
    for (int count = dice.UpTo(4); count > 0; --count) {
        values.AppendInt32(dice.UpTo(1000));
        texts.Add(AnyText(dice, 2));
    }
    writer.WriteCountedArray(values);
    writer.WriteMultiStringArray(texts);
    writer.WritePairArray(ListA(dice));
    // The count is at most 3, the length of the text; a larger one would read behind it.
    writer.WriteUtf16Chars(u"abc", dice.UpTo(4));
    // The level is raised through the pointer before the record ends, so that EndRecord already
    // meets the new value.
    ++*writer.GetLevelPtr();
    writer.EndRecord();
    return Hex(buffer);
}

// --- Values that write themselves ---

// The value is written, read into another one, also from spoilt bytes, and written by that one.
template <class Value> std::string Transfer(Dice& dice, Value& value, Value& other)
{
    C_Buffer written, again;
    const bool isWritten = value.WriteNested(written);
    // The mark stands directly behind the value. If the value was read with exactly its own bytes,
    // next is 30583, which is 0x7777; other numbers mean that reading stopped elsewhere or that
    // the bytes were damaged.
    written.WriteInt16(0x7777);
    written.EndRecord();
    C_Buffer received = Spoil(dice, written);
    const bool isRead = other.ReadNested(received);
    const int16_t next = received.ReadInt16Or(-1);
    // The other value is written also after a failed read. Its bytes show what was taken over
    // before the failure.
    other.WriteNested(again);
    return ShownAll(Hex(written), isWritten, isRead, next, Hex(again));
}

template <class Array, class Value> std::string SendChanges(Dice& dice, Value (*any)(Dice&))
{
    // Both arrays live through the three rounds. Later rounds therefore send changes to something
    // that the receiver already knows, or has missed if the bytes of a round were damaged.
    Array sender, receiver;
    std::string story;
    // The large size makes arrays with many entries between those that change; the small one makes
    // changes fall on the same entries again.
    const int size = dice.OneIn(3) ? 140 : 6;
    for (int round = 0; round < 3; ++round) {
        // The first index may be -1, so SetAt is also tried with an index that no array has.
        const int first = dice.Between(-1, size);
        // One time in three the entries up to the size are filled, otherwise at most two are set.
        // The end is drawn once, before the loop runs.
        for (int i = first, end = dice.OneIn(3) ? size : first + dice.UpTo(3); i < end; ++i)
            sender.SetAt(i, any(dice));
        // Not each of these arrays can set its count. For those without SetCount this step is left
        // out at compile time, and so is its throw of the dice.
        if constexpr (requires { sender.SetCount(0); })
            if (dice.OneIn(4))
                sender.SetCount(dice.UpTo(size));
        // This is the state before Transfer writes the sender.
        const bool isChanged = sender.IsChanged();
        story += ShownAll(" ", isChanged, sender.GetCount(), Transfer(dice, sender, receiver), receiver.IsChanged());
    }
    return story;
}

std::string SendArrays(Dice& dice)
{
    const auto number = [](Dice& dice) { return dice.UpTo(1000); };
    // UpTo(8) gives 0 to 7, so default is the eighth case, the array of texts, and not a way out
    // for wrong numbers.
    switch (dice.UpTo(8)) {
    case 0: return SendChanges<C_IntDifferenceArray, int32_t>(dice, number);
    case 1: return SendChanges<C_LongDifferenceArrayDME, int32_t>(dice, number);
    case 2: return SendChanges<C_DoubleDifferenceArray, double>(dice, [](Dice& dice) { return dice.UpTo(100) / 4.0; });
    case 3:
        return SendChanges<C_UShortDifferenceArray, uint16_t>(
            dice, [](Dice& dice) { return static_cast<uint16_t>(dice.UpTo(65536)); });
    case 4:
        return SendChanges<C_UCharDifferenceArray, uint8_t>(
            dice, [](Dice& dice) { return static_cast<uint8_t>(dice.UpTo(256)); });
    case 5:
        return SendChanges<C_GrafikIDDifferenceArray, C_FLib__GrafikID>(
            dice, [](Dice& dice) { return C_FLib__GrafikID(dice.Between(-1, 5)); });
    case 6: {
        // Both sides are made with the same argument, since the receiver has to read the form that
        // the sender writes. Entries are set from the highest index down, and index 0 is left out.
        C_GrafikIDDifferenceArray sender(true), receiver(true);
        for (int i = dice.UpTo(5); i > 0; --i)
            sender.SetAt(i, C_FLib__GrafikID(dice.Between(-1, 300)));
        return Transfer(dice, sender, receiver);
    }
    default:
        return SendChanges<C_DifferenceMultiStringArray, C_MultiString>(dice,
                                                                        [](Dice& dice) { return AnyText(dice, 2); });
    }
}

S_Rect4 AnyRect(Dice& dice)
{
    // The left side can be -1, so that a negative number is sent as well.
    return {dice.Between(-1, 3), dice.UpTo(4), dice.UpTo(900), dice.UpTo(600)};
}

std::string SendStyleSheets(Dice& dice)
{
    C_FLib__StyleSheet sheet, other;
    for (int count = dice.UpTo(4); count > 0; --count) {
        sheet.graphicsA.SetAt(count, C_FLib__GrafikID(dice.UpTo(90)));
        // The index here is drawn apart from the loop, so an entry may be set twice while others
        // stay unset.
        sheet.graphicsB.SetAt(dice.UpTo(5), C_FLib__GrafikID(7));
        sheet.values.SetAt(count, dice.UpTo(9));
    }
    sheet.valueA.Set(static_cast<int16_t>(dice.Between(-1, 3)));
    sheet.valueB.Set(static_cast<int16_t>(dice.Between(-1, 3)));
    // The flag is kept before the transfer and shown again after it, which tells whether writing
    // the sheet resets it.
    const bool wasChanged = sheet.valueA.changed;
    return ShownAll(wasChanged, Transfer(dice, sheet, other), sheet.valueA.changed, other.valueB.sent);
}

// The receiving value mostly starts with numbers of its own, like 5, 6, 7, 8 for the rectangle. A
// failed read can then be told from one that brought the sender's values.
std::string SendSmallValues(Dice& dice)
{
    switch (dice.UpTo(8)) {
    case 0: {
        C_Rect value(AnyRect(dice)), other(5, 6, 7, 8);
        return Transfer(dice, value, other);
    }
    case 1: {
        C_FLib__FontCacheEntry value, other;
        // The entry gets its content by reading a record made by hand, a number followed by a
        // text. The order must be that of its Read method.
        C_Buffer id;
        id.WriteInt16(dice.UpTo(500));
        id.WriteMultiString(AnyText(dice, 3));
        C_Buffer reader(id);
        value.Read(reader);
        return Transfer(dice, value, other);
    }
    case 2: {
        C_FLib__FormSize value, other;
        value.positionIsContent = dice.OneIn(2);
        value.sizeIsContent = dice.OneIn(2);
        value.contentRect.Set(AnyRect(dice));
        // In half of the runs the second rectangle is never set, so a size is also sent with only
        // one of them changed.
        if (dice.OneIn(2))
            value.windowRect.Set(AnyRect(dice));
        const std::string story = Transfer(dice, value, other);
        return ShownAll(story, value.contentRect.changed, value.windowRect.changed, value.windowRect.sent.left);
    }
    case 3: {
        T_CoupleAO<int, int> value(dice.UpTo(9), 3), other(4, 5);
        return Transfer(dice, value, other);
    }
    case 4: {
        // The second number is a day of the year. 2024 has 366 days, so 0 and the numbers from 367
        // to 399 give dates that do not exist.
        C_Date value(2024, dice.UpTo(400)), other(1, 1);
        return Transfer(dice, value, other);
    }
    case 5: {
        // Day 60 of 2024 is 29 February. The last 4 is a count of milliseconds, not of seconds.
        C_DateTime value(C_Date(2024, 60), dice.UpTo(24), 3, 4), other = C_DateTime::Zero();
        return Transfer(dice, value, other);
    }
    case 6: {
        C_FontDescription value{AnyText(dice, 2), dice.UpTo(30), 5, 1}, other("old", 7, 2, 3);
        return Transfer(dice, value, other);
    }
    default: {
        C_LaenderCache_Eintrag value(dice.UpTo(100)), other;
        // Half of the entries are filled with the built-in values, the others keep what the
        // constructor gave them. The texts below are replaced in both.
        if (dice.OneIn(2))
            value.InitBuiltinEntry();
        for (C_MultiString& text : value.textsC)
            text = AnyText(dice, 1);
        return Transfer(dice, value, other);
    }
    }
}

// Pictures come as an image value or as the bytes of a file.
class Picture : public C_FLib__GrafikSignature
{
protected:
    // Supplies the object that an image value is read into; the caller becomes its owner. A
    // rectangle stands in for the image, and its nines show up in the story if reading does not
    // replace them.
    std::unique_ptr<C_ArchivObject> CreateRepresentation() const override
    {
        return std::make_unique<C_Rect>(9, 9, 9, 9);
    }
};

std::string ReceivePictures(Dice& dice)
{
    // One picture receives both rounds, so remains of the first one, such as a representation or
    // raw data, are seen in the second.
    Picture picture;
    std::string story;
    for (int round = 0; round < 2; ++round) {
        C_Buffer written;
        written.WriteInt32(dice.UpTo(500));
        written.WriteStringA(AnyTextA(dice, 2));
        const int kind = dice.UpTo(5);
        // The kind decides what follows the flag: 1 brings a rectangle as the image value, the
        // other kinds bring bytes. The fields have to come in the order in which the picture reads
        // them.
        written.WriteInt32(kind);
        written.WriteBoolByte(!dice.OneIn(4));
        kind == 1 ? written.WriteRect({1, 2, 3, 4}) : written.WriteBlobA(AnyTextA(dice, 3));
        written.WriteInt32(16);
        written.WriteInt32(32);
        C_Buffer received = Spoil(dice, written);
        g_Html5Emulation = dice.OneIn(2);
        const bool isRead = picture.Read(received);
        // The switch is global. Left on, it would change the reading of later pictures, also in
        // other tests of the program.
        g_Html5Emulation = false;
        // The cast holds because CreateRepresentation above makes nothing but a C_Rect. Without a
        // representation the pointer is null and the story says -1.
        const auto* rect = static_cast<const C_Rect*>(picture.representation.get());
        story += ShownAll(" ", Hex(written), isRead, picture.GetId(), picture.name, picture.dataKind, picture.rawData,
                          picture.sizeA, picture.sizeB, rect ? rect->bottom : -1);
    }
    return story;
}

// --- Texts of long lists, and what is only told when it changes ---

std::string ReceiveTexts(Dice& dice)
{
    C_DifferenceMultiStringArray sender;
    // Sender and texts are kept for four rounds, so what is read has to be joined with what came
    // before and with what SetAt has changed on the receiving side meanwhile.
    C_ReceivedTexts texts;
    std::string story;
    for (int round = 0; round < 4; ++round) {
        for (int count = dice.UpTo(5); count > 0; --count) {
            // Mostly the first six entries change, which makes repeated changes likely. Now and
            // then an index up to 69 makes the list much longer at once.
            const int32_t index = dice.UpTo(dice.OneIn(4) ? 70 : 6);
            sender.SetAt(index, AnyText(dice, 2));
        }
        C_Buffer written;
        sender.Write(written);
        C_Buffer received = Spoil(dice, written);
        texts.Read(received);
        if (dice.OneIn(2)) {
            // The index may be -1 or lie behind the end of the list, which SetAt has to bear.
            const int32_t index = dice.Between(-1, 8);
            texts.SetAt(index, AnyTextU(dice, 2));
        }
        story += ShownAll(" ", texts.GetCount(), texts.GetLastRead().FindFrom(0));
        // The same range is read in each round, from -1 on, so the answers for indexes outside a
        // short list belong to the outcome.
        for (int i = -1; i < 7; ++i)
            story += ShownAll(" ", texts.GetAt(i));
    }
    return story;
}

std::string ReportChanges(Dice& dice)
{
    C_Buffer buffer;
    // These two are handed to each report and last over the rounds, so that a value can be
    // compared with the one before. The key state starts from 1, which may already be equal to the
    // first state.
    int32_t lastPlace = dice.UpTo(4), lastKeys = 1;
    S_PCE_PosSize place(dice.UpTo(9));
    for (int round = 0; round < 3; ++round) {
        // The pointers let one of the six numbers be changed at random. It may get the value it
        // already has, and then the round has no change of place to report.
        int32_t* const values[] = {&place.x, &place.y, &place.formX, &place.formY, &place.width, &place.height};
        *dice.Pick(values) = dice.UpTo(3);
        place.ReportIfChanged(lastPlace, buffer);
        S_PCE_FEKeystate(dice.UpTo(2)).ReportIfChanged(lastKeys, buffer);
    }
    return ShownAll(lastPlace, lastKeys, Hex(buffer));
}

// The names go with the stories. As in the other random tests, the order in which a function
// throws its dice belongs to its outcome.
constexpr S_RandomRow kRows[] = {
    {"records are transferred", TransferRecords},
    {"copies of buffers", ChangeCopies},
    {"written values", UseWriter},
    {"changed entries are sent", SendArrays},
    {"style sheets", SendStyleSheets},
    {"small values are sent", SendSmallValues},
    {"received pictures", ReceivePictures},
    {"received texts", ReceiveTexts},
    {"reported changes", ReportChanges},
};

TEST(RandomRecords, ComeOutAsBefore)
{
    ExpectRows("base/outcomes.txt", kRows, 400);
}

} // namespace
} // namespace client::random_records
