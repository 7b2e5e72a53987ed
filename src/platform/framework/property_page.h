// Pages with the properties of objects. Hosts show several of them in a window of their own.
#pragma once

#include "platform/com/unknown.h"
#include "platform/dialog/dialog.h"

#include <string>
#include <vector>

namespace platform {

class ISpecifyPropertyPages : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x207);
    virtual HRESULT GetPages(std::vector<GUID>* pages) = 0;

protected:
    ~ISpecifyPropertyPages() = default;
};

struct PROPPAGEINFO
{
    std::u16string title;
    SIZE size{};
};

class IPropertyPage : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0x208);
    virtual HRESULT Activate(HWND parent, const RECT* rect, BOOL modal) = 0;
    virtual HRESULT Deactivate() = 0;
    virtual HRESULT GetPageInfo(PROPPAGEINFO* info) = 0;
    virtual HRESULT SetObjects(ULONG count, IUnknown** objects) = 0;
    virtual HRESULT Show(UINT command) = 0;
    virtual HRESULT Move(const RECT* rect) = 0;
    virtual HRESULT IsPageDirty() = 0; // S_FALSE: nothing is to be applied
    virtual HRESULT Apply() = 0;

protected:
    ~IPropertyPage() = default;
};

// A page with the controls of a template.
class COlePropertyPage : public ComObject<IPropertyPage>
{
public:
    explicit COlePropertyPage(const DialogTemplate& dialog)
        : mTemplate(dialog)
    {
    }
    ~COlePropertyPage() override { Deactivate(); }

    HRESULT Activate(HWND parent, const RECT* rect, BOOL modal) override;
    HRESULT Deactivate() override;
    HRESULT GetPageInfo(PROPPAGEINFO* info) override;
    HRESULT SetObjects(ULONG count, IUnknown** objects) override;
    HRESULT Show(UINT command) override;
    HRESULT Move(const RECT* rect) override;
    HRESULT IsPageDirty() override { return S_FALSE; }
    HRESULT Apply() override { return S_OK; }

protected:
    HWND Window() const { return mWindow; }
    const std::vector<ComPtr<IUnknown>>& Objects() const { return mObjects; }

private:
    const DialogTemplate& mTemplate;
    HWND mWindow = 0;
    std::vector<ComPtr<IUnknown>> mObjects;
};

} // namespace platform
