#include "Runtime/Physics2D/Colliders/PolygonCollider2D.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Physics2D/Pose2D.h"
#include "Runtime/Sprites/Sprite.h"
#include "Runtime/Sprites/SpriteRenderer.h"
#include "Runtime/Transfer/Transfer.h"

static constexpr int kDefaultSides = 5;
static constexpr uint32_t kSpriteAlphaTolerance = 200; // only pixels with more alpha collide, not soft edges
static constexpr float kSpriteDetail = 0.25f;          // the fraction of the traced vertices that is kept

template <class Kind> void PolygonCollider2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Poly, "m_Poly");
}
IMPLEMENT_TRANSFER(PolygonCollider2D)

void PolygonCollider2D::CreatePrimitive(int sides, Vector2f radius, Vector2f center) {
    TempVector<Vector2f> points;
    float angle = 0;
    for (int i = 0; i < sides; ++i) {
        points.push_back(Scale(radius, Vector2f{std::sin(angle), std::cos(angle)}) + center);
        angle += 2 * Solver2D::pi / float(sides);
    }
    m_Poly.SetPathCount(1);
    m_Poly.SetPath(0, points);
}

void PolygonCollider2D::ResetToDefaults() {
    Super::ResetToDefaults();
    CreatePrimitive(kDefaultSides, {1, 1}, {});
}

void PolygonCollider2D::ResetFromContext() {
    const auto* renderer = GetGameObject() ? GetGameObject()->FindComponent<SpriteRenderer>() : nullptr;
    if (const Sprite* sprite = renderer ? renderer->GetSprite().Deref() : nullptr) {
        m_Poly.GenerateFromSprite(*sprite, {}, kSpriteAlphaTolerance, OutlineSettings::kKeepHoles, kSpriteDetail);
        if (!m_Poly.GetPaths().empty()) return;
    }
    AABB bounds;
    GetBoundsToFit(bounds);
    const float extent = std::max(bounds.extent.x, bounds.extent.y);
    const float radius = extent > 0 ? extent : 1;
    CreatePrimitive(kDefaultSides, {radius, radius}, ToPlane(bounds.center));
}
