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
std::span<const S_CommandEntry> GetWebCommands();
std::span<const S_CommandEntry> GetSqlCommands();
std::span<const S_CommandEntry> GetProcessCommands();
std::span<const S_CommandEntry> GetRecorderCommands();

// Describes the driver of an open database connection; empty for an unknown id.
C_StringU GetDriverInfoXml(C_DeskFrontController& controller, int32_t connection);

// Describes all forms and dialogs as XML, for test tools and for servers that ask for it.
C_StringU BuildSessionXml(C_DeskFrontController& controller, bool full, bool withInformation = false);

// The value of a setting that is a number or a switch.
std::optional<double> GetSettingValue(const C_StringA& key);

} // namespace client
