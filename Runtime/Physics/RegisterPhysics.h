#pragma once

/// 3D physics: bodies, colliders, joints, materials and their manager. Needs RegisterSettings, for the time.
void RegisterPhysics();
