#include "Runtime/Particles/Values/ParticleRandom.h"
#include "Runtime/Core/ThreadID.h"
#include <cassert>

static constexpr uint32_t kSeedBeforeFirst = 4919;
static uint32_t s_AutoRandomSeed = kSeedBeforeFirst;

uint32_t GetNextAutoRandomSeed() {
    assert(IsMainThread());
    return ++s_AutoRandomSeed;
}

void ResetAutoRandomSeed() { s_AutoRandomSeed = kSeedBeforeFirst; }
