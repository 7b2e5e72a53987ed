// What test recorders and tools outside see of an element, and what they do to it. A kind of element needs this only if
// it shows more than its window's text, or if the user can do more with it than click.
#pragma once

#include "base/text/strings.h"

#include <span>

namespace client {

class C_Client__Element;
class C_XmlString;
struct S_ShortcutEntry;

// What the user entered and the server does not know yet.
struct S_UnsentValue
{
    C_StringU text;
    double number = 0;
};

class I_ElementForTests
{
public:
    virtual void WriteXmlContent(C_XmlString& /*xml*/) const {}
    // Shows the server's value in the place of what the user entered, or brings that back (`restore`). False: there was
    // nothing to do.
    virtual bool SaveRestoreValue(bool /*restore*/, S_UnsentValue& /*value*/) { return false; }
    // How far the content is scrolled, as numbers with ";" between them; empty at its beginning.
    virtual C_StringA GetScrollStateString() const { return {}; }
    virtual void RestoreScrollState(std::span<const int32_t> /*state*/) {} // two numbers at least
    // Where on the screen the item with these captions stands, from the top level down; empty when it is not shown.
    virtual C_StringU FindContextMenuItem(std::span<const C_StringU> path) const;
    // Repeats the part of a recorded step that only this kind knows. False leaves it to ExecuteShortcutAction.
    virtual bool RunShortcutAction(const S_ShortcutEntry& /*entry*/) { return false; }

protected:
    ~I_ElementForTests() = default;
};

// Repeats a recorded action of the user.
void ExecuteShortcutAction(C_Client__Element& element, const S_ShortcutEntry& entry);
void TakeFocusForAction(C_Client__Element& element); // also reports the new focus to the server

// Whether a table shows the element in its cells. `isSeen` is set if so: it may be hidden now.
bool IsInTableCell(const C_Client__Element& element, bool& isSeen);

} // namespace client
