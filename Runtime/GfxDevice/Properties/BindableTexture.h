#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector4.h"

namespace ShadeWork {
struct TexEnv;
}

/// A texture, as property sheets see it. It knows the slots that show it, and keeps them current.
class BindableTexture {
public:
    struct Binding {
        TextureID id;
        TextureDimension dimension;
        Vector2f uvScale;
        float mipBias;
        Vector4f texelSize; // the texel's size, then the texture's
    };
    virtual Binding GetBinding() const = 0;

protected:
    ~BindableTexture() { DetachAllPropertyBindings(); }
    std::span<ShadeWork::TexEnv* const> GetPropertyBindings() const { return m_Slots; }
    void DetachAllPropertyBindings();

private:
    friend ShadeWork::TexEnv;
    void AttachPropertyBinding(ShadeWork::TexEnv& slot);
    void DetachPropertyBinding(ShadeWork::TexEnv& slot);

    Vector<ShadeWork::TexEnv*, MemLabel::DynamicArray> m_Slots;
};
