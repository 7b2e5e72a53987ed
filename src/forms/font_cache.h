// Fonts by the numbers under which the server names them.
#pragma once

#include "base/records/containers.h"
#include "graphics/drawing/fonts.h"
#include "platform/draw/text.h"

namespace client {

class C_Client__FontCacheEntry : public C_LibID
{
public:
    using C_LibID::C_LibID;

    HFONT GetFont();
    HFONT GetBoldToggledFont();
    int32_t GetLineHeight();

    C_MultiString fontText; // "Arial 8"

private:
    std::unique_ptr<C_Font> mFont;
    int32_t mLineHeight = -1;
};

class C_Client__FontCache
{
public:
    // Numbers that are known already keep their font.
    void Read(C_Buffer& reader);

    HFONT GetFont(uint16_t id) const; // the default font for an unknown id
    HFONT GetBoldToggledFont(uint16_t id) const;
    int32_t GetLineHeight(uint16_t id) const;
    C_MultiString GetFontText(uint16_t id) const;
    bool HasFont(uint16_t id) const { return mEntries.FindByShortId(id) != nullptr; }

private:
    T_D_IdList<C_Client__FontCacheEntry> mEntries;
};

HFONT GetDefaultFont();
HFONT GetMessageFont(); // of message boxes
const TEXTMETRIC& GetDefaultTextMetrics();

} // namespace client
