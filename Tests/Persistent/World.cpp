#include "Tests/Persistent/World.h"
#include "Runtime/Core/MemoryCounters.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Transfer/ResourceImage.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void Needy::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Needed, "m_Needed");
    if (transfer.IsReading())
        if (Needy* needed = m_Needed) m_NameOfNeeded = needed->GetName();
}
IMPLEMENT_TRANSFER(Needy)

void Needy::CheckConsistency() {
    if (s_WhenRead) s_WhenRead(*this);
}

template <class Kind> void Outsourced::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    if constexpr (Kind::kIsReading) {
        transfer.SetActiveResourceImage(transfer.GetResourceImage(kRes));
        if (const ResourceImage* streamed = transfer.GetResourceImage(kResS)) m_StreamedPath = streamed->path;
    }
    transfer.Transfer(m_Bytes, "m_Bytes");
}
IMPLEMENT_TRANSFER(Outsourced)

PersistentTest::PersistentTest()
    : model(new ObjectModel({RegisterObjects, RegisterStoredClasses, ClassRegistry::AddClass<Needy>,
                             ClassRegistry::AddClass<Outsourced>})),
      files(new FilesInMemory),
      manager(files->manager) {}

PersistentTest::~PersistentTest() {
    Needy::s_WhenRead = nullptr;
    files.reset();
    model.reset();
    for (MemLabel label : {MemLabel::BaseObject, MemLabel::Serialization, MemLabel::File, MemLabel::Resource})
        EXPECT_EQ(CountBlocks(label), 0) << int(label);
}

SerializedBytes PersistentTest::WriteAndDestroy(const std::vector<Object*>& objects) {
    SerializedBytes bytes = WriteSerializedFile(objects);
    for (Object* object : objects) DestroyObjectChecked(object);
    FreeDestroyedObjects();
    return bytes;
}
