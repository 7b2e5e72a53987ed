#include "rtf/lists.h"

#include "rtf/entries.h"

#include <algorithm>
#include <cctype>
#include <set>

namespace client {

namespace {

constexpr char16_t kTextInList[] = u"list definition must not contain text";
constexpr char16_t kTextInLevel[] = u"list level definition must not contain text";
constexpr char16_t kTextInOverride[] = u"list override definition must not contain text";
constexpr char16_t kEndInStyle[] = u"Invalid RTF string inside style: Expected '}'";
constexpr char16_t kEndInLevel[] = u"Invalid RTF string inside list level: Expected '}'";

struct S_NumberWord
{
    std::string_view word;
    std::function<void(int32_t)> store;
};

// Describes an entry that holds numbers, and groups of one kind. Text is a fault there.
S_RtfEntryParts Parts(C_RtfInput& input, std::vector<S_NumberWord> numbers, std::function<bool()> takeGroup,
                      const char16_t* complaint, const char16_t* unexpectedEnd)
{
    S_RtfEntryParts parts;
    parts.takeWord = [numbers = std::move(numbers)](const C_RtfControl& word) {
        const auto found = std::ranges::find_if(numbers, [&](const auto& entry) { return word.NameIs(entry.word); });
        if (found != numbers.end())
            found->store(word.GetParameter());
        return found != numbers.end();
    };
    parts.takeGroup = std::move(takeGroup);
    parts.takeText = [&input, complaint](std::string_view text) {
        if (text.find_first_not_of(" \r\n") != std::string_view::npos)
            input.Fail(complaint);
    };
    parts.unexpectedEnd = unexpectedEnd;
    return parts;
}

template <class T> auto StoreIn(T& target)
{
    return [&target](int32_t number) { target = number; };
}

} // namespace

// --- Levels ---------------------------------------------------------------------------------------------------------

bool C_RtfLeveltext::Parse(C_RtfInput& input)
{
    input.Skip(" ");
    const size_t begin = input.place;
    for (int depth = 0; !input.IsAtEnd() && (depth > 0 || input.Peek() != '}');) {
        depth += (input.Peek() == '{') - (input.Peek() == '}');
        input.place += input.Peek() == '\\' ? 2 : 1;
    }
    if (input.IsAtEnd()) {
        input.place = input.text.size(); // a backslash at the end has nothing behind it
        return input.Fail(kEndInLevel);
    }
    mText = input.text.substr(begin, input.place - begin);
    ++input.place;
    return true;
}

void C_RtfLeveltext::Write(C_RtfSink& sink, std::string_view keyword) const
{
    sink.EmitRtfString("{\\");
    sink.EmitRtfString(keyword);
    sink.EmitRtfString(" ");
    sink.EmitRtfString(mText);
    sink.EmitRtfString("}");
}

bool C_RtfListLevel::Parse(C_RtfInput& input)
{
    const auto TakeText = [&] {
        if (input.Skip("{\\leveltext"))
            return text.emplace().Parse(input), true;
        if (input.Skip("{\\levelnumbers"))
            return numbers.emplace().Parse(input), true;
        return false;
    };
    S_RtfEntryParts parts = Parts(
        input,
        {{"levelnfc", StoreIn(numberFormat)}, {"levelstartat", StoreIn(startNumber)}, {"levelfollow", StoreIn(follow)}},
        TakeText, kTextInLevel, kEndInLevel);
    parts.takeWord = [this, takeNumber = std::move(parts.takeWord)](const C_RtfControl& word) {
        return takeNumber(word) || look.ReadControl(word);
    };
    RtfElements kept;
    const bool isWhole = ReadRtfEntry(input, kept, parts);
    look.CommitDirection();
    AppendChildren(std::move(kept));
    return isWhole;
}

void C_RtfListLevel::WriteRtf(C_RtfSink& sink) const
{
    sink.EmitRtfString("{\\listlevel");
    sink.EmitWord("levelnfc", numberFormat);
    sink.EmitWord("levelfollow", follow);
    sink.EmitWord("levelstartat", startNumber);
    if (text)
        text->Write(sink, "leveltext");
    if (numbers)
        numbers->Write(sink, "levelnumbers");
    look.Write(sink, false);
    WriteContent(sink);
    sink.EmitRtfString("}");
}

// --- Lists ----------------------------------------------------------------------------------------------------------

bool C_RtfList::Parse(C_RtfInput& input)
{
    const auto TakeLevel = [&] {
        if (!input.Skip("{\\listlevel"))
            return false;
        levels.push_back(std::make_unique<C_RtfListLevel>());
        levels.back()->Parse(input);
        return true;
    };
    return ReadRtfEntry(input, mKept,
                        Parts(input, {{"listid", StoreIn(id)}, {"listtemplateid", StoreIn(templateId)}}, TakeLevel,
                              kTextInList, kEndInStyle));
}

void C_RtfList::Write(C_RtfSink& sink) const
{
    sink.EmitRtfString("\n{\\list");
    if (templateId)
        sink.EmitWord("listtemplateid", *templateId);
    WriteElements(mKept, sink);
    for (const auto& level : levels) {
        sink.EmitRtfString("\n");
        level->WriteRtf(sink);
    }
    if (id)
        sink.EmitWord("listid", *id);
    sink.EmitRtfString("}");
}

bool C_RtfListTable::Parse(C_RtfInput& input)
{
    const auto TakeList = [&] {
        constexpr std::string_view kKeyword = "{\\list";
        if (std::isalpha(static_cast<unsigned char>(input.Peek(kKeyword.size()))) || !input.Skip(kKeyword))
            return false;
        mLists.push_back(std::make_unique<C_RtfList>());
        mLists.back()->Parse(input);
        return true;
    };
    S_RtfEntryParts parts = Parts(input, {}, TakeList, u"Invalid character inside list table", kEndInStyle);
    const bool isWhole = ReadRtfEntry(input, mKept, parts);
    // If several lists have the same id, the last one holds.
    std::set<std::optional<int32_t>> seen;
    for (auto list = mLists.rbegin(); list != mLists.rend(); ++list)
        if (!seen.insert((*list)->id).second)
            list->reset();
    std::erase(mLists, nullptr);
    return isWhole;
}

void C_RtfListTable::Write(C_RtfSink& sink) const
{
    sink.EmitRtfString("\n{\\*\\listtable");
    WriteElements(mKept, sink);
    for (const auto& list : mLists)
        list->Write(sink);
    sink.EmitRtfString("}");
}

C_RtfList* C_RtfListTable::FindList(int32_t id) const
{
    const auto found = std::ranges::find_if(mLists, [=](const auto& list) { return list->id == id; });
    return id < 0 || found == mLists.end() ? nullptr : found->get();
}

int32_t C_RtfListTable::AddList(std::unique_ptr<C_RtfList> list)
{
    if (!list->id)
        list->id = 0;
    while (std::ranges::any_of(mLists, [&](const auto& other) { return other->id == list->id; }))
        list->id = static_cast<int32_t>(static_cast<uint32_t>(*list->id) + 1);
    mLists.push_back(std::move(list));
    return *mLists.back()->id;
}

void C_RtfListTable::ForEachLevel(const std::function<void(C_RtfListLevel&)>& function) const
{
    for (const auto& list : mLists)
        for (const auto& level : list->levels)
            function(*level);
}

// --- Overrides ------------------------------------------------------------------------------------------------------

bool C_RtfLFOLevel::Parse(C_RtfInput& input)
{
    const auto TakeLevel = [&] {
        if (!input.Skip("{\\listlevel"))
            return false;
        level = std::make_unique<C_RtfListLevel>();
        level->Parse(input);
        return true;
    };
    return ReadRtfEntry(input, kept, Parts(input, {}, TakeLevel, kTextInLevel, kEndInLevel));
}

void C_RtfLFOLevel::Write(C_RtfSink& sink) const
{
    sink.EmitRtfString("\n{\\lfolevel");
    WriteElements(kept, sink);
    if (level)
        level->WriteRtf(sink);
    sink.EmitRtfString("}");
}

bool C_RtfListOverride::Parse(C_RtfInput& input)
{
    const auto TakeLevel = [&] {
        if (!input.Skip("{\\lfolevel"))
            return false;
        levels.emplace_back().Parse(input);
        return true;
    };
    return ReadRtfEntry(
        input, mKept,
        Parts(input, {{"ls", StoreIn(number)}, {"listid", StoreIn(listId)}}, TakeLevel, kTextInOverride, kEndInStyle));
}

void C_RtfListOverride::Write(C_RtfSink& sink) const
{
    sink.EmitRtfString("\n{\\listoverride");
    sink.EmitWord("listid", listId);
    WriteElements(mKept, sink);
    for (const C_RtfLFOLevel& level : levels)
        level.Write(sink);
    sink.EmitWord("ls", number);
    sink.EmitRtfString("}");
}

void C_RtfListOverrideTable::Write(C_RtfSink& sink) const
{
    sink.EmitRtfString("\n{\\*\\listoverridetable");
    for (const auto& entry : overrides)
        entry->Write(sink);
    sink.EmitRtfString("}");
}

void C_RtfListOverrideTable::ForEachLevel(const std::function<void(C_RtfListLevel&)>& function) const
{
    for (const auto& entry : overrides)
        for (const C_RtfLFOLevel& changed : entry->levels)
            if (changed.level)
                function(*changed.level);
}

} // namespace client
