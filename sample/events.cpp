/*
 * Tells what an event means and takes typed values out of it. The questions compare the element
 * with the happening that the reader has set, or look at the command code where the happening is
 * not enough. Values come by name from `named`, by position from `numbers` and `texts`, or from
 * the lists that the reader has filled in. Nothing here changes the event, so the functions can be
 * called in any order once it has been read.
 */
#include "sample/events.h"

#include "sample/scale.h"
#include "sample/values.h"

#include "comm/commands.h"

#include <algorithm>

namespace sample {

using namespace client;

bool S_Event::IsClick(int32_t id) const
{
    return element == id && happening == Happening::Click;
}
bool S_Event::IsDoubleClick(int32_t id) const
{
    return element == id && happening == Happening::DoubleClick;
}
bool S_Event::IsValueOf(int32_t id) const
{
    return element == id && happening == Happening::Value;
}
bool S_Event::IsCellOf(int32_t column) const
{
    return element == column && happening == Happening::Cell;
}
bool S_Event::IsSelectionOf(int32_t id) const
{
    return element == id && happening == Happening::Selection;
}
bool S_Event::IsPageOf(int32_t tabs) const
{
    return element == tabs && happening == Happening::Page;
}
// An event without an element concerns the form itself: with element 0 and form 12, IsPlaceOf(12)
// is true.
bool S_Event::IsPlaceOf(int32_t id) const
{
    return (element ? element : form) == id && happening == Happening::Place;
}
bool S_Event::IsFileOf(int32_t id) const
{
    return element == id && happening == Happening::File;
}
bool S_Event::IsLeaving(int32_t id) const
{
    return element == id && happening == Happening::Leaving;
}
bool S_Event::IsOpening(int32_t id) const
{
    return element == id && happening == Happening::Opening;
}
bool S_Event::IsClosing(int32_t id) const
{
    return element == id && happening == Happening::Closing;
}
bool S_Event::IsWidthsOf(int32_t table) const
{
    return element == table && happening == Happening::Widths;
}
bool S_Event::IsOrderOf(int32_t table) const
{
    return element == table && happening == Happening::Order;
}
bool S_Event::IsDropOf(int32_t tree) const
{
    return element == tree && happening == Happening::Drop;
}
bool S_Event::IsMenuItem(int32_t item) const
{
    return code == COM_MenuItemSelected && GetItem() == item;
}
bool S_Event::IsMenuRequest() const
{
    return code == COM_RequestContextMenu || code == COM_TAB_RequestContextMenu || code == COM_FullEvaluateFormMenu;
}
bool S_Event::IsTipRequest(int32_t id) const
{
    return element == id && code == COM_TooltipTrigger;
}
bool S_Event::IsShortcut(Key key) const
{
    return code == COM_DoShortcut && GetNumber(1) == static_cast<int64_t>(key);
}
bool S_Event::IsCloseRequest(int32_t tabs) const
{
    return code == COM_RequestCloseDialog && element == tabs;
}
bool S_Event::IsTimer(int32_t id) const
{
    return code == COM_TimerExpired && GetNumber() == id;
}
// Relies on the codes of all answers lying between these two. The first number is the request that
// is answered.
bool S_Event::IsAnswerTo(int32_t request) const
{
    return code >= COM_OOB_Returns_int && code <= COM_OOB_Returns_C_Buffer && GetNumber() == request;
}
bool S_Event::IsAnswer(int32_t request, int32_t answer) const
{
    return IsAnswerTo(request) && GetAnswer() == answer;
}

// A result of -1 can mean a missing name or a real -1. Callers that must tell them apart search
// `named` themselves, as GetDouble does.
int32_t S_Event::GetNamed(std::string_view name) const
{
    const auto place = std::ranges::find(named, name, &std::pair<std::string_view, int64_t>::first);
    return place == named.end() ? -1 : static_cast<int32_t>(place->second);
}

std::string S_Event::GetText() const
{
    const bool isList =
        happening == Happening::Selection || happening == Happening::Order || happening == Happening::Drop;
    // Selections, orders and drops use the entry, as their texts may hold other data. Otherwise
    // "text" gives the index, and a missing one (-1) becomes 0, the first text.
    return texts.empty() || isList ? entry : GetText(static_cast<size_t>(std::max(GetNamed("text"), 0)));
}

// The numbers have the same layout as nodes, a count and then the values, but are still in the
// client's scale.
std::vector<int32_t> S_Event::GetWidths() const
{
    std::vector<int32_t> widths = GetNodes();
    std::ranges::transform(widths, widths.begin(), Unscaled);
    return widths;
}

// For changed widths the reader has already filled in the columns. For a new order they are read
// from the last text until a read fails, so no bytes give an empty list.
std::vector<int32_t> S_Event::GetColumns() const
{
    if (happening == Happening::Widths)
        return columns;
    const std::string bytes = GetBytes();
    C_Buffer order = C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size()));
    std::vector<int32_t> moved;
    for (int32_t column; order.ReadInt32(column);)
        moved.push_back(column);
    return moved;
}

// The first number is their count.
std::vector<int32_t> S_Event::GetNodes() const
{
    // The numbers {2, 5, 9, 7} give {5, 9}; the 7 is beyond the count. Without numbers the count
    // is -1 and the list stays empty.
    std::vector<int32_t> nodes;
    for (int64_t i = 1; i <= GetNumber(); ++i)
        nodes.push_back(static_cast<int32_t>(GetNumber(static_cast<size_t>(i))));
    return nodes;
}

double S_Event::GetDouble() const
{
    const auto value = std::ranges::find(named, "value", &std::pair<std::string_view, int64_t>::first);
    // A named value wins, even if it is -1. Otherwise strtod reads the leading number of the text:
    // "12 kg" gives 12, and an empty text 0.
    return value != named.end() ? static_cast<double>(value->second) : std::strtod(GetText().c_str(), nullptr);
}

// A text holds the date as a number; without one, the date is put together from the named fields.
C_DateTime S_Event::GetDate() const
{
    if (!GetText().empty())
        return C_DateTime::FromDouble(GetDouble());
    C_DateTime date = C_DateTime::Zero();
    date.SetPacked(GetNamed("date"));
    date.SetPackedTime(std::max(GetNamed("time"), 0));
    // Minutes count from midnight: 605 gives 10:05. A missing minute or 0 leaves the time from the
    // line before.
    if (const int32_t minute = GetNamed("minute"); minute > 0)
        date.SetTime(minute / 60, minute % 60, 0);
    return date;
}

S_Event::S_Place S_Event::GetPlace() const
{
    const auto get = [this](std::string_view name) {
        // -1 stands for a missing number and must stay -1, so it is not unscaled.
        const int32_t dots = GetNamed(name);
        // Places in pictures are in dots of the picture, and not scaled.
        return happening == Happening::Place && dots != -1 ? Unscaled(dots) : dots;
    };
    return {get("x"), get("y"), get("width"), get("height")};
}

// Bytes are expected as the last text, after others such as the path of a file.
std::string S_Event::GetBytes() const
{
    return texts.empty() ? std::string() : texts.back();
}

// An answer with a buffer has its number at the start of the record, or counts as 0 if none can be
// read. Other answers have it as the second number, after the request.
int32_t S_Event::GetAnswer() const
{
    return code == COM_OOB_Returns_C_Buffer ? GetAnswerRecord().ReadInt32Or(0) : static_cast<int32_t>(GetNumber(1));
}

C_Buffer S_Event::GetAnswerRecord() const
{
    const std::string bytes = GetBytes();
    return bytes.empty() ? C_Buffer() : C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size()));
}

// Prints what the client sent, not the fields that the reader adds. Binary texts appear only with
// their size, which keeps the output readable.
std::ostream& operator<<(std::ostream& out, const S_Event& event)
{
    out << GetComCommandName(event.code).GetText() << '(' << event.form << ", " << event.element;
    for (const int64_t number : event.numbers)
        out << ", " << number;
    for (const std::string& text : event.texts)
        if (std::holds_alternative<Bytes>(Value(text).content)) // such as a photo
            out << ", " << text.size() << " bytes";
        else
            out << ", \"" << text << '"';
    return out << ')';
}

} // namespace sample
