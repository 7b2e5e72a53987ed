// Rows and cells. Those of tables within cells are written in another way: a cell's content comes before the word that
// ends it, and the row's measures stand behind them all.
#pragma once

#include "rtf/paragraphs.h"

namespace client {

class C_RtfCell : public C_RtfComplexStruct
{
public:
    RtfElementPtr Clone() const override { return std::make_unique<C_RtfCell>(*this); }
    void AppendChild(RtfElementPtr element) override;
    void WriteRtf(C_RtfSink& sink) const override;
    void WriteProperties(C_RtfSink& sink) const override;
    void WriteContent(C_RtfSink& sink) const override;
    void AppendPlainText(C_StringU& text) const override;
    C_RtfParagraph* GetFirstParagraph() override;
    virtual int32_t GetNestingLevel() const { return 1; }

    void ResetProperties() { TakeProperties({}); }
    void TakeProperties(const C_RtfCell& other);
    bool HasProperties() const { return mHasProperties; }
    bool IsEmpty() const { return GetChildren().empty(); }

    int32_t rightBoundary = 0;
    // True if the last paragraph was only made when the cell ended, so that no \par ends it.
    bool hasClosingParagraph = true;

protected:
    void ReadProperty(const C_RtfControl& word) override;

private:
    enum Alignment : int8_t { kTop, kMiddle, kBottom };
    enum Merge : int8_t { kSingle, kFirstOfMerged, kMerged };

    Merge mVerticalMerge = kSingle;
    Alignment mAlignment = kTop;
    std::array<int32_t, 4> mMargins = {-1, -1, -1, -1}; // in the order top, right, left, bottom
};

class C_RtfNestCell final : public C_RtfCell
{
public:
    RtfElementPtr Clone() const override { return std::make_unique<C_RtfNestCell>(*this); }
    void WriteRtf(C_RtfSink& sink) const override;
    int32_t GetNestingLevel() const override;

    int32_t nestingLevel = -1;                      // -1: that of its first paragraph
    std::shared_ptr<const C_RtfElemBase> following; // for readers that do not know nested tables
};

class C_RtfRow : public C_RtfComplexStruct
{
public:
    RtfElementPtr Clone() const override { return std::make_unique<C_RtfRow>(*this); }
    void WriteRtf(C_RtfSink& sink) const override;
    void WriteProperties(C_RtfSink& sink) const override;
    void AppendPlainText(C_StringU& text) const override;
    void SetShading(int32_t colour) override; // changes all cells of the row
    void SetIndentMm(bool left, double millimetres) override;
    C_RtfParagraph* GetFirstParagraph() override;

protected:
    void ReadProperty(const C_RtfControl& word) override;
    void WriteCellProperties(C_RtfSink& sink) const;

private:
    int32_t mHeight = 0;
    int32_t mLeftEdge = S_RtfParagraphFormat::kUnset;
    int32_t mIndentType = -1;
    int32_t mIndent = -1;
    bool mKeepTogether = false;
    bool mIsHeader = false;
};

class C_RtfNestRow final : public C_RtfRow
{
public:
    C_RtfNestRow(const C_RtfRow& properties, int32_t level)
        : C_RtfRow(properties)
        , nestingLevel(level)
    {
    }
    RtfElementPtr Clone() const override { return std::make_unique<C_RtfNestRow>(*this); }
    void WriteRtf(C_RtfSink& sink) const override;

    int32_t nestingLevel;
    std::shared_ptr<const C_RtfElemBase> following;
};

} // namespace client
