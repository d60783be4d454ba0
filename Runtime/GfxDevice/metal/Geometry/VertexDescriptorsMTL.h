#pragma once
#include "Platform/Metal/Descriptors.h"
#include "Runtime/GfxDevice/Geometry/VertexChannelBindings.h"
#include <array>
#include <map>

struct FixedFunctionInputs;

// Buffer indices of the vertex stage, then of the fragment stage.
constexpr int kUniformBufferMTL = 0, kFirstStreamBufferMTL = 1, kDefaultAttributeBufferMTL = 5, kVertexFogBufferMTL = 6;
constexpr int kFragmentFogBufferMTL = 1;

/// Attribute indices of generated programs, which their source and their vertex descriptors share.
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

/// Where the vertex channels of a geometry lie.
struct VertexLayoutMTL {
    ChannelInfo channels[kShaderChannelCount];
    std::array<uint8_t, kVertexStreamCount> strides = {};

    static VertexLayoutMTL FromChannelMask(uint32_t channelMask); // one stream, packed as dynamic geometry is
};

struct VertexDescriptorEntryMTL {
    Mtl::VertexDescriptor descriptor;
    bool readsDefaultBuffer = false; // inputs that the geometry lacks read (1, 1, 1, 1) from there
};

/// Caches vertex descriptors. Equal ones share an entry, which lives as long as the cache: compare entries by address.
class VertexDescriptorsMTL {
public:
    // fixedFunction is the state that generated programs draw; null for a shader's own programs.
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
