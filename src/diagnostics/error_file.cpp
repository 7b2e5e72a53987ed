/*
 * Turns an error report into text, packs the text into a zip archive and writes that to a file
 * which must not exist yet. SaveErrorFile lets the user pick the path and remembers its folder for
 * the next time, while WriteErrorFileForMail takes a unique temporary path. Both go through
 * WriteErrorFile, which gets its text from BuildErrorText. The protocol version alone decides
 * between plain base64 and XML.
 */
#include "diagnostics/error_file.h"

#include "base/packing/zip_writer.h"
#include "base/process/message_box.h"
#include "base/process/registry_access.h"
#include "base/process/temporary_files.h"
#include "base/records/buffer.h"
#include "base/text/base64.h"
#include "base/xml/xml_string.h"
#include "diagnostics/private_files.h"
#include "resources/texts/errors.h"

#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"

#include <fcntl.h>
#include <unistd.h>

namespace client {

namespace {

// The first version that gets XML: 603 still gives the plain form, 604 gives the elements.
constexpr int32_t kXmlSince = 604;
constexpr char16_t kLastFolder[] = u"FeErrPath";

C_StringA Encoded(const C_StringA& bytes)
{
    C_StringA text;
    Base64Encode(bytes.GetByteLength(), bytes.GetDataBytes(), text);
    return text;
}

C_StringA EncodedRecord(const C_StringList& list)
{
    C_Buffer record;
    record.WriteStringArrayU(list);
    record.EndRecord();
    return Encoded(C_StringA::FromBytes(record.GetData(), record.GetDataLength()));
}

C_StringU ProposeName(const C_StringU& applicationName)
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    C_StringU name = applicationName.IsEmpty() ? C_StringU(u"DebugRun") : applicationName;
    name.AppendFormat(u"  %02i.%02i.%04i %02i.%02i.%02i", now.wDay, now.wMonth, now.wYear, now.wHour, now.wMinute,
                      now.wSecond);
    return name;
}

} // namespace

C_StringA BuildErrorText(const S_ErrorReport& report)
{
    // Only the data is encoded here; the comment follows it unchanged and without a separator.
    if (report.protocolVersion < kXmlSince)
        return Encoded(report.data) + report.comment;
    constexpr const char16_t* kListNames[] = {u"qtdVS", u"qtdDS", u"qtdES"};
    C_StringList version;
    version.Add(u"Version");
    version.Add(u"2");
    C_XmlString xml;
    xml.WriteXmlDeclaration();
    xml.WriteStartTagWithAttributes(u"QuarnInterpreterError", version);
    // Names and lists belong together by position, so a fourth list would need a fourth name.
    // Without recorder lists the loop writes nothing.
    for (size_t i = 0; report.recorderLists && i < report.recorderLists->size(); ++i)
        xml.WriteElementA(kListNames[i], EncodedRecord((*report.recorderLists)[i]), true);
    xml.WriteElementA(u"cie", Encoded(report.data), true);
    xml.WriteElementA(u"cmt", Encoded(report.comment));
    xml.WriteEndTag(u"QuarnInterpreterError");
    return xml.GetString().ToStringA();
}

bool WriteErrorFile(const C_StringU& path, const S_ErrorReport& report)
{
    const C_StringA text = BuildErrorText(report);
    C_ZipTS holder;
    CreateZipFromBuffer(holder.archive, "a.txt", text.GetDataBytes(), text.GetByteLength());
    // O_EXCL makes this fail when the path exists, so the deletion below can only hit a file that
    // this call has created.
    const int file = OpenPrivateFile(path, O_WRONLY | O_CREAT | O_EXCL);
    if (file < 0)
        return false;
    const bool isWritten =
        WriteWhole(file, holder.archive.GetDataBytes(), static_cast<size_t>(holder.archive.GetByteLength()));
    // close stands first so that it also runs after a failed write. It can itself report a write
    // error, and then the file does not count as whole.
    const bool isWhole = close(file) == 0 && isWritten;
    if (!isWhole)
        DeleteFile(path.GetText());
    return isWhole;
}

bool SaveErrorFile(const S_ErrorReport& report, const C_StringU& applicationName, FileChooser chooseFile)
{
    C_StringU folder = RegReadStringValue(kUserSettings, kLastFolder);
    if (access(MapPath(folder.GetText()).c_str(), W_OK) != 0)
        folder.Clear(); // the dialog then opens in the user's folder for documents
    const auto path = chooseFile(folder, ProposeName(applicationName), u"cie", texts::kErrorFileFilter.ForThread());
    if (!path || path->IsEmpty())
        return false;
    if (WriteErrorFile(*path, report)) {
        RegWriteStringValue(kLastFolder, kUserSettings,
                            path->Left(static_cast<int32_t>(path->GetView().rfind(u'\\') + 1)).GetText());
        return true;
    }
    C_StringU text;
    text.Format(texts::kErrorFileNotWritten.ForThread(), path->GetText());
    ShowMessage(0, text, u"", MB_TASKMODAL | MB_ICONERROR);
    return false;
}

C_StringU WriteErrorFileForMail(const S_ErrorReport& report)
{
    const C_StringU path = MakeUniqueTempFileName(u"data", u"cie");
    return WriteErrorFile(path, report) ? path : C_StringU();
}

} // namespace client
