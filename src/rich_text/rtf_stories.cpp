// Puts what a file says into paragraphs, and these into stories: the body, headers, notes and boxes.
#include "rich_text/rtf_parsing.h"
#include "rich_text/tables.h"

#include <algorithm>

namespace client {

// --- Paragraphs, cells and sections ---------------------------------------------------------------------------------

S_Paragraph& C_RtfReader::Current()
{
    S_Story& story = mStories.back();
    if (!story.current)
        story.current = std::make_shared<S_Paragraph>();
    return *story.current;
}

void C_RtfReader::EndParagraph(ParagraphEnd end)
{
    Flush();
    if (Group().target != RtfTarget::Story)
        return;
    S_Paragraph& paragraph = Current();
    paragraph.end = end;
    paragraph.endFormat = ShareLook();
    const std::shared_ptr<S_ParagraphFormat> ofField = std::exchange(mParagraphOfField, nullptr);
    const S_ParagraphFormat& format = ofField ? *ofField : *Group().paragraph;
    std::u16string listText = std::exchange(mStories.back().listText, {});
    if (!listText.empty() && !mDocument.lists.contains(format.list)) {
        if (listText.back() == u'\t')
            listText.pop_back();
        S_ParagraphFormat numbered = format;
        numbered.listText = std::move(listText);
        paragraph.format = mParagraphFormats.Share(numbered);
    } else {
        paragraph.format = mParagraphFormats.Share(format);
    }
    paragraph.depth = std::max<int16_t>(Group().tableDepth, end == ParagraphEnd::Paragraph ? 0 : 1);
    S_Story& story = mStories.back();
    if (Group().frame && PutIntoFrame(story))
        return;
    if (!story.frames.empty())
        AttachFrames(story);
    story.current->FreeSpareRoom();
    story.paragraphs->push_back(std::move(story.current));
}

void C_RtfReader::EndCell(int32_t depth)
{
    const int16_t former = Group().tableDepth;
    Group().tableDepth = static_cast<int16_t>(std::max<int32_t>(former, depth));
    EndParagraph(ParagraphEnd::Cell);
    Group().tableDepth = former;
}

void C_RtfReader::EndRow()
{
    Flush();
    if (Group().target != RtfTarget::Story)
        return;
    if (mStories.back().current && !mStories.back().current->text.empty())
        EndCell(1); // the last cell, which no word has ended
    Current().row = mRowFormats.Share(*mRow);
    EndParagraph(ParagraphEnd::Row);
}

// True if a paragraph ended right before this word. Some programs end the last paragraph of a section in that way, too.
// Others mean a further, empty paragraph, but they describe it first.
bool C_RtfReader::EndsParagraphBefore(std::string_view word) const
{
    std::string_view before = mSource.substr(0, mSource.rfind(word, mPlace - 1));
    before.remove_suffix(before.size() - (before.find_last_not_of(" \r\n") + 1));
    return before.ends_with("\\par");
}

void C_RtfReader::EndSection()
{
    Flush();
    const bool hasEnded = EndsParagraphBefore("\\sect");
    // Some programs write it into text boxes, where it only ends a paragraph. But when they read it, they move the text
    // around the box, so the letter would look different there without it.
    if (!IsInBody()) {
        if (!Current().text.empty())
            EndParagraph(ParagraphEnd::Paragraph);
        if (Group().target == RtfTarget::Story)
            Current().marks.push_back({0, S_TextMark::Kept, u"\\sect"});
        return;
    }
    Section().endsOpen = !hasEnded;
    TextStory& story = *mStories[0].paragraphs;
    if (hasEnded && !story.empty() && story.back()->end == ParagraphEnd::Paragraph && !story.back()->section) {
        auto last = std::make_shared<S_Paragraph>(*story.back());
        last->section = mSection;
        story.back() = std::move(last);
    } else {
        Current().section = mSection;
        EndParagraph(ParagraphEnd::Paragraph);
    }
    mSectionBegin = mStories[0].paragraphs->size();
    std::ranges::copy(mSection->headers, mFormerHeaders);
    for (size_t kind = 0; kind < kHeaderKinds; ++kind) {
        if (auto next = std::exchange(mNextHeaders[kind], nullptr))
            Section().headers[kind] = std::move(next);
    }
}

void C_RtfReader::PutObject(S_TextObject object)
{
    Flush();
    if (Group().target != RtfTarget::Story)
        return;
    S_CharacterFormat format = FormatOf(Look(), Group().field);
    format.object = std::make_shared<const S_TextObject>(std::move(object));
    Current().AppendText(std::u16string_view(&kObjectCharacter, 1),
                         std::make_shared<const S_CharacterFormat>(std::move(format)));
}

// --- Stories --------------------------------------------------------------------------------------------------------

void C_RtfReader::BeginStory(std::shared_ptr<TextStory> story)
{
    Flush();
    mStories.push_back({.paragraphs = std::move(story)});
    Group().target = RtfTarget::Story;
    Group().atEnd = RtfGroupEnd::Story;
    Group().field = nullptr;
    ResetParagraph();
}

void C_RtfReader::BeginHeader(HeaderKind kind)
{
    if (!MayBeginStoryIn(RtfTarget::Story))
        return;
    auto story = std::make_shared<TextStory>();
    // Some programs write the headers of a section at the end of the section before.
    const bool isOfNext = mStories.size() == 1 && mStories[0].paragraphs->size() > mSectionBegin &&
                          mSection->headers[kind] && mSection->headers[kind] != mFormerHeaders[kind];
    (isOfNext ? mNextHeaders : Section().headers)[kind] = story;
    BeginStory(std::move(story));
    ResetLook(); // notes and boxes look like the text around them, but headers belong to no text
}

void C_RtfReader::BeginFootnote()
{
    if (!MayBeginStoryIn(RtfTarget::Story))
        return;
    std::u16string sign = std::exchange(mHasNoteNumber, false) ? std::u16string() : TakeNoteSign();
    BeginStory(std::make_shared<TextStory>());
    Look().style &= ~kSuperscript; // the note often stands in the group of its raised number
    S_TextObject& note = mStories.back().object.emplace();
    note.kind = S_TextObject::Footnote;
    note.sign = std::move(sign);
}

// Takes the small letters in front of a note without a number, since the note now shows them itself.
std::u16string C_RtfReader::TakeNoteSign()
{
    constexpr int32_t kLongest = 10;
    S_Paragraph& paragraph = Current();
    const auto end = static_cast<int32_t>(paragraph.text.size());
    int32_t begin = end;
    while (begin > 0 && paragraph.GetFormat(begin - 1)->style & kSuperscript && !paragraph.GetFormat(begin - 1)->object)
        --begin;
    if (begin == end || end - begin > kLongest)
        return {};
    std::u16string sign = paragraph.text.substr(static_cast<size_t>(begin));
    paragraph = *paragraph.Copy(0, begin);
    return sign;
}

void C_RtfReader::PutNoteNumber()
{
    if (!mStories.back().object || mStories.back().object->kind != S_TextObject::Footnote) {
        mHasNoteNumber = true;
        return;
    }
    S_TextObject number;
    number.kind = S_TextObject::NoteNumber;
    PutObject(std::move(number));
    mStories.back().hasNumberInFront = mSource.substr(mPlace).starts_with("\\pard");
}

// Makes the number in front of a note look like its text.
void C_RtfReader::TakeLookOfText(ParagraphPtr& note)
{
    if (note->text.size() < 2)
        return;
    S_CharacterFormat look = *note->GetFormat(1);
    look.object = note->GetFormat(0)->object;
    auto whole = std::make_shared<S_Paragraph>();
    whole->AppendText(note->text.substr(0, 1), std::make_shared<const S_CharacterFormat>(std::move(look)));
    whole->Append(*note->Copy(1, static_cast<int32_t>(note->text.size())));
    note = std::move(whole);
}

void C_RtfReader::NoteStandsAtEnd()
{
    if (mStories.back().object)
        mStories.back().object->isEndnote = true;
}

void C_RtfReader::BeginShapeText()
{
    if (!MayBeginStoryIn(RtfTarget::Shape))
        return;
    BeginStory(std::make_shared<TextStory>());
    mStories.back().object.emplace().kind = S_TextObject::Shape;
}

// Paragraphs of notes and boxes in a cell also say that they are in a table. They are in one only where cells of their
// own end.
static void LeaveTableAround(TextStory& story)
{
    if (!std::ranges::all_of(story, [](const ParagraphPtr& each) { return each->end == ParagraphEnd::Paragraph; }))
        return;
    for (ParagraphPtr& paragraph : story) {
        if (paragraph->depth == 0)
            continue;
        auto outside = std::make_shared<S_Paragraph>(*paragraph);
        outside->depth = 0;
        paragraph = std::move(outside);
    }
}

void C_RtfReader::FinishStory()
{
    S_Story& ending = mStories.back();
    const bool isEmpty = !ending.current || (ending.current->text.empty() && ending.current->marks.empty());
    if (!isEmpty || ending.paragraphs->empty() || !ending.frames.empty()) {
        Group().frame = nullptr; // frames need a paragraph beside which they stand
        const RtfTarget target = std::exchange(Group().target, RtfTarget::Story);
        EndParagraph(ParagraphEnd::Paragraph);
        Group().target = target;
    }
    const S_Story story = std::move(mStories.back());
    if (mStories.size() > 1)
        LeaveTableAround(*story.paragraphs);
    if (story.hasNumberInFront)
        TakeLookOfText(story.paragraphs->front());
    RepairTables(*story.paragraphs);
    if (mStories.size() == 1) {
        mDocument.Replace(0, mDocument.GetParagraphs().size(), std::move(*story.paragraphs));
        return;
    }
    mStories.pop_back();
    if (!story.object)
        return;
    S_TextObject object = *story.object;
    object.story = std::move(*story.paragraphs);
    if (object.kind == S_TextObject::Shape) { // the shape is put into the text when all of it is known
        Shape().object.shape = S_TextObject::TextBox;
        Shape().object.story = std::move(object.story);
        Shape().hasContent = Shape().isDrawable = true;
        return;
    }
    // The note's own group takes the look of the text around it for a moment, since the note's number stands there.
    const S_RtfGroup former = Group();
    Group() = mGroups[mGroups.size() - 2];
    Group().target = RtfTarget::Story;
    Look().style |= kSuperscript; // the word for that may have stood in a group of its own
    PutObject(std::move(object));
    Group() = former;
}

} // namespace client
