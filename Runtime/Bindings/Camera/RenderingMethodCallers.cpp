#include "Runtime/Bindings/Camera/BindCameras.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Effects/Blit.h"
#include "Runtime/Camera/Effects/ImageFilters.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Textures/RenderTexture.h"
#include "ScriptApi/Graphics/ImageEffectAttributes.h"
#include "ScriptApi/Graphics/RenderTexture.h"

namespace Api = UlmarEngine;

namespace {
/// Returns false when Start has disabled the behaviour.
bool StartBeforeCall(ScriptBehaviour& behaviour) {
    behaviour.StartIfNeeded();
    return behaviour.IsActiveAndEnabled() && behaviour.GetScriptingObject();
}

class RenderObjectCaller final : public ScriptMethodCaller, private RenderObjectListener {
public:
    using ScriptMethodCaller::ScriptMethodCaller;

private:
    void Joined() override { GetRenderManager().AddRenderObjectListener(m_Node); }
    void Left() override { m_Node.Leave(); }
    void OnRenderObject() override {
        if (StartBeforeCall(behaviour)) behaviour.CallMethod(method);
    }

    MemberList<RenderObjectListener>::Node m_Node{this};
};

class RenderImageCaller final : public ScriptMethodCaller {
public:
    using ScriptMethodCaller::ScriptMethodCaller;

private:
    ImageFilter GetFilter() const {
        return {.component = &behaviour,
                .callback = RunFilter,
                .transformsToLDR = method.Attribute<Api::ImageEffectTransformsToLDR>() != nullptr,
                .afterOpaque = method.Attribute<Api::ImageEffectOpaque>() != nullptr};
    }
    void JoinCamera() {
        m_Camera = behaviour.GetGameObject()->FindComponent<Camera>();
        if (Camera* camera = m_Camera) camera->AddImageFilter(GetFilter());
    }
    void Joined() override { JoinCamera(); }
    void ComponentAdded(Component&) override {
        if (!m_Camera) JoinCamera(); // the new component may be the missing camera
    }
    void Left() override {
        if (Camera* camera = m_Camera) camera->RemoveImageFilter(GetFilter());
    }

    static void RunFilter(Component& component, RenderTexture* source, RenderTexture* destination) {
        auto& behaviour = static_cast<ScriptBehaviour&>(component);
        const Script::Method& method = behaviour.FindMethodCaller<RenderImageCaller>()->method;
        Script::Value arguments[] = {Wrap<Api::RenderTexture>(source), Wrap<Api::RenderTexture>(destination)};
        const bool hasRun =
            StartBeforeCall(behaviour) && CallScriptMethod(behaviour.GetScriptingObject(), method, arguments);
        if (!hasRun) Blit(source, destination); // without its filter, the picture passes on unchanged
    }

    PPtr<Camera> m_Camera;
};
} // namespace

void AddRenderingMethodCallers() {
    AddScriptMethodCaller<RenderObjectCaller>("OnRenderObject");
    AddScriptMethodCaller<RenderImageCaller>("OnRenderImage");
}
