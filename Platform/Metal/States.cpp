/*
 * Builds samplers, each as a pair of GL sampler objects, and render pipelines, each as a checked
 * descriptor with its linked program. RenderPipelineState::Create looks for faults in the stages,
 * attachments and vertex layout first, and links only when there are none. A fault found by a
 * check and the messages of a failed link travel in the same string, which ends up in the error.
 */
#include "Platform/Metal/States.h"
#include "Platform/Metal/Device.h"
#include "Platform/Metal/Emulation/Formats.h"
#include "Platform/Metal/Library.h"
#include <GLES3/gl3.h>
// gl2ext.h needs the types of gl3.h, so it comes second.
#include <GLES2/gl2ext.h>

namespace Mtl {
static void Configure(GLuint sampler, const SamplerDescriptor& descriptor) {
    // Rows go by mip filter and columns by minifying filter, so both enums have to keep this
    // order: row 2, column 1 is GL_LINEAR_MIPMAP_LINEAR. Row 0 ignores mip levels.
    static constexpr GLint kFilters[][2] = {{GL_NEAREST, GL_LINEAR},
                                            {GL_NEAREST_MIPMAP_NEAREST, GL_LINEAR_MIPMAP_NEAREST},
                                            {GL_NEAREST_MIPMAP_LINEAR, GL_LINEAR_MIPMAP_LINEAR}};
    glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, kFilters[int(descriptor.mipFilter)][int(descriptor.minFilter)]);
    // GL takes only GL_NEAREST and GL_LINEAR for magnification, hence row 0.
    glSamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, kFilters[0][int(descriptor.magFilter)]);
    for (GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
        glSamplerParameteri(sampler, axis,
                            descriptor.addressMode == AddressMode::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE);
    // An error left unread would stay set, and the check in Texture::Create would blame it on the
    // next texture.
    glSamplerParameteri(sampler, GL_TEXTURE_MAX_ANISOTROPY_EXT, descriptor.maxAnisotropy);
    glGetError(); // clears the error of a driver without anisotropic filtering
}

SamplerState::SamplerState(std::shared_ptr<Device> device, const SamplerDescriptor& descriptor)
    : m_Device(std::move(device)) {
    const Device::Scope scope(*m_Device);
    glGenSamplers(2, m_Names);
    Configure(GetName(false), descriptor);
    // Only the address mode carries over. The other fields keep the descriptor's defaults, which
    // must stay unfiltered for depths and integers.
    Configure(GetName(true), {.addressMode = descriptor.addressMode});
}

SamplerState::~SamplerState() {
    const Device::Scope scope(*m_Device);
    glDeleteSamplers(2, m_Names);
}

// Returns an empty string when the layout fits. Bit n of the mask stands for attribute n, so a
// mask of 5 checks attributes 0 and 2 and ignores the rest.
static std::string FindLayoutFault(const VertexDescriptor& layout, uint32_t attributeMask) {
    for (int index = 0; index < kMaxVertexAttributes; ++index) {
        if (!(attributeMask >> index & 1)) continue;
        const VertexDescriptor::Attribute& attribute = layout.attributes[index];
        const int bytes = GetVertexFormatInfo(attribute.format).bytes;
        const std::string name = "vertex attribute " + std::to_string(index);
        if (!bytes) return name + " is missing from the vertex descriptor";
        // Has to precede the stride check, which uses this index to look up the buffer's layout.
        if (attribute.bufferIndex < 0 || attribute.bufferIndex >= kMaxBuffers) return name + " names no buffer";
        // An attribute of 12 bytes at offset 8 ends at byte 20, so a stride of 16 is too short for
        // it.
        if (attribute.offset < 0 || attribute.offset + bytes > layout.layouts[attribute.bufferIndex].stride)
            return name + " reaches beyond its buffer's stride";
    }
    return "";
}

static std::string FindFault(const RenderPipelineDescriptor& wanted) {
    // Tested first because the layout check at the end dereferences the vertex function.
    if (!wanted.vertexFunction || wanted.vertexFunction->GetShader().stage != Stage::Vertex)
        return "there is no vertex function";
    if (!wanted.fragmentFunction || wanted.fragmentFunction->GetShader().stage != Stage::Fragment)
        return "there is no fragment function";
    for (const RenderPipelineDescriptor::ColorAttachment& attachment : wanted.colorAttachments) {
        const PixelFormatInfo* format = FindPixelFormatInfo(attachment.pixelFormat);
        if (format && !format->Is(PixelFormatInfo::kRenderable)) return "a colour attachment can't be drawn into";
        if (IsInteger(attachment.pixelFormat) && attachment.blendingEnabled) return "integers can't be blended";
    }
    return FindLayoutFault(wanted.vertexDescriptor, wanted.vertexFunction->GetShader().attributeMask);
}

std::shared_ptr<RenderPipelineState> RenderPipelineState::Create(const RenderPipelineDescriptor& descriptor,
                                                                 Error& error) {
    std::string fault = FindFault(descriptor);
    std::shared_ptr<Program> program;
    if (fault.empty()) program = descriptor.vertexFunction->LinkWith(*descriptor.fragmentFunction, fault);
    if (program) return std::make_shared<RenderPipelineState>(descriptor, std::move(program));
    error = {"The render pipeline descriptor is invalid", fault};
    return nullptr;
}
} // namespace Mtl
