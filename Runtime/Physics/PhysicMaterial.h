#pragma once
#include "Platform/Physics/Material.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Objects/NamedObject.h"
#include <optional>

/// Friction and bounciness as an asset. It owns one material of the main scene, to which shapes refer by index.
class PhysicMaterial : public NamedObject {
    ENGINE_CLASS(PhysicMaterial, NamedObject, 134)
public:
    /// Returns the index of the scene's default material if the kit refused this one.
    int GetMaterialIndex();
    /// Makes these values the scene's default. Does nothing and returns false if the kit refused them.
    bool CopyToDefaultMaterial();

    // These two carry the material over when the main scene is replaced.
    std::optional<PhysicsKit::MaterialDesc> SaveAndRelease();
    void Restore(const std::optional<PhysicsKit::MaterialDesc>& saved);

    void ResetToDefaults() override { m_Values = {}; }
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override { SaveAndRelease(); }

private:
    static constexpr int kNotCreated = -1;
    struct Values {
        float dynamicFriction = 0.4f;
        float staticFriction = 0.4f;
        float bounciness = 0;
        int frictionCombine = 0; // PhysicsKit::CombineMode
        int bounceCombine = 0;
        Vector3f frictionDirection2; // friction along it has the next two values; ignored if shorter than 0.1
        float dynamicFriction2 = 0;
        float staticFriction2 = 0;
    };
    bool HasKitMaterial() const { return m_Index > PhysicsKit::kDefaultMaterial; }
    PhysicsKit::MaterialDesc MakeDesc() const;
    void UpdateKitMaterial(const PhysicsKit::MaterialDesc& desc);

    Values m_Values;
    int m_Index = kNotCreated;
};
