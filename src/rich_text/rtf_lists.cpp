// Reads the lists of a file: those in its table, and older ones, which each paragraph describes anew.
#include "rich_text/lists.h"
#include "rich_text/rtf_parsing.h"

#include <algorithm>

namespace client {

void C_RtfReader::BeginListLevel()
{
    if (IsTaken())
        return;
    // Levels beyond those that the list can hold are still counted, but not stored; ListLevel()
    // returns null for them.
    ++listLevel;
    if (listLevel < static_cast<int32_t>(list.levels.size()))
        list.levels[static_cast<size_t>(listLevel)] = {};
    Group().atEnd = RtfGroupEnd::ListLevel;
    ResetParagraph();
    // -1 and 0 stand for a font and size that the level does not state.
    Look() = {.font = -1, .halfPoints = 0};
}

S_ListLevel* C_RtfReader::ListLevel()
{
    return listLevel >= 0 && listLevel < static_cast<int32_t>(list.levels.size())
               ? &list.levels[static_cast<size_t>(listLevel)]
               : nullptr;
}

void C_RtfReader::FinishListOverride(int32_t number)
{
    const auto found = mListsById.find(overriddenList);
    if (found == mListsById.end())
        return;
    S_TextList shown = found->second;
    shown.id = overriddenList;
    shown.restartAt = list.restartAt;
    // Number 0 means no list in a paragraph, so a list with that number is stored under kListZero,
    // where FindList looks for it.
    mDocument.lists[number ? number : kListZero] = std::move(shown);
}

int16_t C_RtfReader::FindList(int32_t number) const
{
    if (number == 0 && mDocument.lists.contains(kListZero))
        return kListZero;
    // Keeps the cast within range: -5 becomes 0, and 40000 becomes 32767.
    return static_cast<int16_t>(std::clamp(number, 0, 32767));
}

// --- Lists of older files -------------------------------------------------------------------------------------------

void C_RtfReader::BeginOldList()
{
    if (IsTaken() || Group().target != RtfTarget::Story)
        return;
    Group().atEnd = RtfGroupEnd::OldList;
    Group().target = RtfTarget::Nowhere;
    Look().font = -1;
    oldList = {};
}

void C_RtfReader::BeginOldNumberText(RtfTarget target)
{
    // Skipping is the rule, and a group directly inside that of an old list is the exception. The
    // target must therefore be set after this call.
    SkipGroup();
    if (mGroups.size() < 2 || mGroups[mGroups.size() - 2].atEnd != RtfGroupEnd::OldList)
        return;
    Group().target = target;
    Group().atEnd = RtfGroupEnd::Target;
    mEntry.clear();
}

// Called behind the group that describes the number of a paragraph. The paragraph continues the list of the one above,
// or begins a new list with the number that it shows.
void C_RtfReader::FinishOldList(const S_RtfLook& look)
{
    constexpr int32_t kBullet = 23;
    S_ListLevel level;
    level.numberKind = oldList.numberKind;
    level.text = oldList.before;
    // The zero character holds the place of the number: "(" before and ")" after give "(", 0, ")".
    // A bullet has just the text before.
    if (level.numberKind != kBullet)
        level.text += u'\0' + oldList.after;
    if (look.font >= 0)
        level.face = mFonts[look.font].name;
    level.left = Paragraph().left;
    level.first = Paragraph().first;
    if (level.text.empty())
        return;

    // The start is left out of the comparison, since it does not decide whether a paragraph
    // continues the list above.
    const auto IsLike = [&](const S_ListLevel& other) {
        S_ListLevel same = other;
        same.start = level.start;
        return same == level;
    };
    const TextStory& story = *mStories.back().paragraphs;
    const int16_t above = story.empty() ? int16_t{0} : story.back()->format->list;
    const auto former = mDocument.lists.find(above);
    int16_t number = above;
    if (above == 0 || former == mDocument.lists.end() || !IsLike(former->second.levels[0])) {
        const std::u16string& shown = mStories.back().listText;
        // Reads the first number shown, so "(12)" starts the new list at 12. Stopping once 1000 is
        // reached keeps the value below 10000. Without digits, as in "a)", or with 0, the start
        // stated in the group holds.
        const size_t digit = std::min(shown.find_first_of(u"0123456789"), shown.size());
        int32_t first = 0;
        for (size_t place = digit; place < shown.size() && shown[place] >= u'0' && shown[place] <= u'9' && first < 1000;
             ++place)
            first = first * 10 + shown[place] - u'0';
        level.start = first > 0 ? first : oldList.start;
        number = AddList(mDocument, level);
    }
    Paragraph().list = number;
    Paragraph().listLevel = 0;
}

} // namespace client
