/*
 * Renders one scene with each version of the device and compares seven pixels with fixed colours,
 * so that both must agree within a small tolerance. The opaque floor and ball go through DrawMesh,
 * which makes a buffer for a single draw; the glass goes through the dynamic buffer of Gles2World.
 * The glass has to be drawn last, because blending needs the colours behind it.
 */
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include "Runtime/Images/TextureFormat.h"
#include "Tests/Gles2/Gles2World.h"
#include <cmath>

/// Both versions draw the same picture with fixed-function materials: a lit ball on a chequered floor in fog, and a
/// glass pane before both.
struct PictureGLES : Gles2World, testing::WithParamInterface<int> {
    // GetParam is static in GoogleTest, so it can be called here although the base class with the
    // parameter is constructed after Gles2World.
    PictureGLES() : Gles2World(GetParam(), 256) {}

    struct LitVertex {
        Vector3f position, normal;
        Vector2f texCoord;
    };
    void DrawMesh(const std::vector<LitVertex>& vertices, const std::vector<uint16_t>& indices) {
        VertexBufferData data;
        // The offsets follow LitVertex: three floats of position, three of normal and two of
        // texture coordinates, 32 bytes together.
        data.channels[kShaderChannelVertex] = {0, 0, kVertexFormatFloat, 3};
        data.channels[kShaderChannelNormal] = {0, 12, kVertexFormatFloat, 3};
        data.channels[kShaderChannelTexCoord0] = {0, 24, kVertexFormatFloat, 2};
        uint32_t mask = ChannelMask(kShaderChannelVertex) | ChannelMask(kShaderChannelNormal) |
                        ChannelMask(kShaderChannelTexCoord0);
        data.streams[0] = {mask, 0, 0, sizeof(LitVertex), 0};
        data.data = vertices.data();
        data.vertexCount = int(vertices.size());
        VertexChannelBindings channels;
        channels.Bind(kShaderChannelVertex, kVertexInputPosition);
        channels.Bind(kShaderChannelNormal, kVertexInputNormal);
        channels.Bind(kShaderChannelTexCoord0, kVertexInputTexCoord0);
        VBO* buffer = device.CreateVBO();
        buffer->UpdateVertexData(data);
        buffer->UpdateIndexData({indices.data(), int(indices.size()), int(indices.size() * 2)});
        buffer->DrawVBO(channels, 0, uint32_t(indices.size()), kPrimitiveTriangles, 0, uint32_t(vertices.size()));
        device.DeleteVBO(buffer);
    }
    void DrawBall() {
        constexpr int kRings = 24, kSides = 48;
        std::vector<LitVertex> vertices;
        std::vector<uint16_t> indices;
        // Both loops include their end. The last side lies where side 0 does, but has the texture
        // coordinate 1 instead of 0. This makes 25 * 49 = 1225 vertices, which 16-bit indices can
        // reach.
        for (int ring = 0; ring <= kRings; ++ring)
            for (int side = 0; side <= kSides; ++side) {
                float up = 3.14159265f * float(ring) / kRings, round = 2 * 3.14159265f * float(side) / kSides;
                Vector3f normal(std::sin(up) * std::cos(round), std::cos(up), std::sin(up) * std::sin(round));
                // The ball has a radius of 1 around the origin, so a position is its own normal.
                vertices.push_back({normal, normal, {float(side) / kSides, float(ring) / kRings}});
                // The last ring and the last side only close the cells before them and start none
                // of their own.
                if (ring == kRings || side == kSides) continue;
                // A ring has 49 vertices: for ring 1 and side 0, first is 49 and below is 98. Seen
                // from outside, the corners run clockwise like those of MakeQuad; the other order
                // would be culled as a back face.
                int first = ring * (kSides + 1) + side, below = first + kSides + 1;
                for (int corner : {first, below, first + 1, first + 1, below, below + 1})
                    indices.push_back(uint16_t(corner));
            }
        DrawMesh(vertices, indices);
    }
    void DrawFloor() {
        const Vector3f up(0, 1, 0);
        // The texture repeats 8 times over 16 units and has two texels each way, so each field of
        // the floor is one unit wide.
        DrawMesh(
            {{{-8, 0, -12}, up, {0, 0}}, {{8, 0, -12}, up, {8, 0}}, {{8, 0, 4}, up, {8, 8}}, {{-8, 0, 4}, up, {0, 8}}},
            {0, 1, 2, 0, 2, 3});
    }
};

INSTANTIATE_TEST_SUITE_P(Versions, PictureGLES, testing::Values(2, 3), testing::PrintToStringParamName());

TEST_P(PictureGLES, FixedFunctionScene) {
    // The sky has the colour of the fog, so the far edge of the floor fades into it. That edge is
    // 16 units before the camera, and the fog is complete at 14.
    device.Clear(kClearAll, {0.5f, 0.6f, 0.8f, 1}, 1, 0);
    Matrix4x4f projection, view, world;
    projection.SetPerspective(50, 1, 0.1f, 50);
    view.SetTranslate({0, -1.2f, -4});
    device.SetProjectionMatrix(projection);
    // This comes before any world matrix, since setting the view resets the world matrix to the
    // identity. The floor is drawn with that identity.
    device.SetViewMatrix(view);
    device.SetDepthState(device.CreateDepthState({true, CompareFunction::LessEqual}));
    device.SetRasterState(device.CreateRasterState({CullMode::Back, 0, 0}));
    device.SetBlendState(device.CreateBlendState({}), 0);
    device.EnableFog({kFogLinear, {0.5f, 0.6f, 0.8f, 1}, 0, 4, 14});

    GfxVertexLight sun;
    sun.position = {-0.5f, -0.7f, -0.5f};
    sun.color = {0.9f, 0.9f, 0.8f, 1};
    device.SetLight(0, sun);
    device.DisableLights(1);
    device.SetAmbient({0.2f, 0.2f, 0.3f, 1});
    device.SetFFLighting(true, true, kColorMaterialNone);
    device.SetMaterial({1, 1, 1, 1}, {1, 1, 1, 1}, {0.8f, 0.8f, 0.8f, 1}, {0, 0, 0, 1}, 0.25f);

    const uint32_t chequers[] = {0xFFFFFFFF, 0xFF404040, 0xFF404040, 0xFFFFFFFF};
    TextureID texture = device.CreateTextureID();
    device.UploadTexture2D(texture, kTexDim2D, reinterpret_cast<const uint8_t*>(chequers), 16, 2, 2, RGBA32, 1, 0, 0, 0,
                           0);
    device.SetTextureParams(texture, kTexDim2D, kTexFilterPoint, kTexWrapRepeat, 1, false, 0);
    ShadeWork::PropertySheet sheet;
    ShadeWork::TextureStage stage;
    stage.texture = FastPropertyName("_MainTex");
    stage.colorCombiner = stage.alphaCombiner = 0x01010103; // the texture times the light
    sheet.SetTextureByID(stage.texture, texture);
    TextureCombinersHandle textured = device.CreateTextureCombiners(1, &stage, &sheet, false, false),
                           plain = device.CreateTextureCombiners(0, &stage, &sheet, false, false);

    device.SetTextureCombiners(textured, &sheet);
    DrawFloor();

    device.SetTextureCombiners(plain, &sheet);
    device.SetMaterial({1, 0.2f, 0.1f, 1}, {1, 0.2f, 0.1f, 1}, {0.8f, 0.8f, 0.8f, 1}, {0, 0, 0, 1}, 0.25f);
    world.SetTranslate({0, 1, -1});
    // A translation leaves the length of normals alone, which is what the type tells the device.
    device.SetWorldMatrixAndType(world, kNoScaleTransform);
    DrawBall();

    GfxBlendState glass;
    glass.srcBlend = BlendMode::SrcAlpha;
    glass.dstBlend = BlendMode::OneMinusSrcAlpha;
    device.SetBlendState(device.CreateBlendState(glass), 0);
    // The quad has colours but no normals, so it is drawn unlit with the colour of its vertices.
    device.SetFFLighting(false, false, kColorMaterialNone);
    device.SetRasterState(device.CreateRasterState({CullMode::Off, 0, 0}));
    device.DisableFog();
    world.SetTranslate({1, 1, 0.5f});
    device.SetWorldMatrixAndType(world, kNoScaleTransform);
    DrawQuad({0, 255, 128, 96}, 0.7f);
    if (const char* path = getenv("SAVE_PICTURE")) screen.SavePNG(path); // set it to look at the picture

    // Rows count from the bottom. At (20, 60) the camera sees the floor near x = -1.9 and z =
    // -0.9, a dark texel. The glass has an alpha of 96 / 255 = 0.376, so red before the sky is 128
    // * 0.624 = 80, or 0x50. The alpha itself is not blended and stays 0x60.
    const struct {
        int x, y;
        uint32_t color;
        const char* what;
    } pixels[] = {
        {20, 200, 0xFFCC9980, "sky"},
        {20, 60, 0xFF64544C, "a dark field in fog"},
        {90, 60, 0xFFD7C2BA, "a light field in fog"},
        {90, 120, 0xFF0C135C, "the ball, away from the sun"},
        {140, 150, 0xFF7CA1FF, "the highlight of the ball"},
        {160, 120, 0x604A8996, "the ball through the glass"},
        {210, 120, 0x60AFBF50, "sky through the glass"},
    };
    std::vector<uint32_t> picture = screen.GetPixels();
    // Each channel is compared on its own, as a difference between whole pixels would mostly
    // measure the highest byte.
    for (auto& pixel : pixels)
        for (int shift = 0; shift < 32; shift += 8)
            EXPECT_NEAR(picture[size_t(pixel.y * 256 + pixel.x)] >> shift & 255, pixel.color >> shift & 255, 4)
                << pixel.what << std::hex << ' ' << picture[size_t(pixel.y * 256 + pixel.x)];
    device.DeleteTextureCombiners(textured);
    device.DeleteTextureCombiners(plain);
}
