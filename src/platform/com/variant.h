// One value of any type, as objects pass them to each other.
#pragma once

#include "platform/com/bstr.h"
#include "platform/com/unknown.h"

#include <string>
#include <string_view>

namespace platform {

class IDispatch;
class IRecordInfo;
struct SAFEARRAY;

using VARTYPE = uint16_t;
using LCID = DWORD;
using VARIANT_BOOL = int16_t;
using DATE = double; // days since 30 December 1899
using SCODE = HRESULT;

inline constexpr VARIANT_BOOL VARIANT_TRUE = -1;
inline constexpr VARIANT_BOOL VARIANT_FALSE = 0;

enum : VARTYPE {
    VT_EMPTY = 0,
    VT_NULL = 1,
    VT_I2 = 2,
    VT_I4 = 3,
    VT_R4 = 4,
    VT_R8 = 5,
    VT_CY = 6,
    VT_DATE = 7,
    VT_BSTR = 8,
    VT_DISPATCH = 9,
    VT_ERROR = 10,
    VT_BOOL = 11,
    VT_VARIANT = 12,
    VT_UNKNOWN = 13,
    VT_DECIMAL = 14,
    VT_I1 = 16,
    VT_UI1 = 17,
    VT_UI2 = 18,
    VT_UI4 = 19,
    VT_I8 = 20,
    VT_UI8 = 21,
    VT_INT = 22,
    VT_UINT = 23,
    VT_VOID = 24,
    VT_HRESULT = 25,
    VT_PTR = 26,
    VT_SAFEARRAY = 27,
    VT_CARRAY = 28,
    VT_USERDEFINED = 29,
    VT_LPSTR = 30,
    VT_LPWSTR = 31,
    VT_RECORD = 36,
    VT_VECTOR = 0x1000,
    VT_ARRAY = 0x2000,
    VT_BYREF = 0x4000,
    VT_TYPEMASK = 0xFFF,
};

// An amount of money in ten-thousandths.
struct CY
{
    LONGLONG int64;
};

// A number of 96 bits, divided by ten as often as the scale says.
struct DECIMAL
{
    BYTE scale; // 0 to 28
    BYTE sign;  // 0x80: less than 0
    ULONG Hi32;
    ULONGLONG Lo64;
};

struct VARIANT
{
    VARTYPE vt = VT_EMPTY;
    union {
        LONGLONG llVal = 0;
        ULONGLONG ullVal;
        LONG lVal;
        BYTE bVal;
        SHORT iVal;
        float fltVal;
        double dblVal;
        VARIANT_BOOL boolVal;
        SCODE scode;
        CY cyVal;
        DATE date;
        BSTR bstrVal;
        IUnknown* punkVal;
        IDispatch* pdispVal;
        SAFEARRAY* parray;
        CHAR cVal;
        USHORT uiVal;
        ULONG ulVal;
        INT intVal;
        UINT uintVal;
        DECIMAL decVal;
        struct
        {
            void* pvRecord;
            IRecordInfo* pRecInfo;
        };
        // With VT_BYREF: what the value refers to but does not own.
        void* byref;
        BYTE* pbVal;
        SHORT* piVal;
        LONG* plVal;
        LONGLONG* pllVal;
        float* pfltVal;
        double* pdblVal;
        VARIANT_BOOL* pboolVal;
        SCODE* pscode;
        CY* pcyVal;
        DATE* pdate;
        BSTR* pbstrVal;
        IUnknown** ppunkVal;
        IDispatch** ppdispVal;
        SAFEARRAY** pparray;
        VARIANT* pvarVal;
        CHAR* pcVal;
        USHORT* puiVal;
        ULONG* pulVal;
        ULONGLONG* pullVal;
        INT* pintVal;
        UINT* puintVal;
        DECIMAL* pdecVal;
    };
};
using VARIANTARG = VARIANT;

inline void VariantInit(VARIANT* value)
{
    *value = VARIANT();
}

// Frees what the value owns, never what it refers to, and leaves it empty. Plain memory (VT_PTR, VT_LPSTR, VT_LPWSTR)
// is not freed.
HRESULT VariantClear(VARIANT* value);
// Clears the target first. Texts are copied; an object is shared and counts one user more.
HRESULT VariantCopy(VARIANT* target, const VARIANT* source);
// Copies what a reference refers to.
HRESULT VariantCopyInd(VARIANT* target, const VARIANT* source);

inline constexpr WORD VARIANT_NOVALUEPROP = 1;
inline constexpr WORD VARIANT_ALPHABOOL = 2; // "True" and "False" instead of -1 and 0

// Fractions become integers by rounding half to even; what does not fit is DISP_E_OVERFLOW, what cannot be read as the
// type DISP_E_TYPEMISMATCH. Numbers have a decimal point and dates are written 2024-12-31 23:59:59, whatever the
// language. Source and target may be the same; on failure the target stays as it is.
HRESULT VariantChangeType(VARIANT* target, const VARIANT* source, WORD flags, VARTYPE type);

// A value that clears itself.
class Variant : public VARIANT
{
public:
    Variant() = default;
    Variant(std::u16string_view text)
    {
        vt = VT_BSTR;
        bstrVal = MakeBstr(text);
    }
    Variant(const WCHAR* text)
        : Variant(std::u16string_view(text ? text : u""))
    {
    }
    Variant(LONG number)
    {
        vt = VT_I4;
        lVal = number;
    }
    Variant(double number)
    {
        vt = VT_R8;
        dblVal = number;
    }
    Variant(bool truth)
    {
        vt = VT_BOOL;
        boolVal = truth ? VARIANT_TRUE : VARIANT_FALSE;
    }
    Variant(IDispatch* object);
    Variant(const VARIANT& other) { VariantCopy(this, &other); }
    Variant(const Variant& other)
        : Variant(static_cast<const VARIANT&>(other))
    {
    }
    Variant(Variant&& other) noexcept
        : VARIANT(other)
    {
        other.vt = VT_EMPTY;
    }
    ~Variant() { VariantClear(this); }
    Variant& operator=(Variant other) noexcept
    {
        std::swap(static_cast<VARIANT&>(*this), static_cast<VARIANT&>(other));
        return *this;
    }

    std::u16string Text() const; // empty for what has no text
    void MoveTo(VARIANT* target) // which may be null
    {
        if (!target)
            return;
        VariantClear(target);
        *target = *this;
        vt = VT_EMPTY;
    }
};

} // namespace platform
