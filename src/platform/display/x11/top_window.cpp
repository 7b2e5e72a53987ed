/*
 * Keeps one top-level window on the X server in step with what the program wants and what a window
 * manager does to it. Calls of the program record wishes in members such as `mPlace`, `mState` and
 * `mTraits` and turn them into requests, properties or messages to the manager. Answers arrive as
 * events in Handle, which notes what was seen, and ReportNews later passes the manager's changes
 * to the listener. UpdateMapping decides whether the window is shown, and properties are written
 * before mapping because a manager reads them then. Without a manager, the window maps, minimises
 * and focuses itself.
 */
#include "platform/display/x11/top_window.h"

#include "platform/draw/gdi.h"
#include "platform/draw/pixels.h"
#include "platform/system/code_pages.h"
#include "platform/system/system_values.h"

#include <X11/Xatom.h>
#include <X11/extensions/shape.h>

#include <algorithm>
#include <cerrno>
#include <unistd.h>
#include <utility>

namespace platform::x11 {

namespace {

// Handle relies on this choice: StructureNotifyMask brings the configure, map, unmap and reparent
// events, and PropertyChangeMask the changes of state. GraphicsExpose and NoExpose come from the
// graphics context instead, so they are absent here.
constexpr long kEvents = KeyPressMask | KeyReleaseMask | ButtonPressMask | ButtonReleaseMask | PointerMotionMask |
                         EnterWindowMask | LeaveWindowMask | ExposureMask | StructureNotifyMask | FocusChangeMask |
                         PropertyChangeMask;

// The server's coordinates have 16 bits, and every window needs at least one pixel.
RECT Possible(const RECT& rect)
{
    // The largest edge is 16000 + 16000 = 32000, which still fits into a signed 16-bit number.
    constexpr int kFarthest = 16000;
    const int left = std::clamp(rect.left, -kFarthest, kFarthest);
    const int top = std::clamp(rect.top, -kFarthest, kFarthest);
    // The size comes from the original edges, so moving the corner does not change it: left 20000
    // and right 20100 become 16000 and 16100. An empty rectangle becomes one pixel wide and high.
    return {left, top, left + std::clamp(rect.right - rect.left, 1, kFarthest),
            top + std::clamp(rect.bottom - rect.top, 1, kFarthest)};
}

// Expects right not to be less than left, since a negative difference would wrap to a huge number.
// Possible guarantees this for its results.
unsigned Width(const RECT& rect)
{
    return static_cast<unsigned>(rect.right - rect.left);
}

unsigned Height(const RECT& rect)
{
    return static_cast<unsigned>(rect.bottom - rect.top);
}

} // namespace

TopWindow::TopWindow(Server& server, HWND handle, DisplayWindowKind kind, Window owner, const RECT& rect)
    : handle(handle)
    , kind(kind)
    , mServer(server)
    , mParent(server.root)
{
    // Decided once, because a window's visual and depth are fixed when it is created. A layered
    // window without a compositor gets the plain format.
    const bool hasAlpha = kind == DisplayWindowKind::Layered && server.withAlpha.visual && server.HasCompositor();
    mFormat = hasAlpha ? server.withAlpha : server.plain;
    // With alpha, 0 is fully transparent, so nothing shows before the first drawing. System
    // colours have red in the lowest byte, hence the swap.
    mBackground = hasAlpha ? 0 : SwapRedBlue(GetSysColor(COLOR_BTNFACE));
    const RECT place = Possible(rect);
    // Keeps the rectangle as the program gave it, not the limited one, so that Rect returns what
    // was asked for.
    mPlace = ManagedValue<RECT>(rect);

    XSetWindowAttributes attributes{};
    attributes.background_pixel = mBackground;
    // A border pixel and a colour map must be given when the visual differs from that of the root
    // window. Otherwise the server refuses to create the window.
    attributes.border_pixel = 0;
    attributes.bit_gravity = NorthWestGravity; // keeps the old pixels while the size changes
    attributes.colormap = mFormat.colours;
    attributes.event_mask = kEvents;
    mId = XCreateWindow(server.display, server.root, place.left, place.top, Width(place), Height(place), 0,
                        mFormat.depth, InputOutput, mFormat.visual,
                        CWBackPixel | CWBorderPixel | CWBitGravity | CWColormap | CWEventMask, &attributes);
    mFrame = mId;
    mContext = XCreateGC(server.display, mId, 0, nullptr);

    SetOwner(owner);
    // With WM_DELETE_WINDOW, the manager sends a message when the user closes the window, instead
    // of cutting the connection. The ping lets it find out whether the program still answers.
    server.WriteNumbers(mId, "WM_PROTOCOLS", XA_ATOM, {server.Name("WM_DELETE_WINDOW"), server.Name("_NET_WM_PING")});
    server.WriteNumbers(mId, "_NET_WM_PID", XA_CARDINAL, {static_cast<unsigned long>(getpid())});
    // Windows draw their own frames. The 2 says that the third number is valid, and the 0 there means "no decorations".
    server.WriteNumbers(mId, "_MOTIF_WM_HINTS", server.Name("_MOTIF_WM_HINTS"), {2, 0, 0, 0, 0});
    // Passed to SetTraits as both old and new traits, so no difference is found there. The call
    // still sets the override flag and writes the first properties for the manager.
    mTraits.passive = kind == DisplayWindowKind::Popup;
    SetTraits(mTraits);
}

TopWindow::~TopWindow()
{
    XFreeGC(mServer.display, mContext);
    XDestroyWindow(mServer.display, mId);
}

// --- Place and order ------------------------------------------------------------------------------------------------

void TopWindow::Place(const RECT& rect)
{
    const RECT former = mPlace.Wanted();
    mPlace.Ask(rect);
    // SeePlace ignores events for such windows, so no report would ever confirm the place. It
    // counts as reached at once.
    if (mTraits.passive || IsRectEmpty(rect))
        mPlace.See(rect);
    // The hints of a window with fixed size contain that size as minimum and maximum. They must
    // change before the request below, or a manager could hold the window to the old size.
    if (!mTraits.sizable && (Width(former) != Width(rect) || Height(former) != Height(rect)))
        WriteHints();
    const RECT place = Possible(rect);
    // A manager places maximised windows itself, and some would take one that covers the whole monitor for a
    // full-screen window.
    const bool isManaged = mShown && mState.Wanted() == ShownState::Maximised && mServer.HasManager() &&
                           mServer.ManagerKnows("_NET_WM_STATE_MAXIMIZED_VERT");
    if (!isManaged)
        XMoveResizeWindow(mServer.display, mId, place.left, place.top, Width(place), Height(place));
    // The new place may lie on the screen where the old one did not, or the reverse.
    UpdateMapping();
}

// Turns a configure event into a place on the screen and notes it as seen. ReportNews tells the
// listener later.
void TopWindow::SeePlace(const XConfigureEvent& event)
{
    if (mTraits.passive || IsRectEmpty(mPlace.Wanted()))
        return;
    int x = event.x;
    int y = event.y;
    // Events sent by a manager already have screen coordinates, but those from the server are
    // relative to the parent. Inside a frame they must be translated, which costs a round trip.
    if (!event.send_event && mParent != mServer.root) {
        Window child;
        XTranslateCoordinates(mServer.display, mId, mServer.root, 0, 0, &x, &y, &child);
    }
    // If the program wants left = 20000, the server reports 16000. Noting 16000 would look like a
    // move by the manager, so the wanted rectangle is noted instead.
    const RECT place = {x, y, x + event.width, y + event.height};
    // When the server cannot represent the wanted place, the nearest possible one counts as reached.
    mPlace.See(place == Possible(mPlace.Wanted()) ? mPlace.Wanted() : place);
}

// The pointer's place on the screen minus its place in the window gives the window's corner: (500,
// 300) minus (20, 10) is (480, 290).
bool TopWindow::SeePlaceFromMouse(const XEvent& event)
{
    POINT corner;
    switch (event.type) {
    case MotionNotify: corner = {event.xmotion.x_root - event.xmotion.x, event.xmotion.y_root - event.xmotion.y}; break;
    case ButtonPress:
    case ButtonRelease:
        corner = {event.xbutton.x_root - event.xbutton.x, event.xbutton.y_root - event.xbutton.y};
        break;
    case EnterNotify:
    case LeaveNotify:
        corner = {event.xcrossing.x_root - event.xcrossing.x, event.xcrossing.y_root - event.xcrossing.y};
        break;
    default: return false;
    }
    // Compared in the limited form, because the server knows only that one. A window wanted beyond
    // the limit would otherwise seem to have moved with each mouse event.
    const RECT known = Possible(mPlace.Seen());
    if (mTraits.passive || IsRectEmpty(mPlace.Wanted()) || corner == POINT{known.left, known.top})
        return false;
    // Mouse events say nothing about the size, so the known one is kept.
    mPlace.See({corner.x, corner.y, corner.x + known.right - known.left, corner.y + known.bottom - known.top});
    return true;
}

// Puts this window directly below the given one, or on top of all when there is none.
void TopWindow::Restack(const TopWindow* above)
{
    XWindowChanges changes{};
    changes.stack_mode = above ? Below : Above;
    // The server accepts only siblings here. A passive window is a child of the root, so its
    // sibling is the other one's frame. For a managed window, the request may go to the manager,
    // which knows windows by their own ids.
    if (above)
        changes.sibling = mTraits.passive ? above->mFrame : above->mId;
    const unsigned mask = CWStackMode | (above ? CWSibling : 0);
    if (mTraits.passive)
        XConfigureWindow(mServer.display, mId, mask, &changes);
    else
        XReconfigureWMWindow(mServer.display, mId, mServer.screen, mask, &changes);
}

// --- Visibility -----------------------------------------------------------------------------------------------------

void TopWindow::Show(bool visible)
{
    mVisible = visible;
    UpdateMapping();
}

// Has to come before the window is shown, because the manager reads the time of use when the
// window appears. Demanding attention also leaves out the modal state, for which some managers
// would give the focus.
void TopWindow::StayBack()
{
    ComeWithoutFocus();
    DemandAttention(true);
}

// Managers give the focus to windows that appear. The value 0 means that the user has never used this window, which
// prevents that.
void TopWindow::ComeWithoutFocus()
{
    mServer.WriteNumbers(mId, "_NET_WM_USER_TIME", XA_CARDINAL, {0});
}

// Maps or unmaps the window when the program's wish and the place together give a new answer.
// Place and Show both end here, so `mShown` changes nowhere else.
void TopWindow::UpdateMapping()
{
    // A window outside of the screen is unmapped, because a manager would move it into view.
    const RECT screen = {0, 0, DisplayWidth(mServer.display, mServer.screen),
                         DisplayHeight(mServer.display, mServer.screen)};
    RECT seen;
    const bool wanted = mVisible && IntersectRect(&seen, &mPlace.Wanted(), &screen);
    if (wanted == mShown)
        return;
    mShown = wanted;
    if (!wanted) {
        // A hidden window must not leave its bar behind.
        mMinimised.reset();
        if (mTraits.passive)
            XUnmapWindow(mServer.display, mId);
        else
            XWithdrawWindow(mServer.display, mId, mServer.screen);
        return;
    }
    // Both must precede mapping, because the manager reads these properties when it first sees the
    // window.
    WriteHints();
    WriteManagerState();
    if (!mServer.HasManager()) {
        ShowUnmanaged();
        return;
    }
    mState.See(ShownState::Normal); // valid until the manager has read the hints
    // The state was seen as normal just now, so the wanted one is asked for again. A window that
    // starts maximised or minimised gets there through the properties written above.
    ExpectState(mState.Wanted());
    XMapWindow(mServer.display, mId);
}

bool TopWindow::SetState(ShownState state)
{
    const ShownState former = mState.Wanted();
    // PressMinimised returns to this state. A second request to minimise does not overwrite it.
    if (state == ShownState::Minimised && former != state)
        mBeforeMinimised = former;
    ExpectState(state);
    // WriteOwner removes the hint from a minimised window and restores it afterwards, so it
    // depends on the state.
    if (mOwner && state != former)
        WriteOwner();
    // For a hidden window it is enough to remember the state, since UpdateMapping writes it into
    // the properties before mapping.
    if (!mShown || state == former)
        return false;
    if (!mServer.HasManager()) {
        ShowUnmanaged();
        return false;
    }
    if (state == ShownState::Minimised) {
        XIconifyWindow(mServer.display, mId, mServer.screen);
        return false;
    }
    AskManager(state == ShownState::Maximised, "_NET_WM_STATE_MAXIMIZED_VERT", "_NET_WM_STATE_MAXIMIZED_HORZ");
    // ReadState counts full screen as maximised, so restoring must end that as well. Otherwise the
    // window would still be reported as maximised.
    if (state == ShownState::Normal)
        AskManager(false, "_NET_WM_STATE_FULLSCREEN");
    // Mapping is how a client asks a manager to bring back an iconic window; the other changes
    // need only the messages above.
    if (former != ShownState::Minimised)
        return false;
    ComeWithoutFocus();
    // To map a waiting window is, for some managers, to ask for the modal one.
    if (mIsWaiting)
        mServer.Ask(mId, "WM_CHANGE_STATE", {NormalState});
    XMapWindow(mServer.display, mId);
    return true;
}

// With a manager that does not support maximised windows, they are just large, and it will never report that state.
void TopWindow::ExpectState(ShownState state)
{
    mState.Ask(state);
    if (state == ShownState::Maximised && !mServer.ManagerKnows("_NET_WM_STATE_MAXIMIZED_VERT"))
        mState.See(state);
}

// Without a manager, the program itself must offer a way to restore a minimised window, and give the focus to a new
// window.
void TopWindow::ShowUnmanaged()
{
    const bool minimised = mState.Wanted() == ShownState::Minimised;
    // Nobody will report the state, so it counts as reached immediately.
    mState.See(mState.Wanted());
    mMinimised = minimised ? std::make_unique<MinimisedBar>(mServer, mTitle) : nullptr;
    if (minimised) {
        XUnmapWindow(mServer.display, mId);
        return;
    }
    Window focus = None;
    int revert = 0;
    XGetInputFocus(mServer.display, &focus, &revert);
    // Takes the focus only if no other window has it, and keeps an earlier wish. The wish is
    // fulfilled when the server reports the window as mapped.
    mWantsFocus |= !mTraits.passive && (focus == None || focus == PointerRoot || focus == mServer.root);
    XMapWindow(mServer.display, mId);
}

ShownState TopWindow::ReadState()
{
    const std::vector<unsigned long> states = mServer.ReadNumbers(mId, "_NET_WM_STATE");
    const auto has = [&](const char* state) {
        return std::find(states.begin(), states.end(), mServer.Name(state)) != states.end();
    };
    const std::vector<unsigned long> plain = mServer.ReadNumbers(mId, "WM_STATE");
    // Some managers call windows iconic that are only on another desktop, so the newer property counts where it is
    // supported.
    const bool isIconic = !plain.empty() && plain[0] == IconicState && !mServer.ManagerKnows("_NET_WM_STATE_HIDDEN");
    // Checked before the size, because a maximised window that is minimised can carry both states.
    if (has("_NET_WM_STATE_HIDDEN") || isIconic)
        return ShownState::Minimised;
    // Full screen counts as maximised, so that a user who has switched it on with the manager's keys finds a button to
    // restore the window.
    const bool isLarge =
        has("_NET_WM_STATE_FULLSCREEN") || (has("_NET_WM_STATE_MAXIMIZED_VERT") && has("_NET_WM_STATE_MAXIMIZED_HORZ"));
    // A window that is maximised in only one direction counts as normal.
    return isLarge ? ShownState::Maximised : ShownState::Normal;
}

void TopWindow::Activate()
{
    if (mTraits.passive)
        return;
    // The server refuses the focus for a window that is not viewable. The wish waits here until
    // MapNotify calls this method again.
    mWantsFocus = !mMapped;
    if (mWantsFocus)
        return;
    // The 1 says that the request comes from an ordinary application, and the time lets the
    // manager judge whether the user has done something newer elsewhere.
    if (mServer.HasManager() && mServer.ManagerKnows("_NET_ACTIVE_WINDOW"))
        mServer.Ask(mId, "_NET_ACTIVE_WINDOW", {1, static_cast<long>(mServer.Now()), 0});
    else
        XSetInputFocus(mServer.display, mId, RevertToParent, CurrentTime);
}

void TopWindow::DemandAttention(bool isWanted)
{
    if (mTraits.passive || std::exchange(mWantsAttention, isWanted) == isWanted)
        return;
    WriteFocusHints();
    // A window that demands attention does not hold others back, so the hint for its owner may
    // change.
    if (mTraits.modal)
        WriteOwner();
    if (mTraits.modal && mShown && !isWanted) // it came without that state
        AskManager(true, "_NET_WM_STATE_MODAL");
}

void TopWindow::LetGo(bool isWanted)
{
    if (std::exchange(mLetsGo, isWanted) != isWanted && mTraits.modal)
        WriteOwner();
}

// Modal for the group means for each other window with the same group number. Otherwise only the
// direct owner is blocked, not the owner's owner.
bool TopWindow::IsModalFor(const TopWindow& other) const
{
    const bool isInGroup = mTraits.modalForGroup && &other != this && other.mTraits.group == mTraits.group;
    return isInGroup || (mTraits.modal && BelongsTo(other));
}

void TopWindow::SetWaiting(bool isWaiting)
{
    if (std::exchange(mIsWaiting, isWaiting) != isWaiting)
        WriteFocusHints();
}

// --- What a manager should know -------------------------------------------------------------------------------------

void TopWindow::SetOwner(Window owner)
{
    if (std::exchange(mOwner, owner) != owner)
        WriteOwner();
}

// Some managers can minimise a window only together with its owner. The user may want to see the owner meanwhile.
void TopWindow::WriteOwner()
{
    const bool isMinimised = mState.Wanted() == ShownState::Minimised;
    // A manager puts a new window on the workspace of its owner, so it reads that one first.
    const bool mayHold = mMapped && !isMinimised && !mWantsAttention && !mLetsGo;
    // Holds uses this result, so WriteOwner must run again whenever one of these conditions
    // changes. That is why mapping, attention, state, traits and LetGo lead here.
    mHolds = mTraits.modal && mayHold && mServer.LeadsToModal();
    // The root window stands for all windows of the group.
    if (mOwner && !isMinimised)
        XSetTransientForHint(mServer.display, mId, mHolds && mTraits.modalForGroup ? mServer.root : mOwner);
    else
        XDeleteProperty(mServer.display, mId, XA_WM_TRANSIENT_FOR);
}

void TopWindow::SetTraits(const WindowTraits& traits)
{
    // Exchanged first, because the methods called below read `mTraits` and must find the new
    // values.
    const WindowTraits former = std::exchange(mTraits, traits);
    XSetWindowAttributes attributes{};
    // A manager leaves windows with this flag alone. It takes effect the next time the window is
    // mapped.
    attributes.override_redirect = traits.passive;
    XChangeWindowAttributes(mServer.display, mId, CWOverrideRedirect, &attributes);
    if (traits.modal != former.modal || traits.modalForGroup != former.modalForGroup)
        WriteOwner();
    if (traits.group != former.group)
        WriteFocusHints();
    // An empty input shape contains no pixel that could take the mouse, so clicks reach whatever
    // lies below.
    const Region nothing;
    if (traits.letsMouseThrough != former.letsMouseThrough)
        mServer.SetShape(mId, ShapeInput, traits.letsMouseThrough ? &nothing : nullptr);
    // Before mapping, the client writes the state property itself. Afterwards it belongs to the
    // manager, which must be asked for each change.
    if (!mShown) {
        WriteManagerState();
        return;
    }
    if (traits.topmost != former.topmost)
        AskManager(traits.topmost, "_NET_WM_STATE_ABOVE");
    if (traits.tool != former.tool)
        AskManager(traits.tool, "_NET_WM_STATE_SKIP_TASKBAR", "_NET_WM_STATE_SKIP_PAGER");
    if (traits.modal != former.modal)
        AskManager(traits.modal, "_NET_WM_STATE_MODAL");
    if (traits.sizable != former.sizable)
        WriteHints();
}

// Replaces the whole list, so it must be called only while the window is not mapped. Otherwise it
// would erase states that the manager has set.
void TopWindow::WriteManagerState()
{
    std::vector<unsigned long> states;
    const auto add = [&](bool on, std::initializer_list<const char*> names) {
        for (const char* name : names)
            if (on)
                states.push_back(mServer.Name(name));
    };
    add(mTraits.topmost, {"_NET_WM_STATE_ABOVE"});
    add(mTraits.tool, {"_NET_WM_STATE_SKIP_TASKBAR", "_NET_WM_STATE_SKIP_PAGER"});
    // Some managers give the focus to each modal window that appears, though the user types in another program.
    add(mTraits.modal && !mWantsAttention, {"_NET_WM_STATE_MODAL"});
    add(mState.Wanted() == ShownState::Maximised, {"_NET_WM_STATE_MAXIMIZED_VERT", "_NET_WM_STATE_MAXIMIZED_HORZ"});
    mServer.WriteNumbers(mId, "_NET_WM_STATE", XA_ATOM, states);
    const char* const type = mTraits.passive ? "_NET_WM_WINDOW_TYPE_POPUP_MENU"
                             : mTraits.tool  ? "_NET_WM_WINDOW_TYPE_UTILITY"
                                             : "_NET_WM_WINDOW_TYPE_NORMAL";
    mServer.WriteNumbers(mId, "_NET_WM_WINDOW_TYPE", XA_ATOM, {mServer.Name(type)});
}

// One message can change two states, so both directions of maximising change in a single step. The
// first number is 1 to add and 0 to remove; the last one names an ordinary application as the
// source.
void TopWindow::AskManager(bool on, const char* first, const char* second)
{
    mServer.Ask(mId, "_NET_WM_STATE",
                {on, static_cast<long>(mServer.Name(first)), second ? static_cast<long>(mServer.Name(second)) : 0, 1});
}

void TopWindow::WriteFocusHints()
{
    XWMHints hints = FocusHints();
    XSetWMHints(mServer.display, mId, &hints);
}

// Builds the complete structure, because writing it replaces the whole property. WriteHints and
// WriteFocusHints share it so that neither drops what the other wrote.
XWMHints TopWindow::FocusHints() const
{
    XWMHints hints{};
    hints.flags = InputHint | StateHint | (mTraits.group ? WindowGroupHint : 0) | (mWantsAttention ? XUrgencyHint : 0);
    hints.input = !mIsWaiting;
    hints.window_group = mServer.GroupLeader(mTraits.group);
    // Managers read this at the first mapping, so a window can start minimised.
    hints.initial_state = mState.Wanted() == ShownState::Minimised ? IconicState : NormalState;
    return hints;
}

void TopWindow::WriteHints()
{
    const RECT place = Possible(mPlace.Wanted());
    XSizeHints size{};
    // Claiming that the user chose the place keeps managers from choosing one of their own.
    size.flags = USPosition | PPosition | USSize | PSize | PWinGravity;
    size.x = place.left;
    size.y = place.top;
    size.width = static_cast<int>(Width(place));
    size.height = static_cast<int>(Height(place));
    size.win_gravity = NorthWestGravity;
    // Equal limits forbid resizing: a window of 300 by 200 gets 300 by 200 as both minimum and
    // maximum.
    if (!mTraits.sizable) {
        size.flags |= PMinSize | PMaxSize;
        size.min_width = size.max_width = size.width;
        size.min_height = size.max_height = size.height;
    }
    XWMHints hints = FocusHints();
    XClassHint name{program_invocation_short_name, program_invocation_short_name};
    // The null arguments leave the title alone, which SetTitle writes.
    XSetWMProperties(mServer.display, mId, nullptr, nullptr, nullptr, 0, &size, &hints, &name);
}

void TopWindow::SetTitle(std::u16string_view title)
{
    // Kept for the bar that ShowUnmanaged creates.
    mTitle = title;
    std::string text = Utf8FromWide(title);
    mServer.WriteText(mId, "_NET_WM_NAME", "UTF8_STRING", text);
    if (std::ranges::all_of(title, [](char16_t character) { return character < 0x80; })) {
        XStoreName(mServer.display, mId, text.c_str()); // is faster, because it needs no tables of the locale
        return;
    }
    char* list = text.data();
    XTextProperty old{};
    // A positive result counts characters that could not be converted, and the property is still
    // usable. Negative results are failures.
    if (Xutf8TextListToTextProperty(mServer.display, &list, 1, XStdICCTextStyle, &old) >= 0)
        XSetWMName(mServer.display, mId, &old);
    XFree(old.value);
}

void TopWindow::SetIcon(HICON icon)
{
    // Icons of different widths are kept side by side, and one of the same width replaces the
    // former. No icon clears them all.
    if (auto found = icon ? FindIcon(icon) : nullptr)
        mIcons[found->picture.width] = std::move(found);
    else
        mIcons.clear();
    mIconsAreNew = true;
}

bool TopWindow::WriteIcons()
{
    const bool isWaiting = mShown && !mMapped; // the first picture of the window is more urgent
    // The order matters: while the window waits for its first picture, the flag is not reset, so a
    // later call still writes the icons.
    if (isWaiting || !std::exchange(mIconsAreNew, false))
        return false;
    // The property is one sequence of width, height and pixels for each icon. An icon of 16 by 16
    // takes 2 + 256 = 258 numbers. Xlib wants each in an unsigned long, even where that has 64
    // bits.
    std::vector<unsigned long> numbers;
    for (const auto& [width, icon] : mIcons) {
        const Picture& picture = icon->picture;
        numbers.insert(numbers.end(), {static_cast<unsigned long>(width), static_cast<unsigned long>(picture.height)});
        numbers.insert(numbers.end(), picture.pixels.begin(), picture.pixels.end());
    }
    mServer.WriteNumbers(mId, "_NET_WM_ICON", XA_CARDINAL, numbers);
    return true;
}

void TopWindow::SetShape(const Region* shape)
{
    mServer.SetShape(mId, ShapeBounding, shape);
}

void TopWindow::Move(const PictureMove& move)
{
    // NextRequest gives the serial number that XCopyArea below will have, so no other request may
    // come between them. The exposure events of the copy carry the same number, by which Handle
    // finds the move again.
    damage.Unite(mMoves.Follow(move, damage, mMapped ? NextRequest(mServer.display) : 0));
    // An unmapped window has no pixels on the server to copy, so the target area no longer counts
    // as sent.
    if (!mMapped) {
        sent.Lose(move.To());
        return;
    }
    XCopyArea(mServer.display, mId, mId, mContext, move.from.left, move.from.top, Width(move.from), Height(move.from),
              move.To().left, move.To().top);
    sent.Move(move);
}

// Both steps belong together: the area must be drawn again, and its old pixels must not be taken
// for present on the server.
void TopWindow::Lose(const Region& area)
{
    damage.Unite(area);
    sent.Lose(area);
}

// --- Events ---------------------------------------------------------------------------------------------------------

// Returns the window directly below the root: the manager's frame, or this window itself.
Window TopWindow::FindFrame() const
{
    Window frame = mId;
    // Climbs from the parent until the next one is the root. With a window in an inner and an
    // outer frame, the result is the outer one.
    for (Window parent = mParent; parent && parent != mServer.root;) {
        frame = parent;
        Window root = 0;
        Window* children = nullptr;
        unsigned count = 0;
        // Fails when the frame has vanished meanwhile. The window itself then stands in for it.
        if (!XQueryTree(mServer.display, frame, &root, &parent, &children, &count))
            return mId;
        XFree(children);
    }
    return frame;
}

bool TopWindow::Handle(const XEvent& event)
{
    switch (event.type) {
    case Expose: {
        const XExposeEvent& area = event.xexpose;
        // The serial is that of the last request the server had processed, so it shows which
        // copies were still under way when the area was lost.
        Lose(mMoves.Lost({area.x, area.y, area.x + area.width, area.y + area.height}, area.serial));
        uncovered = true;
        return true;
    }
    case GraphicsExpose: {
        const XGraphicsExposeEvent& area = event.xgraphicsexpose;
        Lose(mMoves.Lost({area.x, area.y, area.x + area.width, area.y + area.height}, area.serial));
        // One copy can cause several of these events, and a count of 0 marks the last. Until then
        // the move is still needed.
        if (area.count == 0)
            mMoves.Forget(area.serial);
        return true;
    }
    // The copy uncovered nothing, and this is the only event it causes.
    case NoExpose: mMoves.Forget(event.xnoexpose.serial); return true;
    case ConfigureNotify: SeePlace(event.xconfigure); return true;
    case ReparentNotify:
        // Must be set first, because FindFrame starts from it.
        mParent = event.xreparent.parent;
        mFrame = FindFrame();
        return true;
    case MapNotify:
        // Must be set first, because WriteOwner and Activate both read it. A modal window begins
        // to hold others only now.
        mMapped = true;
        if (mTraits.modal)
            WriteOwner();
        if (mWantsFocus)
            Activate();
        return true;
    case UnmapNotify: mMapped = false; return true;
    case PropertyNotify:
        // The state depends on both properties together, so ReadState reads them anew whichever
        // has changed.
        if (mShown &&
            (event.xproperty.atom == mServer.Name("_NET_WM_STATE") || event.xproperty.atom == mServer.Name("WM_STATE")))
            mState.See(ReadState());
        return true;
    default: return false;
    }
}

std::optional<RealTime> TopWindow::ReportNews(DisplayListener& listener, RealTime now)
{
    if (!mShown || mTraits.passive)
        return {};
    // The state is reported first, because the program then remembers the old place as the one to restore.
    const ShownState knownState = mState.Wanted();
    if (const std::optional<ShownState> newState = mState.TakeNews(now)) {
        // The hint was removed while the window was minimised, and for a modal window the state
        // also decides whether it holds others.
        if (mOwner && (knownState == ShownState::Minimised || mTraits.modal))
            WriteOwner();
        listener.OnStateChanged(handle, knownState, *newState);
    }
    // A copy, so that the listener still gets the former place after the news is taken.
    const RECT knownPlace = mPlace.Wanted();
    if (const std::optional<RECT> newPlace = mPlace.TakeNews(now))
        listener.OnPlaced(handle, knownPlace, *newPlace);
    // Asked only after the listener has run, since it may have changed the state or place. The
    // earlier time wins, and no time means that nothing is pending.
    const std::optional<RealTime> state = mState.Due();
    const std::optional<RealTime> place = mPlace.Due();
    if (state && place)
        return std::min(*state, *place);
    return state ? state : place;
}

bool TopWindow::PressMinimised(Window bar)
{
    // A click on any other window is not for this one, so the caller can try the next.
    if (!mMinimised || mMinimised->Id() != bar)
        return false;
    mMinimised.reset();
    // Noted as seen rather than asked for, because the user made this change and not the program.
    // ReportNews can then pass it on.
    mState.See(mBeforeMinimised);
    // The focus must wait for MapNotify, because the window is not viewable yet.
    mWantsFocus = true;
    XMapWindow(mServer.display, mId);
    return true;
}

} // namespace platform::x11
