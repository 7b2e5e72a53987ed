#pragma once

#include "sample/element.h"
#include "sample/scale.h"

#include "base/values/date.h"

namespace sample {

// A field for a date, a time, or both, depending on its format in Commands::Formats, such as "1dd.MM.yyyy".
class DateEdit : public ElementOf<DateEdit>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "date:i time:i", Happening::Value}};
    static constexpr Look<DateEdit> kArrows{0x2000}; // not for a time alone
    static constexpr Look<DateEdit> kWeekNumbers{0x4000};

    DateEdit(int32_t id, const client::C_DateTime& value, int32_t formatId)
        : ElementOf(id, client::COM_CreateDatum)
        , mValue(value)
        , mFormatId(formatId)
    {
        Framed();
    }

    static S_Change Value(const client::C_DateTime& value)
    {
        return {0x10000, [value](C_Buffer& buffer) { WriteInt32s(buffer, {value.ToPacked(), value.ToPackedTime()}); }};
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        constexpr int32_t kLeft = 4, kTextHeight = 17, kEdges = 4;
        const int32_t top = (Scaled(mRect[3]) - kEdges - Scaled(kTextHeight)) / 2 - 1; // centres the text
        WriteInt32s(buffer, {Scaled(kLeft), top, 0, 0, mValue.ToPacked(), mValue.ToPackedTime(), mFormatId});
    }

private:
    client::C_DateTime mValue;
    int32_t mFormatId;
};

} // namespace sample
