// Random values of components are converted, and written into arrays, records, streams and fonts. What is read from
// them is the same as in an earlier run.
#include "chance.h"

#include "platform/com/font_object.h"
#include "platform/com/records.h"
#include "platform/com/safe_array.h"
#include "platform/com/stream.h"
#include "platform/system/text.h"
#include "tests/outcomes.h"

#include <gtest/gtest.h>

#include <sstream>

namespace platform {
namespace {

// Several tests share this file, so the names that they give their outcomes must differ.
constexpr const char* kComOutcomes = "platform/com_outcomes.txt";

// Used both for the values made and for the types into which they are converted, so a type can
// also meet itself.
constexpr VARTYPE kTypes[] = {VT_EMPTY, VT_NULL,  VT_I2,   VT_I4,      VT_R4,      VT_R8,  VT_CY,   VT_DATE,
                              VT_BSTR,  VT_ERROR, VT_BOOL, VT_DECIMAL, VT_I1,      VT_UI1, VT_UI2,  VT_UI4,
                              VT_I8,    VT_UI8,   VT_INT,  VT_UINT,    VT_HRESULT, 15,     VT_LPSTR};

// Chooses a type first and then fills the member that belongs to it. Types without a case get a
// whole 64-bit number, even if they are narrower or have no content, so a conversion must look
// only at the part that its type covers.
Variant MakeValue(Chance& dice)
{
    // Many of these lie at a limit: 40000 is too large for 16 bits, 1e400 for a double, and the
    // long number is half above the largest decimal. Others look like numbers or times but are
    // none, such as "+." and "23:60".
    static constexpr const char16_t* kTexts[] = {u"",
                                                 u"12",
                                                 u" -7.25 ",
                                                 u"+1e3",
                                                 u"x",
                                                 u"True",
                                                 u"False",
                                                 u"0.0045",
                                                 u"+.",
                                                 u"-.",
                                                 u".5",
                                                 u"1e400",
                                                 u"1e-400",
                                                 u"79228162514264337593543950335.5",
                                                 u"40000",
                                                 u"-657434.5",
                                                 u"2958465.9999999",
                                                 u"1899-12-29 06:30:15",
                                                 u"2024-05-06",
                                                 u"2024-05-06 24:00",
                                                 u"2024-05-06 23:60",
                                                 u"2024-05-06 23:59:60",
                                                 u"2024-05-06 23",
                                                 u"2024-05-06 23:59:59",
                                                 u"2024-05-06 x",
                                                 u"-3.5",
                                                 u"2.5"};
    Variant value;
    value.vt = dice.Pick(kTypes);
    switch (value.vt) {
    case VT_BSTR: value.bstrVal = MakeBstr(dice.Pick(kTexts)); break;
    // Dividing by 8 gives fractions that are exact in binary: 15 becomes 1.875.
    case VT_R4: value.fltVal = static_cast<float>(dice.Number()) / 8; break;
    case VT_R8:
    case VT_DATE:
        // Dates reach from -657434, the first day of the year 100, to 2958465, the last day of
        // 9999. The numbers chosen lie just inside and outside. The last one is less than a
        // hundredth of a second before midnight, where rounding can change the day.
        value.dblVal = dice.OneIn(3) ? dice.Pick({-657435.0, -657434.99999, 2958465.9999999, 2958466.0, 45000.9999999})
                                     : static_cast<double>(dice.Number()) / 16;
        break;
    case VT_BOOL: value.boolVal = dice.OneIn(2) ? VARIANT_TRUE : VARIANT_FALSE; break;
    case VT_DECIMAL:
        // The scale reaches 29, one more than a decimal allows, so invalid ones occur too.
        value.decVal = {.scale = static_cast<BYTE>(dice.UpTo(30)),
                        .sign = dice.OneIn(2) ? BYTE{0x80} : BYTE{0},
                        .Hi32 = 0,
                        .Lo64 = 0};
        // The shift by 0 to 59 bits gives numbers of many lengths. Without it, nearly all would be
        // huge.
        value.decVal.Lo64 = dice.Word() >> dice.UpTo(60);
        break;
    default: value.llVal = dice.Number();
    }
    return value;
}

// The type of a value, and its text with all digits.
std::ostream& operator<<(std::ostream& out, const VARIANT& value)
{
    // The type comes first, so that equal texts of different types stay apart. Texts, floating
    // numbers and decimals are written directly, and do not depend on the conversions that are
    // being tested.
    out << value.vt << ':';
    if (value.vt == VT_BSTR)
        return out << Utf8FromWide(BstrView(value.bstrVal));
    // Thirteen digits are fewer than a double holds, so a difference in the last ones does not
    // count as a change.
    if (value.vt == VT_R8 || value.vt == VT_DATE)
        return out << Format("%.13g", value.dblVal);
    if (value.vt == VT_R4)
        return out << Format("%.6g", static_cast<double>(value.fltVal));
    // The parts are told rather than the number, so 1.0 and 1.00 differ: 10 with scale 1, and 100
    // with scale 2.
    if (value.vt == VT_DECIMAL)
        return out << int{value.decVal.scale} << ' ' << int{value.decVal.sign} << ' ' << value.decVal.Hi32 << ' '
                   << value.decVal.Lo64;
    if (value.vt & VT_ARRAY)
        return out << "array";
    Variant text;
    // The other types do go through a conversion. If it fails, its result is told with no text,
    // which keeps failures comparable too.
    const HRESULT result = VariantChangeType(&text, &value, VARIANT_ALPHABOOL, VT_BSTR);
    return out << result << ' ' << Utf8FromWide(BstrView(result == S_OK ? text.bstrVal : nullptr));
}

TEST(RandomComValues, AreConverted)
{
    // Each test has a seed of its own, so more choices in one do not shift the values of the
    // others.
    Chance dice(1);
    std::ostringstream story;
    for (int i = 0; i < 4000; ++i) {
        const Variant value = MakeValue(dice);
        const VARTYPE type = dice.Pick(kTypes);
        Variant changed;
        story << value << " = " << VariantChangeType(&changed, &value, static_cast<WORD>(dice.UpTo(4)), type) << ' '
              << changed;
        // The same by reference.
        Variant place = value, copy;
        // A plain VARIANT, since it only points at place, which remains the owner.
        VARIANT reference;
        reference.vt = value.vt | VT_BYREF;
        // A decimal does not lie where the other values do, so the reference needs the address of
        // decVal itself.
        reference.byref = value.vt == VT_DECIMAL ? static_cast<void*>(&place.decVal) : &place.llVal;
        story << ' ' << VariantCopyInd(&copy, &reference) << ' ' << copy << '\n';
        // Now the reference leads to a whole value, whose type has to be looked up there. The copy
        // still holds the earlier result, which must be released when it is overwritten.
        reference.vt = VT_VARIANT | VT_BYREF;
        reference.pvarVal = &place;
        story << ' ' << VariantCopyInd(&copy, &reference) << copy << '\n';
    }
    ExpectOutcome(kComOutcomes, "values", story.str());
}

// Elements are written and read by their address, texts as they are.
void FillArray(SAFEARRAY* array, VARTYPE type, Chance& dice, std::ostream& story)
{
    // Twelve attempts, of which some may hit the same place, so that elements are also replaced.
    for (int i = 0; i < 12; ++i) {
        LONG place[3];
        // Most indices are 1 or 2. With a lower bound of 0 and two elements, 2 is already outside,
        // and the rare wider choice also goes below the bounds. Refused writes are therefore part
        // of the story.
        for (LONG& index : place)
            index = dice.OneIn(12) ? dice.Between(-1, 4) : dice.Between(1, 2);
        Variant value;
        value.vt = VT_I8;
        value.llVal = dice.Number();
        const void* element = &value.llVal;
        if (type == VT_BSTR) {
            value = Variant(u"text " + WideFromAnsi(std::to_string(i)));
            // A text is passed as the pointer itself, not as the address of a pointer. The array
            // makes its own copy, and value frees this one.
            element = value.bstrVal;
        } else if (type == VT_VARIANT) {
            value = MakeValue(dice);
            element = &value;
        }
        story << ' ' << SafeArrayPutElement(array, place, element);
    }
}

// Walks over more places than the array has, so that refusals at the edges are told as well. With
// one dimension, the inner loop runs just once. Of a third dimension only the layer at the given
// index is told.
void TellArray(SAFEARRAY* array, VARTYPE type, LONG third, std::ostream& story)
{
    for (LONG x = -1; x < 5; ++x)
        for (LONG y = -1; y < (SafeArrayGetDim(array) > 1 ? 4 : 0); ++y) {
            const LONG place[] = {x, y, third};
            Variant element;
            // A variant is received as a whole. For other types the bare content goes to llVal,
            // while the type is still empty.
            const HRESULT result =
                SafeArrayGetElement(array, place, type == VT_VARIANT ? static_cast<void*>(&element) : &element.llVal);
            // Setting the type makes element the owner of a text just read, which it then frees.
            // After a failure it stays empty, so nothing is freed. A decimal also stays empty,
            // since its bytes are not where a decimal is looked for.
            if (type != VT_VARIANT)
                element.vt = result == S_OK && type != VT_DECIMAL ? type : VARTYPE{VT_EMPTY};
            story << ' ' << result << ' ' << element;
        }
}

// Takes one array through its whole life: made, filled, copied and read again. Zero dimensions or
// an unsuitable type may give no array, and that is told as an outcome too.
void TryArray(Chance& dice, std::ostream& story)
{
    SAFEARRAYBOUND bounds[3];
    for (SAFEARRAYBOUND& bound : bounds) {
        // Sometimes a dimension has no elements, so that no index fits.
        bound.cElements = static_cast<ULONG>(dice.OneIn(12) ? 0 : dice.Between(2, 3));
        bound.lLbound = dice.UpTo(2);
    }
    const VARTYPE type = dice.Pick({VT_I4, VT_UI1, VT_BSTR, VT_VARIANT, VT_R8, VT_I2, VT_DECIMAL, VT_NULL});
    const auto dimensions = static_cast<UINT>(dice.UpTo(4));
    SAFEARRAY* const array = SafeArrayCreate(type, dimensions, bounds);
    story << type << ' ' << dimensions << (array ? " made" : " none");
    if (!array)
        return;
    story << ' ' << array->fFeatures << ' ' << array->cbElements << ' ' << SafeArrayGetDim(array);
    FillArray(array, type, dice, story);
    SAFEARRAY* copy = nullptr;
    story << " copied " << SafeArrayCopy(array, &copy);
    // The original goes before the copy is read. If the copy merely shared its texts, reading or
    // destroying them would now fail.
    SafeArrayDestroy(array);
    TellArray(copy, type, bounds[2].lLbound, story);
    SafeArrayDestroy(copy);
}

TEST(RandomComValues, FillArrays)
{
    Chance dice(2);
    std::ostringstream story;
    for (int i = 0; i < 300; ++i) {
        TryArray(dice, story);
        story << '\n';
    }
    ExpectOutcome(kComOutcomes, "arrays", story.str());
}

TEST(RandomComValues, FillRecords)
{
    Chance dice(3);
    std::ostringstream story;
    ComPtr<RecordType> type;
    type.Attach(new RecordType(GUID{7}, {{u"Count", VT_I4}, {u"Name", VT_BSTR}, {u"Any", VT_VARIANT}}));
    // One record lives through all steps, so that reading shows what earlier steps have left.
    void* record = type->RecordCreate();
    for (int i = 0; i < 1000; ++i) {
        // Two names differ from those of the fields in case, and the last belongs to no field.
        const WCHAR* const name = dice.Pick({u"count", u"Name", u"any", u"None"});
        const Variant value = MakeValue(dice);
        Variant read;
        if (dice.OneIn(2))
            story << "put " << type->PutField(0, record, name, &value);
        else
            story << "get " << type->GetField(record, name, &read) << ' ' << read;
        if (dice.OneIn(10)) {
            void* copy = nullptr;
            story << " copy " << type->RecordCreateCopy(record, &copy);
            // The copy takes the original's place, so later steps show whether it stands on its
            // own.
            type->RecordDestroy(record);
            record = copy;
        }
        // Clearing releases the contents but keeps the memory, so the record can be used further.
        if (dice.OneIn(20))
            type->RecordClear(record);
        story << '\n';
    }
    type->RecordDestroy(record);
    ExpectOutcome(kComOutcomes, "records", story.str());
}

TEST(RandomComValues, AreWrittenIntoStreams)
{
    Chance dice(4);
    std::ostringstream story;
    ComPtr<ByteStream> stream;
    stream.Attach(new ByteStream);
    for (int i = 0; i < 500; ++i) {
        // At most 11 of the 12 bytes are overwritten, so the final zero stays and the text can be
        // printed. After a short read, the rest of "Hello World" shows that no more was written
        // than was asked for.
        char bytes[12] = "Hello World";
        ULONG done = 0;
        ULONGLONG position = 0;
        // When seeking, this number also chooses the origin: the remainder by 4 is 0 to 3, and 3
        // is not one of the three origins.
        const auto size = static_cast<ULONG>(dice.UpTo(12));
        const int what = dice.UpTo(3);
        if (what == 0)
            story << "read " << stream->Read(bytes, size, &done) << bytes;
        else if (what == 1)
            story << "write " << stream->Write(bytes, size, &done);
        else
            story << "seek " << stream->Seek(dice.Between(-20, 30), static_cast<DWORD>(size % 4), &position);
        story << ' ' << done << ' ' << position << '\n';
    }
    // Writes told only their counts, so the whole content is added at the end.
    const std::span content = stream->Bytes();
    story << std::string(reinterpret_cast<const char*>(content.data()), content.size());
    ExpectOutcome(kComOutcomes, "stream", story.str());
}

TEST(RandomComValues, ChangeFonts)
{
    Chance dice(5);
    std::ostringstream story;
    FONTDESC description;
    description.lpstrName = u"Sans";
    // Currency counts in ten-thousandths, so this is a size of 12.
    description.cySize = {120'000};
    description.fItalic = TRUE;
    ComPtr<IDispatch> font;
    ASSERT_EQ(OleCreateFontIndirect(&description, IID_IFontDisp, font.ReceiveVoid()), S_OK);
    for (int i = 0; i < 500; ++i) {
        const DISPID member = dice.Between(0, 8);
        const Variant value = MakeValue(dice);
        Variant read;
        if (dice.OneIn(3))
            story << "set " << InvokeMember(font.Get(), member, DISPATCH_PROPERTYPUT, {&value, 1}, nullptr);
        // The member is read even if setting it was refused, which shows whether a failure has
        // left the old value.
        story << member << " = " << InvokeMember(font.Get(), member, DISPATCH_PROPERTYGET, {}, &read) << ' ' << read
              << '\n';
    }
    ExpectOutcome(kComOutcomes, "fonts", story.str());
}

} // namespace
} // namespace platform
