#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include <optional>

// What the client hands out in place of the real device's objects, which the worker makes later than the call returns.
// A record never moves, and commands name it by its address. Its `real` is the worker's alone, and the command that
// destroys the real object frees the record.

template <class State> struct ClientState : State { const State* real = nullptr; };
using ClientBlendState = ClientState<DeviceBlendState>;
using ClientDepthState = ClientState<DeviceDepthState>;
using ClientStencilState = ClientState<DeviceStencilState>;
using ClientRasterState = ClientState<DeviceRasterState>;

template <class T> struct HandleCell : Labeled<MemLabel::GfxThread> { T* real = nullptr; };
using VBOCell = HandleCell<VBO>;
using ProgramCell = HandleCell<GfxComputeProgram>;
struct ConstantBufferCell : HandleCell<GfxConstantBuffer> {
    int size = 0; // bytes
};
constexpr int kMaxConstantBuffersAtOnce = 16;

struct ClientTextureCombiners : TextureCombiners {
    ClientTextureCombiners(int stageCount, const ShadeWork::TextureStage passStages[])
        : TextureCombiners(stageCount, nullptr),
          ownStages(passStages, passStages + stageCount) {
        stages = ownStages.data();
    }

    Vector<ShadeWork::TextureStage, MemLabel::GfxThread> ownStages; // the pass may go before the worker has drawn it
    TextureCombinersHandle real = nullptr;
};

struct DefaultRenderTextureFormats {
    RenderTextureFormat normal = kRTFormatRGBA8, hdr = kRTFormatRGBAHalf;
};

enum class SurfaceContents { Nothing, Cleared, Rendered, UnboundWithContents };

struct ClientRenderSurface : RenderSurfaceBase, Labeled<MemLabel::GfxThread> {
    RenderSurfaceHandle real = nullptr; // null in the two records that stand for the real device's back buffer
    SurfaceContents contents = SurfaceContents::Nothing;
    std::optional<DefaultRenderTextureFormats> defaultFormats; // while it is drawn into, once somebody has asked
};

/// A surface in a command: a record, one of the shell's, or neither. The shell makes its surfaces on the real device.
struct SurfaceRef {
    ClientRenderSurface* record = nullptr;
    RenderSurfaceHandle shells = nullptr;
};
