#include "Runtime/Particles/Modules/ShapeModule.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Particles/ParticleStorage.h"
#include "Runtime/Particles/ParticleSystemState.h"
#include "Runtime/Particles/Values/PackedColor.h"
#include <numbers>

static constexpr float kFullTurn = 2 * std::numbers::pi_v<float>;

void ShapeModule::Validate() {
    constexpr float kLeastRadius = 0.01f, kWidestAngle = 90;
    type = std::clamp(type, kSphere, kConeVolumeShell);
    placementMode = std::clamp(placementMode, kOnVertices, kOnTriangles);
    angle = ClampOrLowest(angle, 0, kWidestAngle);
    radius = ClampOrLowest(radius, kLeastRadius);
    for (float* size : {&length, &boxSize.x, &boxSize.y, &boxSize.z}) *size = ClampOrLowest(*size, 0);
}

// ---- The mesh

void ShapeModule::BindMesh(Object& system) {
    if (m_CachedMesh.Bind(mesh, system)) MeasureTriangles();
}

void ShapeModule::ResetSeed(const ParticleSystemSettings& settings) { m_Random = Rand(settings.ChooseSeed()); }

void ShapeModule::BuildMeshCaches() {
    m_CachedMesh.Rebuild();
    MeasureTriangles();
}

void ShapeModule::ClearCachedMesh() {
    m_CachedMesh.Forget();
    MeasureTriangles();
}

void ShapeModule::MeasureTriangles() {
    m_Triangles.clear();
    for (size_t i = 0; i < m_CachedMesh.indices.size(); i += 3) {
        const uint16_t* corners = &m_CachedMesh.indices[i];
        const auto at = [&](int corner) { return m_CachedMesh.vertices[corners[corner]].position; };
        const float area = ClampOrLowest(Magnitude(Cross(at(1) - at(0), at(2) - at(0))) / 2, 0);
        m_Triangles.push_back({area, {corners[0], corners[1], corners[2]}});
    }
    std::ranges::sort(m_Triangles, std::greater(), &Triangle::runningArea);
    for (size_t i = 1; i < m_Triangles.size(); ++i) m_Triangles[i].runningArea += m_Triangles[i - 1].runningArea;
}

// ---- Sampling. The order of the draws decides how an effect with a stored seed looks.

/// Where a particle starts, in the emitter's space without its scale. The direction isn't normalised.
struct ShapeModule::Sample {
    Vector3f position, direction;
    ColorRGBA32 tint = kOpaqueWhite32;
};

static float DrawBetween(Rand& random, float a, float b) { return MixByFraction(b, a, random.NextFraction()); }

static Vector2f DrawOnCircle(Rand& random) {
    const float azimuth = DrawBetween(random, 0, kFullTurn);
    return {std::cos(azimuth), std::sin(azimuth)};
}

static Vector2f DrawInDisc(Rand& random) {
    const Vector2f direction = DrawOnCircle(random);
    return direction * std::sqrt(DrawBetween(random, 0, 1));
}

static Vector3f DrawOnSphere(Rand& random) {
    const float z = 1 - 2 * random.NextFraction();
    const Vector2f around = DrawOnCircle(random) * std::sqrt(1 - z * z);
    return {around.x, around.y, z};
}

ShapeModule::Sample ShapeModule::SampleSphere() {
    Vector3f position = DrawOnSphere(m_Random) * radius;
    if (type == kSphere || type == kHemisphere) position *= std::pow(m_Random.NextFraction(), 1.f / 3);
    if (type == kHemisphere || type == kHemisphereShell) position.z = std::abs(position.z);
    return {position, position};
}

Vector2f ShapeModule::GetConeSineAndCosine() const {
    const float radians = angle / 360 * kFullTurn;
    return {std::sin(radians), std::cos(radians)};
}

ShapeModule::Sample ShapeModule::SampleCone(const Vector2f& sineAndCosine) {
    const auto [sine, cosine] = sineAndCosine;
    const Vector2f base = type == kCone || type == kConeVolume ? DrawInDisc(m_Random) : DrawOnCircle(m_Random);
    const Vector2f lean = IsFlatCone() && randomDirection ? DrawInDisc(m_Random) : base;
    Sample sample = {{base.x * radius, base.y * radius, 0}, {lean.x * sine, lean.y * sine, cosine}};
    if (!IsFlatCone()) sample.position += GetDirectionOr(sample.direction) * (length * m_Random.NextFraction());
    return sample;
}

ShapeModule::Sample ShapeModule::SampleBox() {
    const auto across = [&](float size) { return DrawBetween(m_Random, -size / 2, size / 2); };
    return {{across(boxSize.x), across(boxSize.y), across(boxSize.z)}, {0, 0, 1}};
}

ShapeModule::Sample ShapeModule::SampleMesh() {
    if (placementMode != kOnVertices) return SampleMeshSurface();
    const ParticleVertex& vertex = m_CachedMesh.vertices[m_Random.Next() % m_CachedMesh.vertices.size()];
    return {vertex.position, vertex.normal, vertex.color};
}

ShapeModule::Sample ShapeModule::SampleMeshSurface() {
    const float area = DrawBetween(m_Random, 0, m_Triangles.back().runningArea);
    const auto reached = std::ranges::lower_bound(m_Triangles, area, {}, &Triangle::runningArea);
    const Triangle& triangle = reached == m_Triangles.end() ? m_Triangles.front() : *reached;

    float weights[3] = {m_Random.NextFraction(), m_Random.NextFraction()}; // barycentric
    if (weights[0] + weights[1] > 1) {
        weights[0] = 1 - weights[0];
        weights[1] = 1 - weights[1];
    }
    weights[2] = 1 - weights[0] - weights[1];
    if (placementMode == kOnEdges) {
        const uint32_t opposite = m_Random.Next() % 3;
        const float share = weights[opposite] / 2;
        for (float& weight : weights) weight += share;
        weights[opposite] = 0;
    }

    Sample sample;
    ColorRGBAf tint;
    for (int corner = 0; corner < 3; ++corner) {
        const ParticleVertex& vertex = m_CachedMesh.vertices[triangle.corners[corner]];
        sample.position += vertex.position * weights[corner];
        sample.direction += vertex.normal * weights[corner];
        tint += vertex.color.ToColorRGBAf() * weights[corner];
    }
    sample.tint = ColorRGBA32::FromColorRGBAf(tint);
    return sample;
}

/// Mesh particles tumble about an axis perpendicular to their movement.
static Vector3f ChooseAxisOfRotation(const Vector3f& direction, const Vector3f& offset) {
    constexpr double kLeastSquaredLength = 0.01;
    for (const Vector3f& away : {direction, offset})
        if (const Vector3f axis = Cross({0, 0, 1}, away); SqrMagnitude(axis) > kLeastSquaredLength)
            return Normalize(axis);
    return {0, 1, 0};
}

void ShapeModule::Emit(const ParticleSystemState& state, ParticleStorage& particles, const Matrix4x4f& emitMatrix,
                       size_t first) {
    if (type == kMesh && m_Triangles.empty()) return;
    const Vector2f cone = GetConeSineAndCosine();
    const auto drawSample = [&] {
        if (type <= kHemisphereShell) return SampleSphere();
        if (type == kBox) return SampleBox();
        return type == kMesh ? SampleMesh() : SampleCone(cone);
    };
    for (size_t i = first; i < particles.GetCount(); ++i) {
        const Sample sample = drawSample();
        const bool isScattered = randomDirection && !IsFlatCone();
        const Vector3f direction = GetDirectionOr(isScattered ? DrawOnSphere(m_Random) : sample.direction);
        const Vector3f offset = emitMatrix.TransformVector(Scale(sample.position, state.emitterScale));
        particles.position[i] += offset;
        particles.velocity[i] = emitMatrix.TransformVector(direction * Magnitude(particles.velocity[i]));
        particles.color[i] = TintPackedColor(particles.color[i], sample.tint);
        if (particles.HasAxisOfRotation()) particles.axisOfRotation[i] = ChooseAxisOfRotation(direction, offset);
    }
}

// ---- Bounds

static MinMaxAABB MakeBoxAboutZ(float halfWidth, float back, float front) {
    return {{-halfWidth, -halfWidth, back}, {halfWidth, halfWidth, front}};
}

MinMaxAABB ShapeModule::GetShapeBox() const {
    switch (type) {
    case kSphere:
    case kSphereShell: return MakeBoxAboutZ(radius, -radius, radius);
    case kHemisphere:
    case kHemisphereShell: return MakeBoxAboutZ(radius, 0, radius);
    case kBox: return {boxSize / -2, boxSize / 2};
    case kMesh: return MinMaxAABB(m_CachedMesh.bounds);
    // On the axis, particles start up to `length` away.
    case kConeVolume: return MakeBoxAboutZ(radius + length * GetConeSineAndCosine().x, 0, length);
    case kConeVolumeShell: {
        const Vector2f reach = GetConeSineAndCosine() * length;
        return MakeBoxAboutZ(radius + reach.x, 0, reach.y);
    }
    default: return MakeBoxAboutZ(radius, 0, 0);
    }
}

MinMaxAABB ShapeModule::GetDirectionBox() const {
    const bool isScattered = randomDirection && !IsFlatCone();
    if (isScattered || type == kSphere || type == kSphereShell || type == kMesh) return MakeBoxAboutZ(1, -1, 1);
    if (type == kHemisphere || type == kHemisphereShell) return MakeBoxAboutZ(1, 0, 1);
    return MakeBoxAboutZ(type == kBox ? 0 : GetConeSineAndCosine().x, 0, 1);
}

MinMaxAABB ShapeModule::CalculateProceduralBounds(const Vector3f& emitterScale, float nearTravel,
                                                  float farTravel) const {
    const MinMaxAABB shape = GetShapeBox(), directions = GetDirectionBox();
    MinMaxAABB start, travel = {{}, {}};
    for (const Vector3f& corner : {shape.min, shape.max}) start.Encapsulate(Scale(corner, emitterScale));
    for (const Vector3f& corner : {directions.min, directions.max})
        for (float distance : {nearTravel, farTravel}) travel.Encapsulate(corner * distance);
    return {start.min + travel.min, start.max + travel.max};
}
