#include "testlink/targets.h"

#include "forms/form.h"
#include "services/xml_parser.h"

#include "base/text/number_texts.h"

namespace client {

namespace {

// Tags of the elements in the cells of a table. A cell can have two of them, of which one is shown at a time.
constexpr int32_t kFirstInCell = -672;
constexpr int32_t kSecondInCell = -640;

constexpr char kNotFound[] = "Cannot find actual target element for recorded UID path.";

C_StringA NameOf(const C_Client__Element& element)
{
    const C_StringU caption = element.GetCaption();
    return GetNameInPath((caption.IsEmpty() ? element.GetLabelText() : caption).ToStringA());
}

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
        FinishForm();
        const int32_t id = ParseInt(attributes.GetValue(u"H").GetView());
        if (attributes.GetValue(u"T").CompareNoCase(u"Form") == 0) {
            mForm = S_RecordedForm{id, attributes.GetValue(u"L"), ParsePlace(attributes.GetValue(u"G"))};
            return false;
        }
        mElements.push_back({id, ParseUidPath(attributes.GetValue(u"U").ToStringA()), attributes.GetValue(u"SO")});
        return false;
    }

    bool OnOtherEndElement(const C_StringU& name, const C_StringU& text, C_XmlStack&) override
    {
        if (!mForm)
            return false;
        if (name.CompareNoCase(u"G") == 0)
            mForm->place = ParsePlace(text);
        else if (name.CompareNoCase(u"L") == 0)
            mForm->title = text;
        return false;
    }

    // Forms first: the paths of elements end at them.
    void Finish()
    {
        FinishForm();
        for (const S_RecordedElement& recorded : mElements) {
            S_TargetError error;
            C_Client__Element* element = recorded.path.empty() ? nullptr : mTargets.FindByPath(recorded.path, error);
            if (!recorded.scrolled.IsEmpty())
                mTargets.mScrolled[recorded.id] = recorded.scrolled;
            if (!element) {
                NoteMissing(recorded);
                continue;
            }
            mTargets.mElements[recorded.id] = element->GetId();
            mTargets.mRecordedIds[element->GetId()] = recorded.id;
            ScrollBack(*element, recorded.scrolled);
        }
    }

private:
    void FinishForm()
    {
        if (!mForm)
            return;
        if (const C_Client__Form* form = mTargets.FindFormByXml(*mForm)) {
            mTargets.mForms[mForm->id] = form->GetId();
            mTargets.mRecordedIds[form->GetId()] = mForm->id;
            mTargets.mPlaces[form->GetId()] = mForm->place;
        }
        mForm.reset();
    }

    struct S_RecordedElement
    {
        int32_t id;
        Path path;
        C_StringU scrolled;
    };

    // What lies in it is missing as well, but goes without saying.
    void NoteMissing(const S_RecordedElement& recorded)
    {
        if (recorded.path.size() < 2)
            return;
        if (const int32_t container = mTargets.GetCurrentId(recorded.path[1].id); container != -1)
            mTargets.mMissing[container].push_back(recorded.id);
    }

    C_QTDTargets& mTargets;
    std::optional<S_RecordedForm> mForm; // until something else begins
    std::vector<S_RecordedElement> mElements;
};

void C_QTDTargets::Clear()
{
    mElements.clear();
    mForms.clear();
    mRecordedIds.clear();
    mMissing.clear();
    mScrolled.clear();
    mPlaces.clear();
}

void C_QTDTargets::ReadSession(const C_StringU& xml)
{
    Clear();
    if (!IsXmlDocumentText(xml.GetText()))
        return;
    C_SessionReader reader(*this);
    C_XmlSaxParser(&reader).Parse(xml);
    reader.Finish();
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
    for (const auto* ids : {&mElements, &mForms}) {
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
    const C_StringA name = NameOf(element);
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
        number += NameOf(*sibling) == name;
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
    if (Matches(*root, path[path.size() - 2]))
        return FindBelow(*root, path, path.size() - 2, error);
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

bool C_QTDTargets::FindInCell(const C_Client__qTDEvent& event, const C_QTDPackage& package,
                              C_Client__Element*& target) const
{
    for (size_t at = event.steps.size(); at-- > 0;) {
        const int32_t tag = event.steps[at].uid;
        if ((tag != kFirstInCell && tag != kSecondInCell) || at + 1 >= event.steps.size())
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
        C_Client__Element* cell = row ? table->GetCellElement(currentId(row->cellId), row->row, row->narrowValue)
                                      : table->GetCellElement(-1, -1, {}); // the row was the current one
        if (!row && (!cell || cell->GetTag() != tag))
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
