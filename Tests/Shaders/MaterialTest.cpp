/*
 * Sets values on materials and checks where they end up. Saved properties are written to bytes and
 * outlive a change of shader, while the property sheet is built for the current shader and read
 * when a pass is set. Copies, keywords and shadow hashes each use their own part of this data. The
 * fixture's shader declares five properties; `_Extra` is not among them.
 */
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Tests/Shaders/ShaderWorld.h"
#include "Tests/Support/StoredBytes.h"

namespace {
struct Materials : ShaderWorld {
    const std::string properties = R"(_Stencil ("", Float) = 3 _Cutoff ("", Range(0, 1)) = 0.5
        _Color ("", Color) = (1, 1, 1, 1) _Wind ("", Vector) = (1, 2, 3, 4) _MainTex ("", 2D) = "white" {})";
    // Initialized from the text above, so it has to be declared after it.
    Material* material = MakeMaterial(OnePass("", properties));
    const Name color{"_Color"}, wind{"_Wind"}, cutoff{"_Cutoff"}, mainTex{"_MainTex"}, extra{"_Extra"};
};
} // namespace

TEST_F(Materials, SaveEveryDeclaredPropertySortedByName) {
    Shader* shader = material->GetShader();
    material->SetFloat(extra, 1);
    material->EnableKeyword("A");
    material->EnableKeyword("A");
    StoredBytes expected;
    // The keyword was enabled twice but is stored once, and the undeclared `_Extra` is not stored
    // at all.
    expected.Add("Test").AddReference(shader).Add(1).Add("A").Add(-1);
    // A texture that was never set is saved as a null reference, not as the shader's default
    // "white".
    expected.Add(1).Add("_MainTex").AddReference(nullptr).Add(Vector4f{1, 1, 0, 0});
    expected.Add(2).Add("_Cutoff").Add(0.5f).Add("_Stencil").Add(3.f);
    expected.Add(2).Add("_Color").Add(Vector4f{1, 1, 1, 1}).Add("_Wind").Add(Vector4f{1, 2, 3, 4});
    SerializedBytes bytes;
    WriteObjectToVector(*material, bytes);
    EXPECT_EQ(bytes, expected.bytes);

    // This material never built its properties, yet must write the same bytes, with the values
    // taken from the shader's declarations.
    auto* neverBuilt = CreateObjectAsleep<Material>();
    neverBuilt->SetName("Test");
    neverBuilt->SetStoredShader(shader);
    neverBuilt->SetShaderKeywords({"A"});
    SerializedBytes neverBuiltBytes;
    WriteObjectToVector(*neverBuilt, neverBuiltBytes);
    EXPECT_EQ(neverBuiltBytes, expected.bytes);
}

TEST_F(Materials, AreReadWithoutInterningAndMayWakeBeforeTheirShader) {
    auto* shader = CreateObjectAsleep<Shader>();
    shader->SetScript(OnePass("", R"(_Fresh ("", Float) = 0)"));
    StoredBytes stored;
    // `_Fresh` is stored twice, with 1 and then 2, to show which one counts.
    stored.Add("M").AddReference(shader).Add(0).Add(-1).Add(0).Add(2).Add("_Fresh").Add(1.f).Add("_Fresh").Add(2.f).Add(
        0);
    auto* read = CreateObjectAsleep<Material>();
    ReadObjectFromVector(*read, stored.bytes, kOnLoadingThread);
    // Has to come before the Name made below, which would add `_Fresh` to the table itself.
    EXPECT_FALSE(Name::FindByHash(Name::HashName("_Fresh")).IsValid());
    read->AwakeAfterLoad(kAwakeFromFileThreaded);
    EXPECT_EQ(read->GetFloat(Name("_Fresh")), 1); // the first of its name
}

TEST_F(Materials, SaveGammaColorsAndDrawLinearOnes) {
    UseLinearColors();
    // 0.5 follows the sRGB curve, ((0.5 + 0.055) / 1.055)^2.4 = 0.21404, while 2 lies above its
    // range and becomes 2^2.4 = 5.278. Alpha is not converted, nor is `_Wind`, which is declared
    // as a vector.
    material->SetColor(color, {0.5f, 2, 0, 0});
    material->SetColorComponent(color, 2, 0.5f);
    material->SetColorComponent(color, 3, 0.5f);
    material->SetColor(wind, {0.5f, 0, 0, 0});
    // The second round reads a sheet rebuilt from the saved colors, so converting twice or not at
    // all would show.
    for (const char* when : {"set", "rebuilt"}) {
        SCOPED_TRACE(when);
        EXPECT_EQ(material->GetSavedProperties().colors[{"_Color"}], (ColorRGBAf{0.5f, 2, 0.5f, 0.5f}));
        const Vector4f drawn = material->GetProperties()->GetVector(color);
        EXPECT_NEAR(drawn.x, 0.21404f, 1e-5f);
        EXPECT_NEAR(drawn.y, 5.278f, 1e-3f);
        EXPECT_EQ(drawn.z, drawn.x);
        EXPECT_EQ(drawn.w, 0.5f);
        // The color is converted back from the linear value, hence the small error.
        EXPECT_NEAR(material->GetColor(color).r, 0.50001f, 1e-5f);
        EXPECT_EQ(material->GetProperties()->GetVector(wind).x, 0.5f);
        material->BuildProperties();
    }
}

TEST_F(Materials, SavedValuesSurviveAChangeOfShader) {
    Shader* shader = material->GetShader();
    Texture* texture = MakeTexture();
    material->SetTexture(mainTex, texture);
    material->SetTextureScale(mainTex, {2, 3});
    material->SetTextureScaleOffsetComponent(mainTex, 3, 5);
    material->SetFloat(extra, 1);

    material->SetShader(nullptr);
    EXPECT_EQ(material->GetShader(), Shader::GetErrorShader());
    EXPECT_EQ(material->GetFloat(extra), 1);
    // This shader declares nothing. The texture is no longer a property, but its saved scale can
    // still be read.
    material->SetShader(MakeShader(OnePass("")));
    EXPECT_FALSE(material->HasProperty(mainTex));
    EXPECT_EQ(material->GetTextureScale(mainTex), (Vector2f{2, 3}));
    EXPECT_EQ(material->GetTextureScale(extra), (Vector2f{1, 1}));

    material->SetShader(shader);
    EXPECT_FALSE(material->HasProperty(extra));
    EXPECT_EQ(material->GetProperties()->GetTexEnv(mainTex)->textureID, texture->GetTextureID());
    // Scale fills x and y and offset fills z and w, so component 3 set above is the vertical
    // offset.
    EXPECT_EQ(material->GetProperties()->GetVector(Name("_MainTex_ST")), (Vector4f{2, 3, 0, 5}));
}

TEST_F(Materials, EachKindOfCopyCopiesItsOwnSetOfFields) {
    material->SetFloat(cutoff, 0.25f);
    material->SetFloat(extra, 1);
    // Zero is a queue of its own and differs from none being set, where the shader's 2000 applies.
    material->SetCustomRenderQueue(0);
    material->EnableKeyword("A");
    auto describe = [&](Material* copy) {
        return std::tuple(std::string(copy->GetName()), copy->GetFloat(cutoff), copy->GetFloat(extra),
                          copy->GetActualRenderQueue(), copy->GetKeywordSet().mask != 0);
    };
    // Takes the declared values only: the undeclared float, the queue and the keyword stay behind.
    EXPECT_EQ(describe(Material::CreateMaterialCopy(*material, 0)), std::tuple("Test", 0.25f, 0.f, 2000, false));
    // Keeps the queue and keyword too, but not the undeclared float, which is never saved.
    EXPECT_EQ(describe(DuplicateObject(*material)), std::tuple("Test(Clone)", 0.25f, 0.f, 0, true));

    Material* other = MakeMaterial(Text("SubShader { Pass {} }", "Other"));
    // Values arrive even though the target's shader declares none of them, while its name, queue
    // and keywords stay its own. Copying from itself must change nothing.
    other->CopyPropertiesFromMaterial(*material);
    other->CopyPropertiesFromMaterial(*other);
    EXPECT_EQ(describe(other), std::tuple("Other", 0.25f, 1.f, 2000, false));

    const Object* renderer = MakeTexture();
    Material* instance = Material::GetInstantiated(material, renderer);
    EXPECT_EQ(describe(instance), std::tuple("Test (Instance)", 0.25f, 1.f, 0, true));
    // An instance that already belongs to the renderer is returned as it is, not copied again.
    EXPECT_EQ(Material::GetInstantiated(instance, renderer), instance);
    instance->SetFloat(cutoff, 1);
    EXPECT_EQ(material->GetFloat(cutoff), 0.25f);

    // Without a material the instance is made from the shader of this name, so one has to exist.
    MakeShader(Text("SubShader { Pass {} }", "Diffuse"));
    EXPECT_STREQ(Material::GetInstantiated(nullptr, renderer)->GetName(), "Diffuse (Instance)");
}

TEST_F(Materials, TheirKeywordsCountOnlyWhileAPassIsSet) {
    // Only the second variant reads a uniform, so empty program values mean that the first one was
    // selected.
    material = MakeMaterial(OnePass(R"(Program "vp" { SubProgram { "!!GLES" }
        SubProgram { Keywords { "A" "SPOT" } "!!GLES uniform float _Cutoff;" } })",
                                    properties));
    material->EnableKeyword("A");
    Apply(material);
    EXPECT_TRUE(device.programValues[kShaderStageVertex].empty());
    gShaderKeywords.Enable(ShaderKeyword::kSpot);
    Apply(material);
    ASSERT_FALSE(device.programValues[kShaderStageVertex].empty());
    EXPECT_EQ(GpuProgramValueReader(device.programValues[kShaderStageVertex].data()).ReadVector().x, 0.5f);
    // Only SPOT's bit is left: the material's own keyword was taken out again after the pass was
    // set.
    EXPECT_EQ(gShaderKeywords.mask, 1u);

    EXPECT_EQ(material->SetPass(1), nullptr);
    EXPECT_EQ(material->SetPass(0, 1), nullptr);
    EXPECT_EQ(material->SetShadowCasterPass(0), nullptr);
}

TEST_F(Materials, ShadowHashesFollowWhatTheShadowPassReads) {
    EXPECT_EQ(material->GetShadowCasterHash(), 0u);
    // The pass reads the cutoff and texture once through uniforms and once through fixed-function
    // state, and both must count.
    for (const std::string& cutOut : {Programs("uniform float _Cutoff; uniform sampler2D _MainTex;"),
                                      std::string("AlphaTest Greater [_Cutoff] SetTexture [_MainTex] {}")}) {
        Material* first = MakeMaterial(OnePass(R"(Tags { "LightMode" = "ShadowCaster" } )" + cutOut, properties));
        Material* second = Material::CreateMaterialCopy(*first, 0);
        EXPECT_NE(first->SetShadowCasterPass(0), nullptr);
        second->SetColor(color, {});
        // The colors differ, but the shadow pass does not read them, so the two can share a hash.
        EXPECT_EQ(first->GetShadowCasterHash(), second->GetShadowCasterHash());
        second->SetFloat(cutoff, 0);
        EXPECT_NE(first->GetShadowCasterHash(), second->GetShadowCasterHash());
        // Makes the cutoffs equal again, which leaves the texture as the only difference that the
        // pass reads.
        first->SetFloat(cutoff, 0);
        first->SetTexture(mainTex, MakeTexture());
        EXPECT_NE(first->GetShadowCasterHash(), second->GetShadowCasterHash());
    }
}

TEST_F(Materials, WithoutARunTimeShaderOnlySavedValuesChange) {
    DestroyObjectChecked(material->GetShader());
    // The error shader has to go as well, or the material would fall back on it.
    DestroyObjectChecked(Shader::GetErrorShader());
    material->InvalidateProperties();
    material->SetFloat(cutoff, 1);
    material->SetColor(color, {});
    material->SetMatrix(extra, {});
    material->SetTexture(mainTex, nullptr);
    material->SetTextureOffset(mainTex, {1, 2});
    EXPECT_EQ(material->GetSavedProperties().floats[{"_Cutoff"}], 1);
    // The saved value is 1, but without a shader there is no sheet to read it from.
    EXPECT_EQ(material->GetFloat(cutoff), 0);
    EXPECT_EQ(material->GetTextureOffset(mainTex), (Vector2f{1, 2}));
    EXPECT_FALSE(material->HasProperty(cutoff));
    EXPECT_EQ(material->GetPassCount(), 0);
    EXPECT_EQ(material->SetPass(0), nullptr);
}
