// Documents of the server that open in other programs of the desktop. The test plays these programs.
#include "sample/elements/component.h"
#include "tests/embedding/connection.h"
#include "tests/platform/display_of_test.h"

#include "embedding/com_element.h"
#include "embedding/documents/compound_file.h"

#include "comm/commands.h"

#include "platform/system/clock.h"
#include "platform/system/machine.h"
#include "platform/system/process.h"
#include "platform/system/text.h"

#include <gsf/gsf-outfile-msole.h>
#include <gsf/gsf-output-memory.h>
#include <gsf/gsf-utils.h>
#include <gtest/gtest.h>

#include <csignal>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace client {
namespace {

// The number of the document under test. Each command starts with it, and Look expects it in each
// event.
constexpr int32_t kDocument = 5;

// The client believes that it starts a program, but the starter of the fixture only notes the
// file. The tests then change that file and its lock by hand, move the clock, and use Look to see
// which events the client sends.
class Documents : public ::testing::Test
{
protected:
    Documents()
    {
        // The first argument of the start is the document's file. The start counts as successful
        // only if xdg-open was asked for, so another program would make Open fail.
        SetProgramStarter([this](const ProgramStart& start) {
            mFile = Utf8FromWide(start.arguments.at(0));
            return start.program == u"xdg-open";
        });
    }
    // The starter holds a pointer to this fixture and must not outlive it.
    ~Documents() override { SetProgramStarter({}); }

    // Writes the document's number and then the fields of the command, lets the client handle the
    // record at once, and returns the oldest answer. For a command without an answer that is an
    // empty buffer.
    C_Buffer Command(uint16_t code, const std::function<void(C_Buffer&)>& fields = {})
    {
        C_Buffer record;
        record.WriteInt32(kDocument);
        if (fields)
            fields(record);
        C_Buffer reader = record;
        HandleActiveXCommand(mConnection, code, reader, 1, nullptr);
        return mConnection.TakeAnswer();
    }
    // Returns the result and the error.
    std::pair<int32_t, int32_t> Open(const char16_t* classId, const C_StringA& bytes)
    {
        C_Buffer answer = Command(COM_OOB_CreateAX_OLE, [&](C_Buffer& fields) {
            GUID id;
            GuidFromText(classId, id);
            // Three ids go first: the class, then two empty ones. The order of the writes is the
            // format of the record, so none of them can be left out.
            for (const GUID& guid : {id, GUID(), GUID()})
                fields.WriteBytes(&guid, sizeof guid);
            fields.WriteBlobA(bytes);
            fields.WriteStringA("");
            sample::Component::WriteEvents(fields, {});
            fields.WriteStringU({});
        });
        // The answer holds the result, the error and a reason, in this order. The defaults differ
        // from 0, so a missing answer does not pass for success.
        const int32_t result = answer.ReadInt32Or(1), error = answer.ReadInt32Or(-1);
        mReason = answer.ReadInt32Or(-1);
        return {result, error};
    }

    std::string Read() const
    {
        std::ifstream file(mFile);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void Write(const std::string& text) const { std::ofstream(mFile) << text; }
    // Office programs put such a file beside a document while they have it open. For "a.doc" it is
    // ".~lock.a.doc#" in the same folder.
    std::filesystem::path Lock() const
    {
        const std::filesystem::path file(mFile);
        return file.parent_path() / (".~lock." + file.filename().string() + '#');
    }

    // Returns the codes of the records that are sent now.
    std::vector<int> Look()
    {
        // This is where the client looks at the file, its lock and the clock. Events appear only
        // through such a call, so a test decides when each look takes place.
        mConnection.SendQueuedNotifications();
        std::vector<int> codes;
        C_Buffer events = mConnection.TakeEvents();
        int32_t unused;
        while (events.ReadInt32(unused)) {
            EXPECT_EQ(events.ReadInt32Or(0), kDocument);
            codes.push_back(events.ReadInt16Or(0));
            // The close event has no flag after its code. Reading one would take a byte from the
            // next record and shift all that follows.
            const bool flag = codes.back() != COM_AX_OLE_CloseN && events.ReadBoolOr(false);
            if (codes.back() == COM_AX_OLE_SaveObjectR)
                mbSavedForGood = flag;
        }
        return codes;
    }
    // The answer is a success flag, a 64-bit number that the tests do not use, and then the flag
    // that is wanted.
    bool IsDirty()
    {
        C_Buffer answer = Command(COM_AX_OOB_IsDirty);
        EXPECT_TRUE(answer.ReadBoolOr(false));
        EXPECT_EQ(answer.ReadInt64(mUnused), true);
        return answer.ReadBoolOr(false);
    }
    // Fetches the present bytes of the document as the server does after a save event. The
    // document is no longer dirty afterwards.
    std::string Save()
    {
        C_Buffer answer = Command(COM_AX_OOB_SaveData);
        EXPECT_TRUE(answer.ReadBoolOr(false));
        answer.ReadInt64(mUnused);
        C_StringA bytes;
        answer.ReadBlobA(bytes);
        // The length is passed along because a document may contain zero bytes.
        return std::string(bytes.GetText(), static_cast<size_t>(bytes.GetByteLength()));
    }

    // Tests move this clock with Advance instead of waiting.
    TestClock mClock;
    Connection mConnection;
    std::string mFile;
    int32_t mReason = 0; // why the last document did not open
    int64_t mUnused = 0;
    bool mbSavedForGood = false; // as the last "saved" event says
};

constexpr char16_t kTextDocument[] = u"{00020906-0000-0000-C000-000000000046}";

// One whole session: the document is opened, locked, changed, saved, replaced, closed and
// destroyed. Each step relies on the state that the one before has left.
TEST_F(Documents, OpenInTheirProgramAndComeBack)
{
    using Codes = std::vector<int>;
    EXPECT_EQ(Open(kTextDocument, "First"), std::pair(0, 0));
    EXPECT_TRUE(mFile.ends_with(".doc")) << mFile;
    EXPECT_EQ(Read(), "First");
    struct stat folder;
    stat(std::filesystem::path(mFile).parent_path().c_str(), &folder);
    // The folder may be entered by the user alone, as the document in it can be private.
    EXPECT_EQ(folder.st_mode & 0777, 0700u);
    EXPECT_EQ(Look(), Codes{COM_AX_OLE_ShowWindowN});

    std::ofstream(Lock()) << "Anna";
    // The lock shows that a program has the document open. That alone is no reason for an event.
    EXPECT_EQ(Look(), Codes());
    EXPECT_FALSE(IsDirty());
    Write("Second version");
    EXPECT_TRUE(IsDirty());
    // These looks let the client see the new text first. The save event is expected after the file
    // has rested for 1000 ms of the test's clock.
    Look();
    Look();
    mClock.Advance(1000);
    EXPECT_EQ(Look(), Codes{COM_AX_OLE_SaveObjectR});
    // The lock is still there, so more changes can follow and this save is not the last one.
    EXPECT_FALSE(mbSavedForGood);
    EXPECT_EQ(Save(), "Second version");
    EXPECT_FALSE(IsDirty());

    std::filesystem::remove(mFile); // some programs write another file, which then takes its place
    Look();
    Look();
    mClock.Advance(1000);
    EXPECT_EQ(Look(), Codes()) << "there is nothing to save yet";
    Write("The last version");
    // Without the lock the program is done with the document. The new text is therefore reported
    // at once, although the clock stands still, and it comes before the close event so that the
    // server can still fetch it.
    std::filesystem::remove(Lock());
    EXPECT_EQ(Look(), (Codes{COM_AX_OLE_SaveObjectR, COM_AX_OLE_ShowWindowN, COM_AX_OLE_CloseN}));
    EXPECT_TRUE(mbSavedForGood);
    EXPECT_EQ(Save(), "The last version");
    // The end is reported once and not again with each look.
    EXPECT_EQ(Look(), Codes());
    // Only this command removes the folder with the file and frees the number. Until then the
    // server could still save.
    Command(COM_AX_OOB_FinalDestroyObject);
    EXPECT_FALSE(std::filesystem::exists(std::filesystem::path(mFile).parent_path()));
    EXPECT_FALSE(mConnection.FindObject(kDocument));
}

// A process that has the document open until it is killed.
class Editor
{
public:
    // The file is opened before the fork, so the child has it from its first moment and keeps it
    // through exec. The parent closes its own descriptor; otherwise the test itself would hold the
    // document open.
    explicit Editor(const std::string& file)
    {
        const int document = open(file.c_str(), O_RDONLY);
        mProcess = fork();
        if (mProcess == 0) {
            execlp("sleep", "sleep", "600", nullptr);
            // Reached only if exec fails. Without it the child would go on as a second copy of the
            // test program.
            _exit(1);
        }
        close(document);
    }
    ~Editor()
    {
        kill(mProcess, SIGKILL);
        // After the wait the process is gone and its files are closed, so the next look cannot
        // find it any more.
        waitpid(mProcess, nullptr, 0);
    }

private:
    pid_t mProcess;
};

// Runs once with a lock file and once without. In both cases the client has to notice from the
// process itself that the document is in use and that this has ended.
TEST_F(Documents, AreFreeAgainWhenTheirProgramEnds)
{
    using Codes = std::vector<int>;
    for (const bool locks : {true, false}) {
        Open(kTextDocument, "a text");
        if (locks)
            std::ofstream(Lock()) << "Anna"; // a killed program leaves it there
        {
            const Editor editor(mFile);
            EXPECT_EQ(Look(), Codes{COM_AX_OLE_ShowWindowN});
            // 25 steps of 300 ms make 7.5 seconds in which the document stays open. Time alone
            // must not end it.
            for (int i = 0; i < 25; ++i) {
                mClock.Advance(300);
                EXPECT_EQ(Look(), Codes());
            }
        }
        // The editor has been killed here. In the first round its lock is still there and must not
        // count as a sign of life. The text did not change, so no save event comes.
        mClock.Advance(3'000);
        EXPECT_EQ(Look(), (Codes{COM_AX_OLE_ShowWindowN, COM_AX_OLE_CloseN})) << locks;
        Command(COM_AX_OOB_FinalDestroyObject);
        EXPECT_FALSE(std::filesystem::exists(mFile));
    }
}

// Needs real windows: it runs its own display with a window manager and checks that the client
// closes the window whose title has the name of the file.
TEST_F(Documents, AreClosedInTheirProgramWhenTheServerWantsItSo)
{
    platform::DisplayOfTest display;
    display.StartManager();
    // The list of windows can be read only when the manager is up. This tries 100 times with 0.1
    // seconds between, so about 10 seconds, and skips the test if that never works.
    if (display.Run("for i in $(seq 100); do wmctrl -l >/dev/null 2>&1 && echo ready && break; sleep 0.1; done") !=
        "ready\n")
        GTEST_SKIP() << "openbox or wmctrl is missing";
    const char* const former = getenv("DISPLAY");
    // The text is copied because setenv can invalidate what getenv returned. Later the old pointer
    // only tells whether there was a value.
    const std::string desktop = former ? former : "";
    setenv("DISPLAY", display.Name().c_str(), 1);
    Open(kTextDocument, "a text");
    const std::string title = std::filesystem::path(mFile).filename();
    // A message box plays the program and gets the file's name as its title. The command returns
    // only when the manager lists the window; before that the client would find nothing to close.
    display.Run(
        "xmessage Text >/dev/null 2>&1 & xdotool search --sync --onlyvisible --class xmessage set_window --name '" +
        title + "'; until wmctrl -l | grep -q Document; do sleep 0.1; done");
    Command(COM_AX_OOB_DestroyObject);
    // Prints nothing as soon as the window is gone, and "open" if it is still there after 50
    // tries, about 5 seconds.
    EXPECT_EQ(display.Run("for i in $(seq 50); do wmctrl -l | grep -q Document || exit; sleep 0.1; done; echo open"),
              "");
    former ? setenv("DISPLAY", desktop.c_str(), 1) : unsetenv("DISPLAY");
}

TEST_F(Documents, CanStillBeSavedWhenTheClientHasEnded)
{
    Open(kTextDocument, "a text");
    {
        const Editor editor(mFile);
        // The program still has the file open, so even the final command has to leave the file to
        // it.
        Command(COM_AX_OOB_FinalDestroyObject);
    }
    const Connection next;
    EXPECT_TRUE(std::filesystem::exists(mFile)) << "the next client leaves to the user what he has saved";
    // Nobody else removes the folder in this case.
    std::filesystem::remove_all(std::filesystem::path(mFile).parent_path());
}

// A class that cannot be opened and bytes that are no complete container have different error
// numbers, so that the server can tell them apart.
TEST_F(Documents, ReportWhyTheyDoNotOpen)
{
    EXPECT_EQ(Open(u"{7B2E6F21-4D80-4C63-AF32-1D6B8C225399}", {}), std::pair(int32_t{E_FAIL}, 12010));
    EXPECT_EQ(Open(kTextDocument, C_StringA("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1 and nothing more")),
              std::pair(int32_t{E_FAIL}, 12003));
    // A failed document leaves no object behind. A command for its number then answers with false
    // and E_POINTER.
    EXPECT_FALSE(mConnection.FindObject(kDocument));
    C_Buffer answer = Command(COM_AX_OOB_SaveData);
    EXPECT_FALSE(answer.ReadBoolOr(true));
    EXPECT_EQ(answer.ReadInt32Or(0), E_POINTER);
}

TEST_F(Documents, FailWithoutAProgramForThem)
{
    // This replaces xdg-open by a program that finds nothing to open the file with.
    const std::string folder = testing::TempDir() + "no-program-" + std::to_string(getpid());
    const std::string former = getenv("PATH");
    std::filesystem::create_directory(folder);
    std::ofstream(folder + "/xdg-open") << "#!/bin/sh\nexit 3\n";
    std::filesystem::permissions(folder + "/xdg-open", std::filesystem::perms::owner_all);
    // The folder goes in front of the old path, so its xdg-open is found before that of the
    // system.
    setenv("PATH", (folder + ':' + former).c_str(), 1);
    // Without the fixture's starter the program is really started and its exit code counts.
    SetProgramStarter({});
    EXPECT_EQ(Open(kTextDocument, "a text"), std::pair(int32_t{E_FAIL}, 12018));
    EXPECT_EQ(mReason, ERROR_FILE_NOT_FOUND);
    EXPECT_FALSE(mConnection.FindObject(kDocument));
    setenv("PATH", former.c_str(), 1);
    std::filesystem::remove_all(folder);
}

// Newer office documents can be wrapped in a compound file, in a stream named "Package". The
// client has to write the content of that stream and choose the extension for it, here .xlsx.
TEST_F(Documents, AreUnpackedFromTheirContainer)
{
    gsf_init();
    GsfOutput* memory = gsf_output_memory_new();
    GsfOutfile* file = gsf_outfile_msole_new(memory);
    GsfOutput* package = gsf_outfile_new_child(file, "Package", FALSE);
    const std::string text = "PK\x03\x04 a new spreadsheet";
    gsf_output_write(package, text.size(), reinterpret_cast<const guint8*>(text.data()));
    // The stream is closed before its container, and the container before its bytes are read. Only
    // closing it completes the compound file in memory.
    gsf_output_close(package);
    gsf_output_close(GSF_OUTPUT(file));
    const guint8* bytes = gsf_output_memory_get_bytes(GSF_OUTPUT_MEMORY(memory));
    // The bytes belong to the memory output, so they are taken over before the objects are
    // released.
    const C_StringA wrapped = C_StringA::FromBytes(bytes, static_cast<int32_t>(gsf_output_size(memory)));
    for (void* object : {static_cast<void*>(package), static_cast<void*>(file), static_cast<void*>(memory)})
        g_object_unref(object);

    EXPECT_EQ(Open(u"{00020820-0000-0000-C000-000000000046}", wrapped), std::pair(0, 0));
    EXPECT_EQ(Read(), text);
    EXPECT_TRUE(mFile.ends_with(".xlsx")) << mFile;
}

} // namespace
} // namespace client
