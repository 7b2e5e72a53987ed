// The client's control as a library for other programs. Such a program provides the platform layer, as
// platform/com/libraries.h describes.
#include "comm/protocol_version.h"
#include "control/control_module.h"

#include "platform/com/libraries.h"

#include <fstream>

using namespace client;

namespace {

constexpr HRESULT kTypesNotRegistered = static_cast<HRESULT>(0x80040200);
constexpr HRESULT kClassNotRegistered = static_cast<HRESULT>(0x80040201);
constexpr char16_t kControlName[] = u"QuarnDeskFront Control";
constexpr char16_t kPageName[] = u"QuarnDeskFront Property Page";

// Never deleted, because objects may exist longer than the code that created them.
CQuarnDeskFrontApp* Application()
{
    static CQuarnDeskFrontApp* const application = [] {
        auto* made = new CQuarnDeskFrontApp;
        return made->InitInstance() ? made : nullptr;
    }();
    return application;
}

// Turns "16.3.0ß19" into "16,3,0,19".
std::string VersionNumbers()
{
    std::string numbers;
    for (const char16_t character : std::u16string_view(kClientVersionText))
        numbers += character >= u'0' && character <= u'9' ? static_cast<char>(character) : ',';
    return numbers;
}

} // namespace

extern "C" HRESULT DllGetClassObject(const GUID& classId, const GUID& iid, void** object)
{
    if (!object)
        return E_POINTER;
    *object = nullptr;
    const bool isKnown = classId == kControlClass || classId == kPropertyPageClass;
    // The application registers its classes in the program's table.
    if (!isKnown || !Application() || !FindComClass(classId, nullptr))
        return REGDB_E_CLASSNOTREG;
    return CoGetClassObject(classId, CLSCTX_INPROC_SERVER, nullptr, iid, object);
}

extern "C" HRESULT DllCanUnloadNow()
{
    return S_FALSE;
}

extern "C" HRESULT DllGetTypeLibrary(ITypeLib** library)
{
    if (!library)
        return E_POINTER;
    *library = DescribeControl().Detach();
    return S_OK;
}

extern "C" HRESULT DllRegisterServer(const WCHAR* path)
{
    if (FAILED(RegisterTypesOfLibrary(kControlTypes, path)))
        return kTypesNotRegistered;
    const bool isDone = SUCCEEDED(RegisterClassOfLibrary(kControlClass, kControlProgId, kControlName, path)) &&
                        SUCCEEDED(RegisterControlOfLibrary(kControlClass, kControlTypes, kControlStatus)) &&
                        SUCCEEDED(RegisterClassOfLibrary(kPropertyPageClass, kPropertyPageProgId, kPageName, path));
    return isDone ? S_OK : kClassNotRegistered;
}

extern "C" HRESULT DllUnregisterServer()
{
    if (FAILED(UnregisterTypesOfLibrary(kControlTypes)))
        return kTypesNotRegistered;
    const bool isControlGone = SUCCEEDED(UnregisterClassOfLibrary(kControlClass, kControlProgId));
    const bool isPageGone = SUCCEEDED(UnregisterClassOfLibrary(kPropertyPageClass, kPropertyPageProgId));
    return isControlGone && isPageGone ? S_OK : kClassNotRegistered;
}

// For installation scripts, which read the files that this function writes into the current folder.
extern "C" int GetMiravVersionForOCX()
{
    const std::string numbers = VersionNumbers();
    std::ofstream("QuarnDeskFrontControl.ver") << numbers;
    std::ofstream("QuarnDeskFrontControl.ver.bat") << "set DFO_VER=" << numbers;
    return 1;
}
