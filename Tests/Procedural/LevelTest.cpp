#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Serialize/Load/PreloadLevelOperation.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Tests/Procedural/ProceduralWorld.h"
#include "Tests/Support/FilesInMemory.h"

/// Procedural materials that come from a level's files, read on the loading thread.
struct ProceduralLevels : ProceduralWorld {
    ~ProceduralLevels() override { DeletePreloadManager(); }

    void StoreAndLoad(const std::vector<Object*>& assets) {
        SerializedFileWriter writer;
        for (Object* asset : assets) writer.Add("assets", *asset);
        ASSERT_TRUE(files.Add("assets", writer.Write("assets")));
        ASSERT_TRUE(files.Add("level", writer.Write("level")));
        for (Object* asset : assets) DeleteObjectUnlocked(*asset);
        FreeDestroyedObjects();
        CreateLevelLoadOperation("level", "assets", 0, LevelLoadMode::Additive, true).Release();
        GetPreloadManager().WaitForAllOperations();
    }
    template <class T> T* Get(int localID) {
        return DynamicCast<T>(InstanceIDMap::Find(files.IDOf("assets", localID)));
    }

    FilesInMemory files;
};

TEST_F(ProceduralLevels, AreThereWhenTheirTexturesAre) {
    auto* picture = CreateObjectAsleep<Texture2D>();
    picture->InitTexture(2, 2, RGBA32);
    picture->SetPixels(0, 0, 2, 2, std::vector<ColorRGBAf>(4, {0, 0, 1, 1}), 0);
    ProceduralTexture *grey = MakeTexture({.uid = 21}), *blue = MakeTexture({.uid = 24});
    ProceduralMaterial* first = MakeMaterial({.textures = {grey}, .inputs = {{"brightness", 11, 0, 0.2f}}});
    ProceduralMaterial* second = MakeMaterial(
        {.textures = {blue}, .inputs = {{.name = "", .uid = 14, .kind = 5, .type = 8, .texture = picture}}});
    StoreAndLoad({first, second, archive, grey, blue, picture});
    ASSERT_TRUE(Get<ProceduralMaterial>(1));
    EXPECT_EQ(GetPixel(*Get<Texture>(4)), 0x33333333u);
    Finish(); // this one needs a picture that only the main thread can give
    EXPECT_EQ(GetPixel(*Get<Texture>(5)), 0x00FF0000u);
}

TEST_F(ProceduralLevels, StoredImagesCanBeReadAgain) {
    ProceduralTexture* texture = MakeTexture({.uid = 21});
    ProceduralMaterial* material = MakeMaterial({.textures = {texture},
                                                 .inputs = {{"brightness", 11, 0, 0.2f}},
                                                 .flags = ProceduralMaterial::kKeepPixels,
                                                 .loadingBehavior = ProceduralMaterial::kBakeAndKeep});
    Finish();
    material->Clone(*material); // shares the texture, and has no part in the following
    StoreAndLoad({texture});
    texture = Get<ProceduralTexture>(1);
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->GetUploadState(), ProceduralTexture::kBaked);
    texture->UnloadFromGfxDevice(false);
    texture->SetFilterMode(kTexFilterTrilinear);
    texture->UploadToGfxDevice();
    EXPECT_EQ(GetPixel(*texture), 0x33333333u);
    EXPECT_EQ(texture->GetDataWidth(), 4);
    EXPECT_EQ(texture->GetSettings().filterMode, kTexFilterTrilinear);
}
