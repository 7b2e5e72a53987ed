// The styles that the server offers for its documents, and with it every editor of rich text.
#pragma once

#include "base/records/archive.h"
#include "base/values/font_description.h"

#include <map>
#include <string>

namespace client {

class C_RichTextEngine;

// How a style looks in one language. `Write` closes a record of its own, as in the other classes here.
class C_RtfStyleLanguage : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    int16_t language = -1; // dialling code of a country
    C_FontDescription font;
    int32_t paragraphFlags = 0;
    int32_t first = 0; // indent of the first line, added to `left`
    int32_t left = 0;
    int32_t right = 0;
    int32_t before = 0;
    int32_t after = 0;
    int32_t lineSpacing = 0;
    int32_t spacingMode = 0; // bit 0: the line spacing is in hundredths of a line, beyond the first
};

class C_RtfStyle : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    const C_RtfStyleLanguage* FindLanguage(int16_t language) const;

    std::u16string name;
    int32_t kind = 0;
    std::map<int16_t, C_RtfStyleLanguage> languages;
};

class C_RtfStyleList : public C_ArchivObject
{
public:
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override; // adds the styles whose names are new

    // Takes each style's look in `language`, or else in the server's second language. A style that has neither only
    // gets its name.
    void ApplyStyleList(C_RichTextEngine& engine, int16_t language) const;
    void SetSecondLanguage(int16_t language) { mSecondLanguage = language; }

private:
    std::map<std::u16string, C_RtfStyle> mStyles;
    int16_t mSecondLanguage = -1;
};

C_RtfStyleList& GetRtfStyleList(); // one list for the process

} // namespace client
