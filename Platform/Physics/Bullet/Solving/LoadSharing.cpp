#include "Platform/Physics/Bullet/Solving/LoadSharing.h"
#include <algorithm>
#include <span>
#include <utility>

namespace PhysicsKit {

/// Whether a push along this normal can turn the body, and not only spin it about the normal.
static bool CanTilt(const SolverBody& body, const Lanes& normal) {
    constexpr float kAlongNormal = 0.7f;
    for (int axis = 0; axis < 3; ++axis)
        if (body.inverseInertia[axis][axis] > 0 && std::abs(normal[axis]) < kAlongNormal) return true;
    return false;
}

/// Returns the torque of a unit push at a point on the lighter body, which lies on the other one.
static btVector3 GetTorque(const SolverRow& row, const std::vector<SolverBody>& bodies) {
    const auto getRank = [&](int body) { // the index decides between equals
        return std::pair(Sum(row.linear * row.linear * bodies[size_t(body)].inverseMass), body);
    };
    return getRank(row.a) > getRank(row.b) ? -FromLanes(row.angularA) : FromLanes(row.angularB);
}

/// Gives each point the same part of the load or, where they lie unevenly, as on two tiles of a floor, the parts
/// nearest to that whose torques cancel out: least squares with a linear constraint.
static void Share(std::span<ContactRows* const> points, const std::vector<SolverBody>& bodies) {
    constexpr float kLeastPart = 0.1f;       // of the mean one, for a load that hangs over an edge
    constexpr float kRegularisation = 1e-3f; // for points in a line
    if (points.size() < 2) return;
    const float meanPart = 1 / float(points.size());
    float lastLoad = 0; // 0 in a fast slide, which touches the ground at new points in each step
    float ownLoad = 0;  // what stops the body's own approach
    btVector3 meanTorque = ZeroVector();
    for (const ContactRows* point : points) {
        lastLoad += point->normal.impulse;
        ownLoad = std::max(ownLoad, point->normal.GetError(bodies.data()) * point->normal.mass);
        meanTorque += GetTorque(point->normal, bodies) * meanPart;
    }
    const auto getDeviation = [&](const ContactRows* point) { return GetTorque(point->normal, bodies) - meanTorque; };

    btMatrix3x3 covariance(0, 0, 0, 0, 0, 0, 0, 0, 0);
    for (const ContactRows* point : points) {
        const btVector3 deviation = getDeviation(point);
        for (int i = 0; i < 3; ++i) {
            covariance[i] += deviation * deviation[i];
            covariance[i][i] += deviation.length2() * kRegularisation + kTinyLength;
        }
    }
    const btVector3 slope = covariance.inverse() * meanTorque;
    const auto getPart = [&](const ContactRows* point) {
        return std::max(meanPart - slope.dot(getDeviation(point)), meanPart * kLeastPart);
    };
    float sum = 0;
    for (const ContactRows* point : points) sum += getPart(point);
    for (ContactRows* point : points) {
        const float part = getPart(point) / sum;
        point->normal.impulse = std::min(std::max(lastLoad, ownLoad) * part, point->maxImpulse);
        point->normal.mass *= part; // new load is shared, too
    }
}

void LoadSharing::Apply(SolverIsland& island) {
    const std::vector<SolverBody>& bodies = island.bodies;
    m_Points.clear();
    for (ContactRows& point : island.contacts) {
        const SolverRow& row = point.normal;
        if (!CanTilt(bodies[size_t(row.a)], row.linear) && !CanTilt(bodies[size_t(row.b)], row.linear))
            m_Points.push_back(&point);
    }

    const auto getFirstBody = [](const ContactRows* point) { return std::min(point->normal.a, point->normal.b); };
    const auto getSecondBody = [&](const SolverRow& row) { // -1 for all that is immovable, such as the tiles of a floor
        const int body = std::max(row.a, row.b);
        return bodies[size_t(body)].isMovable ? body : -1;
    };
    const auto pushAlike = [&](const SolverRow& row, const SolverRow& other) {
        constexpr float kParallel = 0.99f; // the least cosine
        const float sign = (row.a < row.b) == (other.a < other.b) ? 1 : -1;
        return getSecondBody(row) == getSecondBody(other) && Sum(row.linear * other.linear) * sign > kParallel;
    };
    std::ranges::sort(m_Points, {}, getFirstBody);
    for (auto first = m_Points.begin(); first != m_Points.end();) {
        const auto next = std::find_if(first, m_Points.end(), [&](const ContactRows* point) {
            return getFirstBody(point) != getFirstBody(*first);
        });
        const auto end = std::partition(
            first + 1, next, [&](const ContactRows* point) { return pushAlike((*first)->normal, point->normal); });
        Share({first, end}, bodies);
        first = end;
    }
}

} // namespace PhysicsKit
