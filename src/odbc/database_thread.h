// Databases may take their time. All work on them happens on a thread of its own, one piece after the other, while the
// thread that asked stays alive for its user.
#pragma once

#include <cstdint>
#include <functional>

namespace client {

// Carries out the work and returns when it is done. Meanwhile keepWaiting is asked again and again, with the
// milliseconds since the beginning; false ends what the driver does. Answers false when the work was not even begun, or
// when the driver did not care and was left behind after a few seconds: therefore the work owns whatever it uses. The
// latter happens to statements with a time limit on a dead line, too. Work that comes next has a new thread.
bool WorkOnDatabases(std::function<void()> work, const std::function<bool(uint32_t milliseconds)>& keepWaiting);

// At the end of the program.
void EndDatabaseThread();

} // namespace client
