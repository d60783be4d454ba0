#pragma once
#include "Runtime/Animator/Assets/StringTable.h"
#include "Runtime/Objects/Loading/DependencyList.h"
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Objects/PPtr.h"
#include <memory>

class AnimationClip;
struct AnimationSetBindings;
namespace kinetra {
struct ControllerConstant;
}

/// What an animator plays: a constant of layers and state machines, and the clips that it names by index. When the
/// controller or one of its clips changes or goes, the users get kOnDidModifyAnimatorController, and must drop their
/// pointers to the constant and the bindings.
class RuntimeAnimatorController : public NamedObject {
    ENGINE_CLASS(RuntimeAnimatorController, NamedObject, 93)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Animation;
    using Clips = Vector<PPtr<AnimationClip>, MemLabel::Animation>;

    virtual const kinetra::ControllerConstant* GetAsset() const = 0; // null if it is missing or damaged
    virtual Clips GetAnimationClips() const = 0;                     // null for missing clips, which keep their places
    virtual std::string StringFromID(uint32_t id) const = 0;         // empty for an unknown ID

    const AnimationSetBindings* GetAnimationSetBindings(); // built on first use; null without a constant
    void AddUser(DependencyNode& user) { m_Users.LinkOneWay(user); }
    void ClearBindings(); // tells the users before it frees them

    void ReleaseMainThreadResources() override;

protected:
    RuntimeAnimatorController();
    ~RuntimeAnimatorController() override;
    virtual void WillBuildBindings() {}

private:
    std::unique_ptr<AnimationSetBindings> m_Bindings;
    DependencyList m_Users{this}, m_Dependencies{this};
};
