#pragma once
#include "Platform/Metal/Descriptors.h"
#include <vector>

namespace Gles {
struct Layer;
}

namespace Mtl {
class Device;
class Layer;

/// A texture to draw into and then present. Its layer reuses it once no reference is left.
struct Drawable {
    std::shared_ptr<Texture> texture;
    Layer* layer; // null once that is gone
};

/// Shows drawables in a view, whose own layer must outlive this one.
class Layer {
public:
    static constexpr size_t kDrawableCount = 3;

    Layer(std::shared_ptr<Device> device, Gles::Layer& viewLayer);
    ~Layer();
    Layer(const Layer&) = delete;

    /// isPresentedByWorker says that a worker thread presents while the main thread shows the view.
    void SetDrawableSize(int width, int height, bool isPresentedByWorker);
    /// Null while all are in use: command buffers complete on the caller's thread, so waiting would not help.
    std::shared_ptr<Drawable> NextDrawable();
    /// What the view shows, as 8-bit RGBA, the lowest row first.
    std::vector<uint8_t> Read() const;

    PixelFormat pixelFormat = PixelFormat::BGRA8Unorm;

    void Show(const Texture& texture); // for command buffers, within a scope of the device

private:
    const std::shared_ptr<Device> m_Device;
    Gles::Layer& m_ViewLayer;
    std::shared_ptr<Drawable> m_Drawables[kDrawableCount];
    size_t m_Next = 0;
    int m_Width = 0, m_Height = 0;
    unsigned m_Renderbuffer = 0; // holds what the view shows
};
} // namespace Mtl
