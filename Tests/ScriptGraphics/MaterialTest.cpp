// The script side of materials, textures and sprites, with a fake engine that records calls.
#include "ScriptApi/Graphics/Material.h"
#include "Runtime/Bindings/Shaders/BindShaders.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Graphics/RenderTexture.h"
#include "ScriptApi/Graphics/Sprite.h"
#include "Tests/Support/CallLog.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>
#include <map>

using namespace CallLog;
using namespace UlmarEngine;

namespace {
// What the fakes were told, by property number or name. Setter and getter of a color share one
// map, so a test can set by name and read by number.
std::map<int32_t, Color> s_Colors;
std::map<int32_t, float> s_Floats;
std::map<std::string, Vector2> s_Offsets;

/// Lets the script half pass for one with an engine half. References own it, since there is no engine to do so.
void MakeAlive(Object& object) {
    object.Record().instanceID = -1;
    object.Record().counted = true;
}
// Binds each engine function by its full script name. The plus sign turns a lambda into a plain
// function pointer, which is why none of them captures anything and all results go to static
// variables or the call log.
void BindFakes(NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Material::Internal_CreateWithShader",
        +[](Material* self, const Ref<Shader>&) { MakeAlive(*self); });
    binder.Bind(
        "UlmarEngine.Material::INTERNAL_CALL_SetColor",
        +[](Material*, int32_t nameID, const Color& color) { s_Colors[nameID] = color; });
    binder.Bind(
        "UlmarEngine.Material::GetColor", +[](const Material*, int32_t nameID) { return s_Colors[nameID]; });
    binder.Bind(
        "UlmarEngine.Material::SetFloat", +[](Material*, int32_t nameID, float value) { s_Floats[nameID] = value; });
    binder.Bind(
        "UlmarEngine.Material::INTERNAL_CALL_SetTextureOffset",
        +[](Material*, const String& name, const Vector2& offset) { s_Offsets[name.Utf8()] = offset; });

    binder.Bind(
        "UlmarEngine.Texture2D::Internal_Create",
        +[](Texture2D* self, int32_t width, int32_t height, int32_t format, bool mipmap, bool linear, void* native) {
            // Throws before recording and before MakeAlive, so a failed creation leaves neither a
            // log entry nor a living texture.
            if (width < 1) throw UlmarException("Failed to create texture because of invalid parameters.");
            Record("Create", width, height, format, mipmap, linear, native != nullptr);
            MakeAlive(*self);
        });
    // The size is fixed at 4x2, whatever was asked for at creation. The tests make their textures
    // with that size, so that the checks against it agree.
    binder.Bind(
        "UlmarEngine.Texture::Internal_GetWidth", +[](const Texture*) -> int32_t { return 4; });
    binder.Bind(
        "UlmarEngine.Texture::Internal_GetHeight", +[](const Texture*) -> int32_t { return 2; });
    // Differs from the width of other textures, which shows whose function was called.
    binder.Bind(
        "UlmarEngine.RenderTexture::Internal_GetWidth", +[](const RenderTexture*) -> int32_t { return 640; });
    binder.Bind(
        "UlmarEngine.Texture2D::GetPixels",
        +[](const Texture2D*, int32_t x, int32_t y, int32_t width, int32_t height, int32_t miplevel) {
            Record("GetPixels", x, y, width, height, miplevel);
            // The pixels don't matter here, only the arguments that were recorded.
            return Array<Color>();
        });
    binder.Bind(
        "UlmarEngine.Texture2D::Apply", +[](Texture2D*, bool updateMipmaps, bool makeNoLongerReadable) {
            Record("Apply", updateMipmaps, makeNoLongerReadable);
        });
    binder.Bind(
        "UlmarEngine.Sprite::INTERNAL_CALL_Create",
        +[](const Ref<Texture2D>&, const Rect& rect, const Vector2&, float pixelsPerUnit, uint32_t extrude,
            int32_t meshType, const Vector4&) {
            Record("Sprite", rect, pixelsPerUnit, extrude, meshType);
            return Ref<Sprite>();
        });
}
} // namespace

TEST(ScriptMaterial, PropertiesGoByNameOrNumber) {
    ScriptWorld world({BindShaders, [] { BindNatives(BindFakes); }});
    const int32_t id = Shader::PropertyToID("_Wetness");
    EXPECT_EQ(Shader::PropertyToID("_Wetness"), id);
    EXPECT_NE(Shader::PropertyToID("_Dryness"), id);
    EXPECT_EQ(Shader::PropertyToID(nullptr), -1);

    const auto material = New<Material>(Ref<Shader>());
    ASSERT_TRUE(material);
    // A vector is passed on as a color with the same four components: the fake of SetColor is the
    // only one that fills the map GetColor reads. The name used here and the number used below
    // lead to the same entry.
    material->SetVector("_Wetness", {1, 2, 3, 4});
    EXPECT_TRUE(material->GetColor(id).Equals(Color(1, 2, 3, 4)));
    // An integer is handed to the engine as a float, through SetFloat.
    material->SetInt("_Wetness", 3);
    EXPECT_EQ(s_Floats[id], 3);
    // Without a name the color goes to "_Color", which is also what color() reads.
    material->SetColor(Color::red());
    EXPECT_TRUE(material->GetColor("_Color").Equals(Color::red()));
    EXPECT_TRUE(material->color().Equals(Color::red()));
    material->SetMainTextureOffset({0.5f, 0});
    EXPECT_EQ(s_Offsets["_MainTex"].x, 0.5f);
    EXPECT_FALSE(New<Material>()); // there is nothing to make it from
}

TEST(ScriptTexture, SizesAndDefaults) {
    ScriptWorld world({[] { BindNatives(BindFakes); }});
    const auto texture = New<Texture2D>(4, 2);
    texture->GetPixels();
    texture->GetPixels(2);
    texture->Apply();
    // The defaults show up in the log: format 5, with mipmaps, not linear, no native texture.
    // GetPixels() asks for the whole of level 0. Level 2 of a 4x2 texture would be 4 >> 2 = 1 wide
    // and 2 >> 2 = 0 high, and the height is raised to 1. Apply updates the mipmaps and keeps the
    // texture readable.
    EXPECT_EQ(TakeCalls(),
              "Create 4 2 5 True False False; GetPixels 0 0 4 2 0; GetPixels 0 0 1 1 2; Apply True False; ");
    EXPECT_THROW(New<Texture2D>(0, 2), UlmarException);
    RenderTexture screen;
    // Asked through the base class, the size must still come from the render texture's own
    // function; otherwise it would be 4.
    EXPECT_EQ(static_cast<Texture&>(screen).width(), 640);
}

TEST(ScriptSprite, StaysInsideItsTexture) {
    ScriptWorld world({[] { BindNatives(BindFakes); }});
    const auto texture = New<Texture2D>(4, 2);
    // Drops the entry of the texture's creation, so that the next check sees the sprite alone.
    TakeCalls();
    Sprite::Create(texture, {0, 0, 4, 2}, {}, 100);
    // A rectangle that ends exactly at the texture's edge, 0 + 4 = 4, is accepted. The last two
    // numbers are the defaults for extrude and mesh type.
    EXPECT_EQ(TakeCalls(), "Sprite (x: 0, y: 0, width: 4, height: 2) 100 0 1; ");
    EXPECT_FALSE(Sprite::Create(nullptr, {0, 0, 4, 2}, {}, 100));
    try {
        // Reaches one pixel too far: 1 + 4 = 5, but the texture is 4 wide.
        Sprite::Create(texture, {1, 0, 4, 2}, {}, 100);
        ADD_FAILURE();
    } catch (const ArgumentException& exception) {
        EXPECT_STREQ(exception.what(),
                     "Could not create sprite (1.000000, 0.000000, 4.000000, 2.000000) from a 4x2 texture.");
    }
}
