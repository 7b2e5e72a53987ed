#include "diagnostics/trace.h"

namespace client {

void C_DebugTrace::EnterScope(S_TraceScope& scope, const char* name)
{
    scope.log = g_MessageFlowLog.Get();
    if (!scope.log || !scope.log->IsEnabled())
        return;
    C_StringA line;
    line.Format("%s  [Enter.%d]", name, scope.scopeNumber);
    scope.log->Log(line.GetView(), 0, kLogInformation);
    // The scope is opened after this line, so that the line is indented like the "[Leave...]" line.
    scope.log->PushScope(name);
}

void C_DebugTrace::LeaveScope(S_TraceScope& scope)
{
    C_StringA name;
    if (!scope.log->IsEnabled() || !scope.log->PopScope(name))
        return;
    C_StringA line;
    if (scope.exitCode != 0)
        line.Format("%s  [Leave.%d.%d]  %s", name.GetText(), scope.scopeNumber, scope.exitCode,
                    scope.extraText.GetText());
    else
        line.Format("%s  [Leave.%d]  %s", name.GetText(), scope.scopeNumber, scope.extraText.GetText());
    if (scope.lineBreak)
        line += "\n";
    scope.log->Log(line.GetView(), 0, scope.level);
}

} // namespace client
