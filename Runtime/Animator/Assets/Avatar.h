#pragma once
#include "Runtime/Animator/Assets/StringTable.h"
#include "Runtime/Kinetra/Blobs/OwnedConstant.h"
#include "Runtime/Objects/Loading/DependencyList.h"
#include "Runtime/Objects/NamedObject.h"

namespace kinetra {
struct AvatarConstant;
}

/// A character's rig, as animators need it. Its users get kOnDidModifyAvatar when it is read again or destroyed.
class Avatar : public NamedObject {
    ENGINE_CLASS(Avatar, NamedObject, 90)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Animation;

    const kinetra::AvatarConstant* GetAsset() const { return m_Avatar.Get(); } // null if it is missing or damaged
    void SetConstant(kinetra::OwnedConstant<kinetra::AvatarConstant> constant, StringTable paths);
    bool IsHuman() const;
    void AddUser(DependencyNode& user) { m_Users.LinkOneWay(user); }

    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode) override { NotifyUsers(); }
    void ReleaseMainThreadResources() override;

private:
    void NotifyUsers();

    kinetra::OwnedConstant<kinetra::AvatarConstant> m_Avatar;
    StringTable m_TOS;
    DependencyList m_Users{this};
};
