#pragma once

/// 3D physics: bodies, colliders, joints, materials and their manager. It needs RegisterSettings for the time.
void RegisterPhysics();
