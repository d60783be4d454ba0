#pragma once
#include "Platform/Physics/VecMath.h"
#include <cstdint>
#include <span>
#include <vector>

namespace PhysicsKit {

struct ClothParticle {
    Vec3 position;
    float inverseMass = 0; // in this step; 0 if the particle is held, or that of the body which holds it
    Vec3 previous;         // position before this substep
    float mass = 0;
    Vec3 velocity = {};
    Vec3 rest; // position in the undeformed mesh
};

/// The particles of a cloth and the constraints among them, for position-based dynamics. The Project methods make one
/// Gauss-Seidel sweep each, and move particles by `fraction` of the way to where a constraint holds.
class Fabric {
public:
    /// `indices` have to outlive the fabric: tearing changes them in place, and adds particles up to `capacity`.
    Fabric(std::span<const Vec3> positions, std::span<uint16_t> indices, size_t capacity, float density);

    bool SetScale(float scale); // relative to the first positions; returns true if it has changed

    /// Makes positions relative to this point of the world, near which they are precise. Far from their origin, the
    /// small motions of a substep would be rounded away, and cloth would hang still in the wind.
    void MoveOrigin(Vec3 to);

    /// The compliance is that of cloth of 1 kg/m², in m/N, over the square of the substep (XPBD). So a sheet stretches
    /// as much whatever its density and the size of its cells.
    void ProjectStretching(float fraction, float compliance) {
        ProjectLinks(m_EdgesByColor, fraction, compliance / m_Density);
    }
    void ProjectBending(float fraction) { ProjectLinks(m_Hinges, fraction, 0); }
    void ProjectVolume(float pressure, float fraction); // no effect unless the surface is closed

    /// Splits a vertex of each edge that is longer than this multiple of its rest length.
    void Tear(float tearFactor);
    /// Calls visit(particle) for both ends of each edge that is longer than this multiple of its rest length.
    template <class Visit> void ForEachOverstretched(float factor, Visit visit) const {
        for (const Link& edge : m_Edges)
            if (IsOverstretched(edge, factor)) {
                visit(edge.a);
                visit(edge.b);
            }
    }

    /// Calls visit(particle, otherParticle, restLength).
    template <class Visit> void ForEachEdge(Visit visit) const {
        for (const Link& edge : m_Edges) visit(edge.a, edge.b, edge.restLength);
    }

    /// Sums the normals of each particle's triangles, weighted by twice their area. Of two that lie back to back, the
    /// first counts.
    void SumAreaNormals(std::span<Vec3> normals) const;

    /// Comes last in a substep. Constraints that are solved one after the other turn the cloth, though no force does:
    /// in still air, a flag would whirl round its pole for ever. This takes away what has sped its turning up.
    void TakeAddedSpin(float substep);

    Vec3 GetAverageVelocity() const;

    std::vector<ClothParticle> particles;
    Vec3 origin; // of the particles' positions; zero but for substeps

private:
    struct Link {
        uint16_t a, b;
        float restLength;
    };
    struct HalfEdge {
        uint16_t low, high, opposite;
        auto operator<=>(const HalfEdge&) const = default;
    };

    void Weave();
    void FindBacks();
    void SortByColor(std::vector<Link>& links) const;
    void ProjectLinks(std::span<const Link> links, float fraction, float compliance);
    Vec3 ProjectLink(const Link& link, float fraction, float compliance);
    bool IsOverstretched(const Link& edge, float factor) const {
        const Vec3 span = particles[edge.b].position - particles[edge.a].position;
        return Dot(span, span) > edge.restLength * edge.restLength * factor * factor;
    }
    bool SplitVertex(uint16_t vertex, uint16_t towards);
    float GetVolume() const;

    std::span<uint16_t> m_Indices;
    size_t m_Capacity;
    float m_Density;
    float m_Scale = 1;
    float m_RestVolume = 0;
    bool m_IsClosed = false;
    int m_SubstepsUntilMeasured = 0;   // the Project methods measure the spin that they add while it is 0
    Vec3 m_AddedSpin;                  // angular momentum times the substep
    std::vector<Link> m_Edges;         // by their vertices: the order in which they tear
    std::vector<Link> m_EdgesByColor;  // the same, in the order of SortByColor
    std::vector<Link> m_Hinges;        // between the opposite corners of two triangles that share an edge, by colour
    std::vector<bool> m_IsBack;        // for each triangle
    std::vector<HalfEdge> m_HalfEdges; // scratch of Weave
    std::vector<Vec3> m_Gradients;     // scratch of ProjectVolume
};

} // namespace PhysicsKit
