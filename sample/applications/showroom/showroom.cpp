/*
 * Builds the form of a car configurator and keeps price, explanations and plates up to date as
 * events arrive. Start draws the form from the option arrays and the present choices; Answer
 * changes mSeat, mColour or mExtras and sends back the price with whatever else is new. The row of
 * an event is used as an index into these arrays, so their order is the order on the screen. The
 * plates are stored nowhere: the first hundred go out with the form, and others are computed when
 * the table asks for them.
 */
#include "sample/applications/showroom/showroom.h"

#include "sample/elements/configuration_box.h"
#include "sample/elements/database_table.h"
#include "sample/elements/label.h"
#include "sample/elements/push_button.h"
#include "sample/formats.h"

namespace sample {

namespace {

enum Id : int32_t {
    kForm = 100,
    kAll = 106,
    // The columns of a box take the numbers after it, so for the seats 111 to 114 are in use, with
    // kSeatMarks as 112. The colours follow the same pattern from 120.
    kSeats = 110,
    kSeatMarks = 112,
    kColours = 120,
    kColourMarks = 122,
    kExtras = 130,
    kExtraMarks = 131,
    // Five extras take 135 to 139. More than fifteen would run into kPlates.
    kExplanation = 135, // the first of these; there is one for each extra
    kPlates = 150,
    kPlateNames = 151,
    kPrice = 160,
    kNews = 161,
};
constexpr int32_t kEuro = 5, kExplains = 9; // the id of a format, and the number of a picture that every client has

struct S_Option
{
    const char* name;
    double price;
    const char* explanation;
};
constexpr S_Option kSeatOptions[] = {{"Wool", 0, "Warm in winter, cool in summer."},
                                     {"Leather", 900, "Easy to clean."},
                                     {"Cork", 450, "Light, and it grows again."}};
constexpr S_Option kColourOptions[] = {
    {"White", 0, "Stays cool."}, {"Red", 250, "Is seen."}, {"Dark green", 300, "Hides in the woods."}};
// mExtras in the header has five entries to match. GetPrice uses its size to walk through this
// array, so both must grow or shrink together.
constexpr S_Option kExtraOptions[] = {{"Radio", 150, "Five stations."},
                                      {"Roof rack", 220, "Carries two canoes."},
                                      {"Heated mirrors", 90, "No more scratching."},
                                      {"Spare wheel", 120, "One never knows."},
                                      {"Dog blanket", 35, "The dog will like it."}};
constexpr int32_t kBasePrice = 21500;
// Two letters and three digits: 676000 plates, from FR-AA 000 to FR-ZZ 999.
constexpr int32_t kFreePlates = 26 * 26 * 1000;

// The member pointer picks what is listed. Prices stay doubles, while the const char pointers
// become strings.
template <size_t N, class Value> auto ListOf(const S_Option (&options)[N], Value S_Option::*member)
{
    std::vector<std::conditional_t<std::is_same_v<Value, double>, double, std::string>> list;
    for (const S_Option& option : options)
        list.emplace_back(option.*member);
    return list;
}

// chosen must be below count, as it is used as an index.
std::vector<bool> OnlyOne(size_t count, size_t chosen)
{
    std::vector<bool> marks(count);
    marks[chosen] = true;
    return marks;
}

// The last three digits count fastest, then the second letter, then the first. 27005 gives FR-BB
// 005: 27005 / 26000 is 1, and 27005 / 1000 is 27, which the modulo wraps to 1.
std::string GetPlate(int32_t number)
{
    const auto letter = [](int32_t index) { return static_cast<char>('A' + index % 26); };
    const std::string digits = std::to_string(number % 1000);
    return std::string("FR-") + letter(number / 26000) + letter(number / 1000) + " " +
           std::string(3 - digits.size(), '0') + digits;
}

// end is exclusive and may lie beyond the last plate. From 675950 to 676050 only 50 plates are
// listed, and the window is told that number and not the one asked for.
void ShowPlates(Update& update, int32_t first, int32_t end)
{
    std::vector<std::string> plates;
    for (int32_t i = first; i < std::min(end, kFreePlates); ++i)
        plates.push_back(GetPlate(i));
    update.Set(kPlates, DatabaseTable::Window(first, static_cast<int32_t>(plates.size())))
        .Set(kPlateNames, DatabaseColumn::Cells(plates));
}

std::string FormatPrice(int32_t price)
{
    return "Price  " + std::to_string(price) + " EUR";
}

} // namespace

int32_t Showroom::GetPrice() const
{
    double price = kBasePrice + kSeatOptions[mSeat].price + kColourOptions[mColour].price;
    for (size_t i = 0; i < mExtras.size(); ++i)
        price += mExtras[i] ? kExtraOptions[i].price : 0;
    // All prices above are whole numbers, so the cast cuts nothing off.
    return static_cast<int32_t>(price);
}

Commands Showroom::Start() const
{
    constexpr int32_t kWhite = 0xFFFFFF;
    // The 3 here and in the calls of OnlyOne is the length of kSeatOptions and of kColourOptions,
    // and must change with them.
    const std::vector<int32_t> symbols(3, kExplains);
    Form form = Form(kForm, "Showroom").Size(640, 426).Scrolls(kAll, 600, 418);
    form.Add(Label(105, "Seats").At(16, 14, 100, 16))
        .Add(ConfigurationBox(kSeats, 4, 3).At(16, 32, 290, 90).Framed().Colours(0, kWhite))
        .Add(SymbolColumn(kSeats + 1, 20, symbols).In(kSeats).Colours(0, kWhite))
        .Add(ChoiceColumn(kSeatMarks, 22, OnlyOne(3, mSeat)).In(kSeats).Colours(0, kWhite))
        .Add(OptionColumn(kSeats + 3, "Material", 130, ListOf(kSeatOptions, &S_Option::name))
                 .In(kSeats)
                 .Colours(0, kWhite))
        .Add(PriceColumn(kSeats + 4, "Price", 110, ListOf(kSeatOptions, &S_Option::price), kEuro)
                 .In(kSeats)
                 .ReadOnly()
                 .Colours(0, kWhite))
        .Add(Label(102, "Colour").At(16, 134, 100, 16))
        .Add(ConfigurationBox(kColours, 4, 3).Folds().At(16, 152, 290, 24).Framed().Colours(0, kWhite))
        .Add(SymbolColumn(kColours + 1, 20, symbols).In(kColours).Colours(0, kWhite))
        .Add(ChoiceColumn(kColourMarks, 0, OnlyOne(3, mColour)).In(kColours).Colours(0, kWhite))
        .Add(OptionColumn(kColours + 3, "Colour", 130, ListOf(kColourOptions, &S_Option::name))
                 .In(kColours)
                 .Colours(0, kWhite))
        .Add(PriceColumn(kColours + 4, "Price", 110, ListOf(kColourOptions, &S_Option::price), kEuro)
                 .In(kColours)
                 .ReadOnly()
                 .Colours(0, kWhite));

    // Each extra has a button in its row.
    const auto count = static_cast<int32_t>(std::size(kExtraOptions));
    form.Add(Label(103, "Extras").At(16, 188, 100, 16))
        .Add(Table(kExtras, count).At(16, 206, 290, 172).Framed().Colours(0, kNone))
        .Add(CheckColumn(kExtraMarks, "", 24, mExtras).In(kExtras).KeepsWidth())
        .Add(TextColumn(kExtraMarks + 1, "Extra", 130, ListOf(kExtraOptions, &S_Option::name)).In(kExtras))
        .Add(TextColumn(kExtraMarks + 2, "", 80, std::vector<std::string>(mExtras.size())).In(kExtras).KeepsWidth());
    // The buttons get no position of their own. Their numbers are collected in the order of the
    // extras and handed to the third column of the table by the update below.
    std::vector<int32_t> buttons;
    for (int32_t i = 0; i < count; ++i) {
        buttons.push_back(kExplanation + i);
        form.Add(PushButton(kExplanation + i, "What is it?").In(kExtras).At(0, 0, 80, 22));
    }

    form.Add(Label(104, "Number plate: all that are free").At(330, 14, 250, 16))
        .Add(DatabaseTable(kPlates, kFreePlates).At(330, 32, 294, 346).Framed().Grows())
        .Add(DatabaseColumn(kPlateNames, "Plate", 200).In(kPlates))
        .Add(Label(kNews, "Symbols and buttons explain what they stand for.").At(16, 394, 400, 16).MovesDown())
        .Add(Label(kPrice, FormatPrice(GetPrice()))
                 .At(480, 392, 144, 18)
                 .Font(2)
                 .With(Label::kRight)
                 .MovesDown()
                 .MovesRight());
    Update update(kForm);
    update.Set(kExtras, Table::CellElements(kExtraMarks + 2, buttons));
    ShowPlates(update, 0, 100);
    // Fonts and formats go ahead of the form that refers to them, and the update comes after it,
    // since it addresses elements that the form creates.
    return Commands()
        .Language(kEnglish)
        .Fonts({"Open Sans 9", "Open Sans 10 B"})
        .Formats({{kEuro, format::kWholeCurrency}})
        .Show(form)
        .Change(update);
}

// The first test that fits decides. Apart from a close request, each event is answered with the
// price, whether or not it has changed.
void Showroom::Answer(const S_Event& event, Commands& commands)
{
    if (event.IsCloseRequest()) {
        commands.CloseClient();
        return;
    }
    Update update(kForm);
    // A negative row turns into a huge number here, so the comparisons with 3 and with the size of
    // mExtras reject it too.
    const auto row = static_cast<size_t>(event.GetRow());
    // A row beyond the third counts as the third, which keeps the index valid for GetPrice.
    if (event.IsSelectionOf(kSeats) || event.IsSelectionOf(kColours))
        (event.element == kSeats ? mSeat : mColour) = std::min<size_t>(row, 2);
    else if ((event.IsClick(kSeats) || event.IsClick(kColours)) && row < 3) {
        update.Caption(kNews, (event.element == kSeats ? kSeatOptions : kColourOptions)[row].explanation);
    } else if (event.IsCellOf(kExtraMarks) && row < mExtras.size()) {
        mExtras[row] = event.IsOn();
    } else if (event.element >= kExplanation && event.element < kExplanation + static_cast<int32_t>(mExtras.size()) &&
               event.IsClick(event.element)) {
        // The distance from the first button is the index of the extra: 137 - 135 is 2, the heated
        // mirrors.
        update.Caption(kNews, kExtraOptions[event.element - kExplanation].explanation);
    } else if (const auto wanted = DatabaseTable::GetWanted(event)) {
        ShowPlates(update, wanted->first, wanted->end);
    }
    update.Caption(kPrice, FormatPrice(GetPrice()));
    commands.Change(update);
}

} // namespace sample
