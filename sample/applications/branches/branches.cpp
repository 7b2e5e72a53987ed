/*
 * Shows five towns on a map and in a list, and keeps the two in step. The map is a web page that
 * reports clicks with callHTMLClient; Answer receives them as values of the map element, and
 * selections in the list as events of their own. Both lead to Choose, which updates the labels and
 * the list and has the page mark the town. A town is known everywhere by its place in kBranches.
 */
#include "sample/applications/branches/branches.h"

#include "sample/elements/label.h"
#include "sample/elements/list_box.h"
#include "sample/elements/web_page.h"

#include <array>

namespace sample {

namespace {

enum : int32_t { kForm = 100, kMap = 201, kTowns = 202, kName = 203, kDetails = 204, kAll = 205 };
constexpr int32_t kMarked = 1; // the id of a request

struct S_Town
{
    const char* name;
    int x, y; // the place on the map
    int people;
    std::array<int, 4> sales; // of the four quarters, in thousands
};
// The order here is also the order of the list, of the circles and of the sales in the page. All
// three are built from this table, so a new town needs only a new entry.
constexpr std::array kBranches = {
    S_Town{"Seehafen", 78, 66, 42, {310, 420, 510, 380}},   S_Town{"Kornfeld", 230, 92, 12, {90, 110, 160, 120}},
    S_Town{"Altbrück", 160, 172, 65, {620, 640, 600, 790}}, S_Town{"Neumühle", 300, 206, 8, {60, 50, 70, 65}},
    S_Town{"Bergheim", 92, 268, 27, {280, 210, 190, 350}},
};

std::string Circle(size_t index)
{
    const S_Town& town = kBranches[index];
    const std::string x = std::to_string(town.x);
    const std::string number = std::to_string(index);
    // The radius grows by one for every six people, in whole numbers: 42 people give 14, 8 people
    // give 8. The space before "/>" is needed because the values have no quotes and would
    // otherwise take in the slash.
    return "<g class=town id=t" + number + " onclick=\"callHTMLClient('" + number + "')\"><circle cx=" + x +
           " cy=" + std::to_string(town.y) + " r=" + std::to_string(7 + town.people / 6) + " /><text x=" + x +
           " y=" + std::to_string(town.y + 32) + ">" + town.name + "</text></g>";
}

// The page draws its own chart: the server only tells it which town to show.
std::string MakeMap()
{
    std::string towns, sales;
    for (size_t i = 0; i < kBranches.size(); ++i) {
        towns += Circle(i);
        // The script gets one inner list for each town, such as [310,420,510,380,]. JavaScript
        // allows the comma after the last value.
        sales += '[';
        for (const int value : kBranches[i].sales)
            sales += std::to_string(value) + ',';
        sales += "],";
    }
    // A bar is a tenth of the sales high and stands on the line y = 400, so 790 reaches from 321
    // down to 400. The fourth bar ends at 230 + 3 * 34 + 26 = 358, within the width of 380.
    return R"(<!DOCTYPE html><html><head><title>Branches</title><style>
body { margin: 0; font: 12px Liberation Sans, sans-serif; background: #eef3e6; overflow: hidden }
svg { display: block; width: 100vw; height: 100vh }
.town { cursor: pointer } .town circle { fill: #3b7dbb; stroke: white; stroke-width: 2 }
.town:hover circle { fill: #5b9ddb } .town.chosen circle { fill: #d9642c }
text { text-anchor: middle; user-select: none } rect { fill: #d9642c }
</style></head><body><svg viewBox="0 0 380 420" preserveAspectRatio=xMinYMin overflow=visible>
<path d="M0 20 Q60 40 50 90 T0 180 Z" fill="#a9cfe8" />
<path d="M60 90 Q190 120 190 200 T380 330 l760 200" fill=none stroke="#a9cfe8" stroke-width=10 />
<path d="M78 66 L160 172 L300 206 M160 172 L92 268 M160 172 L230 92" fill=none stroke="#c9b98c" stroke-width=4 />)" +
           towns + R"(<g id=chart></g></svg><script>
const sales = [)" +
           sales + R"(];
function mark(town) {
  document.querySelectorAll('.town').forEach((one, i) => one.classList.toggle('chosen', i == town));
  document.getElementById('chart').innerHTML = sales[town].map((value, quarter) =>
    `<rect x=${230 + quarter * 34} y=${400 - value / 10} width=26 height=${value / 10} />` +
    `<text x=${243 + quarter * 34} y=${414}>Q${quarter + 1}</text>`).join('');
}
onload = () => callHTMLClient('shown');
</script></body></html>)";
}

std::vector<std::string> Names()
{
    std::vector<std::string> names;
    for (const S_Town& town : kBranches)
        names.push_back(town.name);
    return names;
}

} // namespace

Commands Branches::Start() const
{
    return Commands()
        .Language(kEnglish)
        .Fonts({"Open Sans 9", "Open Sans 12 bold"})
        .Show(Form(kForm, "Branches")
                  .Size(600, 440)
                  .Scrolls(kAll, 480, 340)
                  .Add(WebPage(kMap, MakeMap()).At(10, 10, 380, 420).Framed().Grows())
                  .Add(Label(kName, "Click on a town").Font(2).At(402, 10, 190, 24).MovesRight())
                  .Add(Label(kDetails, "").At(402, 38, 190, 40).MovesRight())
                  .Add(ListBox(kTowns, Names()).At(402, 90, 188, 120).Framed().MovesRight()));
}

void Branches::Choose(size_t town, Commands& commands)
{
    // A negative entry becomes a huge number when cast to size_t, so this one test refuses it too.
    if (town >= kBranches.size())
        return;
    const S_Town& chosen = kBranches[town];
    commands.Change(Update(kForm)
                        .Caption(kName, chosen.name)
                        .Caption(kDetails, std::to_string(chosen.people) + " people work here.")
                        .Set(kTowns, ListBox::Selected({static_cast<int32_t>(town)})));
    // The chosen circle and the chart change only through this call; a click in the page by itself
    // merely reports the town.
    commands.Ask(client::COM_OOB_Call, kMarked, WebPage::Script(kMap, "mark(" + std::to_string(town) + ")"));
}

void Branches::Answer(const S_Event& event, Commands& commands)
{
    if (event.IsCloseRequest())
        commands.CloseClient();
    if (event.IsSelectionOf(kTowns))
        Choose(static_cast<size_t>(event.GetEntry()), commands);
    // The word that the page sends after loading must be told apart first, as any other value is
    // read as the number of a town.
    if (event.IsValueOf(kMap) && event.GetText() == "shown")
        mbMapShown = true;
    else if (event.IsValueOf(kMap))
        Choose(static_cast<size_t>(event.GetDouble()), commands);
}

} // namespace sample
