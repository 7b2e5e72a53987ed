// Text logs for the developers. Each object is one file below "_Logs\" in the installation folder. A log that is off
// only costs the test of a flag. Any thread may write, and lines are never mixed.
#pragma once

#include "base/text/string_list.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

namespace client {

enum E_LogKind : int32_t { kSendMailLog, kApiHookLog, kMessageFlowLog, kDebugBrokerLog, kDebugLog };

// The level of a text. A log writes the texts up to its own level; plain lines are in every log that is on.
enum E_LogLevel : int32_t { kLogPlain, kLogError, kLogInformation, kLogDebug };

class C_QuarnDebugfile
{
public:
    C_QuarnDebugfile() = default;

    // Creates a new file, which is named by kind, time and process and begins with facts about the process. Level -1
    // takes the level from the registry.
    C_QuarnDebugfile(E_LogKind kind, int32_t level);

    ~C_QuarnDebugfile();
    C_QuarnDebugfile(const C_QuarnDebugfile&) = delete;
    C_QuarnDebugfile& operator=(const C_QuarnDebugfile&) = delete;

    // Sets a name below "_Logs\" without extension; it may contain a folder. An old file of that name is deleted. The
    // log is off until it gets a level, and its file is created with the first line.
    void Open(const C_StringA& name);
    void SetLevel(int32_t threshold);

    bool IsEnabled() const { return mThreshold.load(std::memory_order_relaxed) != 0; }
    int32_t GetLevel() const { return mThreshold.load(std::memory_order_relaxed); }
    C_StringU GetPath() const; // empty while the log is off

    // Each level of indentation is two blanks. One level is added for each open scope of the thread.
    void Log(std::string_view text, int32_t indent = 0, int32_t level = kLogPlain, bool stamp = true);
    void Printf(const char* format, ...);
    // Writes the line breaks inside the text visibly. The prefix stands before each further line.
    void WriteVisibleControls(const char* prefix, const char* format, ...);
    void WriteSeparator(bool withEmptyLine);

    // Writes the stack of the calling thread, from the caller on.
    void StackTrace();

    // --- Dumps of variables ---

    // Writes the head of a dump. Returns false when the log is off; the caller then leaves out the value, too.
    bool DumpVariable(const char* name, const char* type, const char* value = nullptr);
    void DumpStringA(const char* name, const C_StringA& value);
    void DumpStringU(const char* name, const C_StringU& value);
    void ChangeDumpIndent(int32_t by) { mDumpIndent += by; }
    int32_t GetDumpIndent() const { return mDumpIndent; }

    // --- Scopes, in which functions log their entry and exit ---

    void PushScope(const char* name); // at most 32 open scopes of a thread count
    bool PopScope(C_StringA& name);   // false when none is open

private:
    struct S_OpenScope
    {
        DWORD thread;
        C_StringA name;
    };

    void LogFormatted(const char* format, va_list arguments);
    void WriteRaw(std::string_view text, int32_t indent, bool stamp);
    bool OpenFile();
    void LogBytes(const char* name, const char* type, const void* bytes, int32_t length, int32_t characters);
    int32_t CountScopes(DWORD thread) const;

    mutable std::mutex mLock;
    std::atomic<int32_t> mThreshold{0};
    C_StringU mBaseDirectory;
    C_StringA mName;
    C_StringU mPath;
    int mFile = -1;
    std::string mLine; // under construction
    std::vector<S_OpenScope> mOpenScopes;
    std::atomic<int32_t> mDumpIndent{0};
};

// Returns the level that the registry gives this kind of log: the value "EnableLogging" followed by the kind's switch.
int32_t IsLoggingEnabledSetting(const C_StringA& kindSwitch);
void GetLogKindNames(int32_t kind, C_StringA& stem, C_StringA& kindSwitch);

// --- The logs of the process ----------------------------------------------------------------------------------------

// Holds a log that may be replaced while threads use it. A thread that got the log keeps it alive.
class C_SharedLog
{
public:
    bool IsOn() const { return mbOn.load(std::memory_order_relaxed); }
    std::shared_ptr<C_QuarnDebugfile> Get() const; // null when there is none
    void Set(std::shared_ptr<C_QuarnDebugfile> log);

private:
    mutable std::mutex mLock;
    std::atomic<bool> mbOn{false};
    std::shared_ptr<C_QuarnDebugfile>* mLog = nullptr; // never deleted, because threads may outlive main
};

inline constinit C_SharedLog g_MessageFlowLog; // the commands and answers between server and client
inline constinit C_SharedLog g_SendMailLog;
inline constinit C_SharedLog g_APIHookLog;

void DebugLogLine(std::string_view text); // writes to the message-flow log

// Opens the logs that the registry switches on. Called once, at the start of main.
void OpenLogsOfRegistry();

} // namespace client
