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
/// It has no default framebuffer (name 0): draw into framebuffers of your own. To show one on screen, attach a
/// renderbuffer whose storage was taken from a Layer.
class Context {
public:
    /// api is 2 or 3. Returns null when the machine supports no such context. Contexts that share have textures,
    /// buffers, renderbuffers and programs in common, but not framebuffers.
    static std::unique_ptr<Context> Create(int api, const Context* shareWith = nullptr);
    ~Context(); // must not be current on another thread
    Context(const Context&) = delete;
    Context& operator=(const Context&) = delete;

    int GetAPI() const { return m_API; }

    // The context of the calling thread; null for none.
    static Context* GetCurrent();
    static bool SetCurrent(Context* context);

    // These need this context to be current.
    /// Allocates the bound renderbuffer with the layer's size and colour depth. The layer shows it from then on.
    bool TakeStorage(Layer& layer);
    void ReleaseStorage(Layer& layer); // call it before deleting the renderbuffer
    void Present(Layer& layer);
    std::vector<uint8_t> Read(const Layer& layer); // 8-bit RGBA, the lowest row first

private:
    Context(void* context, int api) : m_Context(context), m_API(api) {}
    void* m_Context;
    int m_API;
};

/// The address of a GL function, or null. Drivers may return an address for a function that they don't support: check
/// the extension string first.
using Function = void (*)();
Function GetFunction(const char* name);

/// For a machine with a window: contexts are created on the display of the calling thread's current EGL context, and
/// share its objects, even if another library created it.
void UseCurrentDisplay();
void UseNoDisplay(); // contexts draw off screen again
} // namespace Gles
