/*
 * Prepares a test world with cloth, renderers and a recording graphics device, in which a renderer
 * can be drawn on demand and its vertices inspected.
 */
#pragma once
#include "Runtime/Camera/RegisterCameras.h"
#include "Runtime/Cloth/InteractiveCloth.h"
#include "Runtime/Cloth/RegisterCloth.h"
#include "Runtime/MeshRenderers/RegisterMeshRenderers.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Tests/Physics/PhysicsTest.h"
#include "Tests/Support/TestGfxDevice.h"
#include "Tests/Support/TestMeshes.h"

struct WithTestDevice {
    TestGfxDevice device;
};

struct ClothTest : testing::Test, WithTestDevice, PhysicsWorld {
    using PhysicsWorld::Run;
    ClothTest()
        : PhysicsWorld({RegisterTextures, RegisterShaders, RegisterCameras, RegisterMeshRenderers, RegisterCloth}) {}

    TestGfxDevice::Draw Draw(auto& renderer) {
        VertexChannelBindings channels;
        channels.Bind(kShaderChannelVertex, kVertexInputPosition);
        renderer.Render(0, channels);
        /* Exchanging leaves the device's list empty, so the next call finds its own draw at index
           0; at() throws if nothing was drawn. */
        return std::exchange(device.draws, {}).at(0);
    }
};
