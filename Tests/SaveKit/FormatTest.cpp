// The bytes of saves, and the values that come back of them.
#include "SaveKit/Legacy/KS9Old.h"
#include "SaveKit/Security/Quorvel.h"
#include "SaveKit/Types/KS9Keys.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Graphics/Shader.h"
#include "ScriptApi/Graphics/SkinnedMeshRenderer.h"
#include "ScriptApi/Graphics/Sprite.h"
#include "ScriptApi/Physics/CapsuleCollider.h"
#include "ScriptApi/Physics/MeshCollider.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "ScriptCore/Base64.h"
#include "Tests/SaveKit/SaveTest.h"
#include "Tests/Support/ChildProcess.h"

namespace {
enum class Wind { Calm, Gale = 8 };

/// From the header on.
template <class C> std::string Stored(const C& value, const char* parameters = "") {
    KS9Writer writer = KS9Writer::Create(String("a?savelocation=memory") + parameters);
    writer.Write(value, "a");
    return ToHex(writer.stream->ReadAllBytes()).substr(2 * 7);
}

std::string HashOf(const char* type) {
    const int32_t hash = KS9Type::GetHash(type);
    return ToHex({reinterpret_cast<const uint8_t*>(&hash), 4});
}

template <class C> auto ItemsOf(const C& collection) {
    std::vector<typename Shape<C>::Item> items;
    for (const auto& item : collection) items.push_back(item);
    return items;
}

Ref<Mesh> MakeTriangle() {
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}});
    mesh->SetTriangles({0, 1, 2});
    mesh->SetTangents({{1, 0, 0, 1}, {1, 0, 0, 1}, {1, 0, 0, -1}});
    return mesh;
}
} // namespace

TEST_F(Saves, EveryShapeHasItsBytes) {
    EXPECT_EQ(KS9Type::GetHash("abc"), 0x7AAF7D48);
    EXPECT_EQ(KS9Type::GetHash("ab"), 0x1F377FCB);
    EXPECT_EQ(KS9Type::GetHash(""), 0);
    KS9::Save(5, "a?tag=abc");
    EXPECT_EQ(ToHex(KS9::LoadRaw("a")), "7e036162630a000000ff" + HashOf("System.Int32") + "050000007b");

    const std::string ofBytes = "ff" + HashOf("System.Byte");
    Dictionary<String, uint8_t> dictionary;
    dictionary.Set("k", 9);
    EXPECT_EQ(Stored(Array<uint8_t>{1, 2}), "51" + ofBytes + "0200000001027b");
    EXPECT_EQ(Stored(Array2D<uint8_t>(2, 3, {1, 2, 3, 4, 5, 6})), "51" + ofBytes +
                                                                      "020000000100000002000000"
                                                                      "0102030405067b");
    EXPECT_EQ(Stored(dictionary), "52" + ofBytes + HashOf("System.String") + "000001000000016b097b");
    EXPECT_EQ(Stored(Script::List<uint8_t>()), "53" + ofBytes + "00000000007b");
    EXPECT_EQ(Stored(HashSet<uint8_t>{2, 1, 2}), "54" + ofBytes + "000200000002017b");
    EXPECT_EQ(Stored(Queue<uint8_t>{1, 2}), "55" + ofBytes + "000200000001027b");
    EXPECT_EQ(Stored(Stack<uint8_t>{1, 2}), "56" + ofBytes + "000200000001027b");
    EXPECT_EQ(Stored(Wind::Gale), "ff" + HashOf("System.Enum") + "080000007b");
    EXPECT_EQ(Stored(Bounds({}, {1, 0, 0})).substr(0, 42),
              "ff" + HashOf("UlmarEngine.Bounds") + std::string(24, '0') + "0000803f");
    EXPECT_EQ(Stored(int16_t(1), "&encrypt=true&encryption=xor&password=A"),
              "79ff" + HashOf("System.Int16") + "0200000040007b");

    EXPECT_EQ(KS9TypeManager::GetTypes().Count(), 35);
    EXPECT_EQ(KS9TypeManager::GetKS9Type(uint8_t(32))->type.name, "System.Enum");
    EXPECT_EQ(KS9TypeManager::GetKS9Type<Matrix4x4>(), KS9TypeManager::GetKS9Type<Matrix4x4>());
    EXPECT_EQ(KS9TypeManager::GetKS9Type(uint8_t(32))->type.name, "UlmarEngine.Matrix4x4");
    EXPECT_EQ(KS9Keys::TypeFromKeys(Key::_List, Key(34), Key::_Null), "_List<UlmarEngine.SkinnedMeshRenderer>");
}

TEST_F(Saves, ValuesComeBackFromEveryStorageAndCipher) {
    for (const char* how : {"", "&savelocation=prefs", "&encrypt=true", "&encrypt=true&encryption=xor"})
        for (const OptimizeMode mode : {OptimizeMode::Fast, OptimizeMode::LowMemory}) {
            SCOPED_TRACE(how);
            KS9Settings settings;
            settings.optimizeMode = mode;
            const auto at = [&](const char* tag) { return String("deep/all.sav?tag=") + tag + how; };
            const auto again = [&]<class C>(const char* tag, const C& value) {
                KS9::Save(value, at(tag), settings);
                return KS9::Load<C>(at(tag), settings);
            };
            Dictionary<Wind, Vector2> winds;
            winds.Set(Wind::Gale, {1, 2});
            EXPECT_EQ(again("text", String(u"Grüße")), "Grüße");
            EXPECT_EQ(again("letter", u'€'), u'€');
            EXPECT_EQ(again("money", Decimal{1, 2, 3, 1 << 16}).high, 3u);
            EXPECT_EQ(again("winds", winds)[Wind::Gale].y, 2);
            EXPECT_EQ(again("grid", Array2D<int>(2, 3, {1, 2, 3, 4, 5, 6}))(1, 0), 4);
            EXPECT_EQ(again("words", Array2D<String>(1, 1, {"x"}))(0, 0), "x");
            EXPECT_EQ(again("pair", Array<int>{7, 8})[1], 8);
            EXPECT_EQ(again("stack", Stack<int64_t>{1, 2, 3}).Peek(), 3);
            EXPECT_THAT(ItemsOf(again("flags", Script::List<bool>{true, false})), ElementsAre(true, false));

            const KS9Data all = KS9::LoadAll(at(""), settings);
            EXPECT_EQ(all.GetTags().Count(), 9);
            EXPECT_EQ(all.Load2DArray<int>("grid")(1, 2), 6);
            EXPECT_EQ(all.Load2DArray<String>("words")(0, 0), "x");
            EXPECT_THAT(all.LoadArray<int>("pair"), ElementsAre(7, 8));
            EXPECT_EQ(all.LoadStack<int64_t>("stack").Peek(), 3);
            EXPECT_EQ((all.LoadDictionary<Wind, Vector2>("winds")[Wind::Gale].x), 1);
            EXPECT_THROW(all.LoadList<int>("pair"), NullReferenceException);
            EXPECT_THROW(all.Load<float>("text"), InvalidCastException);
        }
    EXPECT_THAT(ToTexts(KS9::GetFiles("deep/")), ElementsAre("all.sav"));
}

TEST_F(Saves, AMarkerChoosesTheCipherOfItsOwnRecord) {
    KS9::Save(1, "a?tag=plain");
    KS9::Save(2, "a?tag=aes&encrypt=true");
    KS9::Save(3, "a?tag=xor&encrypt=true&encryption=xor");
    for (const char* identifier : {"a", "a?encrypt=true&encryption=xor"}) {
        KS9Reader reader = KS9Reader::Create(identifier);
        EXPECT_EQ(reader.Read<int>("aes") * 100 + reader.Read<int>("xor") * 10 + reader.Read<int>("plain"), 231);
    }
    EXPECT_THROW(KS9::Load<int>("a?tag=aes&password=other"), CryptographicException);
    EXPECT_THROW(KS9::Load<int>("a?tag=absent"), KeyNotFoundException);
}

TEST_F(Saves, TheOpenSSLCommandDecryptsARecord) {
    KS9::Save("gold: 120", "a?encrypt=true");
    ChildProcess openssl({"bash", "-c", R"(
        s=$(openssl kdf -keylen 32 -kdfopt digest:SHA1 -kdfopt iter:50 -kdfopt pass:ahoy -kdfopt 'salt:Ulmar save salt' PBKDF2 | tr -d :)
        tail -c 17 "$0" | head -c 16 | openssl enc -d -aes-128-cbc -K ${s:0:32} -iv ${s:32:32})",
                          folder + "/a"});
    EXPECT_EQ(openssl.ReadLine(), "\tgold: 120");
}

TEST_F(Saves, OlderHeadersAreReadAndDamageIsOneException) {
    const auto read = [](const char* hex) { return KS9Reader(FromHex(hex), {}).ReadAll(); };
    EXPECT_THAT(read("7e0161 0d000000 7b5302 00 01000000 05000000 7b").LoadList<int>("a"), ElementsAre(5));
    EXPECT_EQ((read("7e0161 0d000000 520001 0000 01000000 016b 09 7b 00 ff").LoadDictionary<String, uint8_t>("a")["k"]),
              9);

    for (const char* hex :
         {"41", "7e0161 f9ffffff", "7e0161 02000000 7c7b", "7e0161 02000000 127b", "7e0161 07000000 5102 ffffff7f 7b",
          "7e0161 07000000 7f02 ffffff7f 7b", "7e0161 0f000000 5100 02000000 ffffff7f ffffff7f 7b"})
        EXPECT_THROW(read(hex), KS9InvalidDataException) << hex;

    for (const char* hex : {"41", "7e0161 ff000000 02", "7e0162 ff000000 02", "7e01"}) {
        KS9::SaveRaw(FromHex(hex), "damaged");
        EXPECT_THROW(KS9::Save(1, "damaged?tag=a"), Exception) << hex;
        EXPECT_EQ(KS9::LoadRaw("damaged"), FromHex(hex));
    }

    struct Unknown {};
    EXPECT_THROW(KS9::Save(Unknown(), "none"), NullReferenceException);
    EXPECT_THROW(KS9::Save(Dictionary<const Type*, int>(), "none"), NullReferenceException);
    EXPECT_FALSE(KS9::Exists("none"));
}

TEST_F(Saves, AssetsComeBackAsNewOnes) {
    const Ref<Texture2D> texture = New<Texture2D>(4, 2);
    texture->SetPixels(Array<Color>(8, Color(1, 0, 0, 1)));
    texture->SetWrapMode(TextureWrapMode::Clamp);
    const Ref<Material> material = New<Material>(Shader::Find("Diffuse"));
    material->SetColor(Color(0, 1, 0, 1));
    material->SetMainTexture(texture);
    material->SetMainTextureScale({2, 3});
    const Ref<Sprite> sprite = Sprite::Create(texture, {0, 0, 2, 2}, {0.25f, 1}, 8);
    sprite->SetName("Flag");

    KS9::Save(material, "a?tag=material&encrypt=true");
    KS9::Save(Array<Ref<Sprite>>{sprite, sprite}, "a?tag=sprites");
    KS9::Save(MakeTriangle(), "a?tag=mesh&savenormals=false");
    const KS9Data all = KS9::LoadAll("a");

    const auto loaded = all.Load<Ref<Material>>("material");
    EXPECT_EQ(loaded->color().g, 1);
    EXPECT_EQ(loaded->GetTextureScale("_MainTex").y, 3);
    EXPECT_EQ(loaded->mainTexture()->wrapMode(), TextureWrapMode::Clamp);
    EXPECT_EQ(loaded->mainTexture().As<Texture2D>()->GetPixels()[7].r, 1);
    const Ref<Sprite> flag = all.LoadArray<Ref<Sprite>>("sprites")[1];
    EXPECT_TRUE(flag->name() == "Flag" && flag->bounds().center == sprite->bounds().center &&
                flag->pixelsPerUnit() == 8);
    EXPECT_EQ(all.Load<Ref<Mesh>>("mesh")->normals()[0].z, 1) << "recalculated";
    EXPECT_EQ(KS9::Load<Ref<Mesh>>("a?tag=mesh&savetangents=false")->tangents()[2].w, -1) << "by its stored flags";
}

TEST_F(Saves, ComponentsAreFilledInPlace) {
    const Ref<GameObject> from = New<GameObject>(), to = New<GameObject>();
    from->transform()->SetPosition({1, 2, 3});
    from->AddComponent<CapsuleCollider>()->SetDirection(2);
    from->AddComponent<MeshCollider>()->SetSharedMesh(MakeTriangle());
    const auto skin = from->AddComponent<SkinnedMeshRenderer>();
    skin->SetSharedMesh(MakeTriangle());
    skin->SetBones({from->transform()});

    KS9Writer writer = KS9Writer::Create("a");
    writer.Write(Array<Ref<Transform>>{from->transform()}, "transforms");
    writer.Write(from->GetComponent<CapsuleCollider>(), "capsule");
    writer.Write(from->GetComponent<MeshCollider>(), "collider");
    writer.Write(skin, "skin");
    writer.Save();

    KS9::LoadInto("a?tag=transforms", Array<Ref<Transform>>{to->transform()});
    KS9::LoadInto("a?tag=capsule", to->AddComponent<CapsuleCollider>());
    EXPECT_EQ(to->transform()->position().z, 3);
    EXPECT_EQ(to->GetComponent<CapsuleCollider>()->direction(), 2);
    EXPECT_THAT(KS9::Load<Ref<MeshCollider>>("a?tag=collider")->sharedMesh()->tangents(), IsEmpty());
    const auto loadedSkin = KS9::Load<Ref<SkinnedMeshRenderer>>("a?tag=skin");
    EXPECT_EQ(loadedSkin->sharedMesh()->tangents().Count(), 3) << "the collider before it took none of them away";
    EXPECT_EQ(loadedSkin->bones()[0]->position().y, 2);
}

TEST(Ciphers, AgreeWithOthers) {
    // Made with Python's hashlib and the openssl command.
    const Bytes salt = {1, 2, 3, 4, 5, 6, 7, 8};
    EXPECT_EQ(ToHex(Quorvel::AESEncryptor("ahoy", AESBits::BITS256, salt).Encrypt(Bytes{1})),
              "5eb114f1f571f670915c94d6cde26172");
    EXPECT_EQ(ToHex(Quorvel::TripleDESEncryptor("ahoy", salt).Encrypt(Bytes{1})), "0b146ddd6c9c0a88");
    EXPECT_EQ(PelvaneSecurity::MD5Encryptor::GetMD5(String("abc")), "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(Quorvel::MD5Encryptor::GetMD5(String("abc")).Substring(0, 8), "90-01-50");

    const PelvaneSecurity::AESEncryptor aes("ahoy", AESBits::BITS192);
    EXPECT_EQ(aes.Decrypt(aes.Encrypt(String("Grüße"))), "Grüße");
    EXPECT_THROW(PelvaneSecurity::AESEncryptor(nullptr, AESBits::BITS128).Encrypt(Bytes()), ArgumentException);
    for (const char* text : {"QQ", "Q=Q=", "QQ=A", "====", "Q!=="})
        EXPECT_THROW(FromBase64String(text), FormatException) << text;
}

TEST_F(Saves, TheLegacyReaderTakesOldSaves) {
    using namespace Legacy;
    const Bytes secret = Quorvel::AESEncryptor("old", AESBits::BITS128).Encrypt(FromHex("026869"));
    const Bytes data = FromHex("7e0165 00000000 7e0173 18000000 7b7f01 10000000" + ToHex(secret) +
                               "7b 7e016e 06000000 02 07000000 7b");
    KS9::SaveRaw(data, "old.txt");
    Bytes padded = data;
    padded.resize(256);
    PlayerPrefs::SetString("old.txt", ToBase64String(padded));

    KS9OldSettings settings;
    settings.encryptionPassword = "old";
    for (const Legacy::SaveLocation location : {Legacy::SaveLocation::PlayerPrefs, Legacy::SaveLocation::File}) {
        settings.saveLocation = location;
        settings.SetTag("s");
        EXPECT_EQ(KS9Old::Load<String>("old.txt", settings), "hi");
        EXPECT_THROW(KS9Old::Load<int>("old.txt", settings), KS9InvalidDataException);
        settings.SetTag("absent");
        EXPECT_THROW(KS9Old::Load<int>("old.txt", settings), KeyNotFoundException);
        settings.SetTag("");
        EXPECT_EQ(KS9Old::Load<int>("old.txt", settings), 7) << "the last record";
    }
    EXPECT_EQ(KS9OldKeys::KeyFromType(TypeOf<Ref<Texture2D>>()), Keys::mTexture2D);
    EXPECT_THAT((KS9OldKeys::KeysFromType<Dictionary<String, int>>()),
                ElementsAre(Keys::mDictionary, Keys::mstring, Keys::mint));
}
