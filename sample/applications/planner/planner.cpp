/*
 * Shows one fixed list of steps twice, as appointments in a calendar and as nodes in a graph, and
 * carries a selection in one over to the other. The index in kSteps links them: it is the entry
 * number in the calendar, and the node id less kFirstStep in the graph. Start builds the form, and
 * Answer then updates the selected step, the shown day and the places of the nodes, from which
 * later updates are made.
 */
#include "sample/applications/planner/planner.h"

#include "sample/box_picture.h"
#include "sample/elements/label.h"
#include "sample/elements/mask_edit.h"
#include "sample/scale.h"

namespace sample {

namespace {

enum Id : int32_t {
    kForm = 100,
    kAll = 102,
    kDay = 110,
    kWeek = 111,
    kMonth = 112,
    kStatus = 113,
    kCalendar = 120,
    kGraph = 130,
    kNotes = 140,
    kNotesText = 142,
};
// The steps take the ids from 1 upwards, so at most 49 of them fit below the phase node.
constexpr int32_t kFirstStep = 1, kPhase = 50, kNotesNode = 51;
constexpr int32_t kStepPicture = 1001, kPhasePicture = 1002, kNotesPicture = 1003;
constexpr int16_t kStepFont = 2;
constexpr uint16_t kCalendarFont = 3; // the header of a calendar has a fixed height, which is too low for Open Sans
constexpr client::SIZE kStepSize{130, 40}, kPhaseSize{330, 330}, kNotesSize{330, 90};
// The largest size_t, so it fails every comparison with the number of steps and needs no test of
// its own.
constexpr size_t kNoStep = ~size_t{0};

struct S_Step
{
    const char* name;
    const char* room;
    int32_t day; // counted from the first day of the project
    int32_t from;
    int32_t to; // the last hour
    // The starting place as a child of the phase node. Moving a step changes the copy in mPhase,
    // not this table.
    double x;
    double y;
};
constexpr S_Step kSteps[] = {{"Idea", "Garden", 0, 9, 11, 20, 250},    {"Draft", "Room 4", 1, 10, 15, 20, 170},
                             {"Review", "Room 1", 1, 14, 16, 20, 90},  {"Build", "Workshop", 2, 8, 17, 180, 250},
                             {"Test", "Workshop", 3, 8, 12, 180, 170}, {"Party", "Garden", 4, 15, 18, 180, 90}};

} // namespace

// mMonday is day 0 of the project. On a Sunday it is the next day, as GetMondayOfWeek then answers
// the following Monday.
Planner::Planner(client::C_Date today)
    : mMonday(today.GetMondayOfWeek())
    , mShown(today)
    , mSelected(kNoStep)
    , mPages{kWeek, kDay, kMonth}
{
    mPhase = {.id = kPhase,
              .text = "First week",
              .x = 10,
              .y = 130,
              .width = kPhaseSize.cx,
              .height = kPhaseSize.cy,
              .z = -1,
              .pictureId = kPhasePicture,
              .font = 2,
              .lowest = 0};
    // The id is computed before the node is added, so the size is still the step's own index: Idea
    // gets 1 and Party gets 6.
    for (const S_Step& step : kSteps)
        mPhase.children.push_back({.id = kFirstStep + static_cast<int32_t>(mPhase.children.size()),
                                   .text = step.name,
                                   .x = step.x,
                                   .y = step.y,
                                   .width = kStepSize.cx,
                                   .height = kStepSize.cy,
                                   .pictureId = kStepPicture,
                                   .font = kStepFont,
                                   .tip = step.room,
                                   .lowest = 0});
    mNotes = {.id = kNotesNode,
              .text = "",
              .x = 10,
              .y = 20,
              .width = kNotesSize.cx,
              .height = kNotesSize.cy,
              .pictureId = kNotesPicture,
              .lowest = 0};
}

// Keeps the order of kSteps, so that entry i of the calendar is step i.
std::vector<S_Appointment> Planner::MakeAppointments() const
{
    std::vector<S_Appointment> appointments;
    for (const S_Step& step : kSteps) {
        const client::C_Date day = mMonday.PlusDays(step.day);
        appointments.push_back({client::C_DateTime(day, step.from, 0, 0), client::C_DateTime(day, step.to, 0, 0),
                                std::string(step.name) + "^n" + step.room});
    }
    // Must stay last: its entry number, 6, lies beyond the steps, so selecting it counts as
    // selecting no step.
    appointments.push_back({client::C_DateTime(mMonday.PlusDays(2), 0, 0, 0),
                            client::C_DateTime(mMonday.PlusDays(3), 23, 59, 0), "The workshop is ours"});
    return appointments;
}

// Marks the selected step in a copy. A mark in mPhase itself would remain there after the next
// selection.
std::vector<S_GraphNode> Planner::MakeNodes() const
{
    S_GraphNode phase = mPhase;
    if (mSelected < phase.children.size())
        phase.children[mSelected].isSelected = true;
    return {phase, mNotes};
}

// The calendar opens with the seven days from mMonday on, to match the checked Week button. The
// images are drawn from the same size constants as the nodes they fill, and the focus follows Show
// because it needs the form.
Commands Planner::Start() const
{
    Form form = Form(kForm, "Planner").Size(980, 540).Scrolls(kAll, 900, 540);
    form.Add(RadioButton(kDay, "Day").At(12, 10, 60, 18))
        .Add(RadioButton(kWeek, "Week", true).At(76, 10, 60, 18))
        .Add(RadioButton(kMonth, "Month").At(140, 10, 70, 18))
        .Add(Label(kStatus, "Click a step, or drag it").At(610, 10, 350, 18).MovesRight())
        .Add(Calendar(kCalendar, mMonday, mMonday.PlusDays(6), MakeAppointments())
                 .At(12, 36, 586, 492)
                 .Font(kCalendarFont)
                 .Framed()
                 .Grows())
        .Add(Graph(kGraph, MakeNodes())
                 .At(610, 36, 358, 492)
                 .Framed()
                 .Anchored({.left = Anchor::MovesAlong, .right = Anchor::MovesAlong, .bottom = Anchor::MovesAlong}))
        .Add(NodePanel(kNotes, kGraph, kNotesNode))
        .Add(Label(141, "Notes").In(kNotes).At(10, 20, 100, 16).Colours(0, 0xFFFFFF))
        .Add(MaskEdit(kNotesText, "Order cake")
                 .In(kNotes)
                 .At(10, 44, 310, 21)
                 .Framed()
                 .With(MaskEdit::kVerticallyCentred));
    return Commands()
        .Language(kEnglish)
        .Fonts({"Open Sans 9", "Open Sans 16", "Arial 9"})
        .Image(kStepPicture, "step", DrawOutlinedBox(0xBFD9F2, Scaled(kStepSize.cx), Scaled(kStepSize.cy)))
        .Image(kPhasePicture, "phase", DrawOutlinedBox(0xF4F6F8, Scaled(kPhaseSize.cx), Scaled(kPhaseSize.cy)))
        .Image(kNotesPicture, "notes", DrawOutlinedBox(0xFFFFFF, Scaled(kNotesSize.cx), Scaled(kNotesSize.cy)))
        .Show(form)
        .Change(Update(kForm).Focus(kWeek));
}

// Also takes numbers that are no step, such as 49 from the phase node (50 - 1) or a negative entry
// that the cast made huge. They are stored, so the old selection goes, but day and status stay.
// For a real step mShown moves to its day, where the next change of page starts.
void Planner::SelectStep(size_t step, Update& update)
{
    mSelected = step;
    if (step >= std::size(kSteps))
        return;
    mShown = mMonday.PlusDays(kSteps[step].day);
    update.Caption(kStatus, std::string(kSteps[step].name) + ": " + kSteps[step].room);
}

// Shows one day, or one or five weeks from their Monday on.
void Planner::ShowPage(int32_t page, Update& update)
{
    // GetMondayOfWeek answers the following Monday for a Sunday.
    const client::C_Date monday = mShown.PlusDays(-1).GetMondayOfWeek();
    // For a Sunday the 14th, one day back is Saturday and gives Monday the 8th. For Monday the
    // 8th, one day back is Sunday the 7th, which answers the 8th again.
    const client::C_Date first = page == kDay ? mShown : monday;
    // The last day is included, so 0, 6 and 34 more days make 1, 7 and 35 days.
    update.Set(kCalendar, Calendar::Range(first, first.PlusDays(page == kDay ? 0 : page == kWeek ? 6 : 34)));
}

// Stores where the user put a node; without this, the next MakeNodes would send it back to its old
// place. Values that the event leaves out keep their old number.
void Planner::KeepPlace(const Graph::S_Moved& moved)
{
    const size_t step = static_cast<size_t>(moved.id - kFirstStep);
    // The step index is used only if the id is neither the phase nor the notes. at() throws for an
    // id that belongs to no step.
    S_GraphNode& node = moved.id == kPhase ? mPhase : moved.id == kNotesNode ? mNotes : mPhase.children.at(step);
    node.x = moved.x.value_or(node.x);
    node.y = moved.y.value_or(node.y);
    node.width = moved.width.value_or(node.width);
    node.height = moved.height.value_or(node.height);
}

void Planner::Answer(const S_Event& event, Commands& commands)
{
    Update update(kForm);
    if (mPages.Takes(event, update))
        ShowPage(mPages.GetChosen(), update);
    if (event.IsPageOf(kCalendar) || event.IsValueOf(kCalendar)) // the first day of another page, or the clicked one
        mShown = event.GetDate();
    // A selection updates only the other view, as the user has already made it in this one.
    if (event.IsSelectionOf(kCalendar)) {
        SelectStep(static_cast<size_t>(event.GetEntry()), update);
        update.Set(kGraph, Graph::Nodes(MakeNodes()));
    }
    if (event.IsSelectionOf(kGraph)) {
        SelectStep(static_cast<size_t>(event.GetEntry() - kFirstStep), update);
        // The stored number may be no step, for example after a click on the notes, and then the
        // calendar's selection is removed.
        update.Set(kCalendar,
                   Calendar::Selected(mSelected < std::size(kSteps) ? static_cast<int32_t>(mSelected) : kNone));
    }
    if (const auto moved = Graph::GetMoved(event))
        KeepPlace(*moved);
    // A close request drops the update, since the form is about to go.
    if (event.IsCloseRequest())
        commands.CloseClient();
    else
        commands.Change(update);
}

} // namespace sample
