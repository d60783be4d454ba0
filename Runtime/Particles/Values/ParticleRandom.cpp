#include "Runtime/Particles/Values/ParticleRandom.h"

static constexpr uint32_t kSeedBeforeFirst = 4919;
static uint32_t s_AutoRandomSeed = kSeedBeforeFirst;

uint32_t GetNextAutoRandomSeed() { return ++s_AutoRandomSeed; }
void ResetAutoRandomSeed() { s_AutoRandomSeed = kSeedBeforeFirst; }
