// Textures and compute programs. Uploaded data is copied into the command.
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/threaded/DeviceThread.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceClient.h"

static GfxDeviceWorker::Bytes ToBytes(const void* data, int size) {
    return {static_cast<const uint8_t*>(data), data ? size_t(std::max(size, 0)) : 0};
}

void GfxDeviceClient::SetTextureName(TextureID texture, const char* name) {
    Send<GfxCommand::SetTextureName>(texture, std::span(name, strlen(name) + 1));
}

void GfxDeviceClient::UploadTexture2D(TextureID texture, TextureDimension dimension, const uint8_t* data, int dataSize,
                                      int width, int height, TextureFormat format, int mipCount, uint32_t uploadFlags,
                                      int skipMipLevels, int usageMode, int colorSpace) {
    Send<GfxCommand::UploadTexture2D>(texture, dimension, ToBytes(data, dataSize), width, height, format, mipCount,
                                      uploadFlags, skipMipLevels, usageMode, colorSpace);
}
void GfxDeviceClient::UploadTextureSubData2D(TextureID texture, const uint8_t* data, int dataSize, int mipLevel, int x,
                                             int y, int width, int height, TextureFormat format, int colorSpace) {
    Send<GfxCommand::UploadTextureSubData2D>(texture, ToBytes(data, dataSize), mipLevel, x, y, width, height, format,
                                             colorSpace);
}
void GfxDeviceClient::UploadTextureCube(TextureID texture, const uint8_t* data, int dataSize, int faceDataSize,
                                        int size, TextureFormat format, int mipCount, uint32_t uploadFlags,
                                        int colorSpace) {
    Send<GfxCommand::UploadTextureCube>(texture, ToBytes(data, dataSize), faceDataSize, size, format, mipCount,
                                        uploadFlags, colorSpace);
}
void GfxDeviceClient::UploadTexture3D(TextureID texture, const uint8_t* data, int dataSize, int width, int height,
                                      int depth, TextureFormat format, int mipCount, uint32_t uploadFlags) {
    Send<GfxCommand::UploadTexture3D>(texture, ToBytes(data, dataSize), width, height, depth, format, mipCount,
                                      uploadFlags);
}
void GfxDeviceClient::UploadTextureData(TextureID texture, int x, int y, int width, int height, const void* data,
                                        int size, int mipLevel) {
    Send<GfxCommand::UploadTextureData>(texture, x, y, width, height, ToBytes(data, size), mipLevel);
}

// Native objects. Callers use them with the graphics library directly, so all pending commands are performed first.

template <class Result, class... Parameters>
Result GfxDeviceClient::CallAsOwner(Result (GfxDevice::*function)(Parameters...), Parameters... arguments) {
    if (!m_RealDevice) return Result();
    const ScopedDeviceOwnership ownership(*this);
    return (m_RealDevice->*function)(arguments...);
}

NativeTexture GfxDeviceClient::CreateExternalTexture(NativeTexture texture) {
    return CallAsOwner(&GfxDevice::CreateExternalTexture, texture);
}
void GfxDeviceClient::UpdateExternalTexture(TextureID texture, NativeTexture native) {
    CallAsOwner(&GfxDevice::UpdateExternalTexture, texture, native);
}
void* GfxDeviceClient::GetNativeDevicePointer() { return CallAsOwner(&GfxDevice::GetNativeDevicePointer); }
void* GfxDeviceClient::GetNativeTexturePointer(TextureID texture) {
    return CallAsOwner(&GfxDevice::GetNativeTexturePointer, texture);
}
uint32_t GfxDeviceClient::GetNativeTextureID(TextureID texture) {
    return CallAsOwner(&GfxDevice::GetNativeTextureID, texture);
}

// Compute programs. The opaque handles that callers get point to cells (ClientRecords.h).

static ProgramCell* ToCell(GfxComputeProgram* program) { return reinterpret_cast<ProgramCell*>(program); }

void GfxDeviceClient::SetBufferData(GfxBufferID buffer, const void* data, int size) {
    Send<GfxCommand::SetBufferData>(buffer, ToBytes(data, size));
}

GfxComputeProgram* GfxDeviceClient::CreateProgramFromBlob(const void* blob, int size) {
    auto* cell = new ProgramCell;
    Send<GfxCommand::CreateProgramFromBlob>(cell, ToBytes(blob, size));
    return reinterpret_cast<GfxComputeProgram*>(cell);
}
void GfxDeviceClient::DestroyProgramHandle(GfxComputeProgram*& program) {
    if (program) Send<GfxCommand::DestroyProgramHandle>(ToCell(std::exchange(program, nullptr)));
}
void GfxDeviceClient::DispatchProgram(GfxComputeProgram* program, int x, int y, int z) {
    Send<GfxCommand::DispatchProgram>(ToCell(program), x, y, z);
}

void GfxDeviceClient::CreateConstantBuffers(int count, const int sizes[], GfxConstantBuffer* out[]) {
    if (count > kMaxConstantBuffersAtOnce) {
        std::fill_n(out, count, nullptr);
        return ReportError("%d constant buffers can't be made at once: ask for at most %d", count,
                           kMaxConstantBuffersAtOnce);
    }
    ConstantBufferCell* cells[kMaxConstantBuffersAtOnce];
    for (int i = 0; i < count; ++i) {
        cells[i] = new ConstantBufferCell;
        cells[i]->size = sizes[i];
        out[i] = reinterpret_cast<GfxConstantBuffer*>(cells[i]);
    }
    Send<GfxCommand::CreateConstantBuffers>(std::span(cells, size_t(count)));
}

void GfxDeviceClient::DestroyConstantBuffers(int count, GfxConstantBuffer* buffers[]) {
    TempVector<ConstantBufferCell*> cells(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i)
        cells[i] = reinterpret_cast<ConstantBufferCell*>(std::exchange(buffers[i], nullptr));
    Send<GfxCommand::DestroyConstantBuffers>(cells);
}

void GfxDeviceClient::UpdateConstantBuffers(std::span<const ConstantBufferUpdate> updates, const void* data, int size) {
    Send<GfxCommand::UpdateConstantBuffers>(updates, ToBytes(data, size));
}

void GfxDeviceClient::BindProgramResources(const ProgramResources& resources) {
    Send<GfxCommand::BindProgramResources>(resources.textures, resources.writableTextures, resources.samplers,
                                           resources.buffers, resources.writableBuffers);
}
