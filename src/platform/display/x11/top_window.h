// One top-level window on the server: its place, state and order, and what a window manager should know of it.
#pragma once

#include "platform/display/display.h"
#include "platform/display/x11/minimised_bar.h"
#include "platform/display/x11/moves.h"
#include "platform/display/x11/sent_pixels.h"
#include "platform/display/x11/wish.h"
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
    Window Frame() const { return mFrame; } // what lies directly on the screen
    GC Context() const { return mContext; }
    const PixelFormat& Format() const { return mFormat; }
    uint32_t Background() const { return mBackground; }
    bool IsPassive() const { return mManners.passive; }
    bool IsTopmost() const { return mManners.topmost; }
    bool BelongsTo(const TopWindow& other) const { return mOwner == other.mId; }
    bool IsOnScreen() const { return mMapped; }
    const RECT& Rect() const { return mPlace.Wanted(); }

    // --- What the program says ---

    void Place(const RECT& rect);
    void Restack(const TopWindow* above);
    void Show(bool visible);
    void Activate();
    void LeaveFocus() { mWantsFocus = false; } // another window was activated since
    void SetManners(const WindowManners& manners);
    void SetState(ShownState state);
    void SetTitle(std::u16string_view title);
    void SetIcon(HICON icon);
    bool WriteIcons(); // true when there were new ones; large, and less urgent than anything else
    void SetShape(const Region* shape);

    // --- What the server says ---

    // True when the event is no business of anybody else.
    bool Handle(const XEvent& event);
    // Tells what the window manager has changed. Answers when to ask again.
    std::optional<RealTime> ReportNews(DisplayListener& listener, RealTime now);

    // A press on the bar that stands for this window.
    bool PressMinimised(Window bar);

    // Moves the pixels that the server has.
    void Move(const PictureMove& move);
    void NoteDrawn(const RECT& area, unsigned moves) { mMoves.NoteDrawn(area, moves); }

    Region damage; // has changed, or was uncovered, since it was last drawn
    bool uncovered = false;
    SentPixels sent;

private:
    void Lose(const Region& area);
    void UpdateMapping();
    void ShowUnmanaged();
    void ExpectState(ShownState state);
    ShownState ReadState();
    void WriteHints();
    void WriteManagerState(); // for a manager that has yet to see the window
    void AskManager(bool on, const char* first, const char* second = nullptr);
    Window FindFrame() const;
    void SeePlace(const XConfigureEvent& event);

    Server& mServer;
    PixelFormat mFormat;
    uint32_t mBackground = 0; // where the program has drawn nothing yet
    Window mId = 0;
    const Window mOwner;
    Window mParent = 0; // the manager puts windows into frames of its own
    Window mFrame = 0;  // the outermost of them, or the window itself
    GC mContext = nullptr;
    WindowManners mManners;
    Moves mMoves;
    Wish<RECT> mPlace;
    Wish<ShownState> mState;
    bool mVisible = false; // for the program
    bool mShown = false;   // visible, and not only beyond the edge of the screen
    bool mMapped = false;  // on the screen, as the server says
    bool mWantsFocus = false;
    std::u16string mTitle;
    std::unique_ptr<MinimisedBar> mMinimised;
    ShownState mBeforeMinimised = ShownState::Normal;
    std::map<int, std::shared_ptr<const Icon>> mIcons; // by width
    bool mIconsAreNew = false;
};

} // namespace platform::x11
