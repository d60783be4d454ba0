#include "Runtime/GfxDevice/metal/Geometry/VertexDescriptorsMTL.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionInputs.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionState.h"
#include <cstring>

constexpr ChannelInfo kDefaultChannel = {kDefaultAttributeBufferMTL - kFirstStreamBufferMTL, 0, kVertexFormatFloat, 4};

VertexLayoutMTL VertexLayoutMTL::FromChannelMask(uint32_t channelMask) {
    VertexLayoutMTL layout;
    for (int channel = 0; channel < kShaderChannelCount; ++channel) {
        if (!(channelMask >> channel & 1)) continue;
        layout.channels[channel] = {0, layout.strides[0], GetDefaultChannelFormat(channel),
                                    uint8_t(GetDefaultChannelDimension(channel))};
        layout.strides[0] += uint8_t(GetDefaultChannelByteSize(channel));
    }
    return layout;
}

/// Meshes upload byte directions as signed values, from -1 to 1.
static Mtl::VertexFormat GetVertexFormat(const ChannelInfo& channel) {
    auto countFrom = [&](Mtl::VertexFormat first, int dimension) {
        const bool exists = channel.dimension >= dimension && channel.dimension <= 4;
        return exists ? Mtl::VertexFormat(int(first) + channel.dimension - dimension) : Mtl::VertexFormat::Invalid;
    };
    switch (channel.format) {
    case kVertexFormatFloat: return countFrom(Mtl::VertexFormat::Float, 1);
    case kVertexFormatHalf: return countFrom(Mtl::VertexFormat::Half2, 2);
    case kVertexFormatColor: return Mtl::VertexFormat::UChar4Normalized;
    case kVertexFormatByte: return countFrom(Mtl::VertexFormat::Char2Normalized, 2);
    }
    return Mtl::VertexFormat::Invalid;
}

static ChannelInfo Feed(const VertexLayoutMTL& layout, ShaderChannel channel) {
    return channel != kShaderChannelNone && layout.channels[channel].IsPresent() ? layout.channels[channel]
                                                                                 : kDefaultChannel;
}

static int GetStageCount(const FixedFunctionInputs& inputs) {
    return std::min(inputs.stageCount, kMaxFixedFunctionStages);
}

static ShaderChannel GetTexGenSource(const TextureUnitState& unit) {
    return unit.needsPosition ? kShaderChannelVertex : unit.needsNormal ? kShaderChannelNormal : kShaderChannelNone;
}

bool VertexDescriptorsMTL::Key::operator<(const Key& other) const {
    static_assert(std::has_unique_object_representations_v<Key>);
    return memcmp(this, &other, sizeof(Key)) < 0;
}

static void FeedFixedFunction(const VertexChannelBindings& bindings, const VertexLayoutMTL& layout,
                              const FixedFunctionInputs& fixedFunction,
                              ChannelInfo (&attributes)[Mtl::kMaxVertexAttributes]) {
    attributes[kPositionAttributeMTL] = Feed(layout, kShaderChannelVertex);
    attributes[kColorAttributeMTL] = Feed(layout, bindings.GetSource(kVertexInputColor));
    attributes[kNormalAttributeMTL] = Feed(layout, bindings.GetSource(kVertexInputNormal));
    for (int unit = 0; unit < GetStageCount(fixedFunction); ++unit) {
        const ShaderChannel generatedFrom = GetTexGenSource(fixedFunction.units[unit]);
        const ShaderChannel own = bindings.GetSource(kVertexInputTexCoord0 + unit);
        attributes[kTexCoordAttributeMTL + unit] =
            Feed(layout, generatedFrom != kShaderChannelNone ? generatedFrom : own);
    }
}

/// A program binds either named inputs, which its attributes count in order, or the attributes themselves.
static void FeedProgram(const VertexChannelBindings& bindings, const VertexLayoutMTL& layout,
                        ChannelInfo (&attributes)[Mtl::kMaxVertexAttributes]) {
    int count = 0;
    for (int input = kVertexInputPosition; input < kVertexInputAttribute0; ++input)
        if (const ShaderChannel source = bindings.GetSource(input); source != kShaderChannelNone)
            attributes[count++] = Feed(layout, source);
    if (count > 0) return;
    for (int index = 0; index < Mtl::kMaxVertexAttributes; ++index)
        if (const int input = kVertexInputAttribute0 + index; bindings.GetTargetMask() >> input & 1)
            attributes[index] = Feed(layout, bindings.GetSource(input));
}

VertexDescriptorsMTL::Key VertexDescriptorsMTL::MakeKey(const VertexChannelBindings& bindings,
                                                        const VertexLayoutMTL& layout,
                                                        const FixedFunctionInputs* fixedFunction) {
    Key key = {{}, layout.strides};
    if (fixedFunction)
        FeedFixedFunction(bindings, layout, *fixedFunction, key.attributes);
    else
        FeedProgram(bindings, layout, key.attributes);
    return key;
}

const VertexDescriptorEntryMTL& VertexDescriptorsMTL::GetEntry(const Key& key) {
    const auto [place, isNew] = m_Entries.try_emplace(key);
    VertexDescriptorEntryMTL& entry = place->second;
    if (!isNew) return entry;
    for (int index = 0; index < Mtl::kMaxVertexAttributes; ++index) {
        const ChannelInfo& channel = key.attributes[index];
        if (!channel.IsPresent()) continue;
        const bool isDefault = channel.stream >= kVertexStreamCount;
        const int buffer = isDefault ? kDefaultAttributeBufferMTL : kFirstStreamBufferMTL + channel.stream;
        entry.descriptor.attributes[index] = {GetVertexFormat(channel), channel.offset, buffer};
        entry.descriptor.layouts[buffer] = {isDefault ? int(sizeof(Vector4f)) : key.strides[channel.stream],
                                            isDefault ? Mtl::StepFunction::Constant : Mtl::StepFunction::PerVertex};
        entry.readsDefaultBuffer |= isDefault;
    }
    return entry;
}

const VertexDescriptorEntryMTL&
VertexDescriptorsMTL::GetMeshVertexDescriptorMTL(const VertexChannelBindings& bindings, const VertexLayoutMTL& layout,
                                                 const FixedFunctionInputs* fixedFunction) {
    return GetEntry(MakeKey(bindings, layout, fixedFunction));
}

static constexpr ChannelInfo GetImmediateTexCoord(int unit) {
    if (unit >= kImmediateTexCoordCountMTL) return kDefaultChannel;
    return {0, uint8_t(offsetof(ImmediateVertexMTL, texCoords) + sizeof(Vector3f) * size_t(unit)), kVertexFormatFloat,
            3};
}

const VertexDescriptorEntryMTL&
VertexDescriptorsMTL::GetImmediateVertexDescriptorMTL(const VertexChannelBindings& bindings,
                                                      const FixedFunctionInputs* fixedFunction) {
    static constexpr VertexLayoutMTL kLayout = {{{0, offsetof(ImmediateVertexMTL, position), kVertexFormatFloat, 3},
                                                 {0, offsetof(ImmediateVertexMTL, normal), kVertexFormatFloat, 3},
                                                 {0, offsetof(ImmediateVertexMTL, color), kVertexFormatColor, 1},
                                                 GetImmediateTexCoord(0),
                                                 GetImmediateTexCoord(1),
                                                 {}},
                                                {sizeof(ImmediateVertexMTL)}};
    Key key = MakeKey(bindings, kLayout, fixedFunction);
    if (!fixedFunction) return GetEntry(key);
    for (int unit = 0; unit < GetStageCount(*fixedFunction); ++unit)
        if (GetTexGenSource(fixedFunction->units[unit]) == kShaderChannelNone)
            key.attributes[kTexCoordAttributeMTL + unit] = GetImmediateTexCoord(unit);
    return GetEntry(key);
}
