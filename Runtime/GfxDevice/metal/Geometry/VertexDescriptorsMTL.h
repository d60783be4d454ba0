#pragma once
#include "Platform/Metal/Descriptors.h"
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"
#include <array>
#include <map>

struct FixedFunctionInputs;

// The vertex stage's buffers.
constexpr int kUniformBufferMTL = 0, kFirstStreamBufferMTL = 1, kDefaultAttributeBufferMTL = 5, kVertexFogBufferMTL = 6;
constexpr int kFragmentFogBufferMTL = 1;

/// The attributes of generated programs, for their source and their vertex descriptors alike.
enum FixedFunctionAttributeMTL {
    kPositionAttributeMTL,
    kColorAttributeMTL,
    kNormalAttributeMTL,
    kTexCoordAttributeMTL
};

constexpr int kImmediateTexCoordCountMTL = 4;
struct ImmediateVertexMTL {
    Vector3f position, normal;
    ColorRGBA32 color;
    Vector3f texCoords[kImmediateTexCoordCountMTL];
};
static_assert(sizeof(ImmediateVertexMTL) == 76);

/// Where some geometry has its channels.
struct VertexLayoutMTL {
    ChannelInfo channels[kShaderChannelCount];
    std::array<uint8_t, kVertexStreamCount> strides = {};

    static VertexLayoutMTL FromChannelMask(uint32_t channelMask); // one stream, packed as dynamic geometry is
};

struct VertexDescriptorEntryMTL {
    Mtl::VertexDescriptor descriptor;
    bool readsDefaultBuffer = false; // (1, 1, 1, 1), for inputs that the geometry can't feed
};

/// Entries live as long as the cache, and equal ones are the same.
class VertexDescriptorsMTL {
public:
    // fixedFunction: what generated programs draw with; null while the caller's programs draw.
    const VertexDescriptorEntryMTL& GetMeshVertexDescriptorMTL(const VertexChannelBindings& bindings,
                                                               const VertexLayoutMTL& layout,
                                                               const FixedFunctionInputs* fixedFunction);
    const VertexDescriptorEntryMTL& GetImmediateVertexDescriptorMTL(const VertexChannelBindings& bindings,
                                                                    const FixedFunctionInputs* fixedFunction);

private:
    struct Key {
        ChannelInfo attributes[Mtl::kMaxVertexAttributes]; // absent ones are not read
        std::array<uint8_t, kVertexStreamCount> strides;
        bool operator<(const Key& other) const;
    };
    static Key MakeKey(const VertexChannelBindings& bindings, const VertexLayoutMTL& layout,
                       const FixedFunctionInputs* fixedFunction);
    const VertexDescriptorEntryMTL& GetEntry(const Key& key);

    std::map<Key, VertexDescriptorEntryMTL> m_Entries;
};
