/*
 * Puts graphics of the server into a finished document before it is shown. `PrepareResultView`
 * fills the main text first and then the headers of each section, which it edits in an engine made
 * for the purpose. `FillGraphics` replaces the names in protected text and then calls `FillBoxes`,
 * which calls it again for the text of each box that has some, so that a box within a box is
 * reached too. Both return whether they replaced something, and copied stories are written back
 * only in that case.
 */
#include "editors/rich_text_result.h"

#include "base/process/client_settings.h"
#include "base/text/number_texts.h"
#include "platform/system/code_pages.h"

#include <algorithm>

namespace client {

bool C_Feme_RTFErgebnis::SendContent(bool force, C_Client__Element* cause)
{
    C_Buffer* buffer = force ? GetController()->GetConnection().GetComBuffer() : nullptr;
    return buffer && SendOutTrigger(buffer, cause, true, true);
}

// Puts in graphics in the text, and in the headers and footers of each section.
void C_Feme_RTFErgebnis::PrepareResultView()
{
    C_RichTextEngine& engine = mEdit.GetEngine();
    FillGraphics(engine);
    const C_TextDocument& document = engine.GetDocument();
    const size_t count = document.GetParagraphs().size();
    for (size_t paragraph = 0; paragraph < count; ++paragraph) {
        // A section is handled at the paragraph that carries it, and the last one at the end of
        // the text, where no paragraph need carry it. With 5 paragraphs and a section at index 1,
        // the loop works at 1 and 4.
        if (paragraph + 1 < count && !document.GetParagraph(paragraph).section)
            continue;
        engine.SetCaret(document.GetStart(paragraph));
        S_SectionFormat section = engine.GetSection();
        bool isAny = false;
        for (std::shared_ptr<const TextStory>& header : section.headers) {
            if (!header || header->empty())
                continue;
            // The stored story is const and may be shared, so a copy is changed and a new story
            // takes its place.
            C_RichTextEngine story;
            story.GetEditor().Replace(0, story.GetDocument().GetParagraphs().size(), *header);
            if (!FillGraphics(story))
                continue;
            header = std::make_shared<const TextStory>(story.GetDocument().GetParagraphs());
            isAny = true;
        }
        if (isAny)
            engine.SetSection(section);
    }
    engine.SetCaret(0);
}

namespace {

// A picture in a text box gets the size of the box, or the largest that fits in.
void FitIntoBox(S_TextObject& picture, const S_TextObject& box)
{
    constexpr int32_t kAround = 200; // the text of a box keeps this distance from its sides
    const int32_t width = std::max(box.width - kAround, 1);
    const int32_t height = std::max(box.height - kAround / 2, 1);
    if (g_ClientSettings.rtfProportionalTextBoxGraphics == 0) {
        picture.width = width;
        picture.height = height;
        return;
    }
    // The side that sticks out most rules, so the proportions stay. A box of 2200 by 1100 has room
    // for 2000 by 1000; a picture of 4000 by 1000 has the ratio 2 and becomes 2000 by 500.
    const double ratio =
        std::max(static_cast<double>(picture.width) / width, static_cast<double>(picture.height) / height);
    const bool isDrawing = picture.pictureKind == S_TextObject::EnhancedMetafile;
    if (ratio > 1 || isDrawing) {
        picture.width = std::max(static_cast<int32_t>(picture.width / ratio), 1);
        picture.height = std::max(static_cast<int32_t>(picture.height / ratio), 1);
    }
}

} // namespace

// A graphic in the text of a box fills the box.
bool C_Feme_RTFErgebnis::FillBoxes(C_RichTextEngine& engine)
{
    bool isAny = false;
    for (TextPlace place = 0; place < engine.GetLastPlace(); ++place) {
        const S_TextObject* object = engine.GetObject(place);
        if (!object || object->kind != S_TextObject::Shape || object->story.empty())
            continue;
        C_RichTextEngine story;
        story.GetEditor().Replace(0, story.GetDocument().GetParagraphs().size(), object->story);
        if (!FillGraphics(story, object))
            continue;
        S_TextObject filled = *object;
        filled.story = story.GetDocument().GetParagraphs();
        if (g_ClientSettings.rtfTextBoxGraphicsBorder == 0)
            filled.lineStyle = S_TextObject::NoLine;
        engine.ReplaceObject(place, filled);
        isAny = true;
    }
    return isAny;
}

// Replaces a name such as "{Grafik#12}" by graphic 12.
bool C_Feme_RTFErgebnis::FillGraphics(C_RichTextEngine& engine, const S_TextObject* box)
{
    constexpr std::u16string_view kMark = u"Grafik#";
    bool isAny = false;
    TextPlace place = 0;
    while (const auto run = engine.FindStyledRun(kProtectedText, place)) {
        place = run->end;
        const std::u16string text = engine.GetText(*run);
        const size_t open = text.find(u'{');
        const size_t close = text.find(u'}', open);
        if (open == std::u16string::npos || close == std::u16string::npos)
            continue;
        const std::u16string name = text.substr(open + 1, close - open - 1);
        // With "{Grafik#12}" in a run that begins at 40, `open` is 0 and `close` is 10. The search
        // goes on at 51, so that further names in the same run are found.
        place = run->begin + static_cast<TextPlace>(close) + 1;
        if (name.size() <= kMark.size() || name.find(kMark) == std::u16string::npos)
            continue;
        const std::string digits = AnsiFromWide(name.substr(kMark.size()));
        if (!IsIntegerTextA(digits.c_str())) // blanks around the number are allowed
            continue;
        int32_t id = 0;
        ParseIntA(digits.c_str(), id);
        const TextPlace begin = run->begin + static_cast<TextPlace>(open);
        // The name goes even if there is no such graphic. The search then continues where the name
        // stood, or behind the inserted picture.
        engine.Erase({begin, place});
        isAny = true;
        place = begin;
        if (const std::string file = GetGraphicFile(id); !file.empty()) {
            engine.InsertPicture(file);
            place = engine.GetCaret();
            if (const S_TextObject* picture = box ? engine.GetObject(place - 1) : nullptr) {
                S_TextObject fitting = *picture;
                FitIntoBox(fitting, *box);
                engine.ReplaceObject(place - 1, fitting);
            }
        }
    }
    // `FillBoxes` stands first because `||` would skip it once a name was replaced in the text.
    return FillBoxes(engine) || isAny;
}

} // namespace client
