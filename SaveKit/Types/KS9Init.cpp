/*
 * Fills KS9TypeManager with the serialisers that turn values into bytes and back. Awake runs Init,
 * which starts an empty table and calls Add for one KS9Reader function after another. The
 * signature of that function picks the serialiser: one that returns a value gets a
 * ValueSerialiser, one that fills in an existing reference gets a ComponentSerialiser. Writing
 * goes through the overloads of KS9Writer::Write, chosen by the unboxed type.
 */
#include "SaveKit/Types/KS9Init.h"
#include "SaveKit/Records/KS9Reader.h"
#include "SaveKit/Records/KS9Writer.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Graphics/SkinnedMeshRenderer.h"
#include "ScriptApi/Graphics/Sprite.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/CapsuleCollider.h"
#include "ScriptApi/Physics/MeshCollider.h"
#include "ScriptApi/Physics/SphereCollider.h"

namespace UlmarEngine::SaveKit {
namespace {
// Only reference types are checked for null; for other types the condition is false from the start
// and the value is simply unboxed.
template <class T> T UnboxToWrite(const Value& data) {
    if (std::derived_from<T, AnyRef> && IsNull(data))
        throw NullReferenceException("An item that is null or destroyed can't be saved.");
    return Unbox<T>(data);
}

/// For a type that KS9Writer::Write and one of KS9Reader's Read_ functions handle.
template <class T> class ValueSerialiser final : public KS9Type {
public:
    using ReadFunction = T (KS9Reader::*)();
    ValueSerialiser(const Type& type, uint8_t key, ReadFunction read) : KS9Type(type, key), m_Read(read) {}

    void Write(const Value& data, KS9Writer& writer) const override { writer.Write(UnboxToWrite<T>(data)); }
    using KS9Type::Read;
    // Overriding one Read hides the base's other overloads in C++, which is why the using line
    // above brings them back.
    Value Read(KS9Reader& reader) const override { return (reader.*m_Read)(); }

private:
    const ReadFunction m_Read;
};

// Reads in two ways: into a component that the caller has, or into one that it obtains itself and
// returns.
template <class T> class ComponentSerialiser final : public KS9Type {
public:
    using ReadFunction = void (KS9Reader::*)(const Ref<T>&);
    ComponentSerialiser(uint8_t key, ReadFunction read) : KS9Type(TypeOf<T>(), key), m_Read(read) {}

    void Write(const Value& data, KS9Writer& writer) const override { writer.Write(UnboxToWrite<Ref<T>>(data)); }
    void Read(KS9Reader& reader, const Ref<Component>& into) const override { (reader.*m_Read)(Unbox<Ref<T>>(into)); }
    Value Read(KS9Reader& reader) const override {
        const Ref<T> component = GetOrCreate<T>();
        try {
            // Calls the overload above, so both ways fill the component with the same reader
            // function.
            Read(reader, component);
        } catch (...) {
            Object::DestroyImmediate(component->gameObject()); // nothing else refers to the new object
            throw;
        }
        return component;
    }

private:
    const ReadFunction m_Read;
};

// One serialiser for all enumerations, registered under AnyEnum. The bytes don't say which
// enumeration it was, so Read returns a plain integer and the conversion is left to the caller.
class KS9_Enum final : public KS9Type {
public:
    explicit KS9_Enum(uint8_t key) : KS9Type(TypeOf<AnyEnum>(), key) {}

    void Write(const Value& data, KS9Writer& writer) const override {
        const Type* given = data.GetType();
        // Guards the cast below, which reads four bytes: an enumeration stored in one byte would
        // be read past its end. A value without a type is refused too.
        if (!given || given->kind != TypeKind::Int32)
            throw InvalidCastException("Only enumerations of 32 signed bits are saved.");
        writer.Write(*static_cast<const int32_t*>(data.Data()));
    }
    using KS9Type::Read;
    Value Read(KS9Reader& reader) const override { return reader.Read_int(); }
};

template <class T> void Add(uint8_t key, T (KS9Reader::*read)()) {
    const Type* type = &TypeOf<T>();
    // A reference is registered under the class it points to, not under the type of the reference
    // itself.
    if constexpr (std::derived_from<T, AnyRef>) type = &TypeOf<typename T::Class>();
    KS9TypeManager::AddKS9Type(New<ValueSerialiser<T>>(*type, key, read));
}

template <class T> void Add(uint8_t key, void (KS9Reader::*read)(const Ref<T>&)) {
    KS9TypeManager::AddKS9Type(New<ComponentSerialiser<T>>(key, read));
}
} // namespace

void KS9Init::Describe(Description<KS9Init>& type) {
    type.Class<ScriptBehaviour>("KS9Init");
    type.Method("Awake", &KS9Init::Awake);
    type.Method("Start", &KS9Init::Start);
    type.ResetStatics([] {
        KS9TypeManager::types.reset();
        // Cleared along with the table, as it may still name a serialiser from it.
        KS9TypeManager::cachedType = nullptr;
        KS9Cache::Clear();
    });
}

// KS9GlobalSettings stands on the same object and goes with it. Its values live on, because its
// Awake has copied them into statics.
void KS9Init::Start() { Destroy(gameObject()); }

// Older saves name types by these key bytes. Where types share one, the order decides which is found. Neither changes.
void KS9Init::Init() {
    // Replaces the earlier table with an empty one, so that a second Init doesn't add to the
    // first.
    KS9TypeManager::types.emplace();
    Add(10, &KS9Reader::Read_Vector2);
    Add(11, &KS9Reader::Read_Vector3);
    Add(12, &KS9Reader::Read_Vector4);
    Add(17, &KS9Reader::Read_Texture2D);
    Add(14, &KS9Reader::Read_Quaternion);
    Add(15, &KS9Reader::Read_Mesh);
    Add(13, &KS9Reader::Read_Color);
    Add(26, &KS9Reader::Read_Color32);
    Add(27, &KS9Reader::Read_Material);
    Add(29, &KS9Reader::Read_Rect);
    Add(30, &KS9Reader::Read_Bounds);
    Add(16, &KS9Reader::Read_Transform);
    Add(22, &KS9Reader::Read_BoxCollider);
    Add(23, &KS9Reader::Read_CapsuleCollider);
    Add(21, &KS9Reader::Read_SphereCollider);
    Add(24, &KS9Reader::Read_MeshCollider);
    Add(9, &KS9Reader::Read_bool);
    Add(0, &KS9Reader::Read_byte);
    Add(19, &KS9Reader::Read_char);
    // SkinnedMeshRenderer has the key 34 as well and is added after this one.
    Add(34, &KS9Reader::Read_decimal);
    Add(8, &KS9Reader::Read_double);
    Add(6, &KS9Reader::Read_float);
    Add(2, &KS9Reader::Read_int);
    Add(7, &KS9Reader::Read_long);
    Add(4, &KS9Reader::Read_short);
    Add(1, &KS9Reader::Read_string);
    Add(3, &KS9Reader::Read_uint);
    Add(20, &KS9Reader::Read_ulong);
    Add(5, &KS9Reader::Read_ushort);
    // Three entries share the key 32, in this order: enumerations, Matrix4x4 and sbyte. Moving one
    // of them changes which is found for that byte.
    KS9TypeManager::AddKS9Type(New<KS9_Enum>(32));
    Add(32, &KS9Reader::Read_Matrix4x4);
    Add(33, &KS9Reader::Read_BoneWeight);
    Add(34, &KS9Reader::Read_SkinnedMeshRenderer);
    Add(32, &KS9Reader::Read_sbyte);
    Add(31, &KS9Reader::Read_Sprite);
}

} // namespace UlmarEngine::SaveKit
