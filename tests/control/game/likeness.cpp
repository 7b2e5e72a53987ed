/*
 * Takes a snapshot of the main form and compares it with another one. The constructor fixes the
 * mouse position and the focus, then Note records the places of the visible elements in mPlaces,
 * and the picture is composed last. Compare goes from missing elements over rectangles and content
 * sizes to the pixels, and returns the first difference. What HasHistory accepts as a trace of
 * earlier actions is left out.
 */
#include "tests/control/game/likeness.h"

#include "tests/control/game/hand.h"

#include "platform/display/display.h"
#include "platform/draw/bitmap.h"
#include "platform/testing/screen.h"

#include <sstream>

namespace game {

namespace {

std::string SpellRect(const RECT& rect)
{
    std::ostringstream text;
    text << rect.left << ", " << rect.top << ", " << rect.right - rect.left << " x " << rect.bottom - rect.top;
    return text.str();
}

} // namespace

// Pictures that are scaled in parts may have slightly different colours.
bool LooksSame(uint32_t one, uint32_t other)
{
    // The limit holds for each channel on its own: 0x10 and 0x14 still match, 0x10 and 0x15 do
    // not. The top byte is not compared.
    constexpr int kRounding = 4;
    const auto channel = [](uint32_t colour, int shift) { return static_cast<int>(colour >> shift & 0xFF); };
    for (const int shift : {0, 8, 16})
        if (std::abs(channel(one, shift) - channel(other, shift)) > kRounding)
            return false;
    return true;
}

Likeness::Likeness(C_DeskFrontController& controller)
    : mPicture(kScreen.right, kScreen.bottom)
{
    C_Client__Form& form = *controller.FindForm(Board::kMainForm);
    Screen().Move(POINT{kScreen.right - 1, kScreen.bottom - 1}); // there is no element in this corner
    C_Client__Element& save = *controller.FindElement(Board::kMainForm + Board::kSaveButton);
    platform::BringWindowToTop(save.GetHwnd()); // the user could see it before, too
    save.SetFocus(true);
    Screen().Wait(1000);
    // Places and picture must show the same state, because Compare looks up differing pixels in
    // mPlaces.
    Note(*form.GetRootPanel());
    platform::ComposeDesktop(mPicture, kScreen, true);
}

// Records the children and descends into panels. The root panel itself gets no entry, so the walks
// through place.container end there: find() does not know its id.
void Likeness::Note(const C_Client__PanelBase& container)
{
    for (C_Client__Element* child : container.GetChildren()) {
        const HWND window = child->GetHwnd();
        if (!window || !platform::IsWindowVisible(window) || child->Is(kColumn))
            continue;
        S_Place& place = mPlaces[child->GetId()];
        place.container = container.GetId();
        platform::GetWindowRect(window, &place.rect);
        if (const C_Client__PanelBase* panel = child->AsPanel()) {
            if (panel->GetContainerKind() == ContainerKind::Panel && panel->GetAccessor())
                place.content = panel->GetAccessor()->GetPanelContentSize();
            Note(*panel);
        }
    }
}

// Walks outwards from the element to the root. An element in a panel that lies in the root panel
// gives 2, and an id without an entry gives 0.
int Likeness::CountRooms(int32_t id) const
{
    int rooms = 0;
    for (auto place = mPlaces.find(id); place != mPlaces.end(); place = mPlaces.find(place->second.container))
        ++rooms;
    return rooms;
}

// Returns the innermost element at the point.
int32_t Likeness::FindAt(POINT point) const
{
    // Stands for no element, with a depth of 0, so the first hit replaces it. With equal depth the
    // lower id stays, because the map is sorted and the comparison strict.
    int32_t found = -1;
    for (const auto& [id, place] : mPlaces)
        if (PtInRect(&place.rect, point) && CountRooms(id) > CountRooms(found))
            found = id;
    return found;
}

// True when the element or a container around it has a kind that reports history for its present
// state. Elements that the board does not know are passed over, but the walk goes on to their
// containers.
bool Likeness::HasHistory(int32_t id, const Board& board) const
{
    for (auto place = mPlaces.find(id); place != mPlaces.end(); place = mPlaces.find(place->second.container)) {
        const auto thing = board.GetThings().find(place->first);
        if (thing != board.GetThings().end() && thing->second.kind->hasHistory &&
            thing->second.kind->hasHistory(thing->second.known, !thing->second.remarks.empty()))
            return true;
    }
    return false;
}

std::string Likeness::Compare(const Likeness& fresh, const Board& board) const
{
    const auto name = [&board](int32_t id) {
        const auto thing = board.GetThings().find(id);
        return (thing == board.GetThings().end() ? std::string("element") : thing->second.kind->name) + ' ' +
               std::to_string(id);
    };
    if (const char* const folder = std::getenv("PICTURES")) {
        platform::SavePng(mPicture, mPicture.Rect(), folder + std::string("/changed.png"));
        platform::SavePng(fresh.mPicture, fresh.mPicture.Rect(), folder + std::string("/fresh.png"));
    }
    for (const auto& [id, place] : fresh.mPlaces)
        // An element may be invisible because its container shows something else here, for example after scrolling.
        if (!mPlaces.contains(id) && !HasHistory(place.container, board) && !fresh.HasHistory(place.container, board))
            return "nobody sees the " + name(id) + ", which a fresh form shows";
    // Only the history of the containers excuses a different place or content size. The element's
    // own history excuses no more than its pixels, further below.
    for (const auto& [id, place] : mPlaces) {
        const auto other = fresh.mPlaces.find(id);
        if (HasHistory(place.container, board))
            continue;
        if (other == fresh.mPlaces.end())
            return "a fresh form does not show the " + name(id);
        if (!EqualRect(&place.rect, &other->second.rect))
            return "the " + name(id) + " is at " + SpellRect(place.rect) + ", and in a fresh form at " +
                   SpellRect(other->second.rect);
        if (place.content.cx != other->second.content.cx || place.content.cy != other->second.content.cy)
            return "the content of the " + name(id) + " measures " + std::to_string(place.content.cx) + " x " +
                   std::to_string(place.content.cy) + ", and in a fresh form " +
                   std::to_string(other->second.content.cx) + " x " + std::to_string(other->second.content.cy);
    }
    // Elements of a few pixels scroll, and fields do not tell how far.
    for (int y = TinySizes::AreOn() ? kScreen.bottom : 0; y < kScreen.bottom; ++y)
        for (int x = 0; x < kScreen.right; ++x) {
            if (LooksSame(mPicture.Pixels(y)[x], fresh.mPicture.Pixels(y)[x]))
                continue;
            // The lookup uses the places of this form, not of the fresh one. Where no element
            // lies, the text names "element -1".
            const int32_t id = FindAt({x, y});
            if (HasHistory(id, board))
                continue;
            return "the " + name(id) + " looks different in a fresh form at " + std::to_string(x) + ", " +
                   std::to_string(y);
        }
    return {};
}

} // namespace game
