#pragma once

namespace Script {
class NativeBinder;
}

/// Queries, colliders, rigid bodies and collisions in the plane, for scripts.
void BindPhysics2D();

void BindPhysics2DQueryNatives(Script::NativeBinder& binder);
