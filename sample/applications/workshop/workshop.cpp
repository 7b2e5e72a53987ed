/*
 * Shows an editor for a script beside one for notes, and counts the lines of the script. Start
 * builds the form, in which only the script is set to report its text, and does so when the user
 * leaves it. Answer turns that text into the caption below. Nothing is kept between events, as
 * each count is made from the text that the event brings.
 */
#include "sample/applications/workshop/workshop.h"

#include "sample/elements/label.h"
#include "sample/elements/long_text.h"

#include "sample/form.h"
#include "sample/update.h"

#include <algorithm>

namespace sample {

namespace {

enum : int32_t { kForm = 100, kScript = 201, kNotes = 202, kCount = 203 };

// Words are separated by one space. Only the script's editor gets them; the notes are created
// without any.
constexpr char kWords[] = "IF THEN ELSE ENDIF FOR TO DO ENDFOR WHILE ENDWHILE REPEAT UNTIL RETURN PRINT";
constexpr char kFirstScript[] = "# What is in stock?\n"
                                "total := 0;\n"
                                "FOR shelf := 1 TO 12 DO\n"
                                "  IF pieces.shelf > 0 THEN\n"
                                "    total := total + pieces.shelf;\n"
                                "  ELSE\n"
                                "    PRINT \"Shelf is empty: \" & shelf;\n"
                                "  ENDIF\n"
                                "ENDFOR\n"
                                "RETURN total;\n";
constexpr char kFirstNotes[] = "Right click: undo, clipboard, spelling.\n"
                               "Ctrl+F searches, Ctrl+H replaces, F7 checks the spelling.\n"
                               "\n"
                               "In scripts F9 sets a mark that stops, Ctrl+F2 a bookmark; F2 goes to the next one.\n";

} // namespace

Commands Workshop::Start() const
{
    // The right edge of the script and the left edge of the notes are both proportional, so the
    // two editors share a change in the width of the form and the gap between them stays.
    return Commands()
        .Language(kEnglish)
        .Fonts({"Open Sans 9"})
        .Show(
            Form(kForm, "Workshop")
                .Size(700, 420)
                .Add(LongText(kScript, kFirstScript, kWords)
                         .At(10, 10, 420, 370)
                         .Anchored({.right = Anchor::Proportional, .bottom = Anchor::MovesAlong})
                         .With(LongText::kScrollsAcross | LongText::kScrollsDown)
                         .Reports(LongText::kLeaving))
                .Add(LongText(kNotes, kFirstNotes)
                         .At(440, 10, 250, 370)
                         .Anchored(
                             {.left = Anchor::Proportional, .right = Anchor::MovesAlong, .bottom = Anchor::MovesAlong})
                         .With(LongText::kScrollsDown))
                .Add(Label(kCount, "Leave the script, and its lines are counted.").At(10, 392, 400, 18).MovesDown()));
}

void Workshop::Answer(const S_Event& event, Commands& commands)
{
    if (event.IsValueOf(kScript)) {
        const std::string text = event.GetText();
        // A last line without a line break counts as well. Two lines with a break only between
        // them have one break and get 1 added; with a break after the second there are two breaks
        // and nothing is added. An empty text has 0 lines.
        const auto lines = std::ranges::count(text, '\n') + (text.empty() || text.ends_with('\n') ? 0 : 1);
        commands.Change(Update(kForm).Caption(kCount, "The script has " + std::to_string(lines) +
                                                          (lines == 1 ? " line." : " lines.")));
    }
    if (event.IsCloseRequest())
        commands.CloseClient();
}

} // namespace sample
