// Tables, trees and graphs that scroll together: where one goes, others follow.
#pragma once

#include "base/records/containers.h"

namespace client {

class C_Client__Element;

// The elements that follow the one to which this belongs.
class C_Fe__ScrollSync
{
public:
    explicit C_Fe__ScrollSync(const C_Client__Element& leader)
        : mLeader(leader)
    {
    }

    // Elements that cannot follow are left out.
    void AddHorzSlave(int32_t elementId) { AddSlave(mHorzSlaves, elementId); }
    void AddVertSlave(int32_t elementId) { AddSlave(mVertSlaves, elementId); }

    // After scrolling. The followers move once the leader has painted.
    void PostHorzScroll(int32_t position, int32_t extra) const { Post(kHorzScrolled, position, extra); }
    void PostVertScroll(int32_t position, int32_t extra) const { Post(kVertScrolled, position, extra); }
    // For the leader's window. True: the message was one of these.
    bool HandleSyncMessage(UINT message, WPARAM wParam, LPARAM lParam) const;

private:
    static constexpr UINT kHorzScrolled = 1115;
    static constexpr UINT kVertScrolled = 1116;

    void AddSlave(std::vector<int32_t>& slaves, int32_t elementId) const;
    void Post(UINT message, int32_t position, int32_t extra) const;

    const C_Client__Element& mLeader;
    std::vector<int32_t> mHorzSlaves; // by id, as elements may be deleted
    std::vector<int32_t> mVertSlaves;
    bool mbEnabled = true;
};

// Elements that can follow, and lead.
class C_Fe__ScrollSlave
{
public:
    virtual ~C_Fe__ScrollSlave() = default;
    virtual C_Fe__ScrollSync& GetScrollSync() = 0;
    // In tables, the position is a column, and `extra` says how much of it is hidden.
    virtual void FollowHorzScroll(int32_t position, int32_t extra) = 0;
    virtual void FollowVertScroll(int32_t position, int32_t extra) = 0;

    // Commands of the server: the other element follows this one.
    void ScrollAcrossWith(int32_t elementId) { GetScrollSync().AddHorzSlave(elementId); }
    void ScrollDownWith(int32_t elementId) { GetScrollSync().AddVertSlave(elementId); }
};

} // namespace client
