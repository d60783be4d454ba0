#pragma once
#include "Runtime/Particles/Modules/ClampVelocityModule.h"
#include "Runtime/Particles/Modules/CollisionModule.h"
#include "Runtime/Particles/Modules/ColorBySpeedModule.h"
#include "Runtime/Particles/Modules/ColorModule.h"
#include "Runtime/Particles/Modules/EmissionModule.h"
#include "Runtime/Particles/Modules/ExternalForcesModule.h"
#include "Runtime/Particles/Modules/ForceModule.h"
#include "Runtime/Particles/Modules/InitialModule.h"
#include "Runtime/Particles/Modules/RotationBySpeedModule.h"
#include "Runtime/Particles/Modules/RotationModule.h"
#include "Runtime/Particles/Modules/ShapeModule.h"
#include "Runtime/Particles/Modules/SizeBySpeedModule.h"
#include "Runtime/Particles/Modules/SizeModule.h"
#include "Runtime/Particles/Modules/SubModule.h"
#include "Runtime/Particles/Modules/UVModule.h"
#include "Runtime/Particles/Modules/VelocityModule.h"

/// The sixteen modules of a system.
struct ParticleModules {
    InitialModule initial;
    ShapeModule shape;
    EmissionModule emission;
    SizeModule size;
    RotationModule rotation;
    ColorModule color;
    UVModule uv;
    VelocityModule velocity;
    ForceModule force;
    ExternalForcesModule externalForces;
    ClampVelocityModule clampVelocity;
    SizeBySpeedModule sizeBySpeed;
    RotationBySpeedModule rotationBySpeed;
    ColorBySpeedModule colorBySpeed;
    CollisionModule collision;
    SubModule sub;

    template <class Visit> void ForEach(Visit visit) { // in their stored order
        const auto visitAll = [&](auto&... modules) { (visit(modules), ...); };
        visitAll(initial, shape, emission, size, rotation, color, uv, velocity, force, externalForces, clampVelocity,
                 sizeBySpeed, rotationBySpeed, colorBySpeed, collision, sub);
    }
};
