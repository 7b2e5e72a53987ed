// Numbered and bulleted lists: their definitions with nine levels each, and the overrides by which paragraphs name
// them.
#pragma once

#include "rtf/definitions.h"
#include "rtf/runs.h"

#include <optional>

namespace client {

// The raw text of a level's number, or the places in it where numbers stand.
class C_RtfLeveltext
{
public:
    bool Parse(C_RtfInput& input); // reads from behind the keyword
    void Write(C_RtfSink& sink, std::string_view keyword) const;
    std::string_view GetText() const { return mText; }

private:
    std::string_view mText;
};

class C_RtfListLevel final : public C_RtfHasRunPr
{
public:
    bool Parse(C_RtfInput& input); // reads from behind the keyword
    RtfElementPtr Clone() const override { return std::make_unique<C_RtfListLevel>(*this); }
    void WriteRtf(C_RtfSink& sink) const override;

    int32_t numberFormat = 0;
    int32_t startNumber = 1;
    int32_t follow = 1; // whether a tab, a blank or nothing stands behind the number
    std::optional<C_RtfLeveltext> text;
    std::optional<C_RtfLeveltext> numbers;
};

class C_RtfList
{
public:
    bool Parse(C_RtfInput& input);
    void Write(C_RtfSink& sink) const;

    std::optional<int32_t> id;
    std::optional<int32_t> templateId;
    std::vector<std::unique_ptr<C_RtfListLevel>> levels;

private:
    RtfElements mKept;
};

class C_RtfListTable
{
public:
    bool Parse(C_RtfInput& input);
    void Write(C_RtfSink& sink) const;
    C_RtfList* FindList(int32_t id) const;
    int32_t AddList(std::unique_ptr<C_RtfList> list); // returns its id, which is increased until no other list has it
    // Calls `function` for each level, since the levels' numbers have fonts and colours.
    void ForEachLevel(const std::function<void(C_RtfListLevel&)>& function) const;

private:
    std::vector<std::unique_ptr<C_RtfList>> mLists;
    RtfElements mKept; // such as pictures for bullets
};

struct C_RtfLFOLevel // the changes of an override to one level
{
    bool Parse(C_RtfInput& input);
    void Write(C_RtfSink& sink) const;

    std::unique_ptr<C_RtfListLevel> level; // null: the override only changes numbers
    RtfElements kept;
};

class C_RtfListOverride final : public C_RtfDef
{
public:
    bool Parse(C_RtfInput& input);
    void Write(C_RtfSink& sink) const;

    int32_t number = -1; // by which paragraphs refer to it with \ls
    int32_t listId = -1;
    std::vector<C_RtfLFOLevel> levels;

private:
    RtfElements mKept;
};

class C_RtfListOverrideTable
{
public:
    void Write(C_RtfSink& sink) const;
    void ForEachLevel(const std::function<void(C_RtfListLevel&)>& function) const;

    std::vector<std::unique_ptr<C_RtfListOverride>> overrides;
};

} // namespace client
