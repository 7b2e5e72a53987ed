#include "embedding/embedding.h"

#include "embedding/control_element.h"
#include "embedding/web/web_browser_element.h"
#include "forms/element_kinds.h"

namespace client {

void RegisterEmbedding()
{
    static constexpr S_ElementType kTypes[] = {
        {COM_CreateAX_Control, CreateElement<C_Feme_ActiveXControl>},
        {COM_CreateWebBrowser, CreateElement<C_Feme_WebBrowser>},
    };
    RegisterElementTypes(kTypes);
}

} // namespace client
