#include "sample/commands.h"
#include "sample/services/answers.h"

#include "base/text/base64.h"
#include "platform/system/code_pages.h"
#include "platform/system/errors.h"
#include "resources/texts/errors.h"

#include <algorithm>
#include <cctype>

namespace sample {

using namespace client;

namespace {

// Names and addresses are sent in the client's own character set. A name with other letters is encoded as in a mail.
C_StringA Addresses(std::string_view text)
{
    const auto narrow = [](std::string_view part) { return Text(part).ToStringA(); };
    C_StringA sent;
    while (!text.empty()) {
        const size_t end = std::min(text.find('<'), text.size());
        const size_t begin = text.substr(0, end).find_last_of(";:") + 1; // 0: there is none
        std::string_view name = text.substr(begin, end - begin);
        name.remove_prefix(std::min(name.find_first_not_of(' '), name.size()));
        name = name.substr(0, name.find_last_not_of(' ') + 1);
        C_StringA encoded;
        if (narrow(name).ToStringU() == Text(name)) {
            encoded = narrow(name).ConcatText(" ");
        } else {
            if (name.size() > 2 && name.front() == '"' && name.back() == '"')
                name = name.substr(1, name.size() - 2); // in an encoded name, the reader would see these marks
            if (Base64EncodeToStringA(static_cast<int32_t>(name.size()), name.data(), encoded))
                encoded = C_StringA("=?utf-8?B?").Concat(encoded).ConcatText("?= ");
        }
        const size_t next = std::min(text.find(';', end), text.size());
        sent += narrow(text.substr(0, begin)).Concat(encoded).Concat(narrow(text.substr(end, next - end)));
        text.remove_prefix(next);
    }
    return sent;
}

// Names of files, too, are sent in the client's own character set. The client writes the names of its files into the
// mail as they are, so an encoded name reaches the reader whole. The user's own mail program would show it encoded.
C_StringA FileName(std::string_view name, bool isForServer)
{
    constexpr int32_t kLongest = 255; // of all names of files
    const C_StringA narrow = Text(name).ToStringA();
    if (!isForServer || narrow.ToStringU() == Text(name))
        return narrow;
    C_StringA encoded("=?utf-8?Q?"); // never has a "/", behind which the client would read another name
    for (const char c : name)
        encoded.AppendFormat(std::isalnum(static_cast<uint8_t>(c)) || c == '.' ? "%c" : "=%02X",
                             static_cast<uint8_t>(c));
    encoded += "?=";
    return encoded.GetLength() > kLongest ? narrow : encoded;
}

std::u16string ReasonFor(int32_t result)
{
    enum { kNotConnected = 2, kWrongPassword = 9 };
    const int32_t kind = result >> 24 & 0xF;
    if (kind == kWrongPassword)
        return texts::kWrongMailPassword.ForThread();
    return kind == kNotConnected ? SystemErrorText(static_cast<DWORD>(result & 0xFFFFFF)) : std::u16string();
}

} // namespace

Commands& MailService::SendMail(int32_t requestId, S_Mailing mail)
{
    auto& commands = static_cast<Commands&>(*this);
    if (!mail.server.empty()) {
        const size_t colon = std::min(mail.server.find(':'), mail.server.size());
        if (colon + 1 < mail.server.size())
            commands.Setting("SMTP_PORT", std::string_view(mail.server).substr(colon + 1));
        mail.to = "SMTP:" + mail.server.substr(0, colon) + ":" + mail.to;
    }
    const Fields fields = [mail = std::move(mail)](C_Buffer& buffer) {
        enum { kNoMoreFiles = 0, kBytes = 2 };
        buffer.WriteStringA(Addresses(mail.to));
        WriteText(buffer, mail.subject);
        WriteText(buffer, mail.text);
        buffer.WriteStringA(Addresses(mail.from));
        buffer.WriteStringA(C_StringA(mail.user)); // mail servers expect UTF-8
        buffer.WriteStringA(C_StringA(mail.password));
        buffer.WriteInt32(0); // no more header lines
        buffer.WriteStringA({});
        for (const S_Attachment& file : mail.files) {
            buffer.WriteInt32(kBytes);
            buffer.WriteStringA(FileName(file.name, !mail.server.empty()));
            buffer.WriteBlobA(C_StringA::FromBytes(file.content.data(), static_cast<int32_t>(file.content.size())));
        }
        buffer.WriteInt32(kNoMoreFiles);
    };
    return commands.Ask(COM_OOB_SendEmail, requestId, fields, [](S_Event& answer, Commands&) {
        C_Buffer reader = answer.GetAnswerRecord();
        const int32_t result = reader.ReadInt32Or(0);
        C_StringA details; // in English, or in the words of the mail server
        reader.ReadStringA(details);
        details = C_StringA(details.GetView().substr(details.GetView().find("\n535") + 1)); // the rest is in Base64
        details.Trim();
        std::u16string reason = texts::kMailNotSent.ForThread();
        for (const std::u16string& part : {ReasonFor(result), std::u16string(details.ToStringU().GetView())})
            if (!part.empty())
                (reason += u'\n') += part;
        result == 1 ? Succeed(answer) : Fail(answer, Utf8FromWide(reason));
    });
}

} // namespace sample
