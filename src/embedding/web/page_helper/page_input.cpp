// Keys, mouse and focus of a page. What the page does not use goes back to the client.
#include "embedding/web/page_helper/page.h"

#include <gdk/gdkx.h>

#include <algorithm>
#include <utility>

namespace pages {

// Sets the focus when the Tab key enters the page: to the first element that can take it, or backwards to the last.
constexpr char kFocusEnd[] =
    "((last) => { const all = [...document.querySelectorAll('a[href],area[href],button,input,select,textarea,iframe,"
    "[contenteditable],[tabindex]')].filter((one) => one.tabIndex >= 0 && !one.disabled && "
    "one.getClientRects().length);"
    " const end = last ? all.pop() : all[0]; if (end) end.focus({focusVisible: true}); })(";

bool Page::OnButton(const GdkEventButton& event)
{
    mbMayOpen = true;
    Send(Say::Pressed, {static_cast<int32_t>(event.button)});
    return false;
}

// Ctrl and the wheel change the zoom.
bool Page::OnWheel(const GdkEventScroll& event)
{
    if (!(event.state & GDK_CONTROL_MASK))
        return false;
    double turn = -event.delta_y; // which only wheels without steps report
    if (event.direction == GDK_SCROLL_UP)
        turn = 1;
    else if (event.direction == GDK_SCROLL_DOWN)
        turn = -1;
    SetZoom(webkit_web_view_get_zoom_level(mView) * (1 + 0.1 * std::clamp(turn, -2.0, 2.0)));
    return true;
}

// Keys go to the page first. Those that it does not use are for the form, not for the toolkit, such as the Tab key at
// the page's last element. The page answers late, when modifier keys may have been released already, so these are sent
// along.
bool Page::OnKey(GdkEventKey& event)
{
    const bool isAlt = event.keyval == GDK_KEY_Alt_L;
    if (event.type == GDK_KEY_RELEASE) {
        gtk_window_propagate_key_event(mWindow, &event);
        if (isAlt && mbOnlyAlt) // Alt alone opens the menu bar
            SendKeysToClient(event, {event.hardware_keycode});
        return true;
    }
    mbOnlyAlt = isAlt;
    if (!event.is_modifier)
        mbMayOpen = true;
    if (event.keyval == GDK_KEY_Tab || event.keyval == GDK_KEY_ISO_Left_Tab) {
        // In the calendar that WebKit opens over a date field, the toolkit uses the key to lead back to the page.
        const GtkWidget* const focus = gtk_window_get_focus(mWindow);
        const bool isInCalendar = focus && focus != GTK_WIDGET(mView);
        mLastTab = isInCalendar ? GdkEventKey{} : event;
        if (isInCalendar)
            return false;
    }
    if (!gtk_window_propagate_key_event(mWindow, &event) && !event.is_modifier && !ChangeBack(event))
        SendKeyToClient(event);
    return true;
}

// The view has no keys of its own for these two commands.
bool Page::ChangeBack(const GdkEventKey& event)
{
    if ((event.state & (GDK_CONTROL_MASK | GDK_SHIFT_MASK | GDK_MOD1_MASK)) != GDK_CONTROL_MASK)
        return false;
    WebKitEditorState* const state = webkit_web_view_get_editor_state(mView);
    if (event.keyval == GDK_KEY_z && webkit_editor_state_is_undo_available(state))
        webkit_web_view_execute_editing_command(mView, WEBKIT_EDITING_COMMAND_UNDO);
    else if (event.keyval == GDK_KEY_y && webkit_editor_state_is_redo_available(state))
        webkit_web_view_execute_editing_command(mView, WEBKIT_EDITING_COMMAND_REDO);
    else
        return false;
    return true;
}

void Page::SendKeyToClient(const GdkEventKey& event)
{
    if (event.time && std::exchange(mLastSent, event.time) == event.time)
        return;
    std::vector<unsigned> codes;
    Display* const display = GDK_WINDOW_XDISPLAY(gtk_widget_get_window(GTK_WIDGET(mWindow)));
    for (const auto& [mask, key] : {std::pair(GDK_CONTROL_MASK, GDK_KEY_Control_L),
                                    {GDK_SHIFT_MASK, GDK_KEY_Shift_L},
                                    {GDK_MOD1_MASK, GDK_KEY_Alt_L}})
        if (event.state & mask)
            codes.push_back(XKeysymToKeycode(display, static_cast<KeySym>(key)));
    codes.push_back(event.hardware_keycode);
    SendKeysToClient(event, codes);
}

// Sends the keys to the client as if they had been pressed and released in its own window.
void Page::SendKeysToClient(const GdkEventKey& event, const std::vector<unsigned>& codes)
{
    GdkWindow* const window = gtk_widget_get_window(GTK_WIDGET(mWindow));
    Display* const display = GDK_WINDOW_XDISPLAY(window);
    Window above = GDK_WINDOW_XID(window);
    Window root = None;
    for (int level = 0; level < 2; ++level) { // the window of the page, then that of the form
        Window* children = nullptr;
        unsigned count = 0;
        if (!XQueryTree(display, above, &root, &above, &children, &count) || above == root)
            return;
        XFree(children);
    }
    const auto send = [&](int type, unsigned code) {
        XEvent key{};
        key.xkey.type = type;
        key.xkey.display = display;
        key.xkey.window = above;
        key.xkey.root = root;
        key.xkey.time = event.time;
        key.xkey.state = event.state & 0xFFFF;
        key.xkey.keycode = code;
        key.xkey.same_screen = True;
        XSendEvent(display, above, False, type == KeyPress ? KeyPressMask : KeyReleaseMask, &key);
    };
    for (const unsigned code : codes)
        send(KeyPress, code);
    for (auto code = codes.rbegin(); code != codes.rend(); ++code)
        send(KeyRelease, *code);
    XFlush(display);
}

void Page::TakeFocus(const Message& message)
{
    if (!gtk_window_get_focus(mWindow)) // else the page has it, or a calendar that has opened over it meanwhile
        gtk_widget_grab_focus(GTK_WIDGET(mView));
    if (const int direction = message.numbers[0])
        Evaluate(kFocusEnd + std::string(direction < 0 ? "true)" : "false)"), [](JSCValue*, bool) {});
}

void Page::Mouse(const Message& message)
{
    const auto step = static_cast<MouseStep>(message.numbers[0]);
    static const std::map<MouseStep, GdkEventType> types = {{MouseStep::Move, GDK_MOTION_NOTIFY},
                                                            {MouseStep::Press, GDK_BUTTON_PRESS},
                                                            {MouseStep::Release, GDK_BUTTON_RELEASE},
                                                            {MouseStep::Wheel, GDK_SCROLL}};
    const auto type = types.find(step);
    GdkWindow* const window = gtk_widget_get_window(GTK_WIDGET(mView));
    if (type == types.end() || !window)
        return;
    GdkEvent* const event = gdk_event_new(type->second);
    event->any.window = GDK_WINDOW(g_object_ref(window));
    const double x = message.numbers[1];
    const double y = message.numbers[2];
    const auto button = static_cast<guint>(message.numbers[3]);
    int left = 0;
    int top = 0;
    gdk_window_get_origin(window, &left, &top);
    const auto place = [&](auto& part) {
        part.time = static_cast<guint32>(g_get_monotonic_time() / 1000);
        part.x = x;
        part.y = y;
        part.x_root = left + x;
        part.y_root = top + y;
    };
    switch (step) {
    case MouseStep::Move: place(event->motion); break;
    case MouseStep::Press:
    case MouseStep::Release:
        place(event->button);
        event->button.button = button;
        event->button.state = step == MouseStep::Release ? GDK_BUTTON1_MASK << (button - 1) : 0;
        break;
    case MouseStep::Wheel:
        place(event->scroll);
        event->scroll.direction = message.numbers[3] > 0 ? GDK_SCROLL_UP : GDK_SCROLL_DOWN;
        break;
    }
    gdk_event_set_device(event, gdk_seat_get_pointer(gdk_display_get_default_seat(gdk_window_get_display(window))));
    gtk_main_do_event(event);
    gdk_event_free(event);
}

} // namespace pages
