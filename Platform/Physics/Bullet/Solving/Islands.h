#pragma once
#include <vector>

namespace PhysicsKit {

class BulletActor;
class BulletScene;
class Solver;

/// Simulated bodies that touch or are joined, found anew in each step by union-find. An island sleeps when none of its
/// bodies wants to stay awake; otherwise all of them are awake.
class Islands {
public:
    /// Wakes bodies or puts them to sleep, applies the forces on those that are awake, and solves their islands.
    void Solve(BulletScene& scene, Solver& solver, float seconds);

private:
    static constexpr int kEnd = -1;
    /// One for each body. That of an island's root heads the lists of what belongs to the island.
    struct Node {
        int parent;
        bool isAwake = false;
        int firstBody = kEnd, firstPair = kEnd, firstJoint = kEnd;
    };
    struct Link {
        int index; // in the scene's list
        int next;
    };
    int FindRoot(int body);
    void Join(BulletActor* a, BulletActor* b);
    void Enlist(const BulletActor* a, const BulletActor* b, int Node::*list, int index);
    void Build(BulletScene& scene);

    std::vector<Node> m_Nodes;
    std::vector<Link> m_Links;
    std::vector<int> m_Contacts; // pairs that have points
};

} // namespace PhysicsKit
