// Random requests for databases of several vendors. The answers must be the same as in an earlier run.

#include "tests/chance.h"
#include "tests/odbc/databases.h"
#include "tests/odbc/requests.h"
#include "tests/odbc/vendor.h"
#include "tests/outcomes.h"

#include <sstream>

using namespace client;

namespace random_statements_test {

// Drives the request handlers with requests drawn from a seeded generator, collects what comes
// back as one text and hands it to ExpectOutcome under a name with the seed. The connection
// strings name the SQLite driver throughout; the vendor comes from g_Vendor. A conversation draws
// its choices from one Chance, so the order of the draws belongs to the outcome: a moved draw or a
// changed list alters what follows. g_Vendor, g_CallsUntilFailure and g_Ability outlive a test and
// must be put back. Two more tests let calls fail during a connect and go through the bits of an
// ability.
constexpr const char* kVendors[] = {"",       "",       "DB2/LINUX",     "ACCESS",   "Microsoft SQL Server",
                                    "Oracle", "ORACLE", "ORACLE9I LITE", "PROGRESS", "MySQL"};
// Declared types for the columns of t. The empty one leaves a column without a type, which SQLite
// accepts.
constexpr const char* kTypes[] = {"integer",  "smallint",     "tinyint", "bigint",    "double",  "float",
                                  "real",     "decimal(9,2)", "bit",     "date",      "time",    "timestamp",
                                  "char(5)",  "varchar(8)",   "text",    "blob",      "binary",  "varchar(5000)",
                                  "nchar(4)", "nvarchar(9)",  "clob",    "varbinary", "boolean", ""};
// These go into an insert as they stand, so texts bring their own quotes. zeroblob(300) and the
// printf with 5000 times x are functions of SQLite and make values far longer than their source.
constexpr char kLiterals[] = "null|0|1|-7|2.5|1e30|9223372036854775807|'text'|''|'2024-02-29'|'13:05:07'|"
                             "'2024-02-29 13:05:07.250'|x'0001FF'|'a much longer text than its column'|"
                             "'\u00D8l \u20AC'|char(9)||'tab'|zeroblob(300)|printf('%.5000c','x')";
// Also has a timeout without a number, one below zero and pairs of options that exclude each
// other, such as two kinds of cursor.
constexpr char kOptions[] = "||||CURSOR_STATIC|cursor_dynamic|CURSOR_FORWARD_ONLY|CURSOR_KEYSET_DRIVEN|LATE_BINDING|"
                            "LATE_BINDING_LAZY|QUERY_TIMEOUT = 30|QUERY_TIMEOUT=-1|QUERY_TIMEOUT|"
                            "LATE_BINDING, CURSOR_STATIC|CURSOR_STATIC,CURSOR_DYNAMIC|LATE_BINDING,LATE_BINDING_LAZY|x";

// None is longer than the 23 characters of a timestamp with milliseconds, and a longer one must
// not be added, for the reason given at IsForTimes.
constexpr char kTimes[] = "null|'2024-02-29'|'13:05:07'|'2024-02-29 13:05:07.250'|0|'no time'";

// The driver of SQLite writes beyond its own memory when a long text or value stands in a column for times.
bool IsForTimes(std::string_view type)
{
    // The prefix "time" covers "timestamp" too.
    return type.starts_with("date") || type.starts_with("time");
}

// A time alone in a timestamp column would come back with another date each day and match no
// stored outcome, so null takes its place.
std::string AnyLiteral(Chance& chance, std::string_view type)
{
    // Drawn before the exception is looked at, so that the exception does not change the number of
    // draws.
    const std::string literal = chance.Word(IsForTimes(type) ? kTimes : kLiterals);
    // The driver adds today's date to a time alone.
    return type == "timestamp" && literal == "'13:05:07'" ? "null" : literal;
}

// With isTime, only null, a timestamp or a date can come out, which are the cases 0, 3 and 4.
C_ODBC_Parameter AnyValue(Chance& chance, bool isTime = false)
{
    switch (isTime ? chance.One({0, 3, 4}) : chance.UpTo(7)) {
    case 0: return {};
    // 9007199254740993 is 2^53 + 1, which a double can't hold; it becomes 9007199254740992 right
    // here.
    case 1: return Number(chance.One({0.0, 17.0, -2.5, 1e300, 19.99, 1e15, 9007199254740993.0}));
    case 2: {
        C_ODBC_Parameter whole = Number(chance.One({17.0, 2.5}));
        // mKinds stays 1, so the parameter still declares only a number, although it carries a
        // text as well. With 2.5 the two even differ.
        whole.mText = "17";
        return whole;
    }
    // The last field counts billionths of a second: 250000000 is a quarter of a second, and
    // 123456789 has more digits than milliseconds can keep.
    case 3: return Time({2024, 2, 29, 13, 5, 7, static_cast<SQLUINTEGER>(chance.One({0, 250000000, 123456789}))});
    case 4: return Date({static_cast<SQLSMALLINT>(chance.One({1, 1999, 2024})), 2, 28});
    case 5: {
        const C_MultiString text = chance.OneIn(3) ? C_MultiString(Wide("\u00D8l \u20AC"))
                                                   : C_MultiString(chance.Word("|text|several words|17").c_str());
        return Text(text, chance.OneIn(2));
    }
    default: return Binary(chance.One({0, 3, 250, 251, 12000}));
    }
}

// One connection, one table t with random columns, and the story of all that was asked. The
// constructor connects and makes the table, Talk does the rest, and the destructor disconnects.
class Conversation
{
public:
    Conversation(uint32_t seed, const std::string& connection)
        : mChance(seed)
    {
        // Set before the server connects and cleared after it has disconnected, so that one vendor
        // holds for the whole life of the connection.
        g_Vendor = mChance.One(kVendors);
        // Separate declarations fix the order of these draws. As arguments of one call they could
        // be drawn in any order, and another compiler would lead another conversation. Just one
        // draw is left in the call below.
        const bool isAutocommit = !mChance.OneIn(3), isReadOnly = mChance.OneIn(8);
        mServer.emplace(connection, isAutocommit, isReadOnly, mChance.OneIn(3));
        // Each older number leaves out more fields of the requests: 802 the size of blocks, 517
        // also the late flag, 226 sends a flag in place of the options, and 219 has no number of
        // rows.
        mServer->protocol = mChance.One({900, 900, 802, 517, 226, 219});
        Tell("connects to " + g_Vendor);
        // Counts down to 0 inclusive, so even a drawn 0 gives one column and mTypes[0] exists.
        for (int i = mChance.UpTo(4); i >= 0; --i)
            mTypes.push_back(mChance.One(kTypes));
        if (IsForTimes(mTypes[0])) // the first column also gets bytes
            mTypes[0] = "blob";
        std::string text;
        // Two types give, for example, "c0 integer, c1 date".
        for (size_t i = 0; i < mTypes.size(); ++i)
            text += (i ? ", c" : "c") + std::to_string(i) + ' ' + mTypes[i];
        // Nobody looks at the result. If the table can't be made, the conversation goes on and the
        // errors become part of the story.
        Execute("create table t (" + text + ")");
    }
    ~Conversation()
    {
        // The disconnect is sent here, while g_Vendor still has its value.
        mServer.reset();
        g_Vendor.clear();
    }
    // Takes 18 turns, each with a member function from the list. Insert and Select stand in it
    // twice, which raises their share, so that the table has rows to read.
    std::string Talk()
    {
        for (int i = 0; i < 18; ++i) {
            // A number from 0 on lets a call to the driver fail after that many others; -1 lets
            // none fail.
            g_CallsUntilFailure = mChance.OneIn(4) ? mChance.UpTo(12) : -1;
            (this->*mChance.One({&Conversation::Insert, &Conversation::Insert, &Conversation::InsertValues,
                                 &Conversation::Select, &Conversation::Select, &Conversation::SelectWith,
                                 &Conversation::List, &Conversation::UseBytes, &Conversation::EndTransaction,
                                 &Conversation::Fail}))();
            // A count that this turn did not use up must not reach the next turn or the
            // disconnect.
            g_CallsUntilFailure = -1;
        }
        return mStory;
    }

private:
    // Writes, for example, "closes: 1 1 0 " for a success without an error. The second number is
    // the one of the last executed statement, because Ask leaves "changed" as it was.
    void Tell(const std::string& what)
    {
        mStory += what + ": " + std::to_string(mServer->isDone) + ' ' + std::to_string(mServer->changed) + ' ' +
                  std::to_string(mServer->nativeError) + ' ' + mServer->error + '\n';
    }
    // Number of rows and late flag are drawn but not told; the text and the options appear in the
    // story.
    int32_t Execute(const std::string& text)
    {
        const std::string options = mChance.Word(kOptions);
        const int rows = mChance.One({1, 2, 50});
        const int32_t statement = mServer->Exec(Wide(text.c_str()), options.c_str(), rows, mChance.OneIn(4));
        Tell(text + ' ' + options);
        return statement;
    }
    void Insert()
    {
        std::string values;
        for (size_t i = 0; i < mTypes.size(); ++i)
            values += (i ? ", " : "") + AnyLiteral(mChance, mTypes[i]);
        Execute("insert into t values (" + values + ")");
    }
    void InsertValues()
    {
        std::string marks;
        std::vector<C_ODBC_Parameter> values;
        for (size_t i = 0; i < mTypes.size(); ++i) {
            marks += i ? ", ?" : "?";
            values.push_back(AnyValue(mChance, IsForTimes(mTypes[i])));
        }
        // A failed Prepare is not caught: the id it returned is used all the same, and the answers
        // to that are told too.
        const int32_t statement = mServer->Prepare(("insert into t values (" + marks + ")").c_str());
        Tell("prepares " + marks);
        // Now and then the request claims one value more than it has.
        const int wrong = mChance.OneIn(8) ? 1 : 0;
        mServer->ExecWith(statement, values, static_cast<int32_t>(values.size()) + wrong);
        Tell("executes");
        CloseStatement(statement);
    }
    void CloseStatement(int32_t statement)
    {
        mServer->Ask(HandleSqlCloseCursor, statement);
        Tell("closes");
    }
    void ReadRows(int32_t statement)
    {
        // An id below 0 stands for no rows: -1 for none at all, anything lower for a number of
        // changed rows.
        if (!mServer->isDone || statement < 0)
            return;
        for (const std::string& name : Server::ReadNames(mServer->Ask(HandleSqlStatementColumns, statement)))
            mStory += name + ' ';
        // With 1, the statement is closed after its first block, when rows may still be waiting.
        for (int left = mChance.One({1, 100}); left > 0; --left) {
            const std::string rows = mServer->Next(statement);
            Tell(rows);
            if (rows == "end")
                break;
        }
        CloseStatement(statement);
    }
    // Some texts have blanks in front, a semicolon at the end or in a comment, or a second
    // statement that drops t. If that one is carried out, the turns after it talk about a missing
    // table.
    void Select()
    {
        ReadRows(Execute(mChance.Word("select * from t|select c0 from t where c0 is not null|select count(*) from t|"
                                      "select 'a' as x, 2.5 y from t|  select * from t; |select * from t; drop table t|"
                                      "select * from t -- ; more|select max(c0), min(c0) from t")));
    }
    void SelectWith()
    {
        const int32_t statement = mServer->Prepare("select * from t where c0 = ? or 1 = ?");
        Tell("prepares a query");
        std::vector<C_ODBC_Parameter> values{AnyValue(mChance)};
        // Fixed, so that only the first value depends on chance.
        values.push_back(Number(1));
        mServer->ExecWith(statement, values);
        Tell("asks");
        ReadRows(statement);
    }
    void List()
    {
        // An existing table, a missing one, one with a schema in front and one in the other case.
        const char* const table = mChance.One({"t", "none", "s.t", "T"});
        const int32_t more = mChance.UpTo(2);
        const auto handle = mChance.One({&HandleSqlColumnsA, &HandleSqlColumnsB, &HandleSqlTables});
        // HandleSqlTables takes a schema here and not a table; the empty text asks for all of
        // them.
        C_Buffer answer = mServer->Ask(handle, mServer->connectionId, {handle == &HandleSqlTables ? "" : table}, more);
        if (mServer->isDone) {
            for (const std::string& name : Server::ReadNames(answer))
                mStory += name + ' ';
            // What follows the names depends on the handler and on "more". Read as 16-bit numbers
            // until none is left, it is told without knowing its layout.
            for (int16_t number; answer.ReadInt16(number);)
                mStory += std::to_string(number) + ' ';
        }
        Tell("lists");
        C_Buffer name = mServer->Ask(HandleSqlDBMSName, mServer->connectionId);
        C_StringA vendor;
        name.ReadStringA(vendor);
        Tell(vendor.GetText());
    }
    void UseBytes()
    {
        const char* const condition = mChance.One({"", "c0 is not null", "c0 = 'none'", "nonsense ("});
        C_Buffer request, answer;
        request.WriteInt32(mServer->connectionId);
        for (const char* text : {"t", "c0", condition})
            request.WriteMultiString(text);
        const std::string bytes(static_cast<size_t>(mChance.One({0, 5, 10000, 10001})), 'x');
        // Sometimes 9 bytes more are announced than follow.
        request.WriteInt32(static_cast<int32_t>(bytes.size()) + (mChance.OneIn(8) ? 9 : 0));
        request.WriteBytes(bytes.data(), static_cast<int64_t>(bytes.size()));
        C_Buffer sent = request;
        HandleSqlWriteBin(sent, answer);
        C_Buffer written = answer;
        // The handler was called without Ask, so the head and isDone are taken over by hand for
        // Tell.
        mServer->ReadHead(written);
        mServer->isDone = written.ReadBoolOr(false);
        Tell(std::string("writes bytes ") + condition);
        C_Buffer read = mServer->Ask(HandleSqlReadBin, mServer->connectionId, {"t", "c0", condition});
        C_StringA found;
        // After a failure, "found" stays empty and the digest is that of no bytes.
        if (mServer->isDone)
            read.ReadBlobA(found);
        Tell("reads " + DigestOf(found.GetDataBytes(), static_cast<size_t>(found.GetByteLength())));
    }
    void EndTransaction()
    {
        mServer->Ask(mChance.OneIn(2) ? HandleSqlCommit : HandleSqlRollback, mServer->connectionId);
        Tell("ends the transaction");
        // Transactions are also begun and ended by plain statements, past the requests made for
        // that.
        if (mChance.OneIn(3))
            Execute(mChance.Word("begin|commit|rollback|BEGIN; insert into t (c0) values (1); COMMIT"));
    }
    void Fail()
    {
        Execute(mChance.Word("nonsense|select * from none|insert into t values (1, 2, 3, 4, 5, 6, 7)|"
                             "update t set c0 = 1 where 1 = 2|call it()|delete from t where c0 = 'none'|"));
        mServer->Ask(HandleSqlCommit, 987654321);
        Tell("asks for nothing");
    }

    Chance mChance;
    // Empty until the vendor is drawn, because a Server connects as soon as it is constructed.
    std::optional<Server> mServer;
    // The index is the number of the column: mTypes[2] belongs to c2. Both kinds of insert choose
    // their values by it.
    std::vector<std::string> mTypes;
    std::string mStory;
};

class RandomStatements : public testing::TestWithParam<int>
{
};
// Splits the 160 seeds among tests that can run side by side: part 0 takes 1, 5 up to 157, part 3
// takes 4, 8 up to 160. Another number regroups the seeds but keeps each conversation.
constexpr int kParts = 4;
INSTANTIATE_TEST_SUITE_P(All, RandomStatements, testing::Range(0, kParts));

TEST_P(RandomStatements, AreAnswered)
{
    constexpr int kConversations = 160;
    for (int seed = 1 + GetParam(); seed <= kConversations; seed += kParts) {
        // Declared before the conversation and so destroyed after it, when the database file is no
        // longer in use.
        const TemporaryFolder folder;
        Conversation conversation(static_cast<uint32_t>(seed), "Driver=SQLite3;Database=" + folder.Get("random.db"));
        ExpectOutcome("odbc/outcomes.txt", "conversation " + std::to_string(seed), conversation.Talk());
    }
}

// Each call to the driver fails once while a connection begins. The server hears why, or the connection works anyhow.
TEST(FailingDrivers, AreToldOrReplaced)
{
    constexpr int kCalls = 35; // more than a connection needs
    const TemporaryFolder folder;
    const std::string connection = "Driver=SQLite3;Database=" + folder.Get("any.db");
    const Server first(connection); // makes what all connections share
    for (const char* vendor : {"", "Oracle", "DB2", "MySQL"}) {
        std::string story;
        for (int calls = 0; calls < kCalls; ++calls) {
            g_Vendor = vendor;
            g_CallsUntilFailure = calls;
            // The flags follow from the number of the call, so all vendors meet the same failure
            // with the same settings.
            Server server(connection, calls % 2 == 0, calls % 3 == 0);
            // From here on nothing fails, so the select below shows whether the connection is
            // really usable.
            g_CallsUntilFailure = -1;
            story += std::to_string(calls) + ' ' + std::to_string(server.connectionId < 0) + ' ' + server.error + '\n';
            if (server.connectionId >= 0)
                story += server.Next(server.Exec(Wide("select '\u00D8l' as x, 'a' union select 'b', 'c'")));
        }
        g_Vendor.clear();
        ExpectOutcome("odbc/outcomes.txt", "failures of " + std::string(vendor), story);
    }
}

// What a driver can do is described by names for its numbers.
TEST(RandomAbilities, HaveNames)
{
    const TemporaryFolder folder;
    Server server("Driver=SQLite3;Database=" + folder.Get("random.db"));
    for (int bit = -1; bit < 32; ++bit) {
        // -1 stands for no ability at all, the others for one bit each: 3 gives 8. The unsigned 1u
        // allows the shift by 31.
        g_Ability = bit < 0 ? 0 : static_cast<int>(1u << bit);
        C_Buffer request, answer;
        request.WriteInt32(server.connectionId);
        C_Buffer sent = request;
        HandleDriverInfo(sent, answer);
        g_Ability.reset();
        C_StringU text;
        C_Buffer(answer).ReadStringU(text);
        C_StringA utf8;
        C_StringU::ToUtf8(text, utf8);
        // The texts name the driver's release and the file.
        std::string numbers(utf8.GetText());
        // Cuts from the type to the end tag, so only the name of such an entry remains. The match
        // itself is erased, so the search can go on from the same place.
        for (size_t at = 0; (at = numbers.find("Type=\"String\"", at)) != numbers.npos;)
            numbers.erase(at, numbers.find("</Info>", at) - at);
        // Puts each entry on its own line. The step of 8 passes the 7 characters of the tag and
        // the new line break.
        for (size_t at = 0; (at = numbers.find("</Info>", at)) != numbers.npos; at += 8)
            numbers.insert(at + 7, "\n");
        ExpectOutcome("odbc/outcomes.txt", "ability " + std::to_string(bit), numbers);
    }
}

} // namespace random_statements_test
