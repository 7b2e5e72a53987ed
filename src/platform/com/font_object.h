// A font as an object, from which components take the font for their texts.
#pragma once

#include "platform/com/dispatch.h"

namespace platform {

inline constexpr GUID IID_IFontDisp{0xBEF6E003, 0xA874, 0x101A, {0x8B, 0xBA, 0x00, 0xAA, 0x00, 0x30, 0x0C, 0xAB}};

inline constexpr DISPID DISPID_FONT_NAME = 0;
inline constexpr DISPID DISPID_FONT_SIZE = 2; // in points
inline constexpr DISPID DISPID_FONT_BOLD = 3;
inline constexpr DISPID DISPID_FONT_ITALIC = 4;
inline constexpr DISPID DISPID_FONT_UNDER = 5;
inline constexpr DISPID DISPID_FONT_STRIKE = 6;
inline constexpr DISPID DISPID_FONT_WEIGHT = 7;

struct FONTDESC
{
    UINT cbSizeofstruct = sizeof(FONTDESC);
    const WCHAR* lpstrName = nullptr;
    CY cySize = {};
    SHORT sWeight = 400;
    SHORT sCharset = 1;
    BOOL fItalic = FALSE;
    BOOL fUnderline = FALSE;
    BOOL fStrikethrough = FALSE;
};

// Returns IDispatch or IID_IFontDisp, which are the same interface.
HRESULT OleCreateFontIndirect(const FONTDESC* description, const GUID& iid, void** font);

} // namespace platform
