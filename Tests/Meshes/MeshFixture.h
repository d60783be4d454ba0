#pragma once
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Meshes/RegisterMeshes.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestGfxDevice.h"
#include "Tests/Support/TestMeshes.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Indices = std::vector<uint32_t>;

struct MeshFixture : testing::Test {
    /// Counts the uploads to its buffers, and notes the fences that are waited for.
    struct Device : TestGfxDevice {
        struct Buffer : VBO {
            VertexBufferData vertices;
            int vertexUploads = 0, indexUploads = 0, indexCount = 0;

            void UpdateVertexData(const VertexBufferData& data) override {
                vertices = data;
                ++vertexUploads;
            }
            void UpdateIndexData(const IndexBufferData& data) override {
                indexCount = data.count;
                ++indexUploads;
            }
            void DrawVBO(const VertexChannelBindings&, uint32_t, uint32_t, PrimitiveTopology, uint32_t,
                         uint32_t) override {}
            void DrawCustomIndexed(const VertexChannelBindings&, const uint16_t*, uint32_t, PrimitiveTopology, uint32_t,
                                   uint32_t, uint32_t) override {}
            bool MapVertexStream(MappedVertexStream&, int) override { return false; }
            void UnmapVertexStream(int) override {}
            bool IsVertexBufferLost() const override { return false; }
            int GetRuntimeMemorySize() const override { return 0; }
        };
        VBO* CreateVBO() override { return new Buffer; }
        void WaitOnCPUFence(uint32_t fence) override { fencesWaitedFor.push_back(fence); }
        std::vector<uint32_t> fencesWaitedFor;
    };

    ~MeshFixture() override { gGraphicsCaps.hasHalfFloatVertex = false; }

    static Device::Buffer* Prepare(Mesh& mesh, uint32_t channels) {
        return static_cast<Device::Buffer*>(mesh.PrepareVertexBuffer(channels));
    }
    static SerializedBytes Write(Mesh& mesh, uint32_t flags = 0) {
        SerializedBytes bytes;
        WriteObjectToVector(mesh, bytes, flags);
        return bytes;
    }
    static Mesh& Load(std::span<const uint8_t> bytes, uint32_t flags = 0) {
        Mesh& mesh = *CreateObjectAsleep<Mesh>();
        ReadObjectFromVector(mesh, bytes, flags);
        mesh.AwakeAfterLoad(kAwakeFromFile);
        return mesh;
    }
    template <class T> static std::vector<T> Read(const Mesh& mesh, ShaderChannel channel) {
        std::vector<T> elements(mesh.HasChannel(channel) ? mesh.GetVertexCount() : 0);
        mesh.GetVertexData().ReadChannel(channel, elements.data());
        return elements;
    }
    static Indices GetTriangles(const Mesh& mesh) {
        Mesh::Triangles triangles;
        mesh.GetTriangles(triangles);
        return {triangles.begin(), triangles.end()};
    }

    Device device;
    ObjectModel model{{RegisterObjects, RegisterMeshes}};
};
