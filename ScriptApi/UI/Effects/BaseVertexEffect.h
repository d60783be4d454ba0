#pragma once
#include "ScriptApi/UI/Graphic.h"
#include "ScriptApi/UI/GraphicInterfaces.h"

namespace UlmarEngine::UI {

/// Put on a graphic's game object: modifies its quads while enabled. Several effects are applied in component order.
class BaseVertexEffect : public EventSystems::UIBehaviour, public IVertexModifier {
public:
    static void Describe(Description<BaseVertexEffect>& type);

protected:
    const Ref<Graphic>& graphic() const;
    void SetGraphicDirty();
    void OnEnable() override { SetGraphicDirty(); }
    void OnDisable() override { SetGraphicDirty(); }
    void OnDidApplyAnimationProperties() override { SetGraphicDirty(); }

private:
    mutable Ref<Graphic> m_Graphic;
};

} // namespace UlmarEngine::UI
