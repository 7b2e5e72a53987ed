// Elements within paragraphs that have a structure of their own: fields and drawn shapes.
#pragma once

#include "rtf/runs.h"

namespace client {

struct S_RtfContext;

// An instruction, such as a link's target, and the text that the user sees for it.
class C_RtfField final : public C_RtfGroup
{
public:
    // Takes what belongs to the field out of the group that was read.
    C_RtfField(C_RtfGroup& group, const S_RtfContext& context);
    C_RtfField(const C_StringU& instruction, RtfElementPtr result);
    C_RtfField(const C_RtfField& other);

    RtfElementPtr Clone() const override { return std::make_unique<C_RtfField>(*this); }
    void WriteRtf(C_RtfSink& sink) const override;
    void SetResultText(const C_StringU& text);

private:
    RtfElements mInstruction; // the group with the instruction, and the words before it
};

class C_RtfShape final : public C_RtfGroup
{
public:
    C_RtfShape(C_RtfGroup& group, const S_RtfContext& context);
    C_RtfShape(const C_RtfShape& other);

    RtfElementPtr Clone() const override { return std::make_unique<C_RtfShape>(*this); }
    void WriteRtf(C_RtfSink& sink) const override;

private:
    struct S_ShapePr
    {
        RtfElementPtr name;
        RtfElementPtr value; // text or a group, such as a picture
    };
    void ReadProperty(C_RtfGroup& group);

    std::optional<int32_t> mPlaces[4]; // left, right, top and bottom
    C_RtfKeptControls mKept;
    std::vector<S_ShapePr> mProperties;
};

} // namespace client
