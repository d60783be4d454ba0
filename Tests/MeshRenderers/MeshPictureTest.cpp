// Packed, loaded and drawn by the real player.
#include "Packer/Authoring.h"
#include "Packer/Shaders/PackShader.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Settings/BuildSettings.h"
#include "ScriptApi/Graphics/MeshFilter.h"
#include "ScriptApi/Graphics/Shader.h"
#include "ScriptApi/Graphics/SkinnedMeshRenderer.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/TestMeshes.h"
#include <gtest/gtest.h>

namespace {
using Script::Ref;
using UlmarEngine::Vector3;
using Scene = const Ref<UlmarEngine::Transform>&;

// One setup in which every picture is drawn: the graphics API to run on and whether the player may
// skin on the GPU.
struct Device {
    int api;
    bool gpuSkinning;
};

/// The camera sees x and y from -4 to 4.
struct MeshPicture : testing::TestWithParam<Device> {
    // Builds a level with a camera and a plain red material, lets the test add its objects, then
    // packs it and runs two frames before any pixel is read. The callback is a plain function
    // pointer, so a test's lambda cannot capture anything.
    void Play(void (*build)(Scene, PackedObject material)) {
        auto level = [=](Scene scene) {
            SetFields(GetManager("PlayerSettings"), {{"gpuSkinning", GetParam().gpuSkinning}});
            AddComponent(Place(scene, "Eye", {0, 0, -5}), "Camera", {{"orthographic", true}, {"orthographic size", 4}});
            const PackedObject red = PackShader(R"(Shader "Red" { SubShader { Pass { Color (1, 0, 0, 1) } } })");
            build(scene, MakeAsset("Material", "Red", {{"m_Shader", red}}));
        };
        game.emplace(std::vector<LevelSource>{{"Level", level}}, PackedGame::Options{.api = GetParam().api});
        game->RunFrames(2);
    }
    bool IsCovered(float x, float y) {
        // Eight units span 64 pixels, 8 for each unit, so (-3, 0) is pixel (8, 32). The mask drops
        // alpha, and red is the lowest byte. Only pure red counts as covered, so other colours and
        // lit surfaces read as not covered.
        return (game->GetPixel(int((x + 4) * 8), int((y + 4) * 8)) & 0xFFFFFF) == 0x0000FF;
    }
    int CountDrawsOfAFrame() {
        GLCallCounter calls;
        game->RunFrames();
        return calls.Count("DrawElements");
    }
    template <class T> static Ref<T> Find(const char* name) {
        return UlmarEngine::GameObject::Find(name)->GetComponent<T>();
    }
    // Empty until Play, because the game needs the level that the test describes.
    std::optional<PackedGame> game;
};
} // namespace

TEST_P(MeshPicture, QuadsAreBatchedScaledAndEditedByScripts) {
    Play([](Scene scene, PackedObject material) {
        for (auto [name, x] : {std::pair{"Left", -3.f}, {"Right", 3.f}, {"Middle", 0.f}}) {
            Scene quad = Place(scene, name, {x, 0, 0});
            AddComponent(quad, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", "Quad.fbx")}});
            AddComponent(quad, "MeshRenderer", {{"m_Materials", std::vector{material}}});
            // Only the middle quad is stretched, so the point 2.5 above the centre is red there
            // and not above the left one.
            if (x == 0) quad->SetLocalScale({1, 6, 1});
        }
    });
    EXPECT_TRUE(IsCovered(-3, 0) && IsCovered(3, 0) && IsCovered(0, 2.5f));
    EXPECT_FALSE(IsCovered(-3, 2.5f) || IsCovered(1.5f, 0));
    // Kept from a frame with batching. The comparison below draws another frame without it, which
    // must need more draw calls.
    const int batchedDraws = CountDrawsOfAFrame();
    GetBuildSettings().enableDynamicBatching = false;
    EXPECT_LT(batchedDraws, CountDrawsOfAFrame());
    GetBuildSettings().enableDynamicBatching = true;

    const Ref<UlmarEngine::Mesh> own = Find<UlmarEngine::MeshFilter>("Left")->mesh();
    // The script edits an array it was handed and passes it back with SetVertices. Both quads
    // started from the same built-in mesh, but only the left one may move up.
    Script::Array<Vector3> vertices = own->vertices();
    for (Vector3& vertex : vertices) vertex.y += 2.5f;
    own->SetVertices(vertices);
    game->RunFrames();
    EXPECT_TRUE(IsCovered(-3, 2.5f) && IsCovered(3, 0));
    EXPECT_FALSE(IsCovered(-3, 0) || IsCovered(3, 2.5f));
}

TEST_P(MeshPicture, AMaterialThatAScriptChangesIsItsRenderersOwn) {
    // The shared material starts out blue, which IsCovered does not count, so a quad shows as
    // covered only once it has been painted red.
    Play([](Scene scene, PackedObject) {
        const PackedObject paint = PackShader(R"(Shader "Paint" {
            Properties { _Color ("", Color) = (0, 0, 1, 1) } SubShader { Pass { Color [_Color] } } })");
        const PackedObject shared = MakeAsset("Material", "Shared", {{"m_Shader", paint}});
        for (auto [name, x] : {std::pair{"Left", -2.f}, {"Right", 2.f}}) {
            Scene quad = Place(scene, name, {x, 0, 0});
            AddComponent(quad, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", "Quad.fbx")}});
            AddComponent(quad, "MeshRenderer", {{"m_Materials", std::vector{shared}}});
        }
    });
    const auto left = Find<UlmarEngine::Renderer>("Left"), right = Find<UlmarEngine::Renderer>("Right");
    EXPECT_EQ(left->sharedMaterial(), right->sharedMaterial());
    // Asking for material() gives the left renderer a material of its own, so painting it leaves
    // the right quad blue.
    const Ref<UlmarEngine::Material> own = left->material();
    own->SetColor(UlmarEngine::Color::red());
    game->RunFrames();
    EXPECT_TRUE(IsCovered(-2, 0) && !IsCovered(2, 0));
    // Asking again must return that same material and not a further copy, and it has taken the
    // place of the shared one.
    EXPECT_TRUE(left->material() == own && left->sharedMaterial() == own);

    // The copied object starts with the left quad's red material. Painting it green has to split
    // the two again, or the left quad would turn green as well.
    const auto copy = Ref(UlmarEngine::Object::Instantiate(left->gameObject()))->GetComponent<UlmarEngine::Renderer>();
    copy->transform()->SetLocalPosition({0, 2, 0});
    copy->material()->SetColor(UlmarEngine::Color::green());
    game->RunFrames();
    EXPECT_TRUE(IsCovered(-2, 0) && !IsCovered(0, 2));
}

TEST_P(MeshPicture, AMirroringScaleThatCannotBeBakedFlipsNoFaces) {
    Play([](Scene scene, PackedObject material) {
        // The same mirrored quad is drawn twice, above with a mesh that is readable and below with
        // one that is not.
        for (bool isReadable : {true, false}) {
            Mesh& mesh = MakeGridMesh();
            mesh.SetReadable(isReadable);
            Scene quad = Place(scene, "Quad", {0, isReadable ? 2.f : -2.f, 0});
            // A negative scale on one axis reverses the winding of the triangles, so without a
            // correction their front faces would count as back faces.
            quad->SetLocalScale({-2, 1, 1});
            AddComponent(quad, "MeshFilter", {{"m_Mesh", &mesh}});
            AddComponent(quad, "MeshRenderer", {{"m_Materials", std::vector{material}}});
        }
    });
    EXPECT_TRUE(IsCovered(-1.5f, 2.5f));
    // The unreadable mesh is expected to the right of its origin, while the readable one above
    // appears to the left.
    EXPECT_TRUE(IsCovered(0.5f, -1.5f));
}

TEST_P(MeshPicture, WhatAScaleOfZeroFlattensIsLitAsBefore) {
    Play([](Scene scene, PackedObject) {
        AddComponent(Place(scene, "Sun"), "Light", {{"m_Type", 1}, {"m_Intensity", 0.3f}});
        const PackedObject lit = MakeAsset("Material", "Lit", {{"m_Shader", UlmarEngine::Shader::Find("Diffuse")}});
        // The left quad is the reference. The other two have a depth of zero, which a flat quad
        // does not show, but such a matrix has no inverse to derive normals from. The last one is
        // mirrored too.
        for (auto [x, scale] : {std::pair(-2.f, Vector3(1, 2, 1)), {0.f, {1, 2, 0}}, {2.f, {-1, 2, 0}}}) {
            Scene quad = Place(scene, "Quad", {x, 0, 0});
            quad->SetLocalScale(scale);
            AddComponent(quad, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", "Quad.fbx")}});
            AddComponent(quad, "MeshRenderer", {{"m_Materials", std::vector{lit}}});
        }
    });
    // Pixels 16, 32 and 48 are the centres at x = -2, 0 and 2. The first must be clearly brighter
    // than the ambient light alone, or equal pixels would prove nothing about the normals.
    EXPECT_GT(game->GetPixel(16, 32) & 0xFF, 128u);
    for (int x : {32, 48}) EXPECT_EQ(game->GetPixel(x, 32), game->GetPixel(16, 32));
}

TEST_P(MeshPicture, AMeshWithoutNormalsIsLit) {
    Play([](Scene scene, PackedObject) {
        Mesh& mesh = MakeGridMesh();
        // Leaves the mesh without normals while the shader still lights it. The level has no lamp
        // either, so what remains is 51 of 255, a fifth of full brightness.
        mesh.SetNormals({});
        Scene quad = Place(scene, "Quad");
        AddComponent(quad, "MeshFilter", {{"m_Mesh", &mesh}});
        const PackedObject lit = MakeAsset("Material", "Lit", {{"m_Shader", UlmarEngine::Shader::Find("Diffuse")}});
        AddComponent(quad, "MeshRenderer", {{"m_Materials", std::vector{lit}}});
    });
    EXPECT_EQ(game->GetPixel(36, 36) & 0xFF, 51u) << "the ambient light";
}

TEST_P(MeshPicture, AShaderMovesVerticesInTheWorld) {
    Play([](Scene scene, PackedObject) {
        // The shader applies only the view and projection matrix, so WorldPosition() has to give
        // world coordinates even when the vertices of several objects share one draw. If an
        // object's matrix were missing or applied twice, the quads would not appear at x = -2 and
        // 2, raised by 2.
        const PackedObject raised = PackShader(R"(Shader "Raised" { SubShader { Pass {
            #program
            #include "Common.glsl"
            uniform mat4 ulmar_MatrixVP;
            vec4 vertex() { return ulmar_MatrixVP * vec4(WorldPosition() + vec3(0.0, 2.0, 0.0), 1.0); }
            vec4 fragment() { return vec4(1.0, 0.0, 0.0, 1.0); }
            #endprogram
        } } })");
        const PackedObject material = MakeAsset("Material", "Raised", {{"m_Shader", raised}});
        for (float x : {-2.f, 2.f}) { // which are merged
            Scene quad = Place(scene, "Quad", {x, 0, 0});
            AddComponent(quad, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", "Quad.fbx")}});
            AddComponent(quad, "MeshRenderer", {{"m_Materials", std::vector{material}}});
        }
    });
    for (float x : {-2.f, 2.f}) EXPECT_TRUE(IsCovered(x, 2) && !IsCovered(x, 0)) << x;
}

TEST_P(MeshPicture, NormalsOfEveryFormatAreLitAlike) {
    Play([](Scene scene, PackedObject) {
        AddComponent(Place(scene, "Sun"), "Light", {{"m_Type", 1}, {"m_Intensity", 0.3f}});
        const PackedObject lit = MakeAsset("Material", "Lit", {{"m_Shader", UlmarEngine::Shader::Find("Diffuse")}});
        for (StreamCompression mode : {StreamCompression::Off, StreamCompression::Half, StreamCompression::Byte}) {
            Mesh& mesh = MakeGridMesh();
            // The normal has length 1, as 0.36 + 0.64 = 1, and leans to the side, so an error in x
            // or z changes the brightness.
            mesh.SetNormals(std::vector(4, Vector3f{0.6f, 0, -0.8f}));
            mesh.SetStreamCompression(mode);
            // The number of the mode is also the quad's x position, by which getRed finds it
            // again: 36 + 8 * mode is the pixel half a unit right of the quad's origin.
            Scene quad = Place(scene, "Quad", {float(mode), 0, 0});
            AddComponent(quad, "MeshFilter", {{"m_Mesh", &mesh}});
            AddComponent(quad, "MeshRenderer", {{"m_Materials", std::vector{lit}}});
        }
    });
    auto getRed = [&](StreamCompression mode) { return int(game->GetPixel(36 + 8 * int(mode), 36) & 0xFF); };
    EXPECT_GT(getRed(StreamCompression::Off), 128);
    EXPECT_NEAR(getRed(StreamCompression::Half), getRed(StreamCompression::Off), 1);
    // Bytes are coarser than half floats, so the tolerance is wider here, 3 steps of brightness
    // instead of 1.
    EXPECT_NEAR(getRed(StreamCompression::Byte), getRed(StreamCompression::Off), 3);
}

TEST_P(MeshPicture, ASkinnedMeshFollowsItsBonesAndBlendShapes) {
    Play([](Scene scene, PackedObject material) {
        Mesh& mesh = MakeGridMesh();
        AddSkin(mesh, 2);
        AddBlendShapes(mesh);
        // Skinning and blend shapes have to work although scripts cannot read the mesh and its
        // data is packed with compression.
        mesh.SetReadable(false);
        mesh.SetMeshCompression(MeshCompression::Medium);
        Scene hip = Place(scene, "Hip");
        // The knee is a child of the hip, so moving the hip below carries both bones and with them
        // the whole mesh.
        const std::vector bones = {hip, Place(hip, "Knee", {1, 0, 0})};
        AddComponent(Place(scene, "Skin"), "SkinnedMeshRenderer",
                     {{"m_Mesh", &mesh}, {"m_Bones", bones}, {"m_Quality", 4}, {"m_Materials", std::vector{material}}});
    });
    EXPECT_TRUE(IsCovered(0.5f, 0.5f));

    const auto skin = Find<UlmarEngine::SkinnedMeshRenderer>("Skin");
    for (UlmarEngine::SkinQuality quality : {UlmarEngine::SkinQuality::Bone2, UlmarEngine::SkinQuality::Bone1}) {
        // Every quality moves the hip to a different place, so a picture left over from the round
        // before cannot pass. The last round leaves it at x = 2, where the blend shape check
        // expects it.
        const float x = quality == UlmarEngine::SkinQuality::Bone2 ? -3 : 2;
        skin->SetQuality(quality);
        skin->bones()[0]->SetPosition({x, -2, 0});
        game->RunFrames();
        EXPECT_TRUE(IsCovered(x + 0.5f, -1.5f));
        EXPECT_FALSE(IsCovered(0.5f, 0.5f));
    }

    // Transform feedback does not exist in OpenGL ES 2, so it is counted only on version 3: one
    // pass in a frame when the GPU skins, none when the CPU does.
    if (GetParam().api == 3) {
        GLCallCounter calls;
        game->RunFrames();
        EXPECT_EQ(calls.Count("BeginTransformFeedback"), GetParam().gpuSkinning ? 1 : 0);
    }

    for (float weight : {50.f, 0.f}) { // from the GPU to the CPU and back
        skin->SetBlendShapeWeight(0, weight);
        game->RunFrames();
        // The point lies at (0.2, 0.3) from the hip. At half weight the shape pulls the mesh away
        // from it, and at weight 0 the mesh covers it again.
        EXPECT_EQ(IsCovered(2.2f, -1.7f), weight == 0);
    }
}

// GPU skinning is paired only with version 3. The first argument, the prefix of the test names, is
// left empty.
INSTANTIATE_TEST_SUITE_P(, MeshPicture, testing::Values(Device{2, false}, Device{3, false}, Device{3, true}));
