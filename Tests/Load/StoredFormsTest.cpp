// Bundles are written by other tools and stored on players' devices, so their format must not change.
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Serialize/Load/AssetBundle.h"
#include "Runtime/Transfer/MemoryCache.h"
#include "Runtime/Transfer/StreamWriteTransfer.h"
#include "Tests/Load/World.h"

struct StoredForms : LoadTest {};

// Compares the whole written bundle with a hex dump. Numbers are four bytes, lowest first, so
// 0x12345678 becomes 78563412 and -2 becomes feffffff. A string is its length and its characters,
// filled up with zeros to four bytes: "lamps" takes 05000000 6c616d70 73000000.
TEST_F(StoredForms, AssetBundle) {
    Item* item = Make("item");
    auto* bundle = CreateObject<AssetBundle>();
    bundle->SetName("b");
    bundle->m_PreloadTable = {item};
    bundle->m_Container.emplace("lamps", AssetBundle::AssetInfo{0, 1, item});
    bundle->m_ScriptCompatibility = {{"Lamp", "Game", "", 0x12345678}};
    bundle->m_ClassCompatibility = {{-2, 7}};

    SerializedBytes bytes;
    MemoryCacheWriter cache(bytes);
    StreamWriteTransfer transfer(cache);
    bundle->TransferBinaryWrite(transfer);
    transfer.FinishWriting();
    std::string text;
    // A space before every fourth byte groups the dump into words.
    for (size_t i = 0; i < bytes.size(); ++i) text += FormatString(i % 4 ? "%02x" : " %02x", bytes[i]);

    // The item's ID is not fixed, so its bytes are worked out here: an ID of 258 would give
    // 02010000. Four zero bytes follow it in each reference to the item.
    const InstanceID id = item->GetInstanceID();
    std::string reference;
    for (int i = 0; i < 4; ++i) reference += FormatString(i ? "%02x" : " %02x", uint8_t(uint32_t(id) >> (8 * i)));
    reference += " 00000000";
    EXPECT_EQ(text, " 01000000 62000000" // name
                    " 01000000" +
                        reference +                                                            // preload table
                        " 01000000 05000000 6c616d70 73000000 00000000 01000000" + reference + // assets by name
                        " 00000000 00000000 00000000 00000000"                                 // main asset
                        " 01000000 04000000 4c616d70 04000000 47616d65 00000000 78563412"      // scripts
                        " 01000000 feffffff 07000000"                                          // classes
                        " 01000000");                                                          // runtime compatibility
}
