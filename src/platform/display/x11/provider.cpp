/*
 * Offers the program's data to other programs through X selections. Own records the data and
 * claims the selection, and Handle receives the events that follow. A request about the offer
 * itself is answered at once; one for data goes to the worker, which reads it and posts the reply
 * back. Small data is written to the requestor's property in one go, and larger data becomes a
 * Delivery that advances with each PropertyNotify until an empty piece ends it.
 */
#include "platform/display/x11/provider.h"

#include "platform/display/x11/data_types.h"

#include <X11/Xatom.h>

#include <algorithm>

namespace platform::x11 {

namespace {

constexpr size_t kPiece = 0x3F000; // every server accepts requests of a quarter of a megabyte

void ChangeProperty(Display* display, Window window, Atom property, Atom type, std::string_view data)
{
    XChangeProperty(display, window, property, type, 8, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(data.data()), static_cast<int>(data.size()));
}

} // namespace

Provider::Provider(Server& server, Poster post, Worker& worker)
    : mServer(server)
    , mPost(std::move(post))
    , mWorker(worker)
{
}

void Provider::Own(Atom selection, std::shared_ptr<const DataOffer> data)
{
    // The same server time is recorded and sent with the claim, so that a later SelectionClear can
    // be compared with it.
    const Time now = mServer.Now();
    if (data)
        mOwned[selection] = {std::move(data), now};
    else if (!mOwned.erase(selection))
        return;
    // After the entry was erased, Owns is false, and None gives the selection up.
    XSetSelectionOwner(mServer.display, selection, Owns(selection) ? mServer.helper : None, now);
}

std::vector<Atom> Provider::TargetsOf(Atom selection)
{
    std::vector<Atom> targets;
    if (const auto owned = mOwned.find(selection); owned != mOwned.end())
        for (const std::string& type : owned->second.data->types)
            for (const Atom target : TargetsFor(mServer, type))
                targets.push_back(target);
    return targets;
}

bool Provider::Handle(const XEvent& event)
{
    switch (event.type) {
    case SelectionRequest: Answer(event.xselectionrequest); return true;
    case SelectionClear: {
        // The event may be about an earlier ownership.
        const auto owned = mOwned.find(event.xselectionclear.selection);
        // If the program claimed the selection at time 500, a clear event from time 400 belongs to
        // the ownership before it and must not remove the new data.
        if (owned != mOwned.end() && event.xselectionclear.time >= owned->second.since)
            mOwned.erase(owned);
        return true;
    }
    case PropertyNotify: {
        const auto isMeant = [&](const Delivery& delivery) { return delivery.window == event.xproperty.window; };
        // Property changes on windows without a delivery are left to other handlers.
        if (std::none_of(mDeliveries.begin(), mDeliveries.end(), isMeant))
            return false;
        Continue(event.xproperty);
        return true;
    }
    case DestroyNotify:
        // The requestor is gone, so nobody will remove the next piece, and its deliveries would
        // stay forever.
        return std::erase_if(mDeliveries,
                             [&](const Delivery& one) { return one.window == event.xdestroywindow.window; }) > 0;
    default: return false;
    }
}

void Provider::Answer(const XSelectionRequestEvent& request)
{
    const auto owned = mOwned.find(request.selection);
    if (owned == mOwned.end()) {
        Reply(request, None);
        return;
    }
    // This shared pointer goes into the worker's task. The data stays alive there even if the
    // selection gets other data or is lost in the meantime.
    const std::shared_ptr<const DataOffer> data = owned->second.data;
    if (AnswerAboutData(request, owned->second.since))
        return;

    // A request for several types has a list of pairs, each with a target and a property.
    const Atom property = request.property ? request.property : request.target;
    Parts parts;
    if (request.target == mServer.Name("MULTIPLE")) {
        const Server::Property pairs = mServer.Read(request.requestor, property);
        const auto* atoms = reinterpret_cast<const Atom*>(pairs.bytes.data());
        // Xlib returns items of format 32 as longs, which have the size of an Atom, so the bytes
        // can be read as an array of them. The condition on i + 1 skips a last target without a
        // property.
        for (size_t i = 0; pairs.format == 32 && i + 1 < pairs.bytes.size() / sizeof(Atom); i += 2)
            parts.push_back({atoms[i], atoms[i + 1], {}, {}});
    } else {
        parts.push_back({request.target, property, {}, {}});
    }
    // Finds the data type that can produce each target. Parts without one stay unknown and are
    // neither read nor written.
    for (Part& part : parts)
        for (const std::string& type : data->types) {
            const std::vector<Atom> targets = TargetsFor(mServer, type);
            if (std::find(targets.begin(), targets.end(), part.target) == targets.end())
                continue;
            part.type = type;
            part.isKnown = true;
        }
    // Fetching the data may take long: the program may be busy, or get it from its own server.
    mWorker.Do([=, this]() mutable {
        // The worker only fetches and converts. It works on its own copy of the parts.
        for (Part& part : parts)
            if (part.isKnown)
                part.data = ForTarget(part.target, data->read(part.type));
        // Properties and the reply are written in the posted call and not on the worker.
        mPost([=, this] { Answer(request, parts); });
    });
}

// Answers requests that need no data. Returns false for all others.
bool Provider::AnswerAboutData(const XSelectionRequestEvent& request, Time since)
{
    const Atom property = request.property ? request.property : request.target;
    const auto write = [&](Atom type, const std::vector<unsigned long>& numbers) {
        // For format 32 Xlib expects an array of longs, even where a long has 64 bits, so the
        // numbers are kept as unsigned long.
        XChangeProperty(mServer.display, request.requestor, property, type, 32, PropModeReplace,
                        reinterpret_cast<const unsigned char*>(numbers.data()), static_cast<int>(numbers.size()));
        Reply(request, property);
    };
    if (request.target == mServer.Name("TIMESTAMP")) {
        write(XA_INTEGER, {since});
        return true;
    }
    if (request.target == mServer.Name("SAVE_TARGETS")) { // says that this program hands its data over at its end
        write(mServer.Name("NULL"), {});
        return true;
    }
    if (request.target != mServer.Name("TARGETS"))
        return false;
    std::vector<Atom> targets = TargetsOf(request.selection);
    // These targets are handled here for whatever data is offered, so they are added to those that
    // come from its types.
    for (const char* const name : {"TARGETS", "TIMESTAMP", "MULTIPLE", "SAVE_TARGETS"})
        targets.push_back(mServer.Name(name));
    write(XA_ATOM, targets);
    return true;
}

void Provider::Answer(const XSelectionRequestEvent& request, const Parts& parts)
{
    for (const Part& part : parts)
        if (part.isKnown)
            Write(request.requestor, part);
    // One known part is enough for a positive reply. If there is none, None tells the requestor
    // that the request is refused.
    const bool isAnswered = std::any_of(parts.begin(), parts.end(), [](const Part& part) { return part.isKnown; });
    const Atom property = request.property ? request.property : request.target; // old programs name none
    Reply(request, isAnswered ? property : None);
}

void Provider::Write(Window window, const Part& part)
{
    // Data of up to 0x3F000 = 258048 bytes fits into one request.
    if (part.data.size() <= kPiece) {
        ChangeProperty(mServer.display, window, part.property, part.target, part.data);
        return;
    }
    // The other program gets the next piece each time it has removed one.
    XSelectInput(mServer.display, window, PropertyChangeMask | StructureNotifyMask);
    // The INCR property carries the total size, which lets the receiver prepare for it. The data
    // itself follows only after the receiver has deleted this property.
    const unsigned long size = part.data.size();
    XChangeProperty(mServer.display, window, part.property, mServer.Name("INCR"), 32, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(&size), 1);
    // The delivery keeps its own copy of the data, because the parts are gone when the next event
    // arrives.
    mDeliveries.push_back({window, part.property, part.target, part.data});
}

void Provider::Continue(const XPropertyEvent& event)
{
    const auto delivery = std::find_if(mDeliveries.begin(), mDeliveries.end(), [&](const Delivery& one) {
        return one.window == event.window && one.property == event.atom;
    });
    // Writing a piece also causes a PropertyNotify, with the state PropertyNewValue. Reacting to
    // it would overwrite the piece before it was read.
    if (event.state != PropertyDelete || delivery == mDeliveries.end())
        return;
    // With 300000 bytes, the pieces are 258048, 41952 and then 0 bytes. The last call starts
    // exactly at the end of the string, where substr still returns an empty piece.
    const std::string_view piece = std::string_view(delivery->data).substr(delivery->sent, kPiece);
    ChangeProperty(mServer.display, delivery->window, delivery->property, delivery->type, piece);
    delivery->sent += piece.size();
    // The entry is erased only after the empty piece was written, since the receiver waits for it.
    if (piece.empty()) // an empty piece marks the end
        mDeliveries.erase(delivery);
}

void Provider::Reply(const XSelectionRequestEvent& request, Atom property)
{
    // Selection, target and time are repeated from the request, so that the requestor can match
    // the reply to it.
    XEvent event{};
    event.xselection.type = SelectionNotify;
    event.xselection.requestor = request.requestor;
    event.xselection.selection = request.selection;
    event.xselection.target = request.target;
    event.xselection.property = property;
    event.xselection.time = request.time;
    // With an empty event mask, the server sends the event to the program that created the window,
    // whatever events it has selected.
    XSendEvent(mServer.display, request.requestor, False, NoEventMask, &event);
}

} // namespace platform::x11
