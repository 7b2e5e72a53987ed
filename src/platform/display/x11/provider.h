// Gives this program's data to other programs that ask for it, and large data in pieces.
#pragma once

#include "platform/display/display.h"
#include "platform/display/x11/server.h"
#include "platform/display/x11/worker.h"

#include <map>

namespace platform::x11 {

class Provider
{
public:
    Provider(Server& server, Poster post, Worker& worker);

    // All of these are called on the display's thread.
    void Own(Atom selection, std::shared_ptr<const DataOffer> data); // null: this program no longer has data
    bool Owns(Atom selection) const { return mOwned.contains(selection); }
    std::vector<Atom> TargetsOf(Atom selection); // the data that this program has
    bool Handle(const XEvent& event);

private:
    struct Part
    {
        Atom target;
        Atom property;
        std::string type; // the program's name for the type
        std::string data;
        bool isKnown = false;
    };
    using Parts = std::vector<Part>;

    // Large data that is still being sent.
    struct Delivery
    {
        Window window;
        Atom property;
        Atom type;
        std::string data;
        size_t sent = 0;
    };

    struct Owned
    {
        std::shared_ptr<const DataOffer> data;
        Time since;
    };

    void Answer(const XSelectionRequestEvent& request);
    void Answer(const XSelectionRequestEvent& request, const Parts& parts);
    bool AnswerAboutData(const XSelectionRequestEvent& request, Time since);
    void Reply(const XSelectionRequestEvent& request, Atom property);
    void Write(Window window, const Part& part);
    void Continue(const XPropertyEvent& event);

    Server& mServer;
    Poster mPost;
    Worker& mWorker;
    std::map<Atom, Owned> mOwned;
    std::vector<Delivery> mDeliveries;
};

} // namespace platform::x11
