// A form of the library for servers with formats of each kind, and the values of its elements as the user sees them.
#pragma once

#include "tests/control/talk.h"

#include "sample/formats.h"

#include "platform/controls/list_box.h"
#include "platform/framework/controls.h"
#include "platform/system/code_pages.h"
#include "table_elements/table.h"
#include "views/appointments/calendar.h"
#include "widgets/calendar.h"
#include "widgets/radio_button.h"

namespace server_library_test {

using namespace client;
using namespace sample;

enum Id : int32_t { kForm = 100, kOne = 200, kPart, kOther, kNext, kMore, kRest, kElsewhere };
enum Format : int32_t { kNumber = 1, kDate, kEuro, kFine, kSecret };

inline const C_DateTime kChristmas{C_Date::FromYmd(2026, 12, 24)}, kMarch{C_Date::FromYmd(2026, 3, 4)};

class ServerLibrary : public Talk
{
protected:
    void Show(const Form& form)
    {
        mRun.reset();
        mServer.emplace(Commands()
                            .Formats({{kNumber, "2#(10).##"},
                                      {kDate, "1dd.MM.yyyy"},
                                      {kEuro, "5<F/>"},
                                      {kFine, "2#(10).########"},
                                      {kSecret, format::kPassword}})
                            .Show(form));
        mRun.emplace(*mServer);
        ASSERT_TRUE(mRun->HasStarted());
    }
    // The value of the element as the user sees it.
    std::string Shown(int32_t id)
    {
        C_Client__Element& element = *Find(id);
        if (const auto* box = dynamic_cast<C_Feme_RadioButton*>(&element))
            return std::to_string(box->GetValue());
        if (const auto* month = dynamic_cast<C_Feme_Kalender*>(&element))
            return std::to_string(month->GetSelectedDate().ToPacked());
        if (const auto* table = dynamic_cast<C_Feme_Tabelle*>(&element)) {
            std::string rows;
            for (const int32_t row : table->GetSelection().GetRows())
                rows += std::to_string(row) + ' ';
            return rows;
        }
        if (const auto* calendar = dynamic_cast<C_Feme_Termine*>(&element)) {
            const C_Fe__Termin* chosen = calendar->GetSelectedAppointment();
            return chosen ? Utf8FromWide(chosen->GetLines().front().GetView()) : "";
        }
        if (dynamic_cast<CListBox*>(&element))
            return std::to_string(SendMessage(Window(id), LB_GETCURSEL, 0, 0));
        std::string text = Text(id);
        for (HWND part = GetWindow(Window(id), GW_CHILD); part && text.empty(); part = GetWindow(part, GW_HWNDNEXT))
            text = Utf8FromWide(WindowText(part));
        return text.empty() ? Utf8FromWide(element.GetText().GetView()) : text;
    }
};

} // namespace server_library_test
