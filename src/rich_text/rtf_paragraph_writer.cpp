#include "platform/system/code_pages.h"
#include "rich_text/layout.h"
#include "rich_text/rtf_reader.h"
#include "rich_text/rtf_writing.h"

#include <limits>

namespace client {

namespace {

// True for boxes to tick, for texts to be replaced, and for words with their reading above them, which the program
// that opens the file draws itself.
bool IsDrawnByReader(const S_CharacterFormat& look, std::u16string_view text)
{
    const std::u16string keyword = look.field ? look.field->GetKeyword() : std::u16string();
    return (keyword == u"FORMCHECKBOX" || keyword == u"EQ" || keyword == u"MACROBUTTON") &&
           text == TextOfEmptyField(*look.field);
}

std::vector<const S_TextField*> FieldsAround(const S_CharacterFormat& text)
{
    std::vector<const S_TextField*> fields;
    for (const S_TextField* field = text.field.get(); field; field = field->outer.get())
        fields.insert(fields.begin(), field);
    return fields;
}

} // namespace

void C_RtfWriter::SwitchParagraph(const S_Paragraph& paragraph)
{
    if (mStory.format && *mStory.format == *paragraph.format && mStory.depth == paragraph.depth)
        return;
    mOut << "\\pard";
    if (paragraph.depth > 0)
        mOut << "\\intbl";
    if (paragraph.depth > 1)
        mOut.Word("itap", paragraph.depth);
    const auto style = mDocument.styles.find(paragraph.format->styleNumber);
    if (style != mDocument.styles.end() || paragraph.format->styleNumber != 0)
        mOut.Word("s", paragraph.format->styleNumber); // also 0, since some programs stay with the former style
    const S_CharacterFormat* const look = style == mDocument.styles.end() ? nullptr : &style->second.character;
    if (std::exchange(mStory.lookOfStyle, look) != look)
        mStory.look = nullptr;
    WriteParagraphFormat(*paragraph.format, look ? style->second.paragraph : S_ParagraphFormat());
    mStory.format = paragraph.format;
    mStory.depth = paragraph.depth;
    mStory.fieldsAroundFormat = mStory.fields.size();
}

void C_RtfWriter::WriteParagraph(const S_Paragraph& paragraph, C_ListCounter& lists)
{
    const S_CharacterFormat& first = paragraph.runs.empty() ? *paragraph.endFormat : *paragraph.runs[0].format;
    CloseFields(CountCommonFields(FieldsAround(first)));
    SwitchParagraph(paragraph);
    WriteListNumber(paragraph, first, lists);

    int32_t begin = 0;
    auto mark = paragraph.marks.begin();
    const auto WriteMarksUntil = [&](int32_t place) {
        for (; mark != paragraph.marks.end() && mark->place <= place; ++mark)
            WriteMark(*mark);
    };
    for (const S_TextRun& run : paragraph.runs) {
        SwitchFields(*run.format, paragraph);
        while (begin < run.end) {
            WriteMarksUntil(begin);
            const int32_t end = mark == paragraph.marks.end() ? run.end : std::min(run.end, mark->place);
            WriteStretch(paragraph, run.format, begin, end);
            begin = end;
        }
    }
    // A table of contents is one field with many paragraphs, so fields may continue behind a paragraph.
    const bool mayGoOn = paragraph.end == ParagraphEnd::Paragraph && !paragraph.section;
    CloseFields(mayGoOn ? CountCommonFields(FieldsAround(*paragraph.endFormat)) : 0);
    SwitchParagraph(paragraph);
    WriteMarksUntil(std::numeric_limits<int32_t>::max());
    SwitchLookOfEnd(paragraph.endFormat);
}

// Programs that know no lists show this number.
void C_RtfWriter::WriteListNumber(const S_Paragraph& paragraph, const S_CharacterFormat& look, C_ListCounter& lists)
{
    const S_ListLevel* level = nullptr;
    const std::u16string number = lists.Next(*paragraph.format, &level);
    if (number.empty())
        return;
    S_CharacterFormat own = look;
    own.object = nullptr;
    if (level && !level->face.empty())
        own.face = level->face;
    mOut << "{\\listtext";
    WriteLook(own);
    mOut.Text(number);
    mOut << "\\tab}";
}

// Writes a part of a paragraph that has one look.
void C_RtfWriter::WriteStretch(const S_Paragraph& paragraph, const CharacterFormatPtr& look, int32_t begin, int32_t end)
{
    const auto text =
        std::u16string_view(paragraph.text).substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin));
    const S_TextObject* const object = look->object.get();
    // Some programs take raised text for the number of a note until its group ends, so all but these numbers get one.
    const bool isNumber = object && object->sign.empty() &&
                          (object->kind == S_TextObject::Footnote || object->kind == S_TextObject::NoteNumber);
    const bool isRaised = look->style & kSuperscript && !isNumber;
    const bool hasGroup = isRaised || look->inserted || look->deleted; // the marks of changes also hold for a group
    const CharacterFormatPtr former = mStory.look;
    if (hasGroup)
        mOut << "{";
    SwitchLook(look, object ? std::u16string_view() : text);
    if (object)
        WriteObject(*object);
    else if (look->field && look->field->isNamed)
        mOut.Text(EndLinesWithTabs(paragraph, begin, text));
    else if (!IsDrawnByReader(*look, text))
        mOut.Text(text);
    if (hasGroup) {
        mOut << "}";
        mStory.look = former;
    }
}

// The marks of changes stand in a group with the paragraph's end, and a raised one would pass for the number of a note.
void C_RtfWriter::SwitchLookOfEnd(const CharacterFormatPtr& look)
{
    if (!(look->style & kSuperscript) && !look->inserted && !look->deleted) {
        SwitchLook(look);
        return;
    }
    S_CharacterFormat level = *look;
    level.style &= ~kSuperscript;
    level.inserted = level.deleted = nullptr;
    WriteLook(level);
    mStory.look = nullptr;
}

void C_RtfWriter::WriteParagraphEnd(const S_CharacterFormat& look)
{
    if (!look.inserted && !look.deleted) {
        mOut << "\\par\n";
        return;
    }
    mOut << "{";
    WriteLook(look);
    mOut << "\\par}\n";
}

void C_RtfWriter::WriteMark(const S_TextMark& mark)
{
    if (mark.kind == S_TextMark::Kept) {
        if (!mark.name.starts_with(u'<')) // marks with "<" belong to a page of the web
            mOut << AnsiFromWide(mark.name);
        return;
    }
    mOut << (mark.kind == S_TextMark::BookmarkStart ? "{\\*\\bkmkstart" : "{\\*\\bkmkend");
    mOut.Text(mark.name);
    mOut << "}";
}

// The server fills a field line by line. In a justified paragraph, other programs would stretch these lines, but
// not up to a tab.
std::u16string C_RtfWriter::EndLinesWithTabs(const S_Paragraph& paragraph, int32_t begin,
                                             std::u16string_view text) const
{
    std::u16string ended;
    for (const char16_t character : text) {
        if (character == kLineBreak && mStory.bodyPlace && paragraph.format->alignment == TextAlignment::Justified &&
            HasRoomForTab(paragraph, begin))
            ended += u'\t';
        ended += character;
        ++begin;
    }
    return ended;
}

// A tab without room would begin a further line.
bool C_RtfWriter::HasRoomForTab(const S_Paragraph& paragraph, int32_t lineBreak) const
{
    S_LayoutContext context;
    context.document = &mDocument;
    const int32_t width = mDocument.GetSection(*mStory.bodyPlace)->GetColumns().front().width;
    const auto place = static_cast<size_t>(lineBreak);
    const size_t begin = std::u16string_view(paragraph.text).substr(0, place).rfind(kLineBreak) + 1;
    const std::shared_ptr<S_Paragraph> line = paragraph.Copy(static_cast<int32_t>(begin), lineBreak);
    const size_t lines = LayOutParagraph(context, line, width, 0)->lines.size();
    const auto longer = std::make_shared<S_Paragraph>(*line);
    longer->AppendText(u"\t", paragraph.GetFormat(lineBreak));
    return LayOutParagraph(context, longer, width, 0)->lines.size() == lines;
}

// --- Fields ---------------------------------------------------------------------------------------------------------

// Returns how many of these fields, the outermost first, are open.
size_t C_RtfWriter::CountCommonFields(const std::vector<const S_TextField*>& wanted) const
{
    return static_cast<size_t>(std::ranges::mismatch(mStory.fields, wanted).in1 - mStory.fields.begin());
}

// What was stated inside of a field no longer holds behind it.
void C_RtfWriter::CloseFields(size_t rest)
{
    for (; mStory.fields.size() > rest; mStory.fields.pop_back()) {
        mOut << "}}";
        mStory.look = nullptr;
    }
    if (rest < mStory.fieldsAroundFormat)
        mStory.format = nullptr;
}

// Closes the fields in which the next text is not, and opens those in which it is.
void C_RtfWriter::SwitchFields(const S_CharacterFormat& next, const S_Paragraph& paragraph)
{
    const std::vector<const S_TextField*> wanted = FieldsAround(next);
    const size_t common = CountCommonFields(wanted);
    CloseFields(common);
    SwitchParagraph(paragraph);
    // A field without text looks like what is around it.
    if (common < wanted.size() && IsDrawnByReader(next, TextOfEmptyField(*next.field)))
        WriteLook(next);
    for (size_t index = common; index < wanted.size(); ++index) {
        OpenField(*wanted[index]);
        mStory.look = nullptr;
        mStory.fields.push_back(wanted[index]);
    }
}

void C_RtfWriter::OpenField(const S_TextField& field)
{
    if (!field.object.empty()) {
        mOut << field.object << "{\\result";
    } else if (!field.source.empty()) {
        mOut << field.source << "{\\fldrslt";
    } else {
        mOut << "{\\field" << (field.isLocked ? "\\fldlock" : "") << "{\\*\\fldinst";
        mOut.Text(field.isNamed ? u"MERGEFIELD \"" + field.instruction + u"\"" : field.instruction);
        mOut << "}{\\fldrslt";
    }
}

} // namespace client
