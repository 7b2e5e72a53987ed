/*
 * Reads raw RTF into a tree of words, text and groups, and lets groups edit, compare, search and
 * write their part of it. Reading is recursive: ReadRaw takes piece after piece from one shared
 * input, whose place, depth and isOk carry the state between the calls. A group owns its children,
 * and Link renews their parent and previous pointers when the list changes. Work on the contents
 * goes down through virtual calls, so that derived groups can act where a plain group just passes
 * the call on.
 */
#include "rtf/elements.h"

#include "rtf/runs.h"
#include "rtf/text_codec.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kDeepestGroup = 500; // limits the depth of recursive calls, by which groups are read

} // namespace

// Clones come without parent or previous element, so whoever takes the list has to link them, as
// CopyChildren does. Null elements are not allowed here.
RtfElements CloneElements(const RtfElements& elements)
{
    RtfElements copies;
    copies.reserve(elements.size());
    for (const RtfElementPtr& element : elements)
        copies.push_back(element->Clone());
    return copies;
}

void WriteElements(const RtfElements& elements, C_RtfSink& sink)
{
    for (const RtfElementPtr& element : elements)
        element->WriteRtf(sink);
}

bool AreEqual(const RtfElements& first, const RtfElements& second)
{
    return std::ranges::equal(first, second, [](const auto& one, const auto& other) { return one->IsEqual(*other); });
}

// --- Control words and text -----------------------------------------------------------------------------------------

std::unique_ptr<C_RtfControl> C_RtfControl::Parse(C_RtfInput& input)
{
    input.isOk = true;
    ++input.place;
    S_RtfWord word = ReadRtfWord(input.text, input.place);
    // At the very end of the text a bare word counts as cut off, but one with digits or a sign
    // word passes: a text ending in \b fails here, one ending in \b0 does not.
    if (word.name.empty() || (input.IsAtEnd() && word.digits.empty() && !word.IsSign())) {
        input.Fail(u"Invalid RTF string");
        return nullptr;
    }
    if (word.name == "bin" && word.number > 0) { // so many bytes belong to the word, and mean nothing here
        const auto bytes = static_cast<size_t>(*word.number);
        if (bytes > input.GetRest().size()) {
            input.FailAtEnd();
            return nullptr;
        }
        input.place += bytes;
        // Widening the digits over the bytes makes WriteRtf emit them again as they were. For
        // \bin3 the view runs from the 3 to the end of the third byte, while the number stays 3.
        word.digits = {word.digits.data(), input.text.data() + input.place};
    }
    return std::make_unique<C_RtfControl>(word);
}

// Compares name and number, so \b and \b1 differ although IsOn is true for both.
bool C_RtfControl::IsEqual(const C_RtfElemBase& other) const
{
    const auto* control = RtfCast<C_RtfControl>(&other);
    return control && *control == *this;
}

bool C_RtfText::IsEqual(const C_RtfElemBase& other) const
{
    const auto* text = RtfCast<C_RtfText>(&other);
    return text && text->mText == mText;
}

// --- Groups ---------------------------------------------------------------------------------------------------------

C_RtfGroup::C_RtfGroup(const C_RtfGroup& other)
    : C_RtfElemBase(other)
{
    CopyChildren(other);
}

C_RtfGroup& C_RtfGroup::operator=(const C_RtfGroup& other)
{
    if (this != &other)
        CopyChildren(other);
    return *this;
}

void C_RtfGroup::CopyChildren(const C_RtfGroup& other)
{
    mChildren = CloneElements(other.mChildren);
    for (size_t index = 0; index < mChildren.size(); ++index)
        Link(index);
}

// Loops over text, words and inner groups until the closing brace, and calls itself for inner
// groups. Pieces are appended as they come, a broken inner group even before its failure is passed
// up, so the tree keeps what was read.
bool C_RtfGroup::ReadRaw(C_RtfInput& input, bool& hasSectionBreak)
{
    input.isOk = true;
    if (input.depth >= kDeepestGroup)
        return input.Fail(u"Invalid RTF string: too many groups within each other");
    ++input.depth;
    const bool hadSectionBreak = hasSectionBreak;
    while (true) {
        // Naming C_RtfGroup in the call bypasses overrides of AppendChild, so raw pieces are
        // stored just as they were read.
        if (const std::string_view text = ReadRawText(input); !text.empty())
            C_RtfGroup::AppendChild(std::make_unique<C_RtfText>(text));
        if (!input.isOk)
            return false;
        if (input.IsAtEnd())
            return input.FailAtEnd();
        switch (input.Peek()) {
        case '}':
            ++input.place;
            --input.depth;
            // A \sect within a footnote, say, is dropped, and the flag returns to its value from
            // before the group. In a field the flag stays set, so the break reaches the caller.
            if (IsKeptDestination() && !IsDestination("field")) // boxes and notes divide no pages
                hasSectionBreak = hadSectionBreak;
            return true;
        case '{': {
            ++input.place;
            auto group = std::make_unique<C_RtfGroup>();
            const bool isWhole = group->ReadRaw(input, hasSectionBreak);
            C_RtfGroup::AppendChild(std::move(group));
            if (!isWhole)
                return false;
            break;
        }
        default: {
            std::unique_ptr<C_RtfControl> control = C_RtfControl::Parse(input);
            if (!control)
                return false;
            if (control->NameIs("sect")) {
                hasSectionBreak = true;
                break;
            }
            C_RtfGroup::AppendChild(std::move(control));
        }
        }
    }
}

void C_RtfGroup::WriteRtf(C_RtfSink& sink) const
{
    sink.EmitRtfString("{");
    WriteContent(sink);
    sink.EmitRtfString("}");
}

void C_RtfGroup::WriteContent(C_RtfSink& sink) const
{
    WriteElements(mChildren, sink);
}

bool C_RtfGroup::IsEqual(const C_RtfElemBase& other) const
{
    const auto* group = RtfCast<C_RtfGroup>(&other);
    return group && AreEqual(mChildren, group->mChildren);
}

// Control words add nothing, and kept destinations such as pict or footnote are skipped with all
// they hold.
void C_RtfGroup::AppendPlainText(C_StringU& text) const
{
    for (const RtfElementPtr& child : mChildren) {
        if (const auto* raw = RtfCast<C_RtfText>(child))
            text.Append(RtfDecodeText(raw->GetText()));
        else if (const auto* group = RtfCast<C_RtfGroup>(child); group && !group->IsKeptDestination())
            group->AppendPlainText(text);
    }
}

// Climbs from parent to parent until an override answers; without one the result is null.
C_RtfSect* C_RtfGroup::GetSection()
{
    return GetParent() ? GetParent()->GetSection() : nullptr;
}

// --- Children -------------------------------------------------------------------------------------------------------

void C_RtfGroup::Link(size_t index)
{
    // Indices past the end are ignored, so callers may ask for the element behind a change without
    // checking that there is one.
    if (index >= mChildren.size())
        return;
    mChildren[index]->mParent = this;
    mChildren[index]->mPrevious = index ? mChildren[index - 1].get() : nullptr;
}

// Negative indices count from the end: of three children, -1 gives index 2 and -3 gives 0, while
// -4 stays negative and gives null.
C_RtfElemBase* C_RtfGroup::GetChild(int32_t index) const
{
    const auto count = static_cast<int32_t>(mChildren.size());
    if (index < 0)
        index += count;
    return index >= 0 && index < count ? mChildren[static_cast<size_t>(index)].get() : nullptr;
}

// Check for -1 before passing the result on: GetChild takes it for the last child, InsertChild for
// the end.
int32_t C_RtfGroup::IndexOf(const C_RtfElemBase* child) const
{
    const auto found = std::ranges::find(mChildren, child, &RtfElementPtr::get);
    return found == mChildren.end() ? -1 : static_cast<int32_t>(found - mChildren.begin());
}

void C_RtfGroup::AppendChild(RtfElementPtr element)
{
    if (!element)
        return;
    mChildren.push_back(std::move(element));
    Link(mChildren.size() - 1);
}

void C_RtfGroup::AppendChildren(RtfElements elements)
{
    for (RtfElementPtr& element : elements)
        AppendChild(std::move(element));
}

void C_RtfGroup::InsertChild(int32_t index, RtfElementPtr element)
{
    if (!element)
        return;
    const bool isInside = index >= 0 && static_cast<size_t>(index) < mChildren.size();
    const size_t place = isInside ? static_cast<size_t>(index) : mChildren.size();
    mChildren.insert(mChildren.begin() + static_cast<std::ptrdiff_t>(place), std::move(element));
    Link(place);
    // The element that moved up by one still names its former neighbour as previous.
    Link(place + 1);
}

void C_RtfGroup::InsertChildren(int32_t index, RtfElements elements)
{
    // Decided once for the whole list. Inside, the index moves on to keep the order, so two
    // elements inserted at 1 land at 1 and 2; otherwise they are appended one by one.
    const bool isInside = index >= 0 && static_cast<size_t>(index) < mChildren.size();
    for (RtfElementPtr& element : elements)
        InsertChild(isInside ? index++ : -1, std::move(element));
}

// Gives null for a bad index. Unlike in GetChild, negative indices do not count from the end.
RtfElementPtr C_RtfGroup::DetachAt(int32_t index)
{
    RtfElements one = DetachRange(index, index);
    return one.empty() ? nullptr : std::move(one.front());
}

// Both ends are included, and a range that does not fit wholly removes nothing: DeleteLeading(1)
// leaves a group with one child as it is.
RtfElements C_RtfGroup::DetachRange(int32_t first, int32_t last)
{
    if (first < 0 || first > last || static_cast<size_t>(last) >= mChildren.size())
        return {};
    const auto begin = mChildren.begin() + first;
    const auto end = mChildren.begin() + last + 1;
    RtfElements detached(std::make_move_iterator(begin), std::make_move_iterator(end));
    mChildren.erase(begin, end);
    // What followed the range now stands at `first` and needs a new previous element.
    Link(static_cast<size_t>(first));
    for (const RtfElementPtr& element : detached)
        element->mParent = nullptr;
    // Within the range the previous links still hold; just the first one pointed outside it.
    detached.front()->mPrevious = nullptr;
    return detached;
}

// Two lines become a text, a line word and a text. An empty string still adds one empty text, and
// a final line end leaves an empty text behind its word. The elements hold their pieces
// themselves, so they do not depend on `text`.
void C_RtfGroup::AppendTextLines(const C_StringA& text)
{
    std::string_view rest = text.GetView();
    while (true) {
        const size_t end = rest.find('\n');
        AppendChild(std::make_unique<C_RtfText>(C_StringA(rest.substr(0, end))));
        if (end == std::string_view::npos)
            return;
        AppendChild(std::make_unique<C_RtfControl>("line"));
        rest.remove_prefix(end + 1);
    }
}

// --- What kind of group it is ---------------------------------------------------------------------------------------

std::string_view C_RtfGroup::DestinationName() const
{
    // A leading * is skipped if something follows it, so {\*\fldinst ...} yields fldinst. A group
    // that begins with text or another group has no name.
    const auto* first = GetChildAs<C_RtfControl>(0);
    if (first && first->NameIs("*") && mChildren.size() > 1)
        first = GetChildAs<C_RtfControl>(1);
    return first ? first->GetName() : std::string_view();
}

bool C_RtfGroup::IsKeptDestination() const
{
    static constexpr std::string_view kKept[] = {
        "upr",    "ud",       "pntext",  "pntxta", "pntxtb",  "listtext", "pict",    "nonshppict", "picprop",
        "object", "objclass", "objname", "do",     "shp",     "footnote", "field",   "formfield",  "tc",
        "tcn",    "xe",       "info",    "ftnsep", "ftnsepc", "ftncn",    "aftnsep", "aftnsepc",   "aftncn"};
    const auto* first = GetChildAs<C_RtfControl>(0);
    // A leading * is enough, whatever word follows it.
    return first && (first->NameIs("*") || std::ranges::count(kKept, first->GetName()) > 0);
}

// --- All elements within a group ------------------------------------------------------------------------------------

void C_RtfGroup::ForEachGroup(const std::function<void(C_RtfGroup&)>& function) const
{
    // Visits direct children only. Going deeper is left to the virtual methods that `function`
    // calls, so an override can stop or alter the walk below it.
    for (const RtfElementPtr& child : mChildren)
        if (auto* group = RtfCast<C_RtfGroup>(child))
            function(*group);
}

void C_RtfGroup::GatherControls(RtfReference kind, T_PtrArray<C_RtfControl>& controls, T_PtrArray<C_RtfGroup>& elements)
{
    for (const RtfElementPtr& child : mChildren) {
        if (auto* control = RtfCast<C_RtfControl>(child); control && IsRtfReference(control->GetName(), kind))
            controls.Add(control);
        else if (auto* group = RtfCast<C_RtfGroup>(child))
            group->GatherControls(kind, controls, elements);
    }
}

void C_RtfGroup::CollectListIds(C_IntList& ids) const
{
    ForEachGroup([&](C_RtfGroup& group) { group.CollectListIds(ids); });
}

void C_RtfGroup::CollectParagraphs(T_PtrArray<C_RtfParagraph>& paragraphs)
{
    ForEachGroup([&](C_RtfGroup& group) { group.CollectParagraphs(paragraphs); });
}

void C_RtfGroup::InsertHyperlink(const S_RtfHyperlink& link, C_RtfColorTable* colours)
{
    ForEachGroup([&](C_RtfGroup& group) { group.InsertHyperlink(link, colours); });
}

// The walk ends at a group named object, so fonts within it stay as they are.
void C_RtfGroup::ChangeFont(C_RtfFontTable& fonts, const S_RtfFontChange& change)
{
    if (!IsDestination("object"))
        ForEachGroup([&](C_RtfGroup& group) { group.ChangeFont(fonts, change); });
}

// A plain group does not call `change` itself. The methods below work through this walk, so they
// change just those looks that the overrides hand over.
void C_RtfGroup::ForEachLook(const std::function<void(C_RtfHasRunPr&)>& change)
{
    ForEachGroup([&](C_RtfGroup& group) { group.ForEachLook(change); });
}

void C_RtfGroup::SetColor(int32_t index)
{
    ForEachLook([=](C_RtfHasRunPr& run) { run.look.main.colour = index; });
}

void C_RtfGroup::SetFont(int32_t number)
{
    ForEachLook([=](C_RtfHasRunPr& run) { run.look.main.font = number; });
}

void C_RtfGroup::SetBold(bool isOn)
{
    ForEachLook([=](C_RtfHasRunPr& run) { run.look.main.bold = isOn; });
}

void C_RtfGroup::SetItalic(bool isOn)
{
    ForEachLook([=](C_RtfHasRunPr& run) { run.look.main.italic = isOn; });
}

void C_RtfGroup::SetStrike(bool isOn)
{
    ForEachLook([=](C_RtfHasRunPr& run) { run.look.main.strike = isOn; });
}

void C_RtfGroup::SetUnderline(bool isOn)
{
    ForEachLook([=](C_RtfHasRunPr& run) { run.look.main.underline = isOn; });
}

void C_RtfGroup::SetDoubleUnderline(bool isOn)
{
    ForEachLook([=](C_RtfHasRunPr& run) { run.look.main.doubleUnderline = isOn; });
}

// A size of -1 stands for unset. With old 24 and next 28, runs with -1 or 24 get 28, and one with
// 20 keeps it.
void C_RtfGroup::ReplaceFontSize(int32_t old, int32_t next)
{
    ForEachLook([=](C_RtfHasRunPr& run) {
        if (int32_t& size = run.look.main.size; size == -1 || size == old)
            size = next;
    });
}

void C_RtfGroup::ReplaceColor(int32_t old, int32_t next)
{
    ForEachLook([=](C_RtfHasRunPr& run) {
        if (int32_t& colour = run.look.main.colour; colour == -1 || colour == old)
            colour = next;
    });
}

void C_RtfGroup::ReplaceFont(int32_t old, int32_t next)
{
    ForEachLook([=](C_RtfHasRunPr& run) { run.look.ReplaceFont(old, next); });
}

} // namespace client
