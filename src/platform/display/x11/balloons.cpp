/*
 * Shows messages through the desktop's notification service and reports how they end. Send queues
 * each message for the worker's thread, where Show connects if needed, asks what the service can
 * do, sends Notify and files the returned number with the icon and its callback. The answers come
 * by another path: Hear runs on the connection's thread, reads the number from a signal and has
 * OpenBalloons call what was filed under it. OpenBalloons is thus shared by two threads and has
 * its own lock.
 */
#include "platform/display/x11/balloons.h"

#include "platform/display/x11/worker.h"
#include "platform/draw/icons.h"
#include "platform/system/code_pages.h"

#include <algorithm>
#include <cerrno>
#include <gio/gio.h>
#include <map>
#include <optional>
#include <string_view>

namespace platform::x11 {

namespace {

constexpr char kName[] = "org.freedesktop.Notifications"; // of the service and of its interface
constexpr char kPath[] = "/org/freedesktop/Notifications";
constexpr int kBusPatience = 10'000; // in ms; the bus may have to start the service

struct Release
{
    void operator()(GVariant* value) const { g_variant_unref(value); }
    void operator()(GDBusConnection* bus) const { g_object_unref(bus); }
    void operator()(GCancellable* end) const { g_object_unref(end); }
    void operator()(char* text) const { g_free(text); }
};
using Value = std::unique_ptr<GVariant, Release>;
using Bus = std::unique_ptr<GDBusConnection, Release>;
using Cancellable = std::unique_ptr<GCancellable, Release>;
using Text = std::unique_ptr<char, Release>;

// Opens a connection of its own. The shared one of g_bus_get_sync would by default end the process
// when the bus closes it. The result is null without an address, on failure or once `end` is
// cancelled.
Bus Connect(GCancellable* end)
{
    const Text address(g_dbus_address_get_for_bus_sync(G_BUS_TYPE_SESSION, end, nullptr));
    constexpr auto kFlags = static_cast<GDBusConnectionFlags>(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                                              G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION);
    return Bus(address ? g_dbus_connection_new_for_address_sync(address.get(), kFlags, nullptr, end, nullptr)
                       : nullptr);
}

// The icon as the service reads it: rows of red, green, blue and alpha.
GVariant* PictureOf(const Icon& icon)
{
    const Picture& picture = icon.picture;
    std::vector<uint8_t> bytes;
    // A pixel holds alpha in its top byte, then red, green and blue: 0x80112233 becomes the bytes
    // 11 22 33 80.
    for (const uint32_t pixel : picture.pixels)
        for (const int shift : {16, 8, 0, 24})
            bytes.push_back(static_cast<uint8_t>(pixel >> shift));
    // Width, height, bytes in a row, whether there is alpha, bits per sample, samples per pixel,
    // then the data. A row of 16 pixels takes 64 bytes, with no padding. The array is copied, so
    // `bytes` may go afterwards.
    return g_variant_new("(iiibii@ay)", picture.width, picture.height, picture.width * 4, TRUE, 8, 4,
                         g_variant_new_fixed_array(G_VARIANT_TYPE_BYTE, bytes.data(), bytes.size(), 1));
}

// The messages that are shown now, by the number that the service gave them.
class OpenBalloons
{
public:
    using Place = std::pair<HWND, UINT>; // the icon
    void Add(uint32_t number, Place icon, std::function<void(BalloonEnd end)> onEnd)
    {
        const std::lock_guard guard(mLock);
        // When the service replaces a message it can return the same number again. The new entry
        // then takes the place of the old one, whose callback is dropped without a call.
        mOpen[number] = {icon, std::move(onEnd)};
    }
    uint32_t Find(Place icon) // 0: there is none
    {
        const std::lock_guard guard(mLock);
        const auto found = std::ranges::find(mOpen, icon, [](const auto& open) { return open.second.icon; });
        return found == mOpen.end() ? 0 : found->first;
    }
    // Taking the entry out makes the first signal count: a click that is followed by
    // NotificationClosed is reported as Clicked alone. Numbers that are not filed here, such as
    // those of other programs, have no effect.
    void End(uint32_t number, BalloonEnd end)
    {
        std::function<void(BalloonEnd)> onEnd;
        {
            const std::lock_guard guard(mLock);
            if (auto open = mOpen.extract(number))
                onEnd = std::move(open.mapped().onEnd);
        }
        // Called without the lock, so that the callback may show another message or take its time
        // without blocking the worker.
        if (onEnd)
            onEnd(end);
    }

private:
    struct Open
    {
        Place icon;
        std::function<void(BalloonEnd)> onEnd;
    };
    std::mutex mLock;
    std::map<uint32_t, Open> mOpen;
};

// Signals are only dispatched by a main loop of GLib, which this program does not run. A filter sees them on the
// connection's own thread.
GDBusMessage* Hear(GDBusConnection*, GDBusMessage* message, gboolean incoming, void* openBalloons)
{
    // The filter's data is a shared_ptr on the heap, made in Reach, hence the two dereferences.
    OpenBalloons& open = **static_cast<std::shared_ptr<OpenBalloons>*>(openBalloons);
    const char* const signal = g_dbus_message_get_member(message);
    GVariant* const body = g_dbus_message_get_body(message);
    // A filter sees outgoing messages and replies to calls as well, so everything but incoming
    // signals with a body is passed on untouched.
    if (!incoming || !signal || !body || g_dbus_message_get_message_type(message) != G_DBUS_MESSAGE_TYPE_SIGNAL)
        return message;
    constexpr guint32 kExpired = 1;
    guint32 number = 0;
    guint32 reason = 0;
    if (signal == std::string_view("NotificationClosed") && g_variant_is_of_type(body, G_VARIANT_TYPE("(uu)"))) {
        g_variant_get(body, "(uu)", &number, &reason);
        open.End(number, reason == kExpired ? BalloonEnd::Expired : BalloonEnd::Closed);
    } else if (signal == std::string_view("ActionInvoked") && g_variant_is_of_type(body, G_VARIANT_TYPE("(us)"))) {
        // The name of the action is skipped, since "default" is the one action that Show offers.
        g_variant_get(body, "(us)", &number, nullptr);
        open.End(number, BalloonEnd::Clicked);
    }
    // Returning the message passes it on. With null it would be dropped, and the calls that wait
    // for replies would get none.
    return message;
}

} // namespace

class Balloons::Service
{
public:
    // Cancelling makes a blocked call return at once with an error. Otherwise the end of mWorker
    // could have to wait as long as kBusPatience.
    ~Service() { g_cancellable_cancel(mEnd.get()); } // the worker may be waiting for an answer
    void Send(OpenBalloons::Place icon, const Balloon& balloon)
    {
        // The icon is looked up here, on the caller's thread, and the task keeps its own copy of
        // the balloon, because the caller's may be gone when the worker gets to it.
        mWorker.Do([=, this, picture = FindIcon(balloon.icon)] {
            if (!Show(icon, balloon, picture.get()) && balloon.onEnd)
                balloon.onEnd(BalloonEnd::Closed);
        });
    }

private:
    // These run on the worker's thread, since each of them waits for answers.
    bool Reach();
    std::optional<bool> ReadsTags(); // nothing: there is no service
    bool Show(OpenBalloons::Place icon, const Balloon& balloon, const Icon* picture);
    // Takes over floating `arguments`; null stands for a method without any. `name` serves as the
    // name on the bus and as the interface. The result is null after an error, a timeout or a
    // cancellation, so callers must test it.
    Value Call(const char* name, const char* path, const char* method, GVariant* arguments)
    {
        return Value(g_dbus_connection_call_sync(mBus.get(), name, path, name, method, arguments, nullptr,
                                                 G_DBUS_CALL_FLAGS_NONE, kBusPatience, mEnd.get(), nullptr));
    }

    const Cancellable mEnd{g_cancellable_new()};
    Bus mBus;
    // Shared with the filter, because the connection's thread may still be in Hear, or hold its
    // data, while the service is being destroyed.
    const std::shared_ptr<OpenBalloons> mOpen = std::make_shared<OpenBalloons>();
    Worker mWorker; // ends before the others go
};

// Keeps a connection that is still open and replaces one that the bus has closed, so messages work
// again after the bus was restarted. A new connection needs its own filter and its own match rule.
bool Balloons::Service::Reach()
{
    if (mBus && !g_dbus_connection_is_closed(mBus.get()))
        return true;
    mBus = Connect(mEnd.get());
    if (!mBus)
        return false;
    // The filter gets a copy of the shared_ptr, which GLib deletes through the last argument when
    // the filter goes.
    g_dbus_connection_add_filter(mBus.get(), Hear, new auto(mOpen), [](void* openBalloons) {
        delete static_cast<std::shared_ptr<OpenBalloons>*>(openBalloons);
    });
    constexpr char kSignals[] = "type='signal',interface='org.freedesktop.Notifications'";
    constexpr char kBus[] = "org.freedesktop.DBus";
    // The bus passes broadcast signals on to connections that asked for them with a match rule. A
    // filter by itself asks for nothing.
    Call(kBus, "/org/freedesktop/DBus", "AddMatch", g_variant_new("(s)", kSignals));
    return true;
}

// Also serves as the test whether a service answers at all, which is why "no service" and "no
// tags" are kept apart.
std::optional<bool> Balloons::Service::ReadsTags()
{
    const Value answer = Call(kName, kPath, "GetCapabilities", nullptr);
    if (!answer || !g_variant_is_of_type(answer.get(), G_VARIANT_TYPE("(as)")))
        return {};
    char** abilities = nullptr;
    // "^as" makes a copy of the strings and their array, to be freed with g_strfreev.
    g_variant_get(answer.get(), "(^as)", &abilities);
    const bool readsTags = g_strv_contains(abilities, "body-markup");
    g_strfreev(abilities);
    return readsTags;
}

bool Balloons::Service::Show(OpenBalloons::Place icon, const Balloon& balloon, const Icon* picture)
{
    const std::optional<bool> readsTags = Reach() ? ReadsTags() : std::nullopt;
    if (!readsTags)
        return false;
    std::string text = Utf8FromWide(balloon.text);
    // A service that reads tags would take the sign in "a < b" for the start of one, so it is
    // escaped. Other services would show the escape itself to the user, so they get the plain
    // text.
    if (*readsTags)
        text = Text(g_markup_escape_text(text.data(), static_cast<gssize>(text.size()))).get();
    GVariantBuilder actions;
    g_variant_builder_init(&actions, G_VARIANT_TYPE("as"));
    // Actions come in pairs, a key and a label. The label of "default" stays empty, as it stands
    // for the message itself and not for a button.
    g_variant_builder_add(&actions, "s", "default"); // a click on the message
    g_variant_builder_add(&actions, "s", "");
    GVariantBuilder hints;
    g_variant_builder_init(&hints, G_VARIANT_TYPE("a{sv}"));
    if (picture)
        g_variant_builder_add(&hints, "{sv}", "image-data", PictureOf(*picture));
    // The second argument is the number of the message to replace; 0 from Find asks for a new one.
    // The call uses up both builders, so they need no clearing.
    const Value answer =
        Call(kName, kPath, "Notify",
             g_variant_new("(susssasa{sv}i)", program_invocation_short_name, mOpen->Find(icon), "",
                           Utf8FromWide(balloon.title).c_str(), text.c_str(), &actions, &hints, balloon.milliseconds));
    if (!answer || !g_variant_is_of_type(answer.get(), G_VARIANT_TYPE("(u)")))
        return false;
    guint32 number = 0;
    g_variant_get(answer.get(), "(u)", &number);
    mOpen->Add(number, icon, balloon.onEnd);
    return true;
}

Balloons::Balloons()
    : mService(std::make_unique<Service>())
{
}

Balloons::~Balloons() = default;

void Balloons::Show(HWND window, UINT icon, const Balloon& balloon)
{
    mService->Send({window, icon}, balloon);
}

} // namespace platform::x11
