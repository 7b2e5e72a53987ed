#include "base/values/country_entry.h"

#include "base/records/buffer.h"

namespace client {

namespace {

// Writer and reader walk through the same list of fields.
struct Writer
{
    C_Buffer& buffer;
    void operator()(const C_MultiString& text) { buffer.WriteMultiString(text); }
    void operator()(const C_StringA& text) { buffer.WriteStringA(text); }
    void operator()(double value) { buffer.WriteDouble(value); }
    void operator()(int32_t value) { buffer.WriteInt32(value); }
    void operator()(bool value) { buffer.WriteBoolByte(value); }
    void operator()(uint8_t value) { buffer.WriteInt8(value); }
};

struct Reader
{
    C_Buffer& buffer;

    void operator()(C_MultiString& text)
    {
        C_MultiString read;
        if (buffer.ReadMultiString(read))
            text = read;
    }
    void operator()(C_StringA& text) { buffer.ReadStringA(text); }
    void operator()(double& value) { buffer.ReadDouble(value); }
    void operator()(int32_t& value) { buffer.ReadInt32(value); }
    void operator()(bool& value) { buffer.ReadBool(value); }
    void operator()(uint8_t& value) { buffer.ReadUInt8(value); }
};

} // namespace

template <class Archive, class Self> void C_LaenderCache_Eintrag::Transfer(Archive& archive, Self& self)
{
    archive(self.decimalSeparator);
    archive(self.groupSeparator);
    for (size_t i = 0; i < self.shortMonths.size(); ++i) {
        archive(self.shortMonths[i]);
        archive(self.longMonths[i]);
    }
    for (size_t i = 0; i < self.shortWeekdays.size(); ++i) {
        archive(self.shortWeekdays[i]);
        archive(self.longWeekdays[i]);
    }
    archive(self.shortDatePattern);
    archive(self.longDatePattern);
    for (auto& text : self.textsA)
        archive(text);
    archive(self.currencySign);
    archive(self.currencyCode);
    archive(self.currencyRate);
    archive(self.currencyDecimals);
    archive(self.currencyFlag);
    archive(self.currencyDecimalSeparator);
    archive(self.currencyGroupSeparator);
    archive(self.grouping);
    for (auto& value : self.groupingValues)
        archive(value);
    for (auto* sign : {&self.positiveSign, &self.negativeSign}) {
        archive(sign->text);
        archive(sign->isInFront);
        archive(sign->hasBlank);
        archive(sign->value);
    }
    for (auto& text : self.buttons)
        archive(text);
    archive(self.furtherValue);
    for (auto& text : self.textsC)
        archive(text);
}

bool C_LaenderCache_Eintrag::Write(C_Buffer& buffer)
{
    buffer.WriteInt32(GetId());
    Writer writer{buffer};
    Transfer(writer, *this);
    buffer.EndRecord();
    return true;
}

bool C_LaenderCache_Eintrag::Read(C_Buffer& buffer)
{
    SetLibId(buffer.ReadInt32Or(GetId()));
    Reader reader{buffer};
    Transfer(reader, *this);
    return buffer.NextRecord();
}

void C_LaenderCache_Eintrag::InitBuiltinEntry()
{
    static constexpr const char16_t* kMonths[] = {u"January",   u"February", u"March",    u"April",
                                                  u"May",       u"June",     u"July",     u"August",
                                                  u"September", u"October",  u"November", u"December"};
    static constexpr const char16_t* kWeekdays[] = {u"Sunday",   u"Monday", u"Tuesday", u"Wednesday",
                                                    u"Thursday", u"Friday", u"Saturday"};
    SetLibId(kBuiltinId);
    // The short names of the months are their first three letters.
    for (size_t i = 0; i < longMonths.size(); ++i) {
        longMonths[i] = C_MultiString(kMonths[i]);
        shortMonths[i] = C_MultiString(C_StringU(kMonths[i], 3));
    }
    for (size_t i = 0; i < longWeekdays.size(); ++i) {
        longWeekdays[i] = C_MultiString(kWeekdays[i]);
        shortWeekdays[i] = C_MultiString(C_StringU(kWeekdays[i], 3));
    }
    currencySign = "$";
    currencyCode = "USD";
    currencyRate = 1.12;
    currencyDecimals = 2;
    currencyFlag = true;
    currencyDecimalSeparator = decimalSeparator = '.';
    currencyGroupSeparator = groupSeparator = ',';
    grouping = "3;0";
    positiveSign = {"", true, false, 3};
    negativeSign = {"-", true, false, 1};
    furtherValue = -1;
}

const C_LaenderCache_Eintrag& C_LaenderCache_Eintrag::GetBuiltin()
{
    static const C_LaenderCache_Eintrag entry = [] {
        C_LaenderCache_Eintrag builtin;
        builtin.InitBuiltinEntry();
        return builtin;
    }();
    return entry;
}

C_StringU C_LaenderCache_Eintrag::ResolveDatePattern(const C_StringU& pattern) const
{
    const bool isShort = pattern == u"Kurzformat" || pattern == u"Short format";
    if (!isShort && pattern != u"Langformat" && pattern != u"Long format")
        return pattern;
    const C_StringU own = (isShort ? shortDatePattern : longDatePattern).GetU();
    return own.IsEmpty() ? C_StringU(u"dd.MM.yyyy") : own; // empty: the server has not described the country
}

} // namespace client
