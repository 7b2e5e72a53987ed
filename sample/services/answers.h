// For the files beside this one: how they read what the client answers, and what the application hears of it.
#pragma once

#include "sample/events.h"
#include "sample/record.h"

namespace sample {

std::string ReadText(C_Buffer& reader);  // with its kind
std::string ReadBytes(C_Buffer& reader); // behind their count

// S_Event::IsDone and HasFailed know them.
void Succeed(S_Event& answer, std::vector<std::string> texts = {});
void Fail(S_Event& answer, const std::string& reason);
void Cancel(S_Event& answer); // neither: the person has thought better of it, and GetAnswer is -1
void FailWith(S_Event& answer, int32_t error); // of the client's system

} // namespace sample
