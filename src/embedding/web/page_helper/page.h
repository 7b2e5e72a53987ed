// One web page: its view, the window that holds it, and what the client and the page have to tell each other.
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
    Page(int32_t number, Connection& connection, WebKitWebContext* context, bool hasPerson);
    ~Page();
    Page(const Page&) = delete;
    Page& operator=(const Page&) = delete;

    // What the client says; a script waits for the page that was asked for before it.
    void Take(const Message& message);
    // Until now everything waited.
    void Begin();
    void Check(std::function<void()> onLoaded);       // loads an empty page first
    bool MayDownload(const WebKitDownload* download); // one of this page, and the person has clicked for it

private:
    // What disturbs a person happens after a click of his, and once for each. A key is as good.
    enum Disturbance : unsigned { kDownload = 1, kPrint = 2, kWindow = 4, kEverything = 7 };
    bool MayDisturb(Disturbance what);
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
    void Hear(void* object, const char* signal, Handler handler, bool after = false)
    {
        mHandlers.emplace_back(object, Signal<Signature>::Connect(object, signal, std::move(handler), after));
    }
    void Connect();
    void Tell(Say what, std::array<int32_t, 4> numbers = {}, std::vector<std::string> texts = {}, int32_t ticket = 0);
    void Expect(int32_t wish); // a page that was asked for
    void RunWaiting();         // it is there
    void Evaluate(const std::string& script, std::function<void(JSCValue*, bool ran)> onResult);
    void SendData(); // what the page has put down for the client
    void SendPicture(cairo_surface_t* picture, int32_t ticket);
    void SetZoom(double zoom);

    bool OnLoad(WebKitLoadEvent event);
    bool OnDecision(WebKitPolicyDecision* decision, WebKitPolicyDecisionType type);
    bool OnNavigation(WebKitPolicyDecision* decision, WebKitNavigationAction* action);
    bool TrustsAsUserDoes(GTlsCertificate* certificate, const char* address);
    bool OnLogin(WebKitAuthenticationRequest* request);
    bool OnPrint();
    bool OnDialog(WebKitScriptDialog* dialog);
    void AnswerLater(const Message& answer);
    void EndDialogs();
    bool OnButton(const GdkEventButton& event);
    bool OnWheel(const GdkEventScroll& event);
    bool OnKey(GdkEventKey& event);
    void OnDrawn();
    void SendKeyToClient(const GdkEventKey& event); // with those that are held down
    void SendKeysToClient(const GdkEventKey& event, const std::vector<unsigned>& codes);

    const std::shared_ptr<Page*> mSelf = std::make_shared<Page*>(this); // scripts may end after the page
    const int32_t mNumber;
    Connection& mConnection;
    const bool mbHasPerson;                          // on a screen; else only pictures are taken
    const std::string mKey;                          // what the page says to the client begins with it
    std::vector<std::pair<void*, gulong>> mHandlers; // for signals
    GtkWindow* mWindow = nullptr;
    WebKitWebView* mView = nullptr;

    bool mbBegun = false;
    std::vector<Message> mEarly;
    std::function<void()> mOnChecked;

    bool mbExpects = false;
    int32_t mWish = 0;      // ticket of what the client asked for last
    int32_t mLoadedFor = 0; // the wish that what comes now belongs to
    int32_t mShownFor = 0;
    guint mPatience = 0;
    std::vector<Message> mWaiting;
    std::string mFile;   // the one that the client has asked for
    std::string mPosted; // by a form, right before it goes to another page
    std::string mUser;   // "name:password" for that server, as addresses write them
    std::string mServer;
    bool mbMayBeFile = false; // the address that the client has asked for

    unsigned mAllowed = 0; // of Disturbance
    int32_t mScript = 0;   // ticket of the client's last one
    bool mbHadDialog = false;
    bool mbSilent = false; // the person wants no more dialogs of this page

    int32_t mLastTicket = 0;
    std::map<int32_t, WebKitPolicyDecision*> mDecisions;
    std::map<int32_t, WebKitScriptDialog*> mDialogs;
    bool mbOnlyAlt = false; // was pressed last
    GdkEventKey mLastTab{};
    bool mbToldChange = false;
};

} // namespace pages
