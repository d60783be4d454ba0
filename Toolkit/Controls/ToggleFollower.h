#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// The common base of UIToggledComponents and UIToggledObjects: two lists of targets that follow the toggle beside it.
template <class Target> class ToggleFollower : public ScriptBehaviour {
public:
    List<Ref<Target>> activate;   ///< switched on while the toggle is on
    List<Ref<Target>> deactivate; ///< switched on while the toggle is off

    void Toggle(); ///< applies the value of UIToggle::current

protected:
    template <class T> static void DescribeFollower(Description<T>& type, const char* name) {
        type.template Class<ScriptBehaviour>(name);
        type.template Field<List<Ref<Target>>>("activate", &ToggleFollower::activate);
        type.template Field<List<Ref<Target>>>("deactivate", &ToggleFollower::deactivate);
        type.template Field<Ref<Target>>("target", &ToggleFollower::target, SerializeField());
        type.template Field<bool>("inverse", &ToggleFollower::inverse, SerializeField());
        type.template Method<void()>("Awake", &ToggleFollower::Awake);
        type.template Method<void()>("Toggle", &ToggleFollower::Toggle);
    }

private:
    void Awake();

    // The only target of older scenes, which Awake moves to one of the lists.
    Ref<Target> target;
    bool inverse = false;
};

} // namespace UlmarEngine::Brix
