#include "Platform/Sound/DSP.h"
#include "Platform/Sound/ChannelGroup.h"
#include "Platform/Sound/Mixing/Unit.h"
#include "Platform/Sound/System.h"
#include <algorithm>

namespace SoundKit {
static std::unique_ptr<Effect> MakeEffect(DSPType type) {
    switch (type) {
    case DSPType::LowPass: return MakeLowPass();
    case DSPType::HighPass: return MakeHighPass();
    case DSPType::Echo: return MakeEcho();
    case DSPType::Distortion: return MakeDistortion();
    case DSPType::Chorus: return MakeChorus();
    case DSPType::Reverb: return MakeRoomReverb();
    case DSPType::None: break;
    }
    return nullptr;
}

std::unique_ptr<DSP> DSP::Create(DSPType type) {
    std::unique_ptr<Effect> effect = MakeEffect(type);
    if (!effect) return nullptr;
    return std::unique_ptr<DSP>(new DSP(std::make_shared<Unit>(std::move(effect)), nullptr));
}

std::unique_ptr<DSP> DSP::Create(ReadCallback callback, void* userData) {
    return std::unique_ptr<DSP>(new DSP(std::make_shared<Unit>(callback, userData), userData));
}

DSP::~DSP() {
    SetBypass(true); // the mixer still processes the unit until the next update
    if (m_Group && m_Unit->WasOn())
        std::ranges::find(m_Group->m_Inserts, this, &ChannelGroup::Insert::dsp)->dsp = nullptr;
    Remove();
    if (m_PlayedOn) m_PlayedOn->StopChannelsOf(*this);
}

void DSP::Remove() {
    if (m_Group) std::erase_if(m_Group->m_Inserts, [this](const auto& each) { return each.dsp == this; });
    m_Group = nullptr;
    m_Unit->isInGroup = false;
}

void DSP::SetActive(bool active) { m_Unit->SetActive(active); }
void DSP::SetBypass(bool bypass) { m_Unit->SetBypass(bypass); }
void DSP::SetParameter(int index, float value) { m_Unit->SetParameter(index, value); }
} // namespace SoundKit
