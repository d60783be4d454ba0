#include "Runtime/Physics2D/Colliders/EdgeCollider2D.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Solver2D/Shapes/ChainShape.h"
#include "Runtime/Transfer/Transfer.h"

static constexpr float kShortestEdgeSquared = 5.0249997e-5f;
static constexpr float kSmallestExtent = kShortestEdgeSquared;
static constexpr Vector2f kDefaultPoints[] = {{-0.5f, 0}, {0.5f, 0}};

template <class Kind> void EdgeCollider2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Points, "m_Points");
}
IMPLEMENT_TRANSFER(EdgeCollider2D)

void EdgeCollider2D::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Points.assign(std::begin(kDefaultPoints), std::end(kDefaultPoints));
}

void EdgeCollider2D::ResetFromContext() {
    AABB bounds;
    if (!GetBoundsToFit(bounds)) return;
    if (bounds.extent.x < kSmallestExtent) { // too narrow: the default points, and no new fixtures
        m_Points.assign(std::begin(kDefaultPoints), std::end(kDefaultPoints));
        return;
    }
    const Vector2f across[] = {{bounds.GetMin().x, bounds.center.y}, {bounds.GetMax().x, bounds.center.y}};
    SetPoints(across);
}

bool EdgeCollider2D::SetPoints(std::span<const Vector2f> points) {
    if (points.size() < 2) return false;
    m_Points.assign(points.begin(), points.end());
    Recreate(ContactsAfter::Changed);
    return true;
}

void EdgeCollider2D::Create(const Placement& placement) {
    TempVector<Vector2f> vertices;
    vertices.reserve(m_Points.size());
    for (Vector2f point : m_Points) {
        const Vector2f vertex = placement.Map(point);
        if (!std::isfinite(SqrMagnitude(vertex))) return;
        if (vertices.empty() || SqrMagnitude(vertex - vertices.back()) > kShortestEdgeSquared)
            vertices.push_back(vertex);
    }
    if (vertices.size() < 2) return;
    Solver2D::ChainShape chain(placement.skin);
    chain.CreateChain(vertices);
    CreateFixture(placement, chain);
}
