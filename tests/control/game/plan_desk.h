// The forms for the users of plans: elements in which values are entered, and commands.
#pragma once

#include "tests/control/game/kinds.h"

#include "control/controller.h"

#include "sample/commands.h"

#include <functional>
#include <map>

namespace game::plan {

enum PlanId : int32_t {
    kDesk = 100,
    kFirstField = 105,
    kTable = 110,
    kFirstColumn = 111,
    kEntries = 120,
    kBox = 121,
    kSave = 130,
    kRemark = 131,
    kMenu = 132,
    kTabs = 140,
    kFirstPage = 141,
    kFirstPageField = 151, // the first of these; each page has one
    kLetter = 400,
    kFirstLine = 405,
    kQuestion = 500,
    kAnswer = 505,
};
inline constexpr int32_t kFields = 4, kColumns = 2, kRows = 3, kLines = 3, kPages = 2;
// The text that is typed in each place; also the entries of the list.
inline constexpr std::string_view kLetters = "yanbcdefghijklm";

struct S_Place
{
    int32_t element = 0;
    int32_t row = -1; // for columns
    auto operator<=>(const S_Place&) const = default;

    bool IsCell() const { return row >= 0; }
    bool IsField() const { return !IsCell() && element != kEntries && element != kBox; }
    int32_t GetPage() const // 0: not on a page
    {
        return element >= kFirstPageField && element < kFirstPageField + kPages ? kFirstPage + element - kFirstPageField
                                                                                : 0;
    }
};
inline constexpr S_Place kOrders{kMenu}; // the commands that the server got, with one letter for each
using Texts = std::map<S_Place, std::string>;

std::string Name(const S_Place& place);
std::string Describe(const Texts& texts);

class PlanDesk
{
public:
    static sample::Commands Show();

    explicit PlanDesk(std::function<C_DeskFrontController&()> controller)
        : mController(std::move(controller))
    {
    }

    // The places in the order of the tab key. A group has the places of a table or of a page, which the tab key does
    // not leave.
    std::vector<std::vector<S_Place>> GetGroups() const;

    HWND GetWindow(int32_t element) const;
    // The point to click, or nothing when the place is not visible. In the list, it is the entry with the letter.
    std::optional<POINT> Find(const S_Place& place, char letter) const;
    std::optional<POINT> FindTab(int32_t page) const;
    std::optional<std::string> GetShown(const S_Place& place) const; // nothing when the element was removed

private:
    RECT GetCell(const S_Place& place) const; // in screen coordinates

    const std::function<C_DeskFrontController&()> mController;
};

} // namespace game::plan
