// Dates as they stand in mails and spreadsheets.
#include "base/values/written_dates.h"
#include "base/values/country_entry.h"

#include "platform/system/text.h"

#include <gtest/gtest.h>

using namespace client;

TEST(WrittenDates, AreFoundInWhatPeopleCopy)
{
    // Month names are looked up in this entry. Index 1 is February, the only month that the cases
    // write as a word.
    C_LaenderCache_Eintrag germany(49);
    germany.longMonths[1] = u"Februar";
    germany.shortMonths[1] = u"Feb";
    // Supplies what a text leaves out: "1.2." takes the year 2024 and twelve o'clock from here,
    // and "8:30" takes the day.
    const C_DateTime former(C_Date::FromYmd(2024, 5, 31), 12, 0, 0);
    struct
    {
        // The pattern settles the order of day and month where the text leaves it open, as with
        // slashes. Points mean day first even against MM/dd/yyyy, and a year in front means year,
        // month, day. A time in the next cell counts when the pattern has one. An empty date means
        // that nothing may be found, as for 31 February.
        const char16_t *text, *pattern, *date;
    } const cases[] = {
        {u"01.02.2025", u"dd.MM.yyyy", u"2025-02-01 12:00:00"},
        {u" 1.2.25\r\n", u"TT.MM.JJ", u"2025-02-01 12:00:00"},
        {u"2025-02-01", u"dd.MM.yyyy", u"2025-02-01 12:00:00"},
        {u"2025-02-01T08:30:15", u"dd.MM.yyyy", u"2025-02-01 08:30:15"},
        {u"1/2/2025", u"dd.MM.yyyy", u"2025-02-01 12:00:00"},
        {u"2/1/2025", u"MM/dd/yyyy", u"2025-02-01 12:00:00"},
        {u"1.2.2025", u"MM/dd/yyyy", u"2025-02-01 12:00:00"},
        {u"2/28/2025", u"dd.MM.yyyy", u"2025-02-28 12:00:00"}, // there is no month 28
        {u"1.2.2025", u"yyyy-MM-dd", u"2025-02-01 12:00:00"},
        {u"25-02-01", u"yy-MM-dd", u"2025-02-01 12:00:00"},
        {u"Samstag, 1. Februar 2025, 8:30 Uhr", u"dd.MM.yyyy", u"2025-02-01 08:30:00"},
        {u"Feb 1, 2025", u"dd.MM.yyyy", u"2025-02-01 12:00:00"},
        {u"01.02.2025\t7\n", u"dd.MM.yyyy", u"2025-02-01 12:00:00"}, // two cells
        {u"01.02.2025\t8:30\n", u"dd.MM.yyyy HH:mm", u"2025-02-01 08:30:00"},
        {u"1.2.", u"dd.MM.yyyy", u"2024-02-01 12:00:00"},
        {u"8:30", u"HH:mm", u"2024-05-31 08:30:00"},
        {u"31.02.2025", u"dd.MM.yyyy", u""},
        {u"25:30", u"HH:mm", u""},
        {u"1234", u"dd.MM.yyyy", u""},
        {u"tomorrow", u"dd.MM.yyyy", u""},
    };
    for (const auto& [text, pattern, date] : cases) {
        const auto found = FindWrittenDate(text, pattern, germany, former);
        // A text without a date gives a default string, which must equal the empty date of its
        // row.
        EXPECT_EQ(found ? found->Format(&germany, u"yyyy-MM-dd HH:mm:ss").GetU() : C_StringU(), date)
            << platform::Utf8FromWide(text);
    }
}
