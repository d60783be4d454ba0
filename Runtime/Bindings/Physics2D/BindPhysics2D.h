#pragma once

namespace Script {
class NativeBinder;
}

/// Gives scripts the queries, colliders, rigid bodies and collision records of 2D physics.
void BindPhysics2D();

void BindPhysics2DQueryNatives(Script::NativeBinder& binder);
