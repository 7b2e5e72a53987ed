// Random values own texts, objects, arrays and records, and are copied into each other. What they hold is the same as
// in an earlier run, and in the end every object has been released.
#include "chance.h"

#include "platform/com/dispatch.h"
#include "platform/com/records.h"
#include "platform/com/safe_array.h"
#include "platform/system/text.h"
#include "tests/outcomes.h"

#include <gtest/gtest.h>

#include <sstream>

namespace platform {
namespace {

// An object whose value is its number.
class NumberedObject : public ComObject<IDispatch>
{
public:
    // The constructor and destructor keep count of the living objects, which the test compares
    // with 0 at the end.
    explicit NumberedObject(int number)
        : mNumber(number)
    {
        ++sAlive;
    }
    ~NumberedObject() override { --sAlive; }
    HRESULT Invoke(DISPID member, const GUID&, LCID, WORD, DISPPARAMS*, VARIANT* result, EXCEPINFO*, UINT*) override
    {
        // Every third object has no value: number 6 refuses, number 7 answers 7. So conversions of
        // objects meet both outcomes.
        if (member != DISPID_VALUE || mNumber.lVal % 3 == 0)
            return DISP_E_MEMBERNOTFOUND;
        return VariantCopy(result, &mNumber);
    }
    static inline int sAlive = 0;

private:
    const Variant mNumber;
};

// Holds a few values and applies random steps to them. The steps write their results into one
// story, to which Run adds the state of all values. All choices come from the seed, so a seed
// always gives the same story.
class Owners
{
public:
    explicit Owners(uint32_t seed)
        : mDice(seed)
    {
        mType.Attach(new RecordType(GUID{7}, {{u"One", VT_VARIANT}, {u"Two", VT_BSTR}}));
    }

    std::string Run()
    {
        // Make and PutIn have two places each, so that values are refilled and nested more often
        // than they are emptied.
        static constexpr void (Owners::*kSteps[])() = {&Owners::Make,  &Owners::Make,  &Owners::Copy,
                                                       &Owners::Refer, &Owners::Clear, &Owners::Change,
                                                       &Owners::PutIn, &Owners::PutIn, &Owners::TakeOut};
        for (int i = 0; i < 150; ++i) {
            (this->*mDice.Pick(kSteps))();
            // All values are told after each step, not just the changed one, because they can
            // share objects and a step may harm another owner.
            for (const Variant& value : mValues)
                Tell(value, 0);
            mStory << " alive " << NumberedObject::sAlive << '\n';
        }
        return mStory.str();
    }

private:
    Variant& Any() { return mValues[mDice.UpTo(std::size(mValues))]; }

    // Fills a random slot. The kinds 4 and 5 both lead to the last branch, so arrays have two
    // chances of six.
    void Make()
    {
        Variant& value = Any();
        const int kind = mDice.UpTo(6);
        value = Variant();
        ComPtr<IDispatch> object;
        // An object is made for every kind, so the number rises each time. If no value takes it,
        // the pointer releases it at the end of the method.
        object.Attach(new NumberedObject(++mLast));
        if (kind == 0)
            value = Variant(u"text " + WideFromAnsi(std::to_string(mLast)));
        else if (kind == 1)
            value = Variant(object.Get());
        else if (kind == 2) {
            value.vt = VT_UNKNOWN;
            // Detach hands the pointer's reference to the value, which must release it from now
            // on.
            value.punkVal = object.Detach();
        } else if (kind == 3) {
            value.vt = VT_RECORD;
            value.pvRecord = mType->RecordCreate();
            // The value will release its record type, so it needs a reference of its own. The
            // temporary pointer adds one and Detach leaves it to the value, while mType keeps its
            // own.
            value.pRecInfo = ComPtr<IRecordInfo>(mType.Get()).Detach();
        } else
            value.parray = MakeArray(value.vt);
    }
    // Sets the caller's type as well, since a value must name the element type of the array that
    // it holds. Records also need their description, from which the array learns their size and
    // how to release them.
    SAFEARRAY* MakeArray(VARTYPE& type)
    {
        const SAFEARRAYBOUND bound{2, 0};
        const VARTYPE element = mDice.Pick({VT_VARIANT, VT_BSTR, VT_DISPATCH, VT_RECORD});
        type = element | VT_ARRAY;
        return SafeArrayCreateEx(element, 1, &bound, element == VT_RECORD ? mType.Get() : nullptr);
    }
    void Copy()
    {
        Variant& target = Any();
        mStory << "copy " << VariantCopy(&target, &Any());
    }
    // Copies through a reference, which must give the target something of its own. The reference
    // is a plain VARIANT, because it owns nothing and must free nothing. Empty values and a slot
    // that meets itself are told as 0 without a call.
    void Refer()
    {
        Variant& target = Any();
        Variant& source = Any();
        VARIANT reference;
        reference.vt = source.vt | VT_BYREF;
        // Texts, pointers and arrays share the place of llVal, so its address serves them all. A
        // record is instead referred to by its own two pointers, which are set below.
        reference.byref = &source.llVal;
        if (source.vt == VT_RECORD) {
            reference.pvRecord = source.pvRecord;
            reference.pRecInfo = source.pRecInfo;
        }
        mStory << "refer " << (source.vt == VT_EMPTY || &target == &source ? 0 : VariantCopyInd(&target, &reference));
    }
    void Clear() { mStory << "clear " << VariantClear(&Any()); }
    void Change()
    {
        const Variant& source = Any();
        Variant& target = Any();
        mStory << "change "
               << VariantChangeType(&target, &source, static_cast<WORD>(mDice.UpTo(2)),
                                    mDice.Pick({VT_BSTR, VT_I4, VT_DISPATCH, VT_UNKNOWN}));
    }
    void PutIn()
    {
        Variant& owner = Any();
        // A copy, so that an array can be put into itself: it then receives its earlier state and
        // no circle arises.
        const Variant part = Any();
        const LONG index = mDice.UpTo(2);
        // Without the array flag, an array of texts has the same number as a text, so it can be
        // compared with the type of the part.
        const VARTYPE element = owner.vt & VT_TYPEMASK;
        if (owner.vt == VT_RECORD)
            mStory << "field " << mType->PutField(0, owner.pvRecord, mDice.Pick({u"One", u"Two"}), &part);
        else if (owner.vt & VT_ARRAY && (element == VT_VARIANT || element == part.vt))
            mStory << "put "
                   << SafeArrayPutElement(owner.parray, &index,
                                          element == VT_VARIANT ? static_cast<const void*>(&part) : part.byref);
    }
    // If the owner is neither a record nor an array of variants, the part stays empty, and the
    // last line empties a random slot.
    void TakeOut()
    {
        Variant part;
        Variant& owner = Any();
        const LONG index = mDice.UpTo(2);
        if (owner.vt == VT_RECORD)
            mStory << "read " << mType->GetField(owner.pvRecord, u"One", &part);
        else if (owner.vt == (VT_ARRAY | VT_VARIANT))
            mStory << "get " << SafeArrayGetElement(owner.parray, &index, &part);
        Any() = part;
    }

    // Nested values are opened down to depth 3, and at depth 4 only the type is told. Each part is
    // read into a value of its own, so telling also takes and releases references.
    void Tell(const Variant& value, int depth)
    {
        mStory << ' ' << value.vt;
        if (depth > 3)
            return;
        if (value.vt == VT_RECORD) {
            Variant part;
            mType->GetField(value.pvRecord, u"One", &part);
            Tell(part, depth + 1);
        } else if (value.vt == (VT_ARRAY | VT_VARIANT)) {
            for (const LONG index : {0, 1}) {
                Variant part;
                SafeArrayGetElement(value.parray, &index, &part);
                Tell(part, depth + 1);
            }
        } else if (!(value.vt & VT_ARRAY)) {
            mStory << '=' << Utf8FromWide(value.Text());
        }
    }

    Chance mDice;
    ComPtr<RecordType> mType;
    // Few slots, so that steps often meet the same value again. They are declared after mType and
    // so are destroyed before it, while the records' type still exists.
    Variant mValues[5];
    int mLast = 0;
    std::ostringstream mStory;
};

TEST(RandomComValues, ReleaseWhatTheyOwn)
{
    for (uint32_t seed = 0; seed < 20; ++seed) {
        // The temporary Owners is destroyed at the end of this statement, with all its values. So
        // the next line counts only objects that somebody forgot to release.
        ExpectOutcome("platform/com_outcomes.txt", "owners " + std::to_string(seed), Owners(seed).Run());
        EXPECT_EQ(NumberedObject::sAlive, 0) << seed;
    }
}

} // namespace
} // namespace platform
