#pragma once
#include "Runtime/Camera/Lighting/Probes/ProbeMesh.h"
#include "Runtime/Math/Geometry/AABB.h"
#include <array>
#include <functional>

/// Light probes on a regular grid that fills a box, with two or more along each axis. `sample` says what light there is
/// at a probe. For a level:
///     auto* probes = CreateObject<LightProbes>();
///     probes->SetMesh(BakeProbeGrid(room, {3, 2, 3}, [](const Vector3f& position) { ... }));
///     SetFields(GetManager("LightmapSettings"), {{"m_LightProbes", probes}});
/// They light the renderers that have "m_UseLightProbes" set.
ProbeMesh BakeProbeGrid(const MinMaxAABB& box, const std::array<int, 3>& counts,
                        const std::function<SphericalHarmonics(const Vector3f& position)>& sample);
