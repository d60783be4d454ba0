#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Fits the widget beside it around the widgets of another hierarchy, whenever it is enabled.
class EnvelopContent : public ScriptBehaviour {
public:
    static void Describe(Description<EnvelopContent>& type);

    Ref<Transform> targetRoot;
    int padLeft = 0, padRight = 0, padBottom = 0, padTop = 0; ///< move the edges to the right or up

    void Execute();

private:
    void Start();
    void OnEnable();
    void Update();

    bool mStarted = false;
    bool mWaitsForSpace = false; ///< until the window that holds the widget has grown from nothing
    bool mHadSpace = false;      ///< in the last frame
};

} // namespace UlmarEngine::Brix
