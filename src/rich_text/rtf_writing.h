// The writer of RTF, as the files that make it up share it: `rtf_writer.cpp` puts the parts of a file together, the
// others write what they are called after.
#pragma once

#include "rich_text/document.h"
#include "rich_text/lists.h"
#include "rich_text/rtf_output.h"
#include "rich_text/scripts.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

namespace client {

// The entries of a table of the file, to which the text refers by numbers. Those in use are added when they are asked
// for.
template <class Value> class T_NumberedValues
{
public:
    size_t Number(const Value& value)
    {
        if (mLast < mValues.size() && mValues[mLast] == value)
            return mLast;
        mLast = static_cast<size_t>(std::ranges::find(mValues, value) - mValues.begin());
        if (mLast == mValues.size())
            mValues.push_back(value);
        return mLast;
    }
    const std::vector<Value>& Get() const { return mValues; }

private:
    std::vector<Value> mValues;
    size_t mLast = 0;
};

class C_RtfWriter
{
public:
    C_RtfWriter(const C_TextDocument& document, bool bitmapsAsPng);
    void LeaveOutHeaders() { mHasHeaders = false; }
    std::string Write();

private:
    enum class StoryKind : uint8_t { Body, Header, Box, Note };

    void WriteBody();
    void WriteStory(const TextStory& story, StoryKind kind);
    void WriteSectionEnd(const S_Paragraph& paragraph);
    void WriteSection(const S_SectionFormat& section);
    void WriteColumns(const S_SectionFormat& section);
    void WriteHeaders(const S_SectionFormat& section);

    // --- The head of the file ---

    void WriteFonts();
    void WriteColours();
    void WriteAuthors();
    void WriteStyles();
    void WriteStyle(int32_t number, const S_TextStyle& style);
    int32_t FindBase(int32_t number, const S_TextStyle& style) const;
    bool StatesAllOf(const S_TextStyle& style, const S_TextStyle& base) const;
    void WriteLists();
    void WriteList(const S_TextList& list);
    void WriteListLevel(const S_ListLevel& level);
    void WriteListOverride(int32_t number, const S_TextList& list);
    void WriteInfo();

    // --- Formats ---

    void WriteColour(std::string_view word, COLORREF colour);
    void WriteBorder(std::string_view side, const S_Border& border);
    void WriteShading(const S_Shading& shading, std::string_view fill, std::string_view pattern,
                      std::string_view percent);
    void WriteLookOfStyle(const S_TextStyle& style);
    void WriteLook(const S_CharacterFormat& look);
    void WriteFurtherLook(const S_CharacterFormat& look);
    void WriteWhatStylesHaveNot(const S_CharacterFormat& look);
    void WriteChange(const std::shared_ptr<const S_TextChange>& change, std::string_view word, std::string_view author,
                     std::string_view time);
    // Writes the look of the text that follows, unless it is still that of the text before.
    void SwitchLook(const CharacterFormatPtr& look, std::u16string_view text = {});
    void WriteLookOfOthers(const S_CharacterFormat& look, uint8_t kinds);
    void WriteParagraphFormat(const S_ParagraphFormat& format, const S_ParagraphFormat& ofStyle = {});
    void WriteLineHeight(const S_ParagraphFormat& format, const S_ParagraphFormat& ofStyle);
    void WriteTab(const S_TabStop& tab);

    // --- Tables ---

    void WriteRowBegin(const TextStory& story, size_t index);
    void WriteRowEnd(const S_Paragraph& end);
    void WriteRowFormat(const S_RowFormat& row);
    void WriteCellFormat(const S_RowFormat& row, size_t index, bool fitsTexts);
    void WritePadding(std::string_view word, std::string_view unit, int16_t padding);

    // --- Paragraphs ---

    void SwitchParagraph(const S_Paragraph& paragraph);
    void WriteParagraph(const S_Paragraph& paragraph, C_ListCounter& lists);
    void WriteListNumber(const S_Paragraph& paragraph, const S_CharacterFormat& look, C_ListCounter& lists);
    void WriteStretch(const S_Paragraph& paragraph, const CharacterFormatPtr& look, int32_t begin, int32_t end);
    void SwitchLookOfEnd(const CharacterFormatPtr& look);
    void WriteParagraphEnd(const S_CharacterFormat& look);
    std::u16string EndLinesWithTabs(const S_Paragraph& paragraph, int32_t begin, std::u16string_view text) const;
    bool HasRoomForTab(const S_Paragraph& paragraph, int32_t lineBreak) const;
    void WriteMark(const S_TextMark& mark);

    // --- Fields ---

    size_t CountCommonFields(const std::vector<const S_TextField*>& wanted) const;
    void SwitchFields(const S_CharacterFormat& next, const S_Paragraph& paragraph);
    void OpenField(const S_TextField& field);
    void CloseFields(size_t rest);

    // --- Objects ---

    void WriteObject(const S_TextObject& object);
    void WriteComputed(std::string_view keyword);
    void WriteNote(const S_TextObject& note);
    void WritePicture(const S_TextObject& picture);
    void WritePlacedPicture(const S_TextObject& picture);
    void WriteShape(const S_TextObject& shape);
    void WritePlace(const S_TextObject& object);
    void WritePlaceProperties(const S_TextObject& object);
    void WriteCaption(std::u16string_view text);
    void WriteProperty(std::string_view name, int64_t value);

    // The story that is being written, and what the file stated in it last, so that it need not be repeated.
    struct S_Story
    {
        StoryKind kind = StoryKind::Body;
        std::optional<size_t> bodyPlace; // of the paragraph, unless it stands in a table, a header, a box or a note
        ParagraphFormatPtr format;
        int16_t depth = 0;
        CharacterFormatPtr look;
        const S_CharacterFormat* lookOfStyle = nullptr; // of the paragraph's style; null: none
        uint8_t kinds = kPlainLetters;                  // kinds of letters for which the look was stated
        std::vector<const S_TextField*> fields;         // the fields around the text, the outermost first
        size_t fieldsAroundFormat = 0;                  // in which the paragraph's format was stated
    };

    const C_TextDocument& mDocument;
    const bool mBitmapsAsPng;
    bool mHasHeaders = true;
    C_RtfOutput mOut;
    T_NumberedValues<std::u16string> mFonts;
    T_NumberedValues<COLORREF> mColours;
    T_NumberedValues<std::u16string> mAuthors;
    std::shared_ptr<const TextStory> mHeaders[kHeaderKinds]; // of the section before
    S_Story mStory;
};

} // namespace client
