// Qt at the work that is measured beside the client: widgets of the same size, with the same font.
#include "bench/beside_qt/peer.h"
#include "tests/platform/display_server.h"

#include <QtWidgets>

#include <QX11Info>
#include <xcb/xcb.h>

#include <algorithm>
#include <numeric>

namespace beside_qt {

namespace {

// The texts of a table, in an order of their own.
class Model : public QAbstractTableModel
{
public:
    // The first column gives the number of rows, so there must be at least one column, and the
    // others need as many texts. All texts are converted here, before the view asks for them.
    explicit Model(const Columns& texts)
        : mOrder(texts[0].size())
    {
        std::iota(mOrder.begin(), mOrder.end(), 0);
        for (const auto& column : texts) {
            mTexts.emplace_back();
            for (const std::string& text : column)
                mTexts.back().push_back(QString::fromStdString(text));
        }
    }
    int rowCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : int(mOrder.size()); }
    int columnCount(const QModelIndex& parent) const override { return parent.isValid() ? 0 : int(mTexts.size()); }
    // The view's row is looked up in mOrder first. Roles other than the text get an empty value,
    // which leaves the view its defaults.
    QVariant data(const QModelIndex& cell, int role) const override
    {
        return role == Qt::DisplayRole ? QVariant(mTexts[size_t(cell.column())][mOrder[size_t(cell.row())]])
                                       : QVariant();
    }
    // The row is the one seen on the screen, so after sorting it can be another text than before.
    // The signal names one cell, which spares the view a full update.
    void Change(int row, int column, const QString& text)
    {
        mTexts[size_t(column)][mOrder[size_t(row)]] = text;
        emit dataChanged(index(row, column), index(row, column));
    }
    // Moves the row numbers and leaves the texts where they are. The two signals have to enclose
    // the change, so that the view drops what it knows of the layout.
    void sort(int column, Qt::SortOrder order) override
    {
        emit layoutAboutToBeChanged();
        const auto& texts = mTexts[size_t(column)];
        std::stable_sort(mOrder.begin(), mOrder.end(), [&](size_t one, size_t other) {
            // Descending order swaps the operands instead of negating the result, since equal
            // texts must compare as false both ways for std::stable_sort.
            return order == Qt::AscendingOrder ? texts[one] < texts[other] : texts[other] < texts[one];
        });
        emit layoutChanged();
    }

private:
    // By column, then by row as received.
    std::vector<std::vector<QString>> mTexts;
    // The index is the shown row, the value the row in mTexts: with {2, 0, 1} the third text is
    // shown first.
    std::vector<size_t> mOrder;
};

// Shows its widgets inside one frameless window. The Show methods build a widget tree and hand it
// to mShown, which owns it. The pointers to elements, label and model merely point into that tree
// and are valid until the next Show or Close.
class QtPeer : public Peer
{
public:
    QtPeer()
        : mDisplay("1920x1080x24")
    {
        // QApplication connects to the display named in the environment, so this has to come
        // before it.
        setenv("DISPLAY", mDisplay.Name().c_str(), 1);
        mApplication = std::make_unique<QApplication>(mCount, mArguments);
        QFont font("Liberation Sans");
        font.setPixelSize(11);
        QApplication::setFont(font);
        mWindow = std::make_unique<QWidget>();
        mWindow->setWindowFlag(Qt::FramelessWindowHint);
        mWindow->setGeometry(0, 0, kWidth, kHeight);
        mWindow->show();
        // At least 100 ms for the window to appear, so that its first events do not fall into a
        // measurement.
        for (int i = 0; i < 20; ++i) {
            Finish();
            usleep(5000);
        }
    }

    void Finish() override
    {
        for (int i = 0; i < 2; ++i) { // the X server's answers can bring more to do
            QCoreApplication::processEvents();
            QCoreApplication::sendPostedEvents();
            xcb_connection_t* const connection = QX11Info::connection();
            // The X server handles the requests of a connection in order, so a reply to this cheap
            // one means that all drawing sent before has been processed. The reply is allocated
            // with malloc and freed here.
            free(xcb_get_input_focus_reply(connection, xcb_get_input_focus(connection), nullptr));
        }
    }
    void Close() override
    {
        mShown.reset();
        Finish();
    }

    void ShowForm(int count, int columns) override
    {
        const int width = kWidth / columns, height = kHeight * columns / count;
        auto* const form = new QWidget(mWindow.get());
        Fill(form, count,
             [&](int i) { return QRect(i % columns * width, i / columns * height, width - 2, height - 2); });
        Show(form);
    }
    void ChangeTexts(int count, const std::string& begin) override
    {
        for (int i = 0; i < count; ++i)
            mElements[size_t(i)]->setProperty("text", QString::fromStdString(begin) + QString::number(i));
    }
    void AddLabel() override
    {
        mLabel = new QLabel("New", mShown.get());
        mLabel->setGeometry(kWidth - 100, kHeight - 50, 60, 18);
        // A child added to a parent that is already visible stays hidden until it is shown itself.
        mLabel->show();
    }
    // Needs an AddLabel before each call. Deleting the label also takes it out of its parent.
    void RemoveLabel() override { delete mLabel; }

    void ShowGrowingForm(int count, int columns) override
    {
        auto* const form = new QWidget(mWindow.get());
        auto* const layout = new QGridLayout(form);
        layout->setSpacing(2);
        layout->setContentsMargins(0, 0, 0, 0);
        // Empty rectangles will do, as the layout places the elements afterwards.
        Fill(form, count, [](int) { return QRect(); });
        for (int i = 0; i < count; ++i) {
            QWidget* const element = mElements[size_t(i)];
            // Without this the texts' preferred sizes would limit the cells: 10,000 elements in
            // 100 columns have just 19 by 10 dots each.
            element->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
            element->setMinimumSize(1, 1);
            layout->addWidget(element, i / columns, i % columns);
        }
        Show(form);
    }
    void Resize(int width, int height) override
    {
        // No layout ties the shown widget to the window, so both are resized. After Close there is
        // just the window.
        mWindow->resize(width, height);
        if (mShown)
            mShown->resize(width, height);
    }

    void ShowScrolledForm(int count, int columns) override
    {
        auto* const area = new QScrollArea(mWindow.get());
        auto* const content = new QWidget;
        // Rounds the rows up: 1000 elements in 25 columns need 40 rows, 1001 need 41. The scroll
        // area keeps this size and takes ownership of the content.
        content->resize(columns * 75, (count + columns - 1) / columns * 30);
        Fill(content, count, [&](int i) { return QRect(i % columns * 75, i / columns * 30, 73, 22); });
        area->setWidget(content);
        Show(area);
    }
    void ScrollBy(int dots) override
    {
        QScrollBar* const bar = Shown<QScrollArea>().verticalScrollBar();
        bar->setValue(bar->value() + dots);
    }

    // Keeps a pointer, so the caller's texts must live until the last ShowTable.
    void ReceiveTable(const Columns& texts) override { mTexts = &texts; }
    void ShowTable() override
    {
        auto* const table = new QTableView(mWindow.get());
        mModel = new Model(*mTexts);
        // A view does not own its model; as a child the model is deleted with the table.
        mModel->setParent(table);
        table->setModel(mModel);
        table->verticalHeader()->setMinimumSectionSize(10);
        table->verticalHeader()->setDefaultSectionSize(14);
        table->verticalHeader()->hide();
        for (int column = 0; column < mModel->columnCount({}); ++column)
            table->setColumnWidth(column, 300);
        Show(table);
    }
    void ScrollPage() override
    {
        Shown<QTableView>().verticalScrollBar()->triggerAction(QAbstractSlider::SliderPageStepAdd);
    }
    void ChangeCell(const std::string& text) override { mModel->Change(5, 0, QString::fromStdString(text)); }
    void Sort(int column, bool isDescending) override
    {
        mModel->sort(column, isDescending ? Qt::DescendingOrder : Qt::AscendingOrder);
    }

    void ShowText(const std::string& text) override
    {
        auto* const editor = new QPlainTextEdit(mWindow.get());
        editor->setLineWrapMode(QPlainTextEdit::NoWrap);
        editor->setPlainText(QString::fromStdString(text));
        ShowEditor(editor);
    }
    void ShowPages(const std::string& html) override
    {
        auto* const editor = new QTextEdit(mWindow.get());
        editor->setHtml(QString::fromStdString(html));
        ShowEditor(editor);
    }
    // The editors insert the event's text, so the key code may stay the same for each letter.
    void Type(char letter) override { Press(Qt::Key_X, QString(letter)); }
    void TurnPage(bool isDown) override { Press(isDown ? Qt::Key_PageDown : Qt::Key_PageUp, {}); }
    bool Find(const std::string& text) override
    {
        const QString wanted = QString::fromStdString(text);
        // The type of the shown widget tells which editor is open. Searching begins at the cursor,
        // hence the move to the start, and without flags it ignores case.
        if (auto* const pages = dynamic_cast<QTextEdit*>(mShown.get())) {
            pages->moveCursor(QTextCursor::Start);
            return pages->find(wanted);
        }
        auto& plain = Shown<QPlainTextEdit>();
        plain.moveCursor(QTextCursor::Start);
        return plain.find(wanted);
    }

private:
    // Throws std::bad_cast if another kind of widget is shown.
    template <class Widget> Widget& Shown() { return dynamic_cast<Widget&>(*mShown); }

    void Show(QWidget* widget)
    {
        // Deletes what was shown before. A deleted widget leaves its Qt parent, so mWindow does
        // not delete it again.
        mShown.reset(widget);
        widget->setGeometry(0, 0, kWidth, kHeight);
        widget->show();
    }
    void ShowEditor(QWidget* editor)
    {
        Show(editor);
        // Has to follow Show, which gives the widget the full width.
        editor->resize(1300, kHeight);
        editor->setFocus();
    }
    void Press(int key, const QString& text)
    {
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
        QApplication::sendEvent(mShown.get(), &event);
    }

    // Replaces the list of elements and creates four kinds in turn: element 6 has 6 % 4 = 2 and
    // becomes a radio button. The widgets belong to form, and place gives the rectangle for an
    // index.
    template <class Place> void Fill(QWidget* form, int count, Place place)
    {
        mElements.clear();
        for (int i = 0; i < count; ++i) {
            const QString text = QString("Element %1").arg(i);
            QWidget* const element = i % 4 == 0   ? static_cast<QWidget*>(new QLabel(text, form))
                                     : i % 4 == 1 ? static_cast<QWidget*>(new QPushButton(text, form))
                                     : i % 4 == 2 ? static_cast<QWidget*>(new QRadioButton(text, form))
                                                  : new QLineEdit(text, form);
            element->setToolTip("About " + text);
            element->setGeometry(place(i));
            mElements.push_back(element);
        }
    }

    // QApplication keeps references to the count and the arguments, so they are members declared
    // before it. The order below matters too: destruction runs from the shown widget over window
    // and application to the display.
    int mCount = 1;
    char mName[3] = "qt";
    char* mArguments[2] = {mName, nullptr};
    const platform::VirtualServer mDisplay;
    std::unique_ptr<QApplication> mApplication;
    std::unique_ptr<QWidget> mWindow;
    std::unique_ptr<QWidget> mShown;
    std::vector<QWidget*> mElements;
    QLabel* mLabel = nullptr;
    const Columns* mTexts = nullptr;
    Model* mModel = nullptr;
};

} // namespace

// The client's program defines the same function, so a program can link just one of the two.
std::unique_ptr<Peer> MakePeer()
{
    return std::make_unique<QtPeer>();
}

} // namespace beside_qt
