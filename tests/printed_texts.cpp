// Failed tests show the client's texts as such.
#include "base/text/string_a.h"
#include "base/text/string_u.h"
#include "tests/usual_checks.h"

namespace client {

void PrintTo(const C_StringA& text, std::ostream* out)
{
    *out << testing::PrintToString(std::string(text.GetView()));
}

void PrintTo(const C_StringU& text, std::ostream* out)
{
    *out << testing::PrintToString(std::u16string(text.GetView()));
}

} // namespace client
