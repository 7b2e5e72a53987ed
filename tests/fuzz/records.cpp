// links: base
// Any bytes as records: the first ones choose what is read, the rest is the package. Values that were read must be
// usable, and must not change when they are written and read again.
#include "base/records/archived_values.h"
#include "base/records/buffer.h"
#include "base/values/country_entry.h"
#include "base/values/date.h"
#include "base/values/display_format.h"
#include "base/values/font_description.h"

#include <cstdlib>

namespace client {
namespace {

// When the base class asks for a representation object, it gets a C_DateTime, a type that ReadDate
// below also reads by itself.
struct Signature : C_FLib__GrafikSignature
{
    std::unique_ptr<C_ArchivObject> CreateRepresentation() const override { return std::make_unique<C_DateTime>(); }
};

// The input is not compared with what is written. The value is written, read back into the same
// object and written again, and the two written forms must be equal byte for byte. The read also
// moves the caller's buffer on, so the next step continues behind this value.
template <class Value> void ReadValue(C_Buffer& buffer, Value& value)
{
    value.ReadNested(buffer);
    C_Buffer first;
    value.Write(first);
    // Reading works on a copy, so that first still holds what was written when it is compared
    // below.
    C_Buffer reader = first;
    value.Read(reader);
    C_Buffer second;
    value.Write(second);
    if (!std::ranges::equal(first.GetBytes(), second.GetBytes()))
        std::abort();
}

template <class Value> void Travel(C_Buffer& buffer)
{
    Value value;
    ReadValue(buffer, value);
}

// An array that was just read must have no changes that wait to be written.
template <class Array> void ReadArray(C_Buffer& buffer)
{
    Array array;
    array.ReadNested(buffer);
    // The second read meets an array that already holds elements, which a single read would not
    // try.
    array.ReadNested(buffer);
    if (array.IsChanged())
        std::abort();
    // Copies the first element over the last, so that Write meets an array that was changed after
    // reading. GetAt(0) needs at least one element.
    if (array.GetCount() > 0)
        array.SetAt(array.GetCount() - 1, array.GetAt(0));
    C_Buffer changes;
    array.Write(changes);
}

void ReadDate(C_Buffer& buffer)
{
    C_DateTime date;
    ReadValue(buffer, date);
    C_MultiString pattern;
    buffer.ReadMultiString(pattern);
    // The pattern comes from the input too. It may leave out parts of the date, so the date parsed
    // back is only used further and not compared.
    const C_MultiString text = date.Format(&C_LaenderCache_Eintrag::GetBuiltin(), pattern);
    ParseDateText(pattern, text, date);
    date.AddDays(buffer.ReadInt32Or(1));
    date.AddMonths(buffer.ReadInt32Or(1));
    date.AddMilliseconds(buffer.ReadInt32Or(1));
    date.SetJulianDay(date.GetJulianDay());
    date.GetWeekNumber(1);
    // Only a valid date has to survive the way through a double; the additions above may have left
    // an invalid one.
    if (date.IsValid() && !(C_DateTime::FromDouble(date.ToDouble(false)).ToPacked() == date.ToPacked()))
        std::abort();
    double number = 0;
    buffer.ReadDouble(number);
    C_DateTime::FromDouble(number).FormatTime();
}

void ReadFormat(C_Buffer& buffer)
{
    C_Format format;
    ReadValue(buffer, format);
    double number = 0.5;
    buffer.ReadDouble(number);
    // The first round uses the format as it was read. Set then replaces it by a name from the
    // input, and the second round works with that.
    for (int i = 0; i < 2; ++i) {
        C_MultiString text;
        format.FormatValue(number, text);
        format.ParseNumberText(text.GetU());
        format.BuildNumberMask();
        format.IsValidText(text);
        C_MultiString name;
        buffer.ReadMultiString(name);
        format.Set(name.GetU(), "EUR", &C_LaenderCache_Eintrag::GetBuiltin());
    }
}

void ReadFont(C_Buffer& buffer)
{
    C_FontDescription font;
    ReadValue(buffer, font);
    C_MultiString text;
    buffer.ReadMultiString(text);
    ParseFontDescription(font.face, text, font.size, font.style, font.rendering);
    FormatFontDescription(font.face, font.size, font.style);
}

// The reader is a template argument, so each instance has the plain signature that the table
// needs. Its result is ignored, because arbitrary bytes may well fail to be read.
template <class Value, bool (C_Buffer::*read)(Value&)> void Read(C_Buffer& buffer)
{
    Value value{};
    (buffer.*read)(value);
}

// The part takes the place of the whole buffer: later steps read inside it, and what followed it
// is gone.
void ReadPart(C_Buffer& buffer)
{
    C_Buffer part;
    if (buffer.ReadSubBuffer(part))
        buffer = part;
}

void ReadDatesInAList(C_Buffer& buffer)
{
    C_Date date;
    buffer.ReadList(4, [&] { date.ReadNested(buffer); });
}

// The position in this table is what a selecting byte means. Moving an entry gives stored inputs
// another meaning.
constexpr void (*kReaders[])(C_Buffer&) = {
    Travel<C_Rect>,
    Travel<C_FLib__FormSize>,
    Travel<C_FLib__FontCacheEntry>,
    Travel<C_FLib__StyleSheet>,
    Travel<C_LaenderCache_Eintrag>,
    Travel<T_CoupleAO<int, int>>,
    Travel<Signature>,
    ReadDate,
    ReadFormat,
    ReadFont,
    ReadArray<C_IntDifferenceArray>,
    ReadArray<C_LongDifferenceArrayDME>,
    ReadArray<C_DoubleDifferenceArray>,
    ReadArray<C_UShortDifferenceArray>,
    ReadArray<C_UCharDifferenceArray>,
    ReadArray<C_GrafikIDDifferenceArray>,
    ReadArray<C_DifferenceMultiStringArray>,
    Read<C_StringA, &C_Buffer::ReadStringA>,
    Read<C_StringU, &C_Buffer::ReadStringU>,
    Read<C_StringListA, &C_Buffer::ReadStringArrayA>,
    Read<C_StringList, &C_Buffer::ReadStringArrayU>,
    Read<C_StringA, &C_Buffer::ReadBlobA>,
    Read<C_MultiString, &C_Buffer::ReadMultiString>,
    Read<C_StringA, &C_Buffer::ReadMultiStringA>,
    ReadPart,
    ReadDatesInAList,
    [](C_Buffer& buffer) { buffer.SkipMultiString(); },
    [](C_Buffer& buffer) { buffer.NextRecord(); },
    [](C_Buffer& buffer) { buffer.SetLevel(buffer.GetLevel() + 1); },
    [](C_Buffer& buffer) { buffer.SetLevel(buffer.GetLevel() - 1); },
    [](C_Buffer& buffer) {
        C_StringU text;
        buffer.ReadMultiStringU(text, true);
    },
    [](C_Buffer& buffer) { // an answer that is written after what was read
        buffer.WriteInt32(1);
        buffer.EndRecord();
    },
};
// The table size must match the modulo in LLVMFuzzerTestOneInput. As 256 is a multiple of 32,
// eight byte values lead to each reader.
static_assert(std::size(kReaders) == 32);

} // namespace
} // namespace client

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size)
{
    using namespace client;
    constexpr size_t kSteps = 8;
    // Without this check size - kSteps would wrap around to a huge length.
    if (size < kSteps)
        return 0;
    C_Buffer buffer = C_Buffer::FromBytes(data + kSteps, static_cast<int32_t>(size - kSteps));
    // The top bit does not disturb the choice of a reader: 0x87 switches the emulation on, and
    // 0x87 % 32 is 7, which is ReadDate.
    g_Html5Emulation = data[0] & 0x80;
    for (size_t i = 0; i < kSteps; ++i)
        kReaders[data[i] % 32](buffer);
    return 0;
}
