/*
 * Gives each test a small world: a device that keeps textures in memory, an object model, and a
 * package whose graph has four inputs and four outputs. Tests describe objects with the Stored
 * structs, turn them into awakened ones with MakeTexture and MakeMaterial, wait with Finish and
 * look at the result with GetPixel.
 */
#pragma once
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/ProceduralMaterials/ProceduralMaterial.h"
#include "Runtime/ProceduralMaterials/ProceduralTexture.h"
#include "Runtime/ProceduralMaterials/RegisterProceduralTextures.h"
#include "Runtime/ProceduralMaterials/SubstanceSystem.h"
#include "Runtime/Serialize/Load/RegisterLoading.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/TextAssets/RegisterTextAssets.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/StreamReadTransfer.h"
#include "Runtime/Transfer/StreamWriteTransfer.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/StoredBytes.h"
#include "Tests/Support/TestGfxDevice.h"
#include <gmock/gmock.h>
#include <optional>

using testing::ElementsAre;
using testing::HasSubstr;

// The uid names the output of the graph that fills the texture. If alphaSource equals the type of
// another texture of the material, alpha comes from there.
struct StoredTexture {
    uint32_t uid = 0;
    int type = 0, alphaSource = 0;
    bool isAlphaGrayscale = true;
    // One mipmap is a single level, and 0 stands for the whole chain.
    int mipmaps = 1, format = 1; // RGBA32
    // Empty if no image is stored; otherwise the parameters below have to match its size.
    std::vector<uint8_t> baked = {};
    TextureParameters parameters = {};
    int usage = 0;
};

// The tests rely on the order of the first four fields: {"x", 11, 0, 0.2f} sets name, uid, kind
// and value. With a uid of 0, linking finds the input by its index.
struct StoredInput {
    const char* name = "";
    uint32_t uid = 0;
    int kind = 0;
    float value = 0;
    int type = 1;
    // The range has an effect only if flags contain kClamped.
    float minimum = -FLT_MAX, maximum = FLT_MAX;
    uint32_t flags = 0;
    std::vector<int> choices = {};
    uint32_t index = 0;
    const Object* texture = nullptr;
};

struct StoredMaterial {
    std::vector<ProceduralTexture*> textures = {};
    std::vector<StoredInput> inputs = {};
    uint32_t flags = 0;
    int loadingBehavior = ProceduralMaterial::kGenerate;
    const char* prototype = "";
    // An exponent for width and height alike: 2^2 = 4.
    int size = 2; // 4 by 4 pixels
    int animationRate = 42;
};

struct ProceduralWorld : testing::Test {
    ProceduralWorld() {
        model.emplace(std::vector<ObjectModel::Area>{RegisterObjects, RegisterSettings, RegisterLoading,
                                                     RegisterTextAssets, RegisterTextures, RegisterShaders,
                                                     RegisterProceduralTextures});
        // Output 21 is as bright as input 11, 22 is green, 23 as bright as input 12.
        graph.inputs = {{11, 0, {0.5f}}, {12, 0, {1}}, {13, 8, {2, 2}}, {14, Procedural::kImageInput}};
        graph.outputs = {{21, {{Procedural::Op::Input, 11}, {Procedural::Op::Pick}}},
                         {22, {{Procedural::Op::Constant, 0, {0, 1, 0, 0.25f}}}},
                         {23, {{Procedural::Op::Input, 12}, {Procedural::Op::Pick}}},
                         {24, {{Procedural::Op::Position}, {Procedural::Op::Sample, 14}}}};
        // Objects can be created only now that the model exists.
        archive = CreateObject<SubstanceArchive>();
        archive->SetData(graph.Write());
    }

    ProceduralTexture* MakeTexture(const StoredTexture& stored);
    // To get a material without a package, pass nullptr to the other overload.
    ProceduralMaterial* MakeMaterial(const StoredMaterial& stored) { return MakeMaterial(stored, archive); }
    ProceduralMaterial* MakeMaterial(const StoredMaterial& stored, SubstanceArchive* package);
    void Finish() { GetSubstanceSystem()->WaitAndProcess(nullptr); }

    /// The first pixel on the device, as 0xAABBGGRR.
    uint32_t GetPixel(const Texture& texture) {
        // The lookup throws if the texture has no image on the device. The bytes are copied, since
        // they needn't be aligned for a 32-bit number.
        uint32_t pixel;
        memcpy(&pixel, device.textures.at(texture.GetTextureID()).data.data(), sizeof pixel);
        return pixel;
    }

    // Declared before the model and so destroyed after it, because textures that go away with the
    // model may still call the device.
    TestGfxDevice device;
    std::optional<ObjectModel> model;
    // Kept after the archive is filled, so that tests can change a program and write the graph
    // again.
    Procedural::Graph graph;
    SubstanceArchive* archive = nullptr;
};
