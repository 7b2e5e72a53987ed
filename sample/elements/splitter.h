#pragma once

#include "sample/element.h"

namespace sample {

// Two panels and a bar to drag between them. Elements stand in one of the panels, by its number; how long a panel is
// says Update::Place.
class Splitter : public ElementOf<Splitter>
{
public:
    static constexpr Look<Splitter> kSideBySide{0x4000};                       // or one above the other
    static constexpr Look<Splitter> kKeepsParts{0x1000}, kKeepsSecond{0x2000}; // when it grows; else the first one
    static constexpr Report<Splitter> kMoves{0x100};

    static constexpr S_EventFields kEvents[] = {{client::COM_UpdateElement, "iiii"}}; // the lengths before a drag

    Splitter(int32_t id, int32_t firstPanel, int32_t secondPanel)
        : ElementOf(id, client::COM_CreateSplitter)
        , mFirstPanel(firstPanel)
        , mSecondPanel(secondPanel)
    {
        Colours(kNone, kNone, kBarColour);
    }
    Splitter& HasPicture(int32_t pictureId) // on the bar
    {
        mPictureId = pictureId;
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

private:
    int32_t mFirstPanel;
    int32_t mSecondPanel;
    int32_t mPictureId = kNone;
};

} // namespace sample
