// The fixed texts of the HTML reports.
#pragma once

#include <string>

namespace client {

std::string GetEventReportHead();
std::string GetRequestReportHead();

extern const char* const kProblemDescription;

} // namespace client
