/*
 * Collects a few facts about machine and process into one static structure, from which the getters
 * hand out references and pointers. Nothing is looked up in the getters, so GatherReportFacts must
 * run first; until then the texts are empty.
 */
#include "diagnostics/report_facts.h"

#include "diagnostics/crash_report.h"
#include "diagnostics/modules.h"

#include "platform/system/clock.h"
#include "platform/system/text.h"

#include <fstream>
#include <mutex>
#include <netdb.h>
#include <unistd.h>

namespace client {

namespace {

S_ReportFacts facts;
std::once_flag isGathered;

std::string ReadSystemName()
{
    constexpr std::string_view kName = "PRETTY_NAME=";
    std::ifstream file("/etc/os-release");
    // The line PRETTY_NAME="Example 5" loses its quotes first and then its first 12 characters,
    // which leaves Example 5. A missing file or entry leads to the general name below.
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(kName)) {
            std::erase(line, '"');
            return line.substr(kName.size());
        }
    return "Linux";
}

const char* FindApplicationKind()
{
    struct Kind
    {
        const char* part; // part of the program's path, in capitals
        const char* name;
    };
    static constexpr Kind kKinds[] = {
        {"QUARNMENDROPE", "PE"}, {"QUARNMENDROSE", "SE"}, {"QUARNDEBUGGER", "DB"}, {"QUARNDESKFRONT", "DF"}};
    const std::string path = ToUpper(std::string(GetProgramPath()));
    // The search covers the whole path, folders included, and the first match in the table wins.
    for (const Kind& kind : kKinds)
        if (path.find(kind.part) != path.npos)
            return kind.name;
    return "";
}

} // namespace

void GatherReportFacts(const std::string& productVersion)
{
    // The machine's facts are gathered once, but the version is handled outside, so a later call
    // can still supply it. An empty version keeps the earlier one.
    std::call_once(isGathered, [] {
        KeepText(facts.systemName, ReadSystemName());
        KeepText(facts.applicationKind, FindApplicationKind());
        gethostname(facts.computerName, sizeof facts.computerName - 1);
        GetSystemTime(&facts.processStart);
    });
    if (!productVersion.empty())
        KeepText(facts.productVersion, productVersion);
}

const S_ReportFacts& GetReportFacts()
{
    return facts;
}

const char* GetApplicationKind()
{
    return facts.applicationKind;
}

const char* GetProductVersion()
{
    return facts.productVersion;
}

} // namespace client
