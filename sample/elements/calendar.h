#pragma once

#include "sample/element.h"

#include "base/values/date.h"

namespace sample {

struct S_Appointment
{
    client::C_DateTime start;
    client::C_DateTime end;
    std::string text; // "^n" is a line break; texts with "&" need Plain
    int32_t pictureId = kNone;
};

// Appointments of one day, a week, or five weeks, depending on the range.
class Calendar : public ElementOf<Calendar>
{
public:
    static constexpr Report<Calendar> kDoubleClicks{0x8};

    static constexpr S_EventFields kEvents[] = {
        {client::COM_SelectionChanged, "entry:k", Happening::Selection},
        {client::COM_NewDateRange, "date:D D", Happening::Page}, // the first day and the last
        {client::COM_DoubleClick, "date:D entry:k minute:b", Happening::DoubleClick},
        {client::COM_DateTimeChanged, "date:T", Happening::Value},
        {client::COM_RequestContextMenu, "date:D entry:k minute:b"}};

    Calendar(int32_t id, client::C_Date first, client::C_Date last, std::vector<S_Appointment> appointments)
        : ElementOf(id, client::COM_CreateTermine)
        , mFirst(first)
        , mLast(last)
        , mAppointments(std::move(appointments))
    {
        constexpr int32_t kPaper = 0xFFFFFF;
        Framed().Colours(kNone, kPaper);
    }

    // The appointment that is selected at first, and the day and time that are marked.
    Calendar& Begins(int32_t appointment, const client::C_DateTime& moment = client::C_DateTime::Zero())
    {
        mSelected = appointment;
        mCurrent = moment;
        return *this;
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        buffer.WriteInt32(mSelected + 1);
        buffer.WriteBoolByte(true); // the client sends the selected appointment,
        client::C_DateTime(mCurrent).WriteNested(buffer);
        buffer.WriteBoolByte(true); // the day and time that the user clicks,
        buffer.WriteBoolByte(true); // and the user may turn the pages
        client::C_Date(mFirst).WriteNested(buffer);
        client::C_Date(mLast).WriteNested(buffer);
        WriteAppointments(buffer, mAppointments);
    }

    static S_Change Range(client::C_Date first, client::C_Date last)
    {
        return {0x600000, [first, last](C_Buffer& buffer) {
                    client::C_Date(first).WriteNested(buffer);
                    client::C_Date(last).WriteNested(buffer);
                }};
    }
    static S_Change Selected(int32_t appointment) // kNone: none
    {
        return {0x10000, [appointment](C_Buffer& buffer) { buffer.WriteInt32(appointment + 1); }};
    }
    static S_Change Current(client::C_DateTime moment) // the marked day and time
    {
        return {
            0x40000, [moment](C_Buffer& buffer) { client::C_DateTime(moment).WriteNested(buffer); }, {.isValue = true}};
    }
    static S_Change Appointments(std::vector<S_Appointment> appointments)
    {
        return {0x800000, [appointments](C_Buffer& buffer) { WriteAppointments(buffer, appointments); }};
    }

private:
    // Each appointment is a record of its own.
    static void WriteAppointments(C_Buffer& buffer, const std::vector<S_Appointment>& appointments)
    {
        const auto count = static_cast<int32_t>(appointments.size());
        const client::C_NestedLevel list(buffer);
        buffer.WriteBoolByte(true);
        buffer.WriteInt32(count);
        for (int32_t i = 0; count > 0 && i < count / 32 + 1; ++i)
            buffer.WriteInt32(-1);
        const client::C_NestedLevel entry(buffer);
        for (const S_Appointment& appointment : appointments) {
            client::C_DateTime(appointment.start).WriteNested(buffer);
            client::C_DateTime(appointment.end).WriteNested(buffer);
            buffer.WriteInt32(appointment.pictureId);
            WriteText(buffer, appointment.text);
            buffer.EndRecord();
        }
    }

    client::C_Date mFirst;
    client::C_Date mLast;
    std::vector<S_Appointment> mAppointments;
    int32_t mSelected = kNone;
    client::C_DateTime mCurrent = client::C_DateTime::Zero();
};

} // namespace sample
