#pragma once
#include "Packer/StoredFields.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Material.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestGfxDevice.h"
#include <functional>
#include <gmock/gmock.h>

/// A box that draws nothing, but notes the device's state at each draw.
class Witness : public Renderer {
    ENGINE_CLASS(Witness, Renderer, 1200)
public:
    Witness() : Renderer(kRendererMesh) {}
    void Render(int subsetIndex, const VertexChannelBindings& channels) override;
    void RenderMultiple(std::span<const BatchInstance> instances, const VertexChannelBindings& channels) override;
    bool IsBatchable() const override { return true; }
    int GetStaticBatchIndex() const override { return staticBatch; }
    void RendererBecameVisible() override;

    Vector3f extent = {0.5f, 0.5f, 0.5f};
    int staticBatch = 0;
    std::function<void()> onBecameVisible;

protected:
    void UpdateLocalAABB() override { localAABB = {{}, extent}; }
};

/// A camera at the origin that looks along +z, on a device that can do shadows and draws nothing.
struct LitScene : testing::Test {
    struct Draw {
        std::string text; // "a Base", or "a+b Base" for a batch: the game objects' names, and the pass's
        ShaderKeywordSet keywords;
        Vector4f lightColor;
        std::optional<RectInt> scissor;
        RectInt viewport;
    };
    static constexpr int kWidth = 1024, kHeight = 768;
    static inline std::vector<Draw> draws;

    LitScene();
    ~LitScene() override;

    /// One pass for each light mode, named as the mode is. "Base" and "Add" stand for those of the forward path.
    Material* MakeMaterial(const std::vector<std::string>& lightModes, const char* queue = "Geometry");
    Witness* AddObject(const char* name, const Vector3f& position, Material* material = nullptr);
    Light* AddLight(const char* name, LightType type, const Vector3f& position, const StoredFields& fields = {});
    Light* AddSun(const StoredFields& fields = {}); // shines straight down
    static void Change(Object& object, const StoredFields& fields);
    static void SetLightmaps(int count);
    static QualitySetting& Quality() { return const_cast<QualitySetting&>(GetQualitySettings().GetCurrent()); }

    CullResults& Cull();
    std::vector<std::string> Render(); // the texts of the draws
    std::vector<std::string> TakeCalls(const char* name);
    const Vector4f& GetVector(int builtin) { return device.GetBuiltinParamValues().vectors[builtin]; }

    const GraphicsCaps previousCaps = gGraphicsCaps;
    TestGfxDevice device;
    std::optional<ObjectModel> model;
    std::unique_ptr<CullResults> results;
    Camera* camera;
    Material* diffuse; // base, additive, vertex-lit, caster and collector passes
};
