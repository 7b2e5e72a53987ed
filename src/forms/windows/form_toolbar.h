// The row of buttons that a form can have below its menu: items of that menu once more, as the server chose them.
#pragma once

#include "base/client.h"
#include "base/text/strings.h"

#include "platform/framework/floating_toolbar.h"

#include <array>
#include <vector>

namespace client {

class C_Client__MenuItemV700;
class C_GDIImage;
class C_Fe_FormBase;

struct S_ToolbarButton
{
    static constexpr int32_t kSeparator = 0x40000000;
    static constexpr int32_t kNoMenu = INT32_MIN; // or -1, behind a button without an arrow

    int32_t item = kSeparator;
    int32_t dropDownItem = -1; // whose menu the arrow beside the button opens
    // Copied from the menu item.
    std::array<int32_t, 2> graphics{-1, -1};
    C_StringU text = {};
    friend bool operator==(const S_ToolbarButton&, const S_ToolbarButton&) = default;
};

// Makes buttons of the server's list. A negative value gives the last button before it a menu; separators between the
// two are left out.
std::vector<S_ToolbarButton> ArrangeToolbar(const std::vector<int32_t>& description);

class C_FormToolbar : public CFloatingToolBar
{
public:
    explicit C_FormToolbar(C_Fe_FormBase& form)
        : mForm(form)
    {
    }
    ~C_FormToolbar() override;

    // Large buttons have their texts below the pictures.
    void Build(CWnd& frame, std::vector<S_ToolbarButton> buttons, bool largeButtons);
    int32_t GetRoom(); // the height that it takes from the form; 0 while it floats
    C_StringU GetTipAt(POINT point) const;

protected:
    // Buttons are enabled and checked as their items are.
    void OnUpdateCmdUI(CCmdTarget* target, BOOL disableIfNobodyAnswers) override;
    BOOL OnReflectedNotify(NMHDR* header, LRESULT* result) override;

private:
    enum Look { kUsual, kDisabled };

    const C_Client__MenuItemV700* FindItem(int32_t item) const;
    void BuildImageList(Look look);
    C_GDIImage* FindImage(const C_Client__MenuItemV700& item, Look look) const;
    HBITMAP DrawButtonImage(const C_Client__MenuItemV700* item, Look look);

    C_Fe_FormBase& mForm;
    std::vector<S_ToolbarButton> mButtons;
    CSize mImageSize{16, 16};
    std::array<HIMAGELIST, 2> mImages{}; // by look
};

} // namespace client
