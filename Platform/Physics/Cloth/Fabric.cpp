#include "Platform/Physics/Cloth/Fabric.h"
#include <array>
#include <cassert>
#include <random>
#include <utility>

namespace PhysicsKit {

static constexpr float kMinParticleMass = 1e-9f; // kg, for vertices whose triangles have no area
static constexpr float kUnevenness = 1e-4f;      // m: exactly flat cloth would stand on its edge like a board
static constexpr float kScaleNoise = 1e-3f;      // relative: the scale of a turning character is never quite the same
static constexpr int kMaxSplitsPerStep = 16;     // a limit, since the first tears relieve the rest

/// One substep of so many is measured for all of them, which saves time. An odd number, so that the first and the last
/// substep of a step both have their turn.
static constexpr int kSpinInterval = 13;

Fabric::Fabric(std::span<const Vec3> positions, std::span<uint16_t> indices, size_t capacity, float density)
    : m_Indices(indices),
      m_Capacity(capacity),
      m_Density(density) {
    assert(positions.size() <= capacity);
    particles.reserve(capacity);
    for (const Vec3& position : positions) {
        const float offset = particles.size() % 2 ? kUnevenness : 0;
        particles.push_back(
            {.position = position + Vec3{offset, offset, offset}, .previous = position, .rest = position});
    }
    Weave();
    m_RestVolume = GetVolume();
}

// Masses and links follow from the triangles and the rest positions alone, so a tear only has to change the triangles.
void Fabric::Weave() {
    for (ClothParticle& particle : particles) particle.mass = kMinParticleMass;
    m_HalfEdges.clear();
    for (size_t first = 0; first < m_Indices.size(); first += 3) {
        const uint16_t* corners = &m_Indices[first];
        if (corners[0] == corners[1] || corners[1] == corners[2] || corners[2] == corners[0]) continue;
        const Vec3& origin = particles[corners[0]].rest;
        const float area = Length(Cross(particles[corners[1]].rest - origin, particles[corners[2]].rest - origin)) / 2;
        for (int i = 0; i < 3; ++i) {
            const auto [low, high] = std::minmax(corners[(i + 1) % 3], corners[(i + 2) % 3]);
            m_HalfEdges.push_back({low, high, corners[i]});
            particles[corners[i]].mass += m_Density * area / 3;
        }
    }
    std::ranges::sort(m_HalfEdges);

    auto link = [&](uint16_t a, uint16_t b) { return Link{a, b, Length(particles[b].rest - particles[a].rest)}; };
    m_Edges.clear();
    m_Hinges.clear();
    const HalfEdge* last = nullptr;
    for (const HalfEdge& half : m_HalfEdges) {
        if (last && last->low == half.low && last->high == half.high)
            m_Hinges.push_back(link(last->opposite, half.opposite));
        else
            m_Edges.push_back(link(half.low, half.high));
        last = &half;
    }
    m_IsClosed = m_Hinges.size() == m_Edges.size();
    FindBacks();
    m_EdgesByColor = m_Edges;
    SortByColor(m_EdgesByColor);
    SortByColor(m_Hinges);
}

/// A cloth that shows a face on either side has two triangles back to back, whose normals would cancel out.
void Fabric::FindBacks() {
    std::vector<std::pair<std::array<uint16_t, 3>, size_t>> triangles;
    for (size_t first = 0; first < m_Indices.size(); first += 3) {
        std::array corners{m_Indices[first], m_Indices[first + 1], m_Indices[first + 2]};
        std::ranges::sort(corners);
        triangles.emplace_back(corners, first / 3);
    }
    std::ranges::sort(triangles);
    m_IsBack.assign(triangles.size(), false);
    for (size_t i = 1; i < triangles.size(); ++i)
        m_IsBack[triangles[i].second] = triangles[i].first == triangles[i - 1].first;
}

/// Sorts links by colour (greedy edge colouring): links of one colour share no particle, so the processor can overlap
/// their square roots and divisions. They get their colours in a random order. Otherwise all cells would have the same
/// pattern, and a sweep a direction. Such sweeps drive waves through the cloth: a skirt would tremble for ever, and a
/// cloth of many cells burst.
void Fabric::SortByColor(std::vector<Link>& links) const {
    std::vector<size_t> lastColors(particles.size());
    std::vector<Link> waiting = std::exchange(links, {});
    std::vector<Link> stillWaiting;
    std::minstd_rand random; // std::shuffle would give each standard library an order of its own
    for (size_t i = waiting.size(); i > 1; --i) std::swap(waiting[i - 1], waiting[random() % i]);
    for (size_t color = 1; !waiting.empty(); ++color) {
        const size_t first = links.size();
        for (const Link& link : waiting) {
            const bool isTaken = lastColors[link.a] == color || lastColors[link.b] == color;
            (isTaken ? stillWaiting : links).push_back(link);
            if (!isTaken) lastColors[link.a] = lastColors[link.b] = color;
        }
        std::ranges::sort(links.begin() + ptrdiff_t(first), links.end(), {}, &Link::a); // as they lie in memory
        waiting = std::exchange(stillWaiting, {});
    }
}

bool Fabric::SetScale(float scale) {
    if (std::abs(scale - m_Scale) <= kScaleNoise * m_Scale) return false;
    const float ratio = scale / std::exchange(m_Scale, scale);
    for (ClothParticle& particle : particles) {
        particle.position = particle.position * ratio;
        particle.rest = particle.rest * ratio;
        particle.mass *= ratio * ratio;
    }
    for (std::vector<Link>* links : {&m_Edges, &m_EdgesByColor, &m_Hinges})
        for (Link& link : *links) link.restLength *= ratio;
    m_RestVolume *= ratio * ratio * ratio;
    return true;
}

void Fabric::MoveOrigin(Vec3 to) {
    const Vec3 shift = origin - to;
    for (ClothParticle& particle : particles) particle.position += shift;
    origin = to;
}

Vec3 Fabric::GetAverageVelocity() const {
    Vec3 average;
    for (const ClothParticle& particle : particles) average += particle.velocity * (1.0f / float(particles.size()));
    return average;
}

void Fabric::ProjectLinks(std::span<const Link> links, float fraction, float compliance) {
    if (m_SubstepsUntilMeasured > 0) {
        for (const Link& link : links) ProjectLink(link, fraction, compliance);
        return;
    }
    Vec3 spin;
    for (const Link& link : links)
        spin += Cross(particles[link.a].previous - particles[link.b].previous, ProjectLink(link, fraction, compliance));
    m_AddedSpin += spin;
}

/// Returns the impulse on the link's first particle, times the substep. The other one gets its opposite.
inline Vec3 Fabric::ProjectLink(const Link& link, float fraction, float compliance) {
    ClothParticle& a = particles[link.a];
    ClothParticle& b = particles[link.b];
    const Vec3 span = b.position - a.position;
    const float length = Length(span);
    const float resistance = length * (a.inverseMass + b.inverseMass + compliance);
    if (resistance == 0) return {};
    const float pull = fraction * (length - link.restLength) / resistance;
    a.position += span * (pull * a.inverseMass);
    b.position -= span * (pull * b.inverseMass);
    return span * pull;
}

void Fabric::TakeAddedSpin(float substep) {
    if (m_SubstepsUntilMeasured-- > 0) return;
    m_SubstepsUntilMeasured = kSpinInterval - 1;
    const Vec3 added = std::exchange(m_AddedSpin, {}) * (float(kSpinInterval) / substep);

    Vec3 center;
    float mass = 0;
    for (const ClothParticle& particle : particles) {
        center += particle.position * particle.mass;
        mass += particle.mass;
    }
    center = center * (1 / mass);
    Vec3 spin, inertia;
    for (const ClothParticle& particle : particles) {
        const Vec3 r = particle.position - center;
        spin += Cross(r, particle.velocity) * particle.mass;
        inertia += Vec3{r.y * r.y + r.z * r.z, r.z * r.z + r.x * r.x, r.x * r.x + r.y * r.y} * particle.mass;
    }

    // Only spin that the constraints have added is taken away. What they have taken isn't given back, or a flag would
    // whirl on for ever after a gust.
    Vec3 excess; // angular velocity
    for (float Vec3::*axis : {&Vec3::x, &Vec3::y, &Vec3::z})
        if (added.*axis * spin.*axis > 0)
            excess.*axis = spin.*axis * std::min(added.*axis / spin.*axis, 1.0f) / inertia.*axis;
    for (ClothParticle& particle : particles) particle.velocity -= Cross(excess, particle.position - center);
}

// ---- Pressure

float Fabric::GetVolume() const {
    const Vec3 origin = particles[m_Indices[0]].position; // any point will do; a near one is the most precise
    auto corner = [&](size_t i) { return particles[m_Indices[i]].position - origin; };
    float volume = 0;
    for (size_t i = 0; i < m_Indices.size(); i += 3) volume += Dot(corner(i), Cross(corner(i + 1), corner(i + 2)));
    return volume / 6;
}

void Fabric::SumAreaNormals(std::span<Vec3> normals) const {
    assert(normals.size() >= particles.size());
    std::ranges::fill(normals.first(particles.size()), Vec3{});
    auto corner = [&](size_t i) { return particles[m_Indices[i]].position; };
    for (size_t i = 0; i < m_Indices.size(); i += 3) {
        if (m_IsBack[i / 3]) continue;
        const Vec3 normal = Cross(corner(i + 1) - corner(i), corner(i + 2) - corner(i));
        for (uint16_t index : m_Indices.subspan(i, 3)) normals[index] += normal;
    }
}

void Fabric::ProjectVolume(float pressure, float fraction) {
    if (!m_IsClosed) return;
    m_Gradients.resize(particles.size());
    SumAreaNormals(m_Gradients); // six times the gradient of the volume
    float weight = 0;
    for (size_t i = 0; i < particles.size(); ++i)
        weight += particles[i].inverseMass * Dot(m_Gradients[i], m_Gradients[i]);
    if (!(weight > 0)) return;
    const float push = fraction * 6 * (pressure * m_RestVolume - GetVolume()) / weight;
    for (size_t i = 0; i < particles.size(); ++i) {
        particles[i].position += m_Gradients[i] * (push * particles[i].inverseMass);
        if (m_SubstepsUntilMeasured == 0) m_AddedSpin += Cross(particles[i].previous, m_Gradients[i] * push);
    }
}

// ---- Tearing

void Fabric::Tear(float tearFactor) {
    const size_t countBefore = particles.size();
    const size_t limit = std::min(m_Capacity, countBefore + kMaxSplitsPerStep);
    for (const Link& edge : m_Edges) {
        if (particles.size() >= limit) break;
        if (IsOverstretched(edge, tearFactor) && !SplitVertex(edge.a, edge.b)) SplitVertex(edge.b, edge.a);
    }
    if (particles.size() != countBefore) Weave();
}

/// Cuts through the vertex, at a right angle to the edge: the triangles on the edge's side get a copy of the vertex.
/// Returns false if all of its triangles lie on one side.
bool Fabric::SplitVertex(uint16_t vertex, uint16_t towards) {
    const Vec3 origin = particles[vertex].rest;
    const Vec3 along = particles[towards].rest - origin;
    auto isBeyondCut = [&](size_t corner) {
        Vec3 center;
        for (uint16_t index : m_Indices.subspan(corner - corner % 3, 3)) center += particles[index].rest - origin;
        return Dot(center, along) > 0;
    };
    bool hasSide[2] = {};
    for (size_t corner = 0; corner < m_Indices.size(); ++corner)
        if (m_Indices[corner] == vertex) hasSide[isBeyondCut(corner)] = true;
    if (!hasSide[0] || !hasSide[1]) return false;

    const auto copy = uint16_t(particles.size());
    particles.push_back(particles[vertex]);
    for (size_t corner = 0; corner < m_Indices.size(); ++corner)
        if (m_Indices[corner] == vertex && isBeyondCut(corner)) m_Indices[corner] = copy;
    return true;
}

} // namespace PhysicsKit
