// The strip above a print preview: printing, closing, turning pages, and how large they are shown.
#pragma once

#include "editors/engine/rte_control.h"

namespace client {

class C_RtePreviewBar : public CWnd
{
public:
    // Servers and tests find the buttons by these numbers.
    enum : int32_t { kCloseButton = 898, kPrintButton = 907, kBackButton = 1001, kNextButton, kZoomBox };

    explicit C_RtePreviewBar(C_BaseRteEditCtrl& editor)
        : mEditor(editor)
    {
    }

    BOOL CreateBar(CWnd& parent, int32_t id);
    static int32_t GetBarHeight();
    void SetPreviewButtons(bool print, bool close);
    void Update(); // called when another page is shown

protected:
    void OnPaint() override;
    void OnSize(UINT, int, int) override { PlaceButtons(); }
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;

private:
    void PlaceButtons();

    C_BaseRteEditCtrl& mEditor;
    int32_t mTextLeft = 0;
    std::u16string mText;
};

} // namespace client
