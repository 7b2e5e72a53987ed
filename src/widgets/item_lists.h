// The entries of lists as the server keeps them: what they are, and which of them are chosen.
#pragma once

#include "forms/shortcuts.h"

#include "base/records/received_texts.h"
#include "base/text/base64.h"
#include "base/text/number_texts.h"
#include "gui/number_text.h"

namespace client {

// The entry that a recorded step chose: the Base64 form of its text, or its number. -1: it is not there any more.
template <class TextOf> int32_t FindRecordedItem(const C_StringU& recorded, int32_t count, TextOf textOf)
{
    const C_StringU text = Base64DecodeToStringU(recorded.ToStringA());
    for (int32_t i = 0; i < count && !text.IsEmpty(); ++i) {
        if (textOf(i) == text)
            return i;
    }
    int32_t index = 0;
    ParseIntW(recorded.GetText(), index);
    return IsNumberTextW(recorded.GetText()) && index < count ? index : -1;
}

// The same for a choice that RecordTestEventXY recorded: the entry with that text, preferably in its former place.
// Entries without a text are found by their places only. -1: there is none, and the test is told.
template <class TextOf> int32_t FindRecordedItem(const S_ShortcutEntry& entry, int32_t count, TextOf textOf)
{
    const C_StringU text = entry.narrowText.IsEmpty() ? entry.text : Base64DecodeToStringU(entry.narrowText);
    const int32_t place = entry.parameters.IsEmpty() ? -1 : entry.GetNumber(0);
    if (place >= 0 && place < count && (text.IsEmpty() || textOf(place) == text))
        return place;
    for (int32_t i = 0; i < count && !text.IsEmpty(); ++i) {
        if (textOf(i) == text)
            return i;
    }
    entry.ReportMissingRow();
    return -1;
}

class C_Fe__Listbase
{
public:
    virtual ~C_Fe__Listbase() = default;

    virtual int32_t GetItemCount() const = 0;
    // Reads what the groups of an update announce.
    virtual void ReadList(C_Buffer& reader, uint32_t groups)
    {
        if (groups & kSelectionGroup)
            mSelection.ReadNested(reader);
    }

    C_IntDifferenceArray& GetChosen() { return mSelection; }
    // Did an update with these groups say what is chosen?
    static bool IsSelectionIn(uint32_t groups) { return groups & kSelectionGroup; }
    static bool AreItemsIn(uint32_t groups) { return groups & kItemGroup; }
    // The first chosen entry; -1 without one.
    int32_t GetFirstChosen() const { return mSelection.GetCount() > 0 ? mSelection[0] : -1; }

protected:
    static constexpr uint32_t kSelectionGroup = 0x20000000;
    static constexpr uint32_t kItemGroup = 0x10000000;

private:
    C_IntDifferenceArray mSelection;
};

class C_Fe__MultistringListbase : public C_Fe__Listbase
{
public:
    int32_t GetItemCount() const override { return mTexts.GetCount(); }
    C_StringU GetItem(int32_t index) const { return mTexts.GetAt(index); }
    void ReadList(C_Buffer& reader, uint32_t groups) override
    {
        C_Fe__Listbase::ReadList(reader, groups);
        if (groups & kItemGroup)
            mTexts.Read(reader);
    }

private:
    C_ReceivedTexts mTexts;
};

// Numbers, amounts or dates.
class C_Fe__NumListbase : public C_Fe__Listbase
{
public:
    static constexpr uint32_t kEmptyTextGroup = 0x40000000;

    int32_t GetItemCount() const override { return mValues.GetCount(); }
    double GetItem(int32_t index) const { return index >= 0 && index < GetItemCount() ? mValues[index] : kNoNumber; }
    const C_StringU& GetEmptyText() const { return mEmptyText; } // shown for an entry without a value
    void ReadList(C_Buffer& reader, uint32_t groups) override
    {
        C_Fe__Listbase::ReadList(reader, groups);
        if (groups & kItemGroup)
            mValues.ReadNested(reader);
        if (groups & kEmptyTextGroup)
            reader.ReadMultiStringU(mEmptyText);
    }

private:
    C_DoubleDifferenceArray mValues;
    C_StringU mEmptyText;
};

} // namespace client
