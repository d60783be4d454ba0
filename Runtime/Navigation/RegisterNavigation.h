#pragma once

/// Navigation meshes, agents, obstacles and off-mesh links. Scripts have no classes for them.
void RegisterNavigation();
