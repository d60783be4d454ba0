#pragma once
#include <cstdint>
#include <memory>
#include <vector>

namespace Gles {
struct Layer;

/// An OpenGL ES context. Without a display it draws off screen, and it needs no graphics hardware.
///
///     auto context = Gles::Context::Create(3);
///     Gles::Context::SetCurrent(context.get());
///
/// It has no framebuffer 0: make one of your own, as for a screen, where a layer holds what is shown.
class Context {
public:
    /// For OpenGL ES 2 or 3; null when there is none. Contexts that share have textures, buffers, renderbuffers and
    /// programs in common, but not framebuffers.
    static std::unique_ptr<Context> Create(int api, const Context* shareWith = nullptr);
    ~Context(); // current nowhere else
    Context(const Context&) = delete;
    Context& operator=(const Context&) = delete;

    int GetAPI() const { return m_API; }

    static Context* GetCurrent();             // of this thread
    static bool SetCurrent(Context* context); // null for none

    // With this context current. The bound renderbuffer gets the layer's size and colours, and is what it shows.
    bool TakeStorage(Layer& layer);
    void ReleaseStorage(Layer& layer); // before the renderbuffer goes
    void Present(Layer& layer);
    std::vector<uint8_t> Read(const Layer& layer); // red, green, blue and alpha, the lowest row first

private:
    Context(void* context, int api) : m_Context(context), m_API(api) {}
    void* m_Context;
    int m_API;
};

/// A GL function by name; null for none. Drivers answer for functions that they lack: ask the extension string first.
using Function = void (*)();
Function GetFunction(const char* name);

/// For a machine with a window: contexts are made on the display of the calling thread's current context, and share
/// its objects, whoever made it.
void UseCurrentDisplay();
void UseNoDisplay();
} // namespace Gles
