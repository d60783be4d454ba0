#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Turns steadily about its own axes; through its rigid body when it has one.
class Spin : public ScriptBehaviour {
public:
    static void Describe(Description<Spin>& type);

    Vector3 rotationsPerSecond{0, 0.1f, 0};
    bool ignoreTimeScale = false; ///< not for a rigid body

    void ApplyDelta(float delta); ///< turns as far as in that many seconds

private:
    void Start() { mRb = rigidbody(); }
    void Update();
    void FixedUpdate();

    Ref<Rigidbody> mRb;
};

} // namespace UlmarEngine::Brix
