// Reads the tables of a file, and looks that refer to them by numbers.
#include "rich_text/rtf_parsing.h"

#include "platform/system/code_pages.h"

#include <algorithm>

namespace client {

// Gives 0 for a charset that is not in the list, also for the -1 that FinishEntry sets between
// fonts.
int32_t GetCodePageOfCharset(int32_t charset)
{
    static constexpr struct
    {
        int32_t charset, page;
    } kPages[] = {
        {0, 1252},   {2, kSymbolPage}, {77, 10000}, {128, 932},  {129, 949},  {130, 1361}, {134, 936},
        {136, 950},  {161, 1253},      {162, 1254}, {163, 1258}, {177, 1255}, {178, 1256}, {186, 1257},
        {204, 1251}, {222, 874},       {238, 1250}, {254, 437},  {255, 850},
    };
    for (const auto& entry : kPages) {
        if (entry.charset == charset)
            return entry.page;
    }
    return 0;
}

// --- Tables ---------------------------------------------------------------------------------------------------------

void C_RtfReader::FinishEntry()
{
    // Taking the text out leaves mEntry empty, so the next entry can't begin with the rest of this
    // one.
    const std::u16string entry = std::exchange(mEntry, {});
    switch (Group().target) {
    case RtfTarget::Fonts:
        // A code page that the font states itself goes before the one that follows from its
        // charset.
        if (!entry.empty())
            mFonts[fontNumber] = {entry, codePageOfFont ? codePageOfFont : GetCodePageOfCharset(charsetOfFont)};
        if (!mOtherFace.empty())
            mDocument.otherFaces[entry] = std::exchange(mOtherFace, {});
        // Reset for the next font, which would otherwise inherit the charset and code page of this
        // one.
        charsetOfFont = -1;
        codePageOfFont = 0;
        break;
    case RtfTarget::Colours:
        // Colours are found by their position, so an entry without a colour (negative red) must be
        // pushed, too. Red 255, green 128 and blue 0 give 0x0080FF, since red stands in the lowest
        // byte.
        mColours.push_back(colour.red < 0 ? kAutomaticColour
                                          : static_cast<COLORREF>((colour.red & 0xFF) | (colour.green & 0xFF) << 8 |
                                                                  (colour.blue & 0xFF) << 16));
        colour = {};
        break;
    // Empty names are kept as well, because changes name their author by position.
    case RtfTarget::Authors: mAuthors.push_back(entry); break;
    case RtfTarget::Styles:
        if (!entry.empty()) {
            style.name = entry;
            style.character = FormatOf(Look(), nullptr);
            if (style.kind == S_TextStyle::Character) { // other styles always state a font and a size
                // Style 0 serves as the measure if it has been read already, otherwise a look with
                // nothing stated. A face or size counts as stated only if it differs from both the
                // initial look and this measure.
                const auto normal = mDocument.styles.find(0);
                const S_CharacterFormat usual =
                    normal == mDocument.styles.end() ? FormatOf(S_RtfLook(), nullptr) : normal->second.character;
                style.saysFace = Look().font != S_RtfLook().font && style.character.face != usual.face;
                style.saysSize = Look().halfPoints != S_RtfLook().halfPoints && style.character.size != usual.size;
            }
            style.paragraph = *Group().paragraph;
            mDocument.styles[styleNumber] = style;
            // Keeps the look as it was read, for UseStyle and BaseStyleOn. The paragraph format
            // now has a second owner, so Paragraph() copies it before the next style changes
            // anything.
            mStyles[styleNumber] = {Look(), Group().paragraph, mBaseOfStyle, mStyleReading};
        }
        break;
    default: break;
    }
}

// Uses up the text gathered in mEntry for a target that ends. The target comes as a parameter, but
// FinishEntry looks at the group's own target, so for fonts and styles both must agree.
void C_RtfReader::FinishTarget(RtfTarget target)
{
    switch (target) {
    case RtfTarget::Fonts:
    case RtfTarget::Styles: FinishEntry(); break;
    case RtfTarget::Picture: FinishPicture(); break;
    case RtfTarget::Shape: FinishShape(); break;
    // The name must come before its value: the ShapeValue case reads the property that is stored
    // here.
    case RtfTarget::ShapeProperty: Shape().property = AnsiFromWide(mEntry); break;
    case RtfTarget::ShapeValue:
        if (Shape().property == "gtextUNICODE")
            Shape().caption = mEntry;
        SetShapeProperty(mEntry);
        break;
    case RtfTarget::Info:
        if (!mEntry.empty())
            mDocument.info[infoKey] = mEntry;
        break;
    case RtfTarget::BookmarkStart:
    case RtfTarget::BookmarkEnd:
        Current().marks.push_back(
            {static_cast<int32_t>(Current().text.size()),
             target == RtfTarget::BookmarkStart ? S_TextMark::BookmarkStart : S_TextMark::BookmarkEnd, mEntry});
        break;
    case RtfTarget::ListLevelText:
        // With a first character of 2 and "1.;" behind it, the text becomes "1." and the semicolon
        // is dropped. A count larger than the rest takes what is there.
        if (S_ListLevel* level = ListLevel(); level && !mEntry.empty()) // the first character says how many follow
            level->text = mEntry.substr(1, mEntry[0]);
        break;
    case RtfTarget::BeforeOldNumber: oldList.before = mEntry; break;
    case RtfTarget::BehindOldNumber: oldList.after = mEntry; break;
    case RtfTarget::ListName:
        // Without a semicolon the list keeps the name it had.
        if (const size_t end = mEntry.find(u';'); end != std::u16string::npos)
            list.name = mEntry.substr(0, end);
        break;
    default: break;
    }
    // Targets share mEntry, so nothing may stay in it for the next one.
    mEntry.clear();
}

// --- Looks ----------------------------------------------------------------------------------------------------------

// Backgrounds refer to the table of colours, too, but its first entry stands for "none".
COLORREF C_RtfReader::BackgroundOf(int32_t number) const
{
    return number == 0 ? kAutomaticColour : ColourOf(number);
}

// Numbers outside the table, negative ones included, give the automatic colour.
COLORREF C_RtfReader::ColourOf(int32_t number) const
{
    return number >= 0 && number < static_cast<int32_t>(mColours.size()) ? mColours[static_cast<size_t>(number)]
                                                                         : kAutomaticColour;
}

// Turns a look, which refers to tables by number, into a format that stands on its own. Fonts,
// colours and authors are looked up at this moment, so their tables must have been read before.
S_CharacterFormat C_RtfReader::FormatOf(const S_RtfLook& look, const std::shared_ptr<S_TextField>& field)
{
    S_CharacterFormat format;
    // A negative font means the document's default font. If the table lacks the number, the face
    // stays as S_CharacterFormat sets it.
    if (const auto font = mFonts.find(look.font < 0 ? defaultFont : look.font); font != mFonts.end())
        format.face = font->second.name;
    // Half points become twips, rounded to whole half points first: 24 at 58 percent gives (1392 +
    // 50) / 100 = 14, thus 140. The result is at least 20, and at 100 percent at most 32760.
    format.size = std::max((std::clamp(look.halfPoints, 2, 3276) * look.percent + 50) / 100, 2) * 10;
    format.style = look.style;
    format.colour = ColourOf(look.colour);
    format.background = BackgroundOf(look.background);
    format.styleNumber = look.styleNumber;
    format.language = look.language;
    format.raised = look.raised;
    format.spacing = look.spacing;
    format.scale = look.scale;
    format.underline = look.underline;
    // As with backgrounds, number 0 means that no colour is stated.
    format.underlineColour = BackgroundOf(look.underlineColour);
    format.border = look.border;
    format.inserted = ShareChange(look.inserted);
    format.deleted = ShareChange(look.deleted);
    format.field = field;
    return format;
}

// Equal changes share one object, made when the first of them is met. A negative author counts as
// 0, and a number behind the end of the table gives an empty name.
std::shared_ptr<const S_TextChange> C_RtfReader::ShareChange(const S_RtfLook::S_Change& change)
{
    if (!change.isThere)
        return nullptr;
    std::shared_ptr<const S_TextChange>& shared = mChanges[change];
    const auto author = static_cast<size_t>(std::max<int16_t>(change.author, 0));
    if (!shared)
        shared = std::make_shared<const S_TextChange>(
            S_TextChange{author < mAuthors.size() ? mAuthors[author] : std::u16string(), change.time});
    return shared;
}

// Resolves the look for one kind of letters. What was not stated for Asian or joined letters falls
// back to the common font, size and style.
S_RtfLook S_RtfLook::Of(LetterKinds kind) const
{
    S_RtfLook look = *this;
    // These two bits come from the kind's own style; the other bits, such as raised letters, are
    // taken from the common one.
    constexpr uint32_t kOwn = kBold | kItalic;
    if (kind == kAsianLetters && asianFont >= 0)
        look.font = asianFont;
    if (kind == kAsianLetters && asianHalfPoints > 0)
        look.halfPoints = asianHalfPoints;
    if (kind == kAsianLetters && asianStyle)
        look.style = (style & ~kOwn) | *asianStyle;
    if (kind == kJoinedLetters && hasJoined) {
        look.font = joinedFont >= 0 ? joinedFont : font;
        look.halfPoints = joinedHalfPoints > 0 ? joinedHalfPoints : halfPoints;
        look.style = (style & ~kOwn) | joinedStyle;
    }
    // The separate values are cleared because they are used up. Looks that resolve to the same
    // thing then compare equal, and ShareLook finds one format for them.
    look.named = kPlainLetters;
    look.asianFont = look.joinedFont = -1;
    look.asianHalfPoints = look.joinedHalfPoints = 0;
    look.asianStyle.reset();
    look.joinedStyle = 0;
    look.hasJoined = false;
    return look;
}

// Splits text into runs of one kind of letters, since each kind may have its own font, size and
// style. A look without such differences takes the short way.
void C_RtfReader::PutText(std::u16string_view text)
{
    if (!Look().HasOthers()) {
        Current().AppendText(text, ShareLook());
        return;
    }
    while (!text.empty()) {
        // Letters without a kind of their own join the run around them. Neutral, Asian, neutral,
        // joined makes two runs: the first three parts as Asian, then the joined one. Text of
        // neutral letters alone counts as plain. Each round takes at least one letter, so the loop
        // ends.
        size_t end = 0;
        while (end < text.size() && !HasKindOfItsOwn(text[end]))
            ++end;
        const LetterKinds kind = end < text.size() ? KindOfLetter(text[end]) : kPlainLetters;
        while (end < text.size() && (!HasKindOfItsOwn(text[end]) || KindOfLetter(text[end]) == kind))
            ++end;
        Current().AppendText(text.substr(0, end), ShareLook(kind));
        text.remove_prefix(end);
    }
}

// Remembers recent looks so that equal text shares one format object. The reference points into
// mLooks, and a later call may move or replace that entry, so copy the pointer if it must last.
const CharacterFormatPtr& C_RtfReader::ShareLook(LetterKinds kind)
{
    constexpr size_t kRemembered = 16;
    const S_RtfGroup& group = mGroups.back();
    // A look that is already resolved is compared directly, which saves a copy for each piece of
    // text.
    const bool isOne = !group.look.HasOthers() && group.look.named == kPlainLetters;
    const S_RtfLook own = isOne ? S_RtfLook() : group.look.Of(kind);
    const S_RtfLook& wanted = isOne ? group.look : own;
    for (const S_SharedLook& shared : mLooks) {
        // The field is part of the key because the format holds it: the same look inside and
        // outside a field needs two formats.
        if (shared.look == wanted && shared.field == group.field)
            return shared.format;
    }
    S_SharedLook look{wanted, group.field, std::make_shared<const S_CharacterFormat>(FormatOf(wanted, group.field))};
    if (mLooks.size() < kRemembered)
        return mLooks.emplace_back(std::move(look)).format;
    // With 16 entries the places are overwritten in turn. Text that uses a replaced format keeps
    // it through its own pointer.
    mNextLook = (mNextLook + 1) % kRemembered;
    mLooks[mNextLook] = std::move(look);
    return mLooks[mNextLook].format;
}

// Gives the group's paragraph format for a change. If groups or styles share it, it is copied
// first, so that the change stays in this group. Use operator-> on the group's pointer to read,
// since this call also drops the paragraph format kept for a field.
S_ParagraphFormat& C_RtfReader::Paragraph()
{
    mParagraphOfField = nullptr;
    std::shared_ptr<S_ParagraphFormat>& format = Group().paragraph;
    if (format.use_count() > 1)
        format = std::make_shared<S_ParagraphFormat>(*format);
    return *format;
}

// Copies the row format before a change if somebody else holds it, such as mOuterRows during a
// nested row.
S_RowFormat& C_RtfReader::Row()
{
    if (mRow.use_count() > 1)
        mRow = std::make_shared<S_RowFormat>(*mRow);
    return *mRow;
}

S_SectionFormat& C_RtfReader::Section()
{
    // Where no pages are described, changes go into a spare format that is emptied on each call,
    // so they have no effect on the section.
    if (!DescribesPages())
        return mNoSection = {};
    if (mSection.use_count() > 1)
        mSection = std::make_shared<S_SectionFormat>(*mSection);
    return *mSection;
}

// Applies a change to the border that was named last, as borderOf and borderSide say. With no
// border named, the change is dropped.
void C_RtfReader::ChangeBorder(const std::function<void(S_Border&)>& change)
{
    switch (borderOf) {
    case BorderOf::Nothing: break;
    case BorderOf::Paragraph: change(Paragraph().borders.*borderSide); break;
    case BorderOf::AroundParagraph:
        // The change is called once for each of the four sides, so it must not use itself up.
        for (S_Border S_Borders::*side : {&S_Borders::left, &S_Borders::top, &S_Borders::right, &S_Borders::bottom})
            change(Paragraph().borders.*side);
        break;
    case BorderOf::BetweenParagraphs: change(Paragraph().between); break;
    case BorderOf::Cell: change(mCell.borders.*borderSide); break;
    case BorderOf::Letters: change(Look().border); break;
    case BorderOf::Page: change(Section().pageBorders.*borderSide); break;
    }
}

void C_RtfReader::KeepWord(std::string& others, std::string_view word, std::optional<int32_t> value)
{
    constexpr size_t kMost = 2000; // the most characters that are kept
    // The limit is checked before the word is added, so the text may pass it by one word. "li"
    // with 720 adds "\li720"; a value of 0 is written, a missing one is not.
    if (others.size() < kMost)
        others += "\\" + std::string(word) + (value ? std::to_string(*value) : "");
}

void C_RtfReader::ResetLook()
{
    // The language must be set after the look is cleared. With style 0, this is the state that
    // LookOfBase gives for a style without a base.
    Look() = {};
    Look().language = static_cast<int16_t>(defaultLanguage);
    Group().styleOfLook = 0;
}

// Returns the base of a style; null if its texts state everything themselves.
const C_RtfReader::S_Style* C_RtfReader::FindBase(int32_t number) const
{
    const auto style = mStyles.find(number);
    // An unknown style and a base that is not in mStyles both lead to null.
    const auto base = style == mStyles.end() ? mStyles.end() : mStyles.find(style->second.base);
    return base == mStyles.end() ? nullptr : &base->second;
}

S_RtfLook C_RtfReader::LookOfBase(int32_t number) const
{
    if (const S_Style* base = FindBase(number))
        return base->look;
    S_RtfLook plain;
    // Must match what ResetLook sets, otherwise UseStyle would take an untouched look for a
    // changed one.
    plain.language = static_cast<int16_t>(defaultLanguage);
    return plain;
}

// Changes the style but keeps what the text has stated itself.
void C_RtfReader::UseStyle(int16_t number)
{
    S_RtfGroup& group = Group();
    // The look is replaced only while it still equals the base of the former style. If the text
    // was made bold in between, it stays as it is.
    if (group.look == LookOfBase(group.styleOfLook))
        group.look = LookOfBase(number);
    group.styleOfLook = number;
    const S_Style* base = FindBase(number);
    // The same holds for paragraphs: one that differs from the plain format has stated something
    // already and keeps it.
    if (base && *group.paragraph == *mPlainParagraph)
        group.paragraph = std::make_shared<S_ParagraphFormat>(*base->paragraph);
    if (group.paragraph->styleNumber != number)
        Paragraph().styleNumber = number;
}

// If the base is named right behind the style's number, the style only states how it differs. Later it has stated all
// already.
void C_RtfReader::BaseStyleOn(int32_t number)
{
    style.basedOn = number;
    if (Group().target != RtfTarget::Styles || mSource.substr(endOfStyleWord, 9) != "\\sbasedon")
        return;
    mBaseOfStyle = number;
    const auto base = mStyles.find(number);
    // The flag is set if the base is not yet in mStyles or was stored under another value of
    // mStyleReading, and stays set. In the second case the old entry is still used below.
    mHasLaterBase = mHasLaterBase || base == mStyles.end() || base->second.reading != mStyleReading;
    if (base == mStyles.end())
        return;
    // The number belongs to this style. It is saved here because the base's paragraph format
    // brings its own number along.
    const int16_t own = Paragraph().styleNumber;
    Look() = base->second.look;
    Group().paragraph = std::make_shared<S_ParagraphFormat>(*base->second.paragraph);
    Paragraph().styleNumber = own;
}

void C_RtfReader::ResetParagraph()
{
    static const auto kOfStyles = std::make_shared<S_ParagraphFormat>();
    // A second owner makes sure that the format is copied before a change.
    Group().paragraph = Group().target == RtfTarget::Styles ? kOfStyles : mPlainParagraph;
    mParagraphOfField = nullptr;
    Group().frame = nullptr;
    Group().tableDepth = 0;
    borderOf = BorderOf::Nothing;
    nextTab = {};
}

void C_RtfReader::ResetRow()
{
    // A new object instead of a cleared one, since finished or outer rows may still hold the
    // former format.
    mRow = std::make_shared<S_RowFormat>();
    mCell = {};
    rowFitsTexts = false;
    borderOf = BorderOf::Nothing;
}

void C_RtfReader::BeginNestedRow()
{
    if (IsTaken())
        return;
    Group().atEnd = RtfGroupEnd::NestedRow;
    // The second owner makes Row() copy before a change, so the nested row can't alter the outer
    // one.
    mOuterRows.push_back(mRow);
}

void C_RtfReader::ResetSection()
{
    if (!IsInBody())
        return;
    // A fresh section begins with the pages of the document, not with those of the section before.
    auto fresh = std::make_shared<S_SectionFormat>(mPageOfDocument);
    std::ranges::copy(mSection->headers, fresh->headers); // headers stay until others come
    mSection = std::move(fresh);
}

std::pair<int32_t, int32_t>& C_RtfReader::ColumnShare()
{
    constexpr int32_t kMostColumns = 20;
    std::vector<std::pair<int32_t, int32_t>>& shares = Section().columnShares;
    // Numbers are held between 1 and 20, so a broken file can't demand a huge list. If column 3
    // comes first, columns 1 and 2 are added with {1, 0} as well.
    const auto number = static_cast<size_t>(std::clamp(columnNumber, 1, kMostColumns));
    if (shares.size() < number)
        shares.resize(number, {1, 0});
    return shares[number - 1];
}

// The right edge ends the description of a cell, so what was gathered in mCell is stored now.
void C_RtfReader::FinishCell(int32_t right)
{
    constexpr size_t kMostCells = 1000;
    if (Row().cells.size() < kMostCells) {
        mCell.right = right;
        Row().cells.push_back(mCell);
    }
    // Also done for cells beyond the limit, which are dropped, so that their borders and colours
    // don't pass to the next one.
    mCell = {};
    borderOf = BorderOf::Nothing;
}

void C_RtfReader::AddTab(int32_t place)
{
    constexpr size_t kMostTabs = 200;
    std::vector<S_TabStop>& tabs = Paragraph().tabs;
    nextTab.place = place;
    // The tabs stay sorted by place: 1440 goes between 720 and 2160. A second tab at the same
    // place replaces the first, even when the list is full; a new place is then ignored.
    const auto behind = std::ranges::lower_bound(tabs, place, {}, &S_TabStop::place);
    if (behind != tabs.end() && behind->place == place)
        *behind = nextTab;
    else if (tabs.size() < kMostTabs)
        tabs.insert(behind, nextTab);
    // The kind of a tab is stated before its place and counts for this one tab.
    nextTab = {};
}

} // namespace client
