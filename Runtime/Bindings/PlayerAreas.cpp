#include "Runtime/Animation/RegisterAnimation.h"
#include "Runtime/Animator/RegisterAnimator.h"
#include "Runtime/Audio/RegisterAudio.h"
#include "Runtime/Bindings/Animation/BindAnimation.h"
#include "Runtime/Bindings/Audio/BindAudio.h"
#include "Runtime/Bindings/Camera/BindCameras.h"
#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Bindings/Device/BindDevice.h"
#include "Runtime/Bindings/Fonts/BindFonts.h"
#include "Runtime/Bindings/GameCenter/BindGameCenter.h"
#include "Runtime/Bindings/IMGUI/BindIMGUI.h"
#include "Runtime/Bindings/Input/BindInput.h"
#include "Runtime/Bindings/Loading/BindLoading.h"
#include "Runtime/Bindings/MeshRenderers/BindMeshRenderers.h"
#include "Runtime/Bindings/Meshes/BindMeshes.h"
#include "Runtime/Bindings/Network/BindNetwork.h"
#include "Runtime/Bindings/Particles/BindParticles.h"
#include "Runtime/Bindings/Physics/BindPhysics.h"
#include "Runtime/Bindings/Physics2D/BindPhysics2D.h"
#include "Runtime/Bindings/Player/BindPlayer.h"
#include "Runtime/Bindings/Settings/BindSettings.h"
#include "Runtime/Bindings/Shaders/BindShaders.h"
#include "Runtime/Bindings/Sprites/BindSprites.h"
#include "Runtime/Bindings/Terrain/BindTerrain.h"
#include "Runtime/Bindings/TextLayout/BindTextLayout.h"
#include "Runtime/Bindings/Textures/BindTextures.h"
#include "Runtime/Bindings/UI/BindUI.h"
#include "Runtime/Bindings/Web/BindWeb.h"
#include "Runtime/Camera/RegisterCameras.h"
#include "Runtime/Cloth/RegisterCloth.h"
#include "Runtime/Device/RegisterDevice.h"
#include "Runtime/Fonts/RegisterFonts.h"
#include "Runtime/GfxDevice/gles/RegisterGLES.h"
#include "Runtime/GfxDevice/metal/RegisterMetal.h"
#include "Runtime/IMGUI/RegisterIMGUI.h"
#include "Runtime/Input/RegisterInput.h"
#include "Runtime/MeshRenderers/RegisterMeshRenderers.h"
#include "Runtime/Meshes/RegisterMeshes.h"
#include "Runtime/Navigation/RegisterNavigation.h"
#include "Runtime/Network/RegisterNetwork.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Particles/RegisterParticles.h"
#include "Runtime/Physics/RegisterPhysics.h"
#include "Runtime/Physics2D/RegisterPhysics2D.h"
#include "Runtime/Player/Player.h"
#include "Runtime/ProceduralMaterials/RegisterProceduralTextures.h"
#include "Runtime/Scripting/RegisterScripting.h"
#include "Runtime/Serialize/Load/RegisterLoading.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/Sprites/RegisterSprites.h"
#include "Runtime/Terrain/RegisterTerrain.h"
#include "Runtime/TextAssets/RegisterTextAssets.h"
#include "Runtime/TextLayout/RegisterTextLayout.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/UI/RegisterUI.h"
#include "Runtime/Web/RegisterWeb.h"
#include "Runtime/WebContainer/RegisterWebContainers.h"

std::vector<ObjectModel::Area>& GetPlayerAreas() {
    // One area a line: its engine classes, then its bindings for scripts. Later areas may need earlier ones.
    // clang-format off
    static std::vector<ObjectModel::Area> areas = {
        RegisterObjects,
        RegisterTextAssets,
        RegisterScripting, BindCore,
        RegisterSettings, BindSettings,
        RegisterGLES,
        RegisterMetal,
        RegisterInput, BindInput,
        RegisterDevice, BindDevice,
        BindGameCenter, BindSocial,
        RegisterLoading, BindLoading,
        RegisterWebContainers,
        RegisterWeb, BindWeb,
        RegisterTextures, BindTextures,
        RegisterShaders, BindShaders,
        RegisterProceduralTextures,
        RegisterMeshes, BindMeshes,
        RegisterCameras, BindCameras,
        RegisterMeshRenderers, BindMeshRenderers,
        RegisterSprites, BindSprites,
        RegisterFonts, BindFonts,
        RegisterTextLayout, BindTextLayout,
        RegisterIMGUI, BindIMGUI,
        RegisterUI, BindUI,
        RegisterPhysics2D, BindPhysics2D,
        RegisterPhysics, BindPhysics,
        RegisterCloth,
        RegisterParticles, BindParticles,
        RegisterTerrain, BindTerrain,
        RegisterNavigation,
        RegisterAudio, BindAudio,
        RegisterAnimation, BindAnimation,
        RegisterAnimator, BindAnimator,
        RegisterNetwork, BindNetwork,
        BindPlayer,
    };
    // clang-format on
    return areas;
}
