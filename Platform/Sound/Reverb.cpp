/*
 * Keeps a reverb zone in its system's list for its whole lifetime.
 */
#include "Platform/Sound/Reverb.h"
#include "Platform/Sound/System.h"

namespace SoundKit {
Reverb::Reverb(System& system) : m_System(system) { system.AddReverb(*this); }
Reverb::~Reverb() { std::erase(m_System.m_Reverbs, this); }
} // namespace SoundKit
