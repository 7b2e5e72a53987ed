// A program that is not built with the client loads its control, and shows a desk in its own window.

#include "sample/applications/order_desk/order_desk.h"
#include "sample/server.h"

#include "platform/com/classes.h"
#include "platform/com/libraries.h"
#include "platform/com/storage.h"
#include "platform/framework/control_host.h"
#include "platform/framework/frame.h"
#include "platform/framework/property_page.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

using namespace platform;

namespace {

// Registers the control's library, shows the control twice in a plain frame window against a
// sample server in this process, and then uses it through its COM interfaces without a window. In
// the first pass the host ends the control, in the second the server does, and the host's window
// has to survive both. Registration must come first and its removal last, because the steps
// between them find the classes by name.
constexpr WCHAR kControl[] = u"QUARNDESKFRONT.QuarnDeskFrontCt04.1";
constexpr WCHAR kPage[] = u"QUARNDESKFRONT.QuarnDeskFrontPropPage.1";

std::u16string FindControlLibrary()
{
    // The link leads to the running program, so the library is found beside it whatever the
    // current directory is.
    return UnmapPath((std::filesystem::read_symlink("/proc/self/exe").parent_path() / "deskfront-control.so").string());
}

// A storage with one stream, like those in which documents keep their objects.
class Document final : public ComObject<IStorage>
{
public:
    // The name is ignored: there is one stream, and creating it again drops the former contents.
    HRESULT CreateStream(const WCHAR*, IStream** stream) override
    {
        // The caller gets a reference of its own, and the document keeps another, so the bytes are
        // still there when the caller has released the stream.
        mContents.Attach(new ByteStream);
        *stream = ComPtr<IStream>(mContents.Get()).Detach();
        return S_OK;
    }
    // Hands out a new stream made from the stored bytes, not the stored stream itself. It needs an
    // earlier CreateStream, because mContents is null until then.
    HRESULT OpenStream(const WCHAR*, IStream** stream) override
    {
        *stream = new ByteStream(mContents->Bytes());
        return S_OK;
    }

private:
    ComPtr<ByteStream> mContents;
};

template <class Interface> ComPtr<Interface> Make(const WCHAR* name)
{
    GUID id;
    ComPtr<Interface> object;
    // The id is only filled in if the name is registered. Otherwise, or if the object can't be
    // created, the returned pointer stays empty.
    if (SUCCEEDED(CLSIDFromProgID(name, &id)))
        CoCreateInstance(id, nullptr, CLSCTX_ALL, Interface::IID, object.ReceiveVoid());
    return object;
}

TEST(ControlLibrary, ShowsADeskInAForeignWindow)
{
    const TestStage stage;
    const std::u16string library = FindControlLibrary();
    ASSERT_EQ(RegisterLibrary(library.c_str()), S_OK);
    CFrameWnd window;
    window.CreateEx(0, nullptr, u"Accounts", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 700, 500, 0, 0);
    for (const bool isEndedByServer : {false, true}) {
        sample::OrderDesk desk;
        // The handler refers to the desk, which is declared before the server and so is destroyed
        // after it.
        sample::Server server(desk.Start(), [&desk](const sample::S_Event& event, sample::Commands& commands) {
            desk.Answer(event, commands);
        });
        const std::string start = server.GetStartText();
        ControlHost host;
        host.SetProperty(u"CMDLN", {start.begin(), start.end()});
        ASSERT_EQ(host.Show(kControl, window.m_hWnd, {40, 40, 660, 460}), S_OK);
        Screen().Run();
        EXPECT_TRUE(server.IsConnected());
        EXPECT_TRUE(IsChild(window.m_hWnd, host.Window()));
        Screen().Click("Add");
        EXPECT_TRUE(Screen().Find(u"Total  2.80"));
        if (isEndedByServer) {
            server.Send(sample::Commands().CloseClient());
            Screen().Click("Add");
            EXPECT_FALSE(Screen().Find(u"Add"));
        }
        // The program must continue, with its own window title.
        MSG message;
        // The filter lets no other posted messages through. A WM_QUIT from the control would end
        // the message loop of a program that only wanted to close one desk.
        EXPECT_FALSE(PeekMessage(&message, 0, WM_QUIT, WM_QUIT, PM_REMOVE));
        EXPECT_EQ(WindowText(window.m_hWnd), u"Accounts");
        host.Close();
        server.WaitForEnd(std::chrono::seconds(5));
        EXPECT_FALSE(server.IsConnected());
        EXPECT_FALSE(Screen().Find(u"Total  2.80"));
    }

    // The host can store the control's state in different ways, and load it again.
    ComPtr<IStorage> document;
    document.Attach(new Document);
    const auto first = Make<IPersistStorage>(kControl);
    ASSERT_TRUE(first);
    // Both interfaces belong to the same control, so the state saved through one can be compared
    // with what the other accepts.
    const auto memory = first.As<IPersistMemory>();
    ULONG size = 0;
    EXPECT_EQ(memory->GetSizeMax(&size), S_OK);
    // GetSizeMax gives an upper bound, which the caller must provide as a buffer before Save.
    std::vector<std::byte> bytes(size);
    EXPECT_EQ(memory->Save(bytes.data(), TRUE, size), S_OK);
    EXPECT_EQ(first->Save(document.Get(), FALSE), S_OK);
    EXPECT_EQ(first->Load(document.Get()), S_OK);
    EXPECT_EQ(memory->Load(bytes.data(), size), S_OK);
    // Three bytes stand for a state that was cut off: Load has to return an error for it.
    EXPECT_NE(memory->Load(bytes.data(), 3), S_OK);

    std::vector<GUID> pages;
    GUID page;
    ASSERT_EQ(first.As<ISpecifyPropertyPages>()->GetPages(&pages), S_OK);
    EXPECT_EQ(CLSIDFromProgID(kPage, &page), S_OK);
    EXPECT_EQ(pages, std::vector{page});
    PROPPAGEINFO information;
    EXPECT_EQ(Make<IPropertyPage>(kPage)->GetPageInfo(&information), S_OK);
    EXPECT_EQ(information.title, u"General");

    // The host can ask which interfaces the control has.
    DWORD status = 0;
    EXPECT_EQ(first.As<IOleObject>()->GetMiscStatus(DVASPECT_CONTENT, &status), S_OK);
    // The whole set of bits is compared, so a flag added or dropped by accident fails here.
    EXPECT_EQ(status, 0x20191u);
    ComPtr<ITypeInfo> members;
    ASSERT_EQ(first.As<IDispatch>()->GetTypeInfo(0, 0, members.Receive()), S_OK);
    ComPtr<ITypeLib> types;
    ASSERT_EQ(LoadTypeLibEx(library.c_str(), types.Receive()), S_OK);
    // The second parameter is generic because a type info takes a member id where a type library
    // takes an index. The names are copied into a string before they are freed.
    const auto textsOf = [](auto& described, auto which) {
        BSTR name = nullptr;
        BSTR help = nullptr;
        EXPECT_EQ(described->GetDocumentation(which, &name, &help, nullptr, nullptr), S_OK);
        const std::u16string texts = std::u16string(BstrView(name)) + u": " + std::u16string(BstrView(help));
        SysFreeString(name);
        SysFreeString(help);
        return texts;
    };
    EXPECT_EQ(textsOf(members, 0x10001), u"Call: Pass simple expression to Quarn.Mendro.");
    // Index -1 asks for the library itself, and 2 for its third type, as the count begins at 0.
    EXPECT_EQ(textsOf(types, -1), u"QuarnDeskFrontLib: QuarnDeskFront-ActiveX-Control");
    EXPECT_EQ(textsOf(types, 2), u"QuarnDeskFront: QuarnDeskFront Control");
    const auto tellVersion = reinterpret_cast<int (*)()>(FindLibraryEntry(library.c_str(), "GetMiravVersionForOCX"));
    ASSERT_TRUE(tellVersion);
    const auto former = std::filesystem::current_path();
    // The version file is expected in the current directory, so the call is made in a folder of
    // its own. The process id in its name keeps simultaneous runs apart, and the former directory
    // is restored before the folder is removed.
    const auto folder = std::filesystem::temp_directory_path() / ("version-" + std::to_string(GetCurrentProcessId()));
    std::filesystem::create_directory(folder);
    std::filesystem::current_path(folder);
    EXPECT_EQ(tellVersion(), 1);
    std::string version;
    std::getline(std::ifstream("QuarnDeskFrontControl.ver"), version);
    EXPECT_EQ(version, "16,3,0,19");
    std::filesystem::current_path(former);
    std::filesystem::remove_all(folder);

    const auto unregister = reinterpret_cast<HRESULT (*)()>(FindLibraryEntry(library.c_str(), "DllUnregisterServer"));
    EXPECT_EQ(unregister(), S_OK);
    // A second removal has to report this error, which shows that the first one took the entries
    // away.
    EXPECT_EQ(unregister(), static_cast<HRESULT>(0x80040200)) << "nothing is left";
}

} // namespace
