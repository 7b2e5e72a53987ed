// Values of components: how they are converted, who owns them, and how members are called.
#include "platform/com/classes.h"
#include "platform/com/dispatch.h"

#include <gtest/gtest.h>

#include <limits>
#include <malloc.h>

namespace platform {
namespace {

// Checks the VARIANT functions, BSTR texts and dispatch calls against known answers. Conversions
// run from tables and are judged by status, text and final type, while ownership shows in a count
// of living objects and in the heap's use. The last test registers a class, creates its object,
// calls its members and removes the class again, and each step needs what the one before it left.
// The helper here pairs a type with raw bits, so a table can hold kinds that are given by their
// bits: a VT_UI8 of -1 has all 64 bits set.
Variant Of(VARTYPE type, LONGLONG bits)
{
    Variant value;
    value.vt = type;
    value.llVal = bits;
    return value;
}

TEST(Values, AreConvertedToOtherTypes)
{
    // The number is stored first and then only renamed, as a date is a double too: 45657 whole
    // days and 0.75 of a day, which is 18 hours.
    Variant date(45657.75); // 31 December 2024, 18:00
    date.vt = VT_DATE;
    // Halves go to the even neighbour, so 2.5 gives 2 and 3.5 gives 4, while 255.5 becomes 256 and
    // no longer fits a byte. Money keeps four decimals, hence 1234.5679. True is -1, because all
    // bits of the answer are set. An error code is read as a signed number.
    const struct
    {
        Variant source;
        VARTYPE type;
        HRESULT result;
        const char16_t* text;
    } cases[] = {
        {2.5, VT_I4, S_OK, u"2"},
        {3.5, VT_I4, S_OK, u"4"},
        {-2.5, VT_I2, S_OK, u"-2"},
        {255.5, VT_UI1, DISP_E_OVERFLOW, u""},
        {std::numeric_limits<double>::quiet_NaN(), VT_I4, DISP_E_OVERFLOW, u""},
        {1e300, VT_R4, DISP_E_OVERFLOW, u""},
        {1e300, VT_DECIMAL, DISP_E_OVERFLOW, u""},
        {0.1, VT_BSTR, S_OK, u"0.1"},
        {1e20, VT_BSTR, S_OK, u"1E+20"},
        {-0.05, VT_CY, S_OK, u"-0.05"},
        {1234.56789, VT_CY, S_OK, u"1234.5679"},
        {1234.56789, VT_DECIMAL, S_OK, u"1234.56789"},
        {true, VT_I4, S_OK, u"-1"},
        {u" 12.5 ", VT_R8, S_OK, u"12.5"},
        {u"12.5", VT_I4, S_OK, u"12"},
        {u"-1e3", VT_I4, S_OK, u"-1000"},
        {u"79228162514264337593543950335", VT_I4, DISP_E_OVERFLOW, u""},
        {u"True", VT_BOOL, S_OK, u"-1"},
        {u"", VT_I4, DISP_E_TYPEMISMATCH, u""},
        {u"12 apples", VT_I4, DISP_E_TYPEMISMATCH, u""},
        {u"2024-12-31 18:00", VT_DATE, S_OK, u"2024-12-31 18:00:00"},
        {u"2024-12-31", VT_DATE, S_OK, u"2024-12-31 00:00:00"},
        {u"2024-02-30", VT_DATE, DISP_E_TYPEMISMATCH, u""},
        {date, VT_BSTR, S_OK, u"2024-12-31 18:00:00"},
        {date, VT_I4, S_OK, u"45658"},
        {Variant(), VT_I4, S_OK, u"0"},
        {Of(VT_NULL, 0), VT_I4, DISP_E_TYPEMISMATCH, u""},
        {Of(VT_UI8, -1), VT_I8, DISP_E_OVERFLOW, u""},
        {Of(VT_ERROR, E_FAIL), VT_R8, S_OK, u"-2147467259"},
        {Variant(LONG{7}), VT_ARRAY | VT_I4, DISP_E_TYPEMISMATCH, u""},
    };
    for (const auto& c : cases) {
        // A fresh value for each case, so that the type checked below cannot come from the case
        // before.
        Variant value;
        EXPECT_EQ(VariantChangeType(&value, &c.source, 0, c.type), c.result) << c.source.Text().size() << " " << c.type;
        EXPECT_EQ(value.Text(), c.text);
        // A failed conversion has to leave the target empty, not half filled.
        EXPECT_EQ(value.vt, c.result == S_OK ? c.type : VARTYPE{VT_EMPTY});
    }
}

// Each kind is made from 12.5 and then read through a pointer. Whole numbers show 12 by rounding
// to even, an answer is -1 for anything but zero, and a date counts 12.5 days from 30 December
// 1899, which is noon on 11 January.
TEST(Values, AreReadWhereAReferencePoints)
{
    const struct
    {
        const char* what;
        VARTYPE type;
        const char16_t* text;
    } cases[] = {
        {"a byte", VT_UI1, u"12"},
        {"a short number", VT_I2, u"12"},
        {"a number", VT_I4, u"12"},
        {"a long number", VT_I8, u"12"},
        {"a fraction of few digits", VT_R4, u"12.5"},
        {"a fraction", VT_R8, u"12.5"},
        {"an amount of money", VT_CY, u"12.5"},
        {"an exact fraction", VT_DECIMAL, u"12.5"},
        {"a date", VT_DATE, u"1900-01-11 12:00:00"},
        {"an answer", VT_BOOL, u"-1"},
        {"a text", VT_BSTR, u"12.5"},
    };
    for (const auto& c : cases) {
        const Variant number(12.5);
        Variant value, read;
        ASSERT_EQ(VariantChangeType(&value, &number, 0, c.type), S_OK) << c.what;
        VARIANT reference;
        // The flag says that the VARIANT holds an address, and the rest of the type says what lies
        // there.
        reference.vt = c.type | VT_BYREF;
        reference.byref = &value.llVal; // all kinds begin there
        EXPECT_EQ(VariantCopyInd(&read, &reference), S_OK) << c.what;
        EXPECT_EQ(read.Text(), c.text) << c.what;
    }
}

// A new object starts with one reference, held by whoever called new. The count is shared by all
// tests of this file that use it, so each must release what it creates or a later check for 0
// fails.
struct Counted : ComObject<IUnknown>
{
    static inline int sAlive = 0;
    Counted() { ++sAlive; }
    ~Counted() override { --sAlive; }
};

TEST(Values, FreeOnlyWhatTheyOwn)
{
    VARIANT value;
    value.vt = VT_UNKNOWN;
    value.punkVal = new Counted;
    VARIANT copy;
    // The copy takes its own reference, so the object now has two owners.
    VariantCopy(&copy, &value);
    VARIANT reference;
    reference.vt = VT_UNKNOWN | VT_BYREF;
    reference.ppunkVal = &copy.punkVal;
    VariantClear(&value);
    // Clearing a reference must not touch what it points at. If it released the object, nothing
    // would be alive at the next check, since value has already given up its share.
    VariantClear(&reference);
    EXPECT_EQ(Counted::sAlive, 1);
    VariantClear(&copy);
    EXPECT_EQ(Counted::sAlive, 0);

    // The length is passed because the text has a zero in the middle; a search for the end would
    // stop after one character.
    const BSTR text = SysAllocStringLen(u"a\0b", 3);
    EXPECT_EQ(SysStringLen(text), 3u);
    VARIANT byReference;
    byReference.vt = VT_BSTR | VT_BYREF;
    BSTR place = text;
    byReference.pbstrVal = &place;
    Variant own;
    // The text is copied out of the reference, so own has to free its copy and text still has to
    // be freed below.
    EXPECT_EQ(VariantCopyInd(&own, &byReference), S_OK);
    VariantClear(&byReference);
    EXPECT_EQ(BstrView(own.bstrVal), std::u16string_view(u"a\0b", 3));
    SysFreeString(text);
    const BSTR room = SysAllocStringLen(nullptr, 2); // to be filled by the caller
    EXPECT_EQ(BstrView(room), std::u16string_view(u"\0\0", 2));
    SysFreeString(room);
}

// One round makes 100 texts of 5000 characters at two bytes, about 1,000,000 bytes. If they were
// kept, the second round would exceed the limit of 100,000 by far.
TEST(Values, GiveTheirMemoryBack)
{
    const auto use = [] {
        for (int i = 0; i < 100; ++i)
            Variant(std::u16string(5000, u'x').c_str());
        return mallinfo2().uordblks;
    };
    // The first round also pays for what the allocator and the library set up once, so only the
    // second is measured.
    const size_t before = use();
    EXPECT_LT(use(), before + 100'000);
}

// Forwards both calls of IDispatch to a table of members, whose functions do the work. Value has
// two entries under one id, and the flags of the call decide between reading and writing. Two
// functions hold this, so the table must not outlive the object.
class Adder final : public ComObject<IDispatch>
{
public:
    Adder()
    {
        mMembers.Add(
            {5, u"Subtract", DISPATCH_METHOD, {VT_I4, VT_I4}, [](std::span<VARIANT> arguments, VARIANT* result) {
                 // The declared types let the function read lVal directly: a text "10" and a
                 // fraction 3.0 arrive as the numbers 10 and 3, in the order of the call.
                 Variant(arguments[0].lVal - arguments[1].lVal).MoveTo(result);
                 return S_OK;
             }});
        mMembers.Add({DISPID_VALUE, u"Value", DISPATCH_PROPERTYGET, {}, [this](std::span<VARIANT>, VARIANT* result) {
                          *result = mValue;
                          return S_OK;
                      }});
        mMembers.Add(
            {DISPID_VALUE, u"Value", DISPATCH_PROPERTYPUT, {VT_I4}, [this](std::span<VARIANT> arguments, VARIANT*) {
                 // A plain assignment is enough because the entry declares VT_I4. A kind that owns
                 // memory would need VariantCopy here and in the getter.
                 mValue = arguments[0];
                 return S_OK;
             }});
    }
    HRESULT GetIDsOfNames(const GUID&, WCHAR** names, UINT count, LCID, DISPID* ids) override
    {
        return mMembers.GetIDsOfNames(names, count, ids);
    }
    HRESULT Invoke(DISPID member, const GUID&, LCID, WORD flags, DISPPARAMS* parameters, VARIANT* result, EXCEPINFO*,
                   UINT* argumentError) override
    {
        return mMembers.Invoke(member, flags, parameters, result, argumentError);
    }

private:
    DispatchTable mMembers;
    VARIANT mValue;
};

TEST(ComObjects, AreCreatedByClassAndCalledByMember)
{
    const GUID id{0xADDE0001};
    RegisterComClass({id, u"Sums.Adder.1", u"Adder", [](const GUID& iid, void** object) {
                          ComPtr<Adder> adder;
                          // Attach takes over the reference from new without adding another.
                          // QueryInterface adds one for the caller, so the object survives the end
                          // of this function only if the interface was granted.
                          adder.Attach(new Adder);
                          return adder->QueryInterface(iid, object);
                      }});
    GUID found;
    // Neither the case of the letters nor the version at the end, ".1", is needed to find the
    // class.
    EXPECT_EQ(CLSIDFromString(u"sums.adder", &found), S_OK);
    EXPECT_EQ(found, id);
    EXPECT_EQ(CLSIDFromProgID(u"Sums", &found), CO_E_CLASSSTRING);
    EXPECT_EQ(CLSIDFromProgID(u"Sums", nullptr), E_INVALIDARG);
    ComPtr<IDispatch> adder;
    EXPECT_EQ(CoCreateInstance(id, nullptr, CLSCTX_ALL, IClassFactory::IID, adder.ReceiveVoid()), E_NOINTERFACE);
    ASSERT_EQ(CoCreateInstance(id, nullptr, CLSCTX_ALL, IID_IDispatch, adder.ReceiveVoid()), S_OK);

    IStream* packet = nullptr;
    CoMarshalInterThreadInterfaceInStream(IID_IDispatch, adder.Get(), &packet);
    ComPtr<IDispatch> same;
    // This call releases the packet as well, so the test does not. Within one thread the very same
    // pointer comes back.
    EXPECT_EQ(CoGetInterfaceAndReleaseStream(packet, IID_IDispatch, same.ReceiveVoid()), S_OK);
    EXPECT_EQ(same.Get(), adder.Get());

    char16_t known[] = u"SUBTRACT", unknown[] = u"Multiply";
    WCHAR* names[] = {known, unknown};
    DISPID member = 0;
    EXPECT_EQ(adder->GetIDsOfNames(IID_NULL, names, 1, 0, &member), S_OK);
    EXPECT_EQ(member, 5);
    // An unknown name must also overwrite the 5 left in member by the call before.
    EXPECT_NE(adder->GetIDsOfNames(IID_NULL, names + 1, 1, 0, &member), S_OK);
    EXPECT_EQ(member, DISPID_UNKNOWN);
    const Variant arguments[] = {u"10", 3.0};
    Variant result;
    EXPECT_EQ(InvokeMember(adder.Get(), 5, DISPATCH_METHOD, arguments, &result), S_OK);
    EXPECT_EQ(result.Text(), u"7");
    EXPECT_EQ(InvokeMember(adder.Get(), 5, DISPATCH_METHOD, {arguments, 1}, &result), DISP_E_BADPARAMCOUNT);
    EXPECT_EQ(InvokeMember(adder.Get(), 5, DISPATCH_PROPERTYGET, arguments, &result), DISP_E_MEMBERNOTFOUND);
    // The result already owns an object here, which the call has to release before it writes the
    // difference.
    result.vt = VT_UNKNOWN;
    result.punkVal = new Counted;
    EXPECT_EQ(InvokeMember(adder.Get(), 5, DISPATCH_METHOD, arguments, &result), S_OK);
    EXPECT_EQ(Counted::sAlive, 0) << "the former result is released";
    const Variant wrong[] = {u"ten", LONG{3}};
    EXPECT_EQ(InvokeMember(adder.Get(), 5, DISPATCH_METHOD, wrong, &result), DISP_E_TYPEMISMATCH);

    // In DISPPARAMS the last argument comes first, so this means 10 minus 3. One of the two is
    // marked as named, which the table refuses.
    Variant sum[] = {LONG{3}, LONG{10}};
    DISPPARAMS named{sum, &member, 2, 1};
    EXPECT_EQ(adder->Invoke(5, IID_NULL, 0, DISPATCH_METHOD, &named, &result, nullptr, nullptr), DISP_E_NONAMEDARGS);

    // An object is replaced by its default value.
    EXPECT_EQ(InvokeMember(adder.Get(), DISPID_VALUE, DISPATCH_PROPERTYPUT, {arguments, 1}, nullptr), S_OK);
    // The property was set from the text "10", and asking the object for its text reads that
    // property.
    EXPECT_EQ(Variant(adder.Get()).Text(), u"10");
    EXPECT_TRUE(UnregisterComClass(id));
    // Once the class is removed, its id leads nowhere.
    EXPECT_EQ(CoCreateInstance(id, nullptr, CLSCTX_ALL, IID_IDispatch, adder.ReceiveVoid()), REGDB_E_CLASSNOTREG);
}

} // namespace
} // namespace platform
