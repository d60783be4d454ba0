#pragma once

/// The interface of 2D physics. The player itself calls it through PlayerLoopCallbacks.
class IPhysics2D {
public:
    virtual ~IPhysics2D() = default;
    virtual void Simulate() = 0;         // one fixed step: the world, then the transforms, then the messages
    virtual void InterpolatePoses() = 0; // once a frame, after its fixed steps
};
