/*
 * Shows one web page in a window of its own and carries messages between it and the client.
 * Messages enter through Take, which keeps them until Begin and then picks a handler; answers
 * leave through Send with the ticket of the question. A new page goes through Expect, and scripts
 * that arrive meanwhile wait until OnLoad or a timeout calls RunWaiting. Navigations, logins and
 * script dialogs are held under tickets from one counter until the client answers or the page
 * drops them. Callbacks that may outlive the page hold a weak pointer to it.
 */
#include "embedding/web/page_helper/page.h"
#include "embedding/web/page_helper/addresses.h"

#include <gdk/gdkx.h>

#include <algorithm>
#include <utility>

namespace pages {

namespace {

// Pages send the client a text with callHTMLClient(text). Only the main page gets the key for it, not the frames in it.
// The fields of a form are noted when it is sent, because a navigation does not tell what it posts; files are left out.
constexpr char kExchange[] = "client", kPosted[] = "posted";
std::string ExchangeScript(const std::string& key)
{
    // The key stands in front of each text, and the receiver in the constructor drops texts
    // without it. A callHTMLClient that the page already has is kept. Null and objects are sent as
    // an empty text. Form fields are encoded as in an address: a = "1" and b = "x y" become
    // "a=1&b=x+y".
    return "(() => { const {client, posted} = webkit.messageHandlers; if (window.callHTMLClient == null) "
           "window.callHTMLClient "
           "= (text) => { client.postMessage('" +
           key +
           "' + (text == null || typeof text == 'object' ? '' : text)); }; "
           "addEventListener('formdata', (event) => { posted.postMessage('" +
           key + "' + new URLSearchParams([...event.formData].filter((one) => typeof one[1] == 'string'))); }); })()";
}

// Other pages store a text in a variable and go to an address that does not exist.
constexpr char kExchangeAddress[] = "xfere:end";
// Reading the variable also deletes it, so the same text is not sent twice when the page goes to
// the address again.
constexpr char kTakeExchanged[] =
    "(() => { const text = window.__private__QuarnDataExchange; delete window.__private__QuarnDataExchange; "
    "return text; })()";

constexpr guint kPatience = 3000; // in ms; how long scripts wait for a page
constexpr guint kPause = 100;     // in ms, so that a silenced page can't keep the processor busy with dialogs

std::string TextOf(JSCValue* value)
{
    // Arrays and functions are objects too, so they also give an empty text instead of their
    // script form.
    if (!value || jsc_value_is_undefined(value) || jsc_value_is_null(value) || jsc_value_is_object(value))
        return {};
    char* const text = jsc_value_to_string(value);
    std::string copy = text ? text : "";
    g_free(text);
    return copy;
}

const char* AddressOf(WebKitNavigationAction* action)
{
    return webkit_uri_request_get_uri(webkit_navigation_action_get_request(action));
}

void LogIn(WebKitAuthenticationRequest* request, const std::string& name, const std::string& password,
           WebKitCredentialPersistence persistence)
{
    WebKitCredential* const credential = webkit_credential_new(name.c_str(), password.c_str(), persistence);
    webkit_authentication_request_authenticate(request, credential);
    webkit_credential_free(credential);
}

std::string MakeKey()
{
    // A random UUID has only hexadecimal digits and hyphens, so ExchangeScript can put it between
    // quotes without escaping.
    char* const text = g_uuid_string_random();
    const std::string key = text;
    g_free(text);
    return key;
}

} // namespace

Page::Page(int32_t number, Connection& connection, WebKitWebContext* context, bool hasUser)
    : mNumber(number)
    , mConnection(connection)
    , mbHasUser(hasUser)
    , mKey(MakeKey())
    , mWindow(GTK_WINDOW(gtk_window_new(GTK_WINDOW_TOPLEVEL)))
{
    WebKitUserContentManager* const contents = webkit_user_content_manager_new();
    // The script runs at the start of the document, before the page's own scripts, so these find
    // callHTMLClient ready.
    WebKitUserScript* const script =
        webkit_user_script_new(ExchangeScript(mKey).c_str(), WEBKIT_USER_CONTENT_INJECT_TOP_FRAME,
                               WEBKIT_USER_SCRIPT_INJECT_AT_DOCUMENT_START, nullptr, nullptr);
    webkit_user_content_manager_add_script(contents, script);
    webkit_user_script_unref(script);
    // Registering a name creates webkit.messageHandlers.<name> in the page, and the same name is
    // the detail of the signal. The key is cut off before the text is passed on: with key K,
    // "Kabc" arrives as "abc".
    const auto receive = [&](const char* name, std::function<void(std::string text)> take) {
        webkit_user_content_manager_register_script_message_handler(contents, name);
        OnSignal<void(WebKitJavascriptResult*)>(contents, (std::string("script-message-received::") + name).c_str(),
                                                [this, take = std::move(take)](WebKitJavascriptResult* result) {
                                                    const std::string text =
                                                        TextOf(webkit_javascript_result_get_js_value(result));
                                                    if (text.starts_with(mKey))
                                                        take(text.substr(mKey.size()));
                                                });
    };
    receive(kExchange, [this](std::string text) { Send(Say::Data, {}, {std::move(text)}); });
    receive(kPosted, [this](std::string text) { mPosted = std::move(text); });
    // The context and the content manager can be set only while the view is constructed, hence
    // g_object_new with properties. The view keeps its own reference to the manager, so the one
    // held here can go.
    mView = WEBKIT_WEB_VIEW(
        g_object_new(WEBKIT_TYPE_WEB_VIEW, "web-context", context, "user-content-manager", contents, nullptr));
    g_object_unref(contents);

    gtk_container_add(GTK_CONTAINER(mWindow), GTK_WIDGET(mView));
    gtk_widget_show(GTK_WIDGET(mView));
    gtk_window_set_decorated(mWindow, FALSE);
    // The toolkit destroys both when the client's window around them goes first.
    g_object_ref(mWindow);
    g_object_ref(mView);
    Connect();
}

Page::~Page()
{
    // The timer holds a plain pointer to this page and would call into freed memory if it stayed.
    // Scripts and pictures still under way need no such step, since they check their weak pointer
    // first.
    if (mPatience)
        g_source_remove(mPatience);
    for (const auto& [object, handler] : mHandlers) // the view raises signals even while it is destroyed
        if (g_signal_handler_is_connected(object, handler))
            g_signal_handler_disconnect(object, handler);
    // These navigations still wait for the client. Each is turned down, and the reference that
    // OnNavigation took is given back.
    for (const auto& [ticket, decision] : mDecisions) {
        webkit_policy_decision_ignore(decision);
        g_object_unref(decision);
    }
    EndDialogs();
    // The handler for "destroy" is already disconnected here, so the open dialogs have to be ended
    // by a direct call before the window goes.
    EndOwnWindows();
    gtk_widget_destroy(GTK_WIDGET(mWindow));
    g_object_unref(mView);
    g_object_unref(mWindow);
}

// The dialogs for printing and saving run loops of their own, which end with an answer.
void Page::EndOwnWindows()
{
    GList* const windows = gtk_window_list_toplevels();
    // Only dialogs that belong to this page's window are cancelled; those of other pages stay
    // open.
    for (const GList* each = windows; each; each = each->next)
        if (GTK_IS_DIALOG(each->data) && gtk_window_get_transient_for(GTK_WINDOW(each->data)) == mWindow)
            gtk_dialog_response(GTK_DIALOG(each->data), GTK_RESPONSE_CANCEL);
    g_list_free(windows);
}

// The toolkit knows only the machine's list of authorities, not the file that the user may name for all programs.
bool Page::TrustsAsUserDoes(GTlsCertificate* certificate, const char* address)
{
    const char* const file = getenv("SSL_CERT_FILE");
    // Each step needs the one before: without the variable, a readable file or a usable address,
    // server stays null and the certificate is not trusted. Port 443 is used when the address
    // names none. The result 0 means that no check failed, the name of the server included.
    GTlsDatabase* authorities = file ? g_tls_file_database_new(file, nullptr) : nullptr;
    GSocketConnectable* server = authorities ? g_network_address_parse_uri(address, 443, nullptr) : nullptr;
    const bool isTrusted =
        server && g_tls_database_verify_chain(authorities, certificate, G_TLS_DATABASE_PURPOSE_AUTHENTICATE_SERVER,
                                              server, nullptr, G_TLS_DATABASE_VERIFY_NONE, nullptr, nullptr) == 0;
    // The exception is noted in the web context for this host, so it also holds for other pages
    // with the same context. Without it, the caller's second try would fail like the first.
    if (isTrusted)
        webkit_web_context_allow_tls_certificate_for_host(webkit_web_view_get_context(mView), certificate,
                                                          g_network_address_get_hostname(G_NETWORK_ADDRESS(server)));
    g_clear_object(&server);
    g_clear_object(&authorities);
    return isTrusted;
}

void Page::Connect()
{
    OnSignal<void()>(mWindow, "destroy", [this] { EndOwnWindows(); });
    OnSignal<void(WebKitLoadEvent)>(mView, "load-changed", [this](WebKitLoadEvent event) { OnLoad(event); });
    OnSignal<gboolean(WebKitPolicyDecision*, WebKitPolicyDecisionType)>(
        mView, "decide-policy",
        [this](WebKitPolicyDecision* decision, WebKitPolicyDecisionType type) { return OnDecision(decision, type); });
    OnSignal<gboolean(WebKitScriptDialog*)>(mView, "script-dialog",
                                            [this](WebKitScriptDialog* dialog) { return OnDialog(dialog); });
    // Returning null tells WebKit that there is no new view, so the page gets no window from this
    // program.
    OnSignal<GtkWidget*(WebKitNavigationAction*)>(mView, "create", [this](WebKitNavigationAction* action) {
        OpenOutside(action);
        return static_cast<GtkWidget*>(nullptr);
    });
    OnSignal<gboolean(WebKitPrintOperation*)>(mView, "print", [this](WebKitPrintOperation*) { return OnPrint(); });
    OnSignal<gboolean(WebKitAuthenticationRequest*)>(
        mView, "authenticate", [this](WebKitAuthenticationRequest* request) { return OnLogin(request); });
    OnSignal<gboolean(char*, GTlsCertificate*, GTlsCertificateFlags)>(
        mView, "load-failed-with-tls-errors",
        [this](char* address, GTlsCertificate* certificate, GTlsCertificateFlags) -> gboolean {
            if (!TrustsAsUserDoes(certificate, address))
                return FALSE;
            webkit_web_view_load_uri(mView, address);
            return TRUE;
        });
    // When a certificate is not trusted at first, WebKit sometimes reports only that the request was cancelled. A page
    // that the client no longer wants is not loaded again.
    OnSignal<gboolean(WebKitLoadEvent, char*, GError*)>(
        mView, "load-failed", [this](WebKitLoadEvent, char* address, GError* error) -> gboolean {
            constexpr int kTrials = 10;
            // The ticket in mLoadedFor differs from mWish when the client has asked for something
            // else since this load began. If 7 was loading and 8 is now wanted, the cancelled load
            // of 7 is left alone. Nine cancellations in a row lead to another try and the tenth
            // gives up; OnLoad sets the count back once a page is committed.
            const bool isOdd = g_error_matches(error, G_IO_ERROR, G_IO_ERROR_CANCELLED) && mLoadedFor == mWish;
            if (!isOdd || ++mCancelled >= kTrials)
                return FALSE;
            webkit_web_view_load_uri(mView, address);
            return TRUE;
        });
    OnSignal<void(WebKitWebProcessTerminationReason)>(mView, "web-process-terminated",
                                                      [this](WebKitWebProcessTerminationReason reason) {
                                                          // EndDialogs ends the process on purpose, which is
                                                          // reported as ended by the API and must not reach
                                                          // the client as a crash.
                                                          if (reason != WEBKIT_WEB_PROCESS_TERMINATED_BY_API)
                                                              Send(Say::Crashed);
                                                      });

    OnSignal<gboolean(GdkEventButton*)>(mView, "button-press-event",
                                        [this](GdkEventButton* event) { return OnButton(*event); });
    OnSignal<gboolean(GdkEventScroll*)>(mView, "scroll-event",
                                        [this](GdkEventScroll* event) { return OnWheel(*event); });
    for (const char* signal : {"key-press-event", "key-release-event"})
        OnSignal<gboolean(GdkEventKey*)>(mWindow, signal, [this](GdkEventKey* event) { return OnKey(*event); });
    // When no element of the page is left for the Tab key, GTK asks this window for the next widget. The key can also
    // come back unused, instead or afterwards.
    OnSignal<gboolean(GtkDirectionType)>(mWindow, "focus", [this](GtkDirectionType) -> gboolean {
        // A keyval of 0 means that no Tab key is waiting. Otherwise the key goes to the client,
        // and true keeps GTK from moving the focus itself.
        if (mLastTab.keyval)
            SendKeyToClient(mLastTab);
        return mLastTab.keyval != 0;
    });
    OnSignal<gboolean(cairo_t*)>(
        mView, "draw",
        [this](cairo_t*) {
            OnDrawn();
            return FALSE;
        },
        true);
}

// --- Messages of the client -----------------------------------------------------------------------------------------

const std::map<Say, Page::Handler>& Page::Handlers()
{
    static const std::map<Say, Handler> handlers = {
        {Say::PutInto, &Page::PutInto},
        {Say::Resize, &Page::Resize},
        {Say::Zoom, &Page::Zoom},
        {Say::Navigate, &Page::Navigate},
        {Say::Show, &Page::Show},
        {Say::RunScript, &Page::RunScript},
        {Say::GetVariable, &Page::GetVariable},
        {Say::GetSelection, &Page::GetSelection},
        {Say::GetPicture, &Page::GetPicture},
        {Say::Allow, &Page::Allow},
        {Say::CloseDialog, &Page::CloseDialog},
        {Say::TakeFocus, &Page::TakeFocus},
        {Say::Mouse, &Page::Mouse},
    };
    return handlers;
}

void Page::Take(const Message& message)
{
    // Only the answer to a navigation passes before Begin. The others are kept in the order they
    // came, so a Resize followed by PutInto still sizes the window before it is shown.
    if (!mbBegun && message.say != Say::Allow) {
        mEarly.push_back(message);
        return;
    }
    // A message of a kind without a handler is dropped without an answer.
    if (const auto found = Handlers().find(message.say); found != Handlers().end())
        (this->*found->second)(message);
}

void Page::Begin()
{
    // The flag must be set first, or Take would put the early messages back into the list.
    mbBegun = true;
    for (const Message& message : std::exchange(mEarly, {}))
        Take(message);
}

void Page::Check(std::function<void()> onLoaded)
{
    // The callback must be stored before the load starts. While it is set, OnNavigation lets the
    // empty page through without asking the client, and OnLoad calls it instead of reporting a
    // finished page.
    mOnChecked = std::move(onLoaded);
    webkit_web_view_load_uri(mView, "about:blank");
}

void Page::Send(Say what, std::array<int32_t, 4> numbers, std::vector<std::string> texts, int32_t ticket)
{
    mConnection.Send({what, mNumber, ticket, numbers, std::move(texts)});
}

// The window is moved into the client's window before it is shown, so the window manager never sees it.
void Page::PutInto(const Message& message)
{
    GtkWidget* const widget = GTK_WIDGET(mWindow);
    // Realizing creates the X window without showing it, so there is a window number to work with.
    gtk_widget_realize(widget);
    GdkWindow* const window = gtk_widget_get_window(widget);
    // The client's window number comes in two halves, the lower one first: {5, 1} gives 5 + 2^32 =
    // 4294967301. The cast to uint32_t keeps a negative lower half from filling the upper bits
    // with ones. With 0 there is no window to move into, and the page's window is just shown.
    const auto place = static_cast<unsigned long>(static_cast<uint32_t>(message.numbers[0])) |
                       static_cast<unsigned long>(static_cast<uint32_t>(message.numbers[1])) << 32;
    if (place) {
        gdk_window_set_override_redirect(window, TRUE);
        Display* const display = GDK_WINDOW_XDISPLAY(window);
        XReparentWindow(display, GDK_WINDOW_XID(window), place, 0, 0);
        // Waits until the X server has handled the move, so that the window is not shown at its
        // old place first.
        XSync(display, False);
    }
    gtk_widget_show(widget);
}

void Page::Resize(const Message& message)
{
    // GTK needs sizes of at least 1, so 0 and negative numbers become 1. The upper limit also
    // bounds the pictures: 8192 by 8192 pixels of 4 bytes are 256 MiB.
    const int width = std::clamp(message.numbers[0], 1, 8192);
    const int height = std::clamp(message.numbers[1], 1, 8192);
    gtk_window_resize(mWindow, width, height);
}

void Page::SetZoom(double zoom)
{
    webkit_web_view_set_zoom_level(mView, std::clamp(zoom, 0.25, 5.0));
}

void Page::Zoom(const Message& message)
{
    // The client sends percent: 150 gives 1.5, while 10 gives 0.1, which SetZoom raises to 0.25.
    SetZoom(message.numbers[0] / 100.0);
}

void Page::Navigate(const Message& message)
{
    // Expect comes before the load, because OnLoad copies mWish when the load starts.
    Expect(message.ticket);
    std::string address = message.Text();
    mUser = TakeUser(address);
    mServer = ServerOf(address);
    mFile = StartsWith(address, "file:") ? address : "";
    webkit_web_view_load_uri(mView, address.c_str());
}

void Page::Show(const Message& message)
{
    Expect(message.ticket);
    webkit_web_view_load_html(mView, message.Text().c_str(), nullptr);
}

// --- Scripts --------------------------------------------------------------------------------------------------------

void Page::Expect(int32_t wish)
{
    // EndDialogs has to run before the flags are cleared, since it looks at mbSilent to decide
    // whether the old page's process must end.
    EndDialogs();
    mWish = wish;
    mbHadDialog = mbSilent = false;
    mbExpects = true;
    // A timer left from the last wish would cut the time of this one short, so it is replaced and
    // the full 3000 ms start anew.
    if (mPatience)
        g_source_remove(mPatience);
    mPatience = g_timeout_add(
        kPatience,
        [](void* self) -> gboolean {
            // Returning G_SOURCE_REMOVE removes this timer, so its number is cleared first.
            // Otherwise RunWaiting would remove it a second time.
            static_cast<Page*>(self)->mPatience = 0;
            static_cast<Page*>(self)->RunWaiting();
            return G_SOURCE_REMOVE;
        },
        this);
}

void Page::RunWaiting()
{
    if (mPatience)
        g_source_remove(std::exchange(mPatience, 0));
    // While mbExpects is set, RunScript and GetVariable put messages into mWaiting, so it must be
    // cleared before they are taken again. The list is emptied before the loop, so a message that
    // has to wait once more goes into a fresh list.
    mbExpects = false;
    for (const Message& message : std::exchange(mWaiting, {}))
        Take(message);
}

void Page::Evaluate(const std::string& script, std::function<void(JSCValue*, bool ran)> onResult)
{
    struct PendingCall
    {
        std::weak_ptr<Page*> page;
        std::function<void(JSCValue*, bool)> onResult;
    };
    const auto done = [](GObject* view, GAsyncResult* result, void* data) {
        // Owns the call from here on, so it is freed even when the page is gone.
        const std::unique_ptr<PendingCall> call(static_cast<PendingCall*>(data));
        GError* error = nullptr;
        JSCValue* const value = webkit_web_view_evaluate_javascript_finish(WEBKIT_WEB_VIEW(view), result, &error);
        // Some results can't be returned from the page, although the script has run.
        const bool ran =
            value || g_error_matches(error, WEBKIT_JAVASCRIPT_ERROR, WEBKIT_JAVASCRIPT_ERROR_INVALID_RESULT);
        // The callbacks use the page through a plain pointer, so they run only while it exists.
        // They must copy what they need from value, which is released right after, and must expect
        // null when the script failed or its result can't be returned.
        if (!call->page.expired())
            call->onResult(value, ran);
        g_clear_error(&error);
        if (value)
            g_object_unref(value);
    };
    webkit_web_view_evaluate_javascript(mView, script.data(), static_cast<gssize>(script.size()), nullptr, nullptr,
                                        nullptr, done, new PendingCall{mSelf, std::move(onResult)});
}

void Page::RunScript(const Message& message)
{
    if (mbExpects) {
        mWaiting.push_back(message);
        return;
    }
    // OpenOutside uses this permission up with the first window it passes on. The ticket in
    // mScript lets OnPrint answer while the script is still running.
    mbMayOpen = true; // the script acts for the server, not for the page
    mScript = message.ticket;
    Evaluate(message.Text(),
             [this, ticket = message.ticket](JSCValue*, bool ran) { Send(Say::Answer, {ran}, {}, ticket); });
}

void Page::GetVariable(const Message& message)
{
    if (mbExpects) {
        mWaiting.push_back(message);
        return;
    }
    // The text is inserted as it is, so it must be a script expression: "total" with its quotes
    // gives window["total"]. A variable that does not exist gives an empty text.
    Evaluate("window[" + message.Text() + "]", [this, ticket = message.ticket](JSCValue* value, bool) {
        Send(Say::Answer, {}, {TextOf(value)}, ticket);
    });
}

void Page::GetSelection(const Message& message)
{
    // This asks for what is selected at this moment, so it does not wait for a page that is still
    // loading.
    Evaluate("window.getSelection().toString()", [this, ticket = message.ticket](JSCValue* value, bool) {
        Send(Say::Answer, {}, {TextOf(value)}, ticket);
    });
}

void Page::SendData()
{
    Evaluate(kTakeExchanged, [this](JSCValue* value, bool) {
        // The address may come from a frame, which has stored nothing.
        if (value && !jsc_value_is_undefined(value))
            Send(Say::Data, {}, {TextOf(value)});
    });
}

// --- Loading --------------------------------------------------------------------------------------------------------

bool Page::OnLoad(WebKitLoadEvent event)
{
    // The ticket moves along with the load: mWish is what the client wants, mLoadedFor what the
    // current load began for, and mShownFor what is on show. If the page for 7 finishes after the
    // client has asked for 8, but before that load begins, the report still bears 7.
    if (event == WEBKIT_LOAD_STARTED)
        mLoadedFor = mWish;
    if (event == WEBKIT_LOAD_COMMITTED) {
        mShownFor = mLoadedFor;
        mCancelled = 0;
    }
    if (event != WEBKIT_LOAD_FINISHED)
        return false;
    if (mOnChecked) {
        // The callback is cleared before it is called, because it begins the real pages. Left in
        // place, it would make OnNavigation let their addresses through without asking the client.
        std::exchange(mOnChecked, nullptr)();
        return false;
    }
    Send(Say::Downloaded);
    Send(Say::Completed, {}, {WithoutUser(webkit_web_view_get_uri(mView))}, mShownFor);
    RunWaiting();
    return false;
}

bool Page::OnDecision(WebKitPolicyDecision* decision, WebKitPolicyDecisionType type)
{
    if (type == WEBKIT_POLICY_DECISION_TYPE_RESPONSE) {
        // Returning false leaves the decision to WebKit, which then shows the content. What it
        // can't show becomes a download.
        if (webkit_response_policy_decision_is_mime_type_supported(WEBKIT_RESPONSE_POLICY_DECISION(decision)))
            return false;
        webkit_policy_decision_download(decision);
        return true;
    }
    WebKitNavigationAction* const action =
        webkit_navigation_policy_decision_get_navigation_action(WEBKIT_NAVIGATION_POLICY_DECISION(decision));
    if (type == WEBKIT_POLICY_DECISION_TYPE_NAVIGATION_ACTION)
        return OnNavigation(decision, action);
    OpenOutside(action);
    webkit_policy_decision_ignore(decision);
    return true;
}

bool Page::OnNavigation(WebKitPolicyDecision* decision, WebKitNavigationAction* action)
{
    WebKitURIRequest* const request = webkit_navigation_action_get_request(action);
    const std::string address = webkit_uri_request_get_uri(request);
    const char* const method = webkit_uri_request_get_http_method(request);
    // The fields are taken out before any return, so they belong to this navigation at most and
    // can't be sent along with a later one.
    const std::string posted = std::exchange(mPosted, {});
    if (mOnChecked)
        return false;
    if (StartsWith(address, kExchangeAddress)) {
        webkit_policy_decision_ignore(decision);
        SendData();
        return true;
    }
    // Local files are shown only when the client requests them, or by a link from another local file.
    const char* const here = webkit_web_view_get_uri(mView);
    if (StartsWith(address, "file:") && address != mFile && !StartsWith(here ? here : "", "file:")) {
        webkit_policy_decision_ignore(decision);
        return true;
    }
    if (webkit_navigation_action_is_user_gesture(action))
        mbSilent = false; // the page that the user goes to may show dialogs again
    const char* const frame = webkit_navigation_action_get_frame_name(action);
    const int32_t ticket = ++mLastTicket;
    // Returning true with a reference held makes the navigation wait until Allow is called with
    // this ticket. Meanwhile the page stays as it is.
    mDecisions[ticket] = WEBKIT_POLICY_DECISION(g_object_ref(decision));
    // The noted fields go along only with a POST; for other methods the third text is empty.
    Send(Say::AskNavigation, {}, {address, frame ? frame : "", method && StartsWith(method, "POST") ? posted : ""},
         ticket);
    return true;
}

void Page::Allow(const Message& message)
{
    const auto found = mDecisions.find(message.ticket);
    // An unknown ticket is ignored, so a second answer to the same question does nothing.
    if (found == mDecisions.end())
        return;
    WebKitPolicyDecision* const decision = found->second;
    mDecisions.erase(found);
    WebKitNavigationAction* const action =
        webkit_navigation_policy_decision_get_navigation_action(WEBKIT_NAVIGATION_POLICY_DECISION(decision));
    const std::string address = AddressOf(action);
    // A page that the client has requested is never for another program. If WebKit can't show it, it says why.
    const char* const next = webkit_web_view_get_uri(mView);
    // A load that the client started has no user gesture, and the view already bears its address.
    // A clicked "mailto:" link fits none of the three cases: if the client agrees, it is offered
    // to OpenOutside, and the page itself stays where it is.
    const bool isRequested = !webkit_navigation_action_is_user_gesture(action) && next && address == next;
    const bool isForPage = isRequested || IsOnWeb(address) || IsOnlyForPages(address);
    if (message.numbers[0] && !isForPage)
        OpenOutside(action);
    message.numbers[0] && isForPage ? webkit_policy_decision_use(decision) : webkit_policy_decision_ignore(decision);
    g_object_unref(decision);
}

// The server's name and password are used only for its page's own server. When they are wrong, the user is asked.
bool Page::OnLogin(WebKitAuthenticationRequest* request)
{
    WebKitSecurityOrigin* const origin = webkit_authentication_request_get_security_origin(request);
    char* const asking = webkit_security_origin_to_string(origin);
    // ServerOf also made mServer, so both are written the same way and can be compared as text. An
    // origin that is not on the web gives an empty text.
    const std::string server = ServerOf(asking ? asking : "");
    g_free(asking);
    webkit_security_origin_unref(origin);
    if (mUser.empty() || server != mServer || webkit_authentication_request_is_for_proxy(request) ||
        webkit_authentication_request_is_retry(request))
        return AskForLogin(request, server);
    // The text is split at the first colon and unescaped only afterwards, so an escaped colon
    // stays in its part: "a%40b:c%3Ad" gives the name "a@b" and the password "c:d". Without a
    // colon, all of it is the name and the password is empty. A part with a broken escape becomes
    // empty.
    const size_t colon = mUser.find(':');
    char* const name = g_uri_unescape_string(mUser.substr(0, colon).c_str(), nullptr);
    char* const password = g_uri_unescape_string(colon == mUser.npos ? "" : mUser.c_str() + colon + 1, nullptr);
    LogIn(request, name ? name : "", password ? password : "", WEBKIT_CREDENTIAL_PERSISTENCE_NONE);
    g_free(name);
    g_free(password);
    return true;
}

bool Page::AskForLogin(WebKitAuthenticationRequest* request, const std::string& server)
{
    if (webkit_authentication_request_get_scheme(request) == WEBKIT_AUTHENTICATION_SCHEME_CLIENT_CERTIFICATE_REQUESTED)
        return false; // WebKit goes on without a certificate
    // The reference keeps the request alive after this signal, and returning true tells WebKit
    // that the answer comes later. The ticket must be noted before AskUser, since the answer is
    // looked up by it.
    mLogins[++mLastTicket] = WEBKIT_AUTHENTICATION_REQUEST(g_object_ref(request));
    const char* const realm = webkit_authentication_request_get_realm(request);
    AskUser(DialogKind::Login, {realm ? realm : "", "", server}, mLastTicket);
    return true;
}

// Without a login, the page's server shows what it has for strangers.
void Page::CloseLogin(WebKitAuthenticationRequest* request, const Message& message)
{
    if (message.numbers[0])
        LogIn(request, message.Text(0), message.Text(1), WEBKIT_CREDENTIAL_PERSISTENCE_FOR_SESSION);
    else
        webkit_authentication_request_authenticate(request, nullptr);
    // Gives back the reference that AskForLogin took.
    g_object_unref(request);
}

// --- What may disturb the user --------------------------------------------------------------------------------------

// Returning true cancels the print. Otherwise WebKit shows its print dialog, and the client gets its answer now, so
// that it does not wait for the user.
bool Page::OnPrint()
{
    if (!mbHasUser)
        return true;
    Send(Say::Answer, {true}, {}, mScript);
    return false;
}

// New windows are opened in the user's own browser, letters and calls in the programs for them.
void Page::OpenOutside(WebKitNavigationAction* action)
{
    const std::string address = AddressOf(action);
    // The order of the tests matters: the permission is used up only when the address and the
    // user's gesture have passed. A window for "about:blank" therefore leaves it for the next one.
    if (!IsOnlyForPages(address) && webkit_navigation_action_is_user_gesture(action) && std::exchange(mbMayOpen, false))
        Send(Say::OpenOutside, {}, {address});
}

bool Page::OnDialog(WebKitScriptDialog* dialog)
{
    static const std::map<WebKitScriptDialogType, DialogKind> kinds = {
        {WEBKIT_SCRIPT_DIALOG_ALERT, DialogKind::Message},
        {WEBKIT_SCRIPT_DIALOG_CONFIRM, DialogKind::Question},
        {WEBKIT_SCRIPT_DIALOG_PROMPT, DialogKind::Text},
        {WEBKIT_SCRIPT_DIALOG_BEFORE_UNLOAD_CONFIRM, DialogKind::Leaving},
    };
    const DialogKind kind = kinds.at(webkit_script_dialog_get_dialog_type(dialog));
    const auto text = [](const char* given) { return std::string(given ? given : ""); };
    const int32_t ticket = ++mLastTicket;
    // The reference keeps the dialog open after this signal, so the page's script stands still
    // until CloseDialog or EndDialogs closes it.
    mDialogs[ticket] = webkit_script_dialog_ref(dialog);
    const char* const address = webkit_web_view_get_uri(mView);
    AskUser(kind,
            {text(webkit_script_dialog_get_message(dialog)),
             kind == DialogKind::Text ? text(webkit_script_dialog_prompt_get_default_text(dialog)) : "",
             ServerOf(address ? address : "")},
            ticket);
    return true;
}

void Page::AskUser(DialogKind kind, std::vector<std::string> texts, int32_t ticket)
{
    // A silenced page gets the answer 1 for leaving and 0 for the rest: the page may be left,
    // questions are denied, texts are cancelled, and logins go on without a name. Otherwise the
    // client is asked, and the second number is 0 for the first dialog since the last wish and 1
    // for those after it.
    if (mbSilent)
        AnswerLater({Say::CloseDialog, mNumber, ticket, {kind == DialogKind::Leaving}, {}});
    else
        Send(Say::Dialog, {static_cast<int32_t>(kind), std::exchange(mbHadDialog, true)}, std::move(texts), ticket);
}

void Page::AnswerLater(const Message& answer)
{
    struct PendingCall
    {
        std::weak_ptr<Page*> page;
        Message answer;
    };
    const auto run = [](void* data) -> gboolean {
        const auto& call = *static_cast<PendingCall*>(data);
        // The page may be gone by now. If it exists but has dropped the dialog in the meantime,
        // CloseDialog finds no ticket and does nothing.
        if (const std::shared_ptr<Page*> page = call.page.lock())
            (*page)->CloseDialog(call.answer);
        return G_SOURCE_REMOVE;
    };
    // The last function frees the call when the timer is removed, which happens after it has run
    // once.
    g_timeout_add_full(G_PRIORITY_DEFAULT, kPause, run, new PendingCall{mSelf, answer},
                       [](void* data) { delete static_cast<PendingCall*>(data); });
}

// A page whose script waits for a dialog can't be reached and might open the next one at once, so its process is ended.
void Page::EndDialogs()
{
    // Open logins are released without an answer. Their tickets are gone then, so a late reply
    // from the client has no effect.
    for (const auto& [ticket, request] : std::exchange(mLogins, {}))
        g_object_unref(request);
    // A silenced page is ended even without an open dialog, since it may be about to ask again.
    if (mDialogs.empty() && !mbSilent)
        return;
    webkit_web_view_terminate_web_process(mView);
    for (const auto& [ticket, dialog] : std::exchange(mDialogs, {})) {
        webkit_script_dialog_close(dialog);
        webkit_script_dialog_unref(dialog);
    }
}

void Page::CloseDialog(const Message& message)
{
    // Both kinds take their tickets from the same counter, so at most one of the two is found.
    // Taking the entry out also hands its reference to this call and makes a second answer
    // harmless.
    const auto login = mLogins.extract(message.ticket);
    const auto opened = mDialogs.extract(message.ticket);
    if (!login && !opened)
        return;
    // The second number silences the page. This lasts until the next wish or until the user goes
    // to another page by a gesture.
    if (message.numbers[1])
        mbSilent = true;
    if (login)
        return CloseLogin(login.mapped(), message);
    WebKitScriptDialog* const dialog = opened.mapped();
    const bool confirmed = message.numbers[0];
    switch (webkit_script_dialog_get_dialog_type(dialog)) {
    case WEBKIT_SCRIPT_DIALOG_CONFIRM:
    case WEBKIT_SCRIPT_DIALOG_BEFORE_UNLOAD_CONFIRM:
        webkit_script_dialog_confirm_set_confirmed(dialog, confirmed);
        break;
    case WEBKIT_SCRIPT_DIALOG_PROMPT:
        // When no text is set, the script gets null, as if the user had cancelled.
        if (confirmed)
            webkit_script_dialog_prompt_set_text(dialog, message.Text().c_str());
        break;
    default: break;
    }
    // Closing lets the script go on, so the answer has to be set before.
    webkit_script_dialog_close(dialog);
    webkit_script_dialog_unref(dialog);
}

// --- Pictures, without a display ------------------------------------------------------------------------------------

void Page::OnDrawn()
{
    // One message is sent for each picture taken: ten draws between two calls of GetPicture tell
    // the client once.
    if (mbHasUser || mbToldChange)
        return;
    mbToldChange = true;
    Send(Say::Changed);
}

// Takes a picture of the page's current state, even if that has not been drawn yet.
void Page::GetPicture(const Message& message)
{
    struct PendingCall
    {
        std::weak_ptr<Page*> page;
        int32_t ticket;
    };
    const auto done = [](GObject* view, GAsyncResult* result, void* data) {
        const std::unique_ptr<PendingCall> call(static_cast<PendingCall*>(data));
        cairo_surface_t* const picture = webkit_web_view_get_snapshot_finish(WEBKIT_WEB_VIEW(view), result, nullptr);
        if (const std::shared_ptr<Page*> page = call->page.lock())
            (*page)->SendPicture(picture, call->ticket);
        if (picture)
            cairo_surface_destroy(picture);
    };
    // This is cleared before the picture is requested, so a draw that happens while it is being
    // made is reported as a new change.
    mbToldChange = false;
    webkit_web_view_get_snapshot(mView, WEBKIT_SNAPSHOT_REGION_VISIBLE, WEBKIT_SNAPSHOT_OPTIONS_NONE, nullptr, done,
                                 new PendingCall{mSelf, message.ticket});
}

void Page::SendPicture(cairo_surface_t* picture, int32_t ticket)
{
    const int width = gtk_widget_get_allocated_width(GTK_WIDGET(mView));
    const int height = gtk_widget_get_allocated_height(GTK_WIDGET(mView));
    // The picture is copied into an image of known format and of the view's present size. Without
    // a picture the image stays transparent and the third number of the answer is 0, so the client
    // still gets an answer to its ticket.
    cairo_surface_t* const image = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height);
    cairo_t* const context = cairo_create(image);
    if (picture) {
        cairo_set_source_surface(context, picture, 0, 0);
        cairo_paint(context);
    }
    cairo_destroy(context);
    // Drawing must be finished before the pixels are read directly.
    cairo_surface_flush(image);
    std::string pixels;
    // All rows are copied with their full stride: 100 by 50 pixels have a stride of 400 bytes and
    // give 20000 bytes. If the image could not be made, there is no data and the text stays empty.
    if (const unsigned char* const data = cairo_image_surface_get_data(image))
        pixels.assign(reinterpret_cast<const char*>(data),
                      static_cast<size_t>(cairo_image_surface_get_stride(image)) * static_cast<size_t>(height));
    Send(Say::Answer, {width, height, picture != nullptr}, {std::move(pixels)}, ticket);
    cairo_surface_destroy(image);
}

} // namespace pages
