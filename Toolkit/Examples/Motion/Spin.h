#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Rotates steadily about its own axes. If it has a rigid body, that is rotated.
class Spin : public ScriptBehaviour {
public:
    static void Describe(Description<Spin>& type);

    Vector3 rotationsPerSecond{0, 0.1f, 0};
    bool ignoreTimeScale = false; ///< has no effect on a rigid body

    void ApplyDelta(float delta); ///< rotates by as much as in `delta` seconds

private:
    void Start() { mRb = rigidbody(); }
    void Update();
    void FixedUpdate();

    Ref<Rigidbody> mRb;
};

} // namespace UlmarEngine::Brix
