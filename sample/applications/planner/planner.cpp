#include "sample/applications/planner/planner.h"

#include "sample/box_picture.h"
#include "sample/elements/label.h"
#include "sample/elements/mask_edit.h"
#include "sample/scale.h"

namespace sample {

namespace {

enum Id : int32_t {
    kForm = 100,
    kDay = 110,
    kWeek = 111,
    kMonth = 112,
    kStatus = 113,
    kCalendar = 120,
    kGraph = 130,
    kNotes = 140,
    kNotesText = 142,
};
constexpr int32_t kFirstStep = 1, kPhase = 50, kNotesNode = 51;
constexpr int32_t kStepPicture = 1001, kPhasePicture = 1002;
constexpr client::SIZE kStepSize{130, 40}, kPhaseSize{330, 330};
constexpr size_t kNoStep = ~size_t{0};

} // namespace

Planner::Planner(client::C_Date today)
    : mMonday(today.GetMondayOfWeek())
    , mShown(mMonday)
    , mSteps{{"Idea", "Garden", 0, 9, 11, 20, 250},    {"Draft", "Room 4", 1, 10, 15, 20, 170},
             {"Review", "Room 1", 1, 14, 16, 20, 90},  {"Build", "Workshop", 2, 8, 17, 180, 250},
             {"Test", "Workshop", 3, 8, 12, 180, 170}, {"Party", "Garden", 4, 15, 18, 180, 90}}
    , mSelected(kNoStep)
    , mPages{kWeek, kDay, kMonth}
{
}

std::vector<S_Appointment> Planner::MakeAppointments() const
{
    std::vector<S_Appointment> appointments;
    for (const S_Step& step : mSteps) {
        const client::C_Date day = mMonday.PlusDays(step.day);
        appointments.push_back({client::C_DateTime(day, step.from, 0, 0), client::C_DateTime(day, step.to, 0, 0),
                                std::string(step.name) + "^n" + step.room});
    }
    appointments.push_back({client::C_DateTime(mMonday.PlusDays(2), 0, 0, 0),
                            client::C_DateTime(mMonday.PlusDays(3), 23, 59, 0), "The workshop is ours"});
    return appointments;
}

std::vector<S_GraphNode> Planner::MakeNodes() const
{
    S_GraphNode phase{.id = kPhase,
                      .text = "First week",
                      .x = 10,
                      .y = 130,
                      .width = kPhaseSize.cx,
                      .height = kPhaseSize.cy,
                      .z = -1,
                      .pictureId = kPhasePicture,
                      .font = 2,
                      .lowest = 0};
    for (size_t i = 0; i < mSteps.size(); ++i) {
        const S_Step& step = mSteps[i];
        phase.children.push_back({.id = kFirstStep + static_cast<int32_t>(i),
                                  .text = step.name,
                                  .x = step.x,
                                  .y = step.y,
                                  .width = kStepSize.cx,
                                  .height = kStepSize.cy,
                                  .pictureId = kStepPicture,
                                  .font = 2,
                                  .isSelected = i == mSelected,
                                  .tip = step.room,
                                  .lowest = 0});
    }
    return {phase, {.id = kNotesNode, .text = "", .x = 10, .y = 20, .width = 330, .height = 90, .lowest = 0}};
}

Commands Planner::Start() const
{
    Form form = Form(kForm, "Planner").Size(980, 540);
    form.Add(RadioButton(kDay, "Day").At(12, 10, 60, 18))
        .Add(RadioButton(kWeek, "Week", true).At(76, 10, 60, 18))
        .Add(RadioButton(kMonth, "Month").At(140, 10, 70, 18))
        .Add(Label(kStatus, "Click a step, or drag it").At(610, 10, 350, 18).MovesRight())
        .Add(
            Calendar(kCalendar, mMonday, mMonday.PlusDays(6), MakeAppointments()).At(12, 36, 586, 492).Framed().Grows())
        .Add(Graph(kGraph, MakeNodes()).At(610, 36, 358, 492).Framed().MovesRight())
        .Add(NodePanel(kNotes, kGraph, kNotesNode))
        .Add(Label(141, "Notes").In(kNotes).At(10, 8, 100, 16))
        .Add(MaskEdit(kNotesText, "Order cake")
                 .In(kNotes)
                 .At(10, 28, 300, 21)
                 .Framed()
                 .With(MaskEdit::kVerticallyCentred));
    return Commands()
        .Language(kEnglish)
        .Fonts({"Arial 9", "Arial 14"})
        .Image(kStepPicture, "step", DrawOutlinedBox(0xBFD9F2, Scaled(kStepSize.cx), Scaled(kStepSize.cy)))
        .Image(kPhasePicture, "phase", DrawOutlinedBox(0xF4F6F8, Scaled(kPhaseSize.cx), Scaled(kPhaseSize.cy)))
        .Show(form);
}

void Planner::SelectStep(size_t step, Update& update)
{
    mSelected = step;
    if (step >= mSteps.size())
        return;
    update.Caption(kStatus, std::string(mSteps[step].name) + ": " + mSteps[step].room);
}

void Planner::ShowDays(int32_t days, Update& update)
{
    update.Set(kCalendar, Calendar::Range(mShown, mShown.PlusDays(days - 1)));
}

void Planner::Answer(const S_Event& event, Commands& commands)
{
    Update update(kForm);
    if (mPages.Takes(event, update)) {
        const int32_t page = mPages.GetChosen();
        ShowDays(page == kDay ? 1 : page == kWeek ? 7 : 35, update);
    }
    if (event.IsPageOf(kCalendar))
        mShown = event.GetDate();
    if (event.IsSelectionOf(kCalendar)) {
        SelectStep(static_cast<size_t>(event.GetEntry()), update);
        update.Set(kGraph, Graph::Nodes(MakeNodes()));
    }
    if (event.IsSelectionOf(kGraph) && !event.GetSelected().empty())
        SelectStep(static_cast<size_t>(event.GetEntry() - kFirstStep), update);
    if (const auto moved = Graph::GetMoved(event);
        moved && moved->id - kFirstStep < static_cast<int32_t>(mSteps.size())) {
        S_Step& step = mSteps[static_cast<size_t>(moved->id - kFirstStep)];
        step.x = moved->x;
        step.y = moved->y;
    }
    if (event.IsCloseRequest())
        commands.CloseClient();
    else
        commands.Change(update);
}

} // namespace sample
