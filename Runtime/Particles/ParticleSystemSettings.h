#pragma once
#include "Runtime/Particles/Values/ParticleMath.h"
#include "Runtime/Particles/Values/ParticleRandom.h"

/// The stored fields of a system other than its modules. Times are in seconds.
struct ParticleSystemSettings {
    static constexpr float kShortestLength = 0.1f, kLongestLength = 100000;

    float lengthInSec = 5; // duration of one pass, which a looping system repeats
    float startDelay = 0;  // from a restart to the first emission
    float speed = 1;       // factor from the game's time to the system's own
    uint32_t randomSeed = 0;
    bool looping = true;
    bool prewarm = false; // a looping system starts as if it had run for a whole lifetime
    bool playOnAwake = true;
    bool moveWithTransform = true; // true if particles live in local space, false in world space

    uint32_t ChooseSeed() const { return randomSeed ? randomSeed : GetNextAutoRandomSeed(); }

    void Validate() {
        lengthInSec = ClampOrLowest(lengthInSec, kShortestLength, kLongestLength);
        startDelay = ClampOrLowest(startDelay, 0);
        speed = ClampOrLowest(speed, 0);
    }

    template <class Kind> void Transfer(Kind& transfer) { // the fields are stored among the system's own
        transfer.Transfer(lengthInSec, "lengthInSec");
        transfer.Transfer(startDelay, "startDelay");
        transfer.Transfer(speed, "speed");
        transfer.Transfer(randomSeed, "randomSeed");
        transfer.Transfer(looping, "looping");
        transfer.Transfer(prewarm, "prewarm");
        transfer.Transfer(playOnAwake, "playOnAwake");
        transfer.Transfer(moveWithTransform, "moveWithTransform");
    }
};
