// Dates as people write them, in mails and in spreadsheets.
#pragma once

#include "base/values/date.h"

#include <optional>
#include <string_view>

namespace client {

class C_LaenderCache_Eintrag;

// The date and the time that a text is about: "24. Dezember 2025, 8:30", "2025-12-24". Day and month stand as in the
// pattern, unless the text can only mean the other order. What it leaves out stays as it was; nothing when it is no
// date.
std::optional<C_DateTime> FindWrittenDate(std::u16string_view text, std::u16string_view pattern,
                                          const C_LaenderCache_Eintrag& country, const C_DateTime& former);

} // namespace client
