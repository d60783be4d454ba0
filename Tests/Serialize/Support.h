/*
 * Shared base of the serialization tests: each test gets an object model of its own, which is
 * ended and checked for leaks afterwards.
 */
#pragma once
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Transfer/MemoryCache.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/StoredClasses.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

struct SerializeTest : testing::Test {
    SerializeTest();
    ~SerializeTest() override;
    static Item* Make(const char* name, Item* owned = nullptr, Item* next = nullptr);
    /* Held by pointer so that the destructor can end it before counting. */
    std::unique_ptr<ObjectModel> m_Model;
};
