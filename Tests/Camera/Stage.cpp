/*
 * Puts cameras, quads and scripts on an empty level for the rendering tests. Watch and AddFilter
 * attach script components beside a native one. A watcher writes the messages it hears to one
 * shared log and then calls the test's reaction, and a filter hands its two textures to the test's
 * function. The script types have to be registered through the base constructor before a component
 * of them can be added.
 */
#include "Tests/Camera/Stage.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/RenderTexture.h"
#include "ScriptApi/Graphics/ImageEffectAttributes.h"
#include "ScriptApi/Graphics/RenderTexture.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Tests/Support/TestShaders.h"

namespace {
// One log serves the watchers of all objects, which keeps their messages in the order they came.
// It outlives a Stage, so the constructor empties it.
Log s_Log;

struct Watcher : UlmarEngine::ScriptBehaviour {
    static void Describe(Script::Description<Watcher>& type) {
        type.Class<UlmarEngine::ScriptBehaviour>("Watcher");
        type.Method("OnPreCull", &Watcher::OnPreCull);
        type.Method("OnPreRender", &Watcher::OnPreRender);
        type.Method("OnPostRender", &Watcher::OnPostRender);
        type.Method("OnRenderObject", &Watcher::OnRenderObject);
        type.Method("OnWillRenderObject", &Watcher::OnWillRenderObject);
        type.Method("OnBecameVisible", &Watcher::OnBecameVisible);
        type.Method("OnBecameInvisible", &Watcher::OnBecameInvisible);
    }
    void OnPreCull() { Hear("OnPreCull"); }
    void OnPreRender() { Hear("OnPreRender"); }
    void OnPostRender() { Hear("OnPostRender"); }
    void OnRenderObject() {
        // Keeps a watched object that is no camera from adding such lines to the log.
        if (isBesideCamera) Hear("OnRenderObject");
    }
    void OnWillRenderObject() { Hear("OnWillRenderObject"); }
    void OnBecameVisible() { Hear("OnBecameVisible"); }
    void OnBecameInvisible() { Hear("OnBecameInvisible"); }
    // The message is logged before the reaction runs, so whatever the reaction sets off is logged
    // after it.
    void Hear(const std::string& message) {
        s_Log.push_back(label + "." + message);
        // Calls a copy, because the reaction may destroy this script and with it the function
        // being run. State captured by value therefore starts afresh with each message. An empty
        // reaction is skipped.
        if (auto react = reaction) react(message);
    }

    std::string label;
    bool isBesideCamera = false;
    std::function<void(const std::string&)> reaction;
};

// The attribute belongs to the description of a type and not to an instance, so each kind of
// filter needs a type of its own.
template <Stage::FilterKind kind> struct Filter : UlmarEngine::ScriptBehaviour {
    using Image = Script::Ref<UlmarEngine::RenderTexture>;
    static void Describe(Script::Description<Filter>& type) {
        // Indexed by kind, so the names must stay in the order of FilterKind.
        constexpr const char* kNames[] = {"FinalFilter", "OpaqueFilter", "ToLDRFilter"};
        type.template Class<UlmarEngine::ScriptBehaviour>(kNames[kind]);
        if constexpr (kind == Stage::kOpaqueFilter)
            type.Method("OnRenderImage", &Filter::OnRenderImage, UlmarEngine::ImageEffectOpaque());
        else if constexpr (kind == Stage::kToLDRFilter)
            type.Method("OnRenderImage", &Filter::OnRenderImage, UlmarEngine::ImageEffectTransformsToLDR());
        else
            type.Method("OnRenderImage", &Filter::OnRenderImage);
    }
    void OnRenderImage(Image source, Image destination) {
        // A copy for the same reason as in Hear, but without a test for an empty function, so a
        // filter must be given one.
        auto run = function;
        run(Unwrap<RenderTexture>(source), Unwrap<RenderTexture>(destination));
    }
    Stage::FilterFunction function;
};

template <class S> Script::Ref<S> AddScript(Component& beside) {
    return Wrap<UlmarEngine::GameObject>(beside.GetGameObject())->AddComponent<S>();
}

// Returns the native half of the script, which lets a test switch the filter off with SetEnabled.
template <Stage::FilterKind kind> Behaviour& AddFilterScript(Camera& camera, Stage::FilterFunction function) {
    const auto script = AddScript<Filter<kind>>(camera);
    script->function = std::move(function);
    return *Unwrap<Behaviour>(script);
}

// A new script type, or a new kind of Filter, has to be added to this list as well.
constexpr auto kRegisterScripts = Script::RegisterTypes<Watcher, Filter<Stage::kFinalFilter>,
                                                        Filter<Stage::kOpaqueFilter>, Filter<Stage::kToLDRFilter>>;
} // namespace

Stage::Stage(int api) : PackedGame({{"Empty", [](auto&) {}}}, {.api = api, .registerScripts = kRegisterScripts}) {
    s_Log.clear();
}

Camera& Stage::AddCamera(const char* name) {
    Camera& camera = *GameObject::Create(name)->AddComponent<Camera>();
    camera.SetBackgroundColor({0, 0, 1, 1});
    // Half of 90 degrees has a tangent of 1, so at a distance d the view is 2 * d wide and a unit
    // takes 32 / d pixels.
    camera.SetFov(90);
    return camera;
}

Material* Stage::MakeColor(uint32_t color, const char* tags) {
    // Red is the lowest byte, so index 0 is red, 1 green and 2 blue. For kGreen, index 1 gives 255
    // / 255 = 1 and the other two 0. The alpha of the color is not read; the shader has a fixed 1.
    auto channel = [&](int index) { return std::to_string((color >> 8 * index & 255) / 255.); };
    return MakeMaterial("Shader \"Flat\" { SubShader { Tags { " + std::string(tags) + " } Pass { Color (" + channel(0) +
                        ", " + channel(1) + ", " + channel(2) + ", 1) } } }");
}

Renderer& Stage::AddQuad(const char* name, const Vector3f& position, uint32_t color, float size) {
    GameObject* quad = GameObject::Create(name);
    quad->GetTransform()->SetLocalPoseAndScale(position, {}, {size, size, size});
    quad->AddComponent<MeshFilter>()->SetMesh(GetBuiltinResourceTable().GetResource<Mesh>("Quad.fbx"));
    Renderer& renderer = *quad->AddComponent<MeshRenderer>();
    renderer.SetMaterialPPtr(0, MakeColor(color));
    return renderer;
}

void Stage::Watch(Component& beside, std::function<void(const std::string&)> reaction) {
    const auto watcher = AddScript<Watcher>(beside);
    // The name is copied now, so renaming the object later does not change its lines in the log.
    watcher->label = beside.GetName();
    watcher->isBesideCamera = DynamicCast<Camera>(&beside);
    watcher->reaction = std::move(reaction);
}

Log Stage::TakeLog() { return std::exchange(s_Log, {}); }

// Picks the template by a value known at run time. A kind without a line here would end up as a
// final filter.
Behaviour& Stage::AddFilter(Camera& camera, FilterKind kind, FilterFunction function) {
    if (kind == kOpaqueFilter) return AddFilterScript<kOpaqueFilter>(camera, function);
    if (kind == kToLDRFilter) return AddFilterScript<kToLDRFilter>(camera, function);
    return AddFilterScript<kFinalFilter>(camera, function);
}
