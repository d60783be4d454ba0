#include "Platform/Sound/ChannelGroup.h"
#include "Platform/Sound/DSP.h"
#include "Platform/Sound/Mixing/Unit.h"
#include "Platform/Sound/System.h"
#include <utility>

namespace SoundKit {
ChannelGroup::ChannelGroup(System& system, const char* name) : m_System(system), m_Name(name) {
    system.AddGroup(*this);
}

ChannelGroup::~ChannelGroup() {
    RemoveDSPs();
    if (m_Bus) m_System.EndBus(*this);
    if (m_Parent) --m_Parent->m_ChildCount;
    m_System.RemoveGroup(*this);
}

void ChannelGroup::SetVolume(float volume) { m_Volume = Limit(volume, 0, 1); }

void ChannelGroup::AddGroup(ChannelGroup& child) {
    for (const ChannelGroup* above = this; above; above = m_System.GetParentOf(*above))
        if (above == &child) return;
    if (child.m_Parent) --child.m_Parent->m_ChildCount;
    child.m_Parent = this;
    ++m_ChildCount;
}

void ChannelGroup::AddDSP(DSP& dsp) {
    dsp.Remove();
    dsp.m_Group = this;
    dsp.m_Unit->isInGroup = true;
    if (!m_Bus) m_System.GiveBus(*this, dsp.m_Unit.get());
    std::erase_if(m_Inserts, [&](const Insert& each) { return each.unit == dsp.m_Unit; });
    m_Inserts.push_back({&dsp, dsp.m_Unit});
    m_IsEnding = false;
    m_System.TakeFromEndingBuses(dsp.m_Unit);
}

bool ChannelGroup::HasChannels() const {
    for (int index = 0; index < kMaxChannels; ++index) {
        const ChannelState& state = m_System.m_Channels[index];
        if (!state.serial || !m_System.FindChannel(index, state.serial)) continue;
        for (const ChannelGroup* group = state.group; group; group = group->m_Parent)
            if (group == this) return true;
    }
    return false;
}

void ChannelGroup::RemoveDSPs() {
    for (Insert& insert : m_Inserts) {
        if (!insert.dsp) continue;
        insert.unit->isInGroup = false;
        std::exchange(insert.dsp, nullptr)->m_Group = nullptr;
    }
    m_IsEnding = true;
}
} // namespace SoundKit
