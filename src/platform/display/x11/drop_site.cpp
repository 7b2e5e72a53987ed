/*
 * Handles the target side of XDND. Handle takes the source's messages, and Ask passes them as drag
 * steps to the listener on a worker, so that a slow program does not block the handling of events.
 * The listener's effect goes back through mPost, and then the source gets its XdndStatus or
 * XdndFinished. The data itself is fetched when the program calls the offer's read function.
 */
#include "platform/display/x11/drop_site.h"

#include "platform/display/x11/data_types.h"
#include "platform/display/x11/drag_effects.h"
#include "platform/display/x11/saved_file.h"

#include <X11/Xatom.h>

#include <algorithm>
#include <utility>

namespace platform::x11 {

DropSite::DropSite(Server& server, Poster post, Receiver& receiver)
    : mServer(server)
    , mPost(std::move(post))
    , mReceiver(receiver)
{
}

void DropSite::Announce(Window window)
{
    mServer.WriteNumbers(window, "XdndAware", XA_ATOM, {kDragVersion});
}

void DropSite::Enter(const XClientMessageEvent& event)
{
    std::vector<Atom> offered;
    // Otherwise the message itself holds up to three types, with 0 in unused places.
    if (event.data.l[1] & 1) // there are more types than fit into the message
        offered = mServer.ReadNumbers(mSource, "XdndTypeList");
    else
        std::copy_if(event.data.l + 2, event.data.l + 5, std::back_inserter(offered),
                     [](long atom) { return atom != 0; });

    auto data = std::make_shared<DataOffer>();
    const std::vector<OfferedType> types = TypesOf(mServer, offered);
    for (const OfferedType& one : types)
        data->types.push_back(one.type);
    std::shared_ptr<SavedFile> file;
    if (std::ranges::find(offered, mServer.Name(SavedFile::kName)) != offered.end()) {
        file = std::make_shared<SavedFile>(mServer, mPost, mReceiver, mSource);
        data->types.emplace(data->types.begin(), kNewFile);
    }
    const Atom selection = mServer.Name("XdndSelection");
    // Each drag gets its own time object, so an older offer still being read is not affected by a
    // new drag. It is atomic because Handle writes it while the worker may read it.
    mTime = std::make_shared<std::atomic<Time>>(CurrentTime);
    // The time is looked up at the moment of reading, so it is that of the latest position or
    // drop. A type that was not offered gives an empty string.
    data->read = [=, this, time = mTime](const std::string& type) -> std::string {
        constexpr std::chrono::seconds kTimeout{10};
        if (file && type == kNewFile)
            return file->Fetch(*time);
        const auto found = std::ranges::find(types, type, &OfferedType::type);
        if (found == types.end())
            return {};
        const Server::Property answer = mReceiver.Fetch(selection, found->target, kTimeout, *time);
        return FromTarget(answer.type, answer.bytes);
    };
    mData = std::move(data);
    // XdndEnter carries no place, so the program hears of the drag at the first position.
    mNext = DragStep::Enter;
}

// The step keeps its own copies of the data, place and effects, because later messages may change
// the members before the worker gets to it. The listener is held by reference and must outlive the
// queued steps.
void DropSite::Ask(DragStep step, DisplayListener& listener, std::function<void(DWORD effect)> answer)
{
    mWorker.Do([=, this, &listener, data = mData, point = mPoint, allowed = mAllowed] {
        const DWORD effect = listener.OnDrag(step, point, *data, allowed);
        if (answer)
            mPost([=] { answer(effect); });
    });
}

bool DropSite::Handle(const XClientMessageEvent& event, DisplayListener& listener)
{
    const auto is = [&](const char* name) { return event.message_type == mServer.Name(name); };
    if (is("XdndEnter")) {
        // Must be set before Enter, which reads the type list from this window.
        mSource = static_cast<Window>(event.data.l[0]);
        mTarget = event.window;
        Enter(event);
        return true;
    }
    // Messages from a source without a current XdndEnter are swallowed without an answer.
    const bool isKnown = mData && mSource == static_cast<Window>(event.data.l[0]);
    const long target = static_cast<long>(event.window);
    if (is("XdndPosition")) {
        if (!isKnown)
            return true;
        // Undoes the source's packing: 19661000 gives x = 300 and y = 200.
        mPoint = {static_cast<LONG>(event.data.l[2] >> 16 & 0xFFFF), static_cast<LONG>(event.data.l[2] & 0xFFFF)};
        *mTime = static_cast<Time>(event.data.l[3]);
        // Copying is added to whatever the source suggests: a move gives 2 | 1 = 3.
        mAllowed = EffectOf(mServer, static_cast<Atom>(event.data.l[4])) | kCopyEffect;
        // The flag 2 asks for a message at every move.
        Ask(std::exchange(mNext, DragStep::Move), listener, [=, this](DWORD effect) {
            // Bit 0 means that a drop would be accepted, so a refusal sends 2 with no action.
            mServer.SendClientMessage(mSource, "XdndStatus",
                                      {target, effect ? 3 : 2, 0, 0, static_cast<long>(ActionOf(mServer, effect))});
        });
        return true;
    }
    if (is("XdndLeave")) {
        // Without an earlier position the program has not heard of this drag, so it needs no
        // Leave.
        if (isKnown && mNext != DragStep::Enter)
            Ask(DragStep::Leave, listener, {});
        mData.reset();
        return true;
    }
    if (is("XdndDrop")) {
        if (!isKnown)
            return true;
        *mTime = static_cast<Time>(event.data.l[2]);
        // The source hears that it is finished after the listener has returned, so the listener
        // can still read the data during the drop.
        Ask(DragStep::Drop, listener, [=, this](DWORD effect) {
            mServer.SendClientMessage(mSource, "XdndFinished",
                                      {target, effect != 0, static_cast<long>(ActionOf(mServer, effect))});
        });
        // The queued step holds its own reference to the data. Further messages are ignored until
        // the next XdndEnter.
        mData.reset();
        return true;
    }
    return false;
}

} // namespace platform::x11
