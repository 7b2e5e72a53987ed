// What a command of the server is about, in the message-flow log, behind the command's name:
//
//     TraceCommand("   '%s', '%s'", path, mode);
//
// While that log is off, it costs the test of a flag.
#pragma once

#include "diagnostics/log_file.h"

#include "base/multi_string.h"

namespace client {

struct S_TracedValue
{
    static C_StringA Of(const C_StringA& text) { return text; }
    static C_StringA Of(const C_StringU& text) { return text.ToStringA(); }
    static C_StringA Of(const C_MultiString& text) { return text.GetA(); }
};

// All values are texts.
template <class... Values> void TraceCommand(const char* format, const Values&... values)
{
    if (!g_MessageFlowLog.IsOn()) [[likely]]
        return;
    C_StringA line;
    line.Format(format, S_TracedValue::Of(values).GetText()...);
    DebugLogLine(line.GetView());
}

} // namespace client
