// How long the user waits when writing in a script of 100,000 lines.
#include "bench/control/many_elements.h"

#include "editors/syntax_editor.h"
#include "sample/elements/long_text.h"

#include <benchmark/benchmark.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::LongText;
using sample::Server;

namespace {

// Measures how long a long script takes to open and a key press takes to show, in the syntax
// editor and in a plain text field. Script joins a server, whose first form contains the editor,
// with the client that shows it. The texts are built before the timed loops. Each iteration then
// makes one change and has it painted at once, so that the time includes the drawing.
constexpr int kLines = 100000;
constexpr int kEditor = 200;

std::string LongScript()
{
    std::string text;
    // Four lines make one block: an IF, two assignments and an ENDIF. The 100,000 lines hold
    // 25,000 closed blocks.
    for (int i = 0; i < kLines; ++i)
        text += i % 4 == 0   ? "IF total > " + std::to_string(i) + " THEN # more\n"
                : i % 4 == 3 ? "ENDIF;\n"
                             : "  total := total + 1;\n";
    return text;
}

class Script
{
public:
    C_Feme_SyntaxEditor& Editor()
    {
        return dynamic_cast<C_Feme_SyntaxEditor&>(*screen.Controller().FindElement(kEditor));
    }

    Server server{Commands().Show(
        Form(kManyForm, "Script").Size(800, 600).Add(LongText(kEditor, "", "IF THEN ELSE ENDIF").At(0, 0, 800, 600)))};
    // Is built from the server and so must be declared after it. It is also destroyed first, while
    // the server still exists.
    ManyScreen screen{server};
};

void editor_open(benchmark::State& state)
{
    Script script;
    const C_MultiString texts[] = {C_StringA(LongScript()), C_StringA(LongScript() + "\n")};
    size_t turn = 0;
    for (auto _ : state) {
        // The two texts differ by a final line end and take turns, so no iteration sets the text
        // that is already there.
        script.Editor().C_SyntaxEditor::SetText(texts[++turn % 2]);
        script.Editor().UpdateWindow();
    }
}
BENCHMARK(editor_open)->Unit(benchmark::kMillisecond);

void editor_key(benchmark::State& state)
{
    Script script;
    script.Editor().C_SyntaxEditor::SetText(C_StringA(LongScript()));
    script.Editor().UpdateWindow();
    for (auto _ : state) {
        script.Editor().SendMessage(WM_CHAR, 'x');
        script.Editor().UpdateWindow();
    }
}
BENCHMARK(editor_key)->Unit(benchmark::kMillisecond);

// A key press in a plain text of 5 MB without any line end.
void long_line_key(benchmark::State& state)
{
    Server server{Commands()};
    ManyScreen screen(server);
    std::string text;
    while (text.size() < 5'000'000)
        text += "One word after the other, " + std::to_string(text.size()) + " of them. ";
    screen.Show(Form(kManyForm, "Text").Size(800, 600).Add(LongText(kEditor, text).At(0, 0, 800, 600)).Write());
    CWnd& editor = *screen.Controller().FindElement(kEditor)->GetWindow();
    editor.SetFocus();
    // Handles the messages of the new form now, so that they do not count for the first key press.
    HandleMessages();
    for (auto _ : state) {
        editor.SendMessage(WM_CHAR, 'x');
        HandleMessages();
    }
}
BENCHMARK(long_line_key)->Unit(benchmark::kMillisecond);

} // namespace
