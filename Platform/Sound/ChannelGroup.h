#pragma once
#include "Platform/Sound/Basics.h"
#include <memory>
#include <vector>

namespace SoundKit {
class DSP;
class System;
class Unit;
struct Bus;

/// A node of the mixing tree: its channels and child groups are summed, run through its units in the order in which
/// these were added, and go to its parent at its volume. A group without units costs the mixer nothing. A new group is
/// a child of the master group, which also takes over the channels and children of a group that is destroyed.
class ChannelGroup {
public:
    ChannelGroup(System& system, const char* name); // the name isn't copied: it must outlive the group
    ~ChannelGroup();
    ChannelGroup(const ChannelGroup&) = delete;

    const char* GetName() const { return m_Name; }
    void SetVolume(float volume);       // 0 to 1
    void AddGroup(ChannelGroup& child); // moves it here from its parent; ignored if that would close a cycle
    void AddDSP(DSP& dsp);              // moves it here from its group
    void RemoveDSPs();
    /// Whether the reverb zones hear what leaves the group's units, in place of what its channels send.
    void SetSendsToReverb(bool sends) { m_SendsToReverb = sends; }
    bool HasChannels() const; // whether one plays into this group or into one below it

private:
    friend class DSP;
    friend class System;

    System& m_System;
    const char* const m_Name;
    float m_Volume = 1;
    bool m_SendsToReverb = false;
    ChannelGroup* m_Parent = nullptr; // null stands for the master group, which itself has no parent
    int m_ChildCount = 0;
    struct Insert {
        DSP* dsp; // null once the DSP has left; its unit stays until it has faded out
        std::shared_ptr<Unit> unit;
    };
    std::vector<Insert> m_Inserts;
    bool m_IsEnding = false;    // all units were removed: the next update ends the bus unless one is added first
    std::shared_ptr<Bus> m_Bus; // null while the group has no units
    int m_BusIndex = -1;        // in the latest plan; -1 if the group has none there
};
} // namespace SoundKit
