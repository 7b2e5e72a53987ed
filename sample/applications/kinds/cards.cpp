/*
 * Builds small working examples of the elements, one for each card in a table. Each function adds
 * its elements to the form it is given, inside the panel named by the spot, and numbers them
 * upwards from the spot's id. The highest number used is id + 5, so spots in one form need ids at
 * least six apart. Only the two radio buttons have fixed ids. Whoever shows the cards gets the
 * table from GetCards and calls the function in each entry; nothing is kept here between calls.
 */
#include "sample/applications/kinds/cards.h"

#include "sample/elements/calendar.h"
#include "sample/elements/choices.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/component.h"
#include "sample/elements/configuration_box.h"
#include "sample/elements/currency_edit.h"
#include "sample/elements/database_table.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/file_button.h"
#include "sample/elements/graph.h"
#include "sample/elements/graphic.h"
#include "sample/elements/grid_panel.h"
#include "sample/elements/group_box.h"
#include "sample/elements/hover_form.h"
#include "sample/elements/html_text.h"
#include "sample/elements/label.h"
#include "sample/elements/list_box.h"
#include "sample/elements/long_text.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/menu_bar.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/number_edit.h"
#include "sample/elements/panel.h"
#include "sample/elements/process_panel.h"
#include "sample/elements/push_button.h"
#include "sample/elements/reference_line.h"
#include "sample/elements/ribbon.h"
#include "sample/elements/rich_text.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/splitter.h"
#include "sample/elements/sub_form_combo.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/table.h"
#include "sample/elements/toolbar.h"
#include "sample/elements/tree.h"
#include "sample/elements/web_page.h"
#include "sample/pictures.h"

#include <filesystem>

namespace sample {

namespace {

using client::C_Date;
using client::C_DateTime;

// All examples with a date share this day, so the appointments below fall on the day that their
// calendar shows.
const C_Date kDay = C_Date::FromYmd(2024, 3, 12);

// --- Texts and buttons ----------------------------------------------------------------------------------------------

void AddLabel(Form& form, const S_Spot& spot)
{
    // The text is too long for one line of 120, hence the wrapping and the height of 40.
    form.Add(Label(spot.id, "Who has ordered, and where it goes").In(spot.panel).At(0, 0, 120, 40).With(Label::kWraps));
}
void AddPushButton(Form& form, const S_Spot& spot)
{
    form.Add(PushButton(spot.id, "&Save").In(spot.panel).At(0, 0, 90, 26));
}
void AddFileButton(Form& form, const S_Spot& spot)
{
    form.Add(FileButton(spot.id).In(spot.panel).At(0, 0, 90, 26));
}
void AddChoices(Form& form, const S_Spot& spot)
{
    // The check box takes the id of the spot, but the radio buttons have ids of their own, kCoffee
    // and kTea. A form can therefore hold this card only once. "Coffee" starts as the chosen one
    // of the pair.
    form.Add(CheckBox(spot.id, "With milk", true).In(spot.panel).At(0, 0, 150, 18))
        .Add(RadioButton(kCoffee, "Coffee", true).In(spot.panel).At(0, 26, 150, 18))
        .Add(RadioButton(kTea, "Tea").In(spot.panel).At(0, 46, 150, 18));
}
void AddGraphic(Form& form, const S_Spot& spot)
{
    // The picture is stretched to the square of 80 by 80, whatever its own size.
    form.Add(Graphic(spot.id, kCupPicture).In(spot.panel).At(0, 0, 80, 80).With(Graphic::kStretched));
}

// --- Fields ---------------------------------------------------------------------------------------------------------

template <class Field> void AddField(Form& form, const S_Spot& spot, Field field)
{
    // Gives the single-line fields one common place and size. The options that belong to one type
    // of field are set by the callers before they hand it over, since this template knows only
    // what all of them share.
    form.Add(field.In(spot.panel).At(0, 0, 130, 21));
}
void AddMaskEdit(Form& form, const S_Spot& spot)
{
    AddField(form, spot, MaskEdit(spot.id, "Anna Müller").With(MaskEdit::kVerticallyCentred));
}
void AddNumberEdit(Form& form, const S_Spot& spot)
{
    AddField(form, spot, NumberEdit(spot.id, 1234.5, kNumberFormat).With(NumberEdit::kVerticallyCentred));
}
void AddCurrencyEdit(Form& form, const S_Spot& spot)
{
    AddField(form, spot, CurrencyEdit(spot.id, 12.5, kEuroFormat).With(CurrencyEdit::kVerticallyCentred));
}
void AddDateEdit(Form& form, const S_Spot& spot)
{
    AddField(form, spot, DateEdit(spot.id, C_DateTime(kDay), kDateFormat));
}
void AddSpinControl(Form& form, const S_Spot& spot)
{
    AddField(form, spot, SpinControl(spot.id, 0, 100, 12));
}
void AddComboBox(Form& form, const S_Spot& spot)
{
    AddField(form, spot, TextCombo(spot.id, {"Private", "Business"}, "Private").With(TextCombo::kVerticallyCentred));
    // The second box takes the next id and stands at 28, which leaves 7 below the first one with
    // its height of 21.
    form.Add(NumberCombo(spot.id + 1, {10, 20, 50}, 20, kNumberFormat)
                 .In(spot.panel)
                 .At(0, 28, 130, 21)
                 .With(NumberCombo::kVerticallyCentred));
}
void AddSubFormCombo(Form& form, const S_Spot& spot)
{
    AddField(form, spot, SubFormCombo(spot.id, 200, 100));
    // The combo contains two panels: a low one that fits into the closed field, and one of 200 by
    // 100, the same size that the combo is given for its drop-down part. Each label names its own
    // panel with In, not the combo. The card uses the ids up to id + 4.
    form.Add(Panel(spot.id + 1).In(spot.id).At(0, 0, 108, 17).Colours(0, 0xFFFFFF))
        .Add(Label(spot.id + 2, "A panel").In(spot.id + 1).At(4, 1, 100, 15).Colours(0, 0xFFFFFF))
        .Add(Panel(spot.id + 3).In(spot.id).At(0, 0, 200, 100))
        .Add(Label(spot.id + 4, "And one that drops down").In(spot.id + 3).At(10, 10, 180, 16));
}

// --- Lists and tables -----------------------------------------------------------------------------------------------

void AddListBox(Form& form, const S_Spot& spot)
{
    form.Add(ListBox(spot.id, {"Tea", "Coffee", "Cocoa", "Milk"}, {1}).In(spot.panel).At(0, 0, 130, 76));
}
void AddTable(Form& form, const S_Spot& spot)
{
    // The table is made with three rows, so each column brings three values. Columns are elements
    // with their own ids, placed in the table by In; they have a width but no position, as the
    // table lines them up.
    form.Add(Table(spot.id, 3).In(spot.panel).At(0, 0, spot.width, spot.height))
        .Add(TextColumn(spot.id + 1, "Article", 90, {"Tea", "Coffee", "Cocoa"}).In(spot.id))
        .Add(NumberColumn(spot.id + 2, "Pieces", 60, {3, 5, 2}).In(spot.id))
        .Add(DateColumn(spot.id + 3, "Until", 110, std::vector(3, C_DateTime(kDay)), kDateFormat).In(spot.id))
        .Add(CheckColumn(spot.id + 4, "Paid", 50, {true, false, true}).In(spot.id));
}
void AddTree(Form& form, const S_Spot& spot)
{
    // The nodes are numbered 1 to 4 apart from the ids of the elements. "Letters" holds "March"
    // and "April", while "Bills" stands beside it without children.
    form.Add(Tree(spot.id).In(spot.panel).At(0, 0, spot.width, spot.height))
        .Add(NodeColumn(spot.id + 1, "Folder", 160, {{1, "Letters", {{2, "March"}, {3, "April"}}}, {4, "Bills"}})
                 .In(spot.id));
}
void AddDatabaseTable(Form& form, const S_Spot& spot)
{
    // Four rows are announced and four cells delivered. The cells stand for a window on a longer
    // list, as the caption says.
    form.Add(DatabaseTable(spot.id, 4).In(spot.panel).At(0, 0, spot.width, spot.height))
        .Add(DatabaseColumn(spot.id + 1, "One of a million", 150, {"Anna", "Emil", "Lena", "Paul"}).In(spot.id));
}
void AddConfigurationBox(Form& form, const S_Spot& spot)
{
    constexpr int32_t kExplains = 9; // the number of a picture that every client has
    // Each of the three columns brings two values, one for each choice: a symbol, a mark that
    // tells whether it is chosen, and its name. "Wool" is the chosen one. The columns get the same
    // white ground as the box.
    form.Add(ConfigurationBox(spot.id, 3, 2).In(spot.panel).At(0, 0, spot.width, 68).Colours(0, 0xFFFFFF))
        .Add(SymbolColumn(spot.id + 1, 20, {kExplains, kExplains}).In(spot.id).Colours(0, 0xFFFFFF))
        .Add(ChoiceColumn(spot.id + 2, 22, {true, false}).In(spot.id).Colours(0, 0xFFFFFF))
        .Add(OptionColumn(spot.id + 3, "Seat", 120, {"Wool", "Leather"}).In(spot.id).Colours(0, 0xFFFFFF));
}

// --- Time and plans -------------------------------------------------------------------------------------------------

void AddMonthCalendar(Form& form, const S_Spot& spot)
{
    form.Add(MonthCalendar(spot.id, kDay).In(spot.panel).At(0, 0, spot.width, spot.height));
}
void AddCalendar(Form& form, const S_Spot& spot)
{
    // Turns an hour into a time on kDay, so that the appointments can be written by their hours
    // alone. The first ends at 9 just when the second begins, so they touch without overlapping.
    const auto at = [](int32_t hour) { return C_DateTime(kDay, hour, 0, 0); };
    // The same day is given twice, as the first and the last of the range, so the calendar covers
    // a single day.
    form.Add(Calendar(spot.id, kDay, kDay, {{at(8), at(9), "Tea"}, {at(9), at(10), "Review"}})
                 .In(spot.panel)
                 .Font(kCalendarFont)
                 .At(0, 0, spot.width, spot.height));
}
void AddGraph(Form& form, const S_Spot& spot)
{
    // The nodes have numbers of their own, 1 and 2, which need not differ from the ids of
    // elements. The first ends at 20 + 110 = 130 and the second starts at 180, which leaves a gap
    // of 50; the second also stands higher.
    const std::vector<S_GraphNode> nodes{{.id = 1,
                                          .text = "Idea",
                                          .x = 20,
                                          .y = 86,
                                          .width = 110,
                                          .height = 36,
                                          .pictureId = kBoxPicture,
                                          .font = kNodeFont},
                                         {.id = 2,
                                          .text = "Draft",
                                          .x = 180,
                                          .y = 30,
                                          .width = 110,
                                          .height = 36,
                                          .pictureId = kBoxPicture,
                                          .font = kNodeFont}};
    form.Add(Graph(spot.id, nodes).In(spot.panel).At(0, 0, spot.width, spot.height));
}

// --- Long texts -----------------------------------------------------------------------------------------------------

void AddLongText(Form& form, const S_Spot& spot)
{
    // The line break is part of the value.
    form.Add(LongText(spot.id, "Please ring twice.\nThe bell is old.")
                 .In(spot.panel)
                 .At(0, 0, spot.width, spot.height)
                 .With(LongText::kScrollsDown));
}
void AddRichText(Form& form, const S_Spot& spot)
{
    // Each backslash is doubled for C++, so the client receives single ones. The font table must
    // come first, because \f0 refers to it. RTF counts sizes in half points, so \fs20 is 10
    // points, and \b0 ends what \b began.
    form.Add(RichText(spot.id,
                      "{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}\\f0\\fs20\\b Dear Anna,\\b0\\par\\par thank you for "
                      "your {\\i kind} letter.\\par}")
                 .In(spot.panel)
                 .At(0, 0, spot.width, spot.height));
}
void AddHtmlText(Form& form, const S_Spot& spot)
{
    form.Add(HtmlText(spot.id, "<html><body><b>Dear Anna,</b><br>thank you for your <i>kind</i> letter.</body></html>")
                 .In(spot.panel)
                 .At(0, 0, spot.width, spot.height));
}
void AddWebPage(Form& form, const S_Spot& spot)
{
    // As soon as it has loaded, the page sends the word "shown", which reaches the server as a
    // value of this element. The body and the paragraph are left open, which HTML permits.
    form.Add(WebPage(spot.id, "<!DOCTYPE html><body style='margin:8px;font:13px sans-serif;background:#eef3e6'>"
                              "<b>A page</b><p style='color:#2b76c4'>of the web, or a text"
                              "<script>onload = () => callHTMLClient('shown')</script>")
                 .In(spot.panel)
                 .Framed()
                 .At(0, 0, spot.width, spot.height));
}

// --- Containers -----------------------------------------------------------------------------------------------------

void AddPanel(Form& form, const S_Spot& spot)
{
    // The label is put into the panel by the panel's id, and its position counts from the panel's
    // corner, not from the form's.
    form.Add(Panel(spot.id).In(spot.panel).At(0, 0, spot.width, spot.height).Framed())
        .Add(Label(spot.id + 1, "Whatever stands in it").In(spot.id).At(10, 10, 140, 16));
}
void AddGroupBox(Form& form, const S_Spot& spot)
{
    // The group box only draws a frame with a caption. The label belongs to the panel around it,
    // like the group box itself, and starts at 26 to stay below the caption. Both must name the
    // panel in In.
    form.Add(Panel(spot.id).In(spot.panel).At(0, 0, spot.width, spot.height))
        .Add(GroupBox(spot.id + 1, "Delivery").In(spot.id).At(0, 0, spot.width, spot.height))
        .Add(Label(spot.id + 2, "Around what is in a panel").In(spot.id).At(12, 26, 150, 16));
}
void AddGridPanel(Form& form, const S_Spot& spot)
{
    // All five buttons are given the position 0, 0, since the grid panel arranges them. Only their
    // size of 50 by 24 counts.
    form.Add(GridPanel(spot.id, 6).In(spot.panel).At(0, 0, spot.width, spot.height));
    for (int32_t i = 0; i < 5; ++i)
        form.Add(PushButton(spot.id + 1 + i, std::to_string(i + 1)).In(spot.id).At(0, 0, 50, 24));
}
void AddSplitter(Form& form, const S_Spot& spot)
{
    // The two parts get their ids from the splitter and are not added as elements. The labels
    // refer to them with In, so these two ids are taken as well and the labels must start at id +
    // 3.
    const int32_t first = spot.id + 1, second = spot.id + 2;
    form.Add(Splitter(spot.id, first, second)
                 .In(spot.panel)
                 .At(0, 0, spot.width, spot.height)
                 .With(Splitter::kSideBySide))
        .Add(Label(spot.id + 3, "Drag").In(first).At(8, 8, 40, 16))
        .Add(Label(spot.id + 4, "the bar").In(second).At(8, 8, 60, 16));
}
void AddTabControl(Form& form, const S_Spot& spot)
{
    // The second number names the page "Person", which is added below with the same id. The label
    // is a child of that page, not of the tab control, so it appears and disappears with it.
    // "Address" stays empty.
    form.Add(TabControl(spot.id, spot.id + 1).In(spot.panel).At(0, 0, spot.width, spot.height))
        .Add(TabPage(spot.id + 1, "Person").In(spot.id))
        .Add(TabPage(spot.id + 2, "Address").In(spot.id))
        .Add(Label(spot.id + 3, "Born in Freiburg").In(spot.id + 1).At(10, 10, 120, 16));
}
void AddHoverForm(Form& form, const S_Spot& spot)
{
    // Used twice: as the colour of the form under the mouse and as the ground of the label shown
    // then. If the two differed, the label would stand out as a box.
    constexpr int32_t kPale = 0xFEF7F0;
    form.Add(HoverForm(spot.id, kPale).In(spot.panel).At(0, 0, 130, 60).Framed().Colours(0, 0xFFFFFF))
        .Add(Label(spot.id + 1, "Help").In(spot.id).At(8, 8, 110, 16).With(HoverForm::kShownElse).Colours(0, 0xFFFFFF))
        .Add(Label(spot.id + 2, "Another face under the mouse")
                 .In(spot.id)
                 .At(8, 8, 114, 40)
                 .With(HoverForm::kShownUnderMouse)
                 .With(Label::kWraps)
                 .Colours(0, kPale));
}
void AddReferenceLine(Form& form, const S_Spot& spot)
{
    // The line follows the right borders of both buttons and keeps to the one farther out: they
    // end at 60 and 90, so it stands at 90. The label hangs on the line, and its 8 counts from
    // there, which puts it at 98. If a longer caption widened a button, the label would move along
    // and keep its width.
    form.Add(PushButton(spot.id, "&Yes").In(spot.panel).At(0, 0, 60, 24))
        .Add(PushButton(spot.id + 1, "&Perhaps").In(spot.panel).At(0, 30, 90, 24))
        .Add(ReferenceLine(spot.id + 2, {spot.id, spot.id + 1})
                 .In(spot.panel)
                 .With(ReferenceLine::kUpright | ReferenceLine::kAtFarBorders | ReferenceLine::kAtTheLast))
        .Add(Label(spot.id + 3, "behind both")
                 .In(spot.panel)
                 .At(8, 18, 76, 16)
                 .Anchored({.left = {Anchor::FarEdgeOf, spot.id + 2}, .right = Anchor::KeepsSize}));
}

// --- Menus ----------------------------------------------------------------------------------------------------------

enum Item : int32_t { kAnswer = 1, kSendOn, kPrint };

void AddMenuBar(Form& form, const S_Spot& spot)
{
    // The item numbers are shared by the menu bar, the toolbar and the ribbon, so the same command
    // has the same number wherever it is chosen.
    form.Add(MenuBar(spot.id)
                 .In(spot.panel)
                 .At(0, 0, spot.width, 22)
                 .Menu({{"&File", {{kPrint, "&Print"}}}, {"&Person", {{kAnswer, "&Answer"}}}}));
}
void AddToolbar(Form& form, const S_Spot& spot)
{
    // The first list gives the order on the bar, with a gap between the two items. The menu below
    // gives each number its caption, look and picture, so a number in the list needs an entry
    // there.
    form.Add(Toolbar(spot.id, {kAnswer, Toolbar::kGap, kPrint})
                 .In(spot.panel)
                 .At(0, 0, spot.width, 24)
                 .Menu({{kAnswer, "&Answer", MenuLook::WithCaption, picture::kBack},
                        {kPrint, "Print", MenuLook::Plain, picture::kPrint}}));
}
void AddRibbon(Form& form, const S_Spot& spot)
{
    using enum MenuLook;
    // Each group has a caption and its own items. The large button takes the cup picture, the two
    // others take small symbols.
    form.Add(Ribbon(spot.id)
                 .In(spot.panel)
                 .At(0, 0, spot.width, spot.height)
                 .Menu({{"Letters",
                         {{kAnswer, "&Answer", WithCaption, picture::kBack},
                          {kSendOn, "&Send on", WithCaption, picture::kForward}}},
                        {"Paper", {{kPrint, "&Print", LargeButton, kCupPicture}}}}));
}

// --- Other programs' content ----------------------------------------------------------------------------------------

void AddProcessPanel(Form& form, const S_Spot& spot)
{
    // Only the framed, empty panel is made here; no process is assigned to it.
    form.Add(ProcessPanel(spot.id).In(spot.panel).At(0, 0, spot.width, spot.height).Framed());
}
void AddComponent(Form& form, const S_Spot& spot)
{
    // The library is looked for beside the running program: from /opt/demo/kinds this makes
    // /opt/demo/gauge.so. An unreadable link throws, and the card is then not added.
    const std::filesystem::path gauge = std::filesystem::read_symlink("/proc/self/exe").replace_filename("gauge.so");
    // The class is that of the boiler's gauge. The number after it names the object inside the
    // component, apart from the element, so this card takes two ids.
    form.Add(Component(spot.id, "{6A1D5E10-3C7F-4B52-9E21-0C5A7B114201}", spot.id + 1)
                 .Library(gauge.string())
                 .Property("Value", 40)
                 .In(spot.panel)
                 .At(0, 0, 110, spot.height));
}

// Each entry holds the name of the element's header, or two names with a space between them, then
// the classes, some of their options and the function that builds the example. The number and the
// height at the end may be left out, and the defaults of S_Card then apply; an entry that gives a
// height must give the number too. A new card needs its function above and a line here.
constexpr S_Card kCards[] = {
    {"label", "Label", "kWraps, kVerticallyCentred, Font", AddLabel},
    {"push_button", "PushButton", "kPictureLeft, UnderMouse, Shortcut", AddPushButton},
    {"file_button", "FileButton", "ReadOnly, Tip, Disabled", AddFileButton},
    {"choices", "CheckBox, RadioButton", "Value, RadioGroup, kThreeStates", AddChoices},
    {"graphic", "Graphic", "kStretched, kKeepsAspect, Picture", AddGraphic},
    {"mask_edit", "MaskEdit", "Value, Placeholder, kLeaving", AddMaskEdit, 1, S_Spot::kLow},
    {"number_edit", "NumberEdit", "Value, kRight, kLeaving", AddNumberEdit, 1, S_Spot::kLow},
    {"currency_edit", "CurrencyEdit", "Value, kRight, kLeaving", AddCurrencyEdit, 1, S_Spot::kLow},
    {"date_edit", "DateEdit", "Value, kArrows, kWeekNumbers", AddDateEdit, 1, S_Spot::kLow},
    {"spin_control", "SpinControl", "Value, Reports, ReadOnly", AddSpinControl, 1, S_Spot::kLow},
    {"combo_box", "TextCombo, NumberCombo", "kListOnly, Rows, Value", AddComboBox},
    {"sub_form_combo", "SubFormCombo", "kOpensByClick, kOpening, kClosing", AddSubFormCombo},
    {"list_box", "ListBox", "Entries, Selected, kSeveral", AddListBox},
    {"tree", "Tree", "NodeColumn, Nodes, isOpen", AddTree},
    {"database_table", "DatabaseTable", "Window, Cells, Sorted", AddDatabaseTable},
    {"table", "Table", "Rows, Cells, Selected; a column for each type of value", AddTable, 2},
    {"configuration_box", "ConfigurationBox", "Folds, Selected, AsksFor", AddConfigurationBox},
    {"long_text", "LongText", "Value, kScrollsDown, LimitedBy", AddLongText},
    {"rich_text", "RichText", "Value, kToolbar, kRuler", AddRichText},
    {"calendar", "Calendar", "Range, Appointments, kDoubleClicks", AddCalendar, 2, S_Spot::kTall},
    {"month_calendar", "MonthCalendar", "kWeekNumbers, markedDays", AddMonthCalendar, 1, S_Spot::kTall},
    {"graph", "Graph", "Nodes, FixNodes, NodePanel", AddGraph, 2, S_Spot::kTall},
    {"html_text", "HtmlText", "ReadOnly, Framed, Grows", AddHtmlText},
    {"web_page", "WebPage", "Content, Script, User", AddWebPage},
    {"panel", "Panel", "Bars, Framed, kDragRight", AddPanel},
    {"group_box", "GroupBox", "In, Colours, Grows", AddGroupBox},
    {"grid_panel", "GridPanel", "kInColumns, kRowsCentre, spacing", AddGridPanel},
    {"splitter", "Splitter", "kSideBySide, kKeepsParts, HasPicture", AddSplitter},
    {"tab_control tab_page", "TabControl, TabPage", "Page, kAtBottom, kClosable", AddTabControl},
    {"hover_form", "HoverForm", "kShownUnderMouse, kShownElse", AddHoverForm},
    {"reference_line", "ReferenceLine", "kUpright, kAtTheLast, Elements", AddReferenceLine},
    {"menu_bar", "MenuBar", "Menu, MenuIsDynamic, Shortcut", AddMenuBar},
    {"toolbar", "Toolbar", "Items, kPicturesOnly, Arrow", AddToolbar},
    {"ribbon", "Ribbon", "Menu, kPadded, MenuLook", AddRibbon, 2},
    {"process_panel", "ProcessPanel", "Process, Framed, Grows", AddProcessPanel},
    {"component", "Component", "Library, Property, Hears", AddComponent},
};

} // namespace

std::span<const S_Card> GetCards()
{
    // The span refers to the constant table, which lasts as long as the program, so callers may
    // keep it.
    return kCards;
}

} // namespace sample
