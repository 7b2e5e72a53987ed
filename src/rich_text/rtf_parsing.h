// What the reader of RTF shares with its tables of control words: the state of a group of braces, and what words do to
// it.
#pragma once

#include "rich_text/document.h"
#include "rich_text/scripts.h"

#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace client {

// What is done with the text of a group.
enum class RtfTarget : uint8_t {
    Story, // goes into the document
    Nowhere,
    Fonts,
    OtherFont, // used where another font is missing
    Colours,
    Authors, // names of the authors of changes
    Styles,
    Lists,
    ListLevelText,
    ListName,
    ListOverrides,
    ListText, // the number or bullet in front of a paragraph
    BeforeOldNumber,
    BehindOldNumber,
    Info,
    Picture,
    FieldInstruction,
    BookmarkStart,
    BookmarkEnd,
    Shape, // a drawing, of which only pictures, texts and looks are read
    ShapeProperty,
    ShapeValue,
};

// What is done at the brace that ends a group.
enum class RtfGroupEnd : uint8_t { Nothing, Target, Story, Field, Kept, Variables, ListLevel, OldList, NestedRow };

// Further kinds of borders. Formats keep their place in this list.
inline constexpr std::string_view kOtherBorders[] = {
    "brdrtriple", "brdrsh",       "brdrwavy",       "brdrwavydb", "brdremboss",   "brdrengrave",  "brdrinset",
    "brdroutset", "brdrframe",    "brdrdashdotstr", "brdrtnthsg", "brdrthtnsg",   "brdrtnthtnsg", "brdrtnthmg",
    "brdrthtnmg", "brdrtnthtnmg", "brdrtnthlg",     "brdrthtnlg", "brdrtnthtnlg",
};

// Returns the code page for a font's character set; 0 for that of the document.
int32_t GetCodePageOfCharset(int32_t charset);
inline constexpr int32_t kSymbolPage = 42; // of picture fonts, which have characters in places of their own

// The look of characters, by the numbers in the file's tables.
struct S_RtfLook
{
    int32_t font = -1; // -1: the default font
    int32_t halfPoints = 24;
    uint32_t style = 0;
    int32_t colour = 0;
    int32_t background = 0;
    int16_t styleNumber = 0;
    int16_t language = 0;
    int16_t raised = 0;
    int16_t spacing = 0;
    int16_t scale = 100;
    int16_t percent = 100; // of the size, for raised text
    UnderlineStyle underline = UnderlineStyle::Plain;
    int32_t underlineColour = 0;
    S_Border border;
    struct S_Change
    {
        bool isThere = false;
        int16_t author = 0;
        int32_t time = 0;

        auto operator<=>(const S_Change&) const = default;
    } inserted, deleted;
    // The looks of other kinds of letters, and the kind to which the next words refer.
    LetterKinds named = kPlainLetters;
    int32_t asianFont = -1;
    int32_t asianHalfPoints = 0;
    std::optional<uint32_t> asianStyle;
    int32_t joinedFont = -1;
    int32_t joinedHalfPoints = 0;
    uint32_t joinedStyle = 0;
    bool hasJoined = false;

    bool operator==(const S_RtfLook&) const = default;
    bool HasOthers() const { return hasJoined || asianFont >= 0 || asianHalfPoints > 0 || asianStyle; }
    S_RtfLook Of(LetterKinds kind) const; // the look of one kind of letters
};

struct S_RtfGroup
{
    RtfTarget target = RtfTarget::Story;
    S_RtfLook look;
    std::shared_ptr<S_ParagraphFormat> paragraph; // shared with the groups around it until one changes it
    std::shared_ptr<S_TextObject> frame;          // around the paragraph; null: none
    int16_t tableDepth = 0;
    int16_t styleOfLook = 0;        // the style that the text looked like before words changed it
    int32_t replacedCharacters = 1; // how many characters follow a Unicode character for old readers
    std::shared_ptr<S_TextField> field;
    RtfGroupEnd atEnd = RtfGroupEnd::Nothing;
    bool holdsEntries = false;                      // each group in it is an entry of a table
    RtfTarget targetOfUnicode = RtfTarget::Nowhere; // where the Unicode version of a text goes
    size_t begin = 0;                               // the place of its brace in the file
};

class C_RtfReader
{
public:
    C_RtfReader(std::string_view source, C_TextDocument& document);

    bool Read(std::string* message);

    // --- For the tables of words -----------------------------------------------------------------------------------

    S_RtfGroup& Group() { return mGroups.back(); }
    S_RtfLook& Look() { return mGroups.back().look; }
    S_ParagraphFormat& Paragraph();
    S_ParagraphFormat& PlainParagraph() { return *mPlainParagraph; }
    S_TextObject& Frame();
    S_RowFormat& Row();
    S_CellFormat& Cell() { return mCell; }
    S_SectionFormat& Section();
    S_SectionFormat& PageOfDocument() { return DescribesPages() ? mPageOfDocument : mNoSection; }
    C_TextDocument& Document() { return mDocument; }
    S_TextObject& Picture() { return mPicture; }
    S_ListLevel* ListLevel();
    COLORREF ColourOf(int32_t number) const;
    COLORREF BackgroundOf(int32_t number) const;

    size_t GetPlace() const { return mPlace; } // the place in the file
    void Put(char16_t character) { mText += character; }
    void PutObject(S_TextObject object);
    void PutUnicode(int32_t number);
    void BreakLine();
    void EndParagraph(ParagraphEnd end);
    void EndRow();
    void EndCell(int32_t depth);
    void EndSection();
    bool EndsParagraphBefore(std::string_view word) const;
    void ResetLook();
    void UseStyle(int16_t number); // takes the style's look where no words have changed it
    void BaseStyleOn(int32_t number);
    void ResetParagraph();
    void ResetRow();
    void ResetSection();
    std::pair<int32_t, int32_t>& ColumnShare(); // of the column whose number was read last
    void FinishCell(int32_t right);
    void AddTab(int32_t place);

    // The following functions begin groups with a job, which ends with the group's closing brace.
    bool IsTaken() { return Group().atEnd != RtfGroupEnd::Nothing; } // a group can only have one job
    // Whether another story may begin in this group. Inside of anything but `around`, the group is left out.
    bool MayBeginStoryIn(RtfTarget around)
    {
        const bool isInside = Group().target == around;
        if (!IsTaken() && !isInside)
            SkipGroup();
        return !IsTaken() && isInside;
    }
    void BeginTarget(RtfTarget target);
    void BeginStory(std::shared_ptr<TextStory> story);
    void BeginHeader(HeaderKind kind);
    void BeginFootnote();
    void PutNoteNumber(); // called inside of the note; in the text around it the note's object shows the number
    void NoteStandsAtEnd();
    void BeginShapeText();
    void BeginField();
    void BeginFieldResult();
    void KeepFieldSource(); // the field is more than an instruction, so its source is kept
    void BeginObject();
    void BeginObjectResult();
    void SkipGroup() { Group().target = RtfTarget::Nowhere; }
    void KeepWord(std::string& others, std::string_view word, std::optional<int32_t> value);
    void KeepVariables()
    {
        if (!IsTaken())
            Group().atEnd = RtfGroupEnd::Variables;
        SkipGroup();
    }
    void KeepGroup()
    {
        if (!IsTaken())
            Group().atEnd = RtfGroupEnd::Kept;
        SkipGroup();
    }
    void BeginNestedRow(); // of a table inside a cell, which has measures of its own
    void BeginListLevel();
    void FinishList(int32_t id) { mListsById[id] = list; }
    void FinishListOverride(int32_t number);
    int16_t FindList(int32_t number) const; // returns the document's number of the list; 0 is none
    static constexpr int16_t kListZero = 2000;
    void BeginOldList();
    void BeginOldNumberText(RtfTarget target); // for text before or behind the number

    // What the next words about borders and tabs describe.
    enum class BorderOf : uint8_t {
        Nothing,
        Paragraph,
        AroundParagraph,
        BetweenParagraphs,
        Cell,
        Letters,
        Page
    } borderOf = BorderOf::Nothing;
    S_Border S_Borders::*borderSide = nullptr;
    void ChangeBorder(const std::function<void(S_Border&)>& change);
    S_TabStop nextTab;
    int32_t sizeOfRaised = 0; // 0: as other text
    int32_t columnNumber = 1;
    bool rowFitsTexts = false;

    // The entry of a table that is being read.
    int32_t fontNumber = 0;
    int32_t codePage = 1252;
    int32_t charsetOfFont = -1;
    int32_t codePageOfFont = 0;
    int32_t defaultFont = 0;
    int32_t defaultLanguage = 0;
    struct S_Colour
    {
        int32_t red = -1;
        int32_t green = 0;
        int32_t blue = 0;
    } colour;
    S_TextStyle style;
    int32_t styleNumber = 0;
    size_t endOfStyleWord = 0; // its place in the file
    S_TextList list;
    int32_t listLevel = -1;
    int32_t overriddenList = 0;
    struct S_OldList
    {
        int32_t numberKind = 0;
        int32_t start = 1;
        std::u16string before;
        std::u16string after;
    } oldList;
    std::string infoKey;
    struct S_OpenShape
    {
        S_TextObject object;
        S_ObjectPlace place;
        S_ShapeOutline outline;
        std::string points; // the points of a free outline, as the file writes them
        std::string joints;
        std::vector<std::pair<int32_t, int32_t>> oldPoints; // the points of a shape in old files, in twips
        bool isPolygon = false;
        int32_t pointsRight = 21600;
        int32_t pointsBottom = 21600;
        // `inside` are the measures in which a group describes its shapes, `inGroup` is the place of a shape in them.
        RECT inside = {0, 0, 0, 0};
        RECT inGroup = {0, 0, 0, 0};
        bool isInText = false;   // it stands in the text, whatever its place says
        bool isDrawable = false; // its kind can be painted
        bool hasContent = false; // of the shape, or of one inside it
        std::string property;
        std::u16string caption; // text that is stated without a look
    };
    std::vector<S_OpenShape> shapes; // the open ones, the innermost last
    S_OpenShape& Shape();
    int32_t pictureScaleX = 100;
    int32_t pictureScaleY = 100;
    int32_t pictureWidth = 0;
    int32_t pictureHeight = 0;
    RECT pictureCropping{};

private:
    struct S_Font
    {
        std::u16string name;
        int32_t codePage = 0;
    };
    struct S_Story
    {
        std::shared_ptr<TextStory> paragraphs;
        std::shared_ptr<S_Paragraph> current;
        std::u16string listText;            // number or bullet of the current paragraph
        std::optional<S_TextObject> object; // the note or box to which the text belongs
        bool hasNumberInFront = false;      // the number of the note stands in front of all that describes its text
        struct S_Frame
        {
            std::shared_ptr<const S_TextObject> look;
            TextStory text;
        };
        std::vector<S_Frame> frames; // these will stand beside the next paragraph
    };

    // A style as the file writes it. Some programs only write how a style differs from its base, and their texts do not
    // repeat what comes from the base either.
    struct S_Style
    {
        S_RtfLook look;
        std::shared_ptr<const S_ParagraphFormat> paragraph;
        int32_t base = -1; // -1: it states everything itself
        int32_t reading = 0;
    };
    const S_Style* FindBase(int32_t number) const;
    S_RtfLook LookOfBase(int32_t number) const;

    void CutOff(size_t place);
    bool CloseOpenGroups();
    void Keep(size_t begin);
    void OpenGroup();
    void CloseGroup();
    void ReadControl();
    void ReadSign(char sign);
    void SkipBytes(int32_t count, size_t word);
    void ReadHexByte();
    void PutByte(char byte);
    void FlushBytes();
    void Flush();
    void FinishEntry();
    void FinishTarget(RtfTarget target);
    void FinishPicture();
    void FinishShape();
    void TakeOldPoints();
    void FinishOutline(S_OpenShape& shape);
    void PutCaption(S_OpenShape& shape);
    bool LeaveGroups(S_OpenShape& shape);
    void SetShapeProperty(std::u16string_view text);
    void FinishStory();
    static void TakeLookOfText(ParagraphPtr& note);
    bool PutIntoFrame(S_Story& story);
    void AttachFrames(S_Story& story);
    void FinishField();
    int32_t CodePageOfText() const;
    S_CharacterFormat FormatOf(const S_RtfLook& look, const std::shared_ptr<S_TextField>& field);
    std::shared_ptr<const S_TextChange> ShareChange(const S_RtfLook::S_Change& change);
    std::u16string TakeNoteSign();
    const CharacterFormatPtr& ShareLook(LetterKinds kind = kPlainLetters);
    void PutText(std::u16string_view text);
    void FinishOldList(const S_RtfLook& look);
    S_Paragraph& Current();
    bool IsInBody() const { return mStories.size() == 1 && mGroups.back().target == RtfTarget::Story; }
    // Some programs state the margins of the document inside of its style sheet.
    bool DescribesPages() const { return IsInBody() || mGroups.back().target == RtfTarget::Styles; }

    std::string_view mSource;
    std::string mClosedSource; // of a file that ended within its groups
    size_t mPlace = 0;
    C_TextDocument& mDocument;
    std::vector<S_RtfGroup> mGroups;
    std::vector<S_Story> mStories;
    std::u16string mText; // text that was not put into a paragraph yet
    std::string mBytes;   // bytes that were not decoded yet
    int32_t mCharactersToSkip = 0;
    bool mIsOptional = false; // "\*" stood before the next word
    std::map<int32_t, S_Font> mFonts;
    std::vector<COLORREF> mColours;
    std::vector<std::u16string> mAuthors;
    std::map<int32_t, S_Style> mStyles;
    int32_t mStyleReading = 1; // styles may be based on later ones, so the table is read several times
    bool mHasLaterBase = false;
    int32_t mBaseOfStyle = -1;
    std::map<S_RtfLook::S_Change, std::shared_ptr<const S_TextChange>> mChanges;
    // What a text is of which the file says nothing.
    const std::shared_ptr<S_ParagraphFormat> mPlainParagraph = std::make_shared<S_ParagraphFormat>();
    bool mHasNoteNumber = false; // a number stood in front of the next note
    std::map<int32_t, S_TextList> mListsById;
    std::shared_ptr<S_RowFormat> mRow;
    std::vector<std::shared_ptr<S_RowFormat>> mOuterRows;
    S_CellFormat mCell;
    std::shared_ptr<S_SectionFormat> mSection;
    size_t mSectionBegin = 0; // the section's first paragraph
    std::shared_ptr<const TextStory>
        mFormerHeaders[kHeaderKinds];                            // of the section before, which hold until others come
    std::shared_ptr<const TextStory> mNextHeaders[kHeaderKinds]; // of the next section
    S_SectionFormat mPageOfDocument;
    S_SectionFormat mNoSection; // takes what boxes, headers and notes say about sections, which only the body has
    S_TextObject mPicture;
    int32_t mHalfByte = -1;    // of a picture's data; -1: none
    std::u16string mEntry;     // the text of a table's entry
    std::u16string mOtherFace; // used when the font that is read is missing
    struct S_Reached
    {
        size_t paragraphs = 0;
        size_t characters = 0;
        size_t marks = 0;
    };
    struct S_OpenField
    {
        std::shared_ptr<S_TextField> field;
        bool hasResult = false;
        size_t begin = 0; // where its group begins in the file
        S_Reached resultBegin;
        bool keepsSource = false;
    };
    S_Reached HowFar();
    std::vector<S_OpenField> mFields;
    // How a field described the paragraph that ends behind it, until something else is said; null: it did not.
    std::shared_ptr<S_ParagraphFormat> mParagraphOfField;
    // The last looks, which later texts often share.
    struct S_SharedLook
    {
        S_RtfLook look;
        std::shared_ptr<S_TextField> field;
        CharacterFormatPtr format;
    };
    std::vector<S_SharedLook> mLooks;
    size_t mNextLook = 0;
    T_LastFormats<S_ParagraphFormat> mParagraphFormats;
    T_LastFormats<S_RowFormat> mRowFormats;
    std::string mMessage;
};

// A control word without its backslash. `value` is empty when the word has no number.
using RtfWordFunction = void (*)(C_RtfReader& reader, std::optional<int32_t> value);
RtfWordFunction FindRtfWord(std::string_view word); // null for unknown ones

} // namespace client
