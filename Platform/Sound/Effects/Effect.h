#pragma once
#include "Platform/Sound/Basics.h"
#include "Platform/Sound/EffectParameters.h"
#include <array>
#include <memory>
#include <span>

namespace SoundKit {
using EffectValues = std::array<float, kMaxEffectParameters>;

/// The arithmetic of a built-in unit. The constructor allocates all its memory; from then on only the mixer's thread
/// uses it.
class Effect {
public:
    virtual ~Effect() = default;
    virtual void Configure(const EffectValues& values) = 0; // values are unchecked, and may be NaN
    virtual void Reset() {}                                 // clears delay lines and filter states
    virtual void Process(std::span<float> samples) = 0;     // changes interleaved stereo in place
};

/// A setting that moves to its new value over one call of Process, since a jump would click.
struct Ramp {
    float At(float share) const { return last + (target - last) * share; } // share of the way: above 0, up to 1
    bool IsMoving() const { return last != target; }
    void Finish() { last = target; }
    float last = 0, target = 0;
};

std::unique_ptr<Effect> MakeLowPass();
std::unique_ptr<Effect> MakeHighPass();
std::unique_ptr<Effect> MakeEcho();
std::unique_ptr<Effect> MakeDistortion();
std::unique_ptr<Effect> MakeChorus();
std::unique_ptr<Effect> MakeRoomReverb();
} // namespace SoundKit
