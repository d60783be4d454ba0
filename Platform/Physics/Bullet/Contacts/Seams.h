#pragma once

namespace PhysicsKit {

struct ShapePair;

/// Drops the contact points at edges between the parts of one surface, such as the tiles of a floor. They would stop or
/// lift what slides over them. Returns true if there were any.
bool DropSeams(ShapePair& pair);

} // namespace PhysicsKit
