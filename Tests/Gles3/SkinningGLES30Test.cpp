/*
 * Skins a small quad on the GPU with transform feedback, draws the result and checks where it
 * lands. MakeMesh uploads vertices, bone weights and indices, Skin sets the poses and runs the
 * skinning into the vertex buffer, and Draw shows that buffer on a cleared screen, so they have to
 * be called in this order. The device limits in gGraphicsCaps decide how the bone matrices reach
 * the shader, and the tests change them to get each method.
 */
#include "Runtime/GfxDevice/gles/Skinning/TFMethod.h"
#include "Tests/Gles3/Gles3World.h"

/// A quad whose corners have equal weights for bones 1 and 2.
struct SkinningGLES30 : Gles3World {
    // The channel offsets 0, 12 and 24 in MakeMesh follow this layout, so the two have to change
    // together.
    struct Vertex {
        Vector3f position, normal;
        Vector4f tangent;
    };
    struct TwoBones {
        float weights[2];
        int32_t indices[2];
    };
    static constexpr uint32_t kChannels =
        ChannelMask(kShaderChannelVertex) | ChannelMask(kShaderChannelNormal) | ChannelMask(kShaderChannelTangent);

    VBO* buffer = device.CreateVBO();
    GPUSkinningInfo* info = device.CreateGPUSkinningInfo();
    std::vector<Vertex> vertices;
    std::vector<TwoBones> bones;

    // Appends to the vectors, so they have to be emptied before a second call.
    void MakeMesh() {
        // The lower left quarter of the screen, pixels 0 to 15 in both directions.
        const Vector3f corners[] = {{-1, -1, 0}, {-1, 0, 0}, {0, 0, 0}, {0, -1, 0}};
        for (const Vector3f& corner : corners) {
            vertices.push_back({corner, {0, 0, 1}, {1, 0, 0, 1}});
            bones.push_back({{0.5f, 0.5f}, {1, 2}});
        }
        VertexBufferData data;
        data.channels[kShaderChannelVertex] = {0, 0, kVertexFormatFloat, 3};
        data.channels[kShaderChannelNormal] = {0, 12, kVertexFormatFloat, 3};
        data.channels[kShaderChannelTangent] = {0, 24, kVertexFormatFloat, 4};
        data.streams[0] = {kChannels, 0, 0, sizeof(Vertex), 0};
        data.data = vertices.data();
        data.dataSize = int(vertices.size() * sizeof(Vertex));
        data.vertexCount = int(vertices.size());
        buffer->UpdateVertexData(data);
        static constexpr uint16_t kIndices[] = {0, 1, 2, 0, 2, 3};
        buffer->UpdateIndexData({kIndices, 6, sizeof kIndices});

        info->SetVertexCount(uint32_t(vertices.size()));
        info->SetChannelMask(kChannels);
        info->SetStride(sizeof(Vertex));
        // The skinned vertices go to the buffer that Draw reads, while the source data is handed
        // over separately below.
        info->SetDestVBO(buffer);
        info->SetBonesPerVertex(2);
        device.UpdateSkinSourceData(info, vertices.data(), bones.data(), true);
    }
    /// Moves bone 2, so the quad goes half as far.
    void Skin(int boneCount, const Vector3f& move) {
        // Needs at least three bones, since bone 2 is written. The others keep their default pose.
        std::vector<Matrix4x4f> poses(static_cast<size_t>(boneCount));
        poses[2].SetTranslate(move);
        device.UpdateSkinBonePoses(info, boneCount, poses.data());
        device.SkinOnGPU(info, true);
    }
    void Draw() {
        // Clears the previous picture, so a quad left at its old place can't be mistaken for the
        // new one.
        Restart(device);
        VertexChannelBindings channels;
        channels.Bind(kShaderChannelVertex, kVertexInputPosition);
        buffer->DrawVBO(channels, 0, 6, kPrimitiveTriangles, 0, 4);
    }
    ~SkinningGLES30() override {
        if (info) device.DeleteGPUSkinningInfo(info);
        device.DeleteVBO(buffer);
    }
};

TEST_F(SkinningGLES30, MovesVerticesWithTheirBones) {
    MakeMesh();
    // Each row gives limits that lead to one method: plenty of uniforms, then too few (64 for 16
    // bones leaves 4 apiece) but large uniform blocks, then neither.
    struct {
        TFMethodKind method;
        int uniformComponents, blockSize;
    } machines[] = {{kUniformTFMethod, 4096, 65536}, {kUniformBufferTFMethod, 64, 65536}, {kTextureTFMethod, 64, 0}};
    for (const auto& machine : machines) {
        gGraphicsCaps.maxVertexUniformComponents = machine.uniformComponents;
        gGraphicsCaps.maxUniformBlockSize = machine.blockSize;
        EXPECT_EQ(TFMethod::Create(16)->kind, machine.method);
        for (int boneCount : {40, 13}) { // the bone texture changes its height
            // Bone 2 moves by 2 at a weight of one half, so the quad goes right by 1, which is 16
            // pixels: (8, 8) ends up at (24, 8).
            Skin(boneCount, {2, 0, 0});
            Draw();
            EXPECT_EQ(screen.GetPixel(24, 8), kWhite) << machine.method << ' ' << boneCount;
            EXPECT_EQ(screen.GetPixel(8, 8), kBlack) << machine.method << ' ' << boneCount;
            // Starts again from the source vertices. If the moves added up, the quad would be at
            // (24, 24) and not at (8, 24).
            Skin(boneCount, {0, 2, 0});
            Draw();
            EXPECT_EQ(screen.GetPixel(8, 24), kWhite) << machine.method << ' ' << boneCount;
            device.EndFrame();
        }
        // A new info for the next machine, so nothing made for the previous method is carried
        // over.
        device.DeleteGPUSkinningInfo(info);
        info = device.CreateGPUSkinningInfo();
        vertices.clear();
        bones.clear();
        MakeMesh();
    }
}

TEST_F(SkinningGLES30, TakesOneOrFourBonesAndFewerChannels) {
    MakeMesh();
    // With one bone per vertex the data is a bare index without a weight, and the quad goes the
    // full distance.
    const std::vector<int32_t> one(4, 2);
    info->SetBonesPerVertex(1);
    device.UpdateSkinSourceData(info, vertices.data(), one.data(), true);
    Skin(8, {1, 0, 0});
    Draw();
    EXPECT_EQ(screen.GetPixel(24, 8), kWhite);

    struct FourBones {
        float weights[4];
        int32_t indices[4];
    };
    // Three quarters of the weight are on bone 2, so a move of 4/3 comes out as 1.
    const std::vector<FourBones> four(4, {{0.25f, 0.25f, 0.25f, 0.25f}, {2, 2, 2, 0}});
    info->SetBonesPerVertex(4);
    device.UpdateSkinSourceData(info, vertices.data(), four.data(), true);
    Skin(8, {0, 4 / 3.f, 0});
    Draw();
    EXPECT_EQ(screen.GetPixel(8, 24), kWhite);
}

TEST_F(SkinningGLES30, SkinsEachMeshOnceAndNoDeletedOnes) {
    MakeMesh();
    std::vector<Matrix4x4f> poses(8);
    device.UpdateSkinBonePoses(info, 8, poses.data());
    GPUSkinningInfo* gone = device.CreateGPUSkinningInfo();
    gone->SetDestVBO(buffer);
    gone->SetVertexCount(4);
    device.UpdateSkinBonePoses(gone, 8, poses.data());

    GLCallCounter calls;
    // One feedback pass is expected in all: this mesh is deleted before the final call, and the
    // other one is asked for twice but skinned once.
    device.SkinOnGPU(gone, false);
    device.SkinOnGPU(info, false);
    device.DeleteGPUSkinningInfo(gone);
    device.SkinOnGPU(info, true);
    EXPECT_EQ(calls.Count("BeginTransformFeedback"), 1);
}

TEST_F(SkinningGLES30, ForgetsTheTexturesOfALostContext) {
    // The limits of the third machine above, so that the bones are kept in a texture.
    gGraphicsCaps.maxVertexUniformComponents = 64;
    gGraphicsCaps.maxUniformBlockSize = 0;
    MakeMesh();
    Skin(8, {1, 0, 0});
    GLCallCounter calls;
    device.RecreateResourcesAfterContextLoss();
    EXPECT_EQ(calls.Count("DeleteTextures"), 0) << "the new context may use the same names";
}

TEST(SkinningText, EveryVariantCompiles) {
    GLScreen screen(3);
    gGraphicsCaps = {};
    DeviceStateGLES state;
    // There is no device here, so the state is provided by hand. The inner block destroys the
    // queue before the pointer is cleared.
    gDeviceStateGLES = &state;
    {
        SkinningQueue queue;
        // The four masks keep bit 0 and vary bits 1 and 5. With three bone counts and three
        // methods that makes 4 * 3 * 3 = 36 programs.
        for (uint32_t channels : {1u, 3u, 33u, 35u})
            for (int bones : {1, 2, 4})
                for (auto method : {kUniformTFMethod, kUniformBufferTFMethod, kTextureTFMethod})
                    EXPECT_NE(queue.GetProgram({channels, bones, 16, method}).program, 0u)
                        << GenerateSkinningVertexShader({channels, bones, 16, method});
        EXPECT_EQ(queue.GetProgramCount(), 36u);
    }
    gDeviceStateGLES = nullptr;
    // Anything printed along the way, such as a compiler message, also fails the test.
    EXPECT_EQ(TakePrintedText(), "");
}
