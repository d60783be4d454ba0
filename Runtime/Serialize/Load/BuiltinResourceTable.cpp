#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include <algorithm>
#include <tuple>

static constexpr struct {
    int32_t localID;
    const char *className, *name;
} kDefaultResources[] = {
    {17, "Shader", "Internal-ErrorShader.shader"},
    {60, "Shader", "Shadow-ScreenBlur.shader"},
    {61, "Shader", "Camera-DepthTexture.shader"},
    {62, "Shader", "Camera-DepthNormalTexture.shader"},
    {63, "Shader", "Internal-PrePassLighting.shader"},
    {64, "Shader", "Internal-PrePassCollectShadows.shader"},
    {65, "Shader", "Internal-CombineDepthNormals.shader"},
    {66, "Shader", "Internal-BlitCopy.shader"},
    {67, "Shader", "Shadow-ScreenBlurRotated.shader"},
    {68, "Shader", "Internal-Clear.shader"},
    {102, "Shader", "Internal-Flare.shader"},
    {105, "Shader", "Internal-Halo.shader"},
    {10001, "Texture2D", "Soft.psd"},
    {9000, "Shader", "Internal-GUITextureClip.shader"},
    {9001, "Shader", "Internal-GUITextureClipText.shader"},
    {9002, "Shader", "Internal-GUITexture.shader"},
    {9003, "Shader", "Internal-GUITextureBlit.shader"},
    {10100, "Material", "Arial.ttf"},
    {10101, "Shader", "Font.shader"},
    {10102, "Font", "Arial.ttf"},
    {10103, "Texture2D", "Arial.ttf"},
    {10202, "Mesh", "Cube.fbx"},
    {10206, "Mesh", "New-Cylinder.fbx"},
    {10207, "Mesh", "New-Sphere.fbx"},
    {10208, "Mesh", "New-Capsule.fbx"},
    {10209, "Mesh", "New-Plane.fbx"},
    {10210, "Mesh", "Quad.fbx"},
    {10211, "Mesh", "icosphere.fbx"},
    {10212, "Mesh", "icosahedron.fbx"},
    {10213, "Mesh", "pyramid.fbx"},
    {10200, "Mesh", "Sphere.fbx"},
    {10203, "Mesh", "Cylinder.fbx"},
    {10204, "Mesh", "Plane.fbx"},
    {10205, "Mesh", "Capsule.fbx"},
    {10401, "Texture2D", "EscToExit_back.png"},
    {10402, "Texture2D", "EscToExit_text.png"},
    {10411, "Texture2D", "WarningSign.psd"},
    {10753, "Shader", "Sprites-Default.shader"},
    {10754, "Material", "Sprites-Default.mat"},
    {11000, "ScriptBehaviour", "GameSkin/GameSkin.guiskin"},
    {11001, "Texture2D", "GameSkin/box.png"},
    {11002, "Texture2D", "GameSkin/button active.png"},
    {11003, "Texture2D", "GameSkin/button hover.png"},
    {11004, "Texture2D", "GameSkin/button on hover.png"},
    {11005, "Texture2D", "GameSkin/button on.png"},
    {11006, "Texture2D", "GameSkin/button.png"},
    {11007, "Texture2D", "GameSkin/horizontal scrollbar thumb.png"},
    {11008, "Texture2D", "GameSkin/horizontal scrollbar.png"},
    {11009, "Texture2D", "GameSkin/horizontalslider.png"},
    {11010, "Texture2D", "GameSkin/slider thumb active.png"},
    {11011, "Texture2D", "GameSkin/slider thumb.png"},
    {11012, "Texture2D", "GameSkin/slidert humb hover.png"},
    {11013, "Texture2D", "GameSkin/toggle active.png"},
    {11014, "Texture2D", "GameSkin/toggle hover.png"},
    {11015, "Texture2D", "GameSkin/toggle on hover.png"},
    {11016, "Texture2D", "GameSkin/toggle on.png"},
    {11017, "Texture2D", "GameSkin/toggle on active.png"},
    {11018, "Texture2D", "GameSkin/toggle.png"},
    {11019, "Texture2D", "GameSkin/vertical scrollbar thumb.png"},
    {11020, "Texture2D", "GameSkin/vertical scrollbar.png"},
    {11021, "Texture2D", "GameSkin/verticalslider.png"},
    {11022, "Texture2D", "GameSkin/window on.png"},
    {11023, "Texture2D", "GameSkin/window.png"},
    {11024, "Texture2D", "GameSkin/textfield.png"},
    {11025, "Texture2D", "GameSkin/textfield on.png"},
    {11026, "Texture2D", "GameSkin/textfield hover.png"},
    {11998, "ScriptAsset", "DeveloperConsole"},
    {11999, "ScriptAsset", "UserAuthorizationDialog"},
    {12000, "ScriptAsset", "Terrain"},
    {12001, "ScriptAsset", "GUISkin"},
};

int32_t FindDefaultResourceLocalID(std::string_view className, std::string_view name) {
    for (const auto& row : kDefaultResources)
        if (row.className == className && row.name == name) return row.localID;
    return 0;
}

void BuiltinResourceTable::FillDefaultResources() {
    m_Entries.clear();
    for (auto [localID, className, name] : kDefaultResources) RegisterResource(localID, name, className);
    std::ranges::sort(m_Entries, {}, [](auto& each) { return std::tie(each.name, each.classID); });
}

void BuiltinResourceTable::RegisterResource(int32_t localID, const char* name, const char* className) {
    const InstanceID id = GetPersistentManager().InstanceIDForLocal(kDefaultResourcesPath, localID);
    const ClassID classID = ClassRegistry::NameToClassID(className);
    if (classID >= 0) m_Entries.push_back({name, classID, id});
}

Object* BuiltinResourceTable::GetResource(ClassID classID, std::string_view name) const {
    auto found = std::ranges::lower_bound(m_Entries, std::tie(name, classID), {},
                                          [](auto& each) { return std::tie(each.name, each.classID); });
    if (found == m_Entries.end() || found->name != name || found->classID != classID) return nullptr;
    Object* object = PPtrToObject(found->instanceID);
    if (object && ClassRegistry::IsDerivedFrom(object->GetClassID(), classID)) return object;
    ReportError("The resource %s could not be loaded from the resource file!", found->name.data());
    return nullptr;
}

BuiltinResourceTable& GetBuiltinResourceTable() {
    static BuiltinResourceTable s_Table;
    return s_Table;
}
