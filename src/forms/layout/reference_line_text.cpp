/*
 * Builds a text report about a reference line from its style bits, its layout and the ids linked
 * to it. One lambda formats each row and puts the indentation before it, so the text grows in
 * reading order. The axis decides once which edge is reported: left for a vertical line, top for
 * the others.
 */
#include "forms/layout/reference_line_text.h"

#include "forms/form.h"

#include "comm/commands.h"

namespace client {

namespace {

} // namespace

C_StringA GetCommandName(const C_Client__Element& element)
{
    return element.GetTypeCode() ? GetComCommandName(element.GetTypeCode()) : C_StringA("n/a");
}

C_StringA DumpReferenceLine(const C_Client__Element& line, bool isIndented)
{
    const C_Client__Element* parent = line.GetParentElement();
    C_StringA indentation;
    for (const C_Client__Element* above = parent; isIndented && above; above = above->GetParentElement())
        indentation += " ";
    C_StringA text;
    const auto add = [&](const char* format, const auto&... values) {
        C_StringA added;
        added.Format(format, values...);
        text += indentation;
        text += added;
    };
    const uint32_t attributes = line.GetStyle(false);
    const bool isVertical = attributes & kVerticalLine;
    const Edge edge = isVertical ? kLeft : kTop;
    const auto validity = [](bool isValid) { return isValid ? "(valid)    " : "(not valid)"; };

    add("Element %4d: '%s'     [%s]\n", line.GetId(), line.GetNameA().GetText(), GetCommandName(line).GetText());
    add("              [Parent %4d: '%s']\n", parent ? parent->GetId() : -1,
        parent ? parent->GetNameA().GetText() : "");
    add("      referenceline [%s, %s, %s] at:\n", isVertical ? "Vertical" : "Horizontal",
        attributes & kTakesMaximum ? "Max" : "Min", attributes & kFollowsFarBorders ? "BottomRight" : "TopLeft");
    add(isVertical ? "         Left %s   : %6d         \n" : "         Top %s    : %6d         \n",
        validity(line.IsShown() && line.GetLayout().IsDone(edge)), line.GetLayout().border[edge]);
    // This is the distance as the server gave it, not a computed border, so only being shown makes
    // it valid.
    add("     Abstand %s    : %6d         \n", validity(line.IsShown()), line.GetServerRect()[edge]);
    add("\n");
    const C_IntDifferenceArray* ids = line.GetDifferenceArray();
    const int32_t count = ids ? ids->GetCount() : 0;
    add("Connected Elements: (%d)\n", count);
    for (int32_t i = 0; i < count; ++i) {
        // Ids without an element are skipped, yet they count in the total and keep their index. If
        // the second of three is not found, the text says (3) and lists rows 0 and 2.
        if (const C_Client__Element* linked = line.GetController()->FindElement((*ids)[i]))
            add("  %3d.)  Element %4d: '%s'     [%s]\n", i, linked->GetId(), linked->GetNameA().GetText(),
                GetCommandName(*linked).GetText());
    }
    add("\n");
    return text;
}

} // namespace client
