#pragma once
#include "Platform/Physics/Reports.h"
#include "Platform/Physics/Scene.h"
#include <vector>

namespace PhysicsKit {

class ShapePairs;
struct ShapePair;

/// Reports the touches that have begun, continued and ended since the last step: triggers for each pair of shapes,
/// contacts for each pair of actors.
class TouchReporter {
public:
    void Report(const ShapePairs& pairs, float seconds);

    TriggerReport* triggers = nullptr; // null for no reports
    ContactReport* contacts = nullptr;
    unsigned groupPairEvents[kActorGroupCount][kActorGroupCount] = {}; // ContactEvents, the same in both orders

private:
    void ReportTrigger(const ShapePair& pair);
    void ReportActors(std::span<ShapePair* const> pairs, float seconds);
    void AddPoints(const ShapePair& pair, ContactPair& report, float seconds);
    unsigned GetWantedEvents(const ShapePair& pair) const;

    std::vector<ShapePair*> m_Wanted; // pairs in contact whose actor groups are reported
    std::vector<ContactPoint> m_Points;
};

} // namespace PhysicsKit
