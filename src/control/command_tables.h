// The commands that the controller handles itself, by subject.
#pragma once

#include "forms/server_command.h"

#include "base/process/message_box.h"

#include <optional>

namespace client {

class C_DeskFrontController;

std::span<const S_CommandEntry> GetLifecycleCommands();
std::span<const S_CommandEntry> GetDialogCommands();
std::span<const S_CommandEntry> GetWindowCommands();
std::span<const S_CommandEntry> GetCacheCommands();
std::span<const S_CommandEntry> GetQuestionCommands();
std::span<const S_CommandEntry> GetTooltipCommands();
std::span<const S_CommandEntry> GetGeometryCommands();
std::span<const S_CommandEntry> GetSettingCommands();
std::span<const S_CommandEntry> GetSystemValueCommands();
std::span<const S_CommandEntry> GetFileCommands();
std::span<const S_CommandEntry> GetMailCommands();
std::span<const S_CommandEntry> GetPrintCommands();
std::span<const S_CommandEntry> GetClipboardCommands();
std::span<const S_CommandEntry> GetDragCommands();
std::span<const S_CommandEntry> GetWebCommands();
std::span<const S_CommandEntry> GetSqlCommands();
std::span<const S_CommandEntry> GetProcessCommands();
std::span<const S_CommandEntry> GetComponentCommands();
std::span<const S_CommandEntry> GetRecorderCommands();
// Returns a substitute for an unknown code and logs it: a request then gets an empty answer, an order is skipped.
const S_CommandEntry* FindCommandOrSubstitute(uint16_t code);

// Describes the driver of an open database connection; empty for an unknown id.
C_StringU GetDriverInfoXml(C_DeskFrontController& controller, int32_t connection);

// The value of a setting that is a number or a switch.
std::optional<double> GetSettingValue(const C_StringA& key);

} // namespace client
