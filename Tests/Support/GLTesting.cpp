/*
 * Helps tests look at OpenGL ES from outside: it reads the screen, hides extensions, counts calls
 * or leaves out the work. Apart from the screen, the helpers work by exchanging entries in the
 * global function table gl. Counting and skipping save the whole table and put it back when their
 * object dies, so such objects must end in reverse order. Hiding works earlier, through a hook
 * that runs when the table is loaded.
 */
#include "Tests/Support/GLTesting.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/threaded/DeviceThread.h"
#include <algorithm>
#include <cairo/cairo.h>
#include <gtest/gtest.h>

GLScreen::GLScreen(int api, int width, int height) : OffScreenSurfaceGLES(api, width, height) {
    setenv("XDG_CACHE_HOME", "/dev/null", 1); // no folder: earlier runs leave no compiled programs
    if (!IsValid()) throw std::runtime_error("no OpenGL ES context");
}

GLScreen::~GLScreen() { unsetenv("XDG_CACHE_HOME"); }

std::vector<uint32_t> GLScreen::GetPixels() {
    std::vector<uint8_t> bytes = Read();
    std::vector<uint32_t> pixels(bytes.size() / 4);
    memcpy(pixels.data(), bytes.data(), bytes.size());
    return pixels;
}

// Reads the whole screen for one pixel; to check many, call GetPixels once.
uint32_t GLScreen::GetPixel(int x, int y) { return GetPixels()[size_t(y * m_Layer.width + x)]; }

void GLScreen::SavePNG(const char* path) {
    std::vector<uint32_t> pixels = GetPixels();
    // OpenGL's rows start at the bottom and a PNG's at the top. With 5 rows, 0 and 4 change
    // places, then 1 and 3, and row 2 stays.
    for (int y = 0; y < m_Layer.height / 2; ++y)
        std::swap_ranges(&pixels[size_t(y * m_Layer.width)], &pixels[size_t((y + 1) * m_Layer.width)],
                         &pixels[size_t((m_Layer.height - 1 - y) * m_Layer.width)]);
    // Red and blue change places for cairo: 0xFF0000FF, which is red, becomes 0x00FF0000.
    for (uint32_t& pixel : pixels) pixel = (pixel & 0xFF00) | (pixel & 0xFF) << 16 | (pixel >> 16 & 0xFF);
    // The surface uses the vector's memory without copying it, so the vector must outlive it.
    cairo_surface_t* surface =
        cairo_image_surface_create_for_data(reinterpret_cast<unsigned char*>(pixels.data()), CAIRO_FORMAT_RGB24,
                                            m_Layer.width, m_Layer.height, m_Layer.width * 4);
    EXPECT_EQ(cairo_surface_write_to_png(surface, path), CAIRO_STATUS_SUCCESS) << path;
    cairo_surface_destroy(surface);
}

// Extensions

static std::vector<std::string> s_Hidden;
static PFNGLGETSTRINGPROC s_GetString;

static const GLubyte* GL_APIENTRY GetStringWithoutHidden(GLenum name) {
    // Static because the caller keeps a pointer to it; the next query for extensions overwrites
    // it.
    static std::string s_Text;
    auto* text = reinterpret_cast<const char*>(s_GetString(name));
    if (name != GL_EXTENSIONS || !text) return reinterpret_cast<const GLubyte*>(text);
    s_Text = std::string(text) + ' ';
    for (const std::string& hidden : s_Hidden)
        if (size_t at = (' ' + s_Text).find(' ' + hidden + ' '); at != s_Text.npos) s_Text.erase(at, hidden.size() + 1);
    return reinterpret_cast<const GLubyte*>(s_Text.c_str());
}

WithoutGLExtensions::WithoutGLExtensions(std::vector<std::string> names) {
    s_Hidden = std::move(names);
    // Has to be set before the functions are loaded. The hook captures nothing, hence the static
    // variables.
    SetGLLoadHook([] {
        s_GetString = gl.GetString;
        gl.GetString = GetStringWithoutHidden;
    });
}
WithoutGLExtensions::~WithoutGLExtensions() { SetGLLoadHook(nullptr); }

// Calls

namespace {
struct CountedFunction {
    const char* name;
    int calls;
};
std::vector<CountedFunction*> s_Counted;
GLFunctions s_Uncounted;

template <auto Member> CountedFunction s_Count;
// A plain function pointer can't carry data, so each member of the table gets its own instance
// with its own counter.
template <auto Member, class Result, class... Arguments> Result GL_APIENTRY CountAndCall(Arguments... arguments) {
    ++s_Count<Member>.calls;
    return (s_Uncounted.*Member)(arguments...);
}
template <auto Member, class Result, class... Arguments>
void CountCalls(Result(GL_APIENTRY*& function)(Arguments...), const char* name) {
    // A missing function stays null, so code that tests for it still finds it missing.
    if (!function) return;
    function = CountAndCall<Member, Result, Arguments...>;
    s_Count<Member> = {name, 0};
    s_Counted.push_back(&s_Count<Member>);
}
} // namespace

GLCallCounter::GLCallCounter() {
    // Saved before anything is wrapped, since the wrappers forward through this copy. Counters
    // can't be nested: the second would save the wrappers themselves, which would then call
    // themselves without end.
    s_Uncounted = gl;
    s_Counted.clear();
#define GL_COUNT(name, NAME) CountCalls<&GLFunctions::name>(gl.name, #name);
    GL_ES2_FUNCTIONS(GL_COUNT)
    GL_ES3_FUNCTIONS(GL_COUNT)
    GL_EXTENSION_FUNCTIONS(GL_COUNT)
#undef GL_COUNT
}
GLCallCounter::~GLCallCounter() { gl = s_Uncounted; }

// Names go without their prefix, as in "DrawArrays". One that wasn't loaded fails the test too.
int GLCallCounter::Count(const char* name) const {
    for (const CountedFunction* function : s_Counted)
        if (!strcmp(function->name, name)) return function->calls;
    ADD_FAILURE() << "OpenGL has no function gl" << name;
    return 0;
}
int GLCallCounter::CountAll() const {
    int calls = 0;
    for (const CountedFunction* function : s_Counted) calls += function->calls;
    return calls;
}
void GLCallCounter::Reset() {
    for (CountedFunction* function : s_Counted) function->calls = 0;
}
std::string GLCallCounter::Describe() const {
    std::string text;
    for (const CountedFunction* function : s_Counted)
        if (function->calls) text += std::string(function->name) + ' ' + std::to_string(function->calls) + '\n';
    return text;
}

// No work

void SkipDrawCalls() {
    const ScopedDeviceOwnership ownership;
    // These stay empty after the return; unlike WithoutGLWork, nothing here puts them back.
    gl.DrawArrays = [](auto...) {};
    gl.DrawElements = [](auto...) {};
    gl.Clear = [](auto...) {};
}

static GLFunctions s_Working;
// Overlapping mappings share these 16 MiB, so what is written to one can be overwritten through
// another.
alignas(16) static char s_Mapped[16 << 20]; // stands for every mapped buffer

template <class Result, class... Arguments>
static void DoNothingIn(Result(GL_APIENTRY*& function)(Arguments...), std::string_view name) {
    // clang-format off
    constexpr std::string_view kSkipped[] = {
        "Active", "BindBuffer", "BindFramebuffer", "BindRenderbuffer", "BindSampler", "BindTexture",
        "BindVertexArray", "Blend", "Blit", "Buffer", "Clear", "Color", "Compressed", "Copy", "Cull", "Depth",
        "Disable", "Discard", "Draw", "Enable", "Finish", "Flush", "Framebuffer", "Front", "GenerateMipmap",
        "Invalidate", "Polygon", "Read", "Renderbuffer", "Scissor", "Stencil", "Tex", "Uniform", "UseProgram",
        "VertexAttrib", "Viewport"};
    // clang-format on
    if (function && std::ranges::any_of(kSkipped, [=](std::string_view start) { return name.starts_with(start); }))
        function = [](Arguments...) { return Result(); };
}

WithoutGLWork::WithoutGLWork() {
    s_Working = gl;
#define GL_SKIP(name, NAME) DoNothingIn(gl.name, #name);
    GL_ES2_FUNCTIONS(GL_SKIP)
    GL_ES3_FUNCTIONS(GL_SKIP)
    GL_EXTENSION_FUNCTIONS(GL_SKIP)
#undef GL_SKIP
    gl.CheckFramebufferStatus = [](GLenum) -> GLenum { return GL_FRAMEBUFFER_COMPLETE; };
    // Gets no size to check, so a buffer mapped this way must fit into s_Mapped.
    gl.MapBufferOES = [](GLenum, GLenum) -> void* { return s_Mapped; };
    gl.MapBufferRange = [](GLenum, GLintptr, GLsizeiptr size, GLbitfield) -> void* {
        return size_t(size) <= sizeof s_Mapped ? s_Mapped : nullptr;
    };
    gl.UnmapBuffer = [](GLenum) -> GLboolean { return GL_TRUE; };
}
WithoutGLWork::~WithoutGLWork() { gl = s_Working; }
