#include "rich_text/rtf_reader.h"

#include "platform/system/code_pages.h"
#include "rich_text/charsets.h"
#include "rich_text/rtf_parsing.h"
#include "rich_text/tables.h"
#include "rtf/control_word.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <span>

namespace client {

namespace {

constexpr size_t kDeepestGroup = 2000;

std::u16string Decode(std::string_view bytes, int32_t page)
{
    if (page == 1252 || page == 0)
        return WideFromAnsi(bytes);
    if (page == 65001)
        return WideFromUtf8(bytes);
    if (page == kSymbolPage) {
        std::u16string text;
        for (const char byte : bytes)
            text += static_cast<unsigned char>(byte) < 0x20 ? char16_t(byte)
                                                            : char16_t(0xF000 + static_cast<unsigned char>(byte));
        return text;
    }
    return DecodeText(bytes, page == 10000 ? "MACINTOSH" : "CP" + std::to_string(page));
}

// Paragraphs of notes and boxes in a cell also say that they are in a table. They are in one only where cells of their
// own end.
void LeaveTableAround(TextStory& story)
{
    if (!std::ranges::all_of(story, [](const ParagraphPtr& each) { return each->end == ParagraphEnd::Paragraph; }))
        return;
    for (ParagraphPtr& paragraph : story) {
        if (paragraph->depth == 0)
            continue;
        auto outside = std::make_shared<S_Paragraph>(*paragraph);
        outside->depth = 0;
        paragraph = std::move(outside);
    }
}

// The shape behind the pages is kept as it came; only its colour is shown.
COLORREF FindPageColour(const C_TextDocument& document)
{
    constexpr std::string_view kFill = "{\\sn fillColor}{\\sv ";
    const size_t background = document.variables.find("\\background");
    const size_t fill = document.variables.find(kFill, background);
    if (background == std::string::npos || fill == std::string::npos ||
        document.others.find("\\viewbksp1") == std::string::npos)
        return kAutomaticColour;
    const char* number = document.variables.data() + fill + kFill.size();
    COLORREF colour = kAutomaticColour;
    std::from_chars(number, document.variables.data() + document.variables.size(), colour);
    return colour;
}

} // namespace

bool IsRtf(std::string_view text)
{
    return text.starts_with("{\\rtf");
}

bool ReadRtf(std::string_view text, C_TextDocument& document, std::string* message)
{
    return C_RtfReader(text, document).Read(message);
}

void ReadPlainText(std::u16string_view text, C_TextDocument& document)
{
    TextStory story;
    const auto format = std::make_shared<const S_ParagraphFormat>();
    while (true) {
        const size_t end = std::min(text.find_first_of(u"\r\n"), text.size());
        auto paragraph = std::make_shared<S_Paragraph>();
        paragraph->endFormat = document.defaultFormat;
        paragraph->format = format;
        paragraph->AppendText(text.substr(0, end), document.defaultFormat);
        story.push_back(std::move(paragraph));
        if (end == text.size())
            break;
        text.remove_prefix(end + (text.substr(end).starts_with(u"\r\n") ? 2 : 1));
        if (text.empty())
            break;
    }
    document.Replace(0, document.GetParagraphs().size(), std::move(story));
}

C_RtfReader::C_RtfReader(std::string_view source, C_TextDocument& document)
    : mSource(source)
    , mDocument(document)
    , mRow(std::make_shared<S_RowFormat>())
    , mSection(std::make_shared<S_SectionFormat>())
{
    S_RtfGroup& outermost = mGroups.emplace_back();
    mPlainParagraph->widowControl = false;
    outermost.paragraph = mPlainParagraph;
    mStories.push_back({.paragraphs = std::make_shared<TextStory>()});
}

bool C_RtfReader::Read(std::string* message)
{
    bool isWhole = IsRtf(mSource);
    if (!isWhole)
        mMessage = "This is no rich text.";
    while (isWhole && mPlace < mSource.size() && mMessage.empty()) {
        const char character = mSource[mPlace++];
        switch (character) {
        case '{': OpenGroup(); break;
        case '}':
            CloseGroup();
            if (mGroups.size() == 1)
                mPlace = mSource.size(); // what follows the outermost group is not part of the document
            break;
        case '\\': ReadControl(); break;
        case '\r':
        case '\n':
        case '\0': break;
        default: PutByte(character);
        }
    }
    while (mGroups.size() > 1) // the file ended before its groups did
        CloseGroup();
    Flush();
    FinishStory();
    mDocument.lastSection = mSection;
    mDocument.pageColour = FindPageColour(mDocument);
    if (message)
        *message = mMessage;
    return mMessage.empty();
}

void C_RtfReader::OpenGroup()
{
    Flush();
    mCharactersToSkip = 0;
    if (mGroups.size() > kDeepestGroup) {
        mMessage = "The groups of the document are nested too deeply.";
        return;
    }
    S_RtfGroup inner = mGroups.back();
    inner.atEnd = RtfGroupEnd::Nothing;
    inner.begin = mPlace - 1;
    if (inner.holdsEntries) {
        inner.holdsEntries = false;
        FinishEntry();
        if (inner.target == RtfTarget::Styles) {
            style = S_TextStyle();
            styleNumber = 0;
            mBaseOfStyle = -1;
        }
        mGroups.push_back(std::move(inner));
        ResetLook();
        ResetParagraph();
        return;
    }
    mGroups.push_back(std::move(inner));
}

void C_RtfReader::CloseGroup()
{
    Flush();
    mCharactersToSkip = 0;
    mIsOptional = false;
    if (mGroups.size() <= 1)
        return;
    if (mGroups.size() == 2 && mStories.size() == 1 && mStories[0].current && !mStories[0].current->text.empty())
        EndParagraph(ParagraphEnd::Paragraph); // ends the last paragraph while its look is known
    const RtfGroupEnd end = Group().atEnd;
    constexpr int32_t kMostReadings = 5;
    const size_t begin = Group().begin;
    const bool readsAgain = end == RtfGroupEnd::Target && Group().target == RtfTarget::Styles &&
                            std::exchange(mHasLaterBase, false) && ++mStyleReading <= kMostReadings;
    switch (end) {
    case RtfGroupEnd::Nothing: break;
    case RtfGroupEnd::Target: FinishTarget(Group().target); break;
    case RtfGroupEnd::Story: FinishStory(); break;
    case RtfGroupEnd::Field: FinishField(); break;
    case RtfGroupEnd::ListLevel:
        if (S_ListLevel* level = ListLevel()) {
            level->left = Group().paragraph->left;
            level->first = Group().paragraph->first;
            if (Look().font >= 0)
                level->face = mFonts[Look().font].name;
        }
        break;
    case RtfGroupEnd::NestedRow:
        mRow = std::move(mOuterRows.back());
        mOuterRows.pop_back();
        break;
    case RtfGroupEnd::Kept: Keep(Group().begin); break;
    case RtfGroupEnd::Variables: mDocument.variables += mSource.substr(begin, mPlace - begin); break;
    case RtfGroupEnd::OldList: {
        const S_RtfLook look = Look();
        mGroups.pop_back();
        FinishOldList(look);
        return;
    }
    }
    const S_RtfGroup closed = std::move(mGroups.back());
    mGroups.pop_back();
    if (closed.field && closed.target == RtfTarget::Story && closed.paragraph != Group().paragraph &&
        !mParagraphOfField && mStories.back().current && !mStories.back().current->text.empty())
        mParagraphOfField = closed.paragraph;
    if (readsAgain)
        mPlace = begin;
}

// Keeps the group that ends here, as it came.
void C_RtfReader::Keep(size_t begin)
{
    Current().marks.push_back({static_cast<int32_t>(Current().text.size()), S_TextMark::Kept,
                               WideFromAnsi(mSource.substr(begin, mPlace - begin))});
}

void C_RtfReader::ReadSign(char sign)
{
    if (sign == '\'') {
        ReadHexByte();
        return;
    }
    if (mCharactersToSkip > 0 && sign != '*') {
        --mCharactersToSkip;
        return;
    }
    switch (sign) {
    case '*': mIsOptional = true; break;
    case '~':
        FlushBytes();
        Put(0xA0);
        break;
    case '-':
        FlushBytes();
        Put(0xAD);
        break;
    case '_':
        FlushBytes();
        Put(0x2011);
        break;
    case '\\':
    case '{':
    case '}': PutByte(sign); break;
    case '\r':
    case '\n':
        if (Group().target == RtfTarget::Story)
            EndParagraph(ParagraphEnd::Paragraph);
        break;
    default: break;
    }
}

void C_RtfReader::ReadControl()
{
    const auto [word, digits, value] = ReadRtfWord(mSource, mPlace);
    if (word.empty())
        return;
    if (!S_RtfWord::IsRtfLetter(word.front())) {
        ReadSign(word.front());
        return;
    }
    const bool isOptional = std::exchange(mIsOptional, false);
    if (word == "bin") {
        SkipBytes(value.value_or(0));
        return;
    }
    if (mCharactersToSkip > 0) {
        --mCharactersToSkip;
        return;
    }
    const RtfWordFunction function = FindRtfWord(word);
    Flush(); // the text before the word keeps the former look
    if (function)
        function(*this, value);
    else if (isOptional)
        SkipGroup();
}

void C_RtfReader::SkipBytes(int32_t count)
{
    const size_t length = std::min(static_cast<size_t>(std::max(count, 0)), mSource.size() - mPlace);
    if (Group().target == RtfTarget::Picture)
        mPicture.data += mSource.substr(mPlace, length);
    mPlace += length;
}

void C_RtfReader::ReadHexByte()
{
    if (mPlace + 2 > mSource.size())
        return;
    const int high = HexDigitOf(mSource[mPlace]);
    const int low = HexDigitOf(mSource[mPlace + 1]);
    if (high < 0 || low < 0)
        return;
    mPlace += 2;
    if (mCharactersToSkip > 0) {
        --mCharactersToSkip;
        return;
    }
    mBytes += static_cast<char>(high * 16 + low);
}

void C_RtfReader::PutByte(char byte)
{
    if (mCharactersToSkip > 0) {
        --mCharactersToSkip;
        return;
    }
    if (Group().target == RtfTarget::Picture) {
        const int digit = HexDigitOf(byte);
        if (digit < 0)
            return;
        if (mHalfByte < 0) {
            mHalfByte = digit;
        } else {
            mPicture.data += static_cast<char>(mHalfByte * 16 + digit);
            mHalfByte = -1;
        }
        return;
    }
    mBytes += byte;
    // Most characters are plain text, so they are copied at once up to the next brace, backslash or line end.
    while (mPlace < mSource.size()) {
        const char next = mSource[mPlace];
        if (next == '{' || next == '}' || next == '\\' || next == '\r' || next == '\n' || next == '\0')
            break;
        mBytes += next;
        ++mPlace;
    }
}

int32_t C_RtfReader::CodePageOfText() const
{
    const RtfTarget target = mGroups.back().target;
    if (target == RtfTarget::Fonts || target == RtfTarget::OtherFont) {
        const int32_t page = GetCodePageOfCharset(charsetOfFont);
        return page && page != kSymbolPage ? page : codePage;
    }
    if (target == RtfTarget::ListLevelText || target == RtfTarget::FieldInstruction || target == RtfTarget::Info)
        return codePage;
    const int32_t number = mGroups.back().look.font < 0 ? defaultFont : mGroups.back().look.font;
    const auto font = mFonts.find(number);
    const int32_t page = font == mFonts.end() || font->second.codePage == 0 ? codePage : font->second.codePage;
    constexpr RtfTarget kNames[] = {RtfTarget::Styles,        RtfTarget::ShapeProperty, RtfTarget::ShapeValue,
                                    RtfTarget::BookmarkStart, RtfTarget::BookmarkEnd,   RtfTarget::Authors};
    const bool isName = std::ranges::find(kNames, target) != std::end(kNames);
    return isName && page == kSymbolPage ? codePage : page; // names are not written in picture characters
}

void C_RtfReader::FlushBytes()
{
    if (mBytes.empty())
        return;
    mText += Decode(mBytes, CodePageOfText());
    mBytes.clear();
}

void C_RtfReader::PutUnicode(int32_t number)
{
    Put(static_cast<char16_t>(static_cast<uint32_t>(number)));
    mCharactersToSkip = Group().replacedCharacters;
}

// In fields of the server, the tab before a line break only keeps other programs from stretching the line.
void C_RtfReader::BreakLine()
{
    const bool isFilled = Group().target == RtfTarget::Story && Group().field && Group().field->isNamed;
    if (isFilled && Group().paragraph->alignment == TextAlignment::Justified && Current().text.ends_with(u'\t'))
        Current() = *Current().Copy(0, static_cast<int32_t>(Current().text.size()) - 1);
    Put(kLineBreak);
}

void C_RtfReader::Flush()
{
    FlushBytes();
    if (mText.empty())
        return;
    const std::u16string text = std::exchange(mText, {});
    switch (Group().target) {
    case RtfTarget::Story: PutText(text); break;
    case RtfTarget::ListText: mStories.back().listText += text; break;
    case RtfTarget::FieldInstruction:
        if (Group().field)
            Group().field->instruction += text;
        break;
    case RtfTarget::OtherFont: mOtherFace += text; break;
    case RtfTarget::Fonts:
    case RtfTarget::Colours:
    case RtfTarget::Authors:
    case RtfTarget::Styles:
        for (const char16_t character : text) {
            if (character == u';')
                FinishEntry();
            else
                mEntry += character;
        }
        break;
    case RtfTarget::ListLevelText:
    case RtfTarget::ListName:
    case RtfTarget::BeforeOldNumber:
    case RtfTarget::BehindOldNumber:
    case RtfTarget::Info:
    case RtfTarget::BookmarkStart:
    case RtfTarget::BookmarkEnd:
    case RtfTarget::ShapeProperty:
    case RtfTarget::ShapeValue: mEntry += text; break;
    case RtfTarget::Nowhere:
    case RtfTarget::Picture:
    case RtfTarget::Lists:
    case RtfTarget::ListOverrides:
    case RtfTarget::Shape: break;
    }
}

// --- Paragraphs and stories -----------------------------------------------------------------------------------------

S_Paragraph& C_RtfReader::Current()
{
    S_Story& story = mStories.back();
    if (!story.current)
        story.current = std::make_shared<S_Paragraph>();
    return *story.current;
}

void C_RtfReader::EndParagraph(ParagraphEnd end)
{
    Flush();
    if (Group().target != RtfTarget::Story)
        return;
    S_Paragraph& paragraph = Current();
    paragraph.end = end;
    paragraph.endFormat = ShareLook();
    const std::shared_ptr<S_ParagraphFormat> ofField = std::exchange(mParagraphOfField, nullptr);
    const S_ParagraphFormat& format = ofField ? *ofField : *Group().paragraph;
    std::u16string listText = std::exchange(mStories.back().listText, {});
    if (!listText.empty() && !mDocument.lists.contains(format.list)) {
        if (listText.back() == u'\t')
            listText.pop_back();
        S_ParagraphFormat numbered = format;
        numbered.listText = std::move(listText);
        paragraph.format = mParagraphFormats.Share(numbered);
    } else {
        paragraph.format = mParagraphFormats.Share(format);
    }
    paragraph.depth = std::max<int16_t>(Group().tableDepth, end == ParagraphEnd::Paragraph ? 0 : 1);
    S_Story& story = mStories.back();
    if (Group().frame && PutIntoFrame(story))
        return;
    if (!story.frames.empty())
        AttachFrames(story);
    story.current->FreeSpareRoom();
    story.paragraphs->push_back(std::move(story.current));
}

void C_RtfReader::EndCell(int32_t depth)
{
    const int16_t former = Group().tableDepth;
    Group().tableDepth = static_cast<int16_t>(std::max<int32_t>(former, depth));
    EndParagraph(ParagraphEnd::Cell);
    Group().tableDepth = former;
}

void C_RtfReader::EndRow()
{
    Flush();
    if (Group().target != RtfTarget::Story)
        return;
    if (mStories.back().current && !mStories.back().current->text.empty())
        EndCell(1); // the last cell, which no word has ended
    Current().row = mRowFormats.Share(*mRow);
    EndParagraph(ParagraphEnd::Row);
}

// True if a paragraph ended right before this word. Some programs end the last paragraph of a section in that way, too.
// Others mean a further, empty paragraph, but they describe it first.
bool C_RtfReader::EndsParagraphBefore(std::string_view word) const
{
    std::string_view before = mSource.substr(0, mSource.rfind(word, mPlace - 1));
    before.remove_suffix(before.size() - (before.find_last_not_of(" \r\n") + 1));
    return before.ends_with("\\par");
}

void C_RtfReader::EndSection()
{
    Flush();
    const bool hasEnded = EndsParagraphBefore("\\sect");
    // Some programs write it into text boxes, where it only ends a paragraph. But when they read it, they move the text
    // around the box, so the letter would look different there without it.
    if (!IsInBody()) {
        if (!Current().text.empty())
            EndParagraph(ParagraphEnd::Paragraph);
        if (Group().target == RtfTarget::Story)
            Current().marks.push_back({0, S_TextMark::Kept, u"\\sect"});
        return;
    }
    Section().endsOpen = !hasEnded;
    TextStory& story = *mStories[0].paragraphs;
    if (hasEnded && !story.empty() && story.back()->end == ParagraphEnd::Paragraph && !story.back()->section) {
        auto last = std::make_shared<S_Paragraph>(*story.back());
        last->section = mSection;
        story.back() = std::move(last);
    } else {
        Current().section = mSection;
        EndParagraph(ParagraphEnd::Paragraph);
    }
    mSectionBegin = mStories[0].paragraphs->size();
    std::ranges::copy(mSection->headers, mFormerHeaders);
    for (size_t kind = 0; kind < kHeaderKinds; ++kind) {
        if (auto next = std::exchange(mNextHeaders[kind], nullptr))
            Section().headers[kind] = std::move(next);
    }
}

void C_RtfReader::PutObject(S_TextObject object)
{
    Flush();
    if (Group().target != RtfTarget::Story)
        return;
    S_CharacterFormat format = FormatOf(Look(), Group().field);
    format.object = std::make_shared<const S_TextObject>(std::move(object));
    Current().AppendText(std::u16string_view(&kObjectCharacter, 1),
                         std::make_shared<const S_CharacterFormat>(std::move(format)));
}

void C_RtfReader::BeginTarget(RtfTarget target)
{
    Flush();
    if (Group().target == RtfTarget::Nowhere || (IsTaken() && Group().atEnd != RtfGroupEnd::Target))
        return;
    Group().target = target;
    Group().atEnd = RtfGroupEnd::Target;
    Group().holdsEntries = target == RtfTarget::Fonts || target == RtfTarget::Styles;
    mEntry.clear();
    if (target == RtfTarget::Picture) {
        mPicture = {};
        mHalfByte = -1;
        pictureScaleX = pictureScaleY = 100;
        pictureWidth = pictureHeight = 0;
        pictureCropping = {};
    }
    if (target == RtfTarget::Shape) {
        S_TextObject& shape = shapes.emplace_back().object;
        shape.kind = S_TextObject::Shape;
        shape.fill = 0xFFFFFF; // white, unless the file states another colour
    }
}

void C_RtfReader::BeginStory(std::shared_ptr<TextStory> story)
{
    Flush();
    mStories.push_back({.paragraphs = std::move(story)});
    Group().target = RtfTarget::Story;
    Group().atEnd = RtfGroupEnd::Story;
    Group().field = nullptr;
    ResetParagraph();
}

void C_RtfReader::BeginHeader(HeaderKind kind)
{
    if (!MayBeginStoryIn(RtfTarget::Story))
        return;
    auto story = std::make_shared<TextStory>();
    // Some programs write the headers of a section at the end of the section before.
    const bool isOfNext = mStories.size() == 1 && mStories[0].paragraphs->size() > mSectionBegin &&
                          mSection->headers[kind] && mSection->headers[kind] != mFormerHeaders[kind];
    (isOfNext ? mNextHeaders : Section().headers)[kind] = story;
    BeginStory(std::move(story));
    ResetLook(); // notes and boxes look like the text around them, but headers belong to no text
}

void C_RtfReader::BeginFootnote()
{
    if (!MayBeginStoryIn(RtfTarget::Story))
        return;
    std::u16string sign = std::exchange(mHasNoteNumber, false) ? std::u16string() : TakeNoteSign();
    BeginStory(std::make_shared<TextStory>());
    Look().style &= ~kSuperscript; // the note often stands in the group of its raised number
    S_TextObject& note = mStories.back().object.emplace();
    note.kind = S_TextObject::Footnote;
    note.sign = std::move(sign);
}

// Takes the small letters in front of a note without a number, since the note now shows them itself.
std::u16string C_RtfReader::TakeNoteSign()
{
    constexpr int32_t kLongest = 10;
    S_Paragraph& paragraph = Current();
    const auto end = static_cast<int32_t>(paragraph.text.size());
    int32_t begin = end;
    while (begin > 0 && paragraph.GetFormat(begin - 1)->style & kSuperscript && !paragraph.GetFormat(begin - 1)->object)
        --begin;
    if (begin == end || end - begin > kLongest)
        return {};
    std::u16string sign = paragraph.text.substr(static_cast<size_t>(begin));
    paragraph = *paragraph.Copy(0, begin);
    return sign;
}

void C_RtfReader::PutNoteNumber()
{
    if (!mStories.back().object || mStories.back().object->kind != S_TextObject::Footnote) {
        mHasNoteNumber = true;
        return;
    }
    S_TextObject number;
    number.kind = S_TextObject::NoteNumber;
    PutObject(std::move(number));
    mStories.back().hasNumberInFront = mSource.substr(mPlace).starts_with("\\pard");
}

// Makes the number in front of a note look like its text.
void C_RtfReader::TakeLookOfText(ParagraphPtr& note)
{
    if (note->text.size() < 2)
        return;
    S_CharacterFormat look = *note->GetFormat(1);
    look.object = note->GetFormat(0)->object;
    auto whole = std::make_shared<S_Paragraph>();
    whole->AppendText(note->text.substr(0, 1), std::make_shared<const S_CharacterFormat>(std::move(look)));
    whole->Append(*note->Copy(1, static_cast<int32_t>(note->text.size())));
    note = std::move(whole);
}

void C_RtfReader::NoteStandsAtEnd()
{
    if (mStories.back().object)
        mStories.back().object->isEndnote = true;
}

void C_RtfReader::BeginShapeText()
{
    if (!MayBeginStoryIn(RtfTarget::Shape))
        return;
    BeginStory(std::make_shared<TextStory>());
    mStories.back().object.emplace().kind = S_TextObject::Shape;
}

void C_RtfReader::FinishStory()
{
    S_Story& ending = mStories.back();
    const bool isEmpty = !ending.current || (ending.current->text.empty() && ending.current->marks.empty());
    if (!isEmpty || ending.paragraphs->empty() || !ending.frames.empty()) {
        Group().frame = nullptr; // frames need a paragraph beside which they stand
        const RtfTarget target = std::exchange(Group().target, RtfTarget::Story);
        EndParagraph(ParagraphEnd::Paragraph);
        Group().target = target;
    }
    const S_Story story = std::move(mStories.back());
    if (mStories.size() > 1)
        LeaveTableAround(*story.paragraphs);
    if (story.hasNumberInFront)
        TakeLookOfText(story.paragraphs->front());
    RepairTables(*story.paragraphs);
    if (mStories.size() == 1) {
        mDocument.Replace(0, mDocument.GetParagraphs().size(), std::move(*story.paragraphs));
        return;
    }
    mStories.pop_back();
    if (!story.object)
        return;
    S_TextObject object = *story.object;
    object.story = std::move(*story.paragraphs);
    if (object.kind == S_TextObject::Shape) { // the shape is put into the text when all of it is known
        Shape().object.shape = S_TextObject::TextBox;
        Shape().object.story = std::move(object.story);
        Shape().hasContent = Shape().isDrawable = true;
        return;
    }
    // The note's own group takes the look of the text around it for a moment, since the note's number stands there.
    const S_RtfGroup former = Group();
    Group() = mGroups[mGroups.size() - 2];
    Group().target = RtfTarget::Story;
    Look().style |= kSuperscript; // the word for that may have stood in a group of its own
    PutObject(std::move(object));
    Group() = former;
}

namespace {

// Takes what is cut off from one length of a picture, unless next to nothing would be left.
void Crop(int32_t& length, int32_t before, int32_t behind, double& first, double& last)
{
    constexpr int32_t kLeast = 100; // at least one part of so many must be left
    constexpr int32_t kMost = 10;   // so many times the picture's length may be cut off or added
    const int32_t rest = length - before - behind;
    if (length > 0 && rest > length / kLeast && std::max(std::abs(before), std::abs(behind)) / kMost <= length) {
        first = static_cast<double>(before) / length;
        last = static_cast<double>(behind) / length;
        length = rest;
    }
}

// Makes a picture of a shape that holds one. The picture is as large as the shape.
void FillShape(C_RtfReader::S_OpenShape& open, S_TextObject picture)
{
    S_TextObject& shape = open.object;
    picture.width = shape.width > 0 ? shape.width : picture.width;
    picture.height = shape.height > 0 ? shape.height : picture.height;
    picture.properties = std::move(shape.properties);
    picture.order = shape.order;
    if (shape.cropping != S_Cropping())
        picture.cropping = shape.cropping;
    shape = std::move(picture);
    open.hasContent = open.isDrawable = true;
}

} // namespace

void C_RtfReader::FinishPicture()
{
    S_TextObject picture = std::exchange(mPicture, {});
    const auto Scaled = [](int64_t goal, int64_t percent) {
        return static_cast<int32_t>(std::clamp<int64_t>(goal * percent / 100, 0, 100'000));
    };
    picture.originalWidth = pictureWidth;
    picture.originalHeight = pictureHeight;
    if (picture.width <= 0) { // the original size is in hundredths of millimetres for metafiles, else in pixels
        const bool isMetafile =
            picture.pictureKind == S_TextObject::Metafile || picture.pictureKind == S_TextObject::EnhancedMetafile;
        picture.width = Scaled(pictureWidth, isMetafile ? 57 : 1500);
        picture.height = Scaled(pictureHeight, isMetafile ? 57 : 1500);
    }
    S_Cropping& cropping = picture.cropping;
    Crop(picture.width, pictureCropping.left, pictureCropping.right, cropping.left, cropping.right);
    Crop(picture.height, pictureCropping.top, pictureCropping.bottom, cropping.top, cropping.bottom);
    picture.width = Scaled(picture.width, std::clamp(pictureScaleX, 1, 10000));
    picture.height = Scaled(picture.height, std::clamp(pictureScaleY, 1, 10000));
    if (picture.data.empty())
        return;
    const bool isOfShape =
        std::ranges::any_of(std::span(mGroups).last(std::min<size_t>(mGroups.size(), 6)),
                            [](const S_RtfGroup& group) { return group.target == RtfTarget::ShapeValue; });
    if (isOfShape && Shape().property != "pib") { // a picture for another purpose, such as a texture
        Shape().object.properties += "{\\sp{\\sn " + Shape().property + "}{\\sv " +
                                     std::string(mSource.substr(Group().begin, mPlace - Group().begin)) + "}}";
        return;
    }
    if (isOfShape && !shapes.empty()) {
        FillShape(Shape(), std::move(picture));
        return;
    }
    const S_RtfGroup former = Group();
    Group().target = RtfTarget::Story;
    PutObject(std::move(picture));
    Group() = former;
}

} // namespace client
