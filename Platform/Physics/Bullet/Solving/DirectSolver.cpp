#include "Platform/Physics/Bullet/Solving/DirectSolver.h"
#include <cassert>

namespace PhysicsKit {

/// Rounds in which to find the rows that leave their limits. Most islands need fewer.
static constexpr int kMaxRounds = 5;
/// Contacts are solved directly up to one loop for this many bodies. If it is too small, piles of ragdolls burst.
static constexpr size_t kBodiesPerLoop = 10;

// Compliance is the speed by which a row may miss its target, for an impulse that would change its speed by 1. It
// shares the load among redundant rows, and bounds the impulses of rows that contradict each other: if it is too small,
// limbs that are jammed between limits or contacts shoot away.
static constexpr double kLockCompliance = 1e-5; // if it is too large, long ropes swing up
static constexpr double kLimitCompliance = 1e-2;
static constexpr double kContactCompliance = 1e-4; // if it is too large, towers lean
/// The second try, for contacts of rocking bodies: if it is too small, rounds alternate between the same sets of rows.
static constexpr double kLooseCompliance = 1e-2;
/// For contacts of bodies whose joints are at their limits: if it is too small, cars fling the limbs that they run
/// over.
static constexpr double kSqueezedCompliance = 0.1;
/// The most that a contact pushes in one solution, as the speed that it would give to the whole island, in m/s. If it
/// is too large, a press shoots crates away; if too small, loads sink into lifts.
static constexpr float kMostPush = 10;
/// Stands for an infinite mass or inertia along frozen axes, in kg or kg m^2.
static constexpr double kFrozenInertia = 1e12;

int DirectSolver::FindRoot(int body) {
    while (m_Roots[body] != body) {
        m_Roots[body] = m_Roots[m_Roots[body]];
        body = m_Roots[body];
    }
    return body;
}

/// Makes the row's bodies neighbours in the tree. Returns false if that would close a loop.
bool DirectSolver::Join(const SolverIsland& island, const SolverRow& row) {
    if (!island.bodies[row.a].isMovable || !island.bodies[row.b].isMovable) return true;
    int rootA = FindRoot(row.a);
    int rootB = FindRoot(row.b);
    if (rootA == rootB) return false;
    m_Roots[rootA] = rootB;
    for (auto [body, other] : {std::pair(row.a, row.b), {row.b, row.a}}) {
        m_Neighbours.push_back({other, m_Nodes[body].firstNeighbour});
        m_Nodes[body].firstNeighbour = int(m_Neighbours.size()) - 1;
    }
    return true;
}

bool DirectSolver::Plan(const SolverIsland& island) {
    m_Nodes.resize(island.bodies.size());
    m_Roots.resize(island.bodies.size());
    m_Neighbours.clear();
    for (size_t i = 0; i < m_Nodes.size(); ++i) {
        m_Nodes[i].firstNeighbour = kNone;
        m_Roots[i] = int(i);
    }

    // Contacts of the same two bodies follow each other, so only the first of them can close a loop.
    auto isSamePair = [](const SolverRow& row, const SolverRow& other) { return row.a == other.a && row.b == other.b; };
    for (const JointRow& joint : island.joints) Join(island, joint.row);
    size_t loops = 0;
    for (size_t i = 0; i < island.contacts.size(); ++i) {
        const SolverRow& row = island.contacts[i].normal;
        if (i == 0 || !isSamePair(row, island.contacts[i - 1].normal)) loops += !Join(island, row);
    }
    m_FactorizedEquations.clear();
    m_HasContacts = loops * kBodiesPerLoop <= island.bodies.size();
    m_HasLoops = loops > 0;
    if (!m_HasContacts && island.joints.empty()) return false;
    GrowTree(island);
    return true;
}

void DirectSolver::GrowTree(const SolverIsland& island) {
    m_Order.clear();
    for (Node& node : m_Nodes) node.isInTree = false;
    for (size_t root = 0; root < m_Nodes.size(); ++root) {
        if (m_Nodes[root].isInTree || !island.bodies[root].isMovable) continue;
        m_Nodes[root].isInTree = true;
        m_Nodes[root].parent = kNone;
        m_Order.push_back(int(root));
        for (size_t i = m_Order.size() - 1; i < m_Order.size(); ++i) {
            int body = m_Order[i];
            for (int link = m_Nodes[body].firstNeighbour; link != kNone; link = m_Neighbours[link].next) {
                Node& neighbour = m_Nodes[m_Neighbours[link].body];
                if (neighbour.isInTree) continue;
                neighbour.isInTree = true;
                neighbour.parent = body;
                m_Order.push_back(m_Neighbours[link].body);
            }
        }
    }
}

bool DirectSolver::Solve(SolverIsland& island) {
    assert(m_Nodes.size() == island.bodies.size() && "Plan has to see the island first");
    const auto isLoadedLimit = [](const JointRow& joint) { return joint.maxImpulse == 0 && joint.row.impulse < 0; };
    if (std::ranges::any_of(island.joints, isLoadedLimit)) {
        SolveByDropping(island);
        return false;
    }
    Save(island);
    const double objective = GetObjective(island);
    for (double contactCompliance : {kContactCompliance, kLooseCompliance}) {
        const bool isSettled = SolveByClamping(island, contactCompliance);
        const bool isJammed = m_HasContacts && HasJammedContact(island);
        if (!isJammed && GetObjective(island) <= objective) return isSettled;
        Restore(island);
        if (!m_HasContacts) break;
        m_HasContacts = !isJammed;
    }
    return false;
}

/// Contacts that contradict each other, as below a press, would push harder and harder, and shoot the bodies away as
/// soon as these slip. They are left to the iterations.
bool DirectSolver::HasJammedContact(const SolverIsland& island) const {
    float mass = 0;
    for (int index : m_Order) {
        const Lanes& inverseMass = island.bodies[index].inverseMass; // 0 along frozen axes
        const float inverse = std::max({inverseMass[0], inverseMass[1], inverseMass[2]});
        if (inverse > 0) mass += 1 / inverse;
    }
    size_t row = island.joints.size(); // the order is that of ForEachRow
    for (const ContactRows& contact : island.contacts) {
        if (contact.normal.impulse - m_SavedImpulses[row] > kMostPush * mass) return true;
        row += 3;
    }
    return false;
}

/// Piled bodies rock, so that contacts leave and return. Impulses are clamped after each round, and the rows chosen
/// anew: if contacts only dropped out, towers that are kept awake would topple. Returns true if it settled.
bool DirectSolver::SolveByClamping(SolverIsland& island, double contactCompliance) {
    for (int round = 0; round < kMaxRounds; ++round) {
        ChooseRows(island, contactCompliance);
        if (round > 0 && m_Equations == m_FactorizedEquations) return true;
        SolveEquations(island);
        SetImpulses(island);
    }
    return false;
}

/// For joints at their limits. Rows that would leave their limits drop out, and the others are solved again.
void DirectSolver::SolveByDropping(SolverIsland& island) {
    ChooseRows(island, kSqueezedCompliance);
    for (int round = 0; round < kMaxRounds; ++round) {
        SolveEquations(island);
        if (!DropRowsBeyondLimits()) break;
    }
    SetImpulses(island);
}

void DirectSolver::SolveEquations(SolverIsland& island) {
    if (m_Equations != m_FactorizedEquations) Factorize(island);
    FindSpeeds(island);
    PlanImpulses(island);
}

/// The rows that drop out keep the impulses that they have, until the next sweep. If they were clamped instead, the
/// others would answer with larger and larger impulses wherever a limb is jammed between its limits and the ground.
bool DirectSolver::DropRowsBeyondLimits() {
    const auto isBeyondLimits = [](const Equation& equation) {
        if (equation.gripOf) return !equation.gripOf->HasGrip(&SolverRow::plannedImpulse);
        const float planned = equation.row->plannedImpulse;
        return planned < equation.minImpulse || planned > equation.maxImpulse;
    };
    return std::erase_if(m_Equations, isBeyondLimits) > 0;
}

void DirectSolver::Factorize(const SolverIsland& island) {
    m_FactorizedEquations = m_Equations;
    WriteBodies(island);
    m_Gradients.clear();
    for (const Equation& equation : m_Equations) AddToMatrix(equation, m_Gradients.emplace_back(*equation.row));
    EliminateBodies();
}

void DirectSolver::WriteBodies(const SolverIsland& island) {
    for (int index : m_Order) {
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
    auto choose = [&](const Equation& equation, double compliance) {
        const SolverRow& row = *equation.row;
        const Node& a = m_Nodes[row.a];
        const Node& b = m_Nodes[row.b];
        bool closesLoop = a.isInTree && b.isInTree && a.parent != row.b && b.parent != row.a;
        if (closesLoop || !(row.mass > 0)) return;
        m_Equations.push_back(equation);
        m_Equations.back().stiffness = 1 / (row.softness + compliance / row.mass);
    };
    for (JointRow& joint : island.joints) {
        float wanted = joint.row.GetWantedImpulse(bodies);
        const bool isLimit = joint.maxImpulse == 0 && !joint.bounces;
        if (wanted > joint.minImpulse && wanted < joint.maxImpulse)
            choose({.row = &joint.row, .minImpulse = joint.minImpulse, .maxImpulse = joint.maxImpulse},
                   isLimit ? kLimitCompliance : kLockCompliance);
    }
    if (!m_HasContacts) return;
    for (ContactRows& contact : island.contacts) {
        const float wanted = contact.normal.GetWantedImpulse(bodies);
        if (wanted > 0 && wanted < contact.maxImpulse)
            choose({.row = &contact.normal, .minImpulse = 0, .maxImpulse = contact.maxImpulse}, contactCompliance);
        if (!contact.HasGrip(&SolverRow::impulse)) continue;
        for (SolverRow& row : contact.sideways) choose({.row = &row, .gripOf = &contact}, contactCompliance);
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

/// Adds the outer product of two vectors, times the stiffness.
static void AddProduct(const double column[6], const double row[6], double stiffness, double (*__restrict sum)[6]) {
    for (int i = 0; i < 6; ++i) {
        const double weight = column[i] * stiffness;
        for (int j = 0; j < 6; ++j) sum[i][j] += weight * row[j];
    }
}

/// Adds the lower triangle of a vector's outer product with itself, times the stiffness. Its rows are filled up to an
/// even length, which compiles to SIMD instructions.
static void AddSquare(const double vector[6], double stiffness, double (*__restrict sum)[6]) {
#pragma GCC unroll 6
    for (int i = 0; i < 6; ++i) {
        const double weight = vector[i] * stiffness;
        for (int j = 0; j <= (i | 1); ++j) sum[i][j] += weight * vector[j];
    }
}

void DirectSolver::AddToMatrix(const Equation& equation, const Gradient& gradient) {
    Node& a = m_Nodes[equation.row->a];
    Node& b = m_Nodes[equation.row->b];
    if (a.isInTree) AddSquare(gradient.ofA, equation.stiffness, a.matrix);
    if (b.isInTree) AddSquare(gradient.ofB, equation.stiffness, b.matrix);
    if (!a.isInTree || !b.isInTree) return;
    if (b.parent == equation.row->a)
        AddProduct(gradient.ofA, gradient.ofB, equation.stiffness, b.coupling);
    else
        AddProduct(gradient.ofB, gradient.ofA, equation.stiffness, a.coupling);
}

/// Solves L x = b, in place.
static void SubstituteForwards(const double factor[6][6], double values[6]) {
    for (int i = 0; i < 6; ++i) {
        for (int k = 0; k < i; ++k) values[i] -= factor[i][k] * values[k];
        values[i] /= factor[i][i];
    }
}

/// Solves transpose(L) x = b, in place.
static void SubstituteBackwards(const double factor[6][6], double values[6]) {
    for (int i = 6; i-- > 0;) {
        for (int k = i + 1; k < 6; ++k) values[i] -= factor[k][i] * values[k];
        values[i] /= factor[i][i];
    }
}

/// Block Cholesky decomposition: from the leaves to the roots, each body is eliminated from its parent's equations.
void DirectSolver::EliminateBodies() {
    for (size_t place = m_Order.size(); place-- > 0;) {
        Node& node = m_Nodes[m_Order[place]];
        auto& factor = node.matrix;
        for (int j = 0; j < 6; ++j) {
            for (int k = 0; k < j; ++k)
                for (int i = j; i < 6; ++i) factor[i][j] -= factor[i][k] * factor[j][k];
            factor[j][j] = std::sqrt(factor[j][j]);
            for (int i = j + 1; i < 6; ++i) factor[i][j] /= factor[j][j];
        }
        if (node.parent == kNone) continue;
        Node& parent = m_Nodes[node.parent];
        for (int i = 0; i < 6; ++i) SubstituteForwards(factor, node.coupling[i]);
        for (int i = 0; i < 6; ++i)
            for (int j = 0; j <= i; ++j)
                for (int k = 0; k < 6; ++k) parent.matrix[i][j] -= node.coupling[i][k] * node.coupling[j][k];
    }
}

static void AddScaled(const double vector[6], double scale, double* __restrict sum) {
    for (int i = 0; i < 6; ++i) sum[i] += vector[i] * scale;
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
    for (Node& node : m_Nodes)
        if (!node.isInTree) std::ranges::fill(node.speeds, 0); // immovable

    for (size_t place = m_Order.size(); place-- > 0;) {
        Node& node = m_Nodes[m_Order[place]];
        SubstituteForwards(node.matrix, node.speeds);
        if (node.parent == kNone) continue;
        for (int i = 0; i < 6; ++i)
            for (int k = 0; k < 6; ++k) m_Nodes[node.parent].speeds[i] -= node.coupling[i][k] * node.speeds[k];
    }
    for (int index : m_Order) {
        Node& node = m_Nodes[index];
        if (node.parent != kNone)
            for (int i = 0; i < 6; ++i)
                for (int k = 0; k < 6; ++k) node.speeds[k] -= node.coupling[i][k] * m_Nodes[node.parent].speeds[i];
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

/// The quadratic form that the exact solution minimises within the limits: kinetic and elastic energy, less the work
/// that goes into the rows' target speeds. Of two solutions, the one with the smaller value is better.
double DirectSolver::GetObjective(const SolverIsland& island) const {
    double sum = 0;
    for (int index : m_Order) {
        const SolverBody& body = island.bodies[index];
        const btVector3 spin = FromLanes(body.spin);
        sum += double(spin.dot(body.inertia * spin)) / 2;
        for (int i = 0; i < 3; ++i)
            if (body.inverseMass[i] > 0) sum += double(body.velocity[i]) * body.velocity[i] / body.inverseMass[i] / 2;
    }
    auto getImmovableSpeed = [&](const Lanes& linear, const Lanes& angular, int index) {
        const SolverBody& body = island.bodies[index];
        return body.isMovable ? 0 : Sum(linear * body.velocity + angular * body.spin);
    };
    ForEachRow(island, [&](const SolverRow& row) {
        float target = row.targetSpeed + getImmovableSpeed(row.linear, row.angularA, row.a) -
                       getImmovableSpeed(row.linear, row.angularB, row.b);
        sum += double(row.impulse) * (row.softness * row.impulse / 2 - target);
    });
    return sum;
}

void DirectSolver::Save(const SolverIsland& island) {
    m_SavedBodies = island.bodies;
    m_SavedImpulses.clear();
    ForEachRow(island, [&](const SolverRow& row) { m_SavedImpulses.push_back(row.impulse); });
}

void DirectSolver::Restore(SolverIsland& island) const {
    island.bodies = m_SavedBodies;
    size_t next = 0;
    ForEachRow(island, [&](SolverRow& row) { row.impulse = m_SavedImpulses[next++]; });
}

} // namespace PhysicsKit
