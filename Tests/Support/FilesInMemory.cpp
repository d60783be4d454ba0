/*
 * Feeds serialized files to a persistent manager from memory, split into blocks; Add comes before
 * ReadLevel.
 */
#include "Tests/Support/FilesInMemory.h"
#include "Runtime/Serialize/File/SerializedFile.h"

bool FilesInMemory::Add(const std::string& path, SerializedBytes bytes) {
    // A deque doesn't move its elements as it grows, so the manager's pointers to earlier files
    // stay valid.
    File& file = contents.emplace_back(File{std::move(bytes), {}});
    for (size_t i = 0; i < file.bytes.size(); i += SerializedFile::kMemoryBlockSize)
        file.blocks.push_back(&file.bytes[i]);
    return manager.LoadFileFromMemory(path, file.blocks.data(), 0, file.bytes.size());
}

void FilesInMemory::ReadLevel(const std::string& path, LoadedObjectQueue& queue) {
    LoadProgress progress;
    AutoLock lock(manager);
    // If the file can't be opened, the queue is left as it was.
    if (SerializedFile* file = manager.OpenFileForPath(path))
        manager.ReadLevelObjectsThreaded(path, file->GetAllFileIDs(), queue, progress);
}
