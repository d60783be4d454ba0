/*
 * Builds the object model that renderer tests need, with a test graphics device that records
 * draws. A test renders through bindings from `Reading` and then collects the result with
 * `TakeDraws`.
 */
#pragma once
#include "Runtime/Camera/RegisterCameras.h"
#include "Runtime/MeshRenderers/RegisterMeshRenderers.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Meshes/RegisterMeshes.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestGfxDevice.h"
#include "Tests/Support/TestMeshes.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

/// Renderers that are drawn by hand, without a camera.
struct RendererFixture : testing::Test {
    explicit RendererFixture(ObjectModel::Area more = [] {})
        : model({RegisterObjects, RegisterSettings, RegisterMeshes, RegisterCameras, RegisterMeshRenderers, more}) {
        PlayerLoadGlobalManagers("");
    }

    // Bit n of the mask binds shader channel n to the vertex attribute n places after the first.
    static VertexChannelBindings Reading(uint32_t channelMask) {
        VertexChannelBindings bindings;
        for (int channel = 0; channel < kShaderChannelCount; ++channel)
            if (channelMask & 1u << channel) bindings.Bind(ShaderChannel(channel), kVertexInputAttribute0 + channel);
        return bindings;
    }
    static Transform& TransformOf(Component& component) { return *component.GetGameObject()->GetTransform(); }
    // Empties the list too, so a call returns just the draws since the previous one.
    std::vector<TestGfxDevice::Draw> TakeDraws() { return std::exchange(device.draws, {}); }

    // Declared before `model`, so it exists first and is destroyed after it.
    TestGfxDevice device;
    ObjectModel model;
};
