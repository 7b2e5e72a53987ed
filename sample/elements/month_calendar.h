#pragma once

#include "sample/element.h"
#include "sample/lists.h"

#include "base/values/date.h"

namespace sample {

// Shows as many months as there is room for; the user chooses a day.
class MonthCalendar : public ElementOf<MonthCalendar>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "date:i", Happening::Value}};
    static constexpr Look<MonthCalendar> kWeekNumbers{0x1000};

    MonthCalendar(int32_t id, const client::C_Date& date, std::vector<client::C_Date> markedDays = {})
        : ElementOf(id, client::COM_CreateKalender)
        , mDate(date)
        , mMarkedDays(std::move(markedDays))
    {
        Framed();
    }

    static S_Change Value(const client::C_Date& date)
    {
        return {0x10000, [packed = date.ToPacked()](C_Buffer& buffer) { buffer.WriteInt32(packed); }};
    }
    static S_Change MarkedDays(std::vector<client::C_Date> days)
    {
        return {0x20000, [days](C_Buffer& buffer) { WriteDays(buffer, days); }};
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteInt32s(buffer, {kNone, kNone, kNone, 0, mDate.ToPacked()}); // four colours, then the date
        WriteDays(buffer, mMarkedDays);
    }

private:
    static void WriteDays(C_Buffer& buffer, const std::vector<client::C_Date>& days)
    {
        std::vector<int32_t> packed;
        for (const client::C_Date& day : days)
            packed.push_back(day.ToPacked());
        WriteNumbers(buffer, packed);
    }

    client::C_Date mDate;
    std::vector<client::C_Date> mMarkedDays;
};

} // namespace sample
