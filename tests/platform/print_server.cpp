// Pages go to a print server of the test, which speaks like that of the system.
#include "platform/print/printers.h"
#include "platform/system/errors.h"
#include "platform/system/loaded_library.h"
#include "platform/system/text.h"

#include <gmock/gmock.h>

#include <arpa/inet.h>
#include <cups/cups.h>
#include <filesystem>
#include <fstream>
#include <functional>
#include <mutex>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace platform {
namespace {

// The library of the system also has what a print server needs.
class Protocol : public LoadedLibrary
{
public:
    // The base class loads the library first. The members below then look up their functions in
    // it, so the order of base and members matters.
    Protocol()
        : LoadedLibrary("libcups.so.2")
    {
    }
// Makes a member with the name and type of a function of the library. The type comes from the
// header through decltype, which does not require linking with the library. The :: is needed
// because the member hides the function of the same name.
#define FUNCTION(name) decltype(&::name) const name = Find(#name)
    FUNCTION(httpAcceptConnection);
    FUNCTION(httpClearFields);
    FUNCTION(httpClose);
    FUNCTION(httpFlushWrite);
    FUNCTION(httpGetExpect);
    FUNCTION(httpGetState);
    FUNCTION(httpRead2);
    FUNCTION(httpReadRequest);
    FUNCTION(httpSetField);
    FUNCTION(httpSetLength);
    FUNCTION(httpUpdate);
    FUNCTION(httpWriteResponse);
    FUNCTION(ippAddInteger);
    FUNCTION(ippAddString);
    FUNCTION(ippAddStrings);
    FUNCTION(ippAttributeString);
    FUNCTION(ippDelete);
    FUNCTION(ippFirstAttribute);
    FUNCTION(ippGetName);
    FUNCTION(ippGetOperation);
    FUNCTION(ippLength);
    FUNCTION(ippNew);
    FUNCTION(ippNewResponse);
    FUNCTION(ippNextAttribute);
    FUNCTION(ippRead);
    FUNCTION(ippSetState);
    FUNCTION(ippSetStatusCode);
    FUNCTION(ippWrite);
#undef FUNCTION
};

// Has one printer. It notes all that it is asked, as "copies=2", and the pages.
class PrintServer
{
public:
    // With a refusal the server turns down each new job and gives that text as the reason. The
    // thread starts in the body, when all members exist, so it can use those declared after it.
    explicit PrintServer(std::string refusal = {})
        : mListener(socket(AF_INET, SOCK_STREAM, 0))
        , mRefusal(std::move(refusal))
    {
        // Port 0 lets the system choose a free one, so that tests can run beside each other.
        // getsockname then tells which it was, and mName is made from that.
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof address;
        bind(mListener, reinterpret_cast<sockaddr*>(&address), size);
        listen(mListener, 5);
        getsockname(mListener, reinterpret_cast<sockaddr*>(&address), &size);
        mName = "127.0.0.1:" + std::to_string(ntohs(address.sin_port));
        // Each connection gets a thread of its own, so a client that keeps one open does not hold
        // up another. The loop ends when accepting fails, which the destructor brings about.
        mListening = std::thread([this] {
            while (http_t* const connection = mProtocol.httpAcceptConnection(mListener, 1))
                mThreads.emplace_back([this, connection] {
                    // One connection can carry several requests, one after the other. Answer
                    // returns false when there is no further one that it can handle.
                    while (Answer(connection)) {
                    }
                    mProtocol.httpClose(connection);
                });
        });
    }
    // The clients have gone by then.
    ~PrintServer()
    {
        // Wakes the thread that waits for a connection. The descriptor itself stays open until all
        // threads are done, so that its number cannot be given to something else meanwhile.
        shutdown(mListener, SHUT_RDWR);
        mListening.join(); // then no further ones begin
        // A connection's thread ends when its client hangs up. A client that still held its
        // connection would keep the destructor waiting here.
        for (std::thread& thread : mThreads)
            thread.join();
        close(mListener);
    }

    const std::string& GetName() const { return mName; }
    // Returns a copy, because threads of connections may add to the list as soon as the lock is
    // free.
    std::vector<std::string> GetAsked()
    {
        const std::lock_guard guard(mLock);
        return mAsked;
    }

private:
    // Handles one request in the order in which it arrives: the HTTP header, the IPP attributes,
    // then the pages, if there are some. The answer goes out after all of that has been read.
    bool Answer(http_t* connection)
    {
        char resource[1024];
        if (mProtocol.httpReadRequest(connection, resource, sizeof resource) != HTTP_STATE_POST)
            return false;
        // Reads the header fields line by line. HTTP_STATUS_CONTINUE means that there are more.
        while (mProtocol.httpUpdate(connection) == HTTP_STATUS_CONTINUE) {
        }
        // A client that has sent "Expect: 100-continue" may hold back the body until it gets this
        // answer.
        if (mProtocol.httpGetExpect(connection) == HTTP_STATUS_CONTINUE)
            mProtocol.httpWriteResponse(connection, HTTP_STATUS_CONTINUE);
        ipp_t* const request = mProtocol.ippNew();
        // IPP_STATE_DATA says that the attributes are complete. What is left of the body then
        // belongs to the document.
        for (ipp_state_t state = IPP_STATE_IDLE; state != IPP_STATE_DATA;)
            if ((state = mProtocol.ippRead(connection, request)) == IPP_STATE_ERROR)
                return false;
        Note(request);
        char pages[1024];
        // The state is asked before each read, so that nothing more is read once the body has
        // ended. Each piece becomes an entry of its own, so a longer document would be spread over
        // several entries.
        for (ssize_t size; mProtocol.httpGetState(connection) == HTTP_STATE_POST_RECV &&
                           (size = mProtocol.httpRead2(connection, pages, sizeof pages)) > 0;)
            Note(std::string(pages, static_cast<size_t>(size)));

        ipp_t* const response = mProtocol.ippNewResponse(request);
        // Only the creation of a job is refused. Questions about the printer are still answered,
        // so the client gets as far as sending its job. The HTTP status is OK even then, since the
        // refusal is in the IPP answer.
        if (mProtocol.ippGetOperation(request) == IPP_OP_CREATE_JOB && !mRefusal.empty()) {
            mProtocol.ippSetStatusCode(response, IPP_STATUS_ERROR_NOT_ACCEPTING_JOBS);
            mProtocol.ippAddString(response, IPP_TAG_OPERATION, IPP_TAG_TEXT, "status-message", nullptr,
                                   mRefusal.c_str());
        } else {
            // Every other operation gets the same description, and a client picks from it what it
            // has asked for.
            Describe(response);
        }
        // The connection still has the fields of the request, which would otherwise go out with
        // the answer.
        mProtocol.httpClearFields(connection);
        mProtocol.httpSetField(connection, HTTP_FIELD_CONTENT_TYPE, "application/ipp");
        // The length goes out with the header, so it has to be set before httpWriteResponse.
        mProtocol.httpSetLength(connection, mProtocol.ippLength(response));
        mProtocol.httpWriteResponse(connection, HTTP_STATUS_OK);
        // ippWrite goes on from the state of the message, so it has to start from the beginning.
        mProtocol.ippSetState(response, IPP_STATE_IDLE);
        while (mProtocol.ippWrite(connection, response) != IPP_STATE_DATA) {
        }
        mProtocol.httpFlushWrite(connection);
        mProtocol.ippDelete(request);
        mProtocol.ippDelete(response);
        return true;
    }

    void Note(std::string asked)
    {
        const std::lock_guard guard(mLock);
        mAsked.push_back(std::move(asked));
    }
    // Writes each attribute as name=value, such as "copies=4". The lock is taken for each entry in
    // the other Note and must not be held here, because the mutex cannot be locked twice by one
    // thread.
    void Note(ipp_t* request)
    {
        for (ipp_attribute_t* each = mProtocol.ippFirstAttribute(request); each;
             each = mProtocol.ippNextAttribute(request)) {
            char text[1024] = "";
            mProtocol.ippAttributeString(each, text, sizeof text);
            // The separators between groups of attributes have no name.
            const char* const name = mProtocol.ippGetName(each);
            Note(std::string(name ? name : "") + "=" + text);
        }
    }

    void Describe(ipp_t* response)
    {
        const auto add = [&](const char* name, ipp_tag_t kind, std::vector<const char*> values) {
            mProtocol.ippAddStrings(response, IPP_TAG_PRINTER, kind, name, static_cast<int>(values.size()), nullptr,
                                    values.data());
        };
        // The number of the job, which a client needs after creating one to send its pages. Other
        // answers carry it too.
        mProtocol.ippAddInteger(response, IPP_TAG_JOB, IPP_TAG_INTEGER, "job-id", 7);
        add("printer-name", IPP_TAG_NAME, {"Office"});
        // The joined string lives until the end of this statement, which is long enough for the
        // call of add.
        add("printer-uri-supported", IPP_TAG_URI, {("ipp://" + mName + "/printers/Office").c_str()});
        add("media-default", IPP_TAG_KEYWORD, {"iso_a5_148x210mm"});
        add("media-supported", IPP_TAG_KEYWORD, {"iso_a4_210x297mm", "iso_a5_148x210mm"});
        add("media-source-supported", IPP_TAG_KEYWORD, {"auto", "top", "tray-2"});
    }

    // Declared first, so it is there before the threads start and is destroyed after the other
    // members.
    const Protocol mProtocol;
    const int mListener;
    const std::string mRefusal;
    std::string mName;
    std::thread mListening;
    std::vector<std::thread> mThreads;
    std::mutex mLock;
    std::vector<std::string> mAsked;
};

// Gives each test a home folder of its own, so that the user's real printer settings have no
// influence, and puts the environment back afterwards.
class PrintServers : public testing::Test
{
protected:
    PrintServers()
    {
        std::filesystem::create_directories(mFolder + "/.cups");
        std::ofstream(mFolder + "/letter.pdf") << "the pages";
        setenv("HOME", mFolder.c_str(), 1);
    }
    ~PrintServers() override
    {
        unsetenv("CUPS_SERVER");
        setenv("HOME", mHome.c_str(), 1);
        std::filesystem::remove_all(mFolder);
    }
    // The library reads the variables once in each thread.
    static void Visit(const std::string& server, const std::function<void()>& visit)
    {
        setenv("CUPS_SERVER", server.c_str(), 1);
        // The thread is joined at once, so what `visit` refers to is still there, and its results
        // can be read after Visit.
        std::thread(visit).join();
    }
    // Sends pages 2 to 3 in four copies to the second tray. Returns 0 on success, otherwise the
    // error, and leaves the printer's own words in mReason.
    DWORD Print()
    {
        const PrintRequest letter{u"Office", u"Letter", mFolder + "/letter.pdf", 2,       3, 0,
                                  4,         true,      {21000, 29700},          "tray-2"};
        return SendToPrinter(letter, mReason) ? 0 : GetLastError();
    }

    // Read before the body of the constructor replaces HOME.
    const std::string mHome = getenv("HOME") ? getenv("HOME") : "";
    const std::string mFolder = testing::TempDir() + "print-server-" + std::to_string(getpid());
    std::u16string mReason;
};

TEST_F(PrintServers, GetThePagesWithTheirCopiesPaperAndTray)
{
    PrintServer server;
    Visit(server.GetName(), [&] {
        const std::vector<Printer> printers = Printers();
        ASSERT_EQ(printers.size(), 1u);
        EXPECT_EQ(printers[0].name, u"Office");
        // The default paper is A5. Its 148 mm are 14800 in hundredths of a millimetre.
        EXPECT_EQ(printers[0].paper.cx, 14800);
        ASSERT_EQ(printers[0].trays.size(), 2u) << "the automatic choice is none";
        EXPECT_EQ(printers[0].trays[0].number, 1);
        EXPECT_EQ(printers[0].trays[1].name, u"Tray 2");
        EXPECT_EQ(Print(), 0u) << Utf8FromWide(mReason);
    });
    for (const char* const asked :
         {"job-name=Letter", "copies=4", "page-ranges=2-3",
          "multiple-document-handling=separate-documents-collated-copies",
          "media-col={media-size={x-dimension=21000 y-dimension=29700} media-source=tray-2}", "the pages"})
        EXPECT_THAT(server.GetAsked(), ::testing::Contains(asked));
}

// "Office/draft" is the same printer with other options.
TEST_F(PrintServers, PrintAsTheirUserHasChosen)
{
    // Each case is a line of the user's lpoptions file, the printer that is then the usual one,
    // the width of its paper, and an attribute that the job must carry. In the last two the choice
    // is the same: without a paper of its own the job passes on "media=A3,Tray2" whole, while
    // pages that name A4 keep just the tray, as "InputSlot=Tray2".
    const struct
    {
        const char* chosen;
        const char16_t* usual;
        int width;
        const char* asked;
        SIZE paper{}; // of the pages, if they name one
    } cases[] = {
        {"Dest Office/draft number-up=4\n", u"Office", 14800, "copies=1"},
        {"Default Office/draft sides=two-sided-long-edge\n", u"Office/draft", 14800, "sides=two-sided-long-edge"},
        {"Default Office PageSize=A4 number-up=2\n", u"Office", 21000, "number-up=2"},
        {"Default Office media=A3,Tray2\n", u"Office", 29700, "media=A3,Tray2"},
        {"Default Office media=A3,Tray2\n", u"Office", 29700, "InputSlot=Tray2", {21000, 29700}},
    };
    for (const auto& c : cases) {
        // The stream is a temporary, so the file is written and closed before the library reads
        // it.
        std::ofstream(mFolder + "/.cups/lpoptions") << c.chosen;
        // A new server for each case, so that GetAsked holds nothing from the one before.
        PrintServer server;
        Visit(server.GetName(), [&] {
            const std::vector<Printer> printers = Printers();
            // An empty name asks for the usual printer.
            const Printer* const usual = FindPrinter(printers, {});
            ASSERT_TRUE(usual) << c.chosen;
            EXPECT_EQ(usual->name, c.usual);
            EXPECT_EQ(usual->paper.cx, c.width) << c.chosen;
            PrintRequest letter{usual->name, u"Letter", mFolder + "/letter.pdf"};
            letter.paper = c.paper;
            EXPECT_TRUE(SendToPrinter(letter, mReason));
        });
        EXPECT_THAT(server.GetAsked(), ::testing::Contains(c.asked));
    }
}

TEST_F(PrintServers, SayWhyTheyRefuse)
{
    PrintServer server("Only until noon");
    Visit(server.GetName(), [&] { EXPECT_EQ(Print(), ERROR_GEN_FAILURE); });
    EXPECT_EQ(mReason, u"Only until noon");
    Visit("127.0.0.1:1", [&] { EXPECT_EQ(Print(), ERROR_INTERNET_CANNOT_CONNECT); });
    // mReason still held the refusal from above, so this also shows that a later failure clears
    // it.
    EXPECT_EQ(mReason, u"") << "nobody listens there";
}

} // namespace
} // namespace platform
