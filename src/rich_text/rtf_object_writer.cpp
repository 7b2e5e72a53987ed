/*
 * Turns the objects that stand in a text, such as pictures, shapes, notes and page numbers, into
 * RTF. WriteObject picks the form by the object's kind. Shapes and placed pictures share one
 * frame: first the words for the place, then name and value pairs, among them the object's own
 * ready-made properties. Notes and boxes hand their paragraphs to WriteStory. Output goes to mOut,
 * while mStory tells what surrounds the object, which changes how places, orders and cropped
 * pictures are written.
 */
#include "rich_text/pictures.h"
#include "rich_text/rtf_writing.h"
#include "rich_text/shape_outline.h"

#include <cmath>

namespace client {

void C_RtfWriter::WriteObject(const S_TextObject& object)
{
    // A picture with a place needs a shape around it, since \pict alone cannot say where it
    // stands.
    switch (object.kind) {
    case S_TextObject::Picture: object.place ? WritePlacedPicture(object) : WritePicture(object); break;
    case S_TextObject::PageNumber: WriteComputed("PAGE"); break;
    case S_TextObject::PageCount: WriteComputed("NUMPAGES"); break;
    case S_TextObject::SectionPages: WriteComputed("SECTIONPAGES"); break;
    case S_TextObject::Date: mOut << "\\chdate "; break;
    case S_TextObject::Time: mOut << "\\chtime "; break;
    case S_TextObject::NoteNumber: mOut << "\\chftn "; break;
    case S_TextObject::Footnote: WriteNote(object); break;
    case S_TextObject::Shape: WriteShape(object); break;
    }
}

// The reader computes the value; the 1 is only the stored result until it does so.
void C_RtfWriter::WriteComputed(std::string_view keyword)
{
    mOut << "{\\field{\\*\\fldinst " << keyword << "}{\\fldrslt 1}}";
}

void C_RtfWriter::WriteNote(const S_TextObject& note)
{
    // The sign in the running text comes before the note's group. Without a sign of its own, the
    // note gets \chftn, which the reader replaces by the running number.
    if (note.sign.empty())
        mOut << "\\chftn";
    else
        mOut.Text(note.sign);
    mOut << "{\\footnote" << (note.isEndnote ? "\\ftnalt" : "");
    WriteStory(note.story, StoryKind::Note);
    mOut << "}";
}

// --- Pictures -------------------------------------------------------------------------------------------------------

void C_RtfWriter::WritePicture(const S_TextObject& picture)
{
    // Indexed by the picture's kind, so the order must match that enumeration.
    static constexpr std::string_view kKinds[] = {"pngblip", "jpegblip",  "wmetafile",
                                                  "emfblip", "dibitmap0", "wbitmap0"};
    // Empty if nothing was converted; the kind and the data written below then both stay those of
    // the original, so that they agree.
    const std::string png =
        mBitmapsAsPng && picture.pictureKind == S_TextObject::Bitmap ? MakePngOfBitmap(picture.data) : std::string();
    mOut << "{\\pict\\" << kKinds[png.empty() ? picture.pictureKind : S_TextObject::Png];
    // The mapping mode is the number of the word: 8 gives \wmetafile8.
    if (picture.pictureKind == S_TextObject::Metafile)
        mOut << std::to_string(picture.metafileMapping);
    mOut.Word("picw", picture.originalWidth);
    mOut.Word("pich", picture.originalHeight);
    // Some programs only crop pictures that they also scale, but do not scale pictures of objects.
    const S_Cropping& cropping = picture.cropping;
    const bool isOfObject = !mStory.fields.empty() && !mStory.fields.back()->object.empty();
    // At 50, the goal size is doubled and the scale halves it again. If the whole picture is 2000
    // twips wide, the goal is 4000 and a left part of 0.25 crops 1000 of it, which is 500 of the
    // 2000 at the final size.
    const int32_t scale = cropping == S_Cropping() || isOfObject ? 100 : 50;
    const double width = S_Cropping::GetWhole(picture.width, cropping.left, cropping.right) * 100 / scale;
    const double height = S_Cropping::GetWhole(picture.height, cropping.top, cropping.bottom) * 100 / scale;
    const auto Length = [](double twips) { return static_cast<int32_t>(std::lround(twips)); };
    mOut.Word("picwgoal", Length(width));
    mOut.Word("pichgoal", Length(height));
    mOut.WordUnless("piccropl", Length(width * cropping.left), 0);
    mOut.WordUnless("piccropt", Length(height * cropping.top), 0);
    mOut.WordUnless("piccropr", Length(width * cropping.right), 0);
    mOut.WordUnless("piccropb", Length(height * cropping.bottom), 0);
    mOut.WordUnless("picscalex", scale, 100);
    mOut.WordUnless("picscaley", scale, 100);
    mOut.Hex(png.empty() ? picture.data : png);
    mOut << "}";
}

void C_RtfWriter::WritePlacedPicture(const S_TextObject& picture)
{
    constexpr int32_t kPictureFrame = 75;
    mOut << "{\\shp{\\*\\shpinst";
    WritePlace(picture);
    WriteProperty("shapeType", kPictureFrame);
    mOut << "{\\sp{\\sn pib}{\\sv ";
    WritePicture(picture);
    mOut << "}}";
    WritePlaceProperties(picture);
    // \pict states the cropping in twips, the shape in parts of 65536: 0.25 becomes 16384.
    const std::pair<std::string_view, double> kCropped[] = {{"cropFromLeft", picture.cropping.left},
                                                            {"cropFromTop", picture.cropping.top},
                                                            {"cropFromRight", picture.cropping.right},
                                                            {"cropFromBottom", picture.cropping.bottom}};
    for (const auto& [name, part] : kCropped) {
        if (part != 0)
            WriteProperty(name, std::lround(part * 65536));
    }
    mOut << picture.properties << "}}";
}

// --- Shapes ---------------------------------------------------------------------------------------------------------

namespace {

// True for a text that fills its shape, in the colour of the shape.
bool HasStretchedText(const S_TextObject& shape)
{
    // The outline must be tested before its type, and the count before the first paragraph is
    // read. Only a single paragraph qualifies, since the caption is written from one text.
    return shape.outline && IsStretchedText(shape.outline->type) && shape.story.size() == 1 &&
           !shape.story[0]->text.empty();
}

} // namespace

void C_RtfWriter::WriteShape(const S_TextObject& shape)
{
    constexpr int32_t kKinds[] = {202, 20, 1, 3};
    constexpr int64_t kEmuOfTwip = 635;
    const S_TextObject usual;
    mOut << "{\\shp{\\*\\shpinst";
    WritePlace(shape);
    WriteProperty("shapeType", shape.outline ? shape.outline->type : kKinds[shape.shape]);
    WritePlaceProperties(shape);
    const bool isStretched = HasStretchedText(shape);
    // Stretched text is drawn as the shape itself, so the colour of its letters is the fill. An
    // automatic colour does not mean "unfilled" there, which is why fFilled is left out.
    const COLORREF fill = isStretched ? shape.story[0]->GetFormat(0)->colour : shape.fill;
    if (fill != kAutomaticColour)
        WriteProperty("fillColor", fill);
    if (!isStretched)
        WriteProperty("fFilled", fill != kAutomaticColour);
    if (shape.lineColour != kAutomaticColour)
        WriteProperty("lineColor", shape.lineColour);
    // Twips become EMU, of which an inch has 914400: 20 twips give 12700.
    if (shape.lineWidth != usual.lineWidth)
        WriteProperty("lineWidth", shape.lineWidth * kEmuOfTwip);
    if (shape.lineStyle == S_TextObject::Dotted)
        WriteProperty("lineDashing", 2);
    else if (shape.lineStyle == S_TextObject::NoLine)
        WriteProperty("fLine", 0);
    if (shape.direction != S_TextObject::Across)
        WriteProperty("txflTextFlow", shape.direction == S_TextObject::Down ? 1 : 2);
    mOut << shape.properties;
    if (isStretched) {
        WriteCaption(shape.story[0]->text);
    } else if (!shape.story.empty()) {
        mOut << "{\\shptxt";
        WriteStory(shape.story, StoryKind::Box);
        mOut << "}";
    }
    mOut << "}}";
}

void C_RtfWriter::WriteCaption(std::u16string_view text)
{
    constexpr size_t kLineEnd = 13;
    mOut << "{\\sp{\\sn gtextUNICODE}{\\sv";
    // Line breaks go out as bytes, because Text would turn them into \line. With a break at 2 in a
    // text of 5, the first pass writes 0 to 2 and the byte, the second 3 to 5; the increment steps
    // over the break.
    for (size_t place = 0; place <= text.size(); ++place) {
        const size_t end = std::min(text.find(kLineBreak, place), text.size());
        mOut.Text(text.substr(place, end - place));
        if (end < text.size())
            mOut.Byte(kLineEnd);
        place = end;
    }
    mOut << "}}";
}

void C_RtfWriter::WritePlace(const S_TextObject& object)
{
    const S_ObjectPlace place = object.place.value_or(S_ObjectPlace());
    static constexpr int32_t kWraps[] = {2, 1, 3};
    // In pages of the web, an object stands below the space above its paragraph.
    const bool isBelow = mDocument.source && place.fromY == S_ObjectPlace::Text && mStory.format;
    // With y 100 and a space of 240 above the paragraph, the top is 340. The bottom is reckoned
    // from this top, so the height stays the same.
    const int32_t top = place.y + (isBelow ? mStory.format->before : 0);
    mOut.Word("shpleft", place.x);
    mOut.Word("shptop", top);
    mOut.Word("shpright", place.x + object.width);
    mOut.Word("shpbottom", top + object.height);
    if (object.place) {
        // Properties say from where the place is measured. The words for it would also hold for pictures in a box.
        mOut << "\\shpbxignore\\shpbyignore";
        mOut.Word("shpwr", kWraps[place.around]);
        if (place.around == S_ObjectPlace::Beside) // otherwise some programs go on below
            mOut.Word("shpwrk", place.sides);
        mOut.Word("shpfblwtxt", place.isBehindText);
    } else {
        mOut << "\\shpwr1";
    }
    const bool isInside = mStory.kind == StoryKind::Box || mStory.kind == StoryKind::Note;
    // An order of 0 is written only for placed objects outside of boxes and notes; any other order
    // is always written.
    if (object.order != 0 || (object.place && !isInside)) // what has no order would stand above everything
        mOut.Word("shpz", object.order);
}

void C_RtfWriter::WritePlaceProperties(const S_TextObject& object)
{
    if (!object.place) {
        WriteProperty("fPseudoInline", 1);
        return;
    }
    constexpr int32_t kFrom[] = {2, 0, 1};
    // A side or height aligns the object by name; without one, the measures from WritePlace hold,
    // so nothing is written.
    if (object.place->side != S_ObjectPlace::AtX)
        WriteProperty("posh", object.place->side);
    if (object.place->height != S_ObjectPlace::AtY)
        WriteProperty("posv", object.place->height);
    WriteProperty("posrelh", kFrom[object.place->fromX]);
    WriteProperty("posrelv", kFrom[object.place->fromY]);
    WriteProperty("fBehindDocument", object.place->isBehindText);
}

// Must be called while the \shpinst group is open, as the pair belongs to that shape. Flags arrive
// as 0 or 1.
void C_RtfWriter::WriteProperty(std::string_view name, int64_t value)
{
    mOut << "{\\sp{\\sn " << name << "}{\\sv " << std::to_string(value) << "}}";
}

} // namespace client
