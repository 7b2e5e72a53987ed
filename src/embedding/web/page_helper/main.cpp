// The helper program that shows web pages. The client starts it with the first page of a form and takes its windows
// into its own. It ends with the client, since logins and downloads last longer than a page. Without a display it only
// draws pictures.
#include "embedding/web/page_helper/addresses.h"
#include "embedding/web/page_helper/page.h"
#include "embedding/web/page_helper/sandbox.h"
#include "embedding/web/page_helper/signals.h"

#include <gdk/gdkx.h>

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <utility>

namespace pages {

namespace {

constexpr char kNoSandbox[] = "The sandbox of web pages does not work on this machine, and without it there are none.";

// Asks the user where to save a download. The question belongs to the page, but the download goes on without it.
void AskWhereTo(WebKitDownload* download, bool mayAsk)
{
    Signal<gboolean(char*)>::Connect(download, "decide-destination", [=](char* name) -> gboolean {
        WebKitWebView* const view = webkit_download_get_web_view(download);
        GtkWidget* const page = view ? gtk_widget_get_toplevel(GTK_WIDGET(view)) : nullptr;
        GtkFileChooserNative* const chooser = gtk_file_chooser_native_new(
            nullptr, GTK_IS_WINDOW(page) ? GTK_WINDOW(page) : nullptr, GTK_FILE_CHOOSER_ACTION_SAVE, nullptr, nullptr);
        gtk_file_chooser_set_current_name(GTK_FILE_CHOOSER(chooser), name);
        gtk_file_chooser_set_do_overwrite_confirmation(GTK_FILE_CHOOSER(chooser), TRUE);
        if (mayAsk && gtk_native_dialog_run(GTK_NATIVE_DIALOG(chooser)) == GTK_RESPONSE_ACCEPT) {
            char* const target = gtk_file_chooser_get_uri(GTK_FILE_CHOOSER(chooser));
            webkit_download_set_allow_overwrite(download, TRUE);
            webkit_download_set_destination(download, target);
            g_free(target);
        } else {
            webkit_download_cancel(download);
        }
        g_object_unref(chooser);
        return TRUE;
    });
}

class Helper
{
public:
    Helper(bool hasUser, bool isSandboxed)
        : mbHasUser(hasUser)
        , mbIsSandboxed(isSandboxed)
        , mbChecked(!isSandboxed)
        , mConnection([this](const Message& message) { Take(message); })
    {
        if (!isSandboxed)
            mConnection.Send(
                {Say::Warn, 0, 0, {}, {"Web pages are shown without their sandbox, which cannot work here."}});
    }

    void Refuse(const char* reason)
    {
        mConnection.Send({Say::Refuse, 0, 0, {}, {reason}});
        quick_exit(1);
    }

private:
    void Take(const Message& message)
    {
        if (message.say == Say::Open)
            Open(message);
        else if (message.say == Say::Close)
            Close(message.page);
        else if (const auto found = mPages.find(message.page); found != mPages.end())
            found->second->Take(message);
    }

    void Open(const Message& message)
    {
        std::unique_ptr<Page>& page = mPages[message.page];
        page = std::make_unique<Page>(message.page, mConnection, FindContext(message.Text()), mbHasUser);
        if (mbChecked)
            page->Begin();
        else if (!mChecking)
            CheckWith(message.page);
        page->Take({Say::Resize, message.page, 0, message.numbers, {}});
        if (!mbHasUser)
            page->Take({Say::PutInto, message.page, 0, {}, {}});
    }

    // All pages share cookies and logins. Only when an address names another user for the same server does its page get
    // a context of its own, since the server would take it for the first user.
    WebKitWebContext* FindContext(std::string address)
    {
        const std::string user = TakeUser(address);
        const auto suits = [&](Context& context) {
            return user.empty() || context.users.try_emplace(ServerOf(address), user).first->second == user;
        };
        auto found = std::ranges::find_if(mContexts, suits);
        if (found == mContexts.end()) {
            found = mContexts.insert(found, {MakeContext(), {}});
            suits(*found);
        }
        return found->context;
    }

    WebKitWebContext* MakeContext()
    {
        // Ephemeral data: nothing of a page is stored on this machine.
        WebKitWebsiteDataManager* const data = webkit_website_data_manager_new_ephemeral();
        auto* const context =
            WEBKIT_WEB_CONTEXT(g_object_new(WEBKIT_TYPE_WEB_CONTEXT, "website-data-manager", data, nullptr));
        g_object_unref(data);
        webkit_web_context_set_sandbox_enabled(context, mbIsSandboxed);
        Signal<void(WebKitDownload*)>::Connect(context, "download-started",
                                               [this](WebKitDownload* download) { AskWhereTo(download, mbHasUser); });
        return context;
    }

    void CheckWith(int32_t number)
    {
        mChecking = number;
        mPages[number]->Check([this] { CheckSandbox(); });
    }

    // An empty page has started a process for pages, so its sandbox can be checked before the first real page is
    // loaded.
    void CheckSandbox()
    {
        if (!ArePagesSandboxed())
            Refuse(kNoSandbox);
        mbChecked = true;
        for (const auto& [number, page] : mPages)
            page->Begin();
    }

    void Close(int32_t number)
    {
        mPages.erase(number);
        if (!mbChecked && mChecking == number) {
            mChecking = 0;
            if (!mPages.empty())
                CheckWith(mPages.begin()->first);
        }
    }

    struct Context
    {
        WebKitWebContext* context;
        std::map<std::string, std::string> users; // "name:password" of the user, by server
    };
    std::vector<Context> mContexts;
    const bool mbHasUser;
    const bool mbIsSandboxed;
    bool mbChecked = false;
    int32_t mChecking = 0; // number of the page whose process is checked; 0: none
    Connection mConnection;
    std::map<int32_t, std::unique_ptr<Page>> mPages;
};

// Until a page is drawn, its area is white like an empty page.
void WhitenWindows()
{
    GtkCssProvider* const look = gtk_css_provider_new();
    gtk_css_provider_load_from_data(look, "window { background: white; }", -1, nullptr);
    gtk_style_context_add_provider_for_screen(gdk_screen_get_default(), GTK_STYLE_PROVIDER(look),
                                              GTK_STYLE_PROVIDER_PRIORITY_APPLICATION);
    g_object_unref(look);
}

} // namespace

} // namespace pages

int main(int count, char** arguments)
{
    using namespace pages;
    PrivateDisplay own;
    SandboxTest trial;
    const bool hasUser = getenv("DISPLAY") && *getenv("DISPLAY");
    const bool ownRuns = hasUser || own.Enter();
    const char* problem = nullptr;
    if (!ownRuns || !gtk_init_check(&count, &arguments))
        problem = "There is no display for web pages: the program Xvfb is missing or fails.";
    else if (hasUser && !own.Enter())
        problem = "Web pages need a display of their own: the program Xvfb is missing or fails.";
    const bool isSandboxed = !problem && trial.Succeeds();
    if (!problem && !isSandboxed && !getenv("PAGES_WITHOUT_SANDBOX"))
        problem = kNoSandbox;
    if (problem) {
        Connection([](const Message&) {}).Send({Say::Refuse, 0, 0, {}, {problem}});
        quick_exit(1);
    }
    // The client's windows can be destroyed at any time, together with the helper's windows in them. GTK ends a program
    // that uses such a window unless it expects errors. A plain X error handler does not suffice, because GTK replaces
    // it now and then.
    gdk_x11_display_error_trap_push(gdk_display_get_default());
    WhitenWindows();
    // The client sends a zoom factor for screens with more dots per inch, so the toolkit must not scale as well.
    g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", 96 * 1024, nullptr);
    const Helper helper(hasUser, isSandboxed);
    gtk_main();
}
