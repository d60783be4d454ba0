#pragma once
#include <span>

class Component;

struct NetworkedAnimationState {
    bool enabled = false;
    float weight = 0;
    float time = 0; // in seconds
};

/// Lets a network view copy the states of an Animation component to its peers. Record i is state i: both ends must hold
/// the same states in the same order. What one end has queued is no state of its own, but tells of the one that it
/// copies. Records beyond the last state are ignored. Main thread only.
class IAnimationStateNetworkProvider {
public:
    virtual int GetNetworkedStateCount(Component& animation) = 0;
    virtual void GetNetworkedStates(Component& animation, std::span<NetworkedAnimationState> records) = 0;
    /// Applies the states at once, without a fade.
    virtual void SetNetworkedStates(Component& animation, std::span<const NetworkedAnimationState> records) = 0;

protected:
    ~IAnimationStateNetworkProvider() = default;
};
