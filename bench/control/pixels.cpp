// How long the user waits in front of an X server: the time from a command of the server or an action of the user until
// all pixels are on the display.
#include "bench/control/desk.h"
#include "bench/control/many_rows.h"
#include "sample/elements/group_box.h"
#include "sample/elements/panel.h"

#include "gui/scroll_view.h"

#include <chrono>
#include <filesystem>
#include <thread>

#include <X11/Xlib.h>
#include <X11/Xutil.h>

using namespace client;
using sample::Anchor;
using sample::Commands;
using sample::Element;
using sample::Form;
using sample::Server;
using sample::Update;

namespace {

// Measures what the user sees, from a command or an action until the X server has finished
// drawing. The helpers build a desk, show a form where the action needs one, and pass the action
// to Desk::Measure, which sets the time of each iteration; hence the manual time of the
// benchmarks. The benchmarks themselves mainly choose the form and its size. The start of the
// program is measured differently: it runs as a process of its own, and the screen is read until a
// certain colour appears.
void MeasureFirstSight(benchmark::State& state, const Form& form)
{
    const C_Buffer record = form.Write();
    Desk desk;
    bool stands = false;
    desk.Measure(
        state,
        [&] {
            // The first iteration has nothing to hide. Each later one removes the form of the
            // iteration before, outside the measured time.
            if (std::exchange(stands, true))
                desk.Screen().Hide();
        },
        [&] { desk.Screen().Show(record); });
}

void form_1000_shown(benchmark::State& state)
{
    MeasureFirstSight(state, ManyElements(1000, 25));
}
BENCHMARK(form_1000_shown)->Unit(benchmark::kMillisecond)->UseManualTime();

void form_10000(benchmark::State& state)
{
    MeasureFirstSight(state, ManyElements(10'000, 100));
}
BENCHMARK(form_10000)->Unit(benchmark::kMillisecond)->UseManualTime();

// Four panels with 999 elements each, and a frame around them.
void group_boxes_4000(benchmark::State& state)
{
    Form form(kManyForm, "Boxes");
    form.Size(kManySize.cx, kManySize.cy);
    for (int box = 0; box < 4; ++box) {
        const int panel = 50 + box;
        form.Add(sample::Panel(panel).At(box * 475, 0, 470, 1000).Framed());
        form.Add(sample::GroupBox(60 + box, "Box").In(panel).Framed());
        // The ids of the four boxes start 1000 apart and do not meet, as each box uses only 999.
        // The 50 rows of 20 elements end at x = 463 and y = 968, inside the panel of 470 by 1000.
        for (int i = 0; i < 999; ++i)
            form.Add(OneOfMany(box * 1000 + i).At(5 + i % 20 * 23, 20 + i / 20 * 19, 21, 17).In(panel));
    }
    MeasureFirstSight(state, form);
}
BENCHMARK(group_boxes_4000)->Unit(benchmark::kMillisecond)->UseManualTime();

void texts_1000(benchmark::State& state)
{
    constexpr int kCount = 1000;
    // Both updates are written in advance, so that only applying them is measured. They take
    // turns, so every iteration changes all 1,000 captions.
    C_Buffer changes[2];
    for (int i = 0; i < 2; ++i) {
        Update update(kManyForm);
        for (int element = 0; element < kCount; ++element)
            update.Caption(kFirstOfMany + element, (i ? "One " : "Other ") + std::to_string(element));
        changes[i] = update.Write();
    }
    Form form(kManyForm, "Labels");
    form.Size(kManySize.cx, kManySize.cy);
    for (int i = 0; i < kCount; ++i)
        form.Add(sample::Label(kFirstOfMany + i, "Label").At(i % 25 * 75, i / 25 * 24, 73, 22));
    Desk desk;
    desk.Screen().Show(form.Write());
    size_t step = 0;
    desk.Measure(state, [&] { desk.Screen().Change(changes[++step % 2]); });
}
BENCHMARK(texts_1000)->Unit(benchmark::kMillisecond)->UseManualTime();

// One label is added, hidden, shown and removed. The result is the time of one of these steps.
void MeasureOneElement(benchmark::State& state, const Form& form)
{
    // Lies below the id of the form, 100, and those of its elements, which start at 110.
    constexpr int kNew = 99;
    // The order matters: the label must exist before its attributes change, and the removal at the
    // end lets the next round add it again. At 1800, 950 it overlaps other elements, in an
    // otherwise full form.
    const C_Buffer steps[] = {
        Update(kManyForm).Add(sample::Label(kNew, "New").At(kManySize.cx - 100, kManySize.cy - 50, 60, 18)).Write(),
        Update(kManyForm).Attributes(kNew, Element::kEnabled).Write(),
        Update(kManyForm).Attributes(kNew, Element::kEnabled | Element::kVisible).Write(),
        Update(kManyForm).Remove(kNew).Write(),
    };
    Desk desk;
    desk.Screen().Show(form.Write());
    size_t step = 0;
    // Counts up after the use, so that the first iteration adds the label.
    desk.Measure(state, [&] { desk.Screen().Change(steps[step++ % 4]); });
}

void element_added(benchmark::State& state)
{
    MeasureOneElement(state, ManyElements(1000, 25));
}
BENCHMARK(element_added)->Unit(benchmark::kMillisecond)->UseManualTime();

void element_added_10000(benchmark::State& state)
{
    MeasureOneElement(state, ManyElements(10'000, 100));
}
BENCHMARK(element_added_10000)->Unit(benchmark::kMillisecond)->UseManualTime();

// The user drags a corner of the form.
void MeasureResize(benchmark::State& state, const Form& form)
{
    Desk desk;
    desk.Screen().Show(form.Write());
    CWnd& window = *desk.Screen().Form().GetFormWindow();
    const CRect place = window.WindowRect();
    int step = 0;
    desk.Measure(state, [&] {
        // Alternates between 60 and 0. The size is derived from the original place each time, so
        // the form does not keep growing.
        const int more = ++step % 2 * 60;
        window.SetWindowPos(0, 0, 0, place.Width() + more, place.Height() + more, SWP_NOMOVE | SWP_NOZORDER);
    });
}

// All elements grow with the form.
void MeasureResize(benchmark::State& state, int count, int columns)
{
    Form form(kManyForm, "Resized");
    // Leaves 100 pixels free on each axis, so that the form still fits the screen when it is 60
    // pixels larger.
    form.Size(kManySize.cx - 100, kManySize.cy - 100);
    const int width = (kManySize.cx - 100) / columns;
    // The division rounds down, which keeps all rows inside the form: 1000 elements in 25 columns
    // get 900 * 25 / 1000 = 22 pixels each, and 40 rows take 880 of the 900.
    const int height = (kManySize.cy - 100) * columns / count;
    constexpr Anchor kGrows = Anchor::Proportional;
    for (int i = 0; i < count; ++i)
        form.Add(OneOfMany(i)
                     .At(i % columns * width, i / columns * height, width - 2, height - 2)
                     .Anchored({kGrows, kGrows, kGrows, kGrows}));
    MeasureResize(state, form);
}

void resize_1000(benchmark::State& state)
{
    MeasureResize(state, 1000, 25);
}
BENCHMARK(resize_1000)->Unit(benchmark::kMillisecond)->UseManualTime();

void resize_4000(benchmark::State& state)
{
    MeasureResize(state, 4000, 50);
}
BENCHMARK(resize_4000)->Unit(benchmark::kMillisecond)->UseManualTime();

// The form contains a table of 100,000 rows.
void resize_table_100000(benchmark::State& state)
{
    constexpr Anchor kAlong = Anchor::MovesAlong;
    sample::Form form(kManyForm, "Resized");
    form.Size(1000, 700).Add(
        sample::Table(kTable, 100'000).At(0, 0, 1000, 700).Anchored({Anchor::Stays, Anchor::Stays, kAlong, kAlong}));
    AddManyColumns(form, 100'000);
    MeasureResize(state, form);
}
BENCHMARK(resize_table_100000)->Unit(benchmark::kMillisecond)->UseManualTime();

// Scrolls a panel with 1,000 elements by 60 pixels.
void scroll(benchmark::State& state)
{
    constexpr int kPanel = 50;
    Form form(kManyForm, "Scrolled");
    form.Size(kManySize.cx, kManySize.cy);
    form.Add(sample::Panel(kPanel, sample::Panel::Bars::Own).At(0, 0, kManySize.cx, kManySize.cy - 10));
    // The last of the 40 rows ends at 39 * 30 + 22 = 1192, below the panel's 990 pixels. This
    // leaves enough to scroll by 60.
    for (int i = 0; i < 1000; ++i)
        form.Add(OneOfMany(i).At(i % 25 * 75, i / 25 * 30, 73, 22).In(kPanel));
    Desk desk;
    desk.Screen().Show(form.Write());
    auto& panel = dynamic_cast<C_Gui_ScrollView&>(*desk.Screen().Controller().FindElement(kPanel)->GetWindow());
    int step = 0;
    // Odd steps scroll down and even ones back, so the position stays within the range however
    // many iterations run.
    desk.Measure(state, [&] { panel.OnScrollBy(0, ++step % 2 ? 60 : -60); });
    // Only after an odd number of steps must the position differ from 0. After an even number it
    // is back at the top and proves nothing.
    if (panel.GetScrollPosition().y == 0 && step % 2)
        state.SkipWithError("nothing was scrolled");
}
BENCHMARK(scroll)->Unit(benchmark::kMillisecond)->UseManualTime();

// --- From the start of the program ----------------------------------------------------------------------------------

constexpr int32_t kSignal = 0x31A5F7; // a colour that appears nowhere else

// Reads one column of the screen until the colour appears in it.
void WaitForSignal(::Display* display)
{
    // One column is enough, because the coloured label is 800 pixels wide and 500 high, and it is
    // much quicker to fetch than the whole screen.
    constexpr int kColumn = 300;
    const ::Window root = DefaultRootWindow(display);
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    // Gives up after 10 s and returns in the same way, so a client that never shows the colour
    // yields a time of about 10 s.
    for (bool isSeen = false; !isSeen && std::chrono::steady_clock::now() < end;) {
        XImage* const column = XGetImage(display, root, kColumn, 0, 1, 1000, AllPlanes, ZPixmap);
        // The constant is kSignal with its bytes reversed: the form's colour has red in the lowest
        // byte, the pixel has it in the highest of the three. The mask drops the bits above them.
        for (int y = 0; y < column->height && !isSeen; ++y)
            isSeen = (XGetPixel(column, 0, y) & 0xFFFFFF) == 0xF7A531;
        XDestroyImage(column);
        // Leaves the processor to the client between two looks. The pause also limits how exact
        // the result can be.
        std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
}

void start_to_form(benchmark::State& state)
{
    const platform::VirtualServer server("1920x1080x24");
    ::Display* const display = XOpenDisplay(server.Name().c_str());
    // The link leads to the running benchmark, so the program is looked for in the same directory,
    // whatever the current directory is.
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "deskfront";
    if (!display || !std::filesystem::exists(program)) {
        state.SkipWithError("no X server, or no program deskfront beside this one");
        return;
    }
    Form form(kManyForm, "First");
    form.Size(800, 500);
    form.Add(sample::Label(kFirstOfMany, "First").At(0, 0, 800, 500).Colours(0, kSignal));
    for (auto _ : state) {
        // Every iteration has a new server and a new process. Both the server and its start text
        // are ready before the clock starts.
        const Server answers(Commands().Show(form));
        const std::string start = answers.GetStartText();
        const auto begun = std::chrono::steady_clock::now();
        const pid_t client = fork();
        if (client == 0) {
            setenv("DISPLAY", server.Name().c_str(), 1);
            // The shell splits the start text into arguments. Its exec replaces the shell with the
            // program, so that the process id from fork belongs to the program and the signal
            // below reaches it.
            execl("/bin/sh", "sh", "-c", ("exec '" + program + "' " + start).c_str(), nullptr);
            // Is reached only if the shell could not be started. Unlike exit, it runs none of the
            // exit handlers that the child has inherited from the benchmark.
            _exit(127);
        }
        WaitForSignal(display);
        state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - begun).count());
        kill(client, SIGTERM);
        // Collects the ended process before the next one starts. If the old client still ran, its
        // window could show the colour and end the next measurement at once.
        waitpid(client, nullptr, 0);
    }
    // Closes the connection while the X server still runs; the server ends with this function.
    XCloseDisplay(display);
}
BENCHMARK(start_to_form)->Unit(benchmark::kMillisecond)->UseManualTime();

} // namespace
