/*
 * Loads short shader texts and follows their passes from parsing to the device. Some tests apply a
 * material and compare the calls that the device recorded; others look at the loaded pass, the
 * selected program variant or whether the shader is supported. Capabilities, fog mode, keywords
 * and the global property sheet are shared state that changes these results, so tests set them
 * before they load or apply. Tests that count allocations free the object model before shutting
 * down the memory system.
 */
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/Modules/ICameras.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Shaders/Passes/GrabPass.h"
#include "Runtime/Shaders/Passes/StateDescriptions.h"
#include "Runtime/Shaders/ShaderGlobals.h"
#include "Tests/Shaders/ShaderWorld.h"
#include "Tests/Support/CountAllocations.h"

using namespace ShadeWork;

namespace {
struct Passes : ShaderWorld {
    static Pass& LoadPass(const std::string& statements, const std::string& properties = "") {
        return *MakeShader(OnePass(statements, properties))->GetPass(0, 0);
    }
    static bool IsSupported(const std::string& statements) { return MakeShader(OnePass(statements))->IsSupported(); }
};

// Stands in for the camera module while it lives: the constructor registers it and the destructor
// removes it. Only the grab source matters here, and a test can change its width to make a grab
// fail.
struct GrabbingCamera : ICameras {
    GrabbingCamera() { SetICameras(this); }
    ~GrabbingCamera() override { SetICameras(nullptr); }
    bool GetGrabSource(GrabSource& source) override {
        source.pixelRect = {0, 0, width, 32};
        source.targetRect = {1, 2, 32, 32};
        return true;
    }
    Rectf GetWindowRect() override { return {}; }
    std::vector<InstanceID> GetCameras() override { return {}; }
    bool Has(InstanceID) override { return false; }
    View GetView(InstanceID) override { return {}; }
    void SetView(InstanceID, const View&) override {}
    Rectf GetPixelRect(InstanceID) override { return {}; }
    bool IsOrthographic(InstanceID) override { return false; }
    float width = 32;
};
} // namespace

TEST_F(Passes, TellTheDeviceTheirState) {
    Material* material = MakeMaterial(OnePass("Blend SrcAlpha One ZWrite Off Cull Front AlphaTest Greater [_Cutoff] "
                                              "Color [_Color] Stencil { Ref 3 Comp Equal CompFront Less }",
                                              R"(_Cutoff ("", Float) = 0.5 _Color ("", Color) = (1, 2, 3, 4))"));
    // The list is exact, so it also fixes the order of the calls. The bracketed names have been
    // replaced by the material's values: 0.5 for the cutoff and 1 2 3 4 for the color.
    EXPECT_THAT(Apply(material), ElementsAre("DisableFog", "SetShadersThreadable 0 0", "SetFFLighting 0 0 0",
                                             "SetColor 1 2 3 4", "SetBlendState 5 1 15 5 0.5", "SetDepthState 0 4",
                                             "SetRasterState 1", "SetStencilState 1 2 3", "SetTextureCombiners"));
    // The same material follows the new global fog mode without being rebuilt, and with the
    // stencil flag off it makes no stencil call at all.
    SetGlobalFogMode(kFogExp);
    ShaderStencilEnabled = false;
    EXPECT_THAT(Apply(material), AllOf(Contains("EnableFog 2"), Not(Contains(HasSubstr("Stencil")))));
    // The global fog mode is still on here, but the pass's own setting wins.
    EXPECT_THAT(Apply(MakeMaterial(OnePass("Fog { Mode Off }"))), Contains("DisableFog"));
}

TEST_F(Passes, StatesFollowEachMaterialAndUndeclaredGlobals) {
    Material* first = MakeMaterial(OnePass("Cull [_Cull]", R"(_Cull ("", Float) = 1)"));
    Material* second = Material::CreateMaterialCopy(*first, 0);
    // An out-of-range value still gives a usable mode: 12.7 reaches the device as 2.
    second->SetFloat(Name("_Cull"), 12.7f);
    EXPECT_THAT(Apply(first), Contains("SetRasterState 1"));
    EXPECT_THAT(Apply(second), Contains("SetRasterState 2"));

    Material* undeclared = MakeMaterial(OnePass("ZWrite [_Write]"));
    EXPECT_THAT(Apply(undeclared), Contains("SetDepthState 0 4"));
    // A name that the shader does not declare is looked up in the global sheet. Half is enough to
    // switch depth writes on, so the value is not cut down to 0 first.
    GetGlobalPropertySheet().SetFloat(Name("_Write"), 0.5f);
    EXPECT_THAT(Apply(undeclared), Contains("SetDepthState 1 4"));
}

TEST_F(Passes, AnAnimatedStateDoesNotPileUpStateObjects) {
    InitializeMainThreadMemory();
    Material* still =
        MakeMaterial(OnePass("Cull [_Cull] Offset [_Offset], 0", R"(_Cull ("", Float) = 1 _Offset ("", Float) = 0)"));
    Material* animated = Material::CreateMaterialCopy(*still, 0);
    const Name cull("_Cull"), offset("_Offset");
    animated->SetFloat(cull, 2);
    auto animate = [&](int from, int to) {
        const long before = CountAllocationsOfAllThreads(MemLabel::GfxDevice); // counts the device's state objects
        for (int step = from; step < to; ++step) animated->SetFloat(offset, float(step));
        return CountAllocationsOfAllThreads(MemLabel::GfxDevice) - before;
    };
    // The first hundred offsets may fill whatever is kept for reuse. After that, 1900 more
    // distinct states must leave the count where it was.
    animate(0, 100);
    EXPECT_EQ(animate(100, 2000), 0);
    // The unchanged material must keep its state however many the animated one went through.
    EXPECT_THAT(Apply(still), Contains("SetRasterState 1"));
    EXPECT_THAT(Apply(animated), Contains("SetRasterState 2"));
    // Objects that still hold memory have to go before the memory system does.
    model.reset();
    ShutdownMainThreadMemory();
}

TEST_F(Passes, ShadersThatShareOneKeepTheirStatesApart) {
    const std::string properties = R"(Properties { _A ("", Float) = 1 _B ("", Float) = 2 })";
    // Has to be loaded before the next shader, which refers to it as "S/P".
    Material* source = MakeMaterial(Text(properties + R"(SubShader { Pass { Name "P" ZWrite [_A] Cull [_B] } })", "S"));
    // This shader meets `_B` first and `_A` second, so its values in that order are 1 and 2, just
    // like `_A` and `_B` in the other shader. A state looked up by bare values would mix the two,
    // and Cull would get 2 instead of 1.
    Material* user = MakeMaterial(Text(properties + R"(SubShader { Pass { Cull [_B] } UsePass "S/P" })"));
    user->SetFloat(Name("_A"), 2); // the same values as the other's, in another order
    user->SetFloat(Name("_B"), 1);
    EXPECT_THAT(Apply(source), Contains("SetRasterState 2"));
    // Pass 1 is the shared one, now applied with this shader's values.
    EXPECT_THAT(Apply(user, 1), Contains("SetRasterState 1"));
}

TEST_F(Passes, GeneralStencilSettingsApplyToTheFacesThatAreNotCulled) {
    using enum CompareFunction;
    const PropertySheet sheet;
    // The columns are the culled face and the comparison expected for the front and the back. A
    // visible face takes the general Equal, while a culled one keeps its own setting, such as
    // Greater for the back.
    for (auto [cull, front, back] :
         {std::tuple("Off", Equal, Equal), {"Back", Equal, Greater}, {"Front", Less, Equal}}) {
        const Pass& pass =
            LoadPass(std::string("Cull ") + cull +
                     " Stencil { ReadMask 300 WriteMask 255.9 Comp Equal CompFront Less CompBack Greater }");
        const GfxStencilState stencil = DescribeStencilState(pass.state, sheet);
        EXPECT_EQ(std::pair(stencil.stencilFuncFront, stencil.stencilFuncBack), std::pair(front, back)) << cull;
        // Masks keep their lowest 8 bits after the fraction is dropped: 300 - 256 = 44, and 255.9
        // gives 255.
        EXPECT_EQ(stencil.readMask, 44);
        EXPECT_EQ(stencil.writeMask, 255);
    }
    // A reference value alone does not switch the stencil test on.
    EXPECT_FALSE(DescribeStencilState(LoadPass("Stencil { Ref 1 }").state, sheet).stencilEnable);
}

TEST_F(Passes, BlendingNeedsItsCapability) {
    for (auto [statement, capability] : {std::pair("Blend SrcColor Zero", &GraphicsCaps::hasFullBlendFactors),
                                         {"Blend One One, One Zero", &GraphicsCaps::hasSeparateAlphaBlend},
                                         {"BlendOp RevSub", &GraphicsCaps::hasBlendSub},
                                         {"BlendOp Max", &GraphicsCaps::hasBlendMinMax},
                                         {"BlendOp LogicalXor", &GraphicsCaps::hasBlendLogicOps}}) {
        EXPECT_FALSE(IsSupported(statement)) << statement;
        EXPECT_THAT(TakePrintedText(), HasSubstr("Unsupported: 'Test' - Pass '' shader state not supported\n"));
        // Capabilities stay on for the following rounds, so each later statement also shows that
        // the earlier ones are no substitute for its own. The shader is made anew afterwards,
        // because support is judged for each newly made shader.
        gGraphicsCaps.*capability = true;
        EXPECT_TRUE(IsSupported(statement)) << statement;
    }
}

TEST_F(Passes, LightModesComeFromTagsOrLighting) {
    // Without a LightMode tag, lighting alone makes this a vertex-lit pass.
    EXPECT_EQ(LoadPass("Lighting On").lightMode, kLightModeVertex);
    EXPECT_EQ(LoadPass(R"(Tags { "LightMode" = "ShadowCaster" })").lightMode, kLightModeShadowCaster);
    // Case is ignored and the unknown word is skipped. The check at the end shows that it is not
    // reported either, unlike an unknown light mode, which falls back to Always.
    EXPECT_EQ(LoadPass(R"(Tags { "RequireOptions" = "x softvegetation" })").requiredOptions, kPassOptionSoftVegetation);
    EXPECT_EQ(LoadPass(R"(Tags { "LightMode" = "Dim" })").lightMode, kLightModeAlways);
    EXPECT_THAT(TakeReports(), ElementsAre("Invalid lightMode: Dim"));
}

TEST_F(Passes, FixedFunctionChannelsAreDerivedOrCompleted) {
    // `_A` generates its coordinates from the normal, so stage 0 needs normals and no texture
    // coordinates, while stage 1 reads the first set. ColorMaterial adds the vertex color.
    const std::string properties = R"(_A ("", 2D) = "" { TexGen SphereMap } _B ("", 2D) = "" {})";
    const std::string stages = " SetTexture [_A] {} SetTexture [_B] {}";
    const VertexChannelBindings& derived = LoadPass("ColorMaterial Emission" + stages, properties).channelBindings;
    EXPECT_EQ(derived.GetSource(kVertexInputPosition), kShaderChannelVertex);
    EXPECT_EQ(derived.GetSource(kVertexInputColor), kShaderChannelColor);
    EXPECT_EQ(derived.GetSource(kVertexInputNormal), kShaderChannelNormal);
    EXPECT_EQ(derived.GetSource(kVertexInputTexCoord0), kShaderChannelNone);
    EXPECT_EQ(derived.GetSource(kVertexInputTexCoord0 + 1), kShaderChannelTexCoord0);

    // Given bindings are kept and the missing position is added. The plain target reaches stage 1
    // only, as stage 0 generates its own coordinates.
    const auto& given = LoadPass(R"(BindChannels { Bind "texcoord1", texcoord })" + stages, properties).channelBindings;
    EXPECT_EQ(given.GetTargetMask(), 1u << kVertexInputPosition | 1u << (kVertexInputTexCoord0 + 1));
    EXPECT_EQ(given.GetSource(kVertexInputTexCoord0 + 1), kShaderChannelTexCoord1);

    // Far more stages than there are coordinate inputs: their bits must not run on into the
    // generic attributes that follow.
    std::string manyStages;
    for (int stage = 0; stage < 40; ++stage) manyStages += " SetTexture [_B] {}";
    EXPECT_LT(LoadPass(manyStages, properties).channelBindings.GetTargetMask(), 1u << kVertexInputAttribute0);
}

TEST_F(Passes, TheVariantWithTheBestScoreIsSelected) {
    // Builds a program with one variant for each keyword list and returns the index of the one
    // selected for the wanted keywords.
    auto select = [](std::vector<std::string> variants, std::vector<const char*> wanted) {
        std::string text = "Program \"vp\" {";
        for (const std::string& keywords : variants) text += "SubProgram { Keywords { " + keywords + " } \"!!GLES\" }";
        Program& program = *LoadPass(text + "}").state.programs[kShaderStageVertex];
        ShaderKeywordSet set;
        for (const char* name : wanted) set.Enable(ShaderKeyword::Create(name));
        const CompiledPassProgram* selected = program.SelectVariant(set);
        // Asks for 99 other keyword sets, so the first answer has to survive the growth of the
        // cache.
        for (uint64_t other = 1; other < 100; ++other) program.SelectVariant({~other}); // the cache grows
        EXPECT_EQ(program.SelectVariant(set), selected);
        return std::ranges::find(program.GetVariants(), selected, &Program::Variant::compiled) -
               program.GetVariants().begin();
    };
    EXPECT_EQ(select({R"("A")", R"("A" "B")"}, {"A", "B"}), 1);
    // A keyword that was not asked for counts against a variant, so "A" beats "A" "B" when only A
    // is wanted.
    EXPECT_EQ(select({R"("A" "B")", R"("A")"}, {"A"}), 1);
    EXPECT_EQ(select({R"("A")", ""}, {}), 1);
    // Both variants match one keyword; on a tie the first wins.
    EXPECT_EQ(select({R"("A")", R"("B")"}, {"A", "B"}), 0);
    // Nothing matches, but the best of a bad lot is still returned rather than null.
    EXPECT_EQ(select({R"("A" "C")"}, {"B"}), 0);
}

TEST_F(Passes, EachSetOfKeywordsNeedsAVariantThatRuns) {
    // The first variant always runs. The second brings an #error, so the result tells whether its
    // failure matters.
    auto program = [](const std::string& second) {
        return R"(Program "vp" { SubProgram { Keywords { "A" } "!!GLES" } SubProgram { )" + second + " } }";
    };
    // The broken variant has a working partner with the same keywords, so nothing is lost. In the
    // next line "B" has no such partner.
    EXPECT_TRUE(IsSupported(program(R"(Keywords { "A" } "!!GLES #error")")));
    EXPECT_FALSE(IsSupported(program(R"(Keywords { "B" } "!!GLES #error")")));
    EXPECT_TRUE(IsSupported(program(R"(Keywords { "B" } "!!GLES3 #error")"))); // meant for another device
    // The failure counts only once the device has native shadow maps; until then this variant is
    // not needed.
    EXPECT_TRUE(IsSupported(program(R"(Keywords { "SHADOWS_NATIVE" } "!!GLES #error")")));
    gGraphicsCaps.hasNativeShadowMap = true;
    EXPECT_FALSE(IsSupported(program(R"(Keywords { "SHADOWS_NATIVE" } "!!GLES #error")")));
}

TEST_F(Passes, DeclaredParametersAreChecked) {
    // One bad number is enough to make the shader unsupported, be it negative, too large for an
    // int or just past a limit: Vector 0 and texture unit 3 pass below, while Vector 1 and unit 4
    // fail here.
    for (const char* declaration : {"Vector 1 [_V]", "Vector -1 [_V]", "Vector 0 [_V] 5", "Matrix 0 [_M] 1",
                                    "Matrix 99999999999 [_M]", "SetTexture 4 [_T] 2D", "SetTexture 0 [_T] 2D 9",
                                    "SetBuffer -2 [_B]", R"(BindCB "C" 1000)", R"(ConstBuffer "C" 16)"})
        EXPECT_FALSE(IsSupported(Programs("uniform vec4 _U;", declaration))) << declaration;
    EXPECT_TRUE(IsSupported(Programs("uniform vec4 _U;", "Vector 0 [_V] Matrix 1 [_M] SetTexture 3 [_T] 2D")));
}

TEST_F(Passes, ConstantBuffersAreRoundedAndHoldTheirMembers) {
    // The fixture's own device refuses a ConstBuffer declaration, as the test above shows, so this
    // one takes its place.
    TestGfxDevice anyDialect(kGfxRendererNone);
    auto getBuffers = [](const std::string& declarations) {
        Shader* shader = MakeShader(OnePass(Programs("", declarations)));
        auto& program = *shader->GetPass(0, 0)->state.programs[kShaderStageVertex];
        // Copies the list, because the shader that holds the original is destroyed in the next
        // line.
        auto buffers = program.SelectVariant({})->GetParameters(kFogDisabled).constantBuffers;
        DestroyObjectChecked(shader);
        return buffers;
    };
    // Sizes are rounded up to 16 bytes, so 100 becomes 112. The vector at 96 ends exactly there
    // and fits, and the later of the two bindings wins.
    const auto buffers = getBuffers(R"(ConstBuffer "C" 100 Vector 96 [_V] BindCB "C" 1 BindCB "C" 2)");
    ASSERT_EQ(buffers.size(), 1u);
    EXPECT_EQ(buffers[0].size, 112);
    EXPECT_EQ(buffers[0].bindIndex, 2);
    EXPECT_EQ(buffers[0].values.size(), 1u);
    // From 100 the vector would end at 116, past the rounded size of 112, so the declaration is
    // refused.
    EXPECT_TRUE(getBuffers(R"(ConstBuffer "C" 100 Vector 100 [_V])").empty());
    EXPECT_TRUE(getBuffers(R"(ConstBuffer "C" 99999999999)").empty());
    Restart(); // while its device still exists
}

TEST_F(Passes, ANamedGrabCopiesOnceBetweenReleases) {
    Material* material = MakeMaterial(Text(R"(SubShader { GrabPass {} GrabPass { "_Behind" } })"));
    auto countCopies = [&](int pass) {
        return std::ranges::count(Apply(material, pass), "GrabIntoRenderTexture 1 2 32 32");
    };
    EXPECT_EQ(countCopies(0), 0); // no camera

    GrabbingCamera camera;
    // A grab pass leaves nothing to draw with, so the result is null even when a camera is there.
    EXPECT_EQ(material->SetPass(0), nullptr);
    EXPECT_EQ(countCopies(0), 1);
    // A named grab copies once and is then reused until ReleaseGrabTextures, so the second request
    // makes no copy.
    EXPECT_EQ(countCopies(1), 1);
    EXPECT_EQ(countCopies(1), 0);
    for (const char* name : {"_GrabTexture", "_Behind"}) {
        // The copy is published in the global sheet, under a default name if the pass gives none.
        const TexEnv* slot = GetGlobalPropertySheet().GetTexEnv(Name(name));
        ASSERT_TRUE(slot && slot->texture);
        EXPECT_EQ(slot->texGenMode, kTexGenEyeLinear);
        EXPECT_EQ(slot->matrix.Get(0, 3), 0.5f);
    }

    ReleaseGrabTextures();
    camera.width = 0; // makes the render texture impossible
    // A failed grab must not be remembered as done: the next try copies without another release in
    // between.
    EXPECT_EQ(countCopies(1), 0);
    camera.width = 32;
    EXPECT_EQ(countCopies(1), 1);
}

TEST_F(Passes, ApplyingInternsNoNames) {
    Material* material = MakeMaterial(OnePass(
        "Cull [_Cull] " + Programs("uniform vec4 _Tex_ST; uniform sampler2D _Tex;"), R"(_Tex ("", 2D) = "white" {})"));
    // Made before the tables are emptied, as making it later would itself add a name.
    const Name texture("_Tex");
    Apply(material);
    // The tables are emptied: a name that is looked up would be added again.
    const int lastName = Name("_Last").index;
    CleanupNamesAndTags();
    // Setting a new texture makes the following Apply work with changed values after the cleanup.
    material->SetTexture(texture, MakeTexture());
    Apply(material);
    // Indices go on counting after the cleanup, so a gap would reveal a name added by Apply. Tags
    // start again at 0, and a tag added by Apply would have taken that number.
    EXPECT_EQ(Name("_Next").index, lastName + 1);
    EXPECT_EQ(TagMap::GetTagID("First"), 0);
}

TEST_F(Passes, ApplyingAgainAllocatesNothing) {
    InitializeMainThreadMemory();
    const std::string uniforms = "uniform vec4 _Color; uniform mat4 _Turn; uniform sampler2D _Tex;";
    Material* material = MakeMaterial(OnePass("Cull [_Cull] ZWrite [_Undeclared]" + Programs(uniforms),
                                              R"(_Cull ("", Float) = 0 _Tex ("", 2D) = "white" {})"));
    const Name cull("_Cull"), color("_Color"), turn("_Turn"), slot("_Tex");
    // Both textures exist before the counting starts, so their own memory is not counted.
    Texture* const textures[] = {MakeTexture(), MakeTexture()};
    // Recording the calls would allocate memory itself and spoil the count.
    device.isRecording = false;
    auto countInTwoFrames = [&] {
        const long before = CountAllocations();
        // Two frames alternate between two culling modes and two textures, so the second run meets
        // only states that it has seen before.
        for (int frame = 0; frame < 2; ++frame) {
            material->SetFloat(cull, float(frame));
            material->SetColor(color, {});
            material->SetMatrix(turn, {});
            material->SetTexture(slot, textures[frame]);
            material->SetPass(0);
        }
        return CountAllocations() - before;
    };
    // The first run fills the caches. It also proves that the counter works, without which the
    // zero below would mean nothing.
    EXPECT_GT(countInTwoFrames(), 0);
    EXPECT_EQ(countInTwoFrames(), 0);
    model.reset();
    ShutdownMainThreadMemory();
}
