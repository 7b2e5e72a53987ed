// How long a person waits for a form, for a changed text, and for a click to leave the machine.
#include "control/main_frame.h"

#include "forms/form.h"
#include "sample/elements/choices.h"
#include "sample/elements/label.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/push_button.h"
#include "sample/elements/splitter.h"
#include "sample/server.h"

#include "platform/system/clock.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <malloc.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <unistd.h>

using namespace client;
using sample::Commands;
using sample::Element;
using sample::Form;
using sample::Server;

namespace {

using RealClock = std::chrono::steady_clock;
thread_local RealClock::time_point lastSent;

} // namespace

// In place of the C library's: notes when the bytes are out.
extern "C" ssize_t send(int socket, const void* bytes, size_t size, int flags)
{
    const ssize_t sent = syscall(SYS_sendto, socket, bytes, size, flags, nullptr, 0);
    lastSent = RealClock::now();
    return sent;
}

namespace {

constexpr int kElements = 1000;
constexpr int kForm = 100;

void HandleMessages()
{
    MSG message;
    while (PeekMessage(&message, 0, 0, 0, PM_REMOVE))
        DispatchMessage(&message);
}

// Labels, buttons, choices and fields, in 25 columns.
void AddMany(Form& form, int container)
{
    for (int i = 0; i < kElements; ++i) {
        const int id = kForm + 10 + i;
        const std::string text = "Element " + std::to_string(i);
        Element element = i % 4 == 0   ? Element(sample::Label(id, text))
                          : i % 4 == 1 ? Element(sample::PushButton(id, text))
                          : i % 4 == 2 ? Element(sample::RadioButton(id, text))
                                       : Element(sample::MaskEdit(id, text));
        form.Add(element.In(container).At(i % 25 * 75, i / 25 * 24, 73, 22).Tip("About element " + std::to_string(i)));
    }
}

Form MakeForm()
{
    Form form(kForm, "Many");
    form.Size(1900, 1000);
    AddMany(form, 0);
    return form;
}

// A connected client whose first form fills a window.
class Screen
{
public:
    explicit Screen(Server& server)
    {
        mHost.CreateEx(0, nullptr, u"Host", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 1900, 1000, 0, 0);
        mFrame.CreateFrame(mHost.m_hWnd);
        mFrame.SetStartText(C_StringA(server.GetStartText().c_str()).ToStringU());
        mFrame.StartByText();
        HandleMessages();
    }
    ~Screen() { mFrame.Close(); }
    C_DeskFrontController& Controller() { return *mFrame.GetController(); }

    // As the command loop does it.
    void Show(const C_Buffer& record)
    {
        C_Buffer reader = record;
        C_Client__Form* form = Controller().CreateDialog(reader);
        form->InvalidateLayoutFrom(nullptr);
        Controller().WaitWithMessagePump(true, false);
        HandleMessages();
    }
    void Hide()
    {
        Controller().FindForm(kForm)->DestroyFormWindow();
        Controller().DeleteAllLeftForms();
        HandleMessages();
    }

private:
    CWnd mHost;
    C_OCXMainFrame mFrame;
};

void form_1000(benchmark::State& state)
{
    Server server(Commands().Fonts({"Arial 8"}));
    Screen screen(server);
    const C_Buffer record = MakeForm().Write();
    for (auto _ : state) {
        screen.Show(record);
        state.PauseTiming();
        screen.Hide();
        state.ResumeTiming();
    }
}
BENCHMARK(form_1000)->Unit(benchmark::kMillisecond);

// One step of the mouse with the bar: the layout, and everything painted.
void splitter_drag_1000(benchmark::State& state)
{
    constexpr int kSplitter = 5000, kLeft = 5001, kRight = 5002;
    Form form(kForm, "Many");
    form.Size(1900, 1000)
        .Add(sample::Splitter(kSplitter, kLeft, kRight).At(0, 0, 1900, 1000).With(sample::Splitter::kSideBySide));
    AddMany(form, kRight);
    Server server(Commands().Fonts({"Arial 8"}).Show(form).Change(sample::Update(kForm).Place(kLeft, 0, 0, 100, 1000)));
    Screen screen(server);
    const HWND splitter = screen.Controller().FindElement(kSplitter)->GetHwnd();
    SendMessage(splitter, WM_LBUTTONDOWN, 0, MAKELPARAM(102, 500));
    int step = 0;
    for (auto _ : state) {
        SendMessage(splitter, WM_MOUSEMOVE, 0, MAKELPARAM(102 + ++step % 50, 500));
        HandleMessages();
    }
    SendMessage(splitter, WM_LBUTTONUP, 0, MAKELPARAM(102, 500));
}
BENCHMARK(splitter_drag_1000)->Unit(benchmark::kMillisecond);

void form_1000_heap(benchmark::State& state)
{
    Server server(Commands().Fonts({"Arial 8"}));
    Screen screen(server);
    const C_Buffer record = MakeForm().Write();
    screen.Show(record); // what is made once for all forms
    screen.Hide();
    size_t bytes = 0;
    for (auto _ : state) {
        const size_t before = mallinfo2().uordblks;
        screen.Show(record);
        bytes = mallinfo2().uordblks - before;
        screen.Hide();
    }
    state.counters["value"] = static_cast<double>(bytes) / kElements;
    state.SetLabel("bytes");
}
BENCHMARK(form_1000_heap)->Iterations(1);

void label_update(benchmark::State& state)
{
    const Form form = MakeForm();
    Server server(Commands().Fonts({"Arial 8"}).Show(form));
    Screen screen(server);
    const C_Buffer changes[] = {sample::Update(kForm).Caption(kForm + 10, "one").Write(),
                                sample::Update(kForm).Caption(kForm + 10, "two").Write()};
    size_t i = 0;
    for (auto _ : state) {
        C_Buffer reader = changes[++i % 2];
        screen.Controller().UpdateDialog(reader);
        screen.Controller().WaitWithMessagePump(true, false);
        HandleMessages();
    }
}
BENCHMARK(label_update)->Unit(benchmark::kMillisecond);

// From the mouse to the moment when the operating system has the event.
void click_to_socket(benchmark::State& state)
{
    const Form form = MakeForm();
    Server server(Commands().Fonts({"Arial 8"}).Show(form));
    Screen screen(server);
    const HWND button = screen.Controller().FindElement(kForm + 11)->GetHwnd();
    for (auto _ : state) {
        const auto pressed = RealClock::now();
        SendMessage(button, WM_LBUTTONDOWN, 1, MAKELPARAM(5, 5));
        SendMessage(button, WM_LBUTTONUP, 0, MAKELPARAM(5, 5));
        HandleMessages(); // sends, and waits for the answer
        state.SetIterationTime(std::chrono::duration<double>(lastSent - pressed).count());
    }
}
BENCHMARK(click_to_socket)->Unit(benchmark::kMillisecond)->UseManualTime();

} // namespace
