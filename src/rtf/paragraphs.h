// Paragraphs with their tab stops. They hold runs, and between them line ends, fields, shapes and groups.
#pragma once

#include "rtf/paragraph_format.h"
#include "rtf/runs.h"

#include <span>

namespace client {

class C_RtfServerStyle;
class C_RtfStyleSheet;

struct C_RtfTab
{
    bool isBar = false;
    std::string_view leaderWord;    // says what fills the gap before the stop; empty: nothing
    std::string_view alignmentWord; // empty for a left stop
    int32_t position = -1;

    // Makes a stop from its words, of which the position comes last.
    static C_RtfTab BuildTabStop(std::span<const C_RtfControl> words);
    void Write(C_RtfSink& sink) const;
    bool operator==(const C_RtfTab&) const = default;
};

// Numbering of the old kind, without a list. It belongs to the paragraph's properties.
class C_RtfPN final : public C_RtfComplexStruct
{
public:
    explicit C_RtfPN(C_RtfGroup& group); // takes the children of the group that was read

    RtfElementPtr Clone() const override { return std::make_unique<C_RtfPN>(*this); }
    void WriteRtf(C_RtfSink& sink) const override;
    void WriteProperties(C_RtfSink& sink) const override;
    void VisitReferences(RtfReference kind, const IndexVisitor& visit) override;
    bool operator==(const C_RtfPN& other) const
    {
        return IsEqual(other) && HasSameFrame(other) && mFont == other.mFont;
    }

protected:
    void ReadProperty(const C_RtfControl& word) override;

private:
    int32_t mFont = -1;
};

class C_RtfParagraph final : public C_RtfComplexStruct
{
public:
    // With a style sheet the paragraph has the style with number 0.
    explicit C_RtfParagraph(bool endsWithMark, const C_RtfStyleSheet* styles = nullptr);

    RtfElementPtr Clone() const override { return std::make_unique<C_RtfParagraph>(*this); }
    void AddTab(const C_RtfTab& tab);

    void WriteRtf(C_RtfSink& sink) const override;
    void WriteProperties(C_RtfSink& sink) const override;
    // Without the properties, for a paragraph that has those of the one before.
    void WriteBody(C_RtfSink& sink, bool withMark) const;
    void WriteContent(C_RtfSink& sink) const override;
    bool HasSameProperties(const C_RtfParagraph& other) const;

    void AppendPlainText(C_StringU& text) const override;
    void GatherControls(RtfReference kind, T_PtrArray<C_RtfControl>& controls,
                        T_PtrArray<C_RtfGroup>& elements) override;
    void CollectListIds(C_IntList& ids) const override;
    void CollectParagraphs(T_PtrArray<C_RtfParagraph>& paragraphs) override;
    void ChangeFont(C_RtfFontTable& fonts, const S_RtfFontChange& change) override;
    void InsertHyperlink(const S_RtfHyperlink& link, C_RtfColorTable* colours) override;
    void VisitReferences(RtfReference kind, const IndexVisitor& visit) override;
    void SetIndentMm(bool left, double millimetres) override;
    C_RtfParagraph* GetFirstParagraph() override { return this; }

    C_RtfRun* GetLastRun() const;
    C_RtfRun& AddRun();
    void AppendText(const C_StringU& text);
    void ClearText(); // the last run stays, so that new text looks the same
    void ApplyStyle(const C_RtfServerStyle& style);

    S_RtfParagraphFormat format;
    int32_t nestingLevel = 0; // how many tables are around the paragraph
    bool isInTable = false;
    bool endsWithMark;
    C_RtfRunPr look;                    // the look of new runs
    std::optional<C_RtfRunPr> markLook; // the look of the paragraph's number in a list
    std::optional<C_RtfPN> numbering;

protected:
    void ReadProperty(const C_RtfControl& word) override;

private:
    C_RtfRun& FindRunForText();

    T_SharedList<C_RtfTab> mTabs;
};

int32_t RtfTwipsOfMm(double millimetres);

} // namespace client
