// The base of all fields for one line of text.
#pragma once

#include "sample/element.h"
#include "sample/scale.h"

namespace sample {

inline constexpr int32_t kAnyText = -1; // no format: the user can type any text

template <class Kind> class FieldOf : public ElementOf<Kind>
{
public:
    static constexpr Look<Kind> kCentred{0x40}, kRight{0x80};
    // All fields are kVerticallyCentred by default.
    static constexpr Look<Kind> kVerticallyCentred{0x20000}, kAtBottom{0x40000};
    static constexpr Look<Kind> kServerMenu{0x4000}; // a right click asks the server for a menu
    static constexpr Look<Kind> kEnterIsTab{0x8000};
    static constexpr Look<Kind> kEscapeReverts{0x80000};
    static constexpr Look<Kind> kHoverFrame{.style = 0x1}; // the frame lights up under the mouse

protected:
    FieldOf(int32_t id, uint16_t type)
        : ElementOf<Kind>(id, type)
    {
        this->Framed().With(kVerticallyCentred);
    }
    static constexpr int32_t kMargin = 4; // between the frame and the text
};

// The base of fields whose values are numbers; they travel as doubles.
template <class Kind> class NumberFieldOf : public FieldOf<Kind>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "d", Happening::Value}};

    static S_Change Value(double value)
    {
        return {0x10000, [value](C_Buffer& buffer) { buffer.WriteDouble(value); }};
    }

protected:
    NumberFieldOf(int32_t id, uint16_t type, double value, int32_t formatId)
        : FieldOf<Kind>(id, type)
        , mValue(value)
        , mFormatId(formatId)
    {
    }

    void WriteMarginsAndValue(C_Buffer& buffer) const
    {
        WriteLengths(buffer, {this->kMargin, 0, this->kMargin, 0});
        buffer.WriteDouble(mValue);
    }

    double mValue;
    int32_t mFormatId;
};

} // namespace sample
