#pragma once
#include "Platform/Physics/Reports.h"
#include "Platform/Physics/Scene.h"
#include <vector>

namespace PhysicsKit {

class ShapePairs;
struct ShapePair;

/// Tells what has begun, gone on and ended since the last step: triggers by shapes, contacts by actors.
class TouchReporter {
public:
    void Report(const ShapePairs& pairs, float seconds);

    TriggerReport* triggers = nullptr;
    ContactReport* contacts = nullptr;
    unsigned groupPairEvents[kActorGroupCount][kActorGroupCount] = {};

private:
    void ReportTrigger(const ShapePair& pair);
    void ReportActors(std::span<ShapePair* const> pairs, float seconds);
    void AddPoints(const ShapePair& pair, ContactPair& report, float seconds);
    unsigned GetWantedEvents(const ShapePair& pair) const;

    std::vector<ShapePair*> m_Wanted;
    std::vector<ContactPoint> m_Points;
};

} // namespace PhysicsKit
