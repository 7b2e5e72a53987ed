// Text logs for whoever maintains the client. One object is one file below "_Logs\" of the installation folder; a log
// that is off costs the test of a flag. Any thread may write: lines stay whole.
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

// Of each text. A log writes those up to its threshold; plain lines are in every log that is on.
enum E_LogLevel : int32_t { kLogPlain, kLogError, kLogInformation, kLogDebug };

class C_QuarnDebugfile
{
public:
    C_QuarnDebugfile() = default;

    // A new file for this process, named by kind, time and process. Level -1 asks the registry. Begins with what is
    // known about the process.
    C_QuarnDebugfile(E_LogKind kind, int32_t level);

    ~C_QuarnDebugfile();
    C_QuarnDebugfile(const C_QuarnDebugfile&) = delete;
    C_QuarnDebugfile& operator=(const C_QuarnDebugfile&) = delete;

    // A name below "_Logs\" without extension; it may begin with a folder. An old file of that name goes. The log is
    // off until it gets a level, and its file is made with the first line.
    void Open(const C_StringA& name);
    void SetLevel(int32_t threshold);

    bool IsEnabled() const { return mThreshold.load(std::memory_order_relaxed) != 0; }
    int32_t GetLevel() const { return mThreshold.load(std::memory_order_relaxed); }
    C_StringU GetPath() const; // empty while the log is off

    // Every indentation is two blanks, on top of one for each open scope of the thread.
    void Log(std::string_view text, int32_t indent = 0, int32_t level = kLogPlain, bool stamp = true);
    void Printf(const char* format, ...);
    // Shows the line breaks inside the text; the prefix begins each further line.
    void WriteVisibleControls(const char* prefix, const char* format, ...);
    void WriteSeparator(bool withEmptyLine);

    // The calling thread's stack from the caller on.
    void StackTrace();

    // --- Dumps of variables ---

    // The head of a dump. False when the log is off: then the body is not wanted either.
    bool DumpVariable(const char* name, const char* type, const char* value = nullptr);
    void DumpStringA(const char* name, const C_StringA& value);
    void DumpStringU(const char* name, const C_StringU& value);
    void ChangeDumpIndent(int32_t by) { mDumpIndent += by; }
    int32_t GetDumpIndent() const { return mDumpIndent; }

    // --- Scopes that functions open and leave ---

    void PushScope(const char* name); // the first 32 of a thread count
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

// The level that the registry gives a kind of log: "EnableLogging" with the kind's switch.
int32_t IsLoggingEnabledSetting(const C_StringA& kindSwitch);
void GetLogKindNames(int32_t kind, C_StringA& stem, C_StringA& kindSwitch);

// --- The logs of the process ----------------------------------------------------------------------------------------

// A place for a log that comes and goes while threads use it: whoever took the log keeps it alive.
class C_SharedLog
{
public:
    bool IsOn() const { return mbOn.load(std::memory_order_relaxed); }
    std::shared_ptr<C_QuarnDebugfile> Get() const; // null when there is none
    void Set(std::shared_ptr<C_QuarnDebugfile> log);

private:
    mutable std::mutex mLock;
    std::atomic<bool> mbOn{false};
    std::shared_ptr<C_QuarnDebugfile>* mLog = nullptr; // stays until the very end: threads may outlive main
};

inline constinit C_SharedLog g_MessageFlowLog; // what goes on between server and client
inline constinit C_SharedLog g_SendMailLog;
inline constinit C_SharedLog g_APIHookLog;

void DebugLogLine(std::string_view text); // into the message-flow log

// Opens those that the registry switches on. Once, at the start of main.
void OpenLogsOfRegistry();

} // namespace client
