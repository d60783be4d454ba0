/*
 * Sets up the object model for a test, ends it with a check for leaked memory blocks, and makes
 * the items that the tests work with.
 */
#include "Tests/Serialize/Support.h"
#include "Runtime/Core/MemoryCounters.h"
#include "Runtime/Objects/RegisterObjects.h"

SerializeTest::SerializeTest() : m_Model(new ObjectModel({RegisterObjects, RegisterStoredClasses})) {}

SerializeTest::~SerializeTest() {
    // Must come before the count, or blocks of the model would count as leaks.
    m_Model.reset();
    for (MemLabel label : {MemLabel::BaseObject, MemLabel::Serialization, MemLabel::File, MemLabel::TypeTree})
        EXPECT_EQ(CountBlocks(label), 0) << int(label);
}

Item* SerializeTest::Make(const char* name, Item* owned, Item* next) {
    Item* item = CreateObject<Item>();
    item->SetName(name);
    item->m_Owned = owned;
    item->m_Next = next;
    // From here on the log shows only what the test itself causes.
    item->m_Log.clear();
    return item;
}
