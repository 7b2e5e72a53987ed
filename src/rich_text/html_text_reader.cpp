/*
 * Turns the parts of a parsed page into paragraphs of a story. Text goes through Text and Put into
 * one open paragraph, which Current creates on demand and AddParagraph finishes and moves to the
 * story. The methods for lists, items, links and pictures first change the current look and then
 * read the node's content or put a character, so what they set is shared by the text that follows.
 * Whether the last character was a collapsed blank is remembered between calls, because one line
 * of text may come from several elements. FillListLevels works on the lists that List has
 * collected, so it has to run after them.
 */
#include "rich_text/html_parsing.h"

#include "base/text/base64.h"
#include "base/text/number_texts.h"
#include "base/values/font_description.h"
#include "platform/draw/flat.h"
#include "platform/system/code_pages.h"
#include "rich_text/html_source.h"
#include "rich_text/links.h"

#include <algorithm>
#include <span>
#include <utility>

namespace client {

// A new paragraph counts as standing behind a blank, so blanks at its beginning are dropped by
// Text.
S_Paragraph& C_HtmlReader::Current()
{
    if (!mCurrent) {
        mCurrent = std::make_shared<S_Paragraph>();
        mIsAfterBlank = true;
    }
    return *mCurrent;
}

// The paragraph takes the look that holds at its last text, which AddParagraph uses even if the
// look has changed by then. The blank state is set here only for line breaks; Text overwrites it
// afterwards with what it knows about blanks.
void C_HtmlReader::Put(std::u16string_view text)
{
    Current().AppendText(text, mLooks.Share(mLook.character));
    mParagraphFormat = mLook.paragraph;
    if (!text.empty())
        mIsAfterBlank = text.back() == kLineBreak;
}

// Collapses each series of blanks, tabs and line ends into one blank, in place: "a \n b" becomes
// "a b". The state outlives the call, so "a " and " b" from two elements give one blank as well.
void C_HtmlReader::Text(std::u16string text)
{
    // Preformatted text keeps its blanks. Erasing the carriage returns makes "\r\n" a single line
    // break.
    if (mLook.keepsBlanks) {
        std::ranges::replace(text, u'\n', kLineBreak);
        std::erase(text, u'\r');
        if (!text.empty())
            Put(text);
        return;
    }
    size_t length = 0;
    // Without an open paragraph the text counts as standing behind a blank. Blanks between two
    // blocks therefore vanish completely and open no paragraph.
    bool isAfterBlank = !mCurrent || mIsAfterBlank;
    // The place of writing never overtakes the place of reading, so the loop may change the text
    // it runs over.
    for (const char16_t character : text) {
        const bool isBlank = character == u' ' || character == u'\n' || character == u'\t' || character == u'\r';
        if (!isBlank || !isAfterBlank)
            text[length++] = isBlank ? u' ' : character;
        isAfterBlank = isBlank;
    }
    if (length == 0)
        return;
    Put(std::u16string_view(text).substr(0, length));
    // Has to follow Put, which would leave the state of the previous text standing.
    mIsAfterBlank = isAfterBlank;
}

// An open paragraph without text stays open and is used for what comes next. An item whose number
// is still pending is the exception: it gets its paragraph even when it is empty.
void C_HtmlReader::EndParagraph()
{
    if (!mCurrent || (mCurrent->text.empty() && !mHasNumber))
        return;
    AddParagraph(ParagraphEnd::Paragraph);
}

// Removes the last character; the text must not be empty. The last run goes too if nothing of it
// is left: with runs ending at 3 and 4 the new length is 3, which is where the run before ends.
// Marks behind the new end move back to it.
void C_HtmlReader::DropLast(S_Paragraph& paragraph)
{
    paragraph.text.pop_back();
    const auto length = static_cast<int32_t>(paragraph.text.size());
    paragraph.runs.back().end = length;
    if (length == (paragraph.runs.size() > 1 ? paragraph.runs.end()[-2].end : 0))
        paragraph.runs.pop_back();
    for (S_TextMark& mark : paragraph.marks)
        mark.place = std::min(mark.place, length);
}

void C_HtmlReader::AddParagraph(ParagraphEnd end)
{
    S_Paragraph& paragraph = Current();
    const char16_t last = paragraph.text.empty() ? u'\0' : paragraph.text.back();
    const bool isBlank = last == u' ' && mIsAfterBlank && !mLook.keepsBlanks;
    // Has to be read before DropLast, which may remove the last run and with it the element of the
    // blank.
    const HtmlElementPtr lastElement = paragraph.runs.empty() ? nullptr : paragraph.runs.back().format->element;
    if (isBlank || (last == kLineBreak && mIsAfterBlank)) // a line break at the end only ends the line
        DropLast(paragraph);
    paragraph.endFormat = paragraph.runs.empty() ? std::make_shared<const S_CharacterFormat>(mLook.character)
                                                 : paragraph.runs.back().format;
    // The format at the paragraph's end must not carry a picture or a link on into new text.
    if (paragraph.endFormat->object || paragraph.endFormat->field) {
        // What the user writes after he has deleted a link does not look like one.
        S_CharacterFormat plain = FindLookAroundLink(*paragraph.endFormat).value_or(*paragraph.endFormat);
        plain.object = nullptr;
        plain.field = nullptr;
        paragraph.endFormat = std::make_shared<const S_CharacterFormat>(std::move(plain));
    }
    // An empty paragraph never went through Put with text, so the remembered look would be that of
    // an earlier paragraph.
    S_ParagraphFormat format = paragraph.text.empty() ? mLook.paragraph : mParagraphFormat;
    // The exchange uses the number up: further paragraphs of the same item get none.
    if (std::exchange(mHasNumber, false)) {
        format.list = static_cast<int16_t>(mItemList);
        format.listLevel = static_cast<int16_t>(std::clamp(mItemDepth, 0, 8));
        // The left edge set by Item may have been replaced in the look that an empty paragraph
        // takes, so it is worked out again.
        if (paragraph.text.empty())
            format.left = mItemEdge + mItemMargin;
        format.first = -360;
    }
    // Applies to one paragraph only, hence the reset.
    format.pageBreakBefore = std::exchange(mBeginsPage, false);
    paragraph.format = mParagraphLooks.Share(format);
    if (mText && !mText->paragraph) { // an element gets one paragraph
        mText->paragraph = paragraph.format;
        // These values let C_HtmlWords::Write put back the blank that was dropped above, inside
        // the element it came from.
        mText->itemEdge = format.list ? mItemEdge : 0;
        mText->endsWithBlank = isBlank;
        mText->lastBlank = lastElement;
        // Long pages have many paragraphs that are alike. Those whose elements are looked for one by one stay apart.
        const bool mayShare = !mText->name.empty() && mText->name != "li" && mText->name != "caption" &&
                              mText->Get("id").empty() && mText->Get("name").empty();
        paragraph.origin = {mayShare ? mWords.Share(*mText) : mText, mStory.size()};
    }
    paragraph.end = end;
    paragraph.depth = static_cast<int16_t>(mTableDepth);
    mCurrent->FreeSpareRoom();
    // The size of the story was noted above as this paragraph's index, so the paragraph may be
    // appended only now. Emptying mCurrent makes the next Current start afresh.
    mStory.push_back(std::exchange(mCurrent, nullptr));
}

// A rule is an empty paragraph with a border below. Since AddParagraph gives an empty paragraph
// the current look, it is enough to set the border there.
void C_HtmlReader::Rule(const xmlNode* node)
{
    EndParagraph();
    constexpr int32_t kThickest = 100 * kPixelTwips;
    const int32_t width = ParseLength(AttributeOf(*node, "size"), 0, 0).value_or(kRuleWidth);
    // The clamp turns a width of 0 or less into 1 twip and keeps large ones within 16 bits.
    mLook.paragraph.borders.bottom = {BorderStyle::Single, static_cast<int16_t>(std::clamp(width, 1, kThickest)), 0,
                                      ParseColour(AttributeOf(*node, "color")).value_or(kRuleColour)};
    mLook.paragraph.after = 120;
    Current();
    AddParagraph(ParagraphEnd::Paragraph);
}

namespace {

// Returns 0 if neither the type nor the style names a known kind. The type is compared with its
// case, as "a" and "A" differ; the style must come in lower case. The first entry that matches in
// either way wins, so type "I" with the style "lower-alpha" gives 4.
int32_t NumberKindOf(std::string_view type, std::string_view style)
{
    static constexpr struct
    {
        std::string_view type, style;
        int32_t kind;
    } kKinds[] = {{"a", "lower-alpha", 4}, {"A", "upper-alpha", 3}, {"i", "lower-roman", 2}, {"I", "upper-roman", 1}};
    const auto found = std::ranges::find_if(kKinds, [&](const auto& entry) {
        return type == entry.type || style.find(entry.style) != std::string_view::npos;
    });
    return found == std::end(kKinds) ? 0 : found->kind;
}

} // namespace

void C_HtmlReader::List(const xmlNode* node, bool isNumbered)
{
    constexpr int32_t kBullets = 23;
    S_ListLevel level;
    level.numberKind = isNumbered ? NumberKindOf(AttributeOf(*node, "type"), Lower(StyleOf(*node))) : kBullets;
    if (isNumbered)
        level.start = ParseInt(AttributeOf(*node, "start"), level.start);
    // Depth 0 is the outermost list. Levels deeper than 8 share the last one.
    ++mLook.listDepth;
    const auto depth = static_cast<size_t>(std::clamp(mLook.listDepth, 0, 8));
    // The text of a numbered level holds the depth itself as a character, in place of the number:
    // at depth 2 it is U+0002 and a dot.
    level.text = isNumbered ? std::u16string{static_cast<char16_t>(depth), u'.'} : std::u16string(u"\u2022");
    if (mLook.listDepth == 0)
        mLook.listLeft = mOuterLeft;
    level.left = GetListIndent(mLook.listDepth);
    level.first = -360;
    // A nested list normally becomes a further level of the list around it. It gets a list of its
    // own if that level is already taken, and starts then as a copy, so that the levels above it
    // stay as they are.
    if (mLook.listDepth == 0 || mLook.list == 0 || HasOther(level, depth)) {
        S_TextList list = mLook.listDepth > 0 ? mDocument.lists[mLook.list] : S_TextList();
        list.id = static_cast<int32_t>(mDocument.lists.size()) + 1;
        // One more than the greatest key. Keys start at 1, because 0 stands for "no list".
        mLook.list = mDocument.lists.empty() ? 1 : mDocument.lists.rbegin()->first + 1;
        mDocument.lists[mLook.list] = std::move(list);
    }
    // Stored before the content is read, since lists inside look at this level.
    mDocument.lists[mLook.list].levels[depth] = std::move(level);
    mLook.paragraph.before = mLook.paragraph.after = 0;
    Content(node);
}

// Gives each unused level a look. Levels before the first known one copy from that one, later ones
// from the level just above: if only level 1 is known, levels 0 and 2 are both made from it. A
// list without a known level is left alone.
void C_HtmlReader::FillListLevels()
{
    for (auto& [number, list] : mDocument.lists) {
        const S_ListLevel* known = nullptr;
        for (const S_ListLevel& level : list.levels)
            known = known || level.text.empty() ? known : &level;
        for (int32_t depth = 0; known && depth < static_cast<int32_t>(list.levels.size()); ++depth) {
            S_ListLevel& level = list.levels[static_cast<size_t>(depth)];
            if (level.text.empty()) {
                const bool isNumbered = known->numberKind != S_ListLevel().numberKind;
                level = *known;
                level.start = 1;
                level.text = isNumbered ? std::u16string{static_cast<char16_t>(depth), u'.'} : known->text;
                level.left = GetListIndent(depth);
            }
            known = &level;
        }
    }
}

// Tells whether a level can't be used again. Either it already has another look, or the story's
// last paragraph belongs to this list at this depth or deeper, so that its numbers would just go
// on. A pending item number rules out the second case. The current list must exist, which List
// checks first.
bool C_HtmlReader::HasOther(const S_ListLevel& level, size_t depth) const
{
    const S_ListLevel& former = mDocument.lists.at(mLook.list).levels[depth];
    const S_ParagraphFormat* above = mStory.empty() ? nullptr : mStory.back()->format.get();
    return (!former.text.empty() && former != level) ||
           (above && !mHasNumber && above->list == mLook.list && above->listLevel >= static_cast<int>(depth));
}

void C_HtmlReader::Item(const xmlNode* node)
{
    mHasNumber = mLook.list != 0;
    mItemList = mLook.list;
    mItemDepth = mLook.listDepth;
    // Has to be taken before the left edge is overwritten below: a left edge of 300 with an outer
    // one of 200 gives a margin of 100.
    mItemMargin = mLook.paragraph.left - mOuterLeft; // the item's own margin
    mItemEdge = mLook.listLeft + GetListIndent(mItemDepth);
    if (mHasNumber)
        mLook.paragraph.left = mItemEdge + mItemMargin;
    // Opens the paragraph even if the item has no content; otherwise EndParagraph would find
    // nothing to add and the number would be lost.
    Current();
    Content(node);
}

// An "a" element without a target sets no field, and its content is read as usual.
void C_HtmlReader::Anchor(const xmlNode* node)
{
    if (const std::string target = AttributeOf(*node, "href"); !target.empty()) {
        auto field = std::make_shared<S_TextField>();
        const std::u16string wide = WideFromUtf8(target);
        field->instruction = MakeLinkInstruction(wide);
        // The other attributes are kept as text, which C_HtmlWords::Enter writes behind the target
        // again.
        field->attributes = WideFromUtf8(WriteAttributes(*node, {"href", "name", "style"}));
        mLook.character.field = std::move(field);
        if (wide == kFieldLink) {
            const C_FontDescription font(C_StringA(AttributeOf(*node, "data-font")));
            if (!font.face.IsEmpty()) {
                constexpr uint32_t kStyles = kUnderlined | kBold | kItalic | kStruckOut;
                mLook.character.face = font.face.GetU().GetView();
                // Points become twips, 12 giving 240. A size of 0 or less leaves the current one.
                mLook.character.size = font.size > 0 ? font.size * 20 : mLook.character.size;
                // Replaces just these four styles and leaves the other bits alone.
                mLook.character.style =
                    (mLook.character.style & ~kStyles) | (static_cast<uint32_t>(font.style) & kStyles);
            }
            mLook.character.style |= kProtectedText;
        }
    }
    Content(node);
}

void C_HtmlReader::Picture(const xmlNode* node)
{
    S_TextObject picture;
    const std::string source = AttributeOf(*node, "src");
    picture.instruction = WideFromUtf8(source);
    picture.attributes = WideFromUtf8(WriteAttributes(*node, {"src", "width", "height", "align"}));
    picture.description = WideFromUtf8(AttributeOf(*node, "alt"));
    // Only pictures in the page itself and files beside it are read; nothing is fetched.
    if (const size_t comma = source.find(";base64,"); source.starts_with("data:image/") && comma != std::string::npos) {
        C_StringA bytes;
        // The place found is that of the semicolon, and ";base64," has 8 characters.
        Base64DecodeLine(std::string_view(source).substr(comma + 8), bytes);
        picture.data = bytes.GetView();
        // The kind comes from the first bytes, not from the type that the address states.
        picture.pictureKind = picture.data.starts_with("\x89PNG")    ? S_TextObject::Png
                              : picture.data.starts_with("\xFF\xD8") ? S_TextObject::Jpeg
                                                                     : S_TextObject::OtherPicture;
        // The data now holds everything. C_HtmlWords::Picture makes an address from it when there
        // is no instruction.
        picture.instruction.clear();
    } else if (mOrigin.files) {
        picture.data = mOrigin.files(picture.instruction);
    }
    // Sizes that are missing, unreadable or negative become 0, which means "not stated" below.
    const auto Size = [&](const char* name) {
        return std::max(ParseLength(SizeOf(*node, name), mLook.character.size, mWidth).value_or(0), 0);
    };
    picture.width = Size("width");
    picture.height = Size("height");
    if (picture.width == 0 || picture.height == 0)
        TakeOwnSize(picture);
    const std::string place = Lower(SizeOf(*node, "align"));
    const std::string style = Lower(StyleOf(*node));
    // Styles are searched as plain text, with or without a blank behind the colon. "align:middle"
    // thus also finds "vertical-align:middle".
    const auto Says = [&style](std::string_view word) { return style.find(word) != std::string::npos; };
    const bool isLeft = place == "left" || Says("float:left") || Says("float: left");
    if (isLeft || place == "right" || Says("float:right") || Says("float: right"))
        picture.place = S_ObjectPlace{.side = isLeft ? S_ObjectPlace::Left : S_ObjectPlace::Right};
    if (place == "middle" || Says("align:middle") || Says("align: middle"))
        picture.inLine = S_TextObject::Middle;
    else if (place == "top" || Says("align:top") || Says("align: top"))
        picture.inLine = S_TextObject::Top;
    // The object must be part of the look before the character is put, as this one character
    // stands for the picture in the text.
    mLook.character.object = std::make_shared<const S_TextObject>(std::move(picture));
    Enter(*node);
    Put(std::u16string_view(&kObjectCharacter, 1));
}

// Fills in the sizes that are still 0. A picture of 200 by 100 pixels with a stated width of 1500
// twips gets a height of 750. If neither is stated, the width comes from the pixels and the height
// then from the width, so the order matters.
void C_HtmlReader::TakeOwnSize(S_TextObject& picture)
{
    constexpr int32_t kUnknown = 48 * kPixelTwips;
    GpBitmap* bitmap = nullptr;
    UINT width = 0, height = 0;
    if (GdipCreateBitmapFromBytes(std::as_bytes(std::span(picture.data)), &bitmap) == GpStatus::Ok) {
        GdipGetImageWidth(bitmap, &width);
        GdipGetImageHeight(bitmap, &height);
        GdipDisposeImage(bitmap);
    }
    // Both stay 0 if the data can't be read. Returning here also keeps a 0 from becoming a divisor
    // below.
    if (width == 0 || height == 0) {
        picture.width = picture.width ? picture.width : kUnknown;
        picture.height = picture.height ? picture.height : kUnknown;
        return;
    }
    picture.originalWidth = static_cast<int32_t>(width);
    picture.originalHeight = static_cast<int32_t>(height);
    if (picture.width == 0)
        picture.width = picture.height ? MulDiv(picture.height, width, height) : MulDiv(kPixelTwips, width, 1);
    if (picture.height == 0)
        picture.height = MulDiv(picture.width, height, width);
}

// Multiplies in 64 bits, rounds towards zero and caps the result at 100,000, so it fits 32 bits.
// The divisor must not be 0.
int32_t C_HtmlReader::MulDiv(int64_t number, int64_t by, int64_t divisor)
{
    return static_cast<int32_t>(std::min<int64_t>(number * by / divisor, 100'000));
}

} // namespace client
