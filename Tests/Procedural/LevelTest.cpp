/*
 * Writes procedural materials, packages, textures and pictures into files in memory, destroys the
 * originals and loads a level, so that the objects are read back through the preload manager. The
 * tests build their objects with the helpers of ProceduralWorld, hand them to StoreAndLoad and
 * fetch the loaded ones with Get. Pointers from before StoreAndLoad dangle afterwards, so a test
 * must look up again whatever it goes on using.
 */
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Serialize/Load/PreloadLevelOperation.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Tests/Procedural/ProceduralWorld.h"
#include "Tests/Support/FilesInMemory.h"

/// Procedural materials that come from a level's files, read on the loading thread.
struct ProceduralLevels : ProceduralWorld {
    // Runs before the files and the members of the base class are destroyed, so the manager goes
    // while they still exist.
    ~ProceduralLevels() override { DeletePreloadManager(); }

    void StoreAndLoad(const std::vector<Object*>& assets) {
        SerializedFileWriter writer;
        for (Object* asset : assets) writer.Add("assets", *asset);
        ASSERT_TRUE(files.Add("assets", writer.Write("assets")));
        // Nothing was added under "level", so the level has no objects of its own and whatever the
        // tests find comes from "assets".
        ASSERT_TRUE(files.Add("level", writer.Write("level")));
        // The originals go before loading starts, so nothing that a test sees afterwards can come
        // from them.
        for (Object* asset : assets) DeleteObjectUnlocked(*asset);
        FreeDestroyedObjects();
        CreateLevelLoadOperation("level", "assets", 0, LevelLoadMode::Additive, true).Release();
        GetPreloadManager().WaitForAllOperations();
    }
    // The ID is the object's place in StoreAndLoad's list, counted from 1: in {first, second,
    // archive, grey, blue, picture}, grey is 4 and blue is 5.
    template <class T> T* Get(int localID) {
        return DynamicCast<T>(InstanceIDMap::Find(files.IDOf("assets", localID)));
    }

    FilesInMemory files;
};

// Finish isn't called, so the images must be there when loading ends. A brightness of 0.2 gives
// 0.2 * 255 = 51 = 0x33 in each byte. The blue picture has no red, and alpha is taken from the
// first channel, hence the alpha of 0 in 0x00FF0000.
TEST_F(ProceduralLevels, HaveTheirImagesOnceTheLevelIsLoaded) {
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
    EXPECT_EQ(GetPixel(*Get<Texture>(5)), 0x00FF0000u);
}

TEST_F(ProceduralLevels, ReadTexturesWhosePixelsAreOnlyInTheirFile) {
    auto* picture = CreateObjectAsleep<Texture2D>();
    picture->InitTexture(2, 2, RGBA32);
    picture->SetPixels(0, 0, 2, 2, std::vector<ColorRGBAf>(4, {0, 0, 1, 1}), 0);
    SerializedBytes bytes;
    WriteObjectToVector(*picture, bytes);
    // That is 4 bytes for the length of the name, 4 * 4 for the numbers and 1 for the flag.
    constexpr size_t kIsReadable = 21; // offset of m_IsReadable, after the empty name, four numbers and a flag
    // Stops the test if the layout has changed, as the next line might then clear a byte of
    // another field.
    ASSERT_EQ(bytes[kIsReadable], 1);
    bytes[kIsReadable] = 0;
    ReadObjectFromVector(*picture, bytes);
    ProceduralTexture* blue = MakeTexture({.uid = 24});
    ProceduralMaterial* material = MakeMaterial({.textures = {blue},
                                                 .inputs = {{.name = "", .uid = 14, .kind = 5, .type = 8}},
                                                 .loadingBehavior = ProceduralMaterial::kDoNothing});
    StoreAndLoad({material, archive, blue, picture});
    picture = Get<Texture2D>(4);
    ASSERT_TRUE(picture);
    // With pixels in memory, the rest of the test would not show that they are read from the file.
    ASSERT_FALSE(picture->HasPixels());
    Get<ProceduralMaterial>(1)->SetInputTexture("", picture);
    Get<ProceduralMaterial>(1)->RebuildTextures();
    Finish();
    EXPECT_EQ(GetPixel(*Get<Texture>(3)), 0x00FF0000u);
    EXPECT_EQ(GetPixel(*picture), 0xFFFF0000u);
    // What was read for the material isn't kept in the picture.
    EXPECT_FALSE(picture->HasPixels());
}

TEST_F(ProceduralLevels, StoredImagesCanBeReadAgain) {
    ProceduralTexture* texture = MakeTexture({.uid = 21});
    ProceduralMaterial* material = MakeMaterial({.textures = {texture},
                                                 .inputs = {{"brightness", 11, 0, 0.2f}},
                                                 .flags = ProceduralMaterial::kKeepPixels,
                                                 .loadingBehavior = ProceduralMaterial::kBakeAndKeep});
    Finish();
    material->Clone(*material); // shares the texture without claiming it
    // Only the texture is stored, without a material that could make its image anew.
    StoreAndLoad({texture});
    texture = Get<ProceduralTexture>(1);
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->GetUploadState(), ProceduralTexture::kBaked);
    // The upload below has to bring back the stored image, but with the filter mode that was set
    // in between.
    texture->UnloadFromGfxDevice(false);
    texture->SetFilterMode(kTexFilterTrilinear);
    texture->UploadToGfxDevice();
    EXPECT_EQ(GetPixel(*texture), 0x33333333u);
    EXPECT_EQ(texture->GetDataWidth(), 4);
    EXPECT_EQ(texture->GetSettings().filterMode, kTexFilterTrilinear);
}

TEST_F(ProceduralLevels, StoredImagesOutliveTheirFile) {
    ProceduralTexture* texture = MakeTexture({.uid = 21});
    ProceduralMaterial* maker = MakeMaterial(
        {.textures = {texture}, .inputs = {{"brightness", 11, 0, 0.2f}}, .flags = ProceduralMaterial::kKeepPixels});
    Finish();
    // The image stays in the texture, which the stored material below refers to without having
    // made it.
    DestroyObjectChecked(maker);
    StoreAndLoad(
        {MakeMaterial({.textures = {texture}, .loadingBehavior = ProceduralMaterial::kBakeAndDiscard}), texture});
    texture = Get<ProceduralTexture>(2);
    ASSERT_TRUE(texture);
    GetPersistentManager().ForgetFileInstanceIDs("assets"); // as when an asset bundle is unloaded
    Texture::SetGlobalMipLimit(1, true);
    Texture::SetGlobalMipLimit(0, true);
    // The image must survive both changes of the limit at its full width of 4, although the file's
    // IDs are forgotten.
    EXPECT_EQ(GetPixel(*texture), 0x33333333u);
    EXPECT_EQ(texture->GetDataWidth(), 4);
}
