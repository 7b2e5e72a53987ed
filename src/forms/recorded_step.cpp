#include "forms/recorded_step.h"

#include "base/text/base64.h"
#include "base/text/number_texts.h"
#include "base/values/date.h"

#include <cmath>

namespace client {

namespace {

// The last item of a list whose items end with ";".
std::string_view LastItem(std::string_view list)
{
    if (!list.empty())
        list.remove_suffix(1);
    const size_t separator = list.rfind(';');
    return separator == std::string_view::npos ? list : list.substr(separator + 1);
}

void RemoveLastItem(C_StringA& list)
{
    const int32_t length = LastItem(list.GetView()).size() + (list.IsEmpty() ? 0 : 1);
    list = C_StringA(list.GetView().substr(0, static_cast<size_t>(list.GetLength() - length)));
}

} // namespace

bool C_RecordedStep::Holds(const C_StringA& key, const C_StringA& value, const C_StringA& narrowValue) const
{
    C_StringListA events, values, narrowValues;
    events.SplitTokensA(mEvents, ";");
    values.SplitTokensA(mValues, ";");
    narrowValues.SplitTokensA(mNarrowValues, ";");
    const std::string_view wanted = key.GetView().substr(0, key.GetView().size() - 1); // without the ";"
    for (int32_t i = events.GetCount(); i-- > 0;) {
        // The letter before the key says whether user or server caused the event, which does not count here.
        if (events[i].GetView().substr(1) == wanted)
            return values[i] == value && narrowValues[i] == narrowValue;
    }
    return false;
}

void C_RecordedStep::DropFormerTextChange(const S_RecordedEvent& next)
{
    C_StringListA pieces;
    pieces.SplitTokensA(C_StringA(LastItem(mEvents.GetView())), "~");
    if (pieces.GetCount() < 4 || static_cast<ShortcutAction>(ParseInt(pieces[1].GetView())) != ShortcutAction::Focus)
        return;
    const bool sameElement = ParseInt(pieces[0].GetView().substr(1)) == next.elementId;
    if (next.action != ShortcutAction::Focus && next.action != ShortcutAction::AnswerDialog && !sameElement)
        return;
    for (C_StringA* list : {&mEvents, &mPaths, &mNarrowValues, &mFlags, &mValues})
        RemoveLastItem(*list);
}

bool C_RecordedStep::Add(const S_RecordedEvent& event, const S_Origin& origin)
{
    C_StringA key;
    key.Format("%d%s^%d~%d~", event.elementId, origin.processSuffix.GetText(), event.elementKey,
               static_cast<int32_t>(event.action));
    key += event.parameters;
    const C_StringA value = event.value ? EncodeBase64U(*event.value) : C_StringA();
    const C_StringA narrowValue = event.narrowValue ? *event.narrowValue : C_StringA();
    if (Holds(key, value, narrowValue))
        return false;
    DropFormerTextChange(event);
    mEvents += origin.isInternal ? "i" : "e";
    mEvents += key;
    mNarrowValues += narrowValue;
    if (origin.isReplayed)
        mFlags += "1";
    mValues += value;
    mPaths += origin.path;
    for (C_StringA* list : {&mPaths, &mNarrowValues, &mFlags, &mValues})
        *list += ";";
    return true;
}

// --- Values ---------------------------------------------------------------------------------------------------------

C_StringA FormatDateTimeForRecording(const C_DateTime& value)
{
    const S_DateParts parts = value.GetParts();
    C_StringA text;
    text.Format("%02d.%02d.%04d", parts.day, parts.month, parts.year);
    const int32_t milliseconds = value.GetMilliseconds(); // within the minute
    if (value.GetHour() || value.GetMinute() || milliseconds)
        text.AppendFormat(" %02d:%02d:%02d.%03d", value.GetHour(), value.GetMinute(), milliseconds / 1000,
                          milliseconds % 1000);
    return text;
}

C_DateTime ParseRecordedDateTime(const C_StringU& text)
{
    C_DateTime value = C_DateTime::Zero();
    ParseDateText("dd.MM.yyyy HH:mm:ss.fff", text, value);
    return value;
}

C_StringA FormatDoubleForRecording(double value)
{
    if (std::isnan(value))
        return "NOVALUE";
    C_StringA text;
    text.Format("%.10f", value);
    std::string_view digits = text.GetView();
    while (digits.ends_with('0') && digits[digits.size() - 2] != '.')
        digits.remove_suffix(1);
    return C_StringA(digits);
}

double ParseRecordedDouble(const C_StringU& text)
{
    return text == u"NOVALUE" ? std::nan("") : ParseDoubleW(text.GetText());
}

C_StringA FormatHexIdForRecording(int32_t id)
{
    C_StringA text;
    if (id == 0)
        text = "0";
    else if (id != -1)
        text.Format("%08X", static_cast<uint32_t>(id));
    return text;
}

C_StringA EncodeBase64U(const C_StringU& text)
{
    C_StringA encoded;
    Base64Encode(text.GetLength() * 2, text.GetText(), encoded);
    return encoded;
}

C_StringA EncodeBase64ListU(const C_StringList& texts)
{
    C_StringListA encoded;
    for (const C_StringU& text : texts)
        encoded.Add(EncodeBase64U(text));
    return encoded.JoinA("|");
}

C_StringU DecodeBase64TextU(const C_StringA& text)
{
    C_StringA bytes;
    if (!Base64DecodeLine(text.GetView(), bytes))
        return text.ToStringU();
    std::u16string units(static_cast<size_t>(bytes.GetByteLength() / 2), u'\0');
    std::memcpy(units.data(), bytes.GetText(), units.size() * 2);
    if (units.ends_with(u'\0'))
        units.resize(units.find(u'\0'));
    return C_StringU(std::u16string_view(units));
}

} // namespace client
