// Parts of a document with a page layout, headers and footers of their own.
#pragma once

#include "rtf/elements.h"

#include <array>

namespace client {

class C_RtfDocHeader;
class C_RtfStyleSheet;

// True for words with which the description of the pages ends and the text begins.
bool IsRtfWordOfText(const C_RtfControl& word);

class C_RtfHeaderOrFooter final : public C_RtfGroup
{
public:
    C_RtfHeaderOrFooter(C_RtfSect* section, std::string_view name)
        : mSection(section)
        , mName(name)
    {
    }

    RtfElementPtr Clone() const override { return std::make_unique<C_RtfHeaderOrFooter>(*this); }
    void WriteRtf(C_RtfSink& sink) const override;
    C_RtfSect* GetSection() override { return mSection; }

private:
    C_RtfSect* mSection;
    std::string_view mName;
};

// Lengths are in twips.
struct S_RtfPageLayout
{
    enum Break : int8_t { SBK_NONE, SBK_COL, SBK_PAGE, SBK_EVEN, SBK_ODD };

    int32_t width = 11905;
    int32_t height = 16837;
    int32_t left = 1417;
    int32_t right = 1417;
    int32_t top = 1417;
    int32_t bottom = 1134;
    int32_t headerDistance = 720;
    int32_t footerDistance = 720;
    int32_t firstPageNumber = -1; // -1: the numbers of the section before continue
    int32_t columns = 1;
    int32_t columnSpacing = 720;
    bool isLandscape = false;
    bool hasFacingPages = false;
    bool hasTitlePage = false;
    Break breakKind = SBK_PAGE;

    bool ReadControl(const C_RtfControl& word); // false if the word is about something else
    void Write(C_RtfSink& sink) const;
};

class C_RtfSect final : public C_RtfGroup
{
public:
    // The section's pages begin with the layout of the document.
    explicit C_RtfSect(const C_RtfDocHeader& header);

    // Reads up to behind the section's last word, or up to the brace that ends the document. After an error the body
    // stays as it was read.
    bool Parse(C_RtfInput& input);
    void ReadControl(const C_RtfControl& word);
    void ResetLayout();

    void WriteRtf(C_RtfSink& sink) const override;
    void CollectParagraphs(T_PtrArray<C_RtfParagraph>& paragraphs) override;
    void ChangeFont(C_RtfFontTable& fonts, const S_RtfFontChange& change) override;
    C_RtfSect* GetSection() override { return this; }

    void GetHeadersAndFooters(T_PtrArray<C_RtfHeaderOrFooter>& stories) const;
    void DeleteHeadersAndFooters();

    static bool IsHeaderOrFooter(std::string_view name);

    S_RtfPageLayout layout;
    // True if nothing stands between the last paragraph and the section's end. Otherwise programs show an empty line
    // there.
    bool endsWithItsText = false;

private:
    void ParseBody();
    void ReadHeaderOrFooter(C_RtfGroup& group);
    bool TakeGroup(std::unique_ptr<C_RtfGroup> group, bool isInLayout);

    const C_RtfDocHeader& mHeader;
    RtfElements mKept; // groups, and unknown words about pages
    std::array<std::unique_ptr<C_RtfHeaderOrFooter>, 8> mHeadersAndFooters;
};

} // namespace client
