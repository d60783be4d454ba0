#pragma once

class DefaultResources;

/// The primitives, each around its origin, and the volumes that lights are drawn with.
void AddDefaultMeshes(DefaultResources& resources);
