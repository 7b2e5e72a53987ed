/*
 * Writes menus for the client and remembers the ids of their items. WriteMenu puts flags around a
 * menu; WriteMenuItems first files the items in a map under the path of their captions and then
 * writes them, each submenu nested in its item. FindMenuItem searches the same map, which the
 * whole program shares and from which nothing is removed.
 */
#include "sample/menu.h"

#include "base/text/base64.h"

#include <map>
#include <mutex>

namespace sample {

namespace {

struct S_KnownItems
{
    std::mutex lock;
    std::map<std::string, int32_t> ids;
};

S_KnownItems& KnownItems()
{
    static S_KnownItems items;
    return items;
}

// The caller holds the lock, since this calls itself for submenus and one thread cannot lock a
// std::mutex twice. Item B in submenu A gets the path QQA=|QgA=, as Base64 encodes the two bytes
// of each UTF-16 unit.
void Remember(const std::vector<S_MenuItem>& items, const std::string& above)
{
    for (const S_MenuItem& item : items) {
        const C_StringU caption = Text(item.caption);
        client::C_StringA encoded;
        client::Base64Encode(caption.GetLength() * 2, caption.GetText(), encoded);
        const std::string path = above + std::string(encoded.GetView());
        KnownItems().ids[path] = item.id;
        Remember(item.items, path + "|");
    }
}

} // namespace

// These are defined here so that the compiler does not generate them in each file that describes a form.
S_MenuItem::S_MenuItem(const S_MenuItem&) = default;
S_MenuItem::S_MenuItem(S_MenuItem&&) noexcept = default;
S_MenuItem& S_MenuItem::operator=(const S_MenuItem&) = default;
S_MenuItem& S_MenuItem::operator=(S_MenuItem&&) noexcept = default;
S_MenuItem::~S_MenuItem() = default;

int32_t FindMenuItem(const std::string& captions)
{
    const std::scoped_lock guard(KnownItems().lock);
    const auto found = KnownItems().ids.find(captions);
    return found == KnownItems().ids.end() ? -1 : found->second;
}

static void WriteItems(C_Buffer& buffer, const std::vector<S_MenuItem>& items)
{
    constexpr uint32_t kOpensSubMenu = 0x1000000;
    buffer.WriteInt32(static_cast<int32_t>(items.size()));
    buffer.WriteBoolByte(false);
    for (const S_MenuItem& item : items) {
        WriteText(buffer, item.caption);
        WriteText(buffer, item.tip);
        WriteInt32s(buffer, {item.id, item.graphicId, kNone});
        // The bit in the look and the flag after it have to agree: both tell whether the item has
        // a submenu.
        buffer.WriteInt32(
            static_cast<int32_t>(static_cast<uint32_t>(item.look) | (item.items.empty() ? 0 : kOpensSubMenu)));
        buffer.WriteStringA({});
        buffer.WriteBoolByte(!item.items.empty());
        if (!item.items.empty())
            WriteItems(buffer, item.items);
    }
}

void WriteMenuItems(C_Buffer& buffer, const std::vector<S_MenuItem>& items)
{
    {
        // The lock covers the map only; writing needs nothing but the caller's items.
        const std::scoped_lock guard(KnownItems().lock);
        Remember(items, {});
    }
    WriteItems(buffer, items);
}

void WriteMenu(C_Buffer& buffer, const std::vector<S_MenuItem>& items, bool isComplete)
{
    // An empty menu consists of three false flags without items.
    buffer.WriteBoolByte(isComplete && !items.empty());
    buffer.WriteBoolByte(!items.empty());
    if (!items.empty())
        WriteMenuItems(buffer, items);
    buffer.WriteBoolByte(!items.empty());
}

} // namespace sample
