#pragma once

#include "sample/elements/field.h"

namespace sample {

// A field for text. A format of Commands::Formats can prescribe its shape.
class MaskEdit : public FieldOf<MaskEdit>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "t", Happening::Value},
                                                {client::COM_UpdateDelayedData, "iiiiii"},
                                                // process, effect, source
                                                {client::COM_DAD_F2S_SimpleDrop, "iis"}};

    explicit MaskEdit(int32_t id, std::string_view value = {}, int32_t formatId = kAnyText)
        : FieldOf(id, client::COM_CreateMaskEdit)
        , mValue(value)
        , mFormatId(formatId)
    {
    }

    static S_Change Value(std::string_view value) { return MakeText(0x10000, value); }
    static S_Change Placeholder(std::string_view text) { return MakeText(0x40000, text); }
    static S_Change FocusColours(int32_t fore, int32_t back)
    {
        return {0x80000, [=](C_Buffer& buffer) { WriteInt32s(buffer, {fore, back}); }};
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteLengths(buffer, {kMargin, 0, kMargin, 0});
        buffer.WriteInt32(mFormatId);
        WriteText(buffer, mValue);
        WriteText(buffer, "");                        // placeholder
        WriteInt32s(buffer, {kNone, GetFocusBack()}); // colours with the focus
    }

private:
    static S_Change MakeText(uint32_t group, std::string_view text)
    {
        return {group, [text = std::string(text)](C_Buffer& buffer) { WriteText(buffer, text); }};
    }

    std::string mValue;
    int32_t mFormatId;
};

} // namespace sample
