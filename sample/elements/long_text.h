#pragma once

#include "sample/element.h"
#include "sample/scale.h"

#include "base/records/difference_arrays.h"

namespace sample {

// An editor for texts of many lines. With keywords it is one for scripts, with colours, marks and line numbers.
class LongText : public ElementOf<LongText>
{
public:
    static constexpr Look<LongText> kScrollsAcross{0x100}, kScrollsDown{0x200}; // without the first, lines wrap
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "t", Happening::Value},
                                                {client::COM_SyntaxeditorEvent, "", Happening::Click}};

    LongText(int32_t id, std::string_view text, std::string_view keywords = {})
        : ElementOf(id, keywords.empty() ? client::COM_CreateAsciiEditor : client::COM_CreateSyntaxEditor)
        , mText(text)
        , mKeywords(keywords)
    {
        Framed();
    }

    // Of a plain text: a format such as "X(20)".
    LongText& LimitedBy(int32_t formatId)
    {
        mLengthFormat = formatId;
        return *this;
    }

    static S_Change Value(std::string_view text)
    {
        return {0x10000, [text = std::string(text)](C_Buffer& buffer) { WriteText(buffer, text); }};
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        const bool isScript = !mKeywords.empty();
        if (isScript)
            buffer.WriteStringA(client::C_StringA(mKeywords));
        const int32_t across = isScript ? 0 : 4, down = isScript ? 0 : 3;
        WriteLengths(buffer, {across, down, across, down}); // distance from the frame
        if (isScript) {
            client::C_DifferenceMultiStringArray names;
            names.WriteNested(buffer);
        }
        WriteText(buffer, mText);
        if (!isScript)
            buffer.WriteInt32(mLengthFormat);
    }

private:
    std::string mText;
    std::string mKeywords;
    int32_t mLengthFormat = -1; // any length
};

} // namespace sample
