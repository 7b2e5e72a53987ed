// Named values with their types, as log lines.
#include "diagnostics/trace.h"

#include "base/text/hex_dump.h"
#include "base/text/multi_string.h"

namespace client {

namespace {

const char* DumpedOrEmpty(bool isEmpty)
{
    return isEmpty ? "[EMPTY]" : "[Dumped]";
}

} // namespace

bool C_QuarnDebugfile::DumpVariable(const char* name, const char* type, const char* value)
{
    if (!IsEnabled())
        return false;
    const auto line = [&](const char* format, auto... arguments) {
        C_StringA text;
        text.Format(format, arguments...);
        Log(text.GetView(), mDumpIndent);
    };
    if (value) {
        line("Variable       : %s = %s    [%s]", name, value, type);
    } else {
        line("Variable-Name  : %s", name);
        line("Variable-Type  : %s", type);
    }
    return true;
}

void C_QuarnDebugfile::LogBytes(const char* name, const char* type, const void* bytes, int32_t length,
                                int32_t characters)
{
    if (!DumpVariable(name, type))
        return;
    C_StringA text;
    text.Format("        Values : Length = %d characters", characters);
    Log(text.GetView(), mDumpIndent);
    text.Format("                 CONTENT %s", DumpedOrEmpty(length == 0));
    Log(text.GetView(), mDumpIndent);
    if (length == 0)
        return;
    C_StringA dump;
    HexDump(dump, bytes, length, mDumpIndent + 2);
    Log(dump.GetView());
}

void C_QuarnDebugfile::DumpStringA(const char* name, const C_StringA& value)
{
    LogBytes(name, "C_StringA", value.GetText(), value.GetLength(), value.GetLength());
}

void C_QuarnDebugfile::DumpStringU(const char* name, const C_StringU& value)
{
    LogBytes(name, "C_StringU", value.GetText(), 2 * value.GetLength(), value.GetLength());
}

void DebugDumpBool(const char* name, bool value)
{
    if (g_MessageFlowLog.IsOn())
        if (const auto log = g_MessageFlowLog.Get())
            log->DumpVariable(name, "bool", value ? "true" : "false");
}

void DebugDumpInt(const char* name, uint32_t value)
{
    if (!g_MessageFlowLog.IsOn())
        return;
    C_StringA digits;
    AppendDecimal(digits, value);
    if (const auto log = g_MessageFlowLog.Get())
        log->DumpVariable(name, "int", digits.GetText());
}

void DebugDumpMultiString(const char* name, const C_MultiString& value)
{
    const auto log = g_SendMailLog.IsOn() ? g_SendMailLog.Get() : nullptr;
    if (!log || !log->DumpVariable(name, "C_MultiString"))
        return;
    const auto line = [&](const char* format, auto argument) {
        C_StringA text;
        text.Format(format, argument);
        log->Log(text.GetView(), log->GetDumpIndent());
    };
    // Only the form that holds the value is written. The other one would have to be converted just for the dump.
    const bool isWide = value.GetKind() == C_MultiString::kWide;
    const bool hasNarrow = !isWide && !value.IsEmpty();
    const bool hasWide = isWide && !value.IsEmpty();
    line("        Values : Length = %d characters", value.GetLength());
    line("                 meOriginalType = %s", isWide ? "E_UNICODE" : "E_ASCII");
    line("                 mASCIIString %s", DumpedOrEmpty(!hasNarrow));
    log->ChangeDumpIndent(2);
    if (hasNarrow)
        log->DumpStringA((std::string(name) + ".mASCIIString").c_str(), value.GetA());
    log->ChangeDumpIndent(-2);
    line("                 mUNICODEString %s", DumpedOrEmpty(!hasWide));
    log->ChangeDumpIndent(2);
    if (hasWide)
        log->DumpStringU((std::string(name) + ".mUNICDOEString").c_str(), value.GetU());
    log->ChangeDumpIndent(-2);
}

void AppendDecimal(C_StringA& text, uint32_t value)
{
    text.AppendView(std::to_string(value));
}

} // namespace client
