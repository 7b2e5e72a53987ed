// Does all the work once with one of the peers, and prints a line for each: median in milliseconds, tab, name.
#include "bench/beside_qt/peer.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <functional>
#include <unistd.h>

using namespace beside_qt;

namespace {

// Takes a Peer through forms, a table and long texts and times each step. The public methods build
// their input, show it, measure changes on what was left open and close it, so that the next one
// starts with an empty window. All times come from TimeOf, which lets the peer finish before and
// after a step, and Print writes their median.
class Work
{
public:
    explicit Work(Peer& peer)
        : mPeer(peer)
    {
    }

    void Forms(int count, int columns)
    {
        const std::string form = "a form of " + std::to_string(count) + " elements: ";
        MeasureShown(form + "shown", [&] { mPeer.ShowForm(count, columns); });
        Measure(form + "one text changed", 100, [&](int i) { mPeer.ChangeTexts(1, i % 2 ? "One " : "Other "); });
        Measure(form + "all texts changed", 4, [&](int i) { mPeer.ChangeTexts(count, i % 2 ? "One " : "Other "); });
        // Even steps add and odd ones remove, so there is at most one label, and after 50 steps
        // none is left.
        Measure(form + "a label added or removed", 50, [&](int i) { i % 2 ? mPeer.RemoveLabel() : mPeer.AddLabel(); });
        mPeer.Close();
        mPeer.ShowGrowingForm(count, columns);
        // Alternates between 1900 by 1000 and 1840 by 940. The last step leaves the smaller size,
        // which is why the full size is restored below.
        Measure(form + "resized", 10, [&](int i) { mPeer.Resize(kWidth - i % 2 * 60, kHeight - i % 2 * 60); });
        mPeer.Close();
        mPeer.Resize(kWidth, kHeight);
        mPeer.ShowScrolledForm(count, 25);
        // Four steps down and four back: the offset goes 60, 120, 180, 240 and returns to 0, so it
        // stays within a small form.
        Measure(form + "scrolled", 50, [&](int i) { mPeer.ScrollBy(i % 8 < 4 ? 60 : -60); });
        mPeer.Close();
    }

    void Table()
    {
        constexpr int kRows = 100'000;
        const std::string table = "a table of 100,000 rows: ";
        Columns texts;
        // Each number is how many different texts a column can have. 7919 shares no factor with
        // them, which scatters the rows: row 13 gives 102947, so "Text 2947" in the first column
        // and "Text 2944" in the second. The second, which is sorted below, has no text twice.
        for (const int different : {kRows, 100'003, 10'007, 2, 97, 10}) {
            texts.emplace_back();
            for (int64_t row = 0; row < kRows; ++row)
                texts.back().push_back("Text " + std::to_string(row * 7919 % different));
        }
        // A peer may keep a reference, so texts has to live until Close.
        mPeer.ReceiveTable(texts);
        MeasureShown(table + "shown", [&] { mPeer.ShowTable(); });
        Measure(table + "one cell changed", 100, [&](int i) { mPeer.ChangeCell(i % 2 ? "One" : "Other"); });
        Measure(table + "a page further", 100, [&](int) { mPeer.ScrollPage(); });
        Measure(table + "sorted", 6, [&](int i) { mPeer.Sort(1, i % 2); });
        mPeer.Close();
    }

    void PlainText()
    {
        std::string text;
        for (int i = 0; text.size() < 5'000'000; ++i)
            text += "The order " + std::to_string(i) + " is paid." + (i % 4 == 3 ? '\n' : ' ');
        // The searched word stands at the very end, so that Find has to pass through the whole
        // text.
        Text("a text of 5 MB: ", text + "Arrival", [&] { mPeer.ShowText(text + "Arrival"); });
    }

    void Pages()
    {
        std::string html = "<html><body style=\"font-family:'Times New Roman'; font-size:12pt\">";
        for (int paragraph = 0; paragraph < 1750; ++paragraph) {
            html += "<p align=\"justify\">";
            for (int word = 0; word < 90; ++word)
                html +=
                    (word % 30 == 7 ? "<b>important</b> word" : "word") + std::to_string(word * paragraph % 997) + " ";
            html += "</p>\n";
        }
        html += "<p>Arrival</p></body></html>";
        Text("a report of 200 pages: ", html, [&] { mPeer.ShowPages(html); });
    }

private:
    using Clock = std::chrono::steady_clock;

    void Text(const std::string& name, const std::string& text, const std::function<void()>& show)
    {
        MeasureShown(name + "shown", show);
        Measure(name + "a letter typed", 100, [&](int) { mPeer.Type('x'); });
        // 25 pages down, then 25 up, so 100 steps end where they began.
        Measure(name + "a page further or back", 100, [&](int i) { mPeer.TurnPage(i / 25 % 2 == 0); });
        bool isFound = true;
        // One failed search of the five is enough for the message, which goes to stderr and keeps
        // the results on stdout readable.
        Measure(name + "searched to its end", 5, [&](int) { isFound &= mPeer.Find("arrival"); });
        if (!isFound)
            std::fprintf(stderr, "nothing was found in %s\n", name.c_str());
        mPeer.Close();
    }

    // Shows it several times, and leaves the last one open.
    void MeasureShown(const std::string& name, const std::function<void()>& show)
    {
        constexpr int kTimes = 3;
        std::vector<double> times;
        for (int i = 0; i < kTimes; ++i) {
            // Closing is not timed; the Finish at the start of TimeOf completes it before the
            // clock starts.
            if (i > 0)
                mPeer.Close();
            times.push_back(TimeOf(show));
        }
        Print(name, times);
    }

    void Measure(const std::string& name, int count, const std::function<void(int)>& step)
    {
        std::vector<double> times;
        for (int i = 0; i < count; ++i)
            times.push_back(TimeOf([&] { step(i); }));
        Print(name, times);
    }

    // The first Finish clears away earlier work, and the second makes the time last until the
    // picture has arrived.
    double TimeOf(const std::function<void()>& step)
    {
        mPeer.Finish();
        const Clock::time_point start = Clock::now();
        step();
        mPeer.Finish();
        return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
    }

    // Needs at least one time, and sorts the caller's list. Of 4 times it prints the third
    // smallest.
    static void Print(const std::string& name, std::vector<double>& times)
    {
        std::ranges::sort(times);
        std::printf("%.4f\t%s\n", times[times.size() / 2], name.c_str());
        // main leaves with _exit, which does not write out buffered output.
        std::fflush(stdout);
    }

    Peer& mPeer;
};

} // namespace

int main()
{
    const std::unique_ptr<Peer> peer = MakePeer();
    Work work(*peer);
    work.Forms(1000, 25);
    work.Forms(10'000, 100);
    work.Table();
    work.PlainText();
    work.Pages();
    _exit(0); // what the libraries do at the end is of no interest
}
