#pragma once
#include <memory>
#include <vector>

namespace SoundKit {
class DSP;
class System;
class Unit;
struct Bus;

/// A node of the mixing tree: its channels and child groups are summed, run through its units in the order in which
/// these were added, and go to its parent at its volume. One without units costs the mixer nothing. A new group hangs
/// below the master group, and so do the channels and children of one that goes.
class ChannelGroup {
public:
    ChannelGroup(System& system, const char* name); // the name must last
    ~ChannelGroup();
    ChannelGroup(const ChannelGroup&) = delete;

    const char* GetName() const { return m_Name; }
    void SetVolume(float volume);       // 0 to 1
    void AddGroup(ChannelGroup& child); // takes it from its parent; one that would close a loop is ignored
    void AddDSP(DSP& dsp);              // takes it from its group
    void RemoveDSPs();

private:
    friend class DSP;
    friend class System;

    System& m_System;
    const char* const m_Name;
    float m_Volume = 1;
    ChannelGroup* m_Parent = nullptr; // null below the master group, and for that itself
    int m_ChildCount = 0;
    struct Insert {
        DSP* dsp; // null once it has left; the unit keeps its place until it has faded out
        std::shared_ptr<Unit> unit;
    };
    std::vector<Insert> m_Inserts;
    bool m_IsEnding = false;    // since all were removed, unless one comes before the next plan
    std::shared_ptr<Bus> m_Bus; // from the first unit on
    int m_BusIndex = -1;        // while a plan is drawn up
};
} // namespace SoundKit
