#pragma once
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/Textures/Texture.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestGfxDevice.h"
#include <algorithm>
#include <gmock/gmock.h>
#include <optional>

/// Textures on a device with most capabilities. Changes to gGraphicsCaps are undone after each test.
struct TextureWorld : testing::Test {
    TextureWorld() {
        gGraphicsCaps = {};
        gGraphicsCaps.npotSupport = gGraphicsCaps.npotRenderTextureSupport = NPOTSupport::Full;
        gGraphicsCaps.maxRenderTextureSize = 1024;
        gGraphicsCaps.hasRenderToTexture = gGraphicsCaps.hasRenderToCubemap = true;
        gGraphicsCaps.hasTexture3D = true;
        for (bool& isSupported : gGraphicsCaps.supportsRenderTextureFormat) isSupported = true;
        CreateScreenManager();
        model.emplace(std::vector<ObjectModel::Area>{RegisterObjects, RegisterTextures});
    }
    ~TextureWorld() override {
        model.reset();
        DestroyScreenManager();
        gGraphicsCaps = m_Caps;
    }

    const TestGfxDevice::Texture& OnDevice(TextureID texture) { return device.textures.at(texture); }
    const TestGfxDevice::Texture& OnDevice(const Texture& texture) { return OnDevice(texture.GetTextureID()); }
    /// The device calls since the last time that begin with one of the names.
    std::vector<std::string> TakeCalls(const std::vector<std::string>& names) {
        std::vector<std::string> calls = device.TakeCalls();
        std::erase_if(calls, [&](const std::string& call) {
            return std::none_of(names.begin(), names.end(), [&](const auto& name) { return call.starts_with(name); });
        });
        return calls;
    }

    TestGfxDevice device;
    std::optional<ObjectModel> model;

private:
    const GraphicsCaps m_Caps = gGraphicsCaps;
};
