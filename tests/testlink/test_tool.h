// A test tool for tests: it accepts one client, tells it what to record or replay, and keeps the result.
#pragma once

#include "base/packing/zip_reader.h"
#include "base/process/registry_access.h"
#include "base/text/base64.h"
#include "comm/recorder_action.h"
#include "testlink/recorder.h"

#include "platform/system/text.h"

#include <cstring>
#include <filesystem>
#include <future>
#include <sstream>
#include <unistd.h>

namespace client {

// The tool communicates with the client on a thread of its own.
class Tool
{
public:
    std::string GetStartText() const { return " -TrialDepot=" + mPath; }
    // The client sends several answers, and the last one is the result. `next` follows the first answer.
    void Begin(S_RecorderAction first, int answers = 1, std::optional<S_RecorderAction> next = {})
    {
        mResult = std::async(std::launch::async, [this, answers, first = std::move(first), next = std::move(next)] {
            std::optional<S_RecorderAction> answer;
            platform::LocalSocket client = mListener.Accept(60000);
            if (!client.IsOpen() || !SendRecorderAction(client, first))
                return answer;
            for (int i = 0; i < answers; ++i) {
                answer = ReceiveRecorderAction(client);
                if (i == 0 && next)
                    SendRecorderAction(client, *next);
            }
            return answer;
        });
    }
    std::optional<S_RecorderAction> GetResult() { return mResult.get(); }
    bool HasResult() const { return mResult.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }

private:
    // Short, since the addresses of sockets have a maximum length.
    const std::string mPath = "/tmp/test-tool-" + std::to_string(getpid()) + ".socket";
    platform::LocalListener mListener{mPath};
    std::future<std::optional<S_RecorderAction>> mResult;
};

inline constexpr int32_t kSettingsOfAllProducts = 10;

// Must be called for each TestStage, as each begins with empty settings.
inline void SetPasswordKey(const char16_t* key = u"between us")
{
    CreateProductRootKey(kUserSettings);
    RegWriteStringValue(u"Quarn.TrialDepot\\ValueKey", kSettingsOfAllProducts, key);
}

// The error numbers with which a replay ended.
inline std::string GetErrors(const S_RecorderAction& result)
{
    constexpr std::u16string_view kStart = u"QuarnTrialDepot errorcode : ";
    std::string codes;
    for (const C_StringU& line : result.lists[1]) {
        if (line.GetView().starts_with(kStart))
            codes += (codes.empty() ? "" : " ") + platform::Utf8FromWide(line.GetView().substr(kStart.size()));
    }
    return codes;
}

// The events of a step, without the times and coordinates that differ in each run.
inline C_StringA EventsOf(const C_StringU& package)
{
    int32_t version;
    const C_StringA text = DecodeStepPackageText(package.ToStringA(), version).ToStringA();
    return C_StringA(text.GetView().substr(0, text.GetView().find("QTDPRIVDATA")));
}

inline StepLists WithStart(const std::array<C_StringList, 3>& recorded, const C_StringU& commandLine)
{
    StepLists steps;
    const auto& [sessions, dataShots, packages] = recorded;
    steps[0].Add({});
    steps[1].Add(sessions.IsEmpty() ? C_StringU() : sessions[0]); // the first step needs it to find its form
    steps[2].Add(u"CMDCONTENT^" + EncodeBase64U(commandLine).ToStringU());
    for (int32_t i = 0; i < packages.GetCount(); ++i) {
        steps[0].Add(packages[i]);
        steps[1].Add(sessions[i]);
        steps[2].Add({});
    }
    return steps;
}

inline void EraseAttribute(std::string& text, std::string_view element, std::string_view attribute)
{
    const std::string start = " " + std::string(attribute) + "=\"";
    for (size_t at = text.find(element); at != text.npos; at = text.find(element, at + 1)) {
        const size_t place = text.find(start, at);
        if (place < text.find('>', at))
            text.erase(place, text.find('"', place + start.size()) + 1 - place);
    }
}

// The text of a recorded session, without the parts that differ in each run: time and place, handles of menus, and the
// numbers that link elements to those of the recording.
inline std::string Unpack(const C_StringU& session)
{
    C_StringA archive;
    C_ZipReader zip;
    if (!Base64DecodeLine(session.ToStringA().GetView(), archive) || !zip.Open(archive.GetBytes()))
        return {};
    std::u16string units(static_cast<size_t>(zip.data.GetByteLength() / 2), u'\0');
    std::memcpy(units.data(), zip.data.GetDataBytes(), units.size() * 2);
    std::string text = platform::Utf8FromWide(units);
    EraseAttribute(text, "<I ", "H");
    EraseAttribute(text, "<FE ", "R");
    for (const char* attribute : {"ExecutedAt", "ExecutedOn"})
        EraseAttribute(text, "<QuarnTrialDepot ", attribute);
    constexpr std::string_view kLegend = "\n<Help>", kEnd = "</Help>";
    if (const size_t legend = text.find(kLegend); legend != text.npos)
        text.erase(legend, text.find(kEnd, legend) + kEnd.size() - legend);
    return text;
}

inline std::string FirstDifference(const std::string& before, const std::string& after)
{
    std::istringstream was(before), is(after);
    std::string oldLine, newLine;
    while (std::getline(was, oldLine) && std::getline(is, newLine)) {
        if (oldLine != newLine)
            return oldLine + "\n  is now\n" + newLine;
    }
    return {};
}

} // namespace client
