// The part of a desktop that shows messages of programs: a service on a session bus of its own.
#pragma once

#include "display_server.h"
#include "tests/packages.h"

#include "platform/system/types.h" // before glib, whose macros have names that it declares

#include <atomic>
#include <gio/gio.h>
#include <map>
#include <mutex>
#include <sstream>

namespace platform {

// Stands in for the notification service of a desktop. The constructor starts a bus and puts its
// address into the environment, where programs look for the session bus. Messages are answered in
// Hear, which runs in a thread of GLib, while a test calls the public methods from its own. That
// is why mShown has a lock and the two switches are atomic.
class NotificationService
{
public:
    static constexpr guint32 kFirstNumber = 7; // of the messages

    explicit NotificationService(const VirtualServer& server)
    {
        NeedPackage("dbus-daemon");
        // The daemon prints its address and then its process number, which are read in this order.
        // As it moves to the background, the command ends while the bus goes on.
        std::istringstream started(
            server.Run("dbus-daemon --session --fork --print-address=1 --print-pid=1 2>/dev/null"));
        std::string address;
        started >> address >> mBus;
        // Must be set before the code under test first looks for the session bus.
        setenv("DBUS_SESSION_BUS_ADDRESS", address.c_str(), 1);
        mConnection = g_dbus_connection_new_for_address_sync(
            address.c_str(),
            static_cast<GDBusConnectionFlags>(G_DBUS_CONNECTION_FLAGS_AUTHENTICATION_CLIENT |
                                              G_DBUS_CONNECTION_FLAGS_MESSAGE_BUS_CONNECTION),
            nullptr, nullptr, nullptr);
        // Hear is added before the name is requested, so whoever finds the service by its name
        // gets an answer from the start.
        g_dbus_connection_add_filter(mConnection, Hear, this, nullptr);
        g_variant_unref(g_dbus_connection_call_sync(
            mConnection, "org.freedesktop.DBus", "/org/freedesktop/DBus", "org.freedesktop.DBus", "RequestName",
            g_variant_new("(su)", kName, 0), nullptr, G_DBUS_CALL_FLAGS_NONE, -1, nullptr, nullptr));
    }
    ~NotificationService()
    {
        // The address is withdrawn before the bus ends, so that nobody later in this process is
        // sent to a bus that is gone.
        unsetenv("DBUS_SESSION_BUS_ADDRESS");
        g_object_unref(mConnection);
        kill(mBus, SIGTERM);
    }
    NotificationService(const NotificationService&) = delete;
    NotificationService& operator=(const NotificationService&) = delete;

    // The titles and texts of all messages, a line for each, and which of them have a picture.
    std::string Shown() const
    {
        // The map is sorted by number, so the lines have the order in which the numbers were
        // given. A message that replaces another keeps the place of the old one.
        const std::lock_guard guard(mLock);
        std::string lines;
        for (const auto& [number, text] : mShown)
            lines += (lines.empty() ? "" : "\n") + text;
        return lines;
    }
    // GetCapabilities names "body" instead of "body-markup" from now on. A program that has asked
    // before does not learn of it.
    void TakePlainTexts() { mbReadsTags = false; }
    void BeSilent() { mbAnswers = false; } // from now on, nobody gets an answer
    // Sends a signal to everyone on the bus, as no receiver is named. A fresh value from
    // g_variant_new is taken over by the call and must not be released by the caller.
    void Tell(const char* signal, GVariant* what)
    {
        g_dbus_connection_emit_signal(mConnection, nullptr, "/org/freedesktop/Notifications", kName, signal, what,
                                      nullptr);
    }

private:
    static constexpr char kName[] = "org.freedesktop.Notifications";

    // " with 16 x 16 pixels"
    static std::string SizeOf(GVariant* picture)
    {
        gint32 width = 0;
        gint32 height = 0;
        GVariant* bytes = nullptr;
        // Only the width, the height and the bytes are of interest, and the null pointers skip the
        // fields between them. "@ay" hands out a reference of its own, which is released below.
        g_variant_get(picture, "(iiibii@ay)", &width, &height, nullptr, nullptr, nullptr, nullptr, &bytes);
        // Expects four bytes for each pixel and no gaps between the rows: 16 x 16 pixels need
        // exactly 1024 bytes. Any other number gives " spoiled".
        const bool isWhole = g_variant_n_children(bytes) == static_cast<gsize>(width) * static_cast<gsize>(height) * 4;
        g_variant_unref(bytes);
        return isWhole ? " with " + std::to_string(width) + " x " + std::to_string(height) + " pixels" : " spoiled";
    }

    // A filter for the messages of the connection, which owns the message it is given. Returning
    // the message passes it on, and returning null means that it was dealt with, so it must be
    // released here first.
    static GDBusMessage* Hear(GDBusConnection* connection, GDBusMessage* message, gboolean incoming, void* object)
    {
        NotificationService& service = *static_cast<NotificationService*>(object);
        // Outgoing messages pass through here too. They get an empty name, as do replies, which
        // have no member, and so they are passed on unchanged.
        const std::string method =
            incoming && g_dbus_message_get_member(message) ? g_dbus_message_get_member(message) : "";
        GVariant* answer = nullptr;
        if (method == "GetCapabilities") {
            const char* const abilities[] = {service.mbReadsTags ? "body-markup" : "body", nullptr};
            answer = g_variant_new("(^as)", abilities);
        } else if (method == "Notify") {
            guint32 number = 0; // of the message that this one replaces
            const char* title = nullptr;
            const char* text = nullptr;
            GVariant* const question = g_dbus_message_get_body(message);
            g_variant_get_child(question, 1, "u", &number);
            // "&s" lends the string without a copy. Title and text are valid while the message
            // exists, which is released only at the end.
            g_variant_get_child(question, 3, "&s", &title);
            g_variant_get_child(question, 4, "&s", &text);
            GVariant* const hints = g_variant_get_child_value(question, 6);
            GVariant* picture = g_variant_lookup_value(hints, "image-data", nullptr);
            // Held until the end of this branch, so that choosing a number and storing the text
            // are one step for a thread that calls Shown().
            const std::lock_guard guard(service.mLock);
            // Zero asks for a new message: the first gets 7, the next 8. Another number overwrites
            // the text stored under it, so the map does not grow when a message is replaced.
            if (number == 0)
                number = kFirstNumber + static_cast<guint32>(service.mShown.size());
            service.mShown[number] = std::string(title) + ": " + text + (picture ? SizeOf(picture) : "");
            g_clear_pointer(&picture, g_variant_unref);
            g_variant_unref(hints);
            answer = g_variant_new("(u)", number);
        } else {
            return message;
        }
        if (!service.mbAnswers) {
            // The answer is still floating, with no owner. It must be owned first to be released
            // properly. The caller gets no reply and waits until its own time limit.
            g_variant_unref(g_variant_ref_sink(answer));
            g_object_unref(message);
            return nullptr;
        }
        GDBusMessage* const reply = g_dbus_message_new_method_reply(message);
        // The reply takes over the floating answer, so there is nothing more to release than the
        // reply itself.
        g_dbus_message_set_body(reply, answer);
        g_dbus_connection_send_message(connection, reply, G_DBUS_SEND_MESSAGE_FLAGS_NONE, nullptr, nullptr);
        g_object_unref(reply);
        g_object_unref(message);
        return nullptr;
    }

    pid_t mBus = 0;
    GDBusConnection* mConnection = nullptr;
    mutable std::mutex mLock;
    std::map<guint32, std::string> mShown;
    std::atomic<bool> mbAnswers = true;
    std::atomic<bool> mbReadsTags = true;
};

} // namespace platform
