#include "sample/applications/stock/stock.h"

#include "sample/elements/label.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/push_button.h"
#include "sample/elements/table.h"

namespace sample {

namespace {

enum : int32_t {
    kForm = 100,
    kQuery = 201,
    kShow = 202,
    kRows = 203,
    kArticle = 204,
    kPlace = 205,
    kPieces = 206,
    kHint = 207
};
enum : int32_t { kConnected = 1, kExecuted = 2, kFetched = 3 }; // answers

constexpr char kFirstQuery[] = "select article, place, pieces from stock order by pieces";

// Every answer begins so; the text is empty when all went well.
std::string ReadError(C_Buffer& answer)
{
    answer.ReadInt32Or(0); // the database's own number
    client::C_StringU text;
    answer.ReadMultiStringU(text);
    client::C_StringA utf8;
    C_StringU::ToUtf8(text, utf8);
    return utf8.GetText();
}

} // namespace

Stock::Stock(std::string connection)
    : mConnection(std::move(connection))
    , mStatements{"create table stock (article varchar(40), place varchar(40), pieces integer)",
                  "insert into stock values ('Tea', 'Shelf 1', 12), ('Coffee', 'Shelf 1', 30), ('Teapot', 'Cellar', 4),"
                  " ('Cup', 'Cellar', 48), ('Sugar', 'Shelf 2', 9)",
                  kFirstQuery}
{
}

Commands Stock::Start() const
{
    Commands commands;
    commands.Language(kEnglish)
        .Fonts({"Arial 9"})
        .Show(Form(kForm, "Stock")
                  .Size(460, 294)
                  .Shortcut(Key::Enter)
                  .Add(MaskEdit(kQuery, kFirstQuery)
                           .At(10, 12, 350, 21)
                           .Anchored({.right = Anchor::MovesAlong})
                           .Reports(MaskEdit::kLeaving)
                           .With(MaskEdit::kVerticallyCentred)
                           .Framed())
                  .Add(PushButton(kShow, "&Show").At(370, 9, 80, 26).MovesRight())
                  .Add(Table(kRows, 0).At(10, 44, 440, 176).Grows().Framed())
                  .Add(TextColumn(kArticle, "Article", 180, {}).In(kRows))
                  .Add(TextColumn(kPlace, "Place", 140, {}).In(kRows))
                  .Add(NumberColumn(kPieces, "Pieces", 80, {}).In(kRows))
                  .Add(Label(kHint, "The database is on this machine.") // or why it refuses
                           .At(10, 228, 440, 60)
                           .Anchored(
                               {.top = Anchor::MovesAlong, .right = Anchor::MovesAlong, .bottom = Anchor::MovesAlong})
                           .With(Label::kWraps)));
    commands.Ask(client::COM_OOB_SQL_Connect, kConnected, [this](C_Buffer& fields) {
        WriteText(fields, mConnection);
        for (const bool flag : {false, false, true, false}) // read-only, shared, each change at once, with messages
            fields.WriteBoolByte(flag);
    });
    return commands;
}

void Stock::Execute(Commands& commands)
{
    commands.Ask(client::COM_OOB_SQL_Exec, kExecuted, [this](C_Buffer& fields) {
        fields.WriteInt32(mDatabase);
        WriteText(fields, mStatements[mNext]);
        fields.WriteStringA(""); // options
        fields.WriteBoolByte(false);
        WriteInt32s(fields, {50, 1, 0}); // rows in an answer
        fields.WriteBoolByte(false);
    });
}

// Each value has an error before it, and in the first row its type.
void Stock::ShowRows(C_Buffer& answer, Update& update) const
{
    std::vector<std::string> articles, places;
    std::vector<double> pieces;
    const int32_t columns = answer.ReadInt32Or(0);
    const int32_t rows = columns == 3 ? answer.ReadInt32Or(0) : 0;
    const auto readText = [&answer] {
        client::C_StringU text;
        client::C_StringA utf8;
        answer.ReadMultiStringU(text);
        C_StringU::ToUtf8(text, utf8);
        return std::string(utf8.GetText());
    };
    const auto readHead = [&answer](int32_t row) {
        ReadError(answer);
        if (row == 0)
            answer.ReadInt16Or(0);
    };
    for (int32_t row = 0; row < rows; ++row) {
        readHead(row);
        articles.push_back(readText());
        readHead(row);
        places.push_back(readText());
        readHead(row);
        answer.ReadDouble(pieces.emplace_back());
    }
    update.Caption(kHint, std::to_string(rows) + " articles found")
        .Set(kRows, Table::Rows(rows))
        .Set(kArticle, TextColumn::Cells(articles))
        .Set(kPlace, TextColumn::Cells(places))
        .Set(kPieces, NumberColumn::Cells(pieces));
}

void Stock::Answer(const S_Event& event, Commands& commands)
{
    if (event.IsCloseRequest())
        commands.CloseClient();
    if (event.IsValueOf(kQuery))
        mStatements.back() = event.GetText();
    if (event.IsClick(kShow) || event.IsShortcut(Key::Enter)) {
        mNext = mStatements.size() - 1;
        Execute(commands);
    }
    if (event.code != client::COM_OOB_Returns_C_Buffer)
        return;
    C_Buffer answer = event.GetAnswerRecord();
    if (event.IsAnswerTo(kFetched)) {
        Update update(kForm);
        ShowRows(answer, update);
        commands.Change(update);
        return;
    }
    const std::string error = ReadError(answer);
    if (!error.empty()) {
        commands.Change(Update(kForm).Caption(kHint, error));
        return;
    }
    if (event.IsAnswerTo(kConnected)) {
        mDatabase = answer.ReadInt32Or(kNone);
        Execute(commands);
    } else if (++mNext < mStatements.size())
        Execute(commands);
    else {
        answer.ReadBoolOr(false);
        const int32_t statement = answer.ReadInt32Or(kNone);
        commands.Ask(client::COM_OOB_SQL_Next, kFetched,
                     [statement](C_Buffer& fields) { fields.WriteInt32(statement); });
    }
}

} // namespace sample
