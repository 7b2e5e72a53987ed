// Menus that the client draws itself, with pictures, shortcuts at the right edge, and descriptions.
//
// The owner keeps the list of items and the menu as long as the menu is open, and passes the messages of its window to
// HandleBmpMenuMessage.
#pragma once

#include "gui/menu_palette.h"

#include "base/records/containers.h"
#include "platform/framework/menu.h"

#include <functional>
#include <span>

namespace client {

class C_GDIImage;
class C_Gui__BmpMenuBase;

// The caption without the "&" that marks the letter to press.
C_StringU GetPlainCaption(const C_StringU& caption);

class C_Gui__BmpMenuItem : public C_LibID
{
public:
    // The bits are those that the server sends.
    enum State : uint32_t {
        kChecked = 0x100000,
        kDisabled = 0x200000,
        kSeparator = 0x400000,
        kImageAtOwnSize = 0x4000000,
    };

    // "^" or a tab separates the caption from the name of the shortcut.
    C_Gui__BmpMenuItem(int32_t id, const C_StringU& text, C_Gui__BmpMenuItem* parent, C_Gui__BmpMenuBase& menu);
    ~C_Gui__BmpMenuItem() override;

    C_Gui__BmpMenuItem* GetParent() const { return mParent; }
    bool Has(State bit) const { return state & bit; }
    bool MatchesCaptionPath(std::span<const C_StringU> path) const;
    char16_t GetMnemonic() const; // in lower case; 0 for none
    // Empty while the item's menu is closed.
    RECT GetScreenRect() const;

    // Null: the item has no picture. Size 0: the picture comes in its own size.
    C_GDIImage* GetImage(bool disabled, int32_t size = 0) const;

    C_StringU caption;
    C_StringU accelerator;
    C_StringU description; // only menus with large pictures show it
    int32_t graphicId = 0;
    int32_t disabledGraphicId = -1; // -1: the greyed normal picture
    uint32_t state = 0;
    std::unique_ptr<C_Gui__BmpMenuBase> subMenu;

private:
    C_Gui__BmpMenuItem* const mParent;
    C_Gui__BmpMenuBase* const mMenu;
};

// The items of a menu and of all menus below it. Each entry of a menu holds the id of its item as its data.
class C_Gui__BmpMenuItemList : public T_D_IdList<C_Gui__BmpMenuItem>
{
public:
    C_Gui__BmpMenuItem* FindById(int32_t id) const { return LookupById(id); }
    // `path` has the captions from the top level down. Upper and lower case do not matter.
    C_Gui__BmpMenuItem* FindByPath(std::span<const C_StringU> path) const;

    // Ids for separators and sub-menus. These send no commands, so their ids only have to be unique.
    static int32_t TakeId();
};

class C_Gui__BmpMenuBase : public CMenu
{
public:
    explicit C_Gui__BmpMenuBase(C_Gui__BmpMenuItemList& items);
    ~C_Gui__BmpMenuBase() override;
    static C_Gui__BmpMenuBase* FromHandle(HMENU menu); // null: no such menu in the calling thread

    C_Gui__BmpMenuItemList& GetItems() const { return mItems; }
    C_Gui__BmpMenuItem* GetItemAt(int position) const;

    // For the menu that takes this one as a sub-menu. That menu then destroys this one.
    HMENU LendHandle();
    // The new entry is the last one. It opens the item's sub-menu if there is one.
    void AppendItem(C_Gui__BmpMenuItem& item, UINT command);
    void AppendSeparator() { AppendMenu(MF_SEPARATOR | MF_OWNERDRAW); }
    // Enables, disables and checks the entries as their items say.
    void RefreshStates();
    // Shows the menu as a popup, in the colours of context menus.
    BOOL Track(UINT flags, const POINT& point, CWnd* owner, const RECT* exclude = nullptr);

    // The sub-menu has the same look as this menu.
    virtual std::unique_ptr<C_Gui__BmpMenuBase> MakeSubMenu() const = 0;
    virtual void MeasureItem(MEASUREITEMSTRUCT& entry) = 0;
    virtual void DrawItem(const DRAWITEMSTRUCT& entry) = 0;

protected:
    void DrawBackground(const DRAWITEMSTRUCT& entry, int32_t columnWidth) const;
    void DrawCheckMark(const DRAWITEMSTRUCT& entry, const RECT& mark, const RECT& box) const;
    int32_t GetWidestOwnSizeImage() const; // width in pixels; 0: no such image
    void DrawTexts(const DRAWITEMSTRUCT& entry, const C_StringU& text, RECT place, UINT format) const;

    C_Gui__BmpMenuItemList& mItems;
    int32_t mColumnWidth; // width of the column with the pictures
};

// The menu with small pictures in a column of their own.
class C_Gui__BmpMenu : public C_Gui__BmpMenuBase
{
public:
    using C_Gui__BmpMenuBase::C_Gui__BmpMenuBase;
    std::unique_ptr<C_Gui__BmpMenuBase> MakeSubMenu() const override
    {
        return std::make_unique<C_Gui__BmpMenu>(mItems);
    }
    void MeasureItem(MEASUREITEMSTRUCT& entry) override;
    void DrawItem(const DRAWITEMSTRUCT& entry) override;
};

// The menu with large pictures, bold captions, and descriptions below them.
class C_Gui__BmpMenuC164463 : public C_Gui__BmpMenuBase
{
public:
    using C_Gui__BmpMenuBase::C_Gui__BmpMenuBase;
    std::unique_ptr<C_Gui__BmpMenuBase> MakeSubMenu() const override
    {
        return std::make_unique<C_Gui__BmpMenuC164463>(mItems);
    }
    void MeasureItem(MEASUREITEMSTRUCT& entry) override;
    void DrawItem(const DRAWITEMSTRUCT& entry) override;

private:
    int32_t CalcCaptionWidth() const;
    int32_t mWidestCaption = 0;
};

// The menu with much room around captions and pictures. The pictures keep their own size.
class C_Gui__BmpMenuC263391 : public C_Gui__BmpMenuBase
{
public:
    using C_Gui__BmpMenuBase::C_Gui__BmpMenuBase;
    std::unique_ptr<C_Gui__BmpMenuBase> MakeSubMenu() const override
    {
        return std::make_unique<C_Gui__BmpMenuC263391>(mItems);
    }
    void MeasureItem(MEASUREITEMSTRUCT& entry) override;
    void DrawItem(const DRAWITEMSTRUCT& entry) override;

private:
    int32_t CalcColumnWidth() const;
};

// The window that opened a menu passes its messages here. True: the message is handled, and `result` is its result.
bool HandleBmpMenuMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result);

HFONT GetMenuFont(bool bold = false);

// Turns a menu of texts into one with pictures. `graphics` gives the picture for a command; 0 stands for no picture.
using GraphicOfCommand = std::function<int32_t(UINT command)>;
void ConvertToBitmapMenu(C_Gui__BmpMenuItem* parent, const GraphicOfCommand& graphics, HMENU source,
                         C_Gui__BmpMenuBase& target);

} // namespace client
