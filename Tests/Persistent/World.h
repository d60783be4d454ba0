#pragma once
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Tests/Support/FilesInMemory.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/StoredClasses.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Reading it needs another object, as reading a script needs the asset that names its class.
class Needy : public Item {
    ENGINE_CLASS(Needy, Item, 1005)
public:
    void CheckConsistency() override;
    PPtr<Needy> m_Needed;
    std::string m_NameOfNeeded;
    static inline std::function<void(Needy&)> s_WhenRead;
};

/// An object whose bytes lie in a resource file beside its serialized file.
class Outsourced : public Item {
    ENGINE_CLASS(Outsourced, Item, 1006)
public:
    std::vector<uint8_t> m_Bytes;
    std::string m_StreamedPath;
};

struct PersistentTest : testing::Test {
    PersistentTest();
    ~PersistentTest() override;

    template <class T = Item> static T* Make(const char* name) {
        T* made = CreateObject<T>();
        made->SetName(name);
        return made;
    }
    static SerializedBytes WriteAndDestroy(const std::vector<Object*>& objects);
    static bool IsLoaded(InstanceID id) { return InstanceIDMap::Find(id); }
    template <class T = Item> T* Load(const char* path, int32_t localID) {
        return PPtr<T>(files->IDOf(path, localID)).Deref();
    }

    std::unique_ptr<ObjectModel> model;
    std::unique_ptr<FilesInMemory> files;
    PersistentManager& manager;
};
