#include "Runtime/Camera/Loops/PassList.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Tests/Lighting/LitScene.h"

using namespace testing;
using RenderLoops = LitScene;

TEST_F(RenderLoops, EverySortKeyOutranksAllThatFollowIt) {
    Material* newer = MakeMaterial({"Always"}); // instance IDs count downwards at run time
    ASSERT_LT(newer->GetInstanceID(), diffuse->GetInstanceID());
    using Key = std::function<void(RenderObjectData&)>; // moves an object to the front
    const Key layer = [](auto& o) { o.sortingKey |= MakeSortingKey(-1, 0); };
    const Key order = [](auto& o) { o.sortingKey |= MakeSortingKey(0, -300); };
    const Key queue = [](auto& o) { o.queue = -1; };
    const Key lightmap = [](auto& o) { o.lightmapIndex = 3; };
    const Key higherBatch = [](auto& o) { o.staticBatchIndex = 70000; };
    const Key lowerBatch = [](auto& o) { o.staticBatchIndex = -70000; };
    const Key slot = [](auto& o) { o.materialIndex = 0; };
    const Key shader = [&](auto& o) { o.shader = newer->GetShader(); };
    const Key material = [&](auto& o) { o.material = newer; };
    const Key nearer = [](auto&o) { o.sortDistance = 2; }, farther = [](auto&o) { o.sortDistance = -9; };
    const Key higherOrder = [](auto& o) { o.distanceSortingOrder = 9; };
    const Key lowerOrder = [](auto& o) { o.distanceSortingOrder = 1; };
    const struct {
        PassList::Loop loop;
        bool opaque;
        std::vector<Key> keys;
    } cases[] = {{PassList::kForwardLoop,
                  true,
                  {layer, order, queue, lightmap, higherBatch, slot, shader, material, nearer, higherOrder}},
                 {PassList::kForwardLoop,
                  false,
                  {layer, order, queue, farther, lowerOrder, lightmap, higherBatch, slot, shader, material}},
                 {PassList::kVertexLitLoop,
                  true,
                  {layer, order, queue, lightmap, lowerBatch, slot, material, nearer, higherOrder}},
                 {PassList::kVertexLitLoop,
                  false,
                  {layer, order, queue, farther, lowerOrder, lightmap, lowerBatch, slot, material}}};

    for (const auto& [loop, opaque, keys] : cases) {
        // Each object is ahead of all others by a single key, and the first by none. Those whose keys rank higher are
        // added later, so the sorted order is the reverse.
        PassList list;
        list.Reset(loop, opaque);
        for (size_t index = 0; index <= keys.size(); ++index) {
            RenderObjectData object = {.material = diffuse,
                                       .shader = diffuse->GetShader(),
                                       .visibleNode = nullptr,
                                       .queue = 2000,
                                       .subShaderIndex = -1,
                                       .subMeshIndex = 0,
                                       .materialIndex = 1,
                                       .lightmapIndex = 255,
                                       .distanceSortingOrder = 5,
                                       .staticBatchIndex = 0,
                                       .sortDistance = -4,
                                       .viewDepth = 0,
                                       .sortingKey = 0};
            if (index > 0) keys[keys.size() - index](object);
            list.AddPasses(uint32_t(index), object, newer->GetShader()->GetRuntimeShader()->GetSubShader(0),
                           PassFilter::ForForward(0, false));
        }
        list.Sort();
        size_t expected = keys.size();
        list.ForEach([&](const PassEntry& entry) { EXPECT_EQ(entry.objectIndex, expected--) << loop << opaque; });
    }
}

TEST_F(RenderLoops, OpaqueObjectsGoFrontToBackAndTransparentOnesBackToFrontWithAllTheirPasses) {
    Material* glass = MakeMaterial({"Base", "Add"}, "Transparent");
    AddLight("Lamp", kLightPoint, {0, 0, 12});
    AddObject("far", {0, 0, 14});
    AddObject("near", {0, 0, 10});
    AddObject("near glass", {0, 0, 9}, glass);
    AddObject("far glass", {0, 0, 11}, glass);
    EXPECT_THAT(Render(), ElementsAre("near Base", "far Base", "near Add", "far Add", "far glass Base", "far glass Add",
                                      "near glass Base", "near glass Add"));
}

TEST_F(RenderLoops, OnlyWhatIsLitAlikeAndDrawnOnceIsBatched) {
    Witness* objects[] = {AddObject("a", {0, 0, 10}), AddObject("b", {0, 0, 20}), AddObject("c", {0, 0, 30})};
    Light* sun = AddSun();
    EXPECT_THAT(Render(), ElementsAre("a+b+c Base"));

    Light* lamp =
        AddLight("Lamp", kLightPoint, {0, 2, 30}, {{"m_Range", 3}, {"m_RenderMode", kRenderModeNotImportant}});
    EXPECT_THAT(Render(), ElementsAre("a+b Base", "c Base"));

    Change(*lamp, {{"m_Type", kLightDirectional}, {"m_RenderMode", kRenderModeImportant}, {"m_Intensity", 0.5}});
    EXPECT_THAT(Render(), ElementsAre("a Base", "b Base", "c Base", "a Add", "b Add", "c Add"));
    for (Witness* object : objects) object->staticBatch = 7;
    EXPECT_THAT(Render(), ElementsAre("a+b+c Base", "a Add", "b Add", "c Add"));

    lamp->SetEnabled(false);
    Change(*sun, {{"m_Shadows.m_Type", kShadowHard}});
    EXPECT_THAT(Render(), ElementsAre("a+b+c ShadowCaster", "a+b+c Base"));
    for (Witness* object : objects) object->staticBatch = 0;
    EXPECT_THAT(Render(), ElementsAre("a+b+c ShadowCaster", "a Base", "b Base", "c Base"));
}

TEST_F(RenderLoops, EachPixelLightHasItsOwnDrawAndScissorAndTheLastOneFades) {
    AddObject("a", {0, 0, 20});
    for (float intensity : {8.f, 5.f, 4.f})
        AddLight("", kLightPoint, {0, 0, 20}, {{"m_Intensity", intensity}, {"m_Range", intensity}});
    ASSERT_THAT(Render(), ElementsAre("a Base", "a Add", "a Add"));
    EXPECT_EQ(draws[0].lightColor, Vector4f());
    EXPECT_TRUE(draws[0].keywords.IsEnabled(ShaderKeyword::kVertexLightOn));
    EXPECT_EQ(draws[1].lightColor.x, 8);
    EXPECT_NEAR(draws[2].lightColor.x, 5 * 0.25f, 0.01f);
    EXPECT_NEAR(GetVector(BuiltinVector("ulmar_LightColor0")).x, 2 * 5 * 0.75f, 0.01f);
    EXPECT_NEAR(draws[2].scissor.value().height, kHeight * (5 / 15.f) * std::sqrt(3.f), 2);
    EXPECT_GT(draws[1].scissor.value().height, draws[2].scissor->height);
    EXPECT_FALSE(device.IsScissorEnabled());
}

TEST_F(RenderLoops, VertexLitPassesFollowTheLightmapAndTheTwoLoopsTestItDifferently) {
    SetLightmaps(1);
    Material* vertexLit = MakeMaterial({"Vertex", "VertexLM", "VertexLMRGBM"});
    AddObject("plain", {0, 0, 10}, vertexLit);
    AddObject("baked", {0, 0, 10}, vertexLit)->SetLightmapIndex(0);
    AddObject("lost", {0, 0, 10}, vertexLit)->SetLightmapIndex(1);
    EXPECT_THAT(Render(), ElementsAre("baked VertexLM", "lost VertexLM", "plain Vertex"));
    camera->SetRenderingPath(kRenderPathVertexLit);
    EXPECT_THAT(Render(), ElementsAre("baked VertexLM", "lost Vertex", "plain Vertex"));
    gGraphicsCaps.hasRGBMLightmaps = true;
    EXPECT_THAT(Render(), Contains("baked VertexLMRGBM"));
}

TEST_F(RenderLoops, TheVertexLitLoopUsesTheEightBrightestLightsAndNoShadows) {
    camera->SetRenderingPath(kRenderPathVertexLit);
    gGraphicsCaps.maxLights = 16;
    AddObject("a", {0, 0, 10});
    AddObject("no such pass", {0, 0, 10}, MakeMaterial({"Base"}));
    for (int i = 1; i <= 10; ++i) AddSun({{"m_Intensity", i}, {"m_Shadows.m_Type", kShadowHard}});
    EXPECT_THAT(Render(), ElementsAre("a Vertex"));
    const auto calls = TakeCalls("SetLight");
    ASSERT_EQ(calls.size(), 8u);
    EXPECT_THAT(calls[0], StartsWith("SetLight 0 1 10 "));
    EXPECT_THAT(calls[7], StartsWith("SetLight 7 1 3 "));
}

TEST_F(RenderLoops, CameraRenderablesAreDrawnOnceAtTheirQueues) {
    struct Marker : CameraRenderable {
        std::string name;
        explicit Marker(int queue) : name(std::to_string(queue)) {
            GetRenderManager().AddCameraRenderable(*this, queue);
        }
        ~Marker() { GetRenderManager().RemoveCameraRenderable(*this); }
        void RenderRenderable(const CullResults&) override { draws.emplace_back().text = name; }
    } markers[] = {Marker(2000), Marker(2400), Marker(2900), Marker(4000), Marker(5000)};
    EXPECT_THAT(Render(), ElementsAre("2000", "2400", "2900", "4000"));
    AddObject("wall", {0, 0, 10}, MakeMaterial({"Always"}));
    AddObject("glass", {0, 0, 10}, MakeMaterial({"Always"}, "Transparent"));
    for (RenderingPath path : {kRenderPathForward, kRenderPathVertexLit}) {
        camera->SetRenderingPath(path);
        EXPECT_THAT(Render(), ElementsAre("2000", "wall Always", "2400", "2900", "glass Always", "4000"));
    }
}
