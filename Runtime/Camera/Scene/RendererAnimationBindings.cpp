#include "Runtime/Camera/Scene/RendererAnimationBindings.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Modules/IAnimationBinding.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/PropertyBlock.h"
#include <charconv>

namespace {
Renderer& GetRenderer(const BoundCurve& bound) { return *static_cast<Renderer*>(bound.targetObject); }

class RendererAnimationBinding final : public IAnimationBinding {
    bool GenerateBinding(std::string_view attribute, bool isPPtrCurve, GenericBinding& binding) const override {
        constexpr std::string_view kPrefix = "m_Materials.Array.data[";
        if (!isPPtrCurve || !attribute.starts_with(kPrefix)) return false;
        const char* end = attribute.data() + attribute.size();
        int index = -1;
        const char* afterNumber = std::from_chars(attribute.data() + kPrefix.size(), end, index).ptr;
        if (index < 0 || afterNumber == end || *afterNumber != ']') return false;
        binding.attribute = uint32_t(index);
        return true;
    }

    int BindValue(Object& target, const GenericBinding& binding, BoundCurve& bound) const override {
        if (!DynamicCast<Renderer>(&target) || int(binding.attribute) < 0) return kNothingBound;
        bound.target = binding.attribute;
        return Material::kClassID;
    }

    static bool HasSlot(const BoundCurve& bound) {
        return bound.target < size_t(GetRenderer(bound).GetMaterialCount());
    }

    InstanceID GetPPtrValue(const BoundCurve& bound) const override {
        return HasSlot(bound) ? GetRenderer(bound).GetMaterial(int(bound.target)).GetInstanceID() : 0;
    }

    void SetPPtrValue(const BoundCurve& bound, InstanceID material) const override {
        if (HasSlot(bound)) GetRenderer(bound).SetMaterialPPtr(int(bound.target), PPtr<Material>(material));
    }
};

class RendererMaterialAnimationBinding final : public IAnimationBinding {
    // A clip's attribute word: the name's hash, and above it which part of what kind of value is meant.
    static constexpr uint32_t kNameMask = (1u << 28) - 1;
    static constexpr int kComponentShift = 28;
    static constexpr uint32_t kIsColor = 1u << 30, kIsFloat = 1u << 31;

    // A bound target keeps that word, and the interned name in its upper half: built-in names need all 32 bits.
    static_assert(sizeof(BoundCurve::target) == sizeof(uint64_t));
    static FastPropertyName GetName(const BoundCurve& bound) {
        return FastPropertyName::FromIndex(int(bound.target >> 32));
    }
    static int GetComponent(const BoundCurve& bound) { return bound.target >> kComponentShift & 3; }
    static float GetComponent(const BoundCurve& bound, const ColorRGBAf& color) {
        return std::array{color.r, color.g, color.b, color.a}[size_t(GetComponent(bound))];
    }

    bool GenerateBinding(std::string_view attribute, bool isPPtrCurve, GenericBinding& binding) const override {
        constexpr std::string_view kPrefix = "material.", kComponents = "xyzwrgba";
        if (isPPtrCurve || !attribute.starts_with(kPrefix)) return false;
        attribute.remove_prefix(kPrefix.size());
        const size_t dot = attribute.find('.');
        uint32_t part = kIsFloat;
        if (dot != attribute.npos) {
            const size_t letter = kComponents.find(attribute.back());
            if (dot + 2 != attribute.size() || letter == kComponents.npos) return false;
            part = uint32_t(letter % 4) << kComponentShift | (letter >= 4 ? kIsColor : 0);
        }
        binding.attribute = part | FastPropertyName::HashName(attribute.substr(0, dot));
        return true;
    }

    int BindValue(Object& target, const GenericBinding& binding, BoundCurve& bound) const override {
        const FastPropertyName name = FastPropertyName::FindByHash(binding.attribute & kNameMask);
        if (!DynamicCast<Renderer>(&target) || !name.IsValid()) return kNothingBound;
        bound.target = uint64_t(uint32_t(name.index)) << 32 | binding.attribute;
        return kBoundFloat;
    }

    static Material* FindMaterialWith(const Renderer& renderer, FastPropertyName name) {
        for (int i = 0; i < renderer.GetMaterialCount(); ++i)
            if (Material* material = renderer.GetMaterial(i); material && material->HasProperty(name)) return material;
        return nullptr;
    }

    static bool ReadBlock(const PropertyBlock& block, const BoundCurve& bound, float& value) {
        const FastPropertyName name = GetName(bound);
        if (bound.target & kIsFloat) {
            const float* found = block.GetFloat(name);
            if (found) value = *found;
            return found;
        }
        const float* vector = block.GetVector(name);
        if (!vector) return false;
        ColorRGBAf color;
        value = bound.target & kIsColor && block.GetColor(name, color) ? GetComponent(bound, color)
                                                                       : vector[GetComponent(bound)];
        return true;
    }

    float GetFloatValue(const BoundCurve& bound) const override {
        const Renderer& renderer = GetRenderer(bound);
        float value = 0;
        if (renderer.customProperties && ReadBlock(*renderer.customProperties, bound, value)) return value;
        const FastPropertyName name = GetName(bound);
        Material* material = FindMaterialWith(renderer, name);
        if (!material) return 0;
        return bound.target & kIsFloat ? material->GetFloat(name) : GetComponent(bound, material->GetColor(name));
    }

    /// The components that no curve sets keep the material's values.
    static void AddMaterialValue(const BoundCurve& bound, PropertyBlock& block) {
        const FastPropertyName name = GetName(bound);
        Material* material = FindMaterialWith(GetRenderer(bound), name);
        if (!material) return;
        const ColorRGBAf value = material->GetColor(name);
        if (bound.target & kIsColor)
            block.AddColor(name, value);
        else
            block.AddVector(name, {value.r, value.g, value.b, value.a});
    }

    void SetFloatValue(const BoundCurve& bound, float value) const override {
        Renderer& renderer = GetRenderer(bound);
        PropertyBlock& block = renderer.GetOrCreateCustomProperties();
        if (!(bound.target & kIsFloat) && !block.GetVector(GetName(bound))) AddMaterialValue(bound, block);
        if (bound.target & kIsFloat)
            block.SetFloat(GetName(bound), value);
        else if (bound.target & kIsColor)
            block.SetColorComponent(GetName(bound), 4, GetComponent(bound), value);
        else
            block.SetComponent(GetName(bound), 4, GetComponent(bound), value);
        renderer.UpdateCustomPropertiesHash();
    }
};

const RendererAnimationBinding s_SlotBinding;
const RendererMaterialAnimationBinding s_PropertyBinding;
} // namespace

void RegisterRendererAnimationBindings() {
    RegisterIAnimationBinding(BindKind::RendererMaterialSlot, &s_SlotBinding);
    RegisterIAnimationBinding(BindKind::RendererMaterialProperty, &s_PropertyBinding);
}

void UnregisterRendererAnimationBindings() {
    RegisterIAnimationBinding(BindKind::RendererMaterialSlot, nullptr);
    RegisterIAnimationBinding(BindKind::RendererMaterialProperty, nullptr);
}
