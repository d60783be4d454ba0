/*
 * Follows a shader program from its source text to the bytes a device receives. The fixture
 * registers a fake compiler for three renderers, so its tests can see which text arrives and what
 * is reported when none does. The GpuProgramParameters tests add parameters by hand instead: some
 * built-in names become bindings, the others become entries of a value buffer, which PrepareValues
 * fills from the material's sheet, the global sheet and the device's built-in values. GfxPatchInfo
 * collects the places whose values may change later.
 */
#include "Runtime/GfxDevice/Programs/GfxValueWriter.h"
#include "Runtime/GfxDevice/Programs/GpuProgramValues.h"
#include "Runtime/GfxDevice/Programs/GraphicsHelper.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestGfxDevice.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::Field;

static std::string s_ProgramText;
// Accepts any text and reports no errors. The text is copied into s_ProgramText, so a test can
// still compare it after CreateGpuProgram has returned.
static GpuProgram* RememberText(std::string_view text, CreateGpuProgramOutput&) {
    struct Program : GpuProgram {
        void ApplyGpuProgram(const GpuProgramParameters&, const uint8_t*) override {}
    };
    s_ProgramText = text;
    return new Program;
}

// Registrations outlive a single test, so the destructor clears all three renderers again. That
// also removes a creator which a test has put in place of the fake.
struct GpuProgramTest : testing::Test {
    GpuProgramTest() {
        for (GfxRenderer renderer : {kGfxRendererOpenGLES20, kGfxRendererOpenGLES30, kGfxRendererMetal})
            RegisterGpuProgramKind(renderer, RememberText);
    }
    ~GpuProgramTest() override {
        for (GfxRenderer renderer : {kGfxRendererOpenGLES20, kGfxRendererOpenGLES30, kGfxRendererMetal})
            RegisterGpuProgramKind(renderer, nullptr);
    }
};

TEST_F(GpuProgramTest, EachDeviceTakesItsOwnDialect) {
    // Sources with a null text belong to dialects that none of the three renderers takes. The GLES
    // marks are cut off but the line break after them stays, while Metal text arrives whole.
    const struct {
        const char *source, *text;
        GfxRenderer renderer;
    } dialects[] = {
        {"!!GLES\nvoid main", "\nvoid main", kGfxRendererOpenGLES20},
        {"!!GLES3\nvoid main", "\nvoid main", kGfxRendererOpenGLES30},
        {"metal_vs\nvertex", "metal_vs\nvertex", kGfxRendererMetal},
        {"metal_fs", "metal_fs", kGfxRendererMetal},
        {"!!GLSL ...", nullptr, kGfxRendererNone},
        {"3.0-!!ARBfp1.0", nullptr, kGfxRendererNone},
        {"ps_4_0_level_9_1", nullptr, kGfxRendererNone},
    };
    // Of the 21 pairs of device and source, four match. In the other 17 the program is null
    // without any error, because a known dialect of another device isn't a mistake;
    // DestroyGpuProgram then gets that null.
    for (GfxRenderer renderer : {kGfxRendererOpenGLES20, kGfxRendererOpenGLES30, kGfxRendererMetal}) {
        TestGfxDevice device(renderer);
        for (auto& dialect : dialects) {
            SCOPED_TRACE(dialect.source);
            bool isOwn = dialect.renderer == renderer;
            EXPECT_EQ(IsGpuProgramSourceSupported(dialect.source), isOwn);
            CreateGpuProgramOutput output;
            GpuProgram* program = device.CreateGpuProgram(dialect.source, output);
            EXPECT_EQ(program != nullptr, isOwn);
            if (isOwn) { EXPECT_EQ(s_ProgramText, dialect.text); }
            EXPECT_FALSE(output.errors.HasErrors());
            device.DestroyGpuProgram(program);
        }
    }
    // The function takes no device, so its answer depends on the one created last. With
    // kGfxRendererNone it accepts a dialect that the three renderers refuse.
    TestGfxDevice none(kGfxRendererNone);
    EXPECT_TRUE(IsGpuProgramSourceSupported("!!GLSL"));
}

TEST_F(GpuProgramTest, TextsInUnknownDialectsAreReported) {
    TestGfxDevice device;
    auto getError = [&](const char* source) {
        CreateGpuProgramOutput output;
        EXPECT_EQ(device.CreateGpuProgram(source, output), nullptr);
        return output.errors.HasErrors() ? output.errors.begin()->message : std::string();
    };
    EXPECT_EQ(getError(""), "Empty program string");
    EXPECT_EQ(getError("short"), "Unrecognized program string: short ...");
    // The message quotes the first ten characters, which cuts this text inside a word. Only the
    // bare mark, tested below, is printed instead of reported.
    EXPECT_EQ(getError("!!error and more"), "Unrecognized program string: !!error an ...");
    TakePrintedText();
    EXPECT_EQ(getError("!!error"), "");
    EXPECT_EQ(TakePrintedText(), "Shader had programs with errors, disabling subshader\n");
    EXPECT_EQ(getError("!!ATIfs1.0"), "");
    EXPECT_EQ(TakePrintedText(), "@TODO: found ATIfs1.0 shader; those are not supported anymore\n");
}

TEST_F(GpuProgramTest, MaterialsBindProgramsWithTheirValues) {
    TestGfxDevice device;
    // Replaces the fake with one that also describes what the program needs: a vector of four
    // floats and a position input. With perFogModeParameters set, kFogExp and kFogDisabled get
    // separate parameters.
    RegisterGpuProgramKind(kGfxRendererOpenGLES20, [](std::string_view text, CreateGpuProgramOutput& output) {
        output.perFogModeParameters = true;
        output.CreateParams().AddVectorParam(0, kShaderParamFloat, 4, "_Tint", -1, output.propertyUsage);
        output.CreateChannelBindings().Bind(kShaderChannelVertex, kVertexInputPosition);
        return RememberText(text, output);
    });
    ShaderErrors errors;
    PropertyUsage usage;
    auto* program = new CompiledPassProgram("!!GLES", errors, &usage);
    EXPECT_EQ(program->channels.GetSourceMask(), 1u);
    EXPECT_NE(&program->GetParameters(kFogExp), &program->GetParameters(kFogDisabled));
    EXPECT_THAT(usage.names, ElementsAre(FastPropertyName("_Tint")));

    ShadeWork::PropertySheet sheet;
    sheet.SetVector(FastPropertyName("_Tint"), {1, 2, 3, 4});
    // The array is indexed by stage: entry 1 is the vertex program and the rest are null, so
    // SetShaders must leave the fragment stage inactive.
    CompiledPassProgram* const programs[kShaderStageCount] = {nullptr, program};
    GraphicsHelper::SetShaders(device, programs, &sheet);
    EXPECT_TRUE(device.IsShaderActive(kShaderStageVertex));
    EXPECT_FALSE(device.IsShaderActive(kShaderStageFragment));
    ASSERT_EQ(device.programValues[kShaderStageVertex].size(), 16u);
    EXPECT_EQ(GpuProgramValueReader(device.programValues[kShaderStageVertex].data()).ReadVector(),
              Vector4f(1, 2, 3, 4));
    device.DestroySubProgram(program);

    CompiledPassProgram broken("nonsense", errors, nullptr);
    EXPECT_EQ(broken.gpuProgram, nullptr);
    EXPECT_TRUE(errors.HasErrors());
}

TEST(GpuProgramParameters, ValuesThatTheDeviceComputesBecomeBindings) {
    GpuProgramParameters parameters;
    PropertyUsage usage;
    // These two take no room in the value buffer. Their bindings just record where the value goes,
    // such as location 5 for the matrix; a location of -1 marks a built-in that the program
    // doesn't use.
    parameters.AddMatrixParam(5, kShaderParamFloat, "glstate_matrix_mvp", 4, 4, -1, &usage);
    parameters.AddVectorParam(6, kShaderParamFloat, 4, "ulmar_Scale", -1, &usage);
    EXPECT_EQ(parameters.GetValueBufferSize(), 0);
    EXPECT_EQ(parameters.GetBuiltinBindings().matrices[BuiltinInstanceMatrix("glstate_matrix_mvp")].location, 5);
    EXPECT_EQ(parameters.GetBuiltinBindings().scale.columns, 4);
    EXPECT_EQ(parameters.GetBuiltinBindings().matrices[1].location, -1);

    parameters.AddVectorParam(7, kShaderParamFloat, 4, "_Time", -1, &usage);
    EXPECT_EQ(parameters.GetValueBufferSize(), 16);
    EXPECT_EQ(usage.byteCount, 0) << "built-in parameters are no properties of a material";
    // A matrix takes 68 bytes: four for the number of floats and 64 for the floats. Adding the
    // name twice makes two entries, 136 bytes, but the usage counts the name once.
    for (int i = 0; i < 2; ++i) parameters.AddMatrixParam(8, kShaderParamFloat, "_Mine", 4, 4, -1, &usage);
    EXPECT_EQ(parameters.GetValueBufferSize(), 16 + 2 * 68);
    EXPECT_EQ(usage.byteCount, 68);
}

TEST(GpuProgramParameters, AreFoundByName) {
    GpuProgramParameters parameters;
    parameters.constantBuffers.resize(2);
    parameters.constantBuffers[1].name.Init("Constants");
    parameters.AddVectorParam(1, kShaderParamFloat, 4, "_B", -1, nullptr);
    parameters.AddVectorParam(2, kShaderParamFloat, 3, "_A", 1, nullptr);
    parameters.AddTextureParam(0, -1, "_Tex", kTexDimCube, nullptr);
    parameters.AddMatrixParam(32, kShaderParamFloat, "_Object2World", 4, 4, 1, nullptr);
    parameters.EnsureReady();

    int constantBuffer = 0;
    ASSERT_TRUE(parameters.FindValueParam(FastPropertyName("_A"), &constantBuffer));
    EXPECT_EQ(parameters.FindValueParam(FastPropertyName("_A"))->location, 2);
    EXPECT_EQ(constantBuffer, 1);
    // The index is written even for a parameter outside the constant buffers, so the 1 left by the
    // lookup of _A becomes -1.
    EXPECT_EQ(parameters.FindValueParam(FastPropertyName("_B"), &constantBuffer)->location, 1);
    EXPECT_EQ(constantBuffer, -1);
    EXPECT_EQ(parameters.FindValueParam(FastPropertyName("_C")), nullptr);
    EXPECT_EQ(parameters.FindTextureParam(FastPropertyName("_Tex"), kTexDim2D), nullptr);
    EXPECT_TRUE(parameters.FindTextureParam(FastPropertyName("_Tex"), kTexDimCube));
    EXPECT_STREQ(parameters.GetBuiltinBindings().matrices[2].constantBuffer.GetName(), "Constants");
}

TEST(GpuProgramParameters, WriteTheCurrentValuesOfEverything) {
    TestGfxDevice device;
    device.GetBuiltinParamValues().vectors[BuiltinVector("_Time")] = {1, 2, 3, 4};
    ShadeWork::PropertySheet sheet;
    // The values come from three places: _Time from the device, _Color from the global sheet, and
    // _Shine, _Tex and _Data from the material. _Unset and _WrongMask are set nowhere.
    const FastPropertyName shine("_Shine"), color("_Color"), tex("_Tex"), mask("_WrongMask"), data("_Data");
    sheet.SetFloat(shine, 0.5f);
    sheet.SetTextureByID(tex, TextureID(9)).mipBias = 2;
    sheet.SetBuffer(data, GfxBufferID(77));
    ShadeWork::GetGlobalPropertySheet().SetVector(color, {5, 6, 7, 8});

    GpuProgramParameters parameters;
    parameters.constantBuffers.resize(1);
    parameters.AddVectorParam(0, kShaderParamFloat, 1, "_Shine", -1, nullptr);
    parameters.AddVectorParam(0, kShaderParamFloat, 4, "_Color", 0, nullptr);
    parameters.AddVectorParam(0, kShaderParamFloat, 4, "_Time", 0, nullptr);
    parameters.AddMatrixParam(0, kShaderParamFloat, "_Unset", 3, 3, -1, nullptr);
    parameters.AddTextureParam(3, -1, "_Tex", kTexDim2D, nullptr);
    parameters.AddTextureParam(4, -1, "_WrongMask", kTexDim2D, nullptr);
    parameters.AddBufferParam(0, "_Data", nullptr);

    std::vector<uint8_t> buffer(size_t(parameters.GetValueBufferSize()));
    GfxPatchInfo patches;
    bool failed = false;
    // The returned end must match GetValueBufferSize exactly, since the buffer was allocated with
    // that size and has no room to spare.
    uint8_t* end = parameters.PrepareValues(&sheet, buffer.data(), buffer.data(), &patches, &failed);
    EXPECT_EQ(end, buffer.data() + buffer.size());

    // The buffer holds no names, so reading must follow the order of writing: values outside
    // constant buffers, those in buffer 0, textures, then buffers. The single float _Shine fills a
    // whole vector padded with zeros, and the 3x3 matrix is stored as 16 floats.
    GpuProgramValueReader reader(buffer.data());
    EXPECT_EQ(reader.ReadVector(), Vector4f(0.5f, 0, 0, 0));
    int count;
    EXPECT_EQ(reader.ReadMatrix(count)[5], 1) << "a matrix that isn't set is the identity";
    EXPECT_EQ(count, 16);
    bool timeFirst = FastPropertyName("_Time") < color; // values are sorted by the numbers of their names
    for (bool isTime : {timeFirst, !timeFirst})
        EXPECT_EQ(reader.ReadVector(), isTime ? Vector4f(1, 2, 3, 4) : Vector4f(5, 6, 7, 8));
    TextureStageBinding binding = reader.ReadTexture();
    EXPECT_EQ(binding.textureID, TextureID(9));
    EXPECT_EQ(binding.mipBias, 2);
    EXPECT_EQ(binding.GetDimension(), kTexDim2D);
    EXPECT_TRUE(binding.identityMatrix);
    EXPECT_EQ(reader.ReadTexture().textureID, TextureID::None);
    EXPECT_EQ(reader.ReadBuffer(), GfxBufferID(77));

    // Only values that aren't the material's own may change before a recorded display list plays.
    EXPECT_THAT(patches.floats, ElementsAre());
    EXPECT_THAT(patches.vectors,
                testing::UnorderedElementsAre(Field(&GfxPatchInfo::Value::name, color),
                                              Field(&GfxPatchInfo::Value::name, FastPropertyName("_Time"))));
    EXPECT_THAT(patches.matrices, ElementsAre(Field(&GfxPatchInfo::Value::source, nullptr)));
    EXPECT_EQ(patches.matrices[0].offset, 16u + 4) << "the number of floats stands before the matrix";
    EXPECT_THAT(patches.textures, ElementsAre());
    EXPECT_TRUE(failed) << "a texture that isn't set can't be patched in";
}

TEST(GfxValueWriter, RenderStateReadsLiteralsOrProperties) {
    ShadeWork::PropertySheet sheet;
    sheet.SetFloat(FastPropertyName("_Cutoff"), 0.25f);
    ShadeWork::GetGlobalPropertySheet().SetFloat(FastPropertyName("_GlobalFade"), 0.75f);
    float values[5] = {};
    auto* bytes = reinterpret_cast<uint8_t*>(values);
    GfxPatchInfo patches;
    GfxValueWriter writer(sheet, bytes, bytes, &patches);
    // A value with an empty name is a literal; with a name, the property replaces the number
    // beside it. One float and one vector fill the array of five without padding.
    writer.RecordFloat({3, {}});
    writer.RecordVector({{1, {}}, {0, FastPropertyName("_Cutoff")}, {0, FastPropertyName("_GlobalFade")}, {4, {}}, {}});
    EXPECT_THAT(values, ElementsAre(3, 1, 0.25f, 0.75f, 4));
    // _GlobalFade is the fourth float, at 3 * 4 = 12 bytes. _Cutoff is the material's own and
    // needs no patch.
    EXPECT_THAT(patches.floats, ElementsAre(Field(&GfxPatchInfo::Value::offset, 12u)));
    patches.Reset();
    EXPECT_TRUE(patches.floats.empty());
}
