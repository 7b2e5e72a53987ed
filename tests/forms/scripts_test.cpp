// Texts that become part of a script in a web page.
#include "forms/web_page.h"

#include <gtest/gtest.h>

namespace client {

TEST(Scripts, TextsCannotEndTheirQuotes)
{
    constexpr const char16_t* kCases[][2] = {
        {u"", u"''"},
        {u"Tea/Cocoa", u"'Tea/Cocoa'"},
        {u"it's \"x\\y\"", u"'it\\'s \\\"x\\\\y\\\"'"},
        {u"a\r\nb", u"'a\\r\\nb'"},
        {u"a\u2028b\u2029c", u"'a\\u2028b\\u2029c'"},
        {u"</script>", u"'<\\/script>'"},
    };
    for (const auto& [text, quoted] : kCases)
        EXPECT_EQ(QuoteForScript(text), quoted);
}

} // namespace client
