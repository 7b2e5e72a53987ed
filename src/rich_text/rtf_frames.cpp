// Paragraphs in frames, such as addresses and large initials, become text boxes beside the text that follows.
#include "rich_text/column_edges.h"
#include "rich_text/rtf_parsing.h"

#include <algorithm>
#include <cstdlib>

namespace client {

namespace {

// Moves drawings with a place on the page, such as marks for folding, out of a paragraph.
void MoveDrawings(ParagraphPtr& paragraph, S_Paragraph& to)
{
    const auto length = static_cast<int32_t>(paragraph->text.size());
    for (int32_t place = length - 1; place >= 0; --place) {
        const CharacterFormatPtr look = paragraph->GetFormat(place);
        if (!look->object || !look->object->place || look->object->place->fromY == S_ObjectPlace::Text)
            continue;
        to.AppendText(std::u16string_view(&kObjectCharacter, 1), look);
        const std::shared_ptr<S_Paragraph> rest = paragraph->Copy(0, place);
        rest->Append(*paragraph->Copy(place + 1, static_cast<int32_t>(paragraph->text.size())));
        paragraph = rest;
    }
}

} // namespace

S_TextObject& C_RtfReader::Frame()
{
    std::shared_ptr<S_TextObject>& frame = Group().frame;
    if (!frame) {
        frame = std::make_shared<S_TextObject>();
        frame->kind = S_TextObject::Shape;
        frame->lineStyle = S_TextObject::NoLine;
        frame->place.emplace();
    } else if (frame.use_count() > 1) {
        frame = std::make_shared<S_TextObject>(*frame);
    }
    return *frame;
}

// Paragraphs in tables, and those that end a section, stay where they are.
bool C_RtfReader::PutIntoFrame(S_Story& story)
{
    if (story.current->depth > 0 || story.current->section)
        return false;
    if (story.frames.empty() || !(*story.frames.back().look == *Group().frame))
        story.frames.push_back({Group().frame, {}});
    story.frames.back().text.push_back(std::move(story.current));
    return true;
}

// Frames are paragraphs beside the text. They become text boxes, which stand at the paragraph behind them.
void C_RtfReader::AttachFrames(S_Story& story)
{
    auto anchor = std::make_shared<S_Paragraph>();
    S_LayoutContext context;
    context.document = &mDocument;
    for (S_Story::S_Frame& frame : std::exchange(story.frames, {})) {
        S_TextObject box = *frame.look;
        for (ParagraphPtr& paragraph : frame.text)
            MoveDrawings(paragraph, *anchor);
        if (box.width <= 0) {
            for (const ParagraphPtr& paragraph : frame.text)
                box.width = std::max(box.width, MeasureParagraph(context, paragraph, 0).most);
            box.width = std::clamp(box.width + 20, 100, mPageOfDocument.pageWidth);
        }
        if (box.height >= 0) // the file's height is the least one; below 0 it is exact
            box.height = std::max(box.height, S_StoryLayout(mDocument, frame.text, box.width).flow.GetHeight());
        box.height = std::abs(box.height);
        // Boxes keep some distance around their text, which frames do not.
        box.width += 2 * kBesideBoxText;
        box.height += kBesideBoxText;
        if (box.place->side == S_ObjectPlace::AtX)
            box.place->x -= kBesideBoxText;
        box.place->y -= kBesideBoxText / 2;
        box.story = std::move(frame.text);
        S_CharacterFormat format = *story.current->endFormat;
        format.object = std::make_shared<const S_TextObject>(std::move(box));
        anchor->AppendText(std::u16string_view(&kObjectCharacter, 1),
                           std::make_shared<const S_CharacterFormat>(std::move(format)));
    }
    if (story.current->depth > 0) { // a table follows, and the frame must not depend on its first cell
        anchor->endFormat = story.current->endFormat;
        anchor->format = std::make_shared<const S_ParagraphFormat>();
        story.paragraphs->push_back(std::move(anchor));
        return;
    }
    anchor->Append(*story.current);
    story.current = std::move(anchor);
}

} // namespace client
