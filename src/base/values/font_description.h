// A font as server and settings write it, for example "Arial 10 B".
#pragma once

#include "base/records/archive.h"

namespace client {

enum FontStyle : int16_t {
    kFontUnderline = 0x1,
    kFontBold = 0x2,
    kFontItalic = 0x4,
    kFontStrikeOut = 0x8,
    kFontP = 0x10,
    kFontX = 0x20,
    kFontH = 0x40,
    kFontD = 0x100,
};

enum FontRendering : int16_t {
    kFontRenderW = 0x1,
    kFontSmooth = 0x2,
};

// It closes no record.
class C_FontDescription : public C_ArchivObject
{
public:
    C_FontDescription() = default;
    C_FontDescription(const C_MultiString& faceName, int32_t points, int16_t styleFlags = 0, int16_t renderingFlags = 0)
        : face(faceName)
        , size(points)
        , style(styleFlags)
        , rendering(renderingFlags)
    {
    }
    // The face stays empty when the text cannot be parsed.
    explicit C_FontDescription(const C_StringA& text);

    static const C_FontDescription& GetDefault();

    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    C_MultiString face;
    int32_t size = 0;
    int16_t style = 0;
    int16_t rendering = 0;
};

C_StringU FormatFontDescription(const C_MultiString& face, int32_t size, int16_t style);

// These return false when the text has no face. Without a style in the text, the narrow parser returns style 0 and the
// UTF-16 parser -1.
bool ParseFontDescriptionA(const C_StringA& text, C_StringA& face, int32_t& size, int16_t& style, int16_t& rendering);
bool ParseFontDescriptionW(const C_StringU& text, C_StringU& face, int32_t& size, int16_t& style, int16_t& rendering);
bool ParseFontDescription(C_MultiString& face, const C_MultiString& text, int32_t& size, int16_t& style,
                          int16_t& rendering);

int32_t FontStyleToGdiplus(int16_t style);

} // namespace client
