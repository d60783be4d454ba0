#include "Runtime/WebContainer/LzmaMemory.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Threads/Mutex.h"

static constexpr size_t kDictionarySize = 8388608;
static constexpr size_t kDecoderExtra = 4096; // some versions of liblzma ask for a little more than the dictionary

static Mutex s_DictionaryLock;
static void* s_Dictionary;
static bool s_DictionaryInUse;

static void* Allocate(size_t size) { return LabeledMalloc(size, 16, MemLabel::File, kNullWhenOutOfMemory); }

void* LzmaAlloc(size_t size) {
    if (size >= kDictionarySize && size <= kDictionarySize + kDecoderExtra) {
        AutoLock lock(s_DictionaryLock);
        if (!s_Dictionary) s_Dictionary = Allocate(kDictionarySize + kDecoderExtra);
        if (s_Dictionary && !s_DictionaryInUse) {
            s_DictionaryInUse = true;
            return s_Dictionary;
        }
    }
    return Allocate(size);
}

void LzmaFree(void* memory) {
    {
        AutoLock lock(s_DictionaryLock);
        if (memory && memory == s_Dictionary) {
            s_DictionaryInUse = false;
            return;
        }
    }
    LabeledFree(memory, MemLabel::File);
}

void FreeSharedLzmaDictionary() {
    AutoLock lock(s_DictionaryLock);
    if (s_DictionaryInUse) return; // a leak is better than taking it from a running download
    LabeledFree(s_Dictionary, MemLabel::File);
    s_Dictionary = nullptr;
}
