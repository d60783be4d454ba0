#include "Tests/Lighting/LitScene.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/RegisterCameras.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/TextAssets/RegisterTextAssets.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void Witness::Transfer(Kind&) {}
IMPLEMENT_TRANSFER(Witness)

static std::map<const VertexChannelBindings*, std::string> s_PassNames;

static void NoteDraw(const std::string& names, const VertexChannelBindings& channels) {
    GfxDevice& device = GetGfxDevice();
    LitScene::draws.push_back({names + " " + s_PassNames[&channels], gShaderKeywords,
                               device.GetBuiltinParamValues().vectors[BuiltinVector("_LightColor0")],
                               device.IsScissorEnabled() ? std::optional(device.GetScissorRect()) : std::nullopt,
                               device.GetViewport()});
}

void Witness::Render(int, const VertexChannelBindings& channels) { NoteDraw(GetName(), channels); }

void Witness::RenderMultiple(std::span<const BatchInstance> instances, const VertexChannelBindings& channels) {
    std::string names;
    for (const BatchInstance& instance : instances)
        names += (names.empty() ? "" : "+") + std::string(instance.renderer->GetName());
    NoteDraw(names, channels);
}

void Witness::RendererBecameVisible() {
    Renderer::RendererBecameVisible();
    if (onBecameVisible) onBecameVisible();
}

LitScene::LitScene() {
    GraphicsCaps& caps = gGraphicsCaps = {};
    caps.npotSupport = caps.npotRenderTextureSupport = NPOTSupport::Full;
    caps.maxTextureSize = caps.maxRenderTextureSize = caps.maxCubeMapSize = 8192;
    caps.hasRenderToTexture = caps.hasRenderToCubemap = caps.hasNativeDepthTexture = true;
    caps.hasScreenShadowCollection = caps.clearsWholeTarget = false;
    std::ranges::fill(caps.supportsRenderTextureFormat, true);
    CreateScreenManager();
    GetScreenManager().SetScreenSize(kWidth, kHeight);
    model.emplace(std::vector<ObjectModel::Area>{RegisterObjects, RegisterTextAssets, RegisterSettings,
                                                 RegisterTextures, RegisterShaders, RegisterCameras,
                                                 ClassRegistry::AddClass<Witness>});
    ClassRegistry::RunGraphicsInitCallbacks();
    auto* quality = CreateObjectAsleep<QualitySettings>();
    SetManagerInSlot(ManagerSlot::QualitySettings, quality);
    Quality() = {.pixelLightCount = 2, .shadows = kShadowSoft, .shadowResolution = 3, .shadowDistance = 50};

    GetRenderManager().SetWindowRect({0, 0, kWidth, kHeight});
    camera = GameObject::Create("Camera")->AddComponent<Camera>();
    camera->SetRenderingPath(kRenderPathForward);
    diffuse = MakeMaterial({"Base", "Add", "Vertex", "VertexLM", "ShadowCaster", "ShadowCollector"});
    results = std::make_unique<CullResults>();
}

LitScene::~LitScene() {
    results.reset();
    model.reset();
    DestroyScreenManager();
    s_PassNames.clear();
    gGraphicsCaps = previousCaps;
}

Material* LitScene::MakeMaterial(const std::vector<std::string>& lightModes, const char* queue) {
    std::string text = "Shader \"Test\" { SubShader { Tags { \"Queue\"=\"" + std::string(queue) + "\" }";
    for (const std::string& mode : lightModes)
        text += " Pass { Tags { \"LightMode\"=\"" + (mode == "Base" || mode == "Add" ? "Forward" + mode : mode) +
                "\" \"ShadowSupport\"=\"True\" } }";
    auto* shader = CreateObjectAsleep<Shader>();
    shader->SetScript(text + " } }");
    shader->AwakeAfterLoad(kAwakeCreated);
    for (size_t i = 0; i < lightModes.size(); ++i)
        s_PassNames[&shader->GetRuntimeShader()->GetSubShader(0).GetPass(int(i)).channelBindings] = lightModes[i];
    return Material::CreateMaterial(shader, 0);
}

Witness* LitScene::AddObject(const char* name, const Vector3f& position, Material* material) {
    GameObject* gameObject = GameObject::Create(name);
    gameObject->GetTransform()->SetPosition(position);
    auto* witness = gameObject->AddComponent<Witness>();
    witness->SetMaterialPPtr(0, material ? material : diffuse);
    return witness;
}

Light* LitScene::AddLight(const char* name, LightType type, const Vector3f& position, const StoredFields& fields) {
    GameObject* gameObject = GameObject::Create(name);
    gameObject->GetTransform()->SetPosition(position);
    auto* light = gameObject->AddComponent<Light>();
    SetFields(light, {{"m_Type", type}});
    Change(*light, fields);
    return light;
}

Light* LitScene::AddSun(const StoredFields& fields) {
    Light* sun = AddLight("Sun", kLightDirectional, {}, fields);
    sun->GetGameObject()->GetTransform()->SetLocalEulerAngles({90, 0, 0});
    return sun;
}

void LitScene::Change(Object& object, const StoredFields& fields) {
    SetFields(&object, fields);
    object.CheckConsistency();
    object.AwakeAfterLoad(kAwakeFieldsWritten);
}

void LitScene::SetLightmaps(int count) {
    const FieldValue lightmap = {GetWhiteTexture(), PackedObject()};
    Change(GetLightmapSettings(), {{"m_Lightmaps", std::vector(size_t(count), lightmap)}, {"m_LightmapsMode", 0}});
}

CullResults& LitScene::Cull() {
    RenderManager::UpdateAllRenderers();
    results->Clear();
    camera->Cull(*results);
    return *results;
}

std::vector<std::string> LitScene::Render() {
    draws.clear();
    device.TakeCalls();
    RenderManager::UpdateAllRenderers();
    GetRenderManager().RenderOffscreenCameras();
    GetRenderManager().RenderCameras();
    std::vector<std::string> texts;
    for (const Draw& draw : draws) texts.push_back(draw.text);
    return texts;
}

std::vector<std::string> LitScene::TakeCalls(const char* name) {
    std::vector<std::string> calls = device.TakeCalls();
    std::erase_if(calls, [&](const std::string& call) { return !call.starts_with(name); });
    return calls;
}
