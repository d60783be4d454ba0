#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Math/Vector4.h"

namespace ShadeWork {
struct TexEnv;
}

/// The interface of textures to property sheets. A texture knows all property slots that it is bound to, updates them
/// when it changes, and leaves them when it is destroyed.
class BindableTexture {
public:
    struct Binding {
        TextureID id;
        TextureDimension dimension;
        Vector2f uvScale;
        float mipBias;
        Vector4f texelSize; // 1 / width, 1 / height, width, height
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
