#pragma once

namespace Script {
class NativeBinder;
}

/// Gives scripts the rays, colliders, rigid bodies and collision records of 3D physics.
void BindPhysics();

void BindColliderNatives(Script::NativeBinder& binder);
void BindRigidbodyNatives(Script::NativeBinder& binder);
void BindRaycastNatives(Script::NativeBinder& binder);
