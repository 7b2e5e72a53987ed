// The bar of buttons: the built-in toolbar control, which stands in a frame like any other bar.
#include "platform/framework/toolbar.h"

#include "platform/controls/controls.h"
#include "platform/controls/image_list.h"
#include "platform/controls/toolbar.h"
#include "platform/draw/scaled.h"

namespace platform {

namespace {

// Shows the state of a command on its button.
class ButtonState final : public CCmdUI
{
public:
    ButtonState(CToolBar* bar, int index)
        : CCmdUI(bar->GetItemID(index))
    {
        // The button messages sent by Show go to this bar, and they name the button by its
        // command, not by its index.
        m_pOther = bar;
    }
    void Enable(BOOL on) override
    {
        CCmdUI::Enable(on);
        Show(TBSTATE_ENABLED, on);
    }
    void SetCheck(int check) override
    {
        // Each call sets both bits, so the states exclude each other: 0 clears both, 1 leaves just
        // the checked one, 2 just the indeterminate one.
        Show(TBSTATE_CHECKED, check == 1);
        Show(TBSTATE_INDETERMINATE, check == 2);
    }

private:
    void Show(BYTE bit, BOOL on)
    {
        const LRESULT state = m_pOther->SendMessage(TB_GETSTATE, m_nID);
        const LRESULT next = on ? state | bit : state & ~LRESULT{bit};
        // TB_GETSTATE gives -1 when no button has the command, and then nothing is written. An
        // unchanged state is not sent again. Checking an enabled button turns 0x04 into 0x05.
        if (state >= 0 && next != state)
            m_pOther->SendMessage(TB_SETSTATE, m_nID, next);
    }
};

TBBUTTON ButtonAt(const CToolBar& bar, int index)
{
    TBBUTTON button;
    bar.SendMessage(TB_GETBUTTON, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&button));
    return button;
}

} // namespace

CToolBar::~CToolBar()
{
    // The toolbar control does not destroy an image list that it was given, so the bar has to.
    ImageList_Destroy(mImages);
}

BOOL CToolBar::Create(CWnd* parent, DWORD style, int id)
{
    return CreateEx(parent, TBSTYLE_FLAT, style, {}, id);
}

BOOL CToolBar::CreateEx(CWnd* parent, DWORD controlStyle, DWORD style, const CRect& borders, int id)
{
    // Style and borders are stored before the window is created, because messages sent during
    // creation already reach the bar.
    SetBarStyle(style & CBRS_ALL);
    SetBorders(borders.left, borders.top, borders.right, borders.bottom);
    RegisterControls();
    // The CBRS_ bits share their values with window and control styles: CBRS_BORDER_BOTTOM is
    // 0x800, as is TBSTYLE_FLAT. So they are masked out first, and the control's own style is
    // added afterwards.
    return CWnd::Create(TOOLBARCLASSNAME, nullptr, (style & ~CBRS_ALL) | controlStyle, {}, parent, id);
}

BOOL CToolBar::SetButtons(std::span<const UINT> commands)
{
    // The first button is deleted until none is left. If a deletion fails, the remaining buttons
    // stay and the new ones are not added.
    while (GetButtonCount() > 0)
        if (!SendMessage(TB_DELETEBUTTON, 0))
            return FALSE;
    std::vector<TBBUTTON> buttons;
    int image = 0;
    for (const UINT command : commands) {
        TBBUTTON button;
        button.idCommand = static_cast<int>(command);
        button.fsStyle = command == ID_SEPARATOR ? TBSTYLE_SEP : TBSTYLE_BUTTON;
        // For a separator iBitmap is its width, and the picture number does not advance. Two
        // commands with a 0 between them get the pictures 0 and 1.
        button.iBitmap = command == ID_SEPARATOR ? Scaled(8) : image++;
        buttons.push_back(button);
    }
    return buttons.empty() || SendMessage(TB_ADDBUTTONS, buttons.size(), reinterpret_cast<LPARAM>(buttons.data()));
}

BOOL CToolBar::SetBitmap(HBITMAP strip)
{
    // The strip is cut by the size from SetSizes, so a size other than the default has to be set
    // before this call.
    const HIMAGELIST images = ImageList_Create(mImage.cx, mImage.cy, ILC_COLOR32, 0, 8);
    if (ImageList_Add(images, strip, 0) < 0) {
        ImageList_Destroy(images);
        return FALSE;
    }
    // ImageList_Add has copied the pixels, so the strip can go. On the failure path above it still
    // belongs to the caller.
    DeleteObject(strip);
    SendMessage(TB_SETIMAGELIST, 0, images);
    // The former list is destroyed after the control has received the new one, so the control does
    // not hold a list that is gone.
    ImageList_Destroy(std::exchange(mImages, images));
    return TRUE;
}

void CToolBar::SetSizes(CSize button, CSize image)
{
    mImage = image;
    const auto pack = [](CSize size) { return MAKELPARAM(size.cx, size.cy); };
    SendMessage(TB_SETBITMAPSIZE, 0, pack(image));
    SendMessage(TB_SETBUTTONSIZE, 0, pack(button));
}

int CToolBar::GetButtonCount() const
{
    return static_cast<int>(SendMessage(TB_BUTTONCOUNT));
}

UINT CToolBar::GetItemID(int index) const
{
    return static_cast<UINT>(ButtonAt(*this, index).idCommand);
}

void CToolBar::GetItemRect(int index, RECT* rect) const
{
    *rect = {};
    SendMessage(TB_GETITEMRECT, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(rect));
}

void CToolBar::SetButtonStyle(int index, UINT style)
{
    TBBUTTON button = ButtonAt(*this, index);
    button.fsStyle = static_cast<BYTE>(style);
    SendMessage(TB_SETBUTTONINFO, static_cast<WPARAM>(index), reinterpret_cast<LPARAM>(&button));
}

CSize CToolBar::CalcFixedLayout(BOOL, BOOL)
{
    CSize size;
    SendMessage(TB_GETMAXSIZE, 0, reinterpret_cast<LPARAM>(&size));
    // Adds the room that frame and gripper take around the buttons.
    const CRect whole(0, 0, 1000, 1000);
    // A large sample rectangle shows what the frame costs: if 990 by 996 remains of 1000 by 1000,
    // the bar becomes 10 wider and 4 higher than its buttons.
    CRect inside = whole;
    CalcInsideRect(inside);
    return size + (whole.Size() - inside.Size());
}

void CToolBar::OnUpdateCmdUI(CCmdTarget* target, BOOL disableIfNobodyAnswers)
{
    // The count is asked for in each round, so the index stays in range even if an update removes
    // buttons.
    for (int index = 0; index < GetButtonCount(); ++index)
        if (ButtonState state(this, index); state.m_nID != ID_SEPARATOR)
            state.DoUpdate(target, disableIfNobodyAnswers);
}

} // namespace platform
