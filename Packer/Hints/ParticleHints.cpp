/*
 * Warns about particle systems whose settings have no effect as they stand. AddParticleHints finds
 * out once which kinds of collider the game has, then passes each system through two checks that
 * write to the same PackingHints. One compares the stored bytes of disabled modules with those of
 * default ones, and the other looks for particles that collide with nothing.
 */
#include "Packer/Hints/GameContents.h"
#include "Packer/Hints/PackingHints.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Transfer/MemoryCache.h"
#include "Runtime/Transfer/StreamWriteTransfer.h"
#include <algorithm>

// Comparing these bytes covers each field that the module's Transfer writes, so no module needs a
// comparison of its own.
template <class Module> static SerializedBytes StoreModule(Module& module) {
    SerializedBytes bytes;
    MemoryCacheWriter cache(bytes);
    StreamWriteTransfer transfer(cache);
    module.Transfer(transfer);
    transfer.FinishWriting();
    return bytes;
}

static bool HasPlane(const CollisionModule& collision) {
    return std::ranges::any_of(collision.planes, [](const PPtr<Transform>& plane) { return plane.GetInstanceID(); });
}

static void AddUnusedValueHints(ParticleSystem& system, PackingHints& hints) {
    system.GetModules().ForEach([&]<class Module>(Module& module) {
        Module untouched;
        untouched.Validate();
        // The copy must be disabled like the module it is compared with, or the flag alone would
        // make the bytes differ.
        untouched.enabled = false;
        if (!module.enabled && StoreModule(module) != StoreModule(untouched))
            hints.Add("These modules have values, but do nothing until their \"enabled\" is true",
                      std::string(system.GetName()) + " (" + module.kTypeName + ")");
    });
    // Only emission is a reference here: noBurst is a separate object with the default values.
    const EmissionModule &emission = system.GetModules().emission, noBurst;
    // Only the first slot is compared, so a change in a later one gives no hint.
    if (emission.burstCount == 0 && emission.burstCounts[0] != noBurst.burstCounts[0])
        hints.Add("These systems have a burst, but do without it until \"EmissionModule.m_BurstCount\" is 1",
                  system.GetName());
}

static void AddCollisionHints(ParticleSystem& system, bool hasOnlyFlatColliders, PackingHints& hints) {
    const CollisionModule& collision = system.GetModules().collision;
    if (collision.enabled && collision.type == CollisionModule::kPlanes && !HasPlane(collision))
        hints.Add("These particles collide with nothing: set \"CollisionModule.type\" to 1 for colliders, or a "
                  "\"CollisionModule.plane0\"",
                  system.GetName());
    if (collision.CastsRays() && hasOnlyFlatColliders)
        hints.Add("These particles collide with nothing: they pass through 2D colliders, and the game has no others",
                  system.GetName());
}

void AddParticleHints(const GameContents& game, PackingHints& hints) {
    // A game without either kind may make its colliders by script, as one with a generated landscape does.
    const bool hasOnlyFlatColliders = game.Find<Collider>().empty() && !game.Find<Collider2D>().empty();
    for (ParticleSystem* system : game.Find<ParticleSystem>()) {
        AddUnusedValueHints(*system, hints);
        AddCollisionHints(*system, hasOnlyFlatColliders, hints);
    }
}
