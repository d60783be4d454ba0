/*
 * Links materials by calling PackSubstances directly and judges the outcome by the pixels they
 * draw. Make creates materials that don't start any work when they awake, Pack links a group of
 * them in one call, and Draw requests their textures and keeps updating the substance system until
 * its queues are empty. The tests look at what the materials of one call share, such as linked
 * data, and at what must stay apart, such as the identifiers of their inputs.
 */
#include "Runtime/ProceduralMaterials/PackSubstances.h"
#include "Tests/Procedural/ProceduralWorld.h"

/// Materials that are linked only by the test.
struct Packing : ProceduralWorld {
    // Materials with the same prototype and package count as instances of one graph, on which the
    // tests of shared packages build.
    ProceduralMaterial* Make(uint32_t output, const char* prototype, std::vector<StoredInput> inputs = {},
                             uint32_t flags = 0) {
        return MakeMaterial({.textures = {MakeTexture({.uid = output})},
                             .inputs = std::move(inputs),
                             .flags = flags,
                             .loadingBehavior = ProceduralMaterial::kDoNothing,
                             .prototype = prototype});
    }
    // The reports are declared before the lock and are therefore destroyed after it is released.
    // In the other order, anything their destructor does would happen with the lock held.
    static void Pack(std::vector<ProceduralMaterial*> materials) {
        LinkReports reports;
        AutoLock lock(ProceduralMaterial::inputLock);
        PackSubstances(materials, reports);
    }
    // A single update may come before the worker has finished, hence the loop. Only the first
    // texture is looked at.
    uint32_t Draw(ProceduralMaterial* material) {
        material->RebuildTextures();
        while (!GetSubstanceSystem()->AreQueuesEmpty()) GetSubstanceSystem()->Update(false);
        return GetPixel(*material->GetTextures()[0]);
    }
};

// All three are linked into one block of data, so inputs with the same UID have to be told apart
// by their linked identifier. The second material gets a new one for its input 11, while the
// others keep theirs. The pixels prove it: 0.2, 0.4 and 0.6 times 255 are 51, 102 and 153.
TEST_F(Packing, EachMaterialHasInputsOfItsOwn) {
    ProceduralMaterial* first = Make(21, "a", {{"x", 11, 0, 0.2f}});
    ProceduralMaterial* second = Make(21, "a", {{"x", 11, 0, 0.4f}}); // the same graph: the package is pushed again
    ProceduralMaterial* other = Make(23, "b", {{"x", 12, 0, 0.6f}});  // another graph of the package that was pushed
    Pack({first, second, other});
    EXPECT_EQ(first->GetLinkedData(), second->GetLinkedData());
    EXPECT_EQ(first->GetInputs()[0].linkedIdentifier, 11u);
    EXPECT_NE(second->GetInputs()[0].linkedIdentifier, 11u);
    EXPECT_EQ(other->GetInputs()[0].linkedIdentifier, 12u);
    EXPECT_EQ(Draw(first), 51 * 0x01010101u);
    EXPECT_EQ(Draw(second), 102 * 0x01010101u);
    EXPECT_EQ(Draw(other), 153 * 0x01010101u);
}

TEST_F(Packing, PackagesMayUseTheSameUIDs) {
    // Makes output 23 red in the second package only. The fixture's archive was filled earlier,
    // and there output 23 still follows input 12.
    graph.outputs[2].program = {{Procedural::Op::Constant, 0, {1, 0, 0, 1}}};
    auto* package = CreateObject<SubstanceArchive>();
    package->SetData(graph.Write());
    auto make = [&](uint32_t output, const char* prototype) {
        return MakeMaterial({.textures = {MakeTexture({.uid = output})}, .loadingBehavior = 0, .prototype = prototype},
                            package);
    };
    ProceduralMaterial *mine = Make(23, "b", {{"x", 12, 0, 1}}), *theirs = make(21, "a"), *theirOther = make(23, "b");
    Pack({mine, theirs, theirOther});
    EXPECT_EQ(Draw(mine), 0xFFFFFFFFu);
    EXPECT_EQ(Draw(theirOther), 0xFF0000FFu);
}

// The inputs have a UID of 0 and are found by their index in the graph, whose first two inputs are
// 11 and 12. Output 23 follows input 12, so it shows the 0.2 of "y".
TEST_F(Packing, LooksUpInputUIDsThatAreNotStored) {
    ProceduralMaterial* material = Make(23, "", {{.name = "x", .index = 0}, {.name = "y", .value = 0.2f, .index = 1}});
    Pack({material});
    EXPECT_EQ(material->GetInputs()[0].internalIdentifier, 11u);
    EXPECT_EQ(material->GetInputs()[1].internalIdentifier, 12u);
    EXPECT_EQ(Draw(material), 51 * 0x01010101u);
}

// The four channels become the bytes 0x33, 0x66, 0x99 and 0xCC, which read 0xCC996633 as a pixel.
// In the third case alpha is 0x80, from output 21 and the 0.5 that input 11 has by default. For
// normals, green turns into 1 - 0.4 = 0.6, or 0x99, and alpha is the output's own.
TEST_F(Packing, OrdersChannelsByUsageAndAlphaSource) {
    graph.outputs[1].program[0].value[0] = 0.2f;
    graph.outputs[1].program[0].value[1] = 0.4f;
    graph.outputs[1].program[0].value[2] = 0.6f;
    graph.outputs[1].program[0].value[3] = 0.8f;
    archive->SetData(graph.Write());
    const struct {
        StoredTexture texture;
        uint32_t pixel;
    } cases[] = {
        {{.uid = 22}, 0x33996633},                                             // alpha from the output's first channel
        {{.uid = 22, .isAlphaGrayscale = false}, 0xCC996633},                  // alpha from the output's alpha
        {{.uid = 22, .alphaSource = 5, .isAlphaGrayscale = true}, 0x80996633}, // alpha from another texture
        {{.uid = 22, .usage = 4}, 0xCC999933},                                 // normals: green is inverted
    };
    for (const auto& [stored, pixel] : cases) {
        // The second texture has type 5, which is what the alphaSource of 5 in the third case
        // refers to.
        ProceduralMaterial* material = MakeMaterial(
            {.textures = {MakeTexture(stored), MakeTexture({.uid = 21, .type = 5})}, .loadingBehavior = 0});
        Pack({material});
        EXPECT_EQ(Draw(material), pixel) << std::hex << GetPixel(*material->GetTextures()[0]);
    }
}

TEST_F(Packing, ThePackageCachesLinkedDataOfSingleMaterials) {
    const uint32_t shared = ProceduralMaterial::kSharedLinkedData, constant = ProceduralMaterial::kConstantBuiltins;
    const std::vector<StoredInput> inputs = {{"x", 11, 0, 1},
                                             {.name = "$outputsize", .uid = 13, .kind = 8, .value = 1}};
    // Each set of flags comes twice, so that the second material can meet what the first one left
    // in the package. Sizes are powers of two: an output size of 1 gives a width of 2, and 3 gives
    // 8.
    for (uint32_t flags : {shared, shared, shared | constant, shared | constant}) {
        ProceduralMaterial* material = Make(21, "a", inputs, flags);
        Pack({material});
        EXPECT_EQ(Draw(material), 0xFFFFFFFFu);
        EXPECT_EQ(material->GetTextures()[0]->GetDataWidth(), 2);
        material->SetInputVector("$outputsize", 3, 3, 0, 0); // from now on it isn't a constant
        Draw(material);
        EXPECT_EQ(material->GetTextures()[0]->GetDataWidth(), 8);
    }
}

TEST_F(Packing, ReportsMaterialsThatCannotBeLinked) {
    ProceduralMaterial* sound = Make(21, "a", {{"x", 11, 0, 1}});
    ProceduralMaterial* withoutOutput = Make(99, "b");
    ProceduralMaterial* withoutInput = Make(21, "c", {{"x", 98, 0, 1}});
    // Gets no data at all, so there is no graph to link.
    auto* damaged = CreateObject<SubstanceArchive>();
    ProceduralMaterial* withoutGraph =
        MakeMaterial({.textures = {MakeTexture({.uid = 21})}, .loadingBehavior = 0}, damaged);
    Pack({withoutOutput, sound, withoutInput, withoutGraph});
    // The order follows the stages of linking and not the list: withoutInput stands before
    // withoutGraph but is reported last.
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Failed to pack substance (ShuffleOutputs, 2)"),
                                           HasSubstr("(substanceLinkerHandlePushAssemblyMemory)"),
                                           HasSubstr("Failed to pack substances (SubstanceInputDesc)")));
    EXPECT_TRUE(withoutOutput->IsSkipped() && withoutInput->IsSkipped() && withoutGraph->IsSkipped());
    // The failures of its neighbours must not spoil a material that was linked in the same call.
    EXPECT_EQ(Draw(sound), 0xFFFFFFFFu);
}
