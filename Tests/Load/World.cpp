/*
 * Sets up and takes down what the loading tests share, and turns live objects into files held in
 * memory.
 */
#include "Tests/Load/World.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Serialize/Load/RegisterLoading.h"

LoadTest::LoadTest(std::vector<ObjectModel::Area> areas) {
    // The basic areas go in front of those a test adds.
    areas.insert(areas.begin(), {RegisterObjects, RegisterStoredClasses, RegisterLoading});
    model = std::make_unique<ObjectModel>(areas);
    files = std::make_unique<FilesInMemory>();
}

LoadTest::~LoadTest() {
    // Loading stops before the files it may read go away.
    DeletePreloadManager();
    files.reset();
}

void LoadTest::Store(const std::vector<std::pair<const char*, std::vector<Object*>>>& contents) {
    SerializedFileWriter writer;
    // Objects of all files are added before any file is written, so references between files can
    // be resolved.
    for (auto& [path, objects] : contents)
        for (Object* object : objects) writer.Add(path, *object);
    for (auto& [path, objects] : contents) ASSERT_TRUE(files->Add(path, writer.Write(path)));
    for (auto& [path, objects] : contents)
        for (Object* object : objects) DeleteObjectUnlocked(*object);
    FreeDestroyedObjects();
}
