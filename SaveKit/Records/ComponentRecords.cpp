// The bytes of components, each writer beside its reader. A record begins with the count of its properties.
#include "SaveKit/Records/KS9Reader.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Graphics/SkinnedMeshRenderer.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/CapsuleCollider.h"
#include "ScriptApi/Physics/MeshCollider.h"
#include "ScriptApi/Physics/SphereCollider.h"
#include <utility>

namespace UlmarEngine::SaveKit {

static void WriteProperties(KS9Writer& writer, const auto&... values) {
    writer.Write(uint8_t(sizeof...(values)));
    (writer.Write(values), ...);
}

void KS9Writer::Write(const Ref<Transform>& transform) {
    WriteProperties(*this, transform->position(), transform->rotation(), transform->localScale(), transform->tag());
}

void KS9Reader::Read_Transform(const Ref<Transform>& transform) {
    ReadProperties(
        reader, [&] { transform->SetPosition(Read_Vector3()); }, [&] { transform->SetRotation(Read_Quaternion()); },
        [&] { transform->SetLocalScale(Read_Vector3()); }, [&] { transform->SetTag(Read_string()); });
}

void KS9Writer::Write(const Ref<BoxCollider>& collider) {
    WriteProperties(*this, collider->center(), collider->size(), collider->isTrigger());
}

void KS9Reader::Read_BoxCollider(const Ref<BoxCollider>& collider) {
    ReadProperties(
        reader, [&] { collider->SetCenter(Read_Vector3()); }, [&] { collider->SetSize(Read_Vector3()); },
        [&] { collider->SetIsTrigger(Read_bool()); });
}

void KS9Writer::Write(const Ref<CapsuleCollider>& collider) {
    WriteProperties(*this, collider->center(), collider->radius(), collider->height(), collider->direction(),
                    collider->isTrigger());
}

void KS9Reader::Read_CapsuleCollider(const Ref<CapsuleCollider>& collider) {
    ReadProperties(
        reader, [&] { collider->SetCenter(Read_Vector3()); }, [&] { collider->SetRadius(Read_float()); },
        [&] { collider->SetHeight(Read_float()); }, [&] { collider->SetDirection(Read_int()); },
        [&] { collider->SetIsTrigger(Read_bool()); });
}

void KS9Writer::Write(const Ref<SphereCollider>& collider) {
    WriteProperties(*this, collider->center(), collider->radius(), collider->isTrigger());
}

void KS9Reader::Read_SphereCollider(const Ref<SphereCollider>& collider) {
    ReadProperties(
        reader, [&] { collider->SetCenter(Read_Vector3()); }, [&] { collider->SetRadius(Read_float()); },
        [&] { collider->SetIsTrigger(Read_bool()); });
}

void KS9Writer::Write(const Ref<MeshCollider>& collider) {
    constexpr bool kUnusedProperty = false;
    const bool savesTangents = std::exchange(settings.saveTangents, false); // collisions need no tangents
    try {
        WriteProperties(*this, collider->sharedMesh(), collider->convex(), kUnusedProperty, collider->isTrigger());
    } catch (...) {
        settings.saveTangents = savesTangents;
        throw;
    }
    settings.saveTangents = savesTangents;
}

void KS9Reader::Read_MeshCollider(const Ref<MeshCollider>& collider) {
    const auto readMesh = [&] {
        const Ref<Mesh> mesh = Read_Mesh();
        collider->SetSharedMesh(nullptr);
        collider->SetSharedMesh(mesh);
    };
    ReadProperties(
        reader, readMesh, [&] { collider->SetConvex(Read_bool()); }, [&] { Read_bool(); },
        [&] { collider->SetIsTrigger(Read_bool()); });
}

// A skinned renderer's count only says whether anything follows. Its blend shape weights have no count: there is one
// for each of the mesh's shapes.

void KS9Writer::Write(const Ref<SkinnedMeshRenderer>& renderer) {
    WriteProperties(*this, renderer->bones(), renderer->localBounds(), int32_t(renderer->quality()),
                    renderer->sharedMesh());
    for (int32_t i = 0; i < renderer->sharedMesh()->blendShapeCount(); ++i) Write(renderer->GetBlendShapeWeight(i));
}

void KS9Reader::Read_SkinnedMeshRenderer(const Ref<SkinnedMeshRenderer>& renderer) {
    if (Read_byte() == 0) return;
    renderer->SetBones(ReadArray<Ref<Transform>>());
    renderer->SetLocalBounds(Read_Bounds());
    renderer->SetQuality(SkinQuality(Read_int()));
    renderer->SetSharedMesh(Read_Mesh());
    for (int32_t i = 0; i < renderer->sharedMesh()->blendShapeCount(); ++i)
        renderer->SetBlendShapeWeight(i, Read_float());
}

} // namespace UlmarEngine::SaveKit
