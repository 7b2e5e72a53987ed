// One top-level window on the server: its place, state and order, and its properties for the window manager.
#pragma once

#include "platform/display/display.h"
#include "platform/display/x11/managed_value.h"
#include "platform/display/x11/minimised_bar.h"
#include "platform/display/x11/moves.h"
#include "platform/display/x11/sent_pixels.h"
#include "platform/draw/icons.h"

#include <map>
#include <memory>
#include <string_view>

namespace platform::x11 {

class TopWindow
{
public:
    TopWindow(Server& server, HWND handle, DisplayWindowKind kind, Window owner, const RECT& rect);
    ~TopWindow();
    TopWindow(const TopWindow&) = delete;
    TopWindow& operator=(const TopWindow&) = delete;

    const HWND handle;
    const DisplayWindowKind kind;
    Window Id() const { return mId; }
    Window Frame() const { return mFrame; } // the window directly below the root window
    GC Context() const { return mContext; }
    const PixelFormat& Format() const { return mFormat; }
    uint32_t Background() const { return mBackground; }
    bool IsPassive() const { return mTraits.passive; }
    bool IsTopmost() const { return mTraits.topmost; }
    bool BelongsTo(const TopWindow& other) const { return mOwner == other.mId; }
    Window Owner() const { return mOwner; }
    bool IsModalFor(const TopWindow& other) const;
    bool Holds(const TopWindow& other) const { return mHolds && mShown && IsModalFor(other); } // the other one waits
    bool IsOnScreen() const { return mMapped; }
    const RECT& Rect() const { return mPlace.Wanted(); }

    // --- Calls of the program ---

    void Place(const RECT& rect);
    void Restack(const TopWindow* above);
    void Show(bool visible);
    // Keeps it from getting the focus when it is shown next, because the user works in another program. It wants
    // attention instead.
    void StayBack();
    void Activate();
    void DemandAttention(bool isWanted); // until the user comes to the window
    void LetGo(bool isWanted);           // nothing waits for this window any more, because it is about to close
    // A waiting window takes no keyboard, so managers pass over it, and lead from its button to the modal window.
    void SetWaiting(bool isWaiting);
    void SetOwner(Window owner);
    void LeaveFocus() { mWantsFocus = false; } // another window was activated since
    void SetTraits(const WindowTraits& traits);
    bool SetState(ShownState state); // true: the window was minimised and comes back
    void SetTitle(std::u16string_view title);
    void SetIcon(HICON icon);
    bool WriteIcons(); // returns true when there were new ones; they are large and can wait until nothing else is to do
    void SetShape(const Region* shape);

    // --- Events of the server ---

    // Returns true when the event needs no further handling.
    bool Handle(const XEvent& event);
    // Some managers move windows without telling, but mouse events have places in the window and on the screen. Returns
    // true when the window has moved.
    bool SeePlaceFromMouse(const XEvent& event);
    // Reports changes that the window manager has made. Returns when to call this again.
    std::optional<RealTime> ReportNews(DisplayListener& listener, RealTime now);

    // Handles a click on the bar that represents this minimised window.
    bool PressMinimised(Window bar);

    // Moves the pixels on the server.
    void Move(const PictureMove& move);
    void NoteDrawn(const RECT& area, unsigned moves) { mMoves.NoteDrawn(area, moves); }

    Region damage; // the area that has changed or was uncovered since it was last drawn
    bool uncovered = false;
    SentPixels sent;

private:
    void Lose(const Region& area);
    void UpdateMapping();
    void ComeWithoutFocus();
    void ShowUnmanaged();
    void ExpectState(ShownState state);
    ShownState ReadState();
    void WriteHints();
    void WriteOwner();
    XWMHints FocusHints() const;
    void WriteFocusHints();
    void WriteManagerState(); // these are read by a manager when it first sees the window
    void AskManager(bool on, const char* first, const char* second = nullptr);
    Window FindFrame() const;
    void SeePlace(const XConfigureEvent& event);

    Server& mServer;
    PixelFormat mFormat;
    uint32_t mBackground = 0; // shown where the program has not drawn yet
    Window mId = 0;
    Window mOwner = None;
    Window mParent = 0; // the manager may put windows into its own frames
    Window mFrame = 0;  // the outermost frame, or the window itself
    GC mContext = nullptr;
    WindowTraits mTraits;
    Moves mMoves;
    ManagedValue<RECT> mPlace;
    ManagedValue<ShownState> mState;
    bool mVisible = false; // the program shows it
    bool mShown = false;   // visible, and at least partly on the screen
    bool mMapped = false;  // on the screen according to the server
    bool mWantsFocus = false;
    bool mWantsAttention = false;
    bool mHolds = false;
    bool mLetsGo = false;
    bool mIsWaiting = false;
    std::u16string mTitle;
    std::unique_ptr<MinimisedBar> mMinimised;
    ShownState mBeforeMinimised = ShownState::Normal;
    std::map<int, std::shared_ptr<const Icon>> mIcons; // by width
    bool mIconsAreNew = false;
};

} // namespace platform::x11
