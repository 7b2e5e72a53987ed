// Adds the arguments of a server's command to the message-flow log, behind the command's name:
//
//     TraceCommand("   '%s', '%s'", path, mode);
//
// While that log is off, a call only tests a flag.
#pragma once

#include "diagnostics/log_file.h"

#include "base/text/multi_string.h"

#include <concepts>

namespace client {

struct S_TracedValue
{
    static C_StringA Of(const C_StringA& text) { return text; }
    static C_StringA Of(const C_StringU& text) { return text.ToStringA(); }
    static C_StringA Of(const C_MultiString& text) { return text.GetA(); }
    static uint32_t Of(std::integral auto number) { return static_cast<uint32_t>(number); }

    static const char* Pass(const C_StringA& text) { return text.GetText(); }
    static uint32_t Pass(uint32_t number) { return number; }
};

// The values are texts and numbers of up to 32 bits.
template <class... Values> void TraceCommand(const char* format, const Values&... values)
{
    if (!g_MessageFlowLog.IsOn()) [[likely]]
        return;
    C_StringA line;
    line.Format(format, S_TracedValue::Pass(S_TracedValue::Of(values))...);
    DebugLogLine(line.GetView());
}

} // namespace client
