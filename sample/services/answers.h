// Helpers for the files in this folder: they read the client's answers, and set what the application gets.
#pragma once

#include "sample/events.h"
#include "sample/record.h"

#include "resources/texts/services.h"

namespace sample {

namespace texts = client::texts;

std::string ReadText(C_Buffer& reader);  // a text with a byte for its kind
std::string ReadBytes(C_Buffer& reader); // bytes after their count

// These set what S_Event::IsDone and HasFailed tell.
void Succeed(S_Event& answer, std::vector<std::string> texts = {});
void Fail(S_Event& answer, const std::string& reason);
void Fail(S_Event& answer, const platform::UiText& reason); // in the client's language
void Choose(S_Event& answer, int32_t item);                 // what S_Event::IsAnswer tells
void Cancel(S_Event& answer); // the user has cancelled: neither IsDone nor HasFailed is true, and GetAnswer is -1
void FailWith(S_Event& answer, int32_t error); // an error number of the client's system

} // namespace sample
