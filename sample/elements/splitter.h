#pragma once

#include "sample/elements/panel.h"

namespace sample {

// Two panels with a bar between them that the user can drag. Elements are put into the panels by the panels' numbers.
class Splitter : public ElementOf<Splitter>
{
public:
    static constexpr Look<Splitter> kSideBySide{0x4000}; // otherwise one above the other
    // Which part keeps its size when the splitter grows; by default the first one.
    static constexpr Look<Splitter> kKeepsParts{0x1000}, kKeepsSecond{0x2000};
    static constexpr Report<Splitter> kMoves{0x100};
    static constexpr int32_t kBar = 5; // the width of the bar

    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "iiii"}}; // the lengths before the drag

    Splitter(int32_t id, int32_t firstPanel, int32_t secondPanel)
        : ElementOf(id, client::COM_CreateSplitter)
        , mFirstPanel(firstPanel)
        , mSecondPanel(secondPanel)
    {
        Colours(kNone, kNone, kBarColour);
    }
    Splitter& HasPicture(int32_t pictureId) // a picture on the bar
    {
        mPictureId = pictureId;
        return *this;
    }

    Splitter& First(int32_t length) // the length of the first panel; by default both have the same
    {
        mFirstLength = length;
        return *this;
    }

    std::vector<int32_t> GetOwnPanels() const { return {mFirstPanel, mSecondPanel}; }
    void WriteOwnFields(C_Buffer& buffer) const
    {
        constexpr int32_t kShown = 5;
        WriteContainerFields(buffer);
        WriteInt32s(buffer, {mFirstPanel, mSecondPanel, kShown, kShown});
        for (int i = 0; i < 2; ++i)
            WriteInt32s(buffer, {0, kNone}); // no shortcuts
        WriteInt32s(buffer, {kNone, mPictureId});
    }

    // Places the bar, and tells the panels for which sizes their content was made.
    std::vector<std::pair<int32_t, S_Change>> GetChanges() const
    {
        if (mFirstLength == kNone)
            return {};
        const bool isSideBySide = mLook.attributes & kSideBySide.attributes;
        const int32_t width = mRect[2], height = mRect[3];
        const int32_t rest = (isSideBySide ? width : height) - mFirstLength - kBar;
        const int32_t first[] = {isSideBySide ? mFirstLength : width, isSideBySide ? height : mFirstLength};
        const auto place = [width = first[0], height = first[1]](C_Buffer& buffer) {
            WriteLengths(buffer, {0, 0, width, height});
        };
        return {{mFirstPanel, {0x200, place}},
                {mFirstPanel, Panel::DesignedFor(first[0], first[1])},
                {mSecondPanel, Panel::DesignedFor(isSideBySide ? rest : width, isSideBySide ? height : rest)}};
    }

private:
    int32_t mFirstLength = kNone;
    int32_t mFirstPanel;
    int32_t mSecondPanel;
    int32_t mPictureId = kNone;
};

} // namespace sample
