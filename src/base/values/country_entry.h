// What the server says about a country: names of months and weekdays, date patterns, separators, currency.
#pragma once

#include "base/records/archive.h"

#include <array>

namespace client {

// Closes a record of its own.
class C_LaenderCache_Eintrag : public C_LibID, public C_ArchivObject
{
public:
    static constexpr int32_t kBuiltinId = 4711;

    C_LaenderCache_Eintrag() = default;
    explicit C_LaenderCache_Eintrag(int32_t id)
        : C_LibID(id)
    {
    }

    // The built-in entry with English names, which is used until the server has sent its own.
    static const C_LaenderCache_Eintrag& GetBuiltin();
    void InitBuiltinEntry();

    // Servers name the country's own patterns "Short format" and "Long format". Other patterns stay as they are.
    C_StringU ResolveDatePattern(const C_StringU& pattern) const;

    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    struct S_Sign
    {
        C_StringA text;
        bool isInFront = false;
        bool hasBlank = false;
        int32_t value = 1;
    };

    // Members that a record leaves out keep their value.
    std::array<C_MultiString, 12> shortMonths; // January first
    std::array<C_MultiString, 12> longMonths;
    std::array<C_MultiString, 7> shortWeekdays; // Sunday first
    std::array<C_MultiString, 7> longWeekdays;
    C_MultiString shortDatePattern;
    C_MultiString longDatePattern;
    std::array<C_MultiString, 2> textsA;
    std::array<C_MultiString, 4> buttons; // captions in message boxes: yes, no, cancel, OK
    std::array<C_MultiString, 18> textsC; // texts for editing menus; their order is unknown
    C_MultiString currencySign;
    C_StringA currencyCode;
    double currencyRate = 0;
    int32_t currencyDecimals = 0;
    bool currencyFlag = true;
    uint8_t currencyDecimalSeparator = ',';
    uint8_t currencyGroupSeparator = 0;
    C_StringA grouping;
    std::array<int32_t, 2> groupingValues{};
    S_Sign positiveSign;
    S_Sign negativeSign;
    uint8_t decimalSeparator = ',';
    uint8_t groupSeparator = 0;
    int32_t furtherValue = -1;

private:
    template <class Archive, class Self> static void Transfer(Archive& archive, Self& self);
};

} // namespace client
