#include "sample/commands.h"
#include "sample/services/answers.h"

#include "platform/system/code_pages.h"
#include "resources/texts/errors.h"

namespace sample {

using namespace client;

Commands& MailService::SendMail(int32_t requestId, S_Mailing mail)
{
    if (!mail.server.empty())
        mail.to = "SMTP:" + mail.server + ":" + mail.to;
    const Fields fields = [mail = std::move(mail)](C_Buffer& buffer) {
        enum { kNoMoreFiles = 0, kBytes = 2 };
        buffer.WriteStringA(C_StringA(mail.to));
        WriteText(buffer, mail.subject);
        WriteText(buffer, mail.text);
        for (const std::string* text : {&mail.from, &mail.user, &mail.password})
            buffer.WriteStringA(C_StringA(*text));
        buffer.WriteInt32(0); // no more header lines
        buffer.WriteStringA({});
        for (const S_Attachment& file : mail.files) {
            buffer.WriteInt32(kBytes);
            buffer.WriteStringA(Text(file.name).ToStringA());
            buffer.WriteBlobA(C_StringA::FromBytes(file.content.data(), static_cast<int32_t>(file.content.size())));
        }
        buffer.WriteInt32(kNoMoreFiles);
    };
    return static_cast<Commands&>(*this).Ask(COM_OOB_SendEmail, requestId, fields, [](S_Event& answer, Commands&) {
        C_Buffer reader = answer.GetAnswerRecord();
        const bool isSent = reader.ReadInt32Or(0) == 1;
        C_StringA details; // in English, or in the words of the mail server
        reader.ReadStringA(details);
        std::u16string reason = texts::kMailNotSent.ForThread();
        if (!details.IsEmpty())
            (reason += u'\n') += details.ToStringU().GetView();
        isSent ? Succeed(answer) : Fail(answer, Utf8FromWide(reason));
    });
}

} // namespace sample
