/*
 * Remembers for each form which elements have changed since its last whole layout and tries to lay
 * out just those. A whole layout runs between BeginWholeLayout and EndWholeLayout; after it,
 * changes are noted one by one, and LayOutChanges works through them. As soon as a change may
 * reach other elements, it gives up with false, and the caller has to lay out everything. Apart
 * from that, a flag for the thread tells whether a container has got a new size from its content.
 */
#include "forms/layout/changes.h"

#include "forms/form.h"
#include "forms/layout/geometry.h"

#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace client {

namespace {

constexpr size_t kMostChanges = 32; // more are faster together with everything else

struct S_Change
{
    // Ids instead of pointers, since the element or its container may be deleted before the change
    // is laid out.
    int32_t id;
    int32_t container;
    S_Rect4 former; // in the content, so that scrolling does not change it
};

struct S_Changes
{
    std::vector<S_Change> elements;
    std::unordered_set<int32_t> followed; // elements at which others line up
    std::vector<int32_t> frames;          // of group boxes
    SIZE size{0, 0};                      // of the form when it was laid out
    // True from the start, so that a form without a finished whole layout is not laid out in
    // parts.
    bool hasAll = true;
    // The relations are gathered at the first partial layout after a whole one, not for forms that
    // need none.
    bool knowsRelations = false;
};

// By form; each form belongs to one thread.
thread_local std::unordered_map<const C_Client__Form*, S_Changes> changesOfForms;

SIZE SizeOf(const C_Client__PanelBase& panel)
{
    RECT rect{};
    platform::GetWindowRect(panel.GetHwnd(), &rect);
    return {rect.right - rect.left, rect.bottom - rect.top};
}

// Panels are left out because their children would have to follow, the other kinds because
// elements may line up at them or lie within them.
bool StandsAlone(const C_Client__Element& element)
{
    return element.GetHwnd() && element.GetParentElement() && !const_cast<C_Client__Element&>(element).AsPanel() &&
           !element.Is(kReferenceLine) && !element.Is(kGroupFrame) && !element.Is(kColumn);
}

// True for a plain panel inside plain panels, none of which takes its size from its content.
bool KeepsItsSize(const C_Client__PanelBase& container, const C_Client__PanelBase& root)
{
    // Walks outwards up to the root. A single panel on the way that is hidden, has no window, is
    // of another kind or follows its content makes the answer false.
    for (const C_Client__PanelBase* panel = &container; panel; panel = panel->GetParentElement()) {
        const C_Client__MskAlignment* anchoring = panel->GetAnchoring();
        if (panel->GetContainerKind() != ContainerKind::Panel || !panel->IsShown() || !panel->GetHwnd() ||
            (anchoring && anchoring->HasContentEdge()))
            return false;
        if (panel == &root)
            return true;
    }
    return false;
}

// --- Which elements depend on others ---------------------------------------------------------------------------------

void NoteRelations(S_Changes& changes, const C_Client__Element& element)
{
    if (const C_Client__MskAlignment* anchoring = element.GetAnchoring()) {
        for (Edge edge : {kLeft, kTop, kRight, kBottom}) {
            // An element that names itself as target depends on no other.
            if (const int32_t target = anchoring->GetTargetId(edge); target != 0 && target != element.GetId())
                changes.followed.insert(target);
        }
    }
    const C_IntDifferenceArray* linked = element.Is(kReferenceLine) ? element.GetDifferenceArray() : nullptr;
    for (int32_t i = 0; linked && i < linked->GetCount(); ++i)
        changes.followed.insert((*linked)[i]);
    if (element.Is(kGroupFrame))
        changes.frames.push_back(element.GetId());
}

void NoteAllRelations(S_Changes& changes, const C_Client__PanelBase& container)
{
    for (C_Client__Element* child : container.GetChildren()) {
        NoteRelations(changes, *child);
        if (const C_Client__PanelBase* panel = child->AsPanel())
            NoteAllRelations(changes, *panel);
    }
}

// --- One element ----------------------------------------------------------------------------------------------------

// Measures what the container holds. False when its scroll bars may come, go or change.
bool Remeasure(C_Client__PanelBase& container)
{
    I_Client__PanelWndAccessor& view = *container.GetAccessor();
    SIZE extent{0, 0};
    ExtendTo(container.GetChildren(), view.GetPanelScrollPosition(), false, extent);
    if (extent == view.GetPanelContentSize())
        return true;
    // Needed scroll bars, or a total size that is already set, are left to the whole layout.
    if (NeedsScrollBars(container, extent) || view.GetPanelTotalSize() != SIZE{0, 0})
        return false;
    view.SetPanelContentSize(extent);
    return true;
}

// False when the whole form has to be laid out.
bool LayOutAlone(C_Client__PanelBase& container, C_Client__Element* child, const S_Rect4& former)
{
    const SIZE design = container.GetDesignSize();
    if (design.cx != -1 || design.cy != -1)
        return false;
    const SIZE extent = container.GetAccessor()->GetPanelContentSize();
    // If the extent is 300, an element that reached to 300 may have defined it, and the extent may
    // now shrink. One that ended at 250 did not.
    bool mayResize = former.right >= extent.cx || former.bottom >= extent.cy;
    if (child && child->IsShown()) {
        child->ResetGeometryCache(false);
        CalcElementGeometry(container, *child, true, true, child->GetAlternateRect());
        ShowAtItsPlace(*child, container.GetAccessor()->GetPanelScrollPosition());
        const S_Rect4& rect = child->GetLayout().GetRect();
        // Here only growth matters: an element that now ends exactly at the extent leaves it as it
        // is.
        mayResize |= rect.right > extent.cx || rect.bottom > extent.cy;
    }
    return !mayResize || Remeasure(container);
}

bool LayOutChange(S_Changes& changes, const C_Client__PanelBase& root, const S_Change& change)
{
    const C_Client__Controller* controller = root.GetController();
    // The container is looked up again by its id; if it is gone or no longer a panel, everything
    // has to be laid out.
    C_Client__Element* const parent = controller->FindElement(change.container);
    C_Client__PanelBase* const container = parent ? parent->AsPanel() : nullptr;
    if (!container || changes.followed.contains(change.id) || !KeepsItsSize(*container, root))
        return false;
    // Null if the element was deleted. Its former place is then enough to tell whether the
    // container's extent may shrink.
    C_Client__Element* element = controller->FindElement(change.id);
    if (element && element->GetParentElement() != container)
        return false;
    if (element && !StandsAlone(*element))
        return false;
    // The anchoring may have got new targets since the relations were gathered. Later changes to
    // those targets must then lead to a whole layout.
    if (element)
        NoteRelations(changes, *element);
    if (!LayOutAlone(*container, element, change.former))
        return false;
    for (const int32_t id : changes.frames) {
        const C_Client__Element* frame = controller->FindElement(id);
        if (frame && frame->GetParentElement() == container)
            PutBehindElements(frame->GetHwnd());
    }
    return true;
}

} // namespace

void NoteLayoutChange(const C_Client__Form& form, const C_Client__Element& element)
{
    S_Changes& changes = changesOfForms[&form];
    // A form not yet known gets a new entry here, whose hasAll is true. StandsAlone also makes
    // sure that there is a parent for the line below.
    if (changes.hasAll || !StandsAlone(element) || changes.elements.size() == kMostChanges) {
        changes.hasAll = true;
        return;
    }
    changes.elements.push_back({element.GetId(), element.GetParentElement()->GetId(), element.GetLayout().GetRect()});
}

void BeginWholeLayout(const C_Client__Form& form)
{
    // Drops the noted changes and the relations. Until EndWholeLayout, hasAll stays true, so
    // changes noted meanwhile are not listed.
    changesOfForms[&form] = {};
}

void EndWholeLayout(const C_Client__Form& form)
{
    S_Changes& changes = changesOfForms[&form];
    changes.hasAll = false;
    changes.size = SizeOf(*form.GetRootPanel());
}

void ForgetLayoutChanges(const C_Client__Form& form)
{
    // The key is the form's address, so the entry must not outlive the form: another form could
    // get the same address.
    changesOfForms.erase(&form);
}

static thread_local bool hasNewContentSize = false;

void NoteNewContentSize()
{
    hasNewContentSize = true;
}

bool TakeNewContentSize()
{
    // Reading the flag clears it, so one new size is reported once.
    return std::exchange(hasNewContentSize, false);
}

void FollowContent(C_Client__Element& element)
{
    if (element.HasContentEdge())
        element.InvalidateLayout();
}

void FollowContentNow(C_Client__Element& element)
{
    FollowContent(element);
    if (element.HasContentEdge())
        element.GetForm()->SetPendingGeometry(true);
}

bool LayOutChanges(C_Client__Form& form)
{
    const auto found = changesOfForms.find(&form);
    const C_Client__PanelBase* root = form.GetRootPanel();
    if (found == changesOfForms.end() || !root || root->GetController()->IsClosing())
        return false;
    S_Changes& changes = found->second;
    const SIZE size = SizeOf(*root);
    // An empty list gives false as well: a layout was asked for, but no single change explains it.
    // Another size of the form may move whatever follows its borders.
    if (changes.hasAll || changes.elements.empty() || size.cx != changes.size.cx || size.cy != changes.size.cy)
        return false;
    if (!std::exchange(changes.knowsRelations, true))
        NoteAllRelations(changes, *root);
    // The list is emptied before the loop, so changes noted on the way go into a new list and do
    // not disturb this one. On failure the remaining changes are dropped, which is why the caller
    // has to lay out the whole form then.
    for (const S_Change& change : std::exchange(changes.elements, {})) {
        if (!LayOutChange(changes, *root, change))
            return false;
    }
    return true;
}

} // namespace client
