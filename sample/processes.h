// Parallel processes of one application: each is a Server of its own, and the client serves them side by side. They
// reach each other through the client.
//
//     Server clock(Commands().Show(clockForm), tick);
//     StartProcess(commands, kStart, 1, clock.GetStartText() + " -mpf_sid=clock");
//     ...
//     if (event.IsAnswerTo(kStart))
//         commands.Change(Update(kForm).Set(kPanel, ProcessPanel::Process(event.GetAnswer())));
#pragma once

#include "sample/commands.h"

namespace sample {

// The number is above 0. S_Event::GetAnswer is the number again, 0 when nobody answered there. The new server finds the
// notes in what the client says of itself.
void StartProcess(Commands& commands, int32_t requestId, int32_t process, const std::string& startText,
                  std::span<const std::string> notes = {});
// Asks the process to close its forms; 1 when it has. Without patience it ends at once.
void CloseProcess(Commands& commands, int32_t requestId, int32_t process, int32_t seconds);

// What another process is to do, 0 for the first one. GetResult is its answer; GetAnswer is 0 when it is gone, and -1
// when it was busy and can be asked again.
void CallProcess(Commands& commands, int32_t requestId, int32_t process, const std::string& text);
bool IsCall(const S_Event& event);
std::string GetCallText(const S_Event& event); // of a call or a result
// The answer to the call that came last.
void AnswerCall(Commands& commands, const std::string& text);

// Nothing is done meanwhile but what others call. The answer is such a call, or empty after that time.
void WaitForCalls(Commands& commands, int32_t requestId, int32_t milliseconds);
void AnswerCallInWait(Commands& commands, const std::string& text);

} // namespace sample
