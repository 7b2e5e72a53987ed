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
    case RtfTarget::ShapeProperty: Shape().property = AnsiFromWide(mEntry); break;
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

C_RtfReader::S_OpenShape& C_RtfReader::Shape()
{
    return shapes.empty() ? shapes.emplace_back() : shapes.back();
}

void C_RtfReader::SetShapeProperty(const std::string& value)
{
    using Set = void (*)(S_OpenShape&, int32_t);
    static constexpr std::pair<std::string_view, Set> kProperties[] = {
        {"shapeType",
         [](S_OpenShape& shape, int32_t type) {
             static constexpr std::pair<int32_t, S_TextObject::ShapeKind> kKinds[] = {
                 {1, S_TextObject::Rectangle}, {2, S_TextObject::Rectangle}, {3, S_TextObject::Ellipse},
                 {20, S_TextObject::Line},     {32, S_TextObject::Line},     {202, S_TextObject::TextBox}};
             const auto kind = std::ranges::find(kKinds, type, &std::pair<int32_t, S_TextObject::ShapeKind>::first);
             shape.isDrawable = shape.isDrawable || kind != std::end(kKinds);
             if (kind != std::end(kKinds))
                 shape.object.shape = kind->second;
         }},
        {"fPseudoInline", [](S_OpenShape& shape, int32_t on) { shape.isInText = on != 0; }},
        {"fillColor",
         [](S_OpenShape& shape, int32_t colour) { shape.object.fill = static_cast<COLORREF>(colour) & 0xFFFFFF; }},
        {"fFilled",
         [](S_OpenShape& shape, int32_t on) {
             if (!on)
                 shape.object.fill = kAutomaticColour;
         }},
        {"lineColor",
         [](S_OpenShape& shape, int32_t colour) { shape.object.lineColour = static_cast<COLORREF>(colour) & 0xFFFFFF; }},
        {"lineWidth",
         [](S_OpenShape& shape, int32_t width) {
             shape.object.lineWidth = std::clamp(width / kEmuOfTwip, 0, 31680);
         }},
        {"lineDashing",
         [](S_OpenShape& shape, int32_t kind) {
             if (kind != 0 && shape.object.lineStyle != S_TextObject::NoLine)
                 shape.object.lineStyle = S_TextObject::Dotted;
         }},
        {"fLine",
         [](S_OpenShape& shape, int32_t on) {
             if (!on)
                 shape.object.lineStyle = S_TextObject::NoLine;
         }},
        {"txflTextFlow",
         [](S_OpenShape& shape, int32_t flow) {
             shape.object.direction = flow == 1 || flow == 3 ? S_TextObject::Down
                                      : flow == 2            ? S_TextObject::Up
                                                             : S_TextObject::Across;
         }},
        {"posh",
         [](S_OpenShape& shape, int32_t side) {
             shape.place.side = static_cast<S_ObjectPlace::Side>(side >= 0 && side <= 3 ? side : 0);
         }},
        {"posrelh",
         [](S_OpenShape& shape, int32_t from) {
             shape.place.fromX = from == 0   ? S_ObjectPlace::Margins
                                 : from == 1 ? S_ObjectPlace::Paper
                                             : S_ObjectPlace::Text;
         }},
        {"posrelv",
         [](S_OpenShape& shape, int32_t from) {
             shape.place.fromY = from == 0   ? S_ObjectPlace::Margins
                                 : from == 1 ? S_ObjectPlace::Paper
                                             : S_ObjectPlace::Text;
         }},
        {"fBehindDocument", [](S_OpenShape& shape, int32_t on) { shape.place.isBehindText = on != 0; }},
    };
    S_OpenShape& shape = Shape();
    int32_t number = 0;
    const bool isNumber = std::from_chars(value.data(), value.data() + value.size(), number).ec == std::errc();
    const auto found = std::ranges::find(kProperties, shape.property, &std::pair<std::string_view, Set>::first);
    if (found != std::end(kProperties)) {
        if (isNumber)
            found->second(shape, number);
    } else if (!value.empty() && (value + shape.property).find_first_of("{}\\") == std::string::npos) {
        shape.object.properties += "{\\sp{\\sn " + shape.property + "}{\\sv " + value + "}}";
    }
}

// What nobody here can draw is kept as it came.
void C_RtfReader::FinishShape()
{
    if (shapes.empty() || mGroups.size() < 2)
        return;
    S_OpenShape shape = std::move(shapes.back());
    shapes.pop_back();
    const bool isInShape = mGroups[mGroups.size() - 2].target != RtfTarget::Story;
    if (isInShape && !shapes.empty())
        Shape().hasContent = Shape().hasContent || shape.hasContent;
    if (!shape.isDrawable || (isInShape && !shape.hasContent)) {
        if (isInShape || shape.hasContent)
            return;
        std::string source(mSource.substr(Group().begin, mPlace - Group().begin));
        if (source.find("\\shpinst") != std::string::npos)
            source = "{\\shp" + source + "}";
        Current().marks.push_back({static_cast<int32_t>(Current().text.size()), S_TextMark::Kept, WideFromAnsi(source)});
        return;
    }
    if (!shape.isInText && !isInShape) // a place in a group of shapes means nothing without the group
        shape.object.place = shape.place;
    if (shape.object.shape == S_TextObject::TextBox && shape.object.story.empty())
        shape.object.shape = S_TextObject::Rectangle;
    const S_RtfGroup former = Group();
    Group() = mGroups[mGroups.size() - 2];
    Group().target = RtfTarget::Story;
    PutObject(std::move(shape.object));
    Group() = former;
}

void C_RtfReader::BeginListLevel()
{
    if (IsTaken())
        return;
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
    Group().frame = nullptr;
    Group().tableDepth = 0;
    borderOf = BorderOf::Nothing;
    nextTab = {};
}

void C_RtfReader::ResetRow()
{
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
    mOuterRows.push_back(mRow);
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
