// Whatever a save holds, current or legacy, reading it and saving onto it give values or an exception.
#include "Runtime/Objects/ObjectDestruction.h"
#include "SaveKit/Legacy/KS9Old.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Graphics/Shader.h"
#include "ScriptApi/Graphics/SkinnedMeshRenderer.h"
#include "ScriptApi/Graphics/Sprite.h"
#include "ScriptApi/Physics/MeshCollider.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "ScriptCore/Base64.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/SaveWorld.h"

using namespace UlmarEngine;
using namespace UlmarEngine::SaveKit;

// Offers the input to the current save reader and to the legacy one, asking for several types and
// edits. A script exception is an accepted answer; a crash or another kind of exception is not.
// One world serves all inputs, so objects that were read gather in it until a level load clears
// them. The seeds are saves written by the current writer, plain and encrypted.
static SaveWorld& GetWorld() {
    static SaveWorld* s_World = new SaveWorld; // never destroyed, since starting one takes long
    return *s_World;
}

// Catches only the script side's Exception, so anything else that is thrown still ends the run.
static void Try(auto read) {
    try {
        read();
    } catch (const Exception&) {}
}

// The reader is made outside Try, so its constructor must accept any bytes without throwing. If
// FindValue throws, Read is skipped.
template <class T> static void TryLegacy(const Bytes& bytes) {
    Legacy::KS9OldSettings settings;
    settings.encryptionPassword = SaveWorld::kPassword;
    Legacy::PelvaneOldReader reader(bytes, settings);
    Try([&] {
        reader.FindValue(Legacy::KS9OldKeys::KeysFromType<T>());
        reader.Read<T>();
    });
}

// Preferences hold text, so the bytes go in as Base64. Each input overwrites the same key.
static void TryLegacyPreference(const Bytes& bytes) {
    PlayerPrefs::SetString("old", ToBase64String(bytes));
    Legacy::KS9OldSettings settings;
    settings.saveLocation = Legacy::SaveLocation::PlayerPrefs;
    Try([&] { Legacy::KS9Old::Load<int>("old", settings); });
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    SaveWorld& world = GetWorld();
    const Bytes bytes(data, data + size);
    const KS9Settings memory(SaveLocation::Memory);
    // Both DeleteTags and RenameTag write to this one, so the second adds to what the first left.
    KS9Writer writer(memory);
    // Each attempt makes a reader of its own, so it starts at the first byte even if the one
    // before stopped halfway.
    Try([&] { KS9Reader(bytes, memory).ReadAll(); });
    Try([&] { KS9Reader(bytes, memory).DeleteTags({"a"}, writer); });
    Try([&] { KS9Reader(bytes, memory).RenameTag("a", "b", writer); });
    Try([&] { KS9Reader(bytes, memory).ReadDictionary<String, int>("a"); });
    Try([&] { KS9Reader(bytes, memory).Read2DArray<Vector3>("a"); });
    TryLegacy<String>(bytes);
    TryLegacy<Ref<Texture2D>>(bytes);
    TryLegacyPreference(bytes);

    // Keeps counting across inputs, so the level is loaded on the 64th, the 128th and so on.
    static int s_Inputs;
    if (++s_Inputs % 64 == 0) world.game->LoadLevel("Second"); // destroys the objects that were read
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    // Declared first, so that it is destroyed after the objects that are made below.
    SaveWorld world;
    std::vector<FuzzSeed> seeds = {{126, 0, 4, 0, 0, 0, 1, 1, 'x', 123}};
    const auto add = [&](const auto& value) {
        // Each value is saved twice, so the seven calls below add fourteen seeds to the
        // handwritten one.
        for (const char* how : {"", "&encrypt=true&encryption=xor"}) {
            KS9Writer writer = KS9Writer::Create(String("a?savelocation=memory") + how);
            writer.Write(value, "a");
            // With this second tag, renaming "a" to "b" meets a name already in use, and deleting
            // "a" leaves something to keep.
            writer.Write(1, "b");
            seeds.push_back(writer.stream->ReadAllBytes());
        }
    };
    const Ref<Texture2D> texture = New<Texture2D>(2, 2);
    const Ref<Material> material = New<Material>(Shader::Find("Diffuse"));
    material->SetMainTexture(texture);
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}});
    mesh->SetTriangles({0, 1, 2});
    const auto holder = New<UlmarEngine::GameObject>();
    holder->AddComponent<MeshCollider>()->SetSharedMesh(mesh);
    holder->AddComponent<SkinnedMeshRenderer>()->SetSharedMesh(mesh);
    holder->GetComponent<SkinnedMeshRenderer>()->SetBones({holder->transform()});
    Dictionary<String, int> dictionary;
    dictionary.Set("key", 1);

    add(dictionary);
    add(Array2D<Vector3>(2, 1));
    add(Stack<String>{"one", "two"});
    add(material);
    add(Sprite::Create(texture, {0, 0, 2, 2}, {}, 1));
    add(holder->GetComponent<MeshCollider>());
    add(holder->GetComponent<SkinnedMeshRenderer>());
    return seeds;
}
