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

// Without the "&" before the letter to press.
C_StringU GetPlainCaption(const C_StringU& caption);

class C_Gui__BmpMenuItem : public C_LibID
{
public:
    // The bits in which the server sends them.
    enum State : uint32_t {
        kChecked = 0x100000,
        kDisabled = 0x200000,
        kSeparator = 0x400000,
        kImageAtOwnSize = 0x4000000,
    };

    // "^" separates the caption from the name of the shortcut.
    C_Gui__BmpMenuItem(int32_t id, const C_StringU& text, C_Gui__BmpMenuItem* parent, C_Gui__BmpMenuBase& menu);
    ~C_Gui__BmpMenuItem() override;

    C_Gui__BmpMenuItem* GetParent() const { return mParent; }
    bool Has(State bit) const { return state & bit; }
    bool MatchesCaptionPath(std::span<const C_StringU> path) const;
    char16_t GetMnemonic() const; // in lower case; 0 for none
    // While its menu is open; else empty.
    RECT GetScreenRect() const;

    // Null when there is none. Size 0: as large as the picture is.
    C_GDIImage* GetImage(bool disabled, int32_t size = 0) const;

    C_StringU caption;
    C_StringU accelerator;
    C_StringU description; // the large look shows it
    int32_t graphicId = 0;
    int32_t disabledGraphicId = -1; // -1: the greyed picture
    uint32_t state = 0;
    std::unique_ptr<C_Gui__BmpMenuBase> subMenu;

private:
    C_Gui__BmpMenuItem* const mParent;
    C_Gui__BmpMenuBase* const mMenu;
};

// The items of a menu and of all menus below it. The id of an item is the data of its entry.
class C_Gui__BmpMenuItemList : public T_D_IdList<C_Gui__BmpMenuItem>
{
public:
    C_Gui__BmpMenuItem* FindById(int32_t id) const { return LookupById(id); }
    // By the captions from the top level down, without regard to case.
    C_Gui__BmpMenuItem* FindByPath(std::span<const C_StringU> path) const;

    // Separators and sub-menus send no commands; their ids only have to differ.
    static int32_t TakeId();
};

class C_Gui__BmpMenuBase : public CMenu
{
public:
    explicit C_Gui__BmpMenuBase(C_Gui__BmpMenuItemList& items);
    ~C_Gui__BmpMenuBase() override;
    static C_Gui__BmpMenuBase* FromHandle(HMENU menu); // of the calling thread; null for other menus

    C_Gui__BmpMenuItemList& GetItems() const { return mItems; }
    C_Gui__BmpMenuItem* GetItemAt(int position) const;

    // For the menu above, which destroys this one then.
    HMENU LendHandle();
    // At the end. An item with a sub-menu opens that.
    void AppendItem(C_Gui__BmpMenuItem& item, UINT command);
    void AppendSeparator() { AppendMenu(MF_SEPARATOR | MF_OWNERDRAW); }
    // The entries take over what changed in the items' states.
    void RefreshStates();
    // In the colours of the context menus, unless others are given.
    BOOL Track(UINT flags, const POINT& point, CWnd* owner, const RECT* exclude = nullptr);

    // Of the same look.
    virtual std::unique_ptr<C_Gui__BmpMenuBase> MakeSubMenu() const = 0;
    virtual void MeasureItem(MEASUREITEMSTRUCT& entry) = 0;
    virtual void DrawItem(const DRAWITEMSTRUCT& entry) = 0;

protected:
    void DrawBackground(const DRAWITEMSTRUCT& entry, int32_t columnWidth) const;
    void DrawCheckMark(const DRAWITEMSTRUCT& entry, const RECT& mark, const RECT& box) const;
    int32_t GetWidestOwnSizeImage() const; // 0 without any
    void DrawTexts(const DRAWITEMSTRUCT& entry, const C_StringU& text, RECT place, UINT format) const;

    C_Gui__BmpMenuItemList& mItems;
    int32_t mColumnWidth; // of the pictures
};

// Small pictures in a column of their own.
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

// Large pictures, bold captions, and descriptions below them.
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

// Much room around captions and pictures, which keep their size.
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

// For the window that opened a menu. True: done, with this result.
bool HandleBmpMenuMessage(UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result);

HFONT GetMenuFont(bool bold = false);

// Turns a menu of texts into one with pictures, by the command of each entry; 0 stands for no picture.
using GraphicOfCommand = std::function<int32_t(UINT command)>;
void ConvertToBitmapMenu(C_Gui__BmpMenuItem* parent, const GraphicOfCommand& graphics, HMENU source,
                         C_Gui__BmpMenuBase& target);

} // namespace client
