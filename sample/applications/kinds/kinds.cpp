/*
 * Lays out one card per entry of GetCards on a single page and answers the events of that page.
 * Start builds the form afresh on each call and shows it after the fonts, formats and pictures
 * that its elements name by number. Answer offers each event to the radio group and sends an
 * update only when the group takes it; the flag behind IsPageShown stays true once set.
 */
#include "sample/applications/kinds/kinds.h"

#include "sample/applications/kinds/cards.h"
#include "sample/box_picture.h"
#include "sample/cup_picture.h"
#include "sample/elements/label.h"
#include "sample/elements/panel.h"
#include "sample/formats.h"
#include "sample/scale.h"

#include <algorithm>

namespace sample {

namespace {

constexpr int32_t kForm = 100, kPage = 110;
constexpr int32_t kColumns = 5, kGap = 16, kNameHeight = 18, kOptionsHeight = 32;
constexpr int32_t kCardWidth = S_Spot::kWidth + kGap;
constexpr int32_t kGrey = 0x606060, kBold = 2, kSmall = 3;

void AddCard(Form& form, const S_Card& card, int32_t id, int32_t x, int32_t y)
{
    // A card of two columns is 2 * 192 - 16 = 368 wide, because it also covers the gap between its
    // columns.
    const int32_t width = card.columns * kCardWidth - kGap, nameAt = card.height + 4, optionsAt = nameAt + kNameHeight;
    form.Add(Panel(id).In(kPage).At(x, y, width, optionsAt + kOptionsHeight));
    // The panel and its labels use id to id + 2, so the element starts at id + 3 and has 17
    // numbers before the next card.
    card.add(form, {id, id + S_Spot::kOffset, width, card.height});
    form.Add(Label(id + 1, card.name).In(id).At(0, nameAt, width, kNameHeight).Font(kBold))
        .Add(Label(id + 2, card.options)
                 .In(id)
                 .At(0, optionsAt, width, kOptionsHeight)
                 .Font(kSmall)
                 .Colours(kGrey, kNone)
                 .With(Label::kWraps));
}

// Places the cards row by row. A card that does not fit into the row begins the next one.
void AddCards(Form& form)
{
    int32_t column = 0, y = kGap, rowHeight = 0, id = S_Spot::kFirstPanel;
    for (const S_Card& card : GetCards()) {
        // With three columns taken, a card of two still fits (3 + 2 = 5); with four taken, it goes
        // below the tallest card of the row.
        if (column + card.columns > kColumns) {
            y += rowHeight + kNameHeight + kOptionsHeight + kGap;
            column = rowHeight = 0;
        }
        AddCard(form, card, id, kGap + column * kCardWidth, y);
        rowHeight = std::max(rowHeight, card.height);
        column += card.columns;
        id += S_Spot::kIds;
    }
}

} // namespace

Commands Kinds::Start() const
{
    Form form(kForm, "All kinds of elements");
    form.Size(kGap + kColumns * kCardWidth + 20, 640)
        .Add(Panel(kPage, Panel::Bars::Own).At(0, 0, kGap + kColumns * kCardWidth + 20, 640).Grows());
    AddCards(form);
    // Font numbers count from 1 in this list: kBold is 2, kSmall 3, kNodeFont 4 and kCalendarFont
    // 5, so the order has to stay.
    return Commands()
        .Language(kEnglish)
        .Fonts({"Open Sans 9", "Open Sans 9 bold", "Open Sans 8", "Open Sans 15", "Arial 9"})
        .Formats({{kDateFormat, format::kDate},
                  {kNumberFormat, format::kTwoDigits},
                  {kEuroFormat, format::kEnglishCurrency}})
        .Image(kCupPicture, "cup", DrawCup(0x4A2A18))
        .Image(kBoxPicture, "node", DrawOutlinedBox(0xBFD9F2, Scaled(110), Scaled(36)))
        .Show(form);
}

void Kinds::Answer(const S_Event& event, Commands& commands)
{
    if (event.code == client::COM_ExternalDataReceived)
        mbPageShown = true;
    Update update(kForm);
    if (mDrinks.Takes(event, update))
        commands.Change(update);
    if (event.IsCloseRequest())
        commands.CloseClient();
}

} // namespace sample
