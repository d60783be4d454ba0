#pragma once
#include "ScriptApi/Object/Component.h"
#include "ScriptApi/Object/GameObject.h"

namespace UlmarEngine::SaveKit {

class KS9Reader;
class KS9Writer;

/// Turns values of one type into bytes and back. A game adds its own in a script's Awake, before it saves or loads such
/// values, with KS9TypeManager::AddKS9Type(New<KS9_Quest>()):
///     struct Quest {
///         static void Describe(Description<Quest>& type) { type.Struct("Quest"); }
///         String name;
///         List<int> steps;
///     };
///     struct KS9_Quest : KS9Type {
///         KS9_Quest() : KS9Type(TypeOf<Quest>()) {}
///         void Write(const Value& data, KS9Writer& writer) const override {
///             writer.Write(data.Get<Quest>().name);
///             writer.Write(data.Get<Quest>().steps);
///         }
///         Value Read(KS9Reader& reader) const override { return Quest{reader.Read_string(), reader.ReadList<int>()}; }
///         using KS9Type::Read;
///     };
/// For a class that is used by reference, `Write` gets the object by `Unbox<Ref<Item>>(data)`, not by `Get`.
/// A single object is written by the serialiser of its own class, and an item of a collection by that of the declared
/// one. `writer.Write(weapon, "weapon", KS9Types::Of<Ref<Item>>())` writes a Sword as an Item too.
class KS9Type : public ScriptObject {
public:
    static constexpr uint8_t kNoKey = 255;
    static void Describe(Description<KS9Type>& type) { type.Class<ScriptObject>("KS9Type"); }
    explicit KS9Type(const Type& type, uint8_t key = kNoKey) : key(key), hash(GetHash(type)), type(type) {}

    const uint8_t key;  ///< names the type in older files; not unique
    const int32_t hash; ///< names the type in files that are written now
    const Type& type;

    virtual void Write(const Value& data, KS9Writer& writer) const = 0;
    // Unless a subclass overrides them, these log an error.
    virtual Value Read(KS9Reader& reader) const;
    virtual void Read(KS9Reader& reader, const Ref<Component>& into) const;

    static int32_t GetHash(const Type& type) { return GetHash(type.name); }
    static int32_t GetHash(const String& fullName); ///< Hsieh's SuperFastHash over UTF-16 units

    /// A component on a new game object.
    template <class T> static Ref<T> GetOrCreate() {
        const Ref<GameObject> holder = New<GameObject>();
        const Ref<T> component = holder->GetComponent<T>();
        return component ? component : holder->AddComponent<T>();
    }
};

} // namespace UlmarEngine::SaveKit
