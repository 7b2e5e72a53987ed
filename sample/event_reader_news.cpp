// What the reader learns from the packages that go to the client, before it reads the events that follow.

#include "sample/element.h"
#include "sample/event_reader.h"

#include "comm/start_parameters.h"

#include <algorithm>
#include <iostream>

namespace sample {

using namespace client;

// The position in `numbers` becomes the index in the array: {4, 9} sets index 0 to 4 and index 1
// to 9, with a count of 2.
void EventReader::TakeSelection(C_IntDifferenceArray& selection, const std::vector<int32_t>& numbers)
{
    selection = {}; // an entry that goes and comes back must not have its old value
    for (size_t i = 0; i < numbers.size(); ++i)
        selection.SetAt(static_cast<int32_t>(i), numbers[i]);
    // Needed for an empty list too, where the loop sets nothing and only this line states the
    // length 0.
    selection.SetCount(static_cast<int32_t>(numbers.size()));
}

// An offset of 0 means that there is no word to fill in, so it stays 0 instead of becoming a false
// place.
void MovePlaces(S_ElementNews& news, int32_t bytes)
{
    news.place += news.place ? bytes : 0;
    if (!news.shared.nodes)
        return;
    // Copies of the news share this list. It is copied before the change, or their offsets would
    // move as well.
    news.shared.nodes = std::make_shared<std::vector<S_SentNode>>(*news.shared.nodes);
    for (S_SentNode& node : *news.shared.nodes)
        node.place += node.place ? bytes : 0;
}

// Stores the new attributes and returns them as the complete word that Learn writes into the
// record.
uint32_t EventReader::Switch(S_Known& known, const S_ElementNews& news)
{
    // Columns only know whether their cells can be changed, so read-only there means not enabled.
    const bool isColumn = known.table != 0;
    const auto isOn = [isColumn](uint32_t bits) { return isColumn && bits & ElementHead::kReadOnly.attributes; };
    constexpr uint32_t kEnabled = ElementHead::kEnabled.attributes;
    // For a column, read-only is turned round: switching it on clears kEnabled, and switching it
    // off sets kEnabled. For other elements the bits pass unchanged.
    const uint32_t on = news.switchedOn | (isOn(news.switchedOff) ? kEnabled : 0);
    const uint32_t off = news.switchedOff | (isOn(news.switchedOn) ? kEnabled : 0);
    // Clears first and sets afterwards, so a bit in both masks ends up set.
    return known.attributes = (known.attributes & ~off) | on;
}

void EventReader::SetLanguage(int16_t country)
{
    mLanguage = country;
    // What the library says by itself is in the client's language: the server's thread gets the texts.
    S_StartParameters unused;
    SetThreadUILanguage(unused, country);
}

void EventReader::LearnOfClient(const S_ElementNews& news)
{
    if (news.language)
        SetLanguage(news.language);
    // The elements stay in the map with form 0, so that late events can still be read. Only their
    // remembered values go, so that none is repeated for a closed form.
    if (news.closedForm) {
        for (auto& [id, known] : mElements)
            known.form = known.form == news.closedForm ? 0 : known.form;
        for (auto* values : {&mValues, &mRefused})
            std::erase_if(*values, [&](const auto& one) { return one.second.form == news.closedForm; });
    }
    const auto& [kind, number, text] = news.numbered;
    if (kind.empty())
        return;
    // The first text for a kind and number stays; a later different one is only reported. The key
    // holds just a view of `kind`, whose characters must outlive the map.
    const std::string& former = mNumbered.try_emplace({kind, number}, text).first->second;
    if (former != text)
        std::cerr << "The " << kind << " " << number << " is \"" << former << "\" already, and the client keeps it. \""
                  << text << "\" needs another number.\n";
}

// Marks the element and everything inside it as gone, but erases no entry from mElements. The loop
// below can therefore call Forget again while it iterates.
void EventReader::Forget(int32_t element)
{
    const auto gone = mElements.find(element);
    if (gone == mElements.end())
        return;
    // Set before the contents are visited, because the loop skips elements whose form is 0 and so
    // does not come back to this one.
    gone->second.form = 0;
    if (gone->second.table)
        for (auto list : {&S_Known::columns, &S_Known::order})
            std::erase(mElements[gone->second.table].*list, element);
    for (const auto& [id, known] : mElements)
        if (known.container == element && known.form)
            Forget(id);
}

// `news.events` must have a value, which Learn checks before the call. A table must be learned
// before its columns, since the reset below would empty its lists again.
void EventReader::LearnOfNewElement(S_Known& known, const S_ElementNews& news)
{
    if (known.form && known.form != news.form)
        std::cerr << "Form " << news.form << " has an element " << news.id << ", and so has form " << known.form
                  << ", which is still open. The client takes one for the other.\n";
    known = {};
    known.events = *news.events;
    known.form = news.form;
    known.container = news.container;
    // True only for a column that was given table 0. Without a value the comparison is false, so
    // other elements cause no message.
    if (news.table == 0)
        std::cerr << "Column " << news.id << " stands in no table, so nobody sees it. In(table) puts it into one.\n";
    known.table = news.table.value_or(0);
    if (known.table == 0)
        return;
    S_Known& table = mElements[known.table];
    table.columns.push_back(news.id);
    // A column that is already in the order keeps its position there.
    if (!std::ranges::count(table.order, news.id))
        table.order.push_back(news.id);
}

// The user may have opened and closed nodes since the application has last sent them.
void EventReader::LearnNodes(const std::vector<S_SentNode>& nodes, S_Known& tree, Words& words)
{
    // A node sent without isOpen keeps the user's state, and an unknown one counts as open. If 7
    // was closed and 7 and 8 arrive without isOpen, 7 stays closed and 8 is open.
    const std::set<int32_t> closed = std::exchange(tree.closedNodes, {});
    tree.nodes.clear();
    for (const S_SentNode& node : nodes) {
        const bool isOpen = node.isOpen.value_or(!closed.contains(node.key));
        tree.nodes.push_back(node.key);
        if (!isOpen)
            tree.closedNodes.insert(node.key);
        if (node.place)
            words.emplace_back(node.place, node.state | (isOpen ? S_SentNode::kOpen : 0));
    }
}

// Works through the news in order, because later ones build on the state that earlier ones leave.
EventReader::Words EventReader::Learn(const ElementNews& news)
{
    Words words;
    for (const S_ElementNews& one : news) {
        if (one.id == 0) {
            LearnOfClient(one);
            // Comes after LearnOfClient, so a language in the same news already counts for the
            // message box.
            if (one.place)
                words.emplace_back(one.place, MessageLook(mLanguage));
            continue;
        }
        // The element stays known, since its last events may still arrive, and the events after them must be readable.
        if (one.isRemoved) {
            Forget(one.id);
            continue;
        }
        if (one.getsFocus) {
            // Focus news marks the last value sent as refused and changes nothing else. Without
            // such a value there is nothing to remember.
            if (const auto value = mValues.find(one.id); value != mValues.end())
                mRefused[one.id] = value->second;
            continue;
        }
        // Must be asked before mElements[one.id] below, which creates a missing entry.
        if (!one.events && !mElements.contains(one.id))
            std::cerr << "An update names element " << one.id
                      << ", which was never made. The client leaves out all that follows in it.\n";
        // A value from the server, or a new element under this number, makes the user's former
        // value obsolete; it must not be repeated.
        if (one.hasNewValue || one.events) {
            mValues.erase(one.id);
            mRefused.erase(one.id);
        }
        // The reference stays valid when the calls below add entries, since std::map does not move
        // its elements.
        S_Known& known = mElements[one.id];
        if (one.events)
            LearnOfNewElement(known, one);
        // The full set comes before Switch, which changes single bits of it.
        if (one.attributes)
            known.attributes = *one.attributes;
        if (one.place)
            words.emplace_back(one.place, Switch(known, one));
        // The nodes come with a column's news, but their state is kept in the entry of its table.
        if (one.shared.nodes)
            LearnNodes(*one.shared.nodes, mElements[known.table], words);
        // Tests whether a list was sent, not whether it has content: an empty one replaces the old
        // entries, a missing one leaves them.
        if (one.shared.entries)
            known.entries = *one.shared.entries;
        if (one.shared.firstRecord)
            known.firstRecord = *one.shared.firstRecord;
        if (one.shared.document)
            known.document = *one.shared.document;
        if (one.shared.selection)
            TakeSelection(known.selection, *one.shared.selection);
        if (one.shared.order)
            known.order = *one.shared.order;
        if (one.shared.writesBack)
            known.writesBack = one.shared.writesBack;
    }
    // The columns of a new table come after it.
    for (const S_ElementNews& one : news)
        for (const int32_t column : one.shared.named)
            if (const auto known = mElements.find(column); known == mElements.end() || known->second.table != one.id)
                std::cerr << "Table " << one.id << " has no column " << column << ".\n";
    return words;
}

} // namespace sample
