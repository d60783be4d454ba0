#pragma once
// Interfaces of components that change how a graphic is drawn.
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/UIVertex.h"

namespace UlmarEngine::UI {

/// Implemented on a graphic's game object: modifies its quads before the canvas gets them.
class IVertexModifier {
public:
    static void Describe(Description<IVertexModifier>& type) { type.Struct("UlmarEngine.UI.IVertexModifier"); }
    virtual void ModifyVertices(List<UIVertex>& verts) = 0;

protected:
    ~IVertexModifier() = default;
};

/// Implemented on a graphic's game object: replaces the material that it is drawn with.
class IMaterialModifier {
public:
    static void Describe(Description<IMaterialModifier>& type) { type.Struct("UlmarEngine.UI.IMaterialModifier"); }
    virtual Ref<Material> GetModifiedMaterial(const Ref<Material>& baseMaterial) = 0;

protected:
    ~IMaterialModifier() = default;
};

class IGraphicEnabledDisabled {
public:
    static void Describe(Description<IGraphicEnabledDisabled>& type) {
        type.Struct("UlmarEngine.UI.IGraphicEnabledDisabled");
    }
    virtual void OnSiblingGraphicEnabledDisabled() = 0;

protected:
    ~IGraphicEnabledDisabled() = default;
};

/// Implemented on a parent of the graphics that it clips: uses one bit of the stencil buffer while it is enabled.
class IMask {
public:
    static void Describe(Description<IMask>& type) { type.Struct("UlmarEngine.UI.IMask"); }
    virtual bool MaskEnabled() const = 0;

protected:
    ~IMask() = default;
};

class IMaskable {
public:
    static void Describe(Description<IMaskable>& type) { type.Struct("UlmarEngine.UI.IMaskable"); }
    virtual void ParentMaskStateChanged() = 0;

protected:
    ~IMaskable() = default;
};

} // namespace UlmarEngine::UI
