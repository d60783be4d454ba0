#pragma once
#include "Runtime/Core/Memory.h"
#include <compare>
#include <cstdint>
#include <map>

// Render states: how pixels are tested and written. A device creates one object for each different description, which
// lives as long as the device. Callers keep its pointer, and compare states by their pointers.

enum class CompareFunction : int32_t {
    Disabled, // every pixel passes, as with Always
    Never,
    Less,
    Equal,
    LessEqual,
    Greater,
    NotEqual,
    GreaterEqual,
    Always,
};
enum class StencilOp : int32_t {
    Keep,
    Zero,
    Replace,
    IncrementSaturate,
    DecrementSaturate,
    Invert,
    IncrementWrap,
    DecrementWrap,
};
enum class BlendMode : int32_t {
    Zero,
    One,
    DstColor,
    SrcColor,
    OneMinusDstColor,
    SrcAlpha,
    OneMinusSrcColor,
    DstAlpha,
    OneMinusDstAlpha,
    SrcAlphaSaturate,
    OneMinusSrcAlpha,
};
enum class BlendOp : int32_t {
    Add,
    Subtract,
    ReverseSubtract,
    Min,
    Max,
    // Logical operations, for devices with gGraphicsCaps.hasBlendLogicOps
    LogicalClear,
    LogicalSet,
    LogicalCopy,
    LogicalCopyInverted,
    LogicalNoop,
    LogicalInvert,
    LogicalAnd,
    LogicalNand,
    LogicalOr,
    LogicalNor,
    LogicalXor,
    LogicalEquiv,
    LogicalAndReverse,
    LogicalAndInverted,
    LogicalOrReverse,
    LogicalOrInverted,
};
enum class CullMode : int32_t { Off, Front, Back };

enum ColorWriteMask : int32_t { kWriteAlpha = 1, kWriteBlue = 2, kWriteGreen = 4, kWriteRed = 8, kWriteAll = 15 };

struct GfxBlendState {
    BlendMode srcBlend = BlendMode::One, dstBlend = BlendMode::Zero;
    BlendMode srcBlendAlpha = BlendMode::One, dstBlendAlpha = BlendMode::Zero;
    BlendOp blendOp = BlendOp::Add, blendOpAlpha = BlendOp::Add;
    int32_t renderTargetWriteMask = kWriteAll;
    CompareFunction alphaTest = CompareFunction::Disabled;
    int32_t alphaToMask = 0; // has no effect on any device

    auto operator<=>(const GfxBlendState&) const = default;
    bool IsBlending() const {
        return srcBlend != BlendMode::One || dstBlend != BlendMode::Zero || srcBlendAlpha != BlendMode::One ||
               dstBlendAlpha != BlendMode::Zero;
    }
};

struct GfxDepthState {
    bool depthWrite = true;
    CompareFunction depthFunc = CompareFunction::LessEqual;

    auto operator<=>(const GfxDepthState&) const = default;
};

struct GfxStencilState {
    bool stencilEnable = false;
    uint8_t readMask = 255, writeMask = 255;
    CompareFunction stencilFuncFront = CompareFunction::Always;
    StencilOp stencilPassOpFront = StencilOp::Keep;
    StencilOp stencilFailOpFront = StencilOp::Keep;
    StencilOp stencilZFailOpFront = StencilOp::Keep;
    CompareFunction stencilFuncBack = CompareFunction::Always;
    StencilOp stencilPassOpBack = StencilOp::Keep;
    StencilOp stencilFailOpBack = StencilOp::Keep;
    StencilOp stencilZFailOpBack = StencilOp::Keep;

    auto operator<=>(const GfxStencilState&) const = default;
};

struct GfxRasterState {
    CullMode cullMode = CullMode::Back;
    float depthBias = 0, slopeScaledDepthBias = 0;

    std::strong_ordering operator<=>(const GfxRasterState& other) const; // a total order, also with NaN from a shader
    bool operator==(const GfxRasterState& other) const { return *this <=> other == 0; }
};

// Devices derive from these to add values that they compute once.
struct DeviceBlendState : Labeled<MemLabel::GfxDevice> {
    using Description = GfxBlendState;
    Description description;
};
struct DeviceDepthState : Labeled<MemLabel::GfxDevice> {
    using Description = GfxDepthState;
    Description description;
};
struct DeviceStencilState : Labeled<MemLabel::GfxDevice> {
    using Description = GfxStencilState;
    Description description;
};
struct DeviceRasterState : Labeled<MemLabel::GfxDevice> {
    using Description = GfxRasterState;
    Description description;
};

/// A device's state objects of one kind, by their descriptions.
template <class State> class RenderStateCache {
public:
    using Description = typename State::Description;

    /// Calls fill(state) to complete a new state.
    template <class Fill> const State* Get(const Description& description, Fill fill) {
        auto [place, isNew] = m_States.try_emplace(description);
        if (isNew) {
            place->second.description = description;
            fill(place->second);
        }
        return &place->second;
    }
    const State* Get(const Description& description) {
        return Get(description, [](State&) {});
    }
    size_t GetCount() const { return m_States.size(); }

private:
    using Allocator = LabelAllocator<std::pair<const Description, State>, MemLabel::GfxDevice>;
    std::map<Description, State, std::less<Description>, Allocator> m_States;
};
