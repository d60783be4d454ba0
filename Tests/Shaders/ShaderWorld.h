/*
 * A test fixture that sets up a world for shaders, with helpers to write shader text, load it and
 * record what it draws. The constructor fixes the graphics caps, then creates the screen manager
 * and last the object model, and the destructor takes them down in reverse. The device and the
 * programs outlive the model, since they are declared before it.
 */
#pragma once
#include "Packer/StoredFields.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/TextAssets/RegisterTextAssets.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestGfxDevice.h"
#include "Tests/Support/TestShaders.h"
#include <gmock/gmock.h>
#include <optional>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using Name = FastPropertyName;

/// Shaders on a device that accepts fake programs. Changes to gGraphicsCaps are undone after each test.
struct ShaderWorld : testing::Test {
    ShaderWorld() {
        gGraphicsCaps = {};
        gGraphicsCaps.maxTexImageUnits = 4;
        gGraphicsCaps.npotRenderTextureSupport = NPOTSupport::Full;
        gGraphicsCaps.hasRenderToTexture = true;
        for (bool& isSupported : gGraphicsCaps.supportsRenderTextureFormat) isSupported = true;
        CreateScreenManager();
        Restart();
    }
    ~ShaderWorld() override {
        // Reset by hand, because a member would be destroyed only after this body, when the screen
        // manager is gone.
        model.reset();
        DestroyScreenManager();
        gGraphicsCaps = m_Caps;
    }
    void Restart() {
        // emplace destroys the old model before it builds the new one, so two never exist at once.
        model.emplace(std::vector<ObjectModel::Area>{RegisterObjects, RegisterSettings, RegisterTextAssets,
                                                     RegisterTextures, RegisterShaders});
    }

    static std::string Text(const std::string& body, const std::string& name = "Test") {
        return "Shader \"" + name + "\" { " + body + " }";
    }
    static std::string OnePass(const std::string& statements, const std::string& properties = "") {
        return Text("Properties { " + properties + " } SubShader { Pass { " + statements + " } }");
    }
    static std::string Programs(const std::string& vertexText = "", const std::string& declarations = "") {
        // vertexText ends up inside the quotes after !!GLES and a space, declarations after the
        // closing quote, still within the SubProgram block.
        return R"( Program "vp" { SubProgram { "!!GLES )" + vertexText + "\" " + declarations +
               R"( } } Program "fp" { SubProgram { "!!GLES" } } )";
    }
    static ShadeWork::RuntimeShader& Load(const std::string& body, const std::string& name = "Test") {
        // The reference belongs to the shader, and the text must give a runtime shader, as the
        // pointer is not checked.
        return *MakeShader(Text(body, name))->GetRuntimeShader();
    }
    static Texture2D* MakeTexture(int width = 4, int height = 8) {
        auto* texture = CreateObject<Texture2D>();
        texture->InitTexture(width, height, RGBA32);
        texture->UpdateImageData();
        return texture;
    }
    static void UseLinearColors() {
        auto* settings = CreateObject<PlayerSettings>();
        SetFields(settings, {{"m_ActiveColorSpace", kLinearColorSpace}});
        SetManagerInSlot(ManagerSlot::PlayerSettings, settings);
        gGraphicsCaps.hasSRGBReadWrite = true;
    }

    /// The device calls that setting a pass of the material makes.
    std::vector<std::string> Apply(Material* material, int pass = 0) {
        // Drops calls recorded earlier, so the second take returns only what SetPass made.
        device.TakeCalls();
        material->SetPass(pass);
        return device.TakeCalls();
    }

    TestGfxDevice device;
    FakeGpuPrograms programs;
    std::optional<ObjectModel> model;

private:
    // Initialised before the constructor's body runs, so it holds the caps that the body
    // overwrites.
    const GraphicsCaps m_Caps = gGraphicsCaps;
};
