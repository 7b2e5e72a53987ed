// What runs, paragraphs, rows and cells have in common: borders, a background, and unknown words, which are written
// back behind the known ones.
#pragma once

#include "rtf/elements.h"
#include "rtf/shared_list.h"

namespace client {

enum RtfSide : int8_t {
    kLeftSide,
    kTopSide,
    kRightSide,
    kBottomSide,
    // These are the box around a paragraph, or the inner lines of a row or a cell.
    kFirstInnerSide,
    kSecondInnerSide,
};

// Unknown words of an element. A word that comes again replaces the former one.
class C_RtfKeptControls
{
public:
    void Add(const C_RtfControl& control);
    void RemoveIf(bool (*test)(const C_RtfControl&));
    void Write(C_RtfSink& sink) const;
    bool operator==(const C_RtfKeptControls&) const = default;

private:
    T_SharedList<C_RtfControl> mControls;
};

class C_RtfBorder
{
public:
    enum Style : int8_t { kUnknown = 1, kSingle, kDashed, kDotted, kDouble };

    C_RtfBorder(RtfSide side, std::string_view sideWord)
        : mSide(side)
        , mSideWord(sideWord)
    {
    }

    void ReadControl(const C_RtfControl& word);
    void Write(C_RtfSink& sink) const;
    bool operator==(const C_RtfBorder&) const = default;

    RtfSide GetSide() const { return mSide; }
    int32_t GetWidth() const { return mWidth; }

    int32_t colour = -1;

private:
    RtfSide mSide;
    std::string_view mSideWord;
    Style mStyle = kUnknown;
    int32_t mWidth = 0;
    C_RtfKeptControls mKept;
};

class C_RtfComplexStruct : public C_RtfGroup
{
public:
    // All words about the element come in here.
    void ReadControl(const C_RtfControl& word);
    virtual void WriteProperties(C_RtfSink& sink) const = 0;

    virtual void SetShading(int32_t colour) { mShading = colour; }
    // Sets the distance from the text's left or right edge. Containers pass it on to their content.
    virtual void SetIndentMm(bool left, double millimetres);
    virtual C_RtfParagraph* GetFirstParagraph() { return nullptr; }

    // --- Numbers of the document's tables -----------------------------------------------------------------------

    using IndexVisitor = std::function<void(int32_t& index)>;
    virtual void VisitReferences(RtfReference kind, const IndexVisitor& visit);

    void GatherControls(RtfReference kind, T_PtrArray<C_RtfControl>& controls,
                        T_PtrArray<C_RtfGroup>& elements) override;
    bool Uses(RtfReference kind) const;
    // These collect the numbers that are used, each once.
    void GatherColors(C_IntList& numbers) const { Gather(RtfReference::Colours, numbers); }
    void GatherFonts(C_IntList& numbers) const { Gather(RtfReference::Fonts, numbers); }
    void GatherStyles(C_IntList& numbers) const { Gather(RtfReference::Styles, numbers); }
    // In these, each number of the old list is replaced by the one at the same place in the new list.
    void RemapColors(const C_IntList& old, const C_IntList& next) { Remap(RtfReference::Colours, old, next); }
    void RemapFonts(const C_IntList& old, const C_IntList& next) { Remap(RtfReference::Fonts, old, next); }
    void RemapStyles(const C_IntList& old, const C_IntList& next) { Remap(RtfReference::Styles, old, next); }

protected:
    virtual void ReadProperty(const C_RtfControl& word) = 0;

    void WriteBorders(C_RtfSink& sink) const;
    bool HasSameFrame(const C_RtfComplexStruct& other) const
    {
        return mBorders == other.mBorders && mKept == other.mKept && mShading == other.mShading;
    }
    void CopyFrame(const C_RtfComplexStruct& other);

    C_RtfKeptControls mKept;
    int32_t mShading = -1;
    bool mHasProperties = false; // a word has reached the element

private:
    void Gather(RtfReference kind, C_IntList& numbers) const;
    void Remap(RtfReference kind, const C_IntList& old, const C_IntList& next);

    T_SharedList<C_RtfBorder> mBorders; // sorted by their sides
    RtfSide mCurrentSide = kLeftSide;   // the side that the next words about borders describe
};

} // namespace client
