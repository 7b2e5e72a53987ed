// Calling members: how an object answers from a table, and how a caller passes plain arguments.
#include "platform/com/dispatch.h"

#include "platform/system/letters.h"

#include <algorithm>

namespace platform {

HRESULT DispatchTable::GetIDsOfNames(WCHAR** names, UINT count, DISPID* ids) const
{
    if (!names || !ids || count == 0)
        return E_INVALIDARG;
    // Only the first name is a member, the others would be its arguments.
    std::fill_n(ids, count, DISPID_UNKNOWN);
    const auto member = std::ranges::find_if(
        mMembers, [&](const DispatchMember& entry) { return EqualNoCase(std::u16string_view(entry.name), names[0]); });
    // Set even if further names make the whole call fail; their ids stay DISPID_UNKNOWN.
    if (member != mMembers.end())
        ids[0] = member->id;
    return member != mMembers.end() && count == 1 ? S_OK : DISP_E_UNKNOWNNAME;
}

HRESULT DispatchTable::Invoke(DISPID id, WORD flags, const DISPPARAMS* parameters, VARIANT* result,
                              UINT* argumentError) const
{
    // One id may have several entries, such as one for reading and one for writing a property; the
    // flags choose between them.
    const auto member = std::find_if(mMembers.begin(), mMembers.end(), [&](const DispatchMember& entry) {
        return entry.id == id && entry.flags & flags;
    });
    if (member == mMembers.end())
        return DISP_E_MEMBERNOTFOUND;
    const DISPPARAMS none;
    const DISPPARAMS& given = parameters ? *parameters : none;
    // When a property is set, the new value may come as a named argument. No other call may name
    // any.
    const bool put = member->flags & flags & (DISPATCH_PROPERTYPUT | DISPATCH_PROPERTYPUTREF);
    if (given.cNamedArgs > (put ? 1u : 0u))
        return DISP_E_NONAMEDARGS;
    if (given.cArgs != member->arguments.size())
        return DISP_E_BADPARAMCOUNT;

    // Callers list the last argument first, so of three, the first is taken from rgvarg[2]. An
    // error reports the place in the caller's order.
    std::vector<Variant> arguments(given.cArgs);
    for (UINT i = 0; i < given.cArgs; ++i) {
        const UINT place = given.cArgs - 1 - i;
        const VARTYPE type = member->arguments[i];
        const VARIANT& source = given.rgvarg[place];
        const HRESULT changed = type == VT_VARIANT ? VariantCopy(&arguments[i], &source)
                                                   : VariantChangeType(&arguments[i], &source, 0, type);
        if (FAILED(changed)) {
            if (argumentError)
                *argumentError = place;
            return changed;
        }
    }
    if (result)
        VariantInit(result);
    // The call is copied, because it may change the table that it comes from.
    const auto call = member->call;
    // These are plain copies without ownership. The values belong to arguments, which frees them
    // after the call, so the called function must not clear them.
    std::vector<VARIANT> plain(arguments.begin(), arguments.end());
    return call(plain, put ? nullptr : result);
}

// Turns the arguments round for DISPPARAMS. The reversed copies own nothing and are needed only
// until Invoke returns.
HRESULT InvokeMember(IDispatch* object, DISPID member, WORD flags, std::span<const Variant> arguments, VARIANT* result)
{
    if (!object)
        return E_POINTER;
    if (result)
        VariantClear(result); // the object expects an empty result
    std::vector<VARIANT> reversed(arguments.rbegin(), arguments.rend());
    DISPID put = DISPID_PROPERTYPUT;
    DISPPARAMS parameters{.rgvarg = reversed.data(), .cArgs = static_cast<UINT>(reversed.size())};
    // Setting a property requires the value to be named with DISPID_PROPERTYPUT, and yields no
    // result. The value is the last argument, which now stands first, where the single name
    // applies.
    if (flags & (DISPATCH_PROPERTYPUT | DISPATCH_PROPERTYPUTREF)) {
        parameters.rgdispidNamedArgs = &put;
        parameters.cNamedArgs = 1;
        result = nullptr;
    }
    return object->Invoke(member, IID_NULL, 0, flags, &parameters, result, nullptr, nullptr);
}

} // namespace platform
