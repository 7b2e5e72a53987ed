/*
 * Turns the bytes of an RTF file into paragraphs, tables and objects of a document. Read walks
 * through mSource by mPlace: braces push and pop entries of mGroups, control words run the
 * functions that FindRtfWord returns, and other bytes gather in mBytes. FlushBytes decodes these
 * into mText, and Flush hands mText to the target of the innermost group. Flush therefore has to
 * run before a brace or word changes the look, the target or the group. When a group closes, its
 * atEnd decides what becomes of what it gathered. ReadPlainText fills a document without this
 * reader.
 */
#include "rich_text/rtf_reader.h"

#include "platform/system/code_pages.h"
#include "rich_text/charsets.h"
#include "rich_text/rtf_parsing.h"
#include "rtf/control_word.h"

#include <algorithm>
#include <charconv>

namespace client {

namespace {

// The first entry of mGroups stands for no brace, so 2000 nested groups are still read and the
// 2001st stops the reading.
constexpr size_t kDeepestGroup = 2000;

std::u16string Decode(std::string_view bytes, int32_t page)
{
    if (page == 1252 || page == 0)
        return WideFromAnsi(bytes);
    if (page == 65001)
        return WideFromUtf8(bytes);
    // Characters of symbol fonts lie from U+F000 on, so byte 0xB7 becomes U+F0B7. Control
    // characters below 0x20 keep their number.
    if (page == kSymbolPage) {
        std::u16string text;
        for (const char byte : bytes)
            text += static_cast<unsigned char>(byte) < 0x20 ? char16_t(byte)
                                                            : char16_t(0xF000 + static_cast<unsigned char>(byte));
        return text;
    }
    return DecodeText(bytes, page == 10000 ? "MACINTOSH" : "CP" + std::to_string(page));
}

// The shape behind the pages is kept as it came; only its colour is shown.
COLORREF FindPageColour(const C_TextDocument& document)
{
    constexpr std::string_view kFill = "{\\sn fillColor}{\\sv ";
    // The search for the fill starts at the background's group, so that the colour of a shape kept
    // before it is not taken. If there is no background, the second search finds nothing either.
    const size_t background = document.variables.find("\\background");
    const size_t fill = document.variables.find(kFill, background);
    if (background == std::string::npos || fill == std::string::npos ||
        document.others.find("\\viewbksp1") == std::string::npos)
        return kAutomaticColour;
    const char* number = document.variables.data() + fill + kFill.size();
    COLORREF colour = kAutomaticColour;
    // Reading stops at the closing brace. If no number is there, or one too large, the colour
    // stays automatic.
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
    // Runs at least once, so an empty text still gives one empty paragraph.
    while (true) {
        const size_t end = std::min(text.find_first_of(u"\r\n"), text.size());
        auto paragraph = std::make_shared<S_Paragraph>();
        paragraph->endFormat = document.defaultFormat;
        paragraph->format = format;
        paragraph->AppendText(text.substr(0, end), document.defaultFormat);
        story.push_back(std::move(paragraph));
        if (end == text.size())
            break;
        // "\r\n" is one line end, while a lone "\r" or "\n" counts by itself.
        text.remove_prefix(end + (text.substr(end).starts_with(u"\r\n") ? 2 : 1));
        // A line end at the very end opens no further paragraph: "a\n" gives one, "a\n\nb" gives
        // three.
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
    // This entry belongs to no brace and CloseGroup does not remove it, so mGroups.back() exists
    // even outside the braces of the file.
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
    // At the end of the source, CloseOpenGroups may append the missing braces. The loop then goes
    // on and closes these groups in the usual way, with all that their ends set off.
    while (isWhole && mMessage.empty() && (mPlace < mSource.size() || CloseOpenGroups())) {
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
    while (mGroups.size() > 1) // the file could not be read to its end
        CloseGroup();
    Flush();
    FinishStory();
    mDocument.lastSection = mSection;
    // Has to wait until the loop is done, since closing groups add to the document's variables.
    mDocument.pageColour = FindPageColour(mDocument);
    if (message)
        *message = mMessage;
    return mMessage.empty();
}

// Leaves out a word that is not there as a whole, since it would take the braces behind it.
void C_RtfReader::CutOff(size_t place)
{
    // With the source ending here, Read sees its end at once and can still have the open groups
    // closed.
    mSource = mSource.substr(0, place);
    mPlace = place;
}

// Letters may be cut off, where a column of the server's database was too short. Groups that go back into the file as
// they came would then take all that is written behind them. Returns false if nothing is open.
bool C_RtfReader::CloseOpenGroups()
{
    // mClosedSource also serves as the sign that braces were already added, so this happens once
    // at most.
    if (mGroups.size() <= 1 || !mClosedSource.empty())
        return false;
    // The string must outlive this call, as mSource only points into it. Text is added at the end
    // alone, so mPlace and the begins of open groups stay right. With "{\rtf1{\b x", mGroups has
    // three entries and two braces are added.
    mClosedSource = std::string(mSource) + std::string(mGroups.size() - 1, '}');
    mSource = mClosedSource;
    return true;
}

void C_RtfReader::OpenGroup()
{
    // Text before the brace belongs to the outer group and must reach that group's target.
    // Characters still to be skipped after a Unicode character are not looked for beyond a brace.
    Flush();
    mCharactersToSkip = 0;
    if (mGroups.size() > kDeepestGroup) {
        mMessage = "The groups of the document are nested too deeply.";
        return;
    }
    // The inner group starts with a copy of the outer one's state, so whatever it changes is gone
    // when it closes. What happens at the end is not inherited, or the end of an inner group would
    // finish the outer target too early.
    S_RtfGroup inner = mGroups.back();
    inner.atEnd = RtfGroupEnd::Nothing;
    inner.begin = mPlace - 1;
    // In the tables of fonts and styles, each group directly inside is an entry of its own.
    // Clearing the mark in the copy makes still deeper groups part of that entry.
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
    // Must come before the group is taken off, since its target, font and look decide what happens
    // to the text.
    Flush();
    mCharactersToSkip = 0;
    mIsOptional = false;
    // A closing brace too many is ignored, which keeps the outermost entry.
    if (mGroups.size() <= 1)
        return;
    if (mGroups.size() == 2 && mStories.size() == 1 && mStories[0].current && !mStories[0].current->text.empty())
        EndParagraph(ParagraphEnd::Paragraph); // ends the last paragraph while its look is known
    const RtfGroupEnd end = Group().atEnd;
    constexpr int32_t kMostReadings = 5;
    const size_t begin = Group().begin;
    // If mHasLaterBase was set while the style table was read, mPlace goes back to the table's
    // opening brace below and the table is read again. The limit of 5 repeats ends this even if
    // the flag is set each time.
    const bool readsAgain = end == RtfGroupEnd::Target && Group().target == RtfTarget::Styles &&
                            std::exchange(mHasLaterBase, false) && ++mStyleReading <= kMostReadings;
    switch (end) {
    case RtfGroupEnd::Nothing: break;
    case RtfGroupEnd::Target: FinishTarget(Group().target); break;
    case RtfGroupEnd::Story: FinishStory(); break;
    case RtfGroupEnd::Field: FinishField(); break;
    case RtfGroupEnd::ListLevel:
        // The level takes the state at the end of its group, when all its words have been read. 24
        // half points become a size of 240, which is 12 points in twips.
        if (S_ListLevel* level = ListLevel()) {
            level->left = Group().paragraph->left;
            level->first = Group().paragraph->first;
            if (Look().font >= 0)
                level->face = mFonts[Look().font].name;
            level->style = Look().style;
            level->size = Look().halfPoints * 10;
            level->colour = ColourOf(Look().colour);
        }
        break;
    case RtfGroupEnd::NestedRow:
        mRow = std::move(mOuterRows.back());
        mOuterRows.pop_back();
        break;
    case RtfGroupEnd::Kept: Keep(Group().begin); break;
    // The copy runs from the opening brace to the closing one, as mPlace is already behind it.
    case RtfGroupEnd::Variables: mDocument.variables += mSource.substr(begin, mPlace - begin); break;
    case RtfGroupEnd::OldList: {
        // FinishOldList has to work in the group around this one, so the look is saved and the
        // group taken off first. The return keeps the code below from removing a second group.
        const S_RtfLook look = Look();
        mGroups.pop_back();
        FinishOldList(look);
        return;
    }
    }
    const S_RtfGroup closed = std::move(mGroups.back());
    mGroups.pop_back();
    // Paragraph settings made inside a field vanish with its group. They are remembered here if
    // they differ from those around the field and the open paragraph has text; a value already
    // remembered is not replaced.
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
    // Comes before the check for skipping, because the two digits must be passed over even if
    // their byte is skipped.
    if (sign == '\'') {
        ReadHexByte();
        return;
    }
    // A skipped sign counts as one character, but "\*" is no text and is not counted.
    if (mCharactersToSkip > 0 && sign != '*') {
        --mCharactersToSkip;
        return;
    }
    switch (sign) {
    case '*': mIsOptional = true; break;
    case '~':
        // Bytes that wait in mBytes stand before this sign, so they are decoded first to keep the
        // order.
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
    const size_t begin = mPlace - 1;
    const auto [word, digits, value] = ReadRtfWord(mSource, mPlace);
    if (word.empty()) {
        CutOff(begin);
        return;
    }
    if (!S_RtfWord::IsRtfLetter(word.front())) {
        ReadSign(word.front());
        return;
    }
    // "\*" holds for the next word alone. If that word is unknown, its whole group is skipped; an
    // unknown word without "\*" is passed over and the text behind it is still read.
    const bool isOptional = std::exchange(mIsOptional, false);
    // Handled before the check for skipping, since the raw bytes behind this word may contain
    // braces and backslashes that must not be read as such.
    if (word == "bin") {
        SkipBytes(value.value_or(0), begin);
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

void C_RtfReader::SkipBytes(int32_t count, size_t word)
{
    // A negative count is taken as 0. If the source ends within the bytes, it is cut off at the
    // word itself, so no group copied later holds a word that claims bytes behind it.
    const auto wanted = static_cast<size_t>(std::max(count, 0));
    const size_t length = std::min(wanted, mSource.size() - mPlace);
    if (Group().target == RtfTarget::Picture)
        mPicture.data += mSource.substr(mPlace, length);
    mPlace += length;
    if (length < wanted)
        CutOff(word);
}

void C_RtfReader::ReadHexByte()
{
    // mPlace is behind the backslash and the apostrophe, so the cut is made at the backslash.
    if (mPlace + 2 > mSource.size()) {
        CutOff(mPlace - 2);
        return;
    }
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
        // Two digits make one byte: "4D" gives 4 * 16 + 13 = 77. A value of -1 means that no first
        // digit is waiting, and it lasts across line ends and calls.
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
        // A font's name is written in the charset of that font. Where that gives no page, or only
        // the one for symbols, the page of the document is used.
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
    // All bytes are decoded together, since one character may take several: in page 932,
    // "\'82\'a0" is a single letter.
    mText += Decode(mBytes, CodePageOfText());
    mBytes.clear();
}

void C_RtfReader::PutUnicode(int32_t number)
{
    // RTF writes numbers above 32767 as negative ones: -4051 becomes 0xF02D.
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
    // Emptied before the text is handed on, so that a further Flush on the way cannot put it
    // twice.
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
        // A semicolon ends an entry. A name may arrive in several pieces, and mEntry holds them
        // until then.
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

void C_RtfReader::BeginTarget(RtfTarget target)
{
    Flush();
    // The target is inherited, so nothing can begin inside a group that is being skipped.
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
        // Open shapes form a stack with the innermost at the back; FinishShape takes it off again.
        S_TextObject& shape = shapes.emplace_back().object;
        shape.kind = S_TextObject::Shape;
        shape.fill = 0xFFFFFF; // white, unless the file states another colour
    }
}

} // namespace client
