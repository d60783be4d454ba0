#include "Platform/Physics/Bullet/Solving/DirectSolver.h"
#include "Platform/Physics/Bullet/Solving/BodyBlocks.h"
#include <algorithm>
#include <cassert>
#include <ranges>

namespace PhysicsKit {

/// Rounds in which to find the rows that leave their limits. Most islands need fewer.
static constexpr int kMaxRounds = 5;
/// Contacts are solved directly up to one loop for this many bodies. If it is too small, piles of ragdolls burst.
static constexpr size_t kBodiesPerLoop = 10;

// Compliance is the speed by which a row may miss its target, for an impulse that would change its speed by 1. It
// shares the load among redundant rows, and bounds the impulses of rows that contradict each other: if it is too small,
// limbs that are jammed between limits or contacts shoot away.
static constexpr double kJointCompliance = 1e-5;   // if it is too large, long ropes swing up
static constexpr double kContactCompliance = 1e-4; // if it is too large, towers lean
/// For contacts, once a round has gone less than this part of its way: otherwise, a loaded barrow sinks through its
/// wheel, since rounds alternate between the same sets of rows.
static constexpr double kLooseCompliance = 1e-2;
static constexpr double kLeastPart = 0.25;
/// The most that a contact pushes in one solution, as the speed that it would give to the whole island, in m/s. If it
/// is too large, a press shoots crates away; if too small, loads sink into lifts.
static constexpr float kMostPush = 10;
/// Stands for an infinite mass or inertia along frozen axes, in kg or kg m^2.
static constexpr double kFrozenInertia = 1e12;

bool DirectSolver::Plan(const SolverIsland& island) {
    m_Nodes.resize(island.bodies.size());
    m_Tree.Clear(island.bodies.size());
    const auto join = [&](const SolverRow& row) { // returns false for one that closes a loop
        return !island.bodies[row.a].isMovable || !island.bodies[row.b].isMovable || m_Tree.Join(row.a, row.b);
    };
    // Contacts of the same two bodies follow each other, so only the first of them can close a loop.
    auto isSamePair = [](const SolverRow& row, const SolverRow& other) { return row.a == other.a && row.b == other.b; };
    for (const JointRow& joint : island.joints) join(joint.row);
    size_t loops = 0;
    for (size_t i = 0; i < island.contacts.size(); ++i) {
        const SolverRow& row = island.contacts[i].normal;
        if (i == 0 || !isSamePair(row, island.contacts[i - 1].normal)) loops += !join(row);
    }
    m_FactorizedEquations.clear();
    m_HasContacts = loops * kBodiesPerLoop <= island.bodies.size();
    if (!m_HasContacts && island.joints.empty()) return false;
    for (size_t i = 0; i < island.bodies.size(); ++i)
        if (island.bodies[i].isMovable) m_Tree.GrowFrom(int(i));
    return true;
}

void DirectSolver::Solve(SolverIsland& island) {
    assert(m_Nodes.size() == island.bodies.size() && "Plan has to see the island first");
    double contactCompliance = kContactCompliance;
    for (int round = 0; round < kMaxRounds; ++round) {
        ChooseRows(island, contactCompliance);
        if (round > 0 && m_Equations == m_FactorizedEquations) return;
        if (m_Equations != m_FactorizedEquations) FactorizeEquations(island);
        FindSpeeds(island);
        PlanImpulses(island);
        m_Start.Save(island);
        SetImpulses(island);
        if (m_HasContacts && HasJammedContact(island)) {
            m_Start.Restore(island);
            m_HasContacts = false;
        } else if (GoAsFarAsItHelps(island) < kLeastPart) {
            if (contactCompliance == kLooseCompliance) return;
            contactCompliance = kLooseCompliance;
        }
    }
}

/// Exact line search on the way from the round's start, since clamped impulses can lead past the best solution. Returns
/// the part of the way that remains, from 0 to 1.
double DirectSolver::GoAsFarAsItHelps(SolverIsland& island) const {
    double slopeAtStart = 0, slopeAtEnd = 0; // how fast the solution gets better along the way
    const float* start = m_Start.impulses.data();
    ForEachRow(island, [&](const SolverRow& row) {
        const double change = row.impulse - *start;
        const float errorAtStart = row.targetSpeed - row.GetSpeed(m_Start.bodies.data()) - row.softness * *start;
        slopeAtStart += change * errorAtStart;
        slopeAtEnd += change * row.GetError(island.bodies.data());
        ++start;
    });
    if (slopeAtEnd >= 0) return 1;
    const double part = std::max(slopeAtStart, 0.0) / (std::max(slopeAtStart, 0.0) - slopeAtEnd);
    m_Start.KeepPart(island, float(part));
    return part;
}

/// Contacts that contradict each other, as below a press, would push harder and harder, and shoot the bodies away as
/// soon as these slip. They are left to the iterations.
bool DirectSolver::HasJammedContact(const SolverIsland& island) const {
    float mass = 0;
    for (int index : m_Tree.GetOrder()) {
        const Lanes& inverseMass = island.bodies[index].inverseMass; // 0 along frozen axes
        const float inverse = std::max({inverseMass[0], inverseMass[1], inverseMass[2]});
        if (inverse > 0) mass += 1 / inverse;
    }
    size_t row = island.joints.size(); // the order is that of ForEachRow
    for (const ContactRows& contact : island.contacts) {
        if (contact.normal.impulse - m_Start.impulses[row] > kMostPush * mass) return true;
        row += 3;
    }
    return false;
}

void DirectSolver::FactorizeEquations(const SolverIsland& island) {
    m_FactorizedEquations = m_Equations;
    WriteBodies(island);
    m_Gradients.clear();
    for (const Equation& equation : m_Equations) AddToMatrix(equation, m_Gradients.emplace_back(*equation.row));
    EliminateBodies();
}

void DirectSolver::WriteBodies(const SolverIsland& island) {
    for (int index : m_Tree.GetOrder()) {
        const SolverBody& body = island.bodies[index];
        Node& node = m_Nodes[index];
        for (int i = 0; i < 6; ++i)
            for (int j = 0; j < 6; ++j) node.matrix[i][j] = node.coupling[i][j] = 0;
        for (int i = 0; i < 3; ++i) {
            node.matrix[i][i] = body.inverseMass[i] > 0 ? 1 / double(body.inverseMass[i]) : kFrozenInertia;
            for (int j = 0; j < 3; ++j) node.matrix[3 + i][3 + j] = body.inertia[i][j];
            if (body.inverseInertia[i][i] == 0) node.matrix[3 + i][3 + i] += kFrozenInertia;
        }
    }
}

void DirectSolver::ChooseRows(SolverIsland& island, double contactCompliance) {
    const SolverBody* bodies = island.bodies.data();
    m_Equations.clear();
    auto choose = [&](SolverRow& row, double compliance) {
        const bool closesLoop = m_Tree.Has(row.a) && m_Tree.Has(row.b) && m_Tree.GetParent(row.a) != row.b &&
                                m_Tree.GetParent(row.b) != row.a;
        if (closesLoop || !(row.mass > 0)) return;
        m_Equations.push_back({&row, 1 / (row.softness + compliance / row.mass)});
    };
    for (JointRow& joint : island.joints) {
        const float wanted = joint.row.GetWantedImpulse(bodies);
        if (wanted > joint.minImpulse && wanted < joint.maxImpulse) choose(joint.row, kJointCompliance);
    }
    if (!m_HasContacts) return;
    for (ContactRows& contact : island.contacts) {
        if (contact.normal.GetWantedImpulse(bodies) > 0) choose(contact.normal, contactCompliance);
        if (!contact.HasGrip()) continue;
        for (SolverRow& row : contact.sideways) choose(row, contactCompliance);
    }
}

DirectSolver::Gradient::Gradient(const SolverRow& row) {
    for (int i = 0; i < 3; ++i) {
        ofA[i] = -row.linear[i];
        ofA[3 + i] = -row.angularA[i];
        ofB[i] = row.linear[i];
        ofB[3 + i] = row.angularB[i];
    }
}

void DirectSolver::AddToMatrix(const Equation& equation, const Gradient& gradient) {
    const int a = equation.row->a, b = equation.row->b;
    if (m_Tree.Has(a)) AddSquare(gradient.ofA, equation.stiffness, m_Nodes[a].matrix);
    if (m_Tree.Has(b)) AddSquare(gradient.ofB, equation.stiffness, m_Nodes[b].matrix);
    if (!m_Tree.Has(a) || !m_Tree.Has(b)) return;
    if (m_Tree.GetParent(b) == a)
        AddProduct(gradient.ofB, gradient.ofA, equation.stiffness, m_Nodes[b].coupling);
    else
        AddProduct(gradient.ofA, gradient.ofB, equation.stiffness, m_Nodes[a].coupling);
}

/// Block Cholesky decomposition: from the leaves to the roots, each body is eliminated from its parent's equations.
void DirectSolver::EliminateBodies() {
    for (int index : m_Tree.GetOrder() | std::views::reverse) {
        Node& node = m_Nodes[index];
        Factorize(node.matrix);
        if (m_Tree.GetParent(index) == SpanningTree::kNone) continue;
        Node& parent = m_Nodes[m_Tree.GetParent(index)];
        SubstituteForwards(node.matrix, node.coupling);
        for (const double* row : node.coupling) AddSquare(row, -1, parent.matrix);
    }
}

/// Solves for the change of each body's speeds, by substitution up the tree and down again.
void DirectSolver::FindSpeeds(const SolverIsland& island) {
    for (Node& node : m_Nodes) std::ranges::fill(node.speeds, 0);
    for (size_t i = 0; i < m_Equations.size(); ++i) {
        Equation& equation = m_Equations[i];
        equation.missingSpeed = equation.row->GetError(island.bodies.data());
        const double impulse = equation.stiffness * equation.missingSpeed;
        AddScaled(m_Gradients[i].ofA, impulse, m_Nodes[equation.row->a].speeds);
        AddScaled(m_Gradients[i].ofB, impulse, m_Nodes[equation.row->b].speeds);
    }
    for (size_t i = 0; i < m_Nodes.size(); ++i)
        if (!m_Tree.Has(int(i))) std::ranges::fill(m_Nodes[i].speeds, 0); // immovable

    for (int index : m_Tree.GetOrder() | std::views::reverse) {
        Node& node = m_Nodes[index];
        SubstituteForwards(node.matrix, node.speeds);
        const int parent = m_Tree.GetParent(index);
        if (parent == SpanningTree::kNone) continue;
        for (int i = 0; i < 6; ++i) AddScaled(node.coupling[i], -node.speeds[i], m_Nodes[parent].speeds);
    }
    for (int index : m_Tree.GetOrder()) {
        Node& node = m_Nodes[index];
        const int parent = m_Tree.GetParent(index);
        if (parent != SpanningTree::kNone)
            for (int i = 0; i < 6; ++i) node.speeds[i] -= Dot(node.coupling[i], m_Nodes[parent].speeds);
        SubstituteBackwards(node.matrix, node.speeds);
    }
}

void DirectSolver::PlanImpulses(SolverIsland& island) const {
    ForEachRow(island, [](SolverRow& row) { row.plannedImpulse = row.impulse; });
    for (size_t i = 0; i < m_Equations.size(); ++i) {
        const Equation& equation = m_Equations[i];
        const Gradient& gradient = m_Gradients[i];
        SolverRow& row = *equation.row;
        const double* speedsOfA = m_Nodes[row.a].speeds;
        const double* speedsOfB = m_Nodes[row.b].speeds;
        double missing = equation.missingSpeed;
        for (int k = 0; k < 6; ++k) missing -= gradient.ofA[k] * speedsOfA[k] + gradient.ofB[k] * speedsOfB[k];
        row.plannedImpulse += float(missing * equation.stiffness);
    }
}

void DirectSolver::SetImpulses(SolverIsland& island) const {
    SolverBody* bodies = island.bodies.data();
    for (JointRow& joint : island.joints) joint.Set(joint.row.plannedImpulse, bodies);
    if (!m_HasContacts) return;
    for (ContactRows& contact : island.contacts) {
        contact.SetNormal(contact.normal.plannedImpulse, bodies);
        contact.SetFriction(contact.sideways[0].plannedImpulse, contact.sideways[1].plannedImpulse, bodies);
    }
}

} // namespace PhysicsKit
