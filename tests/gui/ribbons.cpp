// Where the buttons of a ribbon are placed.

#include "gui/ribbon_renderer.h"

#include "graphics/drawing/fonts.h"

#include "platform/testing/stage.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Lays out rows of buttons and compares their places with expected texts. Describe makes a button
// for each kind, in the given order and with one caption, lets a renderer set the rectangles, and
// joins them as left,top and width x height. Each place ends in two blanks, the last one too, so
// the expected texts must as well.
std::string Describe(std::initializer_list<C_RBButtonInfo::Kind> kinds, bool openMenus = false)
{
    std::vector<C_RBButtonInfo> buttons;
    for (const C_RBButtonInfo::Kind kind : kinds) {
        buttons.emplace_back().kind = kind;
        buttons.back().caption = u"Save";
        buttons.back().opensMenu = openMenus;
    }
    C_RibbonRenderer::S_Look look;
    look.font = C_Font("Arial", 9).GetFont();
    C_RibbonRenderer(look).LayOut(buttons);
    std::string places;
    for (const C_RBButtonInfo& button : buttons) {
        const RECT& rect = button.rect;
        places += std::to_string(rect.left) + "," + std::to_string(rect.top) + " " +
                  std::to_string(rect.right - rect.left) + "x" + std::to_string(rect.bottom - rect.top) + "  ";
    }
    return places;
}

// A large button is 90 wide, one with a short caption 70, a picture 22; a column is 69 high.
TEST(Ribbon, PlacesButtonsInColumns)
{
    const TestStage stage;
    constexpr auto kLarge = C_RBButtonInfo::kLarge, kCaption = C_RBButtonInfo::kWithCaption,
                   kPicture = C_RBButtonInfo::kPictureOnly, kBreak = C_RBButtonInfo::kRowBreak,
                   kLine = C_RBButtonInfo::kSeparator, kGroup = C_RBButtonInfo::kGroupSeparator;
    EXPECT_EQ(Describe({kLarge, kPicture, kPicture, kPicture}), "4,1 90x69  94,1 22x69  116,1 22x69  138,1 22x69  ");
    // The break parts the 69 pixels into rows of 34 and 35, and itself keeps an empty rectangle.
    EXPECT_EQ(Describe({kPicture, kPicture, kBreak, kPicture}), "4,1 22x34  26,1 22x34  0,0 0x0  4,35 22x35  ");
    EXPECT_EQ(Describe({kCaption, kCaption, kLarge}), "4,1 70x34  4,35 70x35  74,1 90x69  ");
    // Three captions share a column, 3 x 23 = 69; the fourth has the next one, at 4 + 70 = 74, to
    // itself.
    EXPECT_EQ(Describe({kCaption, kCaption, kCaption, kCaption}), "4,1 70x23  4,24 70x23  4,47 70x23  74,1 70x69  ");
    EXPECT_EQ(Describe({kCaption, kCaption, kPicture}), "4,1 70x34  4,35 70x35  74,1 22x69  ");
    EXPECT_EQ(Describe({kCaption, kPicture, kBreak, kPicture}), "4,1 70x34  4,35 22x35  0,0 0x0  74,1 22x69  ");
    EXPECT_EQ(Describe({kLarge, kCaption, kPicture}, true), "4,1 90x69  94,1 70x34  94,35 34x35  ") << "with arrows";
    // Behind either line the next button starts 5 further on: 74 + 5 = 79 and 101 + 5 = 106.
    EXPECT_EQ(Describe({kCaption, kGroup, kPicture, kLine, kPicture}),
              "4,1 70x69  74,2 1x84  79,1 22x69  101,24 1x23  106,1 22x69  ");
}

} // namespace
} // namespace client
