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
    std::vector<S_Appointment> MakeAppointments() const;
    std::vector<S_GraphNode> MakeNodes() const;
    void SelectStep(size_t step, Update& update);
    void ShowPage(int32_t page, Update& update);
    void KeepPlace(const Graph::S_Moved& moved);

    const client::C_Date mMonday;
    client::C_Date mShown;      // the day that was chosen, or the first one of the page
    S_GraphNode mPhase, mNotes; // where the user has put these nodes
    size_t mSelected;
    RadioGroup mPages;
};

} // namespace sample
