/*
 * Runs an order form whose state lives on the server. The constructor lays out the form, and Start
 * sends it with the fonts, formats and pictures that it refers to. After that Answer passes each
 * event to OnEvent, which updates the order and collects in an Update what the client has to show
 * differently. Sending takes two rounds: AskToSend puts a question, and only the event with the
 * answer yes leads to Send.
 */
#include "sample/order_desk.h"

#include "sample/cup_picture.h"

#include <cmath>
#include <cstdio>

namespace sample {

using namespace client;

namespace {

struct S_Article
{
    const char* name;
    int32_t cents;
    uint32_t colour; // of the drink
};
// The position in this table also decides the ids: article i has the radio button kFirstArticle +
// i and the image i + 1. The code for articles counts to 3 in several places, and a fifth article
// would run into the id of kPicture.
constexpr S_Article kArticles[] = {{"Tea", 280, 0xC8742A}, {"Coffee", 340, 0x4A2A18}, {"Cocoa", 390, 0x8A5A3C}};

// kBusiness and kPrivate have to stay neighbours, as ChooseOne walks through consecutive ids. The
// constructor also uses 111, 113, 118, 119 and 126 directly. The lines of the order count up from
// kFirstLine, so it stays above the other ids.
enum Id : int32_t {
    kForm = 100,
    kCustomerPanel = 110,
    kName = 112,
    kBusiness = 115,
    kPrivate = 116,
    kConfirmation = 117,
    kArticlePanel = 120,
    kFirstArticle = 121,
    kPicture = 125,
    kQuantity = 127,
    kLines = 140,
    kTotal = 150,
    kStatus = 151,
    kAdd = 160,
    kSend = 161,
    kClear = 162,
    kFirstLine = 1000,
};

// Starts at 1 because OnEvent takes 0 for no menu item.
enum MenuId : int32_t { kMenuSend = 1, kMenuClear, kMenuClose, kMenuAbout };

constexpr int32_t kAmountFormat = 1;
constexpr int32_t kAnyTextFormat = -1;
constexpr int32_t kSendQuestion = 7;
constexpr int32_t kAboutBox = 8;

// Which edges follow the far edges of the panel, one byte each: left, top, right, bottom.
constexpr uint32_t kGrows = 0x00000101;
// Both edges of a direction move together, so the element keeps its size. kMovesRight | kMovesDown
// is 0x01010101: all four edges follow.
constexpr uint32_t kMovesRight = 0x01000100;
constexpr uint32_t kMovesDown = 0x00010001;

constexpr int32_t kCtrl = 0x10000; // shortcuts

constexpr uint32_t kFramed = 0x10;
constexpr uint32_t kWithMenu = 0x2000;
constexpr uint32_t kGreyed = 0x200000; // menu items

// The cents are padded to two digits: 305 gives 3.05. Expects zero or more.
std::string Money(int32_t cents)
{
    char text[32];
    std::snprintf(text, sizeof text, "%d.%02d", cents / 100, cents % 100);
    return text;
}

// Of several radio buttons one stays on. The client leaves that to the server.
void ChooseOne(Update& update, int32_t first, int32_t count, int32_t chosen)
{
    constexpr uint32_t kValueGroup = 0x20000;
    for (int32_t id = first; id < first + count; ++id)
        update.Groups(id, kValueGroup, [value = id == chosen](C_Buffer& buffer) { buffer.WriteInt32(value); });
}

} // namespace

OrderDesk::OrderDesk()
    : mForm(kForm, "Order")
{
    // The shortcut comes back as COM_DoShortcut, which OnEvent takes as Send without asking for
    // the key. A second shortcut would need a check there.
    mForm.Size(620, 420).Shortcut(kCtrl | 'S');
    mForm.Menu({{0, "&Order", 0, {{kMenuSend, "&Send^Ctrl+S"}, {kMenuClear, "&Clear"}, {kMenuClose, "Clos&e"}}},
                {0, "&Help", 0, {{kMenuAbout, "&About"}}}});

    mForm.Add(Panel(kCustomerPanel).At(12, 8, 290, 138))
        .Add(GroupBox(111, "Customer").In(kCustomerPanel).With(kFramed))
        .Add(Label(113, "Name").In(kCustomerPanel).At(14, 28, 60, 16))
        .Add(MaskEdit(kName, "", kAnyTextFormat)
                 .In(kCustomerPanel)
                 .At(80, 25, 190, 21)
                 .Reports(1)
                 .With(kFramed)
                 .Tip("Who orders"))
        .Add(RadioButton(kBusiness, "Business", 1).In(kCustomerPanel).At(80, 56, 90, 18))
        .Add(RadioButton(kPrivate, "Private", 0).In(kCustomerPanel).At(175, 56, 90, 18))
        .Add(CheckBox(kConfirmation, "Send a confirmation", 1).In(kCustomerPanel).At(80, 84, 190, 18))
        .Add(CheckBox(118, "Express (not today)", 0).In(kCustomerPanel).At(80, 106, 190, 18).Disabled());

    mForm.Add(Panel(kArticlePanel).At(314, 8, 294, 138)).Add(GroupBox(119, "Article").In(kArticlePanel).With(kFramed));
    // The first article is on at the start and its picture is shown, so mArticle has to start at
    // 0.
    for (int32_t i = 0; i < 3; ++i) {
        const std::string caption = std::string(kArticles[i].name) + "   " + Money(kArticles[i].cents);
        mForm.Add(RadioButton(kFirstArticle + i, caption, i == 0).In(kArticlePanel).At(14, 26 + 22 * i, 120, 18));
    }
    mForm.Add(Graphic(kPicture, 1).In(kArticlePanel).At(200, 24, 64, 64).Tip("<b>Fresh</b> every morning"))
        .Add(Label(126, "Quantity").In(kArticlePanel).At(14, 106, 60, 16))
        .Add(NumberEdit(kQuantity, mQuantity, kAmountFormat)
                 .In(kArticlePanel)
                 .At(80, 103, 54, 21)
                 .Reports(1)
                 .With(kFramed))
        .Add(PushButton(kAdd, "&Add").In(kArticlePanel).At(190, 101, 84, 25).Tip("Puts the article on the list"));

    mForm.Add(Panel(kLines).At(12, 156, 596, 190).With(kFramed).Anchored(kGrows))
        .Add(Label(kTotal, "Total  0.00").At(12, 356, 200, 18).Anchored(kMovesDown))
        .Add(Label(kStatus, "Right-click here for more").At(12, 384, 330, 18).Anchored(kMovesDown).With(kWithMenu))
        .Add(PushButton(kClear, "&Clear").At(424, 380, 88, 27).Anchored(kMovesRight | kMovesDown))
        .Add(PushButton(kSend, "&Send").At(520, 380, 88, 27).Anchored(kMovesRight | kMovesDown));
}

Commands OrderDesk::Start() const
{
    Commands commands;
    // The quantity field refers to this format by kAmountFormat.
    commands.Language(kEnglish).Fonts({"Arial 8"}).Formats({{kAmountFormat, "2####"}});
    for (int32_t i = 0; i < 3; ++i)
        commands.Image(i + 1, kArticles[i].name, DrawCup(kArticles[i].colour));
    return commands.Show(mForm);
}

void OrderDesk::Answer(const std::vector<S_Event>& events, Commands& commands)
{
    // The order matters: a new quantity has to be stored before a later click on Add uses it.
    for (const S_Event& event : events)
        OnEvent(event, commands);
}

void OrderDesk::OnEvent(const S_Event& event, Commands& commands)
{
    Update update(kForm);
    // 0 stands for events of other kinds, so the menu and button branches need not check the code
    // again.
    const int32_t menuItem = event.code == COM_MenuItemSelected ? static_cast<int32_t>(event.numbers.at(0)) : 0;
    const int32_t button = event.code == COM_PB_Clicked ? event.element : 0;
    // The menu is put together at each request, so Send is greyed just while the list is empty.
    if (event.code == COM_RequestContextMenu)
        update.Menu(event.element, {{kMenuSend, "&Send", mLines.empty() ? kGreyed : 0}, {kMenuClear, "&Clear"}});
    else if (event.code == COM_UpdateElement && event.element == kName)
        mCustomer = event.texts.at(0);
    else if (event.code == COM_UpdateElement && event.element == kQuantity)
        mQuantity = std::clamp(static_cast<int32_t>(std::lround(std::stod(event.texts.at(0)))), 1, 999);
    else if (event.code == COM_RB_Clicked && event.element >= kFirstArticle && event.element < kFirstArticle + 3)
        Choose(event.element - kFirstArticle, update);
    else if (event.code == COM_RB_Clicked && (event.element == kBusiness || event.element == kPrivate))
        ChooseOne(update, kBusiness, 2, event.element);
    else if (button == kAdd)
        commands.Reveal(AddLine(update));
    else if (button == kClear || menuItem == kMenuClear)
        ClearLines(update);
    else if (button == kSend || menuItem == kMenuSend || event.code == COM_DoShortcut)
        AskToSend(commands);
    else if (menuItem == kMenuAbout)
        commands.Message(kAboutBox, "About", "An order desk. The server holds the order, the client shows it.",
                         MessageKind::Information);
    else if (event.code == COM_OOB_Returns_int && event.numbers == std::vector<int64_t>{kSendQuestion, kYes})
        Send(update);
    else if (event.code == COM_RequestCloseDialog || menuItem == kMenuClose)
        commands.Close();
    // A typed name or quantity changes only the server's state and leaves the update empty.
    if (!update.IsEmpty())
        commands.Change(update);
}

void OrderDesk::Choose(int32_t article, Update& update)
{
    constexpr uint32_t kImageGroup = 0x10000;
    mArticle = article;
    ChooseOne(update, kFirstArticle, 3, kFirstArticle + article);
    // Start numbers the images from 1, so Coffee, article 1, shows image 2.
    update.Groups(kPicture, kImageGroup, [article](C_Buffer& buffer) { buffer.WriteInt32(article + 1); });
}

int32_t OrderDesk::AddLine(Update& update)
{
    constexpr int32_t kLineHeight = 20;
    // Read before the new line is stored: the third line gets row 2, the id 1002 and the top 8 + 2
    // * 20 = 48.
    const auto row = static_cast<int32_t>(mLines.size());
    mLines.push_back({mArticle, mQuantity});
    const S_Article& article = kArticles[mArticle];
    const std::string text =
        std::to_string(mQuantity) + "  " + article.name + "     " + Money(mQuantity * article.cents);
    update.Add(Label(kFirstLine + row, text).In(kLines).At(10, 8 + row * kLineHeight, 300, 16));
    // Has to follow the push_back, as the total is taken from mLines.
    ShowTotal(update);
    return kFirstLine + row;
}

void OrderDesk::ClearLines(Update& update)
{
    // The ids follow from the number of lines, so the labels are removed before mLines is emptied.
    // The next line then starts at kFirstLine again.
    for (size_t row = 0; row < mLines.size(); ++row)
        update.Remove(kFirstLine + static_cast<int32_t>(row));
    mLines.clear();
    ShowTotal(update);
}

void OrderDesk::ShowTotal(Update& update) const
{
    // Added up anew each time: two coffees and a tea are 2 * 340 + 280 = 960, shown as 9.60.
    int32_t cents = 0;
    for (const S_Line& line : mLines)
        cents += line.quantity * kArticles[line.article].cents;
    update.Caption(kTotal, "Total  " + Money(cents));
}

void OrderDesk::AskToSend(Commands& commands) const
{
    // This change goes straight to commands, because the update of OnEvent is not passed in.
    if (mLines.empty())
        commands.Change(Update(kForm).Caption(kStatus, "Nothing to send yet"));
    else
        commands.Message(kSendQuestion, "Order",
                         "Send this order" + (mCustomer.empty() ? "" : " for " + mCustomer) + "?", MessageKind::YesNo);
}

void OrderDesk::Send(Update& update)
{
    // Only the lines are cleared; customer, article and quantity stay for the next order, as they
    // do in the client's fields.
    ClearLines(update);
    update.Caption(kStatus, "Order " + std::to_string(mOrderNumber++) + " is on its way");
}

} // namespace sample
