#include "Runtime/Physics/PhysicMaterial.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Transfer/Transfer.h"

using PhysicsKit::MaterialDesc;

template <class Kind> void PhysicMaterial::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Values.dynamicFriction, "dynamicFriction");
    transfer.Transfer(m_Values.staticFriction, "staticFriction");
    transfer.Transfer(m_Values.bounciness, "bounciness");
    transfer.Transfer(m_Values.frictionCombine, "frictionCombine");
    transfer.Transfer(m_Values.bounceCombine, "bounceCombine");
    transfer.Transfer(m_Values.frictionDirection2, "frictionDirection2");
    transfer.Transfer(m_Values.dynamicFriction2, "dynamicFriction2");
    transfer.Transfer(m_Values.staticFriction2, "staticFriction2");
}
IMPLEMENT_TRANSFER(PhysicMaterial)

MaterialDesc PhysicMaterial::MakeDesc() const {
    constexpr float kMinDirectionLength = 0.1f;
    MaterialDesc desc;
    desc.dynamicFriction = m_Values.dynamicFriction;
    desc.staticFriction = m_Values.staticFriction;
    desc.restitution = std::clamp(m_Values.bounciness, 0.0f, 1.0f);
    desc.frictionCombine = PhysicsKit::CombineMode(m_Values.frictionCombine);
    desc.restitutionCombine = PhysicsKit::CombineMode(m_Values.bounceCombine);
    desc.dynamicFrictionV = m_Values.dynamicFriction2;
    desc.staticFrictionV = m_Values.staticFriction2;
    if (Magnitude(m_Values.frictionDirection2) >= kMinDirectionLength)
        desc.anisotropyDirection = ToKit(Normalize(m_Values.frictionDirection2));
    return desc;
}

void PhysicMaterial::UpdateKitMaterial(const MaterialDesc& desc) {
    PhysicsKit::Scene* scene = GetPhysicsScene();
    if (!scene) return;
    if (HasKitMaterial()) return scene->SetMaterial(m_Index, desc);
    m_Index = std::max(scene->CreateMaterial(desc), PhysicsKit::kDefaultMaterial);
    if (!HasKitMaterial()) ReportErrorAbout(GetInstanceID(), "Invalid physics material %s", GetName());
}

void PhysicMaterial::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    UpdateKitMaterial(MakeDesc());
    auto* manager = GetManagerInSlot<PhysicsManager>(ManagerSlot::PhysicsManager);
    if (manager && manager->IsDefaultMaterial(*this)) CopyToDefaultMaterial();
}

int PhysicMaterial::GetMaterialIndex() {
    if (m_Index == kNotCreated) UpdateKitMaterial(MakeDesc()); // managers wake before the assets that they name
    return std::max(m_Index, PhysicsKit::kDefaultMaterial);
}

bool PhysicMaterial::CopyToDefaultMaterial() {
    if (GetMaterialIndex() == PhysicsKit::kDefaultMaterial) return false;
    GetPhysicsScene()->SetMaterial(PhysicsKit::kDefaultMaterial, GetPhysicsScene()->GetMaterial(m_Index));
    return true;
}

std::optional<MaterialDesc> PhysicMaterial::SaveAndRelease() {
    if (!HasKitMaterial()) return std::nullopt;
    MaterialDesc saved = GetPhysicsScene()->GetMaterial(m_Index);
    GetPhysicsScene()->ReleaseMaterial(m_Index);
    m_Index = kNotCreated;
    return saved;
}

void PhysicMaterial::Restore(const std::optional<MaterialDesc>& saved) {
    if (saved) UpdateKitMaterial(*saved);
}
