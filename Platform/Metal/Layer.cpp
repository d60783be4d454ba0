/*
 * Lends textures to draw into from a small ring of drawables, and copies a presented one into the
 * renderbuffer that the view's own layer shows. SetDrawableSize has to come first: until then the
 * size is zero and NextDrawable gives null. A drawable counts as free when the ring holds its only
 * reference, so callers give it back just by dropping theirs.
 */
#include "Platform/Metal/Layer.h"
#include "Platform/Gles/Context.h"
#include "Platform/Gles/Layer.h"
#include "Platform/Metal/Device.h"
#include "Platform/Metal/Texture.h"
#include <GLES3/gl3.h>

namespace Mtl {
Layer::Layer(std::shared_ptr<Device> device, Gles::Layer& viewLayer)
    : m_Device(std::move(device)),
      m_ViewLayer(viewLayer) {
    for (std::shared_ptr<Drawable>& drawable : m_Drawables) drawable = std::make_shared<Drawable>(nullptr, this);
}

Layer::~Layer() {
    // Callers may still hold drawables, which must not point to a destroyed layer.
    for (const std::shared_ptr<Drawable>& drawable : m_Drawables) drawable->layer = nullptr;
    const Device::Scope scope(*m_Device);
    Gles::Context::GetCurrent()->ReleaseStorage(m_ViewLayer);
    glDeleteRenderbuffers(1, &m_Renderbuffer);
}

void Layer::SetDrawableSize(int width, int height, bool isPresentedByWorker) {
    m_ViewLayer.isPresentedByWorker = isPresentedByWorker;
    m_Width = m_ViewLayer.width = width;
    m_Height = m_ViewLayer.height = height;
    const Device::Scope scope(*m_Device);
    if (!m_Renderbuffer) glGenRenderbuffers(1, &m_Renderbuffer);
    glBindRenderbuffer(GL_RENDERBUFFER, m_Renderbuffer);
    Gles::Context::GetCurrent()->TakeStorage(m_ViewLayer);
}

std::shared_ptr<Drawable> Layer::NextDrawable() {
    const TextureDescriptor wanted = {.pixelFormat = pixelFormat, .width = m_Width, .height = m_Height};
    for (size_t tried = 0; tried < kDrawableCount && m_Width > 0 && m_Height > 0; ++tried) {
        // Held by reference, as a copy would raise use_count to 2 and make each drawable look
        // taken.
        const std::shared_ptr<Drawable>& drawable = m_Drawables[m_Next++ % kDrawableCount];
        if (drawable.use_count() > 1) continue;
        // A new size or pixel format takes effect here, one drawable at a time, when each is next
        // lent out. Textures still in use keep their old shape.
        if (!drawable->texture || drawable->texture->GetDescriptor() != wanted)
            drawable->texture = Texture::Create(m_Device, wanted);
        return drawable->texture ? drawable : nullptr;
    }
    return nullptr;
}

void Layer::Show(const Texture& texture) {
    const int width = texture.GetWidth(), height = texture.GetHeight();
    texture.Attach(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, 0, 0);
    glFramebufferRenderbuffer(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, m_Renderbuffer);
    // Flipped, as views start at the bottom.
    glBlitFramebuffer(0, 0, width, height, 0, height, width, 0, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    Gles::Context::GetCurrent()->Present(m_ViewLayer);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_Device->readFramebuffer); // presenting may leave another one bound
}

std::vector<uint8_t> Layer::Read() const {
    const Device::Scope scope(*m_Device);
    std::vector<uint8_t> pixels = Gles::Context::GetCurrent()->Read(m_ViewLayer);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_Device->readFramebuffer); // reading leaves another one bound
    return pixels;
}
} // namespace Mtl
