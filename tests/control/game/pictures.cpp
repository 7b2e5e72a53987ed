// Pictures that the user can move, and one on which the user can draw.

#include "tests/control/game/kinds.h"
#include "tests/control/game/orders.h"

#include "sample/elements/graphic.h"
#include "sample/elements/panel.h"

namespace game {

using namespace sample;

namespace pictures {

// The farthest values are for the left upper corner of a picture, so its other edges reach 120 +
// 20 = 140 and 60 + 20 = 80.
constexpr int32_t kSide = 20, kFarthestX = 120, kFarthestY = 60;

std::string PlaceText(int64_t x, int64_t y)
{
    return std::to_string(x) + ',' + std::to_string(y);
}

// Reverses PlaceText. For "35,10", the first stoi stops at the comma and gives 35, and the second
// one starts after it and gives 10.
POINT PlaceOf(const std::string& value)
{
    return {std::stoi(value), std::stoi(value.substr(value.find(',') + 1))};
}

constexpr S_Kind kMovingPictures[] = {
    {.name = "picture that moves",
     .make = [](int32_t id, const std::string& value) -> Element {
         const POINT place = PlaceOf(value);
         // The limits hold for the whole picture and not just its corner, so its side is added to
         // the farthest place.
         return Graphic(id, kPicture)
             .At(place.x, place.y, kSide, kSide)
             .Movable({0, kFarthestX + kSide, 0, kFarthestY + kSide}, 5, 5);
     },
     .choose =
         [](Dice& dice, const std::string&) {
             // Both coordinates are multiples of 5, like the last two arguments of Movable above.
             return PlaceText(5 * dice.UpTo(kFarthestX / 5), 5 * dice.UpTo(kFarthestY / 5));
         },
     .set = [](const std::string& value) -> S_Change {
         // The place is worked out now and kept by value, since the buffer is written later, when
         // the string may be gone.
         return {0x200, [place = PlaceOf(value)](C_Buffer& buffer) {
                     WriteInt32s(buffer, {place.x, place.y, kSide, kSide});
                 }};
     },
     .shown =
         [](const C_Client__Element& element) {
             if (!platform::IsWindowVisible(element.GetHwnd())) // it moves there when its page is shown
                 return PlaceText(element.GetServerRect()[kLeft], element.GetServerRect()[kTop]);
             // The window rectangle is in screen coordinates. It is mapped to the parent, because
             // the server's places are relative to it and the texts must be equal.
             RECT rect{};
             platform::GetWindowRect(element.GetHwnd(), &rect);
             platform::MapWindowPoints(0, platform::GetParent(element.GetHwnd()), &rect);
             return PlaceText(rect.left, rect.top);
         },
     .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
         // Other events say nothing about the place. This one has x and y as its first two
         // numbers, which PlaceText puts into the same form as the shown value.
         if (event.code != COM_Msk_UpdatePosSize)
             return {};
         return PlaceText(event.GetNumber(0), event.GetNumber(1));
     },
     .attributes = 0x80000}};

} // namespace pictures

// The height of 82 has room for the 80 that the pictures can reach downwards.
const S_Kind kGroundOfPicture = {.name = "ground of a picture",
                                 .height = 82,
                                 .make = [](int32_t id, const std::string&) -> Element { return Panel(id).Framed(); },
                                 .parts = pictures::kMovingPictures,
                                 .hasFixedSize = true};

const S_Kind kDrawing = {
    .name = "picture to draw on",
    .height = 50,
    .make = [](int32_t id, const std::string&) -> Element {
        return Graphic(id, kPicture).With(Graphic::kStretched).Reports(Graphic::kClicks | Graphic::kMouseOver);
    },
    .attributes = 0x1000,
    .remark =
        [](Dice& dice, int32_t, const std::string&) {
            constexpr const char* kShapes[] = {"LINE", "RECTANGLE", ""};
            constexpr int32_t kDraw = 151;
            // The function keeps only the pointer to the shape, which stays valid because it
            // points to a string literal.
            return Order(kDraw, [shape = dice.Pick(kShapes)](C_Buffer& values) { values.WriteStringA(shape); });
        }};

} // namespace game
