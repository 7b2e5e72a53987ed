// A component without a window: a ledger with accounts. It shows what automation objects do: properties, arguments that
// a call changes, objects as results, lists, events, and calls that fail.

#include "platform/com/embedding.h"
#include "platform/com/libraries.h"
#include "platform/com/safe_array.h"

#include <map>
#include <stdexcept>

using namespace platform;

namespace {

constexpr GUID Id(uint8_t number)
{
    return {0x7B2E6F21, 0x4D80, 0x4C63, {0xAF, 0x32, 0x1D, 0x6B, 0x8C, 0x22, 0x53, number}};
}
constexpr GUID kClass = Id(1), kMembers = Id(2), kEvents = Id(3), kTypes = Id(4), kEntry = Id(5);

enum : DISPID {
    kBalance = 1,
    kOwner = 2,
    kBook = 3,
    kDivide = 4,
    kAccount = 5,
    kEntries = 6,
    kAudit = 7,
    kBooked = 1,
};

ComPtr<ITypeLib> Types()
{
    static const ComPtr<ITypeLib> types = [] {
        ComPtr<IRecordInfo> entry;
        entry.Attach(new RecordType(kEntry, {{u"Text", VT_BSTR}, {u"Amount", VT_CY}}));
        const std::vector<MemberDescription> members = {
            {kBalance, u"Balance"}, {kOwner, u"Owner"},     {kBook, u"Book"},  {kDivide, u"Divide"},
            {kAccount, u"Account"}, {kEntries, u"Entries"}, {kAudit, u"Audit"}};
        return MakeTypeLibrary({.guid = kTypes}, {{.id = kMembers, .flags = TYPEFLAG_FDUAL, .members = members},
                                                  {.id = kEvents, .members = {{kBooked, u"Booked"}}},
                                                  {.id = kEntry, .record = entry}});
    }();
    return types;
}

class Ledger final : public ComObject<IDispatch, IConnectionPointContainer, IConnectionPoint>
{
public:
    Ledger()
    {
        mMembers.Add({kBalance, u"Balance", DISPATCH_PROPERTYGET, {}, [this](auto, VARIANT* result) {
                          Variant(mBalance).MoveTo(result);
                          return VariantChangeType(result, result, 0, VT_CY);
                      }});
        mMembers.Add({kOwner, u"Owner", DISPATCH_PROPERTYGET, {}, [this](auto, VARIANT* result) {
                          Variant(mOwner).MoveTo(result);
                          return S_OK;
                      }});
        mMembers.Add({kOwner, u"Owner", DISPATCH_PROPERTYPUT, {VT_BSTR}, [this](auto arguments, VARIANT*) {
                          mOwner = BstrView(arguments[0].bstrVal);
                          return S_OK;
                      }});
        mMembers.Add({kBook, u"Book", DISPATCH_METHOD, {VT_BSTR, VT_R8}, [this](auto arguments, VARIANT*) {
                          mBalance += arguments[1].dblVal;
                          mEntries.emplace_back(arguments[0]);
                          TellBooked(arguments[0], arguments[1]);
                          return S_OK;
                      }});
        mMembers.Add(
            {kDivide, u"Divide", DISPATCH_METHOD, {VT_I4, VT_VARIANT}, [this](auto arguments, VARIANT* result) {
                 return Divide(arguments[0].lVal, arguments[1], result);
             }});
        mMembers.Add({kAccount, u"Account", DISPATCH_METHOD, {VT_BSTR}, [this](auto arguments, VARIANT* result) {
                          ComPtr<Ledger>& account = mAccounts[std::u16string(BstrView(arguments[0].bstrVal))];
                          if (!account)
                              account.Attach(new Ledger);
                          Variant(account.Get()).MoveTo(result);
                          return S_OK;
                      }});
        mMembers.Add({kEntries, u"Entries", DISPATCH_PROPERTYGET, {}, [this](auto, VARIANT* result) {
                          SAFEARRAY* texts = SafeArrayCreateVector(VT_BSTR, 0, static_cast<ULONG>(mEntries.size()));
                          for (size_t i = 0; i < mEntries.size(); ++i) {
                              const auto index = static_cast<LONG>(i);
                              SafeArrayPutElement(texts, &index, mEntries[i].bstrVal);
                          }
                          result->vt = VT_ARRAY | VT_BSTR;
                          result->parray = texts;
                          return S_OK;
                      }});
        mMembers.Add({kAudit, u"Audit", DISPATCH_METHOD, {}, [](auto, VARIANT*) -> HRESULT {
                          throw std::runtime_error("the auditor is ill");
                      }});
    }

    HRESULT QueryInterface(const GUID& iid, void** object) override
    {
        return ComObject::QueryInterface(iid == kMembers ? IID_IDispatch : iid, object);
    }

    HRESULT GetTypeInfoCount(UINT* count) override
    {
        *count = 1;
        return S_OK;
    }
    HRESULT GetTypeInfo(UINT, LCID, ITypeInfo** info) override { return Types()->GetTypeInfoOfGuid(kMembers, info); }
    HRESULT GetIDsOfNames(const GUID&, WCHAR** names, UINT count, LCID, DISPID* ids) override
    {
        return mMembers.GetIDsOfNames(names, count, ids);
    }
    HRESULT Invoke(DISPID member, const GUID&, LCID, WORD flags, DISPPARAMS* parameters, VARIANT* result,
                   EXCEPINFO* exception, UINT* argumentError) override
    {
        const HRESULT answer = mMembers.Invoke(member, flags, parameters, result, argumentError);
        if (answer == DISP_E_EXCEPTION && exception) {
            exception->wCode = 1001;
            exception->bstrSource = SysAllocString(u"Ledger");
            exception->bstrDescription = SysAllocString(u"There is nobody to share with.");
        }
        return answer;
    }

    HRESULT FindConnectionPoint(const GUID& iid, IConnectionPoint** point) override
    {
        *point = nullptr;
        if (iid != kEvents)
            return CONNECT_E_NOCONNECTION;
        *point = this;
        AddRef();
        return S_OK;
    }
    HRESULT GetConnectionInterface(GUID* iid) override
    {
        *iid = kEvents;
        return S_OK;
    }
    HRESULT Advise(IUnknown* sink, DWORD* cookie) override
    {
        *cookie = ++mLastCookie;
        mListeners[*cookie] = ComPtr(sink).As<IDispatch>();
        return S_OK;
    }
    HRESULT Unadvise(DWORD cookie) override { return mListeners.erase(cookie) ? S_OK : CONNECT_E_NOCONNECTION; }

private:
    // Returns each person's share; the remainder goes into the second argument.
    HRESULT Divide(LONG people, const VARIANT& rest, VARIANT* result)
    {
        if (people < 1)
            return DISP_E_EXCEPTION;
        const auto whole = static_cast<LONG>(mBalance);
        if (rest.vt == (VT_I4 | VT_BYREF))
            *rest.plVal = whole % people;
        Variant(whole / people).MoveTo(result);
        return S_OK;
    }

    void TellBooked(const VARIANT& text, const VARIANT& amount)
    {
        VARIANT arguments[] = {amount, text}; // arguments stand in reverse order
        DISPPARAMS parameters{.rgvarg = arguments, .cArgs = 2};
        const auto listeners = mListeners;
        for (const auto& [cookie, listener] : listeners)
            listener->Invoke(kBooked, IID_NULL, 0, DISPATCH_METHOD, &parameters, nullptr, nullptr, nullptr);
    }

    DispatchTable mMembers;
    double mBalance = 0;
    std::u16string mOwner;
    std::vector<Variant> mEntries;
    std::map<std::u16string, ComPtr<Ledger>> mAccounts;
    std::map<DWORD, ComPtr<IDispatch>> mListeners;
    DWORD mLastCookie = 0;
};

HRESULT Create(const GUID& iid, void** object)
{
    ComPtr<Ledger> ledger;
    ledger.Attach(new Ledger);
    return ledger->QueryInterface(iid, object);
}

} // namespace

extern "C" HRESULT DllGetClassObject(const GUID& classId, const GUID& iid, void** object)
{
    return classId == kClass ? GetFactory({.id = kClass, .create = Create}, iid, object) : REGDB_E_CLASSNOTREG;
}

extern "C" HRESULT DllGetTypeLibrary(ITypeLib** library)
{
    *library = Types().Detach();
    return S_OK;
}

extern "C" HRESULT DllRegisterServer(const WCHAR* path)
{
    const HRESULT result = RegisterTypesOfLibrary({.guid = kTypes}, path);
    return FAILED(result) ? result : RegisterClassOfLibrary(kClass, u"Sample.Ledger", u"Ledger", path);
}
