#include "testlink/targets.h"

#include "forms/form.h"
#include "services/xml_parser.h"

namespace client {

namespace {

C_StringA NameOf(const C_Client__Element& element)
{
    const C_StringU caption = element.GetCaption();
    C_StringA name = (caption.IsEmpty() ? element.GetLabelText() : caption).ToStringA();
    name.ReplaceChar('"', '\'');
    name.ReplaceChar(';', ','); // as events separate their paths
    return name;
}

RECT ParsePlace(const C_StringU& text)
{
    int left = 0, top = 0, right = 0, bottom = 0;
    std::sscanf(text.ToStringA().GetText(), "%d;%d;%d;%d", &left, &top, &right, &bottom);
    return {left, top, right, bottom};
}

void ScrollBack(C_Client__Element& element, const C_StringU& recorded)
{
    C_StringListA numbers;
    numbers.SplitTokensA(recorded.ToStringA(), ";");
    std::vector<int32_t> state;
    for (const C_StringA& number : numbers)
        state.push_back(std::atoi(number.GetText()));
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
        mTargets.mRecordedProtocol = std::atoi(attributes.GetValue(u"PVersion").ToStringA().GetText());
        return C_XmlObject::OnStartRoot(attributes, stack);
    }

    bool OnStartElement(const C_StringU& name, const C_StringPairList& attributes, C_XmlStack&) override
    {
        if (name.CompareNoCase(u"FE") != 0)
            return false;
        FinishForm();
        const int32_t id = std::atoi(attributes.GetValue(u"H").ToStringA().GetText());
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
            if (!element)
                continue;
            mTargets.mElements[recorded.id] = element->GetId();
            if (recorded.scrolled.ToStringA() != element->GetScrollStateString())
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
            mTargets.mPlaces[form->GetId()] = mForm->place;
        }
        mForm.reset();
    }

    struct S_RecordedElement
    {
        int32_t id;
        std::vector<C_Client__qTDGUID> path;
        C_StringU scrolled;
    };

    C_QTDTargets& mTargets;
    std::optional<S_RecordedForm> mForm; // until something else begins
    std::vector<S_RecordedElement> mElements;
};

void C_QTDTargets::Clear()
{
    mElements.clear();
    mForms.clear();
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
    return number == std::atoi(recorded.substr(colon + 1).data());
}

S_TargetError C_QTDTargets::VerifyElementPath(const C_Client__Element& element,
                                              const std::vector<C_Client__qTDGUID>& path) const
{
    constexpr int32_t kNewNumbering = 708;
    size_t at = 0;
    for (const C_Client__Element* step = &element; step; step = step->GetParentElement(), ++at) {
        if (at >= path.size())
            return {2, "Cannot verify elements path to form root. Recorded path is to long."};
        if (!Matches(*step, path[at]))
            return {4, "Cannot verify elements path to form root. Recorded path is to short."};
        int32_t guid = path[at].guid;
        // Two groups of tags were counted differently before.
        const int32_t group = path[at].uid >> 5;
        if (mRecordedProtocol < kNewNumbering && element.GetProtocol() >= kNewNumbering && step->GetParentElement())
            guid += group == -21 ? -1 : group == -20 ? 1 : 0;
        if (guid != step->GetChildIndex()) {
            C_StringA message;
            message.Format("Cannot verify elements GUID. Recorded GUID [%d] is different from current GUID [%d]", guid,
                           step->GetChildIndex());
            return {3, message};
        }
    }
    if (at >= path.size() || path[at].uid != C_Client__qTDGUID::kForm || at + 1 != path.size())
        return {5, "Cannot verify elements path to form root. Found no form at end of path."};
    return {};
}

C_Client__Form* C_QTDTargets::FindForm(const std::vector<C_Client__qTDGUID>& path) const
{
    const int32_t recorded = path.empty() ? -1 : path.back().id;
    const auto known = mForms.find(recorded);
    return mController.FindForm(known == mForms.end() ? recorded : known->second);
}

C_Client__Element* C_QTDTargets::FindByPath(const std::vector<C_Client__qTDGUID>& path, S_TargetError& error)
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
    // The path leads upwards; from the root down only what fits is looked at.
    std::vector<C_Client__Element*> level{root};
    if (!Matches(*root, path[path.size() - 2]))
        level.clear();
    for (size_t at = path.size() - 2; at-- > 0;) {
        std::vector<C_Client__Element*> next;
        for (C_Client__Element* element : level) {
            const C_Client__PanelBase* panel = element->AsPanel();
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
        std::erase_if(level,
                      [&](const C_Client__Element* element) { return VerifyElementPath(*element, path).code != 0; });
    if (level.size() == 1)
        return level.front();
    error = level.empty()
                ? S_TargetError{6, "Cannot find actual target element for recorded UID path."}
                : S_TargetError{7, "Found more than one possible target element element for recorded UID path."};
    return nullptr;
}

} // namespace client
