// Writes a recording that was made without a test tool into files beside the client, for later use with a tool.
#include "testlink/recorder.h"

#include "testlink/secrets.h"

#include "base/process/arguments.h"
#include "base/process/registry_access.h"
#include "diagnostics/private_files.h"
#include "diagnostics/secrets.h"
#include "services/file_helpers.h"

#include <ctime>

namespace client {

namespace {

C_StringU TimeText(const char* format)
{
    const std::time_t now = std::time(nullptr);
    std::tm parts;
    char text[32];
    std::strftime(text, sizeof text, format, localtime_r(&now, &parts));
    return C_StringA(text).ToStringU();
}

C_StringU TrimmedText(const C_StringU& text)
{
    std::u16string_view view = text.GetView();
    while (!view.empty() && view.back() == u' ')
        view.remove_suffix(1);
    while (!view.empty() && view.front() == u' ')
        view.remove_prefix(1);
    return C_StringU(view);
}

// Replaces separators, so that a value from the command line cannot change the path of the folder.
C_StringU NamePart(const C_StringU& value)
{
    std::u16string text(value.GetView());
    std::replace_if(
        text.begin(), text.end(), [](char16_t unit) { return unit == u'\\' || unit == u'/' || unit < u' '; }, u'_');
    return C_StringU(std::u16string_view(text));
}

C_StringU ExportFolder(const C_StringU& commandLine)
{
    C_StringPairList arguments;
    ParseCommandLineArgs(commandLine, arguments);
    const C_StringU day = TimeText("%Y.%m.%d");
    C_StringU name = day + u" " + TimeText("%H.%M.%S") + u"   ";
    name += NamePart(arguments.GetValue(u"pnq"));
    name += NamePart(arguments.GetValue(u"kif"));
    name += u"    ";
    name += NamePart(arguments.GetValue(u"start"));
    return MakeLogFolder(C_StringU(u"qTD\\Exports\\") + day + u"\\" + TrimmedText(name) + u"\\");
}

} // namespace

void C_QTDRecorder::ExportSession(const StepLists& lists) const
{
    if (mCommandLine.IsEmpty() || !mClient.IsExportWanted() || !HasExportKey())
        return;
    const C_StringU folder = ExportFolder(mCommandLine);
    if (folder.IsEmpty())
        return;
    const auto* const text = reinterpret_cast<const uint8_t*>(mCommandLine.GetText());
    std::vector<uint8_t> parameters(text, text + static_cast<size_t>(mCommandLine.GetLength()) * 2);
    HideSecrets(parameters); // replaying the export requires a new login
    WriteWholeFile(folder + u".param", parameters);
    constexpr const char16_t* kEndings[] = {u"qtdvs", u"qtdds", u"qtdes"};
    for (size_t list = 0; list < lists.size(); ++list) {
        for (int32_t step = 0; step < lists[list].GetCount(); ++step) {
            C_StringU name;
            name.Format(u"%s%08u.%s", folder.GetText(), static_cast<unsigned>(step), kEndings[list]);
            WriteExportFile(name, lists[list][step]);
        }
    }
}

} // namespace client
