#include "sample/commands.h"
#include "sample/services/answers.h"

#include "platform/system/code_pages.h"

namespace sample {

using namespace client;

namespace {

void HearCopied(S_Event& answer, Commands&)
{
    answer.GetNumber(1) == 1 ? Succeed(answer) : Fail(answer, texts::kNothingCopied);
}

// Any other status: the text has the width that was asked for.
enum TextStatus : int8_t { kNothing = 0, kNarrow = 5, kWide = 6 };

Commands& AskForText(Commands& commands, int32_t code, int32_t requestId, Commands::Listen listen)
{
    return commands.Ask(
        code, requestId, [](C_Buffer& buffer) { buffer.WriteInt8(0); }, std::move(listen));
}

void HearWide(S_Event& answer, Commands&)
{
    C_Buffer reader = answer.GetAnswerRecord();
    C_StringU text;
    C_StringA narrow;
    if (reader.ReadInt8Or(kNothing) != kNarrow)
        reader.ReadStringU(text);
    else if (reader.ReadStringA(narrow))
        text = narrow.ToStringU();
    Succeed(answer, {Utf8FromWide(text.GetView())});
}

} // namespace

Commands& ClipboardService::CopyText(int32_t requestId, std::string_view text)
{
    constexpr int8_t kWideText = 2;
    const Fields fields = [text = std::string(text)](C_Buffer& buffer) {
        buffer.WriteInt8(kWideText);
        buffer.WriteStringU(Text(text));
    };
    return static_cast<Commands&>(*this).Ask(COM_OOB_UpdateClipboard, requestId, fields, HearCopied);
}

Commands& ClipboardService::CopyPicture(int32_t requestId, int32_t pictureId)
{
    constexpr int8_t kGraphic = 4;
    const Fields fields = [pictureId](C_Buffer& buffer) {
        buffer.WriteInt8(kGraphic);
        buffer.WriteInt32(pictureId);
    };
    return static_cast<Commands&>(*this).Ask(COM_OOB_UpdateClipboard, requestId, fields, HearCopied);
}

// The client sends a text only once: when it is asked again, it answers that nothing has changed. A question for the
// other text width resets that, so PasteText always asks for the narrow text first.
Commands& ClipboardService::PasteText(int32_t requestId)
{
    const auto hearNarrow = [requestId](S_Event& answer, Commands& next) {
        const int8_t status = answer.GetAnswerRecord().ReadInt8Or(kNothing);
        if (status == kNothing)
            Fail(answer, texts::kNothingToPaste);
        else if (status == kWide)
            HearWide(answer, next);
        else
            AskForText(next, COM_OOB_QKC_XCV_ReadStringU, requestId, HearWide);
    };
    return AskForText(static_cast<Commands&>(*this), COM_OOB_QKC_XCV_ReadStringA, requestId, hearNarrow);
}

} // namespace sample
