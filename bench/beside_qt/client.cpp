// The client at the work that is measured beside Qt.
#include "bench/beside_qt/peer.h"
#include "bench/control/many_rows.h"
#include "sample/elements/html_text.h"
#include "sample/elements/long_text.h"
#include "sample/elements/panel.h"
#include "tests/platform/display_server.h"

#include "editors/editor_find.h"
#include "editors/rich_text_editor.h"
#include "gui/scroll_view.h"
#include "platform/display/display.h"
#include "platform/display/x11.h"
#include "table/grid.h"

using namespace client;
using sample::Form;
using sample::Update;

namespace beside_qt {

namespace {

// Does the Peer work with the client's own windows on a virtual X display. Forms and changes are
// built with the sample classes, written as packages and passed to mScreen. Scrolling, sorting,
// typing and searching instead go straight to windows or elements, found by their numbers in the
// shown form, so these methods need the matching Show method first.
constexpr int kPanel = 50, kNew = 99, kText = 200;

class Client : public Peer
{
public:
    Client()
        : mDisplay("1920x1080x24")
    {
        // The display has to be chosen before ManyScreen is made, hence mScreen is filled here and
        // not in the initializer list.
        UseX11Display(mDisplay.Name().c_str());
        mScreen = std::make_unique<ManyScreen>(mServer);
    }

    void Finish() override
    {
        HandleMessages();
        FinishX11Drawing();
    }
    void Close() override { mScreen->Hide(); }

    void ShowForm(int count, int columns) override { Show(ManyElements(count, columns)); }
    void ChangeTexts(int count, const std::string& begin) override
    {
        Update update(kManyForm);
        for (int i = 0; i < count; ++i)
            update.Caption(kFirstOfMany + i, begin + std::to_string(i));
        mScreen->Change(update.Write());
    }
    void AddLabel() override
    {
        mScreen->Change(
            Update(kManyForm).Add(sample::Label(kNew, "New").At(kWidth - 100, kHeight - 50, 60, 18)).Write());
    }
    void RemoveLabel() override { mScreen->Change(Update(kManyForm).Remove(kNew).Write()); }

    void ShowGrowingForm(int count, int columns) override
    {
        constexpr auto kGrows = sample::Anchor::Proportional;
        // Multiplied before dividing, as columns / count would be 0 in integers. 1000 elements in
        // 25 columns get cells of 1900 / 25 = 76 by 1000 * 25 / 1000 = 25 dots, and 40 such rows
        // fill the height.
        const int width = kWidth / columns, height = kHeight * columns / count;
        Form form = EmptyForm();
        for (int i = 0; i < count; ++i)
            form.Add(OneOfMany(i)
                         .At(i % columns * width, i / columns * height, width - 2, height - 2)
                         .Anchored({kGrows, kGrows, kGrows, kGrows}));
        Show(form);
    }
    void Resize(int width, int height) override
    {
        // Without a shown form nothing happens. The flags keep place and stacking order, so the
        // zeros are ignored.
        if (C_Client__Form* const form = mScreen->Controller().FindForm(kManyForm))
            form->GetFormWindow()->SetWindowPos(0, 0, 0, width, height, SWP_NOMOVE | SWP_NOZORDER);
    }

    void ShowScrolledForm(int count, int columns) override
    {
        Form form = EmptyForm();
        form.Add(sample::Panel(kPanel, sample::Panel::Bars::Own).At(0, 0, kWidth, kHeight - 10));
        // 1000 elements in 25 columns make 40 rows of 30 dots, 1200 in all, which is higher than
        // the panel and gives it something to scroll.
        for (int i = 0; i < count; ++i)
            form.Add(OneOfMany(i).At(i % columns * 75, i / columns * 30, 73, 22).In(kPanel));
        Show(form);
    }
    void ScrollBy(int dots) override { dynamic_cast<C_Gui_ScrollView&>(Window(kPanel)).OnScrollBy(0, dots); }

    void ReceiveTable(const Columns& texts) override
    {
        Form form = EmptyForm();
        // The first column decides the number of rows, so texts may not be empty. OneCell needs
        // the number later.
        mRows = static_cast<int>(texts[0].size());
        form.Add(sample::Table(kTable, mRows).At(0, 0, kWidth, kHeight));
        for (size_t column = 0; column < texts.size(); ++column)
            form.Add(sample::TextColumn(kNumber + static_cast<int>(column), "Column", 300, texts[column]).In(kTable));
        // Written once here, so that ShowTable can show the same package repeatedly without the
        // cost of building it.
        mTable = form.Write();
    }
    void ShowTable() override { mScreen->Show(mTable); }
    void ScrollPage() override { Window(kTable).SendMessage(WM_VSCROLL, SB_PAGEDOWN, 0); }
    void ChangeCell(const std::string& text) override
    {
        mScreen->Change(Update(kManyForm).Set(kNumber, OneCell(5, text)).Write());
    }
    void Sort(int column, bool isDescending) override
    {
        // The column number passed on is one higher than the index: 1 becomes 2.
        dynamic_cast<C_Gui_Table&>(Window(kTable))
            .SortByColumn(column + 1, isDescending ? C_Gui_Table::kDescending : C_Gui_Table::kAscending);
    }

    void ShowText(const std::string& text) override
    {
        using sample::LongText;
        ShowEditor(LongText(kText, text).With(LongText::kScrollsDown | LongText::kScrollsAcross));
        mEditor = &Window(kText);
        mEditor->SetFocus();
    }
    void ShowPages(const std::string& html) override
    {
        ShowEditor(sample::HtmlText(kText, html));
        mEditor = &dynamic_cast<C_Feme_RTFEdit&>(Element(kText)).GetEditor();
        mEditor->SetFocus();
    }
    void Type(char letter) override { mEditor->SendMessage(WM_CHAR, static_cast<WPARAM>(letter)); }
    void TurnPage(bool isDown) override { mEditor->SendMessage(WM_KEYDOWN, isDown ? VK_NEXT : VK_PRIOR); }
    bool Find(const std::string& text) override
    {
        C_SyntaxEditor::S_Search search;
        search.text = sample::Text(text);
        return dynamic_cast<C_Fe__WinEditorFind&>(Element(kText)).FindText(search, 0);
    }

private:
    C_Client__Element& Element(int id) { return *mScreen->Controller().FindElement(id); }
    CWnd& Window(int id) { return *Element(id).GetWindow(); }

    static Form EmptyForm() { return Form(kManyForm, "Work").Size(kWidth, kHeight); }
    void Show(const Form& form) { mScreen->Show(form.Write()); }
    template <class Editor> void ShowEditor(Editor editor) { Show(EmptyForm().Add(editor.At(0, 0, 1300, kHeight))); }

    // One text of all, as servers send it that know what the client has.
    sample::S_Change OneCell(int row, const std::string& text) const
    {
        return {0x800000, [=, rows = mRows](C_Buffer& buffer) {
                    C_Buffer texts;
                    texts.WriteBoolByte(true);
                    texts.WriteInt32(rows);
                    // One bit per row, the highest bit first, marks the row whose text follows.
                    // For row 5, word 0 is 0x80000000 >> 5 = 0x04000000 and the others are 0;
                    // 100,000 rows take 3126 words.
                    for (int word = 0; word < rows / 32 + 1; ++word)
                        texts.WriteInt32(word == row / 32 ? static_cast<int32_t>(0x80000000U >> row % 32) : 0);
                    texts.WriteInt8(true);
                    texts.WriteStringU(sample::Text(text));
                    // The length precedes the content, which is why the texts are collected in a
                    // buffer of their own first.
                    buffer.WriteInt32(texts.GetDataLength());
                    buffer.WriteBlob(texts);
                }};
    }

    // Declared before mScreen, so that display and server outlive the screen made with them.
    const platform::VirtualServer mDisplay;
    const sample::Server mServer{sample::Commands()};
    std::unique_ptr<ManyScreen> mScreen;
    // Not owned. ShowText and ShowPages set it; Type and TurnPage need one of them to have run
    // before.
    CWnd* mEditor = nullptr;
    int mRows = 0;
    C_Buffer mTable;
};

} // namespace

std::unique_ptr<Peer> MakePeer()
{
    return std::make_unique<Client>();
}

} // namespace beside_qt
