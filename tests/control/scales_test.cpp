// Each kind of element has the same proportions on screens of any resolution: lengths that are given for 96 dots per
// inch grow with the dots. A form is shown at 96 dots and at more, and whatever stands elsewhere on the larger picture,
// or has another size, is named with its place in the form. SCALES_PICTURES=folder writes both pictures side by side,
// with the places marked.

#include "tests/client_run.h"

#include "editors/syntax_editor.h"
#include "sample/cup_picture.h"
#include "sample/elements/calendar.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/configuration_box.h"
#include "sample/elements/database_table.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/graph.h"
#include "sample/elements/grid_panel.h"
#include "sample/elements/html_text.h"
#include "sample/elements/list_box.h"
#include "sample/elements/long_text.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/ribbon.h"
#include "sample/elements/rich_text.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/splitter.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/toolbar.h"
#include "sample/elements/tree.h"
#include "sample/pictures.h"
#include "sample/scale.h"

#include "platform/draw/surface.h"
#include "platform/system/system_values.h"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <optional>
#include <sstream>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace client;
using namespace sample;

namespace scales_test {

// The elements of a form are numbered upwards from kPart, and kElsewhere lies below that, so a new
// part can be added without meeting the id of the field that has the focus.
constexpr int32_t kForm = 100, kOther = 110, kElsewhere = 199, kPart = 201; // the parts of an element follow
constexpr int32_t kDay = 1, kNumber = 2, kCup = 1001;
constexpr int kDesignDpi = 96, kMostWidth = 520, kMostHeight = 360;

// --- Showing a form -------------------------------------------------------------------------------------------------

// What the user does. Places are in units, which are pixels at 96 dots per inch. What is noted goes to the process of
// the test.
class Visitor
{
public:
    // Keeps references only, so the run and the notes must outlive the visitor. Visit declares
    // both before it.
    Visitor(ClientRun& run, std::vector<uint32_t>& notes)
        : mRun(run)
        , mNotes(notes)
    {
    }
    POINT In(int32_t id, int x, int y) { return OnScreen(mRun.WindowOf(id), {Scaled(x), Scaled(y)}); }
    ClientRun& Run() { return mRun; }

    void Look() // notes a picture of the screen
    {
        // A picture is noted as its width, its height and then the pixels row by row. GetPictures
        // relies on just this order, and on nothing else being noted in the same visit.
        const std::vector<uint32_t> pixels = Screen().Pixels();
        mNotes.push_back(static_cast<uint32_t>(GetSystemMetrics(SM_CXSCREEN)));
        mNotes.push_back(static_cast<uint32_t>(GetSystemMetrics(SM_CYSCREEN)));
        mNotes.insert(mNotes.end(), pixels.begin(), pixels.end());
    }
    // The way has to lead to the right or down, because the greater of the two differences is the
    // number of steps and also the divisor.
    void Feel(POINT from, POINT to) // notes where the pointer changes on the way, in tenths of units
    {
        // A hundred units are scaled instead of one, as a single unit is 1.5 pixels at 144 dots
        // and would lose its half. At 192 dots unit is 200, so a change at step 60 is noted as 60
        // * 1000 / 200 = 300, which is 30 units.
        const int steps = std::max(to.x - from.x, to.y - from.y), unit = Scaled(100);
        HCURSOR former = 0;
        for (int step = 0; step <= steps; ++step) {
            Screen().Move(POINT{from.x + (to.x - from.x) * step / steps, from.y + (to.y - from.y) * step / steps});
            const HCURSOR cursor = platform::GetCursor();
            // The exchange comes first in the condition, so that the pointer at the start of the
            // way is remembered without being noted. Something to grip in the middle of the way
            // thus leaves two notes, one where it begins and one where it ends.
            if (std::exchange(former, cursor) != cursor && step > 0)
                mNotes.push_back(static_cast<uint32_t>(step * 1000 / unit));
        }
    }

private:
    ClientRun& mRun;
    std::vector<uint32_t>& mNotes;
};

// How far something may stand elsewhere, in units.
constexpr double kRounded = 1;       // lengths are rounded down to whole dots
constexpr double kBothRounded = 1.5; // both ends of a length are
constexpr double kBesideText = 1.5;  // fonts have whole dots, too, and what stands beside or below a text moves with it
constexpr double kBehindLines = 2;   // lines and frames stay as thin as they are, and several ones add up
constexpr double kBesideWords = 3.5; // so do the letters of words

// The kinds are written as plain lists of values, so the order of the fields matters, and a new
// field belongs at the end with a default.
struct S_Kind
{
    const char* name;
    int width, height;
    std::function<void(Form& form)> build;
    // For pictures this is how far around its place a colour is searched for. For grips it is how
    // much the width may differ.
    double tolerance = kRounded;
    std::function<void(Visitor& visitor)> visit = [](Visitor& visitor) { visitor.Look(); };
    bool hasSecondForm = false; // the form has a window of its own, with a title
};

Commands Start(const S_Kind& kind)
{
    // When there is a second form, the desk takes the id kForm and this one becomes kOther.
    // Updates sent to kForm therefore reach the form under test only when it is the sole one.
    Form form(kind.hasSecondForm ? kOther : kForm, "H");
    // This field is added before the elements of the kind, so that they are first seen without the
    // focus. Buttons moves the focus itself for its second picture.
    form.Size(kind.width, kind.height).Add(MaskEdit(kElsewhere).At(0, 0, 1, 1)); // it has the focus
    kind.build(form);
    Commands commands;
    commands.Language(kEnglish)
        .Fonts({"Arial 9"})
        .Formats({{kDay, "1dd"}, {kNumber, "2#(10)"}})
        .Setting("CONTEXTMENU_COLORS", kMenuColours)
        .Image(kCup, "cup", DrawCup(0x4A2A18));
    if (kind.hasSecondForm)
        commands.Show(Form(kForm, "Desk").Size(kMostWidth, kMostHeight));
    return commands.Show(form);
}

// The order matters: the stage reads the dots from the environment, and the resolution of the
// client has to be set before any length is scaled for the desk or by the visitor.
std::vector<uint32_t> Visit(const S_Kind& kind, int dpi)
{
    setenv("SCREEN_DOTS", std::to_string(dpi).c_str(), 1); // for the stage, before it draws anything
    const TestStage stage;
    SetClientDpi(dpi);
    const int width = kind.hasSecondForm ? kMostWidth : kind.width;
    const int height = kind.hasSecondForm ? kMostHeight : kind.height;
    // The screen is exactly as large as the form, or as the desk behind it. A form of 300 x 80
    // gives 600 x 160 pixels at 192 dots, and Comparison takes its scale from these widths.
    const RECT desk{0, 0, Scaled(width), Scaled(height)};
    platform::SetMonitors({{desk, desk}});
    const Server server(Start(kind), [](const S_Event&, Commands&) {});
    ClientRun run(server, desk.right, desk.bottom);
    std::vector<uint32_t> notes;
    Visitor visitor(run, notes);
    kind.visit(visitor);
    return notes;
}

// Fonts are kept as long as the process, so each visit has a process of its own, which runs only the test "Alone".
constexpr char kWanted[] = "SCALES_VISIT"; // 1 for a grip, its place in the list, dots per inch, file for the notes

std::vector<uint32_t> VisitElsewhere(bool isGrip, size_t index, int dpi)
{
    // The file lives in memory only. Without the flag that closes it on exec, it stays open under
    // the same number in the new process, so the number can be handed over as text.
    const int file = memfd_create("notes", 0);
    const std::string wanted =
        std::to_string(isGrip) + ' ' + std::to_string(index) + ' ' + std::to_string(dpi) + ' ' + std::to_string(file);
    const pid_t process = fork();
    if (process == 0) {
        // Set after the fork, so only the child has it. In the process of the test the variable
        // stays unset, and "Alone" skips itself there.
        setenv(kWanted, wanted.c_str(), 1);
        // A sharded run hands these on to its children. The child could then count its only test
        // as belonging to another shard, run nothing and leave the file empty.
        for (const char* part : {"GTEST_TOTAL_SHARDS", "GTEST_SHARD_INDEX"})
            unsetenv(part);
        // A fork alone would inherit the fonts that are already loaded. Running the same program
        // anew starts without them and still finds the same lists, so the index means the same
        // kind on both sides.
        execl("/proc/self/exe", "scales", "--gtest_filter=Scales.DISABLED_Alone", "--gtest_also_run_disabled_tests",
              "--gtest_brief=1", nullptr);
        // Reached only when exec fails. _exit leaves out the exit handlers and the buffered output
        // that were copied from the parent, and the status of 1 is reported below.
        _exit(1);
    }
    int status = 0;
    // The file may be measured only after the child has ended, as its length tells how many notes
    // there are.
    waitpid(process, &status, 0);
    EXPECT_EQ(status, 0) << "visit " << wanted;
    std::vector<uint32_t> notes(static_cast<size_t>(lseek(file, 0, SEEK_END)) / sizeof(uint32_t));
    const auto size = static_cast<ssize_t>(notes.size() * sizeof(uint32_t));
    // Both processes share one file position, which is at the end by now, so the notes are read
    // from offset 0 explicitly.
    EXPECT_EQ(pread(file, notes.data(), static_cast<size_t>(size), 0), size);
    close(file);
    return notes;
}

// Only looks into the notes and owns no pixels, so the notes must neither be changed nor destroyed
// while a picture is in use.
struct S_Picture
{
    int width, height;
    const uint32_t* pixels;
    // The highest byte is dropped, so that colours can be compared as a whole. The place is not
    // checked, so callers have to keep it inside the picture.
    uint32_t At(int x, int y) const { return pixels[y * width + x] & 0xFFFFFF; }
};

std::vector<S_Picture> GetPictures(const std::vector<uint32_t>& notes)
{
    std::vector<S_Picture> pictures;
    // Each round needs two numbers for the size and at least one pixel. After a picture of 300 x
    // 80 the next one begins 2 + 24000 notes further on. Empty notes give no pictures.
    for (size_t at = 0; at + 2 < notes.size();) {
        pictures.push_back({static_cast<int>(notes[at]), static_cast<int>(notes[at + 1]), &notes[at + 2]});
        at += 2 + size_t{notes[at]} * notes[at + 1];
    }
    return pictures;
}

// --- Comparing ------------------------------------------------------------------------------------------------------

struct S_Area // in the pixels of a picture
{
    // Fractions are kept, because a unit seldom ends at a whole pixel. The right and bottom ends
    // are exclusive, and IsThere widens the area outwards to whole pixels.
    double left, top, right, bottom;
};

// Whether the colour lies between those in the area, since smooth edges have other greys at another resolution.
bool IsThere(uint32_t colour, const S_Picture& picture, const S_Area& area)
{
    // If the area lies wholly outside the picture, these starting values remain. The margin is
    // then 14 - 102 = -88 and the least accepted value 255 + 88 = 343, so no colour is found
    // there. Explain depends on this when it moves a place beyond the edge.
    int least[3] = {255, 255, 255}, most[3] = {};
    const int right = std::min(picture.width, static_cast<int>(std::ceil(area.right)));
    const int bottom = std::min(picture.height, static_cast<int>(std::ceil(area.bottom)));
    const int left = std::max(0, static_cast<int>(area.left)), top = std::max(0, static_cast<int>(area.top));
    // This compares whole colours, so the given one must have come from At, too, with its highest
    // byte cleared.
    if (left < right && top < bottom && picture.At((left + right) / 2, (top + bottom) / 2) == colour)
        return true; // most pixels end here, which saves minutes
    for (int y = top; y < bottom; ++y) {
        for (int x = left; x < right; ++x) {
            for (int part = 0; part < 3; ++part) {
                const int value = picture.At(x, y) >> 8 * part & 255;
                least[part] = std::min(least[part], value);
                most[part] = std::max(most[part], value);
            }
        }
    }
    for (int part = 0; part < 3; ++part) {
        // The margin grows with the contrast. A flat area of 200 accepts 186 to 214, one from 100
        // to 200 accepts 46 to 254, and one with black and white accepts everything. Each of the
        // three parts of a colour is judged on its own, so a mixture passes even if no pixel has
        // it.
        const int value = colour >> 8 * part & 255, margin = 14 + (most[part] - least[part]) * 2 / 5;
        if (value < least[part] - margin || value > most[part] + margin)
            return false;
    }
    return true;
}

// The constructor marks the pixels of the design that have no match, FindPlaces gathers them into
// rectangles, and Explain and Write work from those rectangles. All places are in pixels of the
// design, which are units. The two pictures are referred to and have to outlive the comparison.
class Comparison
{
public:
    Comparison(const S_Picture& design, const S_Picture& fine, double tolerance)
        : mDesign(design)
        , mFine(fine)
        , mScale(static_cast<double>(fine.width) / design.width)
        , mTolerance(tolerance)
        , mOdd(static_cast<size_t>(design.width * design.height))
    {
        // Looks for each fine pixel in the design, which finds what has been added or has grown.
        // With a scale of 1.5 and a tolerance of 1, column 301 begins at 200.67 and is searched
        // for in columns 199 to 202; a miss marks column 200. The scale comes from the widths
        // alone, so the row could round past the last one and is limited.
        for (int y = 0; y < fine.height; ++y)
            for (int x = 0; x < fine.width; ++x)
                if (const double left = x / mScale, top = y / mScale, pixel = 1 / mScale;
                    !IsThere(fine.At(x, y), design,
                             {left - tolerance, top - tolerance, left + pixel + tolerance, top + pixel + tolerance}))
                    Odd(std::min(static_cast<int>(left), design.width - 1),
                        std::min(static_cast<int>(top), design.height - 1)) = true;
        // The other direction is needed as well: something that has vanished or shrunk leaves only
        // background in the fine picture, and the background may be found in the design nearby.
        for (int y = 0; y < design.height; ++y)
            for (int x = 0; x < design.width; ++x)
                if (!IsThereAt(x, y, 0, 0, tolerance))
                    Odd(x, y) = true;
    }

    // Uses up the marks, so a second call finds nothing. The order is that of the first odd pixel
    // of each place, row by row.
    std::vector<RECT> FindPlaces()
    {
        std::vector<RECT> places;
        for (int y = 0; y < mDesign.height; ++y)
            for (int x = 0; x < mDesign.width; ++x)
                if (Odd(x, y))
                    if (const auto place = TakePlace(x, y))
                        places.push_back(*place);
        return places;
    }

    // "stands 2 to the left", when something that has the right size stands elsewhere.
    std::string Explain(const RECT& place) const
    {
        // Up to 8 units each way in halves are 33 x 33 = 1089 shifts, and each one goes over the
        // whole place. Places of more than 4000 square units, say 100 x 50, are therefore not
        // searched.
        constexpr int kFarthest = 8, kLargest = 4000;
        // Counts the pixels of the design around the place that the fine picture lacks when they
        // are moved by so much. The tolerance is small here, or neighbouring shifts would all fit
        // equally well.
        const auto count = [&](double dx, double dy) {
            int odd = 0;
            for (int y = std::max<int>(0, place.top - 2); y < std::min<int>(place.bottom + 2, mDesign.height); ++y)
                for (int x = std::max<int>(0, place.left - 2); x < std::min<int>(place.right + 2, mDesign.width); ++x)
                    odd += !IsThereAt(x, y, dx, dy, 0.25);
            return odd;
        };
        if ((place.right - place.left) * (place.bottom - place.top) > kLargest)
            return "looks different";
        const int before = count(0, 0);
        double best = before, bestX = 0, bestY = 0;
        for (double dy = -kFarthest; dy <= kFarthest; dy += 0.5)
            for (double dx = -kFarthest; dx <= kFarthest; dx += 0.5)
                if (const double odd = count(dx, dy) + (std::abs(dx) + std::abs(dy)) / 10; odd < best)
                    best = odd, bestX = dx, bestY = dy;
        // A shift has to remove at least three fifths of the misses to count as a move: of 50, no
        // more than 20 may be left, the addition for distance included. If nothing was missing
        // before, no shift can be better and the answer is another size.
        if (best > before * 0.4 || (bestX == 0 && bestY == 0))
            return "has another size";
        std::ostringstream text;
        text << "stands";
        if (bestX != 0)
            text << ' ' << std::abs(bestX) << (bestX < 0 ? " further left" : " further right");
        if (bestY != 0)
            text << ' ' << std::abs(bestY) << (bestY < 0 ? " higher" : " lower");
        return text.str();
    }

    // The left half is the design, enlarged by repeating its pixels, and the right half the fine
    // picture, so that both have the same size and a place is at the same height in each.
    void Write(const std::string& file, const std::vector<RECT>& places) const
    {
        std::ofstream out(file, std::ios::binary);
        out << "P6 " << 2 * mFine.width << ' ' << mFine.height << " 255\n";
        for (int y = 0; y < mFine.height; ++y) {
            for (int x = 0; x < 2 * mFine.width; ++x) {
                // Both halves are folded onto the same column and taken back to units, which is
                // why one test draws the marks in both.
                const int across = x % mFine.width, left = static_cast<int>(across / mScale),
                          top = static_cast<int>(y / mScale);
                const bool isMarked = std::ranges::any_of(places, [&](RECT place) {
                    // The rectangle is passed by value, so only a copy grows. The frame runs one
                    // unit outside the place and doesn't cover what differs.
                    InflateRect(&place, 1, 1);
                    // These conditions alone would draw lines across the whole picture; PtInRect
                    // cuts them down to the rectangle. Right and bottom are exclusive, hence the -
                    // 1.
                    const bool isEdge =
                        left == place.left || left == place.right - 1 || top == place.top || top == place.bottom - 1;
                    return isEdge && PtInRect(&place, {left, top});
                });
                const uint32_t colour =
                    isMarked          ? 0xFF0000
                    : x < mFine.width ? mDesign.At(std::min(left, mDesign.width - 1), std::min(top, mDesign.height - 1))
                                      : mFine.At(across, y);
                // The format wants red, green and blue in this order, one byte each, and red is in
                // the highest of the three bytes.
                for (const int part : {16, 8, 0})
                    out.put(static_cast<char>(colour >> part));
            }
        }
    }

private:
    uint8_t& Odd(int x, int y) { return mOdd[static_cast<size_t>(y * mDesign.width + x)]; }
    // Whether the fine picture has the pixel of the other one, moved by so many units.
    bool IsThereAt(int x, int y, double dx, double dy, double tolerance) const
    {
        // A pixel of the design covers a whole unit. With a scale of 1.5 and a tolerance of 1,
        // column 10 is looked for from 13.5 to 18, which are the columns 13 to 17.
        return IsThere(mDesign.At(x, y), mFine,
                       {(x + dx - tolerance) * mScale, (y + dy - tolerance) * mScale, (x + dx + 1 + tolerance) * mScale,
                        (y + dy + 1 + tolerance) * mScale});
    }
    // Takes all odd pixels that are near each other. Single ones are left out.
    std::optional<RECT> TakePlace(int x, int y)
    {
        // Odd pixels up to 6 apart in both directions belong together, so the outline of a letter
        // or a frame is named once and not in pieces. Fewer than 4 pixels are no place.
        constexpr int kReach = 6;
        constexpr size_t kFewest = 4;
        RECT place{x, y, x + 1, y + 1};
        std::vector<POINT> found{{x, y}};
        // The mark is removed as soon as a pixel is queued, here and below, so no pixel is queued
        // twice and the loop comes to an end. This also clears the marks of places that are too
        // small.
        Odd(x, y) = false;
        for (size_t next = 0; next < found.size(); ++next) {
            // A copy and not a reference, because push_back below can move the whole list.
            const POINT at = found[next];
            place = {std::min(place.left, at.x), std::min(place.top, at.y), std::max(place.right, at.x + 1),
                     std::max(place.bottom, at.y + 1)};
            for (int j = std::max(0, at.y - kReach); j <= std::min(mDesign.height - 1, at.y + kReach); ++j)
                for (int i = std::max(0, at.x - kReach); i <= std::min(mDesign.width - 1, at.x + kReach); ++i)
                    if (std::exchange(Odd(i, j), false))
                        found.push_back({i, j});
        }
        return found.size() < kFewest ? std::nullopt : std::optional(place);
    }

    const S_Picture& mDesign;
    const S_Picture& mFine;
    const double mScale, mTolerance;
    // Bytes and not bool, since a vector of bool can't give the references that Odd returns.
    std::vector<uint8_t> mOdd;
};

// --- The kinds ------------------------------------------------------------------------------------------------------

// Texts have one letter: longer ones have other widths, as the letters stand on whole pixels.
const std::vector<std::string> kLetters{"H", "H", "H"};
// A fixed day, or the pictures would change with the calendar.
const C_Date kToday = C_Date::FromYmd(2024, 3, 12);
// RTF counts fonts in half points, so this is a text of 10 points.
constexpr char kRtf[] = "{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}\\f0\\fs20 H\\par}";

// The pages name kPart as their parent, so the tab control that is passed in must have that id.
void AddTabs(Form& form, TabControl tabs)
{
    form.Add(tabs.At(10, 10, 280, 80))
        .Add(TabPage(kPart + 1, "H").In(kPart))
        .Add(TabPage(kPart + 2, "H", picture::kMail).In(kPart))
        .Add(TabPage(kPart + 3, "H").In(kPart).With(TabPage::kClosable))
        .Add(Label(kPart + 4, "H").In(kPart + 1).At(10, 10, 100, 16));
}

// The first menu has one of each look: plain, checked, a separator, a picture and a menu inside
// the menu. MenuOfForm also puts item 3 on its toolbar, so this item needs its picture.
std::vector<S_MenuItem> Menu()
{
    return {{"H",
             {{1, "H"},
              {2, "H", MenuLook::Checked},
              {0, "", MenuLook::Separator},
              {3, "H", MenuLook::Plain, picture::kPrint},
              {"H", {{4, "H"}}}}},
            {"H", {{5, "H"}}},
            {"H", {{6, "H"}}}};
}

void LookAtMenu(Visitor& visitor, POINT place, int button = VK_LBUTTON)
{
    // Arranged before the click, so that the look is taken while the menu is open. The second
    // Escape is for a menu bar, which can stay active after the first one has closed its menu.
    Screen().Later([&visitor] {
        visitor.Look();
        Screen().Key(VK_ESCAPE).Key(VK_ESCAPE);
    });
    Screen().Click(place, button);
}

// The place in this list is all that a child process is told, so the list must come out the same
// on each call. The names appear in failures and as file names and should differ.
std::vector<S_Kind> GetKinds()
{
    return {
        {"Buttons", 300, 80,
         [](Form& form) {
             form.Add(PushButton(kPart, "H").At(10, 10, 80, 26))
                 .Add(PushButton(kPart + 1, "H").At(100, 10, 80, 26).Disabled())
                 .Add(CheckBox(kPart + 2, "H", true).At(10, 50, 80, 18))
                 .Add(RadioButton(kPart + 3, "H", true).At(100, 50, 80, 18));
         },
         kRounded,
         [](Visitor& visitor) {
             visitor.Look();
             // The second picture shows the button with the focus.
             visitor.Run().Find(kPart).SetFocus(false);
             visitor.Look();
         }},
        {"ButtonsWithPictures", 300, 50,
         [](Form& form) {
             form.Add(PushButton(kPart, "H", picture::kMail).At(10, 10, 80, 26))
                 .Add(PushButton(kPart + 1, "", picture::kMail).At(100, 10, 80, 26));
         }},
        {"Fields", 300, 110,
         [](Form& form) {
             form.Add(MaskEdit(kPart, "H").At(10, 10, 130, 21).With(MaskEdit::kVerticallyCentred))
                 .Add(NumberEdit(kPart + 1, 5, kNumber).At(150, 10, 130, 21).With(NumberEdit::kRight))
                 .Add(DateEdit(kPart + 2, C_DateTime(kToday), kDay).At(10, 40, 130, 21))
                 .Add(SpinControl(kPart + 3, 0, 9, 7).At(150, 40, 130, 21))
                 .Add(TextCombo(kPart + 4, kLetters, "H").At(10, 70, 130, 21).With(TextCombo::kVerticallyCentred))
                 .Add(DateEdit(kPart + 5, C_DateTime(kToday), kDay).At(150, 70, 130, 21).With(DateEdit::kArrows));
         },
         kBesideText},
        {"Lists", 300, 90,
         [](Form& form) {
             form.Add(ListBox(kPart, kLetters, {1}).At(10, 10, 130, 70))
                 .Add(TextCombo(kPart + 1, kLetters, "H").At(150, 10, 130, 21));
         },
         kBesideText,
         [](Visitor& visitor) {
             visitor.Look();
             // At 120 of 130 units the click meets the right end of the field, where its arrow is,
             // and the second picture shows the open list.
             Screen().Click(visitor.In(kPart + 1, 120, 10));
             visitor.Look();
         }},
        {"Table", 300, 90,
         [](Form& form) {
             form.Add(Table(kPart, 2).At(10, 10, 280, 70).With(Table::kLines))
                 .Add(TextColumn(kPart + 1, "H", 70, {"H", "H"}).In(kPart).With(TextColumn::kSortable))
                 .Add(PickColumn(kPart + 2, "H", 70, {"H", "H"}, {"H"}).In(kPart))
                 .Add(NumberColumn(kPart + 3, "H", 70, {1, 2}).In(kPart))
                 .Add(CheckColumn(kPart + 4, "H", 70, {true, false}).In(kPart));
         },
         kBehindLines,
         [](Visitor& visitor) {
             visitor.Look();
             // The second picture has the sign for a sorted column in the header.
             visitor.Run().Take(Update(kForm).Set(kPart, Table::Sorted(0, 1)));
             visitor.Look();
         }},
        {"TableWithRowNumbers", 200, 60,
         [](Form& form) {
             form.Add(Table(kPart, 1).At(10, 10, 180, 45).With(Table::kRowNumbers))
                 .Add(TextColumn(kPart + 1, "H", 70, {"H"}).In(kPart));
         },
         kBesideText},
        {"DatabaseTable", 200, 100,
         [](Form& form) {
             form.Add(DatabaseTable(kPart, 1).At(10, 10, 180, 80).With(DatabaseTable::kFilters))
                 .Add(DatabaseColumn(kPart + 1, "H", 100, {"H"}).In(kPart));
         },
         kBesideText},
        {"Tree", 200, 100,
         [](Form& form) {
             S_Node leaf{.key = 2, .text = "H"}, root{.key = 1, .text = "H"};
             leaf.pictureId = root.pictureId = picture::kFolder;
             root.isOpen = true;
             root.children = {leaf};
             form.Add(Tree(kPart).At(10, 10, 180, 80)).Add(NodeColumn(kPart + 1, "H", 160, {root}).In(kPart));
         },
         kBesideText},
        {"ConfigurationBox", 200, 80,
         [](Form& form) {
             constexpr int32_t kExplains = 9;
             form.Add(ConfigurationBox(kPart, 3, 2).At(10, 10, 176, 58))
                 .Add(SymbolColumn(kPart + 1, 20, {kExplains, kExplains}).In(kPart))
                 .Add(ChoiceColumn(kPart + 2, 22, {true, false}).In(kPart))
                 .Add(OptionColumn(kPart + 3, "H", 120, {"H", "H"}).In(kPart));
         },
         kBesideText},
        {"Calendar", 400, 200,
         [](Form& form) {
             // The two entries meet at nine, so the border between neighbours is in the picture as
             // well.
             const auto at = [](int32_t hour) { return C_DateTime(kToday, hour, 0, 0); };
             form.Add(Calendar(kPart, kToday, kToday, {{at(8), at(9), "H"}, {at(9), at(10), "H"}})
                          .At(10, 10, 380, 180)
                          .Begins(0));
         },
         kBehindLines},
        {"MonthCalendar", 200, 200, [](Form& form) { form.Add(MonthCalendar(kPart, kToday).At(0, 0, 200, 200)); },
         kBesideWords,
         [](Visitor& visitor) {
             Screen().Move(visitor.In(kPart, 44, 52)); // the arrow lights up
             visitor.Look();
         }},
        {"Graph", 300, 130,
         [](Form& form) {
             form.Add(Graph(kPart, {{.id = 1, .text = "H", .x = 50, .y = 40, .width = 110, .height = 40}})
                          .At(10, 10, 280, 110));
         },
         kBesideText + kBehindLines},
        {"LongText", 200, 60, [](Form& form) { form.Add(LongText(kPart, "H").At(10, 10, 180, 40)); }, kBesideText},
        {"Script", 200, 60, [](Form& form) { form.Add(LongText(kPart, "H", "if").At(10, 10, 180, 40)); }, kBesideText},
        {"OfferedWords", 500, 200, [](Form& form) { form.Add(LongText(kPart, "H", "if").At(10, 10, 480, 180)); },
         kBehindLines,
         [](Visitor& visitor) {
             C_StringListA pictures, words;
             for (const char* word : {"H", "I", "L"}) {
                 pictures.Add(std::to_string(picture::kDelete).c_str());
                 words.Add(word);
             }
             // The words and their pictures are two lists of equal length that belong together by
             // position. The cast throws if the element is no syntax editor, which makes the visit
             // fail.
             dynamic_cast<C_Feme_SyntaxEditor&>(visitor.Run().Find(kPart)).OfferWordsOfServer(pictures, words);
             visitor.Look();
         }},
        {"RichText", 200, 60, [](Form& form) { form.Add(RichText(kPart, kRtf).At(10, 10, 180, 40)); }, kBesideText},
        {"HtmlText", 200, 60, [](Form& form) { form.Add(HtmlText(kPart, "<p>H</p>").At(10, 10, 180, 32)); },
         kBesideText},
        {"RichTextWithBars", 500, 180,
         [](Form& form) {
             form.Add(RichText(kPart, kRtf).At(10, 10, 480, 160).With(RichText::kToolbar | RichText::kRuler));
         },
         kBesideWords},
        {"Panels", 300, 110,
         [](Form& form) {
             // The label of 300 x 200 is larger than this panel of 130 x 90, so there is something
             // to scroll.
             form.Add(Panel(kPart, Panel::Bars::Own).At(10, 10, 130, 90).Framed())
                 .Add(Label(kPart + 1, "H").In(kPart).At(10, 10, 300, 200))
                 .Add(Panel(kPart + 2).At(150, 10, 130, 70))
                 .Add(GroupBox(kPart + 3, "H").In(kPart + 2).At(0, 0, 130, 70));
         },
         kBehindLines},
        {"Grid", 200, 90,
         [](Form& form) {
             form.Add(GridPanel(kPart, 6).At(10, 10, 180, 70));
             for (int32_t i = 1; i < 6; ++i)
                 form.Add(PushButton(kPart + i, "H").In(kPart).At(0, 0, 50, 24));
         }},
        {"Splitter", 200, 80,
         [](Form& form) {
             form.Add(Splitter(kPart, kPart + 1, kPart + 2).At(10, 10, 180, 60).With(Splitter::kSideBySide).First(80));
         }},
        {"Tabs", 300, 100, [](Form& form) { AddTabs(form, TabControl(kPart, kPart + 1)); }, kBehindLines + kRounded},
        {"TabStrip", 300, 100,
         [](Form& form) {
             AddTabs(form, TabControl(kPart, kPart + 1).With(TabControl::kStrip | TabControl::kWithMenu));
         },
         kBesideText},
        {"MenuBar", 300, 180, [](Form& form) { form.Add(MenuBar(kPart).At(10, 10, 280, 22).Menu(Menu())); },
         kBesideText,
         [](Visitor& visitor) {
             visitor.Look();
             LookAtMenu(visitor, visitor.In(kPart, 12, 10));
         }},
        {"MenuOfForm", 300, 180,
         [](Form& form) {
             form.Menu(Menu()).Toolbar({3, Form::kToolbarGap, 3}).Add(Label(kPart, "H").At(9, 9, 50, 16));
         },
         kBesideText},
        {"MenuOfField", 200, 180, [](Form& form) { form.Add(MaskEdit(kPart).At(10, 10, 100, 21)); }, kBesideWords,
         [](Visitor& visitor) { LookAtMenu(visitor, visitor.In(kPart, 50, 10), VK_RBUTTON); }},
        {"Toolbar", 300, 50,
         [](Form& form) {
             form.Add(Toolbar(kPart, {1, Toolbar::kGap, 2})
                          .At(10, 10, 280, 24)
                          .Menu({{1, "H", MenuLook::WithCaption, picture::kBack},
                                 {2, "H", MenuLook::Plain, picture::kPrint}}));
         }},
        {"Ribbon", 300, 120,
         [](Form& form) {
             form.Add(Ribbon(kPart)
                          .At(10, 10, 280, 97)
                          .Menu({{"H", {{1, "H", MenuLook::WithCaption, picture::kBack}}},
                                 {"H",
                                  {{2, "H", MenuLook::LargeButton, kCup},
                                   {3, "H", MenuLook::LargeButton, picture::kMail}}}}));
         }},
        {"Tip", 200, 160, [](Form& form) { form.Add(PushButton(kPart, "H").At(10, 10, 80, 26).Tip("H")); }, kRounded,
         [](Visitor& visitor) {
             // The pointer has to rest for a while before the tip comes up, and the picture is
             // taken only then.
             Screen().Move(visitor.In(kPart, 40, 12)).Wait(1500);
             visitor.Look();
         }},
        {"Window", 300, 200, [](Form& form) { form.Add(Label(kPart, "H").At(10, 10, 80, 16)); }, kBesideText,
         [](Visitor& visitor) { visitor.Look(); }, true},
    };
}

// Where the user can grip something with the mouse, which the pointer shows.
std::vector<S_Kind> GetGrips()
{
    // Copies its arguments, as the function it returns is called long after they are gone. Both
    // ends of the way are in units within the same element.
    const auto feel = [](int32_t id, POINT from, POINT to) {
        return [=](Visitor& visitor) { visitor.Feel(visitor.In(id, from.x, from.y), visitor.In(id, to.x, to.y)); };
    };
    // RTF measures cells in twentieths of a point, 1440 to the inch: 1000 are 66.7 units and 2000
    // are 133.3. The way from 30 to 110 thus crosses the first border and ends before the second.
    constexpr char kCells[] = "{\\rtf1\\fs20\\trowd\\cellx1000\\cellx2000\\intbl H\\cell H\\cell\\row\\pard H\\par}";
    return {
        {"ColumnBorder", 300, 90,
         [](Form& form) {
             // The way from 70 to 130 crosses the border of the first column at 100 and stays
             // clear of the next one at 200, so it meets a single grip.
             form.Add(Table(kPart, 2).At(10, 10, 280, 70))
                 .Add(TextColumn(kPart + 1, "H", 100, {"H", "H"}).In(kPart).HasOwnWidth())
                 .Add(TextColumn(kPart + 2, "H", 100, {"H", "H"}).In(kPart).HasOwnWidth());
         },
         kBothRounded, feel(kPart, {70, 8}, {130, 8})},
        {"Splitter", 300, 90,
         [](Form& form) {
             form.Add(Splitter(kPart, kPart + 1, kPart + 2).At(10, 10, 280, 70).With(Splitter::kSideBySide).First(100));
         },
         kBothRounded, feel(kPart, {80, 40}, {130, 40})},
        {"Node", 300, 130,
         [](Form& form) {
             form.Add(Graph(kPart,
                            {{.id = 1, .text = "H", .x = 50, .y = 40, .width = 110, .height = 40, .isSelected = true}})
                          .At(10, 10, 280, 110));
         },
         kBothRounded, feel(kPart, {105, 10}, {105, 100})},
        {"EdgeOfPanel", 300, 130,
         [](Form& form) { form.Add(Panel(kPart).With(Panel::kDragRight).At(10, 10, 150, 100).Framed()); }, kBothRounded,
         feel(kPart, {130, 50}, {170, 50})},
        {"BorderInText", 300, 130, [=](Form& form) { form.Add(RichText(kPart, kCells).At(10, 10, 280, 100)); },
         kBothRounded, feel(kPart, {30, 15}, {110, 15})},
        {"EdgeOfWindow", 300, 200, [](Form& form) { form.Add(Label(kPart, "H").At(0, 0, 300, 100)); }, kBothRounded,
         feel(kPart, {280, 50}, {320, 50}), true},
    };
}

TEST(Scales, DISABLED_Alone)
{
    // Without the variable there is nothing to visit, for instance when somebody runs all disabled
    // tests by hand.
    const char* wanted = std::getenv(kWanted);
    if (!wanted)
        GTEST_SKIP() << "The other tests start this one.";
    std::istringstream words(wanted);
    bool isGrip = false;
    size_t index = 0;
    int dpi = 0, file = 0;
    // Reads the words in the order in which VisitElsewhere writes them. A change on one side needs
    // the same change on the other.
    words >> isGrip >> index >> dpi >> file;
    const std::vector<uint32_t> notes = Visit((isGrip ? GetGrips() : GetKinds())[index], dpi);
    const auto size = static_cast<ssize_t>(notes.size() * sizeof(uint32_t));
    // A failure here gives the process an exit status other than 0, and that is how the waiting
    // test learns of it.
    EXPECT_EQ(write(file, notes.data(), static_cast<size_t>(size)), size);
}

// The parameter is the number of dots per inch that is compared with 96.
class FineScreens : public testing::TestWithParam<int>
{
};

TEST_P(FineScreens, LookTheSame)
{
    const std::vector<S_Kind> kinds = GetKinds();
    for (size_t index = 0; index < kinds.size(); ++index) {
        const S_Kind& kind = kinds[index];
        // The pictures below point into these notes, which therefore have to stay until the
        // comparisons are done.
        const std::vector<uint32_t> before = VisitElsewhere(false, index, kDesignDpi),
                                    now = VisitElsewhere(false, index, GetParam());
        const std::vector<S_Picture> design = GetPictures(before), fine = GetPictures(now);
        // Ends the test for this resolution, as the pictures are compared in pairs. Places that
        // differ don't end it, so one run names them for all kinds.
        ASSERT_EQ(design.size(), fine.size()) << kind.name;
        for (size_t i = 0; i < design.size(); ++i) {
            Comparison comparison(design[i], fine[i], kind.tolerance);
            const std::vector<RECT> places = comparison.FindPlaces();
            for (const RECT& place : places)
                ADD_FAILURE() << kind.name << (i ? ", picture " + std::to_string(i + 1) : "") << ": what is at "
                              << place.left << ',' << place.top << " (" << place.right - place.left << " x "
                              << place.bottom - place.top << ") " << comparison.Explain(place);
            // Pictures are written even when nothing differs, so they can be looked at in any
            // case.
            if (const char* folder = std::getenv("SCALES_PICTURES"))
                comparison.Write(std::string(folder) + "/" + kind.name + std::to_string(i + 1) + ".ppm", places);
        }
    }
}

TEST_P(FineScreens, AreAsEasyToGrip)
{
    const std::vector<S_Kind> grips = GetGrips();
    for (size_t index = 0; index < grips.size(); ++index) {
        const S_Kind& grip = grips[index];
        const std::vector<uint32_t> design = VisitElsewhere(true, index, kDesignDpi),
                                    fine = VisitElsewhere(true, index, GetParam());
        ASSERT_EQ(design.size(), fine.size()) << grip.name;
        // Notes come in pairs, the beginning and the end of a grip. 280 and 320 are a width of 4
        // units; 286 and 319 on the finer screen are 3.3, and the difference of 0.7 is within 1.5.
        // Only widths are compared, not where the grip begins.
        for (size_t i = 1; i < design.size(); i += 2) {
            const double before = (design[i] - design[i - 1]) / 10.0, now = (fine[i] - fine[i - 1]) / 10.0;
            EXPECT_NEAR(now, before, grip.tolerance) << grip.name << ": the width of what the mouse can grip";
        }
    }
}

// One and a half times the dots makes halves of odd lengths, which have to be rounded, while twice
// the dots keeps them whole.
INSTANTIATE_TEST_SUITE_P(Elements, FineScreens, testing::Values(144, 192));

} // namespace scales_test
