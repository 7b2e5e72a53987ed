// Somebody works in a table as in a spreadsheet: types quickly, goes on with Tab, Return and arrows, chooses from
// lists, pastes what Calc puts on the clipboard, sorts and scrolls, in German or in English. Meanwhile the server takes
// its time, and says again what it knows. In the end it has just what was meant, and so do the cells.
//
//     SHEETS=1-10000         all of these
//     SHEETS=17              one, with its story

#include "tests/control/game/hand.h"
#include "tests/control/game/wire.h"

#include "tests/client_run.h"

#include "base/values/country_entry.h"
#include "base/values/date.h"
#include "sample/elements/table.h"
#include "sample/formats.h"
#include "table_elements/table.h"

#include "platform/exchange/clipboard.h"
#include "platform/system/code_pages.h"
#include "platform/testing/pace.h"
#include "platform/window/input.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <iostream>
#include <map>
#include <sstream>

namespace game {

namespace {

using sample::Commands;
using sample::S_Change;
using sample::S_Event;
using sample::Update;

constexpr int32_t kForm = 100, kList = 200, kRows = 12;
enum Format : int32_t { kWhole = 11, kDecimals, kEuro, kDay, kMask };
enum Column : int32_t {
    kText = 1,
    kNumber,
    kPieces,
    kPrice,
    kDate,
    kSize,
    kWay,
    kCode,
    kCheck,
    kRate,
    kFee,
    kDue,
    kEnd
};

std::string NumberText(double number)
{
    return std::isnan(number) ? "" : std::to_string(number);
}

std::string DayText(int32_t year, int32_t month, int32_t day)
{
    return NumberText(client::C_DateTime(client::C_Date::FromYmd(year, month, day), 0, 0, 0).ToDouble(false));
}

// --- What the columns are -------------------------------------------------------------------------------------------

struct S_Column
{
    const char* caption;
    int32_t type, format;
    char value; // of the event
    std::string start;
    std::vector<std::string> entries{}; // of its list
    bool sorts = false;

    bool IsListOnly() const { return type >= 0x10000; }
};

const S_Column& Describe(int32_t column)
{
    static const std::vector<std::string> sizes{"small", "medium", "large"}, numbers{"1", "2.5", "10"};
    static const std::map<int32_t, S_Column> columns{
        {kText, {"Text", 258, sample::kAnyText, 't', "old", {}, true}},
        {kNumber, {"Number", 257, kDecimals, 'd', NumberText(12), {}, true}},
        {kPieces, {"Pieces", 257, kWhole, 'd', NumberText(3)}},
        {kPrice, {"Price", 264, kEuro, 'd', NumberText(10)}},
        {kDate, {"Day", 260, kDay, 'd', DayText(2026, 1, 2), {}, true}},
        {kSize, {"Size", 0x1002, sample::kAnyText, 't', "medium", sizes}},
        {kWay, {"Way", 0x10002, sample::kAnyText, 't', "medium", sizes}},
        {kCode, {"Code", 258, kMask, 't', "98-76"}},
        {kCheck, {"OK", 2, 0, 'c', "0"}},
        {kRate, {"Rate", 0x1001, kDecimals, 'd', NumberText(1), numbers}},
        {kFee, {"Fee", 0x1008, kEuro, 'd', NumberText(2.5), numbers}},
        {kDue, {"Due", 0x1004, kDay, 'd', DayText(2026, 1, 2), {DayText(2026, 2, 1), DayText(2027, 3, 1)}}},
    };
    return columns.at(column);
}

template <char kValue> class SheetColumn : public sample::ColumnOf<SheetColumn<kValue>>
{
    using Base = sample::ColumnOf<SheetColumn<kValue>>;

public:
    static constexpr sample::S_EventFields kEvents[] = {
        {client::COM_CB_SelectionChanged, "row:i entry:i", sample::Happening::Cell},
        {client::COM_TAB_ContentChanged,
         kValue == 'd'   ? "row:i d"
         : kValue == 't' ? "row:i t"
                         : "row:i value:c",
         sample::Happening::Cell}};

    SheetColumn(int32_t column, const std::vector<std::string>& values)
        : Base(kList + column, Describe(column).type, Describe(column).caption, 70, WithEntries(column, values), 0)
    {
        this->In(kList).HasOwnWidth();
        if (Describe(column).sorts)
            this->With(Base::kSortable);
    }

    static S_Change Cells(int32_t column, const std::vector<std::string>& values)
    {
        if constexpr (kValue == 't')
            return Base::WithFormat(Base::TextCells(values), values.size(), Describe(column).format);
        std::vector<double> numbers;
        std::ranges::transform(values, std::back_inserter(numbers), [](const std::string& value) {
            return value.empty() ? std::nan("") : std::stod(value);
        });
        if constexpr (kValue == 'd')
            return Base::FormattedCells(numbers, Describe(column).format);
        return sample::CheckColumn::Cells({numbers.begin(), numbers.end()});
    }

private:
    static S_Change WithEntries(int32_t column, const std::vector<std::string>& values)
    {
        const S_Change cells = Cells(column, values);
        return {0x80000 | cells.groups, [cells, entries = Describe(column).entries](C_Buffer& buffer) {
                    std::string lines;
                    for (const std::string& entry : entries)
                        lines += (lines.empty() ? "" : "\n") + entry;
                    sample::WriteText(buffer, lines);
                    cells.fields(buffer);
                }};
    }
};

sample::Element MakeColumn(int32_t column, const std::vector<std::string>& values)
{
    switch (Describe(column).value) {
    case 't': return SheetColumn<'t'>(column, values);
    case 'd': return SheetColumn<'d'>(column, values);
    default: return SheetColumn<'c'>(column, values);
    }
}

S_Change MakeCells(int32_t column, const std::vector<std::string>& values)
{
    switch (Describe(column).value) {
    case 't': return SheetColumn<'t'>::Cells(column, values);
    case 'd': return SheetColumn<'d'>::Cells(column, values);
    default: return SheetColumn<'c'>::Cells(column, values);
    }
}

// --- What people enter ----------------------------------------------------------------------------------------------

struct S_Entry
{
    const char16_t* german;
    const char16_t* english;
    std::string value;
};

const std::vector<S_Entry>& GetTyped(int32_t column)
{
    static const std::vector<S_Entry> texts{
        {u"two words", u"two words", "two words"}, {u"x", u"x", "x"}, {u"A&B", u"A&B", "A&B"}, {u"1,5", u"1.5", ""}};
    static const std::vector<S_Entry> numbers{
        {u",75", u".75", NumberText(.75)},
        {u"-12,5", u"-12.5", NumberText(-12.5)},
        {u"1234,5", u"1234.5", NumberText(1234.5)},
        {u"7", u"7", NumberText(7)},
        {u"0", u"0", NumberText(0)},
        {u"x8", u"x8", NumberText(8)},
    };
    static const std::vector<S_Entry> pieces{
        {u"42", u"42", NumberText(42)}, {u"-7", u"-7", NumberText(-7)}, {u"0", u"0", NumberText(0)}};
    static const std::vector<S_Entry> days{{u"24.12.2026", u"12/24/2026", DayText(2026, 12, 24)},
                                           {u"03042024", u"04032024", DayText(2024, 4, 3)},
                                           {u"1.2.2025", u"2/1/2025", DayText(2025, 2, 1)}};
    static const std::vector<S_Entry> sizes{{u"mine", u"mine", "mine"}, {u"small", u"small", "small"}};
    static const std::vector<S_Entry> ways{{u"s", u"s", "small"}, {u"l", u"l", "large"}, {u"me", u"me", "medium"}};
    static const std::vector<S_Entry> codes{{u"1234", u"1234", "12-34"}, {u"q5678", u"q5678", "56-78"}};
    switch (column) {
    case kText: return texts;
    case kPieces: return pieces;
    case kDate:
    case kDue: return days;
    case kSize: return sizes;
    case kWay: return ways;
    case kCode: return codes;
    default: return numbers;
    }
}

// As Calc copies one cell or several.
const std::vector<S_Entry>& GetPasted(int32_t column)
{
    static const std::vector<S_Entry> texts{{u"two words", u"two words", "two words"}};
    static const std::vector<S_Entry> numbers{
        {u"1.234,50 \u20AC", u"$1,234.50", NumberText(1234.5)},
        {u"-1.234,50", u"-1,234.50", NumberText(-1234.5)},
        {u"12,00\t34,00\n", u"12.00\t34.00\n", NumberText(12)},
        {u"7\n8\n", u"7\n8\n", NumberText(7)},
    };
    static const std::vector<S_Entry> pieces{{u"1.234", u"1,234", NumberText(1234)},
                                             {u"12\t34\n", u"12\t34\n", NumberText(12)}};
    static const std::vector<S_Entry> days{{u"24.12.2026", u"12/24/2026", DayText(2026, 12, 24)},
                                           {u"24. Dezember 2026", u"December 24, 2026", DayText(2026, 12, 24)},
                                           {u"24.12.2026\t1\n", u"12/24/2026\t1\n", DayText(2026, 12, 24)}};
    static const std::vector<S_Entry> codes{{u"12-34", u"12-34", "12-34"}};
    switch (column) {
    case kText:
    case kSize: return texts;
    case kPieces: return pieces;
    case kDate:
    case kDue: return days;
    case kCode: return codes;
    default: return numbers;
    }
}

// --- The person, and the server -------------------------------------------------------------------------------------

class Clerk : public Wire::Server
{
public:
    Clerk(uint32_t seed, bool isTold)
        : mDice(seed)
        , mbIsTold(isTold)
        , mbIsGerman(mDice.OneIn(2))
    {
        const std::string day = mbIsGerman ? "1dd.MM.yyyy" : "1MM/dd/yyyy";
        sample::Form form = sample::Form(kForm, "Sheet").Size(780, 200);
        form.Shortcut(sample::Key::Enter).Shortcut(sample::Key::Escape);
        form.Add(sample::Table(kList, kRows).At(0, 0, 780, 200));
        for (int32_t column = kText; column < kEnd; ++column) {
            for (int32_t row = 0; row < kRows; ++row)
                mMeant[{column, row}] = Describe(column).start;
            form.Add(MakeColumn(column, GetKnown(column)));
        }
        mKnown = mMeant;
        const Commands start = Commands()
                                   .Fonts({"Arial 8"})
                                   .Formats({{kWhole, sample::format::kWhole},
                                             {kDecimals, sample::format::kTwoDigits},
                                             {kEuro, sample::format::kCurrency},
                                             {kDay, day},
                                             {kMask, "1##-##"}})
                                   .Show(form);
        sample::Server greeter(start);
        mRun.emplace(greeter, 800, 230);
        client::C_LaenderCache_Eintrag country(mbIsGerman ? 49 : 44);
        country.currencyDecimalSeparator = country.decimalSeparator = mbIsGerman ? ',' : '.';
        country.currencyDecimals = 2;
        country.longMonths[11] = mbIsGerman ? "Dezember" : "December";
        C_Buffer countries;
        countries.WriteInt32(1);
        country.WriteNested(countries);
        greeter.Send(Commands().Ask(client::COM_OOB_UpdateLaenderCache, 1, countries).Language(mbIsGerman ? 49 : 44));
        mRun->Controller().SendHeartbeat(true);
        platform::Screen().Run();
        auto wire = std::make_unique<Wire>(*this);
        wire->Know(start.GetNews());
        mRun->Controller().TakeTransport(std::move(wire));
    }

    std::string Work()
    {
        const int steps = 20;
        for (int step = 0; step < steps; ++step) {
            Decide();
            while (!mDeeds.empty())
                LiveFor(mDeeds.front().pause, false);
            LiveFor(2000, false);
            mRun->Controller().SendHeartbeat(true);
            LiveFor(100, false);
            if (const std::string fault = Compare(); !fault.empty())
                return fault;
        }
        return {};
    }

private:
    using Place = std::pair<int32_t, int32_t>; // column, and row of the server
    using Values = std::map<Place, std::string>;
    struct S_Deed
    {
        std::string what;
        uint32_t pause;
        std::function<void()> act;
        bool isElsewhere = false; // in another program, when this one has taken all that was typed
    };

    C_Feme_Tabelle& Table() { return dynamic_cast<C_Feme_Tabelle&>(*mRun->Controller().FindElement(kList)); }

    // --- What he means to do ---

    void Plan(std::string what, std::function<void()> act, int pause = 60)
    {
        mDeeds.push_back({std::move(what), static_cast<uint32_t>(pause + mDice.UpTo(120)), std::move(act)});
    }
    void PlanKey(const char* name, int key, std::initializer_list<int> held = {})
    {
        Plan(std::string("presses ") + name,
             [key, held = std::vector(held)] { held.empty() ? hand::Press(key) : hand::Press(key, {held.front()}); });
    }
    void PlanTyping(const char16_t* text)
    {
        for (; *text; ++text)
            Plan("types " + platform::Utf8FromWide({text, 1}), [letter = *text] { hand::Type({&letter, 1}); });
    }
    const char16_t* InHisLanguage(const S_Entry& entry) const { return mbIsGerman ? entry.german : entry.english; }

    POINT PointOf(int32_t column, int32_t place)
    {
        Table().EnsureCellVisible(column, place);
        platform::Screen().Run();
        const platform::CRect cell = Table().GetCellRect(column, place);
        POINT point{std::min(cell.left + 10, cell.right - 1), cell.CenterPoint().y};
        platform::ClientToScreen(Table().m_hWnd, &point);
        return point;
    }

    void Decide()
    {
        mOrder.clear();
        for (int32_t place = 0; place < kRows; ++place)
            mOrder.push_back(Table().DisplayToRow(place));
        int32_t column, place;
        const bool goesOn = Table().GetCurrentCell(column, place) && !mDice.OneIn(3);
        if (!goesOn) {
            column = kText + mDice.UpTo(kEnd - kText);
            place = mDice.UpTo(kRows);
            Plan(
                "clicks " + Name(column, place), [this, column, place] { hand::Click(PointOf(column, place)); }, 700);
            if (column == kCheck)
                Toggle(column, place);
        }
        mbIsEditing = !goesOn ? column != kCheck : Table().GetEditedCell() != nullptr;
        for (int count = 1 + mDice.UpTo(4); count > 0; --count) {
            Enter(column, place);
            if (!Leave(column, place))
                break;
        }
    }

    void Toggle(int32_t column, int32_t place)
    {
        std::string& value = mMeant[{column, mOrder[static_cast<size_t>(place)]}];
        value = value == "0" ? "1" : "0";
    }

    void Enter(int32_t column, int32_t place)
    {
        std::string& value = mMeant[{column, mOrder[static_cast<size_t>(place)]}];
        if (column == kCheck) {
            if (mDice.OneIn(2)) {
                PlanKey("Space", VK_SPACE);
                Toggle(column, place);
            }
            return;
        }
        const bool wasEditing = std::exchange(mbIsEditing, true);
        switch (Describe(column).IsListOnly() ? 5 + mDice.UpTo(5) : mDice.UpTo(10)) {
        case 0: mbIsEditing = wasEditing; return; // he only came by
        case 1: {                                 // and thinks better of it
            PlanTyping(InHisLanguage(mDice.Pick(GetTyped(column))));
            PlanKey("Escape", VK_ESCAPE);
            mbIsEditing = false;
            return;
        }
        case 2: {
            const S_Entry& pasted = mDice.Pick(GetPasted(column));
            Plan("copies " + platform::Utf8FromWide(InHisLanguage(pasted)),
                 [text = InHisLanguage(pasted)] { platform::SetClipboardText(text); });
            mDeeds.back().isElsewhere = true;
            PlanKey("Ctrl+V", 'V', {VK_CONTROL});
            value = pasted.value;
            return;
        }
        default: {
            const S_Entry& typed = mDice.Pick(GetTyped(column));
            PlanTyping(InHisLanguage(typed));
            value = typed.value.empty() ? platform::Utf8FromWide(InHisLanguage(typed)) : typed.value;
        }
        }
    }

    // False: he looks where he is.
    bool Leave(int32_t& column, int32_t& place)
    {
        const bool wasEditing = std::exchange(mbIsEditing, false);
        const bool isDate = column == kDate || column == kDue, isList = Describe(column).IsListOnly();
        switch (mDice.UpTo(6)) {
        case 0:
            PlanKey("Return", VK_RETURN);
            mShortcuts += !wasEditing; // of the form, and nothing else
            return false;
        case 1:
            PlanKey("Shift+Tab", VK_TAB, {VK_SHIFT});
            if (--column < kText) {
                column = kEnd - 1;
                place = (place + kRows - 1) % kRows;
            }
            return true;
        case 2:
            if (isDate || isList)
                break;
            PlanKey("Down", VK_DOWN);
            place = std::min(place + 1, kRows - 1);
            return true;
        default: break;
        }
        PlanKey("Tab", VK_TAB);
        if (++column == kEnd) {
            column = kText;
            place = (place + 1) % kRows;
        }
        return true;
    }

    // --- Time passes ---

    void LiveFor(uint32_t time, bool isWaiting)
    {
        constexpr uint32_t kLook = 50;
        const uint32_t begin = platform::GetTickCount();
        while (platform::GetTickCount() - begin < time) {
            const uint32_t left = time - (platform::GetTickCount() - begin);
            const uint32_t step = std::min({left, kLook, mDeeds.empty() ? kLook : mDeeds.front().pause});
            mStage.Clock().Advance(step);
            if (!mDeeds.empty() && isWaiting && mDeeds.front().isElsewhere)
                mDeeds.front().pause += step;
            if (!mDeeds.empty() && (mDeeds.front().pause -= step) == 0) {
                const S_Deed deed = std::move(mDeeds.front());
                mDeeds.erase(mDeeds.begin());
                Tell("  The person " + deed.what);
                deed.act();
            }
            if (isWaiting)
                mRun->Controller().ContinueWaiting(FD_READ, platform::GetTickCount() - begin);
            else
                platform::Screen().Run();
        }
    }

    // --- The server ---

    std::vector<std::string> GetKnown(int32_t column) const
    {
        std::vector<std::string> values;
        for (int32_t row = 0; row < kRows; ++row)
            values.push_back(mKnown.contains({column, row}) ? mKnown.at({column, row}) : Describe(column).start);
        return values;
    }

    void Hear(const S_Event& event) override
    {
        std::ostringstream text;
        text << event;
        Tell("    The server hears " + text.str());
        const int32_t column = event.element - kList;
        mShortcuts -= event.code == client::COM_DoShortcut;
        if (column < kText || column >= kEnd)
            return;
        const Place place{column, static_cast<int32_t>(event.numbers.empty() ? 0 : event.GetNumber())};
        if (event.code == client::COM_TAB_ContentChanged) {
            const char value = Describe(column).value;
            mKnown[place] = value == 't'   ? event.GetText()
                            : value == 'd' ? NumberText(std::stod(event.GetText()))
                                           : std::to_string(event.GetNumber(1));
        } else if (event.code == client::COM_CB_SelectionChanged && Describe(column).IsListOnly()) {
            mKnown[place] = Describe(column).entries.at(static_cast<size_t>(event.GetNumber(1)));
            mToAnswer = column;
        }
    }

    void KeepWaiting() override
    {
        constexpr uint32_t kDelays[] = {10, 50, 200, 500}; // after which nobody wonders
        LiveFor(mDice.Pick(kDelays), true);
        Tell("    The server answers.");
    }

    Commands Say() override
    {
        Update update(kForm);
        if (const int32_t column = std::exchange(mToAnswer, 0))
            update.Set(kList + column, MakeCells(column, GetKnown(column)));
        else if (mDice.OneIn(3)) {
            const int32_t again = kText + mDice.UpTo(kEnd - kText);
            Tell("    It repeats column " + std::to_string(again));
            update.Set(kList + again, MakeCells(again, GetKnown(again)));
        } else
            return {};
        return Commands().Change(update);
    }
    void OnAnswerArrives() override {}

    // --- What is there ---

    std::string GetShown(const Place& place)
    {
        C_Gui_TabField* cell = Table().GetField(place.first, Table().RowToDisplay(place.second));
        if (client::AsNumberCell(cell))
            return NumberText(client::AsNumberCell(cell)->GetValue());
        if (client::AsCurrencyCell(cell))
            return NumberText(client::AsCurrencyCell(cell)->GetValue());
        return client::AsDateCell(cell) ? NumberText(client::AsDateCell(cell)->GetDate())
                                        : platform::Utf8FromWide(cell->GetText().GetView());
    }

    std::string Compare()
    {
        for (const auto& [place, value] : mMeant) {
            const std::string shown = GetShown(place);
            if (shown != value || mKnown[place] != value)
                return Name(place.first, Table().RowToDisplay(place.second)) + " should be \"" + value +
                       "\", shows \"" + shown + "\", and the server has \"" + mKnown[place] + '"';
        }
        return mShortcuts > 0 ? "a shortcut is lost" : mShortcuts < 0 ? "a key of a cell was one of the form, too" : "";
    }

    static std::string Name(int32_t column, int32_t place)
    {
        return std::string(Describe(column).caption) + " in row " + std::to_string(place);
    }
    void Tell(const std::string& text) const
    {
        if (mbIsTold)
            std::cout << platform::GetTickCount() << ": " << text << std::endl;
    }

    platform::TestStage mStage;
    const platform::HurryScope mHurry;
    Dice mDice;
    const bool mbIsTold, mbIsGerman;
    std::optional<ClientRun> mRun;
    std::vector<S_Deed> mDeeds;  // that are still to come
    std::vector<int32_t> mOrder; // the rows of the server, from the top
    Values mMeant, mKnown;
    int32_t mToAnswer = 0; // the column from whose list something was chosen
    bool mbIsEditing = false;
    int mShortcuts = 0; // of the form, that the server is still to hear of
};

TEST(Sheets, HaveWhatWasMeant)
{
    constexpr uint32_t kUsual = 20;
    const char* const wanted = std::getenv("SHEETS");
    std::istringstream text(wanted ? wanted : "1-" + std::to_string(kUsual));
    uint32_t first = 1, last = 0;
    char separator = 0;
    text >> first >> separator >> last;
    const bool isOne = separator != '-';
    std::vector<uint32_t> faulty;
    for (uint32_t seed = first; seed <= (isOne ? first : last); ++seed) {
        if (const std::string fault = Clerk(seed, isOne).Work(); !fault.empty()) {
            std::cout << "SHEETS=" << seed << ": " << fault << std::endl;
            faulty.push_back(seed);
        }
    }
    EXPECT_TRUE(faulty.empty()) << faulty.size() << " sheets";
}

} // namespace

} // namespace game
