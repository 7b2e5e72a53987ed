/*
 * Keeps one current controller for each thread and answers questions about its language, formats
 * and forms. GetLanguage supplies the country wherever an element names none. The docking form is
 * remembered by id and looked up at each use.
 */
#include "forms/controller.h"

#include "forms/form.h"

#include "comm/start_parameters.h"

namespace client {

namespace {

thread_local C_Client__Controller* current = nullptr;

} // namespace

C_Client__Controller::C_Client__Controller(C_Connection& connection)
    : C_Client__GlobalFocus(static_cast<const C_Client__ElementFactory&>(*this))
    , mConnection(connection)
{
    current = this;
}

C_Client__Controller::~C_Client__Controller()
{
    // If a second controller was made on this thread, the end of the first leaves the second
    // current.
    if (current == this)
        current = nullptr;
}

C_Client__Controller* C_Client__Controller::GetCurrent()
{
    return current;
}

uint16_t C_Client__Controller::GetLanguage()
{
    return static_cast<uint16_t>(mConnection.GetStartParameters().language);
}

void C_Client__Controller::SetLanguage(int16_t country)
{
    // Numbers whose format names no country follow the language.
    if (SetThreadUILanguage(mConnection.GetStartParameters(), country))
        RequestFormatRefresh();
}

bool C_Client__Controller::BeginsWeekWithSunday(uint16_t formatId)
{
    constexpr uint16_t kNone = 0xFFFF, kAmerica = 1;
    // Format 1 gives true and 49 false; 0xFFFF gives true only if the language is 1.
    return (formatId == kNone ? GetLanguage() : formatId) == kAmerica;
}

C_Format C_Client__Controller::GetFormat(int32_t formatRef, uint16_t formatId)
{
    // Reference 0 ignores formatId: with language 1, GetFormat(0, 49) uses the entry of country 1.
    return GetFormatCache().GetFormat(formatRef, GetCountryEntry(formatRef == 0 ? GetLanguage() : formatId));
}

C_Client__Form* C_Client__Controller::GetCurrentForm(const C_Client__Form* closing) const
{
    C_Client__Form* latest = nullptr;
    for (C_Client__Form* form : GetForms()) {
        const bool isClosing = closing && form->GetTopId() == closing->GetId(); // a form takes its tools along
        // On equal stamps the later form in the list wins. The result stays null if every form
        // belongs to the closing one.
        if (!isClosing && (!latest || form->GetActivationStamp() >= latest->GetActivationStamp()))
            latest = form;
    }
    return latest;
}

void C_Client__Controller::UnregisterForm(C_Client__Form* form)
{
    // The form must outlive this call, as its id is read afterwards.
    C_Client__ElementFactory::UnregisterForm(form);
    mOpenDialogs.RemoveModalForm(form->GetId());
}

void C_Client__Controller::SetCurrentDockingForm(C_Client__Form* form)
{
    C_Client__Form* former = GetCurrentDockingForm();
    if (former == form)
        return;
    // Set before both notifications, so that a form asking for the current docking form meanwhile
    // gets the new one.
    mCurrentDockingFormId = form ? form->GetId() : -1;
    if (former)
        former->OnDockingActivation(false);
    if (form)
        form->OnDockingActivation(true);
}

void C_Client__Controller::WriteFocusChanges(C_Buffer& buffer, int32_t cause)
{
    for (C_Client__Form* form : GetForms())
        form->SendFocusChange(buffer, cause);
}

} // namespace client
