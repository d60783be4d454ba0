#pragma once

/// Particle systems, for scripts.
void BindParticles();
