// The bytes of saves, and the values that come back of them.
#include "SaveKit/Legacy/KS9Old.h"
#include "SaveKit/Security/Quorvel.h"
#include "SaveKit/Types/KS9Keys.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Graphics/Shader.h"
#include "ScriptApi/Graphics/SkinnedMeshRenderer.h"
#include "ScriptApi/Graphics/Sprite.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/CapsuleCollider.h"
#include "ScriptApi/Physics/MeshCollider.h"
#include "ScriptApi/Physics/SphereCollider.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "ScriptCore/Base64.h"
#include "Tests/SaveKit/SaveTest.h"
#include "Tests/Support/ChildProcess.h"

namespace {
// Gale is 8 and not 1, so the tests can tell a stored value from a position in the list.
enum class Wind { Calm, Gale = 8 };

/// A record's bytes in hexadecimal, from its header on.
template <class C> std::string Stored(const C& value, const char* parameters = "") {
    // The tag is one letter, so the mark 7e, the tag's length, the tag and the record's length
    // take 1 + 1 + 1 + 4 = 7 bytes. Two digits for each are cut off below.
    KS9Writer writer = KS9Writer::Create(String("a?savelocation=memory") + parameters);
    writer.Write(value, "a");
    return ToHex(writer.stream->ReadAllBytes()).substr(2 * 7);
}

// Just the value's own bytes, without tag, length, type or closing 7b.
std::string BodyOf(const auto& value) {
    KS9Writer writer{KS9Settings(SaveLocation::Memory)};
    writer.WriteBody(value, KS9Types::Of<std::decay_t<decltype(value)>>());
    return ToHex(writer.stream->ReadAllBytes());
}

// The hash's bytes as they lie in memory, lowest first: 0x369FC2DB for System.Byte becomes
// dbc29f36.
std::string HashOf(const char* type) {
    const int32_t hash = KS9Type::GetHash(type);
    return ToHex({reinterpret_cast<const uint8_t*>(&hash), 4});
}

template <class C> auto ItemsOf(const C& collection) {
    std::vector<typename Shape<C>::Item> items;
    for (const auto& item : collection) items.push_back(item);
    return items;
}

// The third tangent's w is -1, unlike the other two, so a test can recognise the stored tangents.
// Normals aren't set here.
Ref<Mesh> MakeTriangle() {
    const Ref<Mesh> mesh = New<Mesh>();
    mesh->SetVertices({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}});
    mesh->SetTriangles({0, 1, 2});
    mesh->SetTangents({{1, 0, 0, 1}, {1, 0, 0, 1}, {1, 0, 0, -1}});
    return mesh;
}

struct Item : ScriptObject {
    static void Describe(Description<Item>& type) { type.Class<ScriptObject>("Item"); }
    int weight = 0;
};
struct Sword : Item {
    static void Describe(Description<Sword>& type) { type.Class<Item>("Sword"); }
};
// Saves an Item as its weight alone. Read makes a new Item, so whatever was derived from it comes
// back as a plain Item with that weight.
struct KS9_Item : KS9Type {
    KS9_Item() : KS9Type(TypeOf<Item>()) {}
    void Write(const Value& data, KS9Writer& writer) const override { writer.Write(Unbox<Ref<Item>>(data)->weight); }
    Value Read(KS9Reader& reader) const override {
        const Ref<Item> item = New<Item>();
        item->weight = reader.Read_int();
        return item;
    }
    using KS9Type::Read;
};
} // namespace

TEST_F(Saves, ValuesAndCollectionsAreStoredAsDocumented) {
    EXPECT_EQ(KS9Type::GetHash("abc"), 0x7AAF7D48);
    EXPECT_EQ(KS9Type::GetHash("ab"), 0x1F377FCB);
    EXPECT_EQ(KS9Type::GetHash(""), 0);
    // The record reads 7e, 03 for the tag's length, the tag, then 0a000000 for the ten bytes that
    // follow: ff, four of the hash, four of the value 5, and the closing 7b.
    KS9::Save(5, "a?tag=abc");
    EXPECT_EQ(ToHex(KS9::LoadRaw("a")), "7e036162630a000000ff" + HashOf("System.Int32") + "050000007b");

    const std::string ofBytes = "ff" + HashOf("System.Byte");
    Dictionary<String, uint8_t> dictionary;
    dictionary.Set("k", 9);
    // The first byte tells the kind of collection, from 51 for an array to 56 for a stack, and ff
    // announces the hash of the item type. An array's count follows directly, while the list, set,
    // queue and stack below have a zero byte before it.
    EXPECT_EQ(Stored(Array<uint8_t>{1, 2}), "51" + ofBytes + "0200000001027b");
    // After the number of dimensions come the highest indices, not the sizes: 2 by 3 is stored as
    // 1 and 2. The items follow row by row.
    EXPECT_EQ(Stored(Array2D<uint8_t>(2, 3, {1, 2, 3, 4, 5, 6})), "51" + ofBytes +
                                                                      "020000000100000002000000"
                                                                      "0102030405067b");
    // The value's type stands before the key's, but in the entry the key, with its length, stands
    // before the value.
    EXPECT_EQ(Stored(dictionary), "52" + ofBytes + HashOf("System.String") + "000001000000016b097b");
    EXPECT_EQ(Stored(Script::List<uint8_t>()), "53" + ofBytes + "00000000007b");
    // The repeated 2 is dropped, and the items keep the order in which they first came.
    EXPECT_EQ(Stored(HashSet<uint8_t>{2, 1, 2}), "54" + ofBytes + "000200000002017b");
    EXPECT_EQ(Stored(Queue<uint8_t>{1, 2}), "55" + ofBytes + "000200000001027b");
    // From the bottom to the top, so pushing the items in stored order rebuilds the same stack.
    EXPECT_EQ(Stored(Stack<uint8_t>{1, 2}), "56" + ofBytes + "000200000001027b");
    // An enum is stored under the common name System.Enum, with its value in four bytes, so the
    // file doesn't tell which enum it was.
    EXPECT_EQ(Stored(Wind::Gale), "ff" + HashOf("System.Enum") + "080000007b");
    // The 42 digits cover ff, the hash, twelve zero bytes of centre and the first float after it.
    // That is 1.0, the size as given and not half of it.
    EXPECT_EQ(Stored(Bounds({}, {1, 0, 0})).substr(0, 42),
              "ff" + HashOf("UlmarEngine.Bounds") + std::string(24, '0') + "0000803f");
    // The mark 79 stands before the type, which stays readable. The two bytes 01 00 are combined
    // with the password's 41 00 and give 40 00.
    EXPECT_EQ(Stored(int16_t(1), "&encrypt=true&encryption=xor&password=A"),
              "79ff" + HashOf("System.Int16") + "0200000040007b");

    // Several types share key 32. It yields System.Enum until Matrix4x4 has been asked for by
    // type, and Matrix4x4 from then on, so the order of these three lines matters.
    EXPECT_EQ(KS9TypeManager::GetKS9Type(uint8_t(32))->type.name, "System.Enum");
    EXPECT_EQ(KS9TypeManager::GetKS9Type<Matrix4x4>(), KS9TypeManager::GetKS9Type<Matrix4x4>());
    EXPECT_EQ(KS9TypeManager::GetKS9Type(uint8_t(32))->type.name, "UlmarEngine.Matrix4x4");
    // Key 34 is shared as well, by System.Decimal and SkinnedMeshRenderer, and here it stands for
    // the latter.
    EXPECT_EQ(KS9Keys::TypeFromKeys(Key::_List, Key(34), Key::_Null), "_List<UlmarEngine.SkinnedMeshRenderer>");
}

// The numbers and bytes of the next two were made without the kit, by a script and the openssl command. Players' saves
// hold them: when one fails, mend the code.

TEST_F(Saves, EveryTypeKeepsItsNameKeyAndHash) {
    using Row = std::tuple<std::string, int, uint32_t>;
    // Name, key and hash, in the order of registration, which is compared too. Keys repeat, such
    // as 32 and 34, so a key alone doesn't identify a type, while the hashes all differ.
    const std::vector<Row> promised = {
        {"UlmarEngine.Vector2", 10, 0xADF88FF5},
        {"UlmarEngine.Vector3", 11, 0x5CB7564A},
        {"UlmarEngine.Vector4", 12, 0x99D1ABE3},
        {"UlmarEngine.Texture2D", 17, 0x3D0B7384},
        {"UlmarEngine.Quaternion", 14, 0xBC80EEAE},
        {"UlmarEngine.Mesh", 15, 0x5CE6A224},
        {"UlmarEngine.Color", 13, 0x2BFAF3EC},
        {"UlmarEngine.Color32", 26, 0x56F68E4E},
        {"UlmarEngine.Material", 27, 0xBE956864},
        {"UlmarEngine.Rect", 29, 0xE9D1B567},
        {"UlmarEngine.Bounds", 30, 0xCD51249B},
        {"UlmarEngine.Transform", 16, 0xD1AAA753},
        {"UlmarEngine.BoxCollider", 22, 0x2EF93F76},
        {"UlmarEngine.CapsuleCollider", 23, 0x0C8A2767},
        {"UlmarEngine.SphereCollider", 21, 0xB2AAD05A},
        {"UlmarEngine.MeshCollider", 24, 0x12B7CFEC},
        {"System.Boolean", 9, 0xAD4D7C9C},
        {"System.Byte", 0, 0x369FC2DB},
        {"System.Char", 19, 0x1B57FF74},
        {"System.Decimal", 34, 0x0D98FA5E},
        {"System.Double", 8, 0x0080CA22},
        {"System.Single", 6, 0x6E3ED76B},
        {"System.Int32", 2, 0xE2A80856},
        {"System.Int64", 7, 0xBB565D87},
        {"System.Int16", 4, 0x9A709DB9},
        {"System.String", 1, 0xFDE9F1EE},
        {"System.UInt32", 3, 0xE8D68ADA},
        {"System.UInt64", 20, 0x76E00123},
        {"System.UInt16", 5, 0xCAE6ACE7},
        {"System.Enum", 32, 0x84AE0090},
        {"UlmarEngine.Matrix4x4", 32, 0xEB41FBD9},
        {"UlmarEngine.BoneWeight", 33, 0xAA32F5FF},
        {"UlmarEngine.SkinnedMeshRenderer", 34, 0xA2F41AB4},
        {"System.SByte", 32, 0x2227761A},
        {"UlmarEngine.Sprite", 31, 0x57E045E2},
    };
    std::vector<Row> registered;
    // Hashes are signed. The cast lets those with the highest bit set, such as 0xADF88FF5, be
    // compared with the literals above.
    for (auto [type, serialiser] : KS9TypeManager::GetTypes())
        registered.emplace_back(type->name, serialiser->key, uint32_t(serialiser->hash));
    EXPECT_EQ(registered, promised);
}

TEST_F(Saves, EveryTypeKeepsItsBytes) {
    // Only the last column differs from the identity, which shows below that a matrix is stored
    // column by column: its final 16 bytes are 5, 6, 7 and 1.
    Matrix4x4 translation = Matrix4x4::identity();
    translation.SetColumn(3, {5, 6, 7, 1});
    const Ref<GameObject> holder = New<GameObject>();
    holder->transform()->SetPosition({1, 2, 3});
    holder->transform()->SetLocalScale({4, 5, 6});
    const auto box = holder->AddComponent<BoxCollider>();
    box->SetCenter({1, 0, 0});
    box->SetSize({2, 3, 4});
    box->SetIsTrigger(true);
    const auto capsule = holder->AddComponent<CapsuleCollider>();
    capsule->SetRadius(2);
    capsule->SetHeight(5);
    capsule->SetDirection(2);
    const auto sphere = holder->AddComponent<SphereCollider>();
    sphere->SetRadius(2);
    const auto collider = holder->AddComponent<MeshCollider>();
    collider->SetSharedMesh(MakeTriangle());

    EXPECT_EQ(BodyOf(true), "01");
    EXPECT_EQ(BodyOf(int8_t(-2)), "fe");
    // A character is stored as UTF-8, so this one takes three bytes and not the two it has in
    // memory.
    EXPECT_EQ(BodyOf(u'€'), "e282ac");
    EXPECT_EQ(BodyOf(uint16_t(258)), "0201");
    EXPECT_EQ(BodyOf(uint32_t(258)), "02010000");
    EXPECT_EQ(BodyOf(int64_t(-2)), "feffffffffffffff");
    EXPECT_EQ(BodyOf(uint64_t(258)), "0201000000000000");
    EXPECT_EQ(BodyOf(1.5), "000000000000f83f");
    // Four words of 32 bits in the order of the initialiser; the last, 1 << 16, appears as
    // 00000100.
    EXPECT_EQ(BodyOf(Decimal{1, 2, 3, 1 << 16}), "01000000020000000300000000000100");
    EXPECT_EQ(BodyOf(Vector2(1, 2)), "0000803f00000040");
    EXPECT_EQ(BodyOf(Vector4(1, 2, 3, 4)), "0000803f000000400000404000008040");
    EXPECT_EQ(BodyOf(Quaternion(1, 2, 3, 4)), "0000803f000000400000404000008040");
    EXPECT_EQ(BodyOf(Color(1, 2, 3, 4)), "0000803f000000400000404000008040");
    EXPECT_EQ(BodyOf(Color32(1, 2, 3, 4)), "01020304");
    EXPECT_EQ(BodyOf(Rect(1, 2, 3, 4)), "0000803f000000400000404000008040");
    // The four indices, 5 to 8, are stored as integers before the four weights, although the
    // initialiser names the weights first.
    EXPECT_EQ(BodyOf(BoneWeight{1, 2, 3, 4, 5, 6, 7, 8}),
              "050000000600000007000000080000000000803f000000400000404000008040");
    EXPECT_EQ(BodyOf(translation),
              "0000803f000000000000000000000000000000000000803f000000000000000000000000000000000000803f"
              "000000000000a0400000c0400000e0400000803f");
    // The leading 04 counts what follows: position, rotation as a quaternion, local scale, and the
    // tag "Untagged" with its length 08.
    EXPECT_EQ(BodyOf(holder->transform()),
              "040000803f00000040000040400000000000000000000000000000803f000080400000a0400000c04008556e"
              "746167676564");
    // Three values: centre, size and the trigger flag. The capsule's five are centre, radius,
    // height, direction and trigger flag, and the sphere's three are centre, radius and trigger
    // flag.
    EXPECT_EQ(BodyOf(box), "030000803f000000000000000000000040000040400000804001");
    EXPECT_EQ(BodyOf(capsule), "05000000000000000000000000000000400000a0400200000000");
    EXPECT_EQ(BodyOf(sphere), "030000000000000000000000000000004000");
    // After 07 come seven flags that say which parts are stored, then the vertices, the triangles
    // and the triangles of the single submesh. Parts that are allowed but empty are stored as a
    // count of zero.
    EXPECT_EQ(BodyOf(MakeTriangle()),
              "0701010101010101030000000000000000000000000000000000803f0000000000000000000000000000803f"
              "0000000003000000000000000100000002000000010000000300000000000000010000000200000000000000"
              "00000000000000000000000000000000030000000000803f00000000000000000000803f0000803f00000000"
              "000000000000803f0000803f0000000000000000000080bf00000000");
    // The nested mesh has its fourth flag at zero, and the tangents of the triangle are missing
    // from its bytes.
    EXPECT_EQ(BodyOf(collider),
              "040701010100010101030000000000000000000000000000000000803f000000000000000000000000000080"
              "3f00000000030000000000000001000000020000000100000003000000000000000100000002000000000000"
              "000000000000000000000000000000000000000000000000");

    const Ref<Texture2D> texture = New<Texture2D>(1, 1);
    texture->SetFilterMode(FilterMode::Trilinear);
    texture->SetAnisoLevel(3);
    texture->SetWrapMode(TextureWrapMode::Clamp);
    texture->SetMipMapBias(0.5f);
    // The image is encoded here and not written out as a constant, so the test holds the layout
    // around it and doesn't depend on how the encoder compresses.
    const Bytes png = texture->EncodeToPNG();
    // Behind the image and its length stand the filter mode 2, the anisotropic level 3, the wrap
    // mode 1 and the bias 0.5.
    EXPECT_EQ(BodyOf(texture), "06" + BodyOf(png.Count()) + ToHex(png) + "0200000003000000010000000000003f");

    Dictionary<String, uint8_t> dictionary;
    dictionary.Set("k", 9);
    // The mark 7f stands before the collection byte, and both type hashes stay readable. The nine
    // bytes of content are padded to one block of 16, hence the length 10000000.
    EXPECT_EQ(Stored(dictionary, "&encrypt=true&password=Grüße"),
              "7f52ffdbc29f36eef1e9fd1000000018bf5a5198a5c1f3e95cf210419b30dc7b");
    // The same nine bytes keep their length here. The password is applied as UTF-16, so its
    // letters meet every second byte: the count's 01 with 72 gives 73, and the value's 09 with 65
    // gives 6c.
    EXPECT_EQ(Stored(dictionary, "&encrypt=true&password=Grüße&encryption=xor"),
              "7952ffdbc29f36eef1e9fd0900000047007300fc00de6b6c7b");
    EXPECT_EQ(ToHex(Quorvel::AESEncryptor("ahoy", AESBits::BITS128).Encrypt(Bytes{1})),
              "a4d63b81d272e0aa53d10ba1d9a21f68");
}

TEST_F(Saves, ValuesComeBackFromEveryStorageAndCipher) {
    // Four ways of storing times two modes make eight rounds. Apart from the preferences, the
    // rounds share one file, so later ones also replace records that were encrypted differently.
    for (const char* how : {"", "&savelocation=prefs", "&encrypt=true", "&encrypt=true&encryption=xor"})
        for (const OptimizeMode mode : {OptimizeMode::Fast, OptimizeMode::LowMemory}) {
            SCOPED_TRACE(how);
            KS9Settings settings;
            settings.optimizeMode = mode;
            const auto at = [&](const char* tag) { return String("deep/all.sav?tag=") + tag + how; };
            // Saves and loads under the same tag, and leaves the record behind for LoadAll to find
            // below.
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
            // A row has three items, so (1, 0) is the item at 1 * 3 + 0 = 3, which is 4. Swapped
            // dimensions would show.
            EXPECT_EQ(again("grid", Array2D<int>(2, 3, {1, 2, 3, 4, 5, 6}))(1, 0), 4);
            EXPECT_EQ(again("words", Array2D<String>(1, 1, {"x"}))(0, 0), "x");
            EXPECT_EQ(again("pair", Array<int>{7, 8})[1], 8);
            EXPECT_EQ(again("stack", Stack<int64_t>{1, 2, 3}).Peek(), 3);
            EXPECT_THAT(ItemsOf(again("flags", Script::List<bool>{true, false})), ElementsAre(true, false));

            const KS9Data all = KS9::LoadAll(at(""), settings);
            // One tag for each of the nine calls above; a value added there changes this count.
            EXPECT_EQ(all.GetTags().Count(), 9);
            EXPECT_EQ(all.Load2DArray<int>("grid")(1, 2), 6);
            EXPECT_EQ(all.Load2DArray<String>("words")(0, 0), "x");
            EXPECT_THAT(all.LoadArray<int>("pair"), ElementsAre(7, 8));
            EXPECT_EQ(all.LoadStack<int64_t>("stack").Peek(), 3);
            EXPECT_EQ((all.LoadDictionary<Wind, Vector2>("winds")[Wind::Gale].x), 1);
            // Asking for another kind of collection and asking for another type of value fail with
            // different exceptions, and callers may depend on which.
            EXPECT_THROW(all.LoadList<int>("pair"), NullReferenceException);
            EXPECT_THROW(all.Load<float>("text"), InvalidCastException);
        }
    EXPECT_THAT(ToTexts(KS9::GetFiles("deep/")), ElementsAre("all.sav"));
}

TEST_F(Saves, EachRecordSaysHowItIsEncrypted) {
    KS9::Save(1, "a?tag=plain");
    KS9::Save(2, "a?tag=aes&encrypt=true");
    KS9::Save(3, "a?tag=xor&encrypt=true&encryption=xor");
    for (const char* identifier : {"a", "a?encrypt=true&encryption=xor"}) {
        KS9Reader reader = KS9Reader::Create(identifier);
        // The records hold 2, 3 and 1, so the sum is 200 + 30 + 1. The reader finds them by tag in
        // another order than they were saved in, and decrypts each as its own mark says, whatever
        // the identifier asks for.
        EXPECT_EQ(reader.Read<int>("aes") * 100 + reader.Read<int>("xor") * 10 + reader.Read<int>("plain"), 231);
    }
    // The record says which cipher it needs, but the password comes from the settings, so a wrong
    // one must fail.
    EXPECT_THROW(KS9::Load<int>("a?tag=aes&password=other"), CryptographicException);
    EXPECT_THROW(KS9::Load<int>("a?tag=absent"), KeyNotFoundException);
}

TEST_F(Saves, TheOpenSSLCommandDecryptsARecord) {
    KS9::Save("gold: 120", "a?encrypt=true");
    // The derived 32 bytes are printed as 64 digits: the first half is the key, the second the
    // initial vector. The last 17 bytes of the file are one encrypted block and the closing 7b,
    // which head drops. The path arrives as $0.
    ChildProcess openssl({"bash", "-c", R"(
        s=$(openssl kdf -keylen 32 -kdfopt digest:SHA1 -kdfopt iter:50 -kdfopt pass:ahoy -kdfopt 'salt:Ulmar save salt' PBKDF2 | tr -d :)
        tail -c 17 "$0" | head -c 16 | openssl enc -d -aes-128-cbc -K ${s:0:32} -iv ${s:32:32})",
                          folder + "/a"});
    // The tab is the byte 09, the length of the nine characters after it. Together with the
    // padding they fill one block.
    EXPECT_EQ(openssl.ReadLine(), "\tgold: 120");
}

TEST_F(Saves, OlderHeadersAreReadAndDamageThrowsOneKindOfException) {
    const auto read = [](const char* hex) { return KS9Reader(FromHex(hex), {}).ReadAll(); };
    // Older records open with 7b and name their types by a one-byte key instead of ff and a hash:
    // 53 is the list and 02 is System.Int32. The length 0d covers 1 + 1 + 1 + 1 + 4 + 4 + 1 bytes.
    EXPECT_THAT(read("7e0161 0d000000 7b5302 00 01000000 05000000 7b").LoadList<int>("a"), ElementsAre(5));
    // Other old records lack the leading 7b. Here 00 is the value's key and 01 the key's, and the
    // zero after the record ends the data, so the ff behind it isn't taken for a record.
    EXPECT_EQ((read("7e0161 0d000000 520001 0000 01000000 016b 09 7b 00 ff").LoadDictionary<String, uint8_t>("a")["k"]),
              9);

    // The second has the length -7, which leads from the end of its seven-byte start back to that
    // start. Others have the unassigned key 12, or counts and dimensions of 2,147,483,647 with
    // nothing behind them.
    for (const char* hex :
         {"41", "7e0161 f9ffffff", "7e0161 02000000 7c7b", "7e0161 02000000 127b", "7e0161 07000000 5102 ffffff7f 7b",
          "7e0161 07000000 7f02 ffffff7f 7b", "7e0161 0f000000 5100 02000000 ffffff7f ffffff7f 7b"})
        EXPECT_THROW(read(hex), KS9InvalidDataException) << hex;

    // The first length should be 6 but is 2, so skipping by it lands on a zero within the number
    // 7. Taken for the end of the data, that zero would lose the record after it.
    const char* kLengthThatLeadsToAZero = "7e0162 02000000 02 07000000 7b 7e0163 06000000 02 08000000 7b";
    // Saving has to pass over the records already there. If it can't follow them it must throw and
    // leave the file as it was, byte for byte, whether the damage is in the record to replace or
    // in another.
    for (const char* hex : {"41", "7e0161 ff000000 02", "7e0162 ff000000 02", "7e01", kLengthThatLeadsToAZero}) {
        KS9::SaveRaw(FromHex(hex), "damaged");
        EXPECT_THROW(KS9::Save(1, "damaged?tag=a"), KS9InvalidDataException) << hex;
        EXPECT_EQ(KS9::LoadRaw("damaged"), FromHex(hex));
    }

    // Neither this type nor the dictionary's key type has a serialiser. Saving must fail before a
    // file comes into being.
    struct Unknown {};
    EXPECT_THROW(KS9::Save(Unknown(), "none"), NullReferenceException);
    EXPECT_THROW(KS9::Save(Dictionary<const Type*, int>(), "none"), NullReferenceException);
    EXPECT_FALSE(KS9::Exists("none"));
}

TEST_F(Saves, ALongerTypeThanTheStoredOneTakesNothingOfTheNextRecord) {
    KS9::Save("next", "a?tag=y");
    KS9::Save(5, "a?tag=x");
    // An int64_t needs eight bytes where the record holds four. Reading stops at the record's end
    // with an exception, and the mismatch is reported too, so the report has to be taken here.
    EXPECT_THROW(KS9::Load<int64_t>("a?tag=x"), EndOfStreamException);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("holds another type")));
}

TEST_F(Saves, HeadersTellWhatAFileHoldsWithoutItsPassword) {
    Dictionary<String, int> prices;
    prices.Set("rope", 3);
    KS9::Save(Script::List<String>{"Ada", "Bea"}, "a?tag=crew&encrypt=true&password=unknown");
    KS9::Save(prices, "a?tag=prices&encrypt=true&encryption=xor");
    KS9::Save(Vector3(1, 2, 3), "a?tag=anchor");
    // No password is given, though two of the records are encrypted: tags, types and ciphers can
    // be listed without one.
    const Dictionary<String, KS9Header> headers = KS9Reader::Create("a").ReadAllHeaders();
    // A null key stands for a value or collection without keys, whose key type is 0. An absent
    // encryption means a plain record.
    const auto expect = [&](const char* tag, Key collection, const char* key, const char* value,
                            std::optional<EncryptionType> encryption) {
        const KS9Header header = headers[tag];
        EXPECT_EQ(header.collectionType, collection) << tag;
        EXPECT_EQ(header.keyType, key ? KS9Type::GetHash(key) : 0) << tag;
        EXPECT_EQ(header.valueType, KS9Type::GetHash(value)) << tag;
        EXPECT_EQ(header.encryption, encryption) << tag;
    };
    EXPECT_EQ(headers.Count(), 3);
    expect("crew", Key::_List, nullptr, "System.String", EncryptionType::AES128);
    expect("prices", Key::_Dictionary, "System.String", "System.Int32", EncryptionType::Obfuscate);
    expect("anchor", Key::_Null, nullptr, "UlmarEngine.Vector3", std::nullopt);
}

TEST_F(Saves, AssetsAreLoadedAsNewObjects) {
    const Ref<Texture2D> texture = New<Texture2D>(4, 2);
    texture->SetPixels(Array<Color>(8, Color(1, 0, 0, 1)));
    texture->SetWrapMode(TextureWrapMode::Clamp);
    const Ref<Material> material = New<Material>(Shader::Find("Diffuse"));
    material->SetColor(Color(0, 1, 0, 1));
    material->SetMainTexture(texture);
    material->SetMainTextureScale({2, 3});
    // The pivot lies off the middle, so the centre of the bounds compared below would move if the
    // pivot were lost.
    const Ref<Sprite> sprite = Sprite::Create(texture, {0, 0, 2, 2}, {0.25f, 1}, 8);
    sprite->SetName("Flag");

    KS9::Save(material, "a?tag=material&encrypt=true");
    // The same sprite twice: loading the second entry shows that reading the first one ends
    // exactly where it should.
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
    // The triangle lies in the plane z = 0, so its recalculated normal points along z.
    EXPECT_EQ(all.Load<Ref<Mesh>>("mesh")->normals()[0].z, 1) << "normals that aren't saved are recalculated";
    EXPECT_EQ(KS9::Load<Ref<Mesh>>("a?tag=mesh&savetangents=false")->tangents()[2].w, -1)
        << "its stored flags count, not those of the identifier";
}

TEST_F(Saves, ASpriteWithTransparentMarginsKeepsItsSizeAndPivot) {
    const Ref<Texture2D> texture = New<Texture2D>(64, 64);
    texture->SetPixels(Array<Color>(64 * 64, Color(0, 0, 0, 0)));
    // Paints x from 40 to 55 and y from 8 to 23. The margins differ on all sides, so a sprite cut
    // down to its visible part would have other bounds.
    for (int i = 0; i < 16 * 16; ++i) texture->SetPixel(40 + i % 16, 8 + i / 16, Color(1, 0, 0, 1));
    const Ref<Sprite> sprite = Sprite::Create(texture, {0, 0, 64, 64}, {0.5f, 0}, 32);
    KS9::Save(sprite, "a");
    const auto loaded = KS9::Load<Ref<Sprite>>("a");
    EXPECT_EQ(loaded->pixelsPerUnit(), 32);
    EXPECT_EQ(loaded->bounds(), sprite->bounds());
}

TEST_F(Saves, MeshesComeBackWhole) {
    KS9::Save(New<Mesh>(), "a");
    EXPECT_EQ(KS9::Load<Ref<Mesh>>("a")->vertexCount(), 0);

    const Ref<Mesh> mesh = MakeTriangle();
    // Submesh 1 stays empty between two filled ones, so its place must be kept for the third to
    // come back as number 2.
    mesh->SetSubMeshCount(3);
    mesh->SetTriangles({2, 1, 0}, 2);
    mesh->SetUv2({{0, 0}, {1, 0}, {0, 7}});
    mesh->SetColors32(Array<Color32>(3, Color32(1, 2, 3, 4)));
    mesh->SetBindposes({Matrix4x4::identity()});
    mesh->SetBoneWeights(Array<BoneWeight>(3, BoneWeight{1}));
    KS9::Save(mesh, "a");
    // Comparing the stored bytes covers every part that is saved without listing them; a part that
    // isn't written would go unnoticed here.
    EXPECT_EQ(BodyOf(KS9::Load<Ref<Mesh>>("a")), BodyOf(mesh));
}

TEST_F(Saves, AGameAddsItsOwnClasses) {
    // The classes are registered before the serialiser is made, since its constructor looks up the
    // type of Item.
    Script::RegisterTypes<Item, Sword>();
    KS9TypeManager::AddKS9Type(New<KS9_Item>());
    const Ref<Sword> sword = New<Sword>();
    sword->weight = 7;
    // Sword has no serialiser of its own. As an item of this list it is written by the one for
    // Item, which keeps the weight.
    KS9::Save(Script::List<Ref<Item>>{New<Item>(), sword}, "bag");
    EXPECT_EQ(KS9::LoadList<Ref<Item>>("bag")[1]->weight, 7);
}

TEST_F(Saves, ComponentsAreFilledInPlace) {
    const Ref<GameObject> from = New<GameObject>(), to = New<GameObject>();
    from->transform()->SetPosition({1, 2, 3});
    from->AddComponent<CapsuleCollider>()->SetDirection(2);
    const Ref<SphereCollider> sphere = from->AddComponent<SphereCollider>();
    sphere->SetCenter({4, 5, 6});
    sphere->SetRadius(7);
    sphere->SetIsTrigger(true);
    from->AddComponent<MeshCollider>()->SetSharedMesh(MakeTriangle());
    const auto skin = from->AddComponent<SkinnedMeshRenderer>();
    skin->SetSharedMesh(MakeTriangle());
    skin->SetBones({from->transform()});

    // One writer takes five records under different tags, and Save comes after the last of them.
    KS9Writer writer = KS9Writer::Create("a");
    writer.Write(Array<Ref<Transform>>{from->transform()}, "transforms");
    writer.Write(from->GetComponent<CapsuleCollider>(), "capsule");
    writer.Write(sphere, "sphere");
    writer.Write(from->GetComponent<MeshCollider>(), "collider");
    writer.Write(skin, "skin");
    writer.Save();

    // The array passed in holds the transform to fill, so the target object stays the same and
    // takes on the stored position.
    KS9::LoadInto("a?tag=transforms", Array<Ref<Transform>>{to->transform()});
    KS9::LoadInto("a?tag=capsule", to->AddComponent<CapsuleCollider>());
    KS9::LoadInto("a?tag=sphere", to->AddComponent<SphereCollider>());
    EXPECT_EQ(to->transform()->position().z, 3);
    EXPECT_EQ(to->GetComponent<CapsuleCollider>()->direction(), 2);
    EXPECT_EQ(BodyOf(to->GetComponent<SphereCollider>()), BodyOf(sphere));
    EXPECT_THAT(KS9::Load<Ref<MeshCollider>>("a?tag=collider")->sharedMesh()->tangents(), IsEmpty());
    const auto loadedSkin = KS9::Load<Ref<SkinnedMeshRenderer>>("a?tag=skin");
    EXPECT_EQ(loadedSkin->sharedMesh()->tangents().Count(), 3) << "only the collider's mesh is saved without tangents";
    EXPECT_EQ(loadedSkin->bones()[0]->position().y, 2);

    // A list can be filled in place too: the position is reset after saving, and loading into the
    // same list brings it back.
    List<Ref<Transform>> crew = {from->transform()};
    KS9::Save(crew, "a?tag=crew");
    from->transform()->SetPosition({});
    KS9::LoadInto("a?tag=crew", crew);
    EXPECT_EQ(from->transform()->position().z, 3);
    // The list still has its entry, but the object behind it is destroyed, and saving must refuse
    // that.
    Object::DestroyImmediate(from);
    EXPECT_THROW(KS9::Save(crew, "a?tag=crew"), NullReferenceException);
}

TEST(Ciphers, MatchOtherImplementations) {
    // Made with Python's hashlib and the openssl command.
    const Bytes salt = {1, 2, 3, 4, 5, 6, 7, 8};
    // The salt is given here, not left to the default. One byte is padded to a whole block: 16
    // bytes with AES, 8 with Triple DES.
    EXPECT_EQ(ToHex(Quorvel::AESEncryptor("ahoy", AESBits::BITS256, salt).Encrypt(Bytes{1})),
              "5eb114f1f571f670915c94d6cde26172");
    EXPECT_EQ(ToHex(Quorvel::TripleDESEncryptor("ahoy", salt).Encrypt(Bytes{1})), "0b146ddd6c9c0a88");
    // The two classes write the same digest differently, one as plain digits and the other with
    // dashes between the bytes.
    EXPECT_EQ(PelvaneSecurity::MD5Encryptor::GetMD5(String("abc")), "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(Quorvel::MD5Encryptor::GetMD5(String("abc")).Substring(0, 8), "90-01-50");

    const PelvaneSecurity::AESEncryptor aes("ahoy", AESBits::BITS192);
    EXPECT_EQ(aes.Decrypt(aes.Encrypt(String("Grüße"))), "Grüße");
    EXPECT_THROW(PelvaneSecurity::AESEncryptor(nullptr, AESBits::BITS128).Encrypt(Bytes()), ArgumentException);
    // Too short, padding before the end in two ways, nothing but padding, and a character outside
    // the alphabet.
    for (const char* text : {"QQ", "Q=Q=", "QQ=A", "====", "Q!=="})
        EXPECT_THROW(FromBase64String(text), FormatException) << text;
}

TEST_F(Saves, TheLegacyReaderTakesOldSaves) {
    using namespace Legacy;
    // The plain bytes are the length 2 and the letters "hi".
    const Bytes secret = Quorvel::AESEncryptor("old", AESBits::BITS128).Encrypt(FromHex("026869"));
    // The first record is empty, with length 0. The second has 24 bytes: seven before the
    // encrypted block, 16 in it and the closing 7b. The reader must not mistake the last value's
    // zeros for padding.
    const Bytes data = FromHex("7e0165 00000000 7e0173 18000000 7b7f01 10000000" + ToHex(secret) +
                               "7b 7e016e 05000000 02 07000000"); // no terminator: it ends with the value's zeros
    KS9::SaveRaw(data, "old.txt");
    // The preferences hold a buffer filled up with zeros to 256 bytes, so the reader must find the
    // end of the last record by itself.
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
        EXPECT_EQ(KS9Old::Load<int>("old.txt", settings), 7) << "an empty tag finds the last record";
    }
    EXPECT_EQ(KS9OldKeys::KeyFromType(TypeOf<Ref<Texture2D>>()), Keys::mTexture2D);
    // Collection, key, value: the reverse of the order in which the newer headers store the two
    // types.
    EXPECT_THAT((KS9OldKeys::KeysFromType<Dictionary<String, int>>()),
                ElementsAre(Keys::mDictionary, Keys::mstring, Keys::mint));
}

TEST_F(Saves, ALegacyFileIsReadRecordByRecord) {
    using namespace Legacy;
    // The second record ends in 00 where 7b belongs, so its value can be read but its footer must
    // throw. The calls go in a fixed order for each record: Next, ReadHeader, Read, ReadFooter.
    PelvaneOldReader reader(FromHex("7e0161 06000000 02 07000000 7b 7e0162 04000000 01 0168 00"));
    ASSERT_TRUE(reader.Next());
    reader.ReadHeader(Keys::mint, Keys::mNull);
    EXPECT_EQ(reader.Read<int>(), 7);
    reader.ReadFooter();
    ASSERT_TRUE(reader.Next());
    EXPECT_EQ(reader.currentTag.tag, "b");
    reader.ReadHeader(Keys::mstring, Keys::mNull);
    EXPECT_EQ(reader.Read<String>(), "h");
    EXPECT_THROW(reader.ReadFooter(), KS9InvalidDataException);
    EXPECT_FALSE(reader.Next());

    // Only a relative path is placed in the save folder. Absolute paths and web addresses stay as
    // they are, and a preference is named by the identifier itself.
    const struct {
        const char* identifier;
        std::string file, preference;
    } places[] = {{"old/a.txt", folder + "/old/a.txt", "old/a.txt"},
                  {"/x/a.txt", "/x/a.txt", "/x/a.txt"},
                  {"http://h/a.txt", "http://h/a.txt", "http://h/a.txt"}};
    for (const auto& [identifier, file, preference] : places) {
        const PelvaneOldFilenameData name = KS9OldSettings().Clone(identifier).filenameData;
        EXPECT_EQ(name.GetSavePath(Legacy::SaveLocation::File).Utf8(), file);
        EXPECT_EQ(name.GetSavePath(Legacy::SaveLocation::PlayerPrefs).Utf8(), preference);
    }
}
