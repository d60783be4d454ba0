#pragma once

/// Gives scripts particle systems.
void BindParticles();
