// Tables, trees and graphs that scroll together: where one goes, others follow.
#pragma once

#include "base/records/containers.h"

namespace client {

class C_Client__Controller;

// Elements that can follow. While they do, they must not tell their own followers: two tables may follow each other.
class C_Fe__ScrollSlave
{
public:
    virtual ~C_Fe__ScrollSlave() = default;
    // In tables, the position is a column, and `extra` says how much of it is hidden.
    virtual void FollowHorzScroll(int32_t position, int32_t extra) = 0;
    virtual void FollowVertScroll(int32_t position, int32_t extra) = 0;
};

// An element that leads.
class C_Fe__ScrollSync
{
public:
    virtual ~C_Fe__ScrollSync() = default;

    // Elements that cannot follow are left out.
    void AddHorzSlave(const C_Client__Controller& controller, int32_t elementId)
    {
        AddSlave(mHorzSlaves, controller, elementId);
    }
    void AddVertSlave(const C_Client__Controller& controller, int32_t elementId)
    {
        AddSlave(mVertSlaves, controller, elementId);
    }

    // After scrolling. The followers move once the leader has painted.
    void PostHorzScroll(int32_t position, int32_t extra) const { Post(kHorzScrolled, position, extra); }
    void PostVertScroll(int32_t position, int32_t extra) const { Post(kVertScrolled, position, extra); }
    // For the leader's window. True: the message was one of these.
    bool HandleSyncMessage(const C_Client__Controller& controller, UINT message, WPARAM wParam, LPARAM lParam) const;

    // While this exists, the element does not tell its followers.
    class Quiet
    {
    public:
        explicit Quiet(C_Fe__ScrollSync& sync)
            : mSync(sync)
            , mbFormer(std::exchange(sync.mbEnabled, false))
        {
        }
        ~Quiet() { mSync.mbEnabled = mbFormer; }
        Quiet(const Quiet&) = delete;
        Quiet& operator=(const Quiet&) = delete;

    private:
        C_Fe__ScrollSync& mSync;
        const bool mbFormer;
    };

protected:
    virtual HWND GetSyncWindow() const = 0;

private:
    static constexpr UINT kHorzScrolled = 1115;
    static constexpr UINT kVertScrolled = 1116;

    static void AddSlave(std::vector<int32_t>& slaves, const C_Client__Controller& controller, int32_t elementId);
    void Post(UINT message, int32_t position, int32_t extra) const;

    std::vector<int32_t> mHorzSlaves; // by id, as elements may be deleted
    std::vector<int32_t> mVertSlaves;
    bool mbEnabled = true;
};

} // namespace client
