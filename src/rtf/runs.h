// How characters look, and runs: text that looks the same throughout.
#pragma once

#include "rtf/properties.h"

#include <optional>

namespace client {

// The look of one kind of characters. Numbers of -1 are not set.
struct C_RtfARunPr
{
    int32_t font = -1;
    int32_t associatedFont = -1; // the font for text in the other writing direction
    int32_t colour = -1;
    int32_t size = -1; // in half points
    int32_t background = -1;
    int32_t shading = -1;
    int32_t replacements = 1; // how many characters follow each \u for old readers
    bool bold = false;
    bool italic = false;
    bool strike = false;
    bool underline = false;
    bool doubleUnderline = false;
    bool superscript = false;
    bool subscript = false;
    bool isProtected = false;
    bool capitals = false;

    bool ReadControl(const C_RtfControl& word); // false if the word is about something else
    void Write(C_RtfSink& sink) const;
    bool operator==(const C_RtfARunPr&) const = default;
    bool IsEqual(const C_RtfARunPr& other, const C_RtfFontTable* fonts, const C_RtfFontTable* otherFonts) const;
};

// The look of text. Fonts may differ by writing direction and script; those sets stand beside the main one.
class C_RtfRunPr
{
public:
    C_RtfARunPr main;

    bool ReadControl(const C_RtfControl& word);
    void CommitDirection(); // selects a direction that was stated without more words
    void Write(C_RtfSink& sink, bool withPlain) const;
    // With tables of fonts, fonts are compared by what they are, since their numbers differ between documents.
    bool IsEqual(const C_RtfRunPr& other, const C_RtfFontTable* fonts = nullptr,
                 const C_RtfFontTable* otherFonts = nullptr) const;

    void VisitReferences(RtfReference kind, const C_RtfComplexStruct::IndexVisitor& visit);
    void ReplaceFont(int32_t old, int32_t next);
    void ChangeFont(C_RtfFontTable& fonts, const S_RtfFontChange& change);

private:
    // The number stands for direction and script: 1 and 2 for left and right, 3 and 4 for complex scripts on and off, 5
    // to 8 for both, 9 to 11 for low, high and double-byte characters. 0 is the main set.
    struct S_Set
    {
        int8_t number;
        C_RtfARunPr look;
    };

    C_RtfARunPr& Current();
    void Select(int8_t number);
    void WriteSet(C_RtfSink& sink, int8_t number) const;

    T_SharedList<S_Set> mSets; // sorted by their numbers
    int8_t mCurrent = 0;
    int8_t mPendingDirection = 0; // stated, but not used yet: 1 left to right, 2 right to left
    int8_t mDirection = 0;        // the one used last
    bool mIsComplex = false;
};

class C_RtfHasRunPr : public C_RtfComplexStruct
{
public:
    C_RtfRunPr look;

    void WriteProperties(C_RtfSink& sink) const override;
    void ForEachLook(const std::function<void(C_RtfHasRunPr&)>& change) override;
    void ChangeFont(C_RtfFontTable& fonts, const S_RtfFontChange& change) override;
    void VisitReferences(RtfReference kind, const IndexVisitor& visit) override;

protected:
    void ReadProperty(const C_RtfControl& word) override;
};

class C_RtfRun final : public C_RtfHasRunPr
{
public:
    RtfElementPtr Clone() const override { return std::make_unique<C_RtfRun>(*this); }
    std::unique_ptr<C_RtfRun> CloneWithoutText() const;
    void WriteRtf(C_RtfSink& sink) const override;
    void WriteContent(C_RtfSink& sink) const override;
    bool LooksLike(const C_RtfRun& other) const;

    void GetText(C_StringU& text) const;
    void AppendPlainText(C_StringU& text) const override { GetText(text); }
    C_RtfText& GetTextElement(); // returns the first text, which is added if there is none
    void AppendText(const C_StringU& text);
    void SetText(const C_StringU& text); // replaces all that the run holds
};

// Each line end in the text becomes a "line" word, followed by a run that looks like `run`. The run itself gets the
// first line. Returns the other elements, which belong behind it.
RtfElements SplitTextIntoRuns(C_RtfRun& run, const C_StringU& text);

} // namespace client
