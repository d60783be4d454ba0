#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include <optional>

// Records that the client returns in place of the real device's objects, which the worker creates later. Commands name
// a record by its address, so it never moves. Only the worker may use its `real`. The command that destroys the real
// object also frees the record.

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

    Vector<ShadeWork::TextureStage, MemLabel::GfxThread> ownStages; // copies, since the pass may be deleted first
    TextureCombinersHandle real = nullptr;
};

struct DefaultRenderTextureFormats {
    RenderTextureFormat normal = kRTFormatRGBA8, hdr = kRTFormatRGBAHalf;
};

enum class SurfaceContents { Nothing, Cleared, Rendered, UnboundWithContents };

struct ClientRenderSurface : RenderSurfaceBase, Labeled<MemLabel::GfxThread> {
    RenderSurfaceHandle real = nullptr; // null in the two records that stand for the real device's back buffer
    SurfaceContents contents = SurfaceContents::Nothing;
    std::optional<DefaultRenderTextureFormats> defaultFormats; // cached answer of GfxDeviceClient::GetDefaultFormats
};

/// A surface as a command's argument: a client's record, one that the shell created on the real device, or neither.
struct SurfaceRef {
    ClientRenderSurface* record = nullptr;
    RenderSurfaceHandle shells = nullptr;
};
