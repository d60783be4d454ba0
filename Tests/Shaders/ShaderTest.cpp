/*
 * Checks what becomes of shader text once it is parsed: which sub-shader serves each render path,
 * which passes survive on the device, and where replacements come from. A sub-shader can lose
 * passes, borrow them from other shaders by UsePass or Fallback, or give way to the error shader,
 * so the tests compare pass pointers and recorded device calls. The later cases cover lifetime:
 * destroying a shader that shares passes, loading a stored one, failing in a draw and reloading
 * while a material is in use.
 */
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Shaders/ShaderGlobals.h"
#include "Tests/Shaders/ShaderWorld.h"

using namespace ShadeWork;

namespace {
struct Shaders : ShaderWorld {
    static std::string PassOf(const std::string& lightMode, const std::string& statements = "") {
        return R"( Pass { Tags { "LightMode" = ")" + lightMode + "\" } " + statements + " } ";
    }
    static std::string SubShaderOf(const std::string& passes) { return " SubShader { " + passes + " } "; }
    static Shader* MakeAsleep(const std::string& text) {
        auto* shader = CreateObjectAsleep<Shader>();
        shader->SetScript(text);
        return shader;
    }
    const std::string kUnsupported = "BlendOp Max";
    // Magenta: this call in the record shows that the error shader drew.
    const std::string kErrorColor = "SetColor 1 0 1 1";
};
} // namespace

TEST_F(Shaders, ABrokenOneSaysWhereAndDrawsAsTheErrorShader) {
    Material* material = MakeMaterial("Shader \"Broken\" {\n SubShader {\n ?");
    EXPECT_THAT(TakeReports(), ElementsAre("Shader error in 'Broken' at line 3: Parse error: syntax error"));
    EXPECT_THAT(TakePrintedText(), HasSubstr("WARNING: Shader Unsupported: 'Broken' - Setting to default shader.\n"));
    Shader* shader = material->GetShader();
    EXPECT_FALSE(shader->IsSupported());
    EXPECT_THAT(Apply(material), Contains(kErrorColor));

    // The broken shader borrows the runtime shader of the error shader. Without it there is
    // nothing to draw with, and SetPass must return null.
    DestroyObjectChecked(Shader::GetErrorShader());
    FreeDestroyedObjects();
    EXPECT_EQ(shader->GetRuntimeShader(), nullptr);
    EXPECT_EQ(material->SetPass(0), nullptr);

    EXPECT_TRUE(shader->UpdateScript(OnePass("Color (1, 1, 0, 0)")));
    EXPECT_STREQ(shader->GetName(), "Test");
    EXPECT_THAT(Apply(material), Contains("SetColor 1 1 0 0"));
}

TEST_F(Shaders, EachRenderPathChoosesItsSubShader) {
    const std::string vertex = PassOf("Vertex"), forward = PassOf("ForwardBase"), always = PassOf("Always");
    // One entry for each render path gives the chosen sub-shader, or -1. A lone Always pass serves
    // paths 0 and 2, but next to a ForwardBase pass it no longer serves path 0.
    EXPECT_THAT(Load(SubShaderOf(always)).pathSubShader, ElementsAre(0, -1, 0, -1));
    EXPECT_THAT(Load(SubShaderOf(always + forward)).pathSubShader, ElementsAre(-1, -1, 0, -1));
    EXPECT_THAT(Load(SubShaderOf(forward) + SubShaderOf(vertex + forward)).pathSubShader, ElementsAre(1, -1, 0, -1));
    EXPECT_THAT(
        Load(SubShaderOf(vertex) + SubShaderOf(forward + PassOf("VertexLM") + PassOf("PrePassBase"))).pathSubShader,
        ElementsAre(0, 1, -1, -1));
}

TEST_F(Shaders, TheActiveSubShaderKeepsTheLODLimitAndGivesTheTags) {
    const std::string body = R"(SubShader { LOD 600 Tags { "Kind" = "Rich" } Pass {} }
        SubShader { LOD 300 Tags { "Queue" = "Transparent+1" "IgnoreProjector" = "TRUE" } Pass {} })";
    // LOD 600 is over the limit, so sub-shader 1 is active and gives the queue: Transparent is
    // 3000, plus 1.
    SetGlobalMaximumLOD(300);
    Material* material = MakeMaterial(Text(body));
    const RuntimeShader& shader = *material->GetShader()->GetRuntimeShader();
    EXPECT_EQ(shader.activeSubShader, 1);
    EXPECT_EQ(shader.queue, 3001);
    EXPECT_EQ(shader.GetSubShaderQueue(0), 3001);
    EXPECT_TRUE(shader.ignoreProjector);
    // With true only the active sub-shader is asked, with false the others too. The lower-case
    // kind finds Kind, so case does not matter.
    EXPECT_EQ(material->GetTag("kind", true, "none"), "none");
    EXPECT_EQ(material->GetTag("kind", false, "none"), "Rich");
    EXPECT_EQ(material->GetShader()->FindSubShaderWithTag(TagMap::GetTagID("Kind"), TagMap::GetTagID("Rich")), 0);

    // Both LODs are now over the limit: no path gets a sub-shader, yet activeSubShader stays a
    // valid index.
    SetGlobalMaximumLOD(100);
    EXPECT_EQ(Load(body).activeSubShader, 0);
    EXPECT_THAT(Load(body).pathSubShader, testing::Each(-1));

    EXPECT_EQ(Load(R"(SubShader { Tags { "Queue" = "Foo" } Pass {} })").queue, 2000);
    EXPECT_THAT(TakeReports(), testing::Each("Undefined Queue: 'Foo'"));
}

TEST_F(Shaders, ShadowPassesAreFoundInAnySubShader) {
    Shader* shader = MakeShader(Text(SubShaderOf(PassOf("ForwardAdd", R"(Tags { "ShadowSupport" = "false" })")) +
                                     SubShaderOf(R"(Tags { "ForceNoShadowCasting" = "True" })" + PassOf("Always")) +
                                     SubShaderOf(PassOf("ShadowCollector") + PassOf("ShadowCaster"))));
    EXPECT_TRUE(shader->GetRuntimeShader()->GetSubShader(0).forwardAddShadows);
    // Sub-shader 0 has no caster and borrows pass 1 of sub-shader 2. Sub-shader 1 forbids casting
    // and gets null, but still finds a collector.
    EXPECT_EQ(shader->GetShadowCasterPass(0), shader->GetPass(2, 1));
    EXPECT_EQ(shader->GetShadowCasterPass(1), nullptr);
    EXPECT_EQ(shader->GetShadowCollectorPass(1), shader->GetPass(2, 0));
}

TEST_F(Shaders, UnsupportedPassesCostTheirSubShaderUnlessTheyAreOptional) {
    const RuntimeShader& shader = Load(
        SubShaderOf(PassOf("Always") + PassOf("Vertex", kUnsupported)) +
        SubShaderOf(PassOf("ShadowCaster", kUnsupported) + PassOf("VertexLMRGBM", kUnsupported) + PassOf("Vertex")));
    // The failed Vertex pass takes the first sub-shader with it, so the second moves to index 0.
    // That one loses only passes it can do without, and its Vertex pass, written third, becomes
    // pass 0.
    ASSERT_EQ(shader.subShaders.size(), 1u);
    const SubShader& subShader = shader.GetSubShader(0);
    EXPECT_EQ(subShader.passes.size(), 2u);
    EXPECT_EQ(subShader.passCount, 1);
    EXPECT_EQ(subShader.GetPass(0).lightMode, kLightModeVertex);
    EXPECT_EQ(subShader.shadowCasterPass, -1);
}

TEST_F(Shaders, WithoutFixedFunctionAShadowAloneGetsTheDefaultPass) {
    Load(SubShaderOf(PassOf("Always"))); // loads the error shader too
    // Switched off only now, so that the error shader was parsed while fixed function was still
    // supported.
    gGraphicsCaps.supportsFixedFunction = false;
    Shader* shader = MakeShader(Text(SubShaderOf(PassOf("Always", "Name \"a\"") + PassOf("ShadowCaster", Programs()))));
    EXPECT_THAT(TakePrintedText(), AllOf(HasSubstr("Pass 'A' has no shader programs (Fixed-Function not supported)"),
                                         HasSubstr("Pass 'A' removed."), HasSubstr("Inserting default pass.")));
    // The default pass is the error shader's own pass object, put at index 0 in place of the
    // removed one, so the shadow caster stays pass 1.
    EXPECT_EQ(shader->GetPass(0, 0), Shader::GetErrorShader()->GetPass(0, 0));
    EXPECT_EQ(shader->GetShadowCasterPass(0), shader->GetPass(0, 1));

    Load(SubShaderOf(PassOf("Always")));
    EXPECT_THAT(TakePrintedText(), HasSubstr("All passes removed"));
    Load(SubShaderOf(PassOf("Always") + PassOf("Always", Programs())));
    EXPECT_THAT(TakePrintedText(), HasSubstr("Has unsupported passes"));
}

TEST_F(Shaders, FallbacksAndUsedPassesAreSharedAndOutliveTheirUsers) {
    Shader* source = MakeShader(Text(R"(SubShader { Pass { Name "Base")" + Programs() + "} }", "Lib/Source"));
    // Pass names are kept in upper case, so Lib/Source/Base finds nothing, and only the third
    // UsePass works. Its sub-shader and the one from the fallback make two.
    Shader* user = MakeShader(Text(R"(SubShader { UsePass "Lib/Source/Base" } SubShader { UsePass "/BASE" }
        SubShader { UsePass "Lib/Source/BASE" } Fallback "Lib/Source" Dependency "D" = "Lib/Source")"));
    EXPECT_THAT(TakePrintedText(), HasSubstr("UsePass 'Lib/Source/Base' finds no pass"));
    EXPECT_EQ(user->GetRuntimeShader()->subShaders.size(), 2u);
    EXPECT_EQ(user->GetPass(0, 0), source->GetPass(0, 0));
    EXPECT_EQ(user->GetPass(1, 0), source->GetPass(0, 0));
    EXPECT_EQ(user->GetDependency("D"), source);
    EXPECT_THAT(user->GetDependencies(), ElementsAre(source));

    // The pass is shared, so destroying the user must leave it usable for the source.
    DestroyObjectChecked(user);
    FreeDestroyedObjects();
    EXPECT_THAT(Apply(Material::CreateMaterial(source, 0)), Contains("SetShadersThreadable 1 1"));

    Load(R"(SubShader { Pass {} } Fallback "Gone" Dependency "D" = "Lost")");
    EXPECT_THAT(TakePrintedText(), HasSubstr("Shader 'Test': fallback shader 'Gone' not found\n"
                                             "Shader 'Test': dependency 'D' shader 'Lost' not found\n"));
}

TEST_F(Shaders, AStoredOneFindsItsFallbackOnlyInItsListAndParsesItOnDemand) {
    MakeShader(Text("SubShader { Pass {} Pass {} }", "Alpha/Diffuse")); // found only through the ScriptMapper
    Shader* fallback = MakeAsleep(Text("SubShader { Pass {} }", "Transparent/Diffuse"));
    Shader* written = MakeAsleep(Text(R"(Fallback "Alpha/Diffuse")"));
    // The first entry leads to no object and must be passed over. The second answers to
    // Alpha/Diffuse under another name, and is preferred to the shader of that exact name, which
    // is not in the list.
    written->SetBakedDependencies({PPtr<Shader>(InstanceID(-4242)), fallback});
    SerializedBytes bytes;
    WriteObjectToVector(*written, bytes);
    EXPECT_THAT(std::span(bytes).last(4), ElementsAre(1, 0, 0, 0));

    auto* read = CreateObjectAsleep<Shader>();
    ReadObjectFromVector(*read, bytes);
    // Woken before its fallback, so the fallback has to be parsed when this shader needs it.
    read->AwakeAfterLoad(kAwakeFromFileThreaded);
    fallback->AwakeAfterLoad(kAwakeFromFileThreaded);
    EXPECT_STREQ(read->GetName(), "Test");
    EXPECT_EQ(read->GetPass(0, 0), fallback->GetPass(0, 0));
}

TEST_F(Shaders, ShadersMayReferToEachOtherInACycle) {
    Shader* first = MakeShader(Text(R"(SubShader { Pass { Name "P" } } Fallback "B")", "A"));
    Shader* second = MakeShader(Text(R"(SubShader { UsePass "A/P" } SubShader { Pass {} } Fallback "A")", "B"));
    RecreateGraphicsResources(kShaderResources); // now each can find the other
    EXPECT_TRUE(first->IsSupported());
    EXPECT_TRUE(second->IsSupported());
    EXPECT_THAT(TakePrintedText(), HasSubstr("not found"));
}

TEST_F(Shaders, ProgramsThatFailInADrawAreReleasedBetweenFrames) {
    const std::string text = OnePass(R"(Program "fp" { SubProgram { "!!GLES" } })");
    Material *material = MakeMaterial(text), *doomed = MakeMaterial(text);
    // The shader of material fails in two draws before the release runs, so a repeated failure
    // must do no harm.
    for (Material* each : {doomed, material, material}) EXPECT_THAT(Apply(each), Contains("SetShadersThreadable 0 0"));
    EXPECT_TRUE(material->GetShader()->IsSupported());
    // This shader goes away while its failure still waits for the release, which must cope with
    // its absence.
    DestroyObjectChecked(doomed->GetShader());

    gPlayerLoopCallbacks.releaseQueuedShaders();
    EXPECT_FALSE(material->GetShader()->IsSupported());
    EXPECT_THAT(Apply(material), Contains(kErrorColor));
    EXPECT_THAT(Apply(doomed), Contains(kErrorColor));
}

TEST_F(Shaders, AReloadKeepsTheMaterialsStates) {
    Material* material = MakeMaterial(OnePass("Cull [_Cull]" + Programs(), R"(_Cull ("", Float) = 2)"));
    material->SetFloat(Name("_Cull"), 1);
    const Pass* errorPass = Shader::GetErrorShader()->GetPass(0, 0);
    // The reference keeps the old pass alive, so a new pass cannot get its address and make the
    // comparison below fail by chance.
    const CountedRef<Pass> oldPass = material->GetShader()->GetRuntimeShader()->GetSubShader(0).passes[0];
    RecreateGraphicsResources(kShaderResources);
    EXPECT_NE(material->GetShader()->GetPass(0, 0), oldPass.get());
    EXPECT_EQ(Shader::GetErrorShader()->GetPass(0, 0), errorPass);
    // The 1 is the material's own _Cull, not the default of 2.
    EXPECT_THAT(Apply(material), Contains("SetRasterState 1"));
}
