#include "Platform/Physics/Bullet/Contacts/BoxSide.h"

namespace PhysicsKit {

BoxSide::BoxSide(const btBoxShape& box, const btVector3& direction) {
    const int axis = direction.absolute().maxAxis();
    const float sign = direction[axis] > 0 ? 1 : -1;
    normal = btMatrix3x3::getIdentity().getColumn(axis) * sign;
    const btMatrix3x3 sides = btMatrix3x3::getIdentity().scaled(box.getHalfExtentsWithMargin());
    const btVector3 middle = sides.getColumn(axis) * sign;
    const btVector3 u = sides.getColumn((axis + 1) % 3), v = sides.getColumn((axis + 2) % 3) * sign;
    corners = {middle + u + v, middle - u + v, middle - u - v, middle + u - v};
}

} // namespace PhysicsKit
