// Internal: a strip of tabs with the frame of a page below (or above) it.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/tab.h"
#include "platform/draw/scaled.h"

#include <vector>

namespace platform {

class TabControl : public Control
{
public:
    using Control::Control;

private:
    struct Tab
    {
        std::u16string text;
        int image = -1;
        LPARAM data = 0;
        RECT rect; // empty when the tab is scrolled out of view
        int row = 0;
        bool isCut = false; // has less room than it needs
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT OnTabMessage(UINT message, WPARAM wParam, LPARAM lParam);
    int Count() const { return static_cast<int>(mTabs.size()); }
    bool Has(int index) const { return index >= 0 && index < Count(); }
    static void Take(Tab& tab, const TCITEM& item);
    void SetCurrent(int index);
    void BringCurrentIntoSight(); // the whole tab, if it was scrolled away
    void Choose(int index);       // called for the user's choice

    int TabHeight() const;
    int WidthOf(const FontMeasure& font, const Tab& tab) const;
    void LayOut();
    void LayOutRows(const FontMeasure& font, int room);
    void LayOutRow(const FontMeasure& font, int room);
    int FirstBeside(const FontMeasure& font, int last) const; // the first tab from which all up to `last` fit
    void ShowArrows(int room, int lastFirst);
    void AdjustRect(RECT& rect, bool fromPage) const;
    int HitTest(POINT point) const;

    void Draw(HDC dc, const RECT& client) override;
    void DrawTab(HDC dc, int index) const;
    void DrawLabel(HDC dc, int index) const;

    std::vector<Tab> mTabs;
    int mCurrent = -1;
    int mFirst = 0; // the first tab that is not scrolled away
    int mRows = 1;
    SIZE mTabSize; // 0: the size that texts and pictures need
    SIZE mPadding = {Scaled(6), Scaled(3)};
    HIMAGELIST mImages = 0;
    HWND mArrows = 0;
    int mHot = -1;
};

} // namespace platform
