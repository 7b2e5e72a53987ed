// Random visits to the samples are recorded, replayed against a new server, and recorded again during the replay. Both
// recordings must be equal, and both servers must get the same events. random_visit.h names the variables that choose
// other visits. If PICTURES names a folder, forms that looked different are written there, before and after.

#include "tests/testlink/random_visit.h"

#include "sample/applications/address_book/address_book.h"
#include "sample/applications/boiler/boiler.h"
#include "sample/applications/branches/branches.h"
#include "sample/applications/kinds/kinds.h"
#include "sample/applications/letter/letter.h"
#include "sample/applications/office/office.h"
#include "sample/applications/order_desk/order_desk.h"
#include "sample/applications/planner/planner.h"
#include "sample/applications/showroom/showroom.h"
#include "sample/applications/stock/stock.h"
#include "sample/applications/workplace/workplace.h"
#include "sample/applications/workshop/workshop.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/currency_edit.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/long_text.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/table.h"
#include "sample/formats.h"

#include <fstream>

#include <gtest/gtest.h>

using namespace client;
using namespace sample;
using namespace random_visit;

namespace random_visits_test {

// Returns the first lines that differ, with the elements that they belong to.
std::string FindOtherLook(const std::string& before, const std::string& after, bool withPictures)
{
    std::istringstream was(before), is(after);
    std::string element, oldLine, newLine, found;
    for (int left = 4; left > 0 && std::getline(was, oldLine);) {
        std::getline(is, newLine);
        const bool isCompared = withPictures || !oldLine.starts_with("<SSS>");
        if (oldLine != newLine && isCompared && left-- > 0)
            found += element + '\n' + oldLine + "\n   is now\n" + newLine + '\n';
        if (oldLine.starts_with("<FE "))
            element = oldLine;
    }
    return found;
}

void ShowPictures(const S_Visit& recorded, const S_Visit& replayed, uint32_t seed)
{
    const char* const folder = std::getenv("PICTURES");
    for (int32_t step = 0; folder && step < recorded.told->lists[2].GetCount(); ++step) {
        if (3 * step + 1 >= replayed.told->lists[0].GetCount())
            return;
        const std::string before = Unpack(recorded.told->lists[0][step]);
        const std::string after = Unpack(replayed.told->lists[0][3 * step + 1]);
        for (size_t oldAt = 0, newAt = 0; oldAt != before.npos && newAt != after.npos;) {
            const std::string was = FindElement(before, "<SSS>", oldAt), is = FindElement(after, "<SSS>", newAt);
            if (was == is)
                continue;
            const std::string start = folder + std::string("/") + std::to_string(seed) + '-' + std::to_string(step);
            for (const auto& [visit, name, end] :
                 {std::tuple(&recorded, was, "-before.png"), std::tuple(&replayed, is, "-after.png")}) {
                if (const auto png = visit->pictures.find(name); png != visit->pictures.end())
                    std::ofstream(start + end, std::ios::binary) << png->second;
            }
            return;
        }
    }
}

std::string FindDifference(const S_Visit& recorded, const S_Visit& replayed, bool withPictures)
{
    if (!recorded.told || !replayed.told)
        return "the client ended without a word";
    std::string text;
    for (const C_StringU& line : replayed.told->lists[1])
        text += line.ToStringA().GetText() + std::string("\n");
    const int32_t steps = recorded.told->lists[2].GetCount();
    const C_StringList& again = replayed.told->lists[0];
    for (int32_t step = 0; step < steps && text.empty(); ++step) {
        const std::string place = "step " + std::to_string(step) + " of " + std::to_string(steps) + ": ";
        if (3 * step + 3 >= again.GetCount())
            return place + "missing";
        const std::string was = ListEvents(recorded.told->lists[2][step]), is = ListEvents(again[3 * step + 3]);
        if (was != is)
            text = place + '\n' + was + "   is now\n" + is;
        const std::string look =
            FindOtherLook(Unpack(recorded.told->lists[0][step]), Unpack(again[3 * step + 1]), withPictures);
        if (!look.empty())
            text += place + look;
    }
    for (const C_StringU& package : recorded.told->lists[2]) {
        if (!text.empty() || recorded.heard != replayed.heard)
            text += "one step:\n" + ListEvents(package);
    }
    if (recorded.heard != replayed.heard) {
        for (const auto* visit : {&recorded, &replayed}) {
            text += visit == &recorded ? "the server heard\n" : "   and then\n";
            for (const std::string& event : visit->heard)
                text += "        " + event + '\n';
        }
    }
    return text;
}

// Some pictures and texts show states that no step contains: the caret, a text that is being typed, or something that
// is open under the mouse.
enum class Pictures { AreEqual, MayDiffer };

template <class Application> void RecordAndReplay(const Steps& steps, Pictures pictures, uint32_t seed = 0)
{
    const S_Visit recorded = Run<Application>({u"QTD2IEP_ACTION", u"RECORD", {}}, steps);
    if (!recorded.told || recorded.told->lists[2].IsEmpty())
        return;
    const S_Visit replayed =
        Run<Application>({u"QTD2IEP_REPLAY", u"", WithStart(recorded.told->lists, u"-start=visit")});
    const std::string difference = FindDifference(recorded, replayed, pictures == Pictures::AreEqual);
    if (difference.empty())
        return;
    if (recorded.told && replayed.told)
        ShowPictures(recorded, replayed, seed);
    ADD_FAILURE() << "VISITS=" << seed << '\n' << recorded.story << difference;
}

template <class Application> void VisitSomehow(Pictures pictures = Pictures::AreEqual, const char* usual = "6-8")
{
    ForEachSeed(usual, [pictures](uint32_t seed) {
        RecordAndReplay<Application>([seed] { return Visitor(seed).Visit(); }, pictures, seed);
    });
}

TEST(RandomVisits, ToTheOrderDesk)
{
    // In the last visit, a step ends while a radio button is held down.
    VisitSomehow<OrderDesk>(Pictures::AreEqual, "6-8 1018");
}

TEST(RandomVisits, ToTheOffice)
{
    VisitSomehow<Office>(Pictures::MayDiffer);
}

TEST(RandomVisits, ToTheAddressBook)
{
    VisitSomehow<AddressBook>();
}

TEST(RandomVisits, ToThePlanner)
{
    VisitSomehow<Planner>();
}

TEST(RandomVisits, ToTheShowroom)
{
    VisitSomehow<Showroom>();
}

TEST(RandomVisits, ToTheWorkshop)
{
    VisitSomehow<Workshop>(Pictures::MayDiffer);
}

TEST(RandomVisits, ToTheLetter)
{
    VisitSomehow<Letter>(Pictures::MayDiffer);
}

TEST(RandomVisits, ToTheBoiler)
{
    VisitSomehow<Boiler>(Pictures::MayDiffer);
}

TEST(RandomVisits, ToTheBranches)
{
    VisitSomehow<Branches>(Pictures::MayDiffer); // the picture of the web page may differ
}

TEST(RandomVisits, ToTheStock)
{
    // In the last visit, a row is dropped on a field in which the user has typed.
    VisitSomehow<Stock>(Pictures::AreEqual, "6-8 3041");
}

// Counting takes no time here. Otherwise the forms would change while a step ends.
struct QuickWorkplace : Workplace
{
    QuickWorkplace()
        : Workplace(std::chrono::milliseconds(0))
    {
    }
};

TEST(RandomVisits, ToTheWorkplace)
{
    VisitSomehow<QuickWorkplace>(Pictures::MayDiffer);
}

TEST(RandomVisits, ToAllKinds)
{
    VisitSomehow<Kinds>();
}

// Two windows whose elements all report leaving, typing and clicks, and a server that asks a question in between.
class Reception
{
public:
    Commands Start() const
    {
        return Commands()
            .Formats({{kNumber, "2#(10).##"}, {kDate, format::kDate}, {kEuro, "5<F/>"}})
            .Show(MakeForm(kGuests, "Guests"))
            .Show(MakeForm(kRooms, "Rooms"));
    }
    void Answer(const S_Event& event, Commands& commands)
    {
        if (event.IsClick(kGuests + kAsk) || event.IsClick(kRooms + kAsk) ||
            (event.code == COM_OutTrigger && ++mLeft % 4 == 0))
            commands.Message(kQuestion, "Reception", "Is that right?", MessageKind::YesNo);
        else if (event.IsClick(kGuests + kOpen) || event.IsClick(kRooms + kOpen))
            commands.Show(MakeForm(kBill, "Bill"));
        else if (event.code == COM_RequestCloseDialog || event.IsClick(kBill + kOpen))
            commands.CloseForm(kBill);
    }

private:
    enum { kNumber = 1, kDate, kEuro };
    enum {
        kText = 2, // the form and its root panel have the numbers before
        kCount,
        kAmount,
        kDay,
        kSize,
        kPrice,
        kSpin,
        kNote,
        kCorner,
        kAsk,
        kOpen,
        kList,
        kName,
        kPieces,
        kQuestion,
        kGuests = 100,
        kRooms = 200,
        kBill = 300
    };

    static Form MakeForm(int32_t id, const char* title)
    {
        const auto all = [](auto element) { return element.Reports(ElementHead::kLeaving | ElementHead::kTyping); };
        const C_Date day = C_Date::FromYmd(2026, 12, 24);
        return Form(id, title)
            .Size(300, 250)
            .Reports(Form::kActivation | Form::kDeactivation)
            .Add(all(MaskEdit(id + kText, "Anna").At(10, 10, 90, 20)))
            .Add(all(NumberEdit(id + kCount, 1, kNumber).At(10, 35, 90, 20)))
            .Add(all(CurrencyEdit(id + kAmount, 2, kEuro).At(10, 60, 90, 20)))
            .Add(all(DateEdit(id + kDay, C_DateTime(day), kDate).At(10, 85, 90, 20)))
            .Add(all(TextCombo(id + kSize, {"Small", "Large"}, "Small").At(10, 110, 90, 20)))
            .Add(all(NumberCombo(id + kPrice, {1, 12}, 1, kNumber).At(10, 135, 90, 20)))
            .Add(all(SpinControl(id + kSpin, 0, 100, 5).At(10, 160, 90, 20)))
            .Add(all(LongText(id + kNote, "A note").At(110, 10, 90, 60)))
            .Add(Panel(id + kCorner).At(110, 80, 90, 40).Reports(Panel::kClicks))
            .Add(PushButton(id + kAsk, "&Ask").At(210, 10, 70, 24))
            .Add(PushButton(id + kOpen, "&Bill").At(210, 40, 70, 24))
            .Add(Table(id + kList, 3).At(110, 130, 170, 90))
            .Add(all(TextColumn(id + kName, "Name", 80, {"Tea", "Milk", "Beer"}).In(id + kList)))
            .Add(all(NumberColumn(id + kPieces, "Pieces", 60, {3, 1, 2}).In(id + kList)));
    }

    int mLeft = 0;
};

TEST(RandomVisits, ToTwoWindowsThatReportEverything)
{
    // In these visits, the answer to a question opens a form. In the second one, that form takes the place of another.
    VisitSomehow<Reception>(Pictures::MayDiffer, "14 278");
}

// The client ends when one of its windows closes.
class Farewell : public Reception
{
public:
    void Answer(const S_Event& event, Commands& commands)
    {
        event.IsCloseRequest() ? (void)commands.CloseClient() : Reception::Answer(event, commands);
    }
};

// Visits in which the order of events matters, or which element has the focus.
TEST(RepeatedVisits, SendTheSameEvents)
{
    const auto visit = []<class Application>(const Application&, void (*steps)()) {
        RecordAndReplay<Application>(
            [steps] {
                steps();
                return std::string();
            },
            Pictures::MayDiffer);
    };
    visit(Office(), [] { // turns pages by key, and drags a bar
        constexpr POINT kFirstTab{266, 110};
        constexpr int32_t kBelowBar = 122;
        Screen().Click(kFirstTab).Wait(1000).Key(VK_RIGHT).Wait(1000);
        RECT below;
        GetWindowRect(C_Client__Controller::GetCurrent()->FindElement(kBelowBar)->GetHwnd(), &below);
        Screen().Drag(POINT{below.left + 50, below.top - 2}, POINT{below.left + 50, below.top - 52}).Wait(1000);
    });
    visit(Office(), [] { // types into a letter, and a menu opens the next one
        constexpr POINT kAnswer{141, 12};
        Screen().Click(kAnswer).Wait(1000).Type(u"Hello ").Click(kAnswer).Wait(1000);
    });
    visit(AddressBook(), [] { // leaves a field by a click on a caption, and on a row that has moved by then
        constexpr POINT kField{532, 186}, kCaption{162, 87}, kSearch{100, 48}, kRow{60, 176};
        Screen().Click(kField).Wait(1000).Click(kCaption).Wait(1000);
        Screen().Click(kSearch).Type(u"a").Click(kRow).Wait(1000);
    });
    visit(Workshop(), [] { // drops a text into a field while another one has the focus
        constexpr POINT kNotes{555, 363}, kTopOfNotes{682, 26}, kDragged{517, 45}, kScript{108, 205};
        Screen().Drag(kNotes, kTopOfNotes).Wait(1000).Drag(kDragged, kScript).Wait(1000);
    });
    visit(Farewell(), [] { // closes the first window, with a field of the other one left
        constexpr POINT kFieldOfSecond{40, 45};
        const auto& forms = C_Client__Controller::GetCurrent()->GetForms();
        POINT field = kFieldOfSecond;
        ClientToScreen(forms[1]->GetFormWindow()->m_hWnd, &field);
        Screen().Click(field).Type(u"7").Wait(1000);
        PostMessage(forms[0]->GetFormWindow()->m_hWnd, WM_CLOSE, 0, 0);
        Screen().Wait(1000);
    });
}

} // namespace random_visits_test
