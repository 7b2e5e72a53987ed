// What the tables of a file say, and looks in their numbers.
#include "rich_text/rtf_parsing.h"
#include "rich_text/shape_outline.h"

#include "platform/system/code_pages.h"

#include <algorithm>
#include <charconv>
#include <cmath>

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
             shape.outline.type = type;
             shape.isDrawable = shape.isDrawable || IsDrawableShape(type);
         }},
        {"groupLeft", [](S_OpenShape& shape, int32_t x) { shape.inside.left = x; }},
        {"groupTop", [](S_OpenShape& shape, int32_t y) { shape.inside.top = y; }},
        {"groupRight", [](S_OpenShape& shape, int32_t x) { shape.inside.right = x; }},
        {"groupBottom", [](S_OpenShape& shape, int32_t y) { shape.inside.bottom = y; }},
        {"relLeft", [](S_OpenShape& shape, int32_t x) { shape.inGroup.left = x; }},
        {"relTop", [](S_OpenShape& shape, int32_t y) { shape.inGroup.top = y; }},
        {"relRight", [](S_OpenShape& shape, int32_t x) { shape.inGroup.right = x; }},
        {"relBottom", [](S_OpenShape& shape, int32_t y) { shape.inGroup.bottom = y; }},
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
    // These go back into the file as they came.
    static constexpr std::pair<std::string_view, Set> kOfOutline[] = {
        {"fFlipH", [](S_OpenShape& shape, int32_t on) { shape.outline.flipsX = on != 0; }},
        {"fFlipV", [](S_OpenShape& shape, int32_t on) { shape.outline.flipsY = on != 0; }},
        {"rotation", [](S_OpenShape& shape, int32_t angle) { shape.outline.degrees = angle / 65536.0; }},
        {"lineStartArrowhead", [](S_OpenShape& shape, int32_t kind) { shape.outline.startsWithArrow = kind != 0; }},
        {"lineEndArrowhead", [](S_OpenShape& shape, int32_t kind) { shape.outline.endsWithArrow = kind != 0; }},
        {"geoRight", [](S_OpenShape& shape, int32_t x) { shape.pointsRight = x; }},
        {"geoBottom", [](S_OpenShape& shape, int32_t y) { shape.pointsBottom = y; }},
    };
    S_OpenShape& shape = Shape();
    int32_t number = 0;
    const bool isNumber = std::from_chars(value.data(), value.data() + value.size(), number).ec == std::errc();
    if (const auto kept = std::ranges::find(kOfOutline, shape.property, &std::pair<std::string_view, Set>::first);
        kept != std::end(kOfOutline) && isNumber)
        kept->second(shape, number);
    if (shape.property == "pVerticies")
        shape.points = value;
    if (shape.property == "pSegmentInfo")
        shape.joints = value;
    const auto found = std::ranges::find(kProperties, shape.property, &std::pair<std::string_view, Set>::first);
    if (found != std::end(kProperties)) {
        if (isNumber)
            found->second(shape, number);
    } else if (!value.empty() && (value + shape.property).find_first_of("{}\\") == std::string::npos) {
        shape.object.properties += "{\\sp{\\sn " + shape.property + "}{\\sv " + value + "}}";
    }
}

// Points of an old kind of shape, in twips from its corner.
void C_RtfReader::TakeOldPoints()
{
    S_OpenShape& shape = Shape();
    const std::vector<std::pair<int32_t, int32_t>> points = std::exchange(shape.oldPoints, {});
    if (points.size() < 2)
        return;
    std::string places = "8;" + std::to_string(points.size());
    for (const auto& [x, y] : points)
        places += ";(" + std::to_string(x) + "," + std::to_string(y) + ")";
    const std::string lines = std::to_string(points.size() - 1);
    const std::pair<const char*, std::string> kProperties[] = {
        {"geoRight", std::to_string(std::max(shape.object.width, 1))},
        {"geoBottom", std::to_string(std::max(shape.object.height, 1))},
        {"pVerticies", places},
        {"pSegmentInfo", shape.isPolygon ? "2;4;16384;" + lines + ";24577;32768" : "2;3;16384;" + lines + ";32768"},
    };
    for (const auto& [name, value] : kProperties) {
        shape.property = name;
        SetShapeProperty(value);
    }
}

// Its kind, and an outline where that says too little.
void C_RtfReader::FinishOutline(S_OpenShape& shape)
{
    enum { kFree = 0, kBox = 1, kEllipse = 3, kLine = 20, kConnector = 32, kTextBox = 202 };
    S_ShapeOutline& outline = shape.outline;
    const bool isLine = outline.type == kLine || (outline.type >= kConnector && outline.type <= 40);
    const bool hasText = !shape.object.story.empty();
    shape.object.shape = hasText                    ? S_TextObject::TextBox
                         : isLine                   ? S_TextObject::Line
                         : outline.type == kEllipse ? S_TextObject::Ellipse
                                                    : S_TextObject::Rectangle;
    if (!shape.points.empty())
        outline.parts = ReadFreeOutline(shape.points, shape.joints, shape.pointsRight, shape.pointsBottom);
    const bool isUsual = outline.type == kBox || outline.type == kTextBox || outline.type == kLine ||
                         outline.type == kConnector || (outline.type == kEllipse && !hasText) ||
                         (outline.type == kFree && outline.parts.empty());
    const bool isTurned = outline.flipsX != outline.flipsY || std::remainder(outline.degrees, 180) != 0;
    if (!isUsual || !outline.parts.empty() || (isTurned && !hasText) || outline.startsWithArrow || outline.endsWithArrow)
        shape.object.outline = std::make_shared<const S_ShapeOutline>(std::move(outline));
}

// A shape in a group of shapes gets its place on the page. False when the groups do not say enough.
bool C_RtfReader::LeaveGroups(S_OpenShape& shape)
{
    for (auto group = shapes.rbegin(); group != shapes.rend(); ++group) {
        const S_TextObject& own = group->object;
        const S_ObjectPlace& place = group->place;
        const bool isOutermost = std::next(group) == shapes.rend();
        const RECT outside =
            isOutermost ? RECT{place.x, place.y, place.x + own.width, place.y + own.height} : group->inGroup;
        const RECT& inside = group->inside;
        if (inside.right <= inside.left || inside.bottom <= inside.top)
            return false;
        const auto Map = [](double value, double from, double to, double newFrom, double newTo) {
            constexpr double kFurthest = 1e6;
            const double mapped = newFrom + (value - from) * (newTo - newFrom) / (to - from);
            return static_cast<LONG>(std::clamp(mapped, -kFurthest, kFurthest));
        };
        RECT& box = shape.inGroup;
        box = {Map(box.left, inside.left, inside.right, outside.left, outside.right),
               Map(box.top, inside.top, inside.bottom, outside.top, outside.bottom),
               Map(box.right, inside.left, inside.right, outside.left, outside.right),
               Map(box.bottom, inside.top, inside.bottom, outside.top, outside.bottom)};
    }
    constexpr int32_t kLargest = 100'000;
    shape.place = shapes.front().place;
    shape.place.x = std::clamp(static_cast<int32_t>(shape.inGroup.left), -kLargest, kLargest);
    shape.place.y = std::clamp(static_cast<int32_t>(shape.inGroup.top), -kLargest, kLargest);
    shape.object.width = std::clamp(static_cast<int32_t>(shape.inGroup.right - shape.inGroup.left), 0, kLargest);
    shape.object.height = std::clamp(static_cast<int32_t>(shape.inGroup.bottom - shape.inGroup.top), 0, kLargest);
    if (shapes.front().isInText) // where the text goes on below the whole group
        shape.place = {.around = S_ObjectPlace::Below, .x = shape.place.x, .y = shape.place.y};
    return true;
}

// What nobody here can draw is kept as it came.
void C_RtfReader::FinishShape()
{
    if (shapes.empty() || mGroups.size() < 2)
        return;
    TakeOldPoints();
    S_OpenShape shape = std::move(shapes.back());
    shapes.pop_back();
    const bool isInShape = mGroups[mGroups.size() - 2].target != RtfTarget::Story && !shapes.empty();
    const bool isPlaced = !isInShape || LeaveGroups(shape);
    if (isInShape)
        Shape().hasContent = Shape().hasContent || shape.hasContent || (shape.isDrawable && isPlaced);
    if (!shape.isDrawable || (!isPlaced && !shape.hasContent)) {
        if (isInShape || shape.hasContent)
            return;
        std::string source(mSource.substr(Group().begin, mPlace - Group().begin));
        if (source.find("\\shpinst") != std::string::npos)
            source = "{\\shp" + source + "}";
        Current().marks.push_back({static_cast<int32_t>(Current().text.size()), S_TextMark::Kept, WideFromAnsi(source)});
        return;
    }
    if (isPlaced && !shape.isInText)
        shape.object.place = shape.place;
    if (shape.object.kind == S_TextObject::Shape)
        FinishOutline(shape);
    const S_RtfGroup former = Group();
    for (size_t outer = mGroups.size() - 1; outer-- > 0;) { // the text around it
        if (mGroups[outer].target == RtfTarget::Story) {
            Group() = mGroups[outer];
            break;
        }
    }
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

std::pair<int32_t, int32_t>& C_RtfReader::ColumnShare()
{
    constexpr int32_t kMostColumns = 20;
    std::vector<std::pair<int32_t, int32_t>>& shares = Section().columnShares;
    const auto number = static_cast<size_t>(std::clamp(columnNumber, 1, kMostColumns));
    if (shares.size() < number)
        shares.resize(number, {1, 0});
    return shares[number - 1];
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
