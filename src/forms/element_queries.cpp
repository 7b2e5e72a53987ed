#include "forms/element_queries.h"

#include "forms/context_menu.h"
#include "forms/panel_base.h"
#include "forms/table_queries.h"

#include "comm/commands.h"

#include <algorithm>

namespace client {

std::vector<C_StringU> ParseMenuPath(const C_StringU& request)
{
    constexpr std::u16string_view kMenuItem = u"[MENUITEM]";
    std::u16string_view text = request.GetView();
    if (!text.starts_with(kMenuItem))
        return {request};
    text.remove_prefix(kMenuItem.size());
    std::vector<C_StringU> path;
    std::u16string caption;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == u'/' && !text.substr(i + 1).starts_with(u'/'))
            path.emplace_back(std::exchange(caption, {}));
        else
            caption += text[i] == u'/' ? text[i++] : text[i];
    }
    if (!text.empty())
        path.emplace_back(caption);
    return path;
}

C_StringU FormatSizeText(const RECT& rect)
{
    C_StringU text;
    if (rect.right > rect.left && rect.bottom > rect.top)
        text.Format(u"%ix%i°%ix%i", rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
    return text;
}

C_StringU QueryProperty(const C_Client__Element& element, const S_ElementQuery& query)
{
    const auto number = [](int32_t value) {
        C_StringU text;
        text.Format(u"%d", value);
        return text;
    };
    const C_Client__PanelBase* const parent = element.GetParentElement();
    switch (query.property) {
    case ElementProperty::Name: return element.GetNameA().ToStringU();
    case ElementProperty::AlternateName: return element.GetAlternateName().ToStringU();
    case ElementProperty::Tag: return number(element.GetTag());
    case ElementProperty::Id: return number(element.GetId());
    case ElementProperty::TypeName: return C_StringA(element.GetTypeName()).ToStringU();
    case ElementProperty::Position: return number(parent ? parent->IndexOfChild(&element) : -1);
    case ElementProperty::MenuItem: return element.FindContextMenuItem(ParseMenuPath(query.text));
    }
    const C_Client__PanelBase* const panel = element.AsPanel();
    const I_TableQueries* table = panel ? panel->GetTableQueries() : nullptr;
    return table ? table->QueryTableProperty(static_cast<TableProperty>(query.property)) : C_StringU();
}

bool MatchesFilter(C_Client__Element& element, S_ElementFilter& filter, int32_t depth)
{
    bool matches = std::ranges::all_of(filter.criteria, [&element](const S_ElementQuery& criterion) {
        return criterion.property <= ElementProperty::TypeName && QueryProperty(element, criterion) == criterion.text;
    });
    if (matches)
        filter.found.push_back(element.FindNearestWindow());
    const C_Client__PanelBase* const panel = depth > 0 ? element.AsPanel() : nullptr;
    for (int32_t i = 0; panel && i < panel->GetChildren().GetCount() && (!matches || filter.findsAll); ++i)
        matches |= MatchesFilter(*panel->GetChildren()[i], filter, depth - 1);
    return matches;
}

C_StringU I_ElementForTests::FindContextMenuItem(std::span<const C_StringU> path) const
{
    const auto* own = dynamic_cast<const C_Client__ContextMenu*>(this);
    const C_Client__MenuElement* menu =
        own && own->GetMenu().HasMenu() ? &own->GetMenu() : C_Client__ContextMenu::GetTrackedMenu();
    const C_Gui__BmpMenuItem* item = menu ? menu->FindBuiltItem(path) : nullptr;
    return item ? FormatSizeText(item->GetScreenRect()) : C_StringU();
}

} // namespace client
