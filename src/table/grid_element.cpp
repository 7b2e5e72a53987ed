/*
 * Gives a table its default answers about fonts, pictures, number formats and date patterns when
 * its element supplies none of its own. Fonts and graphic names come from the current thread's
 * resources if there are any. The virtual methods build on one another, so an override of GetFont
 * or GetCountryEntry also changes the heights, formats and patterns derived from it.
 */
#include "table/grid_element.h"

#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/fonts.h"
#include "graphics/values/image_value.h"
#include "gui/thread_resources.h"

namespace client {

HFONT I_Gui_TabElement::GetFont(uint16_t fontId) const
{
    if (C_Gui__ThreadIcons* resources = C_Gui__ThreadIcons::GetCurrent())
        return resources->GetFontById(fontId);
    return GetStockObject(DEFAULT_GUI_FONT);
}

int32_t I_Gui_TabElement::GetFontHeight(uint16_t fontId) const
{
    return client::GetFontHeight(GetFont(fontId)) + kAroundText;
}

C_ImageValueRepresentation* I_Gui_TabElement::GetImage(int32_t id) const
{
    return id > 0 ? GetThreadImageRepresentation(id) : nullptr;
}

C_StringA I_Gui_TabElement::GetGraphicName(int32_t id) const
{
    C_Gui__ThreadIcons* resources = C_Gui__ThreadIcons::GetCurrent();
    // Without thread resources, or with an id of 0 or less, the name is empty.
    return resources && id > 0 ? resources->GetGraphicTable().GetGraphicName(id) : C_StringA();
}

const C_LaenderCache_Eintrag& I_Gui_TabElement::GetCountryEntry(uint16_t) const
{
    return C_LaenderCache_Eintrag::GetBuiltin();
}

C_Format I_Gui_TabElement::MakeNumberFormat(int32_t, uint16_t formatId) const
{
    C_Format format;
    format.Set(u"#().", C_MultiString(), &GetCountryEntry(formatId));
    return format;
}

C_StringU I_Gui_TabElement::GetDatePattern(int32_t formatRef, uint16_t formatId) const
{
    return GetCountryEntry(formatId).ResolveDatePattern(MakeDateFormat(formatRef, formatId));
}

} // namespace client
