// Parallel processes of one application: each is a Server of its own, and the client is connected to all of them at
// once. Calls between them go through the client.
//
//     Server clock(Commands().Show(clockForm), tick);
//     StartProcess(commands, kStart, 1, clock.GetStartText() + " -mpf_sid=clock");
//     ...
//     if (event.IsAnswerTo(kStart))
//         commands.Change(Update(kForm).Set(kPanel, ProcessPanel::Process(event.GetAnswer())));
#pragma once

#include "sample/commands.h"

namespace sample {

// The process number must be above 0. S_Event::GetAnswer is that number, or 0 when no server answered at the start
// text. The client passes the notes to the new server when it connects.
void StartProcess(Commands& commands, int32_t requestId, int32_t process, const std::string& startText,
                  std::span<const std::string> notes = {});
// Asks the process to close its forms; the answer is 1 when it has done so. With 0 seconds, the process is ended at
// once.
void CloseProcess(Commands& commands, int32_t requestId, int32_t process, int32_t seconds);

// Calls another process; 0 is the first one. GetResult is its answer. GetAnswer is 0 when the process has ended, and -1
// when it was busy: then the call can be repeated.
void CallProcess(Commands& commands, int32_t requestId, int32_t process, const std::string& text);
bool IsCall(const S_Event& event);
std::string GetCallText(const S_Event& event); // the text of a call or a result
// Answers the last call.
void AnswerCall(Commands& commands, const std::string& text);

// The client only passes on calls meanwhile. The answer is a call, or empty when none came in that time.
void WaitForCalls(Commands& commands, int32_t requestId, int32_t milliseconds);
void AnswerCallInWait(Commands& commands, const std::string& text);

} // namespace sample
