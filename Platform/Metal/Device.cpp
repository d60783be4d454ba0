#include "Platform/Metal/Device.h"
#include "Platform/Gles/Context.h"
#include <GLES3/gl3.h>
#include <cstdio>

namespace Mtl {
static std::atomic<bool> s_IsOffered;

void OfferDevice(bool offer) { s_IsOffered = offer; }

std::shared_ptr<Device> CreateSystemDefaultDevice() {
    std::unique_ptr<Gles::Context> context = s_IsOffered ? Gles::Context::Create(3) : nullptr;
    return context ? std::make_shared<Device>(std::move(context)) : nullptr;
}

Device::Device(std::unique_ptr<Gles::Context> context) : m_Context(std::move(context)) {
    const Scope scope(*this);
    const auto* renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    m_Name = std::string("Metal emulated on ") + (renderer ? renderer : "OpenGL ES");
    glGenFramebuffers(1, &drawFramebuffer);
    glGenFramebuffers(1, &readFramebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, drawFramebuffer);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, readFramebuffer);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);

    glGenSamplers(1, &shadowSampler);
    for (GLenum filter : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glSamplerParameteri(shadowSampler, filter, GL_LINEAR);
    for (GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glSamplerParameteri(shadowSampler, axis, GL_CLAMP_TO_EDGE);
    glSamplerParameteri(shadowSampler, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glSamplerParameteri(shadowSampler, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
}

Device::~Device() {
    const Scope scope(*this);
    glDeleteSamplers(1, &shadowSampler); // a window's context shares it, unlike the framebuffers
}

bool Device::Refuse(const char* reason) const {
    if (onRefusal)
        onRefusal(reason);
    else
        fprintf(stderr, "Metal refuses: %s\n", reason);
    return false;
}

Device::Scope::Scope(Device& device) : m_Lock(device.m_Mutex), m_Previous(Gles::Context::GetCurrent()) {
    Gles::Context::SetCurrent(device.m_Context.get());
}

Device::Scope::~Scope() { Gles::Context::SetCurrent(m_Previous); }
} // namespace Mtl
