// The forms at which the persons of plans work: places where something is entered, and commands.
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
    kFirstPageField = 151, // one on each page
    kLetter = 400,
    kFirstLine = 405,
    kQuestion = 500,
    kAnswer = 505,
};
inline constexpr int32_t kFields = 4, kColumns = 2, kRows = 3, kLines = 3, kPages = 2;
inline constexpr std::string_view kLetters = "yanbcdefghijklm"; // also the entries of the list

struct S_Place
{
    int32_t element = 0;
    int32_t row = -1; // of a column
    auto operator<=>(const S_Place&) const = default;

    bool IsCell() const { return row >= 0; }
    bool IsField() const { return !IsCell() && element != kEntries && element != kBox; }
    int32_t GetPage() const // 0 when it is in none
    {
        return element >= kFirstPageField && element < kFirstPageField + kPages ? kFirstPage + element - kFirstPageField
                                                                                : 0;
    }
};
inline constexpr S_Place kOrders{kMenu}; // what the server was told to do, a letter each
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

    // In the order of the Tab key. It stays in the table, and in the page.
    std::vector<std::vector<S_Place>> GetGroups() const;

    HWND GetWindow(int32_t element) const;
    // Where a person clicks; nothing when he does not see it. In the list it is the entry of that letter.
    std::optional<POINT> Find(const S_Place& place, char letter) const;
    std::optional<POINT> FindTab(int32_t page) const;
    std::optional<std::string> GetShown(const S_Place& place) const; // nothing when it has gone

private:
    RECT GetCell(const S_Place& place) const; // on the screen

    const std::function<C_DeskFrontController&()> mController;
};

} // namespace game::plan
