#pragma once

#include "sample/element.h"
#include "sample/scale.h"

#include "base/records/difference_arrays.h"

namespace sample {

// An editor for long texts. With keywords it becomes an editor for scripts, with coloured syntax, markers and line
// numbers.
class LongText : public ElementOf<LongText>
{
public:
    // Without kScrollsAcross, long lines wrap.
    static constexpr Look<LongText> kScrollsAcross{0x100}, kScrollsDown{0x200};
    // The tab key goes to the next element; otherwise it writes a tab. Texts without keywords have it by default.
    static constexpr Look<LongText> kTabLeaves{0x1000};
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "t", Happening::Value},
                                                {client::COM_SyntaxeditorEvent, "", Happening::Click}};

    LongText(int32_t id, std::string_view text, std::string_view keywords = {})
        : ElementOf(id, keywords.empty() ? client::COM_CreateAsciiEditor : client::COM_CreateSyntaxEditor)
        , mText(text)
        , mKeywords(keywords)
    {
        Framed();
        if (keywords.empty())
            With(kTabLeaves);
    }

    // Limits the length of a plain text by a format of Commands::Formats, such as format::Letters(20).
    LongText& LimitedBy(int32_t formatId)
    {
        mLengthFormat = formatId;
        return *this;
    }

    static S_Change Value(std::string_view text)
    {
        return {0x10000, [text = std::string(text)](C_Buffer& buffer) { WriteText(buffer, text); }};
    }
    static S_Change Limit(int32_t formatId) // -1: any length
    {
        return {0x20000, [formatId](C_Buffer& buffer) { buffer.WriteInt32(formatId); }};
    }
    static S_Change CaretAtEnd() // a new value leaves it between the same letters, if they are still there
    {
        return {0x8000, [](C_Buffer& buffer) {
                    constexpr int32_t kSelect = 0x20000004;
                    C_Buffer characters; // from the first to the last; here there is none between them
                    WriteInt32s(characters, {INT32_MAX, 0});
                    buffer.WriteInt32(kSelect);
                    buffer.WriteBlob(characters);
                    buffer.WriteInt32(kNone);
                }};
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        const bool isScript = !mKeywords.empty();
        if (isScript)
            buffer.WriteStringA(client::C_StringA(mKeywords));
        const int32_t across = isScript ? 0 : 4, down = isScript ? 0 : 3;
        WriteLengths(buffer, {across, down, across, down}); // the distances between frame and text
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
