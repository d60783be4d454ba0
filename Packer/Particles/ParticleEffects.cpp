#include "Packer/Particles/ParticleEffects.h"

using namespace UlmarEngine;

PackedObject AddParticleSystem(const Ref<Transform>& to, const Ref<Material>& material,
                               const StoredFields& systemFields, const StoredFields& rendererFields) {
    const PackedObject renderer = AddComponent(
        to, "ParticleSystemRenderer",
        {{"m_Materials", FieldValue::List{material}}, {"m_CastShadows", false}, {"m_ReceiveShadows", false}});
    SetFields(renderer, rendererFields);
    const PackedObject system =
        AddComponent(to, "ParticleSystem", {{"InitialModule.startRotation", ParticleValues::Constant(0)}});
    SetFields(system, systemFields);
    return system;
}

Ref<Texture2D> MakeSoftDot() {
    constexpr int kSize = 32;
    constexpr float kCenter = (kSize - 1) / 2.f;
    Ref<Texture2D> dot = New<Texture2D>(kSize, kSize, TextureFormat::RGBA32, true);
    for (int y = 0; y < kSize; ++y)
        for (int x = 0; x < kSize; ++x) {
            const float radius = Vector2(float(x) - kCenter, float(y) - kCenter).magnitude() / kCenter;
            const float cover = std::max(1 - radius * radius, 0.f);
            dot->SetPixel(x, y, {1, 1, 1, cover * cover});
        }
    dot->SetName("Soft dot");
    dot->SetWrapMode(TextureWrapMode::Clamp);
    dot->Apply();
    return dot;
}

Ref<Material> MakeParticleMaterial(ParticleBlend blend, const Ref<Texture>& texture) {
    const char* shader = blend == ParticleBlend::Additive ? "Particles/Additive" : "Particles/Alpha Blended";
    Ref<Material> material = New<Material>(Shader::Find(shader));
    material->SetMainTexture(texture);
    return material;
}
