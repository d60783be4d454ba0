#pragma once

// One list for the labels and for their names in reports.
// clang-format off
#define MEM_LABELS(X) \
    X(Default) X(Permanent) X(NewDelete) X(MallocFree) X(Thread) X(PVS) X(Manager) X(DynamicGeometry) X(VertexData) \
    X(ImmediateGeometry) X(Geometry) X(BatchedGeometry) X(Particles) X(Texture) X(Shader) X(TextureCache) \
    X(GfxDevice) X(GfxThread) X(Animation) X(Audio) X(AudioData) X(AudioProcessing) X(FMOD) X(FMODStream) \
    X(FMODSample) X(FMODExtraDSP) X(Font) X(Physics) X(Serialization) X(Input) X(IO) X(IO2) X(ThreadStack) \
    X(TextAsset) X(GarbageCollector) X(GLib) X(GLibImage) X(ScriptRuntime) X(ScriptCode) X(ScriptingNativeRuntime) \
    X(BaseObject) X(Resource) X(Renderer) X(Transform) X(File) X(TempOverflow) X(Network) X(WebCam) X(Profiler) \
    X(MemoryProfiler) X(MemoryProfilerString) X(Culling) X(Skinning) X(Terrain) X(Shadow) X(STL) X(String) \
    X(StaticString) X(DynamicArray) X(UTF16String) X(Utility) X(Curl) X(PoolAlloc) X(Navigation) X(AssetServerCache) \
    X(TypeTree) X(ScriptManager) X(Substance) X(Sprites) X(ClusterRenderer) X(EditorGui) X(EditorUtility) \
    X(VersionControl) X(UndoBuffer) X(Undo) X(AssetDatabase) X(PreviewImage) X(AssetImporter) X(FBXImporter) \
    X(TempAlloc) X(PS3VideoMemory) X(PS3RingBuffers) X(PS3RSXBuffers) X(PS3DelayedRelease) X(PSP2GXMBuffers) \
    X(PSP2GXMVertexData) X(WinRTTLS)
// clang-format on

/// What memory is for: picks the allocator, and names the memory in reports.
enum class MemLabel : int {
#define MEM_LABEL(name) name,
    MEM_LABELS(MEM_LABEL)
#undef MEM_LABEL
        Count
};

const char* GetMemLabelName(MemLabel label);
