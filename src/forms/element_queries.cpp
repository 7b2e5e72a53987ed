#include "forms/element_queries.h"

#include "forms/context_menu.h"
#include "forms/panel_base.h"
#include "forms/table_queries.h"

#include "comm/commands.h"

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

C_StringU C_Client__Element::QueryProperty(const S_ElementQuery& query) const
{
    const auto number = [](int32_t value) {
        C_StringU text;
        text.Format(u"%d", value);
        return text;
    };
    switch (query.property) {
    case ElementProperty::Name: return mName.ToStringU();
    case ElementProperty::AlternateName: return mAlternateName.ToStringU();
    case ElementProperty::Tag: return number(mTag);
    case ElementProperty::Id: return number(GetId());
    case ElementProperty::TypeName: return C_StringA(GetTypeName()).ToStringU();
    case ElementProperty::Position: return number(mParent ? mParent->IndexOfChild(this) : -1);
    case ElementProperty::MenuItem: return FindContextMenuItem(ParseMenuPath(query.text));
    }
    const I_TableQueries* table = AsPanel() ? AsPanel()->GetTableQueries() : nullptr;
    return table ? table->QueryTableProperty(static_cast<TableProperty>(query.property)) : C_StringU();
}

bool C_Client__Element::MatchesFilter(S_ElementFilter& filter, int32_t /*depth*/)
{
    for (const S_ElementQuery& criterion : filter.criteria) {
        if (criterion.property > ElementProperty::TypeName || QueryProperty(criterion) != criterion.text)
            return false;
    }
    filter.found.push_back(FindNearestWindow());
    return true;
}

bool C_Client__PanelBase::MatchesFilter(S_ElementFilter& filter, int32_t depth)
{
    bool matches = C_Client__Element::MatchesFilter(filter, depth);
    for (C_Client__Element* child : mChildren) {
        if (depth == 0 || (matches && !filter.findsAll))
            break;
        matches |= child->MatchesFilter(filter, depth - 1);
    }
    return matches;
}

C_StringU C_Client__Element::FindContextMenuItem(std::span<const C_StringU> path) const
{
    const bool hasOwn = HasMenu() && dynamic_cast<const C_Client__ContextMenu*>(this);
    const C_Client__MenuElement* menu = hasOwn ? this : C_Client__ContextMenu::GetTrackedMenu();
    const C_Gui__BmpMenuItem* item = menu ? menu->FindBuiltItem(path) : nullptr;
    return item ? FormatSizeText(item->GetScreenRect()) : C_StringU();
}

} // namespace client
