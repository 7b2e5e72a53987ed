#include "testlink/recorded_siblings.h"

#include "comm/commands.h"
#include "forms/panel.h"

#include "base/xml/xml_string.h"

#include <algorithm>
#include <map>

namespace client {

namespace {

constexpr size_t kNone = SIZE_MAX;

bool HasCaption(int32_t typeCode)
{
    constexpr int32_t kKinds[] = {COM_CreatePushButton, COM_CreateRadioButton, COM_CreateToggleButton,
                                  COM_TD_CreateSwitchBox, COM_CreateGroupBox};
    return std::ranges::count(kKinds, typeCode) > 0;
}

// Both sides as the description writes them.
C_StringU WriteCaption(const C_StringU& caption)
{
    C_XmlString xml;
    xml.WriteElementU(u"L", caption);
    return xml.GetString();
}

C_StringU WriteCaptionOf(const C_Client__Element& element)
{
    constexpr std::u16string_view kStart = u"<L>", kEnd = u"</L>";
    C_XmlString xml;
    element.WriteXmlContent(xml);
    const C_StringU content = xml.GetString();
    const std::u16string_view text = content.GetView();
    const size_t start = text.find(kStart), end = text.find(kEnd);
    return end == text.npos ? C_StringU() : C_StringU(text.substr(start, end + kEnd.size() - start));
}

class C_Matcher
{
public:
    C_Matcher(std::span<const S_RecordedElement* const> recorded, const C_Client__PanelBase& container,
              bool isNumberedAnew)
        : mbNumberedAnew(isNumberedAnew)
    {
        // Steps of light recordings say no more than the paths.
        const bool isFull = std::ranges::any_of(recorded, [](const auto* element) { return element->typeCode != 0; });
        for (const S_RecordedElement* element : recorded) {
            const C_Client__qTDGUID& step = element->path.front();
            mOld.push_back({element->id, step.uid, 0, step.name.ToStringU(), {}});
            if (!isFull || step.uid >= 0) // the server's tag says enough
                continue;
            mOld.back().type = element->typeCode;
            if (HasCaption(element->typeCode) && !element->caption.IsEmpty())
                mOld.back().caption = WriteCaption(element->caption);
        }
        for (const C_Client__Element* child : container.GetChildren()) {
            const int32_t tag = child->GetTag();
            mNew.push_back({child->GetId(), tag, 0, tag == -1 ? GetNameInPathOf(*child).ToStringU() : C_StringU(), {}});
            if (!isFull || tag >= 0)
                continue;
            mNew.back().type = child->GetTypeCode();
            if (HasCaption(child->GetTypeCode()))
                mNew.back().caption = WriteCaptionOf(*child);
        }
        mPartners.assign(mOld.size(), kNone);
        mIsTaken.assign(mNew.size(), false);
    }

    // Answers the new index for each old one.
    const std::vector<size_t>& Match()
    {
        MatchWhatIsTheSame();
        MatchByTexts();
        MatchByNumbers();
        MatchBetweenNeighbours();
        return mPartners;
    }
    bool IsRenamed(size_t old) const { return mOld[old].name != mNew[mPartners[old]].name; }

private:
    struct S_Side
    {
        int32_t id;
        int32_t tag;
        int32_t type;
        C_StringU name;    // in paths
        C_StringU caption; // of those that have none there

        bool HasText() const { return !name.IsEmpty() || !caption.IsEmpty(); }
        bool IsKindOf(const S_Side& other) const { return tag == other.tag && type == other.type; }
        bool HasTextsOf(const S_Side& other) const { return name == other.name && caption == other.caption; }
    };

    void Join(size_t old, size_t now)
    {
        mPartners[old] = now;
        mIsTaken[now] = true;
    }

    // Mostly nothing has changed.
    void MatchWhatIsTheSame()
    {
        if (mOld.size() != mNew.size())
            return;
        for (size_t i = 0; i < mOld.size(); ++i) {
            if (!mOld[i].IsKindOf(mNew[i]) || !mOld[i].HasTextsOf(mNew[i]) || mOld[i].id != mNew[i].id)
                return;
        }
        for (size_t i = 0; i < mOld.size(); ++i)
            Join(i, i);
    }

    // Wherever it stands now.
    void MatchByTexts()
    {
        using Key = std::tuple<int32_t, int32_t, std::u16string_view, std::u16string_view>;
        const auto keyOf = [](const S_Side& side) {
            return Key(side.tag, side.type, side.name.GetView(), side.caption.GetView());
        };
        std::map<Key, std::pair<std::vector<size_t>, std::vector<size_t>>> groups;
        for (size_t i = 0; i < mOld.size(); ++i) {
            if (mPartners[i] == kNone && (mOld[i].HasText() || mOld[i].tag >= 0))
                groups[keyOf(mOld[i])].first.push_back(i);
        }
        for (size_t i = 0; i < mNew.size(); ++i) {
            if (const auto group = groups.find(keyOf(mNew[i])); group != groups.end() && !mIsTaken[i])
                group->second.second.push_back(i);
        }
        JoinGroups(groups);
    }

    // The next one in this direction that is known.
    size_t FindNeighbour(size_t old, int direction) const
    {
        for (size_t i = old + static_cast<size_t>(direction); i < mOld.size(); i += static_cast<size_t>(direction)) {
            if (mPartners[i] != kNone)
                return i;
        }
        return kNone;
    }

    // Servers may count their elements in each run, and then one more at the front changes the numbers of all others.
    bool KeepsNumbers(size_t old) const
    {
        bool isKnown = false;
        for (const int direction : {-1, 1}) {
            const size_t neighbour = FindNeighbour(old, direction);
            if (neighbour == kNone)
                continue;
            isKnown = true;
            if (mOld[neighbour].id != mNew[mPartners[neighbour]].id)
                return false;
        }
        return isKnown || !mbNumberedAnew;
    }

    void MatchByNumbers()
    {
        std::map<int32_t, size_t> places;
        for (size_t i = 0; i < mNew.size(); ++i) {
            if (!mIsTaken[i])
                places[mNew[i].id] = i;
        }
        std::vector<std::pair<size_t, size_t>> pairs;
        for (size_t i = 0; i < mOld.size() && !places.empty(); ++i) {
            const auto place = mPartners[i] == kNone ? places.find(mOld[i].id) : places.end();
            if (place != places.end() && mOld[i].IsKindOf(mNew[place->second]) && KeepsNumbers(i))
                pairs.emplace_back(i, place->second);
        }
        for (const auto& [old, now] : pairs)
            Join(old, now);
    }

    // As many fields of a kind as there were between the same two: they are the same, one by one. With a text it would
    // have been found, and with a number that still counts as well.
    void MatchBetweenNeighbours()
    {
        for (size_t start = 0; start < mOld.size(); ++start) {
            if (mPartners[start] != kNone || KeepsNumbers(start))
                continue;
            const size_t before = FindNeighbour(start, -1), behind = FindNeighbour(start, 1);
            const size_t end = behind == kNone ? mOld.size() : behind;
            const size_t first = before == kNone ? 0 : mPartners[before] + 1;
            const size_t last = behind == kNone ? mNew.size() : mPartners[behind];
            std::map<std::pair<int32_t, int32_t>, std::pair<std::vector<size_t>, std::vector<size_t>>> kinds;
            for (size_t i = start; i < end; ++i) {
                if (!mOld[i].HasText())
                    kinds[{mOld[i].tag, mOld[i].type}].first.push_back(i);
            }
            for (size_t i = first; i < last; ++i) {
                if (!mNew[i].HasText() && !mIsTaken[i])
                    kinds[{mNew[i].tag, mNew[i].type}].second.push_back(i);
            }
            JoinGroups(kinds);
            start = end;
        }
    }

    // None of a group may be new or missing, or nobody knows which one it is.
    template <class Groups> void JoinGroups(const Groups& groups)
    {
        for (const auto& [key, group] : groups) {
            const auto& [old, now] = group;
            for (size_t i = 0; old.size() == now.size() && i < old.size(); ++i)
                Join(old[i], now[i]);
        }
    }

    const bool mbNumberedAnew;
    std::vector<S_Side> mOld;
    std::vector<S_Side> mNew;
    std::vector<size_t> mPartners;
    std::vector<bool> mIsTaken;
};

} // namespace

C_StringA GetNameInPathOf(const C_Client__Element& element)
{
    const C_StringU caption = element.GetCaption();
    return GetNameInPath((caption.IsEmpty() ? element.GetLabelText() : caption).ToStringA());
}

std::vector<S_SiblingPair> MatchSiblings(std::span<const S_RecordedElement* const> recorded,
                                         const C_Client__PanelBase& container, bool isNumberedAnew)
{
    C_Matcher matcher(recorded, container, isNumberedAnew);
    const std::vector<size_t>& partners = matcher.Match();
    std::vector<S_SiblingPair> pairs;
    for (size_t i = 0; i < partners.size(); ++i) {
        if (partners[i] != kNone)
            pairs.push_back(
                {recorded[i], container.GetChildren()[static_cast<int32_t>(partners[i])], matcher.IsRenamed(i)});
    }
    return pairs;
}

} // namespace client
