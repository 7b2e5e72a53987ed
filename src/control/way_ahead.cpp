#include "control/way_ahead.h"

#include "control/impatience.h"

#include "forms/controller.h"
#include "forms/form.h"
#include "forms/window_owners.h"

#include "platform/system/clock.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kUnknown = -1;

C_Client__Element* FindElement(int32_t id)
{
    C_Client__Controller* const controller = C_Client__Controller::GetCurrent();
    return controller ? controller->FindElement(id) : nullptr;
}

int32_t IdOf(const C_Client__Element* element)
{
    return element ? element->GetId() : kUnknown;
}

bool IsUsable(C_Client__Element* element)
{
    return element && element->GetForm()->IsFocusCandidate(*element);
}

// The field that gets the focus by a click into `window`. Unknown for pages and tables, which choose it themselves.
int32_t FindPressed(platform::HWND window)
{
    C_Client__Element* const element = FindElementAround(window);
    const bool isField = element && element->GetContainerKind() == ContainerKind::None && IsUsable(element);
    return isField ? element->GetId() : kUnknown;
}

int32_t FindNext(int32_t id, bool backwards = false)
{
    return IdOf(FindNextTabStop(FindElement(id), backwards));
}

} // namespace

void C_WayAhead::Note(int32_t elementId)
{
    mStart = elementId;
    mSteps.clear();
    C_Impatience orders;
    platform::LoseAhead(GetTickCount(), [&](const platform::DeedAhead& deed) {
        orders.IsInVain(deed);
        if (deed.isTaken)
            return false;
        if (deed.key == 0)
            elementId = kUnknown;
        else if (deed.pressed)
            elementId = FindPressed(deed.pressed);
        else if (IsTab(deed))
            elementId = FindNext(elementId, deed.isWithShift);
        mSteps.push_back({deed.number, elementId, orders.IsBehindOrder()});
        return false;
    });
    mNext = FindNext(elementId);
}

// An order, such as a click on a button, is dropped as well when input before it was dropped: the server would carry it
// out without that input.
void C_WayAhead::Settle() const
{
    std::vector<uint64_t> lost;
    bool isThere = mStart == kUnknown || IsUsable(FindElement(mStart));
    int32_t at = isThere || FindElement(mStart) ? mStart : IdOf(FindElementAround(platform::GetFocus()));
    bool isComplete = true;
    bool isCutOff = false;
    platform::LoseAhead(GetTickCount(), [&](const platform::DeedAhead& deed) {
        const auto step = std::ranges::find(mSteps, deed.number, &S_Step::deed);
        if (deed.isTaken || step == mSteps.end())
            return false;
        const bool leadsOn = deed.key == 0 || deed.pressed || IsTab(deed);
        if (leadsOn) {
            const bool isTab = deed.key != 0 && !deed.pressed;
            isThere = step->elementId == kUnknown ? !isTab || isThere
                                                  : IsUsable(FindElement(step->elementId)) &&
                                                        (!isTab || FindNext(at, deed.isWithShift) == step->elementId);
            if (isThere)
                at = step->elementId;
        }
        isCutOff = step->isOrder && (!isComplete || (!isThere && !leadsOn));
        if (isThere || isCutOff)
            return isCutOff;
        isComplete &= leadsOn;
        lost.push_back(deed.number);
        return false;
    });
    platform::LoseDeeds(lost);
    if (!lost.empty() && !isThere && !isCutOff)
        platform::LoseHere(mNext != kUnknown && FindNext(at) == mNext);
}

} // namespace client
