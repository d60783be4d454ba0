#include "Runtime/Navigation/UprightCylinder.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/MeshRenderers/LocalBounds.h"
#include "Runtime/Objects/Component.h"

std::optional<UprightCylinder> UprightCylinder::FitTo(const Component& component) {
    AABB bounds;
    GameObject* gameObject = component.GetGameObject();
    if (!gameObject || !CalculateLocalBoundsFromRendererOrMesh(*gameObject, bounds)) return {};
    const Vector3f corner = bounds.GetMax();
    return UprightCylinder{std::max(corner.x, corner.z), 2 * corner.y};
}
