/*
 * Lets the program own one selection and read it when another program owns it. Own, Foreign and
 * HandOver can run beside the thread that handles events: requests to the owner and changes of
 * ownership go through mPost, and mLock guards the state they share with Handle. Foreign asks the
 * owner for its types once and keeps the offer until an event reports a change; the data follow
 * when the offer is read.
 */
#include "platform/display/x11/clipboard.h"

#include <X11/extensions/Xfixes.h>

#include <algorithm>
#include <future>

namespace platform::x11 {

namespace {

constexpr std::chrono::milliseconds kAnswerTimeout{1000};
constexpr std::chrono::milliseconds kDataTimeout{10000}; // data may be large
constexpr std::chrono::milliseconds kManagerTimeout{5000};

} // namespace

Clipboard::Clipboard(Server& server, Poster post, Receiver& receiver, Provider& provider, Atom selection)
    : mServer(server)
    , mPost(std::move(post))
    , mReceiver(receiver)
    , mProvider(provider)
    , mSelection(selection)
{
    int error = 0;
    if (!XFixesQueryExtension(server.display, &mChangeEvent, &error)) {
        // No event has type -1, so Handle does not look for changes, and Foreign keeps no offer
        // and asks each time.
        mChangeEvent = -1;
        return;
    }
    mChangeEvent += XFixesSelectionNotify;
    // The last two masks report an owner that vanishes without a successor, when its window is
    // destroyed or its connection closes. A kept offer would otherwise outlive its source.
    XFixesSelectSelectionInput(server.display, server.helper, selection,
                               XFixesSetSelectionOwnerNotifyMask | XFixesSelectionWindowDestroyNotifyMask |
                                   XFixesSelectionClientCloseNotifyMask);
}

// From now on Foreign returns null, and offers start no new fetch. Data that an offer has already
// fetched can still be read from it.
void Clipboard::Close()
{
    const std::lock_guard guard(mLock);
    mbClosed = true;
}

void Clipboard::Own(std::shared_ptr<const DataOffer> data)
{
    {
        const std::lock_guard guard(mLock);
        // Counted before the task is posted, so that Foreign returns null from this moment and
        // does not ask the previous owner for data that are about to be replaced.
        ++mPending;
    }
    mPost([=, this] {
        mProvider.Own(mSelection, data);
        const std::lock_guard guard(mLock);
        --mPending;
        // Asks the provider instead of assuming success, as the selection may not have been
        // obtained.
        mIsOwn = mProvider.Owns(mSelection);
    });
}

void Clipboard::HandOver()
{
    // Shared, because the answer may come after the wait has timed out and this function has
    // returned.
    const auto promise = std::make_shared<std::promise<void>>();
    const std::future<void> future = promise->get_future();
    mPost([=, this] {
        const std::vector<Atom> targets = mProvider.TargetsOf(mSelection);
        const Atom manager = mServer.Name("CLIPBOARD_MANAGER");
        // With nothing to save or no manager running, the wait ends at once instead of after
        // kManagerTimeout.
        if (targets.empty() || !XGetSelectionOwner(mServer.display, manager))
            promise->set_value();
        else
            mReceiver.Ask(
                manager, mServer.Name("SAVE_TARGETS"), mServer.Now(),
                [promise](const Server::Property&) { promise->set_value(); }, {}, targets);
    });
    future.wait_for(kManagerTimeout);
}

void Clipboard::NoteChange()
{
    const std::lock_guard guard(mLock);
    mIsOwn = mProvider.Owns(mSelection);
    mForeign.reset();
    // Tells a Foreign that is just waiting for the old owner that its answer is out of date.
    ++mChanges;
}

bool Clipboard::Handle(const XEvent& event)
{
    const bool isLost = event.type == SelectionClear && event.xselectionclear.selection == mSelection;
    const bool isChanged = event.type == mChangeEvent &&
                           reinterpret_cast<const XFixesSelectionNotifyEvent&>(event).selection == mSelection;
    if (!isLost && !isChanged)
        return false;
    // The provider has to learn of the loss first, because NoteChange asks it whether the
    // selection is still owned.
    if (isLost)
        mProvider.Handle(event);
    NoteChange();
    return true;
}

std::shared_ptr<const DataOffer> Clipboard::Foreign()
{
    unsigned changes = 0;
    {
        const std::lock_guard guard(mLock);
        if (mbClosed || mIsOwn || mPending)
            return nullptr;
        // An optional that holds null is an answer too: the owner was asked and offers nothing
        // usable.
        if (mForeign)
            return *mForeign;
        changes = mChanges;
    }
    // Asked without the lock, since the wait can last a second and NoteChange needs the lock
    // meanwhile. If mChanges was 7 before and is 8 now, the offer is still returned, but not kept
    // for the next caller.
    const std::shared_ptr<const DataOffer> offer = AskOwner();
    const std::lock_guard guard(mLock);
    // The answer can only be kept when the server reports changes of the owner.
    if (changes == mChanges && mChangeEvent >= 0)
        mForeign = offer;
    return offer;
}

std::vector<OfferedType> Clipboard::AskTypes()
{
    const auto promise = std::make_shared<std::promise<std::vector<OfferedType>>>();
    std::future<std::vector<OfferedType>> future = promise->get_future();
    const auto take = [=, this](const Server::Property& answer) {
        const auto* atoms = reinterpret_cast<const Atom*>(answer.bytes.data());
        // Xlib stores items of format 32 as long, which is also the size of an Atom. With 8 bytes
        // each, 24 bytes are 3 atoms. Any other format counts as an empty list.
        const size_t count = answer.format == 32 ? answer.bytes.size() / sizeof(Atom) : 0;
        promise->set_value(TypesOf(mServer, {atoms, atoms + count}));
    };
    mPost([=, this] { mReceiver.Ask(mSelection, mServer.Name("TARGETS"), mServer.Now(), take); });
    if (future.wait_for(kAnswerTimeout) == std::future_status::ready)
        return future.get();
    return {};
}

std::shared_ptr<const DataOffer> Clipboard::AskOwner()
{
    const std::vector<OfferedType> types = AskTypes();
    if (types.empty())
        return nullptr;
    auto offer = std::make_shared<DataOffer>();
    for (const OfferedType& offered : types)
        offer->types.push_back(offered.type);

    // Data that was fetched once is kept, because new content comes with a new offer.
    struct Known
    {
        std::mutex lock;
        std::map<std::string, std::string> data;
    };
    const auto known = std::make_shared<Known>();
    // The offer holds the clipboard weakly and does not keep it alive; once it is gone, types not
    // offered and all others alike read as empty.
    offer->read = [=, weak = weak_from_this()](const std::string& type) -> std::string {
        const auto offered = std::ranges::find(types, type, &OfferedType::type);
        const std::shared_ptr<Clipboard> self = weak.lock();
        if (offered == types.end() || !self)
            return {};
        // Held during the fetch, so that a second reader of this offer waits and then finds the
        // data, instead of fetching them again.
        const std::lock_guard guard(known->lock);
        if (const auto found = known->data.find(type); found != known->data.end())
            return found->second;
        {
            const std::lock_guard closing(self->mLock);
            if (self->mbClosed)
                return {};
        }
        const Server::Property answer = self->mReceiver.Fetch(self->mSelection, offered->target, kDataTimeout);
        // Converted by the type that the owner answered with, which may differ from the one asked
        // for. An empty answer is kept like any other.
        return known->data[type] = FromTarget(answer.type, answer.bytes);
    };
    return offer;
}

} // namespace platform::x11
