/*
 * Finds the current elements that correspond to the elements of a recorded session, whose ids may
 * have changed since. ReadSession parses the recorded state, pairs forms first and then elements,
 * and keeps the pairs in maps for both directions. Find resolves a path by trying the recorded id
 * and then descending from the form, and VerifyElementPath has the last word on each candidate.
 * FindInCell handles elements in table cells, which are reached through the selected row. A failed
 * search is described by an S_TargetError, whose code 0 means success.
 */
#include "testlink/targets.h"

#include "forms/form.h"
#include "forms/table_queries.h"
#include "services/xml_parser.h"

#include "base/text/number_texts.h"

#include <algorithm>

namespace client {

namespace {

// The tags of the elements in the cells of a table. A cell can have two of them, of which only one is visible at a
// time.
constexpr int32_t kFirstInCell = -672;
constexpr int32_t kSecondInCell = -640;

const S_TargetError kNotFound{6, "Cannot find actual target element for recorded UID path."};

// Leaves the element alone if it already has the recorded state, which spares a needless scroll.
void ScrollBack(C_Client__Element& element, const C_StringU& recorded)
{
    if (recorded.ToStringA() == element.GetScrollStateString())
        return;
    C_StringListA numbers;
    numbers.SplitTokensA(recorded.ToStringA(), ";");
    std::vector<int32_t> state;
    for (const C_StringA& number : numbers)
        state.push_back(ParseInt(number.GetView()));
    // The state has at least two numbers, so a missing one becomes 0: "120" gives 120 and 0, and
    // an empty text gives two zeros.
    state.resize(std::max<size_t>(state.size(), 2));
    element.RestoreScrollState(state);
}

// Returns the name of the element as it appears in recorded paths.
C_StringA GetNameOf(const C_Client__Element& element)
{
    return GetNameInPath(element.GetCaption().ToStringA());
}

bool Matches(const C_Client__Element& element, const C_Client__qTDGUID& step)
{
    if (step.uid == C_Client__qTDGUID::kNever)
        return false;
    // As soon as one side has a tag, the tags alone decide; an element with tag 7 does not match
    // uid -1 even if the names agree. Negative tags, such as those in table cells, count as none
    // here and leave the decision to the name.
    if (element.GetTag() >= 0 || step.uid >= 0)
        return element.GetTag() == step.uid;
    const C_StringA name = GetNameOf(element);
    if (name == step.name)
        return true;
    // "{*}Name:2" stands for the second element with this name.
    const std::string_view recorded = step.name.GetView();
    // The last colon separates the number, as the name itself may contain colons.
    const size_t colon = recorded.rfind(':');
    const C_Client__PanelBase* parent = element.GetParentElement();
    if (!recorded.starts_with("{*}") || colon == std::string_view::npos || !parent ||
        recorded.substr(0, colon) != name.GetView())
        return false;
    // Counts the siblings with this name up to and including the element. Among children named
    // {*}A, B and {*}A, the third one gets number 2 and matches "{*}A:2".
    int32_t number = 0;
    for (const C_Client__Element* sibling : parent->GetChildren()) {
        number += GetNameOf(*sibling) == name;
        if (sibling == &element)
            break;
    }
    return number == ParseInt(recorded.substr(colon + 1));
}

// An element with neither tag nor name may be replaced by another one at the same position. Its id reveals that, unless
// the id of the container has changed as well.
bool IsAnother(const C_Client__Element& element, const C_Client__qTDGUID& step, const C_Client__qTDGUID& container)
{
    const C_Client__PanelBase* parent = element.GetParentElement();
    return step.uid < 0 && step.name.IsEmpty() && element.GetId() != step.id && parent &&
           parent->GetId() == container.id;
}

} // namespace

// --- The session ----------------------------------------------------------------------------------------------------

// Reads the recorded state of the forms. Its XML elements are nested like the elements on the forms, and their
// attributes describe them.
class C_QTDTargets::C_SessionReader : public C_XmlObject
{
public:
    explicit C_SessionReader(C_QTDTargets& targets)
        : mTargets(targets)
    {
    }

    bool OnStartRoot(const C_StringPairList& attributes, C_XmlStack& stack) override
    {
        // The root comes before all elements, so the protocol is known once paths are compared;
        // HasRecordedPlace needs it.
        mTargets.mRecordedProtocol = ParseInt(attributes.GetValue(u"PVersion").GetView());
        return C_XmlObject::OnStartRoot(attributes, stack);
    }

    bool OnStartElement(const C_StringU& name, const C_StringPairList& attributes, C_XmlStack&) override
    {
        // Forms and elements are only collected here. They are matched after parsing, when all
        // forms are known.
        if (name.CompareNoCase(u"FE") != 0)
            return false;
        const int32_t id = ParseInt(attributes.GetValue(u"H").GetView());
        if (attributes.GetValue(u"T").CompareNoCase(u"Form") == 0)
            mTargets.mForms.push_back({id, attributes.GetValue(u"L")});
        else
            mTargets.mElements.push_back(
                {id, ParseUidPath(attributes.GetValue(u"U").ToStringA()), attributes.GetValue(u"SO")});
        return false;
    }

private:
    C_QTDTargets& mTargets;
};

void C_QTDTargets::ReadSession(const C_StringU& xml)
{
    mForms.clear();
    mElements.clear();
    for (auto* ids : {&mFormIds, &mElementIds, &mRecordedIds})
        ids->clear();
    // With any other text the lists and maps stay empty, and GetCurrentId then returns each id
    // unchanged.
    if (IsXmlDocumentText(xml.GetText())) {
        C_SessionReader reader(*this);
        C_XmlSaxParser(&reader).Parse(xml);
    }
    // The forms must come first, because Find translates the form id at the end of each path
    // through mFormIds.
    for (const S_RecordedForm& recorded : mForms) {
        if (const C_Client__Form* form = FindFormByXml(recorded)) {
            mFormIds[recorded.id] = form->GetId();
            mRecordedIds[form->GetId()] = recorded.id;
        }
    }
    for (const S_RecordedElement& recorded : mElements) {
        S_TargetError error;
        // An element that is not found gets no entry, which is how GetMissing recognises it. The
        // error is dropped here; FindError repeats the search to obtain it.
        if (C_Client__Element* element = Find(recorded.path, error)) {
            mElementIds[recorded.id] = element->GetId();
            mRecordedIds[element->GetId()] = recorded.id;
            ScrollBack(*element, recorded.scrolled);
        }
    }
}

// Returns the same form, or one with the same title that the server has created since.
C_Client__Form* C_QTDTargets::FindFormByXml(const S_RecordedForm& recorded) const
{
    const auto titleOf = [](const C_Client__Form& form) {
        return form.GetFormWindow() ? C_StringU(std::u16string_view(form.GetFormWindow()->GetWindowText()))
                                    : C_StringU();
    };
    // The id alone is not enough, as it may now belong to a form with another title. If no form
    // has the recorded title, the one with the same id is still accepted at the end.
    C_Client__Form* const same = mController.FindForm(recorded.id);
    if (same && (recorded.title.IsEmpty() || titleOf(*same) == recorded.title))
        return same;
    for (C_Client__Form* form : mController.GetForms()) {
        if (!recorded.title.IsEmpty() && titleOf(*form) == recorded.title)
            return form;
    }
    return same;
}

// Ids without a pair are returned as they are, so callers may pass any id. GetRecordedId, in
// contrast, answers -1 for them.
int32_t C_QTDTargets::GetCurrentId(int32_t recordedId) const
{
    for (const auto* ids : {&mElementIds, &mFormIds}) {
        if (const auto found = ids->find(recordedId); found != ids->end())
            return found->second;
    }
    return recordedId;
}

int32_t C_QTDTargets::GetRecordedId(int32_t currentId) const
{
    const auto found = mRecordedIds.find(currentId);
    return found == mRecordedIds.end() ? -1 : found->second;
}

// Elements inside a missing container are missing as well, but are not listed.
std::vector<int32_t> C_QTDTargets::GetMissing(int32_t containerId) const
{
    std::vector<int32_t> missing;
    for (const S_RecordedElement& recorded : mElements) {
        // A path of two steps ends at the root panel, so only elements below it are considered.
        // The second step is the container, whose recorded id is translated before the comparison.
        if (recorded.path.size() > 2 && !mElementIds.contains(recorded.id) &&
            GetCurrentId(recorded.path[1].id) == containerId)
            missing.push_back(recorded.id);
    }
    return missing;
}

// Code 0 is returned both for an element that can be found now and for an id that the session does
// not contain.
S_TargetError C_QTDTargets::FindError(int32_t recordedId) const
{
    S_TargetError error;
    const auto recorded = std::ranges::find(mElements, recordedId, &S_RecordedElement::id);
    if (recorded != mElements.end())
        Find(recorded->path, error);
    return error;
}

// --- Paths ----------------------------------------------------------------------------------------------------------

bool C_QTDTargets::HasRecordedPlace(const C_Client__Element& element, const C_Client__qTDGUID& step) const
{
    if (step.guid == element.GetChildIndex())
        return true;
    // Older servers numbered the two elements of a cell in the opposite order.
    constexpr int32_t kNewNumbering = 708;
    // The shift groups 32 tags: -672 to -641 give -21, and -640 to -609 give -20. Under the older
    // numbering, guid 1 in the first group matches index 0, and guid 0 in the second matches index
    // 1.
    const int32_t group = step.uid >> 5;
    // The places are exchanged only if the recording is known to be older than the change and the
    // current server is not.
    if (mRecordedProtocol <= 0 || mRecordedProtocol >= kNewNumbering || element.GetProtocol() < kNewNumbering)
        return false;
    if (group == kFirstInCell >> 5)
        return step.guid - 1 == element.GetChildIndex();
    return group == kSecondInCell >> 5 && step.guid + 1 == element.GetChildIndex();
}

// Climbs from the element through its parents while `at` follows the path. Given a cell, it stops
// there with success and ignores the rest of the path, as the caller has already settled which
// cell is meant.
S_TargetError C_QTDTargets::VerifyElementPath(const C_Client__Element& element, const Path& path,
                                              const C_Client__Element* cell) const
{
    size_t at = 0;
    for (const C_Client__Element* step = &element; step; step = step->GetParentElement(), ++at) {
        if (step == cell)
            return {};
        if (at >= path.size() || path[at].uid == C_Client__qTDGUID::kForm)
            return {2, "Cannot verify elements path to form root. Recorded path is to long."};
        // An event that opens a tab page names that page itself and reports if it is missing, so the page's caption is
        // not compared.
        const bool isPage = at == 0 && step->Is(kTabPage) && step->GetTag() == path[at].uid;
        if (!isPage && !Matches(*step, path[at]))
            return kNotFound;
        if (at + 1 < path.size() && IsAnother(*step, path[at], path[at + 1]))
            return kNotFound;
        // The place is compared only after the identity, so error 3 means the expected element at
        // another index, while a different element gives error 6.
        if (HasRecordedPlace(*step, path[at]))
            continue;
        C_StringA message;
        message.Format("Cannot verify elements GUID. Recorded GUID [%d] is different from current GUID [%d]",
                       path[at].guid, step->GetChildIndex());
        return {3, message};
    }
    // The parents end below the form, so `at` now has to be the index of the form, and that must
    // be the last step. An element, its panel and the root panel need a path of four steps.
    if (at >= path.size() || path[at].uid != C_Client__qTDGUID::kForm)
        return {5, "Cannot verify elements path to form root. Found no form at end of path."};
    if (at + 1 != path.size())
        return {4, "Cannot verify elements path to form root. Recorded path is to short."};
    return {};
}

C_Client__Element* C_QTDTargets::Find(const Path& path, S_TargetError& error) const
{
    error = {};
    if (path.empty() || path.back().uid != C_Client__qTDGUID::kForm) {
        error = {5, "Cannot verify elements path to form root. Found no form at end of path."};
        return nullptr;
    }
    // A form opened anew has another id; without a pair the recorded one is tried.
    const auto known = mFormIds.find(path.back().id);
    C_Client__Form* const form = mController.FindForm(known == mFormIds.end() ? path.back().id : known->second);
    C_Client__PanelBase* const root = form ? form->GetRootPanel() : nullptr;
    if (!root) {
        error = {5, "Cannot verify elements path to form root. Found no formpanel at end of path."};
        return nullptr;
    }
    // The target is the form itself, for example for its menu.
    if (path.size() == 1 || (path.size() == 2 && path.front().id == path.back().id))
        return form;

    // The recorded id is the quickest way, but it counts only on the right form and with a
    // matching path.
    C_Client__Element* const same = mController.FindElement(path.front().id);
    if (same && same->GetForm() == form) {
        error = VerifyElementPath(*same, path);
        if (error.code == 0)
            return same;
    }
    S_TargetError otherError;
    // The last step is the form and the one before it the root panel, hence the index. With a path
    // of four steps the search starts at 2 and compares children with steps 1 and 0.
    if (C_Client__Element* const other = FindBelow(*root, path, path.size() - 2, otherError)) {
        error = {};
        return other;
    }
    // The error of the element with the recorded id is kept if there is one, as it concerns a
    // definite candidate.
    if (error.code == 0)
        error = otherError;
    return nullptr;
}

// `at` is the index in the path that belongs to `top` itself, so its children are compared with
// the step before it. With 0, `top` is the only candidate.
C_Client__Element* C_QTDTargets::FindBelow(C_Client__Element& top, const Path& path, size_t at, S_TargetError& error,
                                           const C_Client__Element* cell) const
{
    // The path leads upwards, so it is followed from its end. Only matching elements are kept on each level.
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
    if (level.empty()) {
        error = kNotFound;
        return nullptr;
    }
    // Names can be ambiguous, so the first candidate whose whole path fits, places included, is
    // taken. If none fits, a single candidate reports its own error and several give error 7.
    const auto atPlace = std::ranges::find_if(
        level, [&](const C_Client__Element* found) { return VerifyElementPath(*found, path, cell).code == 0; });
    if (atPlace != level.end())
        return *atPlace;
    error = level.size() == 1
                ? VerifyElementPath(*level.front(), path, cell)
                : S_TargetError{7, "Found more than one possible target element element for recorded UID path."};
    return nullptr;
}

// Returns true once the event is assigned to a cell, even if `target` is then null because the
// cell or the element in it was not found. False means that no level of the path was recognised as
// part of a cell.
bool C_QTDTargets::FindInCell(const C_Client__qTDEvent& event, const C_QTDPackage& package,
                              C_Client__Element*& target) const
{
    // Starts at the form and goes down, so the outermost cell that qualifies is used.
    for (size_t at = event.steps.size(); at-- > 0;) {
        const int32_t tag = event.steps[at].uid;
        const bool isTagged = tag == kFirstInCell || tag == kSecondInCell;
        const C_Client__Element* known = isTagged ? nullptr : mController.FindElement(GetCurrentId(event.steps[at].id));
        // A column is also a child of the table but not the content of a cell, so it is excluded.
        const C_Client__Element* container = known && !known->Is(kColumn) ? known->GetParentElement() : nullptr;
        const bool isInCell = isTagged || (container && container->GetContainerKind() == ContainerKind::Table);
        if (!isInCell || at + 1 >= event.steps.size())
            continue;
        const int32_t tableId = event.steps[at + 1].id;
        // Events hold recorded ids, so the table id is passed on untranslated here, while the
        // controller needs the current one.
        const C_Client__qTDEvent* row = package.FindRowChoice(event, tableId);
        C_Client__Element* owner = mController.FindElement(GetCurrentId(tableId));
        if (!owner)
            continue;
        const I_TableQueries* table = owner->AsPanel() ? owner->AsPanel()->GetTableQueries() : nullptr;
        C_Client__Element* cell = nullptr;
        if (table && row)
            cell = table->GetCellElement(GetCurrentId(row->cellId), row->row, row->narrowValue);
        else if (table) // no row was selected in this step, so the current one is meant
            cell = table->GetCellElement(-1, -1, {});
        // The current cell is trusted only if its tag is the recorded one, as no event confirms
        // the row.
        if (!row && (!cell || cell->GetTag() != tag))
            continue;
        // Without a tag, the cell is accepted only if the step has selected its row and its element has the recorded
        // type.
        if (!isTagged && (!row || !cell || cell->GetTypeCode() != known->GetTypeCode()))
            continue;
        S_TargetError error;
        // The cell serves both as the start of the search and as the end of the verification.
        target = cell ? FindBelow(*cell, event.steps, at, error, cell) : nullptr;
        const auto recorded = std::ranges::find(mElements, event.elementId, &S_RecordedElement::id);
        // ReadSession scrolls what it finds by path; an element in a cell gets its recorded state
        // here, once its row is known.
        if (target && recorded != mElements.end())
            ScrollBack(*target, recorded->scrolled);
        return true;
    }
    return false;
}

} // namespace client
