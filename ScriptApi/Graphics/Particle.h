#pragma once
#include "ScriptApi/Math/Color.h"

namespace UlmarEngine {

/// One particle of the legacy particle emitters.
struct Particle {
    Vector3 position, velocity;
    float size = 0;
    float rotation = 0, angularVelocity = 0; ///< in degrees
    float energy = 0, startEnergy = 0;       ///< remaining and initial lifetime, in seconds
    Color color;

    static void Describe(Description<Particle>& type) {
        type.Struct("UlmarEngine.Particle");
        type.Field("m_Position", &Particle::position);
        type.Field("m_Velocity", &Particle::velocity);
        type.Field("m_Size", &Particle::size);
        type.Field("m_Rotation", &Particle::rotation);
        type.Field("m_AngularVelocity", &Particle::angularVelocity);
        type.Field("m_Energy", &Particle::energy);
        type.Field("m_StartEnergy", &Particle::startEnergy);
        type.Field("m_Color", &Particle::color);
    }
};

} // namespace UlmarEngine
