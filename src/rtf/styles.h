// The colours and the named styles of a document.
#pragma once

#include "rtf/definitions.h"
#include "rtf/paragraph_format.h"
#include "rtf/runs.h"

namespace client {

struct S_ColorDef // a colour without one of its parts is the automatic one
{
    int32_t red = -1;
    int32_t green = -1;
    int32_t blue = -1;

    bool operator==(const S_ColorDef&) const = default;
};

class C_RtfColorTable
{
public:
    // Reads from behind the keyword to behind the closing brace.
    bool Parse(C_RtfInput& input);
    void Write(C_RtfSink& sink) const;
    int32_t FindOrAdd(const S_ColorDef& colour); // returns the colour's index

    std::vector<S_ColorDef> colours;
};

class C_RtfServerStyle final : public C_RtfDef
{
public:
    C_RtfServerStyle();
    C_RtfServerStyle(const C_RtfServerStyle& other);

    bool Parse(C_RtfInput& input); // reads from behind the opening brace
    void Write(C_RtfSink& sink) const;
    bool IsOfCharacters() const; // also true for tables and sections; only styles of paragraphs have a number here

    C_StringU name;
    S_RtfParagraphFormat format; // also holds the style's number
    C_RtfRunPr look;
    int32_t shading = -1;

private:
    bool ReadControl(const C_RtfControl& word);

    RtfElements mKept; // these include tab stops
};

class C_RtfStyleSheet final : public C_RtfDefTable
{
public:
    C_RtfServerStyle* FindByNumber(int32_t number) const override;
    std::unique_ptr<C_RtfDefTable> Clone() const override;
    int32_t AddCopy(const C_RtfDef& entry) override;
    int32_t FindByName(const C_RtfDef& entry) const override;
    RtfReference GetReferenceKind() const override { return RtfReference::Styles; }
    C_RtfDefTable* GetTableOf(const C_RtfDocHeader& header) const override;

    void Add(std::unique_ptr<C_RtfServerStyle> style); // a style of paragraphs without a number gets its index
    const std::vector<std::unique_ptr<C_RtfServerStyle>>& GetStyles() const { return mStyles; }

private:
    std::vector<std::unique_ptr<C_RtfServerStyle>> mStyles;
};

} // namespace client
