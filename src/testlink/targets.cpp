#include "testlink/targets.h"

#include "forms/form.h"
#include "services/xml_parser.h"
#include "table/inspection.h"

#include "base/text/number_texts.h"

namespace client {

namespace {

// Tags of the elements in the cells of a table. A cell can have two of them, of which one is shown at a time.
constexpr int32_t kFirstInCell = -672;
constexpr int32_t kSecondInCell = -640;

constexpr char kNotFound[] = "Cannot find actual target element for recorded UID path.";

RECT ParsePlace(const C_StringU& text)
{
    int left = 0, top = 0, right = 0, bottom = 0;
    std::sscanf(text.ToStringA().GetText(), "%d;%d;%d;%d", &left, &top, &right, &bottom);
    return {left, top, right, bottom};
}

void ScrollBack(C_Client__Element& element, const C_StringU& recorded)
{
    if (recorded.ToStringA() == element.GetScrollStateString())
        return;
    C_StringListA numbers;
    numbers.SplitTokensA(recorded.ToStringA(), ";");
    std::vector<int32_t> state;
    for (const C_StringA& number : numbers)
        state.push_back(ParseInt(number.GetView()));
    state.resize(std::max<size_t>(state.size(), 2));
    element.RestoreScrollState(state);
}

} // namespace

// --- The session ----------------------------------------------------------------------------------------------------

// Elements lie in each other as on the screen. What an element says of itself stands in its attributes, or in elements
// of one or two letters.
class C_QTDTargets::C_SessionReader : public C_XmlObject
{
public:
    explicit C_SessionReader(C_QTDTargets& targets)
        : mTargets(targets)
    {
    }

    bool OnStartRoot(const C_StringPairList& attributes, C_XmlStack& stack) override
    {
        mTargets.mRecordedProtocol = ParseInt(attributes.GetValue(u"PVersion").GetView());
        return C_XmlObject::OnStartRoot(attributes, stack);
    }

    bool OnStartElement(const C_StringU& name, const C_StringPairList& attributes, C_XmlStack&) override
    {
        if (name.CompareNoCase(u"FE") != 0)
            return false;
        const int32_t id = ParseInt(attributes.GetValue(u"H").GetView());
        mbInForm = attributes.GetValue(u"T").CompareNoCase(u"Form") == 0;
        if (mbInForm) {
            mTargets.mSessionForms.push_back({id, attributes.GetValue(u"L"), ParsePlace(attributes.GetValue(u"G"))});
            return false;
        }
        if (auto path = ParseUidPath(attributes.GetValue(u"U").ToStringA()); path.size() > 1)
            mTargets.mSession.push_back({id, std::move(path), 0, {}, attributes.GetValue(u"SO"), false});
        return false;
    }

    // The first of a name is the element's own: it stands before what its menus and children say.
    bool OnOtherEndElement(const C_StringU& name, const C_StringU& text, C_XmlStack&) override
    {
        if (mbInForm) {
            S_RecordedForm& form = mTargets.mSessionForms.back();
            if (name.CompareNoCase(u"G") == 0)
                form.place = ParsePlace(text);
            else if (name.CompareNoCase(u"L") == 0)
                form.title = text;
            return false;
        }
        if (mTargets.mSession.empty())
            return false;
        S_RecordedElement& element = mTargets.mSession.back();
        if (name.CompareNoCase(u"X") == 0 && element.typeCode == 0)
            element.typeCode = ParseInt(text.GetView());
        else if (name.CompareNoCase(u"L") == 0 && element.caption.IsEmpty())
            element.caption = text;
        else if (name.CompareNoCase(u"CTP") == 0)
            element.isColumn = true;
        return false;
    }

private:
    C_QTDTargets& mTargets;
    bool mbInForm = false; // until something else begins
};

void C_QTDTargets::Clear()
{
    mElements.clear();
    mRenamed.clear();
    mForms.clear();
    mRecordedIds.clear();
    mMissing.clear();
    mPlaces.clear();
}

void C_QTDTargets::ReadSession(const C_StringU& xml)
{
    mSessionForms.clear();
    mSession.clear();
    mColumns.clear();
    mScrolled.clear();
    if (IsXmlDocumentText(xml.GetText())) {
        C_SessionReader reader(*this);
        C_XmlSaxParser(&reader).Parse(xml);
    }
    for (const S_RecordedElement& recorded : mSession) {
        if (recorded.isColumn)
            mColumns[recorded.path[1].id].push_back(recorded.id);
        if (!recorded.scrolled.IsEmpty())
            mScrolled[recorded.id] = recorded.scrolled;
    }
    CompareAgain();
    for (const S_RecordedElement& recorded : mSession) {
        if (C_Client__Element* element = FindKnown(recorded.id))
            ScrollBack(*element, recorded.scrolled);
    }
}

void C_QTDTargets::CompareAgain()
{
    Clear();
    for (const S_RecordedForm& recorded : mSessionForms) {
        const C_Client__Form* form = FindFormByXml(recorded);
        if (!form)
            continue;
        mForms[recorded.id] = form->GetId();
        mRecordedIds[form->GetId()] = recorded.id;
        mPlaces[form->GetId()] = recorded.place;
    }
    std::map<int32_t, std::vector<const S_RecordedElement*>> children;
    for (const S_RecordedElement& recorded : mSession) {
        if (recorded.path.size() > 2)
            children[recorded.path[1].id].push_back(&recorded);
    }
    for (const S_RecordedElement& recorded : mSession) {
        S_TargetError error;
        if (const C_Client__Element* root = recorded.path.size() == 2 ? FindByPath(recorded.path, error) : nullptr) {
            mElements[recorded.id] = root->GetId();
            mRecordedIds[root->GetId()] = recorded.id;
        }
        if (const auto own = children.find(recorded.id); own != children.end())
            CompareChildren(recorded.id, own->second);
    }
}

// What lies in a missing one is missing as well, but goes without saying.
void C_QTDTargets::CompareChildren(int32_t containerId, const std::vector<const S_RecordedElement*>& children)
{
    const C_Client__Element* container = FindKnown(containerId);
    const C_Client__PanelBase* panel = container ? container->AsPanel() : nullptr;
    if (!panel)
        return;
    for (const auto& [recorded, element, isRenamed] : MatchSiblings(children, *panel, containerId != panel->GetId())) {
        (isRenamed ? mRenamed : mElements)[recorded->id] = element->GetId();
        mRecordedIds[element->GetId()] = recorded->id;
    }
    for (const S_RecordedElement* recorded : children) {
        if (GetCurrentId(recorded->id) == -1)
            mMissing[panel->GetId()].push_back(recorded->id);
    }
}

C_Client__Element* C_QTDTargets::FindKnown(int32_t recordedId) const
{
    const int32_t id = GetCurrentId(recordedId);
    return id == -1 ? nullptr : mController.FindElement(id);
}

bool C_QTDTargets::IsMissing(int32_t recordedId) const
{
    return std::ranges::any_of(mMissing,
                               [&](const auto& entry) { return std::ranges::count(entry.second, recordedId) > 0; });
}

// The same form, or one that the server made anew since.
C_Client__Form* C_QTDTargets::FindFormByXml(const S_RecordedForm& recorded) const
{
    const auto titleOf = [](const C_Client__Form& form) {
        return form.GetFormWindow() ? C_StringU(std::u16string_view(form.GetFormWindow()->GetWindowText()))
                                    : C_StringU();
    };
    C_Client__Form* const same = mController.FindForm(recorded.id);
    if (same && (recorded.title.IsEmpty() || titleOf(*same) == recorded.title))
        return same;
    for (C_Client__Form* form : mController.GetForms()) {
        if (!recorded.title.IsEmpty() && titleOf(*form) == recorded.title)
            return form;
    }
    return same;
}

int32_t C_QTDTargets::GetCurrentId(int32_t recordedId) const
{
    for (const auto* ids : {&mElements, &mRenamed, &mForms}) {
        if (const auto found = ids->find(recordedId); found != ids->end())
            return found->second;
    }
    return -1;
}

int32_t C_QTDTargets::GetRecordedId(int32_t currentId) const
{
    const auto found = mRecordedIds.find(currentId);
    return found == mRecordedIds.end() ? -1 : found->second;
}

const std::vector<int32_t>& C_QTDTargets::GetMissing(int32_t containerId) const
{
    static const std::vector<int32_t> none;
    const auto found = mMissing.find(containerId);
    return found == mMissing.end() ? none : found->second;
}

const RECT* C_QTDTargets::GetRecordedPlace(int32_t formId) const
{
    const auto found = mPlaces.find(formId);
    return found == mPlaces.end() ? nullptr : &found->second;
}

// --- Paths ----------------------------------------------------------------------------------------------------------

bool C_QTDTargets::Matches(const C_Client__Element& element, const C_Client__qTDGUID& step) const
{
    if (step.uid == C_Client__qTDGUID::kNever)
        return false;
    if (element.GetTag() >= 0 || step.uid >= 0)
        return element.GetTag() == step.uid;
    if (step.name.IsEmpty()) // then only the place tells it from others
        return element.GetTag() == step.uid && element.GetChildIndex() == step.guid;
    const C_StringA name = GetNameInPathOf(element);
    if (name == step.name)
        return true;
    // "{*}Name:2" is the second of several with this name.
    const std::string_view recorded = step.name.GetView();
    const size_t colon = recorded.rfind(':');
    const C_Client__PanelBase* parent = element.GetParentElement();
    if (!recorded.starts_with("{*}") || colon == std::string_view::npos || !parent ||
        recorded.substr(0, colon) != name.GetView())
        return false;
    int32_t number = 0;
    for (const C_Client__Element* sibling : parent->GetChildren()) {
        number += GetNameInPathOf(*sibling) == name;
        if (sibling == &element)
            break;
    }
    return number == ParseInt(recorded.substr(colon + 1));
}

bool C_QTDTargets::HasRecordedPlace(const C_Client__Element& element, const C_Client__qTDGUID& step) const
{
    if (step.guid == element.GetChildIndex())
        return true;
    // Servers used to count the two elements of a cell the other way round.
    constexpr int32_t kNewNumbering = 708;
    const int32_t group = step.uid >> 5;
    const int32_t shift = group == kFirstInCell >> 5 ? -1 : group == kSecondInCell >> 5 ? 1 : 0;
    return shift != 0 && mRecordedProtocol > 0 && mRecordedProtocol < kNewNumbering &&
           element.GetProtocol() >= kNewNumbering && step.guid + shift == element.GetChildIndex();
}

S_TargetError C_QTDTargets::VerifyElementPath(const C_Client__Element& element, const Path& path) const
{
    constexpr char kNoForm[] = "Cannot verify elements path to form root. Found no form at end of path.";
    size_t at = 0;
    for (const C_Client__Element* step = &element; step; step = step->GetParentElement(), ++at) {
        if (at >= path.size() || path[at].uid == C_Client__qTDGUID::kForm)
            return {2, "Cannot verify elements path to form root. Recorded path is to long."};
        if (!Matches(*step, path[at]))
            return {4, "Cannot verify elements path to form root. Recorded path is to short."};
        if (HasRecordedPlace(*step, path[at]))
            continue;
        C_StringA message;
        message.Format("Cannot verify elements GUID. Recorded GUID [%d] is different from current GUID [%d]",
                       path[at].guid, step->GetChildIndex());
        return {3, message};
    }
    if (at >= path.size() || path[at].uid != C_Client__qTDGUID::kForm)
        return {5, kNoForm};
    if (at + 1 != path.size())
        return {4, "Cannot verify elements path to form root. Recorded path is to short."};
    return {};
}

C_Client__Form* C_QTDTargets::FindForm(const Path& path) const
{
    const int32_t recorded = path.empty() ? -1 : path.back().id;
    const auto known = mForms.find(recorded);
    return mController.FindForm(known == mForms.end() ? recorded : known->second);
}

C_Client__Element* C_QTDTargets::FindByPath(const Path& path, S_TargetError& error) const
{
    if (path.empty() || path.back().uid != C_Client__qTDGUID::kForm) {
        error = {5, "Cannot verify elements path to form root. Found no form at end of path."};
        return nullptr;
    }
    C_Client__Form* const form = FindForm(path);
    C_Client__PanelBase* const root = form ? form->GetRootPanel() : nullptr;
    if (!root) {
        error = {5, "Cannot verify elements path to form root. Found no formpanel at end of path."};
        return nullptr;
    }
    if (path.size() == 1 || (path.size() == 2 && path.front().id == path.back().id)) // its menu, for example
        return form;
    // From the innermost one that is known.
    size_t at = 0;
    C_Client__Element* top = nullptr;
    while (at + 2 < path.size() && !(top = FindKnown(path[at].id)))
        ++at;
    if (!top && Matches(*root, path[at]))
        top = root;
    // Without a tag or a name, one that had no counterpart would be any other at its place.
    const bool isGone = top && at > 0 && path[at - 1].uid < 0 && path[at - 1].name.IsEmpty() &&
                        std::ranges::count(GetMissing(top->GetId()), path[at - 1].id);
    if (top && !isGone)
        return FindBelow(*top, path, at, error);
    error = {6, kNotFound};
    return nullptr;
}

C_Client__Element* C_QTDTargets::FindBelow(C_Client__Element& top, const Path& path, size_t at,
                                           S_TargetError& error) const
{
    // Mostly nothing has changed, and each step leads to the child at its old place.
    C_Client__Element* element = &top;
    for (size_t next = at; element && next-- > 0;) {
        const C_Client__PanelBase* panel = element->AsPanel();
        const int32_t place = path[next].guid;
        element =
            panel && place >= 0 && place < panel->GetChildren().GetCount() ? panel->GetChildren()[place] : nullptr;
        if (element && !(Matches(*element, path[next]) && element->GetChildIndex() == place))
            element = nullptr;
    }
    if (element)
        return element;

    // The path leads upwards; from the top down only what fits is looked at.
    std::vector<C_Client__Element*> level{&top};
    while (at-- > 0) {
        std::vector<C_Client__Element*> next;
        for (C_Client__Element* container : level) {
            const C_Client__PanelBase* panel = container->AsPanel();
            if (!panel)
                continue;
            for (C_Client__Element* child : panel->GetChildren()) {
                if (Matches(*child, path[at]))
                    next.push_back(child);
            }
        }
        level = std::move(next);
    }
    // Of several with the same tags and names, the one at the recorded place.
    if (level.size() > 1)
        std::erase_if(level, [&](const C_Client__Element* found) { return VerifyElementPath(*found, path).code != 0; });
    if (level.size() == 1)
        return level.front();
    error = level.empty()
                ? S_TargetError{6, kNotFound}
                : S_TargetError{7, "Found more than one possible target element element for recorded UID path."};
    return nullptr;
}

C_StringA C_QTDTargets::GetCurrentRowTexts(const C_Client__qTDEvent& event) const
{
    auto columns = mColumns.find(event.elementId);
    if (columns == mColumns.end() && event.steps.size() > 1)
        columns = mColumns.find(event.steps[1].id);
    const C_Client__Element* table = columns == mColumns.end() ? nullptr : FindKnown(columns->first);
    C_StringListA recorded;
    recorded.SplitTokensA(event.narrowValue + "|", "|");
    if (!table || !table->AsPanel() || recorded.GetCount() != static_cast<int32_t>(columns->second.size()))
        return event.narrowValue;
    C_StringListA texts;
    for (const C_Client__Element* child : table->AsPanel()->GetChildren()) {
        if (!child->Is(kColumn))
            continue;
        const auto place = std::ranges::find(columns->second, GetRecordedId(child->GetId()));
        texts.Add(place == columns->second.end() ? EncodeBase64U(C_StringU(kAnyText))
                                                 : recorded[static_cast<int32_t>(place - columns->second.begin())]);
    }
    return texts.JoinA("|");
}

int32_t C_QTDTargets::GetCurrentColumn(int32_t tableId, int32_t column) const
{
    const auto columns = mColumns.find(tableId);
    const C_Client__Element* table = columns == mColumns.end() ? nullptr : FindKnown(tableId);
    if (!table || !table->AsPanel() || column < 0 || static_cast<size_t>(column) >= columns->second.size())
        return column;
    const int32_t id = GetCurrentId(columns->second[static_cast<size_t>(column)]);
    int32_t place = 0;
    for (const C_Client__Element* child : table->AsPanel()->GetChildren()) {
        if (child->GetId() == id)
            return place;
        place += child->Is(kColumn);
    }
    return -1;
}

bool C_QTDTargets::FindInCell(const C_Client__qTDEvent& event, const C_QTDPackage& package,
                              C_Client__Element*& target) const
{
    for (size_t at = event.steps.size(); at-- > 0;) {
        const int32_t tag = event.steps[at].uid;
        const bool isTagged = tag == kFirstInCell || tag == kSecondInCell;
        const C_Client__Element* known = isTagged ? nullptr : FindKnown(event.steps[at].id);
        const C_Client__Element* container = known && !known->Is(kColumn) ? known->GetParentElement() : nullptr;
        const bool isInCell = isTagged || (container && container->GetContainerKind() == ContainerKind::Table);
        if (!isInCell || at + 1 >= event.steps.size())
            continue;
        // Before the first session is read, ids are taken to be the same.
        const auto currentId = [this](int32_t recorded) {
            const int32_t id = GetCurrentId(recorded);
            return id == -1 ? recorded : id;
        };
        const int32_t tableId = event.steps[at + 1].id;
        const C_Client__qTDEvent* row = package.FindRowChoice(event, tableId);
        C_Client__Element* table = mController.FindElement(currentId(tableId));
        if (!table)
            continue;
        C_Client__Element* cell =
            row ? table->GetCellElement(currentId(row->cellId), row->row, GetCurrentRowTexts(*row))
                : table->GetCellElement(-1, -1, {}); // the row was the current one
        if (!row && (!cell || cell->GetTag() != tag))
            continue;
        // Without a tag nothing says that it is the cell that was chosen.
        if (!isTagged && (!row || !cell || cell->GetTypeCode() != known->GetTypeCode()))
            continue;
        S_TargetError error;
        target = cell ? FindBelow(*cell, event.steps, at, error) : nullptr;
        if (const auto scrolled = mScrolled.find(event.elementId); target && scrolled != mScrolled.end())
            ScrollBack(*target, scrolled->second);
        return true;
    }
    return false;
}

} // namespace client
