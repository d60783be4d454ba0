/*
 * Feeds one intact bundle file and many damaged copies of it to the fuzz function of the included
 * source, and uses the reports to tell the two apart.
 */
#include "Runtime/Core/Log/Console.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Tests/Fuzz/AssetBundleFuzz.cpp"
#include "Tests/Support/EachDamage.h"
#include "Tests/Support/Reports.h"
#include <gtest/gtest.h>

TEST(DamagedBundles, AreReportedAndCauseNoCrash) {
    SerializedBytes good;
    {
        // The model ends with this block, before the fuzz function runs; only the bytes are kept.
        ObjectModel model({RegisterObjects, RegisterStoredClasses, ClassRegistry::AddClass<AssetBundle>});
        auto* item = CreateObject<Item>();
        GameObject* lamp = GameObject::Create("lamp");
        auto* bundle = CreateObject<AssetBundle>();
        bundle->m_PreloadTable = {item, lamp};
        bundle->m_Container.emplace("lamp", AssetBundle::AssetInfo{0, 2, lamp});
        bundle->m_MainAsset = {0, 1, item};
        bundle->m_ScriptCompatibility = {{"Unknown", "Game", "Game", 1}};
        Object* const objects[] = {bundle, item, lamp, lamp->GetTransform()};
        good = WriteSerializedFile(objects);
    }
    SetConsoleLogHook([](ConsoleLine, const char*, va_list) { return 0; }); // silences thousands of reports
    LLVMFuzzerTestOneInput(good.data(), good.size());
    // The intact file must pass silently, so the reports expected below can come from damage
    // alone.
    EXPECT_TRUE(TakeReports().empty());
    ForEachDamage(good, LLVMFuzzerTestOneInput);
    EXPECT_FALSE(TakeReports().empty());
}
