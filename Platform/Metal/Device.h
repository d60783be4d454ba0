#pragma once
#include "Platform/Metal/Descriptors.h"
#include <atomic>
#include <mutex>

namespace Gles {
class Context;
}

/// Metal for a machine that has none: the calls that the engine makes, drawn with OpenGL ES 3.
///
///     auto device = Mtl::CreateSystemDefaultDevice();
///     Mtl::CommandQueue queue(device);
///     auto commands = queue.NewCommandBuffer();
///     Mtl::RenderCommandEncoder* encoder = commands->NewRenderCommandEncoder(pass);
///     ... set a pipeline, draw, EndEncoding ...
///     commands->Commit();
///
/// Commands run only after their buffer was committed, and read buffers and textures as they are then. What the real
/// interface refuses is refused here: the call does nothing, and the device's refusal handler hears why. Objects are
/// shared pointers, which keep their device alive. Any thread may use an object, one at a time.
namespace Mtl {
class Device {
public:
    explicit Device(std::unique_ptr<Gles::Context> context);
    ~Device();

    const std::string& GetName() const { return m_Name; }

    /// Without one, refusals go to the standard error stream.
    void (*onRefusal)(const char* reason) = nullptr;
    /// Decodes to width * height RGBA pixels. Without it there are no PVRTC textures: OpenGL ES lacks the format.
    bool (*decodePVRTC)(PixelFormat format, int width, int height, const uint8_t* blocks, uint8_t* pixels) = nullptr;

    // For the layer's own objects.

    bool Refuse(const char* reason) const; // always returns false, for the caller to return
    /// While it lives, the device's context is current on the calling thread, and other threads wait for it.
    class Scope {
    public:
        explicit Scope(Device& device);
        ~Scope();

    private:
        const std::lock_guard<std::recursive_mutex> m_Lock;
        Gles::Context* const m_Previous;
    };
    unsigned drawFramebuffer = 0, readFramebuffer = 0, shadowSampler = 0;
    std::atomic<uint64_t> lastFunctionID = 0;

private:
    const std::unique_ptr<Gles::Context> m_Context;
    std::recursive_mutex m_Mutex;
    std::string m_Name;
};

/// An emulation is never the best choice, so there is a device only for a program that has asked for it.
void OfferDevice(bool offer);
std::shared_ptr<Device> CreateSystemDefaultDevice(); // null when none is offered, or without OpenGL ES 3
} // namespace Mtl
