#include "Tests/Persistent/World.h"
#include "Runtime/Core/MemoryCounters.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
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

PersistentTest::PersistentTest()
    : model(new ObjectModel({RegisterObjects, RegisterStoredClasses, ClassRegistry::AddClass<Needy>})),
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
