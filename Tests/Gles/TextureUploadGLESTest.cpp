/*
 * Uploads textures in many formats and checks them by drawing with them, so conversion, decoding,
 * row layout and level choice are judged by the colour a shader reads. An Upload opens the context
 * for ES 2 or ES 3, optionally with extensions hidden, and holds one texture that may be uploaded
 * repeatedly. Sample then draws with the texture that the last upload left bound. Messages are
 * collected until they are taken, so tests drop older text before they check new text. The
 * capabilities are global and are reset when an Upload goes away.
 */
#include "Runtime/GfxDevice/gles/Textures/TextureUploadGLES.h"
#include "Runtime/Core/Memory/TrackedAllocations.h"
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Runtime/Images/TextureFormat.h"
#include "Tests/Gles/BindingDevice.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {
// The order of the members matters, because they are constructed in the order of their
// declaration: extensions are hidden before the context opens, and the texture name is created
// last, when the device exists.
struct Upload {
    explicit Upload(int api, std::vector<std::string> lackingExtensions = {})
        : lacking(std::move(lackingExtensions)),
          screen(api),
          device(api == 2 ? kGfxRendererOpenGLES20 : kGfxRendererOpenGLES30) {
        gGraphicsCaps = {};
        if (api == 2)
            InitGLES20Caps(gGraphicsCaps);
        else
            InitGLES30Caps(gGraphicsCaps);
        // Filling the capabilities prints a report about the driver. It is dropped here so that
        // tests see just what the uploads print.
        TakePrintedText();
    }
    ~Upload() {
        EXPECT_EQ(gl.GetError(), unsigned(GL_NO_ERROR));
        // The texture is deleted in the destructor's body, while the context still exists.
        device.DeleteTexture(texture);
        // Tracked memory is keyed by the texture's number, so the entry is removed here and does
        // not distort later size checks.
        UnregisterTrackedAllocation(size_t(texture), __FILE__, __LINE__);
        gGraphicsCaps = {};
    }

    void Upload2D(const std::vector<uint8_t>& data, int width, int height, TextureFormat format, int mipCount = 1,
                  int skip = 0, int colorSpace = 0) {
        UploadTexture2DGLES(texture, kTexDim2D, data.data(), width, height, format, mipCount, skip, colorSpace);
    }

    /// The colour that a shader reads in the middle of a level.
    uint32_t Sample(float level = 0, const char* sampler = "2D", const char* at = "vec2(0.5)") {
        // The sampler's name completes the type, as in sampler2D or samplerCube. textureLod picks
        // the level explicitly, so the size of the triangle on screen has no influence. GLSL ES
        // 3.00 has no default precision for sampler3D, hence the precision statement.
        std::string fragment = "#version 300 es\nprecision highp float; precision highp sampler3D;\n"
                               "uniform highp sampler" +
                               std::string(sampler) +
                               " t; out vec4 color;\n"
                               "void main() { color = textureLod(t, " +
                               at + ", " + std::to_string(level) + "); }";
        // The vertex numbers 0, 1 and 2 give the corners (-1, -1), (3, -1) and (-1, 3). This one
        // triangle covers the whole viewport and needs no vertex buffer.
        const char* texts[] = {
            "#version 300 es\nvoid main() { gl_Position = vec4(vec2(gl_VertexID & 1, gl_VertexID >> 1)"
            " * 4.0 - 1.0, 0, 1); }",
            fragment.c_str()};
        GLuint program = gl.CreateProgram();
        for (int i = 0; i < 2; ++i) {
            GLuint shader = gl.CreateShader(i ? GL_FRAGMENT_SHADER : GL_VERTEX_SHADER);
            gl.ShaderSource(shader, 1, &texts[i], nullptr);
            gl.CompileShader(shader);
            gl.AttachShader(program, shader);
            // An attached shader is just marked for deletion and goes away with the program.
            gl.DeleteShader(shader);
        }
        gl.LinkProgram(program);
        gl.UseProgram(program);
        GLenum target = sampler[0] == 'C' ? GL_TEXTURE_CUBE_MAP : sampler[0] == '3' ? GL_TEXTURE_3D : GL_TEXTURE_2D;
        // No texture is bound here, so the parameters go to the one that the upload left bound.
        // Nearest filtering keeps neighbouring texels and levels from mixing.
        gl.TexParameteri(target, GL_TEXTURE_MIN_FILTER, GL_NEAREST_MIPMAP_NEAREST);
        gl.TexParameteri(target, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
        gl.Viewport(0, 0, 64, 64);
        gl.DrawArrays(GL_TRIANGLES, 0, 3);
        gl.DeleteProgram(program);
        return screen.GetPixel(5, 5);
    }

    WithoutGLExtensions lacking;
    GLScreen screen;
    BindingDevice device;
    TextureID texture = device.CreateTextureID();
};

std::vector<uint8_t> Repeat(std::vector<uint8_t> pixel, int count) {
    std::vector<uint8_t> data;
    for (int i = 0; i < count; ++i) data.insert(data.end(), pixel.begin(), pixel.end());
    return data;
}
} // namespace

class TextureUploadGLES : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Versions, TextureUploadGLES, testing::Values(2, 3));

TEST_P(TextureUploadGLES, EveryFormatShowsItsColor) {
    // Each pixel lists its bytes in memory order, so words are little-endian. In ARGB4444, 0xF13C
    // has alpha F, red 1, green 3 and blue C, and each digit is doubled to give 0xFFCC3311. The
    // bytes 0, 0, 128, 63 are the float 1.0, and 0, 0x3C is 1.0 as a half.
    const struct {
        TextureFormat format;
        std::vector<uint8_t> pixel;
        uint32_t color; // 0xAABBGGRR
    } kCases[] = {
        {Alpha8, {0x80}, 0x80000000},
        {ARGB4444, {0x3C, 0xF1}, 0xFFCC3311}, // the word 0xF13C
        {RGB24, {255, 0, 51}, 0xFF3300FF},
        {RGBA32, {255, 0, 51, 102}, 0x663300FF},
        {ARGB32, {102, 255, 0, 51}, 0x663300FF},
        {ARGBFloat, {0, 0, 128, 63, 0, 0, 0, 0, 0, 0, 128, 63, 0, 0, 0, 0}, 0xFF00FF00},
        {RGB565, {0x00, 0xF8}, 0xFF0000FF},
        {BGR24, {51, 0, 255}, 0xFF3300FF},
        {RGBA4444, {0xCF, 0x13}, 0xFFCC3311},
        {BGRA32, {51, 0, 255, 102}, 0x663300FF},
        {RGBAHalf, {0, 0x3C, 0, 0, 0, 0, 0, 0x3C}, 0xFF0000FF},
    };
    Upload upload(GetParam());
    for (const auto& [format, pixel, color] : kCases) {
        // Three RGB24 pixels take 9 bytes, which is no multiple of GL's default row alignment of
        // 4. With the wrong alignment, the later rows would be read from shifted positions.
        upload.Upload2D(Repeat(pixel, 9), 3, 3, format); // rows of odd lengths
        EXPECT_EQ(upload.Sample(), color) << std::hex << "format " << format << ": " << upload.Sample();
    }
    TakePrintedText();
    // ARGB32 was already uploaded in the loop and that text was taken, so a warning here shows
    // that it is not limited to the first time.
    upload.Upload2D({102, 255, 0, 51}, 1, 1, ARGB32);
    const char* warning = "WARNING: no native support for texture format 5, converting to 4!\n";
    EXPECT_EQ(TakePrintedText(), GetParam() == 3 ? warning : "") << "at each upload";
}

TEST_P(TextureUploadGLES, CompressedFormatsThatTheGPULacksAreDecoded) {
    std::vector<uint8_t> red(8), pvrtc(32, 0);
    red[1] = 0xF8; // a block's colours are red and black (RGB565), and all pixels take the first
    {
        // The inner scope closes this context before another one opens with the extensions hidden.
        Upload native(GetParam());
        native.Upload2D(red, 2, 2, DXT1);
        EXPECT_EQ(native.Sample(), 0xFF0000FF);
        EXPECT_EQ(TakePrintedText(), "");
    }
    // Both names have to be hidden, since either extension offers DXT1.
    Upload upload(GetParam(), {"GL_EXT_texture_compression_s3tc", "GL_EXT_texture_compression_dxt1"});
    for (int side : {1, 2, 3, 4}) { // less than a block, too
        // Sizes from 1 to 4 all take one block of 8 bytes, so the decoder must round up to whole
        // blocks and drop the pixels outside the texture.
        upload.Upload2D(red, side, side, DXT1);
        EXPECT_EQ(upload.Sample(), 0xFF0000FF);
    }
    EXPECT_THAT(TakePrintedText(),
                HasSubstr(GetParam() == 2 ? "WARNING: DXT texture format is not supported, decompressing texture"
                                          : "WARNING: DXT compressed texture format not supported"));
    // With all bits set, PVRTC is opaque white.
    upload.Upload2D(std::vector<uint8_t>(32, 0xFF), 8, 8, PVRTC_RGB4);
    EXPECT_EQ(upload.Sample(), 0xFFFFFFFF);
}

TEST_P(TextureUploadGLES, FormatsWithoutADecoderBecomeTransparentBlack) {
    Upload upload(GetParam(), {"GL_KHR_texture_compression_astc_ldr"});
    upload.Upload2D(std::vector<uint8_t>(16, 0xFF), 4, 4, ASTC_RGBA_4x4);
    // The failure is reported, but the level is still uploaded with zeros, so the texture stays
    // usable.
    EXPECT_THAT(TakeReports(), ElementsAre("Decompressing level 0 failed!"));
    EXPECT_EQ(upload.Sample(), 0u);

    TakePrintedText();
    upload.Upload2D({}, 4, 4, ATF_RGB_DXT1);
    const char* warning = "WARNING: UNKNOWN compressed texture format not supported, decompressing!\n";
    EXPECT_EQ(TakePrintedText(), GetParam() == 3 ? warning : "");
}

TEST_P(TextureUploadGLES, LevelsAreLeftOutFromTheLargest) {
    Upload upload(GetParam());
    std::vector<uint8_t> data; // 8, 4, 2 and 1 pixels wide
    for (int side = 8, i = 1; side; side /= 2, ++i) {
        // The red value numbers the level: 1 for 8 pixels, 2 for 4, 3 for 2 and 4 for 1. The
        // levels follow each other without gaps.
        std::vector<uint8_t> level = Repeat({uint8_t(i), 0, 0, 255}, side * side);
        data.insert(data.end(), level.begin(), level.end());
    }
    auto getLevels = [&] {
        std::vector<uint32_t> levels;
        for (int i = 0; i < 4; ++i) levels.push_back(upload.Sample(float(i)) & 0xFF);
        return levels; // those beyond the last show the last
    };
    upload.Upload2D(data, 8, 8, RGBA32, 4);
    EXPECT_THAT(getLevels(), ElementsAre(1, 2, 3, 4));
    int64_t size = GetTrackedAllocationSize();
    upload.Upload2D(data, 8, 8, RGBA32, 4, 1);
    EXPECT_THAT(getLevels(), ElementsAre(2, 3, 4, 4));
    // Leaving out the largest level saves its 8 * 8 pixels of 4 bytes, 256 bytes in all. The new
    // upload replaces the tracked size and does not add to it.
    EXPECT_EQ(size - GetTrackedAllocationSize(), 8 * 8 * 4);
    // A skip beyond the chain is limited so that the smallest level remains.
    upload.Upload2D(data, 8, 8, RGBA32, 4, 100);
    EXPECT_THAT(getLevels(), ElementsAre(4, 4, 4, 4));
    // A level wider than the limit is left out as if it had been skipped, so 8 is dropped and 4
    // becomes the first.
    gGraphicsCaps.maxTextureSize = 4;
    upload.Upload2D(data, 8, 8, RGBA32, 4);
    EXPECT_THAT(getLevels(), ElementsAre(2, 3, 4, 4));
}

TEST_P(TextureUploadGLES, PartsAreReplaced) {
    Upload upload(GetParam());
    // Ignored before the first upload.
    UploadTextureSubData2DGLES(upload.texture, Repeat({9, 9, 9, 9}, 4).data(), 0, 0, 0, 2, 2, RGBA32, 0);
    upload.Upload2D(Repeat({255, 0, 0, 0}, 64), 8, 8, ARGB32);
    // The green part covers texels 4 and 5 in both directions. The middle, 0.5 * 8 = 4, falls
    // inside it, while 0.2 * 8 = 1.6 reads texel 1, which keeps the opaque black.
    UploadTextureSubData2DGLES(upload.texture, Repeat({255, 0, 255, 0}, 4).data(), 0, 4, 4, 2, 2, ARGB32, 0);
    EXPECT_EQ(upload.Sample(), 0xFF00FF00);
    EXPECT_EQ(upload.Sample(0, "2D", "vec2(0.2)"), 0xFF000000);
}

TEST_P(TextureUploadGLES, CubesHaveSixFaces) {
    Upload upload(GetParam());
    std::vector<uint8_t> data;
    for (int face = 0; face < 6; ++face) { // two levels, and a gap before the next face
        // A face has 4 pixels for the first level and 1 for the second, 15 bytes in BGR24. With
        // the gap byte that makes the 16 bytes from face to face that the upload is given. Red
        // holds the face's number.
        std::vector<uint8_t> pixels = Repeat({0, 0, uint8_t(face)}, 5);
        data.insert(data.end(), pixels.begin(), pixels.end());
        data.push_back(77);
    }
    UploadTextureCubeGLES(upload.texture, data.data(), 16, 2, BGR24, 2, 0);
    // The direction -Z selects the last face, 5, and +Y selects face 2.
    EXPECT_EQ(upload.Sample(0, "Cube", "vec3(0, 0, -1)"), 0xFF000005);
    EXPECT_EQ(upload.Sample(1, "Cube", "vec3(0, 1, 0)"), 0xFF000002);
}

TEST(TextureUploadGLES3, VolumesAreConverted) {
    Upload upload(3);
    // The data holds a black slice and a red slice of 2 by 2 pixels, then the second level as a
    // single blue pixel, all in ARGB order.
    std::vector<uint8_t> data = Repeat({255, 0, 0, 0}, 4);
    for (uint8_t byte : Repeat({255, 255, 0, 0}, 4)) data.push_back(byte);
    for (uint8_t byte : Repeat({255, 0, 0, 255}, 1)) data.push_back(byte);
    UploadTexture3DGLES(upload.texture, data.data(), 2, 2, 2, ARGB32, 2);
    // With two slices, a depth of 0.2 falls into the first and 0.8 into the second.
    EXPECT_EQ(upload.Sample(0, "3D", "vec3(0.5, 0.5, 0.2)"), 0xFF000000);
    EXPECT_EQ(upload.Sample(0, "3D", "vec3(0.5, 0.5, 0.8)"), 0xFF0000FF);
    EXPECT_EQ(upload.Sample(1, "3D", "vec3(0.5)"), 0xFFFF0000);
    UploadTexture3DGLES(upload.texture, data.data(), 4, 4, 1, DXT1, 1);
    EXPECT_THAT(TakeReports(), ElementsAre("Compressed 3D textures are not supported!"));
}

TEST(TextureUploadGLES2, MissingFormatsAndDimensionsAreReported) {
    Upload upload(2);
    // The format is declared as supported so that the upload gets past that check and fails at the
    // colour space.
    gGraphicsCaps.supportsTextureFormat[PVRTC_RGB4] = true; // has no sRGB variant
    upload.Upload2D(std::vector<uint8_t>(32), 8, 8, PVRTC_RGB4, 1, 0, 1);
    UploadTexture2DGLES(upload.texture, kTexDimCube, nullptr, 8, 8, RGBA32, 1, 0, 0);
    EXPECT_THAT(TakeReports(),
                ElementsAre("Format not supported: 32!", "Incorrect texture dimension! (dimension = 4)"));
}
