#pragma once
#include "Platform/Physics/Controller.h"
#include "Platform/Physics/VecMath.h"

namespace PhysicsKit {

/// A character controller's capsule during a move. Its copies try ways that may lead nowhere.
///
/// A move begins by leaving what has come into the capsule since the last one, such as a rising lift or a closing door.
/// Then it rises, walks and falls. Slopes lead its way up. Whatever else stops it is stepped over if it is low enough:
/// the capsule goes up, on, and down onto it. Otherwise, it slides along. A fall goes on along faces that are too steep
/// to stand on, and counts as a collision at the sides until it ends.
class WalkingCapsule {
public:
    /// The footing is the last move's, and `lastWay` its level way.
    WalkingCapsule(const Scene& scene, const ControllerDesc& desc, const QueryFilter& filter, const Footing& footing,
                   const Vec3& lastWay)
        : m_Scene(&scene),
          m_Desc(&desc),
          m_Filter(filter),
          m_Position(desc.position),
          m_Footing(footing.height),
          m_LastFloor(footing.shapeID),
          m_LastWay(lastWay) {}

    /// Appends what stops it to `hits`, and returns ControllerCollisionFlags.
    uint32_t Move(const Vec3& displacement, float minDistance, std::vector<ControllerHit>& hits);
    const Vec3& GetPosition() const { return m_Position; }
    const Footing& GetFooting() const { return m_NextFooting; }
    const Vec3& GetWay() const { return m_Way; }

private:
    using Hits = std::vector<ControllerHit>;
    static constexpr Vec3 kUp{0, 1, 0};
    static constexpr float kHeightTolerance = 2e-3f; // m: heights this close count as equal
    static constexpr float kSlopeTolerance = 1e-3f;  // on the cosine of a slope
    static constexpr float kDeepestSole = 0.5f;      // part of the radius by which the sole may hang below the footing
    /// The part of its length by which a slide moves off the surface: without it, rounding would stop the next sweep.
    static constexpr float kSlideClearance = 2e-3f;

    // ---- The parts of a move. `left` is what is left of the way.

    bool FollowsFloor(const Vec3& displacement) const;
    uint32_t Rise(float height, Hits* hits); // a step has no hits to report, and passes null
    void RenewFooting();
    uint32_t Walk(float minDistance, bool takesSteps, Hits& hits);
    bool HasSlidUpAside(const Vec3& start) const;
    bool StepOver(const Hit& obstacle, Vec3& left);
    bool TryStep(const Hit& obstacle, float height, Vec3& left);
    bool SetDown(float startHeight, ControllerHit& ground);
    uint32_t Fall(float height, Hits& hits);
    bool LandInGroove(const Hit& side, float fall, Hits& hits);
    uint32_t FallAlong(const ControllerHit& face, Hits& hits);
    /// Sweeps the capsule along `motion` as far as it gets. Returns true if something stopped it.
    bool Advance(const Vec3& motion, ControllerHit& hit);
    /// The part of a sweep that an obstacle has left undone.
    static Vec3 GetMotionLeft(const ControllerHit& hit) { return hit.direction * (hit.length - hit.distance); }

    // ---- What has come into the capsule, in WalkingCapsuleOverlaps.cpp

    void LeaveOverlaps(std::span<Shape*> nearShapes);
    bool IsLiftedBy(const Shape& shape, const Penetration& overlap) const;
    bool GivesWayTo(const Shape& shape, const Penetration& overlap) const;
    void GiveWay(const Shape& shape, const Penetration& overlap);
    bool IsInside(const Shape& shape, const Penetration& overlap) const;

    // ---- Directions

    static Vec3 SlideAlong(const Vec3& motion, const Vec3& normal);
    /// Along a face, unless that leads back into the last one: then along the edge between the two.
    static Vec3 SlideOn(const Vec3& motion, const Vec3& normal, const Vec3& lastNormal);
    /// What a character can't stand on acts as a vertical wall. Returns its normal.
    static Vec3 FindWall(const Vec3& normal) { return DirectionOrZero(WithoutPartAlong(normal, kUp)); }
    static Vec3 FindDownhill(const Vec3& normal) { return DirectionOrZero(WithoutPartAlong(kUp * -1, normal)); }
    static float GetSlopeCosine(const Vec3& direction) { return Length(WithoutPartAlong(direction, kUp)); }

    // ---- Size

    Capsule GetSkin() const;     // what sweeps move, so that a gap stays around the character
    float GetSoleHeight() const; // the skin's lowest point
    float GetHighestStep() const { return m_Footing + m_Desc->stepOffset + kHeightTolerance; }

    // ---- What is under and beside a contact, in WalkingCapsuleGround.cpp

    bool IsWalkable(const Vec3& normal) const {
        return normal.y > kSlopeTolerance && normal.y >= m_Desc->slopeLimit - kSlopeTolerance;
    }
    /// Finds the highest surface between two heights, `inset` metres behind a contact, or before it if negative.
    bool LookDown(const Hit& contact, float inset, float from, float to, Hit& highest) const;
    /// Returns the normal of the face beside a contact. At an edge, the contact's own normal is neither face's. Zero if
    /// no face points up there.
    Vec3 FindFace(const Hit& contact, float inset) const;
    bool IsEdgeOfFloor(const Hit& contact) const;
    /// Returns its height, or -kUnlimited if there is none above `lowest`. On a slope that leads up to an obstacle, the
    /// sole is lower than the ground before it.
    float FindGroundBefore(const Hit& obstacle, float lowest) const;
    /// Returns how far the capsule has to rise in order to pass over an obstacle's edge, or 0 if that is too high.
    float FindRise(const Hit& obstacle) const;
    bool CanStandOn(const Hit& contact) const;
    bool HangsFrom(const Hit& edge) const;
    bool IsSlope(const Hit& contact) const; // and not the edge of one
    bool IsFloor(const Hit& contact) const;
    bool SettleInGroove(const Hit& side, ControllerHit& otherSide);

    const Scene* m_Scene;
    const ControllerDesc* m_Desc;
    QueryFilter m_Filter;
    Vec3 m_Position;
    float m_Footing;       // the height from which steps are measured
    int m_LastFloor;       // the user ID of what the last move ended on
    Footing m_NextFooting; // what this move has ended on
    Vec3 m_Way{};          // of the whole move, without its height
    Vec3 m_LastWay;        // of the move before, since scripts may walk and fall in two
};

} // namespace PhysicsKit
