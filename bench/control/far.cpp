// How many kilobytes an action of the user sends to an X server that shares no memory with the client, as with thin
// clients and `ssh -X`. The numbers do not depend on the machine.
#include "bench/control/desk.h"
#include "bench/control/many_rows.h"
#include "sample/elements/rich_text.h"

#include "table/grid.h"

#include <atomic>
#include <sys/syscall.h>
#include <sys/uio.h>
#include <unistd.h>

using namespace client;

namespace {

std::atomic<int64_t> sentToServer;

} // namespace

// Replaces the function of the C library. Only the connection to the X server uses it.
extern "C" ssize_t writev(int file, const iovec* parts, int count)
{
    const ssize_t written = syscall(SYS_writev, file, parts, count);
    sentToServer += std::max<ssize_t>(written, 0);
    return written;
}

namespace {

// A client that does not use shared memory with the X server.
class FarDesk
{
public:
    ~FarDesk() { unsetenv("PLATFORM_X11_NO_SHM"); }
    ManyScreen& Screen() { return mDesk.Screen(); }

    template <class Action> void Measure(benchmark::State& state, Action action)
    {
        HandleMessages(); // paints what is still invalid
        FinishX11Drawing();
        const int64_t before = sentToServer;
        mDesk.Measure(state, action);
        state.counters["value"] =
            static_cast<double>(sentToServer - before) / 1024 / static_cast<double>(state.iterations());
        state.SetLabel("KB");
    }

private:
    const int mIsFar = setenv("PLATFORM_X11_NO_SHM", "1", true);
    Desk mDesk;
};

constexpr int kTimes = 20;
constexpr SIZE kSize{1280, 1000}; // the size of the form; a full repaint sends 5,000 KB

// A key press in the middle of a letter that fills the window.
void far_key(benchmark::State& state)
{
    constexpr int kLetter = 200;
    std::string letter = "{\\rtf1{\\fonttbl{\\f0 Arial;}}\\fs20";
    for (int i = 0; i < 200; ++i)
        letter += " Dear customer, your order " + std::to_string(i) + " has left our house today.\\par";
    FarDesk desk;
    desk.Screen().Show(sample::Form(kManyForm, "Letter")
                           .Size(kSize.cx, kSize.cy)
                           .Add(sample::RichText(kLetter, letter + "}").At(0, 0, kSize.cx, kSize.cy))
                           .Write());
    desk.Screen().Controller().FindElement(kLetter)->SetFocus(true);
    const auto press = [](int key) { SendMessage(GetFocus(), WM_KEYDOWN, static_cast<WPARAM>(key), 0); };
    for (int line = 0; line < 20; ++line)
        press(VK_DOWN);
    desk.Measure(state, [] { SendMessage(GetFocus(), WM_CHAR, u'x', 0); });
}
BENCHMARK(far_key)->Iterations(kTimes)->UseManualTime();

// A form with 300 fields and their labels is shown for the first time.
void far_form_300(benchmark::State& state)
{
    sample::Form form(kManyForm, "Fields");
    form.Size(kSize.cx, kSize.cy);
    for (int i = 0; i < 300; ++i) {
        const int x = i % 6 * 210 + 10;
        const int y = i / 6 * 20;
        const std::string number = std::to_string(i);
        form.Add(sample::Label(kFirstOfMany + 2 * i, "Field " + number).At(x, y, 60, 18));
        form.Add(sample::MaskEdit(kFirstOfMany + 2 * i + 1, "Value " + number).At(x + 62, y, 130, 18));
    }
    const C_Buffer record = form.Write();
    FarDesk desk;
    desk.Measure(state, [&] { desk.Screen().Show(record); });
}
BENCHMARK(far_form_300)->Iterations(1)->UseManualTime();

void MeasureFarTable(benchmark::State& state, UINT message, WPARAM wParam)
{
    FarDesk desk;
    desk.Screen().Show(ManyRows(1000, kSize).Write());
    auto& table = dynamic_cast<C_Gui_Table&>(*desk.Screen().Controller().FindElement(kTable));
    table.SetFocus();
    table.SendMessage(WM_KEYDOWN, VK_DOWN);
    desk.Measure(state, [&] { table.SendMessage(message, wParam); });
}

void far_table_key(benchmark::State& state)
{
    MeasureFarTable(state, WM_KEYDOWN, VK_DOWN);
}
BENCHMARK(far_table_key)->Iterations(kTimes)->UseManualTime();

void far_table_scroll(benchmark::State& state)
{
    MeasureFarTable(state, WM_VSCROLL, SB_LINEDOWN);
}
BENCHMARK(far_table_scroll)->Iterations(kTimes)->UseManualTime();

} // namespace
