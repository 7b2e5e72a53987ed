// Reads drawings from files: boxes, lines, arrows and groups of them, as both present and old word processors write
// them.
#include "rich_text/column_edges.h"
#include "rich_text/rtf_parsing.h"
#include "rich_text/shape_outline.h"

#include "platform/system/code_pages.h"
#include "platform/system/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace client {

namespace {

// An inch has 914,400 EMU and 1440 twips.
constexpr int32_t kEmuOfTwip = 635;

// Returns a text in ASCII, as files of any code page can hold it.
std::string InPlainLetters(std::u16string_view text)
{
    std::string letters;
    for (const char16_t letter : text)
        letters += letter < 0x80 ? std::string(1, static_cast<char>(letter))
                                 : "\\u" + std::to_string(static_cast<int16_t>(letter)) + "?";
    return letters;
}

template <auto Side> void CropFrom(C_RtfReader::S_OpenShape& shape, int32_t part)
{
    // The file counts in parts of 65536, so 16384 cuts off a quarter of the picture. Negative
    // values add room instead, and both directions end at ten times the size.
    constexpr double kMost = 10; // times the size of the picture
    shape.object.cropping.*Side = std::clamp(part / 65536.0, -kMost, kMost);
}

template <auto Axis> void MeasureFrom(C_RtfReader::S_OpenShape& shape, int32_t from)
{
    constexpr S_ObjectPlace::From kFrom[] = {S_ObjectPlace::Margins, S_ObjectPlace::Paper};
    // Only 0 and 1 have an entry in the table; other values, negative ones included, measure from
    // the text.
    shape.place.*Axis = from == 0 || from == 1 ? kFrom[from] : S_ObjectPlace::Text;
}

using ShapeProperty = std::pair<std::string_view, void (*)(C_RtfReader::S_OpenShape&, int32_t)>;
// A property listed here lives on only in the fields of the shape and is not copied into its
// `properties`. Those in kOutlineProperties set a field and are copied as well, so the table
// chosen decides whether the file's own wording is kept.
constexpr ShapeProperty kShapeProperties[] = {
    {"shapeType",
     [](C_RtfReader::S_OpenShape& shape, int32_t type) {
         shape.outline.type = type;
         // A shape that is drawable for another reason, such as a picture in it, stays so whatever
         // its type is.
         shape.isDrawable = shape.isDrawable || IsDrawableShape(type);
     }},
    {"groupLeft", [](C_RtfReader::S_OpenShape& shape, int32_t x) { shape.inside.left = x; }},
    {"groupTop", [](C_RtfReader::S_OpenShape& shape, int32_t y) { shape.inside.top = y; }},
    {"groupRight", [](C_RtfReader::S_OpenShape& shape, int32_t x) { shape.inside.right = x; }},
    {"groupBottom", [](C_RtfReader::S_OpenShape& shape, int32_t y) { shape.inside.bottom = y; }},
    {"relLeft", [](C_RtfReader::S_OpenShape& shape, int32_t x) { shape.inGroup.left = x; }},
    {"relTop", [](C_RtfReader::S_OpenShape& shape, int32_t y) { shape.inGroup.top = y; }},
    {"relRight", [](C_RtfReader::S_OpenShape& shape, int32_t x) { shape.inGroup.right = x; }},
    {"relBottom", [](C_RtfReader::S_OpenShape& shape, int32_t y) { shape.inGroup.bottom = y; }},
    {"fPseudoInline", [](C_RtfReader::S_OpenShape& shape, int32_t on) { shape.isInText = on != 0; }},
    {"fillColor", [](C_RtfReader::S_OpenShape& shape,
                     int32_t colour) { shape.object.fill = static_cast<COLORREF>(colour) & 0xFFFFFF; }},
    {"fFilled",
     [](C_RtfReader::S_OpenShape& shape, int32_t on) {
         if (!on)
             shape.object.fill = kAutomaticColour;
     }},
    {"lineColor", [](C_RtfReader::S_OpenShape& shape,
                     int32_t colour) { shape.object.lineColour = static_cast<COLORREF>(colour) & 0xFFFFFF; }},
    {"lineWidth", [](C_RtfReader::S_OpenShape& shape,
                     int32_t width) { shape.object.lineWidth = std::clamp(width / kEmuOfTwip, 0, 31680); }},
    {"lineDashing",
     [](C_RtfReader::S_OpenShape& shape, int32_t kind) {
         // Every kind of dashes is shown as dots. A shape without a line keeps none, so it doesn't
         // matter whether "fLine" comes before or after this property.
         if (kind != 0 && shape.object.lineStyle != S_TextObject::NoLine)
             shape.object.lineStyle = S_TextObject::Dotted;
     }},
    {"fLine",
     [](C_RtfReader::S_OpenShape& shape, int32_t on) {
         if (!on)
             shape.object.lineStyle = S_TextObject::NoLine;
     }},
    {"txflTextFlow",
     [](C_RtfReader::S_OpenShape& shape, int32_t flow) {
         constexpr auto kAcross = S_TextObject::Across;
         // Indexed by the value in the file: 0 runs across, 1 and 3 run down, 2 runs up. Other
         // values run across.
         constexpr S_TextObject::TextDirection kFlows[] = {kAcross, S_TextObject::Down, S_TextObject::Up,
                                                           S_TextObject::Down};
         shape.object.direction = flow >= 0 && flow <= 3 ? kFlows[flow] : kAcross;
     }},
    {"posh",
     [](C_RtfReader::S_OpenShape& shape, int32_t side) {
         // The number is checked before the cast, so that the enumeration receives only 0 to 3;
         // anything else counts as 0.
         shape.place.side = static_cast<S_ObjectPlace::Side>(side >= 0 && side <= 3 ? side : 0);
     }},
    {"posv",
     [](C_RtfReader::S_OpenShape& shape, int32_t height) {
         shape.place.height = static_cast<S_ObjectPlace::Height>(height >= 0 && height <= 3 ? height : 0);
     }},
    {"posrelh", MeasureFrom<&S_ObjectPlace::fromX>},
    {"posrelv", MeasureFrom<&S_ObjectPlace::fromY>},
    {"fBehindDocument", [](C_RtfReader::S_OpenShape& shape, int32_t on) { shape.place.isBehindText = on != 0; }},
    {"cropFromLeft", CropFrom<&S_Cropping::left>},
    {"cropFromTop", CropFrom<&S_Cropping::top>},
    {"cropFromRight", CropFrom<&S_Cropping::right>},
    {"cropFromBottom", CropFrom<&S_Cropping::bottom>},
};
// These properties also go back into the file as they came.
constexpr ShapeProperty kOutlineProperties[] = {
    {"fLayoutInCell", [](C_RtfReader::S_OpenShape& shape, int32_t on) { shape.place.hasRoomInCell = on != 0; }},
    {"fFlipH", [](C_RtfReader::S_OpenShape& shape, int32_t on) { shape.outline.flipsX = on != 0; }},
    {"fFlipV", [](C_RtfReader::S_OpenShape& shape, int32_t on) { shape.outline.flipsY = on != 0; }},
    {"rotation", [](C_RtfReader::S_OpenShape& shape, int32_t angle) { shape.outline.degrees = angle / 65536.0; }},
    {"lineStartArrowhead",
     [](C_RtfReader::S_OpenShape& shape, int32_t kind) { shape.outline.startsWithArrow = kind != 0; }},
    {"lineEndArrowhead",
     [](C_RtfReader::S_OpenShape& shape, int32_t kind) { shape.outline.endsWithArrow = kind != 0; }},
    {"anchorText",
     [](C_RtfReader::S_OpenShape& shape, int32_t place) {
         // Values from 3 on repeat the same three places: 4 is taken like 1. Negative values count
         // as 0.
         shape.object.textPlace = static_cast<S_CellFormat::Vertical>(std::max(place, 0) % 3);
     }},
    {"geoRight", [](C_RtfReader::S_OpenShape& shape, int32_t x) { shape.pointsRight = x; }},
    {"geoBottom", [](C_RtfReader::S_OpenShape& shape, int32_t y) { shape.pointsBottom = y; }},
};

} // namespace

C_RtfReader::S_OpenShape& C_RtfReader::Shape()
{
    // A property outside of any shape gets a new one to land in, so callers may use the result
    // without checking.
    return shapes.empty() ? shapes.emplace_back() : shapes.back();
}

void C_RtfReader::SetShapeProperty(std::u16string_view text)
{
    const std::string value = AnsiFromWide(text);
    S_OpenShape& shape = Shape();
    int32_t number = 0;
    // Digits at the beginning are enough: "12x" counts as 12. An empty value or one beyond 32 bits
    // is no number, and the tables are then left alone.
    const bool isNumber = std::from_chars(value.data(), value.data() + value.size(), number).ec == std::errc();
    // There is no return here, so these properties go on to the last branch below and are copied
    // for writing too.
    if (const auto kept = std::ranges::find(kOutlineProperties, shape.property, &ShapeProperty::first);
        kept != std::end(kOutlineProperties) && isNumber)
        kept->second(shape, number);
    // The points are stored as text and read in FinishOutline, because the size they refer to may
    // come later in the file.
    if (shape.property == "pVerticies")
        shape.points = value;
    if (shape.property == "pSegmentInfo")
        shape.joints = value;
    const auto found = std::ranges::find(kShapeProperties, shape.property, &ShapeProperty::first);
    if (found != std::end(kShapeProperties)) {
        // A known property without a readable number is dropped and not copied either.
        if (isNumber)
            found->second(shape, number);
    } else if (shape.property == "gtextUNICODE") {
        // the caption becomes the text of the shape
    } else if (!value.empty() && (value + shape.property).find_first_of("{}\\") == std::string::npos) {
        // A brace or backslash in the name or value would break the group that is built here, so
        // such properties are left out by the condition above.
        shape.object.properties += "{\\sp{\\sn " + shape.property + "}{\\sv " + InPlainLetters(text) + "}}";
    }
}

// Converts the points of an old kind of shape, which are in twips from its corner.
void C_RtfReader::TakeOldPoints()
{
    S_OpenShape& shape = Shape();
    const std::vector<std::pair<int32_t, int32_t>> points = std::exchange(shape.oldPoints, {});
    // One point makes no line. The old points are already gone from the shape, so a second call
    // does nothing.
    if (points.size() < 2)
        return;
    // Two points (0,0) and (100,50) give "8;2;(0,0);(100,50)".
    std::string places = "8;" + std::to_string(points.size());
    for (const auto& [x, y] : points)
        places += ";(" + std::to_string(x) + "," + std::to_string(y) + ")";
    // Between n points run n - 1 lines. A polygon of three points gives "2;4;16384;2;24577;32768":
    // the second number counts the entries behind it, and a polygon has one more than an open
    // line.
    const std::string lines = std::to_string(points.size() - 1);
    const std::pair<const char*, std::string> kProperties[] = {
        {"geoRight", std::to_string(std::max(shape.object.width, 1))},
        {"geoBottom", std::to_string(std::max(shape.object.height, 1))},
        {"pVerticies", places},
        {"pSegmentInfo", shape.isPolygon ? "2;4;16384;" + lines + ";24577;32768" : "2;3;16384;" + lines + ";32768"},
    };
    // Going through SetShapeProperty both fills the fields for drawing and copies the properties
    // for writing, just as if the file had held the newer words. At least 1 is given as size, so
    // that the area of the points is never empty.
    for (const auto& [name, value] : kProperties) {
        shape.property = name;
        SetShapeProperty(WideFromAnsi(value));
    }
}

// Makes a text of a caption that is stretched to fill its shape.
void C_RtfReader::PutCaption(S_OpenShape& shape)
{
    auto paragraph = std::make_shared<S_Paragraph>();
    auto format = std::make_shared<S_ParagraphFormat>();
    format->alignment = TextAlignment::Centre;
    paragraph->format = format;
    // The caption stays a single paragraph, so its line ends become line breaks.
    std::ranges::replace(shape.caption, u'\r', kLineBreak);
    S_CharacterFormat look = FormatOf(Look(), nullptr);
    if (IsStretchedText(shape.outline.type)) {
        shape.object.lineStyle = S_TextObject::NoLine;
        // The fill of such a shape is the colour of its letters. It is taken away from the shape,
        // or the box behind them would be filled with it as well.
        const COLORREF fill = std::exchange(shape.object.fill, kAutomaticColour);
        look.colour = fill == 0xFFFFFF ? kAutomaticColour : fill; // white is only the default
        // A size for trial only. The text is measured with it, and the final size follows from the
        // ratio of the widths.
        look.size = 1000;
        S_LayoutContext context;
        context.document = &mDocument;
        paragraph->endFormat = std::make_shared<const S_CharacterFormat>(look); // of the line behind a last line break
        paragraph->AppendText(shape.caption, paragraph->endFormat);
        // At least 1, since the width is divided by below.
        const int32_t width = std::max(MeasureParagraph(context, paragraph, 0).most, 1);
        const auto lines = static_cast<int32_t>(std::ranges::count(shape.caption, kLineBreak)) + 1;
        const int32_t room = std::max(shape.object.width - 2 * kBesideBoxText, 0);
        // The smaller of two sizes wins. With a height of 800, one line, a room of 3000 and a
        // measured width of 1500, the height allows 800 * 3 / 4 = 600 and the width 1000 * 3000 /
        // 1500 = 2000, so the size is 600. With two lines it would be 300.
        look.size =
            std::clamp(std::min(shape.object.height * 3 / 4 / lines, MulDiv(look.size, room, width)), 40, 20'000);
        // Removes the text of the trial, which would otherwise stand before the final one.
        paragraph->text.clear();
        paragraph->runs.clear();
    }
    paragraph->endFormat = std::make_shared<const S_CharacterFormat>(look);
    paragraph->AppendText(shape.caption, paragraph->endFormat);
    shape.object.story.push_back(std::move(paragraph));
}

// Finds the shape's kind, and an outline where the kind says too little.
void C_RtfReader::FinishOutline(S_OpenShape& shape)
{
    // A caption is used only where the shape has no text of its own.
    if (shape.object.story.empty() && !shape.caption.empty())
        PutCaption(shape);
    enum { kFree = 0, kBox = 1, kEllipse = 3, kLine = 20, kConnector = 32, kTextBox = 202 };
    S_ShapeOutline& outline = shape.outline;
    const bool isLine = outline.type == kLine || (outline.type >= kConnector && outline.type <= 40);
    const bool hasText = !shape.object.story.empty();
    // Text comes first: even a line or an ellipse becomes a text box if it holds some. Its real
    // form is then kept by the outline below.
    if (hasText)
        shape.object.shape = S_TextObject::TextBox;
    else if (isLine)
        shape.object.shape = S_TextObject::Line;
    else
        shape.object.shape = outline.type == kEllipse ? S_TextObject::Ellipse : S_TextObject::Rectangle;
    if (!shape.points.empty())
        outline.parts = ReadFreeOutline(shape.points, shape.joints, shape.pointsRight, shape.pointsBottom);
    // These kinds are fully described by the simple shape chosen above and need no outline. An
    // ellipse with text does need one, since it was made a text box.
    const bool isUsual = outline.type == kBox || outline.type == kTextBox || outline.type == kLine ||
                         outline.type == kConnector || (outline.type == kEllipse && !hasText) ||
                         (outline.type == kFree && outline.parts.empty());
    // Flipping both ways equals half a turn, which leaves a plain box, ellipse or line as it was.
    // So 180 and 360 degrees don't count as turned, while 90 and 270 do.
    const bool isTurned = outline.flipsX != outline.flipsY || std::remainder(outline.degrees, 180) != 0;
    if (!isUsual || !outline.parts.empty() || (isTurned && !hasText) || outline.startsWithArrow ||
        outline.endsWithArrow)
        shape.object.outline = std::make_shared<const S_ShapeOutline>(std::move(outline));
}

// Gives a shape in a group of shapes its place on the page. Returns false when the groups do not say enough.
bool C_RtfReader::LeaveGroups(S_OpenShape& shape)
{
    // Goes from the innermost group outwards. FinishShape has already taken the shape itself off
    // the stack, so only the groups around it are left. Each round turns the box from the inner
    // coordinates of a group into those of the next one; the outermost gives the place on the
    // page.
    for (auto group = shapes.rbegin(); group != shapes.rend(); ++group) {
        const S_TextObject& own = group->object;
        const S_ObjectPlace& place = group->place;
        const bool isOutermost = std::next(group) == shapes.rend();
        const RECT outside =
            isOutermost ? RECT{place.x, place.y, place.x + own.width, place.y + own.height} : group->inGroup;
        const RECT& inside = group->inside;
        // An empty range would mean dividing by zero in Map.
        if (inside.right <= inside.left || inside.bottom <= inside.top)
            return false;
        const auto Map = [](double value, double from, double to, double newFrom, double newTo) {
            constexpr double kFurthest = 1e6;
            // With an inner range of 0 to 1000 and an outer one of 2000 to 4000, 500 becomes 2000
            // + 500 * 2000 / 1000 = 3000. The result is limited before the cast, because a double
            // too large for the integer has no defined conversion.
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
    // What the place is measured from and how text runs around it are known only to the outermost
    // group, so all of its place is taken before x and y are replaced.
    shape.place = shapes.front().place;
    shape.place.x = std::clamp(static_cast<int32_t>(shape.inGroup.left), -kLargest, kLargest);
    shape.place.y = std::clamp(static_cast<int32_t>(shape.inGroup.top), -kLargest, kLargest);
    // A box whose right edge lies left of its left edge gets a width of 0.
    shape.object.width = std::clamp(static_cast<int32_t>(shape.inGroup.right - shape.inGroup.left), 0, kLargest);
    shape.object.height = std::clamp(static_cast<int32_t>(shape.inGroup.bottom - shape.inGroup.top), 0, kLargest);
    if (shape.object.order == 0)
        shape.object.order = shapes.front().object.order;
    if (shapes.front().isInText) // the text goes on below the whole group
        shape.place = {.around = S_ObjectPlace::Below, .x = shape.place.x, .y = shape.place.y};
    return true;
}

// Puts a finished shape into the text. What can't be drawn is kept as it came.
void C_RtfReader::FinishShape()
{
    if (shapes.empty() || mGroups.size() < 2)
        return;
    // Has to come before the shape is taken off the stack, since it works on the innermost open
    // one.
    TakeOldPoints();
    S_OpenShape shape = std::move(shapes.back());
    shapes.pop_back();
    // Groups enclosing the text of a box have the target Story, so a shape in there is placed like
    // one in the main text and not by group coordinates.
    const bool isInShape = mGroups[mGroups.size() - 2].target != RtfTarget::Story && !shapes.empty();
    const bool isPlaced = !isInShape || LeaveGroups(shape);
    if (!shape.caption.empty() && IsStretchedText(shape.outline.type))
        shape.isDrawable = true;
    // Tells the shape around it that something of it was shown. Otherwise that shape would be kept
    // as it came as well, and its parts would be in the document twice.
    if (isInShape)
        Shape().hasContent = Shape().hasContent || shape.hasContent || (shape.isDrawable && isPlaced);
    if (!shape.isDrawable || (!isPlaced && !shape.hasContent)) {
        // Inside another shape nothing is kept here, as the outermost one keeps its whole source
        // if none of its parts could be shown.
        if (isInShape || shape.hasContent)
            return;
        std::string source(mSource.substr(Group().begin, mPlace - Group().begin));
        if (source.find("\\shpinst") != std::string::npos)
            source = "{\\shp" + source + "}";
        Current().marks.push_back(
            {static_cast<int32_t>(Current().text.size()), S_TextMark::Kept, WideFromAnsi(source)});
        return;
    }
    if (isPlaced && !shape.isInText)
        shape.object.place = shape.place;
    // A picture has replaced the object of its shape in FillShape and needs no outline.
    if (shape.object.kind == S_TextObject::Shape)
        FinishOutline(shape);
    const S_RtfGroup former = Group();
    for (size_t outer = mGroups.size() - 1; outer-- > 0;) { // finds the group of the text around the shape
        if (mGroups[outer].target == RtfTarget::Story) {
            // The object must take the look and paragraph of the text around it, not those set
            // inside the shape. The group's own state is put back afterwards, because the group is
            // still open and has yet to be closed.
            Group() = mGroups[outer];
            break;
        }
    }
    Group().target = RtfTarget::Story;
    PutObject(std::move(shape.object));
    Group() = former;
}

} // namespace client
