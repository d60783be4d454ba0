// Position-based dynamics with small substeps (Macklin et al., 2019): many short steps of one sweep each converge
// better than one long step of many sweeps.
#include "Platform/Physics/Actor.h"
#include "Platform/Physics/Cloth.h"
#include "Platform/Physics/Cloth/ClothAttachments.h"
#include "Platform/Physics/Cloth/ClothContacts.h"
#include "Platform/Physics/Cloth/SelfCollision.h"
#include "Platform/Physics/Cloth/SkinConstraints.h"
#include "Platform/Physics/Refusal.h"
#include "Platform/Physics/Scene.h"
#include "Platform/Physics/Shape.h"

namespace PhysicsKit {

/// The length of a substep in seconds, of which a step gets a whole number. If it is too large, cloth looks like
/// rubber; time grows as it gets smaller.
static constexpr float kSubstep = 0.0025f;
// Steps longer than 0.04 s reach this cap and get longer substeps instead of more of them, which
// bounds the time that a slow frame costs.
static constexpr float kMaxSubsteps = 16;
static constexpr float kStiffnessInterval = 0.02f; // s: bending stiffness is the part of an error corrected in it
static constexpr float kPressureStiffness = 0.9f;
static constexpr float kHalfCompliance = 0.005f; // m/N: how much edges give at a stretching stiffness of 0.5
static constexpr float kStrongestPull = 20;      // m/s²: skinned cloth stretches no farther than this would pull it
static constexpr float kFullDampingRate = 10;    // 1/s: rate at which velocities decay with a damping of 1
static constexpr float kSleepSpeed = 0.02f;      // m/s: cloth sleeps once all particles have been slower for a while
static constexpr size_t kMaxParticles = 1 << 16;

/// The part of an edge's error that a substep corrects in skinned cloth, which is kept from stretching anyway. A shirt
/// that is held at neck and belt is so rigid that full corrections disagree, and shake it for ever.
static constexpr float kSkinnedStiffness = 0.7f;

/// Returns the part of an error that one substep corrects, so that cloth is equally soft for any length of substep.
static float GetProjectedFraction(float stiffness, float substep) {
    // Exact at both ends: a stiffness of 1 gives 1, and 0 gives 0. In between, a shorter substep
    // corrects less. For a stiffness of 0.5 and a substep of 0.0025 s, the ratio is 8 and the
    // result 0.5 / (0.5 + 0.5 * 64), about 0.015.
    const float ratio = kStiffnessInterval / substep;
    return stiffness / (stiffness + (1 - stiffness) * ratio * ratio);
}

static bool AreUsable(std::span<const Vec3> vectors) {
    return std::ranges::all_of(vectors, [](const Vec3& v) { return IsUsable(v); });
}

namespace {
// The scene drives the cloth through SceneMember and is kept by reference, so it must outlive the
// cloth. The mesh buffers in the description belong to the caller and must do so too: steps write
// to them, and a diverged cloth is restored from them.
class ClothSolver final : public Cloth, SceneMember {
public:
    ClothSolver(Scene& scene, const ClothDesc& desc)
        : m_Scene(scene),
          m_Desc(desc),
          m_Fabric(desc.meshData.positions.first(desc.vertexCount), desc.meshData.indices,
                   desc.meshData.positions.size(), desc.density) {
        scene.AddMember(*this);
    }
    ~ClothSolver() override { m_Scene.RemoveMember(*this); }

    uint32_t GetNumberOfParticles() const override { return uint32_t(m_Fabric.particles.size()); }
    float GetDensity() const override { return m_Desc.density; }
    // The settings are replaced as a whole, so this also ends the standstill after a divergence if
    // the new ones are not static. It leaves the wake counter alone.
    void SetSettings(const ClothSettings& settings) override {
        if (Require(settings.IsValid(), "A cloth's new settings are out of range, and the old ones stay."))
            m_Desc.settings = settings;
    }
    void SetExternalAcceleration(const Vec3& acceleration) override;
    void AttachToShape(Shape& shape, bool twoWay, bool tearable) override {
        m_Attachments.Attach(m_Fabric, shape, GetRadius(), twoWay, tearable);
    }

    void SetScale(float scale) override;
    void SetPositions(std::span<const Vec3> positions) override;
    void SetConstrainPositions(std::span<const Vec3> positions) override;
    void SetConstrainNormals(std::span<const Vec3> normals) override;
    void SetConstrainCoefficients(std::span<const ClothConstraint> coefficients) override;

    bool IsSleeping() const override { return m_WakeCounter <= 0; }
    void PutToSleep() override { m_WakeCounter = 0; }
    void WakeUp() override { m_WakeCounter = kWakeInterval; }

private:
    void Step(float seconds) override;
    void ShapeWasCreated(Shape& shape) override { m_Attachments.Reattach(shape); }
    // The pins only come loose here, so a shape created with the same user ID before the next step
    // can still take them over. A static cloth needs no waking, as its steps never look at the
    // counter.
    void ShapeWillBeReleased(Shape& shape) override {
        if (m_Attachments.Detach(shape) && !m_Desc.settings.isStatic) WakeUp();
    }
    float GetRadius() const { return m_Desc.settings.thickness / 2; }
    // In m/N: a stiffness of 1 gives 0, 0.5 gives 0.005 and 0.25 gives 0.015. It grows without
    // bound towards a stiffness of 0, which IsValid therefore rules out.
    float GetCompliance() const { return kHalfCompliance * (1 / m_Desc.settings.stretchingStiffness - 1); }
    bool RequirePerParticle(std::span<const Vec3> vectors) const {
        return Require(vectors.size() == GetNumberOfParticles() && AreUsable(vectors),
                       "A cloth's skinned vertices are infinite or NaN, or not one for each particle.");
    }
    void Integrate(float substep);
    void ProjectConstraints(float substep, float secondsLeft, float progress);
    bool HasDiverged() const;
    void RestoreLastWritten();
    void UpdateSleep(float seconds);
    void WriteMeshData();

    Scene& m_Scene;
    ClothDesc m_Desc;
    Fabric m_Fabric;
    ClothAttachments m_Attachments;
    ClothContacts m_Contacts;
    SelfCollision m_SelfCollision;
    SkinConstraints m_Skin;
    Vec3 m_ExternalAcceleration;
    // Seconds of calm left before the cloth sleeps. It may fall below 0, which counts as asleep
    // too.
    float m_WakeCounter = kWakeInterval;
};
} // namespace

bool ClothSettings::IsValid() const {
    // Written as a negated range check so that NaN, for which each comparison is false, is refused
    // as well.
    for (float fraction : {stretchingStiffness, bendingStiffness, damping, friction, attachmentResponse})
        if (!(fraction >= 0 && fraction <= 1)) return false;
    for (float size : {thickness, pressure, collisionResponse})
        if (!IsUsableSize(size)) return false;
    return thickness > 0 && stretchingStiffness > 0 && tearFactor >= 1 && attachmentTearFactor >= 1;
}

bool Cloth::IsValidMesh(std::span<const Vec3> positions, std::span<const uint16_t> indices) {
    // The test for emptiness must come first, because the maximum of an empty range is undefined.
    // As the largest index must lie below the number of positions, a valid mesh has at least one
    // particle, and a step may read the first one unchecked.
    return !indices.empty() && indices.size() % 3 == 0 && std::ranges::max(indices) < positions.size() &&
           AreUsable(positions);
}

static bool IsValidCloth(const ClothDesc& desc) {
    const ClothMeshData& data = desc.meshData;
    // The vertex count is checked against the buffer before anything takes that many positions
    // from it. With at most 65536 particles, the largest index is 65535, which still fits the 16
    // bits that contacts and pins store.
    const bool hasRoom = desc.vertexCount <= data.positions.size() && data.positions.size() <= kMaxParticles &&
                         data.normals.size() == data.positions.size() && data.writtenVertexCount;
    return hasRoom && Cloth::IsValidMesh(data.positions.first(desc.vertexCount), data.indices) &&
           desc.settings.IsValid() && desc.density > 0 && IsUsable(desc.density) && desc.group >= 0 &&
           desc.group < kCollisionGroupCount;
}

std::unique_ptr<Cloth> Cloth::Create(Scene& scene, const ClothDesc& desc) {
    if (!Require(IsValidCloth(desc), "NxClothDesc is not valid. createCloth returns NULL.")) return nullptr;
    return std::make_unique<ClothSolver>(scene, desc);
}

void ClothSolver::SetExternalAcceleration(const Vec3& acceleration) {
    if (!Require(IsUsable(acceleration), "A cloth's acceleration is infinite or NaN, and stays as it was.")) return;
    // Only a change wakes the cloth, so a caller may set the same wind in every frame and still
    // let it sleep.
    if (acceleration != m_ExternalAcceleration && !m_Desc.settings.isStatic) WakeUp();
    m_ExternalAcceleration = acceleration;
}

// ---- Following a skin

void ClothSolver::SetScale(float scale) {
    if (!Require(scale > 0 && IsUsable(scale), "A cloth's scale is out of range, and stays as it was.")) return;
    if (!m_Fabric.SetScale(scale)) return;
    m_Skin.lastPositions.clear();
    m_Skin.FindTethers(m_Fabric);
}

void ClothSolver::SetPositions(std::span<const Vec3> positions) {
    if (!RequirePerParticle(positions)) return;
    // Velocities normally come from the change of position within a substep. A jump made here lies
    // outside of that, so it adds no speed, and the old speed is dropped.
    for (size_t i = 0; i < positions.size(); ++i) {
        m_Fabric.particles[i].position = positions[i];
        m_Fabric.particles[i].velocity = {};
    }
    m_Skin.lastPositions.clear();
}

void ClothSolver::SetConstrainPositions(std::span<const Vec3> positions) {
    if (RequirePerParticle(positions)) m_Skin.positions.assign(positions.begin(), positions.end());
    WakeUp();
}

void ClothSolver::SetConstrainNormals(std::span<const Vec3> normals) {
    if (!RequirePerParticle(normals)) return;
    // The lengths are removed once here; a normal without a length becomes zero.
    m_Skin.normals.resize(normals.size());
    std::ranges::transform(normals, m_Skin.normals.begin(), DirectionOrZero);
}

void ClothSolver::SetConstrainCoefficients(std::span<const ClothConstraint> coefficients) {
    if (Require(coefficients.size() == GetNumberOfParticles(), "A cloth needs one constraint for each particle."))
        m_Skin.SetCoefficients(coefficients, m_Fabric);
}

// ---- A step

void ClothSolver::Step(float seconds) {
    const ClothSettings& settings = m_Desc.settings;
    // Comes before all that reads the pins, since a loose one has no shape to follow.
    m_Attachments.DropLoosePins();
    if (settings.isStatic) {
        if (m_Attachments.FollowWithoutMotion(m_Fabric)) WriteMeshData();
        return;
    }
    // The cloth must follow a teleport first, because the search for shapes starts from its
    // particles. That search also runs for sleeping cloth: a shape that comes near or moves is
    // what wakes it.
    if (m_Attachments.FollowTeleport(m_Fabric)) WakeUp();
    if (settings.collides && m_Contacts.FindShapes(m_Scene, m_Desc.group, m_Fabric, GetRadius(), seconds)) WakeUp();
    // If only the holding shapes have moved, the step runs without resetting the counter.
    // UpdateSleep does that if a particle has become fast.
    if (IsSleeping() && !m_Attachments.HaveShapesMoved()) return;

    // A step of 1/60 s gives 6.67, rounded to 7 substeps of about 2.4 ms. One of 0.1 s is capped
    // at 16 substeps of 6.25 ms.
    const int substeps = int(std::clamp(std::round(seconds / kSubstep), 1.0f, kMaxSubsteps));
    const float substep = seconds / float(substeps);
    // Undoes what the last step did to the inverse masses. It has to precede the two BeginStep
    // calls, or it would overwrite what they set.
    for (ClothParticle& particle : m_Fabric.particles) particle.inverseMass = 1 / particle.mass;
    m_Attachments.BeginStep(m_Fabric, settings.attachmentResponse, substeps);
    m_Skin.BeginStep(m_Fabric, kStrongestPull * GetCompliance());
    // Needs the neighbours from FindShapes and world positions, so it runs before the origin
    // moves. Project subtracts the origin from the planes later.
    if (settings.collides) m_Contacts.FindPlanes(m_Fabric, m_Attachments, GetRadius(), seconds);
    if (settings.selfCollision) m_SelfCollision.FindPairs(m_Fabric, settings.thickness, seconds);

    // Keeps coordinates small while tiny motions are added up. At 10 km from the world's origin,
    // floats are about 1 mm apart, but a particle at 0.02 m/s moves only 0.05 mm in a substep of
    // 2.5 ms.
    m_Fabric.MoveOrigin(m_Fabric.particles[0].position);
    for (int done = 1; done <= substeps; ++done) {
        Integrate(substep);
        // With 8 substeps of 2.5 ms, the first gets 17.5 ms left and a progress of 0.125, the last
        // 0 and 1. Moving planes and skin targets thus arrive exactly at the end of the step.
        ProjectConstraints(substep, float(substeps - done) * substep, float(done) / float(substeps));
        for (ClothParticle& particle : m_Fabric.particles)
            particle.velocity = (particle.position - particle.previous) * (1 / substep);
        m_Fabric.TakeAddedSpin(substep);
    }
    // All that follows, from the impulses on bodies to the mesh, works in world space again.
    m_Fabric.MoveOrigin({});
    m_Skin.EndStep();
    // Leaves before the bodies are pushed and the mesh is written, so unusable numbers reach
    // neither, and the mesh still holds the last good state.
    if (HasDiverged()) return RestoreLastWritten();

    if (settings.collides && settings.collisionResponse > 0)
        m_Contacts.PushBodies(m_Fabric, settings.collisionResponse, m_Scene.GetGravity(), substep, substeps);
    m_Attachments.EndStep(m_Fabric, seconds, settings.attachmentTearFactor);
    // Comes after contacts and pins have used their particle indices, and before the mesh is
    // written, so that a tear shows in the same step.
    m_Fabric.Tear(settings.tearFactor);
    UpdateSleep(seconds);
    WriteMeshData();
}

void ClothSolver::Integrate(float substep) {
    const Vec3 gravity = m_Desc.settings.useGravity ? m_Scene.GetGravity() : Vec3{};
    const Vec3 gain = (gravity + m_ExternalAcceleration) * substep;
    // Implicit damping: the factor stays between 0 and 1 for any substep, so it can't reverse a
    // motion. With a damping of 1 and 2.5 ms it is 1 / 1.025, about 0.976.
    const float kept = 1 / (1 + m_Desc.settings.damping * kFullDampingRate * substep);
    for (ClothParticle& particle : m_Fabric.particles) {
        particle.previous = particle.position;
        particle.position += (particle.velocity + gain) * (kept * substep);
    }
    // Must follow the loop, because it replaces the motion that the loop has just given to pinned
    // particles.
    m_Attachments.Carry(m_Fabric);
}

// Gauss-Seidel satisfies later constraints better, so the most important ones come last.
void ClothSolver::ProjectConstraints(float substep, float secondsLeft, float progress) {
    const ClothSettings& settings = m_Desc.settings;
    m_Skin.Project(m_Fabric, progress); // puts pinned particles in place before they pull on others
    if (settings.pressure > 0)
        m_Fabric.ProjectVolume(settings.pressure, GetProjectedFraction(kPressureStiffness, substep));
    if (settings.bendingStiffness > 0)
        m_Fabric.ProjectBending(GetProjectedFraction(settings.bendingStiffness, substep));
    // Dividing the compliance by the squared substep makes the give independent of the substep's
    // length, as in XPBD. A stiffness of 0.5 and 2.5 ms give 0.005 / 0.00000625 = 800 per kg.
    m_Fabric.ProjectStretching(m_Skin.positions.empty() ? 1 : kSkinnedStiffness, GetCompliance() / (substep * substep));
    if (settings.selfCollision) m_SelfCollision.Project(m_Fabric);
    if (settings.collides) m_Contacts.Project(m_Fabric, settings.friction, substep, secondsLeft);
    // Stretching and collisions may have moved particles off the skin's limits since the first
    // projection, so the skin gets the last word.
    m_Skin.HoldBack(m_Fabric, progress);
    m_Skin.Project(m_Fabric, progress);
}

bool ClothSolver::HasDiverged() const {
    return !std::ranges::all_of(m_Fabric.particles, [](const ClothParticle& particle) {
        return IsUsable(particle.position) && IsUsable(particle.velocity);
    });
}

void ClothSolver::RestoreLastWritten() {
    ReportRefusal("A cloth was driven out of range by its forces or its pressure, and has stopped.");
    for (size_t i = 0; i < m_Fabric.particles.size(); ++i) {
        ClothParticle& particle = m_Fabric.particles[i];
        const Vec3& written = m_Desc.meshData.positions[i];
        // The buffer is the caller's and may hold anything by now, so the rest position stands in
        // for an unusable entry.
        particle.position = IsUsable(written) ? written : particle.rest;
        particle.velocity = {};
    }
    m_Desc.settings.isStatic = true; // until SetSettings is called
}

void ClothSolver::UpdateSleep(float seconds) {
    auto isFast = [](const ClothParticle& p) { return Dot(p.velocity, p.velocity) > kSleepSpeed * kSleepSpeed; };
    // A single fast particle restarts the whole interval, so the cloth sleeps only after all of
    // them have been slow without a break.
    m_WakeCounter = std::ranges::any_of(m_Fabric.particles, isFast) ? kWakeInterval : m_WakeCounter - seconds;
}

void ClothSolver::WriteMeshData() {
    const ClothMeshData& data = m_Desc.meshData;
    // The caller's normals serve as the accumulator and are normalized in place below. A sum of
    // zero stays zero.
    m_Fabric.SumAreaNormals(data.normals);
    for (size_t i = 0; i < m_Fabric.particles.size(); ++i) {
        data.positions[i] = m_Fabric.particles[i].position;
        data.normals[i] = DirectionOrZero(data.normals[i]);
    }
    *data.writtenVertexCount = GetNumberOfParticles();
}

} // namespace PhysicsKit
