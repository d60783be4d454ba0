#pragma once
#include <vector>

namespace PhysicsKit {

class BulletActor;
class BulletScene;
class Solver;

/// Finds the islands of a scene in each step, by union-find: groups of simulated bodies that touch or are joined. An
/// island sleeps when none of its bodies wants to stay awake; otherwise all of them are awake.
class Islands {
public:
    /// Wakes bodies or puts them to sleep, applies the forces on those that are awake, and solves their islands. It
    /// comes after the scene's pairs are up to date, and needs a step longer than 0.
    void Solve(BulletScene& scene, Solver& solver, float seconds);

private:
    static constexpr int kEnd = -1;
    /// One for each body of the scene. The root of an island holds the heads of the island's linked lists.
    struct Node {
        int parent;
        bool isAwake = false;
        int firstBody = kEnd, firstPair = kEnd, firstJoint = kEnd;
    };
    struct Link {
        int index; // in the scene's list of bodies, pairs or joints
        int next;
    };
    int FindRoot(int body);
    void Join(BulletActor* a, BulletActor* b);
    void Enlist(const BulletActor* a, const BulletActor* b, int Node::*list, int index);
    void Build(BulletScene& scene);

    std::vector<Node> m_Nodes;
    std::vector<Link> m_Links;
    std::vector<int> m_Contacts; // indices of the pairs that have contact points
};

} // namespace PhysicsKit
