// Web requests for the server: opens pages in the user's browser, reads and sends documents, and makes other HTTP
// requests.

#include "control/client_work.h"
#include "control/command_tables.h"

#include "comm/commands.h"
#include "comm/web_requests.h"
#include "resources/texts/connection.h"
#include "services/file_helpers.h"

#include "platform/system/process.h"

#include <algorithm>

namespace client {

namespace {

// --- The browser ----------------------------------------------------------------------------------------------------

// The part before the colon is a host in "localhost:8080/orders" and "www.example.org:81", but not in "tel:4711".
bool IsHostWithPort(std::u16string_view host, std::u16string_view rest)
{
    const size_t end = rest.find_first_not_of(u"0123456789", 1);
    if (end == rest.npos)
        return rest.size() > 1 && (host == u"localhost" || host.find(u'.') != host.npos);
    return end > 1 && (rest[end] == u'/' || rest[end] == u'?' || rest[end] == u'#');
}

bool IsPath(std::u16string_view text)
{
    const bool hasDrive = text.size() > 1 && text[1] == u':';
    return hasDrive || (!text.empty() && std::u16string_view(u":/\\?#").find(text[0]) != text.npos);
}

// Completes addresses as browsers do: "www.example.org", "localhost:8080/orders", "C:\Orders\5.html". Only paths have
// variables, such as %HOME%: a percent sign in an address belongs to it.
C_StringU CompleteAddress(const C_StringU& typed)
{
    C_StringU path = typed;
    path.ExpandEnvironmentStrings();
    if (IsPath(path.GetView()))
        return GetFileAddress(path);
    if (typed.StartsWith(u"file:"))
        return GetFileAddress(typed);
    const std::u16string_view text = typed.GetView();
    const size_t end = std::min(text.find_first_of(u":/\\?#"), text.size()); // the end of the first word
    const std::u16string_view rest = text.substr(end);
    const bool isWhole = rest.starts_with(u':') && !IsHostWithPort(text.substr(0, end), rest);
    return isWhole ? typed : C_StringU(u"http://").Concat(typed);
}

// The answer does not tell whether there is a browser.
void OnPageOpen(C_ServerCommand& command)
{
    C_StringU address, unused;
    command.reader.ReadMultiStringU(address);
    command.reader.ReadMultiStringU(unused);
    OpenUrl(CompleteAddress(address).GetView());
    command.Answer(0);
}

// --- Common parts of the transfers ----------------------------------------------------------------------------------

// Keeps the windows alive during a transfer and shows the user its progress.
class C_Transfer
{
public:
    explicit C_Transfer(C_ServerCommand& command)
        : mWork(ControllerOf(command))
    {
        const C_StringU text = texts::kTransferring.ForThread();
        auto keepWaiting = [this, text](const C_StringU& progress) {
            C_StringU shown;
            shown.Format(text.GetText(), progress.GetText());
            return mWork.Continue(shown);
        };
        mPrevious = std::exchange(GetHttpState().keepWaiting, std::move(keepWaiting));
    }
    ~C_Transfer() { GetHttpState().keepWaiting = std::move(mPrevious); }
    C_Transfer(const C_Transfer&) = delete;
    C_Transfer& operator=(const C_Transfer&) = delete;

private:
    C_ClientWork mWork;
    std::function<bool(const C_StringU&)> mPrevious;
};

void ReadLogin(C_Buffer& reader, S_WebSettings& settings)
{
    for (C_StringU* text : {&settings.proxy, &settings.user, &settings.password}) {
        text->Clear();
        reader.ReadMultiStringU(*text);
    }
}

void ReadContentType(C_Buffer& reader, S_WebSettings& settings)
{
    C_StringA type;
    reader.ReadMultiStringA(type);
    settings.header.SetContentType(type);
}

// Missing fields don't change the settings.
void ReadOptions(C_Buffer& reader, S_WebSettings& settings)
{
    reader.ReadBool(settings.sendsLogin);
    reader.ReadInt32(settings.timeout);
    C_StringA lines;
    if (reader.ReadStringA(lines))
        settings.header.lines.SplitA(lines, "\n");
}

C_StringA ReadBody(C_Buffer& reader)
{
    const int32_t size = reader.ReadInt32Or(0);
    const auto left = static_cast<int32_t>(reader.GetBytesLeft());
    const bool isWhole = size >= 0 && size <= left;
    // After a wrong length the rest of the record can't be read, so it is used up.
    C_StringA body = C_StringA::Sized(isWhole ? size : left);
    reader.ReadBytes(body.GetBytesForWrite(), body.GetByteLength());
    return isWhole ? body : C_StringA();
}

void WriteBody(const S_WebResult& result, C_Buffer& answer)
{
    answer.WriteInt32(static_cast<int32_t>(result.body.size()));
    answer.WriteBytes(result.body.data(), static_cast<int64_t>(result.body.size()));
}

// The body is freed before the answer is sent, because it may be large.
void Answer(C_ServerCommand& command, bool isDone, void (*write)(const S_WebResult& result, C_Buffer& answer))
{
    S_WebResult& result = GetHttpState().result;
    C_Buffer answer = C_Buffer::WithCapacity(static_cast<int32_t>(result.body.size() + result.headers.size()) + 64);
    answer.WriteBoolByte(isDone);
    if (isDone)
        write(result, answer);
    else
        answer.WriteStringKindA(result.errorText);
    result.body = {};
    command.Answer(answer);
}

// --- Documents ------------------------------------------------------------------------------------------------------

template <DocumentPart part> void AnswerDocument(C_ServerCommand& command, bool isDone)
{
    Answer(command, isDone, [](const S_WebResult& received, C_Buffer& answer) {
        if constexpr (part == DocumentPart::Text)
            answer.WriteMultiString(received.GetText());
        else if constexpr (part == DocumentPart::Bytes)
            WriteBody(received, answer);
        else
            answer.WriteStringKindA(C_StringA(std::string_view(received.headers)));
    });
}

C_StringU ReadAddress(C_ServerCommand& command, S_WebSettings& settings)
{
    ReadLogin(command.reader, settings);
    if (command.GetProtocol() >= since::kContentTypes)
        ReadContentType(command.reader, settings);
    else
        settings.header.SetContentType({});
    C_StringU url;
    command.reader.ReadMultiStringU(url);
    return url;
}

template <DocumentPart part> void OnPageRead(C_ServerCommand& command)
{
    S_WebSettings settings = GetWebSettings();
    const C_StringU url = ReadAddress(command, settings);
    ReadOptions(command.reader, settings);
    SetWebSettings(std::move(settings));
    const C_Transfer transfer(command);
    AnswerDocument<part>(command, ReadUrl(url, part));
}

template <DocumentPart part, bool isPost> void OnSend(C_ServerCommand& command)
{
    S_WebSettings settings = GetWebSettings();
    const C_StringU url = ReadAddress(command, settings);
    const C_StringA body = ReadBody(command.reader);
    ReadOptions(command.reader, settings);
    SetWebSettings(std::move(settings));
    const C_Transfer transfer(command);
    AnswerDocument<part>(command, part == DocumentPart::Text ? UploadUrlText(url, body, isPost)
                                                             : UploadUrlBlob(url, body, isPost));
}

// --- Other requests -------------------------------------------------------------------------------------------------

void OnExecute(C_ServerCommand& command)
{
    C_Buffer& reader = command.reader;
    S_WebSettings settings;
    ReadLogin(reader, settings);
    ReadContentType(reader, settings);
    ReadOptions(reader, settings);
    C_StringA method;
    C_StringU url;
    reader.ReadMultiStringA(method);
    reader.ReadMultiStringU(url);
    const C_StringA body = ReadBody(reader);
    C_HTTP_Header header;
    header.lines = settings.header.lines;
    SetWebSettings(std::move(settings));
    const C_Transfer transfer(command);
    Answer(command, ExecuteHttpRequest(url, method, body, header), [](const S_WebResult& received, C_Buffer& answer) {
        answer.WriteInt32(received.status);
        answer.WriteStringA(C_StringA(std::string_view(received.headers)));
        WriteBody(received, answer);
    });
}

using E = S_CommandEntry;
constexpr E kWebCommands[] = {
    {COM_OOB_OpenURL, E::kRequest, OnPageOpen},
    {COM_OOB_ReadURL_Text, E::kRequest, OnPageRead<DocumentPart::Text>},
    {COM_OOB_ReadURL_Blob, E::kRequest, OnPageRead<DocumentPart::Bytes>},
    {COM_OOB_ReadURL_Head, E::kRequest, OnPageRead<DocumentPart::Headers>},
    {COM_OOB_PostURL_Text, E::kRequest, OnSend<DocumentPart::Text, true>},
    {COM_OOB_PutURL_Text, E::kRequest, OnSend<DocumentPart::Text, false>},
    {COM_OOB_PostURL_Blob, E::kRequest, OnSend<DocumentPart::Bytes, true>},
    {COM_OOB_PutURL_Blob, E::kRequest, OnSend<DocumentPart::Bytes, false>},
    {COM_OOB_HTTP_ExecuteRequest, E::kRequest, OnExecute},
};

} // namespace

std::span<const S_CommandEntry> GetWebCommands()
{
    return kWebCommands;
}

} // namespace client
