// Steps of a project, as a graph and as appointments in a calendar: what is selected in one is selected in the other.
#pragma once

#include "sample/commands.h"
#include "sample/elements/calendar.h"
#include "sample/elements/choices.h"
#include "sample/elements/graph.h"

namespace sample {

class Planner
{
public:
    explicit Planner(client::C_Date today = client::C_Date());

    Commands Start() const;
    void Answer(const S_Event& event, Commands& commands);

private:
    struct S_Step
    {
        const char* name;
        const char* room;
        int32_t day; // of the project
        int32_t from;
        int32_t to; // hours
        double x;
        double y;
    };

    std::vector<S_Appointment> MakeAppointments() const;
    std::vector<S_GraphNode> MakeNodes() const;
    void SelectStep(size_t step, Update& update);
    void ShowDays(int32_t days, Update& update);

    const client::C_Date mMonday;
    client::C_Date mShown; // the day from which the calendar shows
    std::vector<S_Step> mSteps;
    size_t mSelected;
    RadioGroup mPages;
};

} // namespace sample
