#include "Runtime/Sprites/SpriteRenderer.h"
#include "Packer/Authoring.h"
#include "Runtime/Modules/IAnimationBinding.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Physics2D/Colliders/PolygonCollider2D.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/Texture2D.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/TestGfxDevice.h"
#include "Tests/Support/TestSprites.h"
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
struct SpriteRenderers : testing::Test {
    static SpriteRenderer& Add(Sprite* sprite) {
        auto* renderer = GameObject::Create("Sprite")->AddComponent<SpriteRenderer>();
        renderer->SetSprite(sprite);
        return *renderer;
    }
    static Sprite* MakeWithIndices(size_t count) {
        Sprite& sprite = MakeSprite(MakeRingTexture(), SpriteMeshType::FullRect);
        SetFields(&sprite, {{"m_RD.indices", std::vector<int>(count)}});
        return &sprite;
    }
    PackedGame game{{{"Empty", [](auto&) {}}}};
};

/// Notes each fence that is waited for.
struct FencedDevice : TestGfxDevice {
    uint32_t GetNextCPUFence() override { return inserted + 1; }
    uint32_t InsertCPUFence() override { return ++inserted; }
    void WaitOnCPUFence(uint32_t fence) override { awaited.push_back(fence); }
    uint32_t inserted = 0;
    std::vector<uint32_t> awaited;
};
} // namespace

TEST_F(SpriteRenderers, BatchesEndAt2048IndicesAndChangesWaitForTheirFences) {
    Sprite *quad = MakeWithIndices(6), *medium = MakeWithIndices(1200), *large = MakeWithIndices(3000);
    std::vector<BatchInstance> instances;
    for (Sprite* sprite : {(Sprite*)nullptr, large, quad, medium, MakeWithIndices(0), quad, medium, large, quad})
        instances.push_back({{}, &Add(sprite), 0, 0});

    FencedDevice device;
    instances[0].renderer->RenderMultiple(instances, {});
    std::vector<size_t> sizes;
    for (const TestGfxDevice::Draw& draw : device.draws) sizes.push_back(draw.indices.size());
    EXPECT_THAT(sizes, ElementsAre(3000, 1212, 1200, 3000, 6));

    DeleteSingleObject(medium);
    InvalidateSpriteUVs();
    large->GetRenderDataForDrawing();
    EXPECT_THAT(device.awaited, ElementsAre(3, 4));
}

TEST_F(SpriteRenderers, APassThatReadsTangentsGetsNormalsToo) {
    SpriteRenderer& renderer = Add(MakeWithIndices(6));
    VertexChannelBindings channels;
    channels.Bind(kShaderChannelTangent, kVertexInputAttribute0);
    TestGfxDevice device;
    renderer.Render(0, channels);
    EXPECT_EQ(device.draws.at(0).GetPosition(3), (Vector3f{128, 0, 0}));
}

TEST_F(SpriteRenderers, OnlyAReferenceCurveSwapsTheSprite) {
    SpriteRenderer& renderer = Add(nullptr);
    EXPECT_STREQ(renderer.GetMaterial(0)->GetName(), "Sprites-Default");
    const IAnimationBinding& binder = *GetIAnimationBinding(uint8_t(BindKind::Sprite));
    GenericBinding binding;
    BoundCurve bound = {.targetObject = &renderer};
    EXPECT_FALSE(binder.GenerateBinding("m_Sprite", false, binding));
    EXPECT_TRUE(binder.GenerateBinding("m_Sprite", true, binding));
    EXPECT_EQ(binder.BindValue(*renderer.GetGameObject(), binding, bound), kNothingBound);
    EXPECT_EQ(binder.BindValue(renderer, binding, bound), Sprite::kClassID);

    EXPECT_EQ(renderer.GetWorldAABB().extent, Vector3f());
    binder.SetPPtrValue(bound, MakeWithIndices(6)->GetInstanceID());
    EXPECT_EQ(renderer.GetWorldAABB().extent.x, 64);
}

TEST_F(SpriteRenderers, APolygonColliderTakesTheOutlineOrElseAPentagon) {
    auto fit = [](Texture2D& texture) {
        return Add(&MakeSprite(texture)).GetGameObject()->AddComponent<PolygonCollider2D>()->GetPaths();
    };
    EXPECT_EQ(fit(MakeRingTexture()).size(), 3);
    EXPECT_THAT(fit(MakeMaskTexture(8, 8, [](int, int) { return false; })), ElementsAre(testing::SizeIs(5)));
}
