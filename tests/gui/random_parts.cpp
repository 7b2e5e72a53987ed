// What widgets are made of: random indicators, captions, tips, ribbons and skins are drawn, and typed texts and
// numbers go through the rules that know no window.
#include "tests/base/random_texts.h"
#include "tests/graphics/painted_sheet.h"
#include "tests/gui/random_thread.h"

#include "base/values/country_entry.h"
#include "gui/currency_text.h"
#include "gui/indicators.h"
#include "gui/mask_text.h"
#include "gui/menu_palette.h"
#include "gui/monitors.h"
#include "gui/ribbon_renderer.h"
#include "gui/scroll_bar_skin.h"
#include "gui/text_fit.h"
#include "gui/tip_markup.h"
#include "gui/tip_reader.h"
#include "gui/toolbar_skin.h"
#include "gui/typed_number.h"

#include "platform/system/system_values.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

namespace client::random_parts {
namespace {

COLORREF AnyColour(Dice& dice)
{
    return dice.Pick(std::initializer_list<COLORREF>{0, 0xFFFFFF, 0x804020, 0x2040C0, 0x90D0F0, 0xC0C0C0});
}

HFONT Font()
{
    return C_Font("Arial", 9).GetFont();
}

std::string ShownRect(const RECT& rect)
{
    return ShownAll(rect.left, rect.top, rect.right, rect.bottom);
}

// --- Drawing ---

std::string DrawIndicators(Dice& dice)
{
    // One indicator is drawn as a ring and as a box, on separate sheets, so that the two digests
    // tell which of them changed. Colours, look and the flags appear in the row only through these
    // digests.
    S_Indicator indicator;
    indicator.size = dice.Between(7, 24);
    indicator.value = dice.UpTo(3);
    indicator.look = static_cast<IndicatorLook>(dice.UpTo(3));
    indicator.isEnabled = !dice.OneIn(3);
    indicator.isHot = dice.OneIn(3);
    indicator.background = AnyColour(dice);
    indicator.frame = dice.OneIn(2) ? 0xFFFFFFFF : AnyColour(dice);
    C_PaintedSheet ring, box;
    DrawRadioRing(ring, 4, 3, indicator);
    DrawCheckBox(box, 4, 3, indicator);
    return ShownAll(indicator.size, indicator.value, ring.Digest(), box.Digest());
}

std::string DrawRibbons(Dice& dice)
{
    C_PictureThread thread;
    C_RibbonRenderer::S_Look look;
    // Going through pointers gives each colour its own draw, in the order listed here. Reordering
    // the list would hand the same draws to other colours.
    for (COLORREF* colour :
         {&look.text, &look.background, &look.separator, &look.highlight, &look.label, &look.checked})
        *colour = AnyColour(dice);
    look.font = look.smallFont = Font();
    look.padding = dice.UpTo(4);
    C_RibbonRenderer ribbon(look);
    // The list may be empty, so laying out and captions also have to cope with no buttons at all.
    std::vector<C_RBButtonInfo> buttons(static_cast<size_t>(dice.UpTo(8)));
    for (C_RBButtonInfo& button : buttons) {
        button.kind = static_cast<C_RBButtonInfo::Kind>(dice.UpTo(6));
        button.isHidden = dice.OneIn(8);
        button.isChecked = dice.OneIn(3);
        button.opensMenu = dice.OneIn(3);
        button.caption = dice.Pick(std::initializer_list<const char16_t*>{u"", u"&Save", u"Save all orders", u"Go"});
        button.groupCaption = dice.OneIn(2) ? u"Group" : u"";
    }
    // Comes before the drawing, because the loop below reads the place and row of each button, and
    // the captions are drawn from the same list.
    const SIZE size = ribbon.LayOut(buttons);
    std::string story = ShownAll(size.cx, size.cy);
    C_PaintedSheet sheet(300, 95);
    for (const C_RBButtonInfo& button : buttons) {
        story += ShownAll(" ", ShownRect(button.rect), button.row, ribbon.GetArrowStart(button),
                          C_RibbonRenderer::GetImageSize(button));
        // Image and state are drawn from the dice in statements of their own. That leaves one draw
        // in the call below, whose arguments have no fixed order of evaluation.
        C_GDIImage* const image = thread.GetAny(dice);
        const bool isEnabled = !dice.OneIn(4);
        ribbon.DrawButton(sheet, button, image, isEnabled, static_cast<C_RibbonRenderer::Light>(dice.UpTo(3)));
    }
    ribbon.DrawGroupCaptions(sheet, buttons);
    return ShownAll(story, sheet.Digest());
}

std::string DrawSkins(Dice& dice)
{
    C_PictureThread thread;
    const C_TBSkinImages::S_Colours colours{AnyColour(dice), AnyColour(dice), AnyColour(dice), AnyColour(dice)};
    const C_TBSkinImages skin(colours);
    C_PaintedSheet bars(200, 40), scrolling(60, 120);
    for (int piece = 0, x = 0; piece < C_TBSkinImages::kPieces; ++piece, x += 20)
        skin.Draw(bars, static_cast<C_TBSkinImages::Piece>(piece), x, 2, dice.Between(1, 19));
    const bool isVertical = dice.OneIn(2);
    SCROLLINFO info;
    // Range, page and position are picked independently and need not agree. A page of 2000 can
    // meet a range of 10, and a position of 45 can lie past its end, so the skin also meets bars
    // with nothing to scroll.
    info.nMax = dice.Pick(std::initializer_list<int>{0, 10, 99, 1000});
    info.nPage = static_cast<UINT>(dice.Pick(std::initializer_list<int>{0, 5, 50, 2000}));
    info.nPos = dice.UpTo(60);
    S_ScrollBarLook look;
    look.hovered = dice.Between(-1, 5);
    // Independent of the hovered part, so one part can be pressed while the mouse is over another.
    // About half of the rows have -1 here.
    look.pressed = dice.OneIn(2) ? -1 : dice.UpTo(6);
    look.isMouseOver = dice.OneIn(2);
    // The bar is always 17 thick, but its length can go down to 15 when upright and 13 when lying,
    // less than its own thickness. Only the chosen branch runs, so either direction costs one
    // draw.
    const RECT bar = isVertical ? RECT{5, 5, 22, dice.Between(20, 115)} : RECT{2, 5, dice.Between(15, 58), 22};
    C_ScrollBarSkin(isVertical).Draw(scrolling, bar, info, look);
    return ShownAll(bars.Digest(), isVertical, ShownRect(bar), info.nMax, info.nPage, look.hovered, look.pressed,
                    scrolling.Digest());
}

std::string DrawPictures(Dice& dice)
{
    C_PictureThread thread;
    C_PaintedSheet sheet(60, 30);
    std::string symbols;
    // Joins three or four picture numbers, with a semicolon after each, as in "7;9;8;". One string
    // in four has only three, and isTaken tells whether the table accepted the string. It is also
    // false when the dice skip the attempt.
    for (int count = dice.OneIn(4) ? 3 : 4; count > 0; --count)
        symbols += std::to_string(C_PictureThread::AnyId(dice)) + ';';
    const bool isTaken = dice.OneIn(2) && thread.SetTableSortSymbols(symbols.c_str());
    if (dice.OneIn(2))
        thread.SetMenuCheckImages(symbols.c_str());
    const int picture = dice.Between(804, 837);
    const bool isDisabled = dice.OneIn(2);
    // The symbols are set before these pictures are fetched, so replaced ones can show up here.
    // Braces evaluate from left to right, which keeps the draws for the tree box and the check
    // mark in a fixed order.
    C_GDIImage* const images[] = {
        thread.GetPicture(static_cast<WidgetPicture>(picture)), &thread.GetTreeBox(static_cast<TreeBox>(dice.UpTo(4))),
        thread.GetCheckMark(dice.OneIn(2), isDisabled), thread.GetSpaciousCheckMark(isDisabled)};
    // A picture may be missing, so null is skipped. Its slot stays empty and the others keep their
    // places: the third is at (31, 4) either way.
    for (int i = 0; i < 4; ++i)
        if (images[i])
            images[i]->Draw(sheet, 1 + 15 * i, 2 + i);
    return ShownAll(picture, isTaken, sheet.Digest());
}

std::string ShortenTexts(Dice& dice)
{
    const std::u16string text = Mix(dice, {u"Order ", u"A", u"long", u" ", u"\n", u"\u00E4", u"&"}, 9);
    // Width and height may be 0, so there may be no room for even one letter.
    const RECT rect{0, 0, dice.Between(0, 120), dice.Between(0, 50)};
    const UINT format = dice.OneIn(2) ? DT_SINGLELINE : DT_WORDBREAK;
    C_PaintedSheet sheet;
    S_TextFitCache fit;
    // DT_NOPREFIX makes an ampersand count as an ordinary character. The cache is new in each row,
    // so the result can't come from an earlier text, and IsCut is asked only after Fit has run.
    const C_StringU shown = fit.Fit(sheet, C_StringU(std::u16string_view(text)), rect, Font(), format | DT_NOPREFIX);
    return ShownAll(text, ShownRect(rect), format, shown, fit.IsCut());
}

// --- Tips ---

constexpr const char16_t* kTags[] = {u"b",
                                     u"/b",
                                     u"i",
                                     u"/i",
                                     u"u",
                                     u"/u",
                                     u"s",
                                     u"/s",
                                     u"br",
                                     u"br=2",
                                     u"t",
                                     u"t=2",
                                     u"tabdef='30;50,100'",
                                     u"tabwidth=20",
                                     u"tabdebug=1",
                                     u"ct=0x0000b0",
                                     u"/ct",
                                     u"cb=0x00b000",
                                     u"/cb",
                                     u"al",
                                     u"al_l",
                                     u"al_c",
                                     u"al_r",
                                     u"hr",
                                     u"hr=50%",
                                     u"hr=20",
                                     u"img=100",
                                     u"img=101 cx=20 cy=9",
                                     u"dimg=102 y=4",
                                     u"dimg=103 cx=10 cy=10 y=2",
                                     u"font='Arial 14B'",
                                     u"font='Arial 8IUT'",
                                     u"font=''",
                                     u"bg=0xF0F0FF",
                                     u"bg_t=0x20",
                                     u"bg_m=0x30",
                                     u"bg_b=0x40FF40",
                                     u"bd=0x99",
                                     u"mg_x=4",
                                     u"mg_y=010",
                                     u"foo",
                                     u"B",
                                     u"cb",
                                     u"ct"};

std::string DrawTips(Dice& dice)
{
    // Puts random tags and pieces of text together without balancing them. Closing tags may come
    // without an opening one, and unknown tags and stray angle brackets occur, so the markup
    // reader must get through broken input too.
    std::u16string text;
    for (int count = dice.UpTo(9); count > 0; --count) {
        if (dice.OneIn(2))
            text += u'<' + std::u16string(dice.Pick(kTags)) + u'>';
        text += Mix(dice, {u"Tea", u" for", u"\n", u"&lt;", u"<<", u"\u00E4\u05D0", u"&amp;", u"&", u"> "}, 3);
    }
    C_PictureThread thread;
    // Finds an image for a tag. Only the width decides: {20, 9} asks for a version of that size,
    // {0, 9} returns the image as it is. An unknown number gives null, which is passed on without
    // asking for a size.
    const auto images = [&](int32_t id, const SIZE& size) -> C_GDIImage* {
        C_ImageValueRepresentation* const image = thread.GetGraphicTable().GetImageRepresentation(id);
        return image && size.cx ? thread.GetGraphicTable().GetGDIImage(id, size.cx, size.cy) : image;
    };
    LOGFONT font;
    font.lfHeight = -12;
    font.lfWeight = FW_NORMAL;
    C_PaintedSheet sheet(160, 100);
    S_TipLook look;
    C_TipMarkup markup(text, font, images);
    // Measuring comes first because its size makes the rectangle to draw in: 50 by 20 gives {5, 3,
    // 55, 23}. Nothing here fills in the look, so the values shown at the end are its defaults or
    // were set from the tags while measuring or drawing.
    const SIZE size = markup.Measure(sheet, look);
    markup.Draw(sheet, {5, 3, 5 + size.cx, 3 + size.cy}, look);
    const C_StringU plain = MakeTipText(C_StringU(std::u16string_view(text)));
    return ShownAll(text, size.cx, size.cy, static_cast<int>(look.background), look.top, look.middle, look.bottom,
                    look.border, look.marginX, look.marginY, sheet.Digest(), plain);
}

std::string ReadTipNumbers(Dice& dice)
{
    // The pieces join into hexadecimal numbers such as 0x1F, numbers with leading zeros, digits
    // that don't fit their base and stray letters. 4294967295 is the largest 32-bit value, so one
    // more digit after it overflows.
    const std::u16string text = Mix(dice, {u"0x", u"0", u"1", u"7", u"8", u"a", u"F", u"g", u"4294967295", u" "}, 4);
    return ShownAll(text, ParseTipNumber(text));
}

// --- Typing ---

std::string TypeIntoMasks(Dice& dice)
{
    // The mask is not given to the text directly but goes through C_Format first. The story
    // therefore begins with the mask as the text reports it, which is what the steps below work
    // on.
    C_Format format;
    format.Set(C_StringU(std::u16string_view(
                   Mix(dice, {u"#", u"##", u"Z", u"X", u"x", u"-", u".", u"^#", u"/", u" ", u"A"}, 6))),
               {}, nullptr);
    C_Gui_MaskText text;
    text.SetMask(format.GetMask().GetU().GetView());
    std::string story = ShownAll(text.GetMask(), text.HasMask());
    for (int i = 0; i < 6; ++i) {
        // The position may be -1 or the length itself, both outside the characters. The end is
        // drawn second because its lower bound is the position, so a range never runs backwards.
        const int position = dice.Between(-1, text.GetLength()), end = dice.Between(position, text.GetLength());
        // The last character is half of a surrogate pair, which is no complete character by
        // itself.
        const char16_t typed = dice.Pick(std::u16string_view(u"127ab\u00E4 -.\xD83D"));
        const bool inserts = dice.OneIn(2);
        const int what = dice.UpTo(5);
        // Asked before anything changes, since it decides whether a character may be typed at all.
        // The story shows this earlier answer next to the state after the step.
        const bool isAccepted = text.IsCharAcceptedAt(position, typed, inserts);
        int entered = 0;
        // Numbers 0 and 1 type, but only where the character is accepted; otherwise the step does
        // nothing. Deleting likewise needs a position that isn't negative. Entering and syncing
        // take no position and have no such condition.
        if (what < 2 && isAccepted)
            inserts ? text.InsertShifting(position, typed) : text.Overwrite(position, typed);
        else if (what == 2 && position >= 0)
            inserts ? text.DeleteRange(position, end) : text.ClearRange(position, end);
        else if (what == 3)
            entered = text.Enter(Mix(dice, {u"1", u"2", u"a", u"-", u" ", u"."}, 6));
        else if (what == 4)
            text.SyncWorkingText(text.GetShownText());
        // The questions are asked in each round, even for position -1 and after steps that changed
        // nothing, so the answers at the edges are covered too.
        story += ShownAll(" ", position, end, typed, inserts, what, isAccepted, entered, text.GetShownText(),
                          text.IsUntouched(), text.IsInputPosition(position), text.NextInputPosition(position),
                          text.PrevInputPosition(position), text.FindValueEnd(position));
    }
    return story;
}

// Types, deletes, pastes and selects at random.
template <class Text> std::string TypeNumbers(Dice& dice, Text& text)
{
    // One object serves all twelve steps, so whatever it remembers from one key to the next is in
    // play when a paste, a deletion or a new selection comes between.
    T_TypedNumber<Text> typed;
    std::string story;
    for (int i = 0; i < 12; ++i) {
        const int what = dice.UpTo(12);
        const int length = text.GetText().GetLength();
        text.Select(text.GetSelection()); // as the window has it, which can't be behind the text
        if (what < 7) {
            // Seven of the twelve numbers lead here, so typing prevails. Backspace is in the
            // string twice and makes up 2 of its 14 characters.
            typed.Type(text, dice.Pick(std::u16string_view(u"01256789.,-+\b\b")));
        } else if (what == 7) {
            text.Delete();
        } else if (what == 8) {
            text.Backspace();
        } else if (what == 9) {
            // The added 1 lets the start lie behind the last character and keeps the range valid
            // for an empty text. With three characters the start is 0 to 3, and the selection is
            // either just a caret or reaches to the end.
            const int start = dice.UpTo(length + 1);
            text.Select({start, dice.OneIn(2) ? start : length});
        } else if (what == 10) {
            text.Insert(Mix(dice, {u"1", u"25", u".", u",", u"-", u" ", u"EUR", u"\u2013"}, 5));
        } else if (dice.OneIn(2)) {
            text.Finish();
        } else {
            // Eighths are exact in binary, so the value brings no rounding error of its own: 12345
            // / 8.0 is exactly 1543.125. They have up to three decimals, which is more than some
            // formats keep.
            text.SetValue(dice.Between(-200000, 200000) / 8.0);
        }
        story += ShownAll(" ", what, text.GetText(), text.GetValue(), text.GetSelection().start,
                          text.GetSelection().end, text.IsNumberSelected());
    }
    return story;
}

std::string TypePlainNumbers(Dice& dice)
{
    constexpr const char16_t* kFormats[] = {u".#(10).##", u"#",      u"###",         u"0###",     u"#.", u"#.ZZ",
                                            u".#().###",  u"+#().#", u"\u00B1##.##", u"-#(5).#Z", u"ZZ", u"*"};
    // A copy, so the swap below leaves the built-in entry alone. Swapping the two separators keeps
    // them different from each other, which assigning just one of them would not.
    C_LaenderCache_Eintrag country = C_LaenderCache_Eintrag::GetBuiltin();
    if (dice.OneIn(2))
        std::swap(country.decimalSeparator, country.groupSeparator);
    C_Format format;
    const C_StringU name = dice.Pick(kFormats);
    format.Set(name, dice.OneIn(3) ? "km" : "", &country);
    C_Gui_NumberText text;
    text.SetEmptyText(dice.OneIn(2) ? u"none" : u"");
    text.SetFormat(format);
    // The typing has to be over before the caret is placed, because the selection shown at the end
    // is to be that of PlaceCaret in the text that typing left behind.
    const std::string story = ShownAll(name, TypeNumbers(dice, text));
    C_Gui_NumberText::S_Place place{dice.UpTo(6), dice.OneIn(2)};
    text.PlaceCaret(place);
    return ShownAll(story, text.GetSelection().start, text.GetNumberLength(), text.GetMaxIntegerDigits(),
                    text.GetMaxDecimals(), text.Round(2.34567));
}

std::string TypeAmounts(Dice& dice)
{
    C_CurrencyFormat format;
    format.decimals = dice.UpTo(4);
    format.groupSeparator = dice.OneIn(2) ? u'.' : u'\0';
    // The patterns run from 0 to 3 and, for negative amounts, from 0 to 15, the same ranges that
    // Windows uses for its currency settings.
    format.positivePattern = dice.UpTo(4);
    format.negativePattern = dice.UpTo(16);
    format.hasLeadingZero = !dice.OneIn(4);
    C_Gui_CurrencyText text;
    text.SetFormat(format);
    text.SetOverwriting(dice.OneIn(3));
    std::string story = ShownAll(format.decimals, format.negativePattern, TypeNumbers(dice, text));
    for (int i = 0; i < 3; ++i) {
        // Read before the step, as the step may change it. Undo is called even if this is false,
        // so undoing with nothing left to undo is covered. The first round can reach back into
        // what TypeNumbers did.
        const bool canUndo = text.CanUndo();
        if (dice.OneIn(2))
            text.Undo();
        else
            dice.OneIn(2) ? text.Clear() : text.SelectAll();
        story += ShownAll(" ", canUndo, text.GetText(), text.GetSelection().start, text.GetSelection().end);
    }
    return story;
}

// --- Lists, colours and places ---

std::string ReadMenuColours(Dice& dice)
{
    // Some pieces lack the semicolon and run into the next one: "80" before "00112233;" makes a
    // single entry of ten digits. Empty entries, an x and too few entries for the nine colours
    // occur as well.
    const std::string text =
        Mix(dice, {"00112233;", "FFFFFFFF;", "FC000000;", ";", "00AABBCC;", "80", "x;", "00808080"}, 8);
    const S_MenuPalette p = S_MenuPalette::FromSetting(text.c_str());
    return ShownAll(text, p.imageColumn, p.checkFill, p.checkFrame, p.text, p.disabledText, p.background,
                    p.selectedFill, p.selectedFrame, p.separator);
}

std::string PlacePopups(Dice& dice)
{
    // The border between the first two monitors moves: 400 makes them 400 and 500 wide. The second
    // starts 50 lower, the third lies at negative coordinates, and only the first has a work area
    // smaller than itself.
    const LONG split = dice.Between(300, 500);
    const std::vector<Monitor> monitors = {{{0, 0, split, 400}, {0, 20, split, 380}},
                                           {{split, 50, 900, 500}, {split, 50, 900, 500}},
                                           {{-300, 0, 0, 300}, {-300, 0, 0, 300}}};
    // Passes on the first one to three monitors. It has to come before all the questions below,
    // and it replaces whatever the previous row had set.
    SetMonitors({monitors.begin(), monitors.begin() + dice.Between(1, 3)});
    // Corners may fall outside all the monitors, which reach from -300 to 900 across. One
    // rectangle in eight may be up to 900 wide, while the widest monitor has 600, so some can't
    // fit anywhere.
    const auto any = [&dice] {
        const LONG x = dice.Between(-350, 950), y = dice.Between(-50, 550);
        const LONG width = dice.Between(1, dice.OneIn(8) ? 900 : 200);
        return RECT{x, y, x + width, y + dice.Between(1, 200)};
    };
    const RECT rect = any(), place = any();
    const POINT point{place.left, place.top};
    // Three copies, since each of the functions below changes its rectangle in place and all of
    // them are to start from the same one.
    RECT clamped = rect, beside = rect, moved = rect;
    const uint32_t edges = ClampRectToWorkArea(clamped, point);
    MoveOff(beside, place);
    PlaceRectOnMonitor(moved, {30, 40, 130, 90});
    // May be -1 or too high for the number of monitors set: with a single one, only 0 is valid.
    // The answers to such an index are part of the row.
    const int32_t index = dice.Between(-1, 3);
    return ShownAll(GetMonitorCount(), MonitorIndexFromPoint(point), ShownRect(GetMonitorRect(index)),
                    ShownRect(GetMonitorWorkArea(index)), ShownRect(GetMonitorWorkAreaAt(point)), edges,
                    ShownRect(clamped), ShownRect(beside), ShownRect(moved));
}

// Rows whose outcome rests on a digest of what was painted. Both tables are checked against the
// same outcomes file, and no name occurs in both.
constexpr S_RandomRow kDrawings[] = {
    {"indicators", DrawIndicators},    {"ribbons", DrawRibbons},          {"skins", DrawSkins},
    {"widget pictures", DrawPictures}, {"shortened texts", ShortenTexts}, {"tips", DrawTips},
};
constexpr S_RandomRow kRules[] = {
    {"numbers in tips", ReadTipNumbers}, {"typing into masks", TypeIntoMasks},  {"typing numbers", TypePlainNumbers},
    {"typing amounts", TypeAmounts},     {"colours of menus", ReadMenuColours}, {"places of popups", PlacePopups},
};

TEST(RandomParts, LookAsBefore)
{
    // Needs a name: an unnamed object would be gone again before ExpectRows runs, and the rows
    // would be drawn without the stage.
    const TestStage stage(true);
    ExpectRows("gui/outcomes.txt", kDrawings, 150);
}

TEST(RandomParts, KeepTheirRules)
{
    const TestStage stage(true);
    ExpectRows("gui/outcomes.txt", kRules, 500);
}

} // namespace
} // namespace client::random_parts
