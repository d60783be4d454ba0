// The bytes of materials, meshes and sprites, each writer beside its reader. Reading makes a new object.
#include "SaveKit/Records/KS9Reader.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Graphics/Shader.h"
#include "ScriptApi/Graphics/Sprite.h"

namespace UlmarEngine::SaveKit {

// ---- a material: its shader's name, and two counted properties

/// A material can't list its textures: these are the ones that are saved.
constexpr const char* kTextureProperties[] = {
    "_MainTex",  "_BumpMap",  "_Cube",    "_DecalTex", "_Detail",  "_Illum",   "_ParallaxMap",  "_LightMap", "_Mask",
    "_AlphaTex", "_GlossMap", "_Ramp",    "_Noise",    "_Control", "_Splat0",  "_Splat1",       "_Splat2",   "_Splat3",
    "_FrontTex", "_BackTex",  "_LeftTex", "_RightTex", "_UpTex",   "_DownTex", "_ReflectionTex"};

void KS9Writer::Write(const Ref<Material>& material) {
    Write(material->shader()->name());
    Write(uint8_t(2));
    const bool hasColor = material->HasProperty("_Color");
    Write(hasColor);
    if (hasColor) Write(material->color());

    List<String> names;
    for (const String name : kTextureProperties)
        if (material->HasProperty(name) && material->GetTexture(name).As<Texture2D>()) names.Add(name);
    Write(names.Count());
    for (const String& name : names) {
        Write(name);
        Write(material->GetTexture(name).As<Texture2D>());
        Write(material->GetTextureOffset(name));
        Write(material->GetTextureScale(name));
    }
}

Ref<Material> KS9Reader::Read_Material() {
    const Ref<Material> material = New<Material>(Shader::Find(Read_string()));
    const auto readColor = [&] {
        if (Read_bool()) material->SetColor(Read_Color());
    };
    const auto readTextures = [&] {
        for (int32_t left = Read_int(); left > 0; --left) {
            const String name = Read_string();
            material->SetTexture(name, Read_Texture2D());
            material->SetTextureOffset(name, Read_Vector2());
            material->SetTextureScale(name, Read_Vector2());
        }
    };
    ReadProperties(reader, readColor, readTextures);
    return material;
}

// ---- a mesh: flags that say which arrays follow

void KS9Writer::Write(const Ref<Mesh>& mesh) {
    const Array<Vector3> vertices = mesh->vertices();
    if (vertices.Count() != mesh->vertexCount()) // unreadable vertices would be loaded as an empty mesh
        throw InvalidOperationException("The mesh '" + mesh->name() + "' can't be saved: it is not readable.");
    WriteRaw(settings.MeshSettingsToByteArray());
    Write(vertices);
    Write(mesh->triangles());
    if (settings.saveSubmeshes) {
        Write(mesh->subMeshCount());
        for (int32_t i = 0; i < mesh->subMeshCount(); ++i) Write(mesh->GetTriangles(i));
    }
    if (settings.saveSkinning) {
        Write(mesh->bindposes());
        Write(mesh->boneWeights());
    }
    if (settings.saveNormals) Write(mesh->normals());
    if (settings.saveUV) Write(mesh->uv());
    if (settings.saveUV2) Write(mesh->uv2());
    if (settings.saveTangents) Write(mesh->tangents());
    if (settings.saveColors) Write(mesh->colors32());
}

Ref<Mesh> KS9Reader::Read_Mesh() {
    settings.MeshSettingsFromByteArray(reader.ReadBytes(Read_byte()));
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices(ReadArray<Vector3>());
    mesh->SetTriangles(ReadArray<int32_t>());
    if (settings.saveSubmeshes) {
        const int32_t count = ReadCount(Key::_NativeArray);
        mesh->SetSubMeshCount(count);
        for (int32_t i = 0; i < count; ++i) mesh->SetTriangles(ReadArray<int32_t>(), i);
    }
    if (settings.saveSkinning) {
        mesh->SetBindposes(ReadArray<Matrix4x4>());
        mesh->SetBoneWeights(ReadArray<BoneWeight>());
    }
    if (settings.saveNormals)
        mesh->SetNormals(ReadArray<Vector3>());
    else
        mesh->RecalculateNormals();
    if (settings.saveUV) mesh->SetUv(ReadArray<Vector2>());
    if (settings.saveUV2) mesh->SetUv2(ReadArray<Vector2>());
    if (settings.saveTangents) mesh->SetTangents(ReadArray<Vector4>());
    if (settings.saveColors) mesh->SetColors32(ReadArray<Color32>());
    return mesh;
}

// ---- a sprite

void KS9Writer::Write(const Ref<Sprite>& sprite) {
    const Bounds bounds = sprite->bounds();
    const Vector2 pivot = {0.5f - 0.5f * (bounds.center.x / bounds.extents.x),
                           0.5f - 0.5f * (bounds.center.y / bounds.extents.y)};
    Write(sprite->texture());
    Write(sprite->rect());
    Write(pivot);
    Write(sprite->pixelsPerUnit());
    Write(sprite->name());
}

Ref<Sprite> KS9Reader::Read_Sprite() {
    const Ref<Texture2D> texture = Read_Texture2D();
    const Rect rect = Read_Rect();
    const Vector2 pivot = Read_Vector2();
    const float pixelsPerUnit = Read_float();
    const String name = Read_string();
    const Ref<Sprite> sprite = Sprite::Create(texture, rect, pivot, pixelsPerUnit);
    sprite->SetName(name);
    return sprite;
}

} // namespace UlmarEngine::SaveKit
