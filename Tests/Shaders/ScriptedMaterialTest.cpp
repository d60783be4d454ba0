/*
 * Drives shaders, textures and materials through the script API and checks that the calls reach
 * the engine's objects and that null arguments end in a report or an exception.
 */
#include "Runtime/Bindings/Shaders/BindShaders.h"
#include "Runtime/Bindings/Textures/BindTextures.h"
#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include "Tests/Support/TestGfxDevice.h"
#include "Tests/Support/TestShaders.h"
#include <gmock/gmock.h>

namespace UlmarEngine {
TEST(ScriptedMaterials, ReachTheEngine) {
    // Declared first, so the device is there while the world starts and is destroyed after it.
    TestGfxDevice device;
    ScriptWorld world({RegisterTextures, BindTextures, RegisterShaders, BindShaders});
    MakeShader(R"(Shader "Specular" { Properties { _Color ("", Color) = (1, 0, 0, 1) _MainTex ("", 2D) = "" {} }
                  SubShader { Tags { "Queue" = "Overlay" } Pass {} } })");
    EXPECT_TRUE(Shader::Find("Nothing") == nullptr);
    // This name must lead to the Specular shader above: the queue of 4000 comes from its Overlay
    // tag and the red of 1 from its _Color default.
    const Ref<Shader> shader = Shader::Find(" Glossy");
    const Ref<Material> material = Script::New<Material>(shader);
    EXPECT_TRUE(material->shader() == shader);
    EXPECT_EQ(material->renderQueue(), 4000);
    EXPECT_EQ(material->color().r, 1);

    const Ref<Texture> texture = Script::New<Texture2D>(4, 4);
    material->SetMainTexture(texture);
    material->SetTextureOffset("_MainTex", {1, 2});
    material->EnableKeyword("A");
    EXPECT_EQ(material->shaderKeywords()[0].Utf8(), "A");
    const Ref<Material> copy = Script::New<Material>(material);
    EXPECT_TRUE(copy->mainTexture() == texture);
    EXPECT_EQ(copy->GetTextureOffset("_MainTex").y, 2);

    copy->SetTexture(-2, texture); // has the tag of a built-in name, with an index past the table
    EXPECT_FALSE(copy->HasProperty(-2));
    // A null source is only reported, whereas a null shader makes the constructor below throw.
    copy->CopyPropertiesFromMaterial(nullptr);
    EXPECT_THAT(TakeReports(), testing::ElementsAre("Trying to copy properties from null material."));
    EXPECT_THROW(Script::New<Material>(Ref<Shader>()), NullReferenceException);
}
} // namespace UlmarEngine
