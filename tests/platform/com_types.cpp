// What is known about the types of a component: its library, their names and members. And how running objects are
// found.
#include "platform/com/classes.h"
#include "platform/com/libraries.h"
#include "platform/com/records.h"
#include "platform/com/stream.h"
#include "platform/com/type_info.h"
#include "platform/system/errors.h"
#include "platform/system/registry.h"
#include "platform/system/text.h"
#include "platform/testing/stage.h"
#include "tests/outcomes.h"

#include <gtest/gtest.h>

#include <sstream>

namespace platform {
namespace {

// Collects the answers of a type library in mStory. The methods pass on to Tell the texts that
// they receive, and Tell frees them, so no caller may use them afterwards.
class TypeTexts : public testing::Test
{
protected:
    // Tells the texts, and frees them.
    void Tell(HRESULT result, std::initializer_list<BSTR> texts)
    {
        mStory << result;
        for (const BSTR text : texts) {
            mStory << '|' << (text ? Utf8FromWide(BstrView(text)) : "none");
            SysFreeString(text);
        }
        mStory << '\n';
    }
    // For a library the member is the index of a type.
    void TellDocumentation(auto& described, int member)
    {
        BSTR name = nullptr, help = nullptr, file = nullptr;
        // No real context here is 9, so a 9 in the story means that the call has left the number
        // alone.
        DWORD context = 9;
        const HRESULT result = described.GetDocumentation(member, &name, &help, &context, &file);
        mStory << member << ' ' << context << ' ';
        Tell(result, {name, help, file});
    }
    // Asks for the type itself and for three members. In the first type of the test 4 and 5 exist
    // and 6 does not, while the second type has no members at all.
    void TellMembers(ITypeInfo& info)
    {
        for (const DISPID member : {MEMBERID_NIL, 4, 5, 6}) {
            TellDocumentation(info, member);
            // "Add" has three names, its own and those of two parameters. So there is room for
            // none, for some, and for more than all.
            for (const UINT room : {0u, 2u, 5u}) {
                BSTR names[5] = {};
                UINT count = 9;
                const HRESULT named = info.GetNames(member, names, room, &count);
                mStory << count << ' ';
                Tell(named, {names[0], names[1], names[2], names[3]});
            }
        }
        // The first name differs from "Clear" only in case, and the second does not exist. One
        // call thus shows a found and a missing name. They are arrays because the call takes
        // pointers to changeable text.
        char16_t clear[] = u"CLEAR", none[] = u"none";
        WCHAR* names[] = {clear, none};
        DISPID ids[2] = {};
        mStory << info.GetIDsOfNames(names, 2, ids) << ' ' << ids[0] << ids[1] << '\n';
    }

    std::ostringstream mStory;
};

TEST_F(TypeTexts, AreThoseOfTheLibraryItsTypesAndTheirMembers)
{
    const GUID library{1}, sum{2}, row{3};
    ComPtr<IRecordInfo> record;
    record.Attach(new RecordType(GUID{7}, {{u"Count", VT_I4}}));
    // The first type has methods and no record, the second a record and no methods. Their order
    // matters, since the tests below ask by index.
    const ComPtr<ITypeLib> types = MakeTypeLibrary({.guid = library, .wMajorVerNum = 2},
                                                   {{sum,
                                                     TYPEFLAG_FDUAL,
                                                     {{4, u"Add", u"Adds", {u"first", u"second"}}, {5, u"Clear"}},
                                                     {},
                                                     {u"Sum", u"A sum", u"sum.hlp"}},
                                                    {.id = row, .record = record, .texts = {u"Row"}}},
                                                   {u"Sums", u"All sums"});
    TLIBATTR attributes;
    mStory << types->GetLibAttr(&attributes) << attributes.guid.Data1 << attributes.wMajorVerNum
           << types->GetTypeInfoCount() << '\n';
    // Goes one step beyond both ends. For the texts, -1 means the library itself, but as an
    // unsigned index of a type it is far too large.
    for (int index = -1; index < 3; ++index) {
        TellDocumentation(*types.Get(), index);
        ComPtr<ITypeInfo> info;
        mStory << types->GetTypeInfo(static_cast<UINT>(index), info.Receive()) << '\n';
        if (info)
            TellMembers(*info.Get());
    }
    ExpectOutcome("platform/com_outcomes.txt", "types", mStory.str());

    ComPtr<ITypeInfo> info, none;
    ASSERT_EQ(types->GetTypeInfoOfGuid(row, info.Receive()), S_OK);
    // The library's own identifier must not be taken for that of a type.
    EXPECT_NE(types->GetTypeInfoOfGuid(library, none.Receive()), S_OK);
    TYPEATTR kind;
    EXPECT_EQ(info->GetTypeAttr(&kind), S_OK);
    EXPECT_EQ(kind.guid.Data1, row.Data1);
    ComPtr<ITypeLib> above;
    UINT place = 9;
    EXPECT_EQ(info->GetContainingTypeLib(above.Receive(), &place), S_OK);
    // The row is the second type, so its index is 1. The 9 set before cannot pass for an answer.
    EXPECT_EQ(place, 1u);
    EXPECT_EQ(above.Get(), types.Get());
    ComPtr<IRecordInfo> found;
    EXPECT_EQ(info->GetRecordInfo(found.Receive()), S_OK);
    EXPECT_EQ(found.Get(), record.Get());
    ASSERT_EQ(types->GetTypeInfoOfGuid(sum, info.Receive()), S_OK);
    EXPECT_EQ(info->GetRecordInfo(found.Receive()), TYPE_E_ELEMENTNOTFOUND);
    BSTR name = nullptr;
    // Texts that the caller does not want may be left out by passing null.
    EXPECT_EQ(info->GetDocumentation(MEMBERID_NIL, &name, nullptr, nullptr, nullptr), S_OK);
    EXPECT_EQ(BstrView(name), u"Sum");
    SysFreeString(name);
}

// Registers a class, a control and a type library, and removes them again in two attempts, of
// which the first is refused.
TEST(ComLibraries, AreRegisteredUntilTheyAreRemoved)
{
    const TestStage stage;
    const GUID id{0xADDE0003};
    const TLIBATTR types{.guid = {0xADDE0004}};
    GUID found;
    EXPECT_EQ(RegisterClassOfLibrary(id, u"Gauges.Gauge", u"A gauge", u"C:\\none\\gauge.so"), S_OK);
    EXPECT_EQ(RegisterControlOfLibrary(id, types, 1), S_OK);
    EXPECT_EQ(RegisterTypesOfLibrary(types, u"C:\\none\\gauge.so"), S_OK);
    EXPECT_EQ(CLSIDFromProgID(u"Gauges.Gauge", &found), S_OK);
    // Starts with a pointer that is not null and must not be used. So the check below shows that a
    // failed call sets it to null.
    IUnknown* object = reinterpret_cast<IUnknown*>(&found);
    EXPECT_EQ(GetClassObjectFromLibrary(u"C:\\none\\gauge.so", id, IID_IUnknown, reinterpret_cast<void**>(&object)),
              static_cast<HRESULT>(ERROR_MOD_NOT_FOUND));
    EXPECT_EQ(object, nullptr);

    // The first round makes the keys read-only, and removal must report that. The second lifts
    // this and repeats the same calls, which succeed only if the failed attempt has left the
    // registrations in place.
    for (const bool isForAll : {true, false}) { // at first, an administrator has registered it for all users
        const HRESULT result = isForAll ? E_ACCESSDENIED : S_OK;
        SetRegistryReadOnly(HKEY_CLASSES_ROOT, u"Gauges.Gauge", isForAll);
        SetRegistryReadOnly(HKEY_CLASSES_ROOT, u"TypeLib", isForAll);
        EXPECT_EQ(UnregisterClassOfLibrary(id, u"Gauges.Gauge"), result);
        EXPECT_EQ(UnregisterTypesOfLibrary(types), result);
    }
    // The library is gone by now, so removing it once more has its own error.
    EXPECT_EQ(UnregisterTypesOfLibrary(types), TYPE_E_LIBNOTREGISTERED);
    EXPECT_NE(CLSIDFromProgID(u"Gauges.Gauge", &found), S_OK);
}

TEST(RunningObjects, AreFoundByTheirClassUntilTheyAreRevoked)
{
    // Looks for its own class while it is being destroyed. The table must have dropped the entry
    // before it releases the object, or the search would find an object that is already ending.
    struct LooksAround : ComObject<IUnknown>
    {
        ~LooksAround() override
        {
            IUnknown* other = nullptr;
            EXPECT_EQ(GetActiveObject({0xADDE0002}, nullptr, &other), MK_E_UNAVAILABLE);
        }
    };
    ComPtr<IUnknown> first, second;
    first.Attach(new ByteStream);
    second.Attach(new ByteStream);
    const GUID id{0xADDE0002};
    DWORD one = 0, two = 0;
    // Set to something else than null, so that the next call must clear it when nothing is found.
    IUnknown* found = first.Get();
    EXPECT_EQ(GetActiveObject(id, nullptr, &found), MK_E_UNAVAILABLE);
    EXPECT_EQ(found, nullptr);
    EXPECT_EQ(RegisterActiveObject(first.Get(), id, 0, &one), S_OK);
    // Two objects may share a class. The search finds the one registered first, and the second
    // once the first has been revoked.
    EXPECT_EQ(RegisterActiveObject(second.Get(), id, 0, &two), S_OK);
    // The refused call is given the same variable, yet two must keep its number, with which the
    // second object is revoked below.
    EXPECT_EQ(RegisterActiveObject(nullptr, id, 0, &two), E_INVALIDARG);
    EXPECT_EQ(GetActiveObject(id, nullptr, &found), S_OK);
    EXPECT_EQ(found, first.Get());
    EXPECT_EQ(found->Release(), 2u) << "the table has one, too";
    EXPECT_EQ(RevokeActiveObject(one, nullptr), S_OK);
    EXPECT_EQ(RevokeActiveObject(one, nullptr), E_INVALIDARG);
    EXPECT_EQ(GetActiveObject(id, nullptr, &found), S_OK);
    EXPECT_EQ(found, second.Get());
    found->Release();
    EXPECT_EQ(RevokeActiveObject(two, nullptr), S_OK);
    first.Attach(new LooksAround);
    EXPECT_EQ(RegisterActiveObject(first.Get(), id, 0, &one), S_OK);
    // Now the table holds the last reference. Revoking it destroys the object and so runs the
    // check in its destructor.
    first = nullptr;
    EXPECT_EQ(RevokeActiveObject(one, nullptr), S_OK);
}

} // namespace
} // namespace platform
