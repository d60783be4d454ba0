/*
 * Takes procedural materials from creation to pixels on the test device, and checks how they
 * change, copy, animate and go away, and how they cope with missing parts, a lost context or no
 * worker thread. MakeMaterial awakens a material, which by default asks for its textures to be
 * generated; Finish then waits for the results. A later change takes three steps: set the input,
 * call RebuildTextures, and Finish before looking at the pixels.
 */
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Time.h"
#include "Tests/Procedural/ProceduralWorld.h"
#include "Tests/Support/TestShaders.h"
#include <pthread.h>
#include <thread>

using ProceduralMaterials = ProceduralWorld;

// Repeats a value of 0 to 255 in all four bytes, so Grey(128) is 0x80808080. Alpha is included
// because textures take it from the first channel by default.
constexpr uint32_t Grey(uint32_t value) { return value * 0x01010101u; }

// A brightness of 0.5 gives 127.5, which is rounded to 128. Zero mipmaps ask for the whole chain,
// which is 4, 2 and 1 pixels wide here, so three levels. Green has an alpha of 0, since its first
// channel is 0 and the 0.25 of the graph isn't used.
TEST_F(ProceduralMaterials, MakeTheirTextures) {
    ProceduralTexture* grey = MakeTexture({.uid = 21});
    ProceduralTexture* green = MakeTexture({.uid = 22, .mipmaps = 0});
    ProceduralMaterial* material = MakeMaterial({.textures = {grey, green}, .inputs = {{"brightness", 11, 0, 0.5f}}});
    Finish();
    EXPECT_TRUE(material->HasRenderHandle());
    EXPECT_EQ(GetPixel(*grey), Grey(128));
    EXPECT_EQ(GetPixel(*green), 0x0000FF00u);
    EXPECT_EQ(green->GetDataWidth(), 4);
    EXPECT_EQ(green->CountMipmaps(), 3);
    EXPECT_EQ(grey->CountMipmaps(), 1);

    // A changed input is dropped unless a request follows in the same frame.
    material->SetInputVector("brightness", 1, 0, 0, 0);
    // An unknown name is ignored.
    material->SetInputVector("nothing of that name", 1, 0, 0, 0);
    GetSubstanceSystem()->Update(false);
    EXPECT_TRUE(GetSubstanceSystem()->AreQueuesEmpty());
    // This request comes a frame too late for the new value, so the image is made with 0.5 again.
    material->RebuildTextures();
    Finish();
    EXPECT_EQ(GetPixel(*grey), Grey(128));
    material->SetInputVector("brightness", 1, 0, 0, 0);
    // Two requests in the same frame must lead to the same image as one.
    material->RebuildTextures();
    material->RebuildTextures();
    Finish();
    EXPECT_EQ(GetPixel(*grey), Grey(255));
}

// A size of 4 means 2^4 = 16 pixels, and the whole chain of 16, 8, 4, 2 and 1 has five levels. The
// amount of data shows that each of them was compressed.
TEST_F(ProceduralMaterials, CompressTexturesOfCompressedFormats) {
    ProceduralTexture* texture = MakeTexture({.uid = 22, .mipmaps = 0, .format = 2});
    MakeMaterial({.textures = {texture}, .size = 4});
    Finish();
    const TestGfxDevice::Texture& image = device.textures.at(texture->GetTextureID());
    EXPECT_EQ(image.format, PVRTC_RGB4);
    EXPECT_EQ(int64_t(image.data.size()), CalculateImageMipMapSize(16, 16, PVRTC_RGB4, 5));
}

// Numbers of kind 4 are rounded to whole ones, and the range counts only with kClamped. With
// choices, 3.9 goes down to 2 although 5 is nearer, while 5.7, which is above the last choice,
// stays as it is.
TEST_F(ProceduralMaterials, ClampValuesToTheRangeOfTheirInput) {
    const struct {
        StoredInput input;
        float given, stored;
    } cases[] = {
        {{.kind = 4, .minimum = 0, .maximum = 10, .flags = SubstanceInput::kClamped}, 10.6f, 10},
        {{.kind = 4, .minimum = 0, .maximum = 10, .flags = SubstanceInput::kClamped}, -0.4f, 0},
        {{.kind = 4, .minimum = 0, .maximum = 10, .flags = SubstanceInput::kClamped}, 2.5f, 3},
        {{.kind = 4}, 2.4f, 2},
        {{.kind = 0, .minimum = 0, .maximum = 1, .flags = SubstanceInput::kClamped}, 2.4f, 1},
        {{.kind = 0}, 2.4f, 2.4f},
        {{.kind = 4, .type = 7, .choices = {2, 5}}, 3.9f, 2},
        {{.kind = 4, .type = 7, .choices = {2, 5}}, 5.7f, 5.7f},
        {{.kind = 6}, 3, 0}, // a kind of input without numbers
    };
    for (const auto& [input, given, stored] : cases) {
        ProceduralMaterial* material =
            MakeMaterial({.textures = {MakeTexture({})}, .inputs = {input}, .loadingBehavior = 0});
        // Takes effect at once, without an update or a request, so the value can be read on the
        // next line.
        material->ApplyInputValue("", {{given}, {}, {}});
        EXPECT_EQ(material->FindInput("")->value.scalar[0], stored) << given;
    }
}

// A material is skipped if it has no textures, if one of them is null or if it has no package.
// With a loading behavior of 3 the lack of a package doesn't matter, but no image is made either,
// so the texture keeps its placeholder.
TEST_F(ProceduralMaterials, KeepStoredImagesWhenPartsAreMissing) {
    ProceduralTexture* texture = MakeTexture({.uid = 21});
    EXPECT_TRUE(MakeMaterial({})->IsSkipped());
    EXPECT_TRUE(MakeMaterial({.textures = {texture, nullptr}})->IsSkipped());
    EXPECT_TRUE(MakeMaterial({.textures = {texture}}, nullptr)->IsSkipped());
    EXPECT_FALSE(MakeMaterial({.textures = {texture}, .loadingBehavior = 3}, nullptr)->IsSkipped());
    Finish();
    EXPECT_EQ(texture->GetUploadState(), ProceduralTexture::kPlaceholder);
}

// The brightness is the time itself, so 0.6 gives 153. The step from 0.5 to 0.53 is too short for
// a new image at the default animation rate, and the old one stays. A time that lies before the
// last image doesn't have to wait: 0.2 is drawn at once.
TEST_F(ProceduralMaterials, FollowTheClock) {
    ProceduralTexture* texture = MakeTexture({.uid = 21});
    ProceduralMaterial* material = MakeMaterial({.textures = {texture}, .inputs = {{"$time", 11}}});
    Finish();
    auto getPixelAt = [&](float time) {
        material->UpdateAnimation(time);
        Finish();
        return GetPixel(*texture);
    };
    EXPECT_EQ(getPixelAt(0.5f), Grey(128));
    EXPECT_EQ(getPixelAt(0.53f), Grey(128)); // too early
    EXPECT_EQ(getPixelAt(0.6f), Grey(153));
    EXPECT_EQ(getPixelAt(0.2f), Grey(51)); // the clock was reset
}

TEST_F(ProceduralMaterials, CopiesShareTexturesUntilTheyChange) {
    ProceduralTexture* texture = MakeTexture({.uid = 21});
    ProceduralMaterial* source = MakeMaterial({.textures = {texture}, .inputs = {{"brightness", 11, 0, 0.5f}}});
    Finish();
    // The shader gives the material a texture property, through which the test can see which
    // texture a copy is drawn with.
    source->SetShader(
        MakeShader(R"(Shader "Textured" { Properties { _MainTex ("", 2D) = "" {} } SubShader { Pass {} } })"));
    const FastPropertyName name("_MainTex");
    source->SetTexture(name, texture);
    auto* copy = DynamicCast<ProceduralMaterial>(Material::GetInstantiated(source, archive));
    ASSERT_TRUE(copy);
    copy->SetInputVector("brightness", 1, 0, 0, 0);
    // Here the copy gets a texture of its own. The source's image must stay at 128, and the copy's
    // _MainTex has to move from the shared texture to the new one.
    copy->RebuildTextures();
    Finish();
    EXPECT_EQ(GetPixel(*texture), Grey(128));
    ASSERT_EQ(copy->GetTextures().size(), 1u);
    EXPECT_EQ(GetPixel(*copy->GetTextures()[0]), Grey(255));
    EXPECT_EQ(copy->GetProperties()->GetTexEnvAnyDimension(name)->texture, copy->GetTextures()[0]);

    // A copy outlives its source.
    DestroyObjectChecked(source);
    // Nothing of the source is left now, so the next image depends only on what the copy holds
    // itself.
    DestroyObjectChecked(texture);
    copy->SetInputVector("brightness", 0, 0, 0, 0);
    copy->RebuildTextures();
    Finish();
    EXPECT_EQ(GetPixel(*copy->GetTextures()[0]), Grey(0));
}

// Output 24 samples the picture of input 14. Without a picture the samples are white.
TEST_F(ProceduralMaterials, ReadTextures) {
    auto* picture = CreateObjectAsleep<Texture2D>();
    picture->InitTexture(2, 2, RGBA32);
    const ColorRGBAf red = {1, 0, 0, 1};
    picture->SetPixels(0, 0, 2, 2, std::vector(4, red), 0);
    ProceduralTexture* texture = MakeTexture({.uid = 24});
    ProceduralMaterial* material = MakeMaterial(
        {.textures = {texture}, .inputs = {{.name = "picture", .uid = 14, .kind = 5, .type = 8, .texture = picture}}});
    Finish();
    EXPECT_EQ(GetPixel(*texture), 0xFF0000FFu);
    material->SetInputTexture("picture", nullptr);
    material->RebuildTextures();
    Finish();
    EXPECT_EQ(GetPixel(*texture), 0xFFFFFFFFu);
}

// The pause grows by 20 microseconds a round, up to about 1.2 ms, so that the objects are
// destroyed at different stages of the worker's job. Materials with and without shared linked data
// take turns.
TEST_F(ProceduralMaterials, CanBeDestroyedWhileTheyAreMade) {
    for (int round = 0; round < 60; ++round) {
        std::vector<ProceduralTexture*> textures;
        std::vector<ProceduralMaterial*> materials;
        for (int i = 0; i < 4; ++i) {
            textures.push_back(MakeTexture({.uid = 21, .mipmaps = 0}));
            materials.push_back(MakeMaterial({.textures = {textures.back()},
                                              .inputs = {{"brightness", 11, 0, 0.5f}},
                                              .flags = i % 2 ? 0u : uint32_t(ProceduralMaterial::kSharedLinkedData),
                                              .size = 6}));
        }
        GetSubstanceSystem()->Update(false);
        SleepSeconds(0.00002 * round);
        DestroyObjectChecked(materials[0]);
        DestroyObjectChecked(textures[1]);
        materials[1]->RebuildTextures(); // ignored, since one of its textures is destroyed
        GetSubstanceSystem()->Update(false);
        materials[2]->SetInputVector("brightness", 1, 0, 0, 0);
        materials[2]->RebuildTextures();
        if (round % 2) DestroyObjectChecked(archive); // the worker goes on using the package's bytes
        FreeDestroyedObjects();
        Finish();
        // The first material may or may not have been finished before it was destroyed, so either
        // state will do.
        EXPECT_EQ(textures[0]->GetUploadState() <= ProceduralTexture::kGenerated, true);
        EXPECT_EQ(GetPixel(*textures[2]), Grey(255));
        EXPECT_EQ(GetPixel(*textures[3]), Grey(128));
        // Starts at 1, since the first material is already gone.
        for (size_t i = 1; i < 4; ++i) DestroyObjectChecked(materials[i]);
        if (round % 2) {
            // MakeMaterial uses the member by default, so the next round needs a new package
            // there.
            archive = CreateObject<SubstanceArchive>();
            archive->SetData(graph.Write());
        }
    }
}

TEST_F(ProceduralMaterials, AreUploadedAgainAfterALostContext) {
    ProceduralTexture* texture = MakeTexture({.uid = 21});
    ProceduralTexture* baked = MakeTexture({.baked = {1, 2, 3, 4}, .parameters = {1, 1, 1, RGBA32}});
    ProceduralTexture* empty = MakeTexture({});
    MakeMaterial({.textures = {texture}, .inputs = {{"brightness", 11, 0, 0.5f}}});
    Finish();
    device.textures.clear();
    // No Finish follows, so the reload itself has to bring the images back.
    Texture::ReloadAllToGfxDevice(true, true, false);
    EXPECT_EQ(GetPixel(*texture), Grey(128));
    EXPECT_EQ(GetPixel(*empty), 0xFF0000FFu);
    EXPECT_EQ(baked->GetUploadState(), ProceduralTexture::kBaked);
}

/// A report's listener may destroy materials, which waits for the worker, which needs the lock.
TEST_F(ProceduralMaterials, ReportOutsideTheLock) {
    // Static, because an observer without captures has to reach them. They are reset on the next
    // line for runs that repeat the test in one process.
    static int s_Reports, s_Locked;
    s_Reports = s_Locked = 0;
    SetReportObserver([](const char*, int, int32_t) {
        ++s_Reports;
        // Another thread looks at the lock, and joining it ensures that the count is complete
        // before the observer returns.
        std::thread([] { s_Locked += ProceduralMaterial::inputLock.IsLocked(); }).join();
    });
    // The package has no output 99, so linking fails and each material causes one report.
    auto make = [&](int loadingBehavior) {
        return MakeMaterial({.textures = {MakeTexture({.uid = 99})},
                             .inputs = {{.name = "$outputsize", .uid = 13, .kind = 8, .value = 1}},
                             .flags = ProceduralMaterial::kConstantBuiltins,
                             .loadingBehavior = loadingBehavior});
    };
    // Changing an input that was linked as a constant needs new linking, which happens on this
    // thread during the call.
    make(ProceduralMaterial::kDoNothing)->SetInputVector("$outputsize", 3, 3, 0, 0); // linked at once
    make(ProceduralMaterial::kGenerate);                                             // linked by the worker
    Finish();
    EXPECT_EQ(s_Reports, 2);
    EXPECT_EQ(s_Locked, 0);
}

TEST_F(ProceduralMaterials, AreMadeEvenIfNoThreadCanBeStarted) {
    pthread_attr_t usual, impossible;
    pthread_getattr_default_np(&usual);
    pthread_attr_init(&impossible);
    // No thread can get a stack of 2^50 bytes, so starting one fails as long as these are the
    // default attributes.
    pthread_attr_setstacksize(&impossible, size_t(1) << 50);
    ASSERT_EQ(pthread_setattr_default_np(&impossible), 0);
    DestroySubstanceSystem();
    CreateSubstanceSystem();
    // Put back as soon as the system exists, so that other threads can be started again.
    pthread_setattr_default_np(&usual);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Cannot start thread 'Substance'")));
    ProceduralTexture* texture = MakeTexture({.uid = 21});
    MakeMaterial({.textures = {texture}, .inputs = {{"brightness", 11, 0, 0.5f}}});
    // There is no worker, so the image has to be made during this call.
    Finish();
    EXPECT_EQ(GetPixel(*texture), Grey(128));
}
