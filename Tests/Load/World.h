/*
 * Gives the loading tests a common fixture with an object model and files in memory. A test makes
 * objects, stores them, loads them back and looks at what is in memory.
 */
#pragma once
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Tests/Support/FilesInMemory.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/StoredClasses.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

/// Objects, files and the loading thread; scripts too where a test names their areas.
struct LoadTest : testing::Test {
    explicit LoadTest(std::vector<ObjectModel::Area> moreAreas = {});
    ~LoadTest() override;

    template <class T = Item> static T* Make(const char* name) {
        T* made = CreateObject<T>();
        made->SetName(name);
        return made;
    }
    /// Puts objects into files, in this order, and destroys them.
    void Store(const std::vector<std::pair<const char*, std::vector<Object*>>>& contents);
    // Looks among the objects in memory and starts no loading, so null means not loaded, or not an
    // Item.
    Item* FindLoaded(const char* path, int32_t localID) {
        return DynamicCast<Item>(InstanceIDMap::Find(files->IDOf(path, localID)));
    }
    // Has no time limit: a condition that never comes true hangs the test.
    template <class F> static void RunFramesUntil(F isReached) {
        while (!isReached()) GetPreloadManager().UpdateEveryFrame();
    }

    std::unique_ptr<ObjectModel> model;
    // Declared after the model, so it is destroyed before it.
    std::unique_ptr<FilesInMemory> files;
};
