/*
 * Reads one table entry by handing its text, groups and words to the caller's functions, and
 * converts names between file and memory. What the functions decline goes to `kept` in its order,
 * so it can be written back.
 */
#include "rtf/entries.h"

#include "rtf/text_codec.h"

namespace client {

bool ReadRtfEntry(C_RtfInput& input, RtfElements& kept, const S_RtfEntryParts& parts)
{
    input.isOk = true;
    while (true) {
        // A complaint by `takeText` is set aside while more text is read, then restored. It thus
        // survives until the closing brace, but Parse and ReadRaw clear it when another piece
        // follows.
        const bool wasOk = std::exchange(input.isOk, true);
        const std::string_view text = ReadRawText(input);
        if (!input.isOk)
            return false;
        input.isOk = wasOk;
        if (!text.empty())
            parts.takeText(text);
        if (input.IsAtEnd())
            return input.Fail(parts.unexpectedEnd);
        if (input.Skip("}"))
            return input.isOk;
        if (input.Peek() == '{') {
            // By returning true, `takeGroup` states that it has moved the input past the group.
            if (parts.takeGroup())
                continue;
            ++input.place;
            auto group = std::make_unique<C_RtfGroup>();
            bool hasSectionBreak = false;
            const bool isWhole = group->ReadRaw(input, hasSectionBreak);
            kept.push_back(std::move(group));
            if (!isWhole)
                return false;
            continue;
        }
        std::unique_ptr<C_RtfControl> word = C_RtfControl::Parse(input);
        if (!word)
            return false;
        if (!parts.takeWord(*word))
            kept.push_back(std::move(word));
    }
}

void AppendRtfName(C_StringU& name, std::string_view raw)
{
    std::u16string text(RtfDecodeText(raw).GetView());
    std::erase_if(text, [](char16_t character) { return character == u';' || character == u'\r'; });
    name.AppendView(text);
}

// Also closes the entry's group, so the caller writes the opening brace only.
void EmitRtfName(C_RtfSink& sink, const C_StringU& name)
{
    sink.EmitText(RtfEncodeText(name).GetView());
    sink.EmitRtfString(";}");
}

} // namespace client
