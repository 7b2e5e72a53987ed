// What the tables of a file say, and looks in their numbers.
#include "rich_text/rtf_parsing.h"

#include "platform/system/code_pages.h"

#include <algorithm>
#include <charconv>

namespace client {

// The page of a font's characters; 0 for that of the document.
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
    const std::u16string entry = std::exchange(mEntry, {});
    switch (Group().target) {
    case RtfTarget::Fonts:
        if (!entry.empty())
            mFonts[fontNumber] = {entry, GetCodePageOfCharset(charsetOfFont)};
        charsetOfFont = 0;
        break;
    case RtfTarget::Colours:
        mColours.push_back(colour.red < 0 ? kAutomaticColour
                                          : static_cast<COLORREF>((colour.red & 0xFF) | (colour.green & 0xFF) << 8 |
                                                                  (colour.blue & 0xFF) << 16));
        colour = {};
        break;
    case RtfTarget::Styles:
        if (!entry.empty()) {
            style.name = entry;
            style.character = FormatOf(Look(), nullptr);
            style.paragraph = *Group().paragraph;
            mDocument.styles[styleNumber] = style;
        }
        break;
    default: break;
    }
}

void C_RtfReader::FinishTarget(RtfTarget target)
{
    switch (target) {
    case RtfTarget::Fonts:
    case RtfTarget::Styles: FinishEntry(); break;
    case RtfTarget::Picture: FinishPicture(); break;
    case RtfTarget::Shape: FinishShape(); break;
    case RtfTarget::ShapeProperty: shapeProperty = AnsiFromWide(mEntry); break;
    case RtfTarget::ShapeValue: SetShapeProperty(AnsiFromWide(mEntry)); break;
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
        if (S_ListLevel* level = ListLevel(); level && !mEntry.empty()) // the first character says how many follow
            level->text = mEntry.substr(1, mEntry[0]);
        break;
    case RtfTarget::ListName:
        if (const size_t end = mEntry.find(u';'); end != std::u16string::npos)
            list.name = mEntry.substr(0, end);
        break;
    default: break;
    }
    mEntry.clear();
}

// --- Shapes ---------------------------------------------------------------------------------------------------------

namespace {

constexpr int32_t kEmuOfTwip = 635;

} // namespace

void C_RtfReader::SetShapeProperty(const std::string& value)
{
    using Set = void (*)(C_RtfReader&, int32_t);
    static constexpr std::pair<std::string_view, Set> kProperties[] = {
        {"shapeType",
         [](C_RtfReader& r, int32_t type) {
             constexpr int32_t kRectangle = 1, kLine = 20;
             r.shape.shape = type == kRectangle ? S_TextObject::Rectangle
                             : type == kLine    ? S_TextObject::Line
                                                : S_TextObject::TextBox;
         }},
        {"fPseudoInline", [](C_RtfReader& r, int32_t on) { r.isShapeInText = on != 0; }},
        {"fillColor", [](C_RtfReader& r, int32_t colour) { r.shape.fill = static_cast<COLORREF>(colour) & 0xFFFFFF; }},
        {"fFilled",
         [](C_RtfReader& r, int32_t on) {
             if (!on)
                 r.shape.fill = kAutomaticColour;
         }},
        {"lineColor",
         [](C_RtfReader& r, int32_t colour) { r.shape.lineColour = static_cast<COLORREF>(colour) & 0xFFFFFF; }},
        {"lineWidth",
         [](C_RtfReader& r, int32_t width) { r.shape.lineWidth = std::clamp(width / kEmuOfTwip, 0, 31680); }},
        {"lineDashing",
         [](C_RtfReader& r, int32_t kind) {
             if (kind != 0 && r.shape.lineStyle != S_TextObject::NoLine)
                 r.shape.lineStyle = S_TextObject::Dotted;
         }},
        {"fLine",
         [](C_RtfReader& r, int32_t on) {
             if (!on)
                 r.shape.lineStyle = S_TextObject::NoLine;
         }},
        {"txflTextFlow",
         [](C_RtfReader& r, int32_t flow) {
             r.shape.direction = flow == 1 || flow == 3 ? S_TextObject::Down
                                 : flow == 2            ? S_TextObject::Up
                                                        : S_TextObject::Across;
         }},
    };
    int32_t number = 0;
    const bool isNumber = std::from_chars(value.data(), value.data() + value.size(), number).ec == std::errc();
    const auto found = std::ranges::find(kProperties, shapeProperty, &std::pair<std::string_view, Set>::first);
    if (isNumber && found != std::end(kProperties))
        found->second(*this, number);
}

// Texts and pictures are in the document already. A shape that stands anywhere on the page is kept as it came.
void C_RtfReader::FinishShape()
{
    if (hasShapeContent || mGroups.size() < 2 || mGroups[mGroups.size() - 2].target != RtfTarget::Story)
        return;
    hasShapeContent = true; // groups around this one
    if (!isShapeInText || shape.shape == S_TextObject::TextBox) {
        std::string source(mSource.substr(Group().begin, mPlace - Group().begin));
        if (source.find("\\shpinst") != std::string::npos)
            source = "{\\shp" + source + "}";
        Current().marks.push_back({static_cast<int32_t>(Current().text.size()), S_TextMark::Kept, WideFromAnsi(source)});
        return;
    }
    const S_RtfGroup former = Group();
    Group() = mGroups[mGroups.size() - 2];
    PutObject(shape);
    Group() = former;
}

void C_RtfReader::BeginListLevel()
{
    ++listLevel;
    if (listLevel < static_cast<int32_t>(list.levels.size()))
        list.levels[static_cast<size_t>(listLevel)] = {};
    Group().atEnd = RtfGroupEnd::ListLevel;
    ResetParagraph();
    Look().font = -1;
}

S_ListLevel* C_RtfReader::ListLevel()
{
    return listLevel >= 0 && listLevel < static_cast<int32_t>(list.levels.size())
               ? &list.levels[static_cast<size_t>(listLevel)]
               : nullptr;
}

void C_RtfReader::FinishListOverride(int32_t number)
{
    const auto found = mListsById.find(overriddenList);
    if (found == mListsById.end())
        return;
    S_TextList shown = found->second;
    shown.id = overriddenList;
    shown.restartAt = list.restartAt;
    mDocument.lists[number] = std::move(shown);
}

// --- Looks ----------------------------------------------------------------------------------------------------------

COLORREF C_RtfReader::ColourOf(int32_t number) const
{
    return number >= 0 && number < static_cast<int32_t>(mColours.size()) ? mColours[static_cast<size_t>(number)]
                                                                         : kAutomaticColour;
}

S_CharacterFormat C_RtfReader::FormatOf(const S_RtfLook& look, const std::shared_ptr<S_TextField>& field) const
{
    S_CharacterFormat format;
    if (const auto font = mFonts.find(look.font < 0 ? defaultFont : look.font); font != mFonts.end())
        format.face = font->second.name;
    format.size = std::clamp(look.halfPoints, 2, 3276) * 10;
    format.style = look.style;
    format.colour = ColourOf(look.colour);
    format.background = ColourOf(look.background);
    format.styleNumber = look.styleNumber;
    format.language = look.language;
    format.raised = look.raised;
    format.spacing = look.spacing;
    format.scale = look.scale;
    format.field = field;
    return format;
}

const CharacterFormatPtr& C_RtfReader::ShareLook()
{
    constexpr size_t kRemembered = 16;
    const S_RtfGroup& group = mGroups.back();
    for (const S_SharedLook& shared : mLooks) {
        if (shared.look == group.look && shared.field == group.field)
            return shared.format;
    }
    S_SharedLook look{group.look, group.field,
                      std::make_shared<const S_CharacterFormat>(FormatOf(group.look, group.field))};
    if (mLooks.size() < kRemembered)
        return mLooks.emplace_back(std::move(look)).format;
    mNextLook = (mNextLook + 1) % kRemembered;
    mLooks[mNextLook] = std::move(look);
    return mLooks[mNextLook].format;
}

S_ParagraphFormat& C_RtfReader::Paragraph()
{
    std::shared_ptr<S_ParagraphFormat>& format = Group().paragraph;
    if (format.use_count() > 1)
        format = std::make_shared<S_ParagraphFormat>(*format);
    return *format;
}

S_RowFormat& C_RtfReader::Row()
{
    if (mRow.use_count() > 1)
        mRow = std::make_shared<S_RowFormat>(*mRow);
    return *mRow;
}

S_SectionFormat& C_RtfReader::Section()
{
    if (mSection.use_count() > 1)
        mSection = std::make_shared<S_SectionFormat>(*mSection);
    return *mSection;
}

S_Border* C_RtfReader::Border()
{
    switch (borderOf) {
    case BorderOf::Nothing: return nullptr;
    case BorderOf::Paragraph: return &(Paragraph().borders.*borderSide);
    case BorderOf::BetweenParagraphs: return &Paragraph().between;
    case BorderOf::Cell: return &(mCell.borders.*borderSide);
    }
    return nullptr;
}

void C_RtfReader::ResetLook()
{
    Look() = {};
    Look().language = static_cast<int16_t>(defaultLanguage);
}

void C_RtfReader::ResetParagraph()
{
    static const auto kDefault = std::make_shared<S_ParagraphFormat>();
    Group().paragraph = kDefault; // its second owner keeps it from being changed
    Group().tableDepth = 0;
    borderOf = BorderOf::Nothing;
    nextTab = {};
}

void C_RtfReader::ResetRow()
{
    mRow = std::make_shared<S_RowFormat>();
    mCell = {};
    borderOf = BorderOf::Nothing;
}

void C_RtfReader::ResetSection()
{
    auto fresh = std::make_shared<S_SectionFormat>(mPageOfDocument);
    std::ranges::copy(mSection->headers, fresh->headers); // headers stay until others come
    mSection = std::move(fresh);
}

void C_RtfReader::FinishCell(int32_t right)
{
    constexpr size_t kMostCells = 1000;
    if (Row().cells.size() < kMostCells) {
        mCell.right = right;
        Row().cells.push_back(mCell);
    }
    mCell = {};
    borderOf = BorderOf::Nothing;
}

void C_RtfReader::AddTab(int32_t place)
{
    constexpr size_t kMostTabs = 200;
    std::vector<S_TabStop>& tabs = Paragraph().tabs;
    nextTab.place = place;
    const auto behind = std::ranges::lower_bound(tabs, place, {}, &S_TabStop::place);
    if (behind != tabs.end() && behind->place == place)
        *behind = nextTab;
    else if (tabs.size() < kMostTabs)
        tabs.insert(behind, nextTab);
    nextTab = {};
}

} // namespace client
