#pragma once
#include <cstdint>

/// How a command reaches the worker.
enum GfxCommandFlags : uint32_t {
    kCommandLazy = 0,       // submitted with the next urgent command, or once enough bytes are pending
    kCommandUrgent = 1,     // submitted at once
    kCommandOnce = 2,       // can't be replayed: a display list that records it is performed once and then dropped
    kCommandUnrecorded = 4, // is sent to the worker even while a display list is recorded
    kCommandWaits = 8 | kCommandUrgent | kCommandUnrecorded, // blocks the caller until its result is there
    kCommandUpload = kCommandUrgent | kCommandOnce,
    kCommandCreation = kCommandUrgent | kCommandUnrecorded,
};

// The list of all commands: X(number, Target, Name, flags). Target::Name performs a command, and that function's
// parameters are its payload: writing, recording and replay are derived from them (GfxCommand.h). The target is the
// real device or a real vertex buffer, or the worker where arguments must be converted first.
// clang-format off
#define GFX_COMMANDS(X)                                                                                                \
    /* Render state, transforms and fixed function */                                                                  \
    X(10001, GfxDevice, InvalidateState, kCommandLazy)                                                                 \
    X(10003, GfxDevice, SetDeviceModeValue, kCommandLazy)                                                              \
    X(10004, GfxDevice, Clear, kCommandUrgent)                                                                         \
    X(10005, GfxDevice, SetUserBackfaceMode, kCommandLazy)                                                             \
    X(10006, GfxDevice, SetInvertProjectionMatrix, kCommandLazy)                                                       \
    X(10008, GfxDeviceWorker, CreateBlendState, kCommandCreation)                                                      \
    X(10009, GfxDeviceWorker, CreateDepthState, kCommandCreation)                                                      \
    X(10010, GfxDeviceWorker, CreateStencilState, kCommandCreation)                                                    \
    X(10011, GfxDeviceWorker, CreateRasterState, kCommandCreation)                                                     \
    X(10012, GfxDeviceWorker, SetBlendState, kCommandLazy)                                                             \
    X(10013, GfxDeviceWorker, SetDepthState, kCommandLazy)                                                             \
    X(10014, GfxDeviceWorker, SetStencilState, kCommandLazy)                                                           \
    X(10015, GfxDeviceWorker, SetRasterState, kCommandLazy)                                                            \
    X(10016, GfxDevice, SetSRGBWrite, kCommandLazy)                                                                    \
    X(10097, GfxDevice, SetWireframe, kCommandLazy)                                                                    \
    X(10017, GfxDevice, SetWorldMatrix, kCommandLazy)                                                                  \
    X(10018, GfxDevice, SetViewMatrix, kCommandLazy)                                                                   \
    X(10019, GfxDevice, SetProjectionMatrix, kCommandLazy)                                                             \
    X(10020, GfxDevice, SetInverseScale, kCommandLazy)                                                                 \
    X(10021, GfxDevice, SetNormalizationBackface, kCommandLazy)                                                        \
    X(10022, GfxDevice, SetFFLighting, kCommandLazy)                                                                   \
    X(10023, GfxDevice, SetMaterial, kCommandLazy)                                                                     \
    X(10024, GfxDevice, SetColor, kCommandLazy)                                                                        \
    X(10025, GfxDevice, SetViewport, kCommandLazy)                                                                     \
    X(10026, GfxDevice, SetScissorRect, kCommandLazy)                                                                  \
    X(10027, GfxDevice, DisableScissor, kCommandLazy)                                                                  \
    X(10040, GfxDevice, SetConstantBufferInfo, kCommandLazy)                                                           \
    X(10041, GfxDevice, DisableLights, kCommandLazy)                                                                   \
    X(10042, GfxDevice, SetLight, kCommandLazy)                                                                        \
    X(10043, GfxDevice, SetAmbient, kCommandLazy)                                                                      \
    X(10044, GfxDevice, EnableFog, kCommandLazy)                                                                       \
    X(10045, GfxDevice, DisableFog, kCommandLazy)                                                                      \
    /* Textures, combiners and programs */                                                                             \
    X(10028, GfxDeviceWorker, CreateTextureCombiners, kCommandOnce)                                                    \
    X(10029, GfxDeviceWorker, DeleteTextureCombiners, kCommandOnce)                                                    \
    X(10030, GfxDeviceWorker, SetTextureCombiners, kCommandLazy)                                                       \
    X(10031, GfxDevice, SetTexture, kCommandLazy)                                                                      \
    X(10032, GfxDevice, SetTextureParams, kCommandLazy)                                                                \
    X(10033, GfxDevice, SetTextureTransform, kCommandLazy)                                                             \
    X(10034, GfxDeviceWorker, SetTextureName, kCommandLazy)                                                            \
    X(10035, GfxDeviceWorker, SetMaterialProperties, kCommandLazy)                                                     \
    X(10036, GfxDeviceWorker, CreateGpuProgram, kCommandWaits)                                                         \
    X(10037, GfxDeviceWorker, SetShaders, kCommandLazy)                                                                \
    X(10038, GfxThreadableDevice, CreateShaderParameters, kCommandWaits)                                               \
    X(10039, GfxDevice, DestroySubProgram, kCommandOnce)                                                               \
    X(10164, GfxDevice, DestroyGpuProgram, kCommandOnce)                                                               \
    X(10066, GfxDeviceWorker, UploadTexture2D, kCommandUpload)                                                         \
    X(10067, GfxDeviceWorker, UploadTextureSubData2D, kCommandUpload)                                                  \
    X(10068, GfxDeviceWorker, UploadTextureCube, kCommandUpload)                                                       \
    X(10069, GfxDeviceWorker, UploadTexture3D, kCommandUpload)                                                         \
    X(10070, GfxDevice, DeleteTexture, kCommandOnce)                                                                   \
    X(10071, GfxDevice, QueryTextureSupport, kCommandWaits | kCommandOnce)                                             \
    X(10072, GfxDeviceWorker, UploadTextureData, kCommandUpload)                                                       \
    X(10137, GfxDevice, IssuePluginEvent, kCommandLazy)                                                                \
    /* Skinning and batching. They read the meshes' own memory, which must not change before a CPU fence. */           \
    X(10046, GfxDevice, BeginSkinning, kCommandUnrecorded)                                                             \
    X(10047, GfxDeviceWorker, SkinMesh, kCommandUrgent | kCommandUnrecorded)                                           \
    X(10048, GfxDevice, EndSkinning, kCommandUrgent | kCommandUnrecorded)                                              \
    X(10049, GfxDevice, BeginStaticBatching, kCommandLazy)                                                             \
    X(10050, GfxDevice, StaticBatchMesh, kCommandLazy)                                                                 \
    X(10051, GfxDeviceWorker, EndStaticBatching, kCommandLazy)                                                         \
    X(10052, GfxDeviceWorker, BeginDynamicBatching, kCommandLazy)                                                      \
    X(10053, GfxDeviceWorker, DynamicBatchMesh, kCommandLazy)                                                          \
    X(10054, GfxDeviceWorker, DynamicBatchSprite, kCommandLazy)                                                        \
    X(10055, GfxDeviceWorker, EndDynamicBatching, kCommandLazy)                                                        \
    X(10056, GfxDevice, AddBatchingStats, kCommandLazy)                                                                \
    X(10165, GfxDevice, CreateGPUSkinningInfo, kCommandWaits)                                                          \
    X(10166, GfxDeviceWorker, SetSkinLayout, kCommandUnrecorded)                                                       \
    X(10157, GfxDevice, DeleteGPUSkinningInfo, kCommandUnrecorded)                                                     \
    X(10158, GfxDevice, SkinOnGPU, kCommandUrgent | kCommandUnrecorded)                                                \
    X(10159, GfxDevice, UpdateSkinSourceData, kCommandWaits)                                                           \
    X(10160, GfxDeviceWorker, UpdateSkinBonePoses, kCommandUnrecorded)                                                 \
    /* Render targets */                                                                                               \
    X(10057, GfxDeviceWorker, CreateRenderColorSurface, kCommandCreation)                                              \
    X(10058, GfxDeviceWorker, CreateRenderDepthSurface, kCommandCreation)                                              \
    X(10059, GfxDeviceWorker, DestroyRenderSurface, kCommandUrgent | kCommandOnce)                                     \
    X(10060, GfxDeviceWorker, DiscardContents, kCommandLazy)                                                           \
    X(10061, GfxDeviceWorker, SetRenderTargets, kCommandUrgent)                                                        \
    X(10062, GfxDeviceWorker, SetRenderTargetsWithFlags, kCommandUrgent)                                               \
    X(10063, GfxDeviceWorker, ResolveColorSurface, kCommandLazy)                                                       \
    X(10064, GfxDeviceWorker, ResolveDepthIntoTexture, kCommandLazy)                                                   \
    X(10065, GfxDeviceWorker, SetSurfaceFlags, kCommandLazy)                                                           \
    X(10088, GfxDeviceWorker, GrabIntoRenderTexture, kCommandLazy)                                                     \
    X(10167, GfxDevice, SetBackBufferColorSurface, kCommandUnrecorded)                                                 \
    X(10168, GfxDevice, SetBackBufferDepthSurface, kCommandUnrecorded)                                                 \
    X(10169, GfxDeviceWorker, GetDefaultFormats, kCommandWaits)                                                        \
    /* Frames, read-backs and statistics */                                                                            \
    X(10073, GfxDevice, BeginFrame, kCommandLazy)                                                                      \
    X(10074, GfxDevice, EndFrame, kCommandLazy)                                                                        \
    X(10075, GfxDeviceWorker, PresentFrame, kCommandUrgent | kCommandUnrecorded)                                       \
    X(10076, GfxDevice, HandleInvalidState, kCommandWaits)                                                             \
    X(10077, GfxDevice, FinishRendering, kCommandWaits)                                                                \
    X(10078, GfxDeviceWorker, InsertCPUFence, kCommandUrgent | kCommandUnrecorded)                                     \
    X(10079, GfxDevice, ImmediateVertex, kCommandLazy)                                                                 \
    X(10080, GfxDevice, ImmediateNormal, kCommandLazy)                                                                 \
    X(10081, GfxDevice, ImmediateColor, kCommandLazy)                                                                  \
    X(10082, GfxDevice, ImmediateTexCoordAll, kCommandLazy)                                                            \
    X(10083, GfxDevice, ImmediateTexCoord, kCommandLazy)                                                               \
    X(10084, GfxDevice, ImmediateBegin, kCommandLazy)                                                                  \
    X(10085, GfxDevice, ImmediateEnd, kCommandLazy)                                                                    \
    X(10086, GfxDevice, CaptureScreenshot, kCommandWaits)                                                              \
    X(10087, GfxDevice, ReadbackImage, kCommandWaits)                                                                  \
    X(10089, GfxDevice, ReservedHookC, kCommandWaits)                                                                  \
    X(10090, GfxDevice, ResetFrameStats, kCommandLazy)                                                                 \
    X(10091, GfxDevice, BeginFrameTiming, kCommandLazy)                                                                \
    X(10092, GfxDeviceWorker, EndFrameTiming, kCommandLazy)                                                            \
    X(10093, GfxDevice, GetFrameStats, kCommandLazy)                                                                   \
    X(10094, GfxDevice, RestoreFrameStats, kCommandLazy)                                                               \
    X(10095, GfxDeviceWorker, PublishStats, kCommandUnrecorded)                                                        \
    X(10162, GfxDevice, SetStereoTarget, kCommandLazy)                                                                 \
    X(10163, GfxDevice, SetCameraStereoHook, kCommandLazy)                                                             \
    /* The worker itself */                                                                                            \
    X(10099, GfxDeviceWorker, Quit, kCommandWaits)                                                                     \
    X(10118, GfxDeviceWorker, CallDisplayList, kCommandOnce)                                                           \
    X(10119, GfxDeviceWorker, EndDisplayList, kCommandLazy)                                                            \
    X(10126, GfxDeviceWorker, TakeDevice, kCommandWaits)                                                               \
    X(10127, GfxDeviceWorker, GiveUpDevice, kCommandWaits)                                                             \
    X(10155, GfxDeviceWorker, ReplyWithDeviceCaps, kCommandUnrecorded)                                                 \
    X(10170, GfxDeviceWorker, CallFunction, kCommandUrgent | kCommandUnrecorded)                                       \
    /* Vertex buffers */                                                                                               \
    X(10100, GfxDeviceWorker, UpdateVertexData, kCommandUrgent)                                                        \
    X(10101, GfxDeviceWorker, UpdateIndexData, kCommandUrgent)                                                         \
    X(10102, VBO, DrawVBO, kCommandLazy)                                                                               \
    X(10103, GfxDeviceWorker, DrawCustomIndexed, kCommandLazy)                                                         \
    X(10104, VBO, Recreate, kCommandLazy)                                                                              \
    X(10105, GfxDeviceWorker, UnmapVertexStream, kCommandUrgent)                                                       \
    X(10107, VBO, SetVertexStreamMode, kCommandLazy)                                                                   \
    X(10108, VBO, SetIndicesDynamic, kCommandLazy)                                                                     \
    X(10113, GfxDeviceWorker, CreateVBO, kCommandCreation)                                                             \
    X(10114, GfxDeviceWorker, DeleteVBO, kCommandOnce)                                                                 \
    X(10115, VBO, ReservedVBOHook, kCommandLazy)                                                                       \
    X(10116, GfxDeviceWorker, ReleaseChunk, kCommandLazy)                                                              \
    X(10117, GfxDeviceWorker, DrawChunk, kCommandLazy)                                                                 \
    /* Compute programs, which no device implements */                                                                 \
    X(10138, GfxDeviceWorker, SetBufferData, kCommandUpload)                                                           \
    X(10139, GfxDevice, ReadBufferData, kCommandWaits)                                                                 \
    X(10140, GfxDevice, CopyBufferValue, kCommandLazy)                                                                 \
    X(10141, GfxDevice, BindWritableTexture, kCommandLazy)                                                             \
    X(10142, GfxDevice, BindWritableBuffer, kCommandLazy)                                                              \
    X(10143, GfxDevice, UnbindWritableTargets, kCommandLazy)                                                           \
    X(10144, GfxDeviceWorker, CreateProgramFromBlob, kCommandUpload)                                                   \
    X(10145, GfxDeviceWorker, DestroyProgramHandle, kCommandOnce)                                                      \
    X(10146, GfxDeviceWorker, CreateConstantBuffers, kCommandCreation)                                                 \
    X(10147, GfxDeviceWorker, DestroyConstantBuffers, kCommandOnce)                                                    \
    X(10148, GfxDevice, CreateDataBuffer, kCommandCreation)                                                            \
    X(10149, GfxDevice, DestroyDataBuffer, kCommandOnce)                                                               \
    X(10150, GfxDeviceWorker, UpdateConstantBuffers, kCommandLazy)                                                     \
    X(10151, GfxDeviceWorker, BindProgramResources, kCommandLazy)                                                      \
    X(10152, GfxDeviceWorker, DispatchProgram, kCommandLazy)                                                           \
    X(10153, GfxDevice, DrawWithoutVertexData, kCommandLazy)                                                           \
    X(10154, GfxDevice, DrawWithoutVertexDataIndirect, kCommandLazy)
// clang-format on
