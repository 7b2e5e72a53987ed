/*
 * Builds the order form once in the constructor, sends it in Start, and from then on Answer turns
 * each event into changed members and commands for the client. The handlers collect what must
 * change on the screen in one Update, which Answer sends at the end. The table is a mirror of
 * mLines: ShowLines rewrites all of it after a change, so the row number in a cell event is an
 * index into mLines. Questions do not wait for a reply; the answer arrives as a later event that
 * carries the number of the question.
 */
#include "sample/applications/order_desk/order_desk.h"

#include "sample/cup_picture.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/currency_edit.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/graphic.h"
#include "sample/elements/group_box.h"
#include "sample/elements/label.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/menu_bar.h"
#include "sample/elements/number_edit.h"
#include "sample/elements/panel.h"
#include "sample/elements/push_button.h"
#include "sample/elements/table.h"
#include "sample/formats.h"

#include <cmath>
#include <cstdio>

namespace sample {

namespace {

struct S_Article
{
    const char* name;
    int32_t cents;
    uint32_t colour; // the colour of the drink
};
// The index ties several things together: article i has the radio button kFirstArticle + i, the
// price label kFirstPrice + i and the image i + 1. The loops in the constructor and in Start count
// to 3, so a new article needs changes there and in the ids of mArticles too.
constexpr S_Article kArticles[] = {{"Tea", 280, 0xC8742A}, {"Coffee", 340, 0x4A2A18}, {"Cocoa", 390, 0x8A5A3C}};

// The ids 121 to 123 and 170 to 172 are computed from kFirstArticle and kFirstPrice and must stay
// free. The constructor also uses bare numbers, such as 111 or 126, for elements that no handler
// addresses.
enum Id : int32_t {
    kForm = 100,
    kDesk = 102,
    kMenuBar = 105,
    kCustomerPanel = 110,
    kName = 112,
    kBusiness = 115,
    kPrivate = 116,
    kConfirmation = 117,
    kArticlePanel = 120,
    kFirstArticle = 121,
    kFirstPrice = 170,
    kPicture = 125,
    kQuantity = 127,
    kDelivery = 131,
    kPayment = 132,
    kTip = 133,
    kLines = 140,
    kPieces = 141,
    kNames = 142,
    kPrices = 143,
    kSums = 144,
    kDays = 145,
    kTotal = 150,
    kStatus = 151,
    kAdd = 160,
    kSend = 161,
    kClear = 162,
};

enum MenuId : int32_t { kMenuSend = 1, kMenuClear, kMenuClose, kMenuAbout, kMenuPrint };

// Start defines the three formats under these numbers, and the elements and ShowLines refer to
// them.
constexpr int32_t kAmountFormat = 1;
constexpr int32_t kDateFormat = 2;
constexpr int32_t kEuroFormat = 3;
// The number given with a question comes back in IsAnswer, which is how Answer tells the three
// yes/no questions apart.
constexpr int32_t kSendQuestion = 7;
constexpr int32_t kAboutBox = 8;
constexpr int32_t kPrinting = 9;
constexpr int32_t kCloseQuestion = 10;
constexpr int32_t kClearQuestion = 11;
constexpr char kHint[] = "Right-click here for more";

// Works in whole cents to avoid rounding errors: 1085 gives 10.85, and the two padded digits turn
// 305 into 3.05 instead of 3.5. Expects an amount of 0 or more, since the remainder of a negative
// one would bring its own minus sign.
std::string Money(int32_t cents)
{
    char text[32];
    std::snprintf(text, sizeof text, "%d.%02d", cents / 100, cents % 100);
    return text;
}

} // namespace

OrderDesk::OrderDesk()
    : mForm(kForm, "Order desk")
    , mArticles{kFirstArticle, kFirstArticle + 1, kFirstArticle + 2}
    , mCustomerKind{kBusiness, kPrivate}
{
    mForm.Size(620, 440).Scrolls(kDesk, 620, 360).Shortcut(Ctrl + Key::S);
    mForm.Add(MenuBar(kMenuBar)
                  .At(0, 0, 620, 20)
                  .Anchored({.right = Anchor::MovesAlong})
                  .Menu({{"&Order",
                          {{kMenuSend, "&Send^Ctrl+S"},
                           {kMenuClear, "&Clear"},
                           {kMenuPrint, "&Print..."},
                           {kMenuClose, "Clos&e"}}},
                         {"&Help", {{kMenuAbout, "&About"}}}}));

    mForm.Add(Panel(kCustomerPanel).At(12, 28, 290, 138))
        .Add(GroupBox(111, "Customer").In(kCustomerPanel).Framed())
        .Add(Label(113, "Name").In(kCustomerPanel).At(14, 25, 60, 21).With(Label::kVerticallyCentred))
        .Add(MaskEdit(kName)
                 .In(kCustomerPanel)
                 .At(80, 25, 190, 21)
                 .Reports(Element::kLeaving)
                 .With(MaskEdit::kVerticallyCentred)
                 .Framed()
                 .Tip("Who orders"))
        .Add(RadioButton(kBusiness, "Business", true).In(kCustomerPanel).At(80, 56, 90, 18))
        .Add(RadioButton(kPrivate, "Private").In(kCustomerPanel).At(175, 56, 90, 18))
        .Add(CheckBox(kConfirmation, "Send a confirmation", true).In(kCustomerPanel).At(80, 84, 190, 18))
        .Add(CheckBox(118, "Express (not today)").In(kCustomerPanel).At(80, 106, 190, 18).Disabled());

    mForm.Add(Panel(kArticlePanel).At(314, 28, 294, 138).Anchored({.right = Anchor::MovesAlong}))
        .Add(GroupBox(119, "Article").In(kArticlePanel).Framed());
    // Radio buttons that stand one after the other are one group for the keyboard.
    for (int32_t i = 0; i < 3; ++i)
        mForm.Add(
            RadioButton(kFirstArticle + i, kArticles[i].name, i == 0).In(kArticlePanel).At(14, 26 + 22 * i, 80, 18));
    // The prices have a loop of their own because a label between two radio buttons would break up
    // their keyboard group.
    for (int32_t i = 0; i < 3; ++i)
        mForm.Add(Label(kFirstPrice + i, Money(kArticles[i].cents))
                      .In(kArticlePanel)
                      .At(94, 26 + 22 * i, 40, 18)
                      .With(Label::kRight | Label::kVerticallyCentred));
    // Image 1 belongs to the first article, whose button starts checked.
    mForm.Add(Graphic(kPicture, 1).In(kArticlePanel).At(200, 24, 64, 64).MovesRight().Tip("<b>Fresh</b> every morning"))
        .Add(Label(126, "Quantity").In(kArticlePanel).At(14, 103, 60, 21).With(Label::kVerticallyCentred))
        .Add(NumberEdit(kQuantity, mQuantity, kAmountFormat)
                 .In(kArticlePanel)
                 .At(80, 103, 54, 21)
                 .Reports(Element::kLeaving)
                 .With(NumberEdit::kVerticallyCentred)
                 .Framed())
        .Add(PushButton(kAdd, "&Add")
                 .In(kArticlePanel)
                 .At(190, 101, 84, 25)
                 .MovesRight()
                 .Tip("Puts the article on the list"));

    // A new C_Date holds the current day, on which HasPassed relies too. mDelivery is set before
    // the field is made from it, so both start with the same day.
    client::C_Date tomorrow;
    tomorrow.AddDays(1);
    mDelivery = client::C_DateTime(tomorrow);
    mForm.Add(Label(128, "Delivery").At(26, 177, 60, 21).With(Label::kVerticallyCentred))
        .Add(DateEdit(kDelivery, mDelivery, kDateFormat).At(92, 177, 110, 21).With(DateEdit::kWeekNumbers).Framed())
        .Add(Label(129, "Payment").At(222, 177, 60, 21).With(Label::kVerticallyCentred))
        .Add(TextCombo(kPayment, {"Invoice", "Card", "Cash"}, "Invoice")
                 .At(284, 177, 110, 21)
                 .With(TextCombo::kListOnly)
                 .With(TextCombo::kVerticallyCentred)
                 .Framed())
        .Add(Label(130, "Tip").At(414, 177, 30, 21).With(Label::kVerticallyCentred))
        .Add(CurrencyEdit(kTip, 0, kEuroFormat)
                 .At(448, 177, 90, 21)
                 .With(CurrencyEdit::kRight)
                 .With(CurrencyEdit::kVerticallyCentred)
                 .Framed());

    // The table starts without rows, and its columns get their cells from ShowLines. The first
    // total is the text that ShowLines would write for no lines and no tip.
    mForm.Add(Table(kLines, 0).At(12, 210, 596, 156).Framed().Grows())
        .Add(NumberColumn(kPieces, "Pieces", 70, {}).In(kLines).Tip("Click a number to change it"))
        .Add(TextColumn(kNames, "Article", 220, {}).In(kLines))
        .Add(DateColumn(kDays, "Delivery", 100, {}, kDateFormat).In(kLines).Tip("The button opens a calendar"))
        .Add(TextColumn(kPrices, "Price", 90, {}).In(kLines).Right())
        .Add(TextColumn(kSums, "Sum", 90, {}).In(kLines).Right())
        .Add(Label(kTotal, "Total  0.00").At(12, 376, 200, 18).MovesDown())
        .Add(Label(kStatus, kHint)
                 .At(12, 404, 400, 18)
                 .Anchored({.top = Anchor::MovesAlong, .right = Anchor::MovesAlong, .bottom = Anchor::MovesAlong})
                 .With(Label::kServerMenu))
        .Add(PushButton(kClear, "&Clear").At(424, 400, 88, 27).MovesRight().MovesDown())
        .Add(PushButton(kSend, "&Send").At(520, 400, 88, 27).MovesRight().MovesDown());
}

// Defines the font, the formats and the images ahead of the form, whose elements refer to them by
// number.
Commands OrderDesk::Start() const
{
    Commands commands;
    commands.Language(kEnglish)
        .Fonts({"Open Sans 9"})
        .Formats(
            {{kAmountFormat, "2#(3)."}, {kDateFormat, format::kShortDate}, {kEuroFormat, format::kEnglishCurrency}});
    // Images count from 1, so Answer adds 1 to the article's index when it changes the picture.
    for (int32_t i = 0; i < 3; ++i)
        commands.Image(i + 1, kArticles[i].name, DrawCup(kArticles[i].colour));
    return commands.Show(mForm);
}

// At most one branch of the chain runs for an event. The customer's kind is handled before it
// because nothing else depends on that choice. Messages, printing and closing go straight into the
// commands, while changes to the form wait in the update.
void OrderDesk::Answer(const S_Event& event, Commands& commands)
{
    Update update(kForm);
    mCustomerKind.Takes(event, update);
    // The menu uses the ids of the menu bar, so one IsMenuItem branch serves both. Only here is
    // sending greyed for an empty order; the button, the shortcut and the menu bar rely on the
    // check in AskToSend.
    if (event.IsMenuRequest())
        update.Menu(event.element,
                    {{kMenuSend, "&Send", IsEmpty() ? MenuLook::Greyed : MenuLook::Plain}, {kMenuClear, "&Clear"}});
    else if (event.IsValueOf(kName))
        mCustomer = event.GetText();
    else if (event.IsValueOf(kQuantity))
        TakeQuantity(event.GetDouble(), update);
    else if (event.IsValueOf(kDelivery))
        TakeDelivery(event.GetDate(), update);
    else if (event.IsValueOf(kTip))
        TakeTip(event.GetDouble(), update);
    else if (mArticles.Takes(event, update))
        update.Set(kPicture, Graphic::Picture(GetArticle() + 1));
    else if (event.IsClick(kAdd))
        AddLine(update);
    else if (event.IsCellOf(kPieces))
        ChangeLine(static_cast<size_t>(event.GetRow()), event.GetDouble(), update);
    else if (event.IsCellOf(kDays))
        ChangeDelivery(static_cast<size_t>(event.GetRow()), event.GetDate(), update);
    else if (event.IsClick(kClear) || event.IsMenuItem(kMenuClear))
        Clear(commands, update);
    else if (event.IsAnswer(kClearQuestion, kYes))
        ClearLines(update);
    else if (event.IsClick(kSend) || event.IsMenuItem(kMenuSend) || event.IsShortcut(Ctrl + Key::S))
        AskToSend(commands);
    else if (event.IsMenuItem(kMenuPrint))
        commands.Print(kPrinting, WriteOrder()); // the client asks for the printer or the file
    else if (event.IsMenuItem(kMenuAbout))
        commands.Message(kAboutBox, "About", "An order desk. The server holds the order, the client shows it.",
                         MessageKind::Information);
    else if (event.IsAnswer(kSendQuestion, kYes))
        Send(update);
    else if (event.IsCloseRequest() || event.IsMenuItem(kMenuClose))
        Close(commands);
    else if (event.IsAnswer(kCloseQuestion, kYes))
        commands.CloseClient();
    // Events that change nothing on the form, such as a new customer name, send no Change.
    if (!update.IsEmpty())
        commands.Change(update);
}

// Limits the quantity, and shows the limited value in the field. An emptied field brings NaN: the old quantity stays.
void OrderDesk::TakeQuantity(double quantity, Update& update)
{
    // NaN must be kept away from lround, which has no defined result for it.
    if (!std::isnan(quantity))
        mQuantity = static_cast<int32_t>(std::lround(std::clamp(quantity, 1.0, 999.0)));
    // Compares with what the user typed: 1200 has become 999 and 2.5 has become 3, so both are
    // written back, while 5 is left alone. NaN differs from every number, so an emptied field gets
    // the old quantity again.
    if (mQuantity != quantity)
        update.Set(kQuantity, NumberEdit::Value(mQuantity));
}

// Compares whole days, so today has not passed, whatever the hour. An empty day has not passed
// either; the callers sort it out with IsValid.
static bool HasPassed(const client::C_DateTime& day)
{
    return !day.IsEmpty() && client::C_Date(day).IsBefore(client::C_Date());
}

// Takes the day of delivery for the lines that are added from now on.
void OrderDesk::TakeDelivery(const client::C_DateTime& day, Update& update)
{
    // A passed day leaves mDelivery alone and sends the user back to the field with a message. An
    // empty or invalid entry is replaced by the last accepted day.
    if (HasPassed(day))
        update.Focus(kDelivery, "That day has passed");
    else if (day.IsValid())
        mDelivery = day;
    else
        update.Set(kDelivery, DateEdit::Value(mDelivery));
}

// Unlike the quantity, an emptied tip counts as 0. The total contains the tip, so the lines are
// shown again.
void OrderDesk::TakeTip(double tip, Update& update)
{
    const double counted = std::isnan(tip) ? 0 : std::clamp(tip, 0.0, 9999.0);
    // Rounds because a product such as 0.29 * 100 can come out slightly below 29, and a plain cast
    // would lose a cent.
    mTip = static_cast<int32_t>(std::lround(counted * 100));
    // Also true for NaN, so an emptied field shows 0 afterwards.
    if (counted != tip)
        update.Set(kTip, CurrencyEdit::Value(counted));
    ShowLines(update);
}

// Turns the id of the chosen button into an index for kArticles: 122 gives 1, Coffee.
int32_t OrderDesk::GetArticle() const
{
    return mArticles.GetChosen() - kFirstArticle;
}

// Copies the current choices into a new line, so later changes of the fields do not touch it. The
// same article added twice gives two lines.
void OrderDesk::AddLine(Update& update)
{
    mLines.push_back({GetArticle(), mQuantity, mDelivery});
    ShowLines(update);
    // Comes after ShowLines, which raises the number of rows; only then does the last row, size -
    // 1, exist to be selected. The hint replaces an older status such as the one about an empty
    // order.
    update.Set(kLines, Table::Selected({static_cast<int32_t>(mLines.size()) - 1})).Caption(kStatus, kHint);
}

// A line with the quantity 0 is hidden, not deleted: the user may be typing into the next line, which must keep its
// number.
void OrderDesk::ChangeLine(size_t line, double quantity, Update& update)
{
    // Stops rows beyond the list, and negative ones as well, because the cast in Answer turns them
    // into huge numbers.
    if (line >= mLines.size())
        return;
    // The lower limit is 0 here and not 1 as in TakeQuantity, since 0 is how the user removes a
    // line.
    if (!std::isnan(quantity))
        mLines[line].quantity = static_cast<int32_t>(std::lround(std::clamp(quantity, 0.0, 999.0)));
    // Runs even if nothing was taken over, so that a cell that was emptied or went past the limit
    // shows the kept number again.
    ShowLines(update);
}

// True without lines, and also if every line is hidden with quantity 0. A tip alone does not make
// an order.
bool OrderDesk::IsEmpty() const
{
    return std::ranges::all_of(mLines, [](const S_Line& line) { return line.quantity == 0; });
}

// A passed day is refused and the line keeps its old one. An empty or invalid day falls back to
// mDelivery, the day for new lines. ShowLines then overwrites the cell with whatever was kept.
void OrderDesk::ChangeDelivery(size_t line, const client::C_DateTime& day, Update& update)
{
    if (line >= mLines.size())
        return;
    if (!HasPassed(day))
        mLines[line].delivery = day.IsValid() ? day : mDelivery;
    ShowLines(update);
}

// Even an empty order goes through ClearLines, which drops hidden lines and the tip. Otherwise
// Answer clears after a yes; another reply matches no branch and leaves the order as it is.
void OrderDesk::Clear(Commands& commands, Update& update)
{
    if (IsEmpty())
        ClearLines(update);
    else
        commands.Message(kClearQuestion, "Order", "Throw this order away?", MessageKind::YesNo);
}

// Resets the tip before ShowLines, whose total starts from it. The customer, the quantity and the
// day of delivery stay.
void OrderDesk::ClearLines(Update& update)
{
    mLines.clear();
    mTip = 0;
    update.Set(kTip, CurrencyEdit::Value(0));
    ShowLines(update);
}

// Sends every column in full. The vectors run in parallel with one entry for each line, hidden
// ones included; skipping a line here would shift the row numbers that ChangeLine and
// ChangeDelivery use as indexes.
void OrderDesk::ShowLines(Update& update) const
{
    std::vector<double> pieces;
    std::vector<std::string> names, prices, sums;
    std::vector<client::C_DateTime> days;
    std::vector<bool> isGone;
    // Starts with the tip: two coffees at 340 and a tip of 50 give 50 + 680 = 730, shown as 7.30.
    // Hidden lines add 0.
    int32_t total = mTip;
    for (const S_Line& line : mLines) {
        const S_Article& article = kArticles[line.article];
        const int32_t sum = line.quantity * article.cents;
        isGone.push_back(line.quantity == 0);
        pieces.push_back(line.quantity);
        names.emplace_back(article.name);
        days.push_back(line.delivery);
        prices.push_back(Money(article.cents));
        sums.push_back(Money(sum));
        total += sum;
    }
    update.Set(kLines, Table::Rows(static_cast<int32_t>(mLines.size())))
        .Set(kPieces, NumberColumn::Cells(pieces))
        .Set(kNames, TextColumn::Cells(names))
        .Set(kDays, DateColumn::Cells(days, kDateFormat))
        .Set(kPrices, TextColumn::Cells(prices))
        .Set(kSums, TextColumn::Cells(sums))
        .Set(kLines, Table::Hidden(isGone))
        .Caption(kTotal, "Total  " + Money(total));
}

// Leaves out the lines with quantity 0, which need no fixed row numbers on paper. The total is
// computed as in ShowLines, and a change to one of them must be made in the other.
std::string OrderDesk::WriteOrder() const
{
    std::string text = "Order" + (mCustomer.empty() ? "" : " of " + mCustomer) + "\n\n";
    int32_t total = mTip;
    for (const S_Line& line : mLines) {
        if (line.quantity == 0)
            continue;
        const S_Article& article = kArticles[line.article];
        char row[80];
        // The fields take 38 characters with the line break, well within the 80 of the buffer;
        // snprintf would cut a longer row. The temporary from Money lives until the call returns.
        std::snprintf(row, sizeof row, "%4d  %-20s %10s\n", line.quantity, article.name,
                      Money(line.quantity * article.cents).c_str());
        text += row;
        total += line.quantity * article.cents;
    }
    return text + (mTip ? "\nTip   " + Money(mTip) : "") + "\nTotal " + Money(total) + "\n";
}

// Has no Update from Answer, so it puts a Change of its own into the commands. The order itself is
// untouched until the answer to the question arrives.
void OrderDesk::AskToSend(Commands& commands) const
{
    if (IsEmpty())
        commands.Change(Update(kForm).Caption(kStatus, "Nothing to send yet"));
    else
        commands.Message(kSendQuestion, "Order",
                         "Send this order" + (mCustomer.empty() ? "" : " for " + mCustomer) + "?", MessageKind::YesNo);
}

// Runs after a yes to the question. ClearLines empties mLines and mTip, so code that needs the
// order must come before it. The name is cleared here because ClearLines keeps it.
void OrderDesk::Send(Update& update)
{
    ClearLines(update);
    mCustomer.clear();
    // The number is raised after use: the first order is 1, the next one 2.
    update.Set(kName, MaskEdit::Value(""))
        .Caption(kStatus, "Order " + std::to_string(mOrderNumber++) + " is on its way");
}

// Closes at once if no line has a quantity, even if a tip was entered. Otherwise Answer closes the
// client after a yes.
void OrderDesk::Close(Commands& commands) const
{
    if (IsEmpty())
        commands.CloseClient();
    else
        commands.Message(kCloseQuestion, "Order", "This order has not been sent. Throw it away?", MessageKind::YesNo);
}

} // namespace sample
