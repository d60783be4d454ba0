/*
 * Writes one small valid file and then passes damaged copies of it to the fuzz entry point, which
 * must survive them all. The undamaged file goes first and must leave no report, so that later
 * reports stem from the damage alone.
 */
#include "Runtime/Core/Log/Console.h"
#include "Tests/Fuzz/SerializedFileFuzz.cpp"
#include "Tests/Serialize/Support.h"
#include "Tests/Support/EachDamage.h"

TEST(DamagedFiles, AreReportedAndCauseNoCrash) {
    SerializedBytes good;
    {
        // The model ends with this block, so only the bytes outlive it.
        ObjectModel model({RegisterObjects, RegisterStoredClasses});
        GameObject *top = GameObject::Create("top"), *below = GameObject::Create("below");
        below->GetTransform()->SetParent(top->GetTransform(), SetParentMode::KeepLocalPose);
        top->AddComponent<Scripted>()->m_Target = below->GetTransform();
        CreateObject<Item>()->m_Numbers = {1, 2};
        good = WriteSerializedFile(FindObjectsOfClass(Object::kClassID, true));
    }
    SetConsoleLogHook([](ConsoleLine, const char*, va_list) { return 0; }); // silences thousands of reports
    ASSERT_EQ(LLVMFuzzerTestOneInput(good.data(), good.size()), 0);
    EXPECT_TRUE(TakeReports().empty());
    ForEachDamage(good, LLVMFuzzerTestOneInput);
    EXPECT_FALSE(TakeReports().empty());
}
