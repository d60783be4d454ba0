#include "Platform/Sound/ChannelGroup.h"
#include "Platform/Sound/DSP.h"
#include "Platform/Sound/Mixing/Unit.h"
#include "Platform/Sound/System.h"
#include <algorithm>

namespace SoundKit {
ChannelGroup::ChannelGroup(System& system, const char* name) : m_System(system), m_Name(name) {
    system.AddGroup(*this);
}

ChannelGroup::~ChannelGroup() {
    RemoveDSPs();
    if (!m_EndingUnits.empty()) m_System.EndBus(*this);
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
    m_DSPs.push_back(&dsp);
    if (!m_Bus) m_System.GiveBus(*this);
    m_System.TakeFromEndingBuses(dsp.m_Unit);
    m_EndingUnits.clear();
}

void ChannelGroup::RemoveDSPs() {
    for (const DSP* dsp : m_DSPs) m_EndingUnits.push_back(dsp->m_Unit);
    std::ranges::move(m_LeavingUnits, std::back_inserter(m_EndingUnits));
    m_LeavingUnits.clear();
    while (!m_DSPs.empty()) m_DSPs.back()->Remove();
}
} // namespace SoundKit
