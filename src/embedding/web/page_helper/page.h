// One web page: its view, the window that contains it, and its messages to and from the client.
#pragma once

#include "embedding/web/page_helper/connection.h"
#include "embedding/web/page_helper/signals.h"

#include <webkit2/webkit2.h>

#include <map>
#include <memory>

namespace pages {

class Page
{
public:
    Page(int32_t number, Connection& connection, WebKitWebContext* context, bool hasUser);
    ~Page();
    Page(const Page&) = delete;
    Page& operator=(const Page&) = delete;

    // Handles a message of the client. Scripts wait until the last requested page is loaded.
    void Take(const Message& message);
    // Handles the messages that have waited until the sandbox was checked.
    void Begin();
    void Check(std::function<void()> onLoaded); // loads an empty page first

private:
    void OpenOutside(WebKitNavigationAction* action);

    using Handler = void (Page::*)(const Message& message);
    static const std::map<Say, Handler>& Handlers();

    void PutInto(const Message& message);
    void Resize(const Message& message);
    void Zoom(const Message& message);
    void Navigate(const Message& message);
    void Show(const Message& message);
    void RunScript(const Message& message);
    void GetVariable(const Message& message);
    void GetSelection(const Message& message);
    void GetPicture(const Message& message);
    void Allow(const Message& message);
    void CloseDialog(const Message& message);
    void TakeFocus(const Message& message);
    void Mouse(const Message& message);

    template <class Signature, class Handler>
    void OnSignal(void* object, const char* signal, Handler handler, bool after = false)
    {
        mHandlers.emplace_back(object, Signal<Signature>::Connect(object, signal, std::move(handler), after));
    }
    void Connect();
    void Send(Say what, std::array<int32_t, 4> numbers = {}, std::vector<std::string> texts = {}, int32_t ticket = 0);
    void Expect(int32_t wish); // notes that the client has requested a page
    void RunWaiting();         // runs the scripts that waited for it
    void Evaluate(const std::string& script, std::function<void(JSCValue*, bool ran)> onResult);
    void SendData(); // sends the text that the page has stored for the client
    void SendPicture(cairo_surface_t* picture, int32_t ticket);
    void SetZoom(double zoom);

    bool OnLoad(WebKitLoadEvent event);
    bool OnDecision(WebKitPolicyDecision* decision, WebKitPolicyDecisionType type);
    bool OnNavigation(WebKitPolicyDecision* decision, WebKitNavigationAction* action);
    bool TrustsAsUserDoes(GTlsCertificate* certificate, const char* address);
    bool OnLogin(WebKitAuthenticationRequest* request);
    bool AskForLogin(WebKitAuthenticationRequest* request, const std::string& server);
    void CloseLogin(WebKitAuthenticationRequest* request, const Message& message);
    bool OnPrint();
    bool OnDialog(WebKitScriptDialog* dialog);
    void AskUser(DialogKind kind, std::vector<std::string> texts, int32_t ticket);
    void AnswerLater(const Message& answer);
    void EndDialogs();
    void EndOwnWindows();
    bool OnButton(const GdkEventButton& event);
    bool OnWheel(const GdkEventScroll& event);
    bool OnKey(GdkEventKey& event);
    bool ChangeBack(const GdkEventKey& event); // Ctrl+Z and Ctrl+Y, if there is something to change back
    void OnDrawn();
    void SendKeyToClient(const GdkEventKey& event); // together with the modifier keys that are held
    void SendKeysToClient(const GdkEventKey& event, const std::vector<unsigned>& codes);

    // Scripts may finish after this object is deleted.
    const std::shared_ptr<Page*> mSelf = std::make_shared<Page*>(this);
    const int32_t mNumber;
    Connection& mConnection;
    const bool mbHasUser;                            // false: there is no screen, and only pictures are taken
    const std::string mKey;                          // secret start of the page's messages to the client
    std::vector<std::pair<void*, gulong>> mHandlers; // objects and numbers of connected signals
    GtkWindow* mWindow = nullptr;
    WebKitWebView* mView = nullptr;

    bool mbBegun = false;
    std::vector<Message> mEarly;
    std::function<void()> mOnChecked;

    bool mbExpects = false;
    int32_t mWish = 0;      // ticket of the client's last request for a page
    int mCancelled = 0;     // how often loading the next page was cancelled, though nobody wanted that
    int32_t mLoadedFor = 0; // ticket to which the page that is being loaded belongs
    int32_t mShownFor = 0;
    guint mPatience = 0;
    std::vector<Message> mWaiting;
    std::string mFile;   // the file that the client has requested
    std::string mPosted; // fields of a form that the page is about to send
    std::string mUser;   // "name:password" for mServer, percent-encoded
    std::string mServer;

    bool mbMayOpen = false; // the page may open a window: once after each click or key press
    int32_t mScript = 0;    // ticket of the client's last script
    bool mbHadDialog = false;
    bool mbSilent = false; // the user wants no more dialogs of this page

    int32_t mLastTicket = 0;
    std::map<int32_t, WebKitPolicyDecision*> mDecisions;
    std::map<int32_t, WebKitScriptDialog*> mDialogs;
    std::map<int32_t, WebKitAuthenticationRequest*> mLogins;
    bool mbOnlyAlt = false; // Alt was the last key pressed
    GdkEventKey mLastTab{};
    guint32 mLastSent = 0; // when the key was pressed that was sent last
    bool mbToldChange = false;
};

} // namespace pages
