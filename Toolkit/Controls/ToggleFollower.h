#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// What UIToggledComponents and UIToggledObjects share: two lists that follow the toggle on this game object.
template <class Target> class ToggleFollower : public ScriptBehaviour {
public:
    List<Ref<Target>> activate;   ///< on while the toggle is on
    List<Ref<Target>> deactivate; ///< on while it is off

    void Toggle(); ///< applies the value of UIToggle::current

protected:
    template <class T> static void DescribeFollower(Description<T>& type, const char* name);

private:
    void Awake();

    // As older scenes store it.
    Ref<Target> target;
    bool inverse = false;
};

} // namespace UlmarEngine::Brix
