// Sends mails for the server. Attached files arrive as data and are stored in a temporary folder until the mail is
// sent.

#include "control/client_work.h"
#include "control/command_tables.h"

#include "base/process/client_settings.h"
#include "base/process/registry_access.h"
#include "base/process/temporary_files.h"
#include "comm/commands.h"
#include "diagnostics/log_file.h"
#include "graphics/values/drawn_bitmap_value.h"
#include "resources/texts/connection.h"
#include "services/file_helpers.h"
#include "services/mail/sending.h"

#include "platform/system/background_work.h"
#include "platform/system/clock.h"
#include "platform/window/window.h"

#include <filesystem>
#include <sys/stat.h>

namespace client {

namespace {

// --- Files ----------------------------------------------------------------------------------------------------------

constexpr char16_t kFolderStart[] = u"qdfec-";

// A temporary folder that only the user can read.
class C_MailFolder
{
public:
    // `mkdir` fails for a name that exists, so a folder that it creates is new and belongs to this
    // object alone. Each further attempt changes the last part of the name through `tick + i`. If
    // all attempts fail, `mPath` stays empty, and `Store` then refuses every file.
    C_MailFolder()
    {
        constexpr int kAttempts = 1000;
        const DWORD tick = GetTickCount();
        for (DWORD i = 0; i < kAttempts && mPath.IsEmpty(); ++i) {
            C_StringU path = GetTempDirectory();
            path.AppendFormat(u"%s%08x-%08x", kFolderStart, static_cast<uint32_t>(UnixTime()), tick + i);
            if (mkdir(MapPath(path.GetText()).c_str(), S_IRWXU) == 0)
                mPath = path;
        }
    }
    ~C_MailFolder()
    {
        // With an error code, `remove_all` reports a file that can't be deleted without an
        // exception, which must not leave a destructor.
        std::error_code ignored;
        if (!mPath.IsEmpty() && !mbKept)
            std::filesystem::remove_all(MapPath(mPath.GetText()), ignored);
    }
    // Two objects with the same path would both delete the folder, so it is shared through a
    // pointer instead.
    C_MailFolder(const C_MailFolder&) = delete;
    C_MailFolder& operator=(const C_MailFolder&) = delete;

    void Keep() { mbKept = true; }

    // Each file gets its own subfolder, since two files may have the same name. Empty when the file can't be stored.
    C_StringU Store(const C_StringA& name, std::span<const uint8_t> bytes)
    {
        // The name comes from the server, so only its last part is used. "." and ".." are refused
        // below because they would name a folder and not a file.
        const C_StringU plain = GetPathFileNamePart(name.ToStringU());
        C_StringU path = mPath;
        // The counter makes the subfolders differ: two files called "a.txt" become "\1\a.txt" and
        // "\2\a.txt". It also grows when storing fails, so a number is not used twice.
        path.AppendFormat(u"\\%d", ++mFiles);
        if (mPath.IsEmpty() || plain.IsEmpty() || plain == u"." || plain == u".." || !CreateDirectory(path.GetText()))
            return {};
        path = path.Concat(u"\\").Concat(plain);
        const HANDLE file = CreateFile(path.GetText(), GENERIC_WRITE, 0, nullptr, CREATE_NEW);
        if (file == INVALID_HANDLE_VALUE)
            return {};
        DWORD written = 0;
        const bool isWritten = WriteFile(file, bytes.data(), static_cast<DWORD>(bytes.size()), &written);
        // `CloseHandle` stands first so that the file is closed even when writing failed. A file
        // that was written only in part counts as not stored.
        return CloseHandle(file) && isWritten && written == bytes.size() ? path : C_StringU();
    }

private:
    C_StringU mPath;
    int32_t mFiles = 0;
    bool mbKept = false;
};

// Mail programs read the files when the mail is sent, perhaps hours later, so the folders are kept for a day.
void RemoveOldFolders()
{
    constexpr auto kAge = std::chrono::hours(24);
    std::error_code error;
    const std::filesystem::path folder = MapPath(GetTempDirectory().GetText());
    for (const auto& entry : std::filesystem::directory_iterator(folder, error)) {
        const bool isOld = std::filesystem::file_time_type::clock::now() - entry.last_write_time(error) > kAge;
        // An entry whose time could not be read is left alone, and so is everything without this
        // client's prefix, as the temporary directory is shared with other programs.
        if (!error && isOld && entry.path().filename().u16string().starts_with(kFolderStart))
            std::filesystem::remove_all(entry.path(), error);
    }
}

C_StringA ReadBitmapFile(C_Buffer& reader)
{
    // Turns the picture into the bytes of a BMP file. The screen's device context is needed only
    // to create the bitmap and is released at once; the bitmap itself must live until its pixels
    // are copied.
    C_BitmapValueMFC value;
    value.ReadNested(reader);
    const HDC screen = GetDC(0);
    const HBITMAP bitmap = CreateDDB(value, screen);
    ReleaseDC(0, screen);
    const std::vector<uint8_t> file = PackedDIBToBmpFileImage(BitmapToPackedDIB(bitmap));
    DeleteObject(bitmap);
    return C_StringA::FromBytes(file.data(), static_cast<int32_t>(file.size()));
}

// Returns the name of a file that could not be stored; empty when all were.
C_StringA ReadAttachments(C_Buffer& reader, C_MailFolder& folder, C_StringList& paths)
{
    // The values are those of the package: 0 ends the list, 1 to 3 tell how the content is coded.
    // A number that can't be read also counts as the end, so a package that is cut short doesn't
    // loop.
    enum { kEnd, kBitmap, kBytes, kText };
    C_StringA lost;
    for (int32_t kind = reader.ReadInt32Or(kEnd); kind != kEnd; kind = reader.ReadInt32Or(kEnd)) {
        C_StringA name, content;
        if (!reader.ReadStringA(name))
            break;
        if (kind == kBitmap)
            content = ReadBitmapFile(reader);
        else if (kind == kBytes)
            reader.ReadBlobA(content);
        else if (kind == kText)
            reader.ReadStringA(content);
        else
            continue;
        // A failure doesn't stop the loop, so the files after it are still read and stored. If
        // several fail, the last name is returned.
        const C_StringU path = folder.Store(name, content.GetBytes());
        if (path.IsEmpty())
            lost = name;
        else
            paths.Add(path);
    }
    return lost;
}

// --- The request ----------------------------------------------------------------------------------------------------

void ReadText(C_Buffer& reader, int32_t protocol, C_MultiString& text)
{
    // Older servers send a single narrow string here. If it can't be read, `text` stays as it was.
    C_StringA narrow;
    if (protocol >= since::kMailKinds)
        reader.ReadMultiString(text);
    else if (reader.ReadStringA(narrow))
        text = narrow;
}

void ReadMail(C_Buffer& reader, int32_t protocol, S_Mail& mail, S_MailAccess& access)
{
    // The order of the reads is the format of the package. Fields that a server's version does not
    // know yet are skipped and keep their initial values.
    reader.ReadStringA(mail.recipients);
    ReadText(reader, protocol, mail.subject);
    ReadText(reader, protocol, mail.body);
    if (protocol >= since::kMailSenders)
        reader.ReadStringA(mail.sender);
    // Applies to old servers, which send no sender, and to newer ones that leave it empty.
    if (mail.sender.IsEmpty())
        mail.sender = "Dozizidaziv";
    if (protocol >= since::kMailLogins) {
        reader.ReadStringA(access.userName);
        reader.ReadStringA(access.password);
    }
    if (protocol >= since::kMailHeaderLines)
        reader.ReadStringArrayA(mail.extraHeaderLines);
    C_StringA unused;
    if (protocol >= since::kMailPrograms)
        reader.ReadStringA(unused); // whether the mail program shows the mail; it always does
}

void LogMail(const S_Mail& mail)
{
    const auto log = g_SendMailLog.Get();
    if (!log)
        return;
    log->Log("// **********  Sendmail-Command received from server.");
    log->DumpStringA("strRecpts", mail.recipients);
    log->DumpStringA("strFrom", mail.sender);
    log->DumpStringA("strTitle", mail.subject.GetA());
    log->DumpStringA("strBody", mail.body.GetA());
    log->DumpVariable("strAAttachments", "C_StringAArray");
    log->Printf("        Values : Length = %d items", mail.attachments.GetCount());
    for (int32_t i = 0; i < mail.attachments.GetCount(); ++i)
        log->Printf("%s[%d]", mail.attachments[i].ToStringA().GetText(), i);
    log->StackTrace();
}

S_MailErrorState Send(const S_Mail& mail, S_MailAccess access, C_MailFolder& folder)
{
    // The prefix of the recipients chooses the way: with "SMTP:" the client talks to the mail
    // server itself, otherwise the user's mail program gets the mail. `access` is a copy because
    // server and port are filled in here, from the settings of this machine.
    if (mail.recipients.StartsWith("SMTP:")) {
        access.server = RegReadStringValue(kMachineSettings, u"2\\SMTP-Server").ToStringA();
        access.port = g_ClientSettings.smtpPort;
        return SendMailViaSmtp(mail, access);
    }
    // Only this way leaves folders behind, so it also clears up the old ones.
    RemoveOldFolders();
    S_MailErrorState state = SendMailViaProgram(mail);
    // After a failure, or without attachments, nobody will read the folder any more, and its
    // destructor removes it.
    if (state.IsSent() && mail.attachments.GetCount() > 0)
        folder.Keep();
    return state;
}

// Sends the mail on another thread, so that the windows stay alive. When the user closes the client, it does not wait
// for the mail server.
S_MailErrorState SendAside(C_DeskFrontController& controller, S_Mail mail, const S_MailAccess& access,
                           std::shared_ptr<C_MailFolder> folder)
{
    // The work may go on after this function has returned, so it must not refer to anything local.
    // It holds copies of mail and access and shares the state and the folder, whose files
    // therefore exist until the last owner is gone.
    const auto state = std::make_shared<S_MailErrorState>();
    C_ClientWork waiting(controller);
    const bool isDone =
        platform::RunInBackground([state, mail, access, folder] { *state = Send(mail, access, *folder); },
                                  [&](DWORD) { return waiting.Continue(texts::kSendingMail.ForThread()); });
    // When the wait was broken off, `*state` must not be read, as the other thread may still write
    // to it. The cancellation is reported instead.
    return isDone ? *state : S_MailErrorState{MailErrorKind::NotSent, ERROR_INTERNET_OPERATION_CANCELLED};
}

void OnSendMail(C_ServerCommand& command)
{
    const int32_t protocol = command.GetProtocol();
    S_Mail mail;
    S_MailAccess access;
    ReadMail(command.reader, protocol, mail, access);
    auto folder = std::make_shared<C_MailFolder>();
    // The files must be stored before the mail is sent, since the mail holds only their paths. A
    // name in `lost` prevents the sending, so that the recipient doesn't get a mail with a file
    // missing.
    const C_StringA lost = ReadAttachments(command.reader, *folder, mail.attachments);
    LogMail(mail);
    const S_MailErrorState state = lost.IsEmpty()
                                       ? SendAside(ControllerOf(command), std::move(mail), access, std::move(folder))
                                       : S_MailErrorState{MailErrorKind::NotSent, static_cast<int32_t>(GetLastError()),
                                                          C_StringA("This file cannot be stored: ").Concat(lost)};

    // Packs the kind into bits 24 to 27 and the code into the 24 bits below. Kind 2 with code
    // 12017 (0x2EF1) gives 0x02002EF1.
    const int32_t reason = (static_cast<int32_t>(state.kind) & 0xF) << 24 | (state.code & 0xFFFFFF);
    // Older servers know only 1 for sent and 0 for failed, so they don't get the reason.
    const int32_t failure = protocol < since::kMailReasons ? 0 : reason;
    const int32_t result = state.IsSent() ? 1 : failure;
    // The form of the answer changes as well: a plain number for older servers, number and error
    // text for newer ones.
    if (protocol < since::kMailErrorTexts) {
        command.Answer(result);
        return;
    }
    C_Buffer answer;
    answer.WriteInt32(result);
    answer.WriteStringA(state.text);
    command.Answer(answer);
}

using E = S_CommandEntry;
constexpr E kMailCommands[] = {
    {COM_OOB_SendEmail, E::kRequest, OnSendMail},
};

} // namespace

std::span<const S_CommandEntry> GetMailCommands()
{
    return kMailCommands;
}

} // namespace client
