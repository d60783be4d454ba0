/*
 * Creates programs from GLSL text, draws with them on OpenGL ES 2 and 3, and checks pixels,
 * uniforms, GL calls and reports. Create wraps a vertex and a fragment text into one source and
 * has the device make a program and its parameters from it. Bind then copies the values of the
 * sheet into the world's state, from which drawing takes them. So the order is Create, fill the
 * sheet, Bind, draw; a value set in the sheet after Bind needs another Bind. The first test needs
 * no world, as it only checks functions on text.
 */
#include "Runtime/GfxDevice/Properties/CurrentShaderName.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/gles/Programs/GlslCompiler.h"
#include "Runtime/GfxDevice/gles/Programs/ProgramBinaryCache.h"
#include "Tests/GlesPrograms/GlesProgramWorld.h"
#include "Tests/Support/TemporaryFolder.h"
#include <filesystem>
#include <fstream>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

TEST(GlslText, BlocksAreCutOut) {
    // The block is returned without its #ifdef and #endif and removed from the text, together with
    // the line break after #endif: the first row leaves "a\nc". An inner #if must not end the
    // block early, and a block that is never closed stays in the text.
    const struct {
        const char *text, *block, *rest;
    } cases[] = {
        {"a\n#ifdef VERTEX\nb\n#endif\nc", "\nb\n", "a\nc"},
        {"#ifdef VERTEX\n#if X\nb\n#endif\n#endif", "\n#if X\nb\n#endif\n", ""},
        {"#ifdef VERTEX\nb", "", "#ifdef VERTEX\nb"},
        {"nothing", "", "nothing"},
    };
    for (auto& c : cases) {
        std::string rest = c.text;
        EXPECT_EQ(ExtractDefineBlock("VERTEX", rest), c.block) << c.text;
        EXPECT_EQ(rest, c.rest) << c.text;
    }
    // The precision has to come before the first declaration but after the directives at the top,
    // since GLSL wants #extension before any other code. Indented directives and blank lines count
    // as part of the top.
    std::string fragment = "\n#extension all : warn\n  #define X 1\nvoid main() {}", empty;
    InsertDefaultPrecision(fragment);
    EXPECT_EQ(fragment, "\n#extension all : warn\n  #define X 1\nprecision mediump float;\nvoid main() {}");
    InsertDefaultPrecision(empty);
    EXPECT_EQ(empty, "precision mediump float;\n");
}

// The parameter is the major version of OpenGL ES. The world comes first so that it is destroyed
// last, when the program has already released what it holds.
struct GlslProgram : testing::TestWithParam<int> {
    GlesProgramWorld world{GetParam()};
    ShadeWork::PropertySheet sheet;
    PropertyUsage usage;
    std::optional<CreateGpuProgramOutput> output;
    std::unique_ptr<GpuProgram> program;

    /// Texts are in the GLSL of OpenGL ES 2, which macros translate for version 3.
    void Create(std::string vertex, std::string fragment) {
        std::string text = "!!GLES\n#ifdef VERTEX\n" + vertex + "\n#endif\n#ifdef FRAGMENT\n" + fragment + "\n#endif\n";
        // In version 3 a varying is an input of the fragment shader but an output of the vertex
        // shader, so the macro is redefined within the vertex block. gl_FragColor no longer exists
        // there and becomes a declared output.
        if (GetParam() == 3)
            text = "!!GLES3#version 300 es\n#define varying in\n#define texture2D texture\n#ifdef VERTEX\n#undef "
                   "varying\n#define varying out\n#define attribute in\n" +
                   vertex + "\n#endif\n#ifdef FRAGMENT\nout lowp vec4 _glesFragColor;\n#define gl_FragColor " +
                   "_glesFragColor\n" + fragment + "\n#endif\n";
        // The old program goes before the output that was filled for it. The usage isn't cleared,
        // so it gathers names over several calls.
        program.reset();
        output.emplace();
        output->propertyUsage = &usage;
        program.reset(world.device.CreateGpuProgram(text, *output));
    }
    void Bind() {
        GpuProgramParameters& parameters = output->CreateParams();
        world.state.gpuProgram = program.get();
        world.state.parameters = &parameters;
        // The buffer must have its full size before PrepareValues writes into it.
        world.state.parameterValues.resize(size_t(parameters.GetValueBufferSize()));
        parameters.PrepareValues(&sheet, world.state.parameterValues.data());
    }
    // Returns null if the program has no such value. Textures are listed separately and aren't
    // found here.
    const GpuProgramParameters::ValueParameter* Find(const char* name) {
        return output->params->FindValueParam(FastPropertyName(name));
    }
};
INSTANTIATE_TEST_SUITE_P(OpenGLES, GlslProgram, testing::Values(2, 3), testing::PrintToStringParamName());

// The world's matrices leave the corners as they are, so this fills the screen unless a test moves
// the object.
static constexpr char kVertex[] = "uniform highp mat4 glstate_matrix_mvp;\nattribute vec4 _glesVertex;\n"
                                  "void main() {\n  gl_Position = glstate_matrix_mvp * _glesVertex;\n}";

TEST_P(GlslProgram, DrawsWithTheValuesOfTheMaterialInEveryFog) {
    Create(kVertex, "uniform mediump vec4 _Tint;\nuniform mediump float _Amount;\nuniform mediump mat4 _Mix;\n"
                    "uniform int _Count;\nvoid main() {\n  gl_FragColor = _Mix * _Tint * _Amount / float(_Count);\n}");
    ASSERT_TRUE(program->IsSupported());
    sheet.SetVector(FastPropertyName("_Tint"), {1, 0.5f, 0, 2});
    sheet.SetFloat(FastPropertyName("_Amount"), 1);
    // A float for an int uniform is cut off, not rounded: 2.9 becomes 2.
    sheet.SetFloat(FastPropertyName("_Count"), 2.9f);
    Matrix4x4f swapped(0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1);
    sheet.SetFloatArray(FastPropertyName("_Mix"), 16, swapped.m);
    Bind();
    // The matrix swaps x and y of the tint, giving (0.5, 1, 0, 2). Divided by 2 this is (0.25,
    // 0.5, 0, 1), or the bytes 40, 80, 00 and FF.
    EXPECT_THAT(world.Draw(), IsColor(0xFF008040));
    EXPECT_EQ(usage.names.size(), 4u);

    GLCallCounter calls;
    world.state.worldMatrix.SetTranslate({0, 0, 0.5f});
    // The product of the world and view matrices is kept between draws, so it must be marked as
    // outdated after the world matrix changes.
    world.state.isWorldViewCurrent = false;
    world.fog = {kFogLinear, {0, 0, 1, 1}, 2, 0, 1};
    // At depth 0.5 between 0 and 1, half of the colour remains and half of the blue fog is added:
    // (0.125, 0.25, 0.5).
    EXPECT_THAT(world.Draw(), IsColor(0xFF804020));
    world.fog.mode = kFogExp;
    // The density of 2 times the depth of 0.5 is 1, so about 0.37 of the colour remains. Squaring
    // 1 changes nothing, which is why the next mode gives the same colour.
    EXPECT_THAT(world.Draw(), IsColor(0xFFA12F18));
    world.fog.mode = kFogExp2;
    EXPECT_THAT(world.Draw(), IsColor(0xFFA12F18));
    // The counter was created after the first draw, so the program without fog isn't among the
    // three.
    EXPECT_EQ(calls.Count("LinkProgram"), 3);
    world.fog.mode = kFogLinear;
    world.Draw();
    world.fog.mode = kFogUnknown;
    EXPECT_THAT(world.Draw(), IsColor(0xFF008040));
    EXPECT_EQ(calls.Count("LinkProgram"), 3) << "one for each fog mode";

    // Nothing has changed since the last draw, so the values of the material must not be sent
    // again.
    calls.Reset();
    world.PrepareDraw();
    EXPECT_EQ(calls.CountAll(), 2) << "only the matrices:\n" << calls.Describe();
}

TEST_P(GlslProgram, MatricesFollowTheObject) {
    static constexpr const char* kNames[] = {"glstate_matrix_invtrans_modelview0",
                                             "_World2Object",
                                             "glstate_matrix_transpose_modelview0",
                                             "glstate_matrix_texture0",
                                             "glstate_matrix_texture1",
                                             "glstate_matrix_texture2"};
    std::string declarations = "uniform highp mat3 _glesNormalMatrix;\nuniform highp vec4 ulmar_Scale;\n", sum;
    for (const char* name : kNames) {
        declarations += std::string("uniform highp mat4 ") + name + ";\n";
        // Every matrix goes into the position, because a compiler may remove an unused uniform,
        // which then has no location to read from.
        sum += std::string(" + ") + name + "[0]";
    }
    Create(declarations + "void main() { gl_Position = vec4(_glesNormalMatrix[0], 1.0) + ulmar_Scale" + sum + "; }",
           "void main() { gl_FragColor = vec4(1.0); }");
    Bind();
    world.state.worldMatrix.SetTRS({1, 2, 3}, {}, {4, 4, 4});
    world.state.normalization = kNormalsNormalize;
    world.device.SetInverseScale(0.25f);
    // A reference, so the changes below, even those after the first draw, reach the state
    // directly.
    auto& units = world.state.fixedFunction.units;
    world.state.fixedFunction.stageCount = 2;
    units[0].texGen = kTexGenEyeLinear;
    units[0].matrix.SetScale({2, 2, 2});
    units[1].texGen = kTexGenCubeNormal;
    units[2].matrix.SetScale({2, 2, 2}); // an unused stage
    world.PrepareDraw();

    // Asks GL itself for the value in the current program, so it works only after PrepareDraw has
    // bound one. Smaller types fill just the start of the matrix.
    auto get = [](const char* name) {
        GLint program = 0;
        Matrix4x4f matrix;
        gl.GetIntegerv(GL_CURRENT_PROGRAM, &program);
        gl.GetUniformfv(GLuint(program), gl.GetUniformLocation(GLuint(program), name), matrix.m);
        return matrix;
    };
    EXPECT_EQ(get("_glesNormalMatrix").m[0], 1);
    EXPECT_EQ(get("ulmar_Scale").m[3], 0.25f);
    // A true inverse would have 0.25 on its diagonal and (-0.25, -0.5, -0.75) as its translation.
    // The expected matrix is four times that: the uniform scale is left out and is found in
    // ulmar_Scale.w instead.
    EXPECT_EQ(get("_World2Object"), Matrix4x4f(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, -1, -2, -3, 1));
    EXPECT_EQ(get("glstate_matrix_invtrans_modelview0"), Matrix4x4f(1, 0, 0, -1, 0, 1, 0, -2, 0, 0, 1, -3, 0, 0, 0, 1));
    EXPECT_EQ(get("glstate_matrix_transpose_modelview0").m[3], 1);
    // Eye coordinates are transformed by the modelview matrix first, then by that of the unit: the
    // scale is 2 * 4 = 8 and the translation 2 * (1, 2, 3).
    EXPECT_EQ(get("glstate_matrix_texture0"), Matrix4x4f(8, 0, 0, 0, 0, 8, 0, 0, 0, 0, 8, 0, 2, 4, 6, 1));
    // Normals for a cube map must not grow with the object, so its scale of 4 is gone.
    EXPECT_EQ(get("glstate_matrix_texture1"), Matrix4x4f());
    EXPECT_EQ(get("glstate_matrix_texture2"), Matrix4x4f());
    units[0].texGen = 7;
    world.PrepareDraw();
    EXPECT_THAT(TakeReports(), ElementsAre("Unknown TexGen mode 7"));
}

TEST_P(GlslProgram, TheColorsOfARendererReplaceTheMaterials) {
    Create(kVertex, "uniform mediump vec4 _Tint;\nvoid main() { gl_FragColor = _Tint; }");
    sheet.SetVector(FastPropertyName("_Tint"), {1, 0, 0, 1});
    Bind();
    // The last number of an entry is the index of its first value, so the first entry reads the
    // green (0, 1, 0, 1) and skips the 9. The other two must have no effect.
    const PropertyBlockProperty properties[] = {{FastPropertyName("_Tint"), 1, 4, 0, 1, 1},
                                                {FastPropertyName("_Tint"), 4, 4, 0, 1, 0}, // has the wrong type
                                                {FastPropertyName("_Other"), 1, 4, 0, 1, 0}};
    const float values[] = {9, 0, 1, 0, 1};
    world.materialProperties = {properties, values};
    // Each fog mode has its own linked program, and the renderer's colour has to reach both.
    for (FogMode mode : {kFogDisabled, kFogLinear}) {
        world.fog = {mode, {}, 0, 0, 1}; // there is no fog at a depth of 0
        EXPECT_THAT(world.Draw(), IsColor(0xFF00FF00));
    }
}

TEST_P(GlslProgram, ShadersWithoutAPlaceForFogAreDrawnWithout) {
    Create("#define POSITION gl_Position\nattribute vec4 _glesVertex;\nvoid main() { POSITION = _glesVertex; }",
           "void main() { gl_FragColor = vec4(1.0); }");
    Bind();
    world.fog.mode = kFogExp;
    // The variant with fog doesn't compile, so the program without fog is used and the white stays
    // unfogged.
    EXPECT_THAT(world.Draw(), IsColor(0xFFFFFFFF));
    EXPECT_THAT(TakeReports(), Contains(HasSubstr("GLSL error"))) << "the fog is patched in at the wrong place";
    // The failure must not spoil later draws with the same fog mode either.
    EXPECT_THAT(world.Draw(), IsColor(0xFFFFFFFF));
}

TEST_P(GlslProgram, UniformsGetTheNamesThatMaterialsUse) {
    Create(kVertex, "struct Light { mediump vec4 diffuse; };\nuniform Light _glesLightSource[4];\n"
                    "uniform mediump vec4 _List[12];\nuniform mediump samplerCube _Cube;\n"
                    "uniform sampler2D _MainTex;\nuniform mediump vec4 _ulmar_FogColor;\n"
                    "void main() {\n  mediump vec4 sum = _glesLightSource[2].diffuse + _ulmar_FogColor;\n"
                    "  for (int i = 0; i < 12; ++i) sum += _List[i];\n" +
                        std::string(GetParam() == 3 ? "  sum += texture(_Cube" : "  sum += textureCube(_Cube") +
                        ", vec3(1.0));\n  gl_FragColor = sum + texture2D(_MainTex, vec2(0.0));\n}");
    const GpuProgramParameters& parameters = *output->params;
    // Some built-in uniforms are renamed: the diffuse colour of light 2 becomes ulmar_LightColor2.
    // Others, such as the fog colour, aren't offered as values at all.
    EXPECT_TRUE(Find("ulmar_LightColor2"));
    EXPECT_FALSE(Find("_ulmar_FogColor"));
    // An array becomes one value per element, with the index attached to the name. Twelve elements
    // bring in indices of two digits, and 10 and 11 must not end up at the same location.
    for (int i = 0; i < 12; ++i) EXPECT_TRUE(Find(("_List" + std::to_string(i)).c_str())) << i;
    EXPECT_FALSE(Find("_List12"));
    EXPECT_NE(Find("_List11")->location, Find("_List10")->location);
    ASSERT_EQ(parameters.GetTextureParams().size(), 2u);
    EXPECT_EQ(parameters.GetTextureParams()[0].name, FastPropertyName("_Cube"));
    EXPECT_EQ(parameters.GetTextureParams()[0].dimension, kTexDimCube);
    // Samplers get their units in the order of the list, so _MainTex, the second, is at unit 1.
    EXPECT_EQ(parameters.GetTextureParams()[1].unit, 1);

    Bind();
    // Discards the calls made so far, so that only those of PrepareDraw are examined.
    world.device.TakeCalls();
    world.PrepareDraw();
    EXPECT_THAT(world.device.TakeCalls(), Contains(testing::StartsWith("SetTexture 2 1 ")));
}

TEST_P(GlslProgram, AttributesAreFedByTheChannelsThatTheTextMentions) {
    Create("attribute vec4 _glesVertex;\nattribute vec4 _glesMultiTexCoord1;\n#define TANGENT _glesTANGENT\n"
           "attribute vec4 TANGENT;\nvoid main() { gl_Position = _glesVertex + _glesMultiTexCoord1 + TANGENT; }",
           "void main() { gl_FragColor = vec4(1.0); }");
    const VertexChannelBindings& channels = *output->channelBindings;
    EXPECT_EQ(channels.GetSource(kVertexInputPosition), kShaderChannelVertex);
    // Coordinate 0 isn't mentioned in the text, so its input stays empty; coordinate 1 doesn't
    // move down to fill it.
    EXPECT_EQ(channels.GetSource(kVertexInputTexCoord0), kShaderChannelNone);
    EXPECT_EQ(channels.GetSource(kVertexInputTexCoord0 + 1), kShaderChannelTexCoord1);
    EXPECT_EQ(channels.GetSource(kVertexInputTexCoord0 + 2), kShaderChannelTangent);
    Bind();
    world.PrepareDraw();
    GLint current = 0;
    gl.GetIntegerv(GL_CURRENT_PROGRAM, &current);
    // Texture coordinates start at attribute 3, so coordinate 1 is at 4. The tangent takes the
    // place of coordinate 2, at 5.
    EXPECT_EQ(gl.GetAttribLocation(GLuint(current), "_glesMultiTexCoord1"), 4);
    EXPECT_EQ(gl.GetAttribLocation(GLuint(current), "_glesTANGENT"), 5);
}

TEST_P(GlslProgram, FaultsSayWhichShaderAndWhy) {
    CurrentShaderName = "Sea/Foam";
    Create(kVertex, "void main() { gl_FragColor = foam; }");
    EXPECT_FALSE(program->IsSupported());
    EXPECT_THAT(TakeReports(),
                ElementsAre("-------- Sea/Foam\n", "-------- failed compiling fragment shader:\n", HasSubstr("foam")));
    EXPECT_THAT(TakePrintedText(), HasSubstr("Warning: Creation of shader 'Sea/Foam' failed."));
    // Binding and preparing must also work with a program that failed.
    Bind();
    world.PrepareDraw(); // draws nothing, and doesn't crash

    gGraphicsCaps.maxVertexTextureUnits = 0;
    Create("uniform sampler2D _Height;\nvoid main() { gl_Position = texture2D(_Height, vec2(0.0)); }",
           "void main() {}");
    EXPECT_FALSE(program->IsSupported());
    EXPECT_THAT(TakeReports(), ElementsAre("GLES20: Sea/Foam:\n", HasSubstr("vprog textures are used")));

    // Restores the limit from before, so that the next program can fail only because of its
    // attributes.
    gGraphicsCaps.maxVertexTextureUnits = 16;
    gGraphicsCaps.maxAttributes = 4;
    // One attribute is enough to fail: it belongs at location 4, and a limit of 4 allows only 0 to
    // 3.
    Create("attribute vec4 _glesMultiTexCoord1;\nvoid main() { gl_Position = _glesMultiTexCoord1; }", "void main() {}");
    EXPECT_FALSE(program->IsSupported());
    EXPECT_THAT(TakeReports(), ElementsAre("Shader uses too many vertex attributes for this platform"));

    gGraphicsCaps.maxTexImageUnits = 0;
    Create("void main() { gl_Position = vec4(0.0); }",
           "uniform sampler2D _MainTex;\nvoid main() { gl_FragColor = texture2D(_MainTex, vec2(0.0)); }");
    EXPECT_FALSE(program->IsSupported());
    EXPECT_THAT(TakePrintedText(), HasSubstr("exceeds the number of texture image units"));
    // The name is global and would otherwise show up in the messages of later tests.
    CurrentShaderName.clear();
}

TEST_P(GlslProgram, ValuesInBlocks) {
    // OpenGL ES 2 has no uniform blocks, so there is nothing to check.
    if (GetParam() == 2) return;
    // The normal (0, 0, 1) is turned into (0, 1, 0), then multiplied by _List[1], which halves the
    // green, and by the 1 that remains of 1.9. The branch for 7 is never taken, but it keeps
    // _MainTex in use. In std140 each column of the mat3 takes 16 bytes, so _List starts at 48 and
    // _Counts at 80.
    Create("layout(std140) uniform Object { highp mat4 glstate_matrix_mvp; highp mat3 _glesNormalMatrix; };\n"
           "attribute vec4 _glesVertex;\nattribute vec3 _glesNormal;\nvarying mediump vec3 normal;\nvoid main() {\n"
           "  gl_Position = glstate_matrix_mvp * _glesVertex;\n  normal = _glesNormalMatrix * _glesNormal;\n}",
           "layout(std140) uniform Material { mediump mat3 _Turn; mediump vec4 _List[2]; ivec2 _Counts; };\n"
           "uniform sampler2D _MainTex;\nvarying mediump vec3 normal;\nvoid main() {\n"
           "  gl_FragColor = vec4(_Turn * normal, 1.0) * _List[1] * float(_Counts.y);\n"
           "  if (_Counts.x == 7) gl_FragColor = texture2D(_MainTex, vec2(0.0));\n}");
    ASSERT_TRUE(program->IsSupported());
    Matrix4x4f blue;
    std::swap(blue.m[10], blue.m[9]); // exchanges y and z of the third column
    sheet.SetFloatArray(FastPropertyName("_Turn"), 16, blue.m);
    sheet.SetVector(FastPropertyName("_List1"), {1, 0.5f, 1, 1});
    sheet.SetVector(FastPropertyName("_Counts"), {3, 1.9f, 0, 0});
    Bind();
    world.device.TakeCalls();
    EXPECT_THAT(world.Draw(), IsColor(0xFF008000));
    EXPECT_THAT(world.device.TakeCalls(), Contains(testing::StartsWith("SetTexture 2 0 ")))
        << "textures come after the values of the blocks";
}

TEST_P(GlslProgram, DeclaredMatricesInBlocksMayHaveTwoRows) {
    if (GetParam() == 2) return;
    Create(kVertex, "layout(std140) uniform Material { highp mat2 _Small; highp vec4 _Next; };\nvoid main() {\n"
                    "  gl_FragColor = vec4(_Small * vec2(0.5), 0.0, 0.0) + _Next;\n}");
    ASSERT_TRUE(program->IsSupported());
    // In std140 the columns of a mat2 are 16 bytes apart, so _Next starts at 32 and must survive
    // the writing of the matrix. The product is (0.5, 0.5), and _Next adds the alpha of 1.
    output->params->AddMatrixParam(0, kShaderParamFloat, "_Small", 2, 4, 0, nullptr);
    output->params->MakeReady();
    sheet.SetFloatArray(FastPropertyName("_Small"), 16, Matrix4x4f().m);
    sheet.SetVector(FastPropertyName("_Next"), {0, 0, 0, 1});
    Bind();
    EXPECT_THAT(world.Draw(), IsColor(0xFF008080));
}

TEST_P(GlslProgram, LinkedProgramsAreKeptOnDisk) {
    const TemporaryFolder folder;
    // The cache goes into the temporary folder; this must be set before the cache is initialized.
    setenv("XDG_CACHE_HOME", folder.path.c_str(), 1);
    gGraphicsCaps.hasBinaryShaders = InitProgramBinaryCache(gGraphicsCaps.renderer);
    ASSERT_TRUE(gGraphicsCaps.hasBinaryShaders);
    GLCallCounter calls;
    // Returns how many shaders had to be compiled: 2 for a program built from its text, 0 for one
    // loaded from disk. It draws before counting, to show that a loaded program works as well.
    auto create = [&] {
        calls.Reset();
        Create(kVertex, "void main() { gl_FragColor = vec4(0.0, 1.0, 0.0, 1.0); }");
        Bind();
        EXPECT_THAT(world.Draw(), IsColor(0xFF00FF00));
        return calls.Count("CompileShader");
    };
    EXPECT_EQ(create(), 2);
    EXPECT_EQ(create(), 0);
    std::vector<std::filesystem::path> files;
    for (auto& entry : std::filesystem::recursive_directory_iterator(folder.path))
        if (entry.is_regular_file() && entry.path().string().find("UlmarShaderCache") != std::string::npos)
            files.push_back(entry.path());
    ASSERT_EQ(files.size(), 1u);
    for (const char* damaged : {"", "xy", "nothing that any driver knows"}) {
        // The temporary stream replaces the content and closes the file at the end of the
        // statement, before the program is created again.
        std::ofstream(files[0]) << damaged;
        EXPECT_EQ(create(), 2) << damaged;
        EXPECT_EQ(create(), 0) << "the file was written again";
    }
    // The cache can also be refused because of the renderer's name.
    EXPECT_FALSE(InitProgramBinaryCache("Vivante GC1000"));
}

TEST_P(GlslProgram, ProgramsOfALostContextAreNotDeleted) {
    Create(kVertex, "void main() { gl_FragColor = vec4(1.0); }");
    Bind();
    world.Draw();
    GLCallCounter calls;
    // This has to come before the program is destroyed, since its destructor would otherwise
    // delete names that belong to the lost context.
    GlslGpuProgramGLES::ForgetAll();
    program.reset();
    EXPECT_EQ(calls.CountAll(), 0) << "the names may be in use again";
    // The state still points to the program that was just destroyed.
    world.state.gpuProgram = nullptr;
}
