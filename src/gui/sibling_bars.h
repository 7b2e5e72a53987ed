// Scroll bars for a view that has none in its frame. They lie over the view as windows of the view's parent, and show
// only while the mouse is over the view or over something in it.
#pragma once

#include "gui/scroll_bar.h"

#include <array>
#include <memory>

namespace client {

class C_Gui_ScrollView;

class C_Gui_SiblingBars
{
public:
    // Without `shown` the view scrolls, but its bars are never seen.
    C_Gui_SiblingBars(C_Gui_ScrollView& view, bool shown)
        : mView(view)
        , mbShown(shown)
    {
    }
    ~C_Gui_SiblingBars() { Destroy(); }
    C_Gui_SiblingBars(const C_Gui_SiblingBars&) = delete;
    C_Gui_SiblingBars& operator=(const C_Gui_SiblingBars&) = delete;

    // `bar` is SB_HORZ or SB_VERT.
    bool IsEnabled(int bar) const { return mSides[static_cast<size_t>(bar)].isEnabled; }
    void Enable(int bar, bool on);
    SCROLLINFO GetInfo(int bar) const;
    void SetInfo(int bar, const SCROLLINFO& info); // only the members that its mask names
    bool Owns(const CWnd* window) const;

    void Show(bool on);
    void Place();
    void Destroy();

    // Shows and hides the bars of all views. To be called whenever the mouse may have come somewhere else.
    static void FollowMouse();

private:
    struct S_Side
    {
        bool isEnabled = false;
        SCROLLINFO info;
        std::unique_ptr<C_Gui__SnapshotScrollbar> window;
    };

    void CreateBar(int bar);
    void PlaceWindow(CWnd& window, const CRect& rect);

    C_Gui_ScrollView& mView;
    const bool mbShown;
    bool mbMouseOver = false;
    std::array<S_Side, 2> mSides;
    std::unique_ptr<CWnd> mCorner; // between two bars
};

} // namespace client
