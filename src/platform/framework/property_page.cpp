#include "platform/framework/property_page.h"

#include "platform/framework/geometry.h"
#include "platform/window/window.h"

namespace platform {

HRESULT COlePropertyPage::Activate(HWND parent, const RECT* rect, BOOL)
{
    if (!rect)
        return E_POINTER;
    if (!mWindow)
        mWindow = CreateDialogWindow(mTemplate, {.owner = parent});
    return mWindow ? Move(rect) : E_FAIL;
}

HRESULT COlePropertyPage::Deactivate()
{
    DestroyWindow(std::exchange(mWindow, HWND{0}));
    return S_OK;
}

HRESULT COlePropertyPage::GetPageInfo(PROPPAGEINFO* info)
{
    if (!info)
        return E_POINTER;
    RECT size{0, 0, mTemplate.width, mTemplate.height};
    MapDialogRect(mWindow, &size);
    *info = {mTemplate.title.ForThread(), {size.right, size.bottom}};
    return S_OK;
}

HRESULT COlePropertyPage::SetObjects(ULONG count, IUnknown** objects)
{
    if (count > 0 && !objects)
        return E_POINTER;
    mObjects.clear();
    for (ULONG i = 0; i < count; ++i)
        mObjects.emplace_back(objects[i]);
    return S_OK;
}

HRESULT COlePropertyPage::Show(UINT command)
{
    if (!mWindow)
        return E_FAIL;
    ShowWindow(mWindow, static_cast<int>(command));
    return S_OK;
}

HRESULT COlePropertyPage::Move(const RECT* rect)
{
    if (!rect)
        return E_POINTER;
    const CRect place(*rect);
    return MoveWindow(mWindow, place.left, place.top, place.Width(), place.Height(), TRUE) ? S_OK : E_FAIL;
}

} // namespace platform
