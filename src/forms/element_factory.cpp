#include "forms/element_factory.h"

#include "forms/form.h"

#include "platform/system/clock.h"

namespace client {

namespace {

constexpr int64_t kFormLingers = 5; // seconds
constexpr DWORD kPumpSlice = 16;

} // namespace

int32_t C_Client__ElementFactory::IdOf(const C_Client__Element* element)
{
    return element->GetId();
}

template <class Visit> void C_Client__ElementFactory::ForEach(const T_IdList<C_Client__Element>& list, Visit visit)
{
    for (int32_t i = 0; i < list.GetCount();) {
        C_Client__Element* element = list[i];
        visit(*element);
        // If the element has left the list, the next one stands here now.
        if (list.GetAt(i) == element)
            ++i;
    }
}

void C_Client__ElementFactory::RegisterElement(C_Client__Element* element)
{
    mElements.InsertSorted(element);
}

void C_Client__ElementFactory::UnregisterElement(C_Client__Element* element)
{
    const int32_t id = element->GetId();
    for (T_IdList<C_Client__Element>* list :
         {&mElements, &mNewElements, &mGeometryReports, &mFormatElements, &mCachedValueHolders}) {
        // An element whose id was taken already is not in the lists; the other one stays.
        if (list->LookupById(id) == element)
            list->TakeById(id);
    }
}

void C_Client__ElementFactory::RegisterForm(C_Client__Form* form)
{
    // An id belongs to one form: a new form replaces the one that had its id.
    C_Client__Form* const former = FindForm(form->GetId());
    if (former && former != form) {
        former->DestroyFormWindow();
        if (FindForm(form->GetId()) == former)
            UnregisterForm(former); // DestroyFormWindow does this only for forms with a window
    }
    mForms.InsertSorted(form);
    RegisterElement(form);
}

void C_Client__ElementFactory::UnregisterForm(C_Client__Form* form)
{
    UnregisterElement(form);
    if (mForms.LookupById(form->GetId()) == form)
        mForms.TakeById(form->GetId());
    const auto isSame = [form](const S_LeftForm& left) { return left.form == form; };
    if (std::none_of(mLeftForms.begin(), mLeftForms.end(), isSame))
        mLeftForms.push_back({form, UnixTime() + kFormLingers});
}

void C_Client__ElementFactory::DeleteLeftForms()
{
    const int64_t now = UnixTime();
    for (size_t i = mLeftForms.size(); i-- > 0;) {
        if (mLeftForms[i].deletionTime >= now)
            continue;
        const std::unique_ptr<C_Client__Form> form(mLeftForms[i].form);
        mLeftForms.erase(mLeftForms.begin() + static_cast<ptrdiff_t>(i));
    }
}

void C_Client__ElementFactory::DeleteAllLeftForms()
{
    while (!mLeftForms.empty()) {
        const std::unique_ptr<C_Client__Form> form(mLeftForms.back().form);
        mLeftForms.pop_back();
    }
}

void C_Client__ElementFactory::FlushNewElementsAndPump(int32_t formId)
{
    ForEach(mNewElements, [formId](C_Client__Element& element) {
        if (!element.GetForm() || element.GetForm()->GetId() == formId)
            element.FlushPendingUpdates();
    });
    const DWORD start = GetTickCount();
    MSG message;
    while (PeekMessage(&message, 0, 0, 0, PM_REMOVE)) {
        if (message.message == WM_QUIT) {
            PostQuitMessage(static_cast<int>(message.wParam));
            return;
        }
        TranslateMessage(&message);
        DispatchMessage(&message);
        if (static_cast<int32_t>(message.time - start) > static_cast<int32_t>(kPumpSlice))
            return;
    }
}

void C_Client__ElementFactory::ApplyFormat2All()
{
    ForEach(mElements, [](C_Client__Element& element) { element.ApplyFormat2(); });
}

void C_Client__ElementFactory::WriteGeometryReportsOf(C_Buffer& buffer)
{
    // Elements that register while the reports are written wait for the next package.
    const T_IdList<C_Client__Element> due = std::exchange(mGeometryReports, {});
    for (C_Client__Element* element : due)
        element->WriteElementInfo(buffer);
}

void C_Client__ElementFactory::RunPendingElementWork(bool uiChanged)
{
    if (std::exchange(mbFormatRefresh, false))
        ForEach(mFormatElements, [](C_Client__Element& element) { element.OnFormatIdChanged(); });
    if (std::exchange(mbApplyFormat, false))
        ForEach(mElements, [](C_Client__Element& element) { element.ApplyFormat(); });
    // Forms come last: their first field may stand on a tab page that is shown only now.
    for (const bool areForms : {false, true}) {
        ForEach(mNewElements, [&](C_Client__Element& element) {
            if ((&element == element.GetForm()) == areForms)
                element.OnCreated(uiChanged);
        });
    }
}

} // namespace client
