// A whole document of rich text: read it, look at it and change it, write it back.
//
//     C_RtfDocument document;
//     if (document.Parse(text, message))
//         document.GetHeader()->fonts->AddFont(u"Arial");
//     text = document.Write();
#pragma once

#include "rtf/fonts.h"
#include "rtf/lists.h"
#include "rtf/sections.h"
#include "rtf/styles.h"

namespace client {

// All of a document but its source: tables, what stands around them, and the sections with the text.
class C_RtfDocHeader
{
public:
    bool Parse(C_RtfInput& input); // reads from the document's first brace to its last one
    void Write(C_RtfSink& sink) const;
    bool HasWord(std::string_view name) const; // true for a word about the whole document

    std::unique_ptr<C_RtfFontTable> fonts;
    std::unique_ptr<C_RtfColorTable> colours;
    std::unique_ptr<C_RtfStyleSheet> styles;
    std::unique_ptr<C_RtfListTable> lists;
    std::unique_ptr<C_RtfListOverrideTable> listOverrides;
    S_RtfPageLayout layout; // used for pages whose section states nothing else
    int32_t defaultTabWidth = 720;
    std::vector<std::unique_ptr<C_RtfSect>> sections;

private:
    // Words about text may come before the text itself. They belong to its section then.
    struct S_TextBegin
    {
        size_t place;
        size_t leading;
        size_t trailing;
    };

    bool ReadWord(C_RtfInput& input, std::optional<S_TextBegin>& textBegin);
    bool ReadGroup(C_RtfInput& input);
    bool ReadTable(C_RtfInput& input, bool& isTable);
    bool ReadSection(C_RtfInput& input);
    bool ReadLayout(const C_RtfControl& word);
    S_TextBegin GetPlace(const C_RtfInput& input) const { return {input.place, mLeading.size(), mTrailing.size()}; }

    RtfElements mLeading; // words and groups before the first table
    RtfElements mTrailing;
    bool mHasTable = false;
};

class C_RtfDocument
{
public:
    // Returns false for what is no RTF. Otherwise `message` says what was wrong, if anything, and the document holds
    // what was read up to there.
    bool Parse(const C_StringA& text, C_MultiString& message);
    // Returns nothing without a document. Compact documents do not repeat the look of the text before.
    C_StringA Write(bool compact = false) const;
    C_RtfDocHeader* GetHeader() const { return mHeader.get(); }

private:
    C_StringA mSource; // the elements point into it
    std::unique_ptr<C_RtfDocHeader> mHeader;
};

// Returns the same document as this model writes it. A text with faults stays as it is.
C_StringA NormaliseRtf(const C_StringA& text);

} // namespace client
